/*
 * Decides whether a printer's profile can be built, starts the build and notices when the finished
 * profile no longer matches its inputs. missingData names the first gap in the records,
 * isAllowedToOptimizeProfile settles doubts about the source profile, and createProfile brings the
 * settings up to date before it starts the thread. When a build ends or a profile is loaded, a
 * fingerprint of settings, light and patches is kept in _madeFrom. Later news of changes is
 * compared with it, so that only real ones reach the base class. The records are shared by
 * reference with other pages, so changes made here are seen there.
 */
#include "printer/settings/PrinterIccProfileModel.h"

#include "colour/PatchFingerprint.h"
#include "colour/PatchVec.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "printer/measurement/MeasurementModel.h"
#include "printer/settings/LightingParametersModel.h"
#include "profile/CreateProfileThread.h"
#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/BasicWorkflows.h"

#include <QApplication>
#include <QCryptographicHash>
#include <QDataStream>
#include <QFileInfo>

namespace {

// What a profile's making heeds.
void write(QDataStream& stream, const ProfileSettingsInfo& settings) {
    using S = ProfileSettingsInfo;
    // A setting that is left out here can change without the profile being seen as outdated. The
    // order is free, since the result is only compared with one from the same run of the program.
    stream << settings.getAttributeMap() << settings.buildBlackCoordinatesString() << settings.useMaximumBlack
           << settings.getIntelligentBlack();
    // The list deduces a single type, so a getter with another signature cannot simply be added
    // here.
    for (const auto amount : {&S::getInkLimit, &S::getNeutralizeGray, &S::getSaturation, &S::getSmoothness,
                              &S::getContrast, &S::getGeometry, &S::getMaxBlackInk})
        stream << (settings.*amount)();
    // Enums are cast to int because all entries of the list must have the same type.
    for (const int choice :
         {int(settings.getChromaticAdaptationType()), int(settings.getBlackCurveType()), settings.getBlackStart(),
          settings.getBlackWidth(), settings.getIccVersion(), settings.getBitDepth(), int(settings.getAToBTableSize()),
          int(settings.getBToATableSize())})
        stream << choice;
    // The distance from CMYK in the enum is the number of extra inks: 2 places after it writes
    // inks 1 and 2, while CMYK itself gives 0 and writes none.
    for (int ink = 1; ink <= settings.getColorSpace() - TestChartColorSpace_CMYK; ++ink)
        stream << S::buildPlusNAttributeString(settings.getPlusNColor(ink));
}

} // namespace

PrinterIccProfileModel::PrinterIccProfileModel(const PrinterRecords& records)
    : _records(records) {
    // Setting the profile again comes before the fingerprint, which includes the chart's
    // OPTIMIZE_PROFILE_SUM when optimizing.
    const auto remember = [this] {
        const QString made = profileFile();
        if (QFileInfo(made) == QFileInfo(_records.chart.getOptimizeProfile())) // whose place it has taken
            _records.chart.setOptimizeProfile(made);
        _madeFrom = fingerprint();
    };
    connect(this, &IccProfileModel::sgProfileCreationFinish, this, remember);
    connect(this, &IccProfileModel::sgProfileLoaded, this, remember);
}

// A name typed for the previous workflow must not carry over, so it is cleared before anything
// else.
void PrinterIccProfileModel::setWorkflowType(eWorkflowType type, TestChartColorSpace space) {
    resetProfileName();
    if (isBasicPrinterWorkflow(type))
        setEasyDefaults(space);
    IccProfileModel::setWorkflowType();
}

// The basic workflows work with these fixed values. createProfile calls this again, so other
// values set in between don't reach their builds.
void PrinterIccProfileModel::setEasyDefaults(TestChartColorSpace space) {
    ProfileSettingsInfo& settings = _records.settings;
    settings.setColorSpace(space);
    settings.useMaximumBlack = false;
    settings.setIntelligentBlack(true);
    settings.setInkLimit(300);
    settings.setCxfDataEnabled(true);
}

// --- The name

void PrinterIccProfileModel::resetProfileName() {
    _records.settings.profileFileName.clear();
}

void PrinterIccProfileModel::setProfileName(const QString& name) {
    _records.settings.profileFileName = name;
}

// It may come from a workflow's file, and becomes part of a path.
QString PrinterIccProfileModel::getProfileName() {
    QString name = _records.settings.profileFileName;
    // Nothing is stored here, so a proposal goes on following its source until setProfileName is
    // called. When optimizing, completeBaseName cuts only the last suffix: "Gloss.v2.icc" proposes
    // from "Gloss.v2".
    if (name.isEmpty())
        name = getInitialProfileName(ActiveWorkflow::type == WorkflowType_PrinterProfileOptimization
                                         ? QFileInfo(_records.chart.getOptimizeProfile()).completeBaseName()
                                         : _records.chart.getTitleString());
    return FileUtility::removeIllegalCharFromFileName(name);
}

// --- Building

QString PrinterIccProfileModel::missingData() {
    // An empty answer means that nothing is missing. The checks follow the order of the user's
    // steps, so the message names the earliest one still to be done.
    TestChartInfo& chart = _records.chart;
    if (ActiveWorkflow::type != WorkflowType_PrinterProfileOBC) {
        // Readings in some other condition are not enough, as the profile is built from the
        // selected one. The two messages below tell that case from a chart with no readings at
        // all.
        const bool isMeasured = chart.hasMeasuredColor(chart.selectedMeasurementCondition);
        if (isMeasured && ActiveWorkflow::type == WorkflowType_PrinterProfileOptimization &&
            chart.getOptimizeProfile().isEmpty())
            return tr("Select the profile to optimize in the step Patch Set first.");
        if (isMeasured)
            return {};
        return chart.hasMeasuredColor()
                   ? tr("Choose a measurement condition that the test chart was measured in first.")
                   : tr("Measure the test chart first.");
    }
    const QVector<eIlluminationMode> both{IlluminationMode_M0, IlluminationMode_M2};
    if (!YKCT::PatchVec(chart.getTestChartPatches()).hasMeasurementConditions(both))
        return tr("Measure the test chart with M0 and M2 first.");
    // Greys computed from other patches don't count, so a chart that was changed or measured anew
    // needs its greys created again.
    if (!_records.obc.hasGraysOf(chart.getTestChartPatches()) ||
        !YKCT::PatchVec(_records.obc.getGrayPatches()).hasMeasurementConditions(both))
        return tr("Create the gray chart in the step OBC first.");
    return _records.obc.isMunsellIndexValid() ? QString()
                                              : tr("Choose the matching gray patches in the step OBC first.");
}

bool PrinterIccProfileModel::hasProfileToOptimizeChanged() const {
    return ActiveWorkflow::type == WorkflowType_PrinterProfileOptimization &&
           _records.chart.lookAtOptimizeProfile() == RememberedFile::State::Changed;
}

// The light's file counts in every workflow, the profile to optimize only in the optimization
// workflow.
bool PrinterIccProfileModel::haveSourcesChanged() {
    RememberedFile light = _records.lighting.measurement; // its own look belongs to its page
    return hasProfileToOptimizeChanged() || light.look() == RememberedFile::State::Changed;
}

// The readings tell how the printer prints, which may still be true for a profile that was made anew.
bool PrinterIccProfileModel::isAllowedToOptimizeProfile(QString& reason) {
    TestChartInfo& chart = _records.chart;
    const QString source = chart.getOptimizeProfile();
    // The file must exist before the question of change makes sense, and a missing one is refused
    // with a reason.
    if (ActiveWorkflow::type == WorkflowType_PrinterProfileOptimization && !QFileInfo::exists(source)) {
        reason = tr("The profile to optimize was not found:\n%1").arg(source);
        return false;
    }
    if (!hasProfileToOptimizeChanged())
        return true;
    // After a No the method returns false and leaves reason as it was, since the user needs no
    // explanation of their own answer.
    if (MessageBox::question(QApplication::activeWindow(), Customization::instance()->productName(),
                             tr("The profile to optimize has changed since its chart was made:\n%1\nOptimize it with "
                                "these measurements all the same?")
                                 .arg(source),
                             QMessageBox::Yes | QMessageBox::No, QMessageBox::No) != QMessageBox::Yes)
        return false;
    // Accepting makes the file as it is now the known source. What depends on it is then recalled,
    // and missingData is asked last because it has to judge the new state.
    chart.setOptimizeProfile(source);
    MeasurementModel::current().recallAnchor();
    reason = missingData(); // one for other inks is no use
    return reason.isEmpty();
}

void PrinterIccProfileModel::createProfile(const QString& name) {
    auto& [chart, obc, settings, lighting] = _records;
    // This has to come before the build, which is handed the lighting record.
    LightingParametersModel(lighting).followSavedMeasurement();
    const bool isOBC = ActiveWorkflow::type == WorkflowType_PrinterProfileOBC;
    // The OBC build uses the test chart itself. The others use the chart that the measurement
    // model prepares, so the ink amount must be taken from that one and not from the record.
    TestChartInfo& measured = isOBC ? chart : MeasurementModel::current().chartForProfile();
    settings.setMeasuredInk(measured.mostInk());
    // Basic workflows learn their colour space from the printer, after they have begun.
    if (isBasicPrinterWorkflow(ActiveWorkflow::type))
        setEasyDefaults(chart.colorSpace);
    else
        settings.setColorSpace(chart.colorSpace);

    IccProfileModel::createProfile(name);
    if (isOBC)
        profileThread()->startBuildingOBCProfile(measured, settings, lighting, obc, profileTempOutputPath());
    else
        profileThread()->startBuildingProfile(measured, settings, lighting, profileTempOutputPath());
}

// --- What is behind the profile

QByteArray PrinterIccProfileModel::fingerprint() const {
    const auto& [chart, obc, settings, lighting] = _records;
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    write(stream, settings);
    stream << lighting.viewingIlluminant.spectrum().coordinates();
    // An OBC build needs M0 and M2 together, so the chosen greys and the gloss level count there
    // in place of the selected condition.
    if (ActiveWorkflow::type == WorkflowType_PrinterProfileOBC)
        stream << obc.getChosenMunsellIndices() << int(obc.getGlossLevel());
    else
        stream << int(chart.selectedMeasurementCondition);
    if (ActiveWorkflow::type == WorkflowType_PrinterProfileOptimization) // brought patches serve any profile
        stream << chart.getAttributeMap().value(TestChartInfo::OPTIMIZE_PROFILE_SUM);
    stream << YKCT::fingerprintOf(chart.getTestChartPatches());
    return QCryptographicHash::hash(bytes, QCryptographicHash::Sha1);
}

// While a build runs, _madeFrom still belongs to the profile before it, so nothing is called
// outdated then. Without a profile there is nothing to compare.
bool PrinterIccProfileModel::isOutdated() const {
    return !isProfileCreationInProgress() && !getLastProfileCreatedFileName().isEmpty() && fingerprint() != _madeFrom;
}

// A page that is only looked at says this, too.
void PrinterIccProfileModel::onTestChartInfoUpdated() {
    if (getLastProfileCreatedFileName().isEmpty() || isOutdated())
        IccProfileModel::onTestChartInfoUpdated();
}

// Stricter than onTestChartInfoUpdated: without a profile nothing is passed on.
void PrinterIccProfileModel::onInputChanged() {
    if (isOutdated())
        IccProfileModel::onTestChartInfoUpdated();
}

int PrinterIccProfileModel::getNumberOfPatches() {
    return _records.chart.getTotalNumberOfPatches();
}

bool PrinterIccProfileModel::getHasMeasuredColor() {
    return _records.chart.hasMeasuredColor();
}

QList<YKCT::Patch> PrinterIccProfileModel::getTestChartPatches() {
    return _records.chart.getTestChartPatches();
}

bool PrinterIccProfileModel::isCxfDataEnabled() const {
    return _records.settings.isCxfDataEnabled();
}

void PrinterIccProfileModel::setCxfDataEnabled(bool enabled) {
    _records.settings.setCxfDataEnabled(enabled);
}

#include "moc_PrinterIccProfileModel.cpp"

/*
 * Chooses the class that suits a CxF file or the document inside a profile, and loads and saves
 * measurements of release 1.0. The read factories hand over an object that knows its path or text;
 * its load() then does the reading, by way of read(). Patches, attributes and calibration collect
 * in members, from which fillChart() and the getters serve the caller. The last functions move
 * plain groups of colours between patches and the engine.
 */
#include "files/Cxf3MeasurementFile.h"

#include "colour/PatchVec.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapper.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/EngineObjects.h"
#include "files/Cxf3MeasurementOnlyFile.h"
#include "files/DocumentModels.h"
#include "foundation/FileUtility.h"
#include "foundation/LogStream.h"
#include "foundation/WorkflowSettings.h"
#include "records/TestChartInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/Exception.h"

#include <refrax/printer.h>

#include <QFileInfo>

#include <algorithm>

using YKCT::Patch;
using YKCT::PatchVec;

// --- Which document a file or a profile holds

namespace {

// The release alone decides the class. Any other release gives null, so a caller has to test the
// result before it sets anything on it.
std::unique_ptr<Cxf3MeasurementFile> documentOf(eCxfReleasedVersion release, LogStream* log) {
    switch (release) {
    case CxfRelease_1_0:
        return std::make_unique<Cxf3MeasurementFile>(log);
    case CxfRelease_1_1:
        return std::make_unique<Cxf3MeasurementFile1_1>(log);
    default:
        return nullptr;
    }
}

// Exports don't tell by their names whether the chart's targets are known.
bool lacksTargets(const QString& path) {
    // The chain of conditions stops at the first that fails. A name without .cxf is never opened,
    // and a file that can't be read counts as having its targets, so it goes the ordinary way. A
    // group of placeholder targets is enough to count as targets.
    CxfFile file;
    QStringList groups;
    return path.endsWith(QLatin1String(".cxf"), Qt::CaseInsensitive) && file.open(path) && file.read() &&
           file.getObjectTypes(groups) && !groups.contains(Cxf3MeasurementFile::_targetIDStr) &&
           !groups.contains(Cxf3MeasurementFile::_placeholderTargetIDStr);
}

} // namespace

// Only the last suffix is cut off for the title: "proof.v2.cxf" becomes "proof.v2".
void Cxf3MeasurementFile::bind(const QString& path) {
    _fileName = path;
    _title = QFileInfo(path).completeBaseName();
}

std::unique_ptr<Cxf3MeasurementFile> Cxf3MeasurementFile::readFactory(const QString& path,
                                                                      eCxfReleasedVersion& release) {
    release = getVersionInfo(path);
    // Only release 1.1 has a class for measurements without targets, so the file is not searched
    // for its groups under any other release.
    if (release == CxfRelease_1_1 && lacksTargets(path))
        return Cxf3MeasurementOnlyFile1_1::readFactory(path, release);
    auto document = documentOf(release, defaultLog());
    if (document)
        document->bind(path);
    return document;
}

std::unique_ptr<Cxf3MeasurementFile> Cxf3MeasurementFile::readProfileFactory(const QString& profile,
                                                                             eCxfReleasedVersion& release) {
    // Logs and returns a nullptr that converts to the empty unique_ptr, so each failed engine call
    // can leave in one statement.
    const auto failed = [](const char* call, RFStatus status) {
        defaultLog()->error(sourceLocation(), QStringLiteral("%1() failed, error = %2.").arg(call).arg(status));
        return nullptr;
    };
    RFStatus status = YK_OK;
    const CxfStream stream(YKCxf3ProfileOpenStream(engineText(profile).get(), &status));
    if (status != YK_OK)
        return failed("YKCxf3ProfileOpenStream", status);
    CxfMessage creator, application, version;
    YKCxf3ProfileGetVersionInfo(stream.handle(), creator.out(), application.out(), version.out(), &status);
    if (status != YK_OK)
        return failed("YKCxf3ProfileGetVersionInfo", status);

    // Reached only when both engine calls succeeded. On the failure paths above, release keeps the
    // value that the caller gave it.
    release = getCurrentVersionInfo(creator.text(), application.text(), version.text());
    auto document = documentOf(release, defaultLog());
    if (document) {
        document->_title = QFileInfo(profile).completeBaseName();
        // The wrapper around the engine's text lasts only to the end of this statement. toUtf8()
        // makes bytes of their own, which the document can keep after the profile stream is gone.
        document->_stream = fromEngineText(EngineText(YKCxf3ProfileGetCxfData(stream.handle())).get()).toUtf8();
    }
    return document;
}

std::unique_ptr<Cxf3MeasurementFile> Cxf3MeasurementFile::factory(const QString& path, bool withTargets,
                                                                  eCxfReleasedVersion release) {
    if (!withTargets && release == CxfRelease_1_0)
        throw Exception(Exception::Failure, QStringLiteral("Measurements without targets need another release."));
    std::unique_ptr<Cxf3MeasurementFile> document;
    if (withTargets)
        document = documentOf(release, defaultLog());
    else
        document = Cxf3MeasurementOnlyFile1_1::factory(path, release);
    // Sets the path for either kind of document, but not the title that bind() would derive from
    // it.
    if (document)
        document->_fileName = path;
    return document;
}

// --- Release 1.0

bool Cxf3MeasurementFile::load(TestChartInfo& chart, eWorkflowType workflow) {
    if (!read())
        return false;
    if (!CxfWrapper::deSerializeMeasurementsFromCxf(_handle, _patches, _attributes, _calibration, false,
                                                    CalibrationStandard_Unset, WorkflowType_Unknown))
        return fail(QStringLiteral("deSerializeMeasurementsFromCxf() failed."));
    // The chart is touched only from here on, when reading and deserialising have both succeeded,
    // so after false it is as it was.
    fillChart(chart, workflow, WorkflowStep_Measurement);
    chart.setMeasurementCalibration(_calibration, workflow);
    // The same condition that getSelectedMCondition() of this class answers; the two have to stay
    // in step.
    chart.selectedMeasurementCondition = IlluminationMode_M2;
    return true;
}

bool Cxf3MeasurementFile::load(QList<Patch>& patches, AttributeMap& attributes) {
    if (!read())
        return false;
    // Work goes on in a copy of the list, which is assigned to the caller's only after
    // deserialising succeeded.
    QList<Patch> loaded = patches;
    // Without patches from the caller there is nothing to put the measurements into, so as many
    // new ones are made as the document has targets: 24 targets give 24 patches.
    if (loaded.isEmpty()) {
        QList<Patch> targets;
        loadTargets(targets);
        PatchVec(loaded).newPatches(targets.size());
    }
    if (!CxfWrapper::deSerializeMeasurementsFromCxf(documentText(), loaded, attributes))
        return fail(QStringLiteral("Failed to deSerialize and update from file: %1").arg(_fileName));
    patches = loaded;
    return true;
}

void Cxf3MeasurementFile::fillChart(TestChartInfo& chart, eWorkflowType workflow, eWorkflowStep step) {
    // The base class goes first, so that the title set afterwards stands whatever it put there.
    Cxf3PatchSetFile1_1::fillChart(chart, workflow, step);
    chart.setTitleString(_title);
}

// The attributes are dropped here, since a document of this release is made from the chart alone.
bool Cxf3MeasurementFile::save(MeasurementDocumentModel& model, const AttributeMap&) {
    return save(model.testChartInfo());
}

bool Cxf3MeasurementFile::save(TestChartInfo& chart) {
    if (!chart.hasMeasuredColor())
        return cxfError(QStringLiteral("No measurement patches available: %1").arg(_fileName));
    // The whole text is made before the file is touched, so an empty result leaves an existing
    // file alone. The path is remembered only after the file was replaced.
    const QString text = CxfWrapper::serializeTestChartInfoToCxf(chart, CxFileType_Measurement);
    if (text.isEmpty())
        return false;
    if (FileUtility::replaceFile(_fileName, text.toUtf8()) != FileUtility::Replaced)
        return cxfError(QStringLiteral("Could not save file, error opening file: %1").arg(_fileName));
    rememberAsLastMeasurement();
    return true;
}

void Cxf3MeasurementFile::rememberAsLastMeasurement() const {
    WorkflowSettings::getInstance()->setLastMeasurementName(ActiveWorkflow::type, _fileName);
}

bool Cxf3MeasurementFile::saveWorkflow(MeasurementDocumentModel&, const AttributeMap&) {
    _log->message(QStringLiteral("[NYI]: Cxf3MeasurementFile::saveWorkflow()."));
    return false;
}

bool Cxf3MeasurementFile::loadWorkflow(MeasurementDocumentModel&, AttributeMap&) {
    _log->message(QStringLiteral("[NYI]: Cxf3MeasurementFile::loadWorkflow()."));
    return false;
}

bool Cxf3MeasurementFile::getMeasurementCalibration(eDeviceCalibrationStandard& standard) const {
    // True even while the standard is still CalibrationStandard_Unset, so a caller has to look at
    // the value as well.
    standard = _calibration;
    return true;
}

bool Cxf3MeasurementFile::getSelectedMCondition(eIlluminationMode& condition) const {
    condition = IlluminationMode_M2;
    return true;
}

// --- Plain groups

bool Cxf3MeasurementFile::measuredColors(const QList<Patch>& patches, eIlluminationMode condition,
                                         QVector<_YKColor*>& colors) {
    for (const Patch& patch : patches) {
        YKCT::MeasuredColorValue* measurement = nullptr;
        YKCT::ColorValue* value = nullptr;
        // One patch without this condition fails the whole list. The colours of the patches before
        // it are then already in the vector, which the caller must not use.
        if (!patch.measuredColor(condition, measurement))
            return false;
        const auto& spaces = YKCT::ColorValue::printMeasurementColorSpaces();
        // The search stops at the first space that the measurement has, and the lambda leaves that
        // colour in value. The order of the list of spaces therefore decides which one is taken.
        if (std::none_of(spaces.begin(), spaces.end(),
                         [&](YKColorSpace space) { return measurement->colorValue(space, value); }))
            return false;
        // What goes into the vector is a borrowed pointer, so the patches must outlive every use
        // of it.
        colors.append(*value);
    }
    return true;
}

bool Cxf3MeasurementFile::buildPrinterProfile(const QVector<_YKColor*>& targets, const QVector<_YKColor*>& measured,
                                              _YKNameValueMap* metadata, _YKProgressControlHandle* progress,
                                              RFStatus* status) {
    // A single count, that of the targets, goes with both arrays. The measured colours must be at
    // least as many and in the same order.
    const EngineObject<_YKDeviceProfile> profile(
        YKCxf3CreateProfileAdv(_handle, targets.constData(), measured.constData(), engineText(_fileName).get(),
                               targets.size(), _params.get(), metadata, progress, status));
    // Tested before the profile itself, because a stopped build is no error to the caller. It is
    // logged but returns true, so true alone doesn't prove that there is a profile.
    if (*status == YK_STOPPED) {
        fail(QStringLiteral("YKCxf3CreateProfileAdv() canceled by user. %1").arg(*status));
        return true;
    }
    return (profile && *status == YK_OK) ||
           fail(QStringLiteral("Error creating profile in YKCxf3CreateProfileAdv(). Error %1").arg(*status));
}

bool Cxf3MeasurementFile::addMeasuredColors(const QString& group, QList<Patch>& patches, _YKProfileParams* params) {
    QVector<_YKColor*> colors;
    // An empty list, or a patch without an M2 colour, ends here before anything is added to the
    // document.
    if (patches.isEmpty() || !measuredColors(patches, IlluminationMode_M2, colors))
        return false;
    CxfMessage message;
    RFStatus status = YK_OK;
    YKCxf3AddColors(_handle, engineText(group).get(), colors.constData(), colors.size(), params, message.out(),
                    &status);
    return status == YK_OK ||
           fail(QStringLiteral("YKCxf3AddColors() failed: Error %1 = %2").arg(status).arg(message.text()));
}

bool Cxf3MeasurementFile::getMeasuredColors(const QString& group, YKColorSpace space, eIlluminationMode condition,
                                            QList<Patch>& patches) {
    // Cleared before the group is looked up, so the caller's former patches are gone even after
    // false.
    patches.clear();
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    if (!getColorObjects(group, space, colors, count, false))
        return fail(QStringLiteral("getMeasuredColors(): getColorObjects() failed."));
    return PatchVec(patches).ykAddMeasurements(condition, colors, count);
}

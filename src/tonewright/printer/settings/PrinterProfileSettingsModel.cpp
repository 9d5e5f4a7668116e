/*
 * Changes, derives, loads and saves the settings from which a printer's profile is computed. The
 * record, chart and lighting are references owned elsewhere, so they must outlive the model, and a
 * change is seen at once by others who hold the record. Presets write the values they stand for,
 * and updateCurve() turns the black settings into points. Loaded text goes through
 * deSerializeAndUpdate(), which tries it on a scratch record first. Signals follow the changes, so
 * that listeners read a finished record.
 */
#include "printer/settings/PrinterProfileSettingsModel.h"

#include "colour/MeasuredColorValue.h"
#include "desktop/Utilities.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3MeasurementFile.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/LightingInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "workflow/WorkFlow.h"

#include <numeric>

namespace {

QString nameOf(TestChartColorSpace space) {
    return TestChartColorSpaces::colorSpaces().value(space);
}

} // namespace

PrinterProfileSettingsModel::PrinterProfileSettingsModel(ProfileSettingsInfo& settings, TestChartInfo& chart,
                                                         const LightingInfo& lighting)
    : _settings(settings)
    , _chart(chart)
    , _lighting(lighting) {}

// --- Following the chart

void PrinterProfileSettingsModel::alignColorSpace(TestChartColorSpace space) {
    // An unset space leaves the recorded one alone, while the ink, badge and view are still
    // refreshed. A space two places after CMYK in the enum gets the badge "4+2".
    if (space != TestChartColorSpace_Unset)
        _settings.setColorSpace(space);
    _settings.setMeasuredInk(_chart.mostInk());
    // The step's badge holds four letters.
    emit sgUpdateMetaInfo(space > TestChartColorSpace_CMYK
                              ? QStringLiteral("4+%1").arg(space - TestChartColorSpace_CMYK)
                              : nameOf(space));
    emit sgUpdateView();
}

void PrinterProfileSettingsModel::setWorkflowType(eWorkflowType type, TestChartColorSpace space) {
    // Relies on the enum's order: the printer profile types lie between these two, and a type
    // outside them changes nothing.
    if (type < WorkflowType_PrinterProfileEasy || type > WorkflowType_PrinterProfileLinearization)
        return;
    updateCurve();
    alignColorSpace(space);
    emit sgWorkflowStepSetGreen(WorkflowStep_ProfileSettings, false);
}

void PrinterProfileSettingsModel::onTestChartInfoUpdated() {
    alignColorSpace(_chart.colorSpace);
}

// --- Choices

void PrinterProfileSettingsModel::setPerceptualType(ePerceptualTypes type) {
    _settings.setPerceptualType(type);
    // Custom stands for no amounts of its own, so those already in the record stay.
    if (type == PerceptualType_Custom)
        return;
    _settings.setSaturation(type == PerceptualType_Colorful ? 65 : 80);
    _settings.setContrast(type == PerceptualType_Colorful ? 55 : 60);
}

void PrinterProfileSettingsModel::setTableType(TableType type) {
    _settings.setTableType(type);
    if (type == TableType_Custom)
        return;
    // Only OptimizeQuality gets the large tables; any other type that reaches this line gets the
    // small ones.
    _settings.setAToBTableSize(type == TableType_OptimizeQuality ? AtoBTableSize_Large : AtoBTableSize_Small);
    _settings.setBToATableSize(type == TableType_OptimizeQuality ? BtoATableSize_Large : BtoATableSize_Small);
}

void PrinterProfileSettingsModel::updateCurve() {
    const bool isCustom = _settings.getBlackCurveType() == BlackCurveType_Custom;
    // A custom curve asks the engine for nothing. For the others the maximum goes in as a whole
    // number, so 89.6 is sent as 90.
    const QList<BlackCoordinate> points =
        isCustom ? QList<BlackCoordinate>()
                 : RefraxSDKWrapper::getCurvePoints(qRound(_settings.getMaxBlackInk()), _settings.getBlackStart(),
                                                    _settings.getBlackCurveType());
    // An empty list means a custom curve or no answer from the engine; either way the former
    // points are kept.
    if (!points.isEmpty())
        _settings.setBlackCoordinates(points);
    emit sgSettingsChanged();
}

// Resamples the stored points to 101 evenly spaced ones for drawing. With a black start of 0 the
// first stored point is left out, so a record holding just that point gives an empty plot.
QList<BlackCoordinate> PrinterProfileSettingsModel::plotPoints() const {
    std::vector<double> K, L;
    for (const BlackCoordinate& point : _settings.getBlackCoordinates().mid(_settings.getBlackStart() == 0 ? 1 : 0)) {
        K.push_back(point.getKPoint());
        L.push_back(point.getLPoint());
    }
    if (K.empty())
        return {};
    std::array<double, 101> plotL, plotK{};
    std::iota(plotL.begin(), plotL.end(), 0.0);
    // The sample positions are the whole numbers 0 to 100, and the engine fills in K for each.
    // They are turned round below: position 30 becomes L 70, so the result runs from L 100 down to
    // 0.
    RefraxSDKWrapper::getCurvePlotPoints(K.data(), L.data(), int(K.size()), plotL.data(), plotK.data(), plotL.size());

    QList<BlackCoordinate> points;
    for (std::size_t i = 0; i < plotL.size(); ++i)
        points += BlackCoordinate(plotK[i], 100 - plotL[i]); // the engine's curves run over darkness
    return points;
}

// --- The white point

bool PrinterProfileSettingsModel::paperWhite(QList<YKCT::Patch> patches, YKCT::LabColorValue& white) const {
    YKCT::Patch paper;
    YKCT::MeasuredColorValue* measurement = nullptr;
    // The order matters: measurement is null until one of the two lookups succeeds, and is used
    // only after that. The selected condition is tried first, then the patch's first reading.
    return Utilities::findPaperPatch(paper, patches) &&
           (paper.measuredColor(_chart.selectedMeasurementCondition, measurement) ||
            paper.measuredColorByIndex(0, measurement)) &&
           measurement->convertToCustomLab(white, _lighting, _settings.getChromaticAdaptationType());
}

bool PrinterProfileSettingsModel::getMeasuredWhitePoint(YKCT::LabColorValue& white) const {
    return _chart.hasAtLeastOneMeasuredColor() && paperWhite(_chart.getTestChartPatches(), white);
}

bool PrinterProfileSettingsModel::getSavedWhitePoint(const QString& measurementFile, YKCT::LabColorValue& white) const {
    QList<YKCT::Patch> patches;
    AttributeMap attributes;
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementFile::readFactory(measurementFile, release);
    // Takes the same route as the chart's own patches, so the chart's selected condition and the
    // current lighting also apply to a saved file.
    return document && document->load(patches, attributes) && paperWhite(patches, white);
}

void PrinterProfileSettingsModel::setWhitePoint(eProfileWhitePointType source, const YKCT::LabColorValue& white) {
    _settings.profileWhitePointType = source;
    // With Measurement as source the given colour is ignored and the default of a fresh record is
    // stored; the real white is worked out from the chart when asked for.
    _settings.profileWhitePoint =
        source == ProfileWhitePointType_Measurement ? ProfileSettingsInfo().profileWhitePoint : white;
    emit sgSettingsChanged();
}

// --- Documents

auto PrinterProfileSettingsModel::deSerializeAndUpdate(const QString& text, bool withWhitePoint) -> LoadResult {
    // The scratch record takes the first reading, so text that fails to parse or belongs to
    // another colour space is turned away before _settings is touched.
    ProfileSettingsInfo trial;
    if (text.isEmpty() || !CxfWrapper::deSerializePrinterProfileParams(text, trial, true))
        return NotLoaded;
    if (trial.getColorSpace() != ActiveWorkflow::colorSpace) {
        WorkFlow::msgError(tr("These profile settings are for %1 printers.").arg(nameOf(trial.getColorSpace())));
        return OtherPrinter;
    }
    // The second reading goes into the live record, this time honouring withWhitePoint.
    CxfWrapper::deSerializePrinterProfileParams(text, _settings, withWhitePoint);
    emit sgAnimateUpdate(WorkflowStep_ProfileSettings);
    emit sgWorkflowStepSetGreen(WorkflowStep_ProfileSettings, true);
    emit sgUpdateView();
    return Loaded;
}

auto PrinterProfileSettingsModel::loadProfileSettingsFromProfile(const QString& path) -> LoadResult {
    const LoadResult result = deSerializeAndUpdate(CxfWrapper::getCxfStringFromProfile(path), true);
    // Both kinds of failure are logged, also the one for another printer that the user has already
    // seen.
    if (result != Loaded)
        Logger::general().fail(QStringLiteral("Failed to load profile settings from profile: %1").arg(path));
    return result;
}

auto PrinterProfileSettingsModel::loadProfileSettings(const QString& path, bool withWhitePoint) -> LoadResult {
    QString text;
    return CxfWrapper::readCxfString(path, text) ? deSerializeAndUpdate(text, withWhitePoint) : NotLoaded;
}

bool PrinterProfileSettingsModel::hasWhitePoint(const QString& path) {
    QString text;
    ProfileSettingsInfo trial;
    // Relies on Measurement coming before the other sources in the enum. A file that can't be read
    // or parsed answers false.
    return CxfWrapper::readCxfString(path, text) && CxfWrapper::deSerializePrinterProfileParams(text, trial, true) &&
           trial.profileWhitePointType > ProfileWhitePointType_Measurement;
}

bool PrinterProfileSettingsModel::saveProfileSettings(const QString& path) const {
    const QString text = CxfWrapper::serializePrinterProfileParams(_settings);
    // Empty text counts as a failure and leaves the file on disk as it was.
    return !text.isEmpty() && FileUtility::replaceFile(path, text.toUtf8()) == FileUtility::Replaced;
}

#include "moc_PrinterProfileSettingsModel.cpp"

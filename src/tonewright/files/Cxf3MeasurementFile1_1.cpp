/*
 * Writes measured charts to CxF documents and reads them back, keeping readings apart by the light
 * they were taken under. Saving collects attributes, targets and then one set of colours per light
 * in the engine document behind _handle, and write() comes last. Loading goes the other way:
 * read(), targets, readings matched to those targets, attributes, and then fillChart() converts
 * calibrations before handing over to the base class. _patches, _calibration and _import carry
 * results between these steps. _isWorkflowDocument has to be set first, since it decides whether
 * missing readings are an error.
 */
#include "files/Cxf3MeasurementFile.h"

#include "colour/IlluminationModes.h"
#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapper.h"
#include "engine/CxfWrapperSupport.h"
#include "files/DocumentModels.h"
#include "records/TestChartInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <algorithm>
#include <functional>
#include <optional>

using YKCT::Patch;
using YKCT::PatchVec;

namespace {

// How documents say under which light a chart was measured.
struct Light {
    eIlluminationMode condition;
    int illumination;
    int filter;
};
// saveMeasurements() refuses a light that has no row here, and loadUnfinished() goes through the
// same rows. A new row also needs a prefix in getMeasurementColorID().
constexpr Light lights[] = {{IlluminationMode_M0, 0, 1}, {IlluminationMode_M1, 1, 5}, {IlluminationMode_M2, 2, 2}};

// 1 for hand-held instruments that take one patch at a time, 2 for those that scan, 0 for what isn't known.
int deviceClass(MeasurementDevice device) {
    switch (device) {
    case MeasurementDevice_Lucern:
    case MeasurementDevice_TrellanMeter:
    case MeasurementDevice_Lucern3:
        return 1;
    case MeasurementDevice_None:
        return 0;
    // A device added to the enumeration counts as scanning until it gets a case of its own.
    default:
        return 2;
    }
}

std::optional<QString> groupMeasuredUnder(YKStreamHandle document, const QString& conditionId) {
    _YKUniString* text = nullptr;
    const bool isFound = YKCxf3GetColorGroupForMeasurement(document, engineText(conditionId).get(), &text);
    const EngineText group(text);
    return isFound ? std::optional(fromEngineText(text)) : std::nullopt;
}

} // namespace

// --- Names

bool Cxf3MeasurementFile1_1::getMeasurementColorID(eIlluminationMode condition, const QString& kind, QString& id) {
    // The name of a set is its light's prefix followed by the kind: for M1 and a kind of "X" it is
    // "M1_X". Saving and loading both build it here, so changing a prefix cuts off documents
    // already written.
    static const QMap<eIlluminationMode, QString> prefixes = {{IlluminationMode_M0, QStringLiteral("M0_")},
                                                              {IlluminationMode_M1, QStringLiteral("M1_")},
                                                              {IlluminationMode_M2, QStringLiteral("M2_")},
                                                              {IlluminationMode_Custom, QStringLiteral("Custom_")},
                                                              {IlluminationMode_Ambient, QStringLiteral("Ambient_")}};
    const auto prefix = prefixes.find(condition);
    if (prefix == prefixes.end())
        return false;
    id = *prefix + kind;
    return true;
}

// --- Saving

bool Cxf3MeasurementFile1_1::save(MeasurementDocumentModel& model, const AttributeMap& attributes) {
    return save(model.testChartInfo(), attributes);
}

bool Cxf3MeasurementFile1_1::save(TestChartInfo& chart, const AttributeMap& attributes) {
    // Nothing is written once a part has failed, and the document is remembered as the last
    // measurement after write() has succeeded.
    if (!saveMeasurements(chart, attributes) || !write())
        return false;
    rememberAsLastMeasurement();
    return true;
}

void Cxf3MeasurementFile1_1::setProfileParams(EngineHandle<_YKProfileParams> params) {
    // Kept in a member because saveMeasurements() needs the parameters again for the spot colour
    // names, after the targets are in.
    _params = std::move(params);
    RFStatus status = YK_OK;
    YKCxf3AddProfileParams(_handle, _params.get(), &status);
    if (status != YK_OK)
        failHard(QStringLiteral("Error adding profile params. Error code: %1").arg(status));
}

bool Cxf3MeasurementFile1_1::saveMeasurements(TestChartInfo& chart, const AttributeMap& attributes) {
    if (auto params = inkParams(chart))
        setProfileParams(std::move(params));
    AttributeMap all = chart.getAttributeMap();
    all.insert(attributes);
    if (!saveCustomAttributes(all))
        failHard(QStringLiteral("Error saving custom attributes."));

    QList<Patch>& patches = chart.getTestChartPatches();
    if (patches.isEmpty())
        return savePlaceholderTarget();
    addCurrentVersionInfo();
    // A plain grid's grey was never printed: whoever read it would take it for the patches' device values.
    const bool wasPrinted = ActiveWorkflow::type != WorkflowType_MeasureChart;
    const YKColorSpace space = TestChartColorSpaces::convertToYKColorSpace(chart.colorSpace);
    if (wasPrinted && !saveTargets(_targetIDStr, space, patches))
        return false;
    // The names are attached to the target set under _targetIDStr, so they wait until
    // saveTargets() has added it and are left out when it was not called.
    if (_params && wasPrinted) {
        RFStatus status = YK_OK;
        YKCxf3AddSpotColorNames(_handle, engineText(_targetIDStr).get(), _params.get(), &status);
        if (status != YK_OK)
            return fail(QStringLiteral("Error adding spot color names. Error code: %1").arg(status));
    }
    // A workflow document may be saved before anything is measured, so a failure here doesn't
    // count for it.
    return saveMeasurementConditions(chart) || _isWorkflowDocument ||
           fail(QStringLiteral("Error saving measurements."));
}

bool Cxf3MeasurementFile1_1::saveMeasurementConditions(TestChartInfo& chart) {
    if (!_isWorkflowDocument && !chart.hasMeasuredColor())
        return fail(QStringLiteral("No measurements to save."));
    return saveReadings(chart.getTestChartPatches(), chart);
}

// Programs that know nothing of lights that only some patches were measured under find those that all share.
bool Cxf3MeasurementFile1_1::saveReadings(const QList<Patch>& patches, const TestChartInfo& chart,
                                          const QString& whole) {
    // Gathered over all patches, since the first one may lack a light that others were measured
    // under. The order is that of first appearance.
    YKCT::IlluminationModeList conditions;
    for (const Patch& patch : patches)
        for (const eIlluminationMode condition : patch.mConditionList())
            if (!conditions.contains(condition))
                conditions += condition;

    const YKCT::ByFirstColorSpace printValues(YKCT::ColorValue::printMeasurementColorSpaces());
    AttributeMap places;
    bool hasSaved = false;
    for (const eIlluminationMode condition : std::as_const(conditions)) {
        // A reading counts if it has a value in one of the print measurement colour spaces; a
        // light listed by the patch is not enough.
        const auto isMeasured = [&](const Patch& patch) {
            YKCT::MeasuredColorValue* reading = nullptr;
            YKCT::ColorValue* value = nullptr;
            return patch.measuredColor(condition, reading) && reading->colorValue(printValues, value);
        };
        // A filtered copy in chart order, so that the n-th colour saved matches the n-th index
        // noted below.
        QList<Patch> measured = patches;
        measured.removeIf(std::not_fn(isMeasured));
        if (measured.isEmpty())
            continue;
        // With 10 patches, M1 read on all of them and M2 on patches 0, 4 and 7, M1 goes under
        // whole and M2 under _unfinishedIDStr, with the attribute "0 4 7" saying where its three
        // colours belong.
        const bool isWhole = measured.size() == patches.size();
        if (!saveMeasurements(condition, isWhole ? whole : _unfinishedIDStr, measured, chart))
            return fail(QStringLiteral("Error saving measurements (condition=%1).").arg(condition));
        hasSaved = true;
        if (QString name; !isWhole && getMeasurementColorID(condition, _unfinishedIDStr, name)) {
            QStringList indices;
            for (int index = 0; index < patches.size(); ++index)
                if (isMeasured(patches[index]))
                    indices += QString::number(index);
            places[name] = indices.join(' ');
        }
    }
    return hasSaved ? saveCustomAttributes(places) : fail(QStringLiteral("No measurements to save."));
}

bool Cxf3MeasurementFile1_1::loadUnfinished(QList<Patch>& patches) {
    bool isAny = false;
    for (const Light& light : lights) {
        QString name, indices;
        getMeasurementColorID(light.condition, _unfinishedIDStr, name);
        const QString conditionId = getMeasurementConditionID(name);
        _YKColor** colors = nullptr;
        unsigned long count = 0;
        if (!findAttribute(name, indices) ||
            !YKCxf3GetColorsByMeasurementID(_handle, engineText(conditionId).get(), &colors, &count))
            continue;
        const QStringList list = indices.split(' ');
        // The shorter of the two lists sets the limit, so neither is read past its end.
        for (int i = 0; i < std::min<qsizetype>(list.size(), count); ++i) {
            const int index = list[i].toInt();
            // The i-th colour belongs to the patch named by the i-th index: with "0 4 7",
            // colors[1] goes to patch 4. An index outside the chart is dropped.
            if (index >= 0 && index < patches.size())
                isAny |=
                    patches[index].addMeasuredColor(light.condition, YKCT::ColorValue::colorValueFactory(colors[i]));
        }
        if (_calibration == CalibrationStandard_Unset) // else the others' has been read, or declared
            getCalibrationStandardOnly(conditionId);
    }
    return isAny;
}

bool Cxf3MeasurementFile1_1::saveMeasurements(eIlluminationMode condition, const QString& kind,
                                              const QList<Patch>& patches, const TestChartInfo& chart) {
    // Looked up before the engine document is touched, so an unsupported light leaves nothing half
    // added.
    const auto light = std::find_if(std::begin(lights), std::end(lights),
                                    [=](const Light& known) { return known.condition == condition; });
    if (light == std::end(lights))
        return fail(
            QStringLiteral("Cxf3MeasurementFile1_1::save(): unsupported measurement condition %1").arg(condition));
    QString colorName;
    getMeasurementColorID(condition, kind, colorName);

    QVector<_YKColor*> colors;
    if (patches.isEmpty() || !measuredColors(patches, condition, colors))
        failHard(QStringLiteral("Not every patch has been measured (condition=%1).").arg(condition));
    const EngineText colorId = engineText(colorName);
    // Derived from the colour name in the same way as in loadMeasurements() and loadUnfinished(),
    // which find the colours by this id.
    const EngineText conditionId = engineText(getMeasurementConditionID(colorName));
    YKCxf3AddMeasurementCondition(_handle, conditionId.get());
    CxfMessage message;
    RFStatus status = YK_OK;
    YKCxf3AddMeasuredColors(_handle, colorId.get(), conditionId.get(), colors.constData(), colors.size(), message.out(),
                            &status);
    if (status != YK_OK)
        return fail(QStringLiteral("YKCxf3AddMeasuredColors(): %1.").arg(message.text()));

    YKCxf3SetMeasurementIllumination(_handle, conditionId.get(), light->illumination);
    YKCxf3SetMeasurementType(_handle, conditionId.get(), 1, deviceClass(chart.getMeasurementDevice()));
    YKCxf3SetMeasurementFilterType(_handle, conditionId.get(), light->filter);
    // The standard is stored with the group of colours, not with the condition; loading goes from
    // condition to group first, through groupMeasuredUnder().
    if (!CxfWrapper::setCalibrationStandard(_handle, colorName, chart.measurementCalibration))
        failHard(QStringLiteral("Error adding calibration to %1 in measurement file.").arg(colorName));
    return true;
}

bool Cxf3MeasurementFile1_1::savePlaceholderMeasurement() {
    YKCT::LabColorValue black(0.0, 0.0, 0.0);
    _YKColor* const colors[] = {black};
    CxfMessage message;
    RFStatus status = YK_OK;
    YKCxf3AddColors(_handle, engineText(_placeholderMeasurementIDStr).get(), colors, 1, nullptr, message.out(),
                    &status);
    return status == YK_OK ||
           fail(QStringLiteral("YKCxf3AddColors() failed. Error = %1, Msg=%2.").arg(status).arg(message.text()));
}

bool Cxf3MeasurementFile1_1::saveWorkflow(MeasurementDocumentModel& model, const AttributeMap& attributes) {
    TestChartInfo& chart = model.testChartInfo();
    _patches = chart.getTestChartPatches();
    _isWorkflowDocument = true;

    AttributeMap all = chart.getAttributeMap();
    model.getCustomAttributes(all); // what isn't settled yet is left out
    all.insert(attributes);
    if (!saveCustomAttributes(all))
        failHard(QStringLiteral("Error saving custom attributes."));

    const YKColorSpace space = TestChartColorSpaces::convertToYKColorSpace(chart.colorSpace);
    // Placeholders stand in for targets or readings that don't exist yet, so that a workflow can
    // be saved before it has either. Once there are some, failing to save them is a hard failure
    // and not just a false result.
    if (!hasTargets())
        savePlaceholderTarget();
    else if (!saveTargets(_targetIDStr, space, _patches))
        failHard(QStringLiteral("Error saving targets."));
    if (!chart.hasAtLeastOneMeasuredColor())
        savePlaceholderMeasurement();
    else if (!saveMeasurementConditions(chart))
        failHard(QStringLiteral("Error saving measurements."));
    return write();
}

// --- Loading

bool Cxf3MeasurementFile1_1::readFor(const TestChartInfo& chart, eWorkflowType workflow) {
    // Targets come before readings because loadMeasurements() matches readings to existing patches
    // and makes new ones where there are none. With _allDataEnabled off, readings are neither
    // loaded nor required.
    if (!read() || !loadTargets(_patches) || (_allDataEnabled && !loadMeasurements(chart, workflow)) ||
        !loadCustomAttributes(_attributes))
        return false;
    if (_allDataEnabled)
        loadUnfinished(_patches);
    return true;
}

bool Cxf3MeasurementFile1_1::load(TestChartInfo& chart, eWorkflowType workflow) {
    if (!readFor(chart, workflow))
        return false;
    fillChart(chart, workflow, WorkflowStep_Measurement);
    return true;
}

bool Cxf3MeasurementFile1_1::load(QList<Patch>& patches, AttributeMap& attributes) {
    YKCT::IlluminationModeList conditions;
    QStringList conditionIds;
    // Works on a copy, so that patches and attributes change together and after everything has
    // loaded.
    QList<Patch> loaded = patches;
    if (!read() || !loadTargets(loaded) || !loadAllMeasurements(loaded, conditions, conditionIds) ||
        !loadCustomAttributes(_attributes))
        return false;
    loadUnfinished(loaded);
    attributes = _attributes;
    patches = loaded;
    return true;
}

bool Cxf3MeasurementFile1_1::loadWorkflow(MeasurementDocumentModel& model, AttributeMap& attributes) {
    // Set before loading: it lets a document without readings through and has its calibration
    // taken as it stands.
    _isWorkflowDocument = true;
    if (!load(model.testChartInfo(), ActiveWorkflow::type))
        return false;
    if (WorkflowDocumentModel* const workflow = provided<WorkflowDocumentModel>())
        workflow->updateFromAttributeMap(_attributes);
    model.updateFromAttributeMap(_attributes);
    attributes = _attributes;
    return true;
}

bool Cxf3MeasurementFile1_1::loadAllMeasurements(QList<Patch>& patches, YKCT::IlluminationModeList& conditions,
                                                 QStringList& conditionIds) {
    conditions.clear();
    conditionIds.clear();
    // Both lists grow in step, so conditionIds[i] belongs to conditions[i]. Neither is empty once
    // this has returned true.
    for (const eIlluminationMode condition : IlluminationModes::getIlluminationModeList()) {
        QString conditionId;
        if (!loadMeasurements(condition, _measurementIDStr, patches, conditionId))
            continue;
        conditions += condition;
        conditionIds += conditionId;
    }
    // What is left of them would pass for all that was measured.
    if (_hasMisfits)
        return fail(QStringLiteral("Measurements under one of the lights are damaged."));
    // No message is logged for an empty result, since a workflow document may do without readings;
    // the callers decide.
    return !conditions.isEmpty();
}

bool Cxf3MeasurementFile1_1::loadMeasurements(eIlluminationMode condition, const QString& kind, QList<Patch>& patches,
                                              QString& conditionId) {
    QString colorId;
    if (!getMeasurementColorID(condition, kind, colorId))
        return false;
    conditionId = getMeasurementConditionID(colorId);
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    if (!YKCxf3GetColorsByMeasurementID(_handle, engineText(conditionId).get(), &colors, &count))
        return false;
    PatchVec list(patches);
    // In a document without targets the first light creates the patches and later ones are set on
    // them: 24 colours under M0 make 24 patches, which M1 then has to fit.
    const bool fits = patches.isEmpty() ? list.ykAddMeasurements(condition, colors, count)
                                        : list.ykSetMeasurements(condition, colors, count);
    // Colours that are there but don't fit are damage, while none at all means the light wasn't
    // used. The flag is collected over the lights, so a later good one doesn't hide it.
    _hasMisfits |= !fits && count > 0;
    return fits;
}

bool Cxf3MeasurementFile1_1::loadMeasurements(const TestChartInfo& chart, eWorkflowType workflow) {
    YKCT::IlluminationModeList conditions;
    QStringList conditionIds;
    // A workflow document without readings succeeds here and skips calibration; damaged readings
    // fail in either kind of document.
    if (!loadAllMeasurements(_patches, conditions, conditionIds))
        return (_isWorkflowDocument && !_hasMisfits) || fail(QStringLiteral("No measurements found."));
    // Sets M2 a second time, from the set under _uncorrectedIDStr. The result is ignored, so
    // without such a set the values already loaded stay.
    if (QString id; workflow == WorkflowType_PrinterProfileOBC) // whose build would correct them again
        loadMeasurements(IlluminationMode_M2, _uncorrectedIDStr, _patches, id);
    for (const QString& conditionId : std::as_const(conditionIds)) {
        if (!loadMeasurementCalibration(conditionId, chart, workflow))
            return false;
    }
    return true;
}

// A workflow's own document and a chart to optimise a profile with are taken as they are. Other measurements have to
// suit the workflow; the user is asked once for a document.
bool Cxf3MeasurementFile1_1::loadMeasurementCalibration(const QString& conditionId, const TestChartInfo& chart,
                                                        eWorkflowType workflow) {
    if (_isWorkflowDocument || ActiveWorkflow::type == WorkflowType_PrinterProfileOptimization)
        return getCalibrationStandardOnly(conditionId);
    // The standard found for the first light also marks the question as asked, so the other lights
    // of the loop pass straight through.
    if (_calibration != CalibrationStandard_Unset)
        return true;
    const auto group = groupMeasuredUnder(_handle, conditionId);
    // Starts from the chart's anchor. fillChart() later hands it to the chart as anchor, and
    // load(MeasuredDataSet&) converts to it.
    _import = chart.anchorCalibration;
    return group && CxfWrapper::getCalibrationStandard(_handle, *group, _import, _calibration, false, workflow);
}

bool Cxf3MeasurementFile1_1::getCalibrationStandardOnly(const QString& conditionId) {
    const auto group = groupMeasuredUnder(_handle, conditionId);
    return group && CxfWrapper::getCalibrationStandardOnly(_handle, *group, _calibration);
}

void Cxf3MeasurementFile1_1::fillChart(TestChartInfo& chart, eWorkflowType workflow, eWorkflowStep step) {
    if (_calibration != CalibrationStandard_Unset) {
        chart.setMeasurementCalibration(_calibration, ActiveWorkflow::type);
        // Neither of these two names a standard to convert to, so the chart then keeps the anchor
        // it has.
        if (_import != CalibrationStandard_Unset && _import != CalibrationStandard_AsMeasured)
            chart.setAnchorCalibration(_import);
        const eDeviceCalibrationStandard wanted = chart.anchorCalibration;
        CxfFile::convertCalibration(_patches, _calibration, wanted);
        // Asks the patches what they hold now, since the conversion may not have worked. Without a
        // wanted standard, the one found in the document is passed instead.
        _calibration = CxfFile::calibrationOf(_patches, wanted == CalibrationStandard_Unset ? _calibration : wanted);
        chart.setMeasurementCalibration(_calibration, workflow);
    }
    Cxf3MeasurementFile::fillChart(chart, workflow, step);
}

bool Cxf3MeasurementFile1_1::hasMeasurements() const {
    return !_patches.isEmpty() && !_patches.first().measurements().isEmpty();
}

bool Cxf3MeasurementFile1_1::getSelectedMCondition(eIlluminationMode& condition) const {
    if (!hasMeasurements())
        return false;
    QString name;
    const YKCT::IlluminationModeList measured = _patches.first().mConditionList();
    // A stored choice wins. Without one it is M2 if the first patch has it, otherwise the first
    // light listed: M0 followed by M1 gives M0.
    if (findAttribute(TestChartInfo::SELECTED_MEASUREMENT_CONDITION, name))
        condition = IlluminationModes::getIlluminationValue(name, IllumStringFormat_Stored);
    else
        condition = measured.contains(IlluminationMode_M2) ? IlluminationMode_M2 : measured.first();
    return true;
}

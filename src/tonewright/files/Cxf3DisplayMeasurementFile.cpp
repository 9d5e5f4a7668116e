/*
 * Moves display patches, flare readings and profile options between their records and a CxF
 * document. Saving collects named groups of engine colours from the records, adds them to the
 * document together with the profile parameters and custom attributes, and then writes a file or
 * gives the text. Loading runs the other way, from a file, a string or a profile, and all those
 * ways meet in one loadWorkflow. It gathers patches and flare in local objects, has the engine try
 * them, reads the options, and only then replaces the caller's measurements. The table of patch
 * sets ties both directions to the same group names.
 */
#include "files/Cxf3DisplayMeasurementFile.h"

#include "colour/PatchVec.h"
#include "engine/CxfWrapper.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/DisplayProfileWrapper.h"
#include "engine/RefraxUtilities.h"
#include "foundation/LogStream.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/Exception.h"

#include <refrax/display.h>
#include <refrax/text.h>

#include <QCoreApplication>

#include <algorithm>
#include <cstring>

using YKCT::Patch;
using YKCT::PatchVec;

namespace {

using File = Cxf3DisplayMeasurementFile;

// Where documents keep each patch set.
struct PatchSetGroups {
    // The key of the set in DisplayMeasurementInfo; the two names below are its groups in the
    // document.
    eDisplayPatchType type;
    QLatin1String targets;
    QLatin1String measurements;
    // Whether the targets are written in further colour spaces, too; all are read.
    bool withLab;
    bool withSpectra;
};
// Saving and loading both walk this table, so a set added here is written and read alike. Default
// and optimization patches are written with RGB targets only, image colours also with Lab, and
// spot colours with Lab and spectra.
constexpr PatchSetGroups patchSets[] = {
    {DisplayPatchType_Default, File::_targetIDStr, File::_measurementIDStr, false, false},
    {DisplayPatchType_Optimization, File::_optTargetIDStr, File::_optMeasurementIDStr, false, false},
    {DisplayPatchType_SpotColor, File::_spotColorIterativeTargetIDStr, File::_spotColorIterativeMeasIDStr, true, true},
    {DisplayPatchType_ImageExtracted, File::_imageExtractedIterativeTargetIDStr,
     File::_imageExtractedIterativeMeasIDStr, true, false},
};

// The engine fills parameters with whatever a document holds, and says in their first field what that was.
bool areOfADisplay(const _YKProfileParams* params) {
    constexpr std::int32_t display = 2;
    std::int32_t kind = 0;
    // memcpy reads the leading integer without a cast to another pointer type, which the aliasing
    // rules would forbid. params must not be null.
    std::memcpy(&kind, params, sizeof kind);
    return kind == display;
}

// Tried on an object of its own. The engine refuses numbers that are no patches or no light.
bool engineTakes(DisplayMeasurementInfo measurements,
                 const std::vector<std::unique_ptr<YKCT::MeasuredColorValue>>& flare) {
    // The record only borrows these pointers. flare goes on owning them, so they are still freed
    // when the engine refuses the data.
    for (const auto& value : flare)
        measurements.getFlareMeasurements().append(value.get());
    DisplayProfileOptionsInfo options;
    return DisplayProfileWrapper::loadData(options, measurements, WorkflowType_DisplayProfile);
}

} // namespace

// --- Saving

bool Cxf3DisplayMeasurementFile::saveWorkflow(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements,
                                              const AttributeMap& attributes, const QString& path,
                                              bool withMeasurements) {
    _isWorkflowDocument = true;
    // The flag set above is all that sets this apart from saveDisplayInfo with the same arguments.
    return saveDisplayInfo(options, measurements, attributes, path, withMeasurements);
}

bool Cxf3DisplayMeasurementFile::saveDisplayInfo(DisplayProfileOptionsInfo& options,
                                                 DisplayMeasurementInfo& measurements, const QString& path,
                                                 bool withMeasurements) {
    return saveDisplayInfo(options, measurements, {}, path, withMeasurements);
}

bool Cxf3DisplayMeasurementFile::saveDisplayInfo(DisplayProfileOptionsInfo& options,
                                                 DisplayMeasurementInfo& measurements, const AttributeMap& attributes,
                                                 const QString& path, bool withMeasurements) {
    // ActiveWorkflow::type is shared state: the parameters depend on the workflow that is active
    // at the time of the call.
    const EngineHandle<_YKProfileParams> params(options.getProfileParamsRefCopy(ActiveWorkflow::type));
    if (!params)
        return fail(QStringLiteral("Failed to build YKProfileParamsRef from DisplayProfileOptionsInfo"));
    if (!attributes.isEmpty()) {
        // Starts from the map that the parameters already have, if any, so that the new attributes
        // join it instead of taking its place.
        EngineMap map(YKProfileDisplayParamsGetCustomAttributes(params.get()));
        if (!map)
            map.reset(YKNameValueMapCreate());
        RefraxUtilities::convertQMapToYKNameValueMap(map.get(), attributes);
        // The map has to go back into the parameters before marshalDisplayInfo runs, because
        // saveDisplayDataToCxf3 takes the custom attributes from there.
        YKProfileDisplayParamsSetCustomAttributes(params.get(), map.get());
    }
    return marshalDisplayInfo(measurements, params.get(), withMeasurements) && write(path);
}

bool Cxf3DisplayMeasurementFile::serializeDisplayInfo(DisplayMeasurementInfo& measurements, _YKProfileParams* params,
                                                      QString& text, bool withMeasurements) {
    if (!marshalDisplayInfo(measurements, params, withMeasurements))
        return false;
    // The document is rendered to text instead of being written to a path. An empty text counts as
    // a failure, and text has been overwritten by then.
    text = getCxfStream();
    return !text.isEmpty();
}

namespace {

using ColorGroups = Cxf3DisplayMeasurementFile::ColorGroups;

// Adds one group with the targets of all the patches in the given space. groups stays as it was
// when the patches can't give them, and the caller decides whether that matters.
bool addTargets(const QString& name, PatchVec& patches, YKColorSpace space, ColorGroups& groups) {
    QVector<_YKColor*> colors;
    if (!patches.ykTargets(space, colors))
        return false;
    groups.emplace_back(name, colors);
    return true;
}

// What can't be expressed is left out.
void addPatchSet(const PatchSetGroups& names, DisplayMeasurementInfo& measurements, bool withMeasurements,
                 ColorGroups& groups) {
    PatchVec patches(measurements.getDisplayPatches(names.type));
    // The RGB group is the one a set can't do without: loading takes the number of patches from
    // it. If it fails, nothing of the set is written.
    if (!addTargets(names.targets, patches, YK_RGB, groups)) {
        cxfError(QStringLiteral("Missing target colors from patch list"));
        return;
    }
    if (withMeasurements && measurements.hasMeasuredColor(names.type)) {
        QVector<_YKColor*> measured;
        // A failure here also skips the Lab and spectral groups below, but the RGB group is
        // already in and stays.
        if (!patches.ykMeasurements(IlluminationMode_Emissive, YK_XYZ, measured)) {
            cxfError(QStringLiteral("Missing Measurement colors from patch list"));
            return;
        }
        groups.emplace_back(names.measurements, measured);
    }
    const auto allHave = [&](YKColorSpace space) { // a spot colour need not come with a spectrum
        YKCT::ColorValue* value = nullptr;
        // One patch without the colour rules out the whole group, because colours are matched to
        // patches by position. With spectra for 9 of 10 patches no spectral group is written;
        // loading would refuse 9 colours for 10 patches.
        return std::ranges::all_of(measurements.getDisplayPatches(names.type),
                                   [&](const Patch& patch) { return patch.targetColor(space, value); });
    };
    if (names.withLab && allHave(YK_LAB) &&
        !addTargets(names.targets + File::_targetIDLabSuffixStr, patches, YK_LAB, groups))
        cxfError(QStringLiteral("Unable to add extra patches into display patches"));
    if (names.withSpectra && allHave(YK_SPECTRAL) &&
        !addTargets(names.targets + File::_targetIDSpectralSuffixStr, patches, YK_SPECTRAL, groups))
        cxfError(QStringLiteral("Unable to add extra patches into display patches"));
}

bool addFlare(const QVector<YKCT::MeasuredColorValue*>& measurements, ColorGroups& groups) {
    QVector<_YKColor*> colors;
    for (const YKCT::MeasuredColorValue* measurement : measurements) {
        YKCT::ColorValue* value = nullptr;
        // A reading without XYZ fails the whole save, unlike a patch set, which is merely left
        // out. The group is added only after the loop, so no partial one gets into groups.
        if (!measurement->colorValue(YK_XYZ, value))
            return false;
        colors.append(*value);
    }
    groups.emplace_back(File::_flareMeasurementIDStr, colors);
    return true;
}

} // namespace

bool Cxf3DisplayMeasurementFile::marshalDisplayInfo(DisplayMeasurementInfo& measurements, _YKProfileParams* params,
                                                    bool withMeasurements) {
    ColorGroups groups;
    for (const PatchSetGroups& names : patchSets) {
        // Empty sets are passed over without an error, so a document has only the groups that the
        // record can fill.
        if (!measurements.getDisplayPatches(names.type).isEmpty())
            addPatchSet(names, measurements, withMeasurements, groups);
    }
    const bool withFlare = withMeasurements && measurements.hasFlareMeasurements();
    // Flare is optional, but once it is asked for and present it has to succeed before anything is
    // handed to the document.
    return (!withFlare || addFlare(measurements.getFlareMeasurements(), groups)) &&
           saveDisplayDataToCxf3(groups, params);
}

bool Cxf3DisplayMeasurementFile::saveDisplayDataToCxf3(const ColorGroups& groups, _YKProfileParams* params) {
    RFStatus status = YK_OK;
    for (const auto& [name, colors] : groups) {
        // Made anew for each group, so the text logged below belongs to the call that failed.
        CxfMessage message;
        YKCxf3AddColors(_handle, engineText(name).get(), colors.constData(), colors.size(), params, message.out(),
                        &status);
        if (status == YK_OK)
            continue;
        Logger::display().error(
            sourceLocation(),
            QStringLiteral("Cxf3DisplayMeasurementFile::saveDisplayDataToCxf3() failed: Error %1 = %2")
                .arg(status)
                .arg(message.text()));
        // Groups added before this one stay in the document held in memory; the callers stop here
        // and neither write it nor turn it into text.
        return false;
    }
    // Without parameters the colours are all there is to save, so no groups means failure. With
    // parameters, a document without colours is fine.
    if (!params)
        return !groups.empty();
    // The parameters may have no custom attributes, in which case the handle is empty and the step
    // is skipped.
    if (const EngineMap attributes{YKProfileDisplayParamsGetCustomAttributes(params)}) {
        YKCxf3AddCustomAttributes(_handle, attributes.get(), &status);
        if (status != YK_OK)
            return fail(QStringLiteral("YKCxf3AddCustomAttributes() failed: Error %1").arg(status));
    }
    YKCxf3AddProfileParams(_handle, params, &status);
    return status == YK_OK || fail(QStringLiteral("YKCxf3AddProfileParams() failed: Error %1").arg(status));
}

// --- Loading

// Everything is read before either record changes: a file that can't be used costs the user nothing.
bool Cxf3DisplayMeasurementFile::loadWorkflow(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements,
                                              AttributeMap& attributes, eWorkflowStep step) {
    // Other steps take only the targets, and measurements that the file holds are ignored.
    const bool withMeasurements = step == WorkflowStep_DisplayMeasurement || step == WorkflowStep_WorkflowFiles;
    DisplayMeasurementInfo loaded;
    for (const PatchSetGroups& groups : patchSets) {
        // An empty name tells loadPatchSet to leave the measurements out.
        if (!loadPatchSet(groups.targets, withMeasurements ? groups.measurements : QLatin1String(),
                          loaded.getDisplayPatches(groups.type)))
            return false;
    }
    QList<Patch> all;
    loaded.getAllTypeDisplayPatches(all);
    // WorkflowStep_WorkflowFiles accepts a file without patches. The other steps need at least
    // one, of whatever set.
    if (all.isEmpty() && step != WorkflowStep_WorkflowFiles)
        return fail(QStringLiteral("No display patches found."));
    // Only the default set has to be measured; missing readings in the other sets are accepted.
    if (step == WorkflowStep_DisplayMeasurement && !loaded.hasMeasuredColor(DisplayPatchType_Default))
        return fail(QStringLiteral("No display measurements found."));
    std::vector<std::unique_ptr<YKCT::MeasuredColorValue>> flare;
    if (withMeasurements && !loadFlare(flare))
        return false;
    // The order matters: loadOptions writes to the caller's options and attributes, so it runs
    // only after the engine has taken the measurements. Nothing after this line can return false.
    if (!engineTakes(loaded, flare) || !loadOptions(options, attributes, step))
        return false;

    measurements.reset();
    for (const PatchSetGroups& groups : patchSets)
        measurements.setDisplayPatches(groups.type, loaded.getDisplayPatches(groups.type));
    QVector<YKCT::MeasuredColorValue*> values;
    for (auto& value : flare) {
        // The application object becomes the owner before release() gives up the pointer, so the
        // value is deleted with its parent and not by the vector. Until this loop, an early return
        // frees the readings through their unique_ptr.
        value->setParent(QCoreApplication::instance()); // a few numbers; records and pages may refer to them for long
        values.append(value.release());
    }
    measurements.setFlareMeasurements(values);
    return true;
}

// The groups of a set are paired by nothing but their order, so each has as many colours as there are patches, or none.
bool Cxf3DisplayMeasurementFile::loadPatchSet(const QString& targets, const QString& measurements,
                                              QList<Patch>& patches) {
    _YKColor** colors = nullptr;
    unsigned long count = 0, patchCount = 0;
    // Read first for its count alone, which the other groups are measured against. The RGB colours
    // themselves are fetched again as the last of the kinds below.
    if (!getColorObjects(targets, YK_RGB, colors, patchCount, true))
        return false;
    const auto readGroup = [&](const QString& name, YKColorSpace space) {
        // An absent group gives a count of 0 and passes. With 24 RGB targets, 24 Lab colours pass
        // and 23 are refused, since nothing tells which patch lacks one. Without RGB targets, any
        // other colours are refused, too.
        return getColorObjects(name, space, colors, count, true) &&
               (count == 0 || count == patchCount ||
                cxfError(QStringLiteral("'%1' has %2 colors for %3 patches.").arg(name).arg(count).arg(patchCount)));
    };

    // A patch looks like its first target. Its RGB may be what one display had to be sent for that.
    struct {
        QLatin1String suffix;
        YKColorSpace space;
        const char* name;
    } constexpr kinds[] = {{_targetIDLabSuffixStr, YK_LAB, "lab"},
                           {_targetIDSpectralSuffixStr, YK_SPECTRAL, "Specral"},
                           {QLatin1String(), YK_RGB, nullptr}};
    PatchVec list(patches);
    for (const auto& [suffix, space, name] : kinds) {
        if (!readGroup(targets + suffix, space))
            return false;
        // The first group with colours adds the patches, and later ones give those same patches a
        // further target. With Lab and RGB groups of 24 each, Lab adds 24 patches and RGB sets
        // their second target. With RGB alone, RGB adds them.
        if (count == 0 || (patches.isEmpty() ? list.ykAddTargets(colors, count) : list.ykSetTargets(colors, count)))
            continue;
        return cxfError(
            name
                ? QStringLiteral("Could not add target colors (With %1 color space) into display patches vec").arg(name)
                : QStringLiteral("Could not add target colors into display patches vec"));
    }
    if (measurements.isEmpty())
        return true;
    // A count of 0 is a success here, so an unmeasured set loads as plain targets. loadWorkflow
    // decides whether the step can do without readings.
    return (readGroup(measurements, YK_XYZ) &&
            (count == 0 || list.ykSetMeasurements(IlluminationMode_Emissive, colors, count))) ||
           cxfError(QStringLiteral("Could not add Measure colors into display patches vec"));
}

bool Cxf3DisplayMeasurementFile::loadFlare(std::vector<std::unique_ptr<YKCT::MeasuredColorValue>>& values) {
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    // Flare is optional: a group that can't be fetched counts as no flare. Only a colour that was
    // fetched but can't be converted makes the load fail.
    if (!getColorObjects(_flareMeasurementIDStr, YK_XYZ, colors, count, true))
        return true;
    for (unsigned long i = 0; i < count; ++i) {
        // Made without a QObject parent, so the unique_ptr is the sole owner until loadWorkflow
        // hands the reading over.
        values.push_back(std::make_unique<YKCT::MeasuredColorValue>(IlluminationMode_Emissive, nullptr));
        if (!values.back()->addColorValue(YKCT::ColorValue::colorValueFactory(colors[i])))
            return cxfError(QStringLiteral("Could not add flare emissive measurement into measure color class"));
    }
    return true;
}

// Builds display parameters from the document, attaches its custom attributes and lets options
// update itself from the result. attributes is touched last, once nothing can fail any more.
bool Cxf3DisplayMeasurementFile::loadOptions(DisplayProfileOptionsInfo& options, AttributeMap& attributes,
                                             eWorkflowStep step) {
    RFStatus status = YK_OK;
    const EngineHandle<_YKProfileParams> params(YKProfileDisplayParamsCreate(&status));
    YKCxf3GetDisplayProfileParams(_handle, params.get(), &status);
    if (status != YK_OK)
        return fail(QStringLiteral("CxF3 error calling YKCxf3GetDisplayProfileParams. Error: %1").arg(status));
    // A good status isn't enough, as the document may hold parameters of another kind of device.
    // They must be turned away before the calls below use them as display parameters.
    if (!areOfADisplay(params.get()))
        return fail(QStringLiteral("Error unmarshaling display profile params from CxF. Error code: %1").arg(status));
    const EngineMap map(YKNameValueMapCreate());
    if (!getCustomAttributes(map.get()))
        return false;
    // Attached before the update, so that updateFromProfileRef gets parameters and custom
    // attributes in one object.
    YKProfileDisplayParamsSetCustomAttributes(params.get(), map.get(), &status);
    if (status != YK_OK)
        return fail(
            QStringLiteral("CxF3 error calling YKProfileDisplayParamsSetCustomAttributes. Error: %1").arg(status));
    try {
        // An Exception from the update becomes a logged failure, so callers have only the return
        // value to check for it.
        if (!options.updateFromProfileRef(params.get(), step))
            return false;
    } catch (const Exception& exception) {
        return fail(exception.text());
    }
    const AttributeMap stored = RefraxUtilities::convertYKNameValueMapToQMap(map.get());
    // A document without custom attributes leaves the caller's map as it was; otherwise the map is
    // replaced, not merged.
    if (!stored.isEmpty())
        attributes = stored;
    return true;
}

bool Cxf3DisplayMeasurementFile::loadWorkflow(const QString& path, DisplayProfileOptionsInfo& options,
                                              DisplayMeasurementInfo& measurements, AttributeMap& attributes,
                                              eWorkflowStep step) {
    // The document must be read before the other overload runs, because that one takes everything
    // from the handle that is already open.
    return readFile(path) && loadWorkflow(options, measurements, attributes, step);
}

bool Cxf3DisplayMeasurementFile::loadDisplayInfo(const QString& path, DisplayProfileOptionsInfo& options,
                                                 DisplayMeasurementInfo& measurements, eWorkflowStep step) {
    AttributeMap unused;
    // The attributes are dropped only for the caller; options has still been updated from
    // parameters that carry them.
    return loadWorkflow(path, options, measurements, unused, step);
}

bool Cxf3DisplayMeasurementFile::loadDisplayInfoFromString(const QString& text, DisplayProfileOptionsInfo& options,
                                                           DisplayMeasurementInfo& measurements, eWorkflowStep step) {
    AttributeMap unused;
    // The counterpart of serializeDisplayInfo: the text takes the place of a file, and the rest of
    // the load is the same.
    return readStream(text) && loadWorkflow(options, measurements, unused, step);
}

bool Cxf3DisplayMeasurementFile::loadDisplayInfoFromProfile(const QString& profile, DisplayProfileOptionsInfo& options,
                                                            DisplayMeasurementInfo& measurements, eWorkflowStep step) {
    // The profile carries the document as text, so this differs from loading a string only in
    // where the text comes from.
    return loadDisplayInfoFromString(CxfWrapper::getCxfStringFromProfile(profile), options, measurements, step);
}

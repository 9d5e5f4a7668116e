// Builds of printer profiles, as the application asks for them.

#include "core/Guard.h"
#include "documents/Stream.h"
#include "printer/MeasuredChart.h"
#include "printer/PrinterProfile.h"
#include "printer/SourceProfile.h"
#include "profile/DeviceProfile.h"

#include <future>

namespace {

// The fit of the model is the first part of a build.
ForwardModel::Reached fitting(Progress& progress) {
    // Ends where printerProfile starts counting its rows, so both have to change together. Half a
    // fit shows as 15 %.
    constexpr double fitted = 0.3;
    return [&progress](double share) { progress.reached(fitted * share); };
}

// Borrows the path and the matrix, so it may live no longer than the chart and the strings of the
// call that fills it.
struct Result {
    const std::string& path;
    const _YKNameValueMap* metadata;
    std::string document;
    const Matrix3& toD50;
};

_YKDeviceProfile* build(const ForwardModel& model, const PrinterParams& params, const Result& result,
                        Progress& progress) {
    ProfileWriter writer = printerProfile(model, params, progress);
    writer.setAdaptation(result.toD50);
    // An empty document means that none was asked for or there was no stream to take it from.
    if (!result.document.empty())
        writer.setCxf(result.document);
    return finishBuild(writer, result.path, result.metadata, progress);
}

} // namespace

_YKDeviceProfile* YKCxf3CreateProfileAdv(YKStreamHandle stream, _YKColor* const* targets, _YKColor* const* measured,
                                         _YKUniString* path, int count, YKProfileParamsRef params,
                                         _YKNameValueMap* metadata, _YKProgressControlHandle* control,
                                         RFStatus* status) {
    return guarded<_YKDeviceProfile*>(status, nullptr, [&] {
        require(path && params);
        Progress progress(control);
        const PrinterParams& printer = params->printer;
        const MeasuredChart chart(shareColours(targets, count), shareColours(measured, count), printer);
        chart.requireUsable();
        // The document is written while the model is being fitted. If a check below throws, the
        // future's destructor still waits for the thread, so the references it captured stay
        // valid.
        auto document = std::async(std::launch::async, [&] {
            return printer.embedsCxf && stream ? Stream::of(stream).document.write() : std::string();
        });
        const ForwardModel model(chart.deviceSpace, chart.patches, printer.smoothness, fitting(progress));
        // Both checks need the finished model, but come before the tables, which would be wasted
        // on a chart that fails.
        chart.requireFit(model);
        MeasuredChart::requireNamedInks(model);
        // Waits for the document if the fit was faster, and an exception from writing it comes out
        // here.
        return build(model, printer, {path->utf8, metadata, document.get(), chart.toD50}, progress);
    });
}

_YKDeviceProfile* YKProfileCreateOptimizedAdv(_YKUniString* sourceProfile, _YKColor* const* targets,
                                              _YKColor* const* measured, _YKUniString* path, int count,
                                              YKProfileParamsRef params, _YKProgressControlHandle* control,
                                              _YKNameValueMap* metadata, _YKCxf3ProcessFileParams* process,
                                              RFStatus* status) {
    return guarded<_YKDeviceProfile*>(status, nullptr, [&] {
        require(sourceProfile && path && params);
        Progress progress(control);
        const Colours newTargets = shareColours(targets, count), newMeasured = shareColours(measured, count);
        SourceProfile source(sourceProfile->utf8, process);
        // Of the params passed in, only embedsCxf and the brightener count. Ink limits, table
        // sizes and the like come from the source profile.
        const PrinterParams& printer = source.params->printer; // the profile stays what it was, only truer
        MeasuredChart chart(source.targets, source.measured, printer);
        const MeasuredChart added(newTargets, newMeasured, printer);
        // The patches of both charts go into one model, which has a single device space.
        require(added.deviceSpace == chart.deviceSpace, spaceMismatch);
        std::string document;
        if (params->printer.embedsCxf)
            document = source.documentWith(newTargets, newMeasured, added.patches, params->printer.brightener.get());

        // Has to precede the fit, which takes its patches from this chart.
        chart.replacePaper(added);
        ForwardModel model(chart.deviceSpace, chart.patches, printer.smoothness, fitting(progress));
        // Compares the new measurements with the model of the old ones, so it must run before
        // follow. Afterwards the model has already been drawn to the new patches, and the
        // comparison would say little.
        added.requireKinship(model, chart);
        model.follow(added.patches);
        // Tests the adjusted model against the added patches, not those of the source.
        added.requireFit(model);
        return build(model, printer, {path->utf8, metadata, std::move(document), chart.toD50}, progress);
    });
}

void YKProfileCmykPlusNCreate(_YKColor* const* labColors, int count, _YKUniString* path, RFStatus* status) {
    guarded(status, [&] {
        require(path);
        std::vector<Triple> colours;
        for (const Ref<_YKColor>& colour : shareColours(labColors, count)) {
            // The numbers are taken as Lab without conversion, so colours in another space are
            // refused. How many there may be is left to plainInkProfile: six to nine, paper first.
            require(colour->space == YK_LAB);
            colours.push_back(colour->triple());
        }
        // Without names the further inks are called "Ink 5", "Ink 6" and so on.
        ProfileWriter writer = plainInkProfile(colours);
        Progress unwatched(nullptr);
        // The caller gets no handle back, so the one from finishBuild is released at once.
        releaseHandle(finishBuild(writer, path->utf8, nullptr, unwatched));
    });
}

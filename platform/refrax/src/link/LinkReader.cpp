// Finished links, ours and others', as input curves and one table.

#include "core/Colour.h"
#include "core/Guard.h"
#include "profile/IccProfile.h"

#include <refrax/link.h>

#include <lcms2_plugin.h>

#include <algorithm>
#include <cmath>

namespace {

using Pipeline = std::unique_ptr<cmsPipeline, CloseWith<cmsPipelineFree>>;
using Stage = std::unique_ptr<cmsStage, CloseWith<cmsStageFree>>;

// Of a link whose axes differ, the finest.
int gridPointsOf(const cmsPipeline* pipeline) {
    // A link made of curves or matrices alone has no grid of its own, so table() samples it at
    // this many points on each axis.
    constexpr int withoutGrid = 17;
    for (cmsStage* stage = cmsPipelineGetPtrToFirstStage(pipeline); stage; stage = cmsStageNext(stage))
        if (cmsStageType(stage) == cmsSigCLutElemType) {
            // Only the first table of the pipeline counts. With 9, 17 and 17 points on its axes
            // the result is 17, and only the first nInputs entries of nSamples are looked at.
            const cmsInterpParams& grid = *static_cast<const _cmsStageCLutData*>(cmsStageData(stage))->Params;
            return int(*std::max_element(grid.nSamples, grid.nSamples + grid.nInputs));
        }
    return withoutGrid;
}

} // namespace

// What it hands out lives as long as it does.
struct _YKLink : Handle<_YKLink> {
    explicit _YKLink(const std::string& path) {
        const Ref<_YKProfile> profile = _YKProfile::open(path);
        require(profile->deviceClass() == cmsSigLinkClass, iccError);
        inputSpace = profile->colorSpace();
        // In a link the header field for the connection space holds the destination's device
        // space.
        outputSpace = engineSpace(cmsGetPCS(profile->handle.get()));
        const auto* stored = profile->tag<cmsPipeline>(cmsSigAToB0Tag);
        require(stored, YK_MISSING_TAG);
        // The stored pipeline belongs to the profile, which is closed at the end of this
        // constructor. The copy outlives it and may lose its first stage.
        _rest.reset(cmsPipelineDup(stored));
        // takeInputCurves looks at the first stage without asking whether there is one.
        require(_rest && cmsPipelineStageCount(stored) > 0, iccError);
        _inputs = int(cmsPipelineInputChannels(stored));
        _outputs = int(cmsPipelineOutputChannels(stored));
        // The header and the pipeline have to agree, since callers go by the spaces while the
        // loops here go by the channels.
        require(_inputs == int(cmsChannelsOf(cmsGetColorSpace(profile->handle.get()))) &&
                    _outputs == int(cmsChannelsOf(cmsGetPCS(profile->handle.get()))),
                iccError);
        gridPoints = gridPointsOf(stored);
        // Has to come last: it needs _rest and _inputs, and it changes _rest.
        takeInputCurves();
    }

    // Whatever follows the input curves, at the points of the grid.
    const std::vector<double>& table() {
        constexpr double mostValues = 1 << 25;
        if (!_table.empty())
            return _table;
        // Kept as a double so that a huge grid can't overflow before it is compared with the
        // limit. Four inputs at 17 points make 83521 nodes.
        const double nodes = std::pow(gridPoints, _inputs);
        // The lower bound also keeps the division by gridPoints - 1 below from being one by zero.
        require(gridPoints >= 2 && nodes * _outputs <= mostValues, YK_NOT_SUPPORTED);
        _table.reserve(std::size_t(nodes) * _outputs);
        for (std::size_t node = 0; node < std::size_t(nodes); ++node) {
            std::array<float, cmsMAXCHANNELS> in, out;
            std::size_t rest = node;
            // Takes the node's number apart, the last axis running fastest. With three inputs and
            // 17 points, node 20 becomes 0, 1/16 and 3/16.
            for (int axis = _inputs - 1; axis >= 0; --axis, rest /= gridPoints)
                in[axis] = float(rest % gridPoints) / float(gridPoints - 1);
            cmsPipelineEvalFloat(in.data(), out.data(), _rest.get());
            for (int channel = 0; channel < _outputs; ++channel)
                _table.push_back(share(out[channel]));
        }
        return _table;
    }

    int inputSpace, outputSpace, gridPoints;
    // The value of a channel is at sample * inputs + channel. Four inputs make 1024 values.
    std::vector<double> inputCurves; // interleaved

private:
    // Cuts to the range from 0 to 1. A NaN fails the comparison and becomes 0.
    static double share(float value) { return value > 0 ? std::min(value, 1.0f) : 0; }

    void takeInputCurves() {
        constexpr int samples = 256;
        cmsStage* first = nullptr;
        // Curves at the very start are taken out of _rest, so that table() doesn't apply them a
        // second time.
        if (cmsStageType(cmsPipelineGetPtrToFirstStage(_rest.get())) == cmsSigCurveSetElemType)
            cmsPipelineUnlinkStage(_rest.get(), cmsAT_BEGIN, &first);
        // An unlinked stage is no longer freed with its pipeline, so it needs this owner.
        const Stage stage(first);
        const auto* curves = first ? static_cast<const _cmsStageToneCurvesData*>(cmsStageData(first)) : nullptr;
        for (int sample = 0; sample < samples; ++sample)
            for (int channel = 0; channel < _inputs; ++channel) {
                // Without curves each channel gets a straight line: sample 51 gives 0.2.
                const float x = float(sample) / (samples - 1);
                inputCurves.push_back(share(curves ? cmsEvalToneCurveFloat(curves->TheCurves[channel], x) : x));
            }
    }

    Pipeline _rest;
    int _inputs, _outputs;
    std::vector<double> _table; // empty until somebody asks
};

_YKLink* YKLinkOpen(_YKUniString* path, RFStatus* status) {
    return guarded<_YKLink*>(status, nullptr, [&] {
        require(path);
        return new _YKLink(path->utf8);
    });
}

// Ends the arrays that the two getters below have handed out, as they point into the link.
void YKLinkClose(_YKLink* link, RFStatus* status) {
    guarded(status, [&] { releaseHandle(link); });
}

// There is no status to report through, so a null link gives YK_UNDEFINED.
int YKGetLinkInputColorSpace(_YKLink* link) {
    return link ? link->inputSpace : YK_UNDEFINED;
}

int YKGetLinkOutputColorSpace(_YKLink* link) {
    return link ? link->outputSpace : YK_UNDEFINED;
}

bool YKGetLinkInputCurve(_YKLink* link, const double** values, int* length, RFStatus* status) {
    return guarded(status, false, [&] {
        require(link && values && length);
        *values = link->inputCurves.data();
        *length = int(link->inputCurves.size());
        return true;
    });
}

// The first call renders the whole table, later ones return the same array. If the grid is
// refused, no output has been written.
bool YKGetLinkRenderedData(_YKLink* link, const double** values, int* length, int* gridPoints, RFStatus* status) {
    return guarded(status, false, [&] {
        require(link && values && length && gridPoints);
        *values = link->table().data();
        *length = int(link->table().size());
        *gridPoints = link->gridPoints;
        return true;
    });
}

// Patches that teach a profile what it doesn't know yet.

#include "core/Colour.h"
#include "core/Guard.h"
#include "documents/Document.h"
#include "patches/InkBudget.h"
#include "patches/PatchSet.h"
#include "profile/Transform.h"

#include <refrax/chart.h>

#include <algorithm>
#include <cmath>

namespace {

struct Candidate {
    DeviceValues device;
    Triple lab;
    double doubt = 1; // how little the profile may be trusted there
    double gap = 1e9; // to the nearest colour that is measured or will be
};

// Asks the profile's two transforms what a device colour looks like and what would be printed for
// a look. Lab and a first doubt come from judged; candidates then adds the part for bending
// tables.
class ProfileDoubts {
public:
    explicit ProfileDoubts(const Ref<_YKProfile>& profile)
        : toLab(_YKTransform::toLab(profile, INTENT_RELATIVE_COLORIMETRIC))
        , toDevice(_YKTransform::fromLab(profile, INTENT_RELATIVE_COLORIMETRIC))
        , budget(profile)
        , space(toLab->inputSpace)
        , channels(toLab->inputs)
        , full(fullValue(space)) {}

    // What the whole chart has to hold whatever the profile knows: the paper, the solids and a ramp of greys.
    std::vector<DeviceValues> backbone() const {
        std::vector<DeviceValues> patches{paper()};
        for (int channel = 0; channel < channels; ++channel) {
            patches.push_back(paper());
            // Turns paper over in one channel: an ink goes from 0 to full, a light of RGB from
            // full to 0.
            patches.back()[channel] = full - patches.back()[channel];
        }
        constexpr int greys = 16;
        const double darkest = labOf(separated({0, 0, 0}))[0];
        // Step 0 would be white again. With a darkest L of 20, step 1 asks for L 95 and step 16
        // for L 20; greys that round to a patch already there are left out.
        for (int step = 1; step <= greys; ++step)
            if (const DeviceValues grey = separated({std::lerp(100, darkest, double(step) / greys), 0, 0});
                std::ranges::find(patches, grey) == patches.end())
                patches.push_back(grey);
        return patches;
    }

    // Device colours from everywhere, each beside the colours that the profile itself would print for the same look.
    std::vector<Candidate> candidates(int count) const {
        std::vector<Candidate> all;
        for (int number = 1; int(all.size()) < count; ++number) {
            const Candidate any = judged(mixture(number));
            all.push_back(any);
            all.push_back(judged(separated(any.lab)));
        }
        // Where tables bend most they say least about the colours between their nodes.
        double meanBend = 0;
        std::vector<double> bends;
        for (const Candidate& candidate : all)
            meanBend += bends.emplace_back(bendAt(candidate)) / all.size();
        // The order of bends is that of all. A candidate of mean bend gains 0.5, one of three
        // times the mean or more gains 1.5. The 0.01 prevents a division by zero where nothing
        // bends.
        for (std::size_t i = 0; i < all.size(); ++i)
            all[i].doubt += std::min(bends[i] / std::max(meanBend, 0.01), 3.0) / 2;
        return all;
    }

    // The look, and a part of the way from one mixture of inks to another.
    double distance(const Candidate& a, const Candidate& b) const {
        // A full change of one ink counts like 30 in Delta E, so with a full value of 100 a
        // difference of 10 counts as 3.
        const double weight = 30 / full;
        double sum = 0;
        for (int i = 0; i < 3; ++i)
            sum += (a.lab[i] - b.lab[i]) * (a.lab[i] - b.lab[i]);
        for (int i = 0; i < channels; ++i)
            sum += weight * weight * (a.device[i] - b.device[i]) * (a.device[i] - b.device[i]);
        return std::sqrt(sum);
    }

    Candidate judged(const DeviceValues& device) const {
        Candidate candidate{device, labOf(device)};
        // Neutral colours gain 1, which falls to about 0.37 at a chroma of 10. Colours with at
        // most two channels between none and full gain 0.5 more, so the doubt here lies between 1
        // and 2.5.
        const double greyness = std::exp(-std::hypot(candidate.lab[1], candidate.lab[2]) / 10);
        const auto running = std::count_if(device.begin(), device.begin() + channels,
                                           [&](double value) { return value > 0 && value < full; });
        candidate.doubt += greyness + (running <= 2 ? 0.5 : 0);
        return candidate;
    }

private:
    DeviceValues paper() const {
        DeviceValues device{};
        if (space == YK_RGB)
            std::fill_n(device.begin(), channels, full);
        return device;
    }

    Triple labOf(const DeviceValues& device) const {
        Triple lab;
        toLab->apply(device.data(), lab.data());
        return lab;
    }

    DeviceValues separated(const Triple& lab) const {
        DeviceValues device{};
        toDevice->apply(lab.data(), device.data());
        return rounded(device);
    }

    DeviceValues mixture(int number) const {
        DeviceValues device = spreadMixture(number, channels);
        for (double& value : device)
            value *= full;
        // Limited first and then rounded down, since rounding to the nearest could lift the sum
        // over the budget again.
        budget.limit(std::span(device).first(channels));
        std::ranges::transform(device, device.begin(), [](double value) { return std::floor(value); });
        return device;
    }

    // Compares the colour's Lab with the middle of two others, a twentieth of the range to either
    // side in one channel; a table that is straight there gives 0. Channels too near an end for
    // both steps add nothing: with a full value of 100, a tone of 3 is skipped.
    double bendAt(const Candidate& candidate) const {
        const double step = full / 20;
        double bend = 0;
        for (int channel = 0; channel < channels; ++channel) {
            DeviceValues less = candidate.device, more = candidate.device;
            if (less[channel] < step || more[channel] > full - step)
                continue;
            less[channel] -= step;
            more[channel] += step;
            const Triple a = labOf(less), b = labOf(more);
            bend += deltaE76(candidate.lab, {(a[0] + b[0]) / 2, (a[1] + b[1]) / 2, (a[2] + b[2]) / 2});
        }
        return bend;
    }

    // The order of these members matters: the initialisers of space, channels and full read what
    // stands before them.
    const Ref<_YKTransform> toLab, toDevice;
    const InkBudget budget;
    const int space, channels;
    const double full;
};

// The colours that the profile was made from; none for a profile of other makers.
std::vector<DeviceValues> measuredColours(const _YKProfile& profile) {
    std::vector<DeviceValues> colours;
    const std::string text = profile.cxf();
    if (text.empty())
        return colours;
    Document document;
    document.read(text);
    if (!document.findGroup("Target"))
        return colours;
    for (const auto& colour : document.colours("Target"))
        if (colour->space == profile.colorSpace())
            std::ranges::copy(colour->coordinates(), colours.emplace_back().begin());
    return colours;
}

// Always the place that is farthest from all known ones, where much doubt makes a way longer.
std::vector<DeviceValues> chosenPatches(const Ref<_YKProfile>& profile, std::size_t count) {
    const ProfileDoubts doubts(profile);
    std::vector<DeviceValues> chosen = doubts.backbone();
    // A small count cuts the backbone from its end, so greys go before solids and paper stays
    // longest.
    chosen.resize(std::min(chosen.size(), count));
    std::vector<Candidate> candidates = doubts.candidates(std::clamp(4 * int(count), 4000, 20000));
    // Gaps only shrink, so one pass for each new colour keeps them right without a look at earlier
    // ones. Even for a measured colour the Lab is the profile's, not the measurement.
    const auto know = [&](const DeviceValues& device) {
        const Candidate known = doubts.judged(device);
        for (Candidate& candidate : candidates)
            candidate.gap = std::min(candidate.gap, doubts.distance(candidate, known));
    };
    // Both have to come before the first choice, or every gap would still be 1e9 and doubt alone
    // would decide. Measured colours narrow the gaps but don't enter the chart.
    std::ranges::for_each(measuredColours(*profile), know);
    std::ranges::for_each(chosen, know);
    while (chosen.size() < count) {
        chosen.push_back(std::ranges::max_element(candidates, {}, [](const Candidate& candidate) {
                             return candidate.doubt * candidate.gap;
                         })->device);
        // The chosen candidate's own gap becomes 0, so it doesn't win again while another has a
        // score above 0.
        know(chosen.back());
    }
    return chosen;
}

} // namespace

_YKColor** YKOptimizedTargetCreateFromProfile(_YKUniString* profile, int count, RFStatus* status) {
    return guarded<_YKColor**>(status, nullptr, [&] {
        constexpr int most = 10000;
        require(profile && count > 0 && count <= most);
        const auto open = _YKProfile::open(profile->utf8);
        return toPatchSet(open->colorSpace(), chosenPatches(open, count));
    });
}

#include "printer/MeasuredChart.h"

#include "core/Guard.h"
#include "params/PrinterParams.h"
#include "profile/IccProfile.h"

#include <Eigen/Dense>

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>

namespace {

// Files write 0 where nothing was read. Even the deepest black sends back some light.
constexpr double leastLightness = 1e-3;

DeviceValues deviceValues(const _YKColor& target, int deviceSpace) {
    require(target.space == deviceSpace && target.count == fixedCoordinateCount(deviceSpace));
    DeviceValues device{};
    std::ranges::copy(target.coordinates(), device.begin());
    require(std::ranges::all_of(device, [=](double value) { return value >= 0 && value <= fullValue(deviceSpace); }));
    return device;
}

double inkSum(const ChartPatch& patch, int deviceSpace) {
    const InkAmounts amounts = amountsOf(patch.device, deviceSpace);
    return std::accumulate(amounts.begin(), amounts.end(), 0.0);
}

} // namespace

MeasuredChart::MeasuredChart(const Colours& targets, const Colours& measured, const PrinterParams& params) {
    require(!targets.empty() && targets.size() == measured.size());
    deviceSpace = targets.front()->space;
    require(deviceSpace == YK_RGB || deviceSpace == YK_CMYK || (deviceSpace >= YK_5COLOR && deviceSpace <= YK_8COLOR));

    const Ref<_YKIlluminant> light =
        params.viewingLight ? params.viewingLight->illuminant : _YKIlluminant::standard(YK_ILLUMINANT_D50);
    if (light->type != YK_ILLUMINANT_D50)
        toD50 = adaptation(light->white(), whiteD50, YKChromaticAdaptation(params.adaptation));
    const SpectralWeights& weights = light->seenBy(Observer::Degrees2);
    for (std::size_t i = 0; i < targets.size(); ++i) {
        const _YKColor& colour = *measured[i];
        const Triple lab = colour.space == YK_LAB ? colour.triple()
                                                  : xyzToLab(toD50 * weights.xyz(surfaceSpectrum(samplesOf(colour))));
        require(std::ranges::all_of(lab, [](double value) { return std::isfinite(value); }));
        patches.push_back({deviceValues(*targets[i], deviceSpace), lab, lab[0] < leastLightness ? 0.0 : 1.0});
    }
    passByMisreadPaper();
    passByMisreadBlack();
}

bool MeasuredChart::isPaper(const ChartPatch& patch) const {
    return patch.weight > 0 && inkSum(patch, deviceSpace) == 0;
}

// Every colour is seen against the paper, so one that was misread would tint them all. The others outvote it. Of two
// the one that sends back more light is right. Lightness doesn't tell: it is that of paper where there is some yellow.
void MeasuredChart::passByMisreadPaper() {
    constexpr double mostDifference = 3; // Delta E
    std::vector<ChartPatch*> papers;
    for (ChartPatch& patch : patches)
        if (isPaper(patch))
            papers.push_back(&patch);
    if (papers.empty())
        return;
    std::ranges::sort(papers, std::greater(), [](const ChartPatch* paper) {
        const Triple xyz = labToXyz(paper->lab);
        return xyz[0] + xyz[1] + xyz[2];
    });
    const auto distance = [&](const ChartPatch* paper) {
        return std::accumulate(papers.begin(), papers.end(), 0.0, [=](double sum, const ChartPatch* other) {
            return sum + deltaE76(paper->lab, other->lab);
        });
    };
    const Triple middle = (*std::ranges::min_element(papers, {}, distance))->lab;
    for (ChartPatch* const paper : papers)
        if (deltaE76(paper->lab, middle) > mostDifference)
            paper->weight = 0;
}

// A photo printer's black stands alone in its corner, where the model would follow it however it was read. But no
// mixture of less ink is much darker.
void MeasuredChart::passByMisreadBlack() {
    constexpr double mostDifference = 20;  // L*. Some drivers print black, and only that, with black ink alone
    constexpr std::size_t mostMisread = 2; // of the others
    std::vector<double> lightnesses;
    for (const ChartPatch& patch : patches)
        if (patch.weight > 0)
            lightnesses.push_back(patch.lab[0]);
    if (deviceSpace != YK_RGB || lightnesses.size() <= mostMisread)
        return;
    std::ranges::nth_element(lightnesses, lightnesses.begin() + mostMisread);
    for (ChartPatch& patch : patches)
        if (patch.device == DeviceValues() && patch.lab[0] > lightnesses[mostMisread] + mostDifference)
            patch.weight = 0;
}

void MeasuredChart::requireUsable() const {
    requireWhite();
    requireAgreement();
    requireGamut();
    requirePaleWhite();
}

void MeasuredChart::requireWhite() const {
    constexpr double tolerance = 2; // L*
    const auto ink = [this](const ChartPatch& patch) { return inkSum(patch, deviceSpace); };
    double white = 0;
    int count = 0;
    for (const ChartPatch& patch : patches)
        if (isPaper(patch)) {
            white += patch.lab[0];
            ++count;
        }
    require(count, YK_NO_WHITE_PATCH);
    white /= count;
    const auto lightness = [](const ChartPatch& patch) { return patch.weight * patch.lab[0]; };
    require(white + tolerance >= lightness(*std::ranges::max_element(patches, {}, ink)), YK_WHITE_DARKER_THAN_BLACK);
    require(white + tolerance >= lightness(*std::ranges::max_element(patches, {}, lightness)),
            YK_WHITE_DARKER_THAN_PATCHES);
}

// Inks take away light, of whatever colour. What others outshine in red or blue light alone is no paper, but a pale
// ink. One of them may be the sheet beneath.
void MeasuredChart::requirePaleWhite() const {
    constexpr double tolerance = 2, mostShare = 0.01;                                  // L*, of the patches
    constexpr std::pair<int, double> lights[] = {{1, 116.0 / 500}, {2, -116.0 / 200}}; // X and Z, as L* counts them
    for (const auto& [axis, share] : lights) {
        const auto lightOf = [&](const ChartPatch& patch) {
            return patch.weight * (patch.lab[0] + share * patch.lab[axis]);
        };
        double paper = 0;
        for (const ChartPatch& patch : patches)
            if (isPaper(patch))
                paper = std::max(paper, lightOf(patch));
        const auto brighter =
            std::ranges::count_if(patches, [&](const ChartPatch& patch) { return lightOf(patch) > paper + tolerance; });
        require(double(brighter) <= std::max(mostShare * double(patches.size()), 1.0), YK_WHITE_DARKER_THAN_PATCHES);
    }
}

// One misread patch is no reason to refuse a chart, many that contradict each other are.
void MeasuredChart::requireAgreement() const {
    constexpr double mostDifference = 8, mostShare = 0.05;
    std::map<DeviceValues, std::vector<Triple>> readings;
    for (const ChartPatch& patch : patches)
        if (patch.weight > 0)
            readings[patch.device].push_back(patch.lab);
    int repeated = 0, contradictory = 0;
    for (const auto& [device, labs] : readings) {
        if (labs.size() < 2)
            continue;
        Triple mean{};
        for (const Triple& lab : labs)
            for (int axis = 0; axis < 3; ++axis)
                mean[axis] += lab[axis] / double(labs.size());
        ++repeated;
        contradictory +=
            std::ranges::any_of(labs, [&](const Triple& lab) { return deltaE76(mean, lab) > mostDifference; });
    }
    require(contradictory <= std::max(mostShare * repeated, 1.0), YK_PATCHES_VARY);
}

// Greys alone, or a chart without black, don't tell what each ink prints: the model would make it up.
void MeasuredChart::requireGamut() const {
    constexpr double leastRange = 20; // of L*
    constexpr double leastInk = 1e-3; // that can be told from the others, as a share of the most
    const int inks = fixedCoordinateCount(deviceSpace);
    Eigen::MatrixXd amounts(patches.size(), inks);
    double darkest = patches.front().lab[0], lightest = darkest;
    for (std::size_t i = 0; i < patches.size(); ++i) {
        amounts.row(Eigen::Index(i)) =
            Eigen::Map<const Eigen::RowVectorXd>(amountsOf(patches[i].device, deviceSpace).data(), inks);
        darkest = std::min(darkest, patches[i].lab[0]);
        lightest = std::max(lightest, patches[i].lab[0]);
    }
    Eigen::ColPivHouseholderQR<Eigen::MatrixXd> independent(amounts);
    independent.setThreshold(leastInk);
    require(lightest - darkest >= leastRange && independent.rank() == inks, YK_GAMUT_NOT_SUPPORTED);
}

// The model outvotes a few misread patches. Where there are many, they belong to another chart or page.
void MeasuredChart::requireFit(const ForwardModel& model) const {
    constexpr double mostDifference = 10, mostShare = 0.05;
    const auto misread = std::ranges::count_if(patches, [&](const ChartPatch& patch) {
        const bool isOutvoted = patch.weight == 0 && patch.lab[0] >= leastLightness;
        return !isOutvoted && deltaE76(patch.lab, model.lab(patch.device)) > mostDifference;
    });
    require(double(misread) <= mostShare * double(patches.size()), YK_TARGET_DATA_INVALID);
}

// Such a chart agrees with itself, and its profile would print magenta where cyan belongs. However unusual an ink is,
// in its own place it isn't much farther from the usual ones than in any other. Further inks may have any colour, but
// none looks more like one of the usual inks than that does itself.
void MeasuredChart::requireNamedInks(const ForwardModel& model) {
    constexpr double mostAstray = 30; // for each ink; sound presses have up to 18. Held by KnowsInksByTheirColours
    static const std::vector<Triple> photoPrinter{{50, 65, 50}, {55, -65, 25}, {25, 20, -55}},
        press{{57, -37, -50}, {50, 74, -3}, {93, -5, 93}, {18, 0, 0}}; // on the paper
    const std::vector<Triple>& usual = model.deviceSpace == YK_RGB ? photoPrinter : press;

    std::vector<Triple> solids;
    for (int ink = 0; ink < model.channels; ++ink) {
        DeviceValues device{};
        device[ink] = fullValue(model.deviceSpace);
        solids.push_back(model.labOnPaper(device));
    }
    std::vector<std::size_t> order(solids.size());
    std::iota(order.begin(), order.end(), 0);
    while (std::ranges::next_permutation(order).found) {
        double nearer = 0;
        for (std::size_t ink = 0; ink < usual.size(); ++ink)
            if (order[ink] != ink)
                nearer += deltaE76(solids[ink], usual[ink]) - deltaE76(solids[order[ink]], usual[ink]) - mostAstray;
        require(nearer <= 0, YK_TARGET_DATA_INVALID);
    }
}

// A model that follows a chart agrees with whatever was read there. But however far a printer has drifted, each patch
// is nearer to what it used to be than to what the others were. A few spot colours are held against the former chart:
// there are no others, or they are much alike.
void MeasuredChart::requireKinship(const ForwardModel& former, const MeasuredChart& formerChart) const {
    constexpr std::size_t comparisons = 20;
    constexpr double usualDrift = 10, mostShare = 0.75;
    std::vector<Triple> expected, others;
    for (const ChartPatch& patch : patches)
        expected.push_back(former.lab(patch.device));
    if (patches.size() < comparisons)
        for (const ChartPatch& patch : formerChart.patches)
            others.push_back(patch.lab);
    else
        others = expected;
    const auto distance = [&](const std::vector<Triple>& labs, std::size_t shift) {
        double sum = 0;
        for (std::size_t i = 0; i < patches.size(); ++i)
            sum += deltaE76(patches[i].lab, labs[(i + shift) % labs.size()]) / double(patches.size());
        return sum;
    };
    double usual = 0;
    for (std::size_t part = 1; part < comparisons; ++part)
        usual += distance(others, others.size() * part / comparisons) / double(comparisons - 1);
    require(distance(expected, 0) <= std::max(usualDrift, mostShare * usual), YK_TARGET_DATA_INVALID);
}

void MeasuredChart::replacePaper(const MeasuredChart& later) {
    constexpr double unasked = 12; // Delta E: as brighteners and another light change a paper
    const auto isPaper = std::bind_front(&MeasuredChart::isPaper, this);
    const auto former = std::ranges::find_if(patches, isPaper);
    const auto now = std::ranges::find_if(later.patches, isPaper);
    if (now == later.patches.end())
        return;
    later.requireWhite();
    later.requirePaleWhite();
    if (former != patches.end() && deltaE76(former->lab, now->lab) > unasked) {
        // Another paper tints whatever is printed on it, a misread one doesn't.
        const ForwardModel model(deviceSpace, patches);
        int tinted = 0;
        for (const ChartPatch& patch : later.patches)
            if (patch.weight > 0 && !isPaper(patch)) {
                const Triple onThis = xyzToLab(labToXyz(model.labOnPaper(patch.device), labToXyz(now->lab)));
                tinted += deltaE76(patch.lab, onThis) < deltaE76(patch.lab, model.lab(patch.device)) ? 1 : -1;
            }
        require(tinted >= 0, YK_TARGET_DATA_INVALID);
    }
    std::erase_if(patches, isPaper);
    std::ranges::copy_if(later.patches, std::back_inserter(patches), isPaper);
}

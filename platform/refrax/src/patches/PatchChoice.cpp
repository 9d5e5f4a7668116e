#include "patches/PatchChoice.h"

#include "patches/InkBudget.h"
#include "patches/PatchSet.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <numeric>
#include <queue>
#include <set>

namespace {

constexpr int black = 3, processInks = 4;

// Where a patch lies: its expected Lab, then its tones. Inks that look alike still have to be told apart.
constexpr int dimensions = 3 + mostChannels;
using Place = std::array<float, dimensions>;

// The places of the chosen patches, laid out for vector instructions.
class Places {
public:
    explicit Places(int usedDimensions)
        : _axes(usedDimensions) {}

    std::size_t size() const { return _axes.front().size(); }
    void add(const Place& place) {
        for (std::size_t axis = 0; axis < _axes.size(); ++axis)
            _axes[axis].push_back(place[axis]);
    }

    static constexpr std::size_t batch = 256;
    // The squared distance to the nearest of one batch of places.
    float nearest(const Place& place, std::size_t first) const {
        const std::size_t count = std::min(batch, size() - first);
        std::array<float, batch> squares{};
        for (std::size_t axis = 0; axis < _axes.size(); ++axis) {
            const float *others = _axes[axis].data() + first, own = place[axis];
            for (std::size_t i = 0; i < count; ++i)
                squares[i] += (others[i] - own) * (others[i] - own);
        }
        // Floats that aren't negative have the order of their bits, and a minimum of integers vectorises.
        std::int32_t least = std::numeric_limits<std::int32_t>::max();
        for (std::size_t i = 0; i < count; ++i)
            least = std::min(least, std::bit_cast<std::int32_t>(squares[i]));
        return std::bit_cast<float>(least);
    }

private:
    std::vector<std::vector<float>> _axes;
};

class Choice {
public:
    Choice(const ExpectedPrinter& printer, const PatchWish& wish)
        : _printer(printer)
        , _wish(wish)
        , _limit(printer.deviceSpace == YK_RGB ? printer.channels : std::floor(wish.inkLimit) / 100)
        , _places(3 + printer.channels) {}

    std::vector<DeviceValues> patches() && {
        // All colours of a profile are seen against the paper, so larger charts measure it more than once.
        const std::size_t morePaper = _wish.count / 400, different = _wish.count - morePaper;
        for (const InkAmounts& tones : backbone())
            if (const DeviceValues device = printable(tones); _chosen.size() < different && _seen.insert(device).second)
                take(device, placeOf(device));
        fill(different);
        _chosen.resize(_wish.count, DeviceValues(_chosen.front()));
        return std::move(_chosen);
    }

private:
    struct Candidate {
        DeviceValues device;
        Place place;
        float weight;
        std::size_t compared = 0; // with so many of the chosen patches
    };

    // What no chart may lack, the most needed first.
    std::vector<InkAmounts> backbone() const {
        const int channels = _printer.channels;
        std::vector<InkAmounts> all(1);
        const auto add = [&](unsigned inks, double tone) {
            InkAmounts& tones = all.emplace_back();
            for (int ink = 0; ink < channels; ++ink)
                tones[ink] = inks >> ink & 1 ? tone : 0;
        };
        for (int ink = 0; ink < channels; ++ink)
            add(1u << ink, 1);
        const int greys = std::clamp(_wish.count / 40, 5, 32);
        for (int step = 1; step <= greys; ++step)
            all.push_back(grey(double(step) / greys));
        for (unsigned inks = 1; inks < 1u << channels; ++inks)
            if (inks < 1u << processInks || std::popcount(inks) == 2)
                add(inks, 1);
        const int steps = std::clamp(_wish.count / (25 * channels), 3, 20);
        for (int ink = 0; ink < channels; ++ink)
            for (int step = 1; step < steps; ++step)
                add(1u << ink, double(step) / steps);
        return all;
    }

    // On a press a grey takes more cyan than magenta and yellow (50, 40, 40).
    InkAmounts grey(double tone) const {
        const double others = _printer.deviceSpace == YK_RGB ? tone : tone - 0.4 * tone * (1 - tone);
        return {tone, others, others};
    }

    static double sumOf(const InkAmounts& amounts) { return std::accumulate(amounts.begin(), amounts.end(), 0.0); }

    // In whole numbers and within the limit. Black stays as long as there is other ink.
    DeviceValues printable(const InkAmounts& tones) const {
        InkAmounts amounts = _printer.amountsFor(tones);
        if (_printer.deviceSpace == YK_RGB)
            return rounded(deviceOf(amounts, YK_RGB));
        limitInk(std::span(amounts).first(_printer.channels), _limit);
        DeviceValues device = rounded(deviceOf(amounts, _printer.deviceSpace));
        for (int ink = 0; sumOf(device) > std::round(100 * _limit); ink = (ink + 1) % _printer.channels)
            if (ink != black && device[ink] > 0)
                --device[ink];
        return device;
    }

    Place placeOf(const DeviceValues& device) const {
        const InkAmounts tones = _printer.tonesOf(amountsOf(device, _printer.deviceSpace));
        const Triple lab = _printer.lab(tones);
        // In Delta E. Further inks have countless ways to make the same black, which would take most of the chart.
        const double solidWorth = _printer.channels > processInks ? std::lerp(25, 115, lab[0] / 100) : 80;
        Place place{};
        std::ranges::copy(lab, place.begin());
        std::ranges::transform(tones, place.begin() + 3, [=](double tone) { return float(solidWorth * tone); });
        return place;
    }

    // By how much a squared gap counts for more than it is. The eye is strictest with greys, and colours of few inks
    // are those that pictures are printed with.
    float weightAt(const Place& place) const {
        const double greyness = std::exp(-std::hypot(place[1], place[2]) / 12);
        const double favour = (_wish.darkLightRatio - 50) / 50 * (place[0] - 50) / 50;
        const auto absent = std::count(place.begin() + 3, place.begin() + 3 + _printer.channels, 0.f);
        return float((1 + greyness) * (1 + 0.6 * absent) * std::exp(1.2 * favour));
    }

    // Mixtures of many inks are nearly all dark, so some are thinned. The primes are no bases of the sequence.
    InkAmounts mixture(int number) const {
        InkAmounts tones = spreadMixture(number, _printer.channels);
        if (number % 29 < 6 * (_printer.channels - processInks))
            for (double& tone : tones)
                tone *= (number % 31 + 1) / 32.0;
        return tones;
    }

    std::vector<Candidate> candidates() {
        const std::size_t wanted = 3 * _wish.count + 4000;
        std::vector<Candidate> all;
        all.reserve(wanted);
        for (int number = 1; all.size() < wanted; ++number) {
            const InkAmounts tones = mixture(number);
            // What holds too much ink ends up right on the limit: under a low one that would be nearly everything.
            constexpr int oneOnTheLimitIn = 23; // no base of the sequence
            if (sumOf(_printer.amountsFor(tones)) > _limit && number % oneOnTheLimitIn > 2)
                continue;
            if (const DeviceValues device = printable(tones); _seen.insert(device).second) {
                const Place place = placeOf(device);
                all.push_back({device, place, weightAt(place)});
            }
        }
        return all;
    }

    // Farthest-point sampling, evaluated lazily: gaps only shrink, so a candidate is compared with newer patches only
    // while its gap still seems the widest.
    void fill(std::size_t count) {
        std::vector<Candidate> all = candidates();
        std::priority_queue<std::pair<float, std::size_t>> gaps;
        for (std::size_t i = 0; i < all.size(); ++i)
            gaps.emplace(std::numeric_limits<float>::max(), i);
        while (_chosen.size() < count) {
            auto [gap, index] = gaps.top();
            gaps.pop();
            Candidate& candidate = all[index];
            const auto isWidest = [&, &gap = gap] { return gap >= gaps.top().first; };
            while (candidate.compared < _places.size() && isWidest()) {
                gap = std::min(gap, candidate.weight * _places.nearest(candidate.place, candidate.compared));
                candidate.compared = std::min(candidate.compared + Places::batch, _places.size());
            }
            if (isWidest())
                take(candidate.device, candidate.place);
            else
                gaps.emplace(gap, index);
        }
    }

    void take(const DeviceValues& device, const Place& place) {
        _chosen.push_back(device);
        _places.add(place);
    }

    const ExpectedPrinter& _printer;
    const PatchWish _wish;
    const double _limit; // 1 stands for one solid
    std::set<DeviceValues> _seen;
    std::vector<DeviceValues> _chosen;
    Places _places;
};

} // namespace

std::vector<DeviceValues> choosePatches(const ExpectedPrinter& printer, const PatchWish& wish) {
    return Choice(printer, wish).patches();
}

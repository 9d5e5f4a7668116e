/*
 * Simulates a flatbed scan of a colour target and saves it as TIFF. The target is first painted as
 * a map of colour numbers, and each number gets its scanner colour once. Then every pixel of the
 * scan is traced back to its place on the map, and shading, grain and rounding are applied to what
 * it finds there. Dust goes on top. Samples are held in 16 bits whatever the depth, and saveTiff
 * reduces them.
 */
#include <simulation/scanner.h>

#include <algorithm>
#include <cmath>
#include <complex>
#include <fstream>
#include <numbers>
#include <random>

namespace simulation {

namespace {

// The target as numbers of colours, one for each of its pixels: 0 is the ground.
std::vector<std::uint16_t> paint(const ScannerTarget& target, const std::vector<ScannerTarget::Patch>& patches) {
    // One more column and row than the rounded size, so that a place just below a fractional size
    // still falls inside the map.
    const long width = std::lround(target.size[0]) + 1;
    std::vector<std::uint16_t> map(std::size_t(width * (std::lround(target.size[1]) + 1)));
    std::uint16_t number = 0;
    for (const ScannerTarget::Patch& patch : patches) {
        const auto edge = [&](int axis, int side) {
            // Both sides are rounded in the same way and the far one is left out, so patches that
            // touch leave no gap and don't overlap.
            return std::lround(patch.centre[axis] + side * patch.size[axis] / 2);
        };
        // Numbers follow the order of the patches, and scan fills its colours in that order. Where
        // patches overlap, the later one wins.
        ++number;
        for (long y = edge(1, -1); y < edge(1, 1); ++y)
            std::fill(&map[y * width + edge(0, -1)], &map[y * width + edge(0, 1)], number);
    }
    return map;
}

void addDust(Scan& scan, int specks, std::minstd_rand& random) {
    for (int speck = 0; speck < specks; ++speck) {
        const std::size_t size = 1 + random() % 3;
        // The scan has to be larger than a speck of 3 pixels each way, or the remainder would be
        // taken by zero or less.
        const std::size_t left = random() % (scan.width - size), top = random() % (scan.height - size);
        // Specks are dark and lighter in turn. The factor 257 spreads an 8-bit value over 16 bits:
        // 30 becomes 7710.
        for (std::size_t y = top; y < top + size; ++y)
            std::fill_n(&scan.samples[3 * (y * scan.width + left)], 3 * size, 257 * (speck % 2 ? 140 : 30));
    }
}

} // namespace

// Its filters are narrower than the eye's, so that no matrix undoes them exactly.
Triple Scanner::rgb(const Spectrum& reflectance) const {
    constexpr Triple centres{612, 540, 455}, gains{1, 0.98, 0.95};
    constexpr double strayLight = 0.002;
    Triple light;
    for (int channel = 0; channel < 3; ++channel) {
        double seen = 0, all = 0;
        for (int i = 0; i < int(reflectance.size()); ++i) {
            const double sensitivity = bell(wavelength(i), centres[channel], 26);
            seen += sensitivity * reflectance[i];
            all += sensitivity;
        }
        // Divided by the filter's own sum, so an even reflectance of 0.5 gives 0.5 in each
        // channel.
        light[channel] = seen / all;
    }
    const double sum = light[0] + light[1] + light[2];
    Triple values;
    for (int channel = 0; channel < 3; ++channel) {
        // Each channel lends to the others, and the shares add up to 1, so greys stay grey. With a
        // crosstalk of 0.05, light of 0.8, 0.2, 0.2 becomes 0.74, 0.23, 0.23 before the stray
        // light.
        const double mixed = (1 - 3 * crosstalk) * light[channel] + crosstalk * sum + strayLight;
        // Light beyond full exposure clips to exactly 255, which scan relies on to recognise it.
        values[channel] = 255 * std::pow(std::min(exposure * gains[channel] * mixed, 1.0), 1 / gamma);
    }
    return values;
}

Scan Scanner::scan(const ScannerTarget& target, const Placement& placement) const {
    using Point = std::complex<double>;
    // Multiplying a complex point by this number turns and scales it in one step.
    const Point turn = std::polar(placement.scale, placement.degrees * std::numbers::pi / 180);
    const auto [width, height] = target.size;
    Scan scan;
    scan.bits = bits;
    scan.pixelsPerInch = 200 * placement.scale;
    // The box that holds the turned target, with the border added on both sides.
    scan.width =
        int(std::lround(width * std::abs(turn.real()) + height * std::abs(turn.imag()))) + 2 * placement.border;
    scan.height =
        int(std::lround(width * std::abs(turn.imag()) + height * std::abs(turn.real()))) + 2 * placement.border;
    const Point middle(width / 2, height / 2), middleOfScan(scan.width / 2.0, scan.height / 2.0);
    // Flips left and right about the middle. It undoes itself, so the same function serves both
    // directions, but it comes before the turn on the way to the scan and after it on the way
    // back.
    const auto mirrored = [&](Point place) { return placement.isMirrored ? -std::conj(place) : place; };
    for (int i = 0; i < 4; ++i) {
        const Point corner = mirrored(Point(target.corners[i][0], target.corners[i][1]) - middle) * turn + middleOfScan;
        scan.corners[i] = {corner.real(), corner.imag()};
    }

    std::vector<ScannerTarget::Patch> patches = target.patches;
    // Marks come after the patches and so are painted over them.
    patches.insert(patches.end(), target.marks.begin(), target.marks.end());
    const std::vector<std::uint16_t> map = paint(target, patches);
    std::vector<Triple> colours{rgb(target.ground)};
    for (const ScannerTarget::Patch& patch : patches)
        colours.push_back(rgb(patch.reflectance));
    const Triple lid = rgb(photograph({}));
    std::vector<double> gains;
    // The lamp's loss towards the right is one of light, while the values are already encoded,
    // hence the exponent: with a gamma of 2, 0.81 of the light is 0.9 of the value.
    for (int x = 0; x < scan.width; ++x)
        gains.push_back(std::pow(1 - placement.unevenness * x / scan.width, 1 / gamma));

    // The generator starts from its default seed, so equal input gives an equal scan.
    std::minstd_rand random;
    std::normal_distribution<double> normal;
    // Grain is drawn once into a table and picked at random from there, which spares a normal draw
    // for each sample.
    std::vector<double> grain(1 << 16);
    std::ranges::generate(grain, [&] { return noise * normal(random); });
    const Point back = 1.0 / turn;
    const std::size_t mapWidth = std::lround(width) + 1;
    // At 8 bits the samples are multiples of 257: a value of 100.3 is kept as 25700, at 16 bits as
    // 25777.
    const int step = bits == 8 ? 257 : 1;
    scan.samples.reserve(std::size_t(3) * scan.width * scan.height);
    for (int y = 0; y < scan.height; ++y) {
        for (int x = 0; x < scan.width; ++x) {
            // The centre of the pixel is traced back, not its corner.
            const Point place = mirrored((Point(x + 0.5, y + 0.5) - middleOfScan) * back) + middle;
            const double u = place.real(), v = place.imag();
            const bool isOnTarget = u >= 0 && u < width && v >= 0 && v < height;
            for (const double value : isOnTarget ? colours[map[std::size_t(v) * mapWidth + std::size_t(u)]] : lid) {
                // A clipped value stays at 255, without shading or grain, as a saturated sensor
                // would show it.
                const double read = value == 255 ? value : value * gains[x] + grain[random() % grain.size()];
                scan.samples.push_back(std::uint16_t(int(std::clamp(read, 0.0, 255.0) * 257 / step + 0.5) * step));
            }
        }
    }
    addDust(scan, placement.dust, random);
    return scan;
}

// Baseline TIFF, written by hand: the readers that it tests shouldn't meet their own library's work.
bool Scan::saveTiff(const std::string& path) const {
    enum Type : std::uint32_t { Short = 3, Long = 4, Rational = 5 };
    // The header takes 8 bytes, the three bit depths 6, the resolution 8 and the directory 150, so
    // the pixels begin at byte 172.
    constexpr std::uint32_t bitsAt = 8, resolutionAt = 14, directoryAt = 22, entryCount = 12;
    constexpr std::uint32_t pixelsAt = directoryAt + 2 + 12 * entryCount + 4;
    const auto columns = std::uint32_t(width), rows = std::uint32_t(height);
    // TIFF wants the entries in ascending order of their tags, and a value that doesn't fit into
    // four bytes is given by its offset.
    const std::uint32_t entries[entryCount][4] = {{256, Long, 1, columns},
                                                  {257, Long, 1, rows},
                                                  {258, Short, 3, bitsAt},
                                                  {259, Short, 1, 1},
                                                  {262, Short, 1, 2},
                                                  {273, Long, 1, pixelsAt},
                                                  {277, Short, 1, 3},
                                                  {278, Long, 1, rows},
                                                  {279, Long, 1, std::uint32_t(samples.size() * bits / 8)},
                                                  {282, Rational, 1, resolutionAt},
                                                  {283, Rational, 1, resolutionAt},
                                                  {296, Short, 1, 2}};

    std::ofstream file(path, std::ios::binary);
    const auto put = [&](std::uint32_t value, int bytes) {
        // Low byte first, as "II" announces. A short value therefore sits at the start of its
        // four-byte field, where readers look for it.
        for (; file && bytes > 0; --bytes, value >>= 8)
            if (file.rdbuf()->sputc(char(value)) == EOF)
                file.setstate(std::ios::badbit);
    };
    file << "II";
    put(42, 2);
    put(directoryAt, 4);
    for (int channel = 0; channel < 3; ++channel)
        put(bits, 2);
    // A fraction over 100 keeps two decimals of the resolution: 200 is written as 20000 / 100.
    put(std::uint32_t(std::lround(100 * pixelsPerInch)), 4);
    put(100, 4);
    put(entryCount, 2);
    for (const auto& [tag, type, count, value] : entries) {
        put(tag, 2);
        put(type, 2);
        put(count, 4);
        put(value, 4);
    }
    put(0, 4);
    for (const std::uint16_t sample : samples)
        put(sample >> (16 - bits), bits / 8);
    // Flushing brings out write errors that the buffer still hides.
    return bool(file.flush());
}

} // namespace simulation

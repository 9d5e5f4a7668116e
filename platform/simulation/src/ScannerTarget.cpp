/*
 * Builds simulated scanner targets as patches with a place, a size and a reflectance spectrum, and
 * writes the reference data that belongs to them. The constructor picks one layout by kind; the
 * layout fills patches, size and crop corners, and the marks come after it because they are placed
 * from those corners. Colours follow from running numbers, so the same kind and batch give the
 * same target again. reference() computes its values from the same spectra, in the order the
 * layout added the patches.
 */
#include <simulation/scanner.h>

#include <algorithm>
#include <cmath>
#include <iomanip>
#include <sstream>

namespace simulation {

namespace {

constexpr double darkest = 2.2;

// Equal densities cancel the shape of the dyes in photograph(), so the spectrum is flat: 0.003 +
// 0.82 = 0.823 at density 0.
Spectrum grey(double density) {
    return photograph({density, density, density});
}

// Of so many, from white to black in about even steps of lightness.
Spectrum greyStep(int step, int steps) {
    // Lightness goes roughly with the cube root of reflectance, hence the factor 3 on the
    // logarithm. The last step has density -3 * log10(0.2), about 2.1. It takes at least two
    // steps, or the division is by zero.
    return grey(-3 * std::log10(1 - 0.8 * step / (steps - 1)));
}

// A Halton sequence fills the cube of dyes evenly; squared, it favours the light colours as the eye does.
Spectrum anyColour(int number) {
    // Mirrors the digits of the number behind the point. Number 2 counts as 3, which is 11 in base
    // 2, so it gives 0.5 + 0.25 = 0.75 and a density of 2.2 * 0.5625, about 1.24. The value stays
    // below 1, so the density stays below darkest.
    const auto density = [&](int base) {
        double value = 0, digit = 1;
        // Counting from 1 keeps number 0 from having no dye at all.
        for (int rest = number + 1; rest > 0; rest /= base)
            value += rest % base * (digit /= base);
        return darkest * value * value;
    };
    return photograph({density(2), density(3), density(5)});
}

std::string nameOf(int row, int column) {
    return char('A' + row) + std::to_string(column + 1);
}

// addMarks() relies on this order: an odd index is a right corner, an index from 2 on a bottom
// one.
std::array<Place, 4> rectangle(double left, double top, double right, double bottom) {
    return {{{left, top}, {right, top}, {left, bottom}, {right, bottom}}};
}

// White bars whose inner corners are the crop points.
void addMarks(ScannerTarget& target) {
    for (int i = 0; i < 4; ++i) {
        const auto [x, y] = target.corners[i];
        // Places are centres. A left bar reaches from x - 15 to x + 1 and a right one from x to x
        // + 16, so the pixel at x belongs to the bar on either side. Top and bottom work alike
        // with the height of 4.
        target.marks.push_back({{}, {x + (i % 2 ? 8 : -7), y + (i / 2 ? 2 : -1)}, {16, 4}, grey(0)});
    }
}

void layOutIT8(ScannerTarget& target, int firstColour) {
    constexpr int rows = 12, columns = 22, greys = 24, pitch = 50, left = 70, top = 40;
    constexpr int right = left + (columns + 1) * pitch, bottom = top + (rows + 1) * pitch;
    for (int i = 0; i < rows * columns; ++i)
        target.patches.push_back({nameOf(i / columns, i % columns),
                                  {left + (i % columns + 1.0) * pitch, top + (i / columns + 1.0) * pitch},
                                  {pitch, pitch},
                                  anyColour(firstColour + i)});
    constexpr double step = (right - left + 90) / (greys + 1.0);
    for (int i = 0; i < greys; ++i)
        target.patches.push_back(
            {"GS" + std::to_string(i), {left - 45 + (i + 1) * step, bottom + 60}, {step, 70}, greyStep(i, greys)});
    target.size = {right + left, bottom + 170};
    target.corners = rectangle(left, top, right, bottom);
}

// Where the target has its lettering.
bool isEmptyOnHCT(int row, int column) {
    const auto within = [&](int first, int last) { return column >= first && column <= last; };
    switch (row) {
    case 0:
        return within(2, 13) || within(16, 26);
    case 1:
    case 10:
    case 11:
        return false;
    case 19:
        return within(0, 12);
    case 20:
        return within(1, 12);
    case 21:
        return within(2, 13) || within(16, 23);
    default:
        return !within(1, 27);
    }
}

void layOutHCT(ScannerTarget& target, int firstColour) {
    constexpr int rows = 22, columns = 29, pitch = 36, first = 80, toMarks = pitch - 13;
    constexpr int lastX = first + (columns - 1) * pitch, lastY = first + (rows - 1) * pitch;
    for (int i = 0; i < rows * columns; ++i) {
        const int row = i / columns, column = i % columns;
        // Empty places still use up their number, so the colour of a patch depends on its place
        // and not on the gaps before it.
        if (isEmptyOnHCT(row, column))
            continue;
        const Spectrum colour = i == 0                    ? grey(0)
                                : i == rows * columns - 1 ? grey(darkest)
                                : row == 10               ? greyStep(column, columns)
                                                          : anyColour(firstColour + i);
        // The factor 1.0 makes the sums double; from int they would be narrowing conversions,
        // which braces refuse.
        target.patches.push_back(
            {nameOf(row, column), {first + 1.0 * column * pitch, first + 1.0 * row * pitch}, {pitch, pitch}, colour});
    }
    target.size = {lastX + first, lastY + 160};
    target.corners = rectangle(first - toMarks, first - toMarks, lastX + toMarks, lastY + toMarks);
}

// Six primaries stand above six greys, from that row and column on.
void layOutChart(ScannerTarget& target, int firstColour, int rows, int columns, int keyRow, int keyColumn) {
    constexpr Triple primaries[] = {{1.3, 1.2, 0.3},   {1, 0.3, 1.1},   {0.2, 1.4, 1.3},
                                    {0.05, 0.15, 1.4}, {0.2, 1.1, 0.3}, {1.3, 0.4, 0.3}};
    const double pitch = 840.0 / columns, side = 0.84 * pitch, margin = 30, first = margin + side / 2;
    for (int i = 0; i < rows * columns; ++i) {
        const int row = i / columns, column = i % columns, key = column - keyColumn;
        const bool inKey = key >= 0 && key < 6;
        // Only a chart whose key starts right of column 0 has a rim. The remainder is 0 for just
        // the first and the last row or column.
        const bool inRim = keyColumn > 0 && (row % (rows - 1) == 0 || column % (columns - 1) == 0);
        // The key takes the even steps 0 to 10 of 12, so its darkest grey has a density of about
        // 1.69, not the full 2.1.
        const Spectrum colour = inKey && row == keyRow       ? photograph(primaries[key])
                                : inKey && row == keyRow + 1 ? greyStep(2 * key, 12)
                                : inRim                      ? greyStep((row + column) % 3, 3)
                                                             : anyColour(firstColour + i);
        target.patches.push_back(
            {nameOf(row, column), {first + column * pitch, first + row * pitch}, {side, side}, colour});
    }
    target.size = {2 * first + (columns - 1) * pitch, 2 * first + (rows - 1) * pitch};
    target.corners = rectangle(margin, margin, target.size[0] - margin, target.size[1] - margin);
}

// A black body of 5000 K stands for D50.
Triple underDaylight(const Spectrum& reflectance) {
    // Planck's law in nanometres, with 1.4388e7 nm K as the second radiation constant. The height
    // of the curve doesn't matter, since the division by white cancels it.
    static const Spectrum light = sampled(
        [](double nanometres) { return std::pow(560 / nanometres, 5) / std::expm1(1.4388e7 / 5000 / nanometres); });
    Spectrum radiance;
    std::ranges::transform(reflectance, light, radiance.begin(), std::multiplies());
    const Triple colour = xyz(radiance), white = xyz(light);
    // These are ratios to a perfect reflector: a flat reflectance of 0.5 gives 0.5 three times.
    return {colour[0] / white[0], colour[1] / white[1], colour[2] / white[2]};
}

} // namespace

// Beer and Lambert's law. The dyes overlap, and equal densities of them are neutral.
Spectrum photograph(const Triple& densities) {
    return sampled([&](double nanometres) {
        const Triple dyes{bell(nanometres, 650, 55), bell(nanometres, 545, 42), bell(nanometres, 445, 42)};
        const double density = densities[0] * dyes[0] + densities[1] * dyes[1] + densities[2] * dyes[2];
        return 0.003 + 0.82 * std::pow(10, -density / (dyes[0] + dyes[1] + dyes[2]));
    });
}

Triple labOf(const Spectrum& reflectance) {
    Triple roots = underDaylight(reflectance);
    // The CIE curve is a cube root above 216/24389, about 0.0089, and a straight line below. Both
    // give 6/29 at the border, so there is no jump.
    for (double& ratio : roots)
        ratio = ratio > 216.0 / 24389 ? std::cbrt(ratio) : (24389.0 / 27 * ratio + 16) / 116;
    return {116 * roots[1] - 16, 500 * (roots[0] - roots[1]), 200 * (roots[1] - roots[2])};
}

ScannerTarget::ScannerTarget(Kind kind, int batch)
    : kind(kind) {
    // More than the 638 places of the largest layout, so neighbouring batches share no colour
    // number.
    const int firstColour = 1009 * batch;
    const bool hasMarks = kind == IT8 || kind == HCT;
    ground = grey(hasMarks ? 0.9 : 1.9);
    if (kind == IT8)
        layOutIT8(*this, firstColour);
    else if (kind == HCT)
        layOutHCT(*this, firstColour);
    else if (kind == Chart24)
        layOutChart(*this, firstColour, 4, 6, 2, 0);
    else
        layOutChart(*this, firstColour, 10, 14, 3, 4);
    if (hasMarks)
        addMarks(*this);
}

std::string ScannerTarget::reference() const {
    // Indexed by kind, so the heads must stand in the order of its values.
    constexpr const char* heads[] = {
        "IT8.7/2\nORIGINATOR \"Simulated\"\nDESCRIPTOR \"IT8.7/2, simulated\"\nPROD_DATE \"simulated\"\n",
        "HCT simulated\nMEDIA_TYPE REFLECTION\nROWS_ALPHA 22\n", "VOQZ\nORIGINATOR \"Simulated Swatchbay24\"\n",
        "VOQZ\nORIGINATOR \"Simulated SwatchbaySG\"\n"};
    const bool isChart = kind == Chart24 || kind == Chart140;
    std::ostringstream text;
    text.imbue(std::locale::classic());
    text << std::fixed << std::setprecision(3) << heads[kind] << "NUMBER_OF_FIELDS 7\nBEGIN_DATA_FORMAT\n"
         << (isChart ? "SampleID" : "SAMPLE_ID") << " XYZ_X XYZ_Y XYZ_Z LAB_L LAB_A LAB_B\nEND_DATA_FORMAT\n"
         << (kind == HCT ? "PATCHES_ACTIVE " : "NUMBER_OF_SETS ") << patches.size() << "\nBEGIN_DATA\n"
         << (kind == IT8 ? "#ID X Y Z L A B\n" : "");
    int number = 0;
    for (const Patch& patch : patches) {
        const Triple ratios = underDaylight(patch.reflectance), lab = labOf(patch.reflectance);
        text << (isChart ? std::to_string(++number) : patch.name) << ' ' << 96.42 * ratios[0] << ' ' << 100 * ratios[1]
             << ' ' << 82.49 * ratios[2] << ' ' << lab[0] << ' ' << lab[1] << ' ' << lab[2] << '\n';
    }
    text << "END_DATA\n";
    return text.str();
}

} // namespace simulation

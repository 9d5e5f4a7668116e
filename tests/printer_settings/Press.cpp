/*
 * Simulates a printer's output as spectra and L*a*b* colours, and uses Little CMS as an
 * independent judge of profiles. Press turns inks into what would be seen on paper, while
 * separate() and predict() go through a profile in the two directions by way of Transform.
 * errors() joins both: it separates the wanted colours, prints the resulting inks and measures how
 * far the prints are off.
 */
#include "Press.h"

#include "colour/LabColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/ViewingIlluminant.h"

#include <lcms2.h>

#include <algorithm>
#include <memory>
#include <numeric>
#include <random>

namespace {

constexpr double inkUnit = 65535;

// Between a printer's inks of 16 bits and L*a*b*.
class Transform {
public:
    // The number of channels comes from the profile's own colour space. Both profiles are closed
    // at the end of the constructor, which is fine because a finished transform doesn't need them
    // any more.
    Transform(const QString& path, bool toInks) {
        const Profile printer(cmsOpenProfileFromFile(qPrintable(path), "r"), cmsCloseProfile);
        const Profile lab(cmsCreateLab4Profile(nullptr), cmsCloseProfile);
        if (!printer)
            throw std::runtime_error("no profile at " + path.toStdString());
        const cmsUInt32Number inks = cmsFormatterForColorspaceOfProfile(printer.get(), 2, false);
        channels = T_CHANNELS(inks);
        _handle.reset(toInks ? cmsCreateTransform(lab.get(), TYPE_Lab_DBL, printer.get(), inks,
                                                  INTENT_ABSOLUTE_COLORIMETRIC, cmsFLAGS_NOOPTIMIZE)
                             : cmsCreateTransform(printer.get(), inks, lab.get(), TYPE_Lab_DBL,
                                                  INTENT_ABSOLUTE_COLORIMETRIC, cmsFLAGS_NOOPTIMIZE));
    }
    // Converts one colour. The ink side needs room for as many 16-bit values as there are
    // channels, the other side for three doubles.
    void operator()(const void* from, void* to) const { cmsDoTransform(_handle.get(), from, to, 1); }
    // Three channels are taken for RGB, the rest for percentages.
    double fullInk() const { return channels == 3 ? 255 : 100; }

    int channels = 0;

private:
    using Profile = std::unique_ptr<void, decltype(&cmsCloseProfile)>;
    std::unique_ptr<void, decltype(&cmsDeleteTransform)> _handle{nullptr, cmsDeleteTransform};
};

} // namespace

QVector<double> Press::spectrum(const Inks& inks, double shine) const {
    std::vector<double> amounts;
    if (inks.size() == 3)
        std::ranges::copy(simulation::inksOfRgb({inks[0], inks[1], inks[2]}), std::back_inserter(amounts));
    else
        std::ranges::transform(inks, std::back_inserter(amounts), [](double percent) { return percent / 100; });
    const simulation::Spectrum plain = reflectance(amounts, false), shining = reflectance(amounts, true);
    QVector<double> samples;
    // Shine may exceed 1 and then goes on along the same line: from 0.80 plain and 0.89 shining,
    // 14/9 gives 0.94.
    for (std::size_t i = 0; i < plain.size(); ++i)
        samples += std::lerp(plain[i], shining[i], shine);
    return samples;
}

Lab Press::print(const Inks& inks, double shine, int illuminant) const {
    YKCT::LabColorValue lab;
    YKCT::SpectralColorValue(spectrum(inks, shine), CalibrationStandard_YKGA)
        .convertTo(lab, ViewingLight{ViewingIlluminant(illuminant)}, ChromaticAdaptationType_Bradford);
    return {lab.L(), lab.a(), lab.b()};
}

std::vector<Lab> Press::colours(int channels, int count, double shine) const {
    // The fixed seed gives the same colours in each run, so limits in tests don't fail by chance.
    std::mt19937 random(24);
    std::vector<Lab> colours;
    while (int(colours.size()) < count) {
        Inks inks(channels);
        for (double& ink : inks)
            ink = (channels == 3 ? 255.0 : 100.0) * random() / random.max();
        // Inks that add up to 260 % or more are drawn again, such as 90 + 80 + 70 + 30. RGB has no
        // such limit.
        if (channels == 3 || std::accumulate(inks.begin(), inks.end(), 0.0) < 260)
            colours.push_back(print(inks, shine));
    }
    return colours;
}

std::vector<double> Press::errors(const QString& profile, const std::vector<Lab>& colours, double shine) const {
    std::vector<double> errors;
    // The number of errors so far is the index of the colour in turn. After sorting, the errors no
    // longer match the colours by position.
    for (const Inks& inks : separate(profile, colours))
        errors.push_back(difference(colours[errors.size()], print(inks, shine)));
    std::ranges::sort(errors);
    return errors;
}

std::vector<Inks> separate(const QString& profile, const std::vector<Lab>& colours) {
    const Transform transform(profile, true);
    std::vector<Inks> all;
    for (const Lab& colour : colours) {
        cmsUInt16Number values[cmsMAXCHANNELS];
        transform(colour.data(), values);
        Inks& inks = all.emplace_back();
        for (int i = 0; i < transform.channels; ++i)
            inks += values[i] / inkUnit * transform.fullInk();
    }
    return all;
}

// Needs as many inks as the profile has channels. For RGB, 120 becomes 120 / 255 * 65535 = 30840.
Lab predict(const QString& profile, const Inks& inks) {
    const Transform transform(profile, false);
    cmsUInt16Number values[cmsMAXCHANNELS] = {};
    for (int i = 0; i < inks.size(); ++i)
        values[i] = cmsUInt16Number(qRound(inks[i] / transform.fullInk() * inkUnit));
    Lab lab;
    transform(values, lab.data());
    return lab;
}

double difference(const Lab& a, const Lab& b) {
    const cmsCIELab first{a[0], a[1], a[2]}, second{b[0], b[1], b[2]};
    return cmsCIE2000DeltaE(&first, &second, 1, 1, 1);
}

// The list mustn't be empty, as the division would then give NaN.
double mean(const std::vector<double>& values) {
    return std::reduce(values.begin(), values.end()) / double(values.size());
}

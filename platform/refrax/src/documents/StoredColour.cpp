/*
 * Turns the objects of a CxF3 document into engine colours and back. readObject collects an
 * object's values through ValueReader; a spectrum may come out with an interval of 0, and
 * Specifications::completeSpectrum has to settle its wavelengths before anybody computes with
 * them. ObjectWriter::write goes the other way and picks an element by the colour's space; it
 * doesn't check that there is one, so requireStorable belongs before it. Both ways share the table
 * of colorimetric elements and the rules of Specifications::sampling, so that a spectrum written
 * without its wavelengths gets the same ones when it is read.
 */
#include "documents/StoredColour.h"

#include "documents/DocumentError.h"
#include "science/Illuminant.h"

#include <algorithm>
#include <chrono>
#include <cmath>

namespace {

using Value = cc::inner_ColorValues;
using DeviceValue = cc::inner_DeviceColorValues;

// newInks computes a space from the number of inks, so the spaces for 5 to 8 inks must have
// consecutive numbers, and mostInks must match lastSpotSpace.
constexpr int firstSpotSpace = YK_5COLOR, lastSpotSpace = YK_8COLOR, cmykInks = 4, mostInks = 8;

// Colours of three numbers: their space, whether they belong to a light, their element, and the numbers in the
// engine's order.
// clang-format off
#define COLORIMETRIC_ELEMENTS(ELEMENT)                  \
    ELEMENT(YK_LAB, false, ColorCIELab, L, A, B)        \
    ELEMENT(YK_LCH, false, ColorCIELCh, L, C, H)        \
    ELEMENT(YK_LUV, false, ColorCIELuv, L, U, V)        \
    ELEMENT(YK_XYZ, false, ColorCIEXYZ, X, Y, Z)        \
    ELEMENT(YK_XYZ, true, ColorEmissiveCIEXYZ, X, Y, Z) \
    ELEMENT(YK_YXY, false, ColorCIExyY, Y, x, y)        \
    ELEMENT(YK_YXY, true, ColorEmissiveCIExyY, Y, x, y)
// clang-format on

#define IS_SPACE(itsSpace, isEmissive, Element, A, B, C) || space == itsSpace
// The table unfolds into "false || space == YK_LAB || ...", so a row added there is accepted here
// and gets its reading and writing code at once.
constexpr bool isColorimetric(int space) {
    return false COLORIMETRIC_ELEMENTS(IS_SPACE);
}
#undef IS_SPACE

// These must be the spaces that have a row for lights in the table: writeColorimetric drops the
// emissive flag for others, and would find no row for a space named here without one.
constexpr bool knowsLights(int space) {
    return space == YK_XYZ || space == YK_YXY;
}

// --- RGB: whole numbers of a range that the element names

constexpr double fullRgb = 255;
// 255 * 100 = 25500 still fits the element's signed 16 bits; thousandths would not.
constexpr int hundredths = 100;

// Some programs count to 65535. The element's numbers are signed: they hold the same 16 bits.
template<class Element>
Ref<_YKColor> readRgb(const Element& rgb) {
    // A range of 65535 arrives as -1. A negative range therefore means that the channels are
    // unsigned too: a channel of -32768 is 32768, which becomes 32768 * 255 / 65535, about 127.5.
    const short stated = rgb.isset_MaxRange() ? rgb.get_MaxRange() : 0;
    const auto number = [&](short value) { return stated < 0 ? static_cast<unsigned short>(value) : int(value); };
    // A missing range and a range of 0 both count as 255, which also keeps the division below from
    // dividing by zero.
    const double range = stated != 0 ? number(stated) : fullRgb;
    const auto channel = [&](short value) { return number(value) * fullRgb / range; };
    return Ref<_YKColor>::adopt(newColour(YK_RGB, {channel(rgb.get_R()), channel(rgb.get_G()), channel(rgb.get_B())}));
}

// Whole channels are written with a range of 255. A single fractional one switches all three to
// hundredths, as they share the range: 127.5 becomes 12750 of 25500, and readRgb makes 127.5 of it
// again. Finer fractions are rounded, 33.333 to 33.33.
void writeRgb(std::span<const double> channels, cc::ColorRGB& rgb) {
    const bool isWhole = std::ranges::all_of(channels, [](double value) { return value == std::round(value); });
    const int parts = isWhole ? 1 : hundredths;
    // Clamping comes before the multiplication, so the result stays between 0 and 25500 and the
    // cast to short loses nothing.
    const auto number = [&](double value) { return short(std::lround(std::clamp(value, 0.0, fullRgb) * parts)); };
    rgb.set_MaxRange(short(fullRgb * parts));
    rgb.set_R(number(channels[0]));
    rgb.set_G(number(channels[1]));
    rgb.set_B(number(channels[2]));
}

// --- Inks

template<class Element>
std::vector<double> readCmyk(const Element& cmyk) {
    return {cmyk.get_Cyan(), cmyk.get_Magenta(), cmyk.get_Yellow(), cmyk.get_Black()};
}

// Takes the first four values and ignores the others, so writeSpotInks can pass all of its inks.
// There must be at least four.
template<class Element>
void writeCmyk(std::span<const double> inks, Element& cmyk) {
    cmyk.set_Cyan(inks[0]);
    cmyk.set_Magenta(inks[1]);
    cmyk.set_Yellow(inks[2]);
    cmyk.set_Black(inks[3]);
}

// Null for more inks than any printer has that profiles are made for.
Ref<_YKColor> newInks(const std::vector<double>& inks) {
    const int count = int(inks.size());
    if (count > mostInks)
        return {};
    // Four inks are CMYK, five give firstSpotSpace + 0 and eight give firstSpotSpace + 3, which is
    // lastSpotSpace.
    return Ref<_YKColor>::adopt(newColour(count == cmykInks ? int(YK_CMYK) : firstSpotSpace + count - 5, inks));
}

// CMYK comes first and the spot inks follow in the element's order. writeSpotInks and readInkNames
// rely on the same order.
Ref<_YKColor> readSpotInks(const cc::ColorCMYKPlusN& colour) {
    std::vector<double> inks = readCmyk(colour);
    for (std::size_t i = 0; i < colour.size_SpotColor(); ++i)
        inks.push_back(colour.get_SpotColor(i).get_Percentage());
    return newInks(inks);
}

// The values hold CMYK and then the spot inks, while the names are those of the spot inks alone:
// names[0] belongs to values[4]. Fewer than four values would make the unsigned difference in the
// loop wrap around.
void writeSpotInks(std::span<const double> values, const std::vector<std::string>& names, cc::ColorCMYKPlusN& colour) {
    writeCmyk(values, colour);
    for (std::size_t i = 0; i < values.size() - cmykInks; ++i) {
        const bool isNamed = i < names.size() && !names[i].empty();
        // Inks without a name are numbered by their place among all inks, so the first one after
        // CMYK is "Ink 5".
        colour.get_SpotColor(i).set_Name(isNamed ? lmx::to_wide(names[i])
                                                 : L"Ink " + std::to_wstring(cmykInks + i + 1));
        colour.get_SpotColor(i).set_Percentage(values[cmykInks + i]);
    }
}

// --- Spectra

constexpr std::size_t mostSamples = 100; // finer ones are brought into the instruments' form

// An interval of 0 in the sampling marks a spectrum whose wavelengths are still to be found;
// completeSpectrum looks for that mark.
Ref<_YKColor> newSpectrum(const std::vector<double>& samples, const SpectralSampling& sampling, bool isEmissive) {
    if (samples.empty())
        return {};
    auto colour = Ref<_YKColor>::adopt(newColour(YK_SPECTRAL, samples));
    colour->sampling = sampling;
    colour->emissive = isEmissive;
    return colour;
}

// Where the samples lie is for the ColorSpecification to say.
template<class Element>
Ref<_YKColor> readSpectrum(const Element& spectrum, const std::vector<double>& samples, bool isEmissive) {
    // A start of 0 stands for "not stated", which is also how Specifications::sampling understands
    // it.
    const double first = spectrum.isset_StartWL() ? spectrum.get_StartWL() : 0;
    return newSpectrum(samples, {first, 0, 0}, isEmissive);
}

// Replaces the colour by a new one with fewer samples. Lights and surfaces are reduced by
// different functions, so the emissive flag must be final by now. The new colour starts without
// the object's maps, hence the swap; without it the patch would lose its place on the chart.
void coarsen(Ref<_YKColor>& colour) {
    const Samples fine = samplesOf(*colour);
    auto coarse =
        Ref<_YKColor>::adopt(newColour(YK_SPECTRAL, colour->emissive ? lightSpectrum(fine) : surfaceSpectrum(fine)));
    coarse->emissive = colour->emissive;
    coarse->swapUserMaps(*colour);
    colour = std::move(coarse);
}

// Samples at any wavelengths; those that aren't evenly spaced are read off where the instruments have theirs.
Ref<_YKColor> readCustomSpectrum(const cc::CustomSpectrum& spectrum) {
    using Point = std::pair<double, double>; // wavelength, value
    std::vector<Point> points;
    for (std::size_t i = 0; i < spectrum.size_SpectralPoint(); ++i) {
        const cc::SpectralPoint& point = spectrum.get_SpectralPoint(i);
        // A wavelength that is no finite number would upset the sorting and the interval, so its
        // point is dropped. A value that is none is kept here and makes ValueReader::add throw.
        if (std::isfinite(point.get_WL()))
            points.emplace_back(point.get_WL(), point.get_SpectralPoint());
    }
    // A single point has no interval, so the value is passed over like one of an unknown kind.
    if (points.size() < 2)
        return {};
    // Documents may list the points in any order. Points of equal wavelength keep the order they
    // had.
    std::ranges::stable_sort(points, {}, &Point::first);

    const double first = points.front().first, steps = double(points.size()) - 1;
    // The mean distance, which is the true one if the points are even: 400, 410 and 420 give 20 /
    // 2 = 10. For 400, 410 and 430 it is 15, the second point misses 415, and the spectrum is
    // interpolated below.
    const double interval = (points.back().first - first) / steps;
    std::vector<double> samples;
    // Collects the samples while it checks them, so the points must be visited in order. After the
    // push, size() - 1 is the index of the point at hand.
    const auto isOnGrid = [&](const Point& point) {
        samples.push_back(point.second);
        return std::abs(point.first - (first + double(samples.size() - 1) * interval)) < 1e-6;
    };
    // The interval is 0 if all points share one wavelength. Such a spectrum can't have a grid of
    // its own and takes the way below.
    if (interval > 0 && std::ranges::all_of(points, isOnGrid))
        return newSpectrum(samples, {first, first + steps * interval, interval}, false);

    // The check stops at the first point off the grid and leaves the samples before it behind.
    samples.clear();
    for (int i = 0; i < refrax::emissiveCount; ++i) {
        const double wavelength = refrax::emissiveFirst + i * refrax::emissiveInterval;
        // Finds the first point at or beyond the wavelength and interpolates from the one before
        // it. With 0.2 at 400 and 0.5 at 430, a wavelength of 410 is a third of the way and gives
        // 0.3. Outside the points, "before" and "after" are the same point, the width is 0, and
        // the nearest value is carried on.
        const auto next = std::ranges::lower_bound(points, wavelength, {}, &Point::first);
        const Point& after = next == points.end() ? points.back() : *next;
        const Point& before = next == points.begin() ? after : *std::prev(next);
        const double width = after.first - before.first;
        const double way = width > 0 ? std::min((wavelength - before.first) / width, 1.0) : 0;
        samples.push_back(before.second + way * (after.second - before.second));
    }
    // The element doesn't tell light from surface, so the flag is provisional until
    // completeSpectrum has seen the ColorSpecification.
    return newSpectrum(samples, usualSampling(refrax::emissiveCount), false);
}

// Sets what both plain elements have in common and returns the same element, so that the caller
// can add the samples. The cast needs a start that writeSpectrum has found to be whole and in
// range.
template<class Element>
Element& startSpectrum(Element& spectrum, const std::wstring& specification, const SpectralSampling& sampling) {
    spectrum.set_StartWL(static_cast<unsigned short>(sampling.first));
    spectrum.set_ColorSpecification(specification);
    return spectrum;
}

// Plain elements begin at whole wavelengths near the blue end, and their ColorSpecification tells the distance of the
// samples. Spectra that don't fit name every wavelength.
void writeSpectrum(const _YKColor& colour, const std::wstring& specification, const SpectralSampling& specified,
                   Value& value) {
    using start = lmx::types::start_wavelength;
    const auto samples = colour.coordinates();
    const double first = colour.sampling.first;
    // "specified" is the sampling that a reader would work out from the start, the count and the
    // ColorSpecification. Only if it equals the colour's own may the wavelengths be left out. A
    // spectrum from 380.5 fails too, as the element's start is a whole number.
    const bool isPlain = colour.sampling == specified && first >= start::minimum && first <= start::maximum &&
                         first == std::round(first);
    if (!isPlain) {
        cc::CustomSpectrum& spectrum = value.get_CustomSpectrum();
        spectrum.set_ColorSpecification(specification);
        for (std::size_t i = 0; i < samples.size(); ++i) {
            cc::SpectralPoint& point = spectrum.get_SpectralPoint(i);
            point.set_WL(colour.sampling.first + double(i) * colour.sampling.interval);
            point.set_SpectralPoint(samples[i]);
        }
    } else if (colour.emissive) {
        startSpectrum(value.get_EmissiveSpectrum(), specification, colour.sampling)
            .set_EmissiveSpectrum({samples.begin(), samples.end()});
    } else {
        startSpectrum(value.get_ReflectanceSpectrum(), specification, colour.sampling)
            .set_ReflectanceSpectrum({samples.begin(), samples.end()});
    }
}

// The caller chooses the status, because the same numbers are a fault of the document when read
// and of the argument when they are to be stored.
void requireNumbers(const _YKColor& colour, RFStatus status) {
    if (!std::ranges::all_of(colour.coordinates(), [](double coordinate) { return std::isfinite(coordinate); }))
        throw DocumentError(status, "a color whose values are no numbers");
}

// --- Values of all kinds

class ValueReader {
public:
    // Adds at most one colour, since a value is a choice of one element. Device values have their
    // own overload.
    void read(const Value& value) {
        switch (value.get_chosen()) {
        case Value::EReflectanceSpectrum: {
            const auto& spectrum = value.get_ReflectanceSpectrum();
            return add(readSpectrum(spectrum, spectrum.get_ReflectanceSpectrum(), false), spectrum);
        }
        // Transmittance becomes a spectrum that isn't emissive, just like reflectance; the colour
        // doesn't record which of the two it was.
        case Value::ETransmittanceSpectrum: {
            const auto& spectrum = value.get_TransmittanceSpectrum();
            return add(readSpectrum(spectrum, spectrum.get_TransmittanceSpectrum(), false), spectrum);
        }
        case Value::EEmissiveSpectrum: {
            const auto& spectrum = value.get_EmissiveSpectrum();
            return add(readSpectrum(spectrum, spectrum.get_EmissiveSpectrum(), true), spectrum);
        }
        case Value::ECustomSpectrum:
            return add(readCustomSpectrum(value.get_CustomSpectrum()), value.get_CustomSpectrum());
        // Both RGB elements become YK_RGB and aren't marked as device values. ObjectWriter::write
        // goes by that mark: it leaves these out but keeps the RGB of a device.
        case Value::EColorSRGB:
            return add(readRgb(value.get_ColorSRGB()), value.get_ColorSRGB());
        case Value::EColorAdobeRGB:
            return add(readRgb(value.get_ColorAdobeRGB()), value.get_ColorAdobeRGB());
// Each row of the table becomes one case. The numbers enter the colour in the row's order, so xyY
// elements give Y first and then x and y, and WRITE_COLORIMETRIC takes them out the same way.
#define READ_COLORIMETRIC(space, isEmissive, Element, A, B, C)                                                         \
    case Value::E##Element: {                                                                                          \
        const cc::Element& element = value.get_##Element();                                                            \
        auto colour =                                                                                                  \
            Ref<_YKColor>::adopt(newColour(space, {element.get_##A(), element.get_##B(), element.get_##C()}));         \
        colour->emissive = isEmissive;                                                                                 \
        return add(std::move(colour), element);                                                                        \
    }
            COLORIMETRIC_ELEMENTS(READ_COLORIMETRIC)
#undef READ_COLORIMETRIC
        default:
            // Kinds that the engine has no space for are skipped without an error, so an object
            // may come out with fewer colours than it has values, or with none.
            return;
        }
    }

    // One device value can hold several elements of each kind. They are taken kind by kind, not in
    // the order of the document.
    void read(const DeviceValue& value) {
        for (std::size_t i = 0; i < value.size_ColorRGB(); ++i)
            add(readRgb(value.get_ColorRGB(i)), value.get_ColorRGB(i), true);
        for (std::size_t i = 0; i < value.size_ColorCMYK(); ++i)
            add(newInks(readCmyk(value.get_ColorCMYK(i))), value.get_ColorCMYK(i), true);
        for (std::size_t i = 0; i < value.size_ColorCMYKPlusN(); ++i)
            add(readSpotInks(value.get_ColorCMYKPlusN(i)), value.get_ColorCMYKPlusN(i), true);
    }

    StoredObject stored;

private:
    // All values pass through here. A null colour, from an empty spectrum or too many inks, is
    // left out, but a number that isn't finite ends the reading of the whole object with an
    // exception.
    template<class Element>
    void add(Ref<_YKColor> colour, const Element& element, bool isDevice = false) {
        if (!colour)
            return;
        requireNumbers(*colour, unreadableDocument);
        stored.push_back({std::move(colour), lmx::to_utf8(element.get_ColorSpecification()), isDevice});
    }
};

void writeDeviceValue(const _YKColor& colour, const std::wstring& specification, const std::vector<std::string>& inks,
                      DeviceValue& value) {
    // The lambda must return a reference: a plain "auto" would hand the writers a copy, and their
    // numbers would never reach the document.
    const auto start = [&](auto& element) -> auto& {
        element.set_ColorSpecification(specification);
        return element;
    };
    // Index 0 is enough, as ObjectWriter::write passes a new value for each colour. Any space but
    // RGB and CMYK is taken for one with spot inks.
    if (colour.space == YK_RGB)
        writeRgb(colour.coordinates(), start(value.get_ColorRGB(0)));
    else if (colour.space == YK_CMYK)
        writeCmyk(colour.coordinates(), start(value.get_ColorCMYK(0)));
    else
        writeSpotInks(colour.coordinates(), inks, start(value.get_ColorCMYKPlusN(0)));
}

// The flag is dropped for spaces without an element for lights: an emissive XYZ colour goes to
// ColorEmissiveCIEXYZ, an emissive Lab colour to the ordinary ColorCIELab.
void writeColorimetric(const _YKColor& colour, const std::wstring& specification, Value& value) {
    const bool emissive = colour.emissive && knowsLights(colour.space);
#define WRITE_COLORIMETRIC(itsSpace, isEmissive, Element, A, B, C)                                                     \
    if (colour.space == itsSpace && emissive == isEmissive) {                                                          \
        cc::Element& element = value.get_##Element();                                                                  \
        element.set_ColorSpecification(specification);                                                                 \
        element.set_##A(colour[0]);                                                                                    \
        element.set_##B(colour[1]);                                                                                    \
        element.set_##C(colour[2]);                                                                                    \
        return;                                                                                                        \
    }
    // The rows unfold into one test after another, and the first match returns. A space without a
    // row would fall through and leave the value without an element.
    COLORIMETRIC_ELEMENTS(WRITE_COLORIMETRIC)
#undef WRITE_COLORIMETRIC
}

// --- A colour's maps

void readMaps(const cc::Object& object, _YKColor& colour) {
    // Each tag collection becomes one map under the collection's name.
    for (std::size_t i = 0; i < object.size_TagCollection(); ++i) {
        const cc::TagCollection& tags = object.get_TagCollection(i);
        auto map = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
        for (std::size_t j = 0; j < tags.size_Tag(); ++j)
            map->set(lmx::to_utf8(tags.get_Tag(j).get_Name()), lmx::to_utf8(tags.get_Tag(j).get_Value()));
        colour.setUserMap(lmx::to_utf8(tags.get_Name()), map.get());
        map.detach();
    }
}

void writeMap(const _YKColor::UserMap& userMap, cc::TagCollection& tags) {
    using Entry = _YKNameValueMap::Entry;
    std::vector<const Entry*> entries;
    for (const Entry& entry : userMap.map->entries())
        entries.push_back(&entry);
    // Pointers are sorted rather than the entries, which leaves the colour's own map in its order.
    std::ranges::sort(entries, {}, &Entry::name); // other programs expect a patch's place in this order
    tags.set_Name(lmx::to_wide(userMap.name));
    for (const Entry* entry : entries) {
        tags.append_Tag();
        tags.back_Tag().set_Name(lmx::to_wide(entry->name));
        tags.back_Tag().set_Value(lmx::to_wide(entry->value));
    }
}

// A patch goes by the name it has on its chart, if any.
std::wstring objectName(const _YKColor& colour, const std::wstring& group, std::size_t patch) {
    // Without a Location map, or with a missing or empty SampleName, the name is made of group and
    // number: patch 7 of "Target" becomes "Target7".
    const _YKNameValueMap* location = colour.userMap("Location");
    const std::string* name = location ? location->find("SampleName") : nullptr;
    return name && !name->empty() ? lmx::to_wide(*name) : group + std::to_wstring(patch);
}

} // namespace

// --- ColorSpecification elements

Specifications::Specifications(const cc::ColorSpecificationCollection& all) {
    // The index points into the collection, which must therefore outlive it and stay unchanged. If
    // an identifier occurs twice, emplace keeps the first element.
    for (std::size_t i = 0; i < all.size_ColorSpecification(); ++i) {
        const cc::ColorSpecification& specification = all.get_ColorSpecification(i);
        byId.emplace(lmx::to_utf8(specification.get_Id()), &specification);
    }
}

// Null for an unknown identifier. The callers treat that as a specification that says nothing.
const cc::ColorSpecification* Specifications::find(const std::string& id) const {
    const auto found = byId.find(id);
    return found != byId.end() ? found->second : nullptr;
}

// The start comes from the first source that has one: the caller, the WavelengthRange, the usual
// sampling for that count, and last emissiveFirst. The interval comes from the WavelengthRange or
// is guessed from where the spectrum would end. Reader and writer both depend on these rules, so a
// change here alters which spectra writeSpectrum can store plainly.
SpectralSampling Specifications::sampling(const std::string& id, double first, int count) const {
    const cc::ColorSpecification* specification = find(id);
    const cc::WavelengthRange* range = specification && specification->get_MeasurementSpec().isset_WavelengthRange()
                                           ? &specification->get_MeasurementSpec().get_WavelengthRange()
                                           : nullptr;
    SpectralSampling sampling = usualSampling(count);
    if (first > 0)
        sampling.first = first;
    else if (range)
        sampling.first = range->get_StartWL();
    else if (sampling.interval == 0)
        sampling.first = refrax::emissiveFirst;

    const auto lastAt = [&](double interval) { return sampling.first + (count - 1) * interval; };
    // The interval of the usual sampling isn't taken over; it served to tell whether that sampling
    // has a start to offer. An increment that isn't positive counts as not given.
    sampling.interval = range && range->get_Increment() > 0 ? range->get_Increment() : 0;
    // Takes the first interval that fits: 36 samples from 380 end at 730 with 10. For 16 samples
    // from 400, 10 would end at 550, so 20 is taken and ends at 700. 81 samples from 380 need 5
    // and end at 780.
    for (const double usual : {10, 20, 5, 1}) // nobody says: the usual interval that ends in the red
        if (sampling.interval == 0 && lastAt(usual) >= 650 && lastAt(usual) <= 850)
            sampling.interval = usual;
    if (sampling.interval == 0)
        sampling.interval = refrax::emissiveInterval;
    // Derived from the interval in the end, so first, last and count always agree, whatever end
    // the usual sampling had.
    sampling.last = lastAt(sampling.interval);
    return sampling;
}

void Specifications::completeSpectrum(StoredColour& stored) const {
    _YKColor& colour = *stored.colour;
    if (colour.space != YK_SPECTRAL)
        return;
    // Plain elements already told light from surface and lack the interval; custom ones are the
    // reverse.
    if (colour.sampling.interval == 0) {
        colour.sampling = sampling(stored.specification, colour.sampling.first, colour.count);
    } else { // its element names every wavelength, but not what it is a spectrum of
        const cc::ColorSpecification* specification = find(stored.specification);
        // Without a specification the type is none, and the spectrum counts as one of a surface.
        const int type =
            specification ? specification->get_MeasurementSpec().getenum_MeasurementType() : cc::MeasurementTypes::none;
        colour.emissive =
            type == cc::MeasurementTypes::Spectrum_Emissive || type == cc::MeasurementTypes::Colorimetric_Emissive;
    }
    // Has to come last, as coarsen needs both the wavelengths and the emissive flag. 100 samples
    // are still kept as they are, 101 are not.
    if (colour.count > int(mostSamples))
        coarsen(stored.colour);
}

// A Lab colour whose specification is missing or has no TristimulusSpec passes for D50 and the 2
// degree observer, so the answer is false.
bool Specifications::isOfOtherLight(const StoredColour& stored) const {
    const cc::ColorSpecification* specification = find(stored.specification);
    if (stored.colour->space != YK_LAB || !specification || !specification->isset_TristimulusSpec())
        return false;
    const cc::TristimulusSpec& tristimulus = specification->get_TristimulusSpec();
    const cc::anon_Illuminant& light = tristimulus.get_anon_Illuminant();
    // The light may be given by something other than a named illuminant. That counts as another
    // light, whatever it describes.
    const bool isD50 = light.get_chosen() == cc::anon_Illuminant::EIlluminant &&
                       light.get_Illuminant().getenum_Illuminant() == cc::Illuminants::D50;
    return !isD50 || tristimulus.get_Observer().getenum_Observer() != cc::Observers::Degree_2;
}

// --- Objects

StoredObject readObject(const cc::Object& object) {
    ValueReader reader;
    const cc::ColorValues& values = object.get_ColorValues();
    // Colour values go before device values. The order matters: the first colour carries the maps,
    // and ObjectWriter::write takes name and maps from it.
    for (std::size_t i = 0; i < values.size_inner_ColorValues(); ++i)
        reader.read(values.get_inner_ColorValues(i));
    const cc::DeviceColorValues& deviceValues = object.get_DeviceColorValues();
    for (std::size_t i = 0; i < deviceValues.size_inner_DeviceColorValues(); ++i)
        reader.read(deviceValues.get_inner_DeviceColorValues(i));
    // An object without a readable value has no colour to hang its maps on, so they are dropped
    // with it.
    if (!reader.stored.empty())
        readMaps(object, *reader.stored.front().colour);
    return std::move(reader.stored);
}

std::vector<std::string> readInkNames(const cc::Object& object) {
    std::vector<std::string> names;
    const cc::DeviceColorValues& values = object.get_DeviceColorValues();
    // Stops at the first device value that yields names. They come in the order of the spot inks,
    // as writeSpotInks wants them.
    for (std::size_t i = 0; i < values.size_inner_DeviceColorValues() && names.empty(); ++i)
        if (const DeviceValue& value = values.get_inner_DeviceColorValues(i); value.size_ColorCMYKPlusN() > 0)
            for (std::size_t ink = 0; ink < value.get_ColorCMYKPlusN(0).size_SpotColor(); ++ink)
                names.push_back(lmx::to_utf8(value.get_ColorCMYKPlusN(0).get_SpotColor(ink).get_Name()));
    return names;
}

bool isDeviceSpace(int space) {
    return space == YK_RGB || space == YK_CMYK || (space >= firstSpotSpace && space <= lastSpotSpace);
}

void requireStorable(const _YKColor& colour) {
    requireNumbers(colour, YK_BAD_PARAMETER);
    const int space = colour.space;
    // A spectrum needs a positive interval, because writeSpectrum computes wavelengths from it;
    // one that completeSpectrum hasn't seen yet is refused. Other spaces need a device element or
    // a row in the table.
    if (space == YK_SPECTRAL ? colour.sampling.interval <= 0 : !isDeviceSpace(space) && !isColorimetric(space))
        throw DocumentError(colorSpaceNotSupported, "documents hold no colors of space " + std::to_string(space));
}

lmx::c_datetime ObjectWriter::currentTime() {
    using namespace std::chrono;
    // Cut to whole seconds in UTC. A writer calls this once, when it is made, so that its objects
    // share one date unless somebody sets another.
    const auto time = floor<seconds>(system_clock::now());
    const auto day = floor<days>(time);
    const year_month_day date(day);
    const hh_mm_ss clock(time - day);
    lmx::c_datetime result;
    result.year = int(date.year());
    result.month = int(unsigned(date.month()));
    result.day = int(unsigned(date.day()));
    result.hour = int(clock.hours().count());
    result.minute = int(clock.minutes().count());
    result.second = float(clock.seconds().count());
    result.utc = true;
    return result;
}

void ObjectWriter::write(const StoredObject& stored, std::string_view group, std::size_t patch,
                         const std::vector<std::string>& inks, cc::Object& object) {
    const std::wstring type = lmx::to_wide(group);
    object.set_ObjectType(type);
    object.set_Name(stored.empty() ? type : objectName(*stored.front().colour, type, patch));
    // Counting goes on over all groups of a writer, giving c1, c2 and so on. Starting over within
    // one document would repeat identifiers.
    object.set_Id(L'c' + std::to_wstring(++number));
    object.set_CreationDate(date);
    // Every colour gets a value element of its own: asking for the index just past the last one
    // appends it.
    for (const auto& [colour, id, isDevice, isOfOtherLight] : stored) {
        const std::wstring specification = lmx::to_wide(id);
        if (isDevice) {
            cc::DeviceColorValues& values = object.get_DeviceColorValues();
            writeDeviceValue(*colour, specification, inks,
                             values.get_inner_DeviceColorValues(values.size_inner_DeviceColorValues()));
        } else if (colour->space != YK_RGB) { // how a colour looked on somebody's screen isn't kept
            cc::ColorValues& values = object.get_ColorValues();
            Value& value = values.get_inner_ColorValues(values.size_inner_ColorValues());
            // The sampling is worked out from the colour's own start, as a reader will do it, so
            // that writeSpectrum can compare the two.
            if (colour->space == YK_SPECTRAL)
                writeSpectrum(*colour, specification,
                              specifications.sampling(id, colour->sampling.first, colour->count), value);
            else
                writeColorimetric(*colour, specification, value);
        }
    }
    // An object without colours ends here with type, name, identifier and date; front() below
    // needs a colour.
    if (stored.empty())
        return;
    for (const _YKColor::UserMap& userMap : stored.front().colour->userMaps()) {
        object.append_TagCollection();
        writeMap(userMap, object.back_TagCollection());
    }
}

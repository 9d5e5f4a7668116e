/*
 * Turns the colours of a CxF object into cells for the instrument's table, each made of a column
 * and the bytes of its value. AppendColourCells goes through the measured colours and then the
 * device colours, and a helper for each sort of colour picks the column and the encoding. Lab and
 * XYZ become floats; RGB, custom values and inks become single bytes. Cells are appended in
 * document order to the caller's list, and a colour that has no column is passed over.
 */
#include "ColourCells.h"

#include <cxf3/cxf.h>

#include <cmath>

namespace OstwickPellam::DeviceDriver::Brightfang::DeviceFormat {
namespace {

ByteVector Floats(std::initializer_list<double> values) {
    ByteVector bytes;
    for (const double value : values)
        AppendFloat(bytes, float(value));
    return bytes;
}

// Of each number's whole part the low eight bits.
ByteVector LowBytes(std::initializer_list<double> values) {
    ByteVector bytes;
    // fmod comes first because converting a double that doesn't fit an int is undefined. 300.7
    // becomes 44.7 and then 44, -1 becomes 255, and infinity or a non-number becomes 0.
    for (const double value : values)
        bytes.push_back(std::isfinite(value) ? std::uint8_t(int(std::fmod(value, 256))) : 0);
    return bytes;
}

std::uint16_t SpaceOf(const auto& colour) {
    return ColorSpaceCodeFromSpecificationId(colour.get_ColorSpecification());
}

void AppendRgb(std::vector<Cell>& cells, const auto& rgb, Kind fullScale, Kind percent) {
    // Without a stated range the numbers count as 0 to 255. Ranges other than 255 and 100 have no
    // column, so such a colour leaves no cell.
    const int range = rgb.isset_MaxRange() ? rgb.get_MaxRange() : 255;
    if (range == 255 || range == 100)
        cells.push_back({{range == 255 ? fullScale : percent, SpaceOf(rgb)},
                         LowBytes({double(rgb.get_R()), double(rgb.get_G()), double(rgb.get_B())})});
}

void AppendLab(std::vector<Cell>& cells, const cc::ColorCIELab& lab) {
    const std::uint16_t space = SpaceOf(lab);
    // Spaces beyond the last reference space go to a kind of their own and are numbered from 1
    // again: lastReferenceSpace + 1 becomes 1.
    cells.push_back({space > lastReferenceSpace ? Column{InstrumentLab, std::uint16_t(space - lastReferenceSpace)}
                                                : Column{Lab, space},
                     Floats({lab.get_L(), lab.get_A(), lab.get_B()})});
}

void AppendMeasured(std::vector<Cell>& cells, const cc::inner_ColorValues& colour) {
    switch (colour.get_chosen()) {
    case cc::inner_ColorValues::EColorSRGB:
        return AppendRgb(cells, colour.get_ColorSRGB(), Srgb, SrgbPercent);
    case cc::inner_ColorValues::EColorAdobeRGB:
        return AppendRgb(cells, colour.get_ColorAdobeRGB(), AdobeRgb, AdobeRgbPercent);
    case cc::inner_ColorValues::EColorCIELab:
        return AppendLab(cells, colour.get_ColorCIELab());
    case cc::inner_ColorValues::EColorCIEXYZ: {
        const cc::ColorCIEXYZ& xyz = colour.get_ColorCIEXYZ();
        return cells.push_back({{Xyz, SpaceOf(xyz)}, Floats({xyz.get_X(), xyz.get_Y(), xyz.get_Z()})});
    }
    default:
        // Any remaining choice is looked through for custom colour spaces. Each gives one byte,
        // from its first value; one without values gives no cell.
        for (std::size_t i = 0; i < colour.size_CustomColorSpace(); ++i)
            if (const cc::CustomColorSpace& custom = colour.get_CustomColorSpace(i); custom.size_Value() > 0)
                cells.push_back({{Custom, SpaceOf(custom)}, LowBytes({custom.get_Value(0).get_CustomDataType()})});
    }
}

// Inks bring their column whatever they are specified under, but only those for D65 and 2 degrees fill it.
void AppendInks(std::vector<Cell>& cells, Column column, const auto& colour, std::initializer_list<double> amounts) {
    // A cell without a value names its column and leaves it unfilled for this row.
    cells.push_back({column, SpaceOf(colour) == d65TwoDegrees ? std::optional(LowBytes(amounts)) : std::nullopt});
}

void AppendDeviceColours(std::vector<Cell>& cells, const cc::inner_DeviceColorValues& colours) {
    for (std::size_t i = 0; i < colours.size_ColorCMYK(); ++i) {
        const cc::ColorCMYK& inks = colours.get_ColorCMYK(i);
        // The name picks the ink set, 1 or 2. Under another name the colour leaves no cell at all,
        // not even an unfilled one.
        if (const std::uint16_t set = inks.get_Name() == L"Standard" ? 1 : inks.get_Name() == L"Euro" ? 2 : 0)
            AppendInks(cells, {Cmyk, set}, inks,
                       {inks.get_Cyan(), inks.get_Magenta(), inks.get_Yellow(), inks.get_Black()});
    }
    for (std::size_t i = 0; i < colours.size_ColorChromadexSexton(); ++i) {
        const cc::ColorChromadexSexton& inks = colours.get_ColorChromadexSexton(i);
        AppendInks(cells, {SixColours}, inks,
                   {inks.get_Cyan(), inks.get_Magenta(), inks.get_Yellow(), inks.get_Black(), inks.get_Orange(),
                    inks.get_Green()});
    }
}

} // namespace

void AppendColourCells(std::vector<Cell>& cells, const cc::Object& object) {
    const cc::ColorValues& measured = object.get_ColorValues();
    for (std::size_t i = 0; i < measured.size_inner_ColorValues(); ++i)
        AppendMeasured(cells, measured.get_inner_ColorValues(i));
    const cc::DeviceColorValues& device = object.get_DeviceColorValues();
    for (std::size_t i = 0; i < device.size_inner_DeviceColorValues(); ++i)
        AppendDeviceColours(cells, device.get_inner_DeviceColorValues(i));
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::DeviceFormat

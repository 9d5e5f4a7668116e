// Defines the classes for device colours, most through macros; Density is written out by hand,
// since its content depends on an attribute. Its flag _nil rules over the value: copying, writing
// and reading look at it before they touch the number, and a nil density becomes an empty element
// with xsi:nil. Reading therefore finishes the attributes before it judges the text.
#define LMX_PREFIX "cc"
#include "cxf3/cxf.h"
#include "cxf3/define.h"

LMX_DEFINE_DOCUMENT(cc, ColorHTML, CC_ColorHTML)
LMX_DEFINE_DOCUMENT(cc, ColorNotation, CC_ColorNotation)
LMX_DEFINE_DOCUMENT(cc, ColorRGB, CC_ColorRGB)
LMX_DEFINE_DOCUMENT(cc, ColorHSL, CC_ColorHSL)
LMX_DEFINE_DOCUMENT(cc, ColorCMYK, CC_ColorCMYK)
LMX_DEFINE(cc, SpotColorType, CC_SpotColorType)
LMX_DEFINE_ENTRY_POINTS(cc, SpotColor)
LMX_DEFINE_DOCUMENT(cc, ColorCMYKPlusN, CC_ColorCMYKPlusN)
LMX_DEFINE_DOCUMENT(cc, ColorChromadexSexton, CC_ColorChromadexSexton)
LMX_DEFINE_DOCUMENT(cc, ColorCustom, CC_ColorCustom)
LMX_DEFINE_DOCUMENT(cc, Colorant, CC_Colorant)
LMX_DEFINE_DOCUMENT(cc, Substrate, CC_Substrate)
LMX_DEFINE_DOCUMENT(cc, Process, CC_Process)
LMX_DEFINE_DOCUMENT(cc, ColorRecipe, CC_ColorRecipe)
LMX_DEFINE_CHOICE_GROUP(cc, inner_DeviceColorValues, CC_inner_DeviceColorValues, lmx::optional)
LMX_DEFINE_DOCUMENT(cc, DeviceColorValues, CC_DeviceColorValues)

LMX_DEFINE_VALUE(cc, Density)

// A density may say that it has no value: then it has no content either.
namespace cc {

Density::Density(const Density& other)
    : _nil(other._nil) {
    // A value left behind in a nil density isn't taken along.
    if (!_nil && other.m_Density.isset())
        m_Density.set(other.m_Density.get());
}

void Density::init() {
    _nil = false;
    m_Density.mark(false);
}

void Density::release() {}

void Density::swap(Density& other) {
    std::swap(_nil, other._nil);
    m_Density.swap(other.m_Density);
}

// Neither nil nor a value is required: marshal writes a density that has neither as an element
// with no text.
bool Density::is_occurs_ok() const {
    return true;
}

lmx::elmx_error Density::marshal(lmx::c_xml_writer& writer, const char* name) const {
    writer.start_tag(name);
    if (_nil) {
        writer.attribute("xsi:nil", true);
        writer.close_empty();
        return lmx::no_error;
    }
    writer.close_before_value();
    if (m_Density.isset())
        writer.value(m_Density.get());
    writer.end_value(name);
    return lmx::no_error;
}

lmx::elmx_error Density::unmarshal(lmx::c_xml_reader& reader, std::string_view name) {
    lmx::elmx_error error = lmx::unmarshal_attributes(reader, name, [&](lmx::elmx_error& error) {
        // The name comes with its prefix, which a document may choose freely, so the namespace and
        // the ending decide.
        if (!reader.attribute_is_schema_instance() || !reader.attribute_name().ends_with(":nil"))
            return false;
        std::string_view text;
        error = reader.read_attribute(text);
        if (error)
            error = reader.report(error, reader.attribute_name());
        lmx::from_text(lmx::trim(text), _nil);
        return true;
    });
    if (error)
        return error;

    std::string_view text;
    error = reader.read_text(text);
    // bad_element_end is held back: a nil density reports it below, otherwise the check of the
    // value gets it.
    if (error && error != lmx::bad_element_end)
        return reader.report(error, name);
    // Blank text passes for a nil density, while a number such as 1.2 is reported.
    if (_nil)
        return error || !lmx::trim(text).empty() ? reader.report(lmx::bad_element_end, name) : lmx::no_error;
    lmx::c_value_reader value(reader);
    return value.read(lmx::types::real{}, m_Density, text, name) && value.check(error, name) ? lmx::no_error
                                                                                             : value.error;
}

} // namespace cc

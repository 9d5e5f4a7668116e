#define LMX_PREFIX "fd"
#include "Fandeck.h"
#include "Reading.h"

#include <cxf3/define.h>

#include <algorithm>

namespace lmx {

// Digits with one point at most, and perhaps a sign: no exponent.
elmx_error from_text(std::string_view text, c_decimal& value) {
    const std::string_view number = text.substr(text.starts_with('+') || text.starts_with('-'));
    const auto points = std::size_t(std::ranges::count(number, '.'));
    if (points > 1 || points == number.size() || number.find_first_not_of("0123456789.") != number.npos)
        return bad_format;
    value.text = text;
    return no_error;
}

double c_decimal::get_as_float() const {
    double value = 0;
    from_text(text, value);
    return value;
}

} // namespace lmx

// clang-format off
#define LMX_VISIT_language(type, X) attribute(lmx::types::type{}, self.m_##X, "xml:" #X, lmx::required)

#define FD_DEFINE(Class, content)                                                                                      \
    LMX_DEFINE_COMMON(fandeck, Class, FD_##Class)                                                                      \
    LMX_DEFINE_MEMBERS(fandeck, Class, FD_##Class)                                                                     \
    lmx::elmx_error fandeck::Class::unmarshal(lmx::c_xml_reader& reader, std::string_view name) {                      \
        return readElement<Content::content>(*this, reader, name);                                                     \
    }

#define FD_DEFINE_CHOICE(Class)                                                                                        \
    LMX_DEFINE_COMMON(fandeck, Class, FD_##Class)                                                                      \
    LMX_DEFINE_ALTERNATIVES(fandeck, Class, lmx::required)                                                             \
    lmx::elmx_error fandeck::Class::unmarshal(lmx::c_xml_reader& reader, std::string_view name) {                      \
        return lmx::unmarshal_group(*this, reader, name, xml_namespace, #Class);                                       \
    }

FD_DEFINE(Identification, All)
FD_DEFINE(Colors_Color, Text)
FD_DEFINE(Colors, Sequence)
FD_DEFINE(Relations, All)
FD_DEFINE(Sample, Sequence)
FD_DEFINE(Page, Sequence)
FD_DEFINE(Pages, Sequence)
FD_DEFINE(Method, Text)
FD_DEFINE(Methods, Sequence)
FD_DEFINE(Harmony, Sequence)
FD_DEFINE_CHOICE(inner_Color)
FD_DEFINE(Color, Sequence)
FD_DEFINE(ColorHarmonies, Sequence)
FD_DEFINE(Ingredient, Text)
FD_DEFINE(Ingredients, Sequence)
FD_DEFINE(Amount, Text)
FD_DEFINE(Formula, Sequence)
FD_DEFINE(ColorFormulas, Sequence)
FD_DEFINE(inner_ShortNames_Color, Text)
FD_DEFINE(inner_ShortNames_Ingredient, Text)
FD_DEFINE(inner_ShortNames_HarmonyMethod, Text)
FD_DEFINE_CHOICE(inner_ShortNames)
FD_DEFINE(ShortNames, Sequence)
FD_DEFINE(inner_Names_Color, Text)
FD_DEFINE(inner_Names_Ingredient, Text)
FD_DEFINE(HarmonyMethod, Text)
FD_DEFINE_CHOICE(inner_Names)
FD_DEFINE(Names, Sequence)
FD_DEFINE(LocalizedNames, Sequence)
FD_DEFINE(Name, Text)
FD_DEFINE(Region, Sequence)
FD_DEFINE(SalesRegions, Sequence)
FD_DEFINE(ExcludeFromMatching, Text)
FD_DEFINE(SpecialColors, All)
FD_DEFINE(Field, Text)
FD_DEFINE(Layout, Sequence)
FD_DEFINE(Note, Text)
FD_DEFINE_CHOICE(Notes_Color_inner_Color)
FD_DEFINE(Notes_Color, Sequence)
FD_DEFINE(Notes, Sequence)
FD_DEFINE(CustomColorNotes, Sequence)
FD_DEFINE(Supplements, All)
FD_DEFINE(Fandeck, All)

fandeck::Fandeck::Fandeck(const std::string& xml, lmx::elmx_error* error, Unknown unknown) : Fandeck() {
    // clang-format on
    *error = lmx::undefined_error;
    DocumentReader reader(xml.data(), xml.size());
    if (unknown == Unknown::IsPassedOver)
        reader.skip_unknown_elements();
    reader.know_by_ending(xml_namespace);
    const lmx::elmx_error noRoot = lmx::find_root(reader, xml_namespace, "Fandeck");
    *error = noRoot ? noRoot : unmarshal(reader, reader.name());
}

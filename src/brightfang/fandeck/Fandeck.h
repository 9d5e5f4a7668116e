#pragma once

#include <cxf3/members.h>

namespace lmx {

// A decimal of XML Schema, as it was written.
struct c_decimal {
    std::string text;
    double get_as_float() const;
};

namespace types {
struct decimal : simple<c_decimal> {};
} // namespace types

} // namespace lmx

// The fandeck extension of CxF3: a collection of named colours with their pages, harmonies, formulas and notes. It
// rides in a document's first custom resource, and is only ever read. The rows below are its schema; cxf3/cxf.h says
// what follows from them.
namespace fandeck {

// Known by the end of its address, whoever publishes it.
inline constexpr lmx::c_namespace xml_namespace{"fd", "/CxF-Fandeck-1.0"};

// clang-format off

// One kind of row more than CxF3 has: the attribute xml:lang.
#define LMX_DECLARE_language(type, X) LMX_VALUE(type, X)

// ---------------------------------------------------------------------------------------------------------------------
// Colours and their pages

#define FD_Identification(M)            \
    M(element, text, Name)              \
    M(optional_element, text, Edition)  \
    M(optional_element, text, Supplier) \
    M(optional_element, text, GUID)     \
    M(optional_element, text, Version)
class Identification { LMX_CLASS(Identification, FD_Identification) };

#define FD_Colors_Color(M) M(attribute, text, Id) M(content, text, Color)
class Colors_Color { LMX_CLASS(Colors_Color, FD_Colors_Color) };

#define FD_Colors(M) M(list, Colors_Color, Color)
class Colors { LMX_CLASS(Colors, FD_Colors) };

#define FD_Orders(X) X(ElementOrder, "ElementOrder") X(Alphabetic, "Alphabetic") X(Numeric, "Numeric")
LMX_TEXTS(Orders, FD_Orders)

#define FD_Relations(M)                               \
    M(optional_enumerated_element, Orders, PageOrder) \
    M(optional_enumerated_element, Orders, RowOrder)  \
    M(optional_enumerated_element, Orders, ColumnOrder)
class Relations { LMX_CLASS(Relations, FD_Relations) };

#define FD_Sample(M)                      \
    M(attribute, text, ColorId)           \
    M(optional_attribute, text, Column)   \
    M(optional_attribute, text, ObjectId) \
    M(optional_attribute, text, Row)
class Sample { LMX_CLASS(Sample, FD_Sample) };

#define FD_Page(M) M(optional_attribute, text, Name) M(list, Sample, Sample)
class Page { LMX_CLASS(Page, FD_Page) };

#define FD_Pages(M) M(optional_child, Relations, Relations) M(list, Page, Page)
class Pages { LMX_CLASS(Pages, FD_Pages) };

// ---------------------------------------------------------------------------------------------------------------------
// Harmonies and formulas

#define FD_Method(M) M(attribute, text, Id) M(content, text, Method)
class Method { LMX_CLASS(Method, FD_Method) };

#define FD_Methods(M) M(list, Method, Method)
class Methods { LMX_CLASS(Methods, FD_Methods) };

#define FD_Harmony(M)            \
    M(attribute, text, ColorId)  \
    M(attribute, text, MethodId) \
    M(optional_attribute, boolean, Primary)
class Harmony { LMX_CLASS(Harmony, FD_Harmony) };

#define FD_inner_Color(M) M(one, Harmony, Harmony)
class inner_Color { LMX_CHOICE(inner_Color, FD_inner_Color) };

#define FD_Color(M) M(attribute, text, ColorId) M(group_list, inner_Color, inner_Color)
class Color { LMX_CLASS(Color, FD_Color) };

#define FD_ColorHarmonies(M) M(optional_child, Methods, Methods) M(list, Color, Color)
class ColorHarmonies { LMX_CLASS(ColorHarmonies, FD_ColorHarmonies) };

#define FD_Ingredient(M) M(attribute, text, Id) M(content, text, Ingredient)
class Ingredient { LMX_CLASS(Ingredient, FD_Ingredient) };

#define FD_Ingredients(M) M(list, Ingredient, Ingredient)
class Ingredients { LMX_CLASS(Ingredients, FD_Ingredients) };

#define FD_Amount(M) M(attribute, text, IngredientId) M(content, decimal, Amount)
class Amount { LMX_CLASS(Amount, FD_Amount) };

#define FD_Formula(M) M(attribute, text, ColorId) M(list, Amount, Amount)
class Formula { LMX_CLASS(Formula, FD_Formula) };

#define FD_ColorFormulas(M) M(optional_child, Ingredients, Ingredients) M(list, Formula, Formula)
class ColorFormulas { LMX_CLASS(ColorFormulas, FD_ColorFormulas) };

// ---------------------------------------------------------------------------------------------------------------------
// Supplements: short and localised names

#define FD_inner_ShortNames_Color(M) M(optional_attribute, text, ColorId) M(content, text, Color)
class inner_ShortNames_Color { LMX_CLASS(inner_ShortNames_Color, FD_inner_ShortNames_Color) };

#define FD_inner_ShortNames_Ingredient(M) M(optional_attribute, text, IngredientId) M(content, text, Ingredient)
class inner_ShortNames_Ingredient { LMX_CLASS(inner_ShortNames_Ingredient, FD_inner_ShortNames_Ingredient) };

#define FD_inner_ShortNames_HarmonyMethod(M) M(optional_attribute, text, MethodId) M(content, text, HarmonyMethod)
class inner_ShortNames_HarmonyMethod { LMX_CLASS(inner_ShortNames_HarmonyMethod, FD_inner_ShortNames_HarmonyMethod) };

#define FD_inner_ShortNames(M)                      \
    M(one_value, text, FandeckName)                 \
    M(one_value, text, FandeckEdition)              \
    M(one, inner_ShortNames_Color, Color)           \
    M(one, inner_ShortNames_Ingredient, Ingredient) \
    M(one, inner_ShortNames_HarmonyMethod, HarmonyMethod)
class inner_ShortNames { LMX_CHOICE(inner_ShortNames, FD_inner_ShortNames) };

#define FD_ShortNames(M) M(group_list, inner_ShortNames, inner_ShortNames)
class ShortNames { LMX_CLASS(ShortNames, FD_ShortNames) };

#define FD_inner_Names_Color(M) M(attribute, text, ColorId) M(content, text, Color)
class inner_Names_Color { LMX_CLASS(inner_Names_Color, FD_inner_Names_Color) };

#define FD_inner_Names_Ingredient(M) M(attribute, text, IngredientId) M(content, text, Ingredient)
class inner_Names_Ingredient { LMX_CLASS(inner_Names_Ingredient, FD_inner_Names_Ingredient) };

#define FD_HarmonyMethod(M) M(attribute, text, MethodId) M(content, text, HarmonyMethod)
class HarmonyMethod { LMX_CLASS(HarmonyMethod, FD_HarmonyMethod) };

#define FD_inner_Names(M)                      \
    M(one_value, text, FandeckName)            \
    M(one_value, text, FandeckEdition)         \
    M(one, inner_Names_Color, Color)           \
    M(one, inner_Names_Ingredient, Ingredient) \
    M(one, HarmonyMethod, HarmonyMethod)
class inner_Names { LMX_CHOICE(inner_Names, FD_inner_Names) };

#define FD_Names(M) M(language, text, lang) M(group_list, inner_Names, inner_Names)
class Names { LMX_CLASS(Names, FD_Names) };

#define FD_LocalizedNames(M) M(list, Names, Names)
class LocalizedNames { LMX_CLASS(LocalizedNames, FD_LocalizedNames) };

// ---------------------------------------------------------------------------------------------------------------------
// Supplements: regions, exclusions, notes

#define FD_Name(M) M(language, text, lang) M(content, text, Name)
class Name { LMX_CLASS(Name, FD_Name) };

#define FD_Region(M) M(attribute, text, Company) M(list, Name, Name)
class Region { LMX_CLASS(Region, FD_Region) };

#define FD_SalesRegions(M) M(list, Region, Region)
class SalesRegions { LMX_CLASS(SalesRegions, FD_SalesRegions) };

#define FD_ExcludeFromMatching(M) M(attribute, text, Device) M(content, text, ExcludeFromMatching)
class ExcludeFromMatching { LMX_CLASS(ExcludeFromMatching, FD_ExcludeFromMatching) };

#define FD_SpecialColors(M) M(optional_child, ExcludeFromMatching, ExcludeFromMatching)
class SpecialColors { LMX_CLASS(SpecialColors, FD_SpecialColors) };

#define FD_Field(M) M(attribute, text, Name) M(content, text, Field)
class Field { LMX_CLASS(Field, FD_Field) };

#define FD_Layout(M) M(attribute, text, Device) M(list, Field, Field)
class Layout { LMX_CLASS(Layout, FD_Layout) };

#define FD_Note(M) M(attribute, text, Kind) M(content, text, Note)
class Note { LMX_CLASS(Note, FD_Note) };

#define FD_Notes_Color_inner_Color(M) M(several, Note, Note)
class Notes_Color_inner_Color { LMX_CHOICE(Notes_Color_inner_Color, FD_Notes_Color_inner_Color) };

#define FD_Notes_Color(M) M(attribute, text, ColorId) M(group_list, Notes_Color_inner_Color, inner_Color)
class Notes_Color { LMX_CLASS(Notes_Color, FD_Notes_Color) };

#define FD_Notes(M) M(language, text, lang) M(list, Notes_Color, Color)
class Notes { LMX_CLASS(Notes, FD_Notes) };

#define FD_CustomColorNotes(M) M(list, Layout, Layout) M(list, Notes, Notes)
class CustomColorNotes { LMX_CLASS(CustomColorNotes, FD_CustomColorNotes) };

#define FD_Supplements(M)                             \
    M(optional_child, ShortNames, ShortNames)         \
    M(optional_child, LocalizedNames, LocalizedNames) \
    M(optional_child, SalesRegions, SalesRegions)     \
    M(optional_child, SpecialColors, SpecialColors)   \
    M(optional_child, CustomColorNotes, CustomColorNotes)
class Supplements { LMX_CLASS(Supplements, FD_Supplements) };

// ---------------------------------------------------------------------------------------------------------------------
// The document

#define FD_Fandeck(M)                                 \
    M(child, Identification, Identification)          \
    M(child, Colors, Colors)                          \
    M(child, Pages, Pages)                            \
    M(optional_child, ColorHarmonies, ColorHarmonies) \
    M(optional_child, ColorFormulas, ColorFormulas)   \
    M(optional_child, Supplements, Supplements)
// clang-format on

class Fandeck {
    LMX_CLASS(Fandeck, FD_Fandeck)
public:
    enum class Unknown { IsAnError, IsPassedOver }; // an element or attribute that the schema doesn't have

    // The first error ends reading; what was read until then stays.
    Fandeck(const std::string& xml, lmx::elmx_error* error, Unknown unknown = Unknown::IsAnError);
};

} // namespace fandeck

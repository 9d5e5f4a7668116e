#pragma once

// What the engine keeps in a document beside the colours: one element of its own among the custom resources.

#include <cxf3/cxf.h>

namespace records {

inline constexpr lmx::c_namespace xml_namespace{"refrax", "urn:corvane:refrax"};

// clang-format off

#define RECORDS_Attribute(M) \
    M(attribute, text, Name) \
    M(attribute, text, Value)
class Attribute { LMX_CLASS(Attribute, RECORDS_Attribute) };

#define RECORDS_Colors(M)    \
    M(attribute, text, Name) \
    M(list, cc::Object, Object)
class Colors { LMX_CLASS(Colors, RECORDS_Colors) };

// A parameter object: its values by name, and its lists of colours.
#define RECORDS_Parameters(M)  \
    M(attribute, text, Kind)   \
    M(list, Attribute, Field)  \
    M(list, Colors, Colors)
class Parameters { LMX_CLASS(Parameters, RECORDS_Parameters) };

#define RECORDS_Refrax(M)         \
    M(list, Attribute, Attribute) \
    M(optional_child, Parameters, Parameters)
class Refrax { LMX_DOCUMENT(Refrax, RECORDS_Refrax) };

// clang-format on

} // namespace records

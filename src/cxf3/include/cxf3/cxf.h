#pragma once

#include "members.h"

// CxF3 documents (ISO 17972) in memory: one class for every element and type of the core schema.
//
// Building a document: getters without const make the part they return present, lists grow to the index asked for.
//
//     cc::CxF document;
//     cc::Object& object = document.get_Resources().get_ObjectCollection().get_Object(0);
//     object.set_ObjectType(L"Target");
//     object.get_ColorValues().get_inner_ColorValues(0).get_ColorCIELab().set_L(50);
//     lmx::elmx_error error = document.marshal(&text);
//
// Looking at one: through const references, which change and copy nothing. A part that isn't there is empty.
//
//     const cc::CxF& document = ...;
//     const cc::ObjectCollection& objects = document.get_Resources().get_ObjectCollection();
//     const cc::inner_ColorValues& colour = objects.get_Object(i).get_ColorValues().get_inner_ColorValues(0);
//     if (colour.get_chosen() == cc::inner_ColorValues::EReflectanceSpectrum)
//         const std::vector<double>& values = colour.get_ReflectanceSpectrum().get_ReflectanceSpectrum();
//
// Reading is strict: the first thing the schema doesn't allow ends it. The colour engine reads with a reader of its own
// that forgives values out of range and passes over unknown elements; see lmx::c_xml_reader. What it keeps beside the
// schema (parameters, attributes) are classes made the same way as these, kept in cc::CustomResources; see define.h.
//
// The rows below are the schema. They name, for each class, its members in the order in which they are written and
// expected. Accessors, copying, checking, writing and reading all follow from them.
namespace cc {

inline constexpr lmx::c_namespace xml_namespace{"cc", "http://colorexchangeformat.com/CxF3-core"};

// clang-format off

// ---------------------------------------------------------------------------------------------------------------------
// Texts that the schema enumerates

#define CC_SingleAngleConfigurations(X) X(Annular, "Annular") X(Uniplanar, "Uniplanar")
#define CC_TargetTypes(X)                                                                   \
    X(IT8_7_1, "IT8.7/1") X(IT8_7_2, "IT8.7/2") X(IT8_7_3, "IT8.7/3") X(IT8_7_4, "IT8.7/4") \
    X(ECI2002, "ECI2002") X(Other, "Other")
#define CC_SubstrateTypes(X)                                                                    \
    X(Film, "Film") X(Leather, "Leather") X(Metal, "Metal") X(Paint, "Paint") X(Paper, "Paper") \
    X(Plastic, "Plastic") X(Textile, "Textile") X(Tile, "Tile") X(Vinyl, "Vinyl") X(Wood, "Wood") X(Other, "Other")
#define CC_FinishTypes(X)                                                                                     \
    X(Coated, "Coated") X(Uncoated, "Uncoated") X(Matte, "Matte") X(Polished, "Polished") X(Glossy, "Glossy") \
    X(Satin, "Satin") X(Other, "Other")
#define CC_Methods(X) \
    X(E308_Table5, "E308_Table5") X(E308_Table6, "E308_Table6") X(E308_1nm, "E308_1nm") X(unknown, "unknown")
#define CC_Observers(X) X(Degree_2, "2_Degree") X(Degree_10, "10_Degree") X(Custom_CMF, "Custom_CMF")
#define CC_MeasurementTypes(X)                                    \
    X(Spectrum_Reflectance, "Spectrum_Reflectance")               \
    X(Spectrum_Transmittance, "Spectrum_Transmittance")           \
    X(Spectrum_TotalTransmittance, "Spectrum_TotalTransmittance") \
    X(Spectrum_Emissive, "Spectrum_Emissive")                     \
    X(Colorimetric_Reflectance, "Colorimetric_Reflectance")       \
    X(Colorimetric_Transmittance, "Colorimetric_Transmittance")   \
    X(Colorimetric_Emissive, "Colorimetric_Emissive")             \
    X(Spectrum_Custom, "Spectrum_Custom")
#define CC_LuminanceUnits(X) X(normalized, "normalized") X(fL, "fL") X(cd_ft2, "cd/ft2") X(cd_m2, "cd/m2")
#define CC_Illuminants(X)                                                                                         \
    X(A, "A") X(B, "B") X(C, "C") X(D50, "D50") X(D55, "D55") X(D60, "D60") X(D65, "D65") X(D75, "D75") X(E, "E") \
    X(F2, "F2") X(F3, "F3") X(F7, "F7") X(F9, "F9") X(F10, "F10") X(F11, "F11") X(F12, "F12") X(K9300, "9300")    \
    X(TL84, "TL84") X(TL83, "TL83") X(UL30, "UL30") X(UL35, "UL35") X(UL50, "UL50") X(Custom, "Custom")
#define CC_DeviceClasses(X) \
    X(Spot, "DeviceClass_Spot") X(Scanning, "DeviceClass_Scanning") X(Other, "DeviceClass_Other")
#define CC_DeviceIlluminations(X)                                                                         \
    X(M0_Incandescent, "M0_Incandescent") X(M1_Daylight, "M1_Daylight") X(M2_UVExcluded, "M2_UVExcluded") \
    X(M3_Polarized, "M3_Polarized") X(Flash, "Flash") X(LED, "LED") X(Ambient, "Ambient") X(Custom, "Custom")
#define CC_DensityStatuses(X)                                                                           \
    X(A, "A") X(E, "E") X(I, "I") X(M, "M") X(T, "T") X(SpectralX, "SpectralX") X(Spectral, "Spectral") \
    X(HiFi, "HiFi") X(Hex, "Hex") X(Txp, "Txp") X(Ex, "Ex") X(DIN, "DIN") X(DIN_NB, "DIN-NB") X(PD, "PD") X(APD, "APD")
#define CC_DensityFilters(X)                                                                                      \
    X(Visual, "Visual") X(Cyan, "Cyan") X(Magenta, "Magenta") X(Yellow, "Yellow") X(Black, "Black") X(Red, "Red") \
    X(Green, "Green") X(Blue, "Blue") X(A, "A") X(B, "B")
#define CC_DeviceFilters(X)                                                                                         \
    X(None, "Filter_None") X(UVExcluded, "Filter_UVExcluded") X(UVD65, "Filter_UVD65") X(Partial, "Filter_Partial") \
    X(Custom, "Filter_Custom")
#define CC_EmissiveModes(X) \
    X(Diffuser, "EmissiveMode_Diffuser") X(Reflected, "EmissiveMode_Reflected") X(Other, "EmissiveMode_Other")
#define CC_SphereGeometries(X) \
    X(Specular_Included, "Specular_Included") X(Specular_Excluded, "Specular_Excluded") X(Diffuse, "Diffuse")
#define CC_Directions(X) X(Input, "Profile_Input") X(Output, "Profile_Output") X(Both, "Profile_Both")

LMX_TEXTS(SingleAngleConfigurations, CC_SingleAngleConfigurations)
LMX_TEXTS(TargetTypes, CC_TargetTypes)
LMX_TEXTS(SubstrateTypes, CC_SubstrateTypes)
LMX_TEXTS(FinishTypes, CC_FinishTypes)
LMX_TEXTS(Methods, CC_Methods)
LMX_TEXTS(Observers, CC_Observers)
LMX_TEXTS(MeasurementTypes, CC_MeasurementTypes)
LMX_TEXTS(LuminanceUnits, CC_LuminanceUnits)
LMX_TEXTS(Illuminants, CC_Illuminants)
LMX_TEXTS(DeviceClasses, CC_DeviceClasses)
LMX_TEXTS(DeviceIlluminations, CC_DeviceIlluminations)
LMX_TEXTS(DensityStatuses, CC_DensityStatuses)
LMX_TEXTS(DensityFilters, CC_DensityFilters)
LMX_TEXTS(DeviceFilters, CC_DeviceFilters)
LMX_TEXTS(EmissiveModes, CC_EmissiveModes)
LMX_TEXTS(SphereGeometries, CC_SphereGeometries)
LMX_TEXTS(Directions, CC_Directions)

// ---------------------------------------------------------------------------------------------------------------------
// Tags

#define CC_Tag(M)            \
    M(attribute, text, Name) \
    M(attribute, text, Value)
class Tag { LMX_DOCUMENT(Tag, CC_Tag) };

#define CC_TagCollection(M)  \
    M(attribute, text, Name) \
    M(list, Tag, Tag)
class TagCollection { LMX_DOCUMENT(TagCollection, CC_TagCollection) };

#define CC_CreationDate(M) M(content, datetime, CreationDate)
class CreationDate { LMX_DOCUMENT(CreationDate, CC_CreationDate) };

// ---------------------------------------------------------------------------------------------------------------------
// Colour values. All name the ColorSpecification under which they hold.

#define CC_SPECIFIED(M)               \
    M(optional_attribute, text, Name) \
    M(attribute, text, ColorSpecification)

#define CC_ColorCIELab(M) CC_SPECIFIED(M) \
    M(element, not_negative, L)           \
    M(element, real, A)                   \
    M(element, real, B)
class ColorCIELab { LMX_DOCUMENT(ColorCIELab, CC_ColorCIELab) };

#define CC_ColorCIELCh(M) CC_SPECIFIED(M) \
    M(element, not_negative, L)           \
    M(element, not_negative, C)           \
    M(element, full_circle, H)
class ColorCIELCh { LMX_DOCUMENT(ColorCIELCh, CC_ColorCIELCh) };

#define CC_ColorCIELuv(M) CC_SPECIFIED(M) \
    M(element, not_negative, L)           \
    M(element, real, U)                   \
    M(element, real, V)
class ColorCIELuv { LMX_DOCUMENT(ColorCIELuv, CC_ColorCIELuv) };

#define CC_ColorCIEXYZ(M) CC_SPECIFIED(M) \
    M(element, not_negative, X)           \
    M(element, not_negative, Y)           \
    M(element, not_negative, Z)
class ColorCIEXYZ { LMX_DOCUMENT(ColorCIEXYZ, CC_ColorCIEXYZ) };
class ColorEmissiveCIEXYZ { LMX_DOCUMENT(ColorEmissiveCIEXYZ, CC_ColorCIEXYZ) };

#define CC_ColorCIExyY(M) CC_SPECIFIED(M) \
    M(element, fraction, x)               \
    M(element, fraction, y)               \
    M(element, not_negative, Y)
class ColorCIExyY { LMX_DOCUMENT(ColorCIExyY, CC_ColorCIExyY) };
class ColorEmissiveCIExyY { LMX_DOCUMENT(ColorEmissiveCIExyY, CC_ColorCIExyY) };

#define CC_RGB(M)                                \
    M(optional_element, short_integer, MaxRange) \
    M(element, short_integer, R)                 \
    M(element, short_integer, G)                 \
    M(element, short_integer, B)

#define CC_ColorSRGB(M) CC_SPECIFIED(M) CC_RGB(M)
class ColorSRGB { LMX_DOCUMENT(ColorSRGB, CC_ColorSRGB) };

#define CC_ColorAdobeRGB(M)                           \
    M(optional_attribute, text, ProfileSpecification) \
    CC_SPECIFIED(M)                                   \
    CC_RGB(M)                                         \
    M(optional_element, fraction, Alpha)
class ColorAdobeRGB { LMX_DOCUMENT(ColorAdobeRGB, CC_ColorAdobeRGB) };

#define CC_ColorDensity(M) CC_SPECIFIED(M)         \
    M(element, real, Density)                      \
    M(enumerated_element, DensityStatuses, Status) \
    M(enumerated_element, DensityFilters, Filter)  \
    M(optional_element, real, BaseOffset)
class ColorDensity { LMX_DOCUMENT(ColorDensity, CC_ColorDensity) };

// Values in rising wavelength from "StartWL"; their distance is the "Increment" of their ColorSpecification's
// wavelength range.
#define CC_SPECTRUM(M)                               \
    M(optional_attribute, text, Name)                \
    M(optional_attribute, datetime, MeasureDate)     \
    M(optional_attribute, start_wavelength, StartWL) \
    M(attribute, text, ColorSpecification)

#define CC_ReflectanceSpectrum(M) CC_SPECTRUM(M) M(number_content, real, ReflectanceSpectrum)
class ReflectanceSpectrum { LMX_DOCUMENT(ReflectanceSpectrum, CC_ReflectanceSpectrum) };

#define CC_TransmittanceSpectrum(M) CC_SPECTRUM(M) M(number_content, real, TransmittanceSpectrum)
class TransmittanceSpectrum { LMX_DOCUMENT(TransmittanceSpectrum, CC_TransmittanceSpectrum) };

#define CC_EmissiveSpectrum(M) CC_SPECTRUM(M) M(number_content, real, EmissiveSpectrum)
class EmissiveSpectrum { LMX_DOCUMENT(EmissiveSpectrum, CC_EmissiveSpectrum) };

#define CC_SpectralPoint(M) \
    M(attribute, real, WL)  \
    M(content, real, SpectralPoint)
class SpectralPoint { LMX_DOCUMENT(SpectralPoint, CC_SpectralPoint) };

#define CC_CustomSpectrum(M)                     \
    M(optional_attribute, text, Name)            \
    M(optional_attribute, datetime, MeasureDate) \
    M(attribute, text, ColorSpecification)       \
    M(filled_list, SpectralPoint, SpectralPoint)
class CustomSpectrum { LMX_DOCUMENT(CustomSpectrum, CC_CustomSpectrum) };

#define CC_PrivateSpectrum(M)                        \
    M(optional_attribute, text, Name)                \
    M(attribute, text, KeyID)                        \
    M(optional_attribute, datetime, MeasureDate)     \
    M(optional_attribute, start_wavelength, StartWL) \
    M(attribute, text, ColorSpecification)           \
    M(content, binary, PrivateSpectrum)
class PrivateSpectrum { LMX_DOCUMENT(PrivateSpectrum, CC_PrivateSpectrum) };

#define CC_PrivateColorValues(M)                 \
    M(optional_attribute, text, Name)            \
    M(attribute, text, KeyID)                    \
    M(optional_attribute, datetime, MeasureDate) \
    M(attribute, text, ColorSpecification)       \
    M(content, binary, PrivateColorValues)
class PrivateColorValues { LMX_DOCUMENT(PrivateColorValues, CC_PrivateColorValues) };

#define CC_CustomDataType(M)  \
    M(attribute, text, Label) \
    M(content, real, CustomDataType)
class CustomDataType { LMX_CLASS(CustomDataType, CC_CustomDataType) };

#define CC_CustomColorSpace(M)             \
    M(attribute, text, Name)               \
    M(attribute, text, ColorSpecification) \
    M(filled_list, CustomDataType, Value)
class CustomColorSpace { LMX_DOCUMENT(CustomColorSpace, CC_CustomColorSpace) };

#define CC_inner_ColorValues(M)                          \
    M(one, ReflectanceSpectrum, ReflectanceSpectrum)     \
    M(one, TransmittanceSpectrum, TransmittanceSpectrum) \
    M(one, EmissiveSpectrum, EmissiveSpectrum)           \
    M(one, CustomSpectrum, CustomSpectrum)               \
    M(one, ColorSRGB, ColorSRGB)                         \
    M(one, ColorAdobeRGB, ColorAdobeRGB)                 \
    M(one, ColorCIELab, ColorCIELab)                     \
    M(one, ColorCIELCh, ColorCIELCh)                     \
    M(one, ColorCIEXYZ, ColorCIEXYZ)                     \
    M(one, ColorEmissiveCIEXYZ, ColorEmissiveCIEXYZ)     \
    M(one, ColorCIExyY, ColorCIExyY)                     \
    M(one, ColorEmissiveCIExyY, ColorEmissiveCIExyY)     \
    M(one, ColorCIELuv, ColorCIELuv)                     \
    M(one, ColorDensity, ColorDensity)                   \
    M(several, PrivateSpectrum, PrivateSpectrum)         \
    M(several, PrivateColorValues, PrivateColorValues)   \
    M(several, CustomColorSpace, CustomColorSpace)
class inner_ColorValues { LMX_CHOICE(inner_ColorValues, CC_inner_ColorValues) };

#define CC_ColorValues(M) M(group_list, inner_ColorValues, inner_ColorValues)
class ColorValues { LMX_DOCUMENT(ColorValues, CC_ColorValues) };

// ---------------------------------------------------------------------------------------------------------------------
// Device colour values

#define CC_ColorHTML(M)               \
    M(optional_attribute, text, Name) \
    M(attribute, text, HTML)          \
    M(attribute, text, ColorSpecification)
class ColorHTML { LMX_DOCUMENT(ColorHTML, CC_ColorHTML) };

#define CC_ColorNotation(M)      \
    M(attribute, text, Notation) \
    M(attribute, text, Name)     \
    M(attribute, text, ColorSpecification)
class ColorNotation { LMX_DOCUMENT(ColorNotation, CC_ColorNotation) };

#define CC_ColorRGB(M) CC_SPECIFIED(M)                \
    M(optional_attribute, text, ProfileSpecification) \
    CC_RGB(M)
class ColorRGB { LMX_DOCUMENT(ColorRGB, CC_ColorRGB) };

#define CC_ColorHSL(M) CC_SPECIFIED(M)   \
    M(element, full_circle, Hue)         \
    M(element, not_negative, Saturation) \
    M(element, not_negative, Lightness)
class ColorHSL { LMX_DOCUMENT(ColorHSL, CC_ColorHSL) };

#define CC_ColorCMYK(M)                               \
    M(optional_attribute, text, ProfileSpecification) \
    CC_SPECIFIED(M)                                   \
    M(element, percentage, Cyan)                      \
    M(element, percentage, Magenta)                   \
    M(element, percentage, Yellow)                    \
    M(element, percentage, Black)
class ColorCMYK { LMX_DOCUMENT(ColorCMYK, CC_ColorCMYK) };

#define CC_SpotColorType(M)       \
    M(element, filled_text, Name) \
    M(element, percentage, Percentage)
class SpotColorType { LMX_CLASS(SpotColorType, CC_SpotColorType) };
class SpotColor : public SpotColorType { LMX_WRAPPER(SpotColorType) };

#define CC_ColorCMYKPlusN(M) CC_ColorCMYK(M) M(list, SpotColorType, SpotColor)
class ColorCMYKPlusN { LMX_DOCUMENT(ColorCMYKPlusN, CC_ColorCMYKPlusN) };

#define CC_ColorChromadexSexton(M) CC_ColorCMYK(M) \
    M(element, percentage, Orange)                 \
    M(element, percentage, Green)
class ColorChromadexSexton { LMX_DOCUMENT(ColorChromadexSexton, CC_ColorChromadexSexton) };

#define CC_ColorCustom(M)                             \
    M(optional_attribute, text, ProfileSpecification) \
    M(attribute, text, Name)                          \
    M(attribute, text, ColorSpecification)            \
    M(filled_list, SpotColorType, SpotColor)
class ColorCustom { LMX_DOCUMENT(ColorCustom, CC_ColorCustom) };

// The one element that can say it has no value.
class Density {
public:
    LMX_COMMON(Density)
    double get_Density() const { return m_Density.get(); }
    lmx::elmx_error set_Density(double value) {
        _nil = false;
        return m_Density.set(value);
    }
    LMX_PRESENCE(Density)
    bool isnil_Density() const { return _nil; }
    void setnil_Density() { _nil = true; }

private:
    bool _nil = false;
    lmx::c_value<double> m_Density;
};

#define CC_Colorant(M)                     \
    M(attribute, text, Name)               \
    M(optional_attribute, text, ID)        \
    M(optional_attribute, boolean, isBase) \
    M(optional_element, text, PartNumber)  \
    M(optional_child, Density, Density)    \
    M(element, real, Value)
class Colorant { LMX_DOCUMENT(Colorant, CC_Colorant) };

#define CC_Substrate(M) M(content, text, Substrate)
class Substrate { LMX_DOCUMENT(Substrate, CC_Substrate) };

#define CC_Process(M) M(content, text, Process)
class Process { LMX_DOCUMENT(Process, CC_Process) };

#define CC_ColorRecipe(M)                           \
    M(attribute, text, Units)                       \
    M(attribute, text, Name)                        \
    M(optional_attribute, text, Comments)           \
    M(optional_attribute, text, ColorSpecification) \
    M(element, datetime, CreationDate)              \
    M(list, Tag, Tag)                               \
    M(optional_element, text, Substrate)            \
    M(optional_element, text, Process)              \
    M(filled_list, Colorant, Colorant)
class ColorRecipe { LMX_DOCUMENT(ColorRecipe, CC_ColorRecipe) };

#define CC_inner_DeviceColorValues(M)                      \
    M(several, ColorHTML, ColorHTML)                       \
    M(several, ColorNotation, ColorNotation)               \
    M(several, ColorRGB, ColorRGB)                         \
    M(several, ColorHSL, ColorHSL)                         \
    M(several, ColorCMYK, ColorCMYK)                       \
    M(several, ColorCMYKPlusN, ColorCMYKPlusN)             \
    M(several, ColorCustom, ColorCustom)                   \
    M(several, ColorChromadexSexton, ColorChromadexSexton) \
    M(several, ColorRecipe, ColorRecipe)                   \
    M(several, PrivateColorValues, PrivateColorValues)
class inner_DeviceColorValues { LMX_CHOICE(inner_DeviceColorValues, CC_inner_DeviceColorValues) };

#define CC_DeviceColorValues(M) M(group_list, inner_DeviceColorValues, inner_DeviceColorValues)
class DeviceColorValues { LMX_DOCUMENT(DeviceColorValues, CC_DeviceColorValues) };

// ---------------------------------------------------------------------------------------------------------------------
// Colour differences

#define CC_DEcmcType(M) M(attribute, real, LRatio) M(content, real, DEcmcType)
class DEcmcType { LMX_CLASS(DEcmcType, CC_DEcmcType) };

#define CC_DE94Type(M) M(attribute, real, LRatio) M(content, real, DE94Type)
class DE94Type { LMX_CLASS(DE94Type, CC_DE94Type) };

#define CC_DE2000Type(M) M(attribute, real, LRatio) M(content, real, DE2000Type)
class DE2000Type { LMX_CLASS(DE2000Type, CC_DE2000Type) };

#define CC_DeltaCIELab(M) CC_SPECIFIED(M) \
    M(attribute, text, StandardRef)       \
    M(optional_element, real, dL)         \
    M(optional_element, real, dA)         \
    M(optional_element, real, dB)         \
    M(optional_element, real, dC)         \
    M(optional_element, real, dH)         \
    M(optional_element, real, dE)         \
    M(optional_child, DEcmcType, dEcmc)   \
    M(optional_child, DE94Type, dE94)     \
    M(optional_child, DE2000Type, dE2000)
class DeltaCIELab { LMX_DOCUMENT(DeltaCIELab, CC_DeltaCIELab) };

#define CC_CustomDeltaType(M) M(attribute, text, Label) M(content, real, CustomDeltaType)
class CustomDeltaType { LMX_CLASS(CustomDeltaType, CC_CustomDeltaType) };

#define CC_DeltaCustom(M) CC_SPECIFIED(M) \
    M(attribute, text, StandardRef)       \
    M(list, CustomDeltaType, DeltaValue)
class DeltaCustom { LMX_DOCUMENT(DeltaCustom, CC_DeltaCustom) };

#define CC_inner_ColorDifferenceValues(M) \
    M(one, DeltaCIELab, DeltaCIELab)      \
    M(one, DeltaCustom, DeltaCustom)
class inner_ColorDifferenceValues { LMX_CHOICE(inner_ColorDifferenceValues, CC_inner_ColorDifferenceValues) };

#define CC_ColorDifferenceValues(M) M(group_list, inner_ColorDifferenceValues, inner_ColorDifferenceValues)
class ColorDifferenceValues { LMX_DOCUMENT(ColorDifferenceValues, CC_ColorDifferenceValues) };

// ---------------------------------------------------------------------------------------------------------------------
// Physical attributes

#define CC_TargetType(M) M(optional_attribute, text, OtherType) M(enumerated_content, TargetTypes, TargetType)
class TargetType { LMX_DOCUMENT(TargetType, CC_TargetType) };

#define CC_FinishType(M) M(optional_attribute, text, OtherType) M(enumerated_content, FinishTypes, FinishType)
class FinishType { LMX_DOCUMENT(FinishType, CC_FinishType) };

#define CC_SubstrateType(M) M(optional_attribute, text, OtherType) M(enumerated_content, SubstrateTypes, SubstrateType)
class SubstrateType { LMX_DOCUMENT(SubstrateType, CC_SubstrateType) };

#define CC_Quantity(M) M(optional_attribute, text, Units) M(content, real, Quantity)
class Quantity { LMX_DOCUMENT(Quantity, CC_Quantity) };

#define CC_Height(M) M(attribute, text, Units) M(content, real, Height)
class Height { LMX_DOCUMENT(Height, CC_Height) };

#define CC_Width(M) M(attribute, text, Units) M(content, real, Width)
class Width { LMX_DOCUMENT(Width, CC_Width) };

#define CC_Length(M) M(attribute, text, Units) M(content, real, Length)
class Length { LMX_DOCUMENT(Length, CC_Length) };

#define CC_Thickness(M) M(attribute, text, Units) M(content, real, Thickness)
class Thickness { LMX_DOCUMENT(Thickness, CC_Thickness) };

#define CC_Gloss(M) M(optional_attribute, text, Method) M(content, real, Gloss)
class Gloss { LMX_DOCUMENT(Gloss, CC_Gloss) };

#define CC_Opacity(M) M(optional_attribute, text, Method) M(content, real, Opacity)
class Opacity { LMX_DOCUMENT(Opacity, CC_Opacity) };

#define CC_CustomAttributeString(M)     \
    M(attribute, text, Label)           \
    M(optional_attribute, text, Method) \
    M(content, text, CustomAttributeString)
class CustomAttributeString { LMX_DOCUMENT(CustomAttributeString, CC_CustomAttributeString) };

#define CC_CustomAttributeValue(M)      \
    M(attribute, text, Label)           \
    M(optional_attribute, text, Method) \
    M(content, real, CustomAttributeValue)
class CustomAttributeValue { LMX_DOCUMENT(CustomAttributeValue, CC_CustomAttributeValue) };

#define CC_ImageType(M)                \
    M(optional_attribute, text, Label) \
    M(attribute, text, ImageFileName)  \
    M(content, binary, ImageType)
class ImageType { LMX_CLASS(ImageType, CC_ImageType) };
class Image : public ImageType { LMX_WRAPPER(ImageType) };

#define CC_PhysicalAttributes(M)                          \
    M(optional_child, TargetType, TargetType)             \
    M(optional_child, FinishType, FinishType)             \
    M(optional_child, SubstrateType, SubstrateType)       \
    M(optional_child, Quantity, Quantity)                 \
    M(optional_child, Height, Height)                     \
    M(optional_child, Width, Width)                       \
    M(optional_child, Length, Length)                     \
    M(optional_child, Thickness, Thickness)               \
    M(list, Gloss, Gloss)                                 \
    M(list, Opacity, Opacity)                             \
    M(list, CustomAttributeString, CustomAttributeString) \
    M(list, CustomAttributeValue, CustomAttributeValue)   \
    M(list, ImageType, Image)
class PhysicalAttributes { LMX_DOCUMENT(PhysicalAttributes, CC_PhysicalAttributes) };

// ---------------------------------------------------------------------------------------------------------------------
// MeasurementSpec and its parts

#define CC_WavelengthRange(M)               \
    M(attribute, start_wavelength, StartWL) \
    M(attribute, short_integer, Increment)
class WavelengthRange { LMX_DOCUMENT(WavelengthRange, CC_WavelengthRange) };

#define CC_SingleAngleConfiguration(M) M(enumerated_content, SingleAngleConfigurations, SingleAngleConfiguration)
class SingleAngleConfiguration { LMX_DOCUMENT(SingleAngleConfiguration, CC_SingleAngleConfiguration) };

#define CC_SingleAngleType(M)                                                  \
    M(enumerated_element, SingleAngleConfigurations, SingleAngleConfiguration) \
    M(element, real, IlluminationAngle)                                        \
    M(element, real, MeasurementAngle)
class SingleAngleType { LMX_CLASS(SingleAngleType, CC_SingleAngleType) };

#define CC_BRDFAngle(M)                 \
    M(attribute, text, Notation)        \
    M(element, real, IlluminationAngle) \
    M(element, real, Aspecular)         \
    M(optional_element, real, Azimuth)
class BRDFAngle { LMX_DOCUMENT(BRDFAngle, CC_BRDFAngle) };

#define CC_inner_MultiAngleType(M) M(filled_list, BRDFAngle, BRDFAngle)
class inner_MultiAngleType { LMX_CLASS(inner_MultiAngleType, CC_inner_MultiAngleType) };

#define CC_MultiAngleType(M) M(filled_group_list, inner_MultiAngleType, inner_MultiAngleType)
class MultiAngleType { LMX_CLASS(MultiAngleType, CC_MultiAngleType) };

#define CC_GeometryChoiceType(M)                        \
    M(one_enumerated, EmissiveModes, EmissiveMode)      \
    M(one_enumerated, SphereGeometries, SphereGeometry) \
    M(one, SingleAngleType, SingleAngle)                \
    M(one_value, filled_text, UnknownGeometry)          \
    M(one, MultiAngleType, MultiAngle)
class GeometryChoiceType { LMX_CHOICE(GeometryChoiceType, CC_GeometryChoiceType) };
class GeometryChoice : public GeometryChoiceType {
    LMX_WRAPPER(GeometryChoiceType)
    LMX_ENTRY_CONSTRUCTORS(GeometryChoice)
    GeometryChoice() = default;
    void init() {}
    void release() {}
};

#define CC_DeviceFilterType(M)                     \
    M(optional_attribute, text, FilterDescription) \
    M(optional_attribute, real, FilterPosition)    \
    M(enumerated_content, DeviceFilters, DeviceFilterType)
class DeviceFilterType { LMX_CLASS(DeviceFilterType, CC_DeviceFilterType) };
class DeviceFilter : public DeviceFilterType { LMX_WRAPPER(DeviceFilterType) };

#define CC_DeviceIllumination(M)            \
    M(optional_attribute, text, CustomType) \
    M(enumerated_content, DeviceIlluminations, DeviceIllumination)
class DeviceIllumination { LMX_DOCUMENT(DeviceIllumination, CC_DeviceIllumination) };

#define CC_Device(M)                                           \
    M(optional_element, text, Manufacturer)                    \
    M(optional_element, text, Model)                           \
    M(optional_element, text, SerialNumber)                    \
    M(optional_enumerated_element, DeviceClasses, DeviceClass) \
    M(optional_child, DeviceFilterType, DeviceFilter)          \
    M(optional_child, DeviceIllumination, DeviceIllumination)  \
    M(optional_element, boolean, DevicePolarization)
class Device { LMX_DOCUMENT(Device, CC_Device) };

#define CC_MeasurementSpec(M)                                          \
    M(enumerated_element, MeasurementTypes, MeasurementType)           \
    M(child, GeometryChoice, GeometryChoice)                           \
    M(optional_child, WavelengthRange, WavelengthRange)                \
    M(optional_enumerated_element, LuminanceUnits, LuminanceUnitsType) \
    M(optional_element, text, CalibrationStandard)                     \
    M(optional_element, text, Aperture)                                \
    M(optional_element, text, Backing)                                 \
    M(optional_element, boolean, BandpassCorrected)                    \
    M(optional_child, Device, Device)
class MeasurementSpec { LMX_DOCUMENT(MeasurementSpec, CC_MeasurementSpec) };

// Elements that the classes above hold as texts, as documents of their own.
#define CC_MeasurementType(M) M(enumerated_content, MeasurementTypes, MeasurementType)
class MeasurementType { LMX_DOCUMENT(MeasurementType, CC_MeasurementType) };

#define CC_LuminanceUnitsType(M) M(enumerated_content, LuminanceUnits, LuminanceUnitsType)
class LuminanceUnitsType { LMX_DOCUMENT(LuminanceUnitsType, CC_LuminanceUnitsType) };

#define CC_DeviceClass(M) M(enumerated_content, DeviceClasses, DeviceClass)
class DeviceClass { LMX_DOCUMENT(DeviceClass, CC_DeviceClass) };

#define CC_SerialNumber(M)
class SerialNumber { LMX_DOCUMENT(SerialNumber, CC_SerialNumber) };

// ---------------------------------------------------------------------------------------------------------------------
// ColorSpecification and its parts

#define CC_Illuminant(M)              \
    M(optional_attribute, text, Name) \
    M(optional_attribute, real, X)    \
    M(optional_attribute, real, Y)    \
    M(optional_attribute, real, Z)    \
    M(enumerated_content, Illuminants, Illuminant)
class Illuminant { LMX_DOCUMENT(Illuminant, CC_Illuminant) };

#define CC_CustomIlluminant(M)                           \
    M(optional_attribute, text, Name)                    \
    M(optional_attribute, short_integer, WLStart)        \
    M(optional_attribute, short_integer, List_Increment) \
    M(number_element, positive, SPDList)                 \
    M(list, SpectralPoint, SpectralPoint)
class CustomIlluminant { LMX_DOCUMENT(CustomIlluminant, CC_CustomIlluminant) };

#define CC_anon_Illuminant(M)      \
    M(one, Illuminant, Illuminant) \
    M(one, CustomIlluminant, CustomIlluminant)
class anon_Illuminant { LMX_CHOICE(anon_Illuminant, CC_anon_Illuminant) };

#define CC_Observer(M)                          \
    M(optional_attribute, text, Name)           \
    M(optional_attribute, short_integer, Angle) \
    M(optional_attribute, short_integer, Age)   \
    M(enumerated_content, Observers, Observer)
class Observer { LMX_DOCUMENT(Observer, CC_Observer) };

#define CC_Method(M) M(enumerated_content, Methods, Method)
class Method { LMX_DOCUMENT(Method, CC_Method) };

#define CC_TristimulusSpec(M)                  \
    M(group, anon_Illuminant, anon_Illuminant) \
    M(child, Observer, Observer)               \
    M(enumerated_element, Methods, Method)
class TristimulusSpec { LMX_DOCUMENT(TristimulusSpec, CC_TristimulusSpec) };

#define CC_ColorSpecification(M)                        \
    M(attribute, text, Id)                              \
    M(optional_child, TristimulusSpec, TristimulusSpec) \
    M(child, MeasurementSpec, MeasurementSpec)          \
    M(optional_child, PhysicalAttributes, PhysicalAttributes)
class ColorSpecification { LMX_DOCUMENT(ColorSpecification, CC_ColorSpecification) };

#define CC_ColorSpecificationCollection(M) M(filled_list, ColorSpecification, ColorSpecification)
class ColorSpecificationCollection { LMX_DOCUMENT(ColorSpecificationCollection, CC_ColorSpecificationCollection) };

// ---------------------------------------------------------------------------------------------------------------------
// Profiles

#define CC_ProfileFile(M) M(optional_attribute, text, ProfileName) M(content, binary, ProfileFile)
class ProfileFile { LMX_CLASS(ProfileFile, CC_ProfileFile) };

#define CC_ProfileChoice(M)          \
    M(one, ProfileFile, ProfileFile) \
    M(one_value, collapsed_text, ProfileURI)
class ProfileChoice { LMX_CHOICE(ProfileChoice, CC_ProfileChoice) };

#define CC_ValueChoice(M)               \
    M(one_value, real, DoubleValue)     \
    M(one_value, integer, IntegerValue) \
    M(one_value, text, StringValue)
class ValueChoice { LMX_CHOICE(ValueChoice, CC_ValueChoice) };

#define CC_Parameters(M)               \
    M(element, single_character, Name) \
    M(child, ValueChoice, ValueChoice)
class Parameters { LMX_CLASS(Parameters, CC_Parameters) };

#define CC_ProfileType(M)                          \
    M(attribute, text, Id)                         \
    M(enumerated_attribute, Directions, Direction) \
    M(child, ProfileChoice, ProfileChoice)         \
    M(list, Parameters, Parameters)                \
    M(optional_element, datetime, Created)
class ProfileType { LMX_CLASS(ProfileType, CC_ProfileType) };
class Profile : public ProfileType { LMX_WRAPPER(ProfileType) };

#define CC_ProfileCollection(M) M(list, ProfileType, Profile)
class ProfileCollection { LMX_DOCUMENT(ProfileCollection, CC_ProfileCollection) };

// ---------------------------------------------------------------------------------------------------------------------
// Objects

#define CC_Object(M)                                                \
    M(attribute, text, ObjectType)                                  \
    M(attribute, text, Name)                                        \
    M(attribute, text, Id)                                          \
    M(optional_attribute, text, GUID)                               \
    M(element, datetime, CreationDate)                              \
    M(optional_element, text, Comment)                              \
    M(optional_child, ColorValues, ColorValues)                     \
    M(optional_child, ColorDifferenceValues, ColorDifferenceValues) \
    M(optional_child, DeviceColorValues, DeviceColorValues)         \
    M(list, TagCollection, TagCollection)                           \
    M(optional_child, PhysicalAttributes, PhysicalAttributes)
class Object { LMX_DOCUMENT(Object, CC_Object) };

#define CC_ObjectCollection(M) M(filled_list, Object, Object)
class ObjectCollection { LMX_DOCUMENT(ObjectCollection, CC_ObjectCollection) };

// ---------------------------------------------------------------------------------------------------------------------
// The document

#define CC_FileInformation(M)                   \
    M(optional_element, text, Creator)          \
    M(optional_element, datetime, CreationDate) \
    M(optional_element, text, Description)      \
    M(optional_element, text, Comment)          \
    M(list, Tag, Tag)
class FileInformation { LMX_DOCUMENT(FileInformation, CC_FileInformation) };

#define CC_Resources(M)                                                           \
    M(optional_child, ObjectCollection, ObjectCollection)                         \
    M(optional_child, ColorSpecificationCollection, ColorSpecificationCollection) \
    M(optional_child, ProfileCollection, ProfileCollection)
class Resources { LMX_DOCUMENT(Resources, CC_Resources) };

// clang-format on

// An element of another namespace, kept as its XML text.
class inner_CustomResources {
public:
    LMX_COMMON(inner_CustomResources)
    lmx::elmx_error set_any(const std::string& xml);
    void get_any(std::string* uri, std::string* name, std::string* xml) const; // the first two may be null

private:
    lmx::c_any_info _any;
    bool _isset = false;
};

// Whatever other programs keep in a document: attributes and elements of their own namespaces.
class CustomResources {
public:
    LMX_COMMON(CustomResources)
    LMX_ENTRY_POINTS
    LMX_ENTRY_CONSTRUCTORS(CustomResources)
    std::size_t sizeany_attribute() const { return any_attribute.size(); }
    void getany_attribute(std::size_t a_index, std::string* uri, std::string* name, std::string* value) const;
    lmx::elmx_error appendany_attribute(std::string name, std::string value);
    lmx::elmx_error insertany_attribute(std::size_t a_index, std::string name, std::string value);
    void deleteany_attribute(std::size_t a_index);
    void clearany_attribute() { any_attribute.clear(); }
    LMX_DECLARE(list, inner_CustomResources, inner_CustomResources)

private:
    void marshal_attributes(lmx::c_xml_writer& writer) const;

    std::vector<lmx::c_any_info> any_attribute;
};

#define CC_CxF(M)                                                                                                      \
    M(optional_child, FileInformation, FileInformation)                                                                \
    M(optional_child, Resources, Resources)                                                                            \
    M(optional_child, CustomResources, CustomResources)

class CxF {
    LMX_DOCUMENT(CxF, CC_CxF)
public:
    // Queries that hand out copies. An object is named by its position or its identifier; what isn't there comes back
    // empty, as -1 or as an empty list.
    std::size_t get_SizeOfProfile() const;
    std::size_t get_SizeOfColorSpecification() const;
    std::size_t get_SizeOfObject();                        // makes the object collection present
    std::size_t get_SizeOfColorValues(std::size_t object); // creates the object when there is none at the position

    Object get_ObjectByID(const std::wstring& id) const;
    ColorSpecification get_ColorSpecificationByID(const std::wstring& id) const;
    ProfileType get_ProfileByID(const std::wstring& id) const;
    int indexOfObject(const std::wstring& id) const;

    ColorValues get_ColorValues(std::size_t object) const;
    DeviceColorValues get_DeviceColorValues(std::size_t object) const;
    int indexOfColorSpace(std::size_t object, inner_ColorValues::elmx_chosen kind) const;
    int indexOfColorSpace(std::size_t object, inner_DeviceColorValues::elmx_chosen kind) const;
    std::vector<unsigned> indexsOfColorSpace(std::size_t object, inner_ColorValues::elmx_chosen kind) const;
    std::vector<unsigned> indexsOfColorSpace(std::size_t object, inner_DeviceColorValues::elmx_chosen kind) const;
    std::vector<double> colorValuesToVector(std::size_t object, std::size_t entry,
                                            inner_ColorValues::elmx_chosen& kind) const;
    std::vector<double> colorValuesToVector(std::size_t object, std::size_t entry) const;
    static std::string get_ColorSpaceName(inner_ColorValues::elmx_chosen kind);
    std::wstring get_ColorSpaceSpecification(const std::wstring& id, std::size_t entry) const;

#define CC_QUERY(Color) Color get_##Color(std::size_t object) const;
#define CC_QUERY_BY_ID(Color) CC_QUERY(Color) Color get_##Color(const std::wstring& id) const;
    CC_QUERY(ReflectanceSpectrum)
    CC_QUERY(TransmittanceSpectrum)
    CC_QUERY_BY_ID(EmissiveSpectrum)
    CC_QUERY_BY_ID(CustomSpectrum)
    CC_QUERY_BY_ID(ColorSRGB)
    CC_QUERY_BY_ID(ColorAdobeRGB)
    CC_QUERY_BY_ID(ColorCIELab)
    CC_QUERY_BY_ID(ColorCIELCh)
    CC_QUERY_BY_ID(ColorCIEXYZ)
    CC_QUERY_BY_ID(ColorEmissiveCIEXYZ)
    CC_QUERY_BY_ID(ColorCIExyY)
    CC_QUERY_BY_ID(ColorEmissiveCIExyY)
    CC_QUERY_BY_ID(ColorCIELuv)
    CC_QUERY_BY_ID(ColorDensity)
#undef CC_QUERY_BY_ID
#undef CC_QUERY

    std::vector<ColorHTML> get_DeviceColorHTML(std::size_t object) const;
    std::vector<ColorNotation> get_DeviceColorNotation(std::size_t object) const;
    std::vector<ColorRGB> get_DeviceColorRgb(std::size_t object) const;
    std::vector<ColorHSL> get_DeviceColorHSL(std::size_t object) const;
    std::vector<ColorCMYK> get_DeviceColorCMYK(std::size_t object) const;
    std::vector<ColorCMYKPlusN> get_DeviceColorCMYKPlusN(std::size_t object) const;
    std::vector<ColorChromadexSexton> get_DeviceColorColorChromadexSexton(std::size_t object) const;
    std::vector<ColorRecipe> get_DeviceColorColorColorRecipe(std::size_t object) const;
    std::vector<PrivateColorValues> get_DeviceColorPrivateColorValues(std::size_t object) const;
    std::vector<inner_DeviceColorValues> get_DeviceColorValuesForType(std::size_t object,
                                                                      inner_DeviceColorValues::elmx_chosen kind) const;

    lmx::elmx_error loadFile(const char* path);
    lmx::elmx_error loadString(const std::wstring& text);
    std::wstring writeString() const; // empty when the document can't be written
    lmx::elmx_error writeFile(const std::wstring& path) const;
};

} // namespace cc

/*
 * Answers questions about a document by position, by identifier or by kind of colour, and loads
 * and writes whole documents. An identifier is turned into a position and the position into a
 * reference. Where an object isn't found, -1 becomes a huge unsigned position that leads to an
 * empty static object, so the steps after it need no test of their own. Colours are handed out as
 * copies, which later changes to the document don't reach.
 */
#include "cxf3/cxf.h"

#include <algorithm>
#include <fstream>

// Queries on a whole document. They take positions and identifiers from outside, so every one is checked.
namespace cc {

namespace {

// The reference points into the document or to one empty object shared by the calls. The
// comparison also catches a -1 cast to std::size_t, which is the largest value of that type.
const Object& object_at(const CxF& document, std::size_t position) {
    static const Object none;
    const ObjectCollection& objects = document.get_Resources().get_ObjectCollection();
    return position < objects.size_Object() ? objects.get_Object(position) : none;
}

// Works as object_at does: a position past the end gives an empty entry that lives as long as the
// program.
const inner_ColorValues& entry_at(const Object& object, std::size_t position) {
    static const inner_ColorValues none;
    const ColorValues& values = object.get_ColorValues();
    return position < values.size_inner_ColorValues() ? values.get_inner_ColorValues(position) : none;
}

// Tests no position itself. Its callers here pass positions from a count or a search over the same
// object, and a new caller must do likewise.
const inner_DeviceColorValues& device_entry_at(const Object& object, std::size_t position) {
    return object.get_DeviceColorValues().get_inner_DeviceColorValues(position);
}

// The first match wins, so of two items with the same Id the later one isn't found. The result is
// an int because -1 stands for no match.
template<class Item>
int index_of_id(std::size_t size, const std::wstring& id, Item item) {
    for (std::size_t i = 0; i < size; ++i)
        if (item(i).get_Id() == id)
            return static_cast<int>(i);
    return -1;
}

// Positions come out in ascending order, which lets first_of take the front as the lowest: if the
// kinds are A, B, A, asking for A gives 0 and 2.
template<class Kind, class Entry>
std::vector<unsigned> indices_of_kind(std::size_t size, Kind kind, Entry entry) {
    std::vector<unsigned> indices;
    for (std::size_t i = 0; i < size; ++i)
        if (entry(i).get_chosen() == kind)
            indices.push_back(static_cast<unsigned>(i));
    return indices;
}

// Uses the same -1 for nothing found as index_of_id, so callers can test either result by its
// sign.
int first_of(const std::vector<unsigned>& indices) {
    return indices.empty() ? -1 : static_cast<int>(indices.front());
}

} // namespace

// --- Counts and look-ups ---------------------------------------------------------------------------------------------

std::size_t CxF::get_SizeOfProfile() const {
    return get_Resources().get_ProfileCollection().size_Profile();
}

std::size_t CxF::get_SizeOfColorSpecification() const {
    return get_Resources().get_ColorSpecificationCollection().size_ColorSpecification();
}

std::size_t CxF::get_SizeOfObject() {
    return get_Resources().get_ObjectCollection().size_Object();
}

// Not const, unlike most queries here: get_Object on a changeable list may create the objects up
// to the position asked for, so a question about a size can make the document longer.
std::size_t CxF::get_SizeOfColorValues(std::size_t object) {
    constexpr std::size_t most_created = 1000; // a position far off is a mistake, not a wish for a million objects
    ObjectCollection& objects = get_Resources().get_ObjectCollection();
    // With 3 objects, position 1002 is still served, while 1003 gives 0 and leaves the document as
    // it is.
    if (object >= objects.size_Object() + most_created)
        return 0;
    return objects.get_Object(object).get_ColorValues().size_inner_ColorValues();
}

int CxF::indexOfObject(const std::wstring& id) const {
    const ObjectCollection& objects = get_Resources().get_ObjectCollection();
    // Returning auto& keeps the lambda from copying a whole object for each comparison.
    return index_of_id(objects.size_Object(), id, [&](std::size_t i) -> auto& { return objects.get_Object(i); });
}

Object CxF::get_ObjectByID(const std::wstring& id) const {
    // An unknown id gives -1, which the cast turns into a position past the end, and the caller
    // gets a copy of the empty object.
    return object_at(*this, static_cast<std::size_t>(indexOfObject(id)));
}

ColorSpecification CxF::get_ColorSpecificationByID(const std::wstring& id) const {
    const ColorSpecificationCollection& all = get_Resources().get_ColorSpecificationCollection();
    // This list has no helper like object_at, so the sign of the index is tested before it is
    // cast.
    const int index = index_of_id(all.size_ColorSpecification(), id,
                                  [&](std::size_t i) -> auto& { return all.get_ColorSpecification(i); });
    return index < 0 ? ColorSpecification() : all.get_ColorSpecification(static_cast<std::size_t>(index));
}

ProfileType CxF::get_ProfileByID(const std::wstring& id) const {
    const ProfileCollection& all = get_Resources().get_ProfileCollection();
    const int index = index_of_id(all.size_Profile(), id, [&](std::size_t i) -> auto& { return all.get_Profile(i); });
    return index < 0 ? ProfileType() : all.get_Profile(static_cast<std::size_t>(index));
}

// --- An object's colours ---------------------------------------------------------------------------------------------

ColorValues CxF::get_ColorValues(std::size_t object) const {
    return object_at(*this, object).get_ColorValues();
}

DeviceColorValues CxF::get_DeviceColorValues(std::size_t object) const {
    return object_at(*this, object).get_DeviceColorValues();
}

std::vector<unsigned> CxF::indexsOfColorSpace(std::size_t object, inner_ColorValues::elmx_chosen kind) const {
    // One reference serves the size and the entries, so the loop can't run past the object it
    // counts.
    const Object& found = object_at(*this, object);
    return indices_of_kind(found.get_ColorValues().size_inner_ColorValues(), kind,
                           [&](std::size_t i) -> auto& { return entry_at(found, i); });
}

std::vector<unsigned> CxF::indexsOfColorSpace(std::size_t object, inner_DeviceColorValues::elmx_chosen kind) const {
    const Object& found = object_at(*this, object);
    return indices_of_kind(found.get_DeviceColorValues().size_inner_DeviceColorValues(), kind,
                           [&](std::size_t i) -> auto& { return device_entry_at(found, i); });
}

int CxF::indexOfColorSpace(std::size_t object, inner_ColorValues::elmx_chosen kind) const {
    // Collects the positions of the kind and takes the lowest; -1 if the object or the kind is
    // missing.
    return first_of(indexsOfColorSpace(object, kind));
}

int CxF::indexOfColorSpace(std::size_t object, inner_DeviceColorValues::elmx_chosen kind) const {
    return first_of(indexsOfColorSpace(object, kind));
}

std::vector<double> CxF::colorValuesToVector(std::size_t object, std::size_t entry) const {
    // Needed for the call alone; a caller who must know how to read the numbers takes the other
    // overload.
    inner_ColorValues::elmx_chosen kind;
    return colorValuesToVector(object, entry, kind);
}

// Gives the numbers of one entry as a flat list whose length and order depend on the kind: three
// for ColorCIELab, four for ColorAdobeRGB, one for ColorDensity, and one for each point of a
// CustomSpectrum. The reference parameter tells the caller which of these it is.
std::vector<double> CxF::colorValuesToVector(std::size_t object, std::size_t entry,
                                             inner_ColorValues::elmx_chosen& kind) const {
    const inner_ColorValues& colour = entry_at(object_at(*this, object), entry);
    // The list in braces keeps the order of the arguments, so the order in the calls below is the
    // order in the result. The explicit double is there because braces refuse a narrowing
    // conversion.
    const auto numbers = [](const auto&... getters) { return std::vector<double>{double(getters)...}; };
    const auto rgb = [&](const auto& c) { return numbers(c.get_R(), c.get_G(), c.get_B()); };
    const auto xyz = [&](const auto& c) { return numbers(c.get_X(), c.get_Y(), c.get_Z()); };
    const auto xyY = [&](const auto& c) { return numbers(c.get_x(), c.get_y(), c.get_Y()); };

    // Set before the switch, so that the caller learns the kind even if the list comes out empty.
    kind = colour.get_chosen();
    switch (kind) {
    case inner_ColorValues::EReflectanceSpectrum:
        return colour.get_ReflectanceSpectrum().get_ReflectanceSpectrum();
    case inner_ColorValues::ETransmittanceSpectrum:
        return colour.get_TransmittanceSpectrum().get_TransmittanceSpectrum();
    case inner_ColorValues::EEmissiveSpectrum:
        return colour.get_EmissiveSpectrum().get_EmissiveSpectrum();
    // The points are objects of their own, so their numbers are picked out one at a time; number i
    // belongs to point i.
    case inner_ColorValues::ECustomSpectrum: {
        const CustomSpectrum& spectrum = colour.get_CustomSpectrum();
        std::vector<double> values(spectrum.size_SpectralPoint());
        for (std::size_t i = 0; i < values.size(); ++i)
            values[i] = spectrum.get_SpectralPoint(i).get_SpectralPoint();
        return values;
    }
    case inner_ColorValues::EColorSRGB:
        return rgb(colour.get_ColorSRGB());
    // Alpha goes last, so the first three numbers line up with those of ColorSRGB.
    case inner_ColorValues::EColorAdobeRGB: {
        std::vector<double> values = rgb(colour.get_ColorAdobeRGB());
        values.push_back(colour.get_ColorAdobeRGB().get_Alpha());
        return values;
    }
    case inner_ColorValues::EColorCIELab: {
        const ColorCIELab& lab = colour.get_ColorCIELab();
        return numbers(lab.get_L(), lab.get_A(), lab.get_B());
    }
    case inner_ColorValues::EColorCIELCh: {
        const ColorCIELCh& lch = colour.get_ColorCIELCh();
        return numbers(lch.get_L(), lch.get_C(), lch.get_H());
    }
    case inner_ColorValues::EColorCIELuv: {
        const ColorCIELuv& luv = colour.get_ColorCIELuv();
        return numbers(luv.get_L(), luv.get_U(), luv.get_V());
    }
    case inner_ColorValues::EColorCIEXYZ:
        return xyz(colour.get_ColorCIEXYZ());
    case inner_ColorValues::EColorEmissiveCIEXYZ:
        return xyz(colour.get_ColorEmissiveCIEXYZ());
    case inner_ColorValues::EColorCIExyY:
        return xyY(colour.get_ColorCIExyY());
    case inner_ColorValues::EColorEmissiveCIExyY:
        return xyY(colour.get_ColorEmissiveCIExyY());
    case inner_ColorValues::EColorDensity:
        return numbers(colour.get_ColorDensity().get_Density());
    // A kind not listed above gives an empty list. A spectrum without values may do so too, and
    // then kind tells the two apart.
    default:
        return {};
    }
}

std::string CxF::get_ColorSpaceName(inner_ColorValues::elmx_chosen kind) {
    // The value of the enumerator is the index, so the table must follow the order of elmx_chosen;
    // a kind added there needs its name at the same place here. The first four names lack the E
    // that begins the others.
    constexpr const char* names[] = {
        "ReflectanceSpectrum", "TransmittanceSpectrum", "EmissiveSpectrum", "CustomSpectrum", "EColorSRGB",
        "EColorAdobeRGB",      "EColorCIELab",          "EColorCIELCh",     "EColorCIEXYZ",   "EColorEmissiveCIEXYZ",
        "EColorCIExyY",        "EColorEmissiveCIExyY",  "EColorCIELuv",     "EColorDensity",  "EPrivateSpectrum",
        "EPrivateColorValues", "EIHaveNoIdea!!",        "Echoice_not_set"};
    // The table has 18 names, so 17 is the last index; a value below 0 or from 18 up gives the
    // text for an unknown kind.
    return kind >= 0 && kind < int(std::size(names)) ? names[kind] : "EIHaveNoIdea!!";
}

std::wstring CxF::get_ColorSpaceSpecification(const std::wstring& id, std::size_t entry) const {
    const inner_ColorValues& colour = entry_at(object_at(*this, static_cast<std::size_t>(indexOfObject(id))), entry);
    // The kind is asked first, since the getter below belongs to this one alternative of the
    // choice.
    if (colour.get_chosen() != inner_ColorValues::EReflectanceSpectrum)
        return {};
    return colour.get_ReflectanceSpectrum().get_ColorSpecification();
}

// The first colour of a kind.
#define CC_QUERY(Color)                                                                                                \
    Color CxF::get_##Color(std::size_t object) const {                                                                 \
        const int entry = indexOfColorSpace(object, inner_ColorValues::E##Color);                                      \
        return entry < 0 ? Color() : entry_at(object_at(*this, object), std::size_t(entry)).get_##Color();             \
    }
// The variant by id casts the -1 of an unknown id to a huge position. object_at then gives the
// empty object, no entry of the kind is found in it, and the caller gets a default Color.
#define CC_QUERY_BY_ID(Color)                                                                                          \
    CC_QUERY(Color)                                                                                                    \
    Color CxF::get_##Color(const std::wstring& id) const {                                                             \
        return get_##Color(std::size_t(indexOfObject(id)));                                                            \
    }

// This one and the next are defined by position alone; a caller who has an id asks indexOfObject
// first and must test for -1 or pass it on as a position.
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

// All device colours of a kind.
#define CC_DEVICE_QUERY(name, Color)                                                                                   \
    std::vector<Color> CxF::name(std::size_t object) const {                                                           \
        std::vector<Color> colours;                                                                                    \
        for (unsigned entry : indexsOfColorSpace(object, inner_DeviceColorValues::E##Color)) {                         \
            const inner_DeviceColorValues& found = device_entry_at(object_at(*this, object), entry);                   \
            for (std::size_t i = 0; i < found.size_##Color(); ++i)                                                     \
                colours.push_back(found.get_##Color(i));                                                               \
        }                                                                                                              \
        return colours;                                                                                                \
    }

CC_DEVICE_QUERY(get_DeviceColorHTML, ColorHTML)
CC_DEVICE_QUERY(get_DeviceColorNotation, ColorNotation)
CC_DEVICE_QUERY(get_DeviceColorRgb, ColorRGB)
CC_DEVICE_QUERY(get_DeviceColorHSL, ColorHSL)
CC_DEVICE_QUERY(get_DeviceColorCMYK, ColorCMYK)
CC_DEVICE_QUERY(get_DeviceColorCMYKPlusN, ColorCMYKPlusN)
CC_DEVICE_QUERY(get_DeviceColorColorChromadexSexton, ColorChromadexSexton)
CC_DEVICE_QUERY(get_DeviceColorColorColorRecipe, ColorRecipe)
CC_DEVICE_QUERY(get_DeviceColorPrivateColorValues, PrivateColorValues)

std::vector<inner_DeviceColorValues>
CxF::get_DeviceColorValuesForType(std::size_t object, inner_DeviceColorValues::elmx_chosen kind) const {
    // Entries are copied whole here, whereas the queries above join the colours inside them: two
    // entries with 2 and 3 colours give two elements here and five there.
    std::vector<inner_DeviceColorValues> entries;
    for (unsigned entry : indexsOfColorSpace(object, kind))
        entries.push_back(device_entry_at(object_at(*this, object), entry));
    return entries;
}

// --- Files and texts -------------------------------------------------------------------------------------------------

lmx::elmx_error CxF::loadFile(const char* path) {
    return unmarshal(path);
}

lmx::elmx_error CxF::loadString(const std::wstring& text) {
    lmx::c_xml_reader reader(text);
    return unmarshal(reader);
}

std::wstring CxF::writeString() const {
    std::string xml;
    marshal(&xml);
    return lmx::to_wide(xml);
}

lmx::elmx_error CxF::writeFile(const std::wstring& path) const {
    std::ofstream file(lmx::to_utf8(path));
    if (!file.is_open())
        return lmx::file_not_opened;
    const lmx::elmx_error error = marshal(file);
    // The last buffered bytes are written by close, so a full disk may show up only now. An error
    // of marshal still goes first.
    file.close();
    return !error && file.fail() ? lmx::undefined_error : error;
}

} // namespace cc

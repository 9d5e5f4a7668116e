/*
 * Keeps colours in named groups of objects, along with the specifications, attributes and profile
 * parameters of a CxF3 document. A stored colour refers to its specification by id, so colours
 * from several groups can share one, and a change to it holds for them all. Adding colours finds
 * or creates the specification first and then replaces a group of the same name. Reading takes at
 * most one value per object, the best that suits the question. Lookups that need a group or a
 * condition throw a DocumentError, while questions for colours answer an unknown group with an
 * empty list.
 */
#include "documents/Document.h"

#include "documents/ParamsRecord.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// --- What a ColorSpecification says about its colours

// Prints are lit from all around at 45 degrees and seen from above. Lab values are those of D50, whoever made them.
void describe(cc::ColorSpecification& specification, bool isMeasured) {
    // Fills in a new specification only; addSpecification doesn't call this for one that exists,
    // so values that were set later aren't overwritten.
    cc::TristimulusSpec& tristimulus = specification.get_TristimulusSpec();
    tristimulus.get_anon_Illuminant().get_Illuminant().setenum_Illuminant(cc::Illuminants::D50);
    tristimulus.get_Observer().setenum_Observer(cc::Observers::Degree_2);
    tristimulus.setenum_Method(isMeasured ? cc::Methods::E308_Table5 : cc::Methods::unknown);
    cc::MeasurementSpec& measurement = specification.get_MeasurementSpec();
    // Only a starting value: addColours has setMeasurementType replace it by what the colours
    // really are, except in the shared specification for unknown origin.
    measurement.setenum_MeasurementType(cc::MeasurementTypes::Spectrum_Reflectance);
    if (!isMeasured) {
        // Nothing is known about how such colours came about, so the geometry says so instead of
        // claiming the angles below.
        measurement.get_GeometryChoice().set_UnknownGeometry(L"Unknown");
        return;
    }
    cc::SingleAngleType& angle = measurement.get_GeometryChoice().get_SingleAngle();
    angle.setenum_SingleAngleConfiguration(cc::SingleAngleConfigurations::Annular);
    angle.set_IlluminationAngle(45);
    angle.set_MeasurementAngle(0);
}

void setMeasurementType(const _YKColor& colour, cc::ColorSpecification& specification) {
    using Types = cc::MeasurementTypes;
    cc::MeasurementSpec& measurement = specification.get_MeasurementSpec();
    // The caller passes the first colour of a group, which speaks for the others in whether they
    // are spectra and whether they are light.
    const bool isSpectral = colour.space == YK_SPECTRAL;
    if (colour.emissive) {
        measurement.setenum_MeasurementType(isSpectral ? Types::Spectrum_Emissive : Types::Colorimetric_Emissive);
        // Takes the place of the 45 degree geometry that describe entered, which makes no sense
        // for something that shines by itself.
        measurement.get_GeometryChoice().setenum_EmissiveMode(cc::EmissiveModes::Other);
        measurement.setenum_LuminanceUnitsType(cc::LuminanceUnits::cd_m2);
        specification.unset_TristimulusSpec(); // nothing shines on light
    } else {
        measurement.setenum_MeasurementType(isSpectral ? Types::Spectrum_Reflectance : Types::Colorimetric_Reflectance);
    }
}

// Spectra under one condition share the distance of their samples: the first spectrum decides.
void setWavelengths(const Colours& colours, cc::MeasurementSpec& measurement) {
    using start = lmx::types::start_wavelength;
    const auto spectrum = std::ranges::find(colours, YK_SPECTRAL, [](const auto& colour) { return colour->space; });
    // A range that is already there stays, so a later group under the same condition doesn't
    // change what earlier spectra rely on. Without any spectrum no range is written.
    if (measurement.isset_WavelengthRange() || spectrum == colours.end())
        return;
    const auto& [first, last, interval] = (*spectrum)->sampling;
    // The format takes whole steps only. An interval of 10 passes, but 2.5 does not, and then the
    // start is dropped as well: both fall back together to 380 and 10.
    const bool isWhole = interval == std::round(interval) && interval >= 1 && interval <= 100;
    const bool isUsual = isWhole && first >= start::minimum && first <= start::maximum;
    measurement.get_WavelengthRange().set_StartWL(static_cast<unsigned short>(isUsual ? first : 380));
    measurement.get_WavelengthRange().set_Increment(short(isUsual ? interval : 10));
}

// --- Choosing among an object's values

// In the order in which they are taken for the object's colour. Some programs add how it looks on a screen, or under
// another light than the one that all Lab values here are for.
enum class Kind { Device, Spectral, Colorimetric, Screen };

// Being a device value counts before the colour space: an RGB value marked as device is Device,
// while any other RGB is only how the colour looks on a screen.
Kind kindOf(const StoredColour& stored) {
    if (stored.isDevice)
        return Kind::Device;
    if (stored.colour->space == YK_SPECTRAL)
        return Kind::Spectral;
    return stored.colour->space == YK_RGB ? Kind::Screen : Kind::Colorimetric;
}

// The lowest Kind wins and the first among equals, because only a strictly smaller one replaces
// the best so far. A Lab value followed by a spectrum gives the spectrum; two Lab values give the
// first. Null if nothing suits.
const StoredColour* choose(const StoredObject& object, const Document::Suits& suits) {
    const StoredColour* best = nullptr;
    for (const StoredColour& stored : object)
        if (!stored.isOfOtherLight && (!suits || suits(stored)) && (!best || kindOf(stored) < kindOf(*best)))
            best = &stored;
    return best;
}

// An object's maps are with its first colour. Another one gets copies when it is taken for the object's: an object may
// have many of both.
void gather(const Document::Group& group, const Document::Suits& suits, Colours& colours) {
    // Objects without a suitable value are left out, so the result can be shorter than the group
    // and positions need not agree.
    for (const StoredObject& object : group.objects)
        if (const StoredColour* stored = choose(object, suits)) {
            // The maps are copied into the stored colour itself, which is shared, so the next call
            // finds them there and doesn't copy again. Maps of its own are kept.
            if (stored->colour->userMaps().empty() && stored != &object.front())
                stored->colour->copyUserMaps(*object.front().colour);
            colours.push_back(stored->colour);
        }
}

Colours gather(const std::vector<Document::Group>& groups, const Document::Suits& suits) {
    Colours colours;
    for (const Document::Group& group : groups)
        gather(group, suits, colours);
    return colours;
}

} // namespace

// --- Groups

const Document::Group* Document::findGroup(std::string_view name) const {
    // The pointer leads into the vector of groups and is good only until a group is added or
    // removed.
    const auto group = std::ranges::find(groups, name, &Group::name);
    return group != groups.end() ? &*group : nullptr;
}

const Document::Group& Document::group(std::string_view name) const {
    if (const Group* found = findGroup(name))
        return *found;
    throw DocumentError(unknownGroup, "no group " + std::string(name));
}

// A missing group is no error here, unlike in group(): the list is just empty.
Colours Document::colours(std::string_view group, const Suits& suits) const {
    Colours colours;
    if (const Group* found = findGroup(group))
        gather(*found, suits, colours);
    return colours;
}

Colours Document::measuredColours() const {
    // The filter works before the choice by Kind: an object with ink values and a Lab value gives
    // the Lab value here, though its ink values would otherwise come first.
    return gather(groups, [](const StoredColour& stored) {
        return kindOf(stored) == Kind::Spectral || kindOf(stored) == Kind::Colorimetric;
    });
}

Colours Document::coloursUnder(std::string_view condition) const {
    // Device values carry the id of a specification too, since addColours gives one to each
    // colour, so they have to be excluded by hand.
    return gather(groups,
                  [=](const StoredColour& stored) { return !stored.isDevice && stored.specification == condition; });
}

void Document::addColours(std::string_view group, const Colours& colours, std::vector<std::string> inks,
                          std::string_view condition) {
    Group added{std::string(group), {}, std::move(inks)};
    // As with the type of measurement, the first colour decides for the group whether it is light.
    const bool isLight = !colours.empty() && colours.front()->emissive;
    // A condition from the caller comes first. Without one, light and everything else each go to a
    // shared specification.
    const std::string id(!condition.empty() ? condition : isLight ? lightSpecification : unknownSpecification);
    for (const Ref<_YKColor>& colour : colours) {
        // Runs for all colours before the document is touched, so one that is refused leaves the
        // groups and specifications as they were.
        requireStorable(*colour);
        added.objects.push_back({{colour, id, isDeviceSpace(colour->space)}});
    }
    if (!colours.empty()) {
        cc::ColorSpecification& specification = addSpecification(id);
        // The shared specification for colours of unknown origin keeps its description, whatever
        // colours are added to it.
        if (id != unknownSpecification)
            setMeasurementType(*colours.front(), specification);
        setWavelengths(colours, specification.get_MeasurementSpec());
        groups.push_back(std::move(added));
    }
    // The search finds the older group first, because the new one was put at the end: A, B and a
    // new A become B, A. If it finds the last one after adding, that is the new group itself and
    // stays. Without colours nothing was added, so any group found is removed.
    const auto older = std::ranges::find(groups, group, &Group::name);
    if (older != groups.end() && (colours.empty() || &*older != &groups.back()))
        groups.erase(older);
}

void Document::nameInks(std::string_view group, std::vector<std::string> inks) {
    // An unknown group is passed over without an error.
    if (const auto found = std::ranges::find(groups, group, &Group::name); found != groups.end())
        found->inks = std::move(inks);
}

// --- Conditions

const cc::ColorSpecification* Document::findSpecification(std::string_view id) const {
    // Ids in the specifications are wide strings, so the name is converted once before the search.
    const std::wstring name = lmx::to_wide(id);
    for (std::size_t i = 0; i < specifications().size_ColorSpecification(); ++i)
        if (specifications().get_ColorSpecification(i).get_Id() == name)
            return &specifications().get_ColorSpecification(i);
    return nullptr;
}

cc::ColorSpecification& Document::addSpecification(std::string_view id) {
    if (const cc::ColorSpecification* found = findSpecification(id))
        return const_cast<cc::ColorSpecification&>(*found);
    cc::ColorSpecificationCollection& all = rest.get_Resources().get_ColorSpecificationCollection();
    all.append_ColorSpecification();
    cc::ColorSpecification& specification = all.back_ColorSpecification();
    specification.set_Id(lmx::to_wide(id));
    // Any id but that for unknown origin counts as measured. For light this is corrected
    // afterwards by setMeasurementType.
    describe(specification, id != unknownSpecification);
    return specification;
}

const cc::MeasurementSpec& Document::condition(std::string_view id) const {
    if (const cc::ColorSpecification* found = findSpecification(id))
        return found->get_MeasurementSpec();
    throw DocumentError(unknownCondition, "no measurement condition " + std::string(id));
}

cc::MeasurementSpec& Document::condition(std::string_view id) {
    // The const document selects the overload above; without as_const this would call itself
    // forever.
    return const_cast<cc::MeasurementSpec&>(std::as_const(*this).condition(id));
}

cc::MeasurementSpec& Document::addCondition(std::string_view id) {
    return addSpecification(id).get_MeasurementSpec();
}

const std::string& Document::conditionOf(std::string_view group) const {
    // The first colour of the first object speaks for the whole group, so the group must have one.
    // addColours keeps to that by not storing groups without colours.
    return this->group(group).objects.front().front().specification;
}

// Several groups may share a condition; the first in the document's order is returned. One colour
// that refers to it is enough, even if it isn't its object's first.
const std::string& Document::groupUnder(std::string_view condition) const {
    const auto refers = [=](const StoredColour& stored) { return stored.specification == condition; };
    for (const Group& group : groups)
        for (const StoredObject& object : group.objects)
            if (std::ranges::any_of(object, refers))
                return group.name;
    throw DocumentError(unknownGroup, "no group under measurement condition " + std::string(condition));
}

std::string Document::calibrationStandard(std::string_view group) const {
    const cc::ColorSpecification* specification = findSpecification(conditionOf(group));
    // Empty if the specification is absent or has no standard, but an unknown group throws in
    // conditionOf.
    if (!specification || !specification->get_MeasurementSpec().isset_CalibrationStandard())
        return {};
    return lmx::to_utf8(specification->get_MeasurementSpec().get_CalibrationStandard());
}

void Document::setCalibrationStandard(std::string_view group, std::string_view name) {
    // A copy is needed: conditionOf returns a reference to the string in the first colour, which
    // the loop below overwrites.
    std::string id = conditionOf(group);
    // Groups that nobody measured share a condition. One that has a standard needs its own.
    if ((id == unknownSpecification || id == lightSpecification) && !name.empty()) {
        // Copied by value, because adding another specification may move the one that a reference
        // would lead to.
        const cc::MeasurementSpec shared = addCondition(id);
        id = std::string(group) + "_spec";
        // A group "Patches" gets "Patches_spec". If that exists already it is used as it is, so
        // its earlier settings aren't lost.
        if (!findSpecification(id))
            addCondition(id) = shared;
        // The result of the search needs no test, as conditionOf has already thrown for an unknown
        // group. All values of the group move to the new id, so that they stay together under one
        // condition.
        for (StoredObject& object : std::ranges::find(groups, group, &Group::name)->objects)
            for (StoredColour& stored : object)
                stored.specification = id;
    }
    if (name.empty())
        addCondition(id).unset_CalibrationStandard();
    else
        addCondition(id).set_CalibrationStandard(lmx::to_wide(name));
}

// --- Attributes and parameters

void Document::copyAttributes(_YKNameValueMap& map) const {
    // Entries are added to those the map already has; it isn't emptied first.
    map.append(attributeMap);
}

void Document::setParams(const _YKProfileParams& params) {
    // The record is built on the side and swapped in when complete. If storing throws, the
    // document keeps its former parameters.
    records::Parameters record;
    store(params, record);
    records.get_Parameters().swap(record);
    if (params.attributes)
        addAttributes(*params.attributes);
    // Attributes of the brighteners stand back behind those of the parameters.
    const auto& brightener = params.printer.brightener;
    // Only printers have brighteners to look at, and both the brightener and its attributes may be
    // missing. A name that the document already has keeps its value.
    if (params.kind == ParamsKind::Printer && brightener && brightener->attributes)
        for (const auto& [name, value] : brightener->attributes->entries())
            if (!attributeMap.find(name))
                attributeMap.set(name, value);
}

void Document::restoreParams(_YKProfileParams& params) const {
    // Tested before anything is written, so the caller's parameters stay untouched if the document
    // has none.
    if (!hasParams())
        throw DocumentError(noDocumentData, "no profile parameters in the document");
    restore(records.get_Parameters(), params);
    // The parameters get a new map of their own, so later changes to it don't reach the document.
    // It holds all attributes of the document, those taken from a brightener among them.
    params.attributes = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
    copyAttributes(*params.attributes);
}

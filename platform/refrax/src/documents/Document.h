#pragma once

// One CxF3 document in memory, as the engine sees it: groups of colours, the conditions they were measured under,
// attributes and the parameters of a profile.

#include "core/Text.h"
#include "documents/DocumentError.h"
#include "documents/Records.h"
#include "documents/StoredColour.h"
#include "params/ProfileParams.h"

#include <functional>
#include <optional>

class Document {
public:
    Document();
    Document(const Document&) = delete;
    Document& operator=(const Document&) = delete;

    // Replaces everything; after a failure the old content stands.
    void read(std::string_view text);
    std::string write();

    // --- Who made it. Of a text only its first lines are read.
    struct Origin {
        std::string creator, application, version;
    };
    static Origin originOf(std::string_view text);
    Origin origin() const;
    void setApplication(std::string_view name, std::string_view version);

    // --- Groups: the objects that share one type. A group without colours is none.
    struct Group {
        std::string name;
        std::vector<StoredObject> objects;
        std::vector<std::string> inks; // names of those beside CMYK
    };
    const std::vector<Group>& allGroups() const { return groups; }
    const Group* findGroup(std::string_view name) const;
    const Group& group(std::string_view name) const; // status 113 when there is none

    // One colour per object that has a suitable one: its device value if any, else its spectrum, else the first.
    using Suits = std::function<bool(const StoredColour&)>;
    Colours colours(std::string_view group, const Suits& suits = {}) const;
    Colours measuredColours() const;                        // of all groups
    Colours coloursUnder(std::string_view condition) const; // that were measured so

    // A group of that name gives way to the new one. Colours without a condition refer to one that says nothing.
    void addColours(std::string_view group, const Colours& colours, std::vector<std::string> inks = {},
                    std::string_view condition = {});
    void nameInks(std::string_view group, std::vector<std::string> inks);

    // --- Conditions: ColorSpecification elements, by identifier
    cc::MeasurementSpec& addCondition(std::string_view id); // one that is there stays as it is
    cc::MeasurementSpec& condition(std::string_view id);    // status 112 when there is none
    const cc::MeasurementSpec& condition(std::string_view id) const;
    const std::string& conditionOf(std::string_view group) const; // the one its first object refers to
    const std::string& groupUnder(std::string_view condition) const;
    std::string calibrationStandard(std::string_view group) const; // empty when the group names none
    void setCalibrationStandard(std::string_view group, std::string_view name);

    // --- Attributes and parameters
    void copyAttributes(_YKNameValueMap& map) const; // equal names are replaced
    void addAttributes(const _YKNameValueMap& map) { attributeMap.append(map); }
    bool hasParams() const { return records.isset_Parameters(); }
    void setParams(const _YKProfileParams& params); // with their attributes
    // Gives the caller's object the kind and the values that the document holds, and all attributes.
    void restoreParams(_YKProfileParams& params) const;

private:
    const cc::ColorSpecificationCollection& specifications() const {
        return rest.get_Resources().get_ColorSpecificationCollection();
    }
    const cc::ColorSpecification* findSpecification(std::string_view id) const;
    cc::ColorSpecification& addSpecification(std::string_view id); // or the one there is
    void putRecords();

    std::vector<Group> groups;
    cc::CxF rest; // everything but the objects
    _YKNameValueMap attributeMap;
    records::Refrax records;                 // the parameters; attributes join them when the document is written
    std::optional<std::size_t> recordsPlace; // of that element among the custom resources
};

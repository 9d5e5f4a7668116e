/*
 * Keeps named options in sets and finds an option that a set lacks in the rest of its group, then
 * in the global set. One registry lists the groups, and its mutex guards that list and the maps of
 * all sets. GetValue and SetValue go through Existing to FindProperty, and touch the property only
 * after the lookup has released the mutex. The dump, in contrast, holds it while it reads every
 * set.
 */
#include "Properties.h"

#include "Property.h"

#include <algorithm>
#include <sstream>

namespace OstwickPellam::DeviceDriver::Brightfang::Utilities::Configuration {

struct PropertyAssociations {
    using Group = std::vector<const Properties*>; // it goes with its last member

    // Recursive because one thread may take it twice: FindProperty may create the global set while
    // holding it, and a getter run by the dump may look up other properties.
    std::recursive_mutex mutex;
    std::vector<Group> groups;

    static const std::shared_ptr<PropertyAssociations>& Instance() {
        static const auto associations = std::make_shared<PropertyAssociations>();
        return associations;
    }
    Group* GroupOf(const Properties* set) {
        const auto found =
            std::ranges::find_if(groups, [&](const Group& group) { return std::ranges::count(group, set); });
        return found == groups.end() ? nullptr : &*found;
    }
};

std::shared_ptr<Properties> GlobalProperties() {
    static const auto smGlobalProperties = std::make_shared<Properties>(nullptr, "smGlobalProperties");
    return smGlobalProperties;
}

Properties::Properties(const Properties* associate, std::string name)
    : _associations(PropertyAssociations::Instance())
    , _name(std::move(name)) {
    const std::lock_guard lock(_associations->mutex);
    // The associate is only compared by address here; one that is in no group leads to the
    // exception. A constructed set is thus always in exactly one group, which the destructor and
    // FindProperty rely on when they dereference GroupOf(this).
    auto* group = associate ? _associations->GroupOf(associate) : &_associations->groups.emplace_back();
    if (!group)
        throw BrightfangException(PropertiesNotAssociated, "Illegal parameter for constructor of Properties.");
    group->push_back(this);
}

Properties::~Properties() {
    const std::lock_guard lock(_associations->mutex);
    std::erase(*_associations->GroupOf(this), this);
    std::erase_if(_associations->groups, [](const auto& group) { return group.empty(); });
}

void Properties::Add(const std::string& name, std::shared_ptr<BaseProperty> property) {
    const std::lock_guard lock(_associations->mutex);
    _properties[name] = std::move(property);
}

void Properties::AddProperty(const std::string& name, const std::string& value, bool readOnly) {
    Add(name, std::make_shared<Property<std::string>>(value, readOnly));
}

void Properties::AddValidatedProperty(const std::string& name, const std::string& value,
                                      std::function<bool(const std::string&)> validator) {
    // The validator sees the first value before Add runs, so a rejected one throws and leaves an
    // older property of that name in place.
    Add(name, std::make_shared<Property<std::string>>(value, false, std::move(validator)));
}

void Properties::AddDynamicProperty(const std::string& name, std::function<std::string()> getter,
                                    std::function<void(const std::string&)> setter, bool caching) {
    Add(name, std::make_shared<DynamicProperty<std::string>>(std::move(getter), std::move(setter), caching));
}

std::shared_ptr<BaseProperty> Properties::FindProperty(const std::string& name) const {
    const std::lock_guard lock(_associations->mutex);
    if (const auto own = _properties.find(name); own != _properties.end())
        return own->second;
    // A copy, since the first call of GlobalProperties() adds a group and may move the others in
    // memory. It also keeps the global set out of the real group. Members are asked in the order
    // they joined.
    PropertyAssociations::Group sets = *_associations->GroupOf(this);
    sets.push_back(GlobalProperties().get());
    for (const Properties* set : sets)
        if (const auto found = set->_properties.find(name); found != set->_properties.end())
            return found->second;
    return nullptr;
}

std::shared_ptr<BaseProperty> Properties::Existing(const std::string& name, const char* operation) const {
    if (auto property = name.empty() ? nullptr : FindProperty(name))
        return property;
    throw BrightfangException(NoSuchProperty,
                              "Property \"" + name + "\" does not exist in Properties::" + operation + "()");
}

std::string Properties::GetValue(const std::string& name) const {
    const auto property = Existing(name, "GetValue");
    return property->ToText(property->Get());
}

void Properties::SetValue(const std::string& name, const std::string& value) {
    // The property may belong to another set of the group or to the global one; the new value then
    // shows in every set that finds it there.
    const auto property = Existing(name, "SetValue");
    property->Set(property->FromText(value));
}

std::ostream& WritePropertiesDump(std::ostream& stream) {
    const auto& associations = PropertyAssociations::Instance();
    const std::lock_guard lock(associations->mutex);
    stream << "Assosciated: (" << associations->groups.size() << ")\n";
    for (const PropertyAssociations::Group& group : associations->groups) {
        stream << "  Subset (" << group.size() << ")\n";
        for (const Properties* set : group) {
            stream << "    " << set->_name << ": enabled (" << set->_properties.size() << ")\n";
            for (const auto& [name, property] : set->_properties) {
                // The dash stays when reading throws. The entry named PropertiesDump is listed but
                // not read: a getter that produces this dump would call itself without end.
                std::string value = name == "PropertiesDump" ? "" : "-";
                if (!value.empty())
                    IgnoringExceptions([&, &property = property] { value = property->ToText(property->Get()); });
                stream << "      " << name << ": " << value << '\n';
            }
        }
    }
    return stream;
}

std::string GetPropertiesDump() {
    std::ostringstream text;
    // The classic locale writes counts without grouping: 1200 stays 1200, whatever the program's
    // locale.
    text.imbue(std::locale::classic());
    WritePropertiesDump(text);
    return text.str();
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::Utilities::Configuration

#pragma once

#include <functional>
#include <iosfwd>
#include <map>
#include <memory>
#include <string>

namespace OstwickPellam::DeviceDriver::Brightfang::Utilities::Configuration {

class BaseProperty;
struct PropertyAssociations;

// A named set of options. Sets are associated in groups, one for each instrument: what a set doesn't hold is looked for
// in its group and then among the global properties.
class Properties {
public:
    Properties(const Properties* associate, std::string name); // without an associate it begins a group
    Properties(const Properties&) = delete;
    ~Properties();

    // Each replaces a property of the same name.
    void AddProperty(const std::string& name, const std::string& value, bool readOnly);
    void AddValidatedProperty(const std::string& name, const std::string& value,
                              std::function<bool(const std::string&)> validator);
    void AddDynamicProperty(const std::string& name, std::function<std::string()> getter,
                            std::function<void(const std::string&)> setter, bool caching);

    std::shared_ptr<BaseProperty> FindProperty(const std::string& name) const;
    bool HasProperty(const std::string& name) const { return FindProperty(name) != nullptr; }
    std::string GetValue(const std::string& name) const;
    void SetValue(const std::string& name, const std::string& value);

    friend std::ostream& WritePropertiesDump(std::ostream& stream);

private:
    void Add(const std::string& name, std::shared_ptr<BaseProperty> property);
    std::shared_ptr<BaseProperty> Existing(const std::string& name, const char* operation) const;

    const std::shared_ptr<PropertyAssociations> _associations; // its lock guards the map too
    const std::string _name;
    std::map<std::string, std::shared_ptr<BaseProperty>> _properties;
};

std::shared_ptr<Properties> GlobalProperties();

// All sets with all their values.
std::ostream& WritePropertiesDump(std::ostream& stream);
std::string GetPropertiesDump();

} // namespace OstwickPellam::DeviceDriver::Brightfang::Utilities::Configuration

/*
 * Holds single option values behind an interface that passes them as std::any or text. Callers
 * turn text into a value with FromText and hand it to Set, or give the result of Get to ToText.
 * Both kinds of property keep their value in the shared base, under its lock: Property has one
 * from construction on, while DynamicProperty fills it only when caching. Validators, getters and
 * setters run outside that lock.
 */
#pragma once

#include "BrightfangException.h"

#include <any>
#include <functional>
#include <mutex>
#include <optional>

namespace OstwickPellam::DeviceDriver::Brightfang::Utilities::Configuration {

// The std::any must hold exactly the property's type: for a Property<std::string>, a const char*
// in it makes std::any_cast throw std::bad_any_cast.
class BaseProperty {
public:
    virtual ~BaseProperty() = default;
    virtual void Set(const std::any& value) = 0;
    virtual std::any Get() const = 0;
    virtual const std::type_info& GetTypeInfo() const = 0;
    virtual std::any FromText(const std::string& text) const = 0;
    virtual std::string ToText(const std::any& value) const = 0;
};

// For values that convert from and to text by themselves. Event threads read properties too, hence the lock.
template<class T>
class TemplateBaseProperty : public BaseProperty {
public:
    const std::type_info& GetTypeInfo() const override { return typeid(T); }
    std::any FromText(const std::string& text) const override { return T(text); }
    std::string ToText(const std::any& value) const override { return std::any_cast<const T&>(value); }

protected:
    std::optional<T> Held() const {
        const std::lock_guard lock(_mutex);
        return _held;
    }
    // Const, with mutable members, because a caching DynamicProperty stores its value during Get.
    void Hold(const T& value) const {
        const std::lock_guard lock(_mutex);
        _held = value;
    }
    static void RequireWritable(bool writable) {
        if (!writable)
            throw BrightfangException(PropertyReadOnly, "Property is read only and may not be altered");
    }

private:
    mutable std::mutex _mutex;
    mutable std::optional<T> _held;
};

// A stored value.
template<class T>
class Property : public TemplateBaseProperty<T> {
public:
    using Validator = std::function<bool(const T&)>;

    Property(const T& value, bool readOnly, Validator validator = {})
        : _readOnly(readOnly)
        , _validator(std::move(validator)) {
        // The validator is already in place here, so the first value is checked too. The read-only
        // flag isn't asked, or such a property could never get its value.
        Store(value);
    }

    // The optional can't be empty: the constructor has either stored a value or thrown.
    std::any Get() const override { return *this->Held(); }
    void Set(const std::any& value) override {
        this->RequireWritable(!_readOnly);
        Store(std::any_cast<const T&>(value));
    }

private:
    void Store(const T& value) {
        // Checked before Hold, so a rejected value leaves the former one in force.
        if (_validator && !_validator(value))
            throw BrightfangException(PropertyCheckFailed, "Property value check failed");
        this->Hold(value);
    }

    const bool _readOnly;
    const Validator _validator;
};

// A value that functions produce and consume; with caching, the last one is remembered.
template<class T>
class DynamicProperty : public TemplateBaseProperty<T> {
public:
    using Getter = std::function<T()>;
    using Setter = std::function<void(const T&)>;

    DynamicProperty(Getter getter, Setter setter, bool caching)
        : _getter(std::move(getter))
        , _setter(std::move(setter))
        , _caching(caching) {}

    std::any Get() const override {
        // Without caching nothing is ever held, and each call runs the getter. With caching, the
        // first value got or set is returned from then on, until another Set replaces it.
        if (const std::optional<T> remembered = this->Held())
            return *remembered;
        if (!_getter)
            throw BrightfangException(PropertyNotSet, "Value of dynamic property wasn't set");
        return Remember(_getter());
    }
    void Set(const std::any& value) override {
        this->RequireWritable(bool(_setter));
        // The setter goes first: if it throws, the remembered value stays as it was.
        _setter(std::any_cast<const T&>(value));
        Remember(std::any_cast<const T&>(value));
    }

private:
    T Remember(const T& value) const {
        if (_caching)
            this->Hold(value);
        return value;
    }

    const Getter _getter;
    const Setter _setter;
    const bool _caching;
};

} // namespace OstwickPellam::DeviceDriver::Brightfang::Utilities::Configuration

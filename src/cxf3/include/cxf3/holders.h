#pragma once

#include "lmx.h"

#include <type_traits>
#include <utility>

// What the members of document classes are held in. Each kind of holder carries its copy rule, so that the classes need
// none of their own.
namespace lmx {

// The simple types of the schemas. What they demand of a value is checked on reading only.
namespace types {

template<class T>
struct simple {
    using value_type = T;
};

struct text : simple<std::wstring> {};
struct filled_text : text {
    static constexpr std::size_t min_length = 1;
};
struct single_character : filled_text {
    static constexpr std::size_t max_length = 1;
};
struct collapsed_text : simple<std::wstring> {}; // white space trimmed, inner runs made one blank

struct real : simple<double> {};
struct not_negative : real {
    static constexpr double minimum = 0;
};
struct fraction : not_negative {
    static constexpr double maximum = 1;
};
struct positive : real {
    static constexpr double above = 0;
};
struct percentage : not_negative {
    static constexpr double maximum = 100;
};
struct full_circle : not_negative {
    static constexpr double maximum = 360;
};

template<class T, long long Minimum, long long Maximum>
struct whole : simple<T> {
    static constexpr long long minimum = Minimum;
    static constexpr long long maximum = Maximum;
};
struct short_integer : whole<short, -32768, 32767> {};
struct integer : whole<int, -2147483648, 2147483647> {};
struct start_wavelength : whole<unsigned short, 360, 400> {};

struct boolean : simple<bool> {};
struct datetime : simple<c_datetime> {};
struct binary : simple<c_binary> {};

} // namespace types

// One value with its presence mark. A copy holds what is present; swap() exchanges all there is.
template<class T>
class c_value {
public:
    using result = std::conditional_t<std::is_arithmetic_v<T>, T, const T&>;

    c_value() = default;
    c_value(const c_value& other)
        : _isset(other._isset) {
        if (_isset)
            _value = other._value;
    }
    c_value& operator=(const c_value&) = delete;

    result get() const { return _value; }
    bool isset() const { return _isset; }
    elmx_error set(T value) {
        store(std::move(value));
        _isset = true;
        return no_error;
    }
    void store(T value) { _value = std::move(value); } // without the mark
    void mark(bool isset) { _isset = isset; }
    void swap(c_value& other) noexcept {
        std::swap(_value, other._value);
        std::swap(_isset, other._isset);
    }

private:
    T _value{};
    bool _isset = false;
};

// A text that should be one of a table's, numbered from 1. Any text can be stored; only the table's are copied.
template<const auto& Texts>
class c_enumerated : public c_value<std::wstring> {
public:
    c_enumerated() = default;
    c_enumerated(const c_enumerated& other)
        : c_value() {
        if (other.isset())
            set_number(other.get_number());
    }

    int get_number() const {
        int number = 0;
        for (std::wstring_view text : Texts) {
            ++number;
            if (text == get())
                return number;
        }
        return 0;
    }
    bool set_number(int number) {
        if (number < 1 || number > int(std::size(Texts)))
            return false;
        set(std::wstring(Texts[number - 1]));
        return true;
    }
};

// A list of numbers, which is present as a whole. The content of an element is present in every copy.
template<bool IsContent>
class c_numbers {
public:
    c_numbers() = default;
    c_numbers(const c_numbers& other)
        : _isset(IsContent || other._isset) {
        if (_isset)
            _values = other._values;
    }
    c_numbers& operator=(const c_numbers&) = delete;

    const std::vector<double>& get() const { return _values; }
    void reserve(std::size_t more) { _values.reserve(size() + more); }
    void store(double value) { _values.push_back(value); } // without the mark
    std::size_t size() const { return _values.size(); }
    bool isset() const { return _isset; }
    void mark(bool isset) { _isset = isset; }

    elmx_error set(std::vector<double> values) {
        _values = std::move(values);
        _isset = true;
        return no_error;
    }
    elmx_error set(std::size_t index, double value) {
        if (index >= size())
            return append(value);
        _values[index] = value;
        _isset = true;
        return no_error;
    }
    elmx_error append(double value) {
        _values.push_back(value);
        _isset = true;
        return no_error;
    }
    elmx_error insert(std::size_t index, double value) {
        _values.insert(index < size() ? _values.begin() + index : _values.end(), value);
        _isset = true;
        return no_error;
    }
    void erase(std::size_t index) { _values.erase(_values.begin() + index); }
    void clear() { _values.clear(); }
    void swap(c_numbers& other) noexcept {
        _values.swap(other._values);
        std::swap(_isset, other._isset);
    }

private:
    std::vector<double> _values;
    bool _isset = false;
};

// An object inside its parent, with its presence mark.
template<class T>
class c_child {
public:
    c_child() = default;
    c_child(const c_child& other)
        : _isset(other._isset) {
        if (_isset)
            _object = other._object;
    }
    c_child& operator=(const c_child&) = delete;

    const T& get() const { return _object; }
    T& present() {
        _isset = true;
        return _object;
    }
    T& object() { return _object; } // without the mark
    bool isset() const { return _isset; }
    void mark(bool isset) { _isset = isset; }
    void swap(c_child& other) {
        _object.swap(other._object);
        std::swap(_isset, other._isset);
    }

private:
    T _object;
    bool _isset = false;
};

// What all lists of owned objects share; one body for every class of objects keeps this header light.
class c_object_list {
public:
    std::size_t size() const { return _objects.size(); }
    bool empty() const { return _objects.empty(); }
    void swap(c_object_list& other) noexcept { _objects.swap(other._objects); }

protected:
    using creator = void* (*)();
    using destroyer = void (*)(void*);

    void* grow_to(std::size_t index, creator create);
    void* insert(std::size_t index, creator create);
    void erase(std::size_t index, destroyer destroy);
    void clear(destroyer destroy);

    std::vector<void*> _objects;
};

// Objects in order, owned by the list. References to them survive growth and swap().
template<class T>
class c_list : public c_object_list {
public:
    c_list() = default;
    c_list(const c_list& other)
        : c_object_list() {
        try {
            for (std::size_t i = 0; i < other.size(); ++i)
                append() = other[i];
        } catch (...) {
            clear();
            throw;
        }
    }
    c_list& operator=(const c_list&) = delete;
    ~c_list() { clear(); }

    const T& operator[](std::size_t index) const { return *static_cast<const T*>(_objects[index]); }
    T& back() { return *static_cast<T*>(_objects.back()); }
    T& grow_to(std::size_t index) { return *static_cast<T*>(c_object_list::grow_to(index, create)); }
    T& insert(std::size_t index) { return *static_cast<T*>(c_object_list::insert(index, create)); }
    T& append() { return insert(size()); }
    void erase(std::size_t index) { c_object_list::erase(index, destroy); }
    void clear() { c_object_list::clear(destroy); }

private:
    static void* create() { return new T; }
    static void destroy(void* object) { delete static_cast<T*>(object); }
};

// One alternative of a choice, which holds at most one of them at a time.
template<class T>
class c_alternative {
public:
    c_alternative() = default;
    c_alternative(const c_alternative& other)
        : _object(other ? new T(*other) : nullptr) {}
    c_alternative(c_alternative&& other) noexcept
        : _object(std::exchange(other._object, nullptr)) {}
    c_alternative& operator=(c_alternative other) noexcept {
        std::swap(_object, other._object);
        return *this;
    }
    ~c_alternative() { delete _object; }

    explicit operator bool() const { return _object != nullptr; }
    T& operator*() const { return *_object; }
    T* operator->() const { return _object; }
    void create() { *this = c_alternative(new T); }

private:
    explicit c_alternative(T* object)
        : _object(object) {}

    T* _object = nullptr;
};

} // namespace lmx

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
        : m_isset(other.m_isset) {
        if (m_isset)
            m_value = other.m_value;
    }
    c_value& operator=(const c_value&) = delete;

    result get() const { return m_value; }
    bool isset() const { return m_isset; }
    elmx_error set(T value) {
        store(std::move(value));
        m_isset = true;
        return no_error;
    }
    void store(T value) { m_value = std::move(value); } // without the mark
    void mark(bool isset) { m_isset = isset; }
    void swap(c_value& other) noexcept {
        std::swap(m_value, other.m_value);
        std::swap(m_isset, other.m_isset);
    }

private:
    T m_value{};
    bool m_isset = false;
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
        : m_isset(IsContent || other.m_isset) {
        if (m_isset)
            m_values = other.m_values;
    }
    c_numbers& operator=(const c_numbers&) = delete;

    const std::vector<double>& get() const { return m_values; }
    void reserve(std::size_t more) { m_values.reserve(size() + more); }
    void store(double value) { m_values.push_back(value); } // without the mark
    std::size_t size() const { return m_values.size(); }
    bool isset() const { return m_isset; }
    void mark(bool isset) { m_isset = isset; }

    elmx_error set(std::vector<double> values) {
        m_values = std::move(values);
        m_isset = true;
        return no_error;
    }
    elmx_error set(std::size_t index, double value) {
        if (index >= size())
            return append(value);
        m_values[index] = value;
        m_isset = true;
        return no_error;
    }
    elmx_error append(double value) {
        m_values.push_back(value);
        m_isset = true;
        return no_error;
    }
    elmx_error insert(std::size_t index, double value) {
        m_values.insert(index < size() ? m_values.begin() + index : m_values.end(), value);
        m_isset = true;
        return no_error;
    }
    void erase(std::size_t index) { m_values.erase(m_values.begin() + index); }
    void clear() { m_values.clear(); }
    void swap(c_numbers& other) noexcept {
        m_values.swap(other.m_values);
        std::swap(m_isset, other.m_isset);
    }

private:
    std::vector<double> m_values;
    bool m_isset = false;
};

// An object inside its parent, with its presence mark.
template<class T>
class c_child {
public:
    c_child() = default;
    c_child(const c_child& other)
        : m_isset(other.m_isset) {
        if (m_isset)
            m_object = other.m_object;
    }
    c_child& operator=(const c_child&) = delete;

    const T& get() const { return m_object; }
    T& present() {
        m_isset = true;
        return m_object;
    }
    T& object() { return m_object; } // without the mark
    bool isset() const { return m_isset; }
    void mark(bool isset) { m_isset = isset; }
    void swap(c_child& other) {
        m_object.swap(other.m_object);
        std::swap(m_isset, other.m_isset);
    }

private:
    T m_object;
    bool m_isset = false;
};

// What all lists of owned objects share; one body for every class of objects keeps this header light.
class c_object_list {
public:
    std::size_t size() const { return m_objects.size(); }
    bool empty() const { return m_objects.empty(); }
    void swap(c_object_list& other) noexcept { m_objects.swap(other.m_objects); }

protected:
    using creator = void* (*)();
    using destroyer = void (*)(void*);

    void* grow_to(std::size_t index, creator create);
    void* insert(std::size_t index, creator create);
    void erase(std::size_t index, destroyer destroy);
    void clear(destroyer destroy);

    std::vector<void*> m_objects;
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

    const T& operator[](std::size_t index) const { return *static_cast<const T*>(m_objects[index]); }
    T& back() { return *static_cast<T*>(m_objects.back()); }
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
        : m_object(other ? new T(*other) : nullptr) {}
    c_alternative(c_alternative&& other) noexcept
        : m_object(std::exchange(other.m_object, nullptr)) {}
    c_alternative& operator=(c_alternative other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }
    ~c_alternative() { delete m_object; }

    explicit operator bool() const { return m_object != nullptr; }
    T& operator*() const { return *m_object; }
    T* operator->() const { return m_object; }
    void create() { *this = c_alternative(new T); }

private:
    explicit c_alternative(T* object)
        : m_object(object) {}

    T* m_object = nullptr;
};

} // namespace lmx

#include "Coder.h"

#include <corvanedevice/objects.h>

#include <bit>
#include <optional>

namespace corvane {
namespace {

constexpr std::uint8_t version = 1;
constexpr int deepest = 16;

class Writer {
public:
    std::vector<std::uint8_t> bytes{version};

    void object(const Object* object) {
        if (!object)
            return tag('N');
        switch (object->type()) {
        case Type::String:
            return string(static_cast<const String*>(object));
        case Type::Number:
            return number(static_cast<const Number&>(*object));
        case Type::Data:
            return data(static_cast<const Data&>(*object));
        case Type::Array:
            return array(static_cast<const Array&>(*object));
        case Type::Dictionary:
            return dictionary(static_cast<const Dictionary&>(*object));
        default:
            return tag('N'); // instruments, commands and the like are no data
        }
    }

private:
    void tag(char letter) { bytes.push_back(static_cast<std::uint8_t>(letter)); }
    template<class T>
    void integer(T value) {
        for (int shift = (sizeof(T) - 1) * 8; shift >= 0; shift -= 8)
            bytes.push_back(static_cast<std::uint8_t>(value >> shift));
    }
    template<class Range>
    void block(char letter, const Range& range) {
        tag(letter);
        integer(static_cast<std::uint32_t>(range.size()));
        bytes.insert(bytes.end(), range.begin(), range.end());
    }
    void string(const String* string) { block('S', string->view()); }
    void data(const Data& data) { block('B', data.bytes); }
    void number(const Number& number) {
        tag(number.isInteger() ? 'I' : 'D');
        integer(number.isInteger() ? static_cast<std::uint64_t>(number.integer())
                                   : std::bit_cast<std::uint64_t>(number.real()));
    }
    void array(const Array& array) {
        tag('A');
        integer(static_cast<std::uint32_t>(array.values.size()));
        for (const auto& value : array.values)
            object(value.get());
    }
    void dictionary(const Dictionary& dictionary) {
        tag('M');
        integer(static_cast<std::uint32_t>(dictionary.entries.size()));
        for (const auto& entry : dictionary.entries) {
            string(entry.key.get());
            object(entry.value.get());
        }
    }
};

// Every step answers nothing as soon as the bytes don't hold what they announce.
class Reader {
public:
    Reader(const std::uint8_t* bytes, std::size_t length)
        : _next(bytes)
        , _end(bytes + length) {}

    using Result = std::optional<Ref<const Object>>;

    Result root() {
        if (integer<std::uint8_t>() != version)
            return {};
        Result result = object(0);
        return _next == _end ? result : Result();
    }

private:
    std::size_t left() const { return _end - _next; }

    template<class T>
    std::optional<T> integer() {
        if (left() < sizeof(T))
            return {};
        std::uint64_t value = 0;
        for (std::size_t i = 0; i < sizeof(T); ++i)
            value = value << 8 | *_next++;
        return static_cast<T>(value);
    }
    std::optional<std::string_view> block() {
        const auto length = integer<std::uint32_t>();
        if (!length || *length > left())
            return {};
        const std::string_view result(reinterpret_cast<const char*>(_next), *length);
        _next += *length;
        return result;
    }
    // Every element takes at least one byte, so a count beyond the bytes left is damage, not a reason to reserve.
    std::optional<std::uint32_t> count() {
        const auto count = integer<std::uint32_t>();
        return count && *count <= left() ? count : std::nullopt;
    }

    Result object(int depth) {
        if (depth > deepest)
            return {};
        const auto tag = integer<std::uint8_t>();
        if (!tag)
            return {};
        switch (*tag) {
        case 'N':
            return Ref<const Object>();
        case 'T':
        case 'F':
            return make<const Number>(YKIndex(*tag == 'T'));
        case 'I':
            if (const auto value = integer<std::int64_t>())
                return make<const Number>(YKIndex(*value));
            return {};
        case 'D':
            if (const auto value = integer<std::uint64_t>())
                return make<const Number>(std::bit_cast<double>(*value));
            return {};
        case 'S':
            if (const auto characters = block())
                return text(*characters);
            return {};
        case 'B':
            return data();
        case 'A':
            return array(depth);
        case 'M':
            return dictionary(depth);
        default:
            return {};
        }
    }
    Result data() {
        const auto bytes = block();
        if (!bytes)
            return {};
        auto data = make<Data>();
        data->bytes.assign(bytes->begin(), bytes->end());
        return data;
    }
    Result array(int depth) {
        const auto size = count();
        if (!size)
            return {};
        auto array = make<Array>();
        for (std::uint32_t i = 0; i < *size; ++i) {
            auto value = object(depth + 1);
            if (!value)
                return {};
            array->values.push_back(std::move(*value));
        }
        return array;
    }
    Result dictionary(int depth) {
        const auto size = count();
        if (!size)
            return {};
        auto dictionary = make<Dictionary>();
        for (std::uint32_t i = 0; i < *size; ++i) {
            if (integer<std::uint8_t>() != 'S')
                return {};
            const auto key = block();
            if (!key)
                return {};
            auto value = object(depth + 1);
            if (!value)
                return {};
            dictionary->set(text(*key).get(), value->get());
        }
        return dictionary;
    }

    const std::uint8_t* _next;
    const std::uint8_t* _end;
};

} // namespace

std::vector<std::uint8_t> encode(const Object* root) {
    Writer writer;
    writer.object(root);
    return std::move(writer.bytes);
}

Ref<const Object> decode(const std::uint8_t* bytes, std::size_t length) {
    auto result = Reader(bytes, length).root();
    return result ? std::move(*result) : Ref<const Object>();
}

} // namespace corvane

using namespace corvane;

YKDataRef YKCoderCopyEncodedDataWithRootObject(YKTypeRef object) {
    auto data = make<Data>();
    data->bytes = encode(toObject(object));
    return data.detach();
}

YKTypeRef YKCoderCopyDecodedObjectFromData(YKDataRef data) {
    return data ? decode(data->bytes.data(), data->bytes.size()).detach() : nullptr;
}

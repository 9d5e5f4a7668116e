/*
 * Makes text handles that hold proper UTF-8 and gives them out as UTF-8, wide characters or a
 * copied C string. The constructor repairs its bytes, and the later conversion to wide characters
 * relies on that. Wide input is turned into UTF-8 first. Pointers from YKUniStringToUtf8 and
 * YKUniStringToWide belong to the text, while copies are the caller's and go to
 * YKUniCStringRelease.
 */
#include "core/Text.h"

#include "core/Guard.h"

#include <bit>
#include <cstring>

namespace {

constexpr char32_t replacement = 0xFFFD;

constexpr bool isSurrogate(char32_t code) {
    return code >= 0xD800 && code <= 0xDFFF;
}

void appendUtf8(std::string& text, char32_t code) {
    if (code > 0x10FFFF || isSurrogate(code))
        code = replacement;
    if (code < 0x80) {
        text += char(code);
        return;
    }
    // The bytes after the lead carry six bits each. U+20AC needs two of them: the lead is 0xE0 |
    // 2, then come 0x82 and 0xAC.
    const int following = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    constexpr unsigned char leads[] = {0, 0xC0, 0xE0, 0xF0};
    text += char(leads[following] | (code >> (6 * following)));
    for (int i = following - 1; i >= 0; --i)
        text += char(0x80 | ((code >> (6 * i)) & 0x3F));
}

constexpr char32_t invalid = ~char32_t(0);

// Takes the next character off the text's front; invalid when the bytes there are no proper UTF-8.
char32_t takeCharacter(std::string_view& text) {
    const unsigned char lead = text.front();
    const int ones = std::countl_one(lead);
    const std::size_t length = ones == 0 ? 1 : ones;
    // A single leading one marks a following byte, which can't begin a character. The length is
    // checked before the loop reads that far.
    if (ones == 1 || ones > 4 || length > text.size())
        return invalid;
    char32_t code = length == 1 ? lead : lead & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        const unsigned char byte = text[i];
        if ((byte & 0xC0) != 0x80)
            return invalid;
        code = (code << 6) | (byte & 0x3F);
    }
    // By length, the least code that needs so many bytes. C0 80 would give 0 in two bytes, below
    // 0x80, and is refused.
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    if (code < smallest[length] || code > 0x10FFFF || isSurrogate(code))
        return invalid;
    text.remove_prefix(length);
    return code;
}

bool isUtf8(std::string_view text) {
    while (!text.empty())
        if (takeCharacter(text) == invalid)
            return false;
    return true;
}

// The text must be proper: takeCharacter leaves the front where it is when it fails, so the loop
// would not end.
std::wstring toWide(std::string_view utf8) {
    std::wstring wide;
    wide.reserve(utf8.size());
    while (!utf8.empty())
        wide += wchar_t(takeCharacter(utf8));
    return wide;
}

// Some callers hand over UTF-16 units in the wider type: their surrogate pairs are joined.
std::string toUtf8(std::wstring_view wide) {
    std::string utf8;
    utf8.reserve(wide.size());
    for (std::size_t i = 0; i < wide.size(); ++i) {
        const char32_t unit = wide[i], next = i + 1 < wide.size() ? wide[i + 1] : 0;
        const bool pair = unit >= 0xD800 && unit < 0xDC00 && next >= 0xDC00 && next <= 0xDFFF;
        // D83D and DE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600. A surrogate without its partner
        // goes on alone and becomes the replacement character.
        appendUtf8(utf8, pair ? 0x10000 + ((unit - 0xD800) << 10) + (next - 0xDC00) : unit);
        i += pair;
    }
    return utf8;
}

} // namespace

_YKUniString::_YKUniString(std::string bytes)
    : utf8(repairedUtf8(std::move(bytes))) {}

std::string repairedUtf8(std::string text) {
    if (isUtf8(text))
        return text;
    std::string repaired;
    // One bad byte has the whole text read this way, so proper sequences elsewhere in it are split
    // too. The byte must be unsigned: a negative char would become a huge code and end as the
    // replacement.
    for (const unsigned char byte : text)
        appendUtf8(repaired, byte);
    return repaired;
}

_YKUniString* YKUniStringCreate(const char* utf8) {
    return guarded<_YKUniString*>(nullptr, nullptr, [&] { return utf8 ? newText(utf8) : nullptr; });
}

_YKUniString* YKUniStringCreateFromUtf8(const char* utf8) {
    return YKUniStringCreate(utf8);
}

_YKUniString* YKUniStringCreateFromMBCS(const char* text) {
    return YKUniStringCreate(text);
}

_YKUniString* YKUniStringCreateFromWide(const wchar_t* text) {
    return guarded<_YKUniString*>(nullptr, nullptr, [&] { return text ? newText(toUtf8(text)) : nullptr; });
}

char* YKUniStringCopyCStringData(_YKUniString* text) {
    return text ? strdup(text->utf8.c_str()) : nullptr;
}

char* YKUniStringCopyCString(_YKUniString* text) {
    return YKUniStringCopyCStringData(text);
}

void YKUniCStringRelease(char* bytes) {
    std::free(bytes);
}

const wchar_t* YKUniStringToWide(_YKUniString* text) {
    return guarded<const wchar_t*>(nullptr, nullptr, [&]() -> const wchar_t* {
        if (!text)
            return nullptr;
        if (text->wide.empty())
            text->wide = toWide(text->utf8);
        return text->wide.c_str();
    });
}

const char* YKUniStringToUtf8(_YKUniString* text) {
    return text ? text->utf8.c_str() : nullptr;
}

void YKUniStringRelease(_YKUniString* text) {
    releaseHandle(text);
}

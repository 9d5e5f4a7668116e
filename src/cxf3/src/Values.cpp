/*
 * Turns values into the text they have in XML and reads them back. The append functions add to the
 * end of a string that the caller owns; the from_text() overloads overwrite value and return
 * no_error or what was wrong. A failed read can leave a partial value behind, so the result has to
 * be checked before the value is used. Dates are read through date_scanner; text beyond ASCII is
 * decoded by take_character(), and wide text is encoded by append_utf8(). No state is kept between
 * calls.
 */
#include "Values.h"

#include "cxf3/define.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>

namespace lmx {

// --- Numbers ---------------------------------------------------------------------------------------------------------

// "%.14g" with a point in every locale, and the names that XML Schema gives to the special values.
void append_number(std::string& text, double number) {
    if (std::isnan(number)) {
        text += "NaN";
    } else if (std::isinf(number)) {
        text += number < 0 ? "-INF" : "INF";
    } else {
        char digits[32];
        // 14 digits hide the noise of binary fractions: 0.1 + 0.2 is written as 0.3. A double that
        // needs more digits doesn't come back exactly.
        const auto end = std::to_chars(digits, std::end(digits), number, std::chars_format::general, 14).ptr;
        text.append(digits, end);
    }
}

namespace {

bool is_digit(char c) {
    return c >= '0' && c <= '9';
}

// A number too large or too small for a double: infinite or 0, by the place of its first digit.
double out_of_range(std::string_view text) {
    const std::size_t mark = text.find_first_of("eE");
    const std::string_view mantissa = text.substr(0, mark);
    // Without an exponent the first digit that isn't 0 decides. A 1 with 400 zeros has it at 0,
    // before the point, which counts as standing at the end, and becomes infinite. In 0. with 400
    // zeros and a 1 it comes after the point at 1, and the result is 0.
    const std::size_t first = mantissa.find_first_of("123456789");
    const std::size_t point = std::min(mantissa.find('.'), mantissa.size());
    const bool below_one = mark != text.npos ? text[mark + 1] == '-' : first > point;
    return below_one ? 0 : std::numeric_limits<double>::infinity();
}

} // namespace

elmx_error from_text(std::string_view text, double& value) {
    if (text == "INF" || text == "-INF" || text == "NaN") {
        value = text == "NaN" ? std::numeric_limits<double>::quiet_NaN() : std::numeric_limits<double>::infinity();
        if (text.front() == '-')
            value = -value;
        return no_error;
    }
    const bool negative = text.starts_with('-');
    if (negative || text.starts_with('+'))
        text.remove_prefix(1);
    value = 0;
    // from_chars() would also take inf, nan and a second minus, so only a digit or a point may
    // follow the sign. +INF is refused here as well.
    if (text.empty() || !(is_digit(text.front()) || text.front() == '.'))
        return bad_format;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // from_chars() leaves value alone in this case but sets end behind the number, so 1e400 passes
    // the last check as infinity, and -1e400 gets its sign below.
    if (error == std::errc::result_out_of_range)
        value = out_of_range(text);
    if (negative)
        value = -value;
    return error != std::errc::invalid_argument && end == text.data() + text.size() ? no_error : bad_format;
}

elmx_error from_text(std::string_view text, long long minimum, long long maximum, long long& value) {
    value = 0;
    const bool negative = text.starts_with('-');
    // from_chars() knows no plus sign, so that is cut off. A minus stays in the number, because
    // the least long long has no positive counterpart.
    const std::string_view digits = text.substr(negative || text.starts_with('+') ? 1 : 0);
    if (digits.empty() || !std::ranges::all_of(digits, is_digit))
        return bad_format;
    const std::string_view number = negative ? text : digits;
    // Only digits are left by now, so the one possible failure is overflow. The value then stops
    // at the limit of its type, and the range check judges that. A number that is merely out of
    // range is kept: 300 against 0 to 255 stays 300, with above_maximum.
    if (std::from_chars(number.data(), number.data() + number.size(), value).ec != std::errc())
        value = negative ? std::numeric_limits<long long>::min() : std::numeric_limits<long long>::max();
    return value < minimum ? below_minimum : value > maximum ? above_maximum : no_error;
}

elmx_error from_text(std::string_view text, bool& value) {
    value = text == "true" || text == "1";
    return value || text == "false" || text == "0" ? no_error : bad_format;
}

// --- Dates -----------------------------------------------------------------------------------------------------------

namespace {

void append_digits(std::string& text, int number, std::size_t width) {
    const std::string digits = std::to_string(number);
    text.append(width > digits.size() ? width - digits.size() : 0, '0');
    text += digits;
}

// Reads a date from left to right. The first part that doesn't fit spoils the whole.
class date_scanner {
public:
    explicit date_scanner(std::string_view text)
        : _text(text) {}

    bool fits() const { return _fits; }
    bool at_end() const { return _text.empty(); }
    bool take(char c) {
        if (!_text.starts_with(c))
            return false;
        _text.remove_prefix(1);
        return true;
    }
    // _fits can only go from true to false, so from_text() reads all parts in a row and asks once
    // at the end.
    void need(char c) { _fits = take(c) && _fits; }
    int number(std::size_t min_digits, std::size_t max_digits) {
        std::size_t length = 0;
        while (length < _text.size() && length < max_digits && is_digit(_text[length]))
            ++length;
        int value = 0;
        if (std::from_chars(_text.data(), _text.data() + length, value).ec == std::errc::result_out_of_range)
            value = std::numeric_limits<int>::max();
        _fits = length >= min_digits && _fits;
        _text.remove_prefix(length);
        return value;
    }
    float seconds() {
        const std::string_view start = _text;
        number(2, 2);
        if (take('.'))
            number(0, _text.size());
        float value = 0;
        // number() and take() only moved _text; the digits are now read again from start up to
        // there, fraction included. From 07.250Z comes 7.25, and the Z is left.
        std::from_chars(start.data(), _text.data(), value);
        return value;
    }

private:
    std::string_view _text;
    bool _fits = true;
};

} // namespace

void append_datetime(std::string& text, const c_datetime& time) {
    if (time.year < 0)
        text += '-';
    append_digits(text, std::abs(time.year), 4);
    text += '-';
    append_digits(text, time.month, 2);
    text += '-';
    append_digits(text, time.day, 2);
    text += 'T';
    append_digits(text, time.hour, 2);
    text += ':';
    append_digits(text, time.minute, 2);
    text += ':';

    // The general form would write 0.00005 as 5e-05, but dates in XML Schema have no exponent.
    // Below 0.001 the fixed form is used instead, which gives 0.000050.
    const bool is_tiny = time.second > 0 && time.second < 0.001f;
    char second[64];
    const auto end = std::to_chars(second, std::end(second), time.second,
                                   is_tiny ? std::chars_format::fixed : std::chars_format::general, 6)
                         .ptr;
    if (time.second < 10)
        text += '0';
    text.append(second, end);

    // utc goes before offset, and without either no zone is written. -90 minutes become -01:30;
    // the sign is written apart, since / and % would each carry it.
    if (time.utc) {
        text += 'Z';
    } else if (time.offset != 0) {
        text += time.offset < 0 ? '-' : '+';
        append_digits(text, std::abs(time.offset) / 60, 2);
        text += ':';
        append_digits(text, std::abs(time.offset) % 60, 2);
    }
}

// The form is checked, the fields are not: month 13 passes.
elmx_error from_text(std::string_view text, c_datetime& value) {
    date_scanner scanner(text);
    const bool before_christ = scanner.take('-');
    if (!before_christ)
        scanner.take('+');
    value = c_datetime();
    value.year = scanner.number(4, text.size()) * (before_christ ? -1 : 1);
    scanner.need('-');
    value.month = scanner.number(2, 2);
    scanner.need('-');
    value.day = scanner.number(2, 2);
    scanner.need('T');
    value.hour = scanner.number(2, 2);
    scanner.need(':');
    value.minute = scanner.number(2, 2);
    scanner.need(':');
    value.second = scanner.seconds();

    value.utc = scanner.take('Z');
    if (!value.utc && !scanner.at_end()) {
        // Something is left, so it must be a zone: without a minus a plus is needed, and other
        // text fails there. +05:30 gives 330 minutes, -05:30 gives -330.
        const int sign = scanner.take('-') ? -1 : 1;
        if (sign > 0)
            scanner.need('+');
        const int hours = scanner.number(2, 2);
        scanner.need(':');
        value.offset = sign * (hours * 60 + scanner.number(2, 2));
        value.utc = value.offset == 0; // a zone without offset is UTC; without the mark it would be lost on writing
    }
    return scanner.fits() && scanner.at_end() ? no_error : bad_format;
}

// --- Bytes -----------------------------------------------------------------------------------------------------------

namespace {

constexpr std::string_view base64_alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<signed char, 256> base64_values = [] {
    std::array<signed char, 256> values{};
    values.fill(-1);
    for (std::size_t i = 0; i < base64_alphabet.size(); ++i)
        values[static_cast<unsigned char>(base64_alphabet[i])] = static_cast<signed char>(i);
    return values;
}();

} // namespace

void append_base64(std::string& text, const c_binary& bytes) {
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        const std::size_t count = std::min<std::size_t>(3, bytes.size() - i);
        unsigned group = 0;
        for (std::size_t k = 0; k < 3; ++k)
            group = group << 8 | (k < count ? bytes[i + k] : 0);
        // count bytes fill count + 1 characters, and the rest is padding. The single byte 0x4D
        // gives the group 0x4D0000, whose first six-bit parts, 19 and 16, are T and Q: TQ==.
        for (std::size_t k = 0; k < 4; ++k)
            text += k <= count ? base64_alphabet[group >> (18 - 6 * k) & 63] : '=';
    }
}

// White space may stand anywhere, and nothing else behind the padding.
elmx_error from_text(std::string_view text, c_binary& value) {
    value.clear();
    value.reserve(text.size() / 4 * 3);
    std::size_t characters = 0;
    std::size_t padding = 0;
    bool is_valid = true;
    unsigned group = 0;
    for (char c : text) {
        const int six_bits = base64_values[static_cast<unsigned char>(c)];
        if (six_bits < 0) {
            padding += c == '=';
            is_valid = is_valid && (c == '=' || is_blank(c));
            continue;
        }
        is_valid = is_valid && padding == 0;
        group = group << 6 | unsigned(six_bits);
        // The first character of four completes no byte; each of the others finishes one, with 4,
        // 2 and 0 bits left over. For TQ the group is 19 << 6 | 16, which is 1232, and 1232 >> 4
        // is 0x4D. Older bits above the byte fall off in the cast.
        if (const std::size_t place = characters++ % 4)
            value.push_back(static_cast<std::uint8_t>(group >> (6 - 2 * place)));
    }
    // The limit of 2 refuses A===, which does add up to four although one character holds less
    // than a byte. An empty text is valid and gives no bytes. On bad_format the bytes decoded so
    // far stay in value.
    return is_valid && padding <= 2 && (characters + padding) % 4 == 0 && (characters > 0 || padding == 0) ? no_error
                                                                                                           : bad_format;
}

// --- Texts -----------------------------------------------------------------------------------------------------------

namespace {

constexpr char32_t not_a_character = 0xFFFFFFFF;

bool is_high_surrogate(char32_t code) {
    return code >= 0xD800 && code < 0xDC00;
}
bool is_low_surrogate(char32_t code) {
    return code >= 0xDC00 && code < 0xE000;
}
char32_t join_surrogates(char32_t high, char32_t low) {
    return 0x10000 + ((high & 0x3FF) << 10 | (low & 0x3FF));
}

// Takes one sequence off the text; surrogates are let through.
char32_t take_sequence(std::string_view& text) {
    const auto first = static_cast<unsigned char>(text.front());
    // 0x80 to 0xBF only continue a sequence, and 0xC0 and 0xC1 could only begin an ASCII character
    // written too long; length 0 turns them away. The text must not be empty here.
    const std::size_t length = first < 0x80 ? 1 : first < 0xC2 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    if (length == 0 || length > text.size())
        return not_a_character;
    char32_t code = length == 1 ? first : first & (0x7F >> length);
    for (std::size_t i = 1; i < length; ++i) {
        const auto next = static_cast<unsigned char>(text[i]);
        if ((next & 0xC0) != 0x80)
            return not_a_character;
        code = code << 6 | (next & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    // Refuses a character written with more bytes than it needs: E0 80 AF would give 0x2F, far
    // below the 0x800 where three bytes begin.
    if (code < smallest[length] || code > 0x10FFFF)
        return not_a_character;
    text.remove_prefix(length);
    return code;
}

// Takes one character off the text. Some writers store a pair of surrogates as two sequences.
char32_t take_character(std::string_view& text) {
    const char32_t code = take_sequence(text);
    if (is_low_surrogate(code))
        return not_a_character;
    if (!is_high_surrogate(code))
        return code;
    // ED A0 BD and ED B8 80 give 0xD83D and 0xDE00, joined 0x1F600. A high half at the end, or
    // before anything but a low half, is no character.
    const char32_t low = text.empty() ? not_a_character : take_sequence(text);
    return is_low_surrogate(low) ? join_surrogates(code, low) : not_a_character;
}

// What a character is written as when it can't stand for itself; ">" only where it would end a CDATA section. What XML
// has no place for, not even as a reference, is left out.
template<class Character>
const char* escape(const Character* begin, const Character* at) {
    const auto code = static_cast<char32_t>(*at);
    // The empty string is not the same as nullptr: callers append it in place of the character and
    // so drop it. code | 1 catches 0xFFFE and 0xFFFF in one test.
    if ((code < ' ' && !is_blank(static_cast<char>(code))) || (code | 1) == 0xFFFF)
        return "";
    switch (*at) {
    case '"':
        return "&quot;";
    case '\'':
        return "&apos;";
    case '&':
        return "&amp;";
    case '<':
        return "&lt;";
    case '>':
        return at - begin >= 2 && at[-1] == ']' ? "&gt;" : nullptr;
    default:
        return nullptr;
    }
}

} // namespace

static bool is_ascii(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return static_cast<signed char>(c) >= 0; });
}

bool is_utf8(std::string_view text) {
    while (!text.empty())
        if (take_character(text) == not_a_character)
            return false;
    return true;
}

elmx_error from_text(std::string_view text, std::wstring& value) {
    if (is_ascii(text)) {
        value.assign(text.begin(), text.end());
        return no_error;
    }
    value.clear();
    value.reserve(text.size());
    while (!text.empty()) {
        const char32_t code = take_character(text);
        // value keeps what was read up to here, and to_wide() returns just that, without telling
        // of the error.
        if (code == not_a_character)
            return encoding_mismatch;
        value += static_cast<wchar_t>(code);
    }
    return no_error;
}

std::wstring to_wide(std::string_view utf8) {
    std::wstring text;
    from_text(utf8, text);
    return text;
}

std::wstring latin1_to_wide(std::string_view text) {
    std::wstring wide;
    wide.reserve(text.size());
    for (char c : text)
        wide += static_cast<wchar_t>(static_cast<unsigned char>(c));
    return wide;
}

void append_utf8(std::string& text, char32_t code) {
    if (code < 0x80) {
        text += static_cast<char>(code);
        return;
    }
    // Counts the bytes after the first. 0x20AC needs 2 and becomes E2 82 AC. The range isn't
    // checked here: surrogates and codes above 0x10FFFF are the caller's to keep out.
    const int following = code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    constexpr unsigned char first_byte[] = {0, 0xC0, 0xE0, 0xF0};
    text += static_cast<char>(first_byte[following] | code >> (6 * following));
    for (int i = following - 1; i >= 0; --i)
        text += static_cast<char>(0x80 | (code >> (6 * i) & 0x3F));
}

// A text ends before the first thing that isn't a character, such as half a surrogate pair.
template<class Escape>
static void append_wide(std::string& target, std::wstring_view text, Escape escape) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        auto code = static_cast<char32_t>(text[i]);
        if (is_high_surrogate(code) && i + 1 < text.size() && is_low_surrogate(static_cast<char32_t>(text[i + 1])))
            code = join_surrogates(code, static_cast<char32_t>(text[++i]));
        if (is_high_surrogate(code) || is_low_surrogate(code) || code > 0x10FFFF)
            return;
        if (const char* entity = escape(&text[i]))
            target += entity;
        else
            append_utf8(target, code);
    }
}

std::string to_utf8(std::wstring_view text) {
    std::string utf8;
    utf8.reserve(text.size());
    append_wide(utf8, text, [](const wchar_t*) -> const char* { return nullptr; });
    return utf8;
}

void append_escaped(std::string& xml, std::wstring_view text) {
    append_wide(xml, text, [&](const wchar_t* at) { return escape(text.data(), at); });
}

void append_escaped(std::string& xml, std::string_view utf8) {
    // By reference, since escape() looks back from the address of c, and a copy wouldn't lie in
    // the text. Bytes from 0x80 up pass unchanged and unchecked.
    for (const char& c : utf8) {
        if (const char* entity = escape(utf8.data(), &c))
            xml += entity;
        else
            xml += c;
    }
}

// --- White space -----------------------------------------------------------------------------------------------------

std::string_view trim(std::string_view text) {
    while (!text.empty() && is_blank(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && is_blank(text.back()))
        text.remove_suffix(1);
    return text;
}

std::string_view next_token(std::string_view& list) {
    std::size_t begin = 0;
    while (begin < list.size() && is_blank(list[begin]))
        ++begin;
    std::size_t end = begin;
    while (end < list.size() && !is_blank(list[end]))
        ++end;
    // Empty only when nothing but blanks was left, which is how the loop in collapse() ends. From
    // "  a b" comes "a", and list becomes " b".
    const std::string_view token = list.substr(begin, end - begin);
    list.remove_prefix(end);
    return token;
}

std::string collapse(std::string_view text) {
    std::string collapsed;
    for (std::string_view token; !(token = next_token(text)).empty();) {
        if (!collapsed.empty())
            collapsed += ' ';
        collapsed += token;
    }
    return collapsed;
}

} // namespace lmx

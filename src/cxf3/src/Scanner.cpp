/*
 * Cuts XML text into tokens by moving one position, _at, forward over a text that is only viewed,
 * so the names and values handed out live no longer than that text. A caller runs skip_prolog()
 * first, since next() has no branch for a document type, and then next() until the root is closed.
 * Each call to next() sets _begin and resets _damage. The helpers that look for something consume
 * it on a match and otherwise leave _at alone, which lets the callers try one after another.
 */
#include "Scanner.h"

#include "Values.h"

#include <array>

namespace lmx {

namespace {

constexpr std::size_t npos = std::string_view::npos;

constexpr bool begins_name(char c) {
    // A byte from 0x80 up belongs to a UTF-8 sequence and counts as part of a name; the cast finds
    // it whether char is signed or not.
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == ':' || static_cast<signed char>(c) < 0;
}

constexpr std::array<bool, 256> name_characters = [] {
    std::array<bool, 256> belongs{};
    for (int c = 0; c < 256; ++c)
        belongs[c] = begins_name(static_cast<char>(c)) || (c >= '0' && c <= '9') || c == '-' || c == '.';
    return belongs;
}();

} // namespace

c_token c_scanner::fail(elmx_error damage) {
    // At the end of the text the given damage gives way to end_of_message: the text was cut off
    // rather than written wrongly.
    _damage = _at < _text.size() ? damage : end_of_message;
    return c_token::damage;
}

void c_scanner::skip_blanks() {
    while (_at < _text.size() && is_blank(_text[_at]))
        ++_at;
}

bool c_scanner::take(char c) {
    if (_at == _text.size() || _text[_at] != c)
        return false;
    ++_at;
    return true;
}

std::string_view c_scanner::take_name() {
    const std::size_t begin = _at;
    if (_at < _text.size() && begins_name(_text[_at]))
        while (_at < _text.size() && name_characters[static_cast<unsigned char>(_text[_at])])
            ++_at;
    return _text.substr(begin, _at - begin);
}

// Passes over a comment or the like; one that never ends takes the rest of the text.
bool c_scanner::skip(std::string_view opening, std::string_view closing) {
    if (!_text.substr(_at).starts_with(opening))
        return false;
    const std::size_t end = _text.find(closing, _at + opening.size());
    _at = end == npos ? _text.size() : end + closing.size();
    return true;
}

// --- Before the root -------------------------------------------------------------------------------------------------

void c_scanner::skip_prolog(std::vector<c_raw_attribute>& declaration) {
    if (_text.starts_with("<?xml") && _text.size() > 5 && is_blank(_text[5])) {
        _at = 5;
        take_attributes(declaration);
        // Back to the start, so that the loop below passes over the declaration like an
        // instruction, whether its attributes were readable or not.
        _at = 0;
    }
    while (true) {
        skip_blanks();
        if (_text.substr(_at).starts_with("<!DOCTYPE"))
            skip_doctype();
        else if (!skip("<?", "?>") && !skip("<!--", "-->"))
            return;
    }
}

// The declarations inside are passed over too, so that no entity of theirs is ever known.
void c_scanner::skip_doctype() {
    int depth = 0;
    while (_at < _text.size()) {
        if (skip("<!--", "-->") || skip("\"", "\"") || skip("'", "'"))
            continue;
        const char c = _text[_at++];
        depth += c == '<' ? 1 : c == '>' ? -1 : 0;
        if (depth == 0)
            return;
    }
}

// --- Tokens ----------------------------------------------------------------------------------------------------------

c_token c_scanner::next() {
    _damage = no_error;
    while (skip("<!--", "-->") || skip("<?", "?>")) {
    }
    _begin = _at;
    // The end is told as damage even behind a complete root, so a caller has to stop by itself
    // once the root is closed.
    if (_at == _text.size())
        return fail(end_of_message);
    if (_text[_at] != '<') {
        _at = std::min(_text.find('<', _at), _text.size());
        _value = _text.substr(_begin, _at - _begin);
        return c_token::characters;
    }
    if (skip("<![CDATA[", "]]>")) {
        if (!_text.substr(0, _at).ends_with("]]>"))
            return fail(end_of_message);
        _value = _text.substr(_begin + 9, _at - _begin - 12);
        return c_token::cdata;
    }
    ++_at;
    return take('/') ? end_tag() : start_tag();
}

c_token c_scanner::end_tag() {
    _value = take_name();
    skip_blanks();
    return take('>') && !_value.empty() ? c_token::end_tag : fail(bad_end_tag);
}

c_token c_scanner::start_tag() {
    _value = take_name();
    if (_value.empty())
        return fail(bad_xml);
    _attributes.clear();
    take_attributes(_attributes);
    _isEmptyTag = take('/');
    if (!_damage && !take('>'))
        fail(bad_start_tag);
    return c_token::start_tag; // with its damage, which is told with the element's name
}

void c_scanner::take_attributes(std::vector<c_raw_attribute>& attributes) {
    while (true) {
        const std::size_t begin = _at;
        skip_blanks();
        // Without a blank there is no further attribute: in a="1"b="2" the scan stops at b, and
        // start_tag() then misses its closing bracket.
        if (_at == begin)
            return;
        const std::string_view name = take_name();
        if (name.empty())
            return;
        skip_blanks();
        const bool has_value = take('=');
        skip_blanks();
        const char quote = _at < _text.size() ? _text[_at] : ' ';
        const bool is_quoted = has_value && (quote == '"' || quote == '\'');
        const std::size_t end = is_quoted ? _text.find(quote, _at + 1) : npos;
        if (end == npos) {
            attributes.push_back({name, {}});
            // An open quote reaches to the end of the text, so fail() tells end_of_message; for
            // a=1 the position stays at the 1 and more text follows, so the damage is
            // unreadable_attribute.
            _at = is_quoted ? _text.size() : _at;
            fail(unreadable_attribute);
            return;
        }
        attributes.push_back({name, _text.substr(_at + 1, end - _at - 1)});
        _at = end + 1;
    }
}

} // namespace lmx

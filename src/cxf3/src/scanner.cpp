/*
 * Walks once through an XML text and gives out one token for each call to next(). Tokens are views
 * into the text, which therefore has to outlive them; the attributes stay only until the next
 * start tag clears them. skip_prolog() belongs before the first next() and leaves m_at at the
 * root. Damage is kept in m_damage, and a start tag can carry it too, so a caller has to ask
 * damage() there and not look at the token alone.
 */
#include "scanner.h"

#include "values.h"

#include <array>

namespace lmx {

namespace {

constexpr std::size_t npos = std::string_view::npos;

constexpr bool begins_name(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_' || c == ':' || static_cast<signed char>(c) < 0;
}

// Built at compile time and indexed by the unsigned byte, as a negative char would reach before
// the table.
constexpr std::array<bool, 256> name_characters = [] {
    std::array<bool, 256> belongs{};
    for (int c = 0; c < 256; ++c)
        belongs[c] = begins_name(static_cast<char>(c)) || (c >= '0' && c <= '9') || c == '-' || c == '.';
    return belongs;
}();

} // namespace

c_token c_scanner::fail(elmx_error damage) {
    m_damage = m_at < m_text.size() ? damage : end_of_message;
    return c_token::damage;
}

void c_scanner::skip_blanks() {
    while (m_at < m_text.size() && is_blank(m_text[m_at]))
        ++m_at;
}

bool c_scanner::take(char c) {
    if (m_at == m_text.size() || m_text[m_at] != c)
        return false;
    ++m_at;
    return true;
}

std::string_view c_scanner::take_name() {
    const std::size_t begin = m_at;
    if (m_at < m_text.size() && begins_name(m_text[m_at]))
        while (m_at < m_text.size() && name_characters[static_cast<unsigned char>(m_text[m_at])])
            ++m_at;
    return m_text.substr(begin, m_at - begin);
}

// Passes over a comment or the like; one that never ends takes the rest of the text.
bool c_scanner::skip(std::string_view opening, std::string_view closing) {
    if (!m_text.substr(m_at).starts_with(opening))
        return false;
    const std::size_t end = m_text.find(closing, m_at + opening.size());
    m_at = end == npos ? m_text.size() : end + closing.size();
    return true;
}

// --- Before the root -------------------------------------------------------------------------------------------------

void c_scanner::skip_prolog(std::vector<c_raw_attribute>& declaration) {
    // The blank tells the declaration from an instruction such as xml-stylesheet, whose name
    // begins alike.
    if (m_text.starts_with("<?xml") && m_text.size() > 5 && is_blank(m_text[5])) {
        m_at = 5;
        take_attributes(declaration);
        m_at = 0;
    }
    while (true) {
        skip_blanks();
        if (m_text.substr(m_at).starts_with("<!DOCTYPE"))
            skip_doctype();
        else if (!skip("<?", "?>") && !skip("<!--", "-->"))
            return;
    }
}

// The declarations inside are passed over too, so that no entity of theirs is ever known.
void c_scanner::skip_doctype() {
    int depth = 0;
    while (m_at < m_text.size()) {
        if (skip("<!--", "-->") || skip("\"", "\"") || skip("'", "'"))
            continue;
        const char c = m_text[m_at++];
        // A declaration inside the document type takes the depth from 1 to 2 and back, and the
        // last closing bracket brings it to 0. Brackets in quotes or comments were passed over
        // above and don't count.
        depth += c == '<' ? 1 : c == '>' ? -1 : 0;
        if (depth == 0)
            return;
    }
}

// --- Tokens ----------------------------------------------------------------------------------------------------------

c_token c_scanner::next() {
    m_damage = no_error;
    while (skip("<!--", "-->") || skip("<?", "?>")) {
    }
    // Set behind the comments, so that begin() points at the token itself. Characters with a
    // comment in their midst come as two tokens, which the caller has to join.
    m_begin = m_at;
    if (m_at == m_text.size())
        return fail(end_of_message);
    if (m_text[m_at] != '<') {
        m_at = std::min(m_text.find('<', m_at), m_text.size());
        m_value = m_text.substr(m_begin, m_at - m_begin);
        return c_token::characters;
    }
    if (skip("<![CDATA[", "]]>")) {
        // skip() also succeeds on a section that never ends; what stands right before m_at tells
        // the two apart.
        if (!m_text.substr(0, m_at).ends_with("]]>"))
            return fail(end_of_message);
        // 9 is the length of the opening, 12 that of opening and closing together: a section of 15
        // characters holds 3.
        m_value = m_text.substr(m_begin + 9, m_at - m_begin - 12);
        return c_token::cdata;
    }
    ++m_at;
    return take('/') ? end_tag() : start_tag();
}

c_token c_scanner::end_tag() {
    m_value = take_name();
    skip_blanks();
    return take('>') && !m_value.empty() ? c_token::end_tag : fail(bad_end_tag);
}

c_token c_scanner::start_tag() {
    m_value = take_name();
    if (m_value.empty())
        return fail(bad_xml);
    m_attributes.clear();
    take_attributes(m_attributes);
    m_is_empty_tag = take('/');
    // Damage from the attributes goes first; looking for the bracket after it would replace the
    // cause with bad_start_tag.
    if (!m_damage && !take('>'))
        fail(bad_start_tag);
    return c_token::start_tag; // with its damage, which is told with the element's name
}

void c_scanner::take_attributes(std::vector<c_raw_attribute>& attributes) {
    while (true) {
        const std::size_t begin = m_at;
        skip_blanks();
        if (m_at == begin)
            return;
        const std::string_view name = take_name();
        if (name.empty())
            return;
        skip_blanks();
        const bool has_value = take('=');
        skip_blanks();
        const char quote = m_at < m_text.size() ? m_text[m_at] : ' ';
        const bool is_quoted = has_value && (quote == '"' || quote == '\'');
        const std::size_t end = is_quoted ? m_text.find(quote, m_at + 1) : npos;
        if (end == npos) {
            // Kept with an empty value, so that the name is still at hand when the damage is told.
            attributes.push_back({name, {}});
            m_at = is_quoted ? m_text.size() : m_at;
            fail(unreadable_attribute);
            return;
        }
        attributes.push_back({name, m_text.substr(m_at + 1, end - m_at - 1)});
        m_at = end + 1;
    }
}

} // namespace lmx

#include "Scanner.h"
#include "Values.h"

#include "cxf3/define.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

namespace lmx {

namespace {

// The parts of "prefix:name"; without a colon there is no prefix.
std::string_view prefix_of(std::string_view name) {
    const std::size_t colon = name.find(':');
    return name.substr(0, colon == name.npos ? 0 : colon);
}
std::string_view local_of(std::string_view name) {
    return name.substr(name.find(':') + 1);
}

// The prefix that an attribute declares: "p" for xmlns:p, "" for xmlns.
bool declares_prefix(std::string_view attribute, std::string_view& prefix) {
    if (!attribute.starts_with("xmlns") || (attribute.size() > 5 && attribute[5] != ':'))
        return false;
    prefix = attribute.size() > 5 ? local_of(attribute) : std::string_view();
    return true;
}

bool is_blank_text(std::string_view text) {
    return std::ranges::all_of(text, [](char c) { return is_blank(c); });
}

// The character that a reference such as "&lt;" or "&#xE9;" stands for; 0 when there is none. "length" is its own.
char32_t referred_character(std::string_view text, std::size_t& length) {
    constexpr std::pair<std::string_view, char> entities[] = {
        {"lt", '<'}, {"gt", '>'}, {"amp", '&'}, {"quot", '"'}, {"apos", '\''}};
    constexpr std::size_t longest = 32;
    const std::size_t end = text.substr(0, longest).find(';');
    if (end == text.npos)
        return 0;
    length = end + 1;
    std::string_view name = text.substr(1, end - 1);
    for (const auto& [entity, character] : entities)
        if (name == entity)
            return static_cast<char32_t>(character);
    if (!name.starts_with('#'))
        return 0;
    const bool is_hexadecimal = name.starts_with("#x");
    name.remove_prefix(is_hexadecimal ? 2 : 1);
    unsigned code = 0;
    const auto [rest, error] = std::from_chars(name.data(), name.data() + name.size(), code, is_hexadecimal ? 16 : 10);
    return error == std::errc() && rest == name.data() + name.size() && code <= 0x10FFFF ? code : 0;
}

} // namespace

// A text and the place that reading has come to.
struct c_xml_reader::document {
    std::string owned; // text that isn't in the caller's memory as it is
    std::string_view text;
    bool is_open = true;
    bool is_latin1 = false;
    elmx_error declaration = no_error;
    c_scanner scanner;

    std::string_view element; // the name of the current element, or of the one that ended
    std::size_t place = 0;    // where it begins
    std::size_t attribute = 0;
    int unread = 0; // start tags seen of the current element and inside it whose end is still to come
    int depth = 0;
    std::string buffer;
    std::size_t lent = 0; // bytes of namespace names that were copied to what is kept apart from the document

    struct binding {
        std::string uri;
        int depth;
    };
    std::map<std::string_view, std::vector<binding>> bindings; // of each prefix, the innermost last
    std::vector<std::string_view> declared;                    // the prefixes in the order of their declarations

    void begin();
    bool decode_utf16();
    void declare();
    void forget(int outermost_depth);
    const std::string* uri_of(std::string_view prefix) const;
    bool lend(std::size_t bytes);

    void append_plain(std::string& target, std::string_view raw) const;
    elmx_error append_resolved(std::string& target, std::string_view raw) const;
    elmx_error resolve(std::string_view raw, std::string_view& resolved);
};

// --- Opening ---------------------------------------------------------------------------------------------------------

c_xml_reader::c_xml_reader(const char* data, std::size_t length)
    : _document(std::make_unique<document>()) {
    _document->text = {data, length};
    _document->begin();
}

c_xml_reader::c_xml_reader(const std::wstring& text)
    : _document(std::make_unique<document>()) {
    _document->owned = to_utf8(text);
    _document->text = _document->owned;
    _document->begin();
    _document->declaration = no_error; // whatever encoding it names, the text has been decoded
    _document->is_latin1 = false;
}

c_xml_reader::c_xml_reader(const char* path)
    : _document(std::make_unique<document>()) {
    std::error_code ignored;
    std::ifstream file(path, std::ios::binary);
    _document->is_open = file.is_open() && !std::filesystem::is_directory(path, ignored);
    std::ostringstream content;
    content << file.rdbuf();
    _document->owned = std::move(content).str();
    _document->text = _document->owned;
    _document->begin();
}

c_xml_reader::~c_xml_reader() = default;

bool c_xml_reader::is_open() const {
    return _document->is_open;
}

void c_xml_reader::document::begin() {
    const bool is_utf16 = decode_utf16();
    if (text.starts_with("\xEF\xBB\xBF"))
        text.remove_prefix(3);
    scanner = c_scanner(text);
    std::vector<c_raw_attribute> attributes;
    scanner.skip_prolog(attributes);
    if (!text.starts_with("<?xml"))
        return;

    const auto value_of = [&](std::string_view name) {
        const auto found = std::ranges::find(attributes, name, &c_raw_attribute::name);
        return found == attributes.end() ? std::string() : std::string(found->value);
    };
    const std::string version = value_of("version");
    std::string encoding = value_of("encoding");
    std::ranges::transform(encoding, encoding.begin(), [](char c) { return c >= 'a' && c <= 'z' ? char(c - 32) : c; });
    is_latin1 = encoding == "ISO-8859-1";
    if (version.empty())
        declaration = bad_declaration;
    else if (!version.starts_with("1."))
        declaration = version_not_supported;
    else if (encoding.starts_with("UTF-16"))
        declaration = is_utf16 ? no_error : encoding_mismatch;
    else if (!encoding.empty() && encoding != "UTF-8" && encoding != "US-ASCII" && !is_latin1)
        declaration = encoding_not_supported;
}

bool c_xml_reader::document::decode_utf16() {
    const bool is_big_endian = text.starts_with("\xFE\xFF") || text.starts_with(std::string_view("\0<", 2));
    if (!is_big_endian && !text.starts_with("\xFF\xFE") && !text.starts_with(std::string_view("<\0", 2)))
        return false;
    std::wstring wide;
    wide.reserve(text.size() / 2);
    for (std::size_t i = 0; i + 1 < text.size(); i += 2) {
        const auto high = static_cast<unsigned char>(text[is_big_endian ? i : i + 1]);
        const auto low = static_cast<unsigned char>(text[is_big_endian ? i + 1 : i]);
        wide += static_cast<wchar_t>(high << 8 | low);
    }
    owned = to_utf8(wide);
    text = owned;
    return true;
}

// --- Errors ----------------------------------------------------------------------------------------------------------

elmx_error c_xml_reader::user_handle_error(elmx_error error, const std::string&, const char*, int) {
    return error;
}

elmx_error c_xml_reader::report(elmx_error error, std::string_view item, const char* file, int line) {
    _error = error;
    _errorItem = item;
    return user_handle_error(error, _errorItem, file, line);
}

std::string c_xml_reader::get_error_message() const {
    if (_error == no_error)
        return get_error_text(no_error);
    const auto line = 1 + std::ranges::count(_document->text.substr(0, _document->place), '\n');
    return "line:" + std::to_string(line) + "-'" + _errorItem + "'-" + get_error_text(_error);
}

elmx_error c_xml_reader::declaration_damage() const {
    return _document->declaration;
}

elmx_error c_xml_reader::damage() const {
    return _event == event::damage ? _document->scanner.damage() : no_error;
}

elmx_error c_xml_reader::start_tag_damage() const {
    return _document->scanner.damage();
}

// --- Namespaces ------------------------------------------------------------------------------------------------------

void c_xml_reader::document::declare() {
    for (const c_raw_attribute& attribute : scanner.attributes()) {
        std::string_view prefix;
        if (!declares_prefix(attribute.name, prefix))
            continue;
        std::string uri;
        append_resolved(uri, attribute.value);
        bindings[prefix].push_back({std::move(uri), depth});
        declared.push_back(prefix);
    }
}

void c_xml_reader::document::forget(int outermost_depth) {
    while (!declared.empty() && bindings[declared.back()].back().depth >= outermost_depth) {
        bindings[declared.back()].pop_back();
        declared.pop_back();
    }
}

// What a prefix stands for; null when it isn't declared.
const std::string* c_xml_reader::document::uri_of(std::string_view prefix) const {
    const auto found = bindings.find(prefix);
    return found == bindings.end() || found->second.empty() ? nullptr : &found->second.back().uri;
}

// A name is declared once and may be used without end. Copies of it must not outgrow the document by far.
bool c_xml_reader::document::lend(std::size_t bytes) {
    constexpr std::size_t harmless = 1 << 20, times_the_text = 16;
    lent += bytes;
    return lent <= harmless + times_the_text * text.size();
}

// --- Moving through the document -------------------------------------------------------------------------------------

void c_xml_reader::first_element() {
    arrive();
}

// Finds out what comes next in the content being read.
void c_xml_reader::arrive() {
    document& d = *_document;
    c_token token = d.scanner.next();
    while (token == c_token::characters && is_blank_text(d.scanner.text()))
        token = d.scanner.next();
    switch (token) {
    case c_token::start_tag:
        _event = event::element;
        d.element = d.scanner.text();
        d.place = d.scanner.begin();
        d.attribute = 0;
        d.unread = !d.scanner.is_empty_tag();
        d.declare();
        _localName = local_of(d.element);
        if (const std::string* uri = d.uri_of(prefix_of(d.element)))
            _uri = !_knownEnding.empty() && uri->ends_with(_knownEnding) ? _knownEnding : std::string_view(*uri);
        else
            _uri = {};
        break;
    case c_token::end_tag:
        _event = event::end;
        d.element = d.scanner.text();
        break;
    case c_token::damage:
        _event = event::damage;
        break;
    default:
        _event = event::text;
    }
}

void c_xml_reader::enter() {
    ++_document->depth;
    if (_document->unread > 0)
        arrive();
    else
        _event = event::end;
}

// Whatever is left of the content stays unread, for next() to pass over.
void c_xml_reader::leave() {
    document& d = *_document;
    if (_event != event::element)
        d.unread = 0;
    if (_event != event::end)
        ++d.unread;
    d.forget(d.depth--);
    _event = event::element;
    _localName = _uri = {}; // it has been read
}

void c_xml_reader::next() {
    document& d = *_document;
    while (d.unread > 0) {
        const c_token token = d.scanner.next();
        if (token == c_token::start_tag)
            d.unread += !d.scanner.is_empty_tag();
        else if (token == c_token::end_tag)
            --d.unread;
        if (d.scanner.damage()) {
            _event = event::damage;
            return;
        }
    }
    d.forget(d.depth);
    arrive();
}

std::string_view c_xml_reader::name() const {
    return _document->element;
}

// --- References ------------------------------------------------------------------------------------------------------

void c_xml_reader::document::append_plain(std::string& target, std::string_view raw) const {
    if (is_latin1)
        target += to_utf8(latin1_to_wide(raw));
    else
        target += raw;
}

// Nothing but the standard references is known, so nothing is ever fetched or unfolded. Others stay as they are.
elmx_error c_xml_reader::document::append_resolved(std::string& target, std::string_view raw) const {
    elmx_error error = no_error;
    while (!raw.empty()) {
        const std::size_t plain = std::min(raw.find('&'), raw.size());
        append_plain(target, raw.substr(0, plain));
        raw.remove_prefix(plain);
        if (raw.empty())
            break;
        std::size_t length = 1;
        if (const char32_t character = referred_character(raw, length)) {
            append_utf8(target, character);
        } else {
            error = entity_not_found;
            length = 1;
            target += '&';
        }
        raw.remove_prefix(length);
    }
    return error;
}

elmx_error c_xml_reader::document::resolve(std::string_view raw, std::string_view& resolved) {
    resolved = raw;
    if (!is_latin1 && raw.find('&') == raw.npos)
        return no_error;
    buffer.clear();
    const elmx_error error = append_resolved(buffer, raw);
    resolved = buffer;
    return error;
}

// --- Attributes and values -------------------------------------------------------------------------------------------

bool c_xml_reader::next_attribute() {
    const std::vector<c_raw_attribute>& attributes = _document->scanner.attributes();
    std::string_view prefix;
    while (_document->attribute < attributes.size()) {
        _attributeName = attributes[_document->attribute++].name;
        if (!declares_prefix(_attributeName, prefix))
            return true;
    }
    return false;
}

std::string_view c_xml_reader::attribute_uri() const {
    const std::string_view prefix = prefix_of(_attributeName);
    const std::string* uri = prefix.empty() ? nullptr : _document->uri_of(prefix);
    return uri ? std::string_view(*uri) : std::string_view();
}

bool c_xml_reader::attribute_is_schema_instance() const {
    return attribute_uri() == schema_instance.uri;
}

elmx_error c_xml_reader::read_attribute(std::string_view& text) {
    const document& d = *_document;
    const bool is_last = d.attribute == d.scanner.attributes().size();
    if (is_last && d.scanner.damage() == unreadable_attribute)
        return unreadable_attribute;
    if (!_document->lend(attribute_uri().size()))
        return unreadable_attribute;
    return _document->resolve(d.scanner.attributes()[d.attribute - 1].value, text);
}

// Pieces of text are joined over comments and CDATA sections. A child element ends the text.
elmx_error c_xml_reader::read_text(std::string_view& text) {
    document& d = *_document;
    if (start_tag_damage())
        return bad_start_tag;
    text = {};
    if (d.unread == 0)
        return no_error;

    elmx_error error = no_error;
    c_token token = d.scanner.next();
    if (token == c_token::characters) {
        error = d.resolve(d.scanner.text(), text);
        token = d.scanner.next();
    }
    if (token == c_token::characters || token == c_token::cdata) {
        std::string joined(text);
        for (; token == c_token::characters || token == c_token::cdata; token = d.scanner.next()) {
            if (token == c_token::cdata)
                d.append_plain(joined, d.scanner.text());
            else if (const elmx_error unknown = d.append_resolved(joined, d.scanner.text()))
                error = unknown;
        }
        d.buffer = std::move(joined);
        text = d.buffer;
    }

    if (token == c_token::damage)
        return d.scanner.damage() == end_of_message ? unreadable_value : d.scanner.damage();
    if (token == c_token::start_tag)
        d.unread += !d.scanner.is_empty_tag();
    else
        d.unread = 0;
    const bool is_end = token == c_token::end_tag && d.scanner.text() == d.element;
    return error || is_end ? error : bad_element_end;
}

// --- Elements kept whole ---------------------------------------------------------------------------------------------

// Follows the tags of an element that is to stand alone, and finds the declarations that it relies on without having
// them.
class c_xml_reader::capture {
public:
    explicit capture(const document& d)
        : _document(d) {
        open();
    }

    bool is_complete() const { return _open.empty(); }
    const std::string& declarations() const { return _declarations; }

    void open() {
        element opened{_document.scanner.text(), {}};
        std::string_view prefix;
        for (const c_raw_attribute& attribute : _document.scanner.attributes())
            if (declares_prefix(attribute.name, prefix)) {
                opened.declared.push_back(prefix);
                ++_declared[prefix];
            }
        use(prefix_of(opened.name));
        for (const c_raw_attribute& attribute : _document.scanner.attributes())
            if (!declares_prefix(attribute.name, prefix) && !prefix_of(attribute.name).empty())
                use(prefix_of(attribute.name));
        _open.push_back(std::move(opened));
        if (_document.scanner.is_empty_tag())
            close(_open.back().name);
    }
    bool close(std::string_view name) {
        if (_open.back().name != name)
            return false;
        for (std::string_view prefix : _open.back().declared)
            --_declared[prefix];
        _open.pop_back();
        return true;
    }

private:
    struct element {
        std::string_view name;
        std::vector<std::string_view> declared;
    };

    void use(std::string_view prefix) {
        const std::string* uri = _declared[prefix] == 0 ? _document.uri_of(prefix) : nullptr;
        if (!uri || (prefix.empty() && uri->empty()))
            return;
        ++_declared[prefix]; // from now on, by the outermost element
        _declarations += prefix.empty() ? " xmlns" : " xmlns:";
        _declarations += prefix;
        _declarations += "=\"";
        append_escaped(_declarations, std::string_view(*uri));
        _declarations += '"';
    }

    const document& _document;
    std::vector<element> _open;
    std::map<std::string_view, int> _declared; // prefixes, with the number of declarations around the current place
    std::string _declarations;
};

elmx_error c_xml_reader::read_element(c_any_info& element) {
    document& d = *_document;
    if (start_tag_damage())
        return unreadable_value;
    capture tags(d);
    while (!tags.is_complete()) {
        const c_token token = d.scanner.next();
        if (token == c_token::start_tag)
            tags.open();
        const bool is_wrong_end = token == c_token::end_tag && !tags.close(d.scanner.text());
        if (d.scanner.damage() || is_wrong_end)
            return unreadable_value;
    }
    d.unread = 0;
    if (!d.lend(_uri.size() + tags.declarations().size()))
        return unreadable_value;

    const std::string_view xml = d.text.substr(d.place, d.scanner.end() - d.place);
    const std::size_t name_end = 1 + d.element.size();
    element.uri = _uri;
    element.name = d.element;
    element.value = xml.substr(0, name_end);
    element.value += tags.declarations();
    d.append_plain(element.value, xml.substr(name_end));
    if (is_utf8(element.value))
        return no_error;
    element.value = to_utf8(latin1_to_wide(element.value));
    return encoding_mismatch;
}

} // namespace lmx

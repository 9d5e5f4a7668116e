/*
 * Builds an XML document as text, either in a string of the caller or in a buffer that goes to a
 * stream in pieces. An element is opened by start_tag(), takes attributes through
 * attribute_start(), value() and attribute_end(), and then needs one of the close functions:
 * close_before_value() pairs with end_value(), close_before_children() with end_children(). _level
 * counts the open parents and sets the margin. Nothing here checks this order, or that the names
 * of start and end tag match.
 */
#include "Values.h"

#include <sys/mman.h>

#include <array>
#include <locale>
#include <memory>
#include <ostream>

namespace lmx {

namespace {

constexpr std::size_t piece = 64 * 1024; // handed to a stream at once

// Page faults would be half of the time that a large document takes.
void prefer_large_pages(std::string& text) {
    constexpr std::size_t large_page = 2 << 20;
    void* start = text.data();
    std::size_t size = text.capacity();
    // std::align() moves start up to a multiple of 2 MiB and lessens size by as much, or gives
    // null if no whole page fits. 5 MiB that begin 1 MiB behind such a boundary leave 4 MiB to
    // advise on. This is only a hint; the text is the same if the system declines it.
    if (std::align(large_page, large_page, start, size))
        madvise(start, size / large_page * large_page, MADV_HUGEPAGE);
}

} // namespace

c_xml_writer::c_xml_writer(std::ostream& stream, int options, std::string indent, std::string newline)
    : _text(_buffer)
    , _stream(&stream)
    , _indent(std::move(indent))
    , _newline(std::move(newline)) {
    // The stream keeps this locale after the writer is gone.
    stream.imbue(std::locale::classic());
    start(options);
}

c_xml_writer::c_xml_writer(std::string& target, int options, std::string indent, std::string newline)
    : _text(target)
    , _indent(std::move(indent))
    , _newline(std::move(newline)) {
    start(options);
}

c_xml_writer::~c_xml_writer() {
    try {
        // The result is lost here; a caller who wants to know of a failed write has to call
        // flush() before.
        flush();
    } catch (...) { // a stream that throws has said so before
    }
}

void c_xml_writer::start(int options) {
    if (!(options & include_xml_decl))
        return;
    _text += "<?xml version=\"1.0\" encoding=\"UTF-8\"";
    if (options & include_standalone)
        _text += " standalone=\"yes\"";
    _text += "?>";
    _text += _newline;
}

bool c_xml_writer::flush() {
    if (!_stream)
        return true;
    _stream->write(_text.data(), static_cast<std::streamsize>(_text.size()));
    // Cleared even after a failed write. Offsets from attribute_start() lose their meaning here,
    // so no attribute may be open.
    _text.clear();
    return _stream->good();
}

// --- Errors ----------------------------------------------------------------------------------------------------------

elmx_error c_xml_writer::user_handle_error(elmx_error error, const std::string&, const char*, int) {
    return error;
}

elmx_error c_xml_writer::report(elmx_error error, std::string_view item, const char* file, int line) {
    _error = error;
    _errorItem = item;
    return user_handle_error(error, _errorItem, file, line);
}

std::string c_xml_writer::get_error_message() const {
    return "'" + _errorItem + "'-" + get_error_text(_error);
}

// --- Tags and lines --------------------------------------------------------------------------------------------------

void c_xml_writer::nest() {
    const std::size_t width = _indent.size() * static_cast<std::size_t>(_level);
    // _margin only grows, and the part needed is copied from it: an indent of two blanks at level
    // 3 takes 6 characters. With an empty indent the width is 0 and the loop doesn't run.
    while (_margin.size() < width)
        _margin += _indent;
    _text.append(_margin, 0, width);
}

// A stream gets its text in pieces. A text in memory grows in few large steps: what is reserved and not written to
// costs next to nothing, moving a large document does.
void c_xml_writer::end_line() {
    _text += _newline;
    if (_stream && _text.size() > piece) {
        flush();
    } else if (_text.capacity() - _text.size() < piece) {
        _text.reserve(8 * _text.capacity() + piece);
        prefer_large_pages(_text);
    }
}

void c_xml_writer::start_tag(std::string_view name) {
    nest();
    _text += '<';
    _text += name;
}

void c_xml_writer::start_tag(std::string_view name, const c_namespace& space) {
    start_tag(name);
    // Only the first tag that comes with a namespace declares the prefixes, and later ones rely on
    // it, so that tag has to enclose them all.
    if (_declared)
        return;
    _declared = true;
    for (const c_namespace& declared : {space, schema_instance}) {
        _text += " xmlns:";
        _text += declared.prefix;
        _text += "=\"";
        _text += declared.uri;
        _text += '"';
    }
}

std::size_t c_xml_writer::attribute_start(std::string_view name) {
    _text += ' ';
    _text += name;
    _text += "=\"";
    return _text.size();
}

// Every reader turns line breaks and tabs in attributes into blanks, unless they are references.
void c_xml_writer::attribute_end(std::size_t begin) {
    // The search begins at the value, so that line breaks between earlier tags stay as they are. A
    // line feed becomes a reference to character 10, which holds nothing that the next search
    // could find.
    while ((begin = _text.find_first_of("\t\n\r", begin)) != _text.npos)
        _text.replace(begin, 1, "&#" + std::to_string(_text[begin]) + ';');
    _text += '"';
}

void c_xml_writer::close_empty() {
    _text += "/>";
    end_line();
}

void c_xml_writer::close_before_value() {
    _text += '>';
}

void c_xml_writer::close_before_children() {
    _text += '>';
    end_line();
    ++_level;
}

void c_xml_writer::end_value(std::string_view name) {
    _text += "</";
    _text += name;
    _text += '>';
    end_line();
}

void c_xml_writer::end_children(std::string_view name) {
    // Lowered before nest(), so that the end tag gets the same margin as its start tag.
    --_level;
    nest();
    end_value(name);
}

void c_xml_writer::raw_line(std::string_view xml) {
    nest();
    _text += xml;
    end_line();
}

// --- Values ----------------------------------------------------------------------------------------------------------

void c_xml_writer::value(std::wstring_view text) {
    append_escaped(_text, text);
}

void c_xml_writer::value(std::string_view utf8) {
    append_escaped(_text, utf8);
}

void c_xml_writer::value(double number) {
    append_number(_text, number);
}

void c_xml_writer::value(const std::vector<double>& numbers) {
    for (const double& number : numbers) {
        // Compares places, not numbers, so equal numbers still get a blank between them. An empty
        // list writes nothing.
        if (&number != numbers.data())
            _text += ' ';
        append_number(_text, number);
    }
}

void c_xml_writer::value(bool flag) {
    _text += flag ? "true" : "false";
}

void c_xml_writer::value(int number) {
    _text += std::to_string(number);
}

void c_xml_writer::value(const c_datetime& time) {
    append_datetime(_text, time);
}

void c_xml_writer::value(const c_binary& bytes) {
    append_base64(_text, bytes);
}

} // namespace lmx

/*
 * Builds XML text by appending to one string, either the caller's own or a buffer that goes to a
 * stream in pieces. A tag is written in steps: start_tag leaves it open for attributes, one of the
 * close methods ends it, and end_value or end_children writes the end tag. These calls share the
 * level of nesting, so a close_before_children has to be matched by an end_children.
 */
#include "values.h"

#include <array>
#include <locale>
#include <ostream>

namespace lmx {

namespace {
constexpr std::size_t piece = 64 * 1024; // handed to a stream at once
}

c_xml_writer::c_xml_writer(std::ostream& stream, int options, std::string indent, std::string newline)
    : m_text(m_buffer)
    , m_stream(&stream)
    , m_indent(std::move(indent))
    , m_newline(std::move(newline)) {
    // The text is UTF-8 already, and the classic locale keeps a file stream from converting its
    // bytes. The caller's stream keeps that locale afterwards.
    stream.imbue(std::locale::classic());
    start(options);
}

c_xml_writer::c_xml_writer(std::string& target, int options, std::string indent, std::string newline)
    : m_text(target)
    , m_indent(std::move(indent))
    , m_newline(std::move(newline)) {
    start(options);
}

// Sends what has gathered since the last flush. The result is lost here, so a caller who needs it
// calls flush first.
c_xml_writer::~c_xml_writer() {
    try {
        flush();
    } catch (...) { // a stream that throws has said so before
    }
}

void c_xml_writer::start(int options) {
    if (!(options & include_xml_decl))
        return;
    m_text += "<?xml version=\"1.0\" encoding=\"UTF-8\"";
    if (options & include_standalone)
        m_text += " standalone=\"yes\"";
    m_text += "?>";
    m_text += m_newline;
}

bool c_xml_writer::flush() {
    if (!m_stream)
        return true;
    m_stream->write(m_text.data(), static_cast<std::streamsize>(m_text.size()));
    // Cleared even when the write failed: that piece is not offered again, and the stream's state
    // tells of the failure.
    m_text.clear();
    return m_stream->good();
}

// --- Errors ----------------------------------------------------------------------------------------------------------

elmx_error c_xml_writer::user_handle_error(elmx_error error, const std::string&, const char*, int) {
    return error;
}

elmx_error c_xml_writer::report(elmx_error error, std::string_view item, const char* file, int line) {
    m_error = error;
    // Stored before the handler runs, so that get_error_message already speaks of this error
    // there.
    m_error_item = item;
    return user_handle_error(error, m_error_item, file, line);
}

std::string c_xml_writer::get_error_message() const {
    return "'" + m_error_item + "'-" + get_error_text(m_error);
}

// --- Tags and lines --------------------------------------------------------------------------------------------------

void c_xml_writer::nest() {
    // With an indent of two spaces and level 3 the width is 6. The margin grows as needed and
    // serves lower levels by its first characters; an empty indent gives width 0 and skips the
    // loop.
    const std::size_t width = m_indent.size() * static_cast<std::size_t>(m_level);
    while (m_margin.size() < width)
        m_margin += m_indent;
    m_text.append(m_margin, 0, width);
}

// A stream gets its text in pieces. A text in memory grows in few large steps: what is reserved and not written to
// costs next to nothing, moving a large document does.
void c_xml_writer::end_line() {
    m_text += m_newline;
    // With a capacity of 100,000 and 40,000 of it free, the second branch asks for 865,536.
    if (m_stream && m_text.size() > piece)
        flush();
    else if (m_text.capacity() - m_text.size() < piece)
        m_text.reserve(8 * m_text.capacity() + piece);
}

void c_xml_writer::start_tag(std::string_view name) {
    nest();
    m_text += '<';
    m_text += name;
}

void c_xml_writer::start_tag(std::string_view name, const c_namespace& space) {
    start_tag(name);
    // The declarations stand on the first element started this way and hold for what is nested in
    // it, so that has to be the root.
    if (m_declared)
        return;
    m_declared = true;
    for (const c_namespace& declared : {space, schema_instance}) {
        m_text += " xmlns:";
        m_text += declared.prefix;
        m_text += "=\"";
        m_text += declared.uri;
        m_text += '"';
    }
}

void c_xml_writer::attribute_start(std::string_view name) {
    m_text += ' ';
    m_text += name;
    m_text += "=\"";
}

void c_xml_writer::close_empty() {
    m_text += "/>";
    end_line();
}

void c_xml_writer::close_before_value() {
    m_text += '>';
}

void c_xml_writer::close_before_children() {
    m_text += '>';
    end_line();
    ++m_level;
}

void c_xml_writer::end_value(std::string_view name) {
    m_text += "</";
    m_text += name;
    m_text += '>';
    end_line();
}

void c_xml_writer::end_children(std::string_view name) {
    // Lowered before the indent is written, so that the end tag stands under its start tag.
    --m_level;
    nest();
    end_value(name);
}

void c_xml_writer::raw_line(std::string_view xml) {
    nest();
    m_text += xml;
    end_line();
}

// --- Values ----------------------------------------------------------------------------------------------------------

void c_xml_writer::value(std::wstring_view text) {
    append_escaped(m_text, text);
}

void c_xml_writer::value(std::string_view utf8) {
    append_escaped(m_text, utf8);
}

void c_xml_writer::value(double number) {
    append_number(m_text, number);
}

void c_xml_writer::value(const std::vector<double>& numbers) {
    for (const double& number : numbers) {
        // The address tells the first number from the others; comparing values would lose the
        // space before a repeated one.
        if (&number != numbers.data())
            m_text += ' ';
        append_number(m_text, number);
    }
}

void c_xml_writer::value(bool flag) {
    m_text += flag ? "true" : "false";
}

void c_xml_writer::value(int number) {
    m_text += std::to_string(number);
}

void c_xml_writer::value(const c_datetime& time) {
    append_datetime(m_text, time);
}

void c_xml_writer::value(const c_binary& bytes) {
    append_base64(m_text, bytes);
}

} // namespace lmx

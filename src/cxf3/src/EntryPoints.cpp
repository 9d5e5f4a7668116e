/*
 * Writes a document to a stream, a string or a file, and frames the reading of one, from finding
 * its root to leaving an element at its end. The class of the document stays unknown here: marshal
 * is a function that gets the object as a bare pointer. Problems in reading go through the
 * reader's report, whose answer decides whether the caller sees an error.
 */
#include "cxf3/define.h"

#include <filesystem>
#include <fstream>

namespace lmx {

const char* get_error_text(elmx_error error) {
    switch (error) {
#define LMX_CASE(name, code, text)                                                                                     \
    case name:                                                                                                         \
        return text;
        LMX_ERRORS(LMX_CASE)
#undef LMX_CASE
    }
    // Reached by a value that is none of the listed errors.
    return "";
}

// A stream that fails, as on a full disk, has cut the document short.
elmx_error marshal_document(const void* object, c_root_writer marshal, std::ostream& stream) {
    c_xml_writer writer(stream);
    const elmx_error error = marshal(object, writer);
    const bool is_complete = writer.flush();
    // An error of marshal goes first; a failed flush turns a success into undefined_error.
    return error || is_complete ? error : undefined_error;
}

elmx_error marshal_document(const void* object, c_root_writer marshal, std::string* text) {
    std::string xml;
    c_xml_writer writer(xml);
    const elmx_error error = marshal(object, writer);
    // On failure the caller's text stays as it was.
    if (!error)
        *text = std::move(xml);
    return error;
}

elmx_error marshal_document(const void* object, c_root_writer marshal, const char* path) {
    // Opening empties an existing file, so its old content is gone even if marshal fails.
    std::ofstream file(path);
    if (!file.is_open())
        return file_not_opened;
    elmx_error error = marshal_document(object, marshal, file);
    // Closing writes out what is still buffered and may fail, so fail() is asked after it.
    file.close();
    if (!error && file.fail())
        error = undefined_error;
    std::error_code ignored;
    if (error && std::filesystem::is_regular_file(path, ignored)) // and never a device
        std::filesystem::remove(path, ignored);
    return error;
}

elmx_error find_root(c_xml_reader& reader, const c_namespace& space, std::string_view local_name) {
    if (const elmx_error damage = reader.declaration_damage())
        if (const elmx_error error = reader.report(damage, "xml"))
            return error;
    reader.first_element();
    const bool is_text = reader.current() == c_xml_reader::event::text;
    if (const elmx_error damage = is_text ? bad_xml : reader.damage())
        return reader.report(damage, reader.name());
    if (!reader.at(space, local_name))
        return reader.report(element_not_found, reader.name());
    return no_error;
}

elmx_error end_element(c_xml_reader& reader, std::string_view name) {
    const bool is_end = reader.current() == c_xml_reader::event::end && reader.name() == name;
    // Damage isn't reported here; CustomResources::unmarshal, for one, has done so before it
    // calls.
    if (!is_end && reader.current() != c_xml_reader::event::damage)
        if (const elmx_error error = reader.report(bad_element_end, name))
            return error;
    reader.leave();
    return no_error;
}

} // namespace lmx

#pragma once

#include <cstddef>
#include <cstdint>
#include <iosfwd>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// The XML runtime under the document classes: result codes, value types, writer and reader. Whoever only fills and
// reads documents needs the codes, the value types and perhaps a reader of their own (see c_xml_reader).
namespace lmx {

// clang-format off
#define LMX_ERRORS(E)                                                            \
    E(no_error, 0, "No Error")                                                   \
    E(file_not_opened, 1, "Unable to open file")                                 \
    E(all_cardinality, 2, "Violation of xs:all cardinality constraints")         \
    E(attribute_repeated, 3, "Attribute has already been read")                  \
    E(attributes_in_compositor, 4, "Attributes found in anonymous compositor")   \
    E(bad_xml, 5, "XML badly formed")                                            \
    E(encoding_not_supported, 6, "XML character encoding not supported")         \
    E(bad_choice, 7, "Inappropriate choice option selected")                     \
    E(bad_comment, 8, "Badly formed comment")                                    \
    E(bad_dtd, 9, "Badly formed DTD")                                            \
    E(bad_element_end, 10, "Bad end of element")                                 \
    E(bad_start_tag, 11, "Bad start tag end")                                    \
    E(bad_end_tag, 12, "Syntax error in end tag")                                \
    E(bad_declaration, 13, "Bad XML Decl spec")                                  \
    E(version_not_supported, 14, "Unsupported XML version")                      \
    E(encoding_mismatch, 15, "Mis-match between specified char encoding and read bytes") \
    E(element_not_found, 16, "Element not found")                                \
    E(external_entity, 17, "Reference to external entity")                       \
    E(fraction_digits, 18, "Fraction digits exceeded")                           \
    E(too_long, 19, "Length too long")                                           \
    E(too_short, 20, "Length too short")                                         \
    E(element_missing, 21, "Mandatory element missing")                          \
    E(no_pattern_matched, 22, "No pattern matched")                              \
    E(not_well_formed, 23, "Not well formed")                                    \
    E(recursive_entity, 24, "Recursive entity definition")                       \
    E(attribute_missing, 25, "Required attribute(s) missing")                    \
    E(too_many_elements, 26, "Element instances exceeds maxOccurs")              \
    E(total_digits, 27, "Total digits exceeded")                                 \
    E(unreadable_attribute, 28, "Unable to read attribute value")                \
    E(unreadable_value, 29, "Unable to read element value")                      \
    E(unknown_in_all, 30, "Unknown element in xs:all")                           \
    E(unknown_element, 31, "Unknown element in complexContent")                  \
    E(unexpected_empty, 32, "Unexpected empty element")                          \
    E(unexpected_entity, 33, "Unexpected entity")                                \
    E(end_of_message, 34, "Unexpected end of message")                           \
    E(bad_format, 35, "Invalid value format for this type")                      \
    E(above_maximum, 36, "Value greater than specified maximum")                 \
    E(below_minimum, 37, "Value less than specified minimum")                    \
    E(not_enumerated, 38, "Value does not match enumerations")                   \
    E(unexpected_attribute, 39, "Unexpected attribute")                          \
    E(nil_not_empty, 40, "Nilled element body not empty")                        \
    E(entity_not_found, 41, "Entity not found")                                  \
    E(undefined_error, 42, "Undefined error")                                    \
    E(not_fixed_value, 43, "Value does not match specified fixed constraint")    \
    E(unknown_type, 44, "Unknown xsi:type")                                      \
    E(type_not_set, 45, "Type not set")                                          \
    E(occurs_error, 46, "min/max occurs error on marshaling")                    \
    E(user_error_1, 1000, "User defined error 1")                                \
    E(user_error_2, 1001, "User defined error 2")                                \
    E(user_error_3, 1002, "User defined error 3")                                \
    E(user_error_4, 1003, "User defined error 4")                                \
    E(user_error_5, 1004, "User defined error 5")                                \
    E(user_error_6, 1005, "User defined error 6")                                \
    E(user_error_7, 1006, "User defined error 7")                                \
    E(user_error_8, 1007, "User defined error 8")                                \
    E(user_error_9, 1008, "User defined error 9")
// clang-format on

// The result of everything that reads or writes. 0 is success, so "if (error)" asks for a failure.
#define LMX_ENUMERATOR(name, code, text) name = code,
enum elmx_error : int { LMX_ERRORS(LMX_ENUMERATOR) };
#undef LMX_ENUMERATOR

// The text of a code; empty for a number that is none.
const char* get_error_text(elmx_error error);

// A date and time of XML Schema. An offset of 0 without the UTC mark means that no time zone was given.
struct c_datetime {
    int year = 1;
    int month = 0;
    int day = 0;
    int hour = 0;
    int minute = 0;
    float second = 0;
    int offset = 0; // of the time zone, in minutes east
    bool utc = false;

    bool operator==(const c_datetime&) const = default;
};

// A block of bytes, base64 in XML.
using c_binary = std::vector<std::uint8_t>;

// Content of a namespace that isn't ours, kept as it was written (UTF-8): an attribute with its value, or an element
// with its whole XML text.
struct c_any_info {
    std::string uri;
    std::string name;
    std::string value;
};

// Texts are wide in memory, one character per code point, and UTF-8 in XML. Bytes that aren't UTF-8 end the text.
std::wstring to_wide(std::string_view utf8);
std::string to_utf8(std::wstring_view text);

// The namespace that a family of classes belongs to, with the prefix it is written with.
struct c_namespace {
    std::string_view prefix;
    std::string_view uri;
};
inline constexpr c_namespace schema_instance{"xsi", "http://www.w3.org/2001/XMLSchema-instance"};

// Writes one document. The element writers of the classes decide its content; this class knows how lines, tags and
// values look. Text is collected and handed over in large pieces, at the latest by flush() or the destructor.
class c_xml_writer {
public:
    enum options { no_options = 0, include_xml_decl = 1, include_standalone = 2 };

    explicit c_xml_writer(std::ostream& stream, int options = include_xml_decl, std::string indent = "\t",
                          std::string newline = "\n");
    explicit c_xml_writer(std::string& target, int options = include_xml_decl, std::string indent = "\t",
                          std::string newline = "\n");
    c_xml_writer(const c_xml_writer&) = delete;
    c_xml_writer& operator=(const c_xml_writer&) = delete;
    virtual ~c_xml_writer();

    // Hands the collected text to the stream; false when the stream has failed.
    bool flush();

    // Asked about every error; 0 lets writing go on.
    virtual elmx_error user_handle_error(elmx_error error, const std::string& item, const char* file, int line);
    std::string get_error_message() const;

    // For element writers.
    elmx_error report(elmx_error error, std::string_view item, const char* file = __builtin_FILE(),
                      int line = __builtin_LINE());
    void start_tag(std::string_view name, const c_namespace& space); // "<name" and, once, the declarations
    void start_tag(std::string_view name);                           // the same for what never is a root
    template<class Value>
    void attribute(std::string_view name, const Value& content) {
        const std::size_t begin = attribute_start(name);
        value(content);
        attribute_end(begin);
    }
    void close_empty();                       // "/>"
    void close_before_value();                // ">", the value follows on the same line
    void close_before_children();             // ">", the children follow one level deeper
    void end_value(std::string_view name);    // "</name>" behind a value
    void end_children(std::string_view name); // "</name>" on a line of its own
    void raw_line(std::string_view xml);      // finished XML on a line of its own

    void value(std::wstring_view text);
    void value(const std::wstring& text) { value(std::wstring_view(text)); }
    void value(std::string_view utf8); // with the same escapes
    void value(double number);
    void value(const std::vector<double>& numbers);
    void value(bool flag);
    void value(int number);
    void value(const c_datetime& time);
    void value(const c_binary& bytes);

private:
    void start(int options);
    std::size_t attribute_start(std::string_view name);
    void attribute_end(std::size_t begin);
    void nest();
    void end_line();

    std::string _buffer;
    std::string& _text; // the buffer of a stream, or the caller's text
    std::ostream* _stream = nullptr;
    std::string _indent;
    std::string _margin; // the indent string as often as it was needed so far
    std::string _newline;
    int _level = 0;
    bool _declared = false;
    elmx_error _error = no_error;
    std::string _errorItem;
};

// Reads one document from memory (the bytes must stay), a file or a decoded text.
//
// By default the first error ends reading. A reader that forgives some of them derives from this class:
//
//     class lenient_reader : public lmx::c_xml_reader {
//         using c_xml_reader::c_xml_reader;
//         lmx::elmx_error user_handle_error(lmx::elmx_error error, const std::string&, const char*, int) override {
//             return error == lmx::below_minimum ? lmx::no_error : error;
//         }
//     };
//
//     lenient_reader reader(text.data(), text.size());
//     reader.skip_unknown_elements();
//     cc::CxF document;
//     lmx::elmx_error error = document.unmarshal(reader);
//
// A forgiven value is stored as it was read. A forgiven encoding_mismatch takes the text as Latin-1.
class c_xml_reader {
public:
    c_xml_reader(const char* data, std::size_t length);
    explicit c_xml_reader(const char* path);
    explicit c_xml_reader(const std::wstring& text);
    c_xml_reader(const c_xml_reader&) = delete;
    c_xml_reader& operator=(const c_xml_reader&) = delete;
    virtual ~c_xml_reader();

    bool is_open() const; // false when the file couldn't be opened

    // Pass over elements that a class doesn't know instead of refusing the document.
    void skip_unknown_elements() { _skipUnknown = true; }

    // For a namespace of which only the end of its address is fixed: every address that ends so counts as this one.
    void know_by_ending(const c_namespace& space) { _knownEnding = space.uri; }

    // Asked about every error; 0 forgives it, and reading goes on.
    virtual elmx_error user_handle_error(elmx_error error, const std::string& item, const char* file, int line);
    std::string get_error_message() const; // of the last error, with its line

    // For element readers. The reader stands at an event of the current content: the start of an element, text, the
    // end of the content, or the place where the document is damaged.
    enum class event { element, text, end, damage };

    elmx_error report(elmx_error error, std::string_view item, const char* file = __builtin_FILE(),
                      int line = __builtin_LINE());

    elmx_error declaration_damage() const; // what is wrong before the document's root
    void first_element();                  // the root
    event current() const { return _event; }
    bool at(const c_namespace& space, std::string_view local_name) const {
        return _event == event::element && _localName == local_name && _uri == space.uri;
    }
    bool at_other_than(const c_namespace& space) const { return _event == event::element && _uri != space.uri; }
    std::string_view name() const; // of the element, as written
    bool skips_unknown() const { return _skipUnknown; }

    elmx_error damage() const;           // why the document can't be read on from here
    elmx_error start_tag_damage() const; // the same for the current element's start tag

    bool next_attribute(); // of the current element; namespace declarations are passed over
    std::string_view attribute_name() const { return _attributeName; }
    std::string_view attribute_uri() const; // empty without a prefix
    bool attribute_is_schema_instance() const;

    // Values with their references resolved; valid until the next one is read.
    elmx_error read_attribute(std::string_view& text);
    elmx_error read_text(std::string_view& text);
    elmx_error read_element(c_any_info& element); // whole, able to stand alone

    void enter(); // to the first event inside the current element
    void leave(); // back to the element whose content was read
    void next();  // to the event behind the current element

private:
    struct document;
    class capture;
    void arrive();

    std::unique_ptr<document> _document;
    event _event = event::end;
    std::string_view _localName;
    std::string_view _uri;
    std::string_view _knownEnding;
    std::string_view _attributeName;
    bool _skipUnknown = false;
    elmx_error _error = no_error;
    std::string _errorItem;
};

// The entry points of the classes as functions: marshal(document, target), unmarshal(&document, source).
template<class T, class Target>
elmx_error marshal(const T& object, Target&& target) {
    return object.marshal(target);
}
template<class T>
elmx_error unmarshal(T* object, const char* data, std::size_t length) {
    return object->unmarshal(data, length);
}
template<class T>
elmx_error unmarshal(T* object, const char* path) {
    return object->unmarshal(path);
}

} // namespace lmx

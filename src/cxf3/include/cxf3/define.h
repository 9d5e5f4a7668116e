/*
 * Generates the member functions of document classes from a table of rows that a class supplies as
 * the macro ROWS. ROWS takes the name of another macro and applies it to its rows (kind, type, X),
 * so the same table yields the visitor calls, the member swaps and the mask of shapes. The
 * generated visit() is the centre: copying, preparing, releasing and checking an object run small
 * visitors through it, while reading and writing hand the object to templates in lmx. LMX_PREFIX
 * is used where a LMX_DEFINE macro is expanded, so it has to be defined by then and match the
 * prefix of the class's xml_namespace.
 */
#pragma once

#include "marshal.h"
#include "members.h"
#include "unmarshal.h"

// Defines the functions of document classes. Only the source files that define classes include this header:
//
//     #define LMX_PREFIX "cc"                  // the prefix of the namespace's xml_namespace
//     LMX_DEFINE_DOCUMENT(cc, Tag, CC_Tag)     // at file scope, after the class
//
// Classes of another XML namespace live in a C++ namespace of their own, with an xml_namespace of theirs. To keep an
// object in a document, write it without declaration and line ends and give the text to an inner_CustomResources:
//
//     lmx::c_xml_writer writer(xml, lmx::c_xml_writer::no_options, "", "");
//     object.marshal(writer, "x:Name");

// clang-format off

// ---------------------------------------------------------------------------------------------------------------------
// Rows for visit() and swap()

#define LMX_NAME(X)                                                                                                    \
    lmx::c_name{LMX_PREFIX ":" #X, #X}

// Turns a row into one more term of an && chain, so rows are visited in table order and the first
// call that returns false ends the visit. The kind is pasted onto LMX_VISIT_ to find the macro
// below: a row (child, T, Tag) becomes "&& visitor.child(self.m_Tag, ...)". A new kind therefore
// needs its own LMX_VISIT_ macro here.
#define LMX_VISIT(kind, type, X) && visitor.LMX_VISIT_##kind(type, X)

// The type column travels as an empty-braced tag object, so a visitor learns the XML type from the
// argument's C++ type, apart from the member itself. Attributes are passed under their bare name,
// while elements get a c_name with both spellings: with the prefix "cc", Tag gives "cc:Tag" and
// "Tag".
#define LMX_VISIT_attribute(type, X) attribute(lmx::types::type{}, self.m_##X, #X, lmx::required)
#define LMX_VISIT_optional_attribute(type, X) attribute(lmx::types::type{}, self.m_##X, #X, lmx::optional)
// The texts column is dropped in the enumerated kinds: the visitor sees the common tag
// lmx::types::enumerated and has to get the permitted texts from elsewhere, such as the member.
#define LMX_VISIT_enumerated_attribute(texts, X) LMX_VISIT_attribute(enumerated, X)
#define LMX_VISIT_element(type, X) element(lmx::types::type{}, self.m_##X, LMX_NAME(X), lmx::required)
#define LMX_VISIT_optional_element(type, X) element(lmx::types::type{}, self.m_##X, LMX_NAME(X), lmx::optional)
#define LMX_VISIT_enumerated_element(texts, X) LMX_VISIT_element(enumerated, X)
#define LMX_VISIT_optional_enumerated_element(texts, X) LMX_VISIT_optional_element(enumerated, X)
// For a visitor this is the same as an optional element; the separate kind has no effect on the
// call. It still matters to LMX_SHAPE, which uses the kind's own name.
#define LMX_VISIT_number_element(type, X) LMX_VISIT_optional_element(type, X)
// Content has no name and no occurrence to pass, because the value is the text of the element that
// the object itself stands for.
#define LMX_VISIT_content(type, X) content(lmx::types::type{}, self.m_##X)
#define LMX_VISIT_enumerated_content(texts, X) LMX_VISIT_content(enumerated, X)
#define LMX_VISIT_number_content(type, X) LMX_VISIT_content(type, X)
// Members that are classes need no type tag: T is unused here, and the visitor deduces the class
// from the member it is given.
#define LMX_VISIT_child(T, X) child(self.m_##X, LMX_NAME(X), lmx::required)
#define LMX_VISIT_optional_child(T, X) child(self.m_##X, LMX_NAME(X), lmx::optional)
#define LMX_VISIT_group(T, X) group(self.m_##X)
// The two list kinds, like the two group list kinds below, differ in nothing but the occurrence,
// so changing a row from one to the other changes the rule for an empty list and not how entries
// are named.
#define LMX_VISIT_list(T, X) list(self.m_##X, LMX_NAME(X), lmx::optional)
#define LMX_VISIT_filled_list(T, X) list(self.m_##X, LMX_NAME(X), lmx::required)
#define LMX_VISIT_group_list(T, X) group_list(self.m_##X, lmx::optional)
#define LMX_VISIT_filled_group_list(T, X) group_list(self.m_##X, lmx::required)
#define LMX_VISIT_one(T, X) one(self, self.E##X, self.u.m_##X, LMX_NAME(X))
#define LMX_VISIT_several(T, X) several(self, self.E##X, self.u.m_##X, LMX_NAME(X))
// An alternative that holds a plain value carries its type tag in front of the arguments that
// one() gets.
#define LMX_VISIT_one_value(type, X) one_value(lmx::types::type{}, self, self.E##X, self.u.m_##X, LMX_NAME(X))
#define LMX_VISIT_one_enumerated(texts, X) LMX_VISIT_one_value(enumerated, X)

// Builds a bit mask that starts from 0 at the place of use: rows of kinds child and list give "0 |
// lmx::shapes::child | lmx::shapes::list", and an empty table leaves 0. The result is a template
// argument, so lmx::shapes needs a compile-time constant for each kind that an element class uses.
#define LMX_SHAPE(kind, type, X) | lmx::shapes::kind

// Swaps by the member's own swap(), whatever its kind. Assignment and reset() work through this,
// so a data member that is missing from the table would keep its old value in both, although the
// defaulted copy constructor does copy it.
#define LMX_SWAP(kind, type, X) m_##X.swap(other.m_##X);

// ---------------------------------------------------------------------------------------------------------------------
// The functions of a class, at file scope. "Space" is the C++ namespace, which has the classes' xml_namespace.

#define LMX_DEFINE(Space, Class, ROWS)                                                                                 \
    LMX_DEFINE_COMMON(Space, Class, ROWS)                                                                              \
    LMX_DEFINE_MEMBERS(Space, Class, ROWS)                                                                             \
    LMX_DEFINE_ELEMENT(Space, Class, ROWS)

// A class that can be a document of its own.
#define LMX_DEFINE_DOCUMENT(Space, Class, ROWS)                                                                        \
    LMX_DEFINE(Space, Class, ROWS)                                                                                     \
    LMX_DEFINE_ENTRY_POINTS(Space, Class)                                                                              \
    LMX_DEFINE_ENTRY_CONSTRUCTORS(Space, Class)

// A class whose members stand in the element of its parent.
#define LMX_DEFINE_GROUP(Space, Class, ROWS)                                                                           \
    LMX_DEFINE_COMMON(Space, Class, ROWS)                                                                              \
    LMX_DEFINE_MEMBERS(Space, Class, ROWS)                                                                             \
    LMX_DEFINE_IN_PARENT(Space, Class)

// A choice that is an element, and one that stands in the element of its parent and may be left open there.
#define LMX_DEFINE_CHOICE(Space, Class, ROWS)                                                                          \
    LMX_DEFINE_COMMON(Space, Class, ROWS)                                                                              \
    LMX_DEFINE_ALTERNATIVES(Space, Class, lmx::required)                                                               \
    LMX_DEFINE_ELEMENT(Space, Class, ROWS)
// The occurrence ends up in is_occurs_ok(): with lmx::optional an open choice passes, with
// lmx::required one alternative has to be chosen. The macro above fixes it to lmx::required.
#define LMX_DEFINE_CHOICE_GROUP(Space, Class, ROWS, occurrence)                                                        \
    LMX_DEFINE_COMMON(Space, Class, ROWS)                                                                              \
    LMX_DEFINE_ALTERNATIVES(Space, Class, occurrence)                                                                  \
    LMX_DEFINE_IN_PARENT(Space, Class)

// The assertion stops the build when LMX_PREFIX belongs to another namespace than Space, which
// would otherwise put wrong names into the XML. The leading "true" lets an empty table compile,
// and the visit then succeeds. Self is a template parameter so that one body serves const and
// non-const objects. The body of visit() is defined just in the source file that expands this, so
// code elsewhere cannot instantiate it with a new visitor.
#define LMX_DEFINE_COMMON(Space, Class, ROWS)                                                                          \
    static_assert(Space::xml_namespace.prefix == LMX_PREFIX);                                                          \
    template<class Self, class Visitor>                                                                                \
    bool Space::Class::visit([[maybe_unused]] Self& self, [[maybe_unused]] Visitor& visitor) {                         \
        return true ROWS(LMX_VISIT);                                                                                   \
    }                                                                                                                  \
    LMX_DEFINE_VALUE(Space, Class)

// Assignment makes the full copy first and then swaps, so an exception while copying leaves the
// object as it was, and assigning an object to itself is harmless. The former values are destroyed
// with the local copy. reset() works the same way with a default-constructed object, which brings
// back the defaults of the members that swap() covers.
#define LMX_DEFINE_VALUE(Space, Class)                                                                                 \
    Space::Class::Class() = default;                                                                                   \
    Space::Class::~Class() = default;                                                                                  \
    Space::Class& Space::Class::operator=(const Class& other) {                                                        \
        Class copy(other);                                                                                             \
        swap(copy);                                                                                                    \
        return *this;                                                                                                  \
    }                                                                                                                  \
    void Space::Class::reset() {                                                                                       \
        Class fresh;                                                                                                   \
        swap(fresh);                                                                                                   \
    }

// init() and release() ignore the result of the visit, but the && chain still stops at the first
// false, so c_unmark and c_release have to return true for a row if the rows after it are to be
// reached. is_occurs_ok() relies on that stop: one failing row decides the answer, and an empty
// table gives true. c_access stands between these functions and visit().
#define LMX_DEFINE_MEMBERS(Space, Class, ROWS)                                                                         \
    Space::Class::Class(const Class& other) = default;                                                                 \
    void Space::Class::init() { lmx::c_access::visit(*this, lmx::c_unmark()); }                                        \
    void Space::Class::release() { lmx::c_access::visit(*this, lmx::c_release()); }                                    \
    void Space::Class::swap([[maybe_unused]] Class& other) { ROWS(LMX_SWAP) }                                          \
    bool Space::Class::is_occurs_ok() const { return lmx::c_access::visit(*this, lmx::c_occurs_check()); }

// Here u and chosen form one state and have to change together, which is why release_choice()
// renews both and swap() exchanges both. The copy constructor first copies the pair and then
// visits the rows; if a row returns false, the copy is put back to no choice, so it does not claim
// an alternative that it lacks. For a choice, init() and release() are the same: each leaves
// Echoice_not_set. With lmx::required that state fails is_occurs_ok(), with lmx::optional it
// passes.
#define LMX_DEFINE_ALTERNATIVES(Space, Class, occurrence)                                                              \
    Space::Class::Class(const Class& other) : u(other.u), chosen(other.chosen) {                                       \
        if (!lmx::c_access::visit(*this, lmx::c_nothing_copied()))                                                     \
            release_choice();                                                                                          \
    }                                                                                                                  \
    void Space::Class::init() { release_choice(); }                                                                    \
    void Space::Class::release() { release_choice(); }                                                                 \
    void Space::Class::release_choice() {                                                                              \
        u = alternatives();                                                                                            \
        chosen = Echoice_not_set;                                                                                      \
    }                                                                                                                  \
    void Space::Class::swap(Class& other) {                                                                            \
        std::swap(u, other.u);                                                                                         \
        std::swap(chosen, other.chosen);                                                                               \
    }                                                                                                                  \
    bool Space::Class::is_occurs_ok() const { return occurrence == lmx::optional || chosen != Echoice_not_set; }

// The element name comes from the caller, so one class can be written under different names.
// unmarshal() additionally passes the class's own name, "cc:Tag" for Tag with the prefix "cc",
// which stays the same whatever the element is called. xml_namespace is found unqualified because
// the function bodies belong to a class inside Space.
#define LMX_DEFINE_ELEMENT(Space, Class, ROWS)                                                                         \
    lmx::elmx_error Space::Class::marshal(lmx::c_xml_writer& writer, const char* name) const {                         \
        return lmx::marshal_element<0 ROWS(LMX_SHAPE)>(*this, writer, name, xml_namespace);                            \
    }                                                                                                                  \
    lmx::elmx_error Space::Class::unmarshal(lmx::c_xml_reader& reader, std::string_view name) {                        \
        return lmx::unmarshal_element<0 ROWS(LMX_SHAPE)>(*this, reader, name, xml_namespace, LMX_PREFIX ":" #Class);   \
    }

// Has the same signatures as the element version, so a class can be called alike in both forms. A
// group has no element of its own: there is no shape mask to pass, and writing takes no namespace
// either.
#define LMX_DEFINE_IN_PARENT(Space, Class)                                                                             \
    lmx::elmx_error Space::Class::marshal(lmx::c_xml_writer& writer, const char* name) const {                         \
        return lmx::marshal_group(*this, writer, name);                                                                \
    }                                                                                                                  \
    lmx::elmx_error Space::Class::unmarshal(lmx::c_xml_reader& reader, std::string_view name) {                        \
        return lmx::unmarshal_group(*this, reader, name, xml_namespace, LMX_PREFIX ":" #Class);                        \
    }

// The static function hides the class behind const void*, so that marshal_document() can be given
// an object and a plain function; its cast is valid because the same macro passes "this" of that
// very class. Its name holds Class without Space, so two document classes of the same name cannot
// be defined in one source file. When reading, find_root() has to come first: it looks for the
// root by namespace and bare class name, and a nonzero error ends the call. The root is then read
// under reader.name(), the document's spelling, which may have another prefix than LMX_PREFIX.
#define LMX_DEFINE_ENTRY_POINTS(Space, Class)                                                                          \
    static lmx::elmx_error marshal_##Class(const void* object, lmx::c_xml_writer& writer) {                            \
        return static_cast<const Space::Class*>(object)->marshal(writer, LMX_PREFIX ":" #Class);                       \
    }                                                                                                                  \
    lmx::elmx_error Space::Class::marshal(std::ostream& stream) const {                                                \
        return lmx::marshal_document(this, marshal_##Class, stream);                                                   \
    }                                                                                                                  \
    lmx::elmx_error Space::Class::marshal(std::string* text) const {                                                   \
        return lmx::marshal_document(this, marshal_##Class, text);                                                     \
    }                                                                                                                  \
    lmx::elmx_error Space::Class::marshal(const char* path) const {                                                    \
        return lmx::marshal_document(this, marshal_##Class, path);                                                     \
    }                                                                                                                  \
    lmx::elmx_error Space::Class::unmarshal(const char* data, std::size_t length) {                                    \
        lmx::c_xml_reader reader(data, length);                                                                        \
        return unmarshal(reader);                                                                                      \
    }                                                                                                                  \
    lmx::elmx_error Space::Class::unmarshal(const char* path) {                                                        \
        lmx::c_xml_reader reader(path);                                                                                \
        return reader.is_open() ? unmarshal(reader) : lmx::file_not_opened;                                            \
    }                                                                                                                  \
    lmx::elmx_error Space::Class::unmarshal(lmx::c_xml_reader& reader) {                                               \
        lmx::elmx_error error = lmx::find_root(reader, xml_namespace, #Class);                                         \
        return error ? error : unmarshal(reader, reader.name());                                                       \
    }

// A std::string is taken as XML text, but a const char* without a length is a path, so a string
// literal with XML in it would be opened as a file. The error pointer is dereferenced unchecked
// and must not be null. It is set to undefined_error before reading, so if unmarshal() throws, the
// caller does not find an old success value there. Delegating to Class() gives the members their
// defaults before unmarshal() runs on them.
#define LMX_DEFINE_ENTRY_CONSTRUCTORS(Space, Class)                                                                    \
    Space::Class::Class(const std::string& xml, lmx::elmx_error* error) : Class(xml.data(), xml.size(), error) {}      \
    Space::Class::Class(const char* data, std::size_t length, lmx::elmx_error* error) : Class() {                      \
        *error = lmx::undefined_error;                                                                                 \
        *error = unmarshal(data, length);                                                                              \
    }                                                                                                                  \
    Space::Class::Class(const char* path, lmx::elmx_error* error) : Class() {                                          \
        *error = lmx::undefined_error;                                                                                 \
        *error = unmarshal(path);                                                                                      \
    }

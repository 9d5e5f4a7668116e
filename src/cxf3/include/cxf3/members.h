/*
 * Expands a table of rows M(kind, type, name) into the declarations of a class. LMX_DECLARE pastes
 * a row's kind onto a macro name, and that macro writes the accessors and, in an ordinary class,
 * the private holder m_ plus the row's name. LMX_CLASS keeps all its holders side by side.
 * LMX_CHOICE gathers them in the struct u and records in chosen which alternative is held, so its
 * accessors go through choose() or compare chosen first. The common functions, entry points and
 * visit are declared here without bodies, and visit is how outside code walks the private members.
 */
#pragma once

#include "holders.h"

#include <cassert>

// Turns schema rows into classes. A class is one table of rows and one line:
//
//     #define CC_TagCollection(M) M(attribute, text, Name) M(list, Tag, Tag)
//     class TagCollection { LMX_CLASS(TagCollection, CC_TagCollection) };
//
// Every row makes a member with its accessors. The class's functions are defined in a source file (define.h).
namespace lmx {
// Declared up front because the friend line in LMX_VISIT_DECLARATION names it as lmx::c_access,
// and a qualified name in a friend declaration must already be known.
struct c_access; // walks the members of a class
}

// clang-format off
#define LMX_CLASS(Class, ROWS)                                                                                         \
public:                                                                                                                \
    LMX_COMMON(Class)                                                                                                  \
    ROWS(LMX_DECLARE)                                                                                                  \
private:                                                                                                               \
    LMX_VISIT_DECLARATION

// A class that holds one of several alternatives.
#define LMX_CHOICE(Class, ROWS)                                                                                        \
public:                                                                                                                \
    enum elmx_chosen : int { ROWS(LMX_CHOICE_ENUMERATOR) Echoice_not_set };                                            \
    LMX_COMMON(Class)                                                                                                  \
    elmx_chosen get_chosen() const { return chosen; }                                                                  \
    void release_choice();                                                                                             \
    void no_choice_set() { release_choice(); }                                                                         \
    ROWS(LMX_DECLARE)                                                                                                  \
private:                                                                                                               \
    struct alternatives {                                                                                              \
        ROWS(LMX_CHOICE_MEMBER)                                                                                        \
    };                                                                                                                 \
    template<class Alternative>                                                                                        \
    Alternative& choose(elmx_chosen which, lmx::c_alternative<Alternative>& alternative) {                             \
        if (chosen != which) {                                                                                         \
            release_choice();                                                                                          \
            alternative.create();                                                                                      \
            chosen = which;                                                                                            \
        }                                                                                                              \
        return *alternative;                                                                                           \
    }                                                                                                                  \
    alternatives u;                                                                                                    \
    elmx_chosen chosen = Echoice_not_set;                                                                              \
    LMX_VISIT_DECLARATION

// A class from its rows that can also be a document of its own.
#define LMX_DOCUMENT(Class, ROWS)                                                                                      \
    LMX_CLASS(Class, ROWS)                                                                                             \
public:                                                                                                                \
    LMX_ENTRY_POINTS                                                                                                   \
    LMX_ENTRY_CONSTRUCTORS(Class)

// A constructor has no return value, so the result of reading goes out through the error pointer.
// The overloads are easy to mix up: a std::string is taken as the document itself, while a bare
// const char* without a length is taken as a path, even when it is a literal holding XML.
// LMX_WRAPPER does not add these, and constructors are not inherited by default, so a wrapper
// class has to declare the ones it needs.
#define LMX_ENTRY_CONSTRUCTORS(Class)                                                                                  \
    Class(const std::string& xml, lmx::elmx_error* error);                                                             \
    Class(const char* data, std::size_t length, lmx::elmx_error* error);                                               \
    Class(const char* path, lmx::elmx_error* error);

// These overloads take no element name, unlike the marshal and unmarshal of LMX_COMMON, because
// they are for a whole document. In a wrapper they would hide the functions of the same names in
// the base class, which is why LMX_WRAPPER first brings those in with using. As with the
// constructors, a const char* with a length is data and one without is a path.
#define LMX_ENTRY_POINTS                                                                                               \
    lmx::elmx_error marshal(std::ostream& stream) const;                                                               \
    lmx::elmx_error marshal(std::string* text) const;                                                                  \
    lmx::elmx_error marshal(const char* path) const;                                                                   \
    lmx::elmx_error unmarshal(const char* data, std::size_t length);                                                   \
    lmx::elmx_error unmarshal(const char* path);                                                                       \
    lmx::elmx_error unmarshal(lmx::c_xml_reader& reader);

// An element of its own for a type that other elements have too.
#define LMX_WRAPPER(Type)                                                                                              \
public:                                                                                                                \
    using Type::marshal;                                                                                               \
    using Type::unmarshal;                                                                                             \
    LMX_ENTRY_POINTS

// The declared copy operations and destructor keep the language from adding move operations, so
// std::move on such an object still copies; swap is the way to exchange two objects without asking
// for a copy. The destructor is virtual, so a wrapper can be deleted through a pointer to its
// base. Here marshal and unmarshal take the element's name from the caller, since one class can
// serve elements with different names.
#define LMX_COMMON(Class)                                                                                              \
    Class();                                                                                                           \
    Class(const Class& other);                                                                                         \
    Class& operator=(const Class& other);                                                                              \
    virtual ~Class();                                                                                                  \
    void init();                                                                                                       \
    void release();                                                                                                    \
    void reset();                                                                                                      \
    void swap(Class& other);                                                                                           \
    bool is_occurs_ok() const;                                                                                         \
    lmx::elmx_error marshal(lmx::c_xml_writer& writer, const char* name) const;                                        \
    lmx::elmx_error unmarshal(lmx::c_xml_reader& reader, std::string_view name);

// Self is a template parameter so that one body serves both const and changeable objects:
// is_member in unmarshal.h walks a const object, while reading walks a changeable one. A result of
// false means that a visitor stopped the walk early, and callers rely on this. The friendship lets
// c_access reach visit, and also the private choose() of a choice. Being a template, visit must
// have its body in sight wherever it is instantiated.
#define LMX_VISIT_DECLARATION                                                                                          \
    friend struct lmx::c_access;                                                                                       \
    template<class Self, class Visitor>                                                                                \
    static bool visit(Self& self, Visitor& visitor);

// ---------------------------------------------------------------------------------------------------------------------
// Rows: M(kind, type, name). The type is a simple type, a table of texts or a class.

#define LMX_DECLARE(kind, type, X) LMX_DECLARE_##kind(type, X)

// For example, M(attribute, text, Name) becomes LMX_DECLARE_attribute(text, Name), then
// LMX_VALUE(text, Name), which gives m_Name, get_Name and set_Name. A new kind needs a macro of
// this form; without one the pasted name stays in the class body and does not compile. The plain
// kind has no isset_ or unset_, so callers can't ask whether a required attribute was given.
#define LMX_DECLARE_attribute(type, X) LMX_VALUE(type, X)
#define LMX_DECLARE_optional_attribute(type, X) LMX_VALUE(type, X) LMX_PRESENCE(X)
// In the enumerated kinds the second column is a table made with LMX_TEXTS, not a name from
// lmx::types, because the macro uses its members all and number.
#define LMX_DECLARE_enumerated_attribute(texts, X) LMX_ENUMERATED(texts, X)
#define LMX_DECLARE_element(type, X) LMX_VALUE(type, X)
#define LMX_DECLARE_optional_element(type, X) LMX_VALUE(type, X) LMX_PRESENCE(X)
#define LMX_DECLARE_enumerated_element(texts, X) LMX_ENUMERATED(texts, X)
#define LMX_DECLARE_optional_enumerated_element(texts, X) LMX_ENUMERATED(texts, X) LMX_PRESENCE(X)
// Text content gets the same accessors as an attribute or an element. The kind makes a difference
// when the class is read, where attribute, element and content are separate functions of the
// visitors.
#define LMX_DECLARE_content(type, X) LMX_VALUE(type, X)
#define LMX_DECLARE_enumerated_content(texts, X) LMX_ENUMERATED(texts, X)
// The type column is dropped here: the holder keeps doubles whatever the row says. The type still
// counts on reading, where its limits are checked for each number. The first argument becomes the
// IsContent parameter of c_numbers, true for the text of the element itself and false for an
// element of its own.
#define LMX_DECLARE_number_content(type, X) LMX_NUMBERS(true, X)
#define LMX_DECLARE_number_element(type, X) LMX_NUMBERS(false, X) LMX_PRESENCE(X)
#define LMX_DECLARE_child(T, X) LMX_CHILD(T, X)
#define LMX_DECLARE_optional_child(T, X) LMX_CHILD(T, X) LMX_PRESENCE(X)
// A group has no element of its own; its members stand directly among those of the parent. To
// callers it looks like a child, and the reader finds it by asking whether the group has a member
// for the current element.
#define LMX_DECLARE_group(T, X) LMX_CHILD(T, X)
#define LMX_DECLARE_list(T, X) LMX_LIST(T, X)
// The filled kinds have the same accessors as the plain ones, so delete_ and clear_ can still
// leave such a list empty. Nothing in these functions enforces the minimum.
#define LMX_DECLARE_filled_list(T, X) LMX_LIST(T, X)
#define LMX_DECLARE_group_list(T, X) LMX_LIST(T, X)
#define LMX_DECLARE_filled_group_list(T, X) LMX_LIST(T, X)

// The holder comes before the accessors because decltype(m_##X) in a return type needs the member
// to be declared already; function bodies would not need that. The macro switches to private and
// back to public, so rows can follow each other in any order, and LMX_CLASS has to return to
// private after the last row. The type is looked up in lmx::types, so a row gives the bare name.
// The setter takes its value by copy and moves it on, which spares a second copy of long texts,
// and passes on the holder's error code.
#define LMX_VALUE(type, X)                                                                                             \
private:                                                                                                               \
    lmx::c_value<lmx::types::type::value_type> m_##X;                                                                  \
                                                                                                                       \
public:                                                                                                                \
    decltype(m_##X)::result get_##X() const { return m_##X.get(); }                                                    \
    lmx::elmx_error set_##X(lmx::types::type::value_type value) { return m_##X.set(std::move(value)); }

// Has no access specifier of its own and relies on the macro before it having ended in public, so
// it must follow LMX_VALUE, LMX_ENUMERATED, LMX_NUMBERS or LMX_CHILD in the row. unset_ goes
// through the same mark() that the reader calls with true once a value or child has been read.
#define LMX_PRESENCE(X)                                                                                                \
    bool isset_##X() const { return m_##X.isset(); }                                                                   \
    void unset_##X() { m_##X.mark(false); }

// The table's array is a template argument of the holder, so each table makes a holder type of its
// own. Text and number are two ways to the same member: getenum_ casts the holder's number, and 0
// is none, for a text outside the table. The setters differ in what they return: set_ gives an
// error code, setenum_ gives true on success, so the two can't be tested in the same way.
#define LMX_ENUMERATED(texts, X)                                                                                       \
private:                                                                                                               \
    lmx::c_enumerated<texts::all> m_##X;                                                                               \
                                                                                                                       \
public:                                                                                                                \
    using Eenum_##X = texts::number;                                                                                   \
    const std::wstring& get_##X() const { return m_##X.get(); }                                                        \
    lmx::elmx_error set_##X(std::wstring value) { return m_##X.set(std::move(value)); }                                \
    Eenum_##X getenum_##X() const { return Eenum_##X(m_##X.get_number()); }                                            \
    bool setenum_##X(Eenum_##X value) { return m_##X.set_number(value); }

// Indexes count from 0, so with three numbers 0 to 2 are valid. The indexed get_ and delete_ check
// this with assert, which disappears when NDEBUG is defined, so callers must keep to the range
// themselves. The indexed set_ and insert_ pass the index on unchecked and return what the holder
// answers. The get_ without an index returns a reference, not a copy: take a copy before changing
// the numbers if the old ones are still needed.
#define LMX_NUMBERS(is_content, X)                                                                                     \
private:                                                                                                               \
    lmx::c_numbers<is_content> m_##X;                                                                                  \
                                                                                                                       \
public:                                                                                                                \
    std::size_t size_##X() const { return m_##X.size(); }                                                              \
    const std::vector<double>& get_##X() const { return m_##X.get(); }                                                 \
    double get_##X(std::size_t a_index) const {                                                                        \
        assert(a_index < m_##X.size());                                                                                \
        return m_##X.get()[a_index];                                                                                   \
    }                                                                                                                  \
    lmx::elmx_error set_##X(std::vector<double> values) { return m_##X.set(std::move(values)); }                       \
    lmx::elmx_error set_##X(std::size_t a_index, double value) { return m_##X.set(a_index, value); }                   \
    lmx::elmx_error append_##X(double value) { return m_##X.append(value); }                                           \
    lmx::elmx_error insert_##X(std::size_t a_index, double value) { return m_##X.insert(a_index, value); }             \
    void delete_##X(std::size_t a_index) {                                                                             \
        assert(a_index < m_##X.size());                                                                                \
        m_##X.erase(a_index);                                                                                          \
    }                                                                                                                  \
    void clear_##X() { m_##X.clear(); }

// Which get_ runs depends on whether the object is const, not on what the caller does with the
// result. On a changeable object even a plain look goes through present(), the same path as an
// assignment; use a const reference to look without that. assign_ copies into the reference that
// the changeable get_ returns, so it takes this path too.
#define LMX_CHILD(T, X)                                                                                                \
private:                                                                                                               \
    lmx::c_child<T> m_##X;                                                                                             \
                                                                                                                       \
public:                                                                                                                \
    const T& get_##X() const { return m_##X.get(); }                                                                   \
    T& get_##X() { return m_##X.present(); }                                                                           \
    T& assign_##X(const T& value) { return get_##X() = value; }

// The const get_ asserts that the index is below the size, while the changeable one hands any
// index to grow_to(). With two items, index 5 trips the assertion through a const object but goes
// on to grow_to(5) through a changeable one, and assign_ does the same. append_ and insert_ return
// no_error whatever happens, so their result says nothing about the new object; after append_ it
// is fetched with back_. delete_ needs an existing index.
#define LMX_LIST(T, X)                                                                                                 \
private:                                                                                                               \
    lmx::c_list<T> m_##X;                                                                                              \
                                                                                                                       \
public:                                                                                                                \
    std::size_t size_##X() const { return m_##X.size(); }                                                              \
    const T& get_##X(std::size_t a_index) const {                                                                      \
        assert(a_index < m_##X.size());                                                                                \
        return m_##X[a_index];                                                                                         \
    }                                                                                                                  \
    T& get_##X(std::size_t a_index) { return m_##X.grow_to(a_index); }                                                 \
    T& back_##X() { return m_##X.back(); }                                                                             \
    lmx::elmx_error append_##X() {                                                                                     \
        m_##X.append();                                                                                                \
        return lmx::no_error;                                                                                          \
    }                                                                                                                  \
    lmx::elmx_error insert_##X(std::size_t a_index) {                                                                  \
        m_##X.insert(a_index);                                                                                         \
        return lmx::no_error;                                                                                          \
    }                                                                                                                  \
    T& assign_##X(std::size_t a_index, const T& value) { return get_##X(a_index) = value; }                            \
    void delete_##X(std::size_t a_index) {                                                                             \
        assert(a_index < m_##X.size());                                                                                \
        m_##X.erase(a_index);                                                                                          \
    }                                                                                                                  \
    void clear_##X() { m_##X.clear(); }

// Rows of a choice: an object, a list of objects, a value or a text out of a table.

#define LMX_CHOICE_ENUMERATOR(kind, type, X) E##X,

// Every alternative has a holder in u, but choose() calls create() just for the one that is
// wanted, after releasing the one before. The kind decides what is held: M(one, Tag, Tag) gives
// lmx::c_alternative<Tag> m_Tag, and kind several would give a c_alternative of lmx::c_list<Tag>.
// The matching enumerators are numbered in row order from 0, with Echoice_not_set last: with three
// rows it is 3. Moving or adding rows therefore changes these numbers.
#define LMX_CHOICE_MEMBER(kind, type, X) lmx::c_alternative<LMX_CHOICE_TYPE_##kind(type)> m_##X;
#define LMX_CHOICE_TYPE_one(T) T
#define LMX_CHOICE_TYPE_several(T) lmx::c_list<T>
#define LMX_CHOICE_TYPE_one_value(type) lmx::c_value<lmx::types::type::value_type>
#define LMX_CHOICE_TYPE_one_enumerated(texts) lmx::c_enumerated<texts::all>

// The const get_ requires this alternative to be the chosen one. The changeable get_ makes it so:
// choose() returns the present object untouched when chosen already matches; otherwise it releases
// the old alternative, creates the new one and sets chosen last. Calling it just to look can thus
// drop another alternative's data, so test get_chosen() first. For assign_, the value must not lie
// inside the alternative about to be replaced, because that one is released before the copy is
// made.
#define LMX_DECLARE_one(T, X)                                                                                          \
    const T& get_##X() const {                                                                                         \
        assert(chosen == E##X);                                                                                        \
        return *u.m_##X;                                                                                               \
    }                                                                                                                  \
    T& get_##X() { return choose(E##X, u.m_##X); }                                                                     \
    T& assign_##X(const T& value) { return get_##X() = value; }

// size_ answers 0 while another alternative is chosen, so it can be called at any time, whereas
// the const get_, back_ and delete_ need this one to be chosen. Deleting the last item gives up
// the choice too: with two items, the first delete_ keeps the list and the second calls
// release_choice(). References to the list or its items must not be used after that.
#define LMX_DECLARE_several(T, X)                                                                                      \
    std::size_t size_##X() const { return chosen == E##X ? u.m_##X->size() : 0; }                                      \
    const T& get_##X(std::size_t a_index) const {                                                                      \
        assert(chosen == E##X);                                                                                        \
        assert(a_index < u.m_##X->size());                                                                             \
        return (*u.m_##X)[a_index];                                                                                    \
    }                                                                                                                  \
    T& get_##X(std::size_t a_index) { return choose(E##X, u.m_##X).grow_to(a_index); }                                 \
    T& back_##X() {                                                                                                    \
        assert(chosen == E##X);                                                                                        \
        return u.m_##X->back();                                                                                        \
    }                                                                                                                  \
    lmx::elmx_error append_##X() {                                                                                     \
        choose(E##X, u.m_##X).append();                                                                                \
        return lmx::no_error;                                                                                          \
    }                                                                                                                  \
    lmx::elmx_error insert_##X(std::size_t a_index) {                                                                  \
        choose(E##X, u.m_##X).insert(a_index);                                                                         \
        return lmx::no_error;                                                                                          \
    }                                                                                                                  \
    T& assign_##X(std::size_t a_index, const T& value) { return get_##X(a_index) = value; }                            \
    void delete_##X(std::size_t a_index) {                                                                             \
        assert(chosen == E##X);                                                                                        \
        assert(a_index < u.m_##X->size());                                                                             \
        u.m_##X->erase(a_index);                                                                                       \
        if (u.m_##X->empty())                                                                                          \
            release_choice();                                                                                          \
    }                                                                                                                  \
    void clear_##X() { release_choice(); }

// The return type is spelled out, not taken from the member with decltype, because u is declared
// further down in the class and just the function bodies can use it early. set_ switches to this
// alternative before the holder sees the value, so the choice has moved even when an error code
// comes back.
#define LMX_DECLARE_one_value(type, X)                                                                                 \
    lmx::c_value<lmx::types::type::value_type>::result get_##X() const {                                               \
        assert(chosen == E##X);                                                                                        \
        return u.m_##X->get();                                                                                         \
    }                                                                                                                  \
    lmx::elmx_error set_##X(lmx::types::type::value_type value) { return choose(E##X, u.m_##X).set(std::move(value)); }

// getenum_ answers 0, which is none, when another alternative is chosen, while get_ asserts.
// setenum_ first looks the number up in a holder of its own: if set_number() refuses it, the &&
// stops there and the present choice is left alone. Otherwise the text found goes through set_,
// which switches the alternative.
#define LMX_DECLARE_one_enumerated(texts, X)                                                                           \
    using Eenum_##X = texts::number;                                                                                   \
    const std::wstring& get_##X() const {                                                                              \
        assert(chosen == E##X);                                                                                        \
        return u.m_##X->get();                                                                                         \
    }                                                                                                                  \
    lmx::elmx_error set_##X(std::wstring value) { return choose(E##X, u.m_##X).set(std::move(value)); }                \
    Eenum_##X getenum_##X() const { return Eenum_##X(chosen == E##X ? u.m_##X->get_number() : 0); }                    \
    bool setenum_##X(Eenum_##X value) {                                                                                \
        lmx::c_enumerated<texts::all> text;                                                                            \
        return text.set_number(value) && set_##X(text.get()) == lmx::no_error;                                         \
    }

// A table of texts: rows X(name, text). "number" numbers them from 1; 0 stands for any other text.
#define LMX_TEXTS(Texts, ROWS)                                                                                         \
    struct Texts {                                                                                                     \
        enum number : int { none, ROWS(LMX_TEXTS_NUMBER) };                                                            \
        static constexpr std::wstring_view all[] = {ROWS(LMX_TEXTS_TEXT)};                                             \
    };
// Rows X(red, "red") X(blue, "blue") give none = 0, red = 1 and blue = 2, while all[0] is red and
// all[1] is blue, so the text of number n is all[n - 1]. A row put in the middle renumbers those
// after it; one added at the end does not. The enumerators share the scope of the struct, so no
// row may be called none or all.
#define LMX_TEXTS_NUMBER(name, text) name,
// The L is pasted onto the row's text, so that must be one plain string literal: the name of a
// macro would not be expanded first. A table needs at least one row, since the array takes its
// size from them.
#define LMX_TEXTS_TEXT(name, text) L##text,

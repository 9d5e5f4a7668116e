#pragma once

#include "holders.h"

// Every document class has one function, visit(), that shows its members to a visitor in schema order. Checking,
// writing (marshal.h) and reading (unmarshal.h) are visitors. A visitor's function returns false to stop.
namespace lmx {

struct c_access {
    template<class T, class Visitor>
    static bool visit(T& object, Visitor&& visitor) {
        return std::remove_const_t<T>::visit(object, visitor);
    }
    template<class T, class Alternative>
    static Alternative& choose(T& choice, typename T::elmx_chosen which, c_alternative<Alternative>& alternative) {
        choice.release_choice();
        return choice.choose(which, alternative);
    }
};

// The name of an element, as written and as looked for.
struct c_name {
    const char* qualified;
    std::string_view local;
};

enum c_occurrence { optional, required };

namespace types {
struct enumerated : text {}; // a text out of the member's table
} // namespace types

// What a row tells about the content of its class.
namespace shapes {
enum { attribute = 0, optional_attribute = 0, enumerated_attribute = 0 };
enum { has_value = 1, content = has_value, enumerated_content = has_value, number_content = has_value };
enum {
    has_children = 2,
    optional_element = has_children,
    optional_enumerated_element = has_children,
    number_element = has_children,
    optional_child = has_children,
    list = has_children,
    group_list = has_children,
};
enum {
    needs_children = 4,
    element = has_children | needs_children,
    enumerated_element = element,
    child = element,
    group = element,
    filled_list = element,
    filled_group_list = element,
    one = element,
    several = element,
    one_value = element,
    one_enumerated = element,
};
} // namespace shapes

// What a visitor does with the rows that don't concern it: nothing.
struct c_visitor {
    template<class Type, class Member>
    bool attribute(Type, Member&, std::string_view, c_occurrence) {
        return true;
    }
    template<class Type, class Member>
    bool element(Type, Member&, const c_name&, c_occurrence) {
        return true;
    }
    template<class Type, class Member>
    bool content(Type, Member&) {
        return true;
    }
    template<class T>
    bool child(T&, const c_name&, c_occurrence) {
        return true;
    }
    template<class T>
    bool group(T&) {
        return true;
    }
    template<class List>
    bool list(List&, const c_name&, c_occurrence) {
        return true;
    }
    template<class List>
    bool group_list(List&, c_occurrence) {
        return true;
    }
    template<class T, class Alternative>
    bool one(T&, typename T::elmx_chosen, Alternative&, const c_name&) {
        return true;
    }
    template<class T, class Alternative>
    bool several(T&, typename T::elmx_chosen, Alternative&, const c_name&) {
        return true;
    }
    template<class Type, class T, class Alternative>
    bool one_value(Type, T&, typename T::elmx_chosen, Alternative&, const c_name&) {
        return true;
    }
};

// Stops at a member that must be there and isn't.
struct c_occurs_check : c_visitor {
    template<class Type, class Member>
    bool attribute(Type, Member& member, std::string_view, c_occurrence occurrence) {
        return occurrence == optional || member.isset();
    }
    template<class Type, class Member>
    bool element(Type, Member& member, const c_name&, c_occurrence occurrence) {
        return occurrence == optional || member.isset();
    }
    template<class Type, class Member>
    bool content(Type, Member& member) {
        return member.isset();
    }
    template<class Child>
    bool child(Child& child, const c_name&, c_occurrence occurrence) {
        return occurrence == optional || child.isset();
    }
    template<class Child>
    bool group(Child& child) {
        return child.isset();
    }
    template<class List>
    bool list(List& list, const c_name&, c_occurrence occurrence) {
        return occurrence == optional || !list.empty();
    }
    template<class List>
    bool group_list(List& list, c_occurrence occurrence) {
        return occurrence == optional || !list.empty();
    }
};

// The same for attributes alone: the reader asks before it knows the content.
struct c_attributes_check : c_visitor {
    template<class Type, class Member>
    bool attribute(Type, Member& member, std::string_view, c_occurrence occurrence) {
        return occurrence == optional || member.isset();
    }
};

struct c_unmark : c_visitor {
    template<class Type, class Member>
    bool attribute(Type, Member& member, std::string_view, c_occurrence) {
        member.mark(false);
        return true;
    }
    template<class Type, class Member>
    bool element(Type, Member& member, const c_name&, c_occurrence) {
        member.mark(false);
        return true;
    }
    template<class Type, class Member>
    bool content(Type, Member& member) {
        member.mark(false);
        return true;
    }
    template<class Child>
    bool child(Child& child, const c_name&, c_occurrence) {
        child.mark(false);
        return true;
    }
    template<class Child>
    bool group(Child& child) {
        child.mark(false);
        return true;
    }
};

struct c_release : c_visitor {
    template<class List>
    bool list(List& list, const c_name&, c_occurrence) {
        list.clear();
        return true;
    }
    template<class List>
    bool group_list(List& list, c_occurrence) {
        list.clear();
        return true;
    }
};

// Stops at the alternative of a copied choice that brought nothing along: an empty list, a text outside its table.
struct c_nothing_copied : c_visitor {
    template<class T, class Alternative>
    bool several(T& choice, typename T::elmx_chosen which, Alternative& list, const c_name&) {
        return choice.get_chosen() != which || !list->empty();
    }
    template<class Type, class T, class Alternative>
    bool one_value(Type, T& choice, typename T::elmx_chosen which, Alternative& value, const c_name&) {
        return choice.get_chosen() != which || value->isset();
    }
};

} // namespace lmx

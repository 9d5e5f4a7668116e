/*
 * Fills an object from XML by walking its members with visitors while the reader moves through the
 * input. unmarshal_element offers each attribute to a c_attribute_reader, checks for missing ones,
 * then enters the element and lets a c_content_reader visit the members in their order. Both
 * convert values through c_value_reader. Problems go to the reader's report(), which either
 * forgives them, so that reading goes on, or returns the error that ends it. A visitor returns
 * false to stop the walk, which may mean success or failure, so error has to be looked at
 * afterwards.
 */
#pragma once

#include "visitors.h"

#include <algorithm>

// How a class reads itself.
namespace lmx {

// Goes to the document's root, which must be the element asked for.
elmx_error find_root(c_xml_reader& reader, const c_namespace& space, std::string_view local_name);

// Turn the text of a value into the value. What a type doesn't accept is converted as far as it goes.
elmx_error from_text(std::string_view text, double& value);
elmx_error from_text(std::string_view text, bool& value);
elmx_error from_text(std::string_view text, c_datetime& value);
elmx_error from_text(std::string_view text, c_binary& value);
elmx_error from_text(std::string_view text, std::wstring& value);
// Takes the limits itself, so the conversion of whole numbers has no range check of its own.
elmx_error from_text(std::string_view text, long long minimum, long long maximum, long long& value);
std::wstring latin1_to_wide(std::string_view text);
std::string_view trim(std::string_view text);
std::string collapse(std::string_view text);
// Takes the token off the front of the list it is given; an empty result means that none is left.
std::string_view next_token(std::string_view& list);

template<class Type>
concept c_text_type = std::is_same_v<typename Type::value_type, std::wstring>;
template<class Type>
concept c_real_type = std::is_same_v<typename Type::value_type, double>;
// An integral type without a minimum does not count and goes to the general convert() at the end
// of c_value_reader.
template<class Type>
concept c_whole_type = std::is_integral_v<typename Type::value_type> && requires { Type::minimum; };

// Reads values of simple types into members, with all checks of the type.
class c_value_reader {
public:
    c_xml_reader& reader;
    // The walk itself yields just true or false, so the reason for stopping is kept here for the
    // caller.
    elmx_error error = no_error;
    explicit c_value_reader(c_xml_reader& reader)
        : reader(reader) {}

    // Reports an error; true when there is none or it was forgiven.
    bool check(elmx_error code, std::string_view item) {
        error = code == no_error ? no_error : reader.report(code, item);
        return error == no_error;
    }

    // The member is marked after every check has passed or been forgiven. A value refused for its
    // length or range has been stored by then, but is not marked here.
    template<class Type, class Member>
    bool read(Type type, Member& member, std::string_view text, std::string_view item) {
        if (!convert(type, member, text, item))
            return false;
        member.mark(true);
        return true;
    }

private:
    template<c_text_type Type, class Member>
    bool convert(Type, Member& member, std::string_view text, std::string_view item) {
        std::wstring value;
        // If the text can't be decoded and the reader forgives it, the same bytes are taken as
        // Latin-1, so the text is not lost.
        if (elmx_error code = from_text(text, value)) {
            if (!check(code, item))
                return false;
            value = latin1_to_wide(text);
        }
        member.store(std::move(value));
        // Counted in wide characters of the stored text, not in bytes of the input.
        const std::size_t length = member.get().size();
        if constexpr (requires { Type::min_length; })
            if (length < Type::min_length && !check(too_short, item))
                return false;
        if constexpr (requires { Type::max_length; })
            if (length > Type::max_length && !check(too_long, item))
                return false;
        return true;
    }
    template<class Member>
    bool convert(types::enumerated, Member& member, std::string_view text, std::string_view item) {
        // A forgiven text from outside the table stays in the member, with number 0.
        return convert(types::text{}, member, text, item) && (member.get_number() != 0 || check(not_enumerated, item));
    }
    template<class Member>
    bool convert(types::collapsed_text, Member& member, std::string_view text, std::string_view item) {
        // The collapsed string is a temporary that lives until this call returns, long enough for
        // the view made of it.
        return convert(types::text{}, member, collapse(text), item);
    }

    // The comparisons are negated so that NaN fails them: NaN >= 0 is false, so it is reported as
    // below the minimum. The limit "above" is exclusive: with 0 there, 0 is refused, while a
    // minimum of 0 accepts it.
    template<class Type>
    bool check_range(Type, double value, std::string_view item) {
        if constexpr (requires { Type::minimum; })
            if (!(value >= Type::minimum) && !check(below_minimum, item))
                return false;
        if constexpr (requires { Type::maximum; })
            if (!(value <= Type::maximum) && !check(above_maximum, item))
                return false;
        if constexpr (requires { Type::above; })
            if (!(value > Type::above) && !check(below_minimum, item))
                return false;
        return true;
    }
    template<c_real_type Type, class Member>
    bool convert(Type type, Member& member, std::string_view text, std::string_view item) {
        double value = 0;
        if (!check(from_text(trim(text), value), item))
            return false;
        member.store(value);
        return check_range(type, value, item);
    }
    template<c_real_type Type, bool IsContent>
    bool convert(Type type, c_numbers<IsContent>& member, std::string_view text, std::string_view item) {
        // Just an estimate: "1 2 3" has two spaces and reserves 3, while double spaces reserve too
        // much. Numbers are stored one by one, so those before a refused one remain.
        member.reserve(1 + static_cast<std::size_t>(std::count(text.begin(), text.end(), ' ')));
        for (std::string_view token; !(token = next_token(text)).empty();) {
            double value = 0;
            if (!check(from_text(token, value), item))
                return false;
            member.store(value);
            if (!check_range(type, value, item))
                return false;
        }
        return true;
    }
    template<c_whole_type Type, class Member>
    bool convert(Type, Member& member, std::string_view text, std::string_view item) {
        long long value = 0;
        if (!check(from_text(trim(text), Type::minimum, Type::maximum, value), item))
            return false;
        member.store(static_cast<typename Type::value_type>(value));
        return true;
    }
    template<class Type, class Member>
    bool convert(Type, Member& member, std::string_view text, std::string_view item) {
        // Given a defined value first, so that a forgiven failure never stores an uninitialised
        // one.
        typename Type::value_type value{};
        if (!check(from_text(trim(text), value), item))
            return false;
        member.store(std::move(value));
        return true;
    }
};

// Takes the attribute the reader stands at when it is one of the class's.
class c_attribute_reader : public c_visitor, public c_value_reader {
public:
    using c_value_reader::c_value_reader;
    // Separates an attribute that no member wanted from one that was wanted but failed; just the
    // first is reported as unexpected.
    bool taken = false;

    template<class Type, class Member>
    bool attribute(Type type, Member& member, std::string_view name, c_occurrence) {
        if (reader.attribute_name() != name)
            return true;
        taken = true;
        std::string_view text;
        // A member that is already set counts as a repetition, so the object must come with its
        // attributes unset. If the repetition is forgiven, the later value is read as well.
        if ((!member.isset() || check(attribute_repeated, name)) && check(reader.read_attribute(text), name))
            read(type, member, text, name);
        return false;
    }
};

// Stops at the member that takes the element the reader stands at.
struct c_member_finder : c_visitor {
    const c_xml_reader& reader;
    const c_namespace& space;
    c_member_finder(const c_xml_reader& reader, const c_namespace& space)
        : reader(reader)
        , space(space) {}

    // True lets the search go on; false stops it at the member that fits.
    bool passes(const c_name& name) const { return !reader.at(space, name.local); }

    template<class Type, class Member>
    bool element(Type, Member&, const c_name& name, c_occurrence) {
        return passes(name);
    }
    template<class Child>
    bool child(Child&, const c_name& name, c_occurrence) {
        return passes(name);
    }
    template<class List>
    bool list(List&, const c_name& name, c_occurrence) {
        return passes(name);
    }
    template<class Group>
    bool group(const c_child<Group>& child) {
        // A group has no name to compare, so the search goes on among its own members.
        return c_access::visit(child.get(), *this);
    }
    template<class Group>
    bool group_list(const c_list<Group>&, c_occurrence);
    template<class T, class Alternative>
    bool one(T&, typename T::elmx_chosen, Alternative&, const c_name& name) {
        return passes(name);
    }
    template<class T, class Alternative>
    bool several(T&, typename T::elmx_chosen, Alternative&, const c_name& name) {
        return passes(name);
    }
    template<class Type, class T, class Alternative>
    bool one_value(Type, T&, typename T::elmx_chosen, Alternative&, const c_name& name) {
        return passes(name);
    }
};

// Whether the class has a place for the element the reader stands at.
template<class T>
bool is_member(const c_xml_reader& reader, const c_namespace& space) {
    // The walk needs an object, though the search looks just at names. One const default object
    // for each class is enough, made on first use.
    static const T any;
    return !c_access::visit(any, c_member_finder(reader, space));
}

template<class Group>
bool c_member_finder::group_list(const c_list<Group>&, c_occurrence) {
    // The list may hold no group to walk, so the question goes to the class instead.
    return !is_member<Group>(reader, space);
}

// Reads the content of an element of the class T, whose qualified name is given for reports.
template<class T>
class c_content_reader : public c_visitor, public c_value_reader {
public:
    bool skips_unknown = reader.skips_unknown();

    c_content_reader(c_xml_reader& reader, const c_namespace& space, const char* class_name, std::string_view name)
        : c_value_reader(reader)
        , _space(space)
        , _className(class_name)
        , _name(name) {}

    // Goes to the next event that the class knows what to do with. A damaged place is reported once, here.
    bool settle() {
        // Without this, an unknown element would stay current and hide the known ones behind it
        // from the members still to be visited.
        while (skips_unknown && reader.current() == c_xml_reader::event::element && !is_member<T>(reader, _space))
            reader.next();
        return check(reader.damage(), _name);
    }

    template<class Type, class Member>
    bool element(Type type, Member& member, const c_name& name, c_occurrence occurrence) {
        // The reader stays where it is when the element is absent, so members are matched in row
        // order. With required rows A and B and the input B, A, first A is reported missing, then
        // B is read, and the second element is left over.
        if (!reader.at(_space, name.local))
            return occurrence == optional || check(element_missing, name.qualified);
        std::string_view text;
        if (elmx_error code = reader.read_text(text)) {
            if (!check(code, reader.name()))
                return false;
        } else if (!read(type, member, text, reader.name())) {
            return false;
        }
        return go_on();
    }
    template<class Type, class Member>
    bool content(Type type, Member& member) {
        // A child element ends the text; the text counts before the child is refused.
        std::string_view text;
        const elmx_error code = reader.read_text(text);
        // Any other failure leaves no text worth converting.
        if (code != no_error && code != bad_element_end)
            return check(code, _name);
        return read(type, member, text, _name) && check(code, _name);
    }
    template<class Child>
    bool child(Child& child, const c_name& name, c_occurrence occurrence) {
        if (!reader.at(_space, name.local))
            return occurrence == optional || check(element_missing, name.qualified);
        if (!read_object(child.object()))
            return false;
        // Marked after success, so a child that failed halfway is not marked here.
        child.mark(true);
        return go_on();
    }
    template<class Group>
    bool group(c_child<Group>& child) {
        if (!is_member<Group>(reader, _space))
            return check(element_missing, "");
        if (!read_object(child.object()))
            return false;
        child.mark(true);
        // Not go_on(): the group's members have already moved past their elements, and another
        // next() would skip one that belongs to the parent.
        return settle();
    }
    template<class List>
    bool list(List& list, const c_name& name, c_occurrence occurrence) {
        if (occurrence == required && !reader.at(_space, name.local) && !check(element_missing, name.qualified))
            return false;
        // The object is appended before it is read, so one that fails stays in the list as its
        // last item.
        while (reader.at(_space, name.local))
            if (!read_object(list.append()) || !go_on())
                return false;
        return occurrence == optional || !list.empty() || check(element_missing, _className);
    }
    template<class Group>
    bool group_list(c_list<Group>& list, c_occurrence) {
        while (is_member<Group>(reader, _space))
            if (!read_object(list.append()) || !settle())
                return false;
        return !list.empty() || check(element_missing, _className);
    }

    // Alternatives of a choice: the current element decides, and the first match ends the search.
    template<class Choice, class Alternative>
    bool one(Choice& choice, typename Choice::elmx_chosen which, c_alternative<Alternative>& object,
             const c_name& name) {
        if (!reader.at(_space, name.local))
            return true;
        // The alternative is switched before its content is read, so a failure still leaves this
        // one chosen.
        if (read_object(c_access::choose(choice, which, object)))
            go_on();
        return false;
    }
    template<class Choice, class Alternative>
    bool several(Choice& choice, typename Choice::elmx_chosen which, c_alternative<Alternative>& items,
                 const c_name& name) {
        if (!reader.at(_space, name.local))
            return true;
        // The first item is known to be here, so the list needs no check for a missing one.
        list(c_access::choose(choice, which, items), name, optional);
        return false;
    }
    template<class Type, class Choice, class Alternative>
    bool one_value(Type type, Choice& choice, typename Choice::elmx_chosen which, c_alternative<Alternative>& value,
                   const c_name& name) {
        if (!reader.at(_space, name.local))
            return true;
        element(type, c_access::choose(choice, which, value), name, required);
        return false;
    }

private:
    template<class Child>
    bool read_object(Child& object) {
        // Set without check(), since the object's own unmarshal has reported the problem already.
        error = object.unmarshal(reader, reader.name());
        return error == no_error;
    }
    bool go_on() {
        reader.next();
        return settle();
    }

    // These refer to the caller's data, which must outlive the visitor.
    const c_namespace& _space;
    const char* _className;
    std::string_view _name;
};

// Leaves an element whose content has been read; nothing may be left in it.
elmx_error end_element(c_xml_reader& reader, std::string_view name);

// Reads the attributes of the current element; "taker" answers whether it took the one the reader stands at.
template<class Taker>
elmx_error unmarshal_attributes(c_xml_reader& reader, std::string_view name, Taker taker) {
    while (reader.next_attribute()) {
        elmx_error error = no_error;
        // Attributes of the schema instance namespace, such as xsi:type, may stand on any element
        // and are passed over.
        if (!taker(error) && !reader.attribute_is_schema_instance())
            error = reader.report(unexpected_attribute, name);
        if (error)
            return error;
    }
    // Looked at after the loop, so problems with the attributes themselves are reported first.
    const elmx_error damage = reader.start_tag_damage();
    return damage ? reader.report(damage, name) : no_error;
}

template<int Shape, class T>
elmx_error unmarshal_element(T& object, c_xml_reader& reader, std::string_view name, const c_namespace& space,
                             const char* class_name) {
    elmx_error error = unmarshal_attributes(reader, name, [&](elmx_error& error) {
        // A new visitor for each attribute, so that taken starts out false.
        c_attribute_reader attribute(reader);
        c_access::visit(object, attribute);
        error = attribute.error;
        return attribute.taken;
    });
    if (error)
        return error;
    // The name in the report leaves out the prefix and the character after it: with prefix "ab",
    // "ab:Item" is moved on by 3 to "Item".
    if (!c_access::visit(object, c_attributes_check()))
        if ((error = reader.report(attribute_missing, class_name + space.prefix.size() + 1)))
            return error;

    c_content_reader<T> content(reader, space, class_name, name);
    // An element with a simple value has no children to enter, so reading its text completes it.
    if (Shape & shapes::has_value) {
        c_access::visit(object, content);
        return content.error;
    }

    reader.enter();
    if (!content.settle())
        return content.error;
    if (reader.current() == c_xml_reader::event::end) { // empty: whose end tag it is doesn't matter
        if (Shape & shapes::needs_children)
            content.check(unexpected_empty, name);
        reader.leave();
        return content.error;
    }
    // For a choice, a walk that ran to the end means that no alternative took the element. For
    // other classes that is the normal outcome, hence the test for elmx_chosen.
    const bool is_unknown = c_access::visit(object, content);
    if constexpr (requires { typename T::elmx_chosen; })
        if (is_unknown)
            content.check(unknown_element, reader.name());
    return content.error ? content.error : end_element(reader, name);
}

// What a group doesn't know is for its parent to judge.
template<class T>
elmx_error unmarshal_group(T& group, c_xml_reader& reader, std::string_view name, const c_namespace& space,
                           const char* class_name) {
    c_content_reader<T> content(reader, space, class_name, name);
    // An element after the group may belong to the parent, so it must not be skipped here. A group
    // has no tags of its own either, so nothing is entered or left.
    content.skips_unknown = false;
    c_access::visit(group, content);
    return content.error;
}

} // namespace lmx

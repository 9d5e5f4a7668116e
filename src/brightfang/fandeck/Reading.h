#pragma once

#include "Fandeck.h"

#include <cxf3/unmarshal.h>

// How the fandeck's elements are read where CxF3 has no such thing or judges otherwise: members in any order, choices
// that may not occur at all, and the end tag of an element without content.
namespace fandeck {

enum class Content { Text, Sequence, All };

// When it skips unknown elements, it forgives unknown attributes too.
class DocumentReader : public lmx::c_xml_reader {
public:
    using c_xml_reader::c_xml_reader;

    lmx::elmx_error user_handle_error(lmx::elmx_error error, const std::string&, const char*, int) override {
        return error == lmx::unexpected_attribute && skips_unknown() ? lmx::no_error : error;
    }
};

template<class T>
class SequenceReader : public lmx::c_content_reader<T> {
public:
    using lmx::c_content_reader<T>::c_content_reader;

    template<class Group>
    bool group_list(lmx::c_list<Group>& list, lmx::c_occurrence occurrence) {
        return !lmx::is_member<Group>(this->reader, xml_namespace) ||
               lmx::c_content_reader<T>::group_list(list, occurrence);
    }
};

// Stops at the member of an xs:all that the reader stands at, and reads it unless it has been there before.
template<class T>
struct AllReader : lmx::c_visitor {
    SequenceReader<T>& members;

    template<class Type, class Member>
    bool element(Type type, Member& member, const lmx::c_name& name, lmx::c_occurrence occurrence) {
        return take(member, name, [&] { members.element(type, member, name, occurrence); });
    }
    template<class Child>
    bool child(Child& member, const lmx::c_name& name, lmx::c_occurrence occurrence) {
        return take(member, name, [&] { members.child(member, name, occurrence); });
    }

    bool take(const auto& member, const lmx::c_name& name, auto read) {
        if (!members.reader.at(xml_namespace, name.local))
            return true;
        if (members.check(member.isset() ? lmx::all_cardinality : lmx::no_error, name.local))
            read();
        return false;
    }
};

template<class T>
void readAll(T& object, SequenceReader<T>& members, std::string_view name) {
    const auto atEnd = [&] { return members.reader.current() == lmx::c_xml_reader::event::end; };
    const bool isEmpty = atEnd();
    while (!members.error && !atEnd())
        if (lmx::c_access::visit(object, AllReader<T>{{}, members}))
            members.check(lmx::unknown_in_all, members.reader.name());
    if (!members.error && !object.is_occurs_ok())
        members.check(isEmpty ? lmx::unexpected_empty : lmx::element_missing, name);
}

template<Content content, class T>
lmx::elmx_error readElement(T& object, lmx::c_xml_reader& reader, std::string_view name) {
    if (const lmx::elmx_error error = lmx::unmarshal_attributes(reader, name, [&](lmx::elmx_error& error) {
            lmx::c_attribute_reader attribute(reader);
            lmx::c_access::visit(object, attribute);
            error = attribute.error;
            return attribute.taken;
        }))
        return error;
    if (!lmx::c_access::visit(object, lmx::c_attributes_check()))
        return reader.report(lmx::attribute_missing, name);

    SequenceReader<T> members(reader, xml_namespace, "", name);
    if constexpr (content == Content::Text) {
        lmx::c_access::visit(object, members);
        return members.error;
    } else {
        reader.enter();
        if (!members.settle())
            return members.error;
        if constexpr (content == Content::All)
            readAll(object, members, name);
        else
            lmx::c_access::visit(object, members);
        return members.error ? members.error : lmx::end_element(reader, name);
    }
}

} // namespace fandeck

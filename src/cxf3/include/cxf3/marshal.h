#pragma once

#include "visitors.h"

// How a class writes itself.
namespace lmx {

struct c_attribute_writer : c_visitor {
    c_xml_writer& writer;
    explicit c_attribute_writer(c_xml_writer& writer)
        : writer(writer) {}

    template<class Type, class Member>
    bool attribute(Type, Member& member, std::string_view name, c_occurrence) {
        if (member.isset())
            writer.attribute(name, member.get());
        return true;
    }
};

struct c_content_writer : c_visitor {
    c_xml_writer& writer;
    elmx_error error = no_error;
    explicit c_content_writer(c_xml_writer& writer)
        : writer(writer) {}

    template<class Type, class Member>
    bool element(Type, Member& member, const c_name& name, c_occurrence) {
        if (is_written(member)) {
            writer.start_tag(name.qualified);
            writer.close_before_value();
            writer.value(member.get());
            writer.end_value(name.qualified);
        }
        return true;
    }
    template<class Type, class Member>
    bool content(Type, Member& member) {
        writer.value(member.get());
        return true;
    }
    template<class Child>
    bool child(Child& child, const c_name& name, c_occurrence) {
        return !child.isset() || write(child.get(), name);
    }
    template<class Child>
    bool group(Child& child) {
        return write(child.get(), {"", ""});
    }
    template<class List>
    bool list(List& list, const c_name& name, c_occurrence) {
        for (std::size_t i = 0; i < list.size(); ++i)
            if (!write(list[i], name))
                return false;
        return true;
    }
    template<class List>
    bool group_list(List& items, c_occurrence occurrence) {
        return list(items, {"", ""}, occurrence);
    }

    // Alternatives of a choice; only the chosen one exists.
    template<class T, class Alternative>
    bool one(T&, typename T::elmx_chosen, Alternative& object, const c_name& name) {
        return !object || write(*object, name);
    }
    template<class T, class Alternative>
    bool several(T&, typename T::elmx_chosen, Alternative& items, const c_name& name) {
        return !items || list(*items, name, optional);
    }
    template<class Type, class T, class Alternative>
    bool one_value(Type type, T&, typename T::elmx_chosen, Alternative& value, const c_name& name) {
        return !value || element(type, *value, name, required);
    }

private:
    template<class Member>
    static bool is_written(const Member& member) {
        return member.isset();
    }
    static bool is_written(const c_numbers<false>& numbers) { return numbers.size() > 0; }

    template<class T>
    bool write(const T& object, const c_name& name) {
        error = object.marshal(writer, name.qualified);
        return error == no_error;
    }
};

template<int Shape, class T>
elmx_error marshal_element(const T& object, c_xml_writer& writer, const char* name, const c_namespace& space) {
    if (!object.is_occurs_ok())
        return writer.report(occurs_error, name);

    writer.start_tag(name, space);
    c_access::visit(object, c_attribute_writer(writer));
    if (Shape == 0) {
        writer.close_empty();
        return no_error;
    }

    c_content_writer content(writer);
    if (Shape & shapes::has_value) {
        writer.close_before_value();
        c_access::visit(object, content);
        writer.end_value(name);
        return no_error;
    }
    writer.close_before_children();
    if (c_access::visit(object, content))
        writer.end_children(name);
    return content.error;
}

// A group has no element of its own: its members stand in the element of its parent.
template<class T>
elmx_error marshal_group(const T& object, c_xml_writer& writer, const char* name) {
    if (!object.is_occurs_ok())
        return writer.report(occurs_error, name);
    c_content_writer content(writer);
    c_access::visit(object, content);
    return content.error;
}

// The entry points of all classes. "marshal" writes the object as the document's root.
using c_root_writer = elmx_error (*)(const void* object, c_xml_writer& writer);
elmx_error marshal_document(const void* object, c_root_writer marshal, std::ostream& stream);
elmx_error marshal_document(const void* object, c_root_writer marshal, std::string* text);
elmx_error marshal_document(const void* object, c_root_writer marshal, const char* path);

} // namespace lmx

// Keeps foreign XML inside a document: elements of other namespaces as raw text, attributes with
// their names and values. Reading stores such an element as one entry of a list, and writing puts
// the texts back unparsed between the tags of the enclosing element. An attribute keeps the URI it
// was read with, so that writing can declare its prefix anew. An entry that isn't set is reported
// as occurs_error instead of being written.
#define LMX_PREFIX "cc"
#include "cxf3/cxf.h"
#include "cxf3/define.h"

#include <algorithm>
#include <map>

LMX_DEFINE_VALUE(cc, inner_CustomResources)
LMX_DEFINE_VALUE(cc, CustomResources)
LMX_DEFINE_ENTRY_POINTS(cc, CustomResources)
LMX_DEFINE_ENTRY_CONSTRUCTORS(cc, CustomResources)

namespace cc {

// --- One element -----------------------------------------------------------------------------------------------------

// The text says all; a copy has nothing else.
inner_CustomResources::inner_CustomResources(const inner_CustomResources& other)
    : _any{{}, {}, other._any.value}
    , _isset(other._isset) {}

// Resets the flag alone; the old text stays in _any, but marshal asks the flag before it writes.
void inner_CustomResources::init() {
    _isset = false;
}

void inner_CustomResources::release() {}

void inner_CustomResources::swap(inner_CustomResources& other) {
    std::swap(_any, other._any);
    std::swap(_isset, other._isset);
}

bool inner_CustomResources::is_occurs_ok() const {
    return _isset;
}

// The text isn't parsed here, so the caller answers for its being well-formed. An empty text
// counts as set, unlike in unmarshal.
lmx::elmx_error inner_CustomResources::set_any(const std::string& xml) {
    _any.value = xml;
    _isset = true;
    return lmx::no_error;
}

// uri and name may be null, xml may not. In a copy-constructed entry both come out empty, because
// the copy takes the text alone.
void inner_CustomResources::get_any(std::string* uri, std::string* name, std::string* xml) const {
    if (uri)
        *uri = _any.uri;
    if (name)
        *name = _any.name;
    *xml = _any.value;
}

lmx::elmx_error inner_CustomResources::marshal(lmx::c_xml_writer& writer, const char* name) const {
    if (!is_occurs_ok())
        return writer.report(lmx::occurs_error, name);
    writer.raw_line(_any.value);
    return lmx::no_error;
}

lmx::elmx_error inner_CustomResources::unmarshal(lmx::c_xml_reader& reader, std::string_view name) {
    const lmx::elmx_error error = reader.read_element(_any);
    // The flag follows the text and not the error: even if report lets an error pass, an entry
    // with no text is unset.
    _isset = !_any.value.empty();
    return error ? reader.report(error, name) : lmx::no_error;
}

// --- All of them, and the foreign attributes -------------------------------------------------------------------------

CustomResources::CustomResources(const CustomResources& other) = default;

void CustomResources::init() {}

void CustomResources::release() {
    clearany_attribute();
    clear_inner_CustomResources();
}

void CustomResources::swap(CustomResources& other) {
    any_attribute.swap(other.any_attribute);
    m_inner_CustomResources.swap(other.m_inner_CustomResources);
}

bool CustomResources::is_occurs_ok() const {
    return true;
}

void CustomResources::getany_attribute(std::size_t a_index, std::string* uri, std::string* name,
                                       std::string* value) const {
    // With NDEBUG the assert is gone, so the caller must keep the index in range; name and value
    // must not be null.
    assert(a_index < any_attribute.size());
    if (uri)
        *uri = any_attribute[a_index].uri;
    *name = any_attribute[a_index].name;
    *value = any_attribute[a_index].value;
}

lmx::elmx_error CustomResources::appendany_attribute(std::string name, std::string value) {
    return insertany_attribute(any_attribute.size(), std::move(name), std::move(value));
}

lmx::elmx_error CustomResources::insertany_attribute(std::size_t a_index, std::string name, std::string value) {
    // A position past the end means the end: with 2 attributes, position 9 becomes 2.
    const std::size_t place = std::min(a_index, any_attribute.size());
    // The URI stays empty, so marshal_attributes writes the name as given and declares no prefix
    // for it.
    any_attribute.insert(any_attribute.begin() + place, {{}, std::move(name), std::move(value)});
    return lmx::no_error;
}

void CustomResources::deleteany_attribute(std::size_t a_index) {
    assert(a_index < any_attribute.size());
    any_attribute.erase(any_attribute.begin() + a_index);
}

lmx::elmx_error CustomResources::marshal(lmx::c_xml_writer& writer, const char* name) const {
    writer.start_tag(name, xml_namespace);
    marshal_attributes(writer);
    writer.close_before_children();
    for (std::size_t i = 0; i < size_inner_CustomResources(); ++i)
        if (const lmx::elmx_error error = get_inner_CustomResources(i).marshal(writer, name))
            return error;
    writer.end_children(name);
    return lmx::no_error;
}

// An attribute takes its namespace along. Its prefix is declared before it, once; a prefix that already stands for
// something else gives way to a new one.
void CustomResources::marshal_attributes(lmx::c_xml_writer& writer) const {
    // The URIs of the attributes are held as views into any_attribute, which doesn't change while
    // the map lives.
    std::map<std::string, std::string_view> declared;
    for (const lmx::c_namespace& space : {xml_namespace, lmx::schema_instance})
        declared.emplace(space.prefix, space.uri);

    for (const lmx::c_any_info& attribute : any_attribute) {
        std::string name = attribute.name;
        if (const std::size_t colon = name.find(':'); !attribute.uri.empty() && colon != name.npos) {
            std::string prefix = name.substr(0, colon);
            // Say a:x of one namespace is followed by a:y of another: a is taken, so the second is
            // written as a_:y. A later attribute of the first namespace finds a as declared and
            // uses it again.
            while (declared.contains(prefix) && declared[prefix] != attribute.uri)
                prefix += '_';
            // emplace tells whether the prefix is new; declaring it twice in one tag would break
            // the XML.
            if (declared.emplace(prefix, attribute.uri).second)
                writer.attribute("xmlns:" + prefix, attribute.uri);
            name = prefix + name.substr(colon);
        }
        writer.attribute(name, attribute.value);
    }
}

lmx::elmx_error CustomResources::unmarshal(lmx::c_xml_reader& reader, std::string_view name) {
    lmx::elmx_error error = lmx::unmarshal_attributes(reader, name, [&](lmx::elmx_error& error) {
        // false hands the attribute back to unmarshal_attributes as not taken here.
        if (reader.attribute_is_schema_instance())
            return false;
        std::string_view value;
        if ((error = reader.read_attribute(value)))
            error = reader.report(error, name);
        // The reader hands out views, the list keeps strings of its own.
        any_attribute.push_back(
            {std::string(reader.attribute_uri()), std::string(reader.attribute_name()), std::string(value)});
        return true;
    });
    if (error)
        return error;

    for (reader.enter(); reader.current() == lmx::c_xml_reader::event::element; reader.next()) {
        if (reader.at_other_than(xml_namespace)) {
            if ((error = m_inner_CustomResources.append().unmarshal(reader, reader.name())))
                return error;
        } else if (!reader.skips_unknown()) {
            // The reader stays on the element, so end_element finds no end tag and reports
            // bad_element_end.
            break;
        }
    }
    // Damage ends the loop too. It is reported here because end_element keeps quiet about it.
    if (const lmx::elmx_error damage = reader.damage())
        if ((error = reader.report(damage, name)))
            return error;
    return lmx::end_element(reader, name);
}

} // namespace cc

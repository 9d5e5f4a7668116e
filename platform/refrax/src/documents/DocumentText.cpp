// Documents as text: reading, writing, and who made them.

#include "documents/Document.h"

#include <algorithm>
#include <utility>

namespace {

constexpr std::wstring_view engineCreator = L"Corvane - Refrax", applicationTag = L"Application",
                            versionTag = L"Version";

// Dark patches measure slightly below zero, and other programs go their own ways: whatever can still be understood is.
class ForgivingReader : public lmx::c_xml_reader {
public:
    explicit ForgivingReader(std::string_view text)
        : c_xml_reader(text.data(), text.size()) {
        skip_unknown_elements();
    }

    // Returning no_error lets reading go on after the faults listed here. The rest are handed back
    // unchanged, and read() or check() turns them into a DocumentError.
    lmx::elmx_error user_handle_error(lmx::elmx_error error, const std::string&, const char*, int) override {
        switch (error) {
        case lmx::too_short:
        case lmx::above_maximum:
        case lmx::below_minimum:
        case lmx::not_enumerated:
        case lmx::unexpected_attribute:
        case lmx::encoding_not_supported:
        case lmx::encoding_mismatch: // read as Latin-1
            return lmx::no_error;
        default:
            return error;
        }
    }

    // Leaves the reader on the root element, which both read() and originOf() need before they go
    // inside. A root that isn't CxF in the CxF3 namespace is refused with status 44, however well
    // formed the text is.
    void findRoot() {
        check(declaration_damage());
        first_element();
        check(damage());
        check(isAt("CxF") ? lmx::no_error : lmx::element_not_found);
    }

    bool isAt(std::string_view element) const { return at(cc::xml_namespace, element); }

    template<class T>
    void read(T& object) {
        if (object.unmarshal(*this, name()) != lmx::no_error)
            refuse();
    }

    // Stops at each element inside the current one. What isn't read there is passed over.
    template<class Visit>
    void eachChild(Visit&& visit) {
        // Taken before entering, because name() speaks of the current element. After the loop the
        // end tag has to carry this same name, so a text that breaks off or closes another element
        // is refused.
        const std::string_view parent = name();
        check(start_tag_damage());
        // The visitor is called with the reader on the child. It may read that child, call
        // eachChild again or do nothing; next() then moves on to the following sibling.
        for (enter(); current() == event::element; next())
            visit();
        check(damage());
        check(current() == event::end && name() == parent ? lmx::no_error : lmx::bad_element_end);
        leave();
    }

private:
    // For faults that the reader only keeps note of and that no unmarshal call returns. The text
    // is refused only if report() gives back an error too.
    void check(lmx::elmx_error error) {
        if (error != lmx::no_error && report(error, name()) != lmx::no_error)
            refuse();
    }
    [[noreturn]] void refuse() const { throw DocumentError(unreadableDocument, get_error_message()); }
};

// Objects on their way from a text into their groups.
class GroupReader {
public:
    // An object that yields no colours is dropped before its type is looked up, so it can't bring
    // an empty group into being.
    void add(const cc::Object& object) {
        StoredObject stored = readObject(object);
        if (stored.empty())
            return;
        // The map holds indices, which stay valid when the vector grows, as pointers would not.
        // Groups keep the order of first appearance: types A, B, A give A place 0 and B place 1,
        // and the third object joins groups[0].
        const auto [place, isNew] = places.emplace(object.get_ObjectType(), groups.size());
        // Ink names come from the first stored object of a type; those of later objects are not
        // looked at.
        if (isNew)
            groups.push_back({lmx::to_utf8(object.get_ObjectType()), {}, readInkNames(object)});
        groups[place->second].objects.push_back(std::move(stored));
    }

    // Spectra need their ColorSpecification, and those follow the objects.
    std::vector<Document::Group> complete(const Specifications& specifications) {
        for (Document::Group& group : groups)
            for (StoredObject& object : group.objects)
                for (StoredColour& stored : object) {
                    specifications.completeSpectrum(stored);
                    stored.isOfOtherLight = specifications.isOfOtherLight(stored);
                }
        // Gives the groups away while places keeps its indices, so this is the last call on a
        // reader: an add() afterwards would point into an empty vector.
        return std::move(groups);
    }

private:
    std::vector<Document::Group> groups;
    std::unordered_map<std::wstring, std::size_t> places;
};

// Overwrites the first tag of that name or adds one, so repeated calls don't pile up duplicates.
// Other tags stay as they are.
void setTag(cc::FileInformation& information, std::wstring_view name, std::wstring value) {
    std::size_t place = 0;
    while (place < information.size_Tag() && information.get_Tag(place).get_Name() != name)
        ++place;
    // When no tag matched, place equals size_Tag(), and the non-const getter is relied on to
    // supply a new element there. putRecords() uses the same way to append.
    cc::Tag& tag = information.get_Tag(place);
    tag.set_Name(std::wstring(name));
    tag.set_Value(std::move(value));
}

Document::Origin originIn(const cc::FileInformation& information) {
    Document::Origin origin;
    origin.creator = lmx::to_utf8(information.get_Creator());
    // Goes through all tags without stopping, so of several with one name the last counts. A
    // missing tag leaves its text empty.
    for (std::size_t i = 0; i < information.size_Tag(); ++i) {
        const cc::Tag& tag = information.get_Tag(i);
        if (tag.get_Name() == applicationTag)
            origin.application = lmx::to_utf8(tag.get_Value());
        else if (tag.get_Name() == versionTag)
            origin.version = lmx::to_utf8(tag.get_Value());
    }
    return origin;
}

// --- The engine's own element

std::optional<std::size_t> findRecords(const cc::CustomResources& resources) {
    std::string uri, name, xml;
    for (std::size_t i = 0; i < resources.size_inner_CustomResources(); ++i) {
        resources.get_inner_CustomResources(i).get_any(&uri, &name, &xml);
        // The namespace decides whose element it is. The name is compared by its end because it
        // may carry a prefix, as in the "refrax:Refrax" that putRecords() writes. The first match
        // wins.
        if (uri == records::xml_namespace.uri && name.ends_with("Refrax"))
            return i;
    }
    return {};
}

void readAttributes(const records::Refrax& records, _YKNameValueMap& map) {
    for (std::size_t i = 0; i < records.size_Attribute(); ++i) {
        const records::Attribute& attribute = records.get_Attribute(i);
        map.set(lmx::to_utf8(attribute.get_Name()), lmx::to_utf8(attribute.get_Value()));
    }
}

// The element was kept as a text of its own inside the custom resources, so it gets a second
// reader with the same tolerance.
void readRecords(const std::string& xml, records::Refrax& records) {
    ForgivingReader reader(xml);
    if (records.unmarshal(reader) != lmx::no_error)
        throw DocumentError(unreadableDocument, reader.get_error_message());
}

} // namespace

// --- Text

Document::Document() {
    rest.get_FileInformation().set_CreationDate(ObjectWriter::currentTime());
    setApplication("Refrax", "1.0");
}

void Document::read(std::string_view text) {
    // Everything is gathered in locals, and the members change only after the last step that can
    // refuse the text. Keep new checks above the assignment to groups, or a failed read would
    // leave a mixture of two documents.
    cc::CxF found;
    GroupReader objects;
    ForgivingReader reader(text);
    reader.findRoot();
    reader.eachChild([&] {
        if (reader.isAt("FileInformation"))
            reader.read(found.get_FileInformation());
        else if (reader.isAt("CustomResources"))
            reader.read(found.get_CustomResources());
        else if (reader.isAt("Resources"))
            reader.eachChild([&] {
                if (reader.isAt("ColorSpecificationCollection"))
                    reader.read(found.get_Resources().get_ColorSpecificationCollection());
                else if (reader.isAt("ProfileCollection"))
                    reader.read(found.get_Resources().get_ProfileCollection());
                else if (reader.isAt("ObjectCollection"))
                    reader.eachChild([&] {
                        if (!reader.isAt("Object"))
                            return;
                        // Lives for one object only: its colours move into the group reader at
                        // once, so the collection isn't held a second time in its XML form.
                        cc::Object object;
                        reader.read(object);
                        objects.add(object);
                    });
            });
    });

    records::Refrax own;
    const auto place = findRecords(std::as_const(found).get_CustomResources());
    if (place) {
        cc::inner_CustomResources& element = found.get_CustomResources().get_inner_CustomResources(*place);
        std::string xml;
        element.get_any(nullptr, nullptr, &xml);
        readRecords(xml, own);
        // The element is emptied, not removed, so that the places of the other custom resources
        // and recordsPlace stay right. Since recordsPlace is then set, putRecords() doesn't return
        // early and fills it again.
        element.set_any({}); // written anew
    }

    const cc::Resources& resources = std::as_const(found).get_Resources();
    // The specifications are complete only now that the whole text is read. The reference points
    // into found, so this must come before the swap below.
    groups = objects.complete(Specifications(resources.get_ColorSpecificationCollection()));
    attributeMap.clear(); // those of the former document
    readAttributes(own, attributeMap);
    // From here on attributeMap alone holds the attributes, and records keeps just the parameters.
    own.clear_Attribute();
    records.swap(own);
    recordsPlace = place;
    rest.swap(found);
}

std::string Document::write() {
    // Must come first, as it changes the custom resources in rest that are written at the end.
    putRecords();
    std::string text;
    lmx::c_xml_writer writer(text);
    const auto put = [&](const auto& part, const char* name) {
        if (part.marshal(writer, name) != lmx::no_error)
            throw DocumentError(unwritableDocument, writer.get_error_message());
    };
    const cc::CxF& document = rest;
    const cc::Resources& resources = document.get_Resources();

    writer.start_tag("cc:CxF", cc::xml_namespace);
    writer.close_before_children();
    if (document.isset_FileInformation())
        put(document.get_FileInformation(), "cc:FileInformation");
    writer.start_tag("cc:Resources");
    writer.close_before_children();
    // A document without groups gets no ObjectCollection at all instead of an empty one.
    if (!groups.empty()) {
        writer.start_tag("cc:ObjectCollection");
        writer.close_before_children();
        ObjectWriter objects{Specifications(specifications())};
        for (const Group& group : groups)
            for (std::size_t i = 0; i < group.objects.size(); ++i) {
                cc::Object object;
                // Objects are numbered from 1 within their group, so the count starts again with
                // each group.
                objects.write(group.objects[i], group.name, i + 1, group.inks, object);
                put(object, "cc:Object");
            }
        writer.end_children("cc:ObjectCollection");
    }
    if (resources.isset_ColorSpecificationCollection())
        put(resources.get_ColorSpecificationCollection(), "cc:ColorSpecificationCollection");
    if (resources.isset_ProfileCollection())
        put(resources.get_ProfileCollection(), "cc:ProfileCollection");
    writer.end_children("cc:Resources");
    if (document.isset_CustomResources())
        put(document.get_CustomResources(), "cc:CustomResources");
    writer.end_children("cc:CxF");
    return text;
}

void Document::putRecords() {
    // A document that has neither attributes nor parameters gets no element of the engine. One
    // that was read with such an element keeps it, even if nothing is left to put in.
    if (!recordsPlace && attributeMap.entries().empty() && !hasParams())
        return;
    // Built anew from the map each time; without clearing, a second write() would append every
    // attribute again.
    records.clear_Attribute();
    for (const auto& [name, value] : attributeMap.entries()) {
        records.append_Attribute();
        records.back_Attribute().set_Name(lmx::to_wide(name));
        records.back_Attribute().set_Value(lmx::to_wide(value));
    }
    const std::string newline = "\n\t\t"; // where the element stands
    std::string xml;
    lmx::c_xml_writer writer(xml, lmx::c_xml_writer::no_options, "\t", newline);
    if (records.marshal(writer, "refrax:Refrax") != lmx::no_error)
        throw DocumentError(unwritableDocument, writer.get_error_message());
    // The writer is expected to end its output with the line break it was given. Its three
    // characters are cut off, so that the element stands in its place without a blank line.
    xml.resize(xml.size() - newline.size());
    cc::CustomResources& resources = rest.get_CustomResources();
    // The place is remembered, so the next write() replaces this element and doesn't add another.
    if (!recordsPlace)
        recordsPlace = resources.size_inner_CustomResources();
    resources.get_inner_CustomResources(*recordsPlace).set_any(xml);
}

// --- Who made it

Document::Origin Document::originOf(std::string_view text) {
    ForgivingReader reader(text);
    reader.findRoot();
    // Steps to the first child only. If that isn't FileInformation, the origin comes back empty;
    // the remaining text is not parsed, so damage further down goes unnoticed here.
    reader.enter();
    cc::FileInformation information;
    if (reader.isAt("FileInformation"))
        reader.read(information);
    return originIn(information);
}

Document::Origin Document::origin() const {
    return originIn(rest.get_FileInformation());
}

void Document::setApplication(std::string_view name, std::string_view version) {
    cc::FileInformation& information = rest.get_FileInformation();
    // The creator is the engine whatever the caller passes; the calling program is told apart by
    // the two tags.
    information.set_Creator(std::wstring(engineCreator));
    setTag(information, applicationTag, lmx::to_wide(name));
    setTag(information, versionTag, lmx::to_wide(version));
}

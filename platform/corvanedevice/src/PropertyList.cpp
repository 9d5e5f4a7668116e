/*
 * Reads an XML property list from a file into a tree of objects. Each reading function starts with
 * the reader on an opening tag and leaves it on the matching closing tag, which lets the loops
 * step from sibling to sibling. Errors travel in the reader itself: once one is raised the loops
 * end, and the half-built tree is dropped at the top.
 */
#include "Values.h"

#include <corvanedevice/hardware.h>

#include <QFile>
#include <QXmlStreamReader>

using namespace corvane;

namespace {

// The root has depth 0, so a value at depth 16 is still read and one at 17 raises an error, which
// bounds the recursion.
constexpr int deepest = 16;

Ref<const Object> readValue(QXmlStreamReader& xml, int depth);

Ref<const Object> readArray(QXmlStreamReader& xml, int depth) {
    auto array = make<Array>();
    while (xml.readNextStartElement())
        if (auto value = readValue(xml, depth + 1))
            array->values.push_back(std::move(value));
    return array;
}

Ref<const Object> readDictionary(QXmlStreamReader& xml, int depth) {
    auto dictionary = make<Dictionary>();
    while (xml.readNextStartElement()) {
        // The name is taken before readElementText(), which moves the reader on to the closing
        // tag.
        const bool isKey = xml.name() == QLatin1String("key");
        const auto key = text(xml.readElementText().toStdString());
        if (isKey && xml.readNextStartElement())
            dictionary->set(key.get(), readValue(xml, depth + 1).get());
        else
            xml.raiseError();
    }
    return dictionary;
}

// Null for what no bundle needs (dates, bytes), and for a number that is none.
Ref<const Object> readValue(QXmlStreamReader& xml, int depth) {
    const QString kind = xml.name().toString();
    if (depth > deepest)
        xml.raiseError();
    if (kind == "array")
        return readArray(xml, depth);
    if (kind == "dict")
        return readDictionary(xml, depth);
    const QString content = xml.readElementText();
    if (kind == "string")
        return text(content.toStdString());
    if (kind == "true" || kind == "false")
        return make<Number>(YKIndex(kind == "true"));
    bool isNumber = false;
    Ref<const Object> number;
    // Base 16 accepts the prefix, so "0x10" gives 16. Text that doesn't convert clears isNumber.
    if (kind == "integer")
        number = make<Number>(YKIndex(content.toLongLong(&isNumber, content.contains("0x") ? 16 : 10)));
    else if (kind == "real")
        number = make<Number>(content.toDouble(&isNumber));
    return isNumber ? number : nullptr;
}

} // namespace

YKTypeRef YKPropertyListCreateWithFile(YKStringRef path) {
    QFile file(QFile::decodeName(path ? path->cString() : ""));
    if (!file.exists() || !file.open(QFile::ReadOnly))
        return nullptr;
    QXmlStreamReader xml(&file);
    // The second step enters the first element within plist, which becomes the root.
    if (!xml.readNextStartElement() || xml.name() != QLatin1String("plist") || !xml.readNextStartElement())
        return nullptr;
    Ref<const Object> root = readValue(xml, 0);
    return xml.hasError() ? nullptr : root.detach();
}

/*
 * Turns SVG templates into plain SVG. Placeholders are replaced in the raw text before it is
 * parsed; then the tree is walked and the elements "include" and "letters", which SVG doesn't
 * know, give way to ordinary groups. An included source goes through the same steps with its own
 * set of values. The table of letters is loaded by the constructor and just looked up afterwards.
 */
#include "SvgSource.h"

#include <QRegularExpression>
#include <QXmlStreamReader>
#include <stdexcept>

namespace {

constexpr double capHeight = 10; // of the letters as they are drawn in letters.svg
constexpr double letterGap = 2.6;
constexpr double blankWidth = 4;

// A list of its own, so that expand can replace children while it goes through them. Text and
// remarks between the elements are left out.
QVector<QDomElement> childrenOf(const QDomElement& element) {
    QVector<QDomElement> children;
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        children << child;
    return children;
}

QVector<QDomAttr> attributesOf(const QDomElement& element) {
    QVector<QDomAttr> attributes;
    for (int i = 0; i < element.attributes().size(); ++i)
        attributes << element.attributes().item(i).toAttr();
    return attributes;
}

} // namespace

SvgSource::SvgSource(const QDir& folder)
    : folder(folder) {
    // The last character of an id is the letter it stands for, so an id may carry a prefix but
    // must not be empty.
    for (const QDomElement& letter : childrenOf(parse(read(QStringLiteral("letters")), {}).documentElement()))
        letters[letter.attribute(QStringLiteral("id")).back()] = {letter.attribute(QStringLiteral("width")).toDouble(),
                                                                  letter.attribute(QStringLiteral("d"))};
}

QByteArray SvgSource::fill(const QString& source, const Values& values) const {
    return fillText(read(source), values);
}

QByteArray SvgSource::fillText(QString text, const Values& values) const {
    QDomDocument document = parse(std::move(text), values);
    expand(document.documentElement(), values);
    // With -1 no line breaks or indents are added.
    return document.toByteArray(-1);
}

QString SvgSource::read(const QString& source) const {
    QFile file(folder.filePath(source + QStringLiteral(".svg")));
    if (!file.open(QFile::ReadOnly))
        throw std::runtime_error("cannot read " + file.fileName().toStdString());
    return QString::fromUtf8(file.readAll());
}

QDomDocument SvgSource::parse(QString text, const Values& values) const {
    static const QRegularExpression placeholder(QStringLiteral("\\{(\\w+)\\}"));
    // The search starts afresh after each replacement, so a value may itself contain placeholders.
    // It must not lead back to its own, or the loop would not end.
    for (auto match = placeholder.match(text); match.hasMatch(); match = placeholder.match(text))
        text.replace(match.capturedStart(), match.capturedLength(),
                     values.value(match.captured(1), QStringLiteral("none")));

    QDomDocument document;
    if (!document.setContent(text)) {
        // A second parser goes over the same text merely to find the line and the reason for the
        // message. Lines are those of the text after the replacements.
        QXmlStreamReader reader(text);
        while (!reader.atEnd())
            reader.readNext();
        throw std::runtime_error("line " + std::to_string(reader.lineNumber()) + ": " +
                                 reader.errorString().toStdString());
    }
    return document;
}

// A QDomElement is a handle, so changes to this copy reach the document.
void SvgSource::expand(QDomElement element, const Values& values) const {
    for (const QDomElement& child : childrenOf(element)) {
        // What included returns is already expanded, so there is no further descent into it.
        if (child.tagName() == QLatin1String("include"))
            element.replaceChild(included(element.ownerDocument(), child, values), child);
        else if (child.tagName() == QLatin1String("letters"))
            element.replaceChild(lettered(element.ownerDocument(), child), child);
        else
            expand(child, values);
    }
}

// The values come as a copy: what the attributes set holds for this source and those nested in it,
// not for its neighbours. A source must not include itself, directly or through others, as this
// would recurse without end.
QDomElement SvgSource::included(QDomDocument document, const QDomElement& include, Values values) const {
    QDomElement group = document.createElement(QStringLiteral("g"));
    for (const QDomAttr& attribute : attributesOf(include)) {
        if (attribute.name() == QLatin1String("transform") || attribute.name() == QLatin1String("display"))
            group.setAttribute(attribute.name(), attribute.value());
        else
            values[attribute.name()] = attribute.value();
    }
    const QDomDocument source = parse(read(values[QStringLiteral("source")]), values);
    const QDomElement root = source.documentElement();
    expand(root, values);

    // The attributes of the root get a group of their own, so a transform there adds to the one of
    // the include instead of replacing it. The viewBox is dropped and the content isn't rescaled.
    QDomElement content = document.createElement(QStringLiteral("g"));
    for (const QDomAttr& attribute : attributesOf(root))
        if (attribute.name() != QLatin1String("viewBox"))
            content.setAttribute(attribute.name(), attribute.value());
    // A node belongs to its document and has to be imported before it can be appended to another.
    for (const QDomElement& child : childrenOf(root))
        content.appendChild(document.importNode(child, true));
    group.appendChild(content);
    return group;
}

/// x and y are the left end of the base line, or its middle with anchor="middle", or its right end with anchor="end".
QDomElement SvgSource::lettered(QDomDocument document, const QDomElement& line) const {
    const auto number = [&line](const char* name) { return line.attribute(QLatin1String(name)).toDouble(); };
    const double scale = number("height") / capHeight;

    // Begins one gap below zero, as the last letter has none after it: two letters of width 6 give
    // -2.6 + 8.6 + 8.6 = 14.6.
    double width = -letterGap;
    for (const QChar& character : line.text())
        width += (character == QLatin1Char(' ') ? blankWidth : letters.value(character).width) + letterGap;
    const QString anchor = line.attribute(QStringLiteral("anchor"));
    const double shift = anchor == QLatin1String("middle") ? 0.5 : anchor == QLatin1String("end") ? 1 : 0;

    QDomElement group = document.createElement(QStringLiteral("g"));
    group.setAttribute(QStringLiteral("fill"), QStringLiteral("none"));
    group.setAttribute(QStringLiteral("stroke"), line.attribute(QStringLiteral("ink")));
    // The scale of the group would thicken the stroke as well. At height 18 the scale is 1.8, so a
    // weight of 2 is written as 1.11 and appears as 2.
    group.setAttribute(QStringLiteral("stroke-width"), number("weight") / scale);
    group.setAttribute(QStringLiteral("stroke-linecap"), QStringLiteral("round"));
    group.setAttribute(QStringLiteral("stroke-linejoin"), QStringLiteral("round"));
    group.setAttribute(QStringLiteral("transform"), QStringLiteral("translate(%1 %2) scale(%3)")
                                                        .arg(number("x") - shift * width * scale)
                                                        .arg(number("y"))
                                                        .arg(scale));
    double x = 0;
    for (const QChar& character : line.text()) {
        if (character == QLatin1Char(' ')) {
            x += blankWidth + letterGap;
            continue;
        }
        // The width above counts an unknown letter as 0; here it is reported instead of leaving a
        // hole in the text.
        const auto letter = letters.find(character);
        if (letter == letters.end())
            throw std::runtime_error("letters.svg has no " + QString(character).toStdString());
        QDomElement path = document.createElement(QStringLiteral("path"));
        path.setAttribute(QStringLiteral("transform"), QStringLiteral("translate(%1 0)").arg(x));
        path.setAttribute(QStringLiteral("d"), letter->outline);
        group.appendChild(path);
        x += letter->width + letterGap;
    }
    return group;
}

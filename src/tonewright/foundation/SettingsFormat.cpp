/*
 * Reads and writes the settings files as a custom QSettings format. Writing sorts the flat map
 * into sections, turns each value into text, with a mark where its kind needs one, and escapes
 * that text to ASCII. Reading goes back line by line: unescapedValue() splits and unescapes the
 * text, then textVariant() turns marked texts into values. Escaping and unescaping must change
 * together, or existing files can't be read back. Numbers and booleans come back as texts, which
 * QVariant converts when they are asked for.
 */
#include "foundation/SettingsFormat.h"

#include "foundation/FileUtility.h"

#include <QDataStream>
#include <QFileDevice>
#include <QRect>
#include <QStringList>

#include <algorithm>
#include <cctype>
#include <cstring>

namespace {

constexpr QLatin1String ByteArrayMark("@ByteArray(");
constexpr QLatin1String VariantMark("@Variant(");
constexpr QLatin1String InvalidMark("@Invalid()");
constexpr QLatin1String GeneralSection("General");

// --- Keys: "group/key" is the entry "key" in the section "group"; further groups stay in the key, behind "\".

QByteArray escapedKey(const QString& key) {
    // Gives ASCII without "=", so that the first "=" in a line ends the key. "a b" becomes
    // "a%20b", and a euro sign "%U20AC".
    QByteArray result;
    for (const QChar c : key) {
        const ushort code = c.unicode();
        if (c == '/')
            result += '\\';
        else if (code < 128 && (c.isLetterOrNumber() || QStringLiteral("_-.").contains(c)))
            result += c.toLatin1();
        else if (code < 256)
            result += '%' + QByteArray::number(code, 16).toUpper().rightJustified(2, '0');
        else
            result += "%U" + QByteArray::number(code, 16).toUpper().rightJustified(4, '0');
    }
    return result;
}

QString unescapedKey(const QString& text) {
    QString result;
    for (int i = 0; i < text.size(); ++i) {
        if (text[i] == '\\') {
            result += '/';
            continue;
        }
        const bool wide = QStringView(text).mid(i, 2) == QLatin1String("%U");
        const QStringView digits = QStringView(text).mid(i + (wide ? 2 : 1), wide ? 4 : 2);
        bool isCode = false;
        const ushort code = digits.toUShort(&isCode, 16);
        // A "%" without hexadecimal digits behind it stands for itself.
        if (text[i] != '%' || !isCode) {
            result += text[i];
            continue;
        }
        result += QChar(code);
        // Moves to the last digit, and the loop steps past it: by 2 for "%20", by 5 for "%U20AC".
        i += digits.size() + (wide ? 1 : 0);
    }
    return result;
}

// --- Values: texts, lists of texts separated by commas, and anything else behind a mark that begins with "@".

// Each letter stands for the character below it; the last one, for the zero that ends the second text.
constexpr char EscapeLetters[] = "abfnrtv\"\\0";
constexpr char EscapedCharacters[] = "\a\b\f\n\r\t\v\"\\";

QByteArray escapedText(const QString& text) {
    QByteArray result;
    bool afterCode = false; // a digit right behind a code would be read as part of it
    for (const QChar c : text) {
        const ushort code = c.unicode();
        // Zero is left out because strchr would find it at the end of the text; it is written as
        // "\x0".
        const char* known = code < 128 && code != 0 ? std::strchr(EscapedCharacters, code) : nullptr;
        // The letters a to f count as digits, too. "é1" becomes "\xe9\x31", for "\xe91" would be
        // read as one character.
        const bool asCode = code < 32 || code > 126 || (afterCode && std::isxdigit(code));
        if (known)
            result += QByteArray("\\") + EscapeLetters[known - EscapedCharacters];
        else if (asCode)
            result += "\\x" + QByteArray::number(code, 16);
        else
            result += static_cast<char>(code);
        afterCode = asCode && !known;
    }
    // The reader splits at bare commas and drops blanks at the ends, so such texts need quotes.
    const bool needsQuotes =
        text.contains(';') || text.contains(',') || text.contains('=') || text.startsWith(' ') || text.endsWith(' ');
    return needsQuotes ? '"' + result + '"' : result;
}

QString markedBytes(QLatin1String mark, const QByteArray& bytes) {
    return mark + QString::fromLatin1(bytes.constData(), bytes.size()) + ')';
}

QString variantText(const QVariant& value) {
    switch (static_cast<QMetaType::Type>(value.userType())) {
    case QMetaType::UnknownType:
        return InvalidMark;
    case QMetaType::QByteArray:
        return markedBytes(ByteArrayMark, value.toByteArray());
    case QMetaType::QString:
    case QMetaType::Bool:
    case QMetaType::Int:
    case QMetaType::UInt:
    case QMetaType::LongLong:
    case QMetaType::ULongLong:
    case QMetaType::Float:
    case QMetaType::Double: {
        const QString text = value.toString();
        // Doubled, so that a text such as "@home" isn't taken for a mark; textVariant() drops the
        // first one again.
        return text.startsWith('@') ? '@' + text : text;
    }
    default:
        QByteArray bytes;
        QDataStream stream(&bytes, QIODevice::WriteOnly);
        // Has to be the version that streamedVariant() sets. A kind that isn't in the list there
        // reads back as an invalid value.
        stream.setVersion(QDataStream::Qt_4_0);
        stream << value;
        return markedBytes(VariantMark, bytes);
    }
}

// Sizes and places as the toolkit's own files have them: "@Size(800 600)".
QVariant geometryVariant(const QString& text) {
    // A missing number counts as 0: "@Size(800)" gives 800 by 0. A text with an unknown mark comes
    // back unchanged.
    const QString kind = text.section('(', 0, 0);
    const QStringList numbers = text.section('(', 1).remove(')').split(' ');
    const auto number = [&](int index) { return numbers.value(index).toInt(); };
    if (kind == QLatin1String("@Size"))
        return QSize(number(0), number(1));
    if (kind == QLatin1String("@Point"))
        return QPoint(number(0), number(1));
    if (kind == QLatin1String("@Rect"))
        return QRect(number(0), number(1), number(2), number(3));
    return text;
}

// Only kinds that the program stores, all of a fixed size. The toolkit would make anything that the file names, be it
// a font before there is an application, or a list longer than any memory.
QVariant streamedVariant(const QByteArray& bytes) {
    static const QList<quint32> kinds{QMetaType::QSize, QMetaType::QPoint, QMetaType::QRect,
                                      QMetaType::QTime, QMetaType::QDate,  QMetaType::QDateTime};
    QDataStream stream(bytes);
    stream.setVersion(QDataStream::Qt_4_0);
    quint32 kind = 0;
    // A second stream looks ahead at the kind, so that the first one still stands at the
    // beginning. With too few bytes kind is 0, which isn't in the list.
    QDataStream(bytes) >> kind;
    QVariant value;
    if (kinds.contains(kind))
        stream >> value;
    return value;
}

QVariant textVariant(const QString& text) {
    if (!text.startsWith('@'))
        return text;
    if (text == InvalidMark)
        return {};
    const auto content = [&text](QLatin1String mark) {
        return text.mid(mark.size(), text.size() - mark.size() - 1).toLatin1();
    };
    if (text.startsWith(ByteArrayMark))
        return content(ByteArrayMark);
    if (text.startsWith(VariantMark))
        return streamedVariant(content(VariantMark));
    if (text.startsWith(QLatin1String("@@")))
        return text.mid(1);
    return geometryVariant(text);
}

QByteArray escapedValue(const QVariant& value) {
    const bool isList = value.userType() == QMetaType::QStringList ||
                        (value.userType() == QMetaType::QVariantList && value.toList().size() != 1);
    if (!isList)
        return escapedText(variantText(value));
    const QVariantList items = value.toList();
    // An empty list needs the mark: an empty text would come back as a list with one empty item.
    if (items.isEmpty())
        return QByteArray(InvalidMark.data());
    QByteArrayList texts;
    for (const QVariant& item : items)
        texts += escapedText(variantText(item));
    return texts.join(", ");
}

// Reads the character behind a backslash and moves to the last one that belongs to it.
QChar unescaped(const QString& text, int& position) {
    const char letter = text[position].toLatin1();
    if (letter == 'x') {
        // Takes up to four digits. For "\x41g" it stops before "g" and leaves position at the "1",
        // as the caller's loop moves on by itself.
        int end = position + 1;
        while (end < text.size() && end <= position + 4 && std::isxdigit(text[end].toLatin1()))
            ++end;
        const ushort code = QStringView(text).mid(position + 1, end - position - 1).toUShort(nullptr, 16);
        position = end - 1;
        return code;
    }
    // toLatin1() gives zero for a character outside Latin-1, and strchr would find that at the end
    // of EscapeLetters, beyond the end of the other array. Unknown letters stand for themselves.
    const char* known = letter ? std::strchr(EscapeLetters, letter) : nullptr;
    return known ? QChar(EscapedCharacters[known - EscapeLetters]) : text[position];
}

QVariant unescapedValue(const QString& text) {
    QStringList items;
    QString item;
    int kept = 0; // so much of the item was in quotes or escaped: blanks at its end stay
    bool quoted = false;
    const auto finishItem = [&] {
        while (item.size() > kept && item.endsWith(' '))
            item.chop(1);
        items += item;
        item.clear();
        kept = 0;
    };
    // With "a " , b in the file, the closing quote sets kept to 2. The blank before the comma is
    // chopped, the one in quotes stays, and the one before b is skipped: the items are "a " and
    // "b".
    for (int i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (c == '"') {
            quoted = !quoted;
            kept = item.size();
        } else if (c == '\\' && i + 1 < text.size()) {
            item += unescaped(text, ++i);
            kept = item.size();
        } else if (c == ',' && !quoted) {
            finishItem();
        } else if (quoted || c != ' ' || !item.isEmpty()) {
            item += c;
        }
    }
    // The last item has no comma behind it; thus even an empty text gives one item.
    finishItem();

    if (items.size() == 1)
        return textVariant(items.first());
    QVariantList values;
    std::transform(items.cbegin(), items.cend(), std::back_inserter(values), textVariant);
    // Texts alone make a QStringList; one item of another kind, such as "@Invalid()", makes the
    // whole a QVariantList.
    const bool onlyTexts = std::all_of(values.cbegin(), values.cend(),
                                       [](const QVariant& value) { return value.userType() == QMetaType::QString; });
    return onlyTexts ? QVariant(QVariant(values).toStringList()) : QVariant(values);
}

bool readSettings(QIODevice& device, QSettings::SettingsMap& settings) {
    QString group;
    while (!device.atEnd()) {
        const QString line = QString::fromUtf8(device.readLine()).trimmed();
        if (line.isEmpty() || line.startsWith(';'))
            continue;
        if (line.startsWith('[')) {
            const QString section = line.mid(1, line.lastIndexOf(']') - 1).trimmed();
            // Keys in [General] have no group, whereas [%General] stands for a group that is
            // itself called General. unescapedKey() would leave the "%" in that name, as "Ge" are
            // no hexadecimal digits.
            if (section.compare(GeneralSection, Qt::CaseInsensitive) == 0)
                group.clear();
            else
                group = (section == QLatin1String("%General") ? QString(GeneralSection) : unescapedKey(section)) + '/';
            continue;
        }
        const int equals = line.indexOf('=');
        // A line without a key or "=" is passed over rather than failing the whole file. Of two
        // equal keys, the later one counts.
        if (equals > 0)
            settings.insert(group + unescapedKey(line.left(equals).trimmed()),
                            unescapedValue(line.mid(equals + 1).trimmed()));
    }
    return true;
}

QByteArray sectionHead(const QString& section) {
    if (section.isEmpty())
        return "[General]\n";
    if (section.compare(GeneralSection, Qt::CaseInsensitive) == 0)
        return "[%General]\n";
    return '[' + escapedKey(section) + "]\n";
}

bool writeSettings(QIODevice& device, const QSettings::SettingsMap& settings) {
    // Collected by section, since keys without a group are scattered among the others in the
    // sorted map. Their section has the empty name and so comes first.
    QMap<QString, QByteArray> sections;
    for (auto setting = settings.cbegin(); setting != settings.cend(); ++setting) {
        // For "a/b/c" the section is "a" and the key "b/c". Without a slash indexOf() gives -1, so
        // the section is empty and the key is whole.
        const int slash = setting.key().indexOf('/');
        sections[setting.key().left(qMax(slash, 0))] +=
            escapedKey(setting.key().mid(slash + 1)) + '=' + escapedValue(setting.value()) + '\n';
    }
    QByteArrayList texts;
    for (auto section = sections.cbegin(); section != sections.cend(); ++section)
        texts += sectionHead(section.key()) + section.value();
    const QByteArray bytes = texts.join('\n');

    // Whoever called replaces the old file if this succeeds.
    const auto file = qobject_cast<QFileDevice*>(&device);
    return device.write(bytes) == bytes.size() && file && FileUtility::isStored(*file);
}

} // namespace

QSettings::Format settingsFormat() {
    // Registered once, on first use: each call of registerFormat() would take up another of the
    // few custom formats that QSettings has.
    static const QSettings::Format format =
        QSettings::registerFormat(QStringLiteral("conf"), readSettings, writeSettings, Qt::CaseSensitive);
    return format;
}

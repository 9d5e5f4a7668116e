/*
 * Reads the picture table line by line and turns it into pictures with all their values settled.
 * Rows for colours and looks fill the state of the Reader, and picture rows draw on it, so a
 * colour or look must stand above the rows that use it. A fault in a row is thrown without its
 * place, which readPictureTable adds.
 */
#include "PictureTable.h"

#include <QFile>
#include <QRegularExpression>
#include <QTextStream>
#include <stdexcept>

namespace {

/// A row's words; a word with blanks stands in quotation marks.
QStringList wordsOf(const QString& line) {
    // Quotation marks count at the start of a word alone, so a value with blanks is written as
    // "name=two words" with the marks around the whole. A pair of marks with nothing between gives
    // an empty word.
    static const QRegularExpression word(QStringLiteral("\"([^\"]*)\"|(\\S+)"));
    QStringList words;
    for (auto match = word.globalMatch(line); match.hasNext();) {
        const auto found = match.next();
        words << (found.captured(2).isEmpty() ? found.captured(1) : found.captured(2));
    }
    return words;
}

QSize parseSize(const QString& text) {
    // The lookahead skips a size that is followed by another, so "16x16/logo-200x100.png" gives
    // 200 by 100. Without a match the result is an invalid size, which counts as empty.
    static const QRegularExpression size(QStringLiteral("(\\d+)x(\\d+)(?!.*\\dx\\d)"));
    const auto match = size.match(text);
    return match.hasMatch() ? QSize(match.captured(1).toInt(), match.captured(2).toInt()) : QSize();
}

class Reader {
public:
    QVector<Picture> pictures;

    void readRow(const QStringList& words) {
        if (words.size() < 2)
            throw std::runtime_error("a row needs a picture and its source");
        if (words[0] == QLatin1String("colour"))
            colours[words.value(1)] = words.value(2);
        else if (words[0] == QLatin1String("look"))
            looks[words[1]] = valuesOf(words.mid(2));
        else
            pictures << pictureOf(words);
    }

private:
    Values colours;
    QHash<QString, Values> looks;

    /// "name=value" sets a value, the name of a look all values of that look; any other word switches on the parts
    /// of the source that carry display="{word}".
    Values valuesOf(const QStringList& words) const {
        Values values;
        for (const QString& word : words) {
            // A word that begins with the equals sign has no name and isn't taken as a setting.
            const int equals = word.indexOf(QLatin1Char('='));
            if (equals > 0) {
                const QString value = word.mid(equals + 1);
                // The name of a known colour is replaced by its value at once, so a look keeps the
                // colours known when its row was read.
                values[word.left(equals)] = colours.value(value, value);
            } else if (looks.contains(word)) {
                merge(values, looks[word]);
            } else {
                // The counterpart is SvgSource::parse, which puts "none" for an unknown
                // placeholder and so hides the parts that no word switches on.
                values[word] = QStringLiteral("inline");
            }
        }
        return values;
    }

    Picture pictureOf(const QStringList& words) const {
        // Later steps override earlier ones: the colours, then the look "normal", then the words
        // of the row from left to right.
        Picture picture{words[0], parseSize(words[0]), words[1], colours};
        merge(picture.values, looks.value(QStringLiteral("normal")));
        merge(picture.values, valuesOf(words.mid(2)));
        if (picture.values.contains(QStringLiteral("size")))
            picture.size = parseSize(picture.values[QStringLiteral("size")]);
        // Also catches a width or height of zero.
        if (picture.size.isEmpty())
            throw std::runtime_error("neither the name nor the row tells the size");
        // Set last, so that they agree with the final size whatever the row says.
        picture.values[QStringLiteral("w")] = QString::number(picture.size.width());
        picture.values[QStringLiteral("h")] = QString::number(picture.size.height());
        return picture;
    }

    static void merge(Values& values, const Values& others) {
        for (auto other = others.begin(); other != others.end(); ++other)
            values[other.key()] = other.value();
    }
};

} // namespace

QVector<Picture> readPictureTable(const QString& fileName) {
    QFile file(fileName);
    if (!file.open(QFile::ReadOnly | QFile::Text))
        throw std::runtime_error("cannot read " + fileName.toStdString());

    Reader reader;
    QTextStream lines(&file);
    // Blank lines and remarks are counted too, so that the number in a message matches the line in
    // an editor.
    for (int number = 1; !lines.atEnd(); ++number) {
        const QString line = lines.readLine().trimmed();
        if (line.isEmpty() || line.startsWith(QLatin1Char('#')))
            continue;
        try {
            reader.readRow(wordsOf(line));
        } catch (const std::runtime_error& fault) {
            throw std::runtime_error(fileName.toStdString() + ":" + std::to_string(number) + ": " + fault.what());
        }
    }
    return reader.pictures;
}

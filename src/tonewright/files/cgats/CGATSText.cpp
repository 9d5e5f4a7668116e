/*
 * Turns the bytes of a CGATS file into UTF-8 once, then hands out its lines and splits a line into
 * cells. Lines and cells are views, not copies, so the CGATSText must outlive them. A reader takes
 * lines in turn from a position that only rewind() sets back, makes CGATSCells of a line and asks
 * them for columns. A file that can't be read, a missing line or a bad number comes back as an
 * empty optional or as false.
 */
#include "files/cgats/CGATSText.h"

#include <QFile>
#include <QStringDecoder>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

namespace {

// With the control codes: files from DOS end in one.
constexpr bool isBlank(char letter) {
    // Without the cast, a signed char would make the bytes of letters beyond ASCII negative, and
    // they would count as blanks.
    return static_cast<unsigned char>(letter) <= ' ';
}

std::string_view trimmed(std::string_view text) {
    while (!text.empty() && isBlank(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && isBlank(text.back()))
        text.remove_suffix(1);
    return text;
}

QByteArray asUtf8(const QByteArray& bytes) {
    // The decoder also drops the mark, so the first line doesn't begin with it.
    if (const auto marked = QStringDecoder::encodingForData(bytes))
        return QString(QStringDecoder(*marked)(bytes)).toUtf8();
    if (std::all_of(bytes.begin(), bytes.end(), [](unsigned char byte) { return byte < 0x80; }))
        return bytes;
    // Latin-1 comes last because any bytes are valid in it. A lone 0xE9 is not valid UTF-8 and so
    // becomes é, in two bytes.
    return bytes.isValidUtf8() ? bytes : QString::fromLatin1(bytes).toUtf8();
}

// Of a text that begins with a quote; two quotes in a row stand for one within it.
std::size_t closingQuote(std::string_view text) {
    std::size_t quote = text.find('"', 1);
    // In "5"" x" the search stops at 2, sees two quotes, goes on from 4 and ends at 6. Without a
    // closing quote the result is npos.
    while (quote != text.npos && text.substr(quote).starts_with("\"\""))
        quote = text.find('"', quote + 2);
    return quote;
}

template<class Number>
std::optional<Number> parsed(std::string_view text) {
    // from_chars takes a minus but no plus.
    if (text.starts_with('+'))
        text.remove_prefix(1);
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be a number: "12abc" gives none instead of 12, and so does an empty
    // text.
    if (error != std::errc() || end != text.data() + text.size())
        return {};
    return number;
}

} // namespace

// --- Lines

CGATSText::CGATSText(const QByteArray& bytes)
    : _utf8(asUtf8(bytes)) {}

std::optional<CGATSText> CGATSText::ofFile(const QString& path) {
    constexpr qint64 largest = 256 << 20; // hundreds of the largest charts; beyond it the toolkit's texts give out
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || file.size() > largest)
        return {};
    const QByteArray bytes = file.read(file.size());
    // read() returns what it got before an error, so only error() tells a cut text from a whole
    // one.
    if (file.error() != QFile::NoError)
        return {};
    return CGATSText(bytes);
}

std::string_view CGATSText::untilFirstLineFeed() const {
    return all().substr(0, all().find('\n'));
}

std::optional<std::string_view> CGATSText::nextLine() {
    // The position can be one past the size, where substr() would throw, so this test comes first.
    if (_position >= all().size())
        return {};
    const std::string_view rest = all().substr(_position);
    const std::size_t length =
        std::find_if(rest.begin(), rest.end(), [](char letter) { return letter == '\n' || letter == '\r'; }) -
        rest.begin();
    // The 1 is added even when the text ends without a line break. For "A\r\nB" the position goes
    // from 0 to 3 and then to 5, though the size is 4.
    _position += length + (rest.substr(length).starts_with("\r\n") ? 2 : 1);
    return trimmed(rest.substr(0, length));
}

std::optional<std::string_view> CGATSText::nextContentLine() {
    auto line = nextLine();
    while (line && (line->empty() || line->starts_with('#')))
        line = nextLine();
    return line;
}

bool CGATSText::endsInMidLine() const {
    return !all().ends_with('\n') && !all().ends_with('\r');
}

// --- Cells

CGATSCells::CGATSCells(std::string_view line, int expected) {
    for (line = trimmed(line); !line.empty(); line = trimmed(line)) {
        // With two values expected, "#1 50 # note" gives "#1" and "50" and stops at the second
        // "#".
        if (line.starts_with('#') && count() >= expected)
            return;
        // A quote that is never closed counts as an ordinary letter, and its cell ends at the next
        // blank.
        const std::size_t quote = line.starts_with('"') ? closingQuote(line) : line.npos;
        if (quote != line.npos) {
            _cells.push_back(line.substr(1, quote - 1));
            line.remove_prefix(quote + 1);
        } else {
            _cells.emplace_back(line.begin(), std::find_if(line.begin(), line.end(), isBlank));
            line.remove_prefix(_cells.back().size());
        }
    }
}

QString CGATSCells::text(int column) const {
    // Doubled quotes become single only here, in a copy, since a cell is a view of the text.
    return toQString(cell(column)).replace(QLatin1String("\"\""), QLatin1String("\""));
}

std::optional<int> CGATSCells::integer(int column) const {
    return parsed<int>(cell(column));
}

// Appends to what values already holds. On false, the numbers of the columns before the bad one
// stay in it.
bool CGATSCells::numbers(const QVector<int>& columns, Separator separator, QVector<double>& values) const {
    values.reserve(columns.size());
    for (const int column : columns) {
        const auto value = number(column, separator);
        if (!value)
            return false;
        values += *value;
    }
    return true;
}

std::optional<double> CGATSCells::number(int column, Separator separator) const {
    constexpr double beyondAnyColour = 1e6;
    std::string_view text = cell(column);
    std::array<char, 64> withPeriod;
    // from_chars knows only the period, whatever the locale. "0,5" becomes 0.5, but "1,000.5"
    // becomes "1.000.5" and gives none. A text of more than 64 letters is parsed as it stands.
    if (separator == PeriodOrComma && text.size() <= withPeriod.size()) {
        std::replace_copy(text.begin(), text.end(), withPeriod.begin(), ',', '.');
        text = {withPeriod.data(), text.size()};
    }
    const auto number = parsed<double>(text);
    // from_chars accepts "nan" and "inf". Both fail this comparison, NaN because it is less than
    // nothing.
    return number && std::abs(*number) < beyondAnyColour ? number : std::nullopt;
}

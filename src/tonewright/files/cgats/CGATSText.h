#pragma once

#include <QByteArray>
#include <QString>
#include <QVector>

#include <optional>
#include <string_view>
#include <vector>

// The lines of a CGATS file. Files come in UTF-8, in UTF-16 or UTF-32 with a byte-order mark, or in Latin-1; what is
// handed out is UTF-8, and belongs to the text.
class CGATSText {
public:
    explicit CGATSText(const QByteArray& bytes);
    static std::optional<CGATSText> ofFile(const QString& path); // none when it can't be read

    std::string_view untilFirstLineFeed() const;

    void rewind() { _position = 0; }
    // Without the blanks at its ends; none when the text has ended.
    std::optional<std::string_view> nextLine();
    std::optional<std::string_view> nextContentLine(); // neither empty nor a comment
    bool endsInMidLine() const;

private:
    std::string_view all() const { return {_utf8.constData(), std::size_t(_utf8.size())}; }

    QByteArray _utf8;
    std::size_t _position = 0;
};

// The values of one line. Blanks separate them, except between double quotes.
class CGATSCells {
public:
    enum Separator { Period, PeriodOrComma }; // before the decimals

    // A comment may follow the values that are expected. Among them "#" is a letter: some names begin with it.
    CGATSCells(std::string_view line, int expected);

    int count() const { return int(_cells.size()); }
    QString text(int column) const;
    std::optional<int> integer(int column) const;
    // False for a column that the line lacks and for what no colour has: NaN, infinity, a million and more.
    bool numbers(const QVector<int>& columns, Separator separator, QVector<double>& values) const;

private:
    std::optional<double> number(int column, Separator separator) const;
    std::string_view cell(int column) const { return column >= 0 && column < count() ? _cells[column] : ""; }

    std::vector<std::string_view> _cells; // without their quotes
};

inline QString toQString(std::string_view utf8) {
    return QString::fromUtf8(utf8.data(), int(utf8.size()));
}

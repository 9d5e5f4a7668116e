#pragma once

#include "support/Bytes.h"

#include <compare>
#include <optional>

// The instrument's own fandeck file, little-endian throughout: "fndk", a version, and three blocks behind their
// lengths: identification, harmony methods, and a table with a row for every colour and ingredient.
namespace OstwickPellam::DeviceDriver::Brightfang::DeviceFormat {

enum Kind : std::uint16_t {
    Flag = 0,
    InstrumentLab = 1, // 1: A, 2: D65
    Lab = 2,
    Cmyk = 3, // 1: "Standard", 2: "Euro"
    SixColours = 4,
    Srgb = 5,
    AdobeRgb = 6,
    Formula = 7,
    Custom = 8,
    Xyz = 9,
    SrgbPercent = 10,
    AdobeRgbPercent = 11,
    Name = 100,
    PageName = 101,
    RowLabel = 103,
    ColumnLabel = 105,
    Harmonies = 200,
    FirstNote = 302,
    SecondNote = 303,
    ThirdNote = 304,
    FourthNote = 401,
};

enum RowFlag : std::uint8_t { Colour, Excluded, Ingredient };

struct Column {
    Kind kind;
    std::uint16_t code = 0; // a colour space or a language, for most kinds
    auto operator<=>(const Column&) const = default;
};

// Without a value, a cell only asks for its column.
struct Cell {
    Column column;
    std::optional<ByteVector> value;
};

// Columns stand in the order in which the rows first have them; a row that lacks one holds "nothing" there.
class Table {
public:
    // Throws when the table gets too long: many samples of a small document may each repeat the same long list.
    void AddRow(RowFlag flag, const std::string& name, std::vector<Cell> cells);
    ByteVector Block() const;

private:
    struct Row {
        RowFlag flag;
        std::string name;
        std::vector<Cell> cells;
    };
    std::vector<Column> Columns() const;

    std::vector<Row> _rows;
    std::size_t _size = 0; // of all cells in memory
};

ByteVector File(ByteSpan identification, ByteSpan harmonyMethods, const Table& table);

// Its length in bytes and its UTF-16. Throws for a text that isn't UTF-8 or too long for 16 bits of length.
void AppendUtf16String(ByteVector& buffer, std::string_view text);

// 0 for what the instrument doesn't know.
inline constexpr std::uint16_t d65TwoDegrees = 5, lastReferenceSpace = 7; // above: the instrument's own two
std::uint16_t ColorSpaceCodeFromSpecificationId(std::wstring_view id);
std::uint16_t LanguageCodeFromTag(std::wstring_view tag);

} // namespace OstwickPellam::DeviceDriver::Brightfang::DeviceFormat

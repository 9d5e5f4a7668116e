#include "DeviceFormat.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <stdexcept>
#include <unordered_set>

namespace OstwickPellam::DeviceDriver::Brightfang::DeviceFormat {
namespace {

constexpr std::uint32_t formatVersion = 0x20000;
constexpr std::size_t largestTable = std::size_t(64) << 20;
constexpr float notForMatching = -10000;

constexpr std::wstring_view ownSpaces[] = {L"CS-BQ.A-10", L"CS-BQ.D65-10", L"CS-TK560.A-10", L"CS-TK560.D65-10"};
constexpr std::wstring_view referenceSpaces[] = {L".A-10",  L".D65-10", L".A-2",   L".D50-2",
                                                 L".D65-2", L".F2-2",   L".TL84-2"};
constexpr std::wstring_view languages[] = {L"en", L"de", L"fr",          L"it", L"es", L"ar", L"sv", L"zh-Hans",
                                           L"ja", L"ko", L"zh-cmn-Hans", L"tr", L"da", L"no", L"nl", L"fr-CA",
                                           L"el", L"pt", L"ru",          L"th", L"hi", L"pa"};

std::size_t SizeOfNothing(Kind kind) {
    switch (kind) {
    case Custom:
        return 1;
    case Srgb:
    case AdobeRgb:
    case SrgbPercent:
    case AdobeRgbPercent:
        return 3;
    case Cmyk:
    case Formula:
    case Harmonies:
        return 4;
    case SixColours:
        return 6;
    case Xyz:
        return 12;
    default: // the length of an empty text
        return 2;
    }
}

// Of several values for one column the last counts.
void AppendValue(ByteVector& row, const std::vector<Cell>& cells, Column column) {
    for (const Cell& cell : cells | std::views::reverse)
        if (cell.column == column && cell.value)
            return AppendBytes(row, *cell.value);
    if (column.kind == InstrumentLab || column.kind == Lab)
        for (int i = 0; i < 3; ++i)
            AppendFloat(row, notForMatching);
    else
        row.resize(row.size() + SizeOfNothing(column.kind));
}

} // namespace

void Table::AddRow(RowFlag flag, const std::string& name, std::vector<Cell> cells) {
    if (flag == Excluded) // the instrument matches under illuminant A
        std::erase_if(cells, [](const Cell& cell) { return cell.column == Column{InstrumentLab, 1}; });
    cells.push_back({{Flag}, ByteVector{flag}});
    cells.push_back({{Name}, ByteVector{}});
    AppendUtf16String(*cells.back().value, name);
    for (const Cell& cell : cells)
        _size += sizeof cell + (cell.value ? cell.value->size() : 0);
    if (_size > largestTable)
        throw std::length_error("The fandeck is too long");
    _rows.push_back({flag, name, std::move(cells)});
}

std::vector<Column> Table::Columns() const {
    std::vector<Column> columns{{InstrumentLab, 1}, {InstrumentLab, 2}, {Flag}, {Name}};
    std::set<Column> known(columns.begin(), columns.end());
    for (const Row& row : _rows)
        for (const Cell& cell : row.cells)
            if (known.insert(cell.column).second)
                columns.push_back(cell.column);
    // Where a colour is found in the printed fandeck follows its name.
    std::ranges::stable_sort(columns | std::views::drop(4), {}, [](Column column) {
        return column.kind >= PageName && column.kind <= ColumnLabel ? column.kind : Harmonies;
    });
    return columns;
}

ByteVector Table::Block() const {
    std::uint32_t counts[Ingredient + 1] = {};
    std::unordered_set<std::string_view> names;
    for (const Row& row : _rows) {
        ++counts[row.flag];
        if (row.flag != Ingredient)
            names.insert(row.name);
    }
    const std::vector<Column> columns = Columns();

    ByteVector block;
    for (const std::size_t count :
         std::initializer_list<std::size_t>{counts[Colour], counts[Excluded], counts[Ingredient],
                                            counts[Colour] + counts[Excluded], names.size(), columns.size()})
        AppendUInt32(block, std::uint32_t(count));
    for (const auto [kind, code] : columns) {
        AppendUInt16(block, kind);
        AppendUInt16(block, kind < Name && code > lastReferenceSpace ? code - lastReferenceSpace : code);
    }
    ByteVector values;
    for (const Row& row : _rows) {
        values.clear();
        for (const Column column : columns)
            AppendValue(values, row.cells, column);
        AppendBlock(block, values);
    }
    return block;
}

ByteVector File(ByteSpan identification, ByteSpan harmonyMethods, const Table& table) {
    ByteVector file{'f', 'n', 'd', 'k'};
    AppendUInt32(file, formatVersion);
    AppendBlock(file, identification);
    AppendBlock(file, harmonyMethods);
    AppendBlock(file, table.Block());
    return file;
}

void AppendUtf16String(ByteVector& buffer, std::string_view text) {
    const std::u16string units = ToUtf16(text);
    if (2 * units.size() > UINT16_MAX)
        throw std::length_error("A text of the fandeck is too long");
    AppendUInt16(buffer, std::uint16_t(2 * units.size()));
    AppendUtf16(buffer, units);
}

std::uint16_t ColorSpaceCodeFromSpecificationId(std::wstring_view id) {
    if (const auto own = std::ranges::find(ownSpaces, id); own != std::end(ownSpaces))
        return lastReferenceSpace + 1 + (own - ownSpaces) % 2;
    const auto found = std::ranges::find_if(referenceSpaces, [&](auto space) { return id.find(space) != id.npos; });
    return found == std::end(referenceSpaces) ? 0 : 1 + (found - referenceSpaces);
}

std::uint16_t LanguageCodeFromTag(std::wstring_view tag) {
    const auto found = std::ranges::find(languages, tag);
    return found == std::end(languages) ? 0 : 1 + (found - languages);
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::DeviceFormat

/*
 * Turns a CxF document with a fandeck inside it into the instrument's file: an identification
 * block, a block of harmony methods and a table of colours and ingredients.
 * ConvertFandeckToDeviceFormat parses both documents and makes a Converter, whose constructor
 * sorts the samples and fills the indexes that the block and table methods then consult. Formulas
 * and harmonies refer to table rows by number, so IndexRows and ColourTable must go through
 * samples and ingredients in the same order. The indexes hold views and pointers into the
 * documents, which must outlive the Converter.
 */
#include "Converter.h"

#include "ColourCells.h"
#include "Fandeck.h"

#include <cxf3/cxf.h>

#include <algorithm>
#include <clocale>
#include <cmath>
#include <ranges>
#include <unordered_map>
#include <unordered_set>

// The items of a generated class's list, for a range-based loop.
#define EACH(parent, Item)                                                                                             \
    std::views::iota(std::size_t(0), (parent).size_##Item()) |                                                         \
        std::views::transform([&list = (parent)](std::size_t i) -> const auto& { return list.get_##Item(i); })

namespace OstwickPellam::DeviceDriver::Brightfang {
namespace {

using namespace DeviceFormat;

// By an identifier in the documents, which outlive it. Of two entries for one identifier the first counts.
template<class Value>
class Index {
public:
    void Add(std::wstring_view id, Value value) { _entries.emplace(id, value); }
    std::optional<Value> Find(std::wstring_view id) const {
        const auto found = _entries.find(id);
        return found == _entries.end() ? std::nullopt : std::optional(found->second);
    }

private:
    std::unordered_map<std::wstring_view, Value> _entries;
};

void AppendText(ByteVector& buffer, std::wstring_view text) {
    AppendUtf16String(buffer, lmx::to_utf8(text));
}

void AppendTextCell(std::vector<Cell>& cells, Column column, const std::wstring& text) {
    // An empty text gives no cell, rather than a cell with an empty text.
    if (text.empty())
        return;
    cells.push_back({column, ByteVector{}});
    AppendText(*cells.back().value, text);
}

void AppendListCell(std::vector<Cell>& cells, Column column, ByteSpan entries) {
    // Unlike a text, an empty list still gets its cell, for instance when a formula names only
    // ingredients that the fandeck lacks.
    cells.push_back({column, ByteVector{}});
    AppendBlock(*cells.back().value, entries);
}

// Only blanks part the words; other white space is skipped before a word and belongs to it afterwards.
std::unordered_set<std::wstring_view> SplitWords(std::wstring_view text) {
    std::unordered_set<std::wstring_view> words;
    // "A1  B2\tC3" gives two words, "A1" and "B2\tC3". After the last word end is npos, from which
    // the search for another beginning finds nothing, and the loop ends.
    for (std::size_t end = 0, begin; (begin = text.find_first_not_of(L" \t\n\v\f\r", end)) != text.npos;) {
        end = text.find(L' ', begin);
        words.insert(text.substr(begin, end - begin));
    }
    return words;
}

// --- The order of the samples ----------------------------------------------------------------------------------------

using SortKey = std::pair<std::string, float>;

// The number that a label begins with, as in "9a"; 0 without one.
float LeadingNumber(const std::string& label) {
    // Made once and kept. With the "C" locale the decimal sign is a point, whatever locale the
    // application has set, so the order of the samples doesn't depend on it.
    static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
    const double number = strtod_l(label.c_str(), nullptr, plain);
    // A label that begins with "nan" parses as a non-number. It counts as 0, because a key that
    // compares with nothing would upset the sort.
    return std::isnan(number) ? 0 : float(number);
}

// An order uses one half of the key and leaves the other equal. Numeric puts "9a" before "10", as
// 9 is less than 10; alphabetic puts "10" first. Under any other order the keys are equal, and the
// samples keep their place in the document.
SortKey KeyOf(const std::wstring& label, fandeck::Orders::number order) {
    if (order == fandeck::Orders::Alphabetic)
        return {lmx::to_utf8(label), 0};
    return {"", order == fandeck::Orders::Numeric ? LeadingNumber(lmx::to_utf8(label)) : 0};
}

struct ConversionRecord {
    std::array<SortKey, 3> keys; // page, row, column
    const fandeck::Page* page;
    const fandeck::Sample* sample;
};

std::vector<ConversionRecord> SortedSamples(const fandeck::Pages& pages) {
    const fandeck::Relations& order = pages.get_Relations();
    std::vector<ConversionRecord> records;
    for (const fandeck::Page& page : EACH(pages, Page))
        for (const fandeck::Sample& sample : EACH(page, Sample))
            records.push_back(
                {{KeyOf(page.get_Name(), order.getenum_PageOrder()), KeyOf(sample.get_Row(), order.getenum_RowOrder()),
                  KeyOf(sample.get_Column(), order.getenum_ColumnOrder())},
                 &page,
                 &sample});
    // Keys are compared by page, then row, then column. The sort has to be stable, because samples
    // with equal keys must stay in document order.
    std::ranges::stable_sort(records, {}, &ConversionRecord::keys);
    return records;
}

// --- The conversion --------------------------------------------------------------------------------------------------

class Converter {
public:
    Converter(const cc::ObjectCollection& objects, const fandeck::Fandeck& fandeck)
        : _fandeck(fandeck)
        , _supplements(fandeck.get_Supplements())
        , _ingredients(fandeck.get_ColorFormulas().get_Ingredients())
        , _methods(fandeck.get_ColorHarmonies().get_Methods())
        , _samples(SortedSamples(fandeck.get_Pages()))
        , _excluded(SplitWords(_supplements.get_SpecialColors().get_ExcludeFromMatching().get_ExcludeFromMatching())) {
        for (const cc::Object& object : EACH(objects, Object))
            _objects.Add(object.get_Id(), &object);
        IndexNames();
        IndexRows();
        IndexNotes();
    }

    ByteVector IdentificationBlock(std::string_view sku) const {
        const fandeck::Identification& about = _fandeck.get_Identification();
        ByteVector block;
        for (const std::wstring& text :
             {about.get_Name(), about.get_Edition(), about.get_Supplier(), about.get_GUID(), about.get_Version()})
            AppendText(block, text);
        // The SKU comes from the caller; the texts around it come from the document.
        AppendUtf16String(block, sku);
        AppendText(block, _shortName);
        AppendUInt16(block, 0);

        const fandeck::SalesRegions& regions = _supplements.get_SalesRegions();
        // Stands in when the document has no region, so that the block still has its count of
        // names, 0. It is a named object because region refers to it until the end of the method.
        const fandeck::Region none;
        const fandeck::Region& region = regions.size_Region() > 0 ? regions.get_Region(0) : none;
        AppendUInt16(block, Count16(region.size_Name()));
        for (const fandeck::Name& name : EACH(region, Name)) {
            // Each name follows the code of its language.
            AppendUInt16(block, LanguageCodeFromTag(name.get_lang()));
            AppendText(block, name.get_Name());
        }
        return block;
    }

    ByteVector HarmonyMethodBlock() const {
        ByteVector block;
        // Without methods the block is empty and lacks even the leading numbers.
        if (_methods.size_Method() == 0)
            return block;
        AppendUInt32(block, 1);
        // The count is written with 32 bits but must fit 16, since HarmoniesOf stores a method's
        // index in 16 bits.
        AppendUInt32(block, Count16(_methods.size_Method()));
        AppendUInt16(block, 0);
        for (const fandeck::Method& method : EACH(_methods, Method))
            AppendText(block, method.get_Method());
        return block;
    }

    Table ColourTable() const {
        Table table;
        // Each sample gets a row, even one whose colour is excluded or has no name. Leaving one
        // out would shift the rows behind it away from the numbers that IndexRows gave them.
        for (const ConversionRecord& record : _samples) {
            const std::wstring& colour = record.sample->get_ColorId();
            table.AddRow(_excluded.contains(colour) ? Excluded : Colour,
                         lmx::to_utf8(_names.Find(colour).value_or(L"")), CellsOf(*record.page, *record.sample));
        }
        // An ingredient whose name has occurred before gets a row too, although formulas point at
        // the first of that name.
        for (const fandeck::Ingredient& ingredient : EACH(_ingredients, Ingredient)) {
            const auto shortName = _shortIngredientNames.Find(ingredient.get_Id());
            table.AddRow(Ingredient, lmx::to_utf8(shortName.value_or(ingredient.get_Ingredient())), {});
        }
        return table;
    }

private:
    static std::uint16_t Count16(std::size_t count) {
        // A plain cast would wrap, turning 65536 into 0, and the count would no longer match the
        // entries that follow it.
        if (count > UINT16_MAX)
            throw std::length_error("A list of the fandeck is too long");
        return std::uint16_t(count);
    }

    void IndexNames() {
        // Needed only until the colours below have their names. The whole list is read first,
        // because a short name takes the place of the full one.
        Index<std::wstring_view> shortNames;
        for (const fandeck::inner_ShortNames& name : EACH(_supplements.get_ShortNames(), inner_ShortNames)) {
            if (name.get_chosen() == name.EFandeckName)
                _shortName = name.get_FandeckName();
            else if (name.get_chosen() == name.EColor)
                shortNames.Add(name.get_Color().get_ColorId(), name.get_Color().get_Color());
            else if (name.get_chosen() == name.EIngredient)
                _shortIngredientNames.Add(name.get_Ingredient().get_IngredientId(),
                                          name.get_Ingredient().get_Ingredient());
        }
        for (const fandeck::Colors_Color& colour : EACH(_fandeck.get_Colors(), Color))
            _names.Add(colour.get_Id(), shortNames.Find(colour.get_Id()).value_or(colour.get_Color()));
    }

    // Ingredients follow the colours. Those of one name count as one, and formulas point at the first of them.
    void IndexRows() {
        std::uint32_t row = 0;
        for (const ConversionRecord& record : _samples)
            _colourRows.Add(record.sample->get_ColorId(), row++);
        Index<std::uint32_t> rowsByName;
        for (const fandeck::Ingredient& ingredient : EACH(_ingredients, Ingredient)) {
            rowsByName.Add(ingredient.get_Ingredient(), row++);
            // With three samples and ingredients named A, B and A, the ingredients take rows 3, 4
            // and 5. The second A is not added under its name, so its identifier leads to row 3.
            _ingredientRows.Add(ingredient.get_Id(), *rowsByName.Find(ingredient.get_Ingredient()));
        }
        for (std::size_t i = 0; i < _methods.size_Method(); ++i)
            _methodIndices.Add(_methods.get_Method(i).get_Id(), std::uint16_t(i));
        for (const fandeck::Formula& formula : EACH(_fandeck.get_ColorFormulas(), Formula))
            _formulas.Add(formula.get_ColorId(), &formula);
        for (const fandeck::Color& harmonies : EACH(_fandeck.get_ColorHarmonies(), Color))
            _harmonies.Add(harmonies.get_ColorId(), &harmonies);
    }

    // All languages that the instrument doesn't know have one code, and so share their columns.
    void IndexNotes() {
        for (const fandeck::Notes& notes : EACH(_supplements.get_CustomColorNotes(), Notes)) {
            const std::uint16_t code = LanguageCodeFromTag(notes.get_lang());
            auto language = std::ranges::find(_notes, code, &NotesOfLanguage::code);
            if (language == _notes.end())
                language = _notes.insert(language, {code, {}});
            for (const fandeck::Notes_Color& colour : EACH(notes, Color))
                if (colour.size_inner_Color() > 0)
                    language->colours.Add(colour.get_ColorId(), &colour.get_inner_Color(0));
        }
    }

    std::vector<Cell> CellsOf(const fandeck::Page& page, const fandeck::Sample& sample) const {
        std::vector<Cell> cells;
        AppendTextCell(cells, {PageName}, page.get_Name());
        AppendTextCell(cells, {RowLabel}, sample.get_Row());
        AppendTextCell(cells, {ColumnLabel}, sample.get_Column());
        // A sample whose object is missing keeps its labels and the cells that hang on its colour,
        // and just lacks the colour values.
        if (const auto object = _objects.Find(sample.get_ObjectId()))
            AppendColourCells(cells, **object);

        const std::wstring& colour = sample.get_ColorId();
        // A formula without amounts gives no cell, whereas a harmony entry below gives one even if
        // its list turns out empty.
        if (const auto formula = _formulas.Find(colour); formula && (*formula)->size_Amount() > 0)
            AppendListCell(cells, {Formula}, AmountsOf(**formula));
        if (const auto harmonies = _harmonies.Find(colour))
            AppendListCell(cells, {Harmonies, 1}, HarmoniesOf(**harmonies));

        constexpr Kind noteKinds[] = {FirstNote, SecondNote, ThirdNote, FourthNote};
        for (const NotesOfLanguage& language : _notes)
            if (const auto notes = language.colours.Find(colour))
                for (std::size_t i = 0; i < std::min((*notes)->size_Note(), std::size(noteKinds)); ++i)
                    AppendTextCell(cells, {noteKinds[i], language.code}, (*notes)->get_Note(i).get_Note());
        return cells;
    }

    // In both lists, what names something that the fandeck doesn't have is left out.
    ByteVector AmountsOf(const fandeck::Formula& formula) const {
        ByteVector entries;
        for (const fandeck::Amount& amount : EACH(formula, Amount))
            if (const auto row = _ingredientRows.Find(amount.get_IngredientId())) {
                // An entry is the ingredient's table row followed by its amount.
                AppendUInt32(entries, *row);
                AppendFloat(entries, float(amount.get_Amount().get_as_float()));
            }
        return entries;
    }

    ByteVector HarmoniesOf(const fandeck::Color& colour) const {
        ByteVector entries;
        for (const fandeck::inner_Color& entry : EACH(colour, inner_Color)) {
            const fandeck::Harmony& harmony = entry.get_Harmony();
            // When several samples show the colour, this is the row of the first of them in sorted
            // order.
            const auto row = _colourRows.Find(harmony.get_ColorId());
            const auto method = _methodIndices.Find(harmony.get_MethodId());
            if (!row || !method)
                continue;
            AppendUInt32(entries, *row);
            AppendUInt16(entries, *method);
            // The flag is 1 if the attribute is present and true, and 0 otherwise.
            AppendUInt16(entries, harmony.isset_Primary() && harmony.get_Primary());
        }
        return entries;
    }

    struct NotesOfLanguage {
        std::uint16_t code;
        Index<const fandeck::Notes_Color_inner_Color*> colours;
    };

    // Members are initialised in the order of these declarations, not in that of the constructor's
    // list. _excluded is made from _supplements and has to stay behind it.
    const fandeck::Fandeck& _fandeck;
    const fandeck::Supplements& _supplements;
    const fandeck::Ingredients& _ingredients;
    const fandeck::Methods& _methods;
    const std::vector<ConversionRecord> _samples;
    const std::unordered_set<std::wstring_view> _excluded;

    std::wstring_view _shortName;
    Index<const cc::Object*> _objects;
    Index<std::wstring_view> _names, _shortIngredientNames;
    Index<std::uint32_t> _colourRows, _ingredientRows;
    Index<std::uint16_t> _methodIndices;
    Index<const fandeck::Formula*> _formulas;
    Index<const fandeck::Color*> _harmonies;
    std::vector<NotesOfLanguage> _notes;
};

} // namespace

// Gives an empty result when either document can't be parsed. What the Converter throws, such as
// for a list that is too long, goes on to the caller.
ByteVector ConvertFandeckToDeviceFormat(const std::string& document, std::string_view sku) {
    lmx::elmx_error error = lmx::no_error;
    const cc::CxF cxf(document, &error);
    if (error)
        return {};
    std::string extension;
    // The fandeck is sought in the first custom resource alone; its content is taken out as text
    // and parsed on its own below.
    if (const cc::CustomResources& resources = cxf.get_CustomResources(); resources.size_inner_CustomResources() > 0)
        resources.get_inner_CustomResources(0).get_any(nullptr, nullptr, &extension);
    const fandeck::Fandeck fandeck(extension, &error, fandeck::Fandeck::Unknown::IsPassedOver);
    if (error)
        return {};

    // Both documents are locals of this function and so live longer than the converter that points
    // into them.
    const Converter converter(cxf.get_Resources().get_ObjectCollection(), fandeck);
    return File(converter.IdentificationBlock(sku), converter.HarmonyMethodBlock(), converter.ColourTable());
}

} // namespace OstwickPellam::DeviceDriver::Brightfang

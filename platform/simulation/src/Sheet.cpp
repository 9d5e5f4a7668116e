/*
 * Reads a chart into a map from place to ink amounts, and writes print jobs in the plain text form
 * that it can read back. The constructor tries the file as an XML document first and as text only
 * if that fails; both readers hand their patches to add(), which converts colours to inks.
 * Afterwards it widens the numbers of pages, rows and columns to cover the patches. The lookups
 * rely on the map being sorted by page, then row, then column.
 */
#include <simulation/sheet.h>

#include <simulation/ink.h>

#include <cxf3/lmx.h>

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <fstream>
#include <limits>
#include <sstream>

namespace simulation {
namespace {

// A patch as the document gives it: RGB up to 255, inks in percent. Sheet::add() converts it.
struct Patch {
    Place place;
    std::vector<double> values; // RGB, or CMYK and more
};

// --- Places of a chart that names none. Patches run down the columns.

struct Grid {
    // A 0 means that the document doesn't give the number.
    int pages, rows, columns; // rows and columns of one page
};

std::vector<Place> stripPlaces(int count, const Grid& grid, int strips) {
    std::vector<Place> places(count);
    int columns = grid.columns;
    // 20 patches in 10 strips of 4 would leave half the page empty: (40 - 20) / 10 = 2, so the
    // strips get 2 columns. Rounding down keeps enough places for the patches.
    if (grid.pages == 1 && strips * columns > count)
        columns -= (strips * columns - count) / strips; // a single page holds its patches evenly
    Place place;
    for (int strip = 0, skipped = 0; strip < strips; ++strip, ++place.row) {
        if (place.row == grid.rows) {
            place.row = 0;
            ++place.page;
        }
        // How many patches the strips before hold, if each short one lacks one. 10 patches in 3
        // strips of 4: strip 0 holds 0, 3, 6, 9 and strip 1 holds 1, 4, 7, so strip 2 starts at 8
        // - 1 = 7 and the work ends after 2, 5, 8.
        const int first = strip * columns - skipped;
        for (place.column = 0; place.column < columns; ++place.column) {
            const int index = strip + place.column * strips;
            if (first + place.column >= count)
                return places;
            if (index >= count) {
                ++skipped;
                break;
            }
            places[index] = place;
        }
    }
    return places;
}

std::vector<Place> pagePlaces(int count, const Grid& grid) {
    std::vector<Place> places(count);
    const int perPage = grid.rows * grid.columns;
    for (int index = 0; index < count; ++index) {
        const int inPage = index % perPage;
        // Pages count from 1, rows and columns from 0. With 2 rows and 3 columns, index 7 is on
        // page 2 in row 1 of column 0.
        places[index] = {1 + index / perPage, inPage % grid.rows, inPage / grid.rows};
    }
    return places;
}

std::vector<Place> placesFor(Order order, int count, const Grid& grid) {
    // Keeps the divisions below from a zero; the patches then share one default place.
    if (grid.pages <= 0 || grid.rows <= 0 || grid.columns <= 0)
        return std::vector<Place>(count);
    switch (order) {
    case Order::Strips:
        // Rounds up: 10 patches in rows of 4 need 3 strips.
        return stripPlaces(count, grid, (count + grid.columns - 1) / grid.columns);
    case Order::FullStrips:
        return stripPlaces(count, grid, grid.rows * grid.pages);
    default:
        return pagePlaces(count, grid);
    }
}

// --- The document. Prefixes differ between programs, local names don't.

struct Element {
    std::string name;
    std::map<std::string, std::string> attributes;
    std::vector<Element> children;
    std::string text; // of the elements that hold a colour's numbers

    bool is(const std::string& attribute, const std::string& value) const { return (*this)[attribute] == value; }
    std::string operator[](const std::string& attribute) const {
        const auto found = attributes.find(attribute);
        return found == attributes.end() ? std::string() : found->second;
    }
    // The first child of that name, or a shared empty element. So a chain of child() calls needs
    // no checks: where a link is absent, it ends in no children and empty text.
    const Element& child(const std::string& wanted) const {
        static const Element none;
        const auto found = std::ranges::find(children, wanted, &Element::name);
        return found == children.end() ? none : *found;
    }
};

// The element that the reader stands at.
Element readElement(lmx::c_xml_reader& reader, int depth = 0) {
    // Bounds the recursion for a document nested without end. The colour numbers lie at most 7
    // below the root, so they are still reached.
    constexpr int deepest = 8;
    constexpr std::string_view numbers[]{"R", "G", "B", "MaxRange", "Cyan", "Magenta", "Yellow", "Black", "Percentage"};
    Element element;
    // Without a colon find() gives npos, and npos + 1 is 0, so the whole name stays.
    element.name = reader.name().substr(reader.name().find(':') + 1);
    std::string_view text;
    while (reader.next_attribute())
        if (!reader.read_attribute(text))
            element.attributes[std::string(reader.attribute_name())] = text;
    if (std::ranges::count(numbers, element.name)) {
        if (!reader.read_text(text))
            element.text = text;
    } else if (depth < deepest) {
        for (reader.enter(); reader.current() == lmx::c_xml_reader::event::element; reader.next())
            element.children.push_back(readElement(reader, depth + 1));
        reader.leave();
    }
    return element;
}

double number(const std::string& text, double absent = 0) {
    // from_chars doesn't skip white space itself. The minimum keeps the start inside the text if
    // it is all blank, and then absent is returned unchanged.
    const std::size_t start = std::min(text.find_first_not_of(" \t\r\n"), text.size());
    std::from_chars(text.data() + start, text.data() + text.size(), absent);
    return absent;
}

std::vector<double> deviceValues(const Element& object) {
    for (const Element& color : object.child("DeviceColorValues").children) {
        const auto value = [&](const char* name) { return number(color.child(name).text); };
        if (color.name == "ColorRGB") {
            // Brings other ranges to 255: with a MaxRange of 1023, a value of 1023 becomes 255.
            const double scale = 255 / number(color.child("MaxRange").text, 255);
            return {scale * value("R"), scale * value("G"), scale * value("B")};
        }
        if (color.name != "ColorCMYK" && color.name != "ColorCMYKPlusN")
            continue;
        // There are at least four values here, so add() can tell inks from RGB by the count.
        std::vector<double> values{value("Cyan"), value("Magenta"), value("Yellow"), value("Black")};
        for (const Element& spot : color.children)
            if (spot.name == "SpotColor")
                values.push_back(number(spot.child("Percentage").text));
        return values;
    }
    return {};
}

Place placeOf(const Element& object) {
    constexpr double farthest = 1e6; // a damaged chart names any number
    std::map<std::string, int> tags;
    for (const Element& collection : object.children)
        if (collection.name == "TagCollection" && collection.is("Name", "Location"))
            for (const Element& tag : collection.children) {
                // The limit is tested before the cast, as a double too large for int has no
                // defined result. The -1 marks the patch as unplaced; so does a missing page,
                // which reads as 0.
                const double value = number(tag["Value"], -1);
                tags[tag["Name"]] = value >= 0 && value <= farthest ? int(value) : -1;
            }
    return {tags["Page"], tags["Row"], tags["Column"]};
}

// Attributes of the whole document, by name.
std::map<std::string, double> documentAttributes(const Element& root) {
    std::map<std::string, double> attributes;
    for (const Element& group : root.child("CustomResources").children)
        for (const Element& attribute : group.children)
            if (attribute.name == "Attribute")
                attributes[attribute["Name"]] = number(attribute["Value"]);
    return attributes;
}

} // namespace

void PrintJob::printInto(const std::string& folder) const {
    std::error_code error;
    if (!std::filesystem::is_directory(folder, error))
        return;
    // Written under another extension and then renamed, so that a search for ".sheet" files
    // doesn't find half a print.
    const std::string file = folder + "/SimulatedPrint.sheet", unfinished = file + ".part";
    std::ofstream stream(unfinished);
    stream.imbue(std::locale::classic());
    // The name comes last because it may hold spaces; readText() takes the rest of the line for
    // it.
    stream << "chart " << rows << ' ' << columns << ' ' << patchWidth << ' ' << patchHeight << ' ' << name << '\n';
    for (const auto& [place, values] : patches) {
        stream << place.page << ' ' << place.row << ' ' << place.column;
        for (const double value : values)
            stream << ' ' << value;
        stream << '\n';
    }
    stream.close();
    std::filesystem::rename(unfinished, file, error);
}

Sheet::Sheet(const std::string& file, Order order)
    : _name(std::filesystem::path(file).stem()) {
    if (!readDocument(file, order))
        readText(file);
    // The numbers only grow here, so a chart with empty rows or columns at its end keeps the size
    // it states.
    for (const auto& [place, inks] : _patches) {
        _pages = std::max(_pages, place.page);
        _rows = std::max(_rows, place.row + 1);
        _columns = std::max(_columns, place.column + 1);
    }
}

int Sheet::rowsOf(int page) const {
    // The patch just before the next page is the last of this page and has its highest row. If it
    // lies on another page, or there is none, this page has no patches and the result is 0.
    const auto next = _patches.lower_bound({page + 1, 0, 0});
    return next == _patches.begin() || std::prev(next)->first.page != page ? 0 : std::prev(next)->first.row + 1;
}

// With row set, the search starts behind the largest possible column, which skips the rest of the
// row: from row 2 it finds the first patch of the next filled row or page.
std::optional<Place> Sheet::following(const Place& place, bool row) const {
    const auto next =
        _patches.upper_bound({place.page, place.row, row ? std::numeric_limits<int>::max() : place.column});
    return next == _patches.end() ? std::nullopt : std::optional(next->first);
}

// The pointer leads into the sheet's own map, so it must not outlive the sheet.
const std::vector<double>* Sheet::inks(const Place& place) const {
    const auto found = _patches.find(place);
    return found == _patches.end() ? nullptr : &found->second;
}

void Sheet::add(const Place& place, const std::vector<double>& values) {
    std::vector<double> inks;
    if (values.size() == 3) {
        const auto made = inksOfRgb({values[0], values[1], values[2]});
        inks.assign(made.begin(), made.end());
    } else {
        for (const double value : values)
            inks.push_back(value / 100);
    }
    // A second patch at the same place replaces the first.
    _patches[place] = std::move(inks);
}

bool Sheet::readDocument(const std::string& file, Order order) {
    lmx::c_xml_reader reader(file.c_str());
    if (!reader.is_open())
        return false;
    reader.first_element();
    if (reader.current() != lmx::c_xml_reader::event::element)
        return false;
    const Element root = readElement(reader);
    std::vector<Patch> patches;
    for (const Element& object : root.child("Resources").child("ObjectCollection").children)
        if (object.is("ObjectType", "Target"))
            if (auto values = deviceValues(object); values.size() >= 3)
                patches.push_back({placeOf(object), std::move(values)});

    auto attributes = documentAttributes(root);
    patchWidth = attributes["PatchSizeWidthValue"];
    patchHeight = attributes["PatchSizeHeightValue"];

    // Some charts put every patch in the same place, which says as little as none.
    const auto unplaced = [&](const Patch& patch) {
        // The first patch is left out of the comparison, since it would match itself.
        return patch.place.page < 1 || patch.place.row < 0 || patch.place.column < 0 ||
               (patches.size() > 1 && patch.place == patches.front().place && &patch != &patches.front());
    };
    const auto count = [&](const char* name) {
        constexpr double most = 1000; // of pages, rows or columns; a damaged chart names any number
        const double value = attributes[name];
        // Values out of range become 0, which placesFor() treats as unknown. The limit also keeps
        // rows times columns well within an int.
        return value >= 1 && value <= most ? int(value) : 0;
    };
    const Grid grid{count("NumberPatchPages"), count("NumberPatchRows"), count("NumberPatchColumns")};
    _rows = grid.rows;
    _columns = grid.columns;
    // One unplaced patch is enough to place all of them anew, in document order; a mixture could
    // put two on one place.
    if (std::ranges::any_of(patches, unplaced)) {
        const auto places = placesFor(order, int(patches.size()), grid);
        for (std::size_t i = 0; i < patches.size(); ++i)
            patches[i].place = places[i];
    }
    for (const Patch& patch : patches)
        add(patch.place, patch.values);
    return true;
}

void Sheet::readText(const std::string& file) {
    std::ifstream stream(file);
    for (std::string line; std::getline(stream, line);) {
        std::istringstream words(line);
        words.imbue(std::locale::classic());
        if (std::string keyword; line.starts_with("chart ")) {
            words >> keyword >> _rows >> _columns >> patchWidth >> patchHeight >> std::ws;
            std::getline(words, _name);
            continue;
        }
        Place place;
        words >> place.page >> place.row >> place.column;
        std::vector<double> values;
        for (double value; words >> value;)
            values.push_back(value);
        // Blank lines and lines that don't begin with numbers yield no values and are passed over
        // here.
        if (values.size() >= 3 && place.page >= 1 && place.row >= 0 && place.column >= 0)
            add(place, values);
    }
}

} // namespace simulation

#include <simulation/sheet.h>

#include <simulation/ink.h>

#include <pugixml.hpp>

#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <limits>
#include <sstream>

namespace simulation {
namespace {

struct Patch {
    Place place;
    std::vector<double> values; // RGB, or CMYK and more
};

// --- Places of a chart that names none. Patches run down the columns.

struct Grid {
    int pages, rows, columns; // rows and columns of one page
};

std::vector<Place> stripPlaces(int count, const Grid& grid, int strips) {
    std::vector<Place> places(count);
    int columns = grid.columns;
    if (grid.pages == 1 && strips * columns > count)
        columns -= (strips * columns - count) / strips; // a single page holds its patches evenly
    Place place;
    for (int strip = 0, skipped = 0; strip < strips; ++strip, ++place.row) {
        if (place.row == grid.rows) {
            place.row = 0;
            ++place.page;
        }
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
        places[index] = {1 + index / perPage, inPage % grid.rows, inPage / grid.rows};
    }
    return places;
}

std::vector<Place> placesFor(Order order, int count, const Grid& grid) {
    if (grid.pages <= 0 || grid.rows <= 0 || grid.columns <= 0)
        return std::vector<Place>(count);
    switch (order) {
    case Order::Strips:
        return stripPlaces(count, grid, (count + grid.columns - 1) / grid.columns);
    case Order::FullStrips:
        return stripPlaces(count, grid, grid.rows * grid.pages);
    default:
        return pagePlaces(count, grid);
    }
}

// --- The document. Prefixes differ between programs, local names don't.

const char* localName(const pugi::xml_node& node) {
    const char* colon = std::strchr(node.name(), ':');
    return colon ? colon + 1 : node.name();
}

pugi::xml_node child(const pugi::xml_node& node, const char* name) {
    return node.find_child([=](const pugi::xml_node& one) { return !std::strcmp(localName(one), name); });
}

double number(const pugi::xml_node& node, const char* name, double absent = 0) {
    const pugi::xml_node value = child(node, name);
    return value ? value.text().as_double(absent) : absent;
}

std::vector<double> deviceValues(const pugi::xml_node& object) {
    for (const pugi::xml_node& color : child(object, "DeviceColorValues")) {
        const std::string kind = localName(color);
        if (kind == "ColorRGB") {
            const double scale = 255 / number(color, "MaxRange", 255);
            return {scale * number(color, "R"), scale * number(color, "G"), scale * number(color, "B")};
        }
        if (kind != "ColorCMYK" && kind != "ColorCMYKPlusN")
            continue;
        std::vector<double> values;
        for (const char* ink : {"Cyan", "Magenta", "Yellow", "Black"})
            values.push_back(number(color, ink));
        for (const pugi::xml_node& spot : color)
            if (!std::strcmp(localName(spot), "SpotColor"))
                values.push_back(number(spot, "Percentage"));
        return values;
    }
    return {};
}

Place placeOf(const pugi::xml_node& object) {
    std::map<std::string, int> tags;
    for (const pugi::xml_node& collection : object)
        if (!std::strcmp(localName(collection), "TagCollection") &&
            !std::strcmp(collection.attribute("Name").value(), "Location"))
            for (const pugi::xml_node& tag : collection)
                tags[tag.attribute("Name").value()] = tag.attribute("Value").as_int(-1);
    return {tags["Page"], tags["Row"], tags["Column"]};
}

// Attributes of the whole document, by name.
std::map<std::string, double> documentAttributes(const pugi::xml_node& root) {
    std::map<std::string, double> attributes;
    for (const pugi::xml_node& group : child(root, "CustomResources"))
        for (const pugi::xml_node& attribute : group)
            if (!std::strcmp(localName(attribute), "Attribute"))
                attributes[attribute.attribute("Name").value()] = attribute.attribute("Value").as_double();
    return attributes;
}

} // namespace

Sheet::Sheet(const std::string& file, Order order)
    : _name(std::filesystem::path(file).stem()) {
    if (!readDocument(file, order))
        readText(file);
    for (const auto& [place, inks] : _patches) {
        _pages = std::max(_pages, place.page);
        _rows = std::max(_rows, place.row + 1);
        _columns = std::max(_columns, place.column + 1);
    }
}

int Sheet::rowsOf(int page) const {
    const auto next = _patches.lower_bound({page + 1, 0, 0});
    return next == _patches.begin() || std::prev(next)->first.page != page ? 0 : std::prev(next)->first.row + 1;
}

std::optional<Place> Sheet::following(const Place& place, bool row) const {
    const auto next =
        _patches.upper_bound({place.page, place.row, row ? std::numeric_limits<int>::max() : place.column});
    return next == _patches.end() ? std::nullopt : std::optional(next->first);
}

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
    _patches[place] = std::move(inks);
}

bool Sheet::readDocument(const std::string& file, Order order) {
    pugi::xml_document document;
    if (!document.load_file(file.c_str()))
        return false;
    const pugi::xml_node root = document.document_element();
    std::vector<Patch> patches;
    for (const pugi::xml_node& object : child(child(root, "Resources"), "ObjectCollection"))
        if (!std::strcmp(object.attribute("ObjectType").value(), "Target"))
            if (auto values = deviceValues(object); values.size() >= 3)
                patches.push_back({placeOf(object), std::move(values)});

    auto attributes = documentAttributes(root);
    patchWidth = attributes["PatchSizeWidthValue"];
    patchHeight = attributes["PatchSizeHeightValue"];

    // Some charts put every patch in the same place, which says as little as none.
    const auto unplaced = [&](const Patch& patch) {
        return patch.place.page < 1 || patch.place.row < 0 || patch.place.column < 0 ||
               (patches.size() > 1 && patch.place == patches.front().place && &patch != &patches.front());
    };
    if (std::ranges::any_of(patches, unplaced)) {
        const auto count = [&](const char* name) {
            constexpr double most = 1000; // of pages, rows or columns; a damaged chart names any number
            const double value = attributes[name];
            return value >= 1 && value <= most ? int(value) : 0;
        };
        const Grid grid{count("NumberPatchPages"), count("NumberPatchRows"), count("NumberPatchColumns")};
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
        Place place;
        words >> place.page >> place.row >> place.column;
        std::vector<double> values;
        for (double value; words >> value;)
            values.push_back(value);
        if (values.size() >= 3 && place.page >= 1 && place.row >= 0 && place.column >= 0)
            add(place, values);
    }
}

} // namespace simulation

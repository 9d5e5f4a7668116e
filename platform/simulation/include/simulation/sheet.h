#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

namespace simulation {

struct Place {
    int page = 1, row = 0, column = 0;
    auto operator<=>(const Place&) const = default;
};

// How the patches of a chart that doesn't say their places follow each other on paper: in strips over the whole chart
// (hand-held), in strips that fill every page (table), or page by page (chart reader).
enum class Order { Strips, FullStrips, Pages };

// A chart on its way to paper.
struct PrintJob {
    std::string name;
    int rows = 0, columns = 0; // of one page
    double patchWidth = 0, patchHeight = 0;
    std::map<Place, std::vector<double>> patches; // RGB to 255, or inks to 100

    // Becomes the newest sheet of that folder; nothing happens where there is no such folder.
    void printInto(const std::string& folder) const;
};

// A printed chart: what ink lies where.
class Sheet {
public:
    // A chart document, or a text with one patch a line: page, row, column, then RGB (to 255) or CMYK and more (to
    // 100). Without patches when the file is neither.
    Sheet(const std::string& file, Order order);

    const std::string& name() const { return _name; }
    bool empty() const { return _patches.empty(); }
    int pages() const { return _pages; }
    int rows() const { return _rows; }       // of the grid, which the last page need not fill
    int columns() const { return _columns; } // likewise
    int rowsOf(int page) const;
    std::optional<Place> following(const Place& place, bool row) const; // the next patch, or the next row's first
    const std::vector<double>* inks(const Place& place) const;          // 0 to 1; null where no patch is printed

    double patchWidth = 0, patchHeight = 0; // mm; 0 when the chart names none

private:
    void add(const Place& place, const std::vector<double>& values);
    bool readDocument(const std::string& file, Order order);
    void readText(const std::string& file);

    std::string _name;
    std::map<Place, std::vector<double>> _patches;
    int _pages = 0, _rows = 0, _columns = 0;
};

} // namespace simulation

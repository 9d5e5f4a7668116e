/*
 * Turns one page of a chart into a Drawing of boxes and strokes in millimetres. PageDrawer builds
 * the layout, and draw then adds the patches, the titles and the marks that suit the kind of
 * instrument. drawPatches has to run first, because it sets _rows and _columns, from which
 * dividers, column labels and corner marks are worked out. Dividers are boxes that lie over the
 * patches, so they must also be added later; strokes end up above all boxes whenever they are
 * added.
 */
#include "chart/ChartPage.h"

#include "chart/Barcode.h"
#include "chart/StrokeFont.h"
#include "core/Guard.h"

#include <algorithm>
#include <charconv>
#include <numeric>

namespace {

using enum InstrumentLayout::Kind;

constexpr double labelSize = 2; // height of capitals

// As the measuring pages name columns: A to Z, 2A to 2Z, 3A ...
std::string letterOf(int index) {
    // The quotient plus 1 is the number in front, which the first 26 go without: 25 gives Z, 26
    // gives 2A and 53 gives 3B.
    constexpr int letters = 26;
    return (index < letters ? "" : std::to_string(index / letters + 1)) + char('A' + index % letters);
}

std::string centimetres(double millimetres) {
    char text[32];
    // Three significant digits: 297 mm becomes 29.7 and 210 mm becomes 21. to_chars writes no
    // terminator, so the string is built from both ends.
    return {text, std::to_chars(text, std::end(text), millimetres / 10, std::chars_format::general, 3).ptr};
}

// The format looks like one of printf's, but comes from a translator: each conversion just takes the next value.
std::string filledIn(std::string_view format, std::span<const std::string> values) {
    std::string text;
    for (std::size_t i = 0; i < format.size(); ++i) {
        // Skips flags, width, precision and length, so that end is at the conversion letter. A %
        // with nothing after it, or with no value left, is copied as it stands; %% becomes % and
        // uses up no value. "%d/%d, %.1f" with 1, 3 and 21 gives "1/3, 21".
        const std::size_t end = format[i] == '%' ? format.find_first_not_of("0123456789.+-#lh", i + 1) : format.npos;
        if (end == format.npos || (values.empty() && format[end] != '%')) {
            text += format[i];
            continue;
        }
        text += format[end] == '%' ? "%" : values.front();
        values = values.subspan(format[end] != '%');
        i = end;
    }
    return text;
}

class PageDrawer {
public:
    PageDrawer(const ChartSettings& settings, const ChartColours& colours, int page)
        : _settings(settings)
        , _colours(colours)
        , _layout(settings, int(colours.patches().size()))
        , _page(page)
        , _drawing{settings.page(), {}, {}} {
        require(page >= 1 && page <= _layout.grid.pages);
    }

    // Moves the drawing out, so it is callable on a temporary and meant for a single use.
    Drawing draw(std::span<const int> marks) && {
        drawPatches(marks);
        drawTitles();
        // The cases fall through on purpose: a table gets corner marks, dividers and labels, a
        // hand-held instrument dividers and labels, a meter labels alone.
        switch (_layout.instrument.kind) {
        case Table:
            drawCornerMarks();
            [[fallthrough]];
        case HandHeld:
            drawDividers();
            [[fallthrough]];
        case Meter:
            drawLabels();
            break;
        case Reader:
            drawReaderMarks();
            break;
        case GreyChart:
            drawGreyLabels();
            break;
        case Perforated:
            break;
        }
        return std::move(_drawing);
    }

private:
    enum class Align { Left, Centre, Right };

    void fill(const Area& area, const DeviceValues& colour) { _drawing.boxes.push_back({area, colour}); }

    // A text that is wider than its room is made smaller. Answers the width.
    double write(std::string_view text, Point base, double size, Align align, double room) {
        Lettering lettering = letteringOf(text);
        if (lettering.lines.empty() || room <= 0)
            return 0;
        // Lettering is measured at size 1. A text 20 wide would take 64 mm at size 3.2, so in 50
        // mm of room the size drops to 2.5. The lower limit avoids a division by 0 for a text
        // without width.
        size = std::min(size, room / std::max(lettering.width, 1e-3));
        const double width = size * lettering.width;
        const double left = base.x - (align == Align::Left ? 0 : align == Align::Centre ? width / 2 : width);
        for (Polyline& line : lettering.lines)
            for (Point& point : line)
                point = {left + size * point.x, base.y + size * point.y};
        _drawing.strokes.push_back({std::move(lettering.lines), size / 8, _colours.black()});
        return width;
    }

    void drawPatches(std::span<const int> marks) {
        const InstrumentLayout& instrument = _layout.instrument;
        const DeviceValues empty = instrument.greyPadding ? _colours.padding() : _colours.paper();
        std::vector<std::pair<int, refrax::ChartPlace>> onPage;
        for (int patch = 0; patch < _layout.patchCount; ++patch)
            if (const refrax::ChartPlace place = _layout.placeOf(patch); place.page == _page)
                onPage.emplace_back(patch, place);

        // On the last page a hand-held instrument stops at the last strip, and a table that reads page by page at the
        // last column.
        int rows = instrument.kind == HandHeld ? 0 : _layout.grid.rows;
        _columns =
            instrument.kind == Table && instrument.order == refrax::ChartOrder::PageBlocks ? 0 : _layout.grid.columns;
        for (const auto& [patch, place] : onPage) {
            rows = std::max(rows, place.row + 1);
            _columns = std::max(_columns, place.column + 1);
        }
        // Places without a patch keep the empty colour, and drawDividers later compares them just
        // like patches.
        _rows = std::vector(rows, std::vector(_columns, empty));
        for (const auto& [patch, place] : onPage) {
            _rows[place.row][place.column] = _colours.patches()[patch];
            // marks may be shorter than the list of patches; the rest get no cross. Crosses are
            // strokes, so they stay visible although the boxes are added after them.
            if (std::size_t(patch) < marks.size() && marks[patch] != NoMark)
                drawGamutMark(_layout.areaAt(place.row, place.column), marks[patch] == MarkOnDark);
        }
        for (int row = 0; row < rows; ++row)
            for (int column = 0; column < _columns; ++column)
                fill(_layout.areaAt(row, column), _rows[row][column]);
    }

    // A cross, small enough to be seen through a hole of the perforated target.
    void drawGamutMark(const Area& patch, bool onDark) {
        const double x = patch.left + patch.width / 2, y = patch.top + patch.height / 2;
        const double arm = std::min(patch.width, patch.height) / 10;
        _drawing.strokes.push_back(
            {{{{x - arm, y - arm}, {x + arm, y + arm}}, {{x - arm, y + arm}, {x + arm, y - arm}}},
             arm / 4,
             onDark ? _colours.paper() : _colours.black()});
    }

    void drawTitles() {
        // Printers leave a rim bare even where the margins are 0.
        constexpr double rim = 5, titleSize = 3.2, gap = 5;
        const Area printable = _settings.printable();
        const bool roomy = _layout.instrument.kind == Perforated;
        const double left = roomy ? _layout.left : printable.left + 0.5, top = printable.top + (roomy ? 2 * rim : 0.5);
        const double right = roomy ? _layout.allPatches().right() : printable.right() - 0.5;
        const std::string values[] = {std::to_string(_page), std::to_string(_layout.grid.pages),
                                      centimetres(_drawing.size.width), centimetres(_drawing.size.height), "cm"};
        write(_settings.name, {left, top + titleSize}, titleSize, Align::Left, right - left);
        const double second = top + ChartLayout::titleHeight - labelSize;
        const double taken =
            write(filledIn(_settings.infoFormat, values), {left, second}, labelSize, Align::Left, 0.6 * (right - left));
        write(_settings.copyright, {right, second}, 0.8 * labelSize, Align::Right, right - left - taken - gap);
    }

    // A scanning instrument tells patches apart by the change of colour. Where there is too little, a line gives it.
    void drawDividers() {
        constexpr double leastDifference = 15, width = 0.6, middleLightness = 55;
        const Triple paper = _colours.lab(_colours.paper());
        for (int row = 0; row < int(_rows.size()); ++row) {
            Triple before = paper;
            // There is one edge more than there are columns. The first and the last are compared
            // with bare paper, so a row that begins or ends with a patch close to paper gets a
            // line there too.
            for (int column = 0; column <= _columns; ++column) {
                const bool inside = column < _columns;
                const Triple after = inside ? _colours.lab(_rows[row][column]) : paper;
                const bool similar = deltaE76(before, after) < leastDifference;
                const bool light = std::min(before[0], after[0]) > middleLightness;
                // For the last edge this is the place just past the row, whose left side is where
                // the row ends.
                const Area patch = _layout.areaAt(row, column);
                // Between similar light patches, say of lightness 90 and 85, the line is black.
                // Between similar dark ones, or different ones that are divided anyway, it has the
                // colour of paper. It covers 0.3 mm on both sides of the edge.
                if (similar || (_layout.instrument.alwaysDivided && column > 0 && inside))
                    fill({patch.left - width / 2, patch.top, width, patch.height},
                         similar && light ? _colours.black() : _colours.paper());
                before = after;
            }
        }
    }

    // Rows are counted through all pages, as the measuring pages do.
    void drawLabels() {
        const Area printable = _settings.printable();
        const double above = printable.top + ChartLayout::titleHeight + ChartLayout::labelHeight - 1;
        for (int column = 0; column < _columns; ++column) {
            const Area patch = _layout.areaAt(0, column);
            write(letterOf(column), {patch.left + patch.width / 2, above}, labelSize, Align::Centre, 0.8 * patch.width);
        }
        constexpr double room = ChartLayout::labelWidth - 1.5;
        // The offset uses the rows of the grid, not those of this page, which may be fewer: with
        // 20 to a page, page 3 starts at 41.
        for (int row = 0; row < int(_rows.size()); ++row)
            write(std::to_string((_page - 1) * _layout.grid.rows + row + 1),
                  {printable.left + room + 0.5, baseLineOf(row)}, labelSize, Align::Right, room);
    }

    double baseLineOf(int row, double size = labelSize) const {
        // y grows downwards, so half the text height is added to the middle: a patch from 50 to 60
        // and size 2 give 56. A negative size gives the upper edge, here 54, which is how
        // drawReaderMarks places its markers.
        return _layout.areaAt(row, 0).top + (_layout.patch.height + size) / 2;
    }

    // They point at the middles of the three patches that the table is shown.
    void drawCornerMarks() {
        constexpr double gap = 1, length = 3, width = 0.3;
        // The width comes from _columns, as a last page may use fewer columns than the grid.
        const Area all{_layout.left, _layout.top, _columns * _layout.patch.width, _layout.allPatches().height};
        const double left = all.left + _layout.patch.width / 2, right = all.right() - _layout.patch.width / 2;
        const double top = all.top + _layout.patch.height / 2, bottom = all.bottom() - _layout.patch.height / 2;
        const auto tick = [&](Point from, double dx, double dy) {
            return Polyline{{from.x + dx * gap, from.y + dy * gap},
                            {from.x + dx * (gap + length), from.y + dy * (gap + length)}};
        };
        // Two ticks at each of three corners: top left, bottom left and bottom right. They reach 4
        // mm out, within the 5 mm that roomForPatches keeps free above and below.
        _drawing.strokes.push_back(
            {{tick({left, all.top}, 0, -1), tick({all.left, top}, -1, 0), tick({left, all.bottom()}, 0, 1),
              tick({all.left, bottom}, -1, 0), tick({right, all.bottom()}, 0, 1), tick({all.right(), bottom}, 1, 0)},
             width,
             _colours.black()});
    }

    void drawReaderMarks() {
        constexpr double markerHeight = 2;
        // Without tight margins the free edge is 14 mm, so a marker is 7 wide and covers 3.5 to
        // 10.5 mm from the patches. The bar is 6 high and starts 9 above them, which leaves 3 mm
        // bare.
        const ReaderMarks marks(_settings.tightMargins);
        const Area all = _layout.allPatches();
        fill({all.left, all.top - ReaderMarks::barToPatches, all.width, ReaderMarks::barHeight}, _colours.black());
        for (int row = 0; row < _layout.grid.rows; ++row)
            for (const double middle : {all.left - marks.freeEdge / 2, all.right() + marks.freeEdge / 2})
                fill({middle - marks.markerWidth() / 2, baseLineOf(row, -markerHeight), marks.markerWidth(),
                      markerHeight},
                     _colours.black());
        if (_settings.barcode)
            drawBarcode();
    }

    // Bars are whole dots of the TIFF file wide, and as wide as the page allows.
    void drawBarcode() {
        constexpr double dot = millimetresPerInch / chartDotsPerInch, height = 12, quietZone = 10;
        const std::string widths = code128(barcodeText(_page, _settings.name));
        const int modules =
            std::accumulate(widths.begin(), widths.end(), 0, [](int sum, char digit) { return sum + digit - '0'; });
        const Area printable = _settings.printable();
        // A widestSheet of 0, which stands for any width, would leave no room here; both Reader
        // entries set one.
        const double room = std::min(printable.width, _layout.instrument.widestSheet);
        // 607 modules and ten of quiet zone on either side, in 200 mm of room: 200 / 627 / 0.127
        // is 2.51, so a module is 2 dots wide. Below 2 the barcode is left out and the drawing
        // says so.
        const double dots = std::min(std::floor(room / (modules + 2 * quietZone) / dot), 3.0);
        if (dots < 2) {
            _drawing.lacksBarcode = true;
            return;
        }
        // Starting on a whole dot puts the bar edges on pixel borders at the scale of
        // paintForPrint, so rounding there does not change their widths.
        double x = dot * std::round((printable.left + (printable.width - modules * dots * dot) / 2) / dot);
        for (std::size_t i = 0; i < widths.size(); ++i) {
            const double width = (widths[i] - '0') * dots * dot;
            if (i % 2 == 0)
                fill({x, printable.top + ChartLayout::titleHeight + 2, width, height}, _colours.black());
            x += width;
        }
    }

    void drawGreyLabels() {
        // Indexed by column, so it needs as many entries as greyGrid has columns.
        constexpr const char* references[] = {"N8", "N6.5", "N5", "N3.5"};
        constexpr double size = 3, gap = 4;
        const Area all = _layout.allPatches();
        for (int column = 0; column < _columns; ++column)
            write(references[column], {all.left + (column + 0.5) * _layout.patch.width, all.top - 1}, labelSize,
                  Align::Centre, _layout.patch.width);
        for (int row = 0; row < _layout.grid.rows; ++row)
            for (const double x : {all.left - gap, all.right() + gap})
                write(letterOf(row), {x, baseLineOf(row, size)}, size, Align::Centre, ChartLayout::labelWidth);
    }

    // Settings and colours are held by reference and must outlive the drawer; drawChartPage uses
    // it up within one call.
    const ChartSettings& _settings;
    const ChartColours& _colours;
    const ChartLayout _layout;
    const int _page;
    std::vector<std::vector<DeviceValues>> _rows; // of this page, with the places that hold no patch
    int _columns = 0;
    Drawing _drawing;
};

} // namespace

Drawing drawChartPage(const ChartSettings& settings, const ChartColours& colours, std::span<const int> marks,
                      int page) {
    return PageDrawer(settings, colours, page).draw(marks);
}

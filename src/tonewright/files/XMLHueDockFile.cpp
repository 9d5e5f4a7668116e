/*
 * Turns a chart's XML into a small tree of nodes, and the tree into a TestChartInfo whose patches
 * stand in measuring order. readFile builds the tree, parseHeader walks the root's children in
 * file order, and the page functions give every patch its place. The chart grows in a local object
 * that replaces _chart once all pages are read; the chart reader's layout and the sorting then
 * work on _chart. Lengths carries measures from the header to that layout. _emptyPatchSlots
 * carries the gap of the page read last to the sorting, so parsing has to come first.
 */
#include "files/XMLHueDockFile.h"

#include "files/DeviceColour.h"
#include "files/DocumentModels.h"
#include "foundation/Logger.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <QFile>
#include <QXmlStreamReader>

#include <cmath>
#include <map>
#include <optional>

using YKCT::Patch;

namespace {

constexpr float smallestPatch = 6.0f; // mm
constexpr int largestGrid = 10000;    // more rows or columns than any page has

// By TestChartColorSpace
constexpr const char* colorSpaceNames[] = {"rgb", "cmyk", "5color", "6color", "7color", "8color"};

// A match anywhere in the text counts, so where a text has several of the words, the order in
// which the callers ask decides.
bool mentions(const QString& text, const char* word) {
    return text.contains(QLatin1String(word), Qt::CaseInsensitive);
}

std::optional<double> toNumber(const QString& text) {
    constexpr double beyondAnyChart = 1e6; // and neither NaN nor infinity is below it
    bool isNumber = false;
    const double number = text.toDouble(&isNumber);
    return isNumber && std::abs(number) < beyondAnyChart ? std::optional(number) : std::nullopt;
}

// Devices are compared by their order in the enum: those before MeasurementDevice_Feedra keep the
// chart's settings. readPatchSpec may call this twice; the second call changes the device but
// takes back neither of the two settings.
void setInstrument(TestChartInfo& chart, MeasurementDevice device) {
    chart.setMeasurementDevice(device);
    if (device < MeasurementDevice_Feedra)
        return;
    chart.setFeedraTightMarginsEnabled(true);
    chart.setBarCodeEnabled(false);
}

} // namespace

// An element, or a comment or a text, which have no name but count among their parent's children.
struct XMLHueDockFile::Node {
    QString name;
    QXmlStreamAttributes attributes;
    std::vector<Node> children;

    // The element at which the reader stands. What lies deeper than anything we read is passed over, so that a file
    // can't use up the stack.
    static Node read(QXmlStreamReader& xml, int levels = 5) {
        // Five levels reach exactly as far as readPatchSpec looks: root, patchSpec,
        // TargetConfiguration, DesignSettings, AlignmentBar. An element at the last level keeps
        // its attributes but gets no children, so reading anything deeper needs a higher count.
        Node node{xml.name().toString(), xml.attributes(), {}};
        if (levels == 1) {
            xml.skipCurrentElement();
            return node;
        }
        // A nested read() uses up its child's end tag, so the end tag met here is this element's
        // own. atEnd() also stops the loop after an XML error, which readFile looks for later.
        while (xml.readNext() != QXmlStreamReader::EndElement && !xml.atEnd()) {
            if (xml.isStartElement())
                node.children.push_back(read(xml, levels - 1));
            else if (!xml.isWhitespace())
                node.children.emplace_back();
        }
        return node;
    }

    // Looks at the very first child, whatever it is, and doesn't search for the name further on.
    const Node* firstChild(const char* wanted) const {
        return !children.empty() && children.front().name == QLatin1String(wanted) ? &children.front() : nullptr;
    }
    QString text(const char* attribute) const { return attributes.value(QLatin1String(attribute)).toString(); }
    // A missing attribute gives 0, not the -1 of a missing element. deriveChartReaderLayout tells
    // the two apart: it accepts a margin of 0 but not one of -1.
    float length(const char* attribute) const { return float(toNumber(text(attribute)).value_or(0.0)); }
    // Whole numbers alone: "12.0" gives nothing, nor does a number too large for an int.
    std::optional<int> integer(const char* attribute) const {
        bool isNumber = false;
        const int number = text(attribute).toInt(&isNumber);
        return isNumber ? std::optional(number) : std::nullopt;
    }
};

// In mm; -1 where the file has no element for them.
struct XMLHueDockFile::Lengths {
    // No length is calculated from it. It shows deriveChartReaderLayout that the file had a page
    // description.
    float pageWidth = -1;
    float patchWidth = -1;
    float patchHeight = -1;
    float leftMargin = -1;
    float barSpacing = -1;
    float barThickness = -1;
};

// The log is used without a check, so it must exist for as long as files are read. The chart
// handed in remains the result until all pages of a file have been read.
XMLHueDockFile::XMLHueDockFile(const TestChartInfo& chart, Logger* log)
    : _log(log)
    , _chart(chart) {}

bool XMLHueDockFile::readFile(const QString& path) {
    QFile file(path);
    if (!file.exists())
        return _log->fail(QStringLiteral("XML file does not exist"));
    // A file that can't be opened is read as an empty document, which the reader reports as an
    // error, so it ends at hasError() below.
    QXmlStreamReader xml(file.open(QIODevice::ReadOnly) ? file.read(file.size()) : QByteArray());
    const Node root = xml.readNextStartElement() ? Node::read(xml) : Node();
    // Node::read stops at the root's end tag. Reading on to the end finds errors that stand behind
    // it.
    while (!xml.atEnd())
        xml.readNext();
    if (xml.hasError())
        return _log->fail(QStringLiteral("XML file content error"));

    // The object may have read another file before, whose layout must not pass for this one's.
    hasFeedraTestChartInfo = false;
    if (root.name != QLatin1String("root"))
        return false;
    if (!parseHeader(root))
        return _log->fail(QStringLiteral("Error calling parseHeader()"));
    // The second try begins a short last row further right. The first can't spoil it, as a failed
    // try leaves _chart unchanged.
    return setUpPatchesInMeasureOrder(false) || setUpPatchesInMeasureOrder(true) ||
           _log->fail(QStringLiteral("Error calling setUpPatchesInMeasureOrder()"));
}

// --- The chart

bool XMLHueDockFile::parseHeader(const Node& root) {
    // The position in colorSpaceNames serves as the colour space and as the distance from
    // TestChartType_RGBVariable, so the names and both enums have to keep the same order. "CMYK"
    // gives 1.
    const auto named = std::find_if(std::begin(colorSpaceNames), std::end(colorSpaceNames),
                                    [&](const char* name) { return mentions(root.text("colorSpace"), name); });
    if (named == std::end(colorSpaceNames))
        return _log->fail(QStringLiteral("Unsupported color space"));
    const int beyondRgb = int(named - std::begin(colorSpaceNames));

    TestChartInfo chart;
    chart.colorSpace = TestChartColorSpace(beyondRgb);
    chart.setTestChartType(TestChartType(TestChartType_RGBVariable + beyondRgb));
    if (WorkflowDocumentModel* const workflow = provided<WorkflowDocumentModel>())
        workflow->setColorSpace(chart.colorSpace);
    chart.setTitleString(root.attributes.hasAttribute(QLatin1String("targetName")) ? root.text("targetName")
                                                                                   : QStringLiteral("HueDockChart"));
    Lengths lengths;
    // The pages end the loop, so whatever is to count has to stand before them in the file. A root
    // without pages fails.
    for (const Node& node : root.children) {
        if (node.name == QLatin1String("LindellReference")) {
            // The highest limit accepted grows with the colour space: 300 for rgb at position 0,
            // 400 for cmyk at 1. A greater one leaves the chart's own setting.
            if (const int limit = node.integer("InkLimit").value_or(0); limit <= 300 + 100 * beyondRgb)
                chart.setInkLimit(limit);
        } else if (node.name == QLatin1String("basePageDescription")) {
            readPageDescription(node, chart, lengths);
        } else if (node.name == QLatin1String("patchSpec")) {
            readPatchSpec(node, chart, lengths);
        } else if (node.name == QLatin1String("pages")) {
            if (!parseChartPages(node, chart))
                return false;
            // The layout takes its rows and columns from _chart, so the new chart has to be in
            // place first.
            _chart = chart;
            deriveChartReaderLayout(lengths);
            return true;
        }
    }
    return false;
}

void XMLHueDockFile::readPageDescription(const Node& page, TestChartInfo& chart, Lengths& lengths) {
    constexpr std::pair<const char*, void (TestChartInfo::*)(double)> margins[] = {
        {"topMargin", &TestChartInfo::setPrintMarginTop},
        {"leftMargin", &TestChartInfo::setPrintMarginLeft},
        {"bottomMargin", &TestChartInfo::setPrintMarginBottom},
        {"rightMargin", &TestChartInfo::setPrintMarginRight},
    };
    for (const auto& [attribute, set] : margins) {
        // Asks toNumber() and not length(), so that a missing margin keeps the chart's own value
        // and doesn't become 0.
        if (const auto margin = toNumber(page.text(attribute)))
            (chart.*set)(*margin);
    }
    // Whatever doesn't mention Portrait is landscape, a missing attribute included.
    chart.setPaperOrientation(mentions(page.text("Orientation"), "Portrait") ? PaperOrientation_Portrait
                                                                             : PaperOrientation_Landscape);
    lengths.pageWidth = page.length("Width");
}

void XMLHueDockFile::readPatchSpec(const Node& spec, TestChartInfo& chart, Lengths& lengths) {
    // Lengths keeps sizes that the chart doesn't get. A width of 5 mm leaves the chart's width as
    // it was, and then makes deriveChartReaderLayout refuse the layout.
    lengths.patchHeight = spec.length("patchHeight");
    lengths.patchWidth = spec.length("patchWidth");
    if (lengths.patchHeight >= smallestPatch)
        chart.setPatchSizeHeightValue(lengths.patchHeight);
    if (lengths.patchWidth >= smallestPatch)
        chart.setPatchSizeWidthValue(lengths.patchWidth);

    const QString instrument = spec.text("intendedInstrument");
    setInstrument(chart, mentions(instrument, "Feedra")      ? MeasurementDevice_Feedra
                         : mentions(instrument, "Oculon IO") ? MeasurementDevice_Gantrel
                                                             : MeasurementDevice_Sondor);

    const Node* const configuration = spec.firstChild("TargetConfiguration");
    if (!configuration)
        return;
    // Overrules the instrument named in the attribute, so it has to come after it.
    if (configuration->text("DisplayName").endsWith(QLatin1String("XL"), Qt::CaseInsensitive))
        setInstrument(chart, MeasurementDevice_FeedraXL);
    const Node* const design = configuration->firstChild("DesignSettings");
    if (!design)
        return;
    lengths.leftMargin = design->length("LeftMargin");
    if (const Node* const bar = design->firstChild("AlignmentBar")) {
        lengths.barSpacing = bar->length("Spacing");
        lengths.barThickness = bar->length("Thickness");
    }
}

void XMLHueDockFile::deriveChartReaderLayout(const Lengths& lengths) {
    // The names are bound by position and must follow the order of the fields in Lengths. Two of
    // them exchanged would still compile and mix up the layout.
    const auto [pageWidth, width, height, margin, spacing, thickness] = lengths;
    hasFeedraTestChartInfo =
        std::min(width, height) >= smallestPatch && std::min({pageWidth, margin, spacing, thickness}) >= 0;
    if (!hasFeedraTestChartInfo)
        return;
    // With 10 columns of 8 mm and a margin of 6 mm the bar is 80 mm wide and the chart 92. The
    // markers are 86 mm apart, from the middle of one margin to the middle of the other, and the
    // first field is 3 + 4 = 7 mm from there.
    const float barWidth = float(_chart.getNumberColumns()) * width;
    feedraTestChartInfo = {.numberOfRows = _chart.getNumberRows(),
                           .numberOfColumns = _chart.getNumberColumns(),
                           .chartWidth = 2 * margin + barWidth,
                           .largeBarWidth = barWidth,
                           .largeBarHeight = thickness,
                           .distanceToLargeBar = 34.0f,
                           .distanceToFirstLine = thickness / 2 + spacing + height / 2,
                           .markerDistance = barWidth + margin,
                           .patchWidth = width,
                           .patchHeight = height,
                           .distanceToFirstField = margin / 2 + width / 2};
}

// --- Its pages

bool XMLHueDockFile::parseChartPages(const Node& pages, TestChartInfo& chart) {
    QList<Patch> patches;
    for (const Node& page : pages.children) {
        if (page.name == QLatin1String("targetPage") && !parseChartPage(page, chart, patches))
            return _log->fail(QStringLiteral("Error parsing HueDock XML page"));
    }
    chart.setCorePatches(patches);
    // The first page gives the chart's number of rows, or 0 if there is no page, while the number
    // of columns is that of the page read last.
    chart.setNumberRows(chart.rowsPerPage.value(0));
    chart.setPrintablePageCount(chart.rowsPerPage.size());
    return true;
}

// In row order the patches run down the columns, of which the last ones may be a patch shorter. In column order they
// run along the rows from right to left, and the file has the names of rows and columns the other way round.
bool XMLHueDockFile::parseChartPage(const Node& page, TestChartInfo& chart, QList<Patch>& patches) {
    int total = 0, rows = 0, columns = 0, index = 0;
    const bool isInRowOrder = mentions(page.text("Priority"), "Row");
    const auto read = [&](const char* attribute, int& number, int largest) {
        const auto found = page.integer(attribute);
        number = found.value_or(0);
        return (found && number >= -largest && number <= largest) ||
               _log->fail(QStringLiteral("Error converting -%1- in parseChartPage()").arg(attribute));
    };
    // The bounds keep rows * columns - total within an int: the grid gives at most 100 million,
    // the total about 1.07 billion.
    if (!read("totalPatches", total, INT_MAX / 2) || !read("Rows", isInRowOrder ? rows : columns, largestGrid) ||
        !read("Columns", isInRowOrder ? columns : rows, largestGrid) || !read("index", index, INT_MAX))
        return false;
    chart.setNumberColumns(columns);
    chart.rowsPerPage += rows;
    _emptyPatchSlots = rows * columns - total;

    int along = 0, across = 0; // within a column and of the column, or the same of a row
    for (int i = 0; i < total; ++i) {
        // Patches are found by position, so a comment or text among them fails the page. The check
        // also ends the loop at once when the total promises more patches than there are.
        if (i >= int(page.children.size()) || page.children[i].name != QLatin1String("patchSpec"))
            return _log->fail(QStringLiteral("Unequal patch count in parseChartPage()"));
        const Node& spec = page.children[i];
        QVector<double> values;
        // The values have to be parted by single spaces: a doubled one gives an empty text, which
        // is no number and fails the page.
        for (const QString& text : spec.text("deviceValues").split(' ')) {
            const auto value = toNumber(text);
            if (!value)
                return false;
            values += *value;
        }
        if (values.size() != TestChartColorSpaces::getCoordinateCount(chart.colorSpace))
            return _log->fail(QStringLiteral("Unsupported color space in parseChartPage()"));

        patches.append(Patch());
        Patch& patch = patches.last();
        patch.setIndex(i);
        // release() gives up the pointer, and nothing here deletes it afterwards.
        patch.addTargetColor(makeDeviceColour(values).release());
        YKCT::PatchLocation& place = patch.location();
        // An ID of 0 is kept. A missing or negative one becomes the patch's position on the page,
        // counted from 1.
        const int id = spec.integer("Patch_ID").value_or(-1);
        place.sampleID = id >= 0 ? id : i + 1;
        place.page = index;
        place.row = isInRowOrder ? along : across;
        place.column = isInRowOrder ? across : columns - 1 - along;

        // 48 patches on 10 rows and 5 columns leave 2 slots empty, so 3 columns are full and the
        // last 2 have 9 patches: 30 + 18. With as many empty slots as columns or more, no column
        // is shortened and the patches simply run out.
        const int fullColumns = columns - _emptyPatchSlots;
        const int room = isInRowOrder ? rows - (fullColumns > 0 && across >= fullColumns) : columns;
        if (++along >= room) {
            along = 0;
            ++across;
        }
    }
    return true;
}

// Row by row. A page ends at the first place without a patch, so a short last row that stands on the right has to be
// begun there.
bool XMLHueDockFile::setUpPatchesInMeasureOrder(bool offsetLastRow) {
    // For these devices the patches stay in the order of the file.
    const MeasurementDevice device = _chart.getMeasurementDevice();
    if (device >= MeasurementDevice_Feedra && device <= MeasurementDevice_Feedra2XL)
        return true;
    const int columns = _chart.getNumberColumns();
    const int pages = _chart.getPrintablePageCount();
    if (columns < 1)
        return false;

    // The map points into this list, so the list must live unchanged until the patches have been
    // copied into the new order.
    const QList<Patch> patches = _chart.getTestChartPatches();
    std::map<std::tuple<int, int, int>, const Patch*> byPlace;
    // Of two patches at the same place the first is kept. The other is then missing from the new
    // order, and the count below fails.
    for (const Patch& patch : patches)
        byPlace.try_emplace({patch.location().page, patch.location().row, patch.location().column}, &patch);

    QList<Patch> ordered;
    for (int page = 1; page <= pages; ++page) {
        int row = 0;
        // Only the last row of the last page is shifted, as _emptyPatchSlots belongs to that page.
        // last() is reached only when there is a page.
        const auto firstColumn = [&] {
            return offsetLastRow && page == pages && row == _chart.rowsPerPage.last() - 1 ? _emptyPatchSlots : 0;
        };
        // In column order, 48 patches on 10 rows and 5 columns leave columns 2 to 4 in the last
        // row. Begun at column 0 the walk stops after 45 patches; begun at column 2, the number of
        // empty slots, it finds all 48.
        for (int column = firstColumn(); byPlace.contains({page, row, column});) {
            ordered += *byPlace[{page, row, column}];
            if (++column < columns)
                continue;
            ++row;
            column = firstColumn();
        }
    }
    // A gap, a doubled place or a page index outside 1 to pages leaves patches over, and then the
    // chart must not be touched.
    if (ordered.size() != patches.size())
        return false;
    _chart.setCorePatches(ordered);
    return true;
}

// The chart generator as callers see it. They speak centimetres, everything behind here millimetres.

#include "chart/ChartPage.h"
#include "chart/Raster.h"
#include "chart/VectorPage.h"
#include "core/Colour.h"
#include "core/Guard.h"
#include "system/Files.h"
#include "system/StandIn.h"

#include <refrax/chart.h>

#include <charconv>
#include <list>
#include <memory>

// What callers hold as an opaque handle: the patches, the settings and the marks. Nothing derived
// from them is stored, so the setters may be called in any order and have nothing to invalidate.
struct _YKTestChartGenerator : Handle<_YKTestChartGenerator> {
    _YKTestChartGenerator(_YKColor* const* patches, int count)
        : colours(patches, count) {}

    // Worked out anew on each call, so a getter sees the setters that ran before it. Each layout
    // getter pays for a whole layout.
    ChartLayout layout() const { return {settings, int(colours.patches().size())}; }
    Drawing page(int number) const { return drawChartPage(settings, colours, marks, number); }

    // Built and checked once, by the constructor. The patches stay as they are afterwards; the
    // extra inks can be replaced.
    ChartColours colours;
    ChartSettings settings;
    // Empty until YKChartGeneratorSetGamutWarning fills it, and handed to drawChartPage for every
    // page.
    std::vector<int> marks;
};

namespace {

using Generator = _YKTestChartGenerator;

constexpr double millimetresPerCentimetre = 10;
constexpr double longestPage = 1300; // millimetres
// Bounds the memory of a preview: 16384 * 16384 pixels of four bytes are 1 GiB.
constexpr int longestPreview = 16384;
constexpr int unitCentimetre = 1;
// These values are the type codes that callers pass to YKTestChartSaveBitmapFilesAs. savePages
// tests the range from Tiff to Eps, so a new type has to go between them or move that test.
enum FileType { Tiff, Pdf, Eps };

// The way in for setters that touch nothing but the settings. The change runs inside guarded, so a
// require within it ends up in the caller's status.
template<class Change>
void change(Generator* generator, RFStatus* status, Change&& changeOf) {
    guarded(status, [&] {
        require(generator);
        changeOf(generator->settings);
    });
}

// The counterpart for getters. If the question fails, the caller gets an empty value of the
// answer's own type: 0 for a number, null for a pointer. The call inside decltype is not
// evaluated, so a null generator does no harm there.
template<class Read>
auto ask(const Generator* generator, RFStatus* status, Read&& valueOf) {
    return guarded(status, decltype(valueOf(*generator)){}, [&] {
        require(generator);
        return valueOf(*generator);
    });
}

// Converts to centimetres outside ask, which leaves the 0 of a failed question at 0.
template<class Read>
double askLength(const Generator* generator, RFStatus* status, Read&& lengthOf) {
    return ask(generator, status, [&](const Generator& it) { return lengthOf(it.settings); }) /
           millimetresPerCentimetre;
}

// Returns a reference into the caller's string, to be used or copied before the call into the
// generator ends.
const std::string& textOf(const _YKUniString* text) {
    require(text);
    return text->utf8;
}

double finiteNumber(double value) {
    require(std::isfinite(value));
    return value;
}

double lengthOnPage(double centimetres) {
    // Kept to hundredths of a millimetre: 2.54321 cm is 25.4321 mm and becomes 25.43. NaN needs no
    // test of its own, as it fails both comparisons below.
    const double length = std::round(centimetres * millimetresPerCentimetre * 100) / 100; // as documents hold it
    require(length >= 0 && length <= longestPage);
    return length;
}

// Only a dot in the file's own name begins the extension.
std::string pathOfPage(const std::string& path, int page, int pages) {
    if (pages == 1)
        return path;
    // Page 2 of 3 of "out/chart.tif" is "out/chart_2_3.tif". In "scans.v2/chart" the slash is
    // found last, so the numbers go to the end: "scans.v2/chart_2_3".
    const std::size_t last = path.find_last_of("./");
    const std::size_t end = last != path.npos && path[last] == '.' ? last : path.size();
    return path.substr(0, end) + '_' + std::to_string(page) + '_' + std::to_string(pages) + path.substr(end);
}

// Simulated instruments measure the chart that went to paper last.
void showToStandIn(const Generator& generator) {
    if (!standIn())
        return;
    const ChartLayout layout = generator.layout();
    refrax::PrintedChart chart{generator.settings.name, layout.grid, layout.patch.width, layout.patch.height, {}};
    // The index runs along with the patches, so each one is filed under the place where the layout
    // put it. Of its device values just the chart's own channels are passed on.
    for (int index = 0; const DeviceValues& values : generator.colours.patches())
        chart.patches.emplace_back(layout.placeOf(index++),
                                   std::vector(values.begin(), values.begin() + generator.colours.channels()));
    standIn()->takePrint(chart);
}

// No older file is replaced before all pages are written: pages of two charts don't mix.
int savePages(const Generator& generator, const std::string& path, int type) {
    require(!path.empty() && type >= Tiff && type <= Eps);
    // Extra inks can be saved as EPS only. This is refused before any page is drawn or written.
    require(type == Eps || generator.colours.extraInks().empty(), YK_NOT_SUPPORTED);
    const int pages = generator.layout().grid.pages;
    // A list, because it leaves its elements where they are as it grows: no FileReplacement has to
    // be moved or copied while its page is waiting.
    std::list<FileReplacement> files;
    for (int number = 1; number <= pages; ++number) {
        const Drawing page = generator.page(number);
        // Tested on every page, as drawing it is what shows whether the barcode found room. Pages
        // written earlier in the loop have not been committed at this point.
        require(!page.lacksBarcode, pageTooSmall);
        // The page is written to the path that the replacement gives out, not straight to the
        // caller's.
        const std::string& file = files.emplace_back(pathOfPage(path, number, pages)).path();
        if (type == Tiff)
            paintForPrint(page, generator.colours).saveTiff(file);
        else
            replaceFile(file, type == Pdf ? pdfOf(page, generator.colours)
                                          : epsOf(page, generator.colours, generator.settings.name));
    }
    for (FileReplacement& file : files)
        file.commit();
    // After the commits, so that a chart whose files could not be saved isn't measured in place of
    // the previous one.
    showToStandIn(generator);
    return pages;
}

// The page as it is drawn, in millimetres.
_YKNameValueMap* readerMap(const Generator& generator) {
    // The map describes what a Reader looks for on the page, so other kinds of instrument are
    // refused.
    require(generator.settings.instrument->kind == InstrumentLayout::Reader, YK_NOT_SUPPORTED);
    const ChartLayout layout = generator.layout();
    const ReaderMarks marks(generator.settings.tightMargins);
    // The bar is as wide as all patches together. Chart width and marker distance follow from it:
    // the chart adds the free edge twice, the marker distance once.
    const double bar = layout.allPatches().width;
    const std::pair<const char*, double> values[] = {
        {"NumberOfRows", layout.grid.rows},
        {"NumberOfColumns", layout.grid.columns},
        {"ChartSizeX", bar + 2 * marks.freeEdge},
        {"BarSizeX", bar},
        {"BarSizeY", ReaderMarks::barHeight},
        {"DistancePaperEdgeToBar", layout.top - ReaderMarks::barToPatches},
        {"DistanceBarToFirstLine", layout.patch.height / 2 + ReaderMarks::barToPatches},
        {"MarkerDistance", bar + marks.freeEdge},
        {"PatchSizeX", layout.patch.width},
        {"PatchSizeY", layout.patch.height},
        {"MarkerPatchDistance", marks.markerToPatches()},
    };
    // Ref owns the map while it is filled, so a failure on the way doesn't leak it. detach then
    // passes the ownership to the caller.
    auto map = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
    for (const auto& [key, value] : values) {
        char text[32];
        // to_chars ignores the locale, so the decimal sign is a dot everywhere. Seven significant
        // digits turn 12.3456789 into "12.34568". It writes no terminating zero, hence the string
        // is made from the two ends.
        map->set(key, {text, std::to_chars(text, std::end(text), value, std::chars_format::general, 7).ptr});
    }
    return map.detach();
}

// Adds the owner of the pixels to the plain struct that callers see, so that one pointer stands
// for both.
struct PageImage : YKTestChartImage {
    std::vector<unsigned> memory;
};

} // namespace

_YKTestChartGenerator* YKTestChartGeneratorCreate(_YKColor* const* colors, int count, RFStatus* status) {
    // The constructor of ChartColours does the checking: no patches, a null among them or mixed
    // colour spaces give null here instead of a generator.
    return guarded<Generator*>(status, nullptr, [&] { return new Generator(colors, count); });
}

void YKTestChartGeneratorRelease(Generator* generator) {
    releaseHandle(generator);
}

// --- Settings

void YKTestChartGeneratorSetTestChartName(Generator* generator, _YKUniString* name, RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) { it.name = textOf(name); });
}

void YKTestChartGeneratorSetCopyrightString(Generator* generator, _YKUniString* text, RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) { it.copyright = textOf(text); });
}

void YKTestChartGeneratorSetInfoFormat(Generator* generator, _YKUniString* format, RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) { it.infoFormat = textOf(format); });
}

void YKTestChartGeneratorSetInstrumentLayoutType(Generator* generator, int type, RFStatus* status) {
    // The settings keep just the address of this layout, so withCode has to return one that
    // outlives the generator.
    change(generator, status, [&](ChartSettings& it) { it.instrument = &InstrumentLayout::withCode(type); });
}

void YKTestChartGeneratorSetPaperOrientation(Generator* generator, int orientation, RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) {
        require(orientation == 0 || orientation == 1);
        it.landscape = orientation == 1;
    });
}

void YKTestChartGeneratorSetPaperFormat(Generator* generator, int format, RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) {
        // Format 0 leaves the paper as it is until YKTestChartGeneratorSetPageDimensions is
        // called. Other codes are looked up before the flag changes, so an unknown one that is
        // refused leaves both as they were.
        if (format != 0) // custom: the size comes by itself
            it.paper = paperOfFormat(format);
        it.customPaper = format == 0;
    });
}

void YKTestChartGeneratorSetPageDimensions(Generator* generator, double width, double height, RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) {
        // lengthOnPage accepts 0, which suits margins but not paper, hence this test. Setting
        // dimensions also switches to custom paper, without a call for format 0.
        require(width > 0 && height > 0);
        it.paper = Extent{lengthOnPage(width), lengthOnPage(height)};
        it.customPaper = true;
    });
}

// The order is top, bottom, left, right here, but top, left, bottom, right in
// YKTestChartGeneratorGetPrintMargins.
void YKTestChartGeneratorSetPrintMargins(Generator* generator, double top, double bottom, double left, double right,
                                         RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) {
        // All four are converted before the first is stored, so one bad margin leaves the old set
        // whole.
        std::tie(it.topMargin, it.bottomMargin, it.leftMargin, it.rightMargin) =
            std::tuple(lengthOnPage(top), lengthOnPage(bottom), lengthOnPage(left), lengthOnPage(right));
    });
}

void YKTestChartGeneratorSetDSCATightMargins(Generator* generator, bool tight, RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) { it.tightMargins = tight; });
}

void YKTestChartGeneratorSetDSCABarcode(Generator* generator, bool barcode, RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) { it.barcode = barcode; });
}

void YKTestChartGeneratorSetPatchWidthPercent(Generator* generator, double percent, RFStatus* status) {
    // Any finite percentage is stored and handed back as given. The size that comes of it is what
    // YKTestChartGeneratorGetPatchWidthAbsolute reports.
    change(generator, status, [&](ChartSettings& it) { it.widthPercent = finiteNumber(percent); });
}

void YKTestChartGeneratorSetPatchHeightPercent(Generator* generator, double percent, RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) { it.heightPercent = finiteNumber(percent); });
}

void YKChartGeneratorSetHeaderEdgePercent(Generator* generator, int percent, RFStatus* status) {
    change(generator, status, [&](ChartSettings& it) { it.headerPercent = percent; });
}

void YKChartGenerationSetNChannelsColorValues(Generator* generator, _YKUniString* const* inkNames,
                                              _YKColor* const* labColors, int count, RFStatus* status) {
    guarded(status, [&] {
        // Goes past change because the inks belong to the colours, not the settings. The count has
        // to match exactly, so for RGB and CMYK it can be nothing but 0, and both arrays are
        // needed even then.
        require(generator && inkNames && labColors && count == int(generator->colours.extraInks().size()));
        std::vector<ExtraInk> inks;
        for (int i = 0; i < count; ++i) {
            require(labColors[i] && labColors[i]->space == YK_LAB);
            const _YKColor& lab = *labColors[i];
            inks.push_back({textOf(inkNames[i]), {finiteNumber(lab[0]), finiteNumber(lab[1]), finiteNumber(lab[2])}});
        }
        // Reached when every ink has passed, so a bad one leaves the previous set. setExtraInks
        // may still alter a name to keep the plates apart.
        generator->colours.setExtraInks(inks);
    });
}

void YKChartGeneratorSetGamutWarning(Generator* generator, const int* warnings, int count, RFStatus* status) {
    guarded(status, [&] {
        require(generator && count >= 0);
        // The numbers are copied, so the caller's array may go. A null array clears the marks,
        // whatever the count.
        generator->marks.assign(warnings, warnings ? warnings + count : warnings);
    });
}

// --- The layout

int YKTestChartGeneratorGetNumberPatchColumns(Generator* generator, RFStatus* status) {
    return ask(generator, status, [](const Generator& it) { return it.layout().grid.columns; });
}

int YKTestChartGeneratorGetNumberPatchRows(Generator* generator, RFStatus* status) {
    return ask(generator, status, [](const Generator& it) { return it.layout().grid.rows; });
}

int YKTestChartGeneratorGetMaximumNumberPatchRows(Generator* generator, RFStatus* status) {
    return ask(generator, status, [](const Generator& it) { return it.layout().mostRows; });
}

int YKTestChartGeneratorGetNumberOfPages(Generator* generator, RFStatus* status) {
    return ask(generator, status, [](const Generator& it) { return it.layout().grid.pages; });
}

int YKTestChartGeneratorGetDimensionsUnit(Generator* generator, RFStatus* status) {
    // Goes through ask although the answer is fixed, so a null generator is reported here as well.
    return ask(generator, status, [](const Generator&) { return unitCentimetre; });
}

int YKTestChartGeneratorGetPaperOrientation(Generator* generator, RFStatus* status) {
    return ask(generator, status, [](const Generator& it) { return int(it.settings.landscape); });
}

double YKTestChartGeneratorGetPatchWidthPercent(Generator* generator, RFStatus* status) {
    return ask(generator, status, [](const Generator& it) { return it.settings.widthPercent; });
}

double YKTestChartGeneratorGetPatchHeightPercent(Generator* generator, RFStatus* status) {
    return ask(generator, status, [](const Generator& it) { return it.settings.heightPercent; });
}

int YKChartGeneratorGetHeaderEdgePercent(Generator* generator, RFStatus* status) {
    return ask(generator, status, [](const Generator& it) { return it.settings.headerPercent; });
}

double YKTestChartGeneratorGetAbsolutePaperWidth(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.page().width; });
}

double YKTestChartGeneratorGetAbsolutePaperHeight(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.page().height; });
}

double YKTestChartGeneratorGetPrintablePaperWidth(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.printable().width; });
}

double YKTestChartGeneratorGetPrintablePaperHeight(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.printable().height; });
}

double YKTestChartGeneratorGetMaximumPatchWidth(Generator* generator, RFStatus* status) {
    // The limits belong to the instrument, so ask for them again after changing the layout type.
    return askLength(generator, status, [](const ChartSettings& it) { return it.instrument->patchWidth.most; });
}

double YKTestChartGeneratorGetMinimalPatchWidth(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.instrument->patchWidth.least; });
}

double YKTestChartGeneratorGetMaximumPatchHeight(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.instrument->patchHeight.most; });
}

double YKTestChartGeneratorGetMinimalPatchHeight(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.instrument->patchHeight.least; });
}

double YKTestChartGeneratorGetPatchWidthAbsolute(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.patch().width; });
}

double YKTestChartGeneratorGetPatchHeightAbsolute(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.patch().height; });
}

double YKTestChartGeneratorGetMaximumHeaderEdgeSize(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.instrument->headerEdge.most; });
}

double YKTestChartGeneratorGetMinimumHeaderEdgeSize(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.instrument->headerEdge.least; });
}

double YKTestChartGeneratorGetHeaderEdgeAbsolute(Generator* generator, RFStatus* status) {
    return askLength(generator, status, [](const ChartSettings& it) { return it.headerEdge(); });
}

void YKTestChartGeneratorGetPrintMargins(Generator* generator, double* top, double* left, double* bottom, double* right,
                                         RFStatus* status) {
    guarded(status, [&] {
        // All four pointers are needed, even by a caller who wants one margin. Nothing is written
        // before this test has passed.
        require(generator && top && left && bottom && right);
        *top = generator->settings.topMargin / millimetresPerCentimetre;
        *left = generator->settings.leftMargin / millimetresPerCentimetre;
        *bottom = generator->settings.bottomMargin / millimetresPerCentimetre;
        *right = generator->settings.rightMargin / millimetresPerCentimetre;
    });
}

_YKNameValueMap* YKChartGenerationGetFeedraTestChartInfo(Generator* generator, RFStatus* status) {
    // The caller owns the map that comes back; it is null for instruments that are no Reader.
    return ask(generator, status, readerMap);
}

// --- Pictures

YKTestChartImage* YKTestChartHBITMAPCreate(Generator* generator, int page, int width, int height, RFStatus* status) {
    return ask(generator, status, [&](const Generator& it) -> YKTestChartImage* {
        // Checked before anything is drawn or allocated, and it keeps the bytes per row within an
        // int.
        require(width > 0 && height > 0 && width <= longestPreview && height <= longestPreview);
        const Drawing drawing = it.page(page);
        auto image = std::make_unique<PageImage>();
        image->memory.resize(std::size_t(width) * height);
        paintPreview(drawing, it.colours, width, height, image->memory);
        // Follows the resize, which settles where the pixels are. The cast assigns the public part
        // alone and leaves the vector untouched.
        static_cast<YKTestChartImage&>(*image) = {width, height, width * int(sizeof(unsigned)), image->memory.data()};
        return image.release();
    });
}

void YKTestChartHBITMAPRelease(YKTestChartImage* image) {
    // The cast back to PageImage makes delete free the pixels too, so the pointer has to come from
    // YKTestChartHBITMAPCreate. Null is allowed.
    delete static_cast<PageImage*>(image);
}

int YKTestChartSaveBitmapFilesAs(Generator* generator, _YKUniString* path, int type, RFStatus* status) {
    // Answers with the number of pages saved, one file each, so 0 means failure.
    return ask(generator, status, [&](const Generator& it) { return savePages(it, textOf(path), type); });
}

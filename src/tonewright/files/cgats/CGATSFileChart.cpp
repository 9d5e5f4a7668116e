// From a file's patches to a chart: their places on its pages, and the standard of their measurements.

#include "files/cgats/CGATSFile.h"

#include "engine/CxfFile.h"
#include "engine/CxfWrapper.h"
#include "foundation/Logger.h"
#include "records/DocumentChart.h"
#include "records/TestChartInfo.h"
#include "vocabulary/ActiveWorkflow.h"

#include <QFileInfo>

#include <cmath>

using YKCT::Patch;

namespace {

// So many that all find room.
int groupsOf(int size, int count) {
    // Division rounded up: 25 in groups of 10 make 34 / 10 = 3, and 20 make 29 / 10 = 2. The size
    // must be above 0.
    return (count + size - 1) / size;
}

// The number of strips serves as the number of pages; 0 or the -1 of a missing keyword counts as
// one page.
int declaredPages(const CGATSHeaderInfo& header) {
    return std::max(header.numberOfStrips, 1);
}

bool fillsChartReaderPages(const CGATSHeaderInfo& header, int patches) {
    const FeedraTestChartInfo& page = header.feedraLayout;
    // The pages must be filled exactly: 10 rows by 20 columns on 2 pages take 400 patches, no
    // fewer. The product is formed in 64 bits because the number of pages can carry it beyond an
    // int.
    return !header.hasFeedraInfo || qint64(page.numberOfRows) * page.numberOfColumns * declaredPages(header) == patches;
}

// A chart that is higher than wide is cut into bands of rows, any other into bands of columns.
void moveToPage(YKCT::PatchLocation& place, bool inBandsOfRows, int rows, int columns) {
    // A reference, so the place itself is changed. With bands of 20, position 45 goes to page 64 /
    // 20 = 3 and becomes 45 - 40 = 5, while 40 stays the last one of page 2.
    int& position = inBandsOfRows ? place.row : place.column;
    const int band = inBandsOfRows ? rows : columns;
    place.page = groupsOf(band, position);
    position -= band * (place.page - 1);
}

} // namespace

CGATSLoadResult CGATSFile::loadCGATSFile(const QString& path, TestChartInfo* chart, CGATSHeaderInfo* callersHeader) {
    CGATSHeaderInfo ownHeader;
    CGATSHeaderInfo& header = callersHeader ? *callersHeader : ownHeader;
    QList<Patch> patches;
    // Each step that can fail or be refused comes before the first change to the chart, so the
    // chart stays as it was until success is certain.
    if (const CGATSLoadResult result = read(path, Condition::AskWhenMissing, header, patches))
        return result;
    if (patches.isEmpty()) {
        Logger::general().fail(QStringLiteral("CGATS file does not contain patch data."));
        return CGATSLoad_ReadError;
    }
    const auto grid = layOut(header, patches);
    if (!grid) {
        Logger::general().fail(QStringLiteral("error in paginate() or rotate()"));
        return CGATSLoad_LayoutError;
    }
    // The first patch stands for all: if it has no measurements, no standard is settled or set.
    if (!patches.first().measurements().isEmpty()) {
        if (!convertCalibrationStandard(header.calibrationStandard, patches))
            return CGATSLoad_Refused;
        chart->setMeasurementCalibration(header.calibrationStandard, ActiveWorkflow::type);
        chart->setAnchorCalibration(header.calibrationStandard);
    }

    chart->setTestChartType(header.testChartType);
    chart->colorSpace = header.colorSpace;
    takeDocumentChart(*chart, patches, {}, ActiveWorkflow::type, WorkflowStep_Measurement);
    chart->setNumberRows(grid->rows);
    chart->setNumberColumns(grid->columns);
    chart->setPrintablePageCount(grid->pages);
    // Inks count from 1, the list from 0.
    for (int number = 1; number <= header.plusNColors.size(); ++number) {
        PlusNColor ink = TestChartInfo::parsePlusNAttributeString(header.plusNColors[number - 1]);
        ink.setPlusNColorID(number);
        chart->setPlusNColor(number, ink);
    }
    chart->setTitleString(QFileInfo(path).completeBaseName());
    chart->selectedMeasurementCondition = header.measurementCondition;
    chart->setMeasurementDeviceSerialNumber(header.deviceSerialNumber);
    return CGATSLoad_Loaded;
}

// --- Layout

std::optional<CGATSFile::Grid> CGATSFile::layOut(const CGATSHeaderInfo& header, QList<Patch>& patches) const {
    // A row length without a number of strips means one page of strips, except in printer QA,
    // where such a file is laid out like the others.
    const bool isInStrips =
        header.rowLength > 0 && header.numberOfStrips <= 0 && ActiveWorkflow::type != WorkflowType_PrinterQA;
    if (isInStrips)
        sortPatchListWithSampleID(patches);
    // With one page the codes alone are the layout, and the sizes in the header aren't looked at.
    if (_hasLocationInfo && declaredPages(header) == 1)
        return gridOf(patches);

    const auto isOnPage = [](int count) { return count >= 1 && count <= LargestGrid; };
    const FeedraTestChartInfo& page = header.feedraLayout;
    // Sizes are checked before they are multiplied: at most 10000 by 10000 is 100 million, which
    // fits an int. More pages than patches are refused as well.
    if (header.rowLength > LargestGrid || header.numberOfStrips > patches.size() ||
        (header.hasFeedraInfo && !(isOnPage(page.numberOfRows) && isOnPage(page.numberOfColumns))))
        return {};
    if (isInStrips)
        return rotateCCW90(header, patches);
    return _hasLocationInfo ? paginateWithLocationInfo(header, patches) : paginate(header, patches);
}

CGATSFile::Grid CGATSFile::gridOf(const QList<Patch>& patches) {
    Grid grid;
    for (const Patch& patch : patches) {
        const YKCT::PatchLocation& place = patch.location();
        // The largest row, column and page, each taken by itself: patches at row 3, column 5 and
        // at row 4, column 2 give 4 by 5. An empty list gives zeros.
        grid = {std::max(grid.rows, place.row), std::max(grid.columns, place.column), std::max(grid.pages, place.page)};
    }
    return grid;
}

// One page of a chart of so many rows and columns in all.
CGATSFile::Grid CGATSFile::pageOf(const CGATSHeaderInfo& header, int rows, int columns) {
    const int pages = declaredPages(header);
    if (header.hasFeedraInfo)
        return {header.feedraLayout.numberOfRows, header.feedraLayout.numberOfColumns, pages};
    // The longer side is shared out among the pages: 50 rows by 10 columns on 3 pages give 17 rows
    // by 10 columns each.
    return rows > columns ? Grid{groupsOf(pages, rows), columns, pages} : Grid{rows, groupsOf(pages, columns), pages};
}

std::optional<CGATSFile::Grid> CGATSFile::paginateWithLocationInfo(const CGATSHeaderInfo& header,
                                                                   QList<Patch>& patches) {
    if (!fillsChartReaderPages(header, patches.size()))
        return {};
    Grid whole = gridOf(patches);
    if (whole.pages > 1)
        return whole; // the codes begin anew on each page
    // The header's row length replaces the height found in the codes. For 45 patches, a row length
    // of 10 and 2 pages, the whole is 10 by 5 and a page 5 by 5, so row 7 becomes row 2 of page 2.
    if (header.rowLength > 0)
        whole = {header.rowLength, groupsOf(header.rowLength, patches.size())};
    const Grid page = pageOf(header, whole.rows, whole.columns);
    for (Patch& patch : patches)
        moveToPage(patch.location(), whole.rows > whole.columns, page.rows, page.columns);

    // The codes know better than the header how large the chart is, but the chart reader goes by the header.
    const Grid used = gridOf(patches);
    const Grid needed{std::max(page.rows, used.rows), std::max(page.columns, used.columns),
                      std::max(page.pages, used.pages)};
    // With a chart reader's layout a page that would have to grow is an error; otherwise the
    // larger grid is taken.
    return header.hasFeedraInfo && needed != page ? std::nullopt : std::optional(needed);
}

// Down the columns, from left to right.
CGATSFile::Grid CGATSFile::paginate(const CGATSHeaderInfo& header, QList<Patch>& patches) {
    // Without a row length the chart becomes the smallest square that holds all patches: 50 of
    // them need 8 by 8.
    const int square = int(std::ceil(std::sqrt(patches.size())));
    const int rows = header.rowLength > 0 ? header.rowLength : square;
    const int columns = header.rowLength > 0 ? groupsOf(rows, patches.size()) : square;
    Grid page = pageOf(header, rows, columns);
    // Pages are added when the declared ones are too small for the patches.
    page.pages = std::max<int>(page.pages, groupsOf(page.rows * page.columns, patches.size()));

    // In bands of rows a column runs through all pages before the next one begins.
    const bool inBandsOfRows = rows > columns;
    // The number of patches before the next column begins. For 60 patches, a row length of 30 and
    // 2 pages of 15 rows it is 30, so index 20 has row 21 of the whole and lands in row 6 of page
    // 2. The limit to rows matters when pages round up: 31 rows make two pages of 16, but a column
    // still ends after 31.
    const int height = inBandsOfRows ? int(std::min<qint64>(rows, qint64(page.rows) * page.pages)) : page.rows;
    for (int i = 0; i < patches.size(); ++i) {
        YKCT::PatchLocation& place = patches[i].location();
        place.row = i % height + 1;
        place.column = i / height + 1;
        moveToPage(place, inBandsOfRows, page.rows, page.columns);
    }
    return page;
}

// One page of strips. With more strips than a strip has patches it is turned a quarter counter-clockwise.
std::optional<CGATSFile::Grid> CGATSFile::rotateCCW90(const CGATSHeaderInfo& header, QList<Patch>& patches) {
    if (!fillsChartReaderPages(header, patches.size()))
        return {};
    // There is no number of strips here, so pageOf() counts one page and leaves rows and columns
    // uncut.
    const Grid page = pageOf(header, groupsOf(header.rowLength, patches.size()), header.rowLength);
    const bool isTurned = !header.hasFeedraInfo && page.rows > page.columns;
    for (int i = 0; i < patches.size(); ++i) {
        const int row = i % page.rows + 1;
        const int column = i / page.rows + 1;
        YKCT::PatchLocation& place = patches[i].location();
        place.page = 1;
        // With 12 patches and a row length of 3 the page is 4 by 3 and is turned to 3 by 4. Index
        // 0 moves from the top left to row 3, column 1, and index 4, from row 1, column 2, to row
        // 2, column 1.
        place.row = isTurned ? page.columns + 1 - column : row;
        place.column = isTurned ? row : column;
    }
    return isTurned ? Grid{page.columns, page.rows, 1} : page;
}

// Only patches that are numbered from 1 without a gap.
void CGATSFile::sortPatchListWithSampleID(QList<Patch>& patches) {
    const auto idAt = [&](int position) { return patches.at(position).location().sampleID; };
    // With as many numbers as patches, all in range and none twice, there can't be a gap. The loop
    // below relies on that: a number that occurs twice would keep it swapping forever.
    std::vector<bool> isTaken(patches.size());
    for (int i = 0; i < patches.size(); ++i) {
        if (idAt(i) < 1 || idAt(i) > patches.size() || isTaken[idAt(i) - 1])
            return;
        isTaken[idAt(i) - 1] = true;
    }
    for (int i = 0; i < patches.size(); ++i) {
        // Each swap puts one patch in its final position. The numbers 3, 1, 2 become 2, 1, 3 and
        // then 1, 2, 3.
        while (idAt(i) != i + 1)
            patches.swapItemsAt(i, idAt(i) - 1);
    }
}

// --- Measurements

// From the standard that the file names to the one that its measurements follow in the end.
bool CGATSFile::convertCalibrationStandard(eDeviceCalibrationStandard& standard, QList<Patch>& patches) {
    eDeviceCalibrationStandard import = CalibrationStandard_YKGA;
    if (standard == import)
        return true;
    YKCT::MeasuredColorValue* measurement = nullptr;
    // Only the first patch is asked whether the file has spectra.
    const bool isSpectral = patches.first().measuredColor(YKCT::ByMeasuredColorSpace(YK_SPECTRAL), measurement);
    // No answer ends the load as refused, before a patch is converted.
    if (!CxfWrapper::promptImportCalibration(import, standard, isSpectral, false, ActiveWorkflow::type))
        return false;
    if (isSpectral)
        CxfFile::convertCalibration(patches, standard, import); // tells the user when they stay as they are
    // Set last, since the conversion above still needs the standard that the file named. If the
    // measurements are to stay as measured, that same standard is passed on instead of the
    // import's.
    standard = CxfFile::calibrationOf(patches, import == CalibrationStandard_AsMeasured ? standard : import);
    return true;
}

void CGATSFile::stardardizeSpectralValues(int& first, int& last, QVector<double>& samples) {
    // Positive when samples are missing, negative when there are too many. From 360 to 750 nm both
    // ends give -2, and 40 samples are cut to 36. From 400 to 700 nm they give 2 and 3, and 31
    // samples grow to 36.
    const int missingInFront = (first - int(YKCT::standardRange.first)) / 10;
    const int missingAtEnd = (int(YKCT::standardRange.last) - last) / 10;
    const int surplusInFront = std::max(-missingInFront, 0);
    samples = samples.mid(surplusInFront,
                          std::max<qsizetype>(samples.size() - surplusInFront + std::min(missingAtEnd, 0), 0));
    // There is no end value to repeat; first and last keep what the caller passed.
    if (samples.isEmpty())
        return;
    // Missing samples repeat the nearest one that was measured; nothing is extrapolated.
    samples = QVector<double>(std::max(missingInFront, 0), samples.first()) + samples +
              QVector<double>(std::max(missingAtEnd, 0), samples.last());
    first = int(YKCT::standardRange.first);
    last = int(YKCT::standardRange.last);
}

/*
 * Reads and writes a printer's patch sets and keeps the display of the patches in step with the
 * extra inks. A load fills a chart of its own, and takeChart then puts it in the place of the
 * model's with a single signal, so that a bad file leaves the present chart as it was. Saving
 * works on the model's chart itself: savePatchSet sets title and grid for the file, lets write
 * choose the format by the dialog's filter, and puts back what must not stay changed. The extra
 * inks go into an engine profile through which the patches get their display colours, so it has to
 * be renewed whenever inks change.
 */
#include "printer/patchsets/PrinterPatchSetModel.h"

#include "colour/PatchVec.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/cgats/CGATSWrapper.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"
#include "printer/charts/TabDelimitedFileDialog.h"
#include "records/DocumentChart.h"
#include "records/InksOnTrial.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "workflow/WorkflowModel.h"

#include <QApplication>
#include <QFileInfo>
#include <QMap>

using YKCT::Patch;
using YKCT::PatchCollection;
using YKCT::PatchVec;

namespace {

YKColorSpace engineSpace() {
    return TestChartColorSpaces::convertToYKColorSpace(WorkflowModel::getColorSpace());
}

// Afterwards each index equals the position in the list, from 0, and no patch has a place on a
// grid.
void numberAnew(QList<Patch>& patches) {
    for (int i = 0; i < patches.size(); ++i) {
        patches[i].setIndex(i);
        patches[i].location().init(); // that of another chart
    }
}

// Other programs only name their inks. One that is known here brings its colour.
PlusNColor inkNamed(const QString& name, int slot, const PlusNColorInfo& known) {
    // The slot's present ink is the fallback for an unknown name. With Orange in slot 1 and Green
    // in slot 2, the name Green for slot 1 passes over Orange, finds Green at 2 and stops there.
    PlusNColor ink = known.getPlusNColor(slot);
    for (int other = 1; other <= PlusNColorInfo::InkCount && ink.getName() != name; ++other)
        if (known.getPlusNColor(other).getName() == name)
            ink = known.getPlusNColor(other);
    ink.setName(name);
    // An ink found in another slot brings that slot's number with it, so the number is set again.
    ink.setPlusNColorID(slot);
    return ink;
}

} // namespace

PrinterPatchSetModel::PrinterPatchSetModel(TestChartInfo& chart, eWorkflowStep step)
    : _chart(chart)
    , _step(step) {}

// The list comes by value, so numbering leaves the caller's patches alone. All of it becomes the
// core group; the picture is forgotten together with its patches, as none of the new ones belong
// to it.
void PrinterPatchSetModel::setPatches(QList<Patch> patches) {
    numberAnew(patches);
    _chart.clearImagePatches();
    _chart.image = {};
    _chart.setScramblePatches(false); // they are in the order that they came in
    _chart.clearSpotColorPatches();
    _chart.setCorePatches(patches);
}

// --- Extra inks

int PrinterPatchSetModel::extraInkCount() {
    // Relies on the enum listing the spaces with extra inks right after CMYK, in order of their
    // number: the second after it gives 2. CMYK itself gives 0, and a lower value is raised to 0.
    return std::max(WorkflowModel::getColorSpace() - TestChartColorSpace_CMYK, 0);
}

bool PrinterPatchSetModel::isOriginalNColor(int ink) const {
    return _chart.plusNColorInfo()->isOriginal(ink, getPlusNColor(ink));
}

QString PrinterPatchSetModel::createCmykPlusNProfile() const {
    // Paper, cyan, magenta, yellow and black
    QVector<QVector<double>> colors{{95, 0, 0}, {60, -57, -36}, {53, 72, -52}, {94, 4, 79}, {5, 0, 1}};
    // The rows are paper, the four CMYK inks, then the extra inks in slot order, so two extra inks
    // make seven rows. That number is also the key below.
    for (int ink = 1; ink <= extraInkCount(); ++ink)
        colors += getPlusNColor(ink).labValue.coordinates();

    // There is one such profile for each number of inks. Making it takes a moment, and every load asks for it.
    static QMap<int, decltype(colors)> written;
    // Compares all colours, not just their number, so a changed ink leads to a new profile. The
    // empty text means success, here as at the end.
    if (written.value(colors.size()) == colors)
        return {};
    QList<Patch> patches;
    for (const QVector<double>& lab : std::as_const(colors)) {
        patches += Patch();
        patches.last().addTargetColor(YKCT::LabColorValue(lab));
    }
    QString error;
    // Remembered only on success, so that the next call tries again after a failure.
    if (RefraxSDKWrapper::updateCmykPlusNProfile(patches, error))
        written[colors.size()] = colors;
    // Transforms made from the former profile would go on giving its colours, so they are dropped
    // before patches are displayed anew.
    YKCT::ColorValue::clearTransforms({engineSpace()});
    return error;
}

QString PrinterPatchSetModel::updateCMYKPlusN() {
    if (!isCMYKplusNColorSpace())
        return {};
    // A failure doesn't end the function: the patches are refreshed in any case and the text is
    // passed on at the end.
    const QString error = createCmykPlusNProfile();
    // Each list has patches of its own, and they remember how they look.
    PatchVec(_chart.getTestChartPatches()).updateTargetRgbDisplay();
    for (const auto group : {PatchCollection::PATCHES_ALL, PatchCollection::PATCHES_CORE,
                             PatchCollection::PATCHES_IMAGE, PatchCollection::PATCHES_SPOT})
        PatchVec(_chart.getPatchCollection(group)).updateTargetRgbDisplay();
    return error;
}

// --- Loading

bool PrinterPatchSetModel::beginLoad(const QString& path) {
    // The file is opened just to see whether it can be read; the temporary object closes it at
    // once. The signal follows only then, so a missing file starts no animation.
    if (!QFileInfo(path).isFile() || !QFile(path).open(QFile::ReadOnly))
        return Logger::general().fail(QStringLiteral("Unable to load file: %1").arg(path));
    emit sgAnimateUpdate(_step);
    return true;
}

void PrinterPatchSetModel::takeChart(const TestChartInfo& loaded) {
    _chart = loaded;
    _chart.plusNColorInfo()->serializeColors();
    {
        // Setting the limit would tell listeners on its own. The block ends with these braces,
        // because the signal after them must get through, and by then the chart is complete.
        const QSignalBlocker ofThePatchesOnly(_chart);
        _chart.setInkLimit(loaded.getInkLimit()); // copies have a higher minimum
    }
    emit _chart.sgTestChartUpdated();
}

PrinterPatchSetModel::CgatsResult PrinterPatchSetModel::readCgats(const QString& path, TestChartInfo& chart) {
    const InksOnTrial inks;
    // Recognising the type first keeps a file of another kind apart from a CGATS file that is
    // broken.
    if (CGATSWrapper::findCGATSFileType(path) == CGATSVersion_Unknown)
        return CgatsResult::NotCgats;
    // From here on a result other than Loaded may leave the given chart half filled, so callers
    // should pass one that they can throw away.
    if (const CGATSLoadResult result = CGATSWrapper::loadCGATSFile(path, &chart); result != CGATSLoad_Loaded)
        return result == CGATSLoad_Refused ? CgatsResult::Refused : CgatsResult::Damaged;

    QList<Patch> targets = chart.getTestChartPatches();
    PatchVec(targets).clearMeasurements();
    // The load has set the chart's colour space by now; patches without colours in that space are
    // of no use as targets.
    if (!PatchVec(targets).hasTargetColor(TestChartColorSpaces::convertToYKColorSpace(chart.colorSpace)))
        return CgatsResult::Damaged;
    chart.setCorePatches(targets);
    chart.setTitleString(QFileInfo(path).completeBaseName());
    return CgatsResult::Loaded;
}

// The patches say what the colour space is, whatever the attributes claim.
bool PrinterPatchSetModel::readDocument(const QString& document, TestChartInfo& chart) {
    const InksOnTrial inks;
    if (!CxfWrapper::deSerializeTestChartInfoFromCxf(document, chart, WorkflowModel::getWorkflowType(),
                                                     WorkflowStep_PatchSet))
        return false;
    const PatchVec patches(chart.getTestChartPatches());
    chart.colorSpace = TestChartColorSpaces::convertFromYKColorSpace(patches.targetColorSpace());
    // A space that has no counterpart here comes out as Unset and fails, as do patches without
    // target colours in their own space.
    return chart.colorSpace != TestChartColorSpace_Unset && patches.hasTargetColor(patches.targetColorSpace());
}

bool PrinterPatchSetModel::loadCxfPatchSetFile(const QString& path) {
    Logger::general().message(QStringLiteral("CxF3: import patches from file '%1'").arg(path));
    CxfFile file;
    QStringList groups;
    // Only groups with colours in the workflow's space are wanted; a file that has none counts as
    // not loaded.
    if (!file.open(path) || !file.read() || !file.findColors({engineSpace()}, groups) || groups.isEmpty())
        return false;
    QString group = groups.first();
    if (groups.size() > 1) {
        // A load may run under a waiting cursor, and the user has to choose in a dialog here.
        // Cancelling it returns false, just like a bad file.
        const OverrideCursor arrow(Qt::ArrowCursor);
        if (!CxfWrapper::pickCxfObjectType(groups, RefraxSDKWrapper::getColorSpaceName(engineSpace()), group))
            return false;
    }
    QList<Patch> patches;
    if (!file.getTargetColors(group, engineSpace(), patches) || patches.isEmpty())
        return false;
    // A copy, which keeps whatever the file doesn't state. All that can fail lies above, so the
    // model's chart changes only for a good file.
    TestChartInfo loaded(_chart);
    fillChart(loaded, file, group, patches);
    loaded.setTitleString(QFileInfo(path).completeBaseName());
    takeChart(loaded);
    // Needs the chart in its place, because it reads the inks from there, and must precede the
    // signal, so that views draw the new display colours.
    updateCMYKPlusN();
    emit sgUpdateView();
    return true;
}

// What its maker says of the patches; the layout isn't theirs.
void PrinterPatchSetModel::fillChart(TestChartInfo& chart, const CxfFile& file, const QString& group,
                                     QList<Patch> patches) {
    const InksOnTrial inks;
    AttributeMap stated = file.getCustomAttributes();
    // Only the ink limit and the attributes that begin with PLUS_ pass; everything else the file
    // claims is removed before the chart sees it.
    stated.removeIf([](const AttributeMap::iterator& attribute) {
        return attribute.key() != TestChartInfo::INK_LIMIT && !attribute.key().startsWith(QLatin1String("PLUS_"));
    });
    const QStringList names = file.getExtraInkNames(group);
    // An object apart from the chart, as the loop overwrites the chart's slots. If the file names
    // Green, Orange and the chart has Orange, Green, slot 2 still finds Orange here after slot 1
    // has become Green.
    const PlusNColorInfo known(chart.plusNColorInfo());
    // Slots count from 1 and names from 0, so names[0] goes to slot 1. Names beyond InkCount are
    // ignored.
    for (int ink = 1; ink <= std::min<int>(names.size(), PlusNColorInfo::InkCount); ++ink)
        chart.setPlusNColor(ink, inkNamed(names[ink - 1], ink, known));
    chart.colorSpace = WorkflowModel::getColorSpace();
    numberAnew(patches);
    takeDocumentChart(chart, patches, stated, WorkflowModel::getWorkflowType(), WorkflowStep_PatchSet);
}

bool PrinterPatchSetModel::loadTestChartInfoFromProfile(const QString& path) {
    emit sgAnimateUpdate(_step);
    const QString document = CxfWrapper::getCxfStringFromProfile(path);
    // A profile without an embedded document gives an empty text and fails before the subclass is
    // asked to read it.
    return !document.isEmpty() && deSerializeAndUpdate(document, QFileInfo(path).fileName());
}

// --- Saving

bool PrinterPatchSetModel::savePatchSet(const QString& path, const QString& filter) {
    // Cleared at each start, so that wasSaveGivenUp speaks of the latest save only.
    _wasSaveGivenUp = false;
    if (path.isEmpty())
        return Logger::general().fail(QStringLiteral("Empty patch set path"));
    const QString formerTitle = getTitleString();
    // Kept because writeDocument sets the grid of the model's own chart to zero.
    const QSize grid(_chart.getNumberColumns(), _chart.getNumberRows());
    _chart.setTitleString(QFileInfo(path).completeBaseName());
    // The flag is set during write, so it has to be looked at afterwards. A save that was given up
    // counts as not saved, whatever write returned.
    const bool isSaved = write(path, filter) && !_wasSaveGivenUp;
    // Put back after success and failure alike, whereas the title returns to the former one only
    // when nothing was saved.
    setGrid(grid); // measurements may lie on it
    if (isSaved)
        Logger::general().message("Saved Patch Set: " + path);
    else
        _chart.setTitleString(formerTitle);
    return isSaved;
}

bool PrinterPatchSetModel::write(const QString& path, const QString& filter) {
    const auto names = [&filter](const char* word) { return filter.contains(word, Qt::CaseInsensitive); };
    if (names("*.pxf") || names("*.cxf"))
        return writeDocument(path);
    bool isWritten = false;
    if (names("CGATS")) {
        TestChartInfo copy(_chart); // measurements may lie on the chart's own places
        // Places are asked for with Gamutsmith5, or when the first patch has a row of 0 or more.
        // value(0) also copes with an empty list, giving a default patch.
        layOutForCgats(copy, names("Gamutsmith5") || copy.getTestChartPatches().value(0).location().row >= 0);
        // The writer gets the flag's address, so that it can report a user who gave up.
        isWritten = CGATSWrapper::saveCGATSTestChart(path, copy, filter, &_wasSaveGivenUp);
    } else if (names("(TDT)")) {
        isWritten = TabDelimitedFileDialog(_chart, {_chart.colorSpace}, QApplication::activeWindow())
                        .saveTabDelimitedFile(path, &_wasSaveGivenUp);
    }
    // A filter that matches no format arrives here with false and is logged as a failure.
    return isWritten || Logger::general().fail(QStringLiteral("Could not save Patch Set: %1").arg(path));
}

bool PrinterPatchSetModel::writeDocument(const QString& path) {
    // Changes the model's chart, not a copy; savePatchSet restores the grid, so this must be
    // called through it.
    setGrid({0, 0}); // a patch set has no layout
    const QString text = CxfWrapper::serializeTestChartInfoToCxf(_chart, CxFileType_PatchSet);
    if (text.isEmpty())
        return Logger::general().fail(
            QStringLiteral("Could not save file, error serializing to cxf. filename: %1").arg(path));
    return FileUtility::replaceFile(path, text.toUtf8()) == FileUtility::Replaced ||
           Logger::general().fail(QStringLiteral("Could not save file, error opening file. filename: %1").arg(path));
}

// The flag has no name because this version ignores it: the copy loses its grid either way, and
// the model's chart is not touched.
void PrinterPatchSetModel::layOutForCgats(TestChartInfo& copy, bool) const {
    copy.setNumberColumns(0);
    copy.setNumberRows(0);
}

void PrinterPatchSetModel::setGrid(const QSize& grid) {
    // Width stands for columns and height for rows, as savePatchSet packs them.
    _chart.setNumberColumns(grid.width());
    _chart.setNumberRows(grid.height());
}

#include "moc_PrinterPatchSetModel.cpp"

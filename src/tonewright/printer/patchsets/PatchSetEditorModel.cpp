/*
 * Edits a chart of its own by hand and fills it from files. Each edit changes a copy of the patch
 * list and hands it back through one function, which also marks the chart as unsaved. Text, XML
 * and document loads read into a separate chart first, which replaces the present one only if its
 * patches have target colours in its own colour space. A load that succeeds clears the unsaved
 * mark.
 */
#include "printer/patchsets/PatchSetEditorModel.h"

#include "colour/PatchVec.h"
#include "engine/CxfWrapper.h"
#include "files/XMLHueDockFile.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "printer/charts/TabDelimitedFileDialog.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "workflow/WorkflowModel.h"

#include <QApplication>
#include <QFileInfo>

using YKCT::ColorValue;
using YKCT::Patch;

namespace {

// Targets are looked up by the space of the chart that holds the patches, so a loaded chart has to
// be asked with its own and not the present one.
YKColorSpace engineSpaceOf(const TestChartInfo& chart) {
    return TestChartColorSpaces::convertToYKColorSpace(chart.colorSpace);
}

} // namespace

PatchSetEditorModel::PatchSetEditorModel()
    : PatchSetEditorModel(std::make_unique<TestChartInfo>()) {}

// The base takes a reference to the chart, so the chart has to exist before the base is built.
// Moving the pointer into the member leaves the chart where it is, and the reference stays good.
PatchSetEditorModel::PatchSetEditorModel(std::unique_ptr<TestChartInfo> chart)
    : PrinterPatchSetModel(*chart, WorkflowStep_PatchSetEditor)
    , _ownChart(std::move(chart)) {}

// --- The patches

ColorValue* PatchSetEditorModel::target(int patch) const {
    ColorValue* value = nullptr;
    if (patch >= 0 && patch < patchCount())
        chart().getTestChartPatches().at(patch).targetColor(engineSpaceOf(chart()), value);
    return value;
}

void PatchSetEditorModel::edit(const QList<Patch>& patches) {
    setPatches(patches);
    _isEdited = true;
}

// A patch that doesn't exist gives no coordinates, so every channel is refused. The range is
// written as a negated test to refuse NaN too. A value of 101 is accepted for RGB, which goes to
// 255, and refused elsewhere, where 100 is full.
bool PatchSetEditorModel::setValue(int patch, int channel, double value) {
    const double full = chart().colorSpace == TestChartColorSpace_RGB ? 255 : 100;
    QVector<double> values = target(patch) ? target(patch)->coordinates() : QVector<double>();
    if (channel < 0 || channel >= values.size() || !(value >= 0 && value <= full))
        return false;
    values[channel] = value;
    QList<Patch> patches = chart().getTestChartPatches();
    patches[patch] = patchOf(values); // without the colour that it once stood for
    edit(patches);
    return true;
}

// RGB is white at full value, the other spaces without ink: three channels of RGB become 255, 255,
// 255, four ink channels 0, 0, 0, 0. A space without channels adds nothing.
void PatchSetEditorModel::addPatch() {
    const int channels = TestChartColorSpaces::getCoordinateCount(chart().colorSpace);
    if (channels > 0)
        edit(chart().getTestChartPatches() +
             QList{patchOf(QVector<double>(channels, chart().colorSpace == TestChartColorSpace_RGB ? 255 : 0))});
}

// There must be one value for each channel of the chart's space. setValue passes on existing
// coordinates and addPatch asks for the count.
Patch PatchSetEditorModel::patchOf(const QVector<double>& values) const {
    ColorValue* const color = ColorValue::colorValueFactory(engineSpaceOf(chart()));
    color->setCoordinates(values);
    Patch patch;
    patch.addTargetColor(color);
    return patch;
}

// The index has to be that of an existing patch, as removeAt doesn't take others; the same goes
// for both indexes in swapPatches.
void PatchSetEditorModel::removePatch(int patch) {
    QList<Patch> patches = chart().getTestChartPatches();
    patches.removeAt(patch);
    edit(patches);
}

void PatchSetEditorModel::swapPatches(int first, int second) {
    QList<Patch> patches = chart().getTestChartPatches();
    patches.swapItemsAt(first, second);
    edit(patches);
}

// --- Files

bool PatchSetEditorModel::loadPatchSetFile(const QString& path, const QString& filter) {
    if (!beginLoad(path))
        return false;
    // The suffix picks the reader, in upper or lower case; the filter matters for txt alone.
    const QString suffix = QFileInfo(path).suffix().toLower();
    if (suffix == "txt")
        return loadTextFile(path, filter.contains("(TDT)"));
    if (suffix == "cxf") {
        const bool isLoaded = loadCxfPatchSetFile(path);
        // This branch doesn't call adopt itself, so it clears the mark here. A failed load keeps
        // it, as the edits are still there.
        _isEdited = _isEdited && !isLoaded;
        return isLoaded;
    }
    if (suffix == "xml")
        return loadHueDockTestChart(path);
    QString document;
    return CxfWrapper::readCxfString(path, document) &&
           deSerializeAndUpdate(document, QFileInfo(path).completeBaseName());
}

bool PatchSetEditorModel::loadTextFile(const QString& path, bool isTabDelimited) {
    // The readers fill a copy, so the chart stays as it is when they fail or the dialog ends with
    // anything but Loaded.
    TestChartInfo loaded(chart());
    if (!isTabDelimited)
        return readCgats(path, loaded) == CgatsResult::Loaded && adopt(loaded);
    TabDelimitedFileDialog reader(loaded, {}, QApplication::activeWindow());
    if (reader.loadTabDelimitedFile(path, chart(), false) != TabDelimitedFileDialog::Loaded)
        return false;
    loaded.setTitleString(QFileInfo(path).completeBaseName());
    return adopt(loaded);
}

bool PatchSetEditorModel::loadHueDockTestChart(const QString& path) {
    XMLHueDockFile file(TestChartInfo(), &Logger::general());
    if (file.readFile(path) && adopt(file.getTestChartInfo()))
        return true;
    // Also needed when the file was read but adopt refused it: the workflow goes back to the space
    // of the chart that is still here.
    WorkflowModel::setWorkflowType(WorkflowModel::getWorkflowType(), chart().colorSpace); // the reader has set its own
    return Logger::general().fail(QStringLiteral("Error reading HueDock XML file"));
}

bool PatchSetEditorModel::deSerializeAndUpdate(const QString& document, const QString& title) {
    TestChartInfo loaded;
    if (!readDocument(document, loaded))
        return false;
    loaded.setTitleString(title);
    return adopt(loaded);
}

// Loads the file into a model of its own, so this chart and its unsaved mark stay untouched. The
// reader gets this colour space first, because a text load starts from the reader's chart. A
// different number of patches settles it before the targets are compared.
bool PatchSetEditorModel::findsPatchesIn(const QString& path, const QString& filter) const {
    PatchSetEditorModel reader;
    reader.chart().colorSpace = chart().colorSpace;
    return reader.loadPatchSetFile(path, filter) && reader.patchCount() == patchCount() &&
           YKCT::PatchVec(chart().getTestChartPatches())
               .hasEqualTargets(reader.chart().getTestChartPatches(), engineSpaceOf(chart()), 0.1);
}

bool PatchSetEditorModel::adopt(const TestChartInfo& loaded) {
    QList<Patch> patches = loaded.getTestChartPatches();
    if (!YKCT::PatchVec(patches).hasTargetColor(engineSpaceOf(loaded)))
        return false;
    // Has to come before takeChart, which replaces the chart that is compared here.
    if (loaded.colorSpace != chart().colorSpace)
        emit sgColorSpaceChanged(loaded.colorSpace);
    takeChart(loaded);
    onStored();
    showWithInks();
    emit sgUpdateView();
    return true;
}

// An error is shown but undoes nothing: after a load the new patches stay, and adopt still returns
// true.
void PatchSetEditorModel::showWithInks() {
    if (const QString error = updateCMYKPlusN(); !error.isEmpty())
        MessageBox::critical(QApplication::activeWindow(), QStringLiteral("Chromaforge"), error);
}

#include "moc_PatchSetEditorModel.cpp"

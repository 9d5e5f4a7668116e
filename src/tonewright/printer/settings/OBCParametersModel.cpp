/*
 * Creates the gray chart from the measured test chart in a thread, draws and saves it, and records
 * which grays were matched by eye. The thread works on the same chart and record as this class.
 * While _thread is set, grays therefore count as absent, and loading, a second start and the
 * dropping of outdated grays are turned away. finishGrayChart() clears it and lets the views catch
 * up.
 */
#include "printer/settings/OBCParametersModel.h"

#include "colour/PatchVec.h"
#include "engine/EngineCall.h"
#include "files/Cxf3OBCParametersFile.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"

#include <QApplication>

#include <algorithm>

namespace {

// M2 leaves out the ultraviolet part of the light and M0 doesn't, so it takes both to see what
// ultraviolet adds.
bool hasBothConditions(QList<YKCT::Patch> patches) {
    return YKCT::PatchVec(patches).hasMeasurementConditions({IlluminationMode_M0, IlluminationMode_M2});
}

} // namespace

void CreateOBCGreyChartThread::run() {
    // Stays false if the computation breaks off. The signal is sent even then, since
    // finishGrayChart() waits for it.
    bool result = false;
    completed(QStringLiteral("Unknown error while computing the gray chart."),
              [&] { result = TestChartWrapper::generateOBCGrayValues(_chart, _obc); });
    emit sgOBCGreyChartThreadFinished(result);
}

OBCParametersModel::OBCParametersModel(TestChartInfo& chart, OBCInfo& obc)
    : _chart(chart)
    , _obc(obc) {}

OBCParametersModel::~OBCParametersModel() = default;

bool OBCParametersModel::isChartMeasured() const {
    return hasBothConditions(_chart.getTestChartPatches());
}

bool OBCParametersModel::hasWhitePatch() const {
    return YKCT::PatchVec(_chart.getTestChartPatches()).hasTargetWhitePatch(nullptr);
}

bool OBCParametersModel::hasGrays() const {
    // Grays made from other readings than the chart has now don't count, nor do grays that haven't
    // been measured under both conditions.
    return !_thread && _obc.hasGraysOf(_chart.getTestChartPatches()) && hasBothConditions(_obc.getGrayPatches());
}

// A negative index stands for a column without a choice: {-1, 3, -1} has a match to lose, {-1, -1,
// -1} has none.
bool OBCParametersModel::hasUnsavedMatch() const {
    return _isMatchUnsaved && hasGrays() &&
           std::ranges::any_of(_obc.getChosenMunsellIndices(), [](int index) { return index >= 0; });
}

bool OBCParametersModel::mayDropGrays() const {
    if (!hasUnsavedMatch())
        return true;
    // The question may come up under a busy cursor, which would suggest that no answer is
    // expected.
    const OverrideCursor arrow(Qt::ArrowCursor);
    return MessageBox::question(QApplication::activeWindow(), QCoreApplication::applicationName(),
                                tr("The gray patches that you have matched by eye would have to be printed and matched "
                                   "anew.\nDo you want to give them up?"),
                                QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
}

void OBCParametersModel::onTestChartInfoUpdated() {
    // An update now would make views read a record that the thread is still writing.
    // finishGrayChart() sends one later.
    if (!_thread)
        emit sgUpdateView();
}

void OBCParametersModel::onReadingsChanged() {
    // Grays that still fit the readings are kept, so a mere reload of the same numbers doesn't
    // cost the user a printed chart.
    if (_thread || !_obc.isGrayPatchesAvailable() || _obc.hasGraysOf(_chart.getTestChartPatches()))
        return;
    _obc.dropGrays();
    emit sgUpdateView();
}

// --- The grey chart

void OBCParametersModel::setGlossLevel(GlossLevel level) {
    // Setting the same level again must not drop the grays, which are valid for one level only.
    if (level == _obc.getGlossLevel())
        return;
    _obc.setGlossLevel(level);
    _obc.dropGrays();
    emit sgUpdateView();
}

void OBCParametersModel::chooseRow(int column, int row) {
    _obc.chooseRow(column, row);
    _isMatchUnsaved = true;
    emit sgChoiceChanged();
}

void OBCParametersModel::createGrayChart() {
    if (_thread)
        return;
    // Set before the signals go out, so that views asking for grays are told there are none. The
    // connection is made before the start, so that the end can't be missed.
    _thread = std::make_unique<CreateOBCGreyChartThread>(_chart, _obc);
    connect(_thread.get(), &CreateOBCGreyChartThread::sgOBCGreyChartThreadFinished, this,
            &OBCParametersModel::finishGrayChart);
    emit sgRunProgressTimer(true);
    emit sgUpdateView();
    _thread->start();
}

void OBCParametersModel::finishGrayChart(bool result) {
    // Cleared first, because hasGrays() says no as long as the thread is there, and the views ask
    // again on the signals below.
    _thread.reset();
    emit sgRunProgressTimer(false);
    emit sgUpdateProgressValue(-1);
    emit sgUpdateView();
    emit sgOBCGreyChartThreadFinished(result);
}

// Both the picture and the saved files begin here, so they show the present grays and title. The
// extra inks are set only once the chart has been laid out.
bool OBCParametersModel::layOut() {
    _obc.setTitleString(_chart.getTitleString());
    return _generator.initializeOBCChart(_obc) && _generator.setExtraInks(_chart);
}

QPixmap OBCParametersModel::createChartImage(int height) {
    if (!layOut())
        return {};
    // The width follows from the paper: 210 by 297 at a height of 1000 gives 707.
    const double shape = _generator.getAbsolutePaperWidth() / _generator.getAbsolutePaperHeight();
    Logger::general().message(
        QStringLiteral("New OBC gray chart generated. Patch Count: %1").arg(_obc.getGrayPatches().size()));
    return _generator.render(1, qRound(height * shape), height);
}

int OBCParametersModel::saveChartImages(const QString& path, TestChartImageFileFormat format) {
    // 0 also when the chart can't be laid out.
    return layOut() ? _generator.saveTestChart(path, format) : 0;
}

// --- Documents

bool OBCParametersModel::deSerializeAndUpdate(Cxf3OBCParametersFile* document) {
    // Refused during a computation, because loading would replace the chart and record that the
    // thread is using. The signals go out only after a successful load.
    if (_thread || !document || !document->load(_chart, _obc))
        return false;
    emit sgAnimateUpdate(WorkflowStep_OBC);
    emit sgTestChartInfoUpdated();
    emit sgUpdateView();
    return true;
}

bool OBCParametersModel::loadMeasurementFileWithOBC(const QString& path) {
    eCxfReleasedVersion release = CxfRelease_None;
    // The document is a temporary that lives to the end of the whole expression, so the bare
    // pointer stays valid during the call.
    return deSerializeAndUpdate(Cxf3OBCParametersFile::readFactory(path, release).get()) ||
           Logger::general().fail(
               QStringLiteral("OBCParametersModel::loadMeasurementFileWithOBC(): CxF load failed. File: %1").arg(path));
}

bool OBCParametersModel::loadOBCFromProfile(const QString& path) {
    eCxfReleasedVersion release = CxfRelease_None;
    return deSerializeAndUpdate(Cxf3OBCParametersFile::readProfileFactory(path, release).get()) ||
           Logger::general().fail(QStringLiteral("Failed to deSerialize and update from profile: %1").arg(path));
}

bool OBCParametersModel::saveMeasurementFileWithOBC(const QString& path) {
    // Chart and record go into one document, as loading expects to fill both from it.
    return Cxf3OBCParametersFile::factory(path, CxfRelease_1_1)->save(_chart, _obc);
}

#include "moc_OBCParametersModel.cpp"

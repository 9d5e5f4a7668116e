/*
 * Collects spot colours from CxF files or dropped colours and shows them as patches. The view
 * passes a chosen or dropped source to the model, which has it converted with the target profile
 * and appends the result to its chart. The model then emits sgPatchesChanged, on which the view
 * redraws itself and hands name and patches on through sgViewPatchesChanged. If the conversion
 * fails, the chart stays as it is and the view tells the user.
 */
#include "patches/SpotColorPatchSet.h"

#include "engine/CxfWrapper.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "records/TestChartInfo.h"
#include "ui_SpotColorPatchSetForm.h"
#include "widgets/Pictures.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileDialog>

// --- The patches

SpotColorPatchSetModel::SpotColorPatchSetModel()
    : _chart(std::make_unique<TestChartInfo>()) {}

// Defaulted here and not in the header, because unique_ptr needs the complete TestChartInfo to
// delete it.
SpotColorPatchSetModel::~SpotColorPatchSetModel() = default;

void SpotColorPatchSetModel::setTargetColorProfilePath(const QString& path) {
    BasePatchSetModel::setTargetColorProfilePath(path);
    _chart->setOptimizeProfile(path);
}

YKCT::PatchList_t& SpotColorPatchSetModel::getPatches() {
    // The chart's own list and no copy: what a caller changes in it changes the set, without a
    // signal.
    return _chart->getSpotPatches();
}

void SpotColorPatchSetModel::setPatches(const YKCT::PatchList_t& patches, const QString& name) {
    // The chart comes first, so that whatever the base class does next finds the new patches
    // through getPatches().
    _chart->setSpotColorPatches(patches);
    BasePatchSetModel::setPatches(patches, name);
}

void SpotColorPatchSetModel::clearPatchSet(bool notify) {
    // Emptied before the base class gets to notify, so that a listener doesn't read the old
    // patches.
    _chart->clearSpotColorPatches();
    BasePatchSetModel::clearPatchSet(notify);
}

bool SpotColorPatchSetModel::appendSpotColorsFromFile(const QString& path) {
    YKCT::PatchList_t patches;
    // The patches go into a local list first, so a failed conversion can't leave half of a file in
    // the chart.
    if (CxfWrapper::colorsToDeviceFromCxf(_targetColorProfilePath, path, patches))
        return take(patches, QFileInfo(path).completeBaseName());
    return fail(QStringLiteral("Error loading patch file : %1").arg(path));
}

bool SpotColorPatchSetModel::appendSpotColors(const QVector<_YKColor*>& colors) {
    YKCT::PatchList_t patches;
    if (CxfWrapper::colorsToDeviceFromYKColorRef(colors, _targetColorProfilePath, patches))
        return take(patches, tr("Spot Colors"));
    return fail(QStringLiteral("Error loading spot patches"));
}

bool SpotColorPatchSetModel::take(const YKCT::PatchList_t& patches, const QString& name) {
    _chart->appendSpotColors(patches);
    // The patches add up but the name is replaced: after two files the set holds the colours of
    // both under the name of the second.
    _name = name;
    emit sgPatchesChanged();
    return true;
}

bool SpotColorPatchSetModel::fail(const QString& reason) {
    // Drops the name though patches taken earlier stay, and emits nothing, so the view isn't
    // redrawn. Returns false for the callers to pass on.
    _name.clear();
    Logger::general().error(sourceLocation(), reason);
    return false;
}

// --- The view

SpotColorPatchSetView::SpotColorPatchSetView(SpotColorPatchSetModel* model, QWidget* parent)
    : BasePatchSetView(parent)
    , ui(std::make_unique<Ui::SpotColorPatchSetForm>())
    , _model(model) {
    ui->setupUi(this);
    ui->label->setPixmap(Pictures::load(QStringLiteral(":/DropSpotHint_144x39.png")));
    setColorScene(new QGraphicsScene(this), ui->_spotPatchView);
    ui->_spotStackWidget->setCurrentWidget(ui->_spotDropHint);
    connect(_model, &BasePatchSetModel::sgPatchesChanged, this, &SpotColorPatchSetView::onUpdateView);
}

SpotColorPatchSetView::~SpotColorPatchSetView() = default;

YKCT::PatchList_t& SpotColorPatchSetView::getTestChartPatches() {
    return _model->getPatches();
}

void SpotColorPatchSetView::showEvent(QShowEvent* event) {
    BasePatchSetView::showEvent(event);
    ui->_removeSpotBtn->setEnabled(!_model->getPatches().isEmpty());
}

void SpotColorPatchSetView::resizeView() {
    fitScene(ui->_spotPatchView);
}

void SpotColorPatchSetView::onUpdateView() {
    const bool hasPatches = !_model->getPatches().isEmpty();
    drawPatches(ui->_spotPatchView);
    ui->_spotStackWidget->setCurrentWidget(hasPatches ? ui->_spotDropDisplay : ui->_spotDropHint);
    ui->_removeSpotBtn->setEnabled(hasPatches);
    // Must follow the drawing, as it fits the view to what the scene now holds.
    resizeView();
    emit sgViewPatchesChanged(_model->name(), _model->getPatches());
}

void SpotColorPatchSetView::on__loadSpotBtn_clicked(bool) {
    if (_lastFolder.isEmpty())
        _lastFolder = WorkspaceUtilities::getSpotColorsFolder();
    const QString path =
        QFileDialog::getOpenFileName(this, tr("Select a CxF File"), _lastFolder, tr("CxF Library (*.cxf )"));
    // Cancelling forgets the folder, so the next dialog opens in the workspace's spot colour
    // folder again.
    _lastFolder = path.isEmpty() ? QString() : QFileInfo(path).canonicalPath();
    if (!path.isEmpty())
        setSpotColorsFromFile(path);
}

void SpotColorPatchSetView::on__removeSpotBtn_clicked(bool) {
    _model->clearPatchSet(true);
}

void SpotColorPatchSetView::on__spotDropAreaWidget_filesDropped(QStringList& files) {
    // Of several dropped files only the first is loaded.
    if (!files.isEmpty())
        setSpotColorsFromFile(files.first());
}

void SpotColorPatchSetView::on__spotDropAreaWidget_colorsDropped(QVector<_YKColor*>& colors) {
    if (!_model->appendSpotColors(colors))
        MessageBox::information(this, tr("Error"), tr("Unable to extract color(s)"));
}

void SpotColorPatchSetView::setSpotColorsFromFile(const QString& path) {
    const bool isLoaded = [&] {
        // Lives only inside the lambda, so that the wait cursor is gone before a message box
        // opens.
        const OverrideCursor wait(Qt::WaitCursor);
        return _model->appendSpotColorsFromFile(path);
    }();
    if (!isLoaded)
        MessageBox::information(this, tr("Error"),
                                tr("Unable to extract color(s) from file %1").arg(QFileInfo(path).fileName()));
}

#include "moc_SpotColorPatchSet.cpp"

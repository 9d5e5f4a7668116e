/*
 * Shows the model's record on the page and carries the user's choices back to it. After a choice
 * the controls are refilled from the record, so the page keeps no copy that could drift;
 * updateUIControls does this, and onUpdateView also draws the chart when it can be seen. The greys
 * are computed in the model, which reports through sgUpdateView and sgOBCGreyChartThreadFinished.
 * A document replaces what is there, so unsaved work is asked about before it is loaded, and
 * sgMeasurementsStored names its file only after success.
 */
#include "printer/settings/OBCParametersView.h"

#include "foundation/FileUtility.h"
#include "printer/settings/OBCParametersModel.h"
#include "printer/settings/SettingsPage.h"
#include "ui_OBCParametersForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/PageFiles.h"
#include "widgets/ShownColors.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>
#include <QShowEvent>

using namespace SettingsPage;

namespace {

constexpr int pictureHeight = 1000; // pixels

// The colour space is read at each call, so the folder follows the active workflow.
QString folder() {
    return WorkspaceUtilities::getOBCParametersPath(ActiveWorkflow::colorSpace);
}

// A title is free text, so it has to be made fit for a file name first.
QString proposedName(const TestChartInfo& chart) {
    QString name = chart.getTitleString().isEmpty() ? OBCParametersView::tr("My gray chart") : chart.getTitleString();
    return FileUtility::getInstance()->legalFileName(name);
}

} // namespace

OBCParametersView::OBCParametersView(OBCParametersModel* model, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::OBCParametersForm>())
    , _model(model)
    , _scene(new GrayChartScene(this)) {
    // setupUi also connects the slots named on__..._activated and on__..._clicked by the object
    // names in the form. Renaming either side breaks the link without a compile error.
    ui->setupUi(this);
    ui->_grayChartView->setScene(_scene);
    // fitInView scales to the viewport, whose resizing this widget would not hear of without the
    // filter.
    ui->_grayChartView->viewport()->installEventFilter(this);
    keepColorsTrue(*this, [this] { onUpdateView(); });
    fill<GlossLevel>(ui->_glossComboBox, {{GlossLevel_HighGloss, tr("High Gloss")}, {GlossLevel_Matte, tr("Matte")}});
    fill<OBCGrayChartType>(ui->_grayChartTypeComboBox, {{OBCGrayChartType_Reference, tr("Reference color chart")},
                                                        {OBCGrayChartType_Standards, tr("OBC gray standards")}});

    // Key -1 is the model's "no row". QMap sorts by key, so it stands ahead of row 0 and its
    // letter.
    QMap<int, QString> rows{{-1, tr("None")}};
    for (int row = 0; row < OBCInfo::RowCount; ++row)
        rows[row] = GrayChartScene::letterOf(row);
    // The position in this list is the column number given to the model: 0 is _N8ComboBox, 3 is
    // _N35ComboBox. Reordering it would file choices under the wrong column.
    _rowChoices = {ui->_N8ComboBox, ui->_N65ComboBox, ui->_N5ComboBox, ui->_N35ComboBox};
    for (int column = 0; column < _rowChoices.size(); ++column) {
        fill(_rowChoices[column], rows);
        // QComboBox sends activated for a user's pick, not when code changes the index, so
        // refilling the boxes in updateUIControls does not lead back into chooseRow.
        connect(_rowChoices[column], qOverload<int>(&QComboBox::activated), this,
                [this, column] { chooseRow(column, chosen<int>(_rowChoices[column])); });
    }

    connect(ui->_btnCreateGrayChart, &QPushButton::clicked, this, [model] {
        if (model->mayDropGrays())
            model->createGrayChart();
    });
    connect(ui->_choosePatchBtn, &QPushButton::toggled, this, &OBCParametersView::updateUIControls);
    connect(_scene, &GrayChartScene::sgGrayPatchLetterClicked, this, &OBCParametersView::onGrayPatchLetterClicked);
    connect(model, &OBCParametersModel::sgUpdateView, this, &OBCParametersView::onUpdateView);
    connect(model, &OBCParametersModel::sgOBCGreyChartThreadFinished, this,
            &OBCParametersView::onOBCGreyChartThreadFinished);
}

// Defined here because unique_ptr needs the complete form class to delete it, and the header only
// declares that class.
OBCParametersView::~OBCParametersView() = default;

// --- What is shown

void OBCParametersView::showEvent(QShowEvent* event) {
    // onUpdateView leaves out the picture while the page is hidden, so it is caught up here.
    // Spontaneous events come from the window system, as when a minimised window returns; Qt
    // counts the page as visible all that time, so nothing was missed.
    QWidget::showEvent(event);
    if (!event->spontaneous())
        onUpdateView();
}

// Only listens: the base class's answer is passed on, so the viewport still handles its own
// resize.
bool OBCParametersView::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::Resize)
        fitScene();
    return QWidget::eventFilter(watched, event);
}

// The scale holds for one size of viewport and scene, so this must run again after either changes.
void OBCParametersView::fitScene() {
    ui->_grayChartView->fitInView(_scene->sceneRect(), Qt::KeepAspectRatio);
}

// The controls come first and in any case, because the workflow step is marked there even while
// the page is hidden.
void OBCParametersView::onUpdateView() {
    updateUIControls();
    if (!_model->hasGrays() || !isVisible())
        return;
    ui->_chartLabel->setPicture(_model->createChartImage(pictureHeight));
    _scene->showGrays(_model->getOBCInfo());
    fitScene();
}

// Also undoes a refused choice: the box goes back to the value that the record still has.
void OBCParametersView::updateUIControls() {
    const OBCInfo& obc = _model->getOBCInfo();
    const bool isBusy = _model->isCreatingGrayChart(), isReady = _model->hasGrays();
    const bool isMeasured = _model->isChartMeasured();
    select(ui->_glossComboBox, obc.getGlossLevel());
    select(ui->_grayChartTypeComboBox, obc.grayChartType);
    for (int column = 0; column < _rowChoices.size(); ++column)
        select(_rowChoices[column], obc.chosenRow(column));
    _scene->showChoices(obc);

    ui->_controlWidget->setDisabled(isBusy);
    ui->_btnCreateGrayChart->setEnabled(isMeasured);
    for (QWidget* const control : QList<QWidget*>{ui->matchingWidget, ui->_selectorWidget, ui->_btnSaveAs})
        control->setEnabled(isReady);
    // This relies on the order of the enum: charts in colour spaces after CMYK can be saved as
    // images but not printed from here.
    ui->_btnPrint->setEnabled(isReady && _model->chart().colorSpace <= TestChartColorSpace_CMYK);

    // Being busy goes before being measured. The text is set in any case but seen only while no
    // greys are ready.
    ui->_hintLabel->setText(isBusy       ? tr("The gray patches are being computed.")
                            : isMeasured ? tr("Click the button on the left to compute the gray patches.")
                                         : tr("Measure the test chart with M0 and M2 first."));
    if (!isReady)
        ui->_chartStack->setCurrentWidget(ui->_hintLabel);
    else if (ui->_choosePatchBtn->isChecked())
        ui->_chartStack->setCurrentWidget(ui->_grayChartView);
    else
        ui->_chartStack->setCurrentWidget(ui->_chartLabel);
    // The step loses its green while greys are being computed, since hasGrays is false then, even
    // if a match was chosen before.
    emit sgWorkflowStepSetGreen(WorkflowStep_OBC, isReady && obc.isMunsellIndexValid());
}

// --- Choices

void OBCParametersView::on__glossComboBox_activated(int) {
    // Picking the level that is already set asks nothing. After a refusal the box must be put
    // back, which the else branch does.
    const auto level = chosen<GlossLevel>(ui->_glossComboBox);
    if (level != _model->getOBCInfo().getGlossLevel() && _model->mayDropGrays())
        _model->setGlossLevel(level);
    else
        updateUIControls();
}

void OBCParametersView::on__grayChartTypeComboBox_activated(int) {
    _model->getOBCInfo().onGrayChartUpdated(chosen<OBCGrayChartType>(ui->_grayChartTypeComboBox));
    // Updating the controls would not be enough, as the chart itself has to be drawn for the new
    // type.
    onUpdateView();
}

void OBCParametersView::onOBCGreyChartThreadFinished(bool result) {
    if (!result && _model->hasWhitePatch()) // its lack has been told
        WorkFlow::msgError(tr("The gray chart could not be created."));
}

// Turns the letter back into the row number, the reverse of letterOf, and then goes the same way
// as the boxes.
void OBCParametersView::onGrayPatchLetterClicked(const QString& letter, OBCColumnIndex column) {
    chooseRow(column, GrayChartScene::rowOf(letter));
}

// The boxes and the marks in the scene are both refilled from the record, so each follows a choice
// made in the other.
void OBCParametersView::chooseRow(int column, int row) {
    _model->chooseRow(column, row);
    updateUIControls();
}

// --- The printed page

bool OBCParametersView::saveImage(const QString& path) {
    // The model returns the number of files, so 0 counts as a failure too.
    if (attempt([&] { return _model->saveChartImages(path, TestChartImageFileFormats::formatOfFile(path)) > 0; }))
        return true;
    WorkFlow::msgError(tr("Unable to save images to %1.").arg(path));
    return false;
}

void OBCParametersView::on__btnPrint_clicked() {
    const QString path = FileUtility::getTemporaryPath() + "graychart.tif";
    if (saveImage(path))
        _printer.print({path}, _model->chart().colorSpace, PaperOrientation_Portrait, _model->chart().printerName);
}

void OBCParametersView::on__btnSaveAs_clicked() {
    const QStringList filters = TestChartImageFileFormats::nameFiltersForColorspace(_model->chart().colorSpace);
    const QString path = PageFiles::askToSaveAs(this, tr("Save gray chart image as"), ImageFolder::path(),
                                                proposedName(_model->chart()), filters.join('\n'))
                             .path;
    // An empty path means that the user cancelled. The folder is remembered only once the images
    // are written.
    if (!path.isEmpty() && saveImage(path))
        ImageFolder::keepThatOf(path);
}

// --- Files

void OBCParametersView::onMeasurementDropped(const QString& path) {
    // The workflow is tested first, so a file dropped in another one raises no question about
    // unsaved work.
    if (ActiveWorkflow::type != WorkflowType_PrinterProfileOBC || !mayLoseUnsavedWork())
        return;
    if (!attempt([&] { return _model->loadMeasurementFileWithOBC(path); }))
        return WorkFlow::msgError(tr("Please load a measurement file containing M0 and M2 measurements"));
    emit sgMeasurementsStored(path);
    if (offerCopy(folder(), path))
        emit sgRebuildAssetView(ActiveWorkflow::type);
}

// Unlike a measurement file, a profile is not offered for copying into the folder of OBC data.
void OBCParametersView::onProfileDropped(const QString& path) {
    if (!isUsableProfile(path) || !mayLoseUnsavedWork())
        return;
    if (!attempt([&] { return _model->loadOBCFromProfile(path); }))
        return WorkFlow::msgError(tr("Cannot load OBC measurement data from profile."));
    emit sgMeasurementsStored(path);
}

void OBCParametersView::onImportButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_OBC)
        return;
    const QString path = PageFiles::askToOpen(this, tr("Load OBC data"), folder(), tr("OBC Data (*.oxf)"));
    // From here on the file is treated as if dropped, so the question about unsaved work comes
    // after the file was chosen.
    if (!path.isEmpty())
        onMeasurementDropped(path);
}

void OBCParametersView::onSaveButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_OBC)
        return;
    if (!_model->hasGrays()) // the file could not be read again
        return WorkFlow::msgWarning(tr("Create the gray chart before saving."));
    const QString path = PageFiles::askToSave(this, tr("Save OBC data"), folder(), proposedName(_model->chart()),
                                              tr("OBC Data (*.oxf)"));
    if (path.isEmpty())
        return;
    if (!attempt([&] { return _model->saveMeasurementFileWithOBC(path); }))
        return WorkFlow::msgError(tr("Cannot save OBC data to %1.").arg(path));
    emit sgMeasurementsStored(path);
    emit sgRebuildAssetView(ActiveWorkflow::type);
}

#include "moc_OBCParametersView.cpp"

/*
 * Shows a patch set as an editable table and passes each edit, move, import and save on to the
 * PatchSetEditorModel, which holds the patches. Row n of the table is patch n of the model, so
 * adding, deleting and moving have to change both sides in step. Changes of the whole set go
 * through onUpdateView, which builds the table anew, while small ones call updateRow for the rows
 * concerned. The flag _isFilling tells the view's own writing into cells from the user's typing.
 * Loading a file or choosing another colour space in the list first asks whether unsaved work may
 * be lost.
 */
#include "printer/patchsets/PatchSetEditorView.h"

#include "engine/RefraxSDKWrapper.h"
#include "foundation/MessageBox.h"
#include "foundation/NumberText.h"
#include "foundation/OverrideCursor.h"
#include "printer/patchsets/PatchSetEditorModel.h"
#include "ui_PatchSetEditorForm.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "widgets/PageFiles.h"
#include "widgets/Pictures.h"
#include "widgets/ShownColors.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QFileInfo>
#include <QScopedValueRollback>
#include <QShowEvent>

namespace {

// The swatch takes column 0, so channel n stands in column n + 1: green, channel 1 of an RGB set,
// is in column 2.
constexpr int SwatchColumn = 0, FirstValueColumn = 1;

// By colour space
constexpr const char* colorSpacePictures[] = {
    ":/z5g2style/LandingPage/Colorspace-RGB-93x10.png",     ":/z5g2style/LandingPage/Colorspace-CMYK-93x10.png",
    ":/z5g2style/LandingPage/Colorspace-CMYK1-93x10.png",   ":/z5g2style/LandingPage/Colorspace-CMYK12-93x10.png",
    ":/z5g2style/LandingPage/Colorspace-CMYK123-93x10.png", ":/z5g2style/LandingPage/Colorspace-CMYK1234-93x10.png",
};

QString productName() {
    return Customization::instance()->productName();
}

// The folder follows the colour space of the workflow, not that of the chart; onColorSpaceChanged
// sets both to the same value.
QString patchSetFolder() {
    return WorkspaceUtilities::getPatchSetPath(WorkflowModel::getColorSpace());
}

} // namespace

PatchSetEditorView::PatchSetEditorView(PatchSetEditorModel* model, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::PatchSetEditorForm>())
    , _model(model) {
    using View = PatchSetEditorView;
    ui->setupUi(this);
    ui->_colorSpaceIndicatorWidget->setModel(model);
    // A swatch cell stores a finished display colour, so the callback has to compute each one
    // anew.
    keepColorsTrue(*this, [this] {
        for (int row = 0; row < ui->tableWidget->rowCount(); ++row)
            updateRow(row);
    });
    // The index in this list is cast to a TestChartColorSpace and back, so an entry out of order
    // would choose the wrong space.
    ui->cbColorSpace->addItems(TestChartColorSpaces::getColorSpaceStrings().values()); // in the order of their numbers

    connect(model, &PatchSetEditorModel::sgColorSpaceChanged, this, &View::onColorSpaceChanged);
    connect(model, &PatchSetEditorModel::sgUpdateView, this, &View::onUpdateView);
    // QComboBox sends activated only for a choice by the user, so setCurrentIndex in
    // onColorSpaceChanged doesn't lead back here.
    connect(ui->cbColorSpace, qOverload<int>(&QComboBox::activated), this, [this](int index) {
        const TestChartColorSpace former = _model->chart().colorSpace;
        if (index == former) // a look into the list costs nobody their patches
            return;
        // The list already shows the new entry when the question comes, so after a refusal it is
        // set back to the former one.
        if (mayLoseUnsavedWork())
            onColorSpaceChanged(TestChartColorSpace(index));
        else
            ui->cbColorSpace->setCurrentIndex(former);
    });
    // The column titles carry the names of the extra inks, so another ink needs the whole table
    // built anew and not just new swatches.
    connect(ui->_colorSpaceIndicatorWidget, &InkSetupPanel::sgInkChanged, this, [this] {
        _model->showWithInks();
        onUpdateView();
    });
    // The table sends this for changes by code as well, which onCellChanged sorts out by
    // _isFilling.
    connect(ui->tableWidget, &QTableWidget::cellChanged, this, &View::onCellChanged);
    // Queued, since the table is still on its way to the cell.
    connect(ui->tableWidget, &QTableWidget::currentCellChanged, this, &View::onCurrentCellChanged,
            Qt::QueuedConnection);
    // The table would select nothing: its rows are no selection of single cells.
    connect(ui->tableWidget->verticalHeader(), &QHeaderView::sectionPressed, this,
            [this](int row) { ui->tableWidget->setCurrentCell(row, FirstValueColumn); });
    connect(ui->_btnAddPatch, &QAbstractButton::clicked, this, &View::addPatch);
    connect(ui->_btnDeletePatch, &QAbstractButton::clicked, this, &View::deletePatch);
    connect(ui->_btnClearPatches, &QAbstractButton::clicked, this, &View::clearPatches);
    connect(ui->_btnMoveUp, &QAbstractButton::clicked, this, [this] { movePatch(-1); });
    connect(ui->_btnMoveDown, &QAbstractButton::clicked, this, [this] { movePatch(1); });
}

// Defined here because the unique_ptr needs the complete Ui::PatchSetEditorForm to delete it, and
// the header only declares that class.
PatchSetEditorView::~PatchSetEditorView() = default;

void PatchSetEditorView::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Spontaneous events come from the window system, for example when a minimised window is
    // restored. They must not empty the page.
    if (event->spontaneous())
        return;
    // Otherwise the page starts empty in the workflow's colour space. A value below RGB is raised
    // to RGB, since the space serves as an index for the list and the pictures.
    if (_model->isUnsaved()) // the user has never left it
        onUpdateView();
    else
        onColorSpaceChanged(std::max(WorkflowModel::getColorSpace(), TestChartColorSpace_RGB));
}

// Empties the page and sets it up for a colour space. No question is asked here, so a caller with
// unsaved patches has to ask first. Workflow and chart both get the new space before anything is
// shown, because the titles, the ink panel and the file dialogs depend on it.
void PatchSetEditorView::onColorSpaceChanged(TestChartColorSpace space) {
    WorkflowModel::setWorkflowType(WorkflowType_PatchSetEditor, space);
    _model->chart().colorSpace = space;
    _model->chart().setTitleString({}); // that of the former set
    _model->setPatches({});
    _model->showWithInks();
    ui->cbColorSpace->setCurrentIndex(space);
    // The space is used as an index without a check, so each colour space that can get here needs
    // its entry in colorSpacePictures.
    ui->lblColorSpacePixmap->setPixmap(Pictures::load(colorSpacePictures[space]));
    ui->_colorSpaceIndicatorWidget->setVisible(PatchSetEditorModel::isCMYKplusNColorSpace());
    ui->_colorSpaceIndicatorWidget->showColorSpace(true);
    onUpdateView();
    emit sgRebuildAssetView(WorkflowType_PatchSetEditor);
}

// --- The table

QStringList PatchSetEditorView::columnTitles() const {
    if (_model->chart().colorSpace == TestChartColorSpace_RGB)
        return {" ", tr("Red"), tr("Green"), tr("Blue")};
    QStringList titles{" ", tr("Cyan"), tr("Magenta"), tr("Yellow"), tr("Black")};
    // Ink numbers start at 1. With two extra inks there are seven titles: the blank one, the four
    // process colours and the two names.
    for (int ink = 1; ink <= PatchSetEditorModel::extraInkCount(); ++ink)
        titles += _model->getPlusNColor(ink).getName();
    return titles;
}

void PatchSetEditorView::onUpdateView() {
    const OverrideCursor wait(Qt::WaitCursor);
    ui->_colorSpaceIndicatorWidget->showInks();
    ui->_titleLabel->setText(_model->getTitleString());
    QTableWidget* const table = ui->tableWidget;
    const QStringList titles = columnTitles();
    // Going down to no rows drops the old cells together with the current one. Delete and the two
    // move buttons therefore go off in onPatchCountChanged until a row is chosen again.
    table->setRowCount(0);
    table->setColumnCount(titles.size());
    table->setHorizontalHeaderLabels(titles);
    // Many inks in a narrow window keep their names, and the table scrolls.
    const bool isWide = PatchSetEditorModel::isCMYKplusNColorSpace();
    // With a precision of 0 the header measures only the visible rows, so the width of the columns
    // doesn't cost more with thousands of patches.
    table->horizontalHeader()->setResizeContentsPrecision(0);
    table->horizontalHeader()->setSectionResizeMode(isWide ? QHeaderView::ResizeToContents : QHeaderView::Stretch);
    table->horizontalHeader()->setStretchLastSection(isWide);
    // This has to come after the call for all sections, which would overwrite the fixed mode of
    // the swatch column.
    table->horizontalHeader()->setSectionResizeMode(SwatchColumn, QHeaderView::Fixed);
    table->setColumnWidth(SwatchColumn, 30);
    table->setRowCount(_model->patchCount());
    for (int row = 0; row < table->rowCount(); ++row)
        updateRow(row);
    onPatchCountChanged();
}

void PatchSetEditorView::updateRow(int row) {
    YKCT::ColorValue* const color = _model->target(row);
    if (!color)
        return;
    // Without the flag each setText would come back through onCellChanged, and the text as
    // displayed would be written into the model as if it had been typed. The former value returns
    // at the end of the scope, also when calls are nested.
    const QScopedValueRollback filling(_isFilling, true);
    const auto cell = [&](int column) {
        // A new table row has no items, so each cell is made when it is first filled and used
        // again afterwards.
        if (!ui->tableWidget->item(row, column))
            ui->tableWidget->setItem(row, column, new QTableWidgetItem);
        return ui->tableWidget->item(row, column);
    };
    // Enabled but neither selectable nor editable, so nobody can type into the swatch.
    cell(SwatchColumn)->setFlags(Qt::ItemIsEnabled);
    cell(SwatchColumn)->setBackground(color->displayRGB(YKCT::ColorValue::currentDisplay()));
    for (int channel = 0; channel < color->coordinates().size(); ++channel)
        cell(FirstValueColumn + channel)->setText(NumberText::plain(color->coordinates()[channel]));
}

void PatchSetEditorView::onPatchCountChanged() {
    const int count = _model->patchCount();
    // The width grows with the digits of the row numbers: 30 up to 99 patches, 34 up to 999 and 38
    // from 1000 on.
    ui->tableWidget->verticalHeader()->setFixedWidth(count < 100 ? 30 : count < 1000 ? 34 : 38);
    activateButtons();
    // The model can change while another page is shown, and this page must not switch the button
    // for that one. The count is sent in either case.
    if (isVisible()) // the button serves all pages
        emit sgEnableSaveButton(count > 0);
    emit sgUpdateMetaInfo(QString::number(count));
}

void PatchSetEditorView::activateButtons() {
    const int row = ui->tableWidget->currentRow();
    ui->_btnDeletePatch->setEnabled(row >= 0);
    ui->_btnClearPatches->setEnabled(_model->patchCount() > 0);
    ui->_btnMoveUp->setEnabled(row > 0);
    // Without a current cell the row is -1, which switches off delete and both moves. With five
    // patches, row 4 is the last and can't move down.
    ui->_btnMoveDown->setEnabled(row >= 0 && row < _model->patchCount() - 1);
}

// What the patch doesn't take gives way to the value that it has.
void PatchSetEditorView::onCellChanged(int row, int column) {
    if (_isFilling)
        return;
    // Text that is no number leaves the model as it was. The result of setValue isn't looked at,
    // because updateRow then shows whatever value the patch really has.
    if (const std::optional<double> value = NumberText::read(ui->tableWidget->item(row, column)->text()))
        _model->setValue(row, column - FirstValueColumn, *value);
    updateRow(row);
}

// The Tab key passes by the swatches, and behind the last value there is a new patch.
void PatchSetEditorView::onCurrentCellChanged(int row, int column, int previousRow, int previousColumn) {
    QTableWidget* const table = ui->tableWidget;
    // In an RGB table with its four columns, Tab goes from cell (2, 3) to (3, 0), and this moves
    // it on to (3, 1). From the last row the table wraps to (0, 0), which is taken as the wish for
    // a new patch. The signal that setCurrentCell sends has column 1, so it triggers nothing
    // further.
    const bool hasWrapped = column == SwatchColumn && previousColumn == table->columnCount() - 1;
    if (hasWrapped && row == previousRow + 1)
        table->setCurrentCell(row, FirstValueColumn);
    else if (hasWrapped && row == 0 && previousRow == table->rowCount() - 1)
        addPatch();
    activateButtons();
}

// --- The buttons

void PatchSetEditorView::addPatch() {
    _model->addPatch();
    // The new patch is the last one, so one more row at the end keeps the table in step and the
    // other rows needn't be filled again.
    const int row = _model->patchCount() - 1;
    ui->tableWidget->setRowCount(row + 1);
    updateRow(row);
    ui->tableWidget->setCurrentCell(row, FirstValueColumn);
    onPatchCountChanged();
}

void PatchSetEditorView::deletePatch() {
    const int row = ui->tableWidget->currentRow();
    if (row < 0)
        return;
    // Model and table lose the same row, and the rows behind it move up on both sides.
    _model->removePatch(row);
    ui->tableWidget->removeRow(row);
    onPatchCountChanged();
}

void PatchSetEditorView::movePatch(int by) {
    // Exchanges the current patch with a neighbour, by being -1 or 1. At row 0 a move up gives -1
    // and does nothing.
    const int from = ui->tableWidget->currentRow(), to = from + by;
    if (from < 0 || to < 0 || to >= _model->patchCount())
        return;
    _model->swapPatches(from, to);
    updateRow(from);
    updateRow(to);
    // The current cell goes along with the patch, so that repeated clicks carry it further.
    ui->tableWidget->setCurrentCell(to, FirstValueColumn);
    activateButtons();
}

void PatchSetEditorView::clearPatches() {
    const QString question =
        tr("This action will remove all patches from the editor.\nAre you sure you want to proceed?");
    if (MessageBox::information(this, productName(), question, QMessageBox::Ok | QMessageBox::Cancel) !=
        QMessageBox::Ok)
        return;
    _model->setPatches({});
    onUpdateView();
}

// --- Files

void PatchSetEditorView::loadPatchSet(const QString& path, const QString& filter) {
    // The workflow is tested first, so that nobody is asked about unsaved work for a file that
    // this page won't load. Dropped files come with an empty filter.
    if (WorkflowModel::getWorkflowType() != WorkflowType_PatchSetEditor || !mayLoseUnsavedWork())
        return;
    if (!_model->loadPatchSetFile(path, filter))
        MessageBox::warning(this, productName(), tr("Cannot load patch set file"));
}

void PatchSetEditorView::onProfileDropped(const QString& path) {
    // The question comes last, since a profile that doesn't fit shouldn't cost the user any
    // patches.
    if (!RefraxSDKWrapper::getInstance()->isProfileValid(path, WorkflowModel::getColorSpace(),
                                                         WorkflowModel::getWorkflowType()) ||
        !mayLoseUnsavedWork())
        return;
    if (whileWaiting([&] { return _model->loadTestChartInfoFromProfile(path); })) {
        _model->chart().setTitleString(QFileInfo(path).completeBaseName());
        ui->_titleLabel->setText(_model->getTitleString());
    } else {
        MessageBox::warning(this, productName(), tr("Cannot load patch set from profile."));
    }
}

void PatchSetEditorView::onLoadInPatchSetEditorPage(const QString& path) {
    // The extension alone decides; whatever isn't a profile by its name is tried as a patch set.
    if (WorkspaceUtilities::hasProfileExtension(path))
        onProfileDropped(path);
    else
        onPatchSetDropped(path);
}

void PatchSetEditorView::onImportButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_PatchSetEditor)
        return;
    const auto file = PageFiles::askToOpenAs(
        this, tr("Select patch set"), patchSetFolder(),
        tr("Patch sets (*.pxf );;CGATS files (*.txt);;Cxf files (*.cxf);;HueDock XML files (*.xml);;"
           "Tab Delimited Text files (TDT) (*.txt)"),
        {});
    // Two of the filters end in .txt, so the path alone can't tell CGATS from tab delimited text
    // and the chosen filter goes along.
    if (!file.path.isEmpty())
        loadPatchSet(file.path, file.filter);
}

void PatchSetEditorView::onSaveButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_PatchSetEditor)
        return;
    // Ends an edit that is still open in the ink panel before the set is written.
    ui->_colorSpaceIndicatorWidget->finishEditing();
    const QString name = ui->_titleLabel->text().isEmpty() ? tr("My patch set") : ui->_titleLabel->text();
    const auto file = PageFiles::askToSaveAs(
        this, tr("Save patch set"), patchSetFolder(), name,
        tr("Patch set files (*.pxf);;Cxf files (*.cxf);;Chromaforge CGATS(*.txt);;Custom CGATS(*.txt);;"
           "Gamutsmith5 CGATS(*.txt);;Tab Delimited Text files (TDT) (*.txt)"));
    if (file.path.isEmpty())
        return;
    if (!_model->savePatchSet(file.path, file.filter)) {
        // False can also mean that the save was given up, which needs no error message.
        if (!_model->wasSaveGivenUp())
            MessageBox::information(this, tr("Error"), tr("Unable to save patch set file."));
        return;
    }
    // The file is read back before the patches count as stored. If it doesn't return them, they
    // stay unsaved, and the page goes on asking before it drops them.
    if (_model->findsPatchesIn(file.path, file.filter))
        _model->onStored();
    else
        MessageBox::information(
            this, productName(),
            tr("%1 can't bring the patches back. They count as unsaved.").arg(QFileInfo(file.path).fileName()));
    ui->_titleLabel->setText(_model->getTitleString());
    // The file has been written in both cases, so the asset view is rebuilt even if the patches
    // still count as unsaved.
    emit sgRebuildAssetView(WorkflowModel::getWorkflowType());
}

#include "moc_PatchSetEditorView.cpp"

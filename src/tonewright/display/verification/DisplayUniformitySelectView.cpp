/*
 * Lets the user choose the display and the grid for a uniformity measurement and hands both to the
 * model. A change can cost earlier measurements, so the handlers ask mayLoseUnsavedWork() before
 * they touch the model, and put the widget back if the answer is no. An accepted change takes the
 * green from the measurement step, and showChoice() then redraws name, profile and patches from
 * the model's record.
 */
#include "display/verification/DisplayUniformitySelectView.h"

#include "analysis/SampleChart.h"
#include "display/verification/DisplayUniformityModel.h"
#include "foundation/Customization.h"
#include "records/DisplaySelector.h"
#include "ui_DisplayUniformitySelectForm.h"
#include "widgets/ColorSample.h"
#include "widgets/FileLists.h"
#include "widgets/Pictures.h"
#include "workflow/UnsavedWorkKeeper.h"

#include <QFileInfo>

DisplayUniformitySelectView::DisplayUniformitySelectView(DisplayUniformityModel& model)
    : ui(std::make_unique<Ui::DisplayUniformitySelectForm>())
    , _model(model) {
    ui->setupUi(this);
    _chart = new SampleChart(ui->reflectionContainerWidget);
    _chart->setEmptyText(tr("Choose a display first."));
    Customization* const edition = Customization::instance();
    ui->lblDisplaySelectIcon->setPixmap(
        Pictures::load(edition->resourceWorkflowPath() + "PhotoButtonDisplayHover.png"));
    QMap<eUniformityGrid, QString> grids;
    edition->uniformityGridChoices(grids);
    for (const eUniformityGrid grid : grids.keys())
        ui->cbGridType->addItem(grids[grid], int(grid));

    connect(ui->cbGridType, qOverload<int>(&QComboBox::activated), this, [this] {
        if (ui->cbGridType->currentIndex() == _grid && _model.record().hasMeasuredColor())
            return; // a look into the list costs nobody their measurements
        // The box already shows the new row here, so a refusal restores the one in _grid.
        // setCurrentIndex() doesn't emit activated, so this handler isn't entered again.
        if (!mayLoseUnsavedWork())
            return ui->cbGridType->setCurrentIndex(_grid);
        _grid = ui->cbGridType->currentIndex();
        _model.setGridType(eUniformityGrid(ui->cbGridType->currentData().toInt()));
        dropMeasurements();
        showChoice();
    });
    // Also comes by itself, whenever the page is shown.
    connect(ui->multipleDisplayWidget, &MultipleDisplaySelectorWidget::displaySelected, this,
            [this](const DisplayInfo& display) {
                // isOther() has to be asked before setDisplaySelected() changes the record. The
                // user is asked only about another display, so showing the page again raises no
                // question.
                if (_model.isOther(display.displayName, display.displayId) && !mayLoseUnsavedWork()) {
                    DisplaySelector::getInstance()->setCurrentDisplayIndex(_model.record().displayIndex);
                    return ui->multipleDisplayWidget->showCurrentDisplay();
                }
                const bool isOther = _model.setDisplaySelected(display.displayName, display.displayId);
                emit sgWorkflowStepSetGreen(WorkflowStep_DisplayUniformity, true);
                if (isOther)
                    dropMeasurements();
                showChoice();
            });
    keepFileListsFilled(*this, [this] { showChoice(); });
}

DisplayUniformitySelectView::~DisplayUniformitySelectView() = default;

void DisplayUniformitySelectView::dropMeasurements() {
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayUniformityMeasurement, false);
}

void DisplayUniformitySelectView::showChoice() {
    ui->displayNameTitleLabel->setText(_model.record().displayName);
    // look() works on a copy and leaves the record alone. The path is read after it, as a look can
    // find the file renamed.
    RememberedFile profile = _model.record().displayProfile;
    profile.look();
    ui->displayProfileLabel->setText(QFileInfo(profile.path()).fileName());
    drawPatchView();
}

void DisplayUniformitySelectView::drawPatchView() {
    constexpr int margin = 100, gap = 400;
    const int count = _model.gridSize();
    // Patches, gaps and both margins fill the width: 5 patches in a scene 5000 wide get (5000 -
    // 200 + 400) / 5 - 400 = 640 each, and 5 * 640 + 4 * 400 + 200 = 5000.
    const int side = (int(_chart->sceneRect().width()) - 2 * margin + gap) / count - gap;
    _chart->scene()->clear();
    for (int i = 0; i < _model.cellCount(); ++i) {
        auto* const sample = new ColorSample(_model.record().uniformityPatches[i][GrayLevel_White], side, this);
        sample->setPos(margin + i % count * (side + gap), margin + i / count * (side + gap));
        _chart->scene()->addItem(sample);
    }
    _chart->fitInView(_chart->sceneRect(), Qt::KeepAspectRatio);
    ui->reflectionContainerWidget->refreshReflection();
}

#include "moc_DisplayUniformitySelectView.cpp"

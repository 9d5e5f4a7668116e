/*
 * Measures how even a display is and shows the results in a grid, one grey level at a time. The
 * readings live in the model; the page only redraws from it in onUpdateView. They are reset before
 * a run and after a failed one, and a complete run is saved at once. An import fills the same
 * model from a file instead.
 */
#include "display/verification/DisplayUniformityMeasurementView.h"

#include "display/verification/DisplayUniformityModel.h"
#include "display/verification/GridWidget.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "records/DisplaySelector.h"
#include "widgets/PageFiles.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkspaceUtilities.h"

#include <QComboBox>

DisplayUniformityMeasurementView::DisplayUniformityMeasurementView(DisplayUniformityModel& model,
                                                                   FullScreenStackedWidget& run)
    : VerificationMeasurementView(run)
    , _model(model)
    , _greyLevels(new QComboBox)
    , _grid(new GridWidget) {
    _greyLevels->setObjectName(QStringLiteral("cbGreyLevels"));
    _greyLevels->setMaximumWidth(220);
    // The rows must follow eGrayLevels from 0 without gaps, since onUpdateView casts the row's
    // index to it.
    _greyLevels->addItems(DisplayUniformityGreyLevels::getGreyLevels().values());
    addContent(_greyLevels, 0);
    addContent(_grid, 1);
    connect(_greyLevels, qOverload<int>(&QComboBox::activated), this, &DisplayUniformityMeasurementView::onUpdateView);
}

void DisplayUniformityMeasurementView::onUpdateView() {
    setStart(!_model.record().displayName.isEmpty(), false);
    // Another grey level is only another look at the same readings; nothing is measured or lost.
    _grid->fill(_model, eGrayLevels(_greyLevels->currentIndex()), {GridInfo_Luminance, GridInfo_uv}, {});
}

QString DisplayUniformityMeasurementView::objection() const {
    const DisplayUniformityInfo& record = _model.record();
    // Looked up at each call, because the display may have been unplugged since it was chosen. An
    // empty text means that nothing stands in the way.
    return DisplaySelector::getInstance()->find(record.displayIndex) ? QString()
                                                                     : tr("The display is no longer connected.");
}

void DisplayUniformityMeasurementView::preStartMeasurement() {
    // With the old readings gone, hasMeasuredColor tells afterwards about this run alone.
    _model.resetUniformityPatches();
}

void DisplayUniformityMeasurementView::onMeasurementsDone(bool success) {
    // Precedes the test for completeness, so that readings of a run that was broken off are
    // neither kept nor saved.
    if (!success)
        _model.resetUniformityPatches();
    const bool isComplete = _model.record().hasMeasuredColor();
    // Only a complete set is written. If that fails, the user is told and the step isn't marked as
    // done; an incomplete set ends without a message.
    const bool isSaved = isComplete && _model.saveAssetFile();
    if (isSaved)
        emit sgRebuildAssetView(WorkflowType_DisplayUniformity);
    else if (isComplete)
        MessageBox::critical(this, Customization::instance()->productName(), tr("Unable to save the measurements."));
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayUniformityMeasurement, isSaved);
}

void DisplayUniformityMeasurementView::onImportButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_DisplayUniformityMeasurement)
        return;
    const QString path = PageFiles::askToOpen(this, tr("Select Display Uniformity Measurements"),
                                              WorkspaceUtilities::getDisplayUniformityMeasurementsPath(),
                                              tr("Measurements (*%1)").arg(".duxf"));
    // The question about unsaved work comes after the choice of a file, so a cancelled dialog
    // never raises it.
    if (path.isEmpty() || !mayLoseUnsavedWork())
        return;
    const bool isLoaded = whileWaiting([&] { return _model.loadWhiteFile(path); });
    if (isLoaded)
        onUpdateView();
    else
        MessageBox::information(this, tr("Error"), tr("Unable to load the measurements."));
    // A failed import also takes the mark from a step that was done before.
    emit sgWorkflowStepSetGreen(step, isLoaded);
}

#include "moc_DisplayUniformityMeasurementView.cpp"

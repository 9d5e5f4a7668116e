#include "display/measurement/DisplayPatchMeasureDelegate.h"

#include "workflow/WorkflowModel.h"

DisplayPatchMeasureDelegate::DisplayPatchMeasureDelegate()
    : _buttonText(tr("White Patch..."))
    , _instructionText(tr("Click the White Patch button and drag the white patch window to the target display. Mount "
                          "the device in the center of the white patch window and click the Measure button.")) {}

bool DisplayPatchMeasureDelegate::isWorkflowEasy() {
    return WorkflowModel::getWorkflowType() == WorkflowType_DisplayProfileEasy;
}

QString DisplayPatchMeasureDelegate::patchColorText() const {
    return _patchColorText.isEmpty() ? QStringLiteral("rgb(255, 255, 255)") : _patchColorText;
}

#include "moc_DisplayPatchMeasureDelegate.cpp"

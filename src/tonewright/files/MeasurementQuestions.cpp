#include "files/MeasurementQuestions.h"

#include "engine/CxfWrapper.h"
#include "widgets/SelectMeasurementConditionDialog.h"

eIlluminationMode askMeasurementCondition() {
    SelectMeasurementConditionDialog dialog;
    CxfWrapper::runDialog(dialog);
    return dialog.selectedCondition;
}

/*
 * Shows reference and measured colours in pairs, and reports how a run over them ended. The record
 * in the model is the only source: a run begins by clearing its readings, and a successful one
 * sends the record on, while a failed one clears them again. onUpdateView() redraws everything
 * from whatever the record holds at that time.
 */
#include "display/verification/DisplayQAMeasurementView.h"

#include "analysis/SampleChart.h"
#include "colour/ColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "display/verification/DisplayQAModel.h"
#include "widgets/ReflectionContainerWidget.h"

#include <refrax/display.h>

DisplayQAMeasurementView::DisplayQAMeasurementView(DisplayQAModel& model, FullScreenStackedWidget& run)
    : VerificationMeasurementView(run)
    , _model(model) {
    auto* const frame = new ReflectionContainerWidget(this);
    _chart = new SampleChart(frame);
    addContent(frame, 1);
}

// Both halves of a sample are drawn from L*a*b*, so that they differ only where the display does.
void DisplayQAMeasurementView::onUpdateView() {
    if (!isVisible())
        return;
    const DisplayQAReferenceInfo& record = _model.record();
    // Takes the first measurement of a patch, and gives null if there is none or it has no L*a*b*.
    const auto labOf = [](const YKCT::Patch& patch) {
        YKCT::MeasuredColorValue* measurement = nullptr;
        YKCT::ColorValue* lab = nullptr;
        return patch.measuredColorByIndex(0, measurement) && measurement->colorValue(YK_LAB, lab)
                   ? YKCT::ColorValue::colorValueFactory(lab)
                   : nullptr;
    };
    QList<YKCT::Patch> samples;
    for (int i = 0; i < record.referencePatches.size(); ++i) {
        samples += YKCT::Patch();
        samples.last().addTargetColor(labOf(record.referencePatches[i]));
        // Before a run there are no measured patches, and a sample has its reference half only.
        // The two lists belong together by index.
        if (i < record.measuredPatches.size())
            samples.last().addMeasuredColor(IlluminationMode_Emissive, labOf(record.measuredPatches[i]));
    }
    _chart->draw(samples);
    setTitle(_model.profileTitle());
    setStart(_model.canMeasure(), !record.measuredPatches.isEmpty());
}

QString DisplayQAMeasurementView::objection() const {
    return _model.objection();
}

void DisplayQAMeasurementView::preStartMeasurement() {
    // The patches are shown through the display's curves, so these must be in place before the
    // first reading.
    YKLoadLostLUTs(_model.record().displayIndex); // when the computer wakes, say
    // Ahead of the signal, so that its receivers find the record already without readings.
    _model.clearReadings();
    emit sgBegun();
}

void DisplayQAMeasurementView::onMeasurementsDone(bool success) {
    if (success) {
        emit sgDisplayQAMeasurements(_model.record());
    } else {
        _model.clearReadings();
        emit sgClearDisplayQAMeasurements();
    }
    emit sgWorkflowStepSetGreen(WorkflowStep_DisplayQAMeasurement, success);
}

#include "moc_DisplayQAMeasurementView.cpp"

#pragma once

#include "display/verification/VerificationMeasurementView.h"

class DisplayQAModel;
class SampleChart;
struct DisplayQAReferenceInfo;

// Starts the run over the reference patches, and shows each beside what the display made of it.
class DisplayQAMeasurementView : public VerificationMeasurementView {
    Q_OBJECT

public:
    DisplayQAMeasurementView(DisplayQAModel& model, FullScreenStackedWidget& run);

    void onUpdateView() override;

signals:
    void sgBegun(); // a run: the former readings are gone
    void sgDisplayQAMeasurements(const DisplayQAReferenceInfo& record);
    void sgClearDisplayQAMeasurements();

protected:
    QString objection() const override;
    void preStartMeasurement() override;
    void onMeasurementsDone(bool success) override;

private:
    DisplayQAModel& _model;
    SampleChart* _chart = nullptr;
};

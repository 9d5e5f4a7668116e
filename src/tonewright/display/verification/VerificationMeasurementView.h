#pragma once

#include "display/measurement/BaseDisplayMeasurementView.h"
#include "vocabulary/WorkflowEnums.h"

#include <memory>

class FullScreenStackedWidget;

namespace Ui {
class VerificationMeasurementForm;
}

// A page from which a display is measured as it is. It helps the user to get the instrument ready and starts the run;
// what it shows beside that is the derived page's.
class VerificationMeasurementView : public BaseDisplayMeasurementView {
    Q_OBJECT

public:
    ~VerificationMeasurementView() override;

    void registerDeviceListeners() override;
    void unregisterDeviceListeners() override;
    QPushButton* getCalibrationButton() override;
    void onDeviceModeChanged(const QString& mode) override;

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isDone);

protected:
    explicit VerificationMeasurementView(FullScreenStackedWidget& run);

    virtual void onUpdateView() = 0;       // when the page is shown, and after a run
    virtual QString objection() const = 0; // to a run; empty when it can start
    virtual void preStartMeasurement() {}
    virtual void onMeasurementsDone(bool success) = 0;

    void addContent(QWidget* widget, int stretch);
    void setTitle(const QString& title);
    void setStart(bool isPossible, bool isRepetition);
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private:
    void showInstrumentRows();
    void setAccelerated(bool accelerated);
    void start();
    void finish(bool success);

    const std::unique_ptr<Ui::VerificationMeasurementForm> ui;
    FullScreenStackedWidget& _run;
    bool _isListening = false;
};

#pragma once

#include "display/control/DisplayDDCPageModel.h"
#include "display/measurement/DisplayStepView.h"

#include <calvera/observers.h>

#include <functional>

class QProgressBar;

// Covers the display while its controller adjusts it: paints the colours that it asks for, and says how far it is.
class DisplayDDCPageView : public DisplayStepView {
    Q_OBJECT

public:
    using eCalibrationStatus = IMessageObserver::ePhase;

    DisplayDDCPageView(DisplayDDCPageModel* model, ScreenPatchesPainter* painter);

    void attachInstrument() override; // the controller does, and begins
    // Never in the middle of a screen that has the instrument on it, which is where such a page is the parent.
    static MessageBox::Button tell(QWidget* parent, QMessageBox::Icon icon, const QString& text,
                                   MessageBox::Buttons buttons = QMessageBox::Ok);
    static QString generalFailure();
    void onUpdateMessage(eCalibrationStatus status);
    void onUpdateProgress(int done, int total); // within a step

private:
    int displayIndex() const override;
    Instruction instruction() const override;
    void begin() override;
    bool canStop() const override { return _model->isRunning() && !_isStopping; }
    void stop() override;

    void onDisplayPatchForDDC(const QColor& color);
    QString purpose() const;
    bool waitsForAnswer(const std::function<void()>& goOn);
    void onCalibrationDone(eCalibrationResult result, int code);
    void onDDCError(const QString& text);

    DisplayDDCPageModel* const _model;
    QProgressBar* const _progress;
    QList<eCalibrationStatus> _steps; // that have begun
    QString _status;
    bool _isStopping = false;
};

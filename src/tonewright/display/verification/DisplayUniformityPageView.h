#pragma once

#include "display/measurement/DisplayStepView.h"
#include "display/verification/DisplayUniformityModel.h"

// Covers the display with a grid and leads the user from cell to cell. Each is measured at all grey levels.
class DisplayUniformityPageView : public DisplayStepView {
    Q_OBJECT

public:
    DisplayUniformityPageView(DisplayUniformityModel& model, ScreenPatchesPainter* painter);

    void deviceControllerDidBeginMeasure(Controller* controller, bool byButton) override;
    void deviceControllerDidReceiveMeasurement(Controller* controller,
                                               const std::vector<CorvaneDevice::Measurement>& measurements) override;

protected:
    int displayIndex() const override { return _model.record().displayIndex; }
    Instruction instruction() const override;
    void begin() override;
    bool readingTaken(const YKCT::MeasuredColorValue& value) override;
    void onNextPageClicked() override;
    void onPreviousPageClicked() override;
    void instrumentStateChanged(DisplayInstrument::eState state) override;
    void paintEvent(QPaintEvent* event) override;

private:
    QRect cellRect(int index) const;
    bool isUnderPanel(int index) const; // at its usual place
    bool isFinished() const { return _cursor >= _order.size(); }
    void waitAt(int cursor);
    void measureLevel();
    bool seesLevels() const; // in the cell that was measured
    void drawRing(QPainter& painter, const QRect& cell) const;
    void drawText(QPainter& painter, int index) const;

    DisplayUniformityModel& _model;
    QList<int> _order;                  // of the cells
    int _cursor = 0;                    // in that order
    DisplayUniformityModel::Cell _cell; // while it is measured
    QList<eGrayLevels> _levelsLeft;     // of it
    bool _isButtonPressed = false;      // of the instrument
};

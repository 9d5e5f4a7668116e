/*
 * Observers through which the calibration library reports to the application, in two pairs: one
 * for measuring runs, one for sending stored calibrations. The measure observers turn callbacks
 * into signals, which a controller connects to its slots. The message observers take phase numbers
 * and pass them to a view or a controller; texts that the library sends are dropped.
 */
#pragma once

#include <calvera/observers.h>

#include <QPointer>

class BaseDisplayController;
class DisplayDDCPageView;

namespace YKCT {
class RgbColorValue;
}

// How the calibration library talks back. It calls all of them in the main thread.

// --- During a calibration

class ColorCalibratorMeasureObserver : public IMeasureObserver {
    Q_OBJECT

public:
    void display() override;
    void measure() override { emit sgMeasure(); }
    void luminanceMissed() override { emit sgLuminanceMissed(); }
    void complete(int statusCode) override { emit sgCalibrationComplete(statusCode); }

signals:
    // The reference is to a local of display(), so a receiver has to use the colour during the
    // call and may not keep its address.
    void sgDisplayColor(YKCT::RgbColorValue& color);
    void sgMeasure();
    void sgLuminanceMissed();
    void sgCalibrationComplete(int statusCode);
};

class PrecalMessageObserver : public IMessageObserver {
public:
    explicit PrecalMessageObserver(IMeasureObserver& measuring)
        : _measuring(measuring) {}

    void setView(DisplayDDCPageView* view);
    DisplayDDCPageView* view() const;
    void update(const std::string&) override {}
    void statusUpdate(int phase) override;

private:
    IMeasureObserver& _measuring; // knows how far the patches are
    // Becomes null by itself when the page is destroyed, and statusUpdate() then does nothing.
    QPointer<DisplayDDCPageView> _view;
    // Data blocks of the tables reported since setView().
    int _blocks = 0;
};

// --- While a stored calibration is sent, which measures nothing

class LoadCalibrationMeasureObserver : public IMeasureObserver {
    Q_OBJECT

public:
    void display() override {}
    void measure() override {}
    void complete(int statusCode) override { emit sgSendComplete(statusCode); }

signals:
    void sgSendComplete(int statusCode);
};

class LoadCalibrationMessageObserver : public IMessageObserver {
public:
    explicit LoadCalibrationMessageObserver(BaseDisplayController& controller)
        : _controller(controller) {}

    void update(const std::string&) override {}
    void statusUpdate(int phase) override;

private:
    BaseDisplayController& _controller;
};

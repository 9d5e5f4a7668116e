/*
 * Declares a panel for each instrument family, all built on DeviceStatusControlBase. The public
 * methods take the events of a controller, and the protected overrides supply what differs between
 * families: title, picture, mode display and failure text. Pictures are constant members with
 * initialisers, so they are loaded before a constructor body runs and goes offline.
 */
#pragma once

#include "binding/MeasurementDevices.h"
#include "instruments/DeviceStatusControlBase.h"

// The name is enough here, because the panel only keeps a reference.
class TestChartInfo;

// The status panels of the instrument families. Each begins offline.

// Third-generation display colorimeter
class Lucern3DeviceStatusControl : public DeviceStatusControlBase {
    Q_OBJECT

public:
    explicit Lucern3DeviceStatusControl(QWidget* parent = nullptr);

    void deviceBecameOffline() override;

protected:
    QString notFoundTitle() const override { return tr("Lucern not found"); }
    QPixmap devicePicture(Controller*) const override { return _device; }
    void showDeviceInfo(Controller* controller) override;

private:
    const QPixmap _device = load("Lucern3");
};

// Scanning table
class GantrelDeviceStatusControl : public DeviceStatusControlBase {
    Q_OBJECT

public:
    explicit GantrelDeviceStatusControl(QWidget* parent = nullptr);

    void deviceDidChangeMode(Controller* controller) override;
    void deviceFinishCalibration(Controller* controller, int errorCode) override;
    // Does nothing, since deviceFinishCalibration shows the calibration status anew through
    // showDeviceInfo.
    void deviceChangeCalibration(Controller*, int) override {}
    void deviceStartMeasuring(Controller* controller) override;
    // Gives callers outside a way to refresh the panel, as showDeviceInfo is protected.
    void deviceUpdateDeviceInfo(Controller* controller) { showDeviceInfo(controller); }

protected:
    QString notFoundTitle() const override { return tr("Gantrel not found"); }
    QPixmap devicePicture(Controller*) const override { return _device; }
    void showDeviceInfo(Controller* controller) override;

private:
    const QPixmap _device = load("Gantrel");
};

// Chart reader. It calibrates itself.
class FeedraDeviceStatusControl : public DeviceStatusControlBase {
    Q_OBJECT

public:
    // The chart says which reader it is made for. It must outlive the panel.
    explicit FeedraDeviceStatusControl(const TestChartInfo& chart, QWidget* parent = nullptr);

    using DeviceStatusControlBase::deviceErrorOcurred;
    // An override hides the other overloads of the base class, which the using line above keeps
    // callable.
    void deviceErrorOcurred(Controller* controller, int errorCode) override;
    virtual void deviceErrorOcurred(Controller* controller, const QString& text);
    // This and the next two are empty so that the reactions of the base class to calibration
    // events do not run here. The status itself still appears through showDeviceInfo.
    void deviceBeginCalibration(Controller*) override {}
    void deviceFinishCalibration(Controller*, int) override {}
    void deviceChangeCalibration(Controller*, int) override {}
    void deviceStartMeasuring(Controller* controller) override;

    void setUseBarCode(bool on);
    // Sets the same picture as setMeasurementMode, so the later call of the two wins.
    void setOBCMeasurementMode();
    void setMeasurementMode(eMeasurementMode mode);

protected:
    QString notFoundTitle() const override;
    QPixmap devicePicture(Controller*) const override;
    void showDeviceInfo(Controller* controller) override;

private:
    // Asked again at each use, so a chart that changes its device shows at the next update.
    const TestChartInfo& _chart;
    const QPixmap _standard = load("Feedra");
    const QPixmap _large = load("FeedraXL");
};

// Hand-held spectrophotometer, either generation
class SondorDeviceStatusControl : public DeviceStatusControlBase {
    Q_OBJECT

public:
    explicit SondorDeviceStatusControl(QWidget* parent = nullptr);

    void deviceBecameOffline() override;

protected:
    QString notFoundTitle() const override { return tr("Sondor not found"); }
    QPixmap devicePicture(Controller* controller) const override;
    void showDeviceInfo(Controller* controller) override;
    QString calibrationFailure(Controller* controller) const override;

    // Protected, because Sondor2DeviceStatusControl returns the second picture itself.
    const QPixmap _firstGeneration = load("Sondor");
    const QPixmap _secondGeneration = load("Sondor2");
};

// The same on the page of the second generation
class Sondor2DeviceStatusControl : public SondorDeviceStatusControl {
    Q_OBJECT

public:
    explicit Sondor2DeviceStatusControl(QWidget* parent = nullptr);

protected:
    QString notFoundTitle() const override { return tr("Sondor 2 not found"); }
    // Needs no controller, unlike the base class, which returns an empty picture without one.
    QPixmap devicePicture(Controller*) const override { return _secondGeneration; }
};

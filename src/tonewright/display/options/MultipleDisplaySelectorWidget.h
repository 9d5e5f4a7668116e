#pragma once

#include "instruments/DeviceControllerListeners.h"
#include "vocabulary/DisplayInfo.h"
#include "workflow/UnsavedWorkKeeper.h"

#include <QList>
#include <QWidget>

#include <functional>
#include <memory>

class QAbstractButton;
class QButtonGroup;

namespace Ui {
class MultipleDisplaySelectorForm;
}

// Shows the connected displays as tiles and tells which one is chosen. Chooses one by itself whenever it is shown. With
// the colorimeter the user also picks the correction that fits the display.
class MultipleDisplaySelectorWidget : public QWidget, public CorvaneDevice::Lucern3DeviceControllerListener {
    Q_OBJECT

public:
    static constexpr int MaximumDisplays = 4;

    explicit MultipleDisplaySelectorWidget(QWidget* parent = nullptr);
    ~MultipleDisplaySelectorWidget() override;

    int getNumberDisplays() const { return _displays.size(); }
    void setDisplayIndex(int displayId); // as a click on it does
    void showCurrentDisplay();           // it was chosen elsewhere: by a workflow file

    // Whether the page waits for a display that has gone: what was measured belongs to it. Else another is chosen.
    std::function<bool()> waitsForDisplay = hasUnsavedWork;

signals:
    void displaySelected(DisplayInfo display); // also when it was the chosen one before
    void noDisplaysFound();

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private slots:
    void on_cbCalibrationMatrix_activated(int index);

private:
    void readDisplays();
    void showTiles();
    void chooseOne();
    void choose(const DisplayInfo& display);
    void showChosen(const DisplayInfo& display);
    void onDisplaysChanged();

    // --- The colorimeter's corrections
    void showMatrices(const DisplayInfo& display);
    void fillMatrices(const std::vector<std::string>& keys);
    void selectMatrix(const QString& key);
    void listenToInstrument(bool listen);
    void deviceControllerDidChangeStep(CorvaneDevice::DeviceController* controller, int step) override;
    void deviceCalibrationMatrices(CorvaneDevice::DeviceController* controller,
                                   const std::vector<std::string>& matrixKeys) override;
    void deviceControllerDidReceiveMeasurement(CorvaneDevice::DeviceController*,
                                               const std::vector<CorvaneDevice::Measurement>&) override {}
    void deviceControllerDidBeginCalibration(CorvaneDevice::DeviceController*) override {}
    void deviceControllerDidFinishCalibration(CorvaneDevice::DeviceController*, bool, int) override {}
    void deviceControllerDidChangeMode(CorvaneDevice::DeviceController*, const std::string&) override {}
    void deviceControllerDidChangeCalibrationStatus(CorvaneDevice::DeviceController*, int) override {}
    void deviceControllerDidReceiveError(CorvaneDevice::DeviceController*, int) override {}
    void deviceControllerDidChangeAttributes(CorvaneDevice::DeviceController*,
                                             const std::map<std::string, std::string>&) override {}
    void deviceControllerDidDevicesChanged(CorvaneDevice::DeviceController*) override {}

    const std::unique_ptr<Ui::MultipleDisplaySelectorForm> ui;
    QButtonGroup* const _tiles;
    QList<DisplayInfo> _displays; // that are shown
    bool _listening = false;
    bool _matricesKnown = false; // of the instrument at hand
};

#pragma once

#include "binding/FeedraTestChartInfo.h"
#include "instruments/DeviceController.h"

namespace CorvaneDevice {

// The chart reader: it pulls a printed chart through and measures it row by row, once for each illumination.
class FeedraDeviceController : public DeviceController {
public:
    // What is told to the reader before it looks at a chart.
    struct FeedraParameters : FeedraTestChartInfo {
        FeedraParameters& operator=(const FeedraTestChartInfo& layout) {
            FeedraTestChartInfo::operator=(layout);
            return *this;
        }

        bool useBarCode = false; // the chart says itself how it is laid out
        bool multiPass = false;  // one pass for each illumination
    };

    FeedraDeviceController();

    void setTargetAttributes(const FeedraParameters& parameters);
    void prescan();
    void measure() override;
    void cancelMeasure();
    void restart();
    // Back to charts with a bar code. The error is reported when the reader has done it.
    void resetDevice(int errorCode);

    bool isChartInDevice() const;
    bool isXL() const;
    bool hasM1() const;
    std::string barcodeChartName() const;
    int currentMeasureRow() const { return _currentRow; } // that came last, from 0
    int numberOfRowsInTarget() const { return _chart.numberOfRows; }
    int numberOfColumnsInTarget() const { return _chart.numberOfColumns; }

protected:
    int nextStep() const override;
    void processCurrentStep() override;
    void deviceBecameOnline(IDeviceControllerListener* newcomer) override { announce(Step_Online, newcomer); }

    void deviceMeasureCommandCompleted(const Command& command, const Measurements& measurements,
                                       int errorCode) override;
    void deviceSetModeCommandCompleted(const Command& command, int errorCode) override;
    void deviceCancelCommandCompleted(const Command& command) override;
    void devicePreScanCommandCompleted(const Command& command, int errorCode) override;
    void deviceCustomCommandCompleted(const Command& command, int errorCode) override;
    void deviceAttributesDidChange(const Attributes& changed) override;

private:
    void readLayoutFromBarCode(const Device& device);

    FeedraParameters _chart;
    int _currentRow = -1;
    int _passes = 0; // complete ones
};

} // namespace CorvaneDevice

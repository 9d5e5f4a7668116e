/*
 * Turns the callbacks of a shared controller into public lists that a test can wait for and
 * compare. A test builds a page, calls open() with an optional reaction, and from then on each
 * reported step is first stored and then handed to the reaction, which may drive the controller
 * further. The derived classes bind the template to one instrument's listener interface and add
 * the events found only there.
 */
#pragma once

#include "binding/DeviceControllerConstants.h"
#include "instruments/DeviceController.h"
#include "support/SimulatedInstruments.h"

using namespace CorvaneDevice;
using namespace CorvaneDevice::DeviceControllerConstants;

// Listens to a real controller like a measuring page, writes down what it hears, and does at each step what the test
// says.
template<class Listener>
class Page : public Listener {
public:
    explicit Page(const std::string& instrument)
        : controller(DeviceController::sharedDeviceControllerWithName(instrument)) {}
    // The reaction is stored before registering, because registering can report the current step
    // at once, and calling an empty std::function throws.
    void open(std::function<void(int)> reaction = [](int) {}) {
        atStep = std::move(reaction);
        controller->registerDeviceControllerObserver(this);
    }
    // The controller holds a raw pointer to this page, so it has to be taken back here, even if a
    // test has already done so.
    ~Page() { controller->unRegisterDeviceControllerObserver(this); }
    Page(const Page&) = delete;

    // Only the latest step counts: one that has already been followed by another does not satisfy
    // the wait.
    bool reaches(int step) const {
        return waitFor([=, this] { return !steps.empty() && steps.back() == step; });
    }

    void deviceControllerDidChangeStep(DeviceController*, int step) override {
        steps.push_back(step);
        atStep(step);
    }
    void deviceControllerDidReceiveMeasurement(DeviceController*, const std::vector<Measurement>& readings) override {
        measurements.push_back(readings);
        atReadings();
    }
    void deviceControllerDidBeginCalibration(DeviceController*) override { calibrations.push_back("begun"); }
    // Error 0 after a call from the page is stored as "by page: 0". With "begun" a full
    // calibration leaves two entries.
    void deviceControllerDidFinishCalibration(DeviceController*, bool byButton, int error) override {
        calibrations.push_back((byButton ? "by button: " : "by page: ") + std::to_string(error));
    }
    void deviceControllerDidChangeMode(DeviceController*, const std::string& mode) override { modes.push_back(mode); }
    void deviceControllerDidChangeCalibrationStatus(DeviceController*, int) override {}
    void deviceControllerDidReceiveError(DeviceController*, int error) override { errors.push_back(error); }
    void deviceControllerDidChangeAttributes(DeviceController*,
                                             const std::map<std::string, std::string>& changed) override {
        // Keys that are not reported again keep their last value.
        for (const auto& [key, value] : changed)
            attributes[key] = value;
    }
    void deviceControllerDidDevicesChanged(DeviceController*) override {}

    DeviceController* const controller;
    std::vector<int> steps, errors;
    std::vector<std::string> modes, calibrations;
    std::map<std::string, std::string> attributes;
    std::vector<std::vector<Measurement>> measurements;
    std::function<void(int)> atStep;
    std::function<void()> atReadings = [] {};
};

class SondorPage : public Page<SondorDeviceControllerListener> {
public:
    SondorPage()
        : Page(DeviceSondor) {}
    void deviceControllerDidBeginMeasure(DeviceController*, bool byButton) override { pressed += byButton; }
    int pressed = 0;
};

class FeedraPage : public Page<FeedraDeviceControllerListener> {
public:
    FeedraPage()
        : Page(DeviceFeedra) {}
    void deviceControllerDidFinishPrescan(DeviceController*) override { ++prescans; }
    int prescans = 0;
};

class Lucern3Page : public Page<Lucern3DeviceControllerListener> {
public:
    Lucern3Page()
        : Page(DeviceLucern3) {}
    void deviceCalibrationMatrices(DeviceController*, const std::vector<std::string>& keys) override {
        matrices = keys;
    }
    std::vector<std::string> matrices;
};

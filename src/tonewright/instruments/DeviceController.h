#pragma once

#include "binding/DeviceCenter.h"
#include "instruments/DeviceControllerListeners.h"

#include <QList>

namespace CorvaneDevice {

// The application's one object for each kind of instrument. It chooses among the connected ones of that kind, sends
// them commands, and turns what they answer into steps and into calls of its listeners. Made when first asked for, it
// lives until the process ends. Everything happens on the GUI thread.
//
// A page fetches the shared controller and registers itself; it hears at once whether an instrument is there. From
// then on it moves the controller on with runNextStep() whenever it has done what a step asks for.
class DeviceController : public IDeviceObserver, public ICommandResponseObserver {
public:
    // Why the corners of a chart on the scanning table can't be right.
    enum DeviceDimensionError : int { DimensionError_NoRightAngle = 0, DimensionError_WrongSize = 1 };

    // The name is one of DeviceControllerConstants. Null for an instrument that the edition doesn't support.
    static DeviceController* sharedDeviceControllerWithName(const std::string& name);
    static bool isDeviceSupported(const std::string& name);
    static DeviceController* createDeviceControllerByName(const std::string& name);
    static bool measurementCondition(const std::string& condition); // whether UV light is included

    explicit DeviceController(const std::string& name);
    virtual ~DeviceController() noexcept(false); // throws: controllers are never destroyed
    DeviceController(const DeviceController&) = delete;
    DeviceController& operator=(const DeviceController&) = delete;
    void registerListeners(); // with the device framework

    // --- Listeners, not owned
    void registerDeviceControllerObserver(IDeviceControllerListener* listener);
    void unRegisterDeviceControllerObserver(IDeviceControllerListener* listener);
    void reportError(DeviceController* controller, int errorCode);

    // --- Which instrument
    const std::string& deviceName() const { return _name; }
    const Device* device() const; // null without one; ask again each time
    bool connectedDevices(QList<Device>& devices) const;
    bool setCurrentDevicePath(const std::string& path); // chooses one; false when it isn't connected

    // --- What it is and can do; fallbacks without an instrument
    virtual bool isEnable() const;
    virtual int calibrationStatus() const; // 1 calibrated, 0 not, -1 failed
    virtual bool isBlackCalibrated() const;
    virtual int sensorPosition() const; // 0 white tile, 1 substrate, 2 projector, 3 ambient, else -1
    virtual std::string mode() const;
    virtual std::vector<std::string> getAvailableModes() const;
    virtual bool isSupportedMode(const std::string& mode) const;
    virtual int getIlluminationMode() const; // an eIlluminationMode
    virtual int lastLaunchErrorCode() const; // of the process that drives it
    virtual std::string getSerialNumber() const;
    std::string getDisplayName() const { return stringAttribute("DisplayName"); } // as the instrument calls itself
    virtual std::string getCalibrationMatrix() const;
    bool featureByKey(const std::string& key) const;

    // --- Commands. The outcome comes through the listeners.
    virtual void measure();
    virtual void enable();
    virtual void disable();
    virtual void calibrate();
    virtual void calibrateBlack();
    virtual void setMode(const std::string& mode);
    virtual void setRecognitionMode(const std::string& mode);

    // --- Steps
    int currentStep() const { return _step; }
    void setCurrentStep(int step, bool notify);
    // Goes on to the next step, or reports why the instrument's process didn't start.
    void runNextStep();

    // --- From the device framework
    void didReceiveDeviceChange(const Device& device, unsigned changeKind) override;
    void didReceiveCommandResponse(const CommandResponse& response) override;

protected:
    using Measurements = std::vector<Measurement>;
    using Attributes = std::map<std::string, std::string>;

    // --- What a family does in its own way
    virtual int nextStep() const = 0;
    virtual void processCurrentStep() {}
    // For everybody, or for a newcomer: a listener that has just registered and is told alone.
    virtual void deviceBecameOnline(IDeviceControllerListener* newcomer) = 0;
    virtual void deviceBecameOffline(IDeviceControllerListener* newcomer) { announce(Step_Offline, newcomer); }

    virtual void deviceCalibrationCommandDidBegin(const Command&) {}
    virtual void deviceCalibrationCommandCompleted(const Command&, int /*errorCode*/) {}
    virtual void deviceMeasureCommandDidBegin(const Command&) {}
    virtual void deviceMeasureCommandCompleted(const Command& command, const Measurements& measurements,
                                               int errorCode) = 0;
    virtual void deviceSetModeCommandCompleted(const Command&, int /*errorCode*/) {}
    virtual void deviceCancelCommandCompleted(const Command&) {}
    virtual void devicePreScanCommandCompleted(const Command&, int /*errorCode*/) {}
    virtual bool processReceiveCommandResponse(const CommandResponse&) { return false; } // true: it was handled
    virtual void deviceCustomCommandCompleted(const Command&, int /*errorCode*/) {}      // any other

    virtual void deviceCalibrationStatusDidChange(int /*status*/) {}
    virtual void deviceModeDidChange(const std::string& /*mode*/) {}
    virtual void deviceModesDidChange(const std::vector<std::string>& /*modes*/) {}
    virtual void deviceAttributesDidChange(const Attributes& /*changed*/) {}

    // --- Tools for them
    bool isOnline() const { return _online; }
    std::string stringAttribute(const std::string& key) const; // empty without an instrument

    // Waits for the answer: until it comes, others are ignored. Dropped without an instrument.
    void sendCommand(const Command& command);
    // Doesn't wait for the answer.
    void sendDirectly(const Command& command) const;
    void sendAttributeDirectly(const std::string& key, const std::string& value) const;

    void announce(int step, IDeviceControllerListener* newcomer); // see deviceBecameOnline
    void fail(int errorCode);                                     // reports the error and stops in Step_Error
    // What most families do when a mode was set: true when it was, and the listeners have been told.
    bool reportModeWasSet(int errorCode);
    [[noreturn]] static void nextStepUndefined();
    static bool startedByInstrumentButton(const Command& command);
    // The hand-held spectrophotometer's generation, which the scanning table carries too.
    static bool isSecondGeneration(const Device& device);
    int spectrophotometerIllumination() const;

    // Calls every listener that implements the event's interface. One that unregisters meanwhile is left out.
    template<class Listener, class... Parameters, class... Arguments>
    void tell(void (Listener::*event)(DeviceController*, Parameters...), const Arguments&... arguments) {
        forEachListener<Listener>([&](Listener& listener) { (listener.*event)(this, arguments...); });
    }
    template<class Listener, class Call>
    void forEachListener(Call call) {
        const std::vector<IDeviceControllerListener*> listeners = _listeners;
        for (IDeviceControllerListener* listener : listeners) {
            if (!isRegistered(listener))
                continue;
            if (auto* interested = dynamic_cast<Listener*>(listener))
                call(*interested);
        }
    }
    bool hasListeners() const { return !_listeners.empty(); }

private:
    bool isRegistered(const IDeviceControllerListener* listener) const;
    bool isCurrentDevice(const Device& device);
    void chooseAnotherDevice();
    void updateOnlineStatus();
    void tellOnlineStatus(IDeviceControllerListener* newcomer); // see deviceBecameOnline
    void reportChanges(YKDeviceChangeFlags changes);

    const std::string _name;
    int _step = Step_Offline;
    bool _online = false;
    bool _startFailed = false;                          // that of its process
    std::vector<IDeviceControllerListener*> _listeners; // in the order of their registration
    std::string _devicePath;                            // empty while no device is chosen
    Attributes _lastAttributes;
    bool _awaitingResponse = false;
    Receipt _lastReceipt;
};

} // namespace CorvaneDevice

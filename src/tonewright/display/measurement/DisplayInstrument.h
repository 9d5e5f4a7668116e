#pragma once

#include <QPixmap>
#include <QTimer>

#include <functional>
#include <string>

namespace CorvaneDevice {
class DeviceController;
class Lucern3DeviceController;
} // namespace CorvaneDevice

// Brings either display instrument to the point where it measures in the wanted mode. Whoever listens to the
// instrument's controller passes its steps on, and hears what the user has to do.
class DisplayInstrument {
public:
    enum eState {
        Unknown, // until the controller has said where it stands
        Offline,
        Busy,
        Calibrate,     // the user lays it on its white tile and has it calibrated
        WrongPosition, // the user turns the diffuser
        Ready,
        Failed, // until retry()
    };
    using Changed = std::function<void(eState)>;

    // The name is one of DeviceControllerConstants; empty for no instrument.
    explicit DisplayInstrument(const std::string& name, Changed changed = {});

    const std::string& name() const { return _name; }
    void setName(const std::string& name) { _name = name; }
    CorvaneDevice::DeviceController* controller() const; // null for no instrument, and for one that isn't supported

    bool isColorimeter() const;
    QPixmap picture(const char* file) const; // of what to do with it

    // Ambient light instead of a screen. A spectrophotometer that is ready for the other one is switched over.
    void setAmbient(bool ambient);
    bool isAmbient() const { return _ambient; }

    eState state() const { return _state; }
    eState follow(int step); // the controller's new step
    void followMode();       // the instrument is in another mode
    void forget();           // nobody listens any more; the next step will be news

    void calibrate();
    void measure();
    void retry(); // leaves the failed state after a moment

private:
    CorvaneDevice::Lucern3DeviceController* colorimeter() const; // null when it isn't one
    const std::string& wantedMode() const;
    void followSpectrophotometer(int step);
    void become(eState state);

    std::string _name;
    const Changed _changed;
    bool _ambient = false;
    eState _state = Unknown;
    QTimer _retry;
};

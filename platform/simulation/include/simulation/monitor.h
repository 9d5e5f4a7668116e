#pragma once

#include <simulation/settings.h>

#include <cstdint>
#include <mutex>

namespace simulation {

using Bytes = std::vector<std::uint8_t>;

// What reaches the panel for a colour: its drive (0 to 255) and the share of the backlight.
struct PanelDrive {
    Triple rgb{};
    double backlight = 1;
};

// Whatever monitor one of the real screens plays. Several threads ask it.
class AnyMonitor {
public:
    virtual ~AnyMonitor() = default;

    virtual int screen() const = 0;
    virtual std::string name() const = 0;
    virtual std::string manufacturer() const = 0;
    virtual std::string serialNumber() const = 0;
    std::string hardwareId() const { return manufacturer() + "-" + serialNumber(); }

    // Of a colour (0 to 255) that has passed the screen's video table.
    virtual PanelDrive drive(const Triple& rgb) const = 0;
    // The user turns one of its own controls ("brightness 40"), pulls its cable, or orders a fault: see the README.
    virtual void operate(const std::string& line) = 0;
};

// What a colour passes on its way to the panel: tables, a matrix, tables again. All of it on the scale of 0 to 1.
struct Pipeline {
    Pipeline(); // changes nothing
    Triple apply(const Triple& rgb) const;
    bool operator==(const Pipeline&) const = default;

    std::array<std::vector<double>, 3> pre, post;
    std::array<double, 9> matrix{1, 0, 0, 0, 1, 0, 0, 0, 1};
};

struct Preset {
    bool operator==(const Preset&) const = default;

    int brightness = 100;
    int contrast = 80;
    bool uniformity = false;
    std::array<int, 12> hueSaturation{50, 50, 50, 50, 50, 50, 50, 50, 50, 50, 50, 50};
    Pipeline pipeline;
};

// A monitor of the edition firm.
class Monitor : public AnyMonitor {
public:
    explicit Monitor(const MonitorSettings& settings);

    int screen() const override { return _settings.screen; }
    std::string name() const override { return "Norvik " + _settings.model + " (simulated)"; }
    std::string manufacturer() const override { return "NVQ"; }
    std::string serialNumber() const override { return _settings.serialNumber; }
    PanelDrive drive(const Triple& rgb) const override;
    void operate(const std::string& line) override;

    // --- What its USB chip sees of it
    // A number that changes whenever the cable is put back; 0 while it is out.
    int connection() const;
    bool acknowledges(const Bytes& frameSoFar);
    void receive(const Bytes& frame); // DDC/CI, from address to checksum
    Bytes reply() const;              // to the last question
    void save() const;

    // --- What its menu would show
    int presetNumber() const;
    Preset preset(int number) const; // 1 or 2
    bool locked() const;
    bool calibrating() const;

private:
    struct Calibration {
        Pipeline uploaded;
        Preset before;
        std::optional<std::uint8_t> lastBlockSum;
    };

    Preset& current() { return _presets[_current]; }
    void setControl(int code, int value);
    void command(const Bytes& payload);
    void upload(const Bytes& payload);
    Bytes answer(const Bytes& payload);
    void unplug();
    void readMemory();
    void writeMemory() const;

    const MonitorSettings _settings;
    mutable std::mutex _mutex;
    std::array<Preset, 2> _presets;
    int _current = 0;
    bool _locked = false;
    std::optional<Calibration> _calibration; // while one is open, the bare panel shows
    Bytes _reply;

    bool _attached;
    int _connections = 1;
    Bytes _refused, _unplugAt; // beginnings of payloads
    int _blocksToGarble = 0;
    bool _mute = false;
};

} // namespace simulation

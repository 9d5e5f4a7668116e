#pragma once

#include <simulation/monitor.h>
#include <simulation/sheet.h>

#include <functional>
#include <map>
#include <memory>

namespace simulation {

// What is due later. Whoever carries the instruments says what time it is.
class Timeline {
public:
    explicit Timeline(double speed)
        : _speed(speed) {}

    void after(double seconds, std::function<void()> task);
    void advance(double now); // runs what was due, in order
    bool empty() const { return _tasks.empty(); }
    double due() const { return _tasks.begin()->first; } // of the next task, when there is one

private:
    const double _speed;
    double _now = 0;
    std::multimap<double, std::function<void()>> _tasks;
};

// What lies under the instruments: one screen, the room's light, printed paper.
class Scene {
public:
    explicit Scene(const Settings& settings);

    // An instrument on the glass shades it. Only from afar does one see the room's light that it throws back.
    Spectrum screen(const PanelDrive& panel, bool fromAfar = false) const;
    const Spectrum& ambient() const { return _ambient; }
    Spectrum paper() const { return 0.9 * _ambient; } // white, in the room's light
    // The chart that was printed last; null without one.
    std::shared_ptr<const Sheet> sheet(Order order);

    const Settings settings;
    Timeline timeline;

private:
    const Display _display;
    const Spectrum _ambient;

    struct Loaded {
        std::string file;
        std::int64_t written = 0;
        std::shared_ptr<const Sheet> sheet;
    };
    std::map<Order, Loaded> _sheets;
};

} // namespace simulation

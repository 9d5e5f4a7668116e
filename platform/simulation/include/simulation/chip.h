#pragma once

#include <simulation/monitor.h>

#include <span>

namespace simulation {

// The USB chip in the monitor: its serial engine carries out command bytes, and its pins are the monitor's I2C bus.
class Chip {
public:
    explicit Chip(Monitor& monitor)
        : _monitor(monitor) {}

    void write(std::span<const std::uint8_t> commands); // a command may be spread over two writes
    std::size_t waiting() const { return _answers.size(); }
    Bytes read(std::size_t count);

private:
    void carryOut(const std::uint8_t* command);
    void setPins(bool clock, bool data);
    void send(std::uint8_t byte);

    Monitor& _monitor;
    Bytes _unfinished, _answers;
    bool _clock = true, _data = true;
    Bytes _frame; // since the start condition
    bool _acknowledged = true;
    Bytes _reply; // what the monitor has yet to send of it
};

} // namespace simulation

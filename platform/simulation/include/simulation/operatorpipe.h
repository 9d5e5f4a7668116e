#pragma once

#include <functional>
#include <string>

namespace simulation {

// A named pipe in the user's runtime folder: whoever writes a line to it does something to a simulated device.
class OperatorPipe {
public:
    using Action = std::function<void(const std::string& line)>;

    OperatorPipe(const std::string& name, Action action);
    ~OperatorPipe();
    OperatorPipe(const OperatorPipe&) = delete;

    int descriptor() const { return _descriptor; } // to wait on; -1 when there can be no such pipe
    void read();                                   // carries out the lines that have come

private:
    const Action _action;
    int _descriptor = -1;
    std::string _text;
};

} // namespace simulation

#pragma once

#include <QSocketNotifier>

#include <functional>
#include <memory>
#include <string>

namespace corvane {

// A named pipe in the user's runtime folder: whoever writes a line to it does something to a simulated device.
class OperatorPipe {
public:
    using Action = std::function<void(const std::string& line)>;

    OperatorPipe(const std::string& name, Action action, std::function<void()> wake);
    ~OperatorPipe();

    void read(); // carries out the lines that have come

private:
    Action _action;
    int _descriptor = -1;
    std::string _text;
    std::unique_ptr<QSocketNotifier> _notifier;
};

} // namespace corvane

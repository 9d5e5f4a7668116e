#pragma once

#include <simulation/operatorpipe.h>

#include <QSocketNotifier>

#include <memory>

namespace corvane {

// An operator's pipe that wakes the run loop when a line has come.
class WatchedPipe : public simulation::OperatorPipe {
public:
    WatchedPipe(const std::string& name, Action action, std::function<void()> wake);

private:
    std::unique_ptr<QSocketNotifier> _notifier;
};

} // namespace corvane

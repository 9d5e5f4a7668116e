#pragma once

#include <QObject>

#include <functional>
#include <string>
#include <vector>

namespace corvane {

// Hints that the attached hardware may have changed: the kernel's device events, and the writing of the list of
// simulated instruments. They spare a process that runs all day the looking every second.
class HardwareEvents {
public:
    explicit HardwareEvents(std::function<void()> hint);
    ~HardwareEvents();

    bool hearsKernel() const { return _hearsKernel; }

private:
    void watch(int descriptor, const std::string& subject);

    const std::function<void()> _hint;
    std::vector<int> _descriptors;
    QObject _notifiers;
    bool _hearsKernel = false;
};

} // namespace corvane

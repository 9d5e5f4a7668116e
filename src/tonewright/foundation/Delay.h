#pragma once

// All waiting of the application for its own sake, such as for a patch to settle on the screen, goes through here, so
// that tests needn't wait.
namespace Delay {

// The milliseconds to give to a timer.
int scaled(int milliseconds);
void sleep(unsigned long milliseconds);

// As long as it lives, waits take this share of their time.
class ScopedScale {
public:
    explicit ScopedScale(double scale);
    ~ScopedScale();
    ScopedScale(const ScopedScale&) = delete;
    ScopedScale& operator=(const ScopedScale&) = delete;

private:
    const double _previous;
};

} // namespace Delay

#pragma once

#include <utility>

// While one lives, the extra inks that this thread sets don't become the defaults: they are those of a document that
// may yet be refused. Whoever takes the document calls PlusNColorInfo::serializeColors.
class InksOnTrial {
public:
    InksOnTrial() = default;
    ~InksOnTrial() { _isOn = _wasOn; }
    InksOnTrial(const InksOnTrial&) = delete;
    InksOnTrial& operator=(const InksOnTrial&) = delete;

    static bool isOn() { return _isOn; }

private:
    static inline constinit thread_local bool _isOn = false;
    const bool _wasOn = std::exchange(_isOn, true);
};

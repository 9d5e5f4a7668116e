#pragma once

#include "vocabulary/Provided.h"

// Knows of readings, and of patches typed by hand, that are in no file yet.
class UnsavedWorkKeeper {
public:
    virtual bool hasUnsavedWork() const = 0;
    virtual bool mayLoseUnsavedWork() = 0; // asks the user, unless there is none
    int timesKept() const { return _timesKept; }

protected:
    ~UnsavedWorkKeeper() = default;

    int _timesKept = 0; // because the user wanted to
};

inline bool hasUnsavedWork() {
    const UnsavedWorkKeeper* const keeper = provided<UnsavedWorkKeeper>();
    return keeper && keeper->hasUnsavedWork();
}

// Whatever is about to take the place of such work asks here first, and leaves all as it is when the answer is false.
inline bool mayLoseUnsavedWork() {
    UnsavedWorkKeeper* const keeper = provided<UnsavedWorkKeeper>();
    return !keeper || keeper->mayLoseUnsavedWork();
}

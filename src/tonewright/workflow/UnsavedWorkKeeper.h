#pragma once

#include "vocabulary/Provided.h"

#include <QScopedValueRollback>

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

inline bool isUnsavedWorkGivenUp = false; // see giveUpUnsavedWork()

inline bool hasUnsavedWork() {
    const UnsavedWorkKeeper* const keeper = provided<UnsavedWorkKeeper>();
    return keeper && keeper->hasUnsavedWork();
}

// Whatever is about to take the place of such work asks here first, and leaves all as it is when the answer is false.
inline bool mayLoseUnsavedWork() {
    UnsavedWorkKeeper* const keeper = provided<UnsavedWorkKeeper>();
    return !keeper || isUnsavedWorkGivenUp || keeper->mayLoseUnsavedWork();
}

// For a change that several take part in. The user is asked once, before anything changes; whoever asks meanwhile has
// that answer, too. False when they keep their work: then nobody has heard of the change.
template<class Change>
bool giveUpUnsavedWork(const Change& change) {
    if (!mayLoseUnsavedWork())
        return false;
    const QScopedValueRollback answered(isUnsavedWorkGivenUp, true);
    change();
    return true;
}

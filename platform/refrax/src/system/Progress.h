#pragma once

#include <refrax/system.h>

// The building side of a progress control: value and wish to stop are shared with the thread that watches. Controls
// stay valid memory for ever, so that a late question finds a released control instead of nothing.
class Progress {
public:
    explicit Progress(_YKProgressControlHandle* control); // null: nobody watches
    ~Progress();
    Progress(const Progress&) = delete;
    Progress& operator=(const Progress&) = delete;

    // The share that is done, 0 to 1; smaller values than before change nothing. Leaves the build with status 53 when
    // somebody asked it to stop. Any thread of the build may call it.
    void reached(double share);
    bool stopped() const;

private:
    _YKProgressControlHandle* const control;
};

#pragma once

#include "vocabulary/Provided.h"

// Shows one patch of the chart in depth.
class PatchViewer {
public:
    virtual void onShowPatchViewerDialog(int index) = 0; // the patches may be gone afterwards

protected:
    ~PatchViewer() = default;
};

#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/Provided.h"

#include <QString>

// What the report of a display asks of the pages that verify it.
class DisplayQAResults {
public:
    virtual QString standardName() const = 0; // as chosen on the reference page
    virtual QString referenceName() const = 0;
    virtual bool addToTrendFile(const QString& displayHardwareId, double averageDeltaE, eDeltaEType formula) = 0;

protected:
    ~DisplayQAResults() = default;
};

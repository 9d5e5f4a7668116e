#pragma once

#include "colour/Patch.h"

#include <QStringList>

// The published characterization data of printing conditions, which stand in the tables of resources/conditions.
struct PrintingConditions {
    static QStringList names(); // each with its originator: "FOGRA39L (Fogra)"
    // CMYK targets with their L*a*b* for D50 and 2 degrees, under the condition's own light. None for another name.
    static QList<YKCT::Patch> patches(const QString& name);
};

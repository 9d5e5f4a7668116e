#pragma once

#include "display/GreyTarget.h"
#include "display/WindowSystem.h"

// A display behind the video table that makes its greys look as wanted.
class CalibratedDisplay {
public:
    CalibratedDisplay(const DisplayModel& model, const DisplayParams& params);

    const Ramps& videoTable() const { return table; }

    Triple drive(const Triple& rgb) const; // what the table makes of a colour, all from 0 to 1
    Triple xyz(const Triple& rgb) const { return model.xyz(drive(rgb)); } // cd/m2

private:
    const DisplayModel& model;
    Ramps table;
};

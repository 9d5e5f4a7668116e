#pragma once

#include "colour/Patch.h"
#include "foundation/RememberedFile.h"
#include "records/DisplayEnums.h"

#include <QMap>
#include <QObject>

// How even a display is: a grid of places on the screen, each measured at one or several grey levels.
class DisplayUniformityInfo : public QObject {
    Q_OBJECT

public:
    enum eUniformityPatchSet : int {
        UniformityPatchSet_White = 0,
        UniformityPatchSet_AllLevels = 1,
    };

    DisplayUniformityInfo() { reset(); }
    bool reset();

    void setGridType(eUniformityGrid type); // the patches are made anew by the next call
    bool resetUniformityPatches(eUniformityPatchSet set);
    bool hasMeasuredColor() const; // all of them

    // For the whole program
    bool deviceReadAcceleratedMode() const;
    void setDeviceReadAcceleratedMode(bool accelerated);

    QList<QMap<eGrayLevels, YKCT::Patch>> uniformityPatches; // row by row
    int displayIndex = 0;
    QString displayName;
    RememberedFile displayProfile;
    QString title;
    eUniformityGrid gridType = UniformityGrid_None;
    int gridSize = 3; // cells of a side
};

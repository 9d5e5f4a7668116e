#pragma once

#include "colour/Patch.h"
#include "foundation/RememberedFile.h"

#include <QVector>

// The display or projector under verification, the colours that it is to show, and what was measured of them. The pages
// of both workflows share one.
struct DisplayQAReferenceInfo {
    void reset(); // all but the hardware id
    void resetPatches();
    QString displayProfilePath() const; // as it is called by now; empty for none

    static bool deviceReadAcceleratedMode();
    static void setDeviceReadAcceleratedMode(bool accelerated);

    bool canQA = false; // the display's profile is one of ours, and has all that is needed
    QList<YKCT::Patch> referencePatches;
    QList<YKCT::Patch> measuredPatches; // index for index
    int displayIndex = -1;
    QString displayName;
    QString displayHardwareId; // names the trend file
    QString displaySerialNumber;
    QString displayManufacturerId;
    RememberedFile displayProfile;
    QString referenceFile;
    // Of the profile: they turn readings into L*a*b* for D50.
    QVector<double> chromaticAdaptationMatrix;
    QVector<double> luminanceXYZ;
};

#pragma once

#include "records/ChartEnums.h"

#include <QPoint>
#include <QString>

#include <span>

// Also the order of a target's crop points.
enum eCropMarkPosition : int { CropMark_TopLeft, CropMark_TopRight, CropMark_BottomLeft, CropMark_BottomRight };

// A kind of target that scanners are profiled with. Lengths are pixels at the resolution that it is made for.
struct ScannerTarget {
    enum Family {
        IT8,       // 12 x 22 colours above a ramp of 24 greys
        Q60,       // the same, with a portrait in place of 24 colours
        HCT,       // 22 x 29 places, not all of them taken
        Swatchbay, // 4 x 6 or 10 x 14 patches without crop marks
    };
    static constexpr int GenericEngineType = 11;

    static std::span<const ScannerTarget> allTargetTypes(); // as the user chooses from them
    static const ScannerTarget* find(eScannerTargetType type);

    QString targetTypeName() const;
    QString targetName() const;
    int ykTargetType(int patchCount) const;                      // the colour engine's code
    QString getIT8CropMarkImage(eCropMarkPosition corner) const; // a picture of that corner with its mark

    eScannerTargetType type;
    Family family;
    const char* typeName;
    const char *standard, *medium, *edition; // the pieces of the target's name
    const char* examplePicture;
    const char* referenceKey; // the setting with the reference file that was used last

    int supportedImageResolution; // pixels per inch
    int cropPointWhite;           // a crop mark is brighter
    int grayRampXFactor;          // the ramp reaches so far beyond the lower crop points on both sides
    int grayRampYFactor;          // and so far below them
    int whiteThreshold;           // its first step may be so much darker than white

    // Where the batch is printed; no offset: nowhere
    eCropMarkPosition batchCorner = CropMark_BottomLeft;
    QPoint batchOffset = {};
};

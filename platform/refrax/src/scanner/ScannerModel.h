#pragma once

// What a scanner makes of colours, learnt from one scan of a target.

#include "science/ColourMath.h"

#include <span>
#include <vector>

struct ScannedPatch {
    Triple rgb; // 0 to 255
    Triple lab; // of the reference

    bool isBlownOut() const;
    bool isBlocked() const;
    bool isClipped() const { return isBlownOut() || isBlocked(); } // and so says nothing about its colour
};

// The greys of a target, from dark to light. They are found by their references: their places differ between targets.
std::vector<ScannedPatch> neutralsOf(std::span<const ScannedPatch> patches);

// A power law for each channel, then a matrix with an offset for stray light. What that leaves is learnt by Gaussian
// process regression, whose estimate fades away from the patches: beyond the target the matrix speaks alone.
class ScannerModel {
public:
    // Status 80 when the patches that aren't clipped are too few or too much alike.
    explicit ScannerModel(std::span<const ScannedPatch> patches);

    const Triple& gammas() const { return _gammas; }
    Triple linear(const Triple& rgb) const;      // 0 to 1
    Triple plainLab(const Triple& linear) const; // by the matrix alone
    Triple lab(const Triple& linear) const;

private:
    void fitGammas(std::span<const ScannedPatch> patches);
    void fitMatrix(std::span<const ScannedPatch> patches);
    void fitResiduals(std::span<const ScannedPatch> patches);

    Triple _gammas{};
    Matrix3 _matrix;
    Triple _offset{};
    double _reach = 1; // of the kernel, in units of L*a*b*
    std::vector<Triple> _centres, _weights;
};

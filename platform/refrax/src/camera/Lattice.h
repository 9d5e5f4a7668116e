#pragma once

#include "camera/Thumbnail.h"

// Square patches in rows and columns.
struct Lattice {
    int columns = 0, rows = 0;
    Point origin;       // the centre of the first patch
    Point across, down; // from one centre to the next

    Point at(double column, double row) const { return origin + column * across + row * down; }
    // The same patches, counted from the next corner clockwise.
    Lattice turned() const { return {rows, columns, at(columns - 1, 0), down, -across}; }
};

// Every lattice that is nearly complete, whatever its numbers of rows and columns.
std::vector<Lattice> findLattices(const Thumbnail& picture);

// From a patch's centre to its edge, as a share of the way to the next centre.
double halfPatchSize(const Thumbnail& picture, const Lattice& lattice);

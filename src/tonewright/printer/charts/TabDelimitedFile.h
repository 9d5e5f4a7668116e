#pragma once

#include "colour/Patch.h"

#include <optional>

// What each line of a tab-delimited file holds, in this order.
struct TabDelimitedInfo {
    TestChartColorSpace inkColorSpace = TestChartColorSpace_Unset;
    bool inkValues = true;
    bool lab = false;                                 // D50, 2 degrees
    bool spectrum = false;                            // 380 to 730 nm, as fractions
    eIlluminationMode light = IlluminationMode_Unset; // whose readings are written, if all patches have them
};

// The plainest way to exchange patches: numbers, one line for each patch.
struct TabDelimitedFile {
    using Lines = QList<QVector<double>>;

    // The file can't tell its inks: the options name them, and learn what else the lines hold. None for a file that
    // can't be read or has a line that doesn't fit.
    static std::optional<Lines> read(const QString& path, TabDelimitedInfo& options);
    // On one square page, row by row. None when a line holds no colour of these inks.
    static std::optional<YKCT::PatchList_t> patchesOf(const Lines& lines, const TabDelimitedInfo& options,
                                                      eIlluminationMode condition);
    static int columnsFor(int patchCount);

    // What a patch offers to be written
    static bool hasInkValues(const YKCT::Patch& patch, TestChartColorSpace space);
    static bool hasLab(const YKCT::Patch& patch);
    static bool hasSpectral(const YKCT::Patch& patch);
    // The old file stays unless the new one is complete.
    static bool write(const QString& path, const YKCT::PatchList_t& patches, const TabDelimitedInfo& options);
};

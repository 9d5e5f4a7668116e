#pragma once

#include "colour/Patch.h"

#include <QStringList>

// What was written counts as stored once the program's own readers find it in the files again: a format may have no
// room for a light, for spectra or for device values, and options may leave out anything.
struct ReadBack {
    // All patches of a file that names their lights, without a question to the user; none where that can't be done.
    static YKCT::PatchList_t patchesIn(const QString& path);

    // Whether the files hold all readings of the patches, each light whole, and their inks where there is a colour
    // space. Who needs several lights at once wants them in one file.
    static bool findsAll(const YKCT::PatchList_t& patches, TestChartColorSpace inks, const QStringList& files,
                         bool inOneFile);
};

#pragma once

#include "workflow/StepFiles.h"

#include <QString>

// What an extension says about a saved file.
struct AssetKind {
    const char* suffix;
    const char* dragPicture;
    const char* picture; // beside its details; none for files without details

    static const AssetKind* of(const QString& path); // null for files that can't be dragged
};

inline bool isProfile(const QString& path) {
    return StepFiles::suffixOf(path) == QLatin1String("icc");
}
inline bool isMeasurement(const QString& path) {
    return StepFiles::suffixOf(path) == QLatin1String("mxf");
}

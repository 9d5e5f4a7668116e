#pragma once

#include "workflow/AssetType.h"

#include <QString>

// What an extension says about a saved file.
struct AssetKind {
    const char* suffix;
    AssetType dragged;
    const char* dragPicture;
    const char* picture; // beside its details; none for files without details

    static const AssetKind* of(const QString& path); // null for files that can't be dragged
    // Small letters without a dot; "icc" for all profiles.
    static QString suffixOf(const QString& path);
};

inline bool isProfile(const QString& path) {
    return AssetKind::suffixOf(path) == QLatin1String("icc");
}
inline bool isMeasurement(const QString& path) {
    return AssetKind::suffixOf(path) == QLatin1String("mxf");
}

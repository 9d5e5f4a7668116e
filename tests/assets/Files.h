#pragma once

#include "engine/Fixtures.h"
#include "foundation/FileUtility.h"

#include <QDir>

// A folder without anything of an earlier test, and an easy way to make files in it.
inline void clearSavedFiles() {
    QDir(FileUtility::getInstance()->getApplicationDataPath()).removeRecursively();
}

inline QString make(const QString& path) {
    QFile file(path);
    EXPECT_TRUE(file.open(QFile::WriteOnly)) << path.toStdString();
    return path;
}

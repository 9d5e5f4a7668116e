#pragma once

#include <QString>

#include <string>

// Folders under a name, such as "IMAGES". Symbolic links are replaced by what they point to.
struct PathHandler {
    static void setPath(const std::string& key, const QString& folder);
    static QString getPath(const std::string& key); // "" when there is none
    static QString getFile(const std::string& key, const QString& fileName);
};

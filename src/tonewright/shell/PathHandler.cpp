/*
 * Keeps folders by key in one map, obtained through CrossLibraryLink, and follows symbolic links
 * when a folder is stored and when a file is asked for.
 */
#include "shell/PathHandler.h"

#include "shell/CrossLibraryLinker.h"

#include <QFileInfo>

namespace {

using PathMap = std::map<std::string, QString>;

CrossLibraryLink<PathMap>& pathMap() {
    static PathMap storage;
    static CrossLibraryLink<PathMap> map("PathHandler", storage);
    return map;
}

QString followLink(const QString& path) {
    const QFileInfo info(path);
    // Looks at the last part of the path only.
    return info.isSymLink() ? info.symLinkTarget() : path;
}

} // namespace

void PathHandler::setPath(const std::string& key, const QString& folder) {
    pathMap()->insert_or_assign(key, followLink(folder));
}

QString PathHandler::getPath(const std::string& key) {
    const auto entry = pathMap()->find(key);
    return entry == pathMap()->end() ? QStringLiteral("") : entry->second;
}

QString PathHandler::getFile(const std::string& key, const QString& fileName) {
    const QString folder = getPath(key);
    // Without a folder the bare file name is used, not "/name".
    return followLink(folder.isEmpty() ? fileName : folder + '/' + fileName);
}

/*
 * Carries a map of attributes into a document and back. The factory only notes the path. Saving
 * fills the document in memory, while loading reads the file at that path first and takes the
 * attributes out afterwards, so a file that can't be read ends the call early.
 */
#include "files/Cxf3LinkProfileSettingsFile.h"

std::unique_ptr<Cxf3LinkProfileSettingsFile> Cxf3LinkProfileSettingsFile::factory(const QString& path) {
    auto document = std::make_unique<Cxf3LinkProfileSettingsFile>(defaultLog());
    document->_fileName = path;
    return document;
}

bool Cxf3LinkProfileSettingsFile::saveSettings(const AttributeMap& attributes) {
    savePlaceholderTarget();
    return saveCustomAttributes(attributes) ||
           fail(QStringLiteral("Cxf3LinkProfileSettingsFile::saveProfileSettings(): Error saving custom attributes."));
}

bool Cxf3LinkProfileSettingsFile::loadSettings(AttributeMap& attributes) {
    if (!readFile(_fileName))
        return fail(QStringLiteral("Cxf3LinkProfileSettingsFile::loadProfileSettings(): Error in readFile()"));
    return loadCustomAttributes(attributes) ||
           fail(QStringLiteral("Cxf3LinkProfileSettingsFile::loadProfileSettings(): Error loading custom attributes."));
}

/*
 * Keeps a map from names to object addresses, reached through a pointer that link() can aim at
 * another library's table.
 */
#include "shell/CrossLibraryLinker.h"

CrossLibraryLinker::LinkTable* CrossLibraryLinker::mCrossLibraryLinks = nullptr;

CrossLibraryLinker::LinkTable& CrossLibraryLinker::ownTable() {
    // Built on first use, so that static objects of other source files can register during their
    // own start-up.
    static LinkTable table;
    return table;
}

void CrossLibraryLinker::initialize() {
    mCrossLibraryLinks = &ownTable();
}

void* CrossLibraryLinker::get(const std::string& name, void* object) {
    if (!mCrossLibraryLinks)
        initialize();
    void*& shared = (*mCrossLibraryLinks)[name].pointer;
    if (!shared)
        shared = object;
    return shared;
}

void CrossLibraryLinker::link(LinkTable* table) {
    mCrossLibraryLinks = table;
}

CrossLibraryLinker::LinkTable* CrossLibraryLinker::getLinkInfo() const {
    return mCrossLibraryLinks;
}

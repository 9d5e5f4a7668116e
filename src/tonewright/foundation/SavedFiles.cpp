/*
 * Makes the shared notifier on first use, with qApp as its owner.
 */
#include "foundation/SavedFiles.h"

#include <QCoreApplication>

SavedFiles* SavedFiles::instance() {
    static auto* const files = new SavedFiles(qApp);
    return files;
}

#include "moc_SavedFiles.cpp"

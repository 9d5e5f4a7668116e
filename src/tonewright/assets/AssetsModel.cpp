/*
 * Lists saved files by folder and extension, and passes the news of changed files on.
 */
#include "assets/AssetsModel.h"

#include "foundation/SavedFiles.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>

AssetsModel::AssetsModel() {
    // Whoever listens to SavedFiles thus hears of each rebuild without knowing this model.
    connect(this, &AssetsModel::sgRebuildAssetView, SavedFiles::instance(), &SavedFiles::changed);
}

QStringList AssetsModel::getNames(const QString& folder, const QString& extension) {
    if (folder.isEmpty()) // would be the folder that the program was started in
        return {};
    // ".mxf" becomes the pattern "*.mxf"; no extension leaves "*", which fits all files.
    return QDir(folder, '*' + extension, QDir::Name | QDir::IgnoreCase, QDir::Files).entryList();
}

QStringList AssetsModel::getReferenceMeasurementNames() {
    return getNames(WorkspaceUtilities::getReferenceMeasurementPath(TestChartColorSpace_CMYK), ".mxf");
}

QStringList AssetsModel::getDisplayUniformityMeasurementsNames(int gridSize) {
    return getNames(WorkspaceUtilities::getDisplayUniformityMeasurementsPath(gridSize), ".duxf");
}

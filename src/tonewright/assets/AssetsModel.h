#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QObject>
#include <QStringList>

// What the asset browser and the pages share: lists of saved files, and the news that files have come, gone or changed
// their names. Whoever changes files emits the signals; the two trees listen, and SavedFiles tells all others.
class AssetsModel : public QObject {
    Q_OBJECT

public:
    AssetsModel();

    // The names of the files with that extension (".mxf"; none: all files), by name.
    static QStringList getNames(const QString& folder, const QString& extension = {});
    static QStringList getReferenceMeasurementNames(); // of printer verification
    static QStringList getDisplayUniformityMeasurementsNames(int gridSize);

signals:
    void sgRebuildAssetView(eWorkflowType type);
    void sgRebuildWorkflowSelector(bool show);
};

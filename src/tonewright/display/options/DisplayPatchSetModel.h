#pragma once

#include "foundation/RememberedFile.h"
#include "records/DisplayEnums.h"
#include "records/DisplayMeasurementInfo.h"
#include "vocabulary/WorkflowEnums.h"

#include <QObject>

class DisplayProfileOptionsInfo;

// Which colours are shown on a display and measured there. The patches are in the measurements that all display pages
// share.
class DisplayPatchSetModel : public QObject {
    Q_OBJECT

public:
    DisplayPatchSetModel(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements);

    eDisplayChartType getDisplayChartType() const;
    void setDisplayChartType(eDisplayChartType type); // also makes the patches of that size
    void resetDisplayMeasurementInfo();

    const QString& name() const { return _name; }
    void setName(const QString& name) { _name = name; }
    void setPatchSetNameFromFileOperation(const QString& path, bool success);
    bool loadPatchSetFile(const QString& path);
    bool loadPatchSetFromProfile(const QString& path);
    bool savePatchSet(const QString& path);

    QString getDisplayProfilePath() const; // for showing the patches
    QList<YKCT::Patch>& getDisplayPatches(eDisplayPatchType type);
    void setDisplayPatches(eDisplayPatchType type, const QList<YKCT::Patch>& patches);
    bool hasMeasuredColor() const;
    const RememberedFile& extractedImage() const; // the picture that further patches were taken from
    void setExtractedImage(const RememberedFile& image);

    void initiateWorkflow(bool initData);

signals:
    void sgWorkflowChanged(eWorkflowType workflow, bool initData);
    void sgAnimateUpdate(eWorkflowStep step);
    void sgSetPageTitle(QString pageTitle);

private:
    DisplayProfileOptionsInfo& _options;
    DisplayMeasurementInfo& _measurements;
    QString _name;
};

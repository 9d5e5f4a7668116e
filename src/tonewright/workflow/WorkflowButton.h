#pragma once

#include "vocabulary/WorkflowEnums.h"
#include "widgets/YKGlossyButton.h"

#include <QStringList>

// One step in the navigator. Files come to its page by the button, whether they are dropped on it or chosen in the
// asset browser: it tells what they are, and the page loads them.
class WorkflowButton : public YKGlossyButton {
    Q_OBJECT

public:
    explicit WorkflowButton(QWidget* parent = nullptr);

    eWorkflowStep step() const { return _step; }
    void setStep(eWorkflowStep step) { _step = step; }
    bool operator<(const WorkflowButton& other) const { return x() < other.x(); }

    bool takes(const QString& path) const;                           // in the workflow at work
    bool take(const QStringList& paths, bool isFromOutside = false); // answers whether it is something for the step
    void dropEvent(QDropEvent* event) override; // also called with what was dropped around the button

signals:
    // Each with the file's path
    void sgPatchSetDropped(const QString& path);
    void sgTestChartDropped(const QString& path);
    void sgMeasurementDropped(const QString& path);
    void sgDataA_Dropped(const QString& path);
    void sgDataB_Dropped(const QString& path);
    void sgMeasurementsDropped(const QStringList& paths);
    void sgLinearizationResultsDropped(const QString& path);
    void sgProfileSettingsDropped(const QString& path);
    void sgLightingParametersDropped(const QString& path);
    void sgIccProfileDropped(const QString& path);
    void sgDeviceLinkProfileSettingsDropped(const QString& path);
    void sgSourceProfileDropped(const QString& path);
    void sgDestinationProfileDropped(const QString& path);
    void sgDefineChartDropped(const QString& path);
    void sgDisplayProfileOptionsDropped(const QString& path);
    void sgDisplayProfileSettingsDropped(const QString& path);
    void sgDisplayMeasurementsDropped(const QString& path);
    void sgWorkflowDropped(const QString& path);

    void sgAnimateUpdate(eWorkflowStep step);
    void sgRebuildAssetView(eWorkflowType type);

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;

private:
    struct Teller;

    void takeWorkflow(const QString& path, bool isFromOutside);
    void takeFiles(const QStringList& paths);

    eWorkflowStep _step = WorkflowStep_Unknown;
};

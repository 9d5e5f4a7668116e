#pragma once

#include "foundation/RememberedFile.h"
#include "vocabulary/ColorTypes.h"
#include "vocabulary/MainFrameEnums.h"
#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class LinkProfileWorkflow;

namespace Ui {
class SelectProfilesForm;
}

// Where the source or the destination of a link is chosen: how the profile was measured, how far its measurements are
// smoothed, and the gamuts of both.
class SelectProfilesView : public QWidget {
    Q_OBJECT

public:
    explicit SelectProfilesView(eLinkInput input, QWidget* parent = nullptr);
    ~SelectProfilesView() override;

    void setWorkflow(LinkProfileWorkflow* workflow); // may be null

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgAnimateUpdate(eWorkflowStep step);
    void sgUpdateMetaInfo(const QString& colorSpace);
    void sgGamutChanged(); // the former one is gone

public slots:
    void onProfileDropped(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);
    void onLaunchImportDialog();
    void onUpdateView();
    void updateGamutListFromWorkflow();

protected:
    void showEvent(QShowEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    void onIlluminationChanged(eIlluminationMode mode);
    void onSmoothingChosen();
    void showMeasurements(bool isLoaded);
    void showSmoothing();
    void updateGamutGraph();

    const std::unique_ptr<Ui::SelectProfilesForm> ui;
    const eLinkInput _input;
    const eWorkflowStep _step;
    LinkProfileWorkflow* _workflow = nullptr;
    RememberedFile _shownGamut; // of this profile
};

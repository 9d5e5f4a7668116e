#pragma once

#include "link/LinkProfileInfo.h"

#include <QWidget>

#include <memory>

class LinkProfileWorkflow;
class QPushButton;

namespace Ui {
class LinkProfileSettingsForm;
}

// How a link separates: its black, its table and intent, the colours that stay pure. Every change goes into the
// workflow's record at once, and the controls are filled from nothing but the record.
class LinkProfileSettingsView : public QWidget {
    Q_OBJECT

public:
    explicit LinkProfileSettingsView(QWidget* parent = nullptr);
    ~LinkProfileSettingsView() override;

    void setWorkflow(LinkProfileWorkflow* workflow); // may be null

signals:
    void sgRebuildAssetView(eWorkflowType type);

public slots:
    void onUpdateView();
    void onProfileSettingsDropped(const QString& path);
    void onSaveButtonPressed(eWorkflowStep step);
    void onImportButtonPressed(eWorkflowStep step);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void connectEdits();
    // The change gets the record and the control's new value.
    template<class Control, class Change>
    void onEdit(Control* control, Change change);

    void showBlackGeneration(const LinkProfileInfo& info);
    void showPreferences(const LinkProfileInfo& info);
    void showColorPurity(LinkProfileInfo& info);
    QString fileFilter() const;

    const std::unique_ptr<Ui::LinkProfileSettingsForm> ui;
    std::array<QPushButton*, 7> _inkButtons{}; // by eComponentColor
    LinkProfileWorkflow* _workflow = nullptr;
    eComponentColor _componentColor = ComponentColor_Black; // whose purity is shown
};

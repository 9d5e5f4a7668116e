/*
 * Declares the settings page as a widget that works on a model it is given and talks to the
 * surrounding window only through signals and public slots.
 */
#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class DisplayProfileSettingsModel;
// Declaring the enum with its underlying type lets the signal take it by value without its header;
// the full definition must also use int.
enum eWorkflowButton : int;

namespace Ui {
class DisplayProfileSettingsForm;
}

// The page on which the user says what kind of ICC profile a display gets.
class DisplayProfileSettingsView : public QWidget {
    Q_OBJECT

public:
    explicit DisplayProfileSettingsView(DisplayProfileSettingsModel* model);
    ~DisplayProfileSettingsView() override;

signals:
    void sgEnableWorkflowButton(eWorkflowButton button, bool enable);
    void sgRebuildAssetView(eWorkflowType type);
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);

public slots:
    void onUpdateView();
    void onSetDisplayProfileSettingsTitleString(const QString& title);
    void onDisplayProfileSettingsDropped(const QString& path);
    bool onIccProfileDropped(const QString& path); // false when it can't be used here
    void onLoadInDisplayProfileSettingsPage(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);

protected:
    void showEvent(QShowEvent* event) override;

private slots:
    // setupUi connects these slots by name, as on_object_signal, so renaming a slot or its widget
    // breaks the link without a compile error.
    void on_useDefaultsCheckBox_clicked(bool checked);
    void on_cbProfileVersion_activated(int index);
    void on_cbProfileType_activated(int index);
    void on_cbChromaticAdaptation_activated(int index);

private:
    bool afterLoading(bool isLoaded, const QString& path, const QString& failure);

    const std::unique_ptr<Ui::DisplayProfileSettingsForm> ui;
    // Not owned: the view never deletes it, and it must stay alive while the page is in use.
    DisplayProfileSettingsModel* const _model;
};

#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"

#include <QTimer>
#include <QWidget>

#include <functional>
#include <memory>
#include <optional>

class PrinterProfileSettingsModel;
class ProfileSettingsInfo;

namespace Ui {
class PrinterProfileSettingsForm;
}

// The settings of a printer's profile beside their black curve, or a picture as they would print it. Every change
// goes into the record at once.
class PrinterProfileSettingsView : public QWidget {
    Q_OBJECT

public:
    explicit PrinterProfileSettingsView(PrinterProfileSettingsModel* model, QWidget* parent = nullptr);
    ~PrinterProfileSettingsView() override;

signals:
    void sgRebuildAssetView(eWorkflowType type);
    void sgActiveIllumination(eIlluminationMode condition); // the user wants the profile made of these readings

public slots:
    void onUpdateView();
    void onUpdateWhitePointValues(); // the light or the readings have changed
    void onSetProfileSettingsTitleString(const QString& title);

    // --- Files
    void onIccProfileDropped(const QString& path);
    void onProfileSettingsDropped(const QString& path);
    void onLoadInProfileSettingsPage(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);

protected:
    void showEvent(QShowEvent* event) override;

private slots:
    void on_cbWhitePoint_activated(int);
    void on_cbPreviewImages_activated(int);

private:
    // A control shows what `get` answers, and hands the user's changes to `set`.
    template<class Control, class Get, class Set>
    void bind(Control* control, Get get, Set set);
    void bindBlack();
    void bindExtraInks();
    void bindRendering();
    void bindTables();
    void bindSections();
    void showSettings();
    void showConditions();
    void showCurve();
    void takeCustomWhite();

    // --- The preview
    void listPreviewImages();
    void updatePreview();

    // --- Files
    bool load(const QString& path, const std::function<int()>& read);
    void takeName(const QString& path);

    const std::unique_ptr<Ui::PrinterProfileSettingsForm> ui;
    PrinterProfileSettingsModel* const _model;
    ProfileSettingsInfo& _settings;
    std::vector<std::function<void()>> _showValues; // one for each bound control
    QTimer _previewTimer;
    std::optional<QString> _previewedImage; // that the engine was given last
    bool _canPreview = false;
};

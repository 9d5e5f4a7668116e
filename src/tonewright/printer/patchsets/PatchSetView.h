#pragma once

#include "foundation/RememberedFile.h"
#include "vocabulary/ColorTypes.h"
#include "vocabulary/MainFrameEnums.h"
#include "vocabulary/WorkflowEnums.h"

#include <QElapsedTimer>
#include <QTimer>
#include <QWidget>

#include <array>
#include <functional>
#include <memory>
#include <utility>

class HeadsUpHelpWidget;
class PatchSetModel;
class PatchSetScene;
class QAbstractButton;
class QGraphicsView;
class QLabel;
struct _YKColor;

namespace Ui {
class patchSetForm;
}

// The first page of the printer workflows: the settings of the patch set beside its tiles. It keeps nothing of its own;
// all that it shows is read back from the model.
class PatchSetView : public QWidget {
    Q_OBJECT

public:
    static constexpr int MAX_GRANULARITY = 3; // of the patches around a spot colour

    explicit PatchSetView(PatchSetModel* model, QWidget* parent = nullptr);
    ~PatchSetView() override;

public slots:
    void finishEditing(); // of an ink, before it is saved
    void onUpdateView();
    void onUpdateColorGroupsView(); // a file has brought other groups
    void onHelpButtonClicked(bool showsHelp);
    void onLockButtonToggled(bool checked);

    // --- Files
    void onPatchSetDropped(const QString& path);
    void onProfileDropped(const QString& path);
    void onLoadInPatchSetPage(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgUpdateMetaInfo(const QString& patchCount);
    void sgUpdatePageNumInfo(const QString& pageCount);
    void sgRebuildAssetView(eWorkflowType type);
    void sgEnableWorkflowButton(eWorkflowButton button, bool enable);
    void sgPatchCountChosen(); // a name that was proposed for the profile no longer fits

protected:
    void showEvent(QShowEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    // Settings that fold away under their heading, which then tells their count.
    struct Section {
        QAbstractButton* heading;
        QWidget* body;
        QWidget* line;
        QLabel* count = nullptr;

        void setShown(bool shown) const;
        void setOpen(bool open) const;
        void setProtected(bool isProtected) const;
    };
    enum Group { AllPatches, GeneratedPatches, SpotPatches, ImagePatches }; // as the selector and the stack have them

    void connectControls();
    // Unless the user wants to keep what he has.
    void change(const std::function<void()>& patches);
    void replace(const std::function<void()>& patches);
    void onWorkFlowTypeChanged();
    void arrangeFor(eWorkflowType type, TestChartColorSpace space);
    void showWorkflowControls();
    void setRanges();
    std::pair<int, int> generatorLimits() const;
    void showPatchCount();
    void updateOptimizationControls();
    void onUpdateWriteProtection();
    void onUpdateColorPatchesView();
    void updateWorkflowSteps();
    void onPatchCountEdited(int count);
    void listFiles();
    void showLinearizations();
    void selectGroup(Group group);
    void drawPatches();
    void resizeAllViews();
    void showHint();
    void warnAboutMeasurements();

    // --- Files, and what optimisation takes from them
    void onFilesDropped(const QStringList& paths);
    void loadProfileNames();
    void selectSourceProfile();
    void onSourceProfileChosen(int index);
    void onOptimizeProfileDropped(const QString& path);
    void loadPatchSetFromImage(const QString& path);
    void showImage();
    void appendSpotColorsFromFile(const QString& path);
    void appendSpotColors(const QVector<_YKColor*>& colors);
    void chooseImage();
    void chooseSpotColors();

    const std::unique_ptr<Ui::patchSetForm> ui;
    PatchSetModel* const _model;
    Section _generator, _spotColors, _imageColors, _inkLimit, _linearization;
    std::pair<eWorkflowType, TestChartColorSpace> _arrangedFor{WorkflowType_Unknown, TestChartColorSpace_Unset};
    PatchSetScene* const _imagePatchScene;
    RememberedFile _shownImage;

    HeadsUpHelpWidget* _hint;
    QTimer _hintTimer;
    bool _wasHintShown = false;
    QElapsedTimer _sinceWarning;

    QString _lastImageFolder;
    QString _lastSpotColorFolder;
};

#pragma once

#include "colour/Patch.h"
#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class BasePatchSetModel;
class DisplayPatchSetModel;
class GenericPatchSetView;
class ImagePatchSetModel;
class ImagePatchSetView;
class QAbstractButton;
class QStackedWidget;
class SpotColorPatchSetModel;
class SpotColorPatchSetView;

namespace Ui {
class DisplayPatchSetForm;
}

// The page on which the user chooses the colours that are measured on a display: a standard set in one of three sizes,
// and with it spot colours and colours from a picture.
class DisplayPatchSetView : public QWidget {
    Q_OBJECT

public:
    explicit DisplayPatchSetView(DisplayPatchSetModel* model, QWidget* parent = nullptr);
    ~DisplayPatchSetView() override;

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgRebuildAssetView(eWorkflowType type);
    void sgAnimateUpdate(eWorkflowStep step);
    void sgUpdateMetaInfo(QString info); // the number of patches
    void sgEnableSaveButton(bool isEnabled);

public slots:
    void onUpdateView();
    void onWorkflowDropped() { onIterativePatchesLoaded(); }
    void onDisplayMeasurementsUpdated(const QString&) { onIterativePatchesLoaded(); }
    void onDisplayPatchSetDropped(const QString& filePath);
    void onIccProfileDropped(const QString& profilePath);
    void onLoadInDisplayPatchSetPage(const QString& path);
    void onSetPageTitle(const QString& pageTitle);
    void onWorkflowChanged(eWorkflowType workflow, bool initData);
    void onImportButtonPressed(eWorkflowStep workflowStep);
    void onSaveButtonPressed(eWorkflowStep workflowStep);
    void onIterativePatchesLoaded();  // other patches are in the record: show them
    void onIterativePatchesChanged(); // the user changed those on the page: put them into the record

    void on__allBtn_clicked(bool clicked);
    void on__genBtn_clicked(bool clicked);
    void on__spotBtn_clicked(bool clicked);
    void on__imgBtn_clicked(bool clicked);
    void on_defaultPatchesBtn_clicked(bool checked);
    void on__defaultOptimizationPatchesComboBox_activated(int index);

protected:
    void showEvent(QShowEvent* event) override;

private:
    // The views of the patches, as their pages are numbered.
    enum eDisplayPatchSetType : int {
        DisplayPatchSetType_All = 0,
        DisplayPatchSetType_Generic = 1,
        DisplayPatchSetType_SpotColor = 2,
        DisplayPatchSetType_Image = 3,
    };

    void registerListeners();
    QList<YKCT::Patch> standardPatches() const; // in two sets, of which the first tells the engine what to ask next
    void copyPatchesFromMainToSupportingModels();
    void copyPatchesFromSupportingModelsToMain();
    void showAllPatches();
    void showImage();
    void selectView(eDisplayPatchSetType type, QAbstractButton* button);
    void updateMarks();
    bool processDroppedPatchSet(QString path);

    const std::unique_ptr<Ui::DisplayPatchSetForm> ui;
    DisplayPatchSetModel* const _model;
    QString _defaultTitle;
    bool _copying = false; // the page's own models hear of what they are given

    std::unique_ptr<BasePatchSetModel> _allModel;
    std::unique_ptr<BasePatchSetModel> _genericModel;
    std::unique_ptr<SpotColorPatchSetModel> _spotModel;
    std::unique_ptr<ImagePatchSetModel> _imageModel;
    QStackedWidget* _views;
    GenericPatchSetView* _allView;
    GenericPatchSetView* _genericView;
    SpotColorPatchSetView* _spotView;
    ImagePatchSetView* _imageView;
};

#pragma once

#include "display/verification/ReferencePatchSetModels.h"
#include "patches/ImagePatchSet.h"
#include "patches/SpotColorPatchSet.h"
#include "vocabulary/WorkflowEnums.h"

class DisplayQAModel;
struct DisplayInfo;

namespace Ui {
class DisplayQAReferenceForm;
}

// Which display or projector is verified, and against which colours: a standard, spot colours, a picture or a file.
class DisplayQAReferenceView : public QWidget {
    Q_OBJECT

public:
    explicit DisplayQAReferenceView(DisplayQAModel& model);
    ~DisplayQAReferenceView() override;

    void initiateWorkflow();
    QString standardName() const; // that the reference in use comes from
    const DisplayQAModel& model() const { return _model; }

    void onMeasurementDropped(const QString& path);
    void followReference();  // whose file may have been made anew, unless that would cost readings
    QString referenceName(); // tells when its file is another one by now
    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);

signals:
    void sgReferenceFileSelected(const QString& name); // at every change of the reference
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isDone);
    void sgRebuildAssetView(eWorkflowType type);
    void sgAnimateUpdate(eWorkflowStep step);
    void sgUpdateMetaInfo(const QString& text);
    void sgEnableSaveButton(bool isEnabled);

protected:
    void showEvent(QShowEvent* event) override;

private:
    enum Source { Standard, Spot, Image, Custom }; // the rows of the list, and the pages of the stack

    void onDisplaySelected(const DisplayInfo& display);
    void followProfile(bool isOther); // the display's, which may have another name by now
    void onSourceChosen(int source);
    void onStandardChosen();
    void showStandard(int chart);
    void loadStandard();
    bool takeStandard();
    void takeReference();
    void putBackReference();   // the one that the display was measured against
    bool isReferenceAnother(); // in its file. One that was only renamed is called by its new name.
    void updateSaveButton();
    void warn(const QString& text);

    const std::unique_ptr<Ui::DisplayQAReferenceForm> ui;
    DisplayQAModel& _model;
    DisplayStandardPatchSetModel _standard;
    SpotColorPatchSetModel _spots;
    ImagePatchSetModel _image;
    CustomPatchSetModel _custom;
    const QList<BasePatchSetModel*> _sources{&_standard, &_spots, &_image, &_custom};
    int _loadedChart = 0;
    QString _loadedStandard, _loadedCondition;

    struct Reference {
        int source = Standard, standard = 0;
        QString condition, loadedStandard, name;
        YKCT::PatchList_t patches;
        RememberedFile picture;
    };
    Reference _taken;
    bool _isPuttingBack = false;
};

#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class ReferenceQASettingsModel;
class SampleChart;
namespace Ui {
class ReferenceQASettingsForm;
}

// The page on which the reference of a print is chosen. It shows the reference's patches, faintly those that the wedge
// doesn't have.
class ReferenceQASettingsView : public QWidget {
    Q_OBJECT

public:
    explicit ReferenceQASettingsView(ReferenceQASettingsModel* model);
    ~ReferenceQASettingsView() override;

public slots:
    void onMeasurementDropped(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);
    void followReference(); // whose file may be another by now, before anything is judged by it

signals:
    void sgAnimateUpdate(eWorkflowStep step);
    void sgRebuildAssetView(eWorkflowType type);

private:
    void onReferenceChosen(int index);
    bool loadReference(const QString& path, const QString& occasion = {});
    bool hasMeasurements(const QString& path);
    bool copyReference(const QString& path, const QString& target);
    bool handleInvalidReferenceFile(const QString& message); // answers false

    void onUpdateView();
    void initializeReferenceMeasurementComboBox();
    void showConditions();
    void drawMeasurementFilePatches();

    const std::unique_ptr<Ui::ReferenceQASettingsForm> ui;
    ReferenceQASettingsModel* const _model;
    SampleChart* _chart = nullptr;
};

#pragma once

#include "printer/charts/TestChartPrint.h"
#include "printer/settings/GrayChartScene.h"
#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class OBCParametersModel;
class QComboBox;

namespace Ui {
class OBCParametersForm;
}

// The user has a chart of greys computed, prints it, holds true greys against it under the viewing light, and names
// the row that matches in each column.
class OBCParametersView : public QWidget {
    Q_OBJECT

public:
    explicit OBCParametersView(OBCParametersModel* model, QWidget* parent = nullptr);
    ~OBCParametersView() override;

signals:
    void sgMeasurementsStored(const QString& file); // which they may also have come in
    void sgRebuildAssetView(eWorkflowType type);
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);

public slots:
    void onUpdateView();
    void onGrayPatchLetterClicked(const QString& letter, OBCColumnIndex column);

    // --- Files
    void onMeasurementDropped(const QString& path);
    void onProfileDropped(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);

protected:
    void showEvent(QShowEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private slots:
    void on__glossComboBox_activated(int);
    void on__grayChartTypeComboBox_activated(int);
    void on__btnPrint_clicked();
    void on__btnSaveAs_clicked();

private:
    void updateUIControls();
    void chooseRow(int column, int row);
    void fitScene();
    void onOBCGreyChartThreadFinished(bool result);
    bool saveImage(const QString& path);

    const std::unique_ptr<Ui::OBCParametersForm> ui;
    OBCParametersModel* const _model;
    GrayChartScene* const _scene;
    QList<QComboBox*> _rowChoices; // by column
    TestChartPrint _printer;
};

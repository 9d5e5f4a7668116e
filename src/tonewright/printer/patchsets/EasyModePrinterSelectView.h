#pragma once

#include "printer/charts/TestChartView.h"

#include <functional>

class PatchSetModel;

// The first page of basic printer profiling. The user picks printer, paper and one of three chart sizes; the colour
// space follows from the printer, and the layout from the instrument that was connected or chosen last. The printer
// maker's pages derive from it.
class EasyModePrinterSelectView : public TestChartView {
    Q_OBJECT

public:
    EasyModePrinterSelectView(PatchSetModel* patchSet, TestChartModel* chart);

public slots:
    void onUpdateView() override;
    void onMeasured(); // from sheets that were printed before
    void onWorkflowBegun();

signals:
    void sgEnableGoNextButton(bool enable);

protected:
    void showEvent(QShowEvent* event) override;
    void deviceBecameOnline(DeviceController* controller) override;
    void deviceBecameOffline(DeviceController* controller) override;
    void updateDeviceControls() override;
    void initializePaperFormatComboBox() override;

    virtual eWorkflowType workflowType() const { return WorkflowType_PrinterProfileEasy; }
    virtual int patchCount() const; // as the user chose
    void reportDone(bool hasInstrument);
    const QString& printerName() const { return _printerName; } // empty until printers are found
    TestChartColorSpace colorSpace() const { return _colorSpace; }

    PatchSetModel* const _patchSet;

private:
    void initializePrinterComboBox();
    void choosePrinter(const QString& name);
    void followColorSpace();
    bool mayMakeChart() const;
    void restartPatchSet();
    void applyChartSize();
    int sizeOfChart() const;
    void choosePaper();
    void takeChosenDevice();
    void offerDevices();
    void changePatches(const std::function<void()>& change); // unless the user wants to keep the readings

    struct Choice {
        TestChartColorSpace colorSpace = TestChartColorSpace_RGB; // of the printer; without one charts are saved as RGB
        QString printerName;
        int chartSize = 1; // as the list has them
    };
    Choice _chosen; // by the user, also for the next workflow

    // Of the present workflow
    TestChartColorSpace _colorSpace = _chosen.colorSpace;
    QString _printerName;
    int _chartSize = _chosen.chartSize;
};

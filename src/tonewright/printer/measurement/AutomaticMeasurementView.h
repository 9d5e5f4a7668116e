#pragma once

#include "printer/measurement/MeasurementModel.h"
#include "printer/measurement/MeasurementViewBase.h"

namespace YKCT {
class Patch;
}

// What the pages of the scanning table and the chart reader share: "Measure" reads a whole page of the chart, "Cancel"
// stops when the next readings come, and each reading says where on the page it was taken.
class AutomaticMeasurementView : public MeasurementViewBase {
    Q_OBJECT
    Q_PROPERTY(int sheetToMeasure READ currentPageNumber) // for whoever lays it there

protected:
    using Placed = std::vector<std::pair<YKCT::Patch*, CorvaneDevice::Measurement>>;

    AutomaticMeasurementView(DeviceStatusControlBase* status, PatchGridScene* scene, QWidget* instructions);

    virtual void startPage() = 0; // from whichever step the last one ended at
    virtual void updateUI(bool isBusy);
    void onDrawPatchesAndUpdateUI() override;
    void showEvent(QShowEvent* event) override;
    void chartWasLoaded() override;
    void askForChart() override;

    void deviceBecameOnline();
    void deviceBecameOffline();
    Placed findPatches(const Readings& readings);          // on the current page; places without a patch are left out
    virtual bool findsPageItself() const { return false; } // and then asks for it once the sheet is there
    bool mayReadPage();                                    // or its readings wouldn't go with those of the others
    virtual QString pageRequest() const = 0;               // for the sheet %1
    // Turns the page and asks for that sheet, or closes the run after the last one. False when the user gave the page
    // up, since it was another sheet.
    bool measurementCompleted();
    bool isCorrectPage(); // asks once for each run

    bool _stopRequested = false;
    bool _hasBrokenOff = false; // the last run, or it isn't over

private:
    void onMeasureButtonClicked();
    void askForPage();
    int nextPage() const; // 0 when there is none
    void onCancelButtonClicked();

    bool _isPageConfirmed = false;
    bool _wasComplete = false; // before its page was read
};

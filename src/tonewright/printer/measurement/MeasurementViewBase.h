#pragma once

#include "binding/MeasurementDevices.h"
#include "instruments/DeviceController.h"
#include "vocabulary/ColorTypes.h"
#include "vocabulary/MainFrameEnums.h"
#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>
#include <optional>
#include <set>

class DeviceStatusControlBase;
class MeasurementModel;
class PatchGridScene;
class QAbstractButton;
class SheetReading;
class TestChartInfo;

namespace Ui {
class MeasurementForm;
}

// What the measuring pages of all instruments share: the chart as a grid, a page at a time, the printer and its paper,
// the conditions of what was measured, and the files. A view works on the model of the workflow at work, and listens
// to its instrument while it is shown.
class MeasurementViewBase : public QWidget {
    Q_OBJECT

public:
    ~MeasurementViewBase() override;

    // To the model and the workflow
    void registerPrivateListeners();
    void unRegisterPrivateListeners();

    int currentPageNumber() const { return _currentPage; }
    bool isReadingSheet() const { return bool(_sheet); }
    void goOnWithChart();                       // after its workflow was opened
    static QString convertToLetter(int column); // from 0: A to Z, 2A to 2Z, 3A

public slots:
    virtual void onUpdateView();

    void onSaveButtonPressed(eWorkflowStep step);
    void onImportButtonPressed(eWorkflowStep step);
    void onMeasurementDropped(const QString& path);
    void onMeasurementsDropped(const QStringList& paths); // to be averaged
    void onProfileDropped(const QString& path);

signals:
    void sgUpdateDeviceView(); // the chart may be one for another instrument now
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isGreen);
    void sgRebuildAssetView(eWorkflowType type);
    void sgEnableIterativeWorkflow(bool enable);
    void sgMeasurementInProgress(bool isMeasuring);
    void sgEnableWorkflowButton(eWorkflowButton button, bool enable);
    void sgShowPatchViewerPage(bool show);
    void sgMeasurementTaken(bool success); // and about to be stored
    void sgReadingsChanged();              // they are, by now
    void sgMeasurementsStored();           // what is on the page is in a file, too
    void sgStoredIn(const QString& file);  // which is this one; there may be more with all of it

protected:
    using Controller = CorvaneDevice::DeviceController;
    using Readings = std::vector<CorvaneDevice::Measurement>;
    using Attributes = std::map<std::string, std::string>;

    // Takes all of them over. Not every instrument is calibrated by the user.
    MeasurementViewBase(DeviceStatusControlBase* status, PatchGridScene* scene, QWidget* instructions,
                        QWidget* calibration = nullptr);

    static MeasurementModel& model();
    static TestChartInfo& chart();

    // --- What each instrument does in its own way
    virtual Controller* controller() const = 0; // null in an edition without that instrument
    virtual CorvaneDevice::IDeviceControllerListener* listener() = 0;
    virtual void initUI() = 0; // for the workflow at work, whenever the page appears
    virtual void handleDeviceMeasurementMode(eMeasurementMode mode) = 0;
    virtual void registerListeners();
    virtual void unRegisterListener();
    virtual void chartWasLoaded() {}
    void selectItemToMeasure();                                                 // on this page, if it has one left
    void selectItemToMeasure(const std::pair<int, std::pair<int, int>>& after); // the next one without a reading
    // Whether an instrument reads several lights in that mode, which don't mix with those of one.
    virtual bool hasSeveralLights(eMeasurementMode mode) const;
    // The light of a mode with only one. First-generation instruments may have a filter before their lamp.
    virtual eIlluminationMode singleLight() const { return IlluminationMode_M0; }
    // Patches that were read under no light in common, or by different standards, make no profile, and grays that were
    // matched by eye go with the readings: the user is asked before that happens. Those of the places get new readings.
    bool mayAddReadings(const QList<eIlluminationMode>& lights, const std::set<std::pair<int, int>>& places);
    virtual QString decodeError(int code) const;

    // --- The instrument's state. Basic workflows lead through a page for each.
    void deviceBecomeOffline();
    void deviceBecomeOnline(bool isReady);
    void deviceBeginMeasure();
    void deviceReceiveMeasurement();

    // --- A run
    void setMeasuring(bool isMeasuring); // meanwhile the window is locked and the page can't be turned
    bool isMeasuring() const { return _isMeasuring; }
    void finalizeMeasurement();
    bool verifyMeasurementsForMismatch(eIlluminationMode condition);
    bool confirmsPage(); // asks whether the sheet is the right one: it doesn't look so
    void tellIfNoBrighteners();

    // --- The grid
    void drawPatches();
    virtual void onDrawPatchesAndUpdateUI(); // and frames what to measure first
    bool canIncreasePageNumber() const;
    void jumpToPageNumber(int page);
    int currentRowNumber() const; // the selected one, counted from 1 over the whole chart
    void updateViewAndSelectNextItem();

    // --- The controls
    void showMessage(const QString& text);
    void showResult(const QString& text); // of a whole chart, as long as it has readings
    virtual void askForChart() { showMessage({}); }
    QString completedMessage() const;
    void updateMeasurementModeUI(eMeasurementMode mode);
    void nameSingleModes(bool hasUVCutFilter);
    void showLowResolution(bool show);
    void showBarcode(bool show);
    void showAveraging(bool show);

    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

    const std::unique_ptr<Ui::MeasurementForm> ui;
    DeviceStatusControlBase* const _status;
    PatchGridScene* const _scene;
    bool _isDeviceOnline = false;
    // Being read by an instrument that reads whole sheets. However a run ends, what isn't finished then leaves nothing.
    std::unique_ptr<SheetReading> _sheet;

private:
    enum class Outcome { Done, Failed, GivenUp };
    static Outcome outcomeOf(bool success) { return success ? Outcome::Done : Outcome::Failed; }

    void connectControls();
    void connectPrinterAndPaper();
    QList<std::pair<eMeasurementMode, QAbstractButton*>> modeButtons() const;
    void offerPatchViewer();

    void chooseMode(eMeasurementMode mode);
    bool mayChangeLights(eMeasurementMode mode);
    bool mayClearReadings(const QString& question);
    void turnToPageToMeasure();

    void onUpdatePrinterComboBox();
    void onUpdatePaperComboBox();
    void onUpdateIllumination(eIlluminationMode condition);
    void onUpdateIlluminationMode();
    void fitGrid();
    void updatePageButtons();

    QStringList saveFilters() const;
    // Both append the files that they have written.
    Outcome save(const QString& path, const QString& filter, QStringList& files);
    Outcome saveCGATS(const QString& path, const QString& filter, QStringList& files);
    void doubt(const QString& text);
    void withdrawDoubt();
    bool mayLeaveOut(const QList<eIlluminationMode>& lights);
    bool mayReplaceFiles(const QString& path, const QList<eIlluminationMode>& conditions);
    Outcome load(const QString& path, QStringList& files, QString& error); // the file, and its copy among the assets
    void importCGATSMeasurement(const QString& path);
    void showLoaded(const QStringList& files = {});

    int _currentPage = 1;
    bool _isMeasuring = false;
    bool _hasPatchViewer = true;
    bool _showsResult = false;
    std::optional<std::pair<QString, bool>> _beforeDoubt; // what was shown, and whether as a result
    QList<QMetaObject::Connection> _privateListeners;
    std::pair<Controller*, CorvaneDevice::IDeviceControllerListener*> _registration{};
};

#pragma once

#include "analysis/LabDataMapper.h"
#include "analysis/PatchCompareScene.h"
#include "analysis/StandardCriteria.h"
#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

#include <memory>

class DataAnalysisModel;
class QADataReportWriter;
class TestChartInfo;
struct DisplayQAReferenceInfo;
struct MeasuredDataSet;
namespace Ui {
class DataAnalysisForm;
}

enum eDataReportFormat : int {
    DataReportFormat_DataAnalysis = 0, // two files of the user's choice, and their statistics
    DataReportFormat_QA = 1,           // a print or a display against its reference, with tolerances and a verdict
};

// The page that compares two sets of measurements and writes the report. There is one of each format.
class DataAnalysisView : public QWidget {
    Q_OBJECT

public:
    DataAnalysisView(DataAnalysisModel* model, eDataReportFormat format);
    ~DataAnalysisView() override;

    DataAnalysisModel& model() const { return *_model; }
    // A workflow begins: what the page had is gone. Verifying a display resets the record of prints, and the reverse.
    void setWorkflowType(eWorkflowType type);

public slots:
    // --- Files to compare. The first one is always A.
    void onDataset_A_Dropped(const QString& path);
    void onDataset_B_Dropped(const QString& path);
    void onPerformDataAnalysis();
    // Whoever shows, judges or saves a comparison looks first whether its files are still the same. Those that were
    // made anew are read again.
    void followFiles();

    // --- Verification. A display is judged at once, a print whenever the page is shown.
    void onQAReferenceFileSelected(const TestChartInfo& wedge); // its patches hold the reference's measurements
    void onPrinterQAWorkflowLoaded() { setWorkflowType(WorkflowType_PrinterQA); }
    void onDisplayQAMeasurements(const DisplayQAReferenceInfo& display); // under the conditions selected in the model
    void onClearDisplayQAMeasurements() { onClearResults(); }
    void onReferenceFileSelected(const QString& name);

    void onClearResults(); // the data sets stay

signals:
    void sgFollowReference(); // for the page that has read it
    void sgSetCriteriaResult(Verdict verdict);
    void sgBindToD50(bool isBound); // and 2 degrees: there is no other choice
    void sgReportSaved();
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgAnimateUpdate(eWorkflowStep step);
    void sgUpdateMetaInfoA(const QString& patchCount);
    void sgUpdateMetaInfoB(const QString& patchCount);
    void sgRebuildAssetView(eWorkflowType type);

protected:
    void showEvent(QShowEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    using Patches = QList<YKCT::Patch>;

    // --- The page
    void initCriteriaWidget();
    void registerListeners();
    void setHelpTopics(eWorkflowType type);
    bool judgesDisplay() const;
    bool judgesPrint() const;
    void showDisplayStats();
    void setButtonState();
    void fitPatches();
    void onPatchMouseHover(int row);
    void onPatchMouseExit();

    // --- Intake
    void datasetDropped(const QString& path, DataSetType set);
    void forgetDataSet(DataSetType set);
    bool lookAtFiles();
    bool hasComparison(); // of the files as they are by now
    void followDataSets();
    bool loadDataSet(const QString& path, DataSetType set, MeasuredDataSet& loaded);
    void offerToCopy(const QString& path, const Patches& patches);
    bool validateDataSets(Patches& a, Patches& b, const QString& nameB);
    QString objectionToDataSets(Patches& a, Patches& b, const QString& nameB) const;
    bool canCompareData(const Patches& first, const QString& firstLabel, const Patches& second,
                        const QString& secondLabel);
    static bool compareTargetPatches(const Patches& a, const Patches& b);
    void judge();
    void judgePrint();
    void checkCalibration();

    // --- Comparison
    void compareMeasurements(const Patches& a, const Patches& b, ePatchLayoutType layout);
    void dropComparison();
    void onUpdateStats();
    void onDeltaESelectionChanged();
    void setThreshold(eStandardTolerance kind, double threshold);
    void onShowDeltaEWarning();

    // --- Reports
    void saveReport();
    QADataReportWriter reportWriter() const;
    void exportIDEAllianceReport();
    void addToTrending();

    const std::unique_ptr<Ui::DataAnalysisForm> ui;
    DataAnalysisModel* const _model;
    const eDataReportFormat _reportFormat;
    PatchCompareScene* const _patchScene;
    QWidget* _criteriaControl = nullptr;

    Patches _dataSetAAsLoaded; // matching cuts the model's down
    Patches _wedgeReference;   // that the print is judged by, whenever it was measured
    bool _targetsComparable = false;
    bool _isFollowing = false; // files that have changed

    eDeltaEType _deltaEType = DeltaEType_1976;
    StandardCriteria _currentCriteria;
    std::unique_ptr<MeasurementDetailModel> _comparison; // none while no results are shown
    Verdict _verdict = Verdict::None;
    bool _deltaEWarningPending = false;
};

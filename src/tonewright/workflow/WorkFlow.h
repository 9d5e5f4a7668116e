#pragma once

#include "colour/IlluminationModeList.h"
#include "foundation/RememberedFile.h"
#include "records/AttributeText.h"
#include "vocabulary/WorkflowEnums.h"

#include <QObject>

#include <memory>

class AdvancedEditorWorkflow;
class DisplayWorkflow;
class IccProfileModel;
class LinkProfileWorkflow;
class LoadCalibrationWorkflow;
class MeasurePrintChartWorkflow;
class MeasureReferenceChartWorkflow;
class MeasurementDocumentModel;
class QGraphicsScene;
class QGraphicsView;
class QRectF;
class ScannerProfileWorkflow;
class TestChartInfo;
enum class WorkflowClass;

// The two sets of measurements that a workflow compares.
enum eMConditionChoice : int { MConditionChoice_A = 0, MConditionChoice_B = 1 };
enum eCalibrationChoice : int { CalibrationChoice_A = 0, CalibrationChoice_B = 1 };

enum eWorkflowDialogType : int { WorkflowDialogType_ResolveMismatch = 0 };

// The workflow at work. There is one at any time, of the class that its type asks for; pages reach it through
// getInstance() and leave to it what differs between workflows. The base serves every workflow that needs nothing of
// its own.
class WorkFlow : public QObject {
    Q_OBJECT

public:
    explicit WorkFlow(eWorkflowType type);
    ~WorkFlow() override;

    // --- The workflow at work
    static WorkFlow* newWorkFlow(eWorkflowType type); // ends the former one
    static WorkFlow* getInstance();                   // throws an Exception when there is none
    static void end();

    // While a file is being opened: the former workflow waits, and is back at work unless the new one is kept. So
    // init() may be called again after destroy().
    class Attempt {
    public:
        explicit Attempt(eWorkflowType type);
        ~Attempt();
        void keep() { _isKept = true; }
        Q_DISABLE_COPY_MOVE(Attempt)

    private:
        std::unique_ptr<WorkFlow> _former;
        const eWorkflowType _formerObjectType;
        const eWorkflowType _formerType;
        const TestChartColorSpace _formerColorSpace;
        bool _isKept = false;
    };

    // Null when another kind of workflow is at work. Those of classes in other rooms are defined there.
    static DisplayWorkflow* getDisplayInstance();
    static AdvancedEditorWorkflow* getAdvancedEditorInstance();
    static LoadCalibrationWorkflow* getLoadCalibrationInstance();
    static LinkProfileWorkflow* getLinkProfileInstance();
    static ScannerProfileWorkflow* getScannerProfileInstance();
    static MeasurePrintChartWorkflow* getMeasurePrintChartInstance();
    static MeasureReferenceChartWorkflow* getMeasureReferenceChartInstance();

    // A new object of that class, for the program's bridge to the edition switchboard. A class that this room doesn't
    // know is the bridge's own business; here the base takes its place.
    static std::unique_ptr<WorkFlow> make(WorkflowClass which, eWorkflowType type);

    // --- Messages over the active window, whose cursor is an arrow meanwhile
    static bool msgQuestion(const QString& text);
    static void msgWarning(const QString& text);
    static void msgInfo(const QString& text);
    static void msgError(const QString& text);

    // --- What differs between workflows
    virtual void setActiveWorkflowStep(eWorkflowStep) {}
    virtual bool saveWorkflow(const QString& path, AttributeMap attributes); // only workflows with files of their own
    virtual bool loadWorkflow(const QString& path, AttributeMap& attributes);
    virtual bool saveCustomAttributes(AttributeMap&) { return true; } // adds the workflow's own settings
    virtual bool loadCustomAttributes(const AttributeMap&) { return true; }
    virtual MeasurementDocumentModel* measurementModel();   // of printed charts
    virtual TestChartInfo* blankChart() { return nullptr; } // see WorkflowDocumentModel
    virtual IccProfileModel* profileModel() const;
    virtual void useLegacyCharts(bool use);
    virtual bool showImportButton(eWorkflowStep) const { return false; }
    virtual void drawPatchScene(QGraphicsScene&, QGraphicsView*, QRectF&) {}
    virtual void drawMeasurementScene(QGraphicsScene&, QGraphicsView*, QRectF&) {}
    virtual void usePaperPrinter(bool use) { _paperPrinter = use; }
    virtual bool hasPaperPrinter() const { return _paperPrinter; }
    virtual QString whatisthis() const { return QStringLiteral("Workflow"); } // help topic

    // --- Whether a loaded chart fits. Whoever asks needn't tell the user.
    virtual bool validateForTestChart(const TestChartInfo& chart);
    virtual bool validateColorSpace(const TestChartInfo& chart);
    virtual bool validateChartLayout(const TestChartInfo& chart);
    bool isColorspaceOk(TestChartInfo& chart); // true, or an Exception
    static bool promptConfirmColorSpace(TestChartColorSpace space);

    // --- The light under which each set was measured. What is recorded stays until it is forgotten. When the two
    // differ, the user is asked.
    void setMeasurementConditionChoices(eMConditionChoice set, const YKCT::IlluminationModeList& choices);
    void measurementConditionChoices(eMConditionChoice set, YKCT::IlluminationModeList& choices);
    eIlluminationMode measurementCondition(eMConditionChoice set) const;
    virtual void setMeasurementCondition(eMConditionChoice set, eIlluminationMode mode);
    void forgetMeasurementCondition(eMConditionChoice set) { _mconditions.remove(set); }
    // In place of what was recorded, and without a question.
    void recordMeasurementCondition(eMConditionChoice set, eIlluminationMode mode) { _mconditions[set] = mode; }
    bool hasCommonMeasurementCondition() const;
    void setMeasurementConditionMismatch();
    void clearMeasurementConditionMismatch() { _mismatchText.clear(); }
    void showResolveDialog();
    void useDialog(eWorkflowDialogType type, bool use);

    // --- The instrument calibration that each set follows; the first one recorded stays.
    void setCalibration(eCalibrationChoice set, eDeviceCalibrationStandard standard);
    eDeviceCalibrationStandard calibration(eCalibrationChoice set) const;

    // Pages show the texts beside their choices of a condition.
    QMap<eMConditionChoice, YKCT::IlluminationModeList> _mconditionChoices;
    QMap<eCalibrationChoice, eDeviceCalibrationStandard> _calibrations;
    QString _mismatchProblem;
    QString _mismatchRemedy;
    QString _mismatchText; // empty when the conditions agree
    QString _labelA;
    QString _conditionNameA;
    QString _labelB;
    QString _conditionNameB;
    bool _mconditionChanged = false; // by the user's answer
    bool _useResolveDialog = true;
    bool _resolveDialogBlocked = false; // for a moment after it was shown
    bool _paperPrinter = true;
    RememberedFile _file; // that it was saved in or opened from last

signals:
    void sgUpdateIllumination(eIlluminationMode selected);

public slots:
    void onUnblockMconditionDialog() { _resolveDialogBlocked = false; }

protected:
    virtual void initPrivate() {} // once the object is the one at work
    virtual void init();          // listen to the pages
    virtual void destroy();       // and stop it

    // The workflow at work as that class; else null, with a line in the log if there is a text for it.
    template<class Workflow>
    static Workflow* instanceOf(const char* errorText = nullptr) {
        auto* workflow = dynamic_cast<Workflow*>(_instance);
        if (!workflow && errorText)
            logMissing(errorText);
        return workflow;
    }

private:
    static WorkFlow* start(eWorkflowType type);
    static void logMissing(const char* errorText);

    QMap<eMConditionChoice, eIlluminationMode> _mconditions;

    static inline constinit WorkFlow* _instance = nullptr;
};

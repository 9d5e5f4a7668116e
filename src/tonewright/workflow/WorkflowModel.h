#pragma once

#include "files/DocumentModels.h"
#include "records/AttributeText.h"
#include "vocabulary/ActiveWorkflow.h"

#include <QObject>

#include <functional>

class PrinterQAInfo;
class TestChartInfo;

// Which workflow is at work, and at which step. Saves it to a file and opens it again, and tells the pages what has
// changed.
class WorkflowModel : public QObject, public WorkflowDocumentModel {
    Q_OBJECT

public:
    // Keys of the attributes in workflow files
    static constexpr QLatin1String WORKFLOW_TYPE{"WorkflowType"};
    static constexpr QLatin1String WORKFLOW_STEP{"WorkflowStep"};
    static constexpr QLatin1String PROFILE_FILE_NAME{"ProfileFilename"};
    static constexpr QLatin1String MADE_PROFILE{"MadeProfile"};

    explicit WorkflowModel(PrinterQAInfo& quality);
    ~WorkflowModel() override;

    static eWorkflowType getWorkflowType() { return ActiveWorkflow::type; }
    static TestChartColorSpace getColorSpace() { return ActiveWorkflow::colorSpace; }
    static void setWorkflowType(eWorkflowType type, TestChartColorSpace space);

    eWorkflowStep getActiveWorkflowStep() const { return _activeStep; }
    void setActiveWorkflowStep(eWorkflowStep step) { _activeStep = step; }

    static QString workflowTypeString(eWorkflowType type); // as files hold it; not every value has one
    static QString workflowStepString(eWorkflowStep step);

    AttributeMap getAttributeMap() const;
    void updateView();
    // Gets the pages of a workflow ready that is about to be opened. Where there are none, its file is refused.
    void setMakePages(std::function<bool(eWorkflowType)> makePages) { _makePages = std::move(makePages); }
    // Asked before a file takes the place of the workflow at work.
    void setMayEndWorkflow(std::function<bool()> mayEnd) { _mayEnd = std::move(mayEnd); }
    // Whether a step is marked as done.
    void setIsDone(std::function<bool(eWorkflowStep)> isDone) { _isDone = std::move(isDone); }
    void initializePrinterQAWorkflow();
    static int timesRefused() { return _timesRefused; } // a file that was no use

    // --- For documents
    bool saveCustomAttributes(AttributeMap& attributes) override;
    TestChartInfo* blankChart() override;
    void setColorSpace(TestChartColorSpace space) override { setWorkflowType(getWorkflowType(), space); }
    void setAnchorCondition(eIlluminationMode condition) override;

public slots:
    void onSaveWorkFlow(const QString& path);
    void onWorkflowDropped(const QString& path);
    void onLoadWorkFlow(const QString& path) { onWorkflowDropped(path); }
    void updateFromAttributeMap(const QMap<QString, QString>& attributes) override;

signals:
    void sgWorkFlowTypeChanged(eWorkflowType type, TestChartColorSpace space);
    void sgWorkFlowTypeChangedUpdateView(eWorkflowType type, TestChartColorSpace space);
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen); // done
    void sgRebuildAssetView(eWorkflowType type);
    void sgRebuildWorkflowSelector(bool show);
    void sgWorkflowSaved(bool success);
    void sgWorkflowLoaded(bool success);
    void sgJumpToWorkflowStep(eWorkflowStep step);
    void sgQAReferenceFileSelected(const TestChartInfo& chart);
    void sgReferenceFileSelected(const QString& fileName);
    void sgUpdatePageNumInfo(const QString& pages);
    void sgInitializePatches(bool initialize); // whether a change of type may give the pages new patches
    void sgPrinterQAInfoChanged();
    void sgAnimateUpdate(eWorkflowStep step);
    void sgCheckForSaved();

private:
    struct FileKind;

    bool save(const QString& path);
    QString madeProfile() const;
    // The type and the profile are the file's.
    bool canOpen(const QString& path, const FileKind& kind, eWorkflowType& type, QString& madeProfile) const;
    bool load(const QString& path, const FileKind& kind, eWorkflowType type);
    bool loadDisplayFile(const QString& path, AttributeMap& attributes);
    bool loadPrinterFile(const QString& path, AttributeMap& attributes);
    bool loadOwnFile(const QString& path, AttributeMap& attributes);
    bool announceLoaded(const FileKind& kind, const QString& madeProfile);

    static inline int _timesRefused = 0;
    eWorkflowStep _activeStep = WorkflowStep_Unknown;
    PrinterQAInfo& _quality;
    std::function<bool(eWorkflowType)> _makePages = [](eWorkflowType) { return true; };
    std::function<bool()> _mayEnd = [] { return true; };
    std::function<bool(eWorkflowStep)> _isDone = [](eWorkflowStep) { return false; };
    const Provision<WorkflowDocumentModel> _forDocuments{*this};
};

#pragma once

#include "shell/Wire.h"
#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"

#include <QList>
#include <QObject>
#include <QStringList>

#include <functional>

class AssetView;
class AssetsModel;
class DisplayModelFactory;
class MainFrame;
class ModelFactory;
class OutdatedProfiles;
class QPushButton;
class QWidget;
class WorkflowModel;
class WorkflowView;

// What the main window shows above a page to load and save its data.
enum class PageData {
    Usual,    // as in most steps: both buttons under "Page Data", none in basic workflows
    None,     // nothing
    LoadSave, // both buttons, in basic workflows, too
    LoadOnly,
    Import, // as well, but without that heading
};

// The page of a workflow step, and what the main window shows around it. Steps of projectors share the displays' pages.
struct StepPage {
    QList<eWorkflowStep> steps;
    const char* title; // marked with QT_TRANSLATE_NOOP("MainFrame", ...)
    QWidget* page;
    PageData data = PageData::Usual;
    bool hasBack = true;
    QList<eWorkflowType> types = {}; // the row is only for these, not for all of the group; the first that fits counts
    std::function<void()> onShow = {}; // right before the page appears
    bool showsResults = false;
    const char* loadText = nullptr; // in place of "Load"; marked like the title
};

// How workflows begin. Each group with pages in one may have a row for it; the first row names the first step.
struct WorkflowStart {
    QList<eWorkflowType> types;
    eWorkflowStep firstStep;
    // Gets the models ready. Not to be initialized are those whose data was just read from a workflow file.
    std::function<void(eWorkflowType type, TestChartColorSpace space, bool initialize)> prepare = {};
    // Takes a profile that was dropped on the step where the workflow makes its own.
    std::function<void(const QString& path)> openProfile = {};
};

// The parts of the main window that pages are made and wired with.
struct WindowParts {
    MainFrame* window;
    WorkflowView* navigator; // its getters give the buttons of the steps
    AssetView* assetView;
    AssetsModel* assets;
    QPushButton* saveButton;
    WorkflowModel* workflow;
    OutdatedProfiles* outdatedProfiles;

    ModelFactory& printerModels;
    DisplayModelFactory& displayModels;
};

// The pages that one room brings to the main window. It makes them, holds a Provision for those that lower rooms
// reach, and deletes the views before their models. All else the main window learns from the tables.
//
// A new group is a class in shell/pages/ with one row in PageGroups.cpp, which names its workflows: it isn't made
// before one of them begins. So nothing that the program needs without them may hang on it.
class PageGroup {
public:
    PageGroup() = default;
    virtual ~PageGroup() = default;
    Q_DISABLE_COPY_MOVE(PageGroup)

    virtual QList<StepPage> steps() const = 0;
    virtual QList<WorkflowStart> workflows() const { return {}; }
    virtual QList<Wire> wires(const WindowParts& parts) = 0; // asked anew whenever a further group was made

    // A profile is being made: the program can't be left without losing it.
    virtual bool isBuilding() const { return false; }
    // What is in no file yet
    enum class Unsaved { Nothing, Patches, Measurements };
    virtual Unsaved unsavedWork() const { return Unsaved::Nothing; }
    virtual void forgetUnsavedWork() {}
};

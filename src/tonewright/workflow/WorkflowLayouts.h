#pragma once

#include "ui_WorkflowViewForm.h"
#include "vocabulary/WorkflowEnums.h"
#include "workflow/AssetType.h"

#include <QList>

// How the navigator looks in each workflow, as tables over its form.

using WorkflowForm = Ui::WorkflowViewForm;
using StepMember = WorkflowButton* WorkflowForm::*;

// Small buttons at the end of the steps, each with its text, that lead on to another workflow.
struct WorkflowLink {
    QPushButton* WorkflowForm::*button;
    QLabel* WorkflowForm::*label;

    static const QList<WorkflowLink>& all();
};

struct WorkflowLayout {
    QList<eWorkflowType> types;
    const char* title; // to be translated
    const char* icon;  // null: a printer's, by the colour space
    QWidget* WorkflowForm::*page;
    QList<StepMember> steps; // from left to right
    QList<QPushButton * WorkflowForm::*> links;
    bool marksFirstStep = true;
    bool isLocked = false; // the steps only show what is going on

    static const WorkflowLayout* find(eWorkflowType type); // null for none
};

// What a step is to the navigator, whatever the workflow.
struct WorkflowStepButton {
    StepMember button;
    eWorkflowStep step;
    bool useCheck = false; // is marked as long as it isn't done
    bool isGreen = false;  // is done from the beginning
    bool showMetaInfo = false;
    const char* editionIcon = nullptr; // in the edition's folder of workflow pictures
    bool canBePressed = true;

    static const QList<WorkflowStepButton>& all();
};

// The steps that a changed step is built on have changed, too: each ends its animation before the next one does.
struct WorkflowAnimation {
    struct Run {
        StepMember button;
        int milliseconds;
    };
    QList<eWorkflowStep> steps;
    QList<Run> runs;

    static const QList<WorkflowAnimation>& all();
};

// Which steps take an asset; those of other workflows aren't on screen.
QList<StepMember> stepsThatTake(AssetType asset, eWorkflowType type);

// A projector's steps show the display's pages, and all measurements of displays share one button.
eWorkflowStep sharedStep(eWorkflowStep step);
// The step that the shared button stands for in a workflow; the same one in workflows without displays.
eWorkflowStep displayMeasurementStep(eWorkflowType type, eWorkflowStep step);

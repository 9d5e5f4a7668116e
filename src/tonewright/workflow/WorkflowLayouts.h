#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QList>

class QLabel;
class QPushButton;

namespace Ui {
class WorkflowViewForm;
}

// What the navigator shows, as tables: the steps there are, and those of each workflow.

// All that the navigator knows of a step.
struct WorkflowStepButton {
    enum Trait {
        Plain = 0,
        Check = 1 << 0,     // is marked as long as it isn't done
        Done = 1 << 1,      // from the beginning
        Badge = 1 << 2,     // with what the page says of its data
        OnlyShown = 1 << 3, // can't be pressed
    };

    eWorkflowStep step;
    const char* name;    // of the button object
    const char* caption; // to be translated
    const char* icon;    // without a folder: in the edition's workflow pictures
    int traits = Check;
    QList<eWorkflowType> types = {}; // the row is only for these; the first row that fits counts

    static const QList<WorkflowStepButton>& all();
    bool isFor(eWorkflowStep wanted, eWorkflowType type) const;
};

// Small buttons at the end of the steps, each with its text, that lead on to another workflow.
struct WorkflowLink {
    QPushButton* Ui::WorkflowViewForm::* button;
    QLabel* Ui::WorkflowViewForm::* label;

    static const QList<WorkflowLink>& all();
};

struct WorkflowLayout {
    QList<eWorkflowType> types;
    const char* title;          // to be translated
    const char* icon;           // null: a printer's, by the colour space
    QList<eWorkflowStep> steps; // from left to right
    QList<QPushButton * Ui::WorkflowViewForm::*> links = {};
    bool marksFirstStep = true;
    bool isLocked = false; // the steps only show what is going on

    static const WorkflowLayout* find(eWorkflowType type); // null for none
    bool has(eWorkflowStep step) const;                    // under whatever number it shares a button
};

// The steps that a changed step is built on have changed, too: each ends its animation before the next one does.
struct WorkflowAnimation {
    struct Run {
        eWorkflowStep step;
        int milliseconds;
    };
    QList<eWorkflowStep> steps;
    QList<Run> runs;

    static const QList<WorkflowAnimation>& all();
};

// A projector's steps show the display's pages, and all measurements of displays share one button.
eWorkflowStep sharedStep(eWorkflowStep step);
// The step that the shared button stands for in a workflow; the same one in workflows without displays.
eWorkflowStep displayMeasurementStep(eWorkflowType type, eWorkflowStep step);

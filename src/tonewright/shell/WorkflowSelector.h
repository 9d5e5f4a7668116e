#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"

#include <QList>
#include <QObject>

class Customization;
class ChromaforgeSettings;
class QPushButton;
class QWidget;

namespace Ui {
class MainFrameForm;
}

// The pages of the left pane on which the user starts a workflow: those of all devices, each a section that folds open
// and shut, and the large buttons of basic mode.
class WorkflowSelector : public QObject {
    Q_OBJECT

public:
    WorkflowSelector(Ui::MainFrameForm& form, QObject* parent);

    void showSections(); // as the edition and the user want them
    void createColorSpaceMenu();
    void loadLastColorspace();
    bool hasAdvancedEditor() const { return _hasAdvancedEditor; }
    bool isPrinterChosen() const; // by its name, or simply as one for RGB or CMYK
    void highlightSwitch(bool on);

public slots:
    void onShowAdvancedEditor(bool& show);

signals:
    void sgStartWorkflow(eWorkflowType type, TestChartColorSpace space);
    void sgColorSpaceChanged(TestChartColorSpace space);

private:
    // A button that starts a workflow, in a row of its section.
    struct Launcher {
        QPushButton* button;
        QWidget* row;
        const char* caption;
        eWorkflowType type;
        bool (Customization::*isShown)() = nullptr; // in this edition; null: in all
    };
    struct Section {
        QWidget* section;
        QPushButton* toggle;
        QWidget* body;
        QPushButton* basicButton; // null: none in basic mode
        eWorkflowType basicType;
        TestChartColorSpace basicSpace;
        bool (Customization::*isShown)();
        bool (Customization::*isOpen)();
        bool (Customization::*isBasicShown)();
        void (ChromaforgeSettings::*setOpen)(bool);
    };

    static QList<Launcher> launchersOf(const Ui::MainFrameForm& form);
    static QList<Section> sectionsOf(const Ui::MainFrameForm& form);

    void initLaunchers();
    void initSections();
    void initPictures();
    void initPrinterMakersPage();
    void fillColorSpaceMenu();
    void chooseColorSpace(int row);
    void enableSubworkflowsForColorSpace(TestChartColorSpace space);
    bool hasWorkflows(const Section& section) const;

    Ui::MainFrameForm& _form;
    const QList<Launcher> _launchers;
    const QList<Section> _sections;
    QStringList _printers;
    bool _hasAdvancedEditor = false; // the monitor at hand
};

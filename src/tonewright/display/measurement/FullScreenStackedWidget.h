#pragma once

#include "display/measurement/DisplayStepView.h"

#include <functional>
#include <vector>

class DisplayDeviceFactory;
class DisplayProfileOptionsInfo;

// Leads through the full-screen pages of a run and reports its end. It is never shown itself: every page is a window of
// its own, on the display that is measured.
class FullScreenStackedWidget : public QWidget {
    Q_OBJECT

public:
    FullScreenStackedWidget(DisplayProfileOptionsInfo& options, DisplayDeviceFactory* factory,
                            QWidget* parent = nullptr);

    void showPage();                                       // begins a run, unless there is one
    DisplayStepView* currentPage() const { return _page; } // null without a run

signals:
    void sgMeasurementsDone(bool result);
    void sgProcessComplete();

private:
    struct Step {
        std::function<DisplayStepView*()> page;
        std::function<bool()> isNeeded = [] { return true; }; // asked when its turn comes
    };

    std::vector<Step> steps() const;
    void changePage(ePageAction action);
    void show(DisplayStepView* page, ePageAction action);
    void leavePage();
    void finish(bool result);

    DisplayProfileOptionsInfo& _options;
    DisplayDeviceFactory* const _factory;
    std::vector<Step> _steps; // of the run
    int _current = -1;
    DisplayStepView* _page = nullptr;
};

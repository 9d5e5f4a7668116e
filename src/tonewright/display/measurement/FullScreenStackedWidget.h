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
    // For profiling: the options say which pages there are.
    FullScreenStackedWidget(DisplayProfileOptionsInfo& options, DisplayDeviceFactory* factory,
                            QWidget* parent = nullptr);
    // For verifying: always these pages, which stay the caller's. The display keeps its profile.
    explicit FullScreenStackedWidget(const std::vector<DisplayStepView*>& pages);

    void showPage();                                       // begins a run, unless there is one
    void setLoss(const QString& loss) { _loss = loss; }    // that whoever stops the run is told of
    DisplayStepView* currentPage() const { return _page; } // null without a run

signals:
    void sgPrepared(); // what comes now changes the display or measures its patches; also told again
    void sgMeasurementsDone(bool result);
    void sgProcessComplete();

private:
    struct Step {
        std::function<DisplayStepView*()> page;
        std::function<bool()> isNeeded = [] { return true; }; // asked when its turn comes
        bool isPreparation = false;                           // leaves the display as it is
    };

    std::vector<Step> steps() const;
    void changePage(ePageAction action);
    void show(DisplayStepView* page, ePageAction action);
    void leavePage();
    void finish(bool result);

    DisplayProfileOptionsInfo* const _options = nullptr; // of profiling
    DisplayDeviceFactory* const _factory = nullptr;
    std::vector<Step> _steps; // of the run
    int _current = -1;
    QString _loss;
    DisplayStepView* _page = nullptr;
};

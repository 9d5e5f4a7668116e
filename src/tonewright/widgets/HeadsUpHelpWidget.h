#pragma once

#include "widgets/HintOverlay.h"

#include <memory>

namespace Ui {
class OptimizeGuiHintForm;
}

// A page's own hint: a headline and three lines. It explains how patches for a profile optimisation are made, unless
// the page puts in texts of its own. The page also sets the settings key.
class HeadsUpHelpWidget : public HintOverlay {
    Q_OBJECT

public:
    explicit HeadsUpHelpWidget(QWidget* parent = nullptr);
    ~HeadsUpHelpWidget() override;

    void setTexts(const QString& title, const QString& line1, const QString& line2, const QString& line3);
    void showLegend(bool show); // the kinds of patches

private:
    std::unique_ptr<Ui::OptimizeGuiHintForm> ui;
};

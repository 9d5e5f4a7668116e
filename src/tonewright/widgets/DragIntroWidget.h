#pragma once

#include "widgets/HintOverlay.h"

#include <memory>

namespace Ui {
class DragIntroForm;
}

// The hint over the workflow navigator: assets can be dragged onto the steps.
class DragIntroWidget : public HintOverlay {
    Q_OBJECT

public:
    explicit DragIntroWidget(QWidget* parent = nullptr);
    ~DragIntroWidget() override;

    void showIntro() override;

signals:
    void sgDragIntroWidgetUpdate(bool isShowing);

protected:
    void fadeFinished(bool isShowing) override;

private:
    std::unique_ptr<Ui::DragIntroForm> ui;
};

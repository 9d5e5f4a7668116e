#pragma once

#include <QPushButton>
#include <memory>

namespace Ui {
class DemoWorkflowButton;
}

// One row of the workflow selector. Its text is a label of its own, so that the style sheet can place it.
class DemoWorkflowButton : public QPushButton {
    Q_OBJECT

public:
    explicit DemoWorkflowButton(QWidget* parent = nullptr);
    ~DemoWorkflowButton() override;

    void setButtonText(const QString& text);

private:
    std::unique_ptr<Ui::DemoWorkflowButton> ui;
};

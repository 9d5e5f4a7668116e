/*
 * Wraps a generated form in an abstract button and stores the name for the next paint.
 */
#pragma once

#include <QAbstractButton>

#include <memory>

namespace Ui {
class DisplayNameButtonWidget;
}

// A button with the name of a display.
class DisplayNameButtonWidget : public QAbstractButton {
    Q_OBJECT

public:
    explicit DisplayNameButtonWidget(QWidget* parent = nullptr);
    ~DisplayNameButtonWidget() override;

    void setDisplayName(const QString& name);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    // Incomplete here, which is why the destructor is defined in the source file.
    const std::unique_ptr<Ui::DisplayNameButtonWidget> ui;
    QString _name;
};

/*
 * Declares a checkable push button that paints itself and has two wells to choose from.
 */
#pragma once

#include <QPushButton>

// A slide switch.
class QRowanCheckableButton : public QPushButton {
    Q_OBJECT
    Q_PROPERTY(bool useLockIcon MEMBER _useLockIcon WRITE setUseLockIcon)

public:
    explicit QRowanCheckableButton(QWidget* parent = nullptr);

    void setUseLockIcon(bool use); // the switch locks something

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    // Picks the well in paintEvent(). The property is written through the setter, which also
    // repaints.
    bool _useLockIcon = true;
};

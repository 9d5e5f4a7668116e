#pragma once

#include <QDialog>
#include <QPointF>

#include <memory>

namespace Ui {
class CustomWhitePointDialogForm;
}

// Asks for a white point, as a colour temperature or as CIE xy, which it shows on the chromaticity diagram. The choice
// comes by signal only; the result of exec() is always 0.
class CustomWhitePointDialog : public QDialog {
    Q_OBJECT

public:
    explicit CustomWhitePointDialog(QWidget* parent = nullptr);
    ~CustomWhitePointDialog() override;

    void accept() override;

signals:
    void sgSetCustomWhitePoint(int whitePointTemp);
    void sgSetCustomWhitePoint(double whitePointX, double whitePointY);

private slots:
    void on_lEditX_editingFinished() { updateTheMark(); }
    void on_lEditY_editingFinished() { updateTheMark(); }

private:
    QPointF enteredxy() const;
    void updateTheMark();

    const std::unique_ptr<Ui::CustomWhitePointDialogForm> ui;
};

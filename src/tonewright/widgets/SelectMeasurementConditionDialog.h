#pragma once

#include "vocabulary/ColorTypes.h"

#include <QDialog>

// Asks under which light imported colours were measured, when the file doesn't say. There is always an answer.
class SelectMeasurementConditionDialog : public QDialog {
    Q_OBJECT

public:
    // It belongs to the active window, whoever asks: that may be a dialog that isn't on the screen.
    explicit SelectMeasurementConditionDialog(QWidget* parent = nullptr);

    eIlluminationMode selectedCondition = IlluminationMode_M0;

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
};

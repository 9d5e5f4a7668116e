#pragma once

#include "colour/IlluminationModeList.h"

#include <QWidget>

#include <memory>

namespace Ui {
class IlluminationConditionWidget;
}

// The light that some measurements were taken under: a label for one, a list to choose from for several. Below it may
// stand a warning, with the conditions of the two sets that don't match.
class IlluminationConditionWidget : public QWidget {
    Q_OBJECT

public:
    explicit IlluminationConditionWidget(QWidget* parent = nullptr);
    ~IlluminationConditionWidget() override;

    void setMeasurementConditionChoices(const YKCT::IlluminationModeList& choices);
    void reset(); // shows nothing until the next update

public slots:
    void setMeasurementConditionSelection(eIlluminationMode condition);
    void setWarning(const QString& message, const QString& labelA, const QString& valueA, const QString& labelB,
                    const QString& valueB);
    void clearWarning();
    void onUpdateWidget();

signals:
    void sgActiveIllumination(eIlluminationMode condition); // the user's choice only

private:
    const std::unique_ptr<Ui::IlluminationConditionWidget> ui;
    YKCT::IlluminationModeList _choices;
    eIlluminationMode _condition = IlluminationMode_Unset;
};

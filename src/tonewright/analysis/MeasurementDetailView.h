#pragma once

#include "analysis/MeasurementDetailModel.h"

#include <QWidget>

#include <memory>

class QGraphicsScene;
class YKGlossyButton;

namespace Ui {
class MeasurementDetailForm;
}

// A comparison patch by patch: its table, with a button for each group of columns, and beside it a scene of the
// patches. It stands alone, hidden until its owner shows it.
class MeasurementDetailView : public QWidget {
    Q_OBJECT

public:
    explicit MeasurementDetailView(QWidget* parent = nullptr);
    ~MeasurementDetailView() override;

    // Both stay their owner's. Take the comparison away, with null, before it goes.
    void setComparison(MeasurementDetailModel* comparison);
    void setSceneAndFitInView(QGraphicsScene* scene, double width, double height);

signals:
    void sgCloseMeasurementDetailView(); // the user has seen enough

protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    void fitScene();

    const std::unique_ptr<Ui::MeasurementDetailForm> ui;
    QList<std::pair<YKGlossyButton*, MeasurementDetailModel::Group>> _buttons;
    MeasurementDetailModel* _comparison = nullptr;
    QSizeF _sceneSize;
};

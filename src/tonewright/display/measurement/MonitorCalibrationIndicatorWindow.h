#pragma once

#include <QFrame>

#include <memory>

namespace Ui {
class MonitorCalibrationIndicatorForm;
}

// The panel on a full-screen page that tells what to do, with the buttons Back and Next. It is a part of the page, so
// its position is in the page's coordinates.
class MonitorCalibrationIndicatorWindow : public QFrame {
    Q_OBJECT

public:
    explicit MonitorCalibrationIndicatorWindow(QWidget* parent);
    ~MonitorCalibrationIndicatorWindow() override;

    void setTask(const QPixmap& strip); // see DisplayMeasurePatchesUtility
    void setTitle(const QString& title);
    void setImage(const QPixmap& picture);
    void addWidget(QWidget* widget); // below the title
    void setNextEnable(bool enable);
    void setBackEnable(bool enable);
    void setCanStop(bool canStop); // a line says how
    bool isNextEnabled() const;
    bool isBackEnabled() const;
    virtual void move(int x, int y);

    void fitContent(); // after a text has changed

signals:
    void sgNextPageClicked();
    void sgPreviousPageClicked();

private:
    const std::unique_ptr<Ui::MonitorCalibrationIndicatorForm> ui;
};

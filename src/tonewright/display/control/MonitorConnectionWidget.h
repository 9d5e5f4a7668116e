#pragma once

#include "display/control/DisplayControllerThreads.h"

#include <QTimer>
#include <QWidget>

struct DisplayInfo;

namespace Ui {
class MonitorConnectionForm;
}

// What a page shows until it has the monitor: connects to it in the background, says why that failed, tries again.
class MonitorConnectionWidget : public QWidget {
    Q_OBJECT

public:
    explicit MonitorConnectionWidget(QWidget* parent = nullptr);
    ~MonitorConnectionWidget() override;

    void askForDisplay();                       // the user has none chosen yet
    void letFinish() { _thread.wait(); }        // the attempt under way reads the options: ask before they change
    void connectTo(const DisplayInfo& display); // which the options name by now
    void onConnectToSelectedDisplay();          // the same one again
    void release();                             // the page is left: the monitor is its user's again

    QString connectedDisplayName() const { return _displayName; }

signals:
    void sgConnecting();
    void sgConnectionFinished(bool succeeded);

private:
    void showConnectionView(const QString& prompt);
    void onConnectionFinished(bool succeeded);

    const std::unique_ptr<Ui::MonitorConnectionForm> ui;
    QString _displayName;
    QTimer _start; // the page is drawn first
    ConnectionThread _thread;
    bool _isConnecting = false;
};

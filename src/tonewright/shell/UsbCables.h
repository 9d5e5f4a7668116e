#pragma once

#include "binding/Framework.h"

#include <corvanedevice/hardware.h>

#include <QObject>
#include <QTimer>

// Tells that something was plugged in, a monitor's cable for instance, which no screen tells of.
class UsbCables : public QObject {
    Q_OBJECT

public:
    explicit UsbCables(QObject* parent);
    ~UsbCables() override;

signals:
    void pluggedIn(); // a moment ago: by now the system lets the user in

private:
    const CorvaneDevice::Owned<YKHardwareManagerRef> _devices;
    QTimer _soon;
};

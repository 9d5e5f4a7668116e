#pragma once

#include <QWidget>

#include <memory>

class HTTPHandler;
namespace Ui {
class Management;
}

// Shows the color modes that a network printer of the printer maker's has.
class Management : public QWidget {
    Q_OBJECT

public:
    explicit Management(const QString& printerAddress, quint16 port = 80, QWidget* parent = nullptr);
    ~Management() override;

private:
    void fillPrinterList();
    void query();
    void parse(const QStringList& names);

    const std::unique_ptr<Ui::Management> ui;
    const QString _printerAddress;
    const quint16 _port;
    std::unique_ptr<HTTPHandler> _handler; // of the last question
};

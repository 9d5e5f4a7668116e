#pragma once

#include <QString>

// Tells the programs of this machine, and no others, where the service listens: by Avahi, if that is there.
class BonjourService {
public:
    BonjourService(quint16 port, const QString& type)
        : _port(port)
        , _type(type) {}

    void start();
    void stop();

private:
    const quint16 _port;
    const QString _type;
    QString _group; // Avahi's object for the advertisement, while there is one
};

#pragma once

#include <QTcpSocket>

#include <optional>
#include <vector>

// Another program at the service, which writes and reads the bytes by itself.
class Peer {
public:
    enum Type { Introduction = 1, Subscription, Relay = 4, LimitOn, LimitOff };
    enum Notification { Command = 1, Status, Message, Response, Close };
    struct Packet {
        int version, type, notification;
        QByteArray payload;
    };

    static QByteArray words(std::initializer_list<quint32> values);
    static QByteArray packet(int version, int type, int notification, const QByteArray& payload = {},
                             quint32 second = 0);

    Peer(); // connects, and says nothing
    void introduce(const QByteArray& identifier, int kind = 1, const QByteArray& name = "peer");
    void write(const QByteArray& bytes);
    void send(const char* command, const char* device, const char* path);
    int ask(const char* command, const char* device, const char* path); // the code of its answer

    std::optional<Packet> next();          // waits for it
    bool hears(const QByteArray& message); // says it, and passes over all that comes before its echo

    QTcpSocket socket;

private:
    QByteArray _identifier, _received;
    int _tickets = 0;
};

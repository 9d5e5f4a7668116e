#pragma once

#include <QMap>
#include <QString>
#include <QVector>

class LogStream;

// The registry of numbered log channels. A subclass may install itself as the one instance before anybody asks.
class MultiLogger {
public:
    virtual ~MultiLogger() = default;

    static MultiLogger* getInstance();
    static LogStream* getStream(int number); // null when there is none

    // False when the number is taken.
    virtual bool addStream(int number, const QString& name);
    // In ascending order of their numbers; answers whether there are any.
    virtual bool queryStream(QVector<LogStream*>& streams);
    // Forgets the channel without destroying it; false when there is none.
    virtual bool deleteStream(int number);
    virtual bool deleteAllStreams();

protected:
    static MultiLogger* _instance;
    static QMap<int, LogStream*> _streams;
};

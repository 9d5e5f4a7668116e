/*
 * Keeps numbered log channels in one static map, so that getStream() and every instance see the
 * same ones. addStream() creates the channels, and deleteAllStreams() destroys those still in the
 * map.
 */
#include "foundation/MultiLogger.h"

#include "foundation/LogStream.h"

MultiLogger* MultiLogger::_instance = nullptr;
QMap<int, LogStream*> MultiLogger::_streams;

MultiLogger* MultiLogger::getInstance() {
    if (!_instance)
        _instance = new MultiLogger;
    return _instance;
}

LogStream* MultiLogger::getStream(int number) {
    return _streams.value(number);
}

bool MultiLogger::addStream(int number, const QString& name) {
    if (_streams.contains(number))
        return false;
    _streams.insert(number, new LogStream(name));
    return true;
}

bool MultiLogger::queryStream(QVector<LogStream*>& streams) {
    streams = _streams.values().toVector();
    return !streams.isEmpty();
}

bool MultiLogger::deleteStream(int number) {
    return _streams.remove(number) > 0;
}

bool MultiLogger::deleteAllStreams() {
    // Pointers handed out by getStream() or queryStream() dangle after this. A channel that
    // deleteStream() took out earlier is no longer in the map and survives.
    qDeleteAll(_streams);
    _streams.clear();
    return true;
}

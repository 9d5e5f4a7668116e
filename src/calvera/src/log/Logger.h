#pragma once

#include "log/Log.h"

#include <calvera/observers.h>

namespace calvera {

// The library's log writes nothing itself: it hands its lines to the application's observers. Those of a worker thread
// reach them in the main thread, in their order.
class Logger : public QObject {
public:
    using DoubleVector = std::vector<double>;

    static Logger* getInstance();

    bool attach(IMessageObserver* observer);
    bool detach(IMessageObserver* observer);
    bool attach(FileObserver* observer);
    bool detach(FileObserver* observer);
    void attach(ObserverThread* thread); // for as long as it lives

    void error(const QString& location, const QString& msg);
    void message(const QString& line);
    void message(const QString& header, const Bytes& bytes);
    void message(int topic, const QString& line);
    void message(int topic, const QString& header, const Bytes& bytes);
    void message(int topic, const QString& header, const DoubleVector& red, const DoubleVector& green,
                 const DoubleVector& blue);
    void statusMessage(int code);
    void matrixMessage(int topic, const DoubleVector& matrix);

private:
    Logger();

    std::recursive_mutex _mutex;
    std::vector<IMessageObserver*> _messageObservers;
    std::vector<FileObserver*> _fileObservers;
};

} // namespace calvera

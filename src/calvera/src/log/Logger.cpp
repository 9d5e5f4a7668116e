/*
 * Hands log lines and phase codes to the attached observers: plain lines to the message observers
 * and the default topic, topic lines to the file observers alone. message(line), message(topic,
 * line) and statusMessage() deliver; the other overloads build a text and end in one of these. On
 * an ObserverThread the three only emit a signal, and the connections made by attach() call the
 * same method again in the Logger's own thread. One recursive mutex guards both observer lists.
 */
#include "log/Logger.h"

#include <QCoreApplication>
#include <algorithm>
#include <array>

namespace calvera {
namespace {

// The status code is the index: 2 is CAL_SET_LUMINANCE, and the 16 names cover 0 to 15.
constexpr std::array phaseNames{
    "CAL_EMPTY",
    "CAL_SET_CONTRAST",
    "CAL_SET_LUMINANCE",
    "CAL_MEASURE_PATCHES_1",
    "CAL_MEASURE_PATCHES_2",
    "CAL_BUILD_COLOR_TRANSFORM",
    "CAL_LOAD_PRELUT_DATA",
    "CAL_LOAD_COLOR_MATRIX",
    "CAL_LOAD_POSTLUT_DATA",
    "CAL_LUT_DATA_BLOCK",
    "CAL_WARN_LUMINANCE_ACCURACY",
    "CAL_SET_PRESET",
    "CAL_DISABLE_OSD",
    "CAL_INIT_PIPELINE",
    "CAL_SET_UNIFORMITY",
    "CAL_UPDATE_PIPELINE",
};

// On a worker thread: sends the line on its way to the main thread and answers true.
template<class... Line>
bool relayed(const Line&... line) {
    // The argument types choose the signal's overload, which attach(ObserverThread*) must have
    // connected for the line to reach the Logger. When the call arrives in the main thread this
    // cast gives null, so the line is delivered there and not sent round again.
    auto* const worker = qobject_cast<ObserverThread*>(QThread::currentThread());
    if (worker)
        emit worker->sgMessage(line...);
    return worker;
}

QString float7arg(double value) {
    // 1.5 becomes "1.5000" and one blank, while a longer text such as "-12.3457" keeps its full
    // length and shifts the column.
    return QString::number(value, 'f', 4).leftJustified(7);
}

// As one text, so that a frame costs a log file one opening and not forty.
QString listing(const QString& header, const Bytes& bytes) {
    QString lines = '\n' + header;
    for (std::size_t i = 0; i < bytes.size(); ++i)
        lines += text("\n[%1] = %2", i, hex2arg(bytes[i]));
    return lines;
}

template<class Observer>
void addOnce(std::vector<Observer*>& observers, Observer* observer) {
    // Null and repeated observers are passed over, so nobody gets a line twice; attach() answers
    // true all the same.
    if (observer && std::ranges::find(observers, observer) == observers.end())
        observers.push_back(observer);
}

} // namespace

Logger* Logger::getInstance() {
    static Logger* const instance = new Logger; // logged to until the very end of the process
    return instance;
}

Logger::Logger() {
    // The first log call may come from a worker thread. Queued signals run in the thread that the
    // Logger belongs to, so it is moved to the application's.
    if (QCoreApplication::instance())
        moveToThread(QCoreApplication::instance()->thread());
}

bool Logger::attach(IMessageObserver* observer) {
    const std::lock_guard lock(_mutex);
    addOnce(_messageObservers, observer);
    return true;
}

bool Logger::detach(IMessageObserver* observer) {
    const std::lock_guard lock(_mutex);
    std::erase(_messageObservers, observer);
    return true;
}

bool Logger::attach(FileObserver* observer) {
    const std::lock_guard lock(_mutex);
    addOnce(_fileObservers, observer);
    return true;
}

bool Logger::detach(FileObserver* observer) {
    const std::lock_guard lock(_mutex);
    std::erase(_fileObservers, observer);
    return true;
}

void Logger::attach(ObserverThread* thread) {
    // One call per thread: a second would connect the signals again, and each line would arrive
    // twice.
    connect(thread, qOverload<int>(&ObserverThread::sgMessage), this, &Logger::statusMessage);
    connect(thread, qOverload<const QString&>(&ObserverThread::sgMessage), this,
            qOverload<const QString&>(&Logger::message));
    connect(thread, qOverload<int, const QString&>(&ObserverThread::sgMessage), this,
            qOverload<int, const QString&>(&Logger::message));
}

void Logger::error(const QString& location, const QString& msg) {
    // Keeps only what follows the last slash: "src/log/Log.cpp:12" becomes "Log.cpp:12".
    message(text("ERROR %1 : %2", location.section('/', -1), msg));
}

void Logger::message(const QString& line) {
    if (relayed(line))
        return;
    const std::lock_guard lock(_mutex);
    // The lock is held during the updates, so a detach() on another thread waits until the line is
    // delivered. The message() below locks once more in the same thread, which a mutex that isn't
    // recursive wouldn't allow.
    for (IMessageObserver* observer : _messageObservers)
        observer->update(line.toStdString());
    message(LOG_DEFAULT, line);
}

void Logger::message(const QString& header, const Bytes& bytes) {
    message(listing(header, bytes));
}

void Logger::message(int topic, const QString& line) {
    if (relayed(topic, line))
        return;
    const std::lock_guard lock(_mutex);
    for (FileObserver* observer : _fileObservers)
        observer->update(topic, line.toStdString());
}

void Logger::message(int topic, const QString& header, const Bytes& bytes) {
    message(topic, listing(header, bytes));
}

void Logger::message(int topic, const QString& header, const DoubleVector& red, const DoubleVector& green,
                     const DoubleVector& blue) {
    // The loop below indexes all three by the length of red, so unequal lengths are reported in
    // place of the values.
    if (red.size() != green.size() || red.size() != blue.size())
        return message(topic,
                       text("Size mismatch in DoubleVector: r=%1, g=%2, b=%3", red.size(), green.size(), blue.size()));
    QString lines = header;
    for (std::size_t i = 0; i < red.size(); ++i)
        lines += text("\n[%1]:\t R G B = %2\t %3\t %4", i, float7arg(red[i]), float7arg(green[i]), float7arg(blue[i]));
    message(topic, lines);
}

void Logger::statusMessage(int code) {
    if (relayed(code))
        return;
    // Not under the lock: an observer may ask the calibrator, which another thread holds while it logs.
    std::unique_lock lock(_mutex);
    // The copy lets observers attach or detach during the round without disturbing the loop.
    const auto observers = _messageObservers;
    lock.unlock();
    for (IMessageObserver* observer : observers)
        observer->statusUpdate(code);
    const bool known = code >= 0 && code < std::ssize(phaseNames);
    // Goes to the default topic alone, as the message observers have already had the code itself.
    message(LOG_DEFAULT, known ? text("Status code IMessageObserver::%1.", phaseNames[code])
                               : text("Status code %1 UNKNOWN.", code));
}

void Logger::matrixMessage(int topic, const DoubleVector& matrix) {
    message(topic, "\n3x3 color matrix ---------------------------------");
    // Nine values give rows at 0, 3 and 6; an incomplete last row is left out. Adding to i, not
    // subtracting from the unsigned size, keeps an empty matrix from wrapping round.
    for (std::size_t i = 0; i + 2 < matrix.size(); i += 3)
        message(topic,
                text("\t%1\t %2\t %3", float7arg(matrix[i]), float7arg(matrix[i + 1]), float7arg(matrix[i + 2])));
}

} // namespace calvera

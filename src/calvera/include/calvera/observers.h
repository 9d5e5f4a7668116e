#pragma once

#include <calvera/colorvalues.h>

#include <QObject>
#include <QStringList>
#include <QThread>
#include <atomic>
#include <mutex>
#include <string>

namespace calvera {
class CalibrateThread;
}

// Hears the library's texts and the phases of a run; those of a run in the application's main thread. update() must
// not call the library.
class CALVERA_EXPORT IMessageObserver {
public:
    enum ePhase : int {
        CAL_EMPTY,
        CAL_SET_CONTRAST,
        CAL_SET_LUMINANCE,
        CAL_MEASURE_PATCHES_1,
        CAL_MEASURE_PATCHES_2,
        CAL_BUILD_COLOR_TRANSFORM,
        CAL_LOAD_PRELUT_DATA,
        CAL_LOAD_COLOR_MATRIX,
        CAL_LOAD_POSTLUT_DATA,
        CAL_LUT_DATA_BLOCK,
        CAL_WARN_LUMINANCE_ACCURACY,
        CAL_SET_PRESET,
        CAL_DISABLE_OSD,
        CAL_INIT_PIPELINE,
        CAL_SET_UNIFORMITY,
        CAL_UPDATE_PIPELINE,
    };

    virtual ~IMessageObserver();
    virtual void update(const std::string& text) = 0;
    virtual void statusUpdate(int code) = 0;
};

// The library can neither paint nor measure: a run asks this observer to, and waits for done() or cancel().
class CALVERA_EXPORT IMeasureObserver : public QObject {
    Q_OBJECT

public:
    // How a run has ended. A cancelled one ends with whatever code cancel() was given.
    enum eCompletion : int {
        FAILED = 0,
        SUCCESS = 1,
        NO_OBSERVER = 2,
        INIT_COLOR_STATE_FAILED = 3,
        INIT_MATCHING_FAILED = 4,
        APPLY_COLOR_STATE_FAILED = 5,
        CLOSE_COLOR_STATE_FAILED = 6,
        DEFAULT_LUMINANCE_FAILED = 7,
        MAX_LUMINANCE_FAILED = 8,
        SET_LUMINANCE_FAILED = 9,
        SET_CONTRAST_FAILED = 10,
        CONTRAST_BOUNDS_CROSSED = 11,
        MEASURE_PATCHES_FAILED = 12,
        SET_PATCHES_FAILED = 13,
        BUILD_TRANSFORM_FAILED = 14,
        GET_PRELUT_FAILED = 15,
        SEND_PRELUT_FAILED = 16,
        GET_MATRIX_FAILED = 17,
        SEND_MATRIX_FAILED = 18,
        GET_POSTLUT_FAILED = 19,
        SEND_POSTLUT_FAILED = 20,
        INSTRUMENT_NOT_CONNECTED = 21, // these three are the application's to cancel with
        INSTRUMENT_ERROR = 22,
        INSTRUMENT_BAD_READING = 23,
        GET_TARGETS_FAILED = 24,
        SET_PRESET_FAILED = 25,
        DISABLE_CONTROLS_FAILED = 26,
        ENABLE_CONTROLS_FAILED = 27,
        UNDEFINED_OPERATION = 28,
        INIT_UNIFORMITY_FAILED = 29,
        SET_UNIFORMITY_FAILED = 30,
        PRELUT_STATE_FAILED = 31,
        POSTLUT_STATE_FAILED = 32,
        MATRIX_STATE_FAILED = 33,
        MEASUREMENT_TIMEOUT = 34,
        LUMINANCE_CANCELED = 35,
        CONTRAST_CANCELED = 36,
    };

    // Which of how many targets of this step is being measured, from 1.
    virtual unsigned long targetNumber() { return _targetNumber; }
    virtual unsigned long targetCount() { return _targetCount; }
    // The colour to show; false between two of them.
    virtual bool target(CVAL::RgbColorValue& value);
    virtual bool done(CVAL::YxyColorValue& measured);
    virtual void cancel(unsigned int code);
    void acceptLuminance();

    // For the library.
    bool setTarget(CVAL::RgbColorValue* target);
    bool setMeasurement(CVAL::YxyColorValue* measurement);
    bool setThread(calvera::CalibrateThread* thread);
    void leaveThread();
    void setTargetNumber(unsigned long number) { _targetNumber = number; }
    void setTargetCount(unsigned long count) { _targetCount = count; }

signals:
    void sgRefreshMonitor(); // a measurement has come: the watchdog begins anew

public slots:
    virtual void display() = 0;
    virtual void measure() = 0;
    // The monitor isn't as bright as wanted. Before it replaces the tables, the run waits for acceptLuminance() or
    // cancel().
    virtual void luminanceMissed() { acceptLuminance(); }
    virtual void complete(int statusCode) = 0; // once for each run, when the monitor is free again

private:
    std::mutex _mutex;
    CVAL::RgbColorValue* _target = nullptr;
    CVAL::YxyColorValue* _measurement = nullptr;
    calvera::CalibrateThread* _thread = nullptr;
    std::atomic<unsigned long> _targetNumber = 1, _targetCount = 1;
};

// A thread whose log lines are carried over to the thread of the log.
class CALVERA_EXPORT ObserverThread : public QThread {
    Q_OBJECT

signals:
    void sgMessage(int code);
    void sgMessage(const QString& msg);
    void sgMessage(int logPhase, const QString& msg);
};

// Writes one file for each topic of the log. Folder and manner count only until the first line.
class CALVERA_EXPORT FileObserver : public IMessageObserver {
public:
    FileObserver();

    void update(const std::string&) override {}
    void statusUpdate(int) override {}
    virtual void update(int topic, const std::string& text);

    virtual void setLogDirectory(const QString& folder);
    virtual QString logDirectory() const;
    // A new folder, named by date and time, instead of emptying the files.
    virtual void setEnhancedLogging(bool enhanced) { _enhancedLogging = enhanced; }
    virtual bool isEnhancedLogging() const { return _enhancedLogging; }

private:
    void initializeFiles();

    mutable std::mutex _mutex;
    QString _folder;
    QStringList _files; // by topic
    std::atomic<bool> _enhancedLogging = false;
};

#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QFile>
#include <QTimer>
#include <functional>
#include <gtest/gtest.h>

// Instruments for a test program: a settings file in the test's home that the device framework finds. It is read once
// for each process, so all tests of a program meet the same instruments. One source file of the program says which:
//
//     const auto* const instruments = SimulatedInstruments::install("[lucern3]\nSerial=4000001\n[Monitor]\n");
//
// They answer at once, and nobody operates them but the test. Settings that begin with the lines "Operator=auto" and
// "Speed=0.01" bring somebody who does what the page asks for, quickly but not before it asks.
class SimulatedInstruments : public testing::Environment {
public:
    // The chart that counts as printed is a chart document, or has one patch a line: page (from 1), row, column (from
    // 0), then RGB to 255 or inks to 100.
    static const testing::Environment* install(const QByteArray& settings, const QByteArray& chart = {}) {
        return testing::AddGlobalTestEnvironment(new SimulatedInstruments(settings, chart));
    }

    static inline QByteArray transport = "local";

    static QString chartFile() { return home() + "/chart.txt"; }

    void SetUp() override {
        write(chartFile(), _chart);
        const QString settingsFile = home() + "/SimulatedInstruments.ini";
        write(settingsFile,
              "[General]\nTransport=" + transport + "\nSpeed=0\nOperator=manual\nSheet=chart.txt\n" + _settings);
        qputenv("YK_SIMULATED_INSTRUMENTS", QFile::encodeName(settingsFile));
        qputenv("XDG_RUNTIME_DIR", QFile::encodeName(home()));
    }

private:
    SimulatedInstruments(const QByteArray& settings, const QByteArray& chart)
        : _settings(settings)
        , _chart(chart) {}

    static QString home() { return qEnvironmentVariable("HOME"); }
    static void write(const QString& name, const QByteArray& content) {
        QFile file(name);
        if (!file.open(QFile::WriteOnly) || file.write(content) != content.size())
            throw std::runtime_error("no simulated instruments");
    }

    const QByteArray _settings, _chart;
};

// Lets the event loop run until the condition holds; false when it doesn't within a minute, which is long for a busy
// machine and a program with sanitizers, too.
inline bool waitFor(const std::function<bool()>& condition) {
    QTimer pulse;
    pulse.start(5);
    for (const QDeadlineTimer deadline(60000); !deadline.hasExpired();) {
        if (condition())
            return true;
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    return condition();
}

// What the person beside an instrument does: see platform/simulation/README.md.
inline void operate(const QString& instrument, const QByteArray& action) {
    QFile pipe(qEnvironmentVariable("XDG_RUNTIME_DIR") + "/corvane-sim/" + instrument);
    ASSERT_TRUE(waitFor([&] { return pipe.exists(); }));
    ASSERT_TRUE(pipe.open(QFile::WriteOnly | QFile::ExistingOnly | QFile::Unbuffered));
    pipe.write(action + '\n');
}

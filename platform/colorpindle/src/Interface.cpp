/*
 * Puts a plain C interface over one simulated instrument that the whole process shares. Calls
 * reach it through a Locked that lives for one statement or one function, and the thread that
 * listens to the operator takes the same lock. PINDLE_IsConnected has to succeed first: it chooses
 * the settings that name the pipe and that later work checks for attachment.
 */
#include "Pindle.h"

#include <simulation/operatorpipe.h>

#include <algorithm>
#include <thread>

#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

using pindle::Pindle;

namespace {

// The instrument, for one caller at a time.
class Locked {
public:
    Pindle* operator->() const {
        static Pindle instrument;
        return &instrument;
    }

private:
    static inline std::mutex _mutex;
    const std::lock_guard<std::mutex> _lock{_mutex};
};

// Hears what the person beside the instrument does, and tells the handler.
class MessageThread {
public:
    MessageThread(const std::string& pipeName, PINDLE_DeviceMessageHandler handler, void* context)
        : handler(handler)
        , _pipe(pipeName,
                [=](const std::string& line) {
                    // The lock ends with this initializer, before the handler runs, so the handler
                    // can call functions such as PINDLE_GetOption without waiting for itself.
                    if (const auto message = Locked()->operate(line))
                        handler(*message, line.c_str(), context);
                })
        , _thread([this] {
            pollfd watched[] = {{_stop, POLLIN, 0}, {_pipe.descriptor(), POLLIN, 0}};
            while (TEMP_FAILURE_RETRY(poll(watched, 2, -1)) > 0 && !watched[0].revents)
                _pipe.read();
        }) {}
    ~MessageThread() {
        eventfd_write(_stop, 1);
        _thread.join();
        close(_stop);
    }

    const PINDLE_DeviceMessageHandler handler;

private:
    // Declared before _thread, as is _pipe, because members are built in this order and the thread
    // uses both at once.
    const int _stop = eventfd(0, EFD_CLOEXEC);
    simulation::OperatorPipe _pipe;
    std::thread _thread;
};
std::optional<MessageThread> messages;

template<class Values>
PINDLE_Result copySample(Values Pindle::Sample::* values, double* target, int sample) {
    // Held by name over check and copy, so that no new measurement empties the samples in between.
    // Indexes count from 0: with three samples, 3 is refused.
    const Locked instrument;
    if (sample < 0 || sample >= std::ssize(instrument->samples()))
        return instrument->fail(PINDLE_NoData, "No such sample");
    std::ranges::copy(instrument->samples()[sample].*values, target);
    return PINDLE_NoError;
}

} // namespace

PINDLE_Result PINDLE_IsConnected() {
    return Locked()->connect();
}

const char* PINDLE_GetOption(const char* name) {
    // Keeps the text alive after the lock is gone; the pointer holds until this thread's next
    // call.
    thread_local std::string value;
    value = Locked()->option(name);
    return value.c_str();
}

PINDLE_Result PINDLE_SetOption(const char* name, const char* value) {
    return Locked()->setOption(name, value);
}

PINDLE_SensorPosition PINDLE_GetSensorPosition() {
    return Locked()->isOnTile() ? PINDLE_CalibrationPosition : PINDLE_MeasurementPosition;
}

void PINDLE_AddDeviceMessageHandler(PINDLE_DeviceMessageHandler handler, void* context) {
    // Fetched in a statement of its own to let go of the lock: emplace first joins a former
    // thread, which may be waiting for that lock in operate.
    const std::string pipeName = Locked()->pipeName();
    messages.emplace(pipeName, handler, context);
}

void PINDLE_RemoveDeviceMessageHandler(PINDLE_DeviceMessageHandler handler) {
    if (messages && messages->handler == handler)
        messages.reset();
}

PINDLE_Result PINDLE_Calibrate() {
    return Locked()->calibrate();
}

PINDLE_Result PINDLE_TriggerMeasurement() {
    return Locked()->measure();
}

int PINDLE_GetNumberOfAvailableSamples() {
    return int(Locked()->samples().size());
}

PINDLE_Result PINDLE_GetSpectrum(double spectrum[PINDLE_SpectrumSize], int sample) {
    return copySample(&Pindle::Sample::spectrum, spectrum, sample);
}

PINDLE_Result PINDLE_GetTriStimulus(double lab[3], int sample) {
    return copySample(&Pindle::Sample::lab, lab, sample);
}

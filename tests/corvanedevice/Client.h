/*
 * Gives the tests a controller's view of the device center. A Client registers itself for device
 * notices and command responses and records both as they arrive while events are processed.
 * waitFor() processes them until a condition holds; ask() sends a command, waits that way and
 * picks its answer out of the recorded responses. operate() works from the instrument's side: it
 * writes one line to a simulated instrument and returns without waiting for the effect.
 */
#pragma once

#include <corvanedevice/corvanedevice.h>

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QFile>
#include <QTimer>

#include <functional>
#include <memory>
#include <string>
#include <vector>

struct Releaser {
    void operator()(YKTypeRef object) const { YKRelease(object); }
};
// For references that have to be released, from Create, Copy or YKRetain; results of Get functions
// stay plain pointers.
template<class Reference>
using Held = std::unique_ptr<std::remove_pointer_t<Reference>, Releaser>;

// In string(x).get() the object lives until the end of the full expression, so the bare pointer
// must not be kept for later.
inline Held<YKStringRef> string(const std::string& text) {
    return Held<YKStringRef>(YKStringCreateWithCString(text.c_str()));
}

inline YKDeviceCenterRef center() {
    return YKDeviceCenterGetDistributedCenter();
}

inline bool waitFor(const std::function<bool()>& condition) {
    // Wakes the blocking processEvents below at intervals of 10 ms; without it a loop that gets no
    // events would not come back to the deadline.
    QTimer pulse;
    pulse.start(10);
    for (const QDeadlineTimer deadline(60000); !deadline.hasExpired();) {
        if (condition())
            return true;
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    return condition();
}

// Watches one instrument name as a controller does, and writes down what it hears.
class Client {
public:
    struct Response {
        std::string command;
        int code;
        Held<YKDeviceCommandResponseRef> object;
    };
    struct Notice {
        std::uint32_t kind;
        std::string path;
        YKDeviceChangeFlags changes;
    };

    explicit Client(const std::string& name = {})
        : name_(name.empty() ? nullptr : string(name)) {
        YKDeviceCenterRegisterDeviceObserver(
            center(), this, name_.get(),
            [](void* self, YKDeviceRef device, auto kind) { static_cast<Client*>(self)->heard(device, kind); });
        YKDeviceCenterRegisterCommandResponseObserver(
            center(), this, name_.get(),
            [](void* self, YKDeviceCommandResponseRef response) { static_cast<Client*>(self)->heard(response); }, true);
    }
    ~Client() {
        YKDeviceCenterUnregisterDeviceObserver(center(), this, name_.get());
        YKDeviceCenterUnregisterCommandResponseObserver(center(), this, name_.get());
    }
    // The center is given this address as the observer, so a Client can be neither copied nor
    // moved.
    Client(const Client&) = delete;

    YKDeviceRef device() const { return YKDeviceCenterGetDeviceByName(center(), name_.get()); }

    // Sends the command and waits for its own answer.
    const Response* ask(const std::string& command,
                        const std::vector<std::pair<std::string, std::string>>& arguments = {}) {
        const Held<YKDeviceCommandRef> object(YKDeviceCommandCreate(string(command).get()));
        for (const auto& [key, value] : arguments)
            YKDeviceCommandSetArgument(object.get(), string(key).get(), string(value).get());
        // Older responses are skipped. An index, unlike an iterator, stays good while the vector
        // grows.
        const std::size_t before = responses.size();
        const YKReceiptRef receipt = YKDeviceSendCommand(device(), object.get());
        const Response* answer = nullptr;
        waitFor([&] {
            for (std::size_t i = before; i < responses.size() && !answer; ++i) {
                const Held<YKDeviceCommandRef> answered(YKDeviceCommandResponseCopyCommand(responses[i].object.get()));
                if (YKEqual(YKDeviceCommandGetReceipt(answered.get()), receipt))
                    answer = &responses[i];
            }
            return answer != nullptr;
        });
        // Null if no matching receipt came within 60 seconds. The pointer leads into responses, so
        // a further response or a clear() can invalidate it.
        return answer;
    }

    std::vector<Notice> notices;
    std::vector<Response> responses;
    std::function<void()> onNotice = [] {};
    std::function<void()> onResponse = [] {};

private:
    void heard(YKDeviceRef device, std::uint32_t kind) {
        // Path and changes are stored now, since the device may be gone or report other changes
        // later.
        notices.push_back({kind, YKStringGetCString(YKDeviceGetPath(device)), YKDeviceGetChanges(device)});
        onNotice();
    }
    void heard(YKDeviceCommandResponseRef response) {
        const Held<YKDeviceCommandRef> command(YKDeviceCommandResponseCopyCommand(response));
        // The Held below will release the response, so it needs a reference of its own.
        YKRetain(response);
        responses.push_back({YKStringGetCString(YKDeviceCommandGetCommandName(command.get())),
                             YKDeviceCommandResponseGetCode(response), Held<YKDeviceCommandResponseRef>(response)});
        onResponse();
    }

    const Held<YKStringRef> name_;
};

// What the person beside a simulated instrument does.
inline void operate(const std::string& instrument, const std::string& line) {
    QFile pipe(qEnvironmentVariable("XDG_RUNTIME_DIR") + "/corvane-sim/" + QString::fromStdString(instrument));
    pipe.open(QFile::WriteOnly | QFile::Unbuffered);
    pipe.write((line + "\n").c_str());
}

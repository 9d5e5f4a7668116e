/*
 * Passes what is on the screen to simulated instruments, through functions that a separately
 * loaded module exports. addScreenColor() writes the colour into a command's arguments as one
 * comma-separated text and screenColorOf() takes it out again, so the two must agree on the order
 * of the parts. Without a usable screen the requests give nothing or 0, and the command stays
 * unchanged.
 */
#include "ScreenProbe.h"

#include <corvanedevice/hardware.h>
#include <corvanedevice/log.h>
#include <corvanedevice/objects.h>
#include <simulation/world.h>

#include <QCoreApplication>
#include <QLibrary>
#include <QThread>

namespace corvane {
namespace {

constexpr const char* argument = "SimulatedScreen";

// The probe needs windows, this library doesn't: it is a module beside it, loaded by programs that have a screen.
QLibrary& probe() {
    // Made on the first call and never destroyed, so the warning comes at most once.
    static QLibrary& module = *[] {
        const auto folder = Ref<const String>::adopt(YKFrameworkCopyBundlePath());
        auto* const library =
            new QLibrary(QString::fromLocal8Bit(YKStringGetCString(folder.get())) + "/screenprobe.so");
        if (!library->load())
            YKLogWarning("Simulated instruments see no screen: %s", qUtf8Printable(library->errorString()));
        return library;
    }();
    return module;
}

// Null where nothing is shown.
template<class Function>
Function* probeFunction(const char* name) {
    // Widgets may be touched only on the application's thread, so other threads get null. The
    // class is asked for by name, which works without linking the widgets.
    const auto* application = QCoreApplication::instance();
    if (simulation::world().settings.instruments.empty() || !application || !application->inherits("QApplication") ||
        application->thread() != QThread::currentThread())
        return nullptr;
    // The cast checks nothing: Function must match the signature that the module exports.
    return reinterpret_cast<Function*>(probe().resolve(name));
}

} // namespace

void addScreenColor(const Command& command) {
    const auto read = probeFunction<bool(double color[5])>("CorvaneProbeScreen");
    double color[5];
    if (!read || !read(color))
        return;
    std::string value;
    for (const double part : color) {
        if (!value.empty())
            value += ',';
        value += decimal(part);
    }
    command.arguments->set(text(argument).get(), text(value).get());
}

std::optional<simulation::Host::Request> pageRequest() {
    const auto read = probeFunction<bool(simulation::Host::Request&)>("CorvaneProbeRequest");
    simulation::Host::Request request;
    return read && read(request) ? std::optional(request) : std::nullopt;
}

int sheetRequest() {
    const auto read = probeFunction<int()>("CorvaneProbeSheet");
    return read ? read() : 0;
}

std::optional<std::array<double, 4>> screenColorOf(const Command& command) {
    const String* value = asString(command.arguments->value(argument));
    if (!value)
        return {};
    const QStringList parts = QString::fromUtf8(value->cString()).split(',');
    std::array<double, 4> color{};
    // A part that is missing or no number becomes 0, so "255,128" gives 255, 128, 0, 0.
    for (std::size_t i = 0; i < color.size(); ++i)
        color[i] = parts.value(static_cast<int>(i)).toDouble();
    return color;
}

} // namespace corvane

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

using Probe = bool (*)(double color[5]);

// The probe needs windows, this library doesn't: it is a module beside it, loaded by programs that have a screen.
Probe loadProbe() {
    const auto folder = Ref<const String>::adopt(YKFrameworkCopyBundlePath());
    QLibrary module(QString::fromLocal8Bit(YKStringGetCString(folder.get())) + "/screenprobe.so");
    const auto probe = reinterpret_cast<Probe>(module.resolve("CorvaneProbeScreen"));
    if (!probe)
        YKLogWarning("Simulated instruments see no screen: %s", qUtf8Printable(module.errorString()));
    return probe;
}

} // namespace

void addScreenColor(const Command& command) {
    const auto* application = QCoreApplication::instance();
    if (simulation::world().settings.instruments.empty() || !application || !application->inherits("QApplication") ||
        application->thread() != QThread::currentThread())
        return;
    static const Probe probe = loadProbe();
    double color[5];
    if (!probe || !probe(color))
        return;
    std::string value;
    for (const double part : color) {
        if (!value.empty())
            value += ',';
        value += decimal(part);
    }
    command.arguments->set(text(argument).get(), text(value).get());
}

std::optional<std::array<double, 4>> screenColorOf(const Command& command) {
    const String* value = asString(command.arguments->value(argument));
    if (!value)
        return {};
    const QStringList parts = QString::fromUtf8(value->cString()).split(',');
    std::array<double, 4> color{};
    for (std::size_t i = 0; i < color.size(); ++i)
        color[i] = parts.value(static_cast<int>(i)).toDouble();
    return color;
}

} // namespace corvane

/*
 * Opens monitors away from the window's thread and reports the outcome with sgConnectFinished.
 * startWith stores the controller and starts the thread, and run hands it to the work of the
 * derived class. The firmware check also registers itself in a shared pointer, through which
 * others can wait for its end.
 */
#include "display/control/DisplayControllerThreads.h"

#include "display/control/AdvancedEditorWorkflow.h"
#include "display/measurement/BaseDisplayController.h"
#include "foundation/Logger.h"

namespace {

constinit std::atomic<FirmwareVersionThread*> firmwareCheck = nullptr;

} // namespace

void DisplayControllerThread::startWith(BaseDisplayController* controller) {
    if (isRunning())
        return;
    _controller = controller;
    // Done on the caller's thread, before run can touch the controller.
    if (_controller)
        _controller->noteConnectedDisplays();
    start();
}

void DisplayControllerThread::run() {
    emit sgConnectFinished(_controller ? work(*_controller) : Logger::display().fail(QStringLiteral("No controller.")));
}

bool ConnectionThread::work(BaseDisplayController& controller) {
    return controller.openSelectedDisplay(_status);
}

FirmwareVersionThread::FirmwareVersionThread() {
    firmwareCheck = this;
}

FirmwareVersionThread::~FirmwareVersionThread() {
    // Waits here because run calls the virtual work, which must not outlive this part of the
    // object. letFinish can find the thread until then.
    wait();
    firmwareCheck = nullptr;
}

void FirmwareVersionThread::letFinish() {
    if (FirmwareVersionThread* const thread = firmwareCheck)
        thread->wait();
}

bool FirmwareVersionThread::work(BaseDisplayController& controller) {
    const QString manufacturer = Customization::instance()->displayMfgId();
    std::vector<unsigned short> indexes;
    if (!controller.scanForDisplays(manufacturer, indexes))
        Logger::display().fail(QStringLiteral("No Norvik displays connected."));
    // Stops at the first monitor that qualifies; one that can't be set is logged and passed over.
    const bool found = std::ranges::any_of(indexes, [&](int index) {
        return controller.setCurrentDisplayDirect(manufacturer, index)
                   ? AdvancedEditorWorkflow::supportsAdvancedEditor(&controller)
                   : Logger::display().fail(QStringLiteral("Could not set display index %1. Skipping.").arg(index));
    });
    controller.closeSelectedDisplay();
    return found;
}

#include "moc_DisplayControllerThreads.cpp"

#include "display/measurement/DisplayUtility.h"

#include "colour/ProfilesDirectory.h"
#include "foundation/Logger.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplayProfileUtil.h"

#include <QGuiApplication>
#include <QScreen>

#include <optional>

namespace {

// The display that is measured. While it is unplugged others have moved up in the list, so it goes by its name.
struct Measured {
    QString screenName;
    QString profile; // before it was measured; empty for none
    QString linearProfile;

    int displayIndex() const { // -1 while it is not connected
        const QList<QScreen*> screens = QGuiApplication::screens();
        const auto screen = std::find_if(screens.begin(), screens.end(),
                                         [this](const QScreen* candidate) { return candidate->name() == screenName; });
        return screen == screens.end() ? -1 : int(screen - screens.begin());
    }
};

std::optional<Measured>& measured() {
    static std::optional<Measured> display;
    return display;
}

QString screenName(int displayIndex) {
    const QScreen* const screen = QGuiApplication::screens().value(displayIndex);
    return screen ? screen->name() : QString();
}

QString profileOf(int displayIndex) {
    return ProfilesDirectory::getInstance()->getCurrentProfilePath(displayIndex);
}

void install(const QString& profile, int displayIndex) {
    QString error;
    if (!DisplayProfileUtil::installAndActivateProfile(profile, displayIndex, error))
        Logger::display().error(sourceLocation(), error);
}

} // namespace

bool DisplayUtility::installProfileAndSetDisplayLuts(const QString& path, int displayIndex, bool, QString& error) {
    error.clear();
    QString reason;
    if (path.isEmpty())
        error = tr("Empty profile name. Unable to install and activate");
    else if (!DisplayProfileUtil::installAndActivateProfile(path, displayIndex, reason))
        error = tr("Failed to install and active profile: %1").arg(reason);
    return error.isEmpty();
}

bool DisplayUtility::startMeasurement(DisplayProfileOptionsInfo& options) {
    const int displayIndex = options._displayId;
    const QString name = screenName(displayIndex);
    if (measured() && measured()->screenName != name)
        leaveWorkflow();

    const QString profile = profileOf(displayIndex);
    options._profileBeforeMeasurement = profile;
    const bool isLinear = DisplayProfileUtil::setLinearLUTs(displayIndex);
    measured() = Measured{name, profile, isLinear ? profileOf(displayIndex) : QString()};
    return isLinear;
}

void DisplayUtility::putBackProfile() {
    const int displayIndex = measured() ? measured()->displayIndex() : -1;
    if (displayIndex >= 0 && !measured()->profile.isEmpty())
        install(measured()->profile, displayIndex);
}

void DisplayUtility::leaveWorkflow() {
    const std::optional<Measured> display = std::exchange(measured(), std::nullopt);
    const int displayIndex = display ? display->displayIndex() : -1;
    if (displayIndex < 0)
        return;
    // A display that never had a profile keeps the linear one, but not the curves of a profile that nobody made.
    const QString current = profileOf(displayIndex);
    const QString& former = display->profile.isEmpty() ? display->linearProfile : display->profile;
    if (current == former || current == display->linearProfile)
        install(former, displayIndex);
}

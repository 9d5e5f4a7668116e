#include "DeviceServicesHost.h"

#include <corvanedevice/hardware.h>
#include <corvanedevice/objects.h>

#include <QApplication>
#include <QStyle>

#include <algorithm>
#include <memory>
#include <string_view>

namespace {

constexpr std::string_view UpdateKeys[] = {duskvane::FeedURLKey, duskvane::ShowReleaseNotesKey,
                                           duskvane::AllowsAutomaticUpdatesKey, duskvane::PublicDSAKeyFileKey,
                                           duskvane::ScheduledCheckIntervalKey};

template<class T>
auto adopt(T* object) {
    return std::unique_ptr<T, void (*)(YKTypeRef)>(object, YKRelease);
}

QString textOf(YKTypeRef value) {
    if (value && YKGetTypeID(value) == YKNumberGetTypeID())
        return QString::number(YKNumberGetIntValue(static_cast<YKNumberRef>(value)));
    const bool isText = value && YKGetTypeID(value) == YKStringGetTypeID();
    return isText ? QString::fromUtf8(YKStringGetCString(static_cast<YKStringRef>(value))) : QString();
}

} // namespace

DeviceServicesHost::DeviceServicesHost(QString ownBundle, QString frameworkBundle)
    : _ownBundle(std::move(ownBundle))
    , _frameworkBundle(std::move(frameworkBundle)) {}

QString DeviceServicesHost::installedFramework() {
    return textOf(adopt(YKFrameworkCopyBundlePath()).get());
}

QString DeviceServicesHost::name() const {
    return "Corvane Device Services";
}

QString DeviceServicesHost::version() const {
    return valueForKey("CFBundleVersion");
}

QString DeviceServicesHost::displayVersion() const {
    const QString shortVersion = valueForKey("CFBundleShortVersionString");
    return shortVersion.isEmpty() ? version() : shortVersion;
}

QIcon DeviceServicesHost::icon() const {
    const QString path = _frameworkBundle + "/Resources/" + valueForKey("CFBundleIconFile");
    for (const char* type : {".icns", ""})
        if (const QPixmap picture(path + type); !picture.isNull())
            return picture;
    return QIcon::fromTheme("application-x-executable", QApplication::style()->standardIcon(QStyle::SP_ComputerIcon));
}

QString DeviceServicesHost::valueForKey(const char* key) const {
    const QString& path = std::ranges::count(UpdateKeys, std::string_view(key)) ? _ownBundle : _frameworkBundle;
    const auto bundle = adopt(YKLibraryCreate(adopt(YKStringCreateWithCString(qUtf8Printable(path))).get()));
    return textOf(adopt(YKLibraryCopyPropertyForKey(bundle.get(), adopt(YKStringCreateWithCString(key)).get())).get());
}

bool DeviceServicesHost::boolForKey(const char* key) const {
    const QString value = valueForKey(key);
    return value.toInt() != 0 || YKStringGetBoolValue(adopt(YKStringCreateWithCString(qUtf8Printable(value))).get());
}

QString DeviceServicesHost::resourcePath(const QString& name) const {
    return _ownBundle + "/Resources/" + name;
}

// Updates the device services from a feed.

#include "DeviceServicesHost.h"
#include "UpdriftAppDelegate.h"

#include <QApplication>

int main(int argc, char** argv) {
    const QApplication application(argc, argv);
    const DeviceServicesHost host(QApplication::applicationDirPath(), DeviceServicesHost::installedFramework());
    updriftAppDelegate delegate(host);
    delegate.applicationDidFinishLaunching();
    return QApplication::exec();
}

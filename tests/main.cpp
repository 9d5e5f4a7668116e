#include "support/PlainRooms.h"

#include <QApplication>
#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <clocale>
#include <gtest/gtest.h>

// Every test program gets a home of its own: nothing it writes reaches the user's files, and nothing of the
// user's reaches the test. Nor does what the machine has for all users.
int main(int argc, char** argv) {
    const QTemporaryDir home, machine;
    for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_STATE_HOME"})
        qputenv(variable, home.path().toUtf8());
    QDir(machine.path()).mkpath(QStringLiteral("color/icc"));
    qputenv("XDG_DATA_DIRS", machine.path().toUtf8());

    testing::InitGoogleTest(&argc, argv);
    QApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    PlainRooms rooms;
    return RUN_ALL_TESTS();
}

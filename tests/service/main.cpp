/*
 * Runs the tests with a temporary directory as HOME.
 */
#include <QCoreApplication>
#include <QTemporaryDir>
#include <gtest/gtest.h>

#include <clocale>

int main(int argc, char** argv) {
    const QTemporaryDir home;
    qputenv("HOME", home.path().toUtf8());
    testing::InitGoogleTest(&argc, argv);
    const QCoreApplication application(argc, argv);
    // Has to follow QCoreApplication, which adopts the user's locale on Unix.
    std::setlocale(LC_NUMERIC, "C");
    return RUN_ALL_TESTS();
}

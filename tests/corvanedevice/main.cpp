/*
 * Prepares a temporary folder with a chart and a list of simulated instruments, points the
 * framework to it through environment variables and then runs all tests. The variables have to be
 * set before any test runs.
 */
#include <QApplication>
#include <QFile>
#include <QTemporaryDir>
#include <gtest/gtest.h>

// The framework reads the list of simulated instruments once for each process: every test here meets the same ones.
int main(int argc, char** argv) {
    // Deletes the folder when it is destroyed, so it must live until the tests are over.
    const QTemporaryDir home;
    QFile chart(home.filePath("chart.txt"));
    chart.open(QFile::WriteOnly);
    chart.write("1 0 0 255 255 255\n1 0 1 0 0 0\n1 1 0 255 0 0\n1 1 1 0 255 0\n");
    chart.close();
    QFile settings(home.filePath("instruments.ini"));
    settings.open(QFile::WriteOnly);
    settings.write("[General]\nTransport=local\nSpeed=0\nSheet=chart.txt\nOperator=manual\n"
                   "[Sondor]\nSerial=1000001\n"
                   "[lucern3]\nSerial=4000001\n"
                   "[Monitor]\nScreen=0\n"
                   "[Display]\nWhite=0.3127 0.3290\nLuminance=250\nReflection=0\n"
                   "[Ambient]\nLux=500\n");
    settings.close();
    qputenv("YK_SIMULATED_INSTRUMENTS", settings.fileName().toUtf8());
    qputenv("XDG_RUNTIME_DIR", home.path().toUtf8());
    qputenv("XDG_STATE_HOME", home.path().toUtf8());

    // Takes the options of GoogleTest out of the arguments before Qt sees them.
    testing::InitGoogleTest(&argc, argv);
    QApplication application(argc, argv);
    return RUN_ALL_TESTS();
}

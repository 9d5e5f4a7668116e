/*
 * Checks the desktop helpers, from plain arithmetic such as fitting a chart to things that need a
 * real process, folder or print server. The builders at the top make patches with either a target
 * colour or a measurement, and indexOfPaper() turns the search for the paper into a position that
 * can be compared. The locale, the selected device and the print server's variable belong to the
 * whole process, so the tests that change them set them again at their end.
 */
#include "desktop/Utilities.h"
#include "colour/CmykColorValue.h"
#include "colour/DensityColorValue.h"
#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/MeasurementOrder.h"
#include "colour/Patch.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "desktop/PrinterListUtil.h"
#include "foundation/Delay.h"
#include "foundation/DeviceSettings.h"
#include "records/AmbientLightReminderPeriod.h"
#include "support/PlainRooms.h"

#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QFileInfo>
#include <QLocalServer>
#include <QLocale>
#include <QProcess>
#include <QTemporaryDir>
#include <QTest>

#include <thread>

namespace {

YKCT::Patch patchWithTarget(const YKCT::ColorValue& target) {
    YKCT::Patch patch;
    patch.addTargetColor(target);
    return patch;
}

// The same reflectance in all 36 values makes a flat spectrum, a grey that is lighter the higher
// the number.
YKCT::Patch patchWithReflectance(double reflectance, int index) {
    YKCT::Patch patch;
    patch.setIndex(index);
    patch.addMeasuredColor(IlluminationMode_M0,
                           new YKCT::SpectralColorValue(QVector<double>(36, reflectance), CalibrationStandard_YKGA));
    return patch;
}

// Works on a copy and numbers it by position, so the index of the patch found tells its place in
// the list; -1 means that none was found.
int indexOfPaper(QList<YKCT::Patch> patches) {
    for (int i = 0; i < patches.size(); ++i)
        patches[i].setIndex(i);
    YKCT::Patch paper;
    return Utilities::findPaperPatch(paper, patches) ? paper.index() : -1;
}

QList<QColor> greys(const QList<int>& levels) {
    QList<QColor> colors;
    for (const int level : levels)
        colors += QColor(level, level, level);
    return colors;
}

} // namespace

TEST(Utilities, FitsAChartIntoAnArea) {
    // The height is the limit here: 600 * 210 / 297 is 424.2. In the next case it is the width:
    // 300 * 297 / 210 is 424.3.
    EXPECT_EQ(Utilities::getTestChartSize(800, 600, 210, 297), QSize(424, 600));
    EXPECT_EQ(Utilities::getTestChartSize(300, 600, 210, 297), QSize(300, 424));
    // Without a height the chart has no proportions, and the result is a square as high as the
    // area.
    EXPECT_EQ(Utilities::getTestChartSize(800, 600, 210, 0), QSize(600, 600));
}

TEST(Utilities, FindsThePaper) {
    using YKCT::CmykColorValue;
    using YKCT::RgbColorValue;
    EXPECT_EQ(
        indexOfPaper({patchWithTarget(RgbColorValue(255, 255, 0)), patchWithTarget(RgbColorValue(255, 255, 255))}), 1);
    // An ink of 1e-10 still passes for none, and the patch with 0.001 before it is passed over.
    EXPECT_EQ(indexOfPaper({patchWithTarget(CmykColorValue(QVector<double>{0, 0, 0, 0.001})),
                            patchWithTarget(CmykColorValue(QVector<double>{0, 0, 0, 1e-10}))}),
              1);
    // Without target colours the lightest measurement decides, and the first of two equal ones is
    // taken.
    EXPECT_EQ(indexOfPaper({patchWithReflectance(0.2, 0), patchWithReflectance(0.8, 1), patchWithReflectance(0.8, 2)}),
              1);
    EXPECT_EQ(indexOfPaper({patchWithTarget(RgbColorValue(0, 0, 0))}), -1);
    EXPECT_EQ(indexOfPaper({}), -1);
}

// Its tint would be seen in whatever is held against the paper.
TEST(Utilities, TakesNoMisreadPatchForThePaper) {
    using Lab = QVector<double>;
    const Lab paper{95, 0, -2}, cyan{62, -35, -38}, yellow{95, -5, 40}, glare{100, 0, 0}, unread{0, 0, 0}, unmeasured;
    // All patches here have white as their target, so the measurements have to decide; sound lists
    // the positions that may be chosen. The lightest doesn't simply win, as glare is lighter than
    // the paper but stands alone against three. Nor does the largest group, as three unread
    // patches agree on black. With no measurement at all the first patch is taken.
    const struct {
        QList<Lab> whites;
        QList<int> sound;
    } cases[] = {
        {{cyan, paper}, {1}},
        {{paper, yellow}, {0}},
        {{yellow, paper, paper}, {1, 2}},
        {{glare, paper, paper, paper}, {1, 2, 3}},
        {{yellow, cyan, paper, paper}, {2, 3}},
        {{unmeasured, unread, unread, unread, paper, unmeasured}, {4}},
        {{unmeasured, unmeasured, unmeasured}, {0}},
    };
    for (const auto& [whites, sound] : cases) {
        QList<YKCT::Patch> patches;
        for (const Lab& white : whites) {
            patches += patchWithTarget(YKCT::RgbColorValue(255, 255, 255));
            // An empty Lab leaves the patch with its target but without a measurement.
            if (!white.isEmpty())
                patches.last().addMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(white));
        }
        EXPECT_TRUE(sound.contains(indexOfPaper(patches))) << testing::PrintToString(whites);
    }
}

TEST(Utilities, MeasuresThePapersDensity) {
    YKCT::Patch patch = patchWithReflectance(0.1, 0);
    YKCT::DensityColorValue density(YK_DENSITY_T);
    ASSERT_TRUE(Utilities::getPaperDensity(patch, IlluminationMode_M0, density));
    // Density is the negative decimal logarithm of the reflectance: -log10(0.1) is 1.
    EXPECT_NEAR(density.coordinates()[0], 1.0, 0.01);
    // The patch was measured under M0 alone, so there is nothing to compute for M2.
    EXPECT_FALSE(Utilities::getPaperDensity(patch, IlluminationMode_M2, density));
}

TEST(Utilities, EstimatesHowLongADisplayTakes) {
    struct Gen2 : PlainRooms {
        bool isSondorGen2InNormalMode() const override { return true; }
    };
    const Utilities* utilities = Utilities::getInstance();
    DeviceSettings::getInstance()->setSelectedMeasurementDevice("Lucern");
    EXPECT_EQ(utilities->getDisplayEstimationTime(100), 90000);
    DeviceSettings::getInstance()->setSelectedMeasurementDevice("Sondor");
    EXPECT_EQ(utilities->getDisplayEstimationTime(100), 230000);
    // Takes effect by merely existing, without being passed on: the same 100 patches now take
    // 325000 instead of 230000.
    Gen2 gen2;
    EXPECT_EQ(utilities->getDisplayEstimationTime(100), 325000);
    DeviceSettings::getInstance()->setSelectedMeasurementDevice("Lucern");
}

TEST(Utilities, CountsRunningPrograms) {
    EXPECT_EQ(Utilities::numInstancesOfProcessRunning("no such program"), 0);
    QProcess sleeper;
    sleeper.start("/bin/sleep", {"60"});
    ASSERT_TRUE(sleeper.waitForStarted());
    // Other programs of this name may be running on the machine, so the count is at least one, not
    // exactly one.
    EXPECT_TRUE(QTest::qWaitFor([] { return Utilities::numInstancesOfProcessRunning("sleep") >= 1; }));
    sleeper.kill();
    sleeper.waitForFinished();
}

TEST(Utilities, ShortensLocaleNames) {
    const QLocale before;
    QLocale::setDefault(QLocale("de_DE"));
    EXPECT_EQ(Utilities::getShortLocalName(), "de");
    QLocale::setDefault(QLocale("zh_CN"));
    // Simplified Chinese has a name of its own instead of the two letters of the language.
    EXPECT_EQ(Utilities::getShortLocalName(), "ZH-CHS");
    QLocale::setDefault(before);
}

TEST(Utilities, NamesTemporaryProfilesInThisRunsFolder) {
    QString suffix = "v1.1";
    const QString path = Utilities::getInstance()->getProfileTempPath("display", suffix, 3);
    EXPECT_TRUE(path.endsWith("/display_v1_1_3.icc")) << qPrintable(path);
    // The suffix is changed in the caller's variable too, so that it matches the one in the file
    // name.
    EXPECT_EQ(suffix, "v1_1");
    const QFileInfo folder(QFileInfo(path).path());
    // Neither the group nor others may read the folder.
    EXPECT_EQ(folder.permissions() & (QFile::ReadGroup | QFile::ReadOther), 0);
}

TEST(Delay, IsShorterInTests) {
    const Delay::ScopedScale scale(0.01);
    // 250 * 0.01 is 2.5, which is rounded up.
    EXPECT_EQ(Delay::scaled(250), 3);
    QElapsedTimer timer;
    timer.start();
    Utilities::XSysSleep(1000);
    EXPECT_GE(timer.elapsed(), 10);
    // Leaves a busy machine plenty of time beyond the scaled 10 milliseconds, but stays below the
    // full 1000.
    EXPECT_LT(timer.elapsed(), 900);
}

TEST(MeasurementOrder, FindsTheDirectionOfAScan) {
    const QList<QColor> row = greys({0, 60, 120, 250});
    const QList<QColor> reversed = greys({250, 120, 60, 0});
    // A shifted scan has one extra patch in front of the row; the row measured twice fits none of
    // the orders. A single patch passes at 0.6 even with the greatest difference, where two such
    // patches fail.
    const struct {
        QList<QColor> targets;
        QList<QColor> measured;
        double tolerance;
        int order;
    } cases[] = {
        {row, row, 1.5, MeasurementOrder::InOrder},
        {row, reversed, 1.5, MeasurementOrder::Reversed},
        {row, greys({200}) + row, 1.5, MeasurementOrder::ShiftedInOrder},
        {row, greys({100}) + reversed, 1.5, MeasurementOrder::ShiftedReversed},
        {row, row + row, 1.5, MeasurementOrder::Invalid},
        {greys({0}), greys({255}), 0.6, MeasurementOrder::InOrder},
        {greys({0, 90, 0}), greys({50, 50, 50}), 1.5, MeasurementOrder::InOrder}, // as good either way
        {greys({255, 255}), greys({0, 0}), 0.6, MeasurementOrder::Invalid},
        {greys({255, 255}), greys({0, 0}), 1.5, MeasurementOrder::InOrder}, // the limit lies beyond any difference
    };
    // The distance from the start of the table tells which case failed.
    for (const auto& expected : cases)
        EXPECT_EQ(MeasurementOrder::checkMeasurementOrder(expected.targets, expected.measured, expected.tolerance),
                  expected.order)
            << &expected - cases;
}

TEST(PrinterListUtil, IsSoonBackFromAServerThatSaysNothing) {
    const QTemporaryDir folder;
    QLocalServer silent; // the connection is the system's
    ASSERT_TRUE(silent.listen(folder.filePath("socket")));
    qputenv("CUPS_SERVER", QFile::encodeName(silent.fullServerName()));
    QElapsedTimer clock;
    clock.start();
    // CUPS keeps its server for each thread, so a new thread is needed to make it read the
    // variable. The -1 tells a failed query from a system with 0 printers.
    std::thread([] { EXPECT_EQ(PrinterListUtil().getNumberOfPrinters(), -1); }).join(); // each asks who serves it
    EXPECT_LT(clock.elapsed(), 20000);
    qunsetenv("CUPS_SERVER");
}

TEST(PrinterListUtil, KnowsThePrinterMakersModel) {
    const PrinterListUtil* printers = PrinterListUtil::getInstance();
    // Case and separators don't matter, but the number 5300 and the PS both have to be there.
    EXPECT_TRUE(printers->isTrellanPrinter("TRELLAN 5300 ps"));
    EXPECT_TRUE(printers->isTrellanPrinter("Trellan5300-PS"));
    EXPECT_FALSE(printers->isTrellanPrinter("Trellan 5300"));
    EXPECT_FALSE(printers->isTrellanPrinter("Trellan 5400 PS"));
}

TEST(AmbientLightReminderPeriod, OffersLessWhileProfiling) {
    // The 5 minutes offered in general are missing from this list.
    EXPECT_EQ(AmbientLightReminderPeriodState::getAmbientLightPeriodForProfiler().values(),
              (QStringList{"10 minutes", "30 minutes", "60 minutes"}));
    EXPECT_EQ(AmbientLightReminderPeriodState::getAmbientLightPeriod().value(AmbientLightReminderPeriod_5Minutes),
              "5 minutes");
}

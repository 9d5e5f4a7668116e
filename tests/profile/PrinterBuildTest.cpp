/*
 * Builds a real printer profile from a computed chart and follows the engine's progress, once to a
 * cancelled end and once to a finished one. The fixture fills chart, settings and lighting, and
 * model.build hands them to the thread when the page's button is clicked. watch() then keeps the
 * event loop running while the build works.
 */
#include "Fixtures.h"

#include "colour/LabColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "colour/RgbColorValue.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3ProfileFile.h"
#include "records/LightingInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"

#include <QtTest>

namespace {

// A printer that prints as sRGB's screens show, measured with a chart of a few hundred patches.
class PrinterPage : public ProfileTest {
protected:
    PrinterPage() {
        const QString truth = ProfilesDirectory::getInstance()->getRGBProfilePath();
        settings.setColorSpace(TestChartColorSpace_RGB);
        chart.colorSpace = TestChartColorSpace_RGB;
        chart.selectedMeasurementCondition = IlluminationMode_M2;
        lighting.reset(YK_ILLUMINANT_D50);
        // Counts in base 7 through a cube of 7 * 7 * 7 = 343 colours, in steps of 42.5 from 0 to
        // 255. For i = 100 the digits are 2, 0 and 2, which gives 85, 0, 85.
        for (int i = 0; i < 343; ++i) {
            const QVector<double> rgb{42.5 * (i % 7), 42.5 * (i / 7 % 7), 42.5 * (i / 49)};
            auto* const lab = new YKCT::LabColorValue;
            EXPECT_TRUE(lab->importWithProfile(truth, rgb));
            YKCT::Patch patch;
            patch.addTargetColor(YKCT::RgbColorValue(rgb));
            patch.addMeasuredColor(IlluminationMode_M2, lab);
            chart.getTestChartPatches().append(patch);
        }
        model.patches = chart.getTestChartPatches();
        model.build = [this](CreateProfileThread& thread, const QString& path) {
            thread.startBuildingProfile(chart, settings, lighting, path);
        };
        page.show();
    }

    // Follows the build to its end, or until it is so far.
    QList<int> watch(int until) {
        QList<int> values;
        // Notes a value only when it differs from the last one, and leaves out negative ones. The
        // wait ends with the build or at the wanted value, whichever comes first.
        const auto isThere = [&] {
            const int value = RefraxSDKWrapper::getInstance()->getPrinterProfilingProgress();
            if (value >= 0 && (values.isEmpty() || value != values.last()))
                values += value;
            return !model.isProfileCreationInProgress() || value >= until;
        };
        EXPECT_TRUE(QTest::qWaitFor(isThere, 120000));
        return values;
    }

    Cxf3ProfileDocuments documents;
    TestChartInfo chart;
    ProfileSettingsInfo settings;
    LightingInfo lighting;
    SmallPage page{model};
};

} // namespace

TEST_F(PrinterPage, ShowsHowFarTheBuildIsAndStopsIt) {
    Messages messages;
    page.ui->createProfileButton->click();
    watch(10);
    // Cancelling proves something only if the build is still running.
    ASSERT_TRUE(model.isProfileCreationInProgress());
    page.ui->cancelProfileButton->click();
    // A mark of 101 is used where the build's end is wanted.
    watch(101);
    EXPECT_FALSE(QFile::exists(userFolder + "Paper.icc"));
    EXPECT_FALSE(QFile::exists(model.profileTempOutputPath()));
    EXPECT_EQ(page.ui->profileViewStackedWidget->currentWidget(), page.ui->profileNotGenPage);
    messages.take();

    page.ui->createProfileButton->click();
    const QList<int> progress = watch(101);
    EXPECT_GT(progress.size(), 5);
    // Progress may not run backwards.
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
    EXPECT_TRUE(QFile::exists(userFolder + "Paper.icc")) << messages.take().join('|').toStdString();
    EXPECT_TRUE(page.gamutButton(0)->isEnabled());
}

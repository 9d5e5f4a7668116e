#include "Fixtures.h"

#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/ProfilesDirectory.h"
#include "colour/RgbColorValue.h"
#include "engine/EngineObjects.h"
#include "engine/PrinterProfileDocuments.h"
#include "engine/RefraxSDKWrapper.h"
#include "records/LightingInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"

#include <refrax/cxf3.h>
#include <refrax/printer.h>

#include <QtTest>

namespace {

// A printer that prints as sRGB's screens show, measured with a chart of a few hundred patches.
class PrinterPage : public ProfileTest, PrinterProfileDocuments {
protected:
    PrinterPage() {
        const QString truth = ProfilesDirectory::getInstance()->getRGBProfilePath();
        settings.setColorSpace(TestChartColorSpace_RGB);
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

    const Provision<PrinterProfileDocuments> documents{*this};

    // As a document does it, without its text.
    bool saveProfile(const QString& path, TestChartInfo& chart, const ProfileSettingsInfo&, const LightingInfo&,
                     _YKProgressControlHandle* progress, RFStatus* status) override {
        QList<YKCT::Patch> patches = chart.getTestChartPatches();
        QVector<_YKColor*> targets, measured;
        YKCT::PatchVec(patches).ykTargets(YK_RGB, targets);
        YKCT::PatchVec(patches).ykMeasurements(IlluminationMode_M2, YK_LAB, measured);
        const EngineHandle<_YKProfileParams> params(YKProfilePrinterParamsCreate());
        YKStreamHandle stream = YKCxf3OpenStream();
        const EngineObject<_YKDeviceProfile> profile(YKCxf3CreateProfileAdv(stream, targets.data(), measured.data(),
                                                                            engineText(path).get(), targets.size(),
                                                                            params.get(), nullptr, progress, status));
        YKCxf3CloseStream(stream);
        return profile || *status == YK_STOPPED;
    }

    // Follows the build to its end, or until it is so far.
    QList<int> watch(int until) {
        QList<int> values;
        const auto isThere = [&] {
            const int value = RefraxSDKWrapper::getInstance()->getPrinterProfilingProgress();
            if (value >= 0 && (values.isEmpty() || value != values.last()))
                values += value;
            return !model.isProfileCreationInProgress() || value >= until;
        };
        EXPECT_TRUE(QTest::qWaitFor(isThere, 120000));
        return values;
    }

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
    ASSERT_TRUE(model.isProfileCreationInProgress());
    page.ui->cancelProfileButton->click();
    watch(101);
    EXPECT_FALSE(QFile::exists(userFolder + "Paper.icc"));
    EXPECT_FALSE(QFile::exists(model.profileTempOutputPath()));
    EXPECT_EQ(page.ui->profileViewStackedWidget->currentWidget(), page.ui->profileNotGenPage);
    messages.take();

    page.ui->createProfileButton->click();
    const QList<int> progress = watch(101);
    EXPECT_GT(progress.size(), 5);
    EXPECT_TRUE(std::is_sorted(progress.begin(), progress.end()));
    EXPECT_TRUE(QFile::exists(userFolder + "Paper.icc")) << messages.take().join('|').toStdString();
    EXPECT_TRUE(page.gamutButton(0)->isEnabled());
}

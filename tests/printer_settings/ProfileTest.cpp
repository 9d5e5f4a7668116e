/*
 * Builds profiles from charts measured on the simulated printer and compares what they do with
 * what that printer would really print. Most checks are distances in CIEDE2000 between a profile's
 * prediction and Press, with the expected light, white or shine put into Press directly. The rest
 * cover limits and failures: ink beyond the chart, bad readings, cancelling and a full disk. In
 * these tests build() and buildSmall() return the profile's path, or an empty string if none was
 * made, and the reason is then looked up in messages.
 */
#include "Workshop.h"

#include "engine/CxfWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/cgats/CGATSOptionsInfo.h"
#include "foundation/FullDisk.h"
#include "workflow/WorkspaceUtilities.h"

using namespace testing;

namespace {

using Profile = Workshop;

const Inks paper{255, 255, 255};

// Tries 4 * 4 * 4 = 64 colours. Both profiles must be for RGB, since three values are passed.
double largestDifference(const QString& first, const QString& second) {
    double largest = 0;
    for (const double r : {0, 80, 170, 255})
        for (const double g : {0, 80, 170, 255})
            for (const double b : {0, 80, 170, 255})
                largest = std::max(largest, difference(predict(first, {r, g, b}), predict(second, {r, g, b})));
    return largest;
}

} // namespace

TEST_F(Profile, PrintsTheColoursAskedFor) {
    const Press press;
    for (const auto& [space, channels] :
         {std::pair{TestChartColorSpace_RGB, 3}, {TestChartColorSpace_CMYK, 4}, {TestChartColorSpace_CMYKPlus2, 6}}) {
        begin(WorkflowType_PrinterProfilePro, space, 800);
        measure(press);
        // The errors come sorted. Of 500 the one at index 474 is the 475th, so 95 % are no larger.
        const std::vector<double> errors = press.errors(build(), press.colours(channels, 500));
        std::cout << channels << " channels: mean " << mean(errors) << ", 95 % " << errors[474] << '\n';
        EXPECT_LT(mean(errors), 1.0) << channels;
        EXPECT_LT(errors[474], 2.5) << channels;
        photograph(QStringLiteral("profile%1").arg(channels));
    }
    EXPECT_THAT(messages, IsEmpty());
}

// Wherever the chart comes from, and whatever the settings ask for.
TEST_F(Profile, LaysNoMoreInkThanWasMeasured) {
    constexpr int limit = 220;
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK, 400);
    // These settings are saved before the chart gets its limit. Loading them later must not lift
    // the limit above what the measured chart allows.
    go(WorkflowStep_ProfileSettings);
    const QString freeSettings = folder.filePath("free.sxf");
    pressAndName("_saveButton", freeSettings);
    go(WorkflowStep_PatchSet);
    slide("_inkLimitingTss", limit);
    measure();
    ASSERT_TRUE(MeasurementModel::current().saveMeasurements(folder.filePath("measured.mxf")));
    ASSERT_TRUE(MeasurementModel::current().saveCGATSMeasurements(folder.filePath("measured.txt"), {}, chart()));
    const auto savedChart = [&](const char* name, CxFileType type) {
        return write(name, CxfWrapper::serializeTestChartInfoToCxf(chart(), type).toUtf8());
    };
    const QString patchSet = savedChart("set.pxf", CxFileType_PatchSet),
                  testChart = savedChart("chart.txf", CxFileType_TestChart);

    // The dialog is modal and holds up load(), but timers still fire in its event loop. The timer
    // runs just around load(), so it can't accept any other dialog.
    QTimer acceptor; // of the dialog with a text file's options
    acceptor.callOnTimeout([] {
        if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
            dialog->accept();
    });
    const auto measurement = [&](const char* name) {
        // Copies the pointer to the name, since the returned lambda is called long after
        // measurement() has ended.
        return [this, name] { emit navigator().getMeasurementButton()->sgMeasurementDropped(folder.filePath(name)); };
    };
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"patch set", [&] { emit navigator().getPatchSetButton()->sgPatchSetDropped(patchSet); }},
        {"test chart", [&] { emit navigator().getTestChartButton()->sgTestChartDropped(testChart); }},
        {"measurement", measurement("measured.mxf")},
        {"text", measurement("measured_M2.txt")},
    };
    const auto shownLimit = [&] { return control<RowanStyleSliderWidget>("tssInkLimit")->data(); };
    for (const auto& [name, load] : ways) {
        SCOPED_TRACE(name);
        // Begins with 500 patches, so that the 400 expected below can come only from the loaded
        // file.
        begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK, 500);
        acceptor.start(5);
        load();
        acceptor.stop();
        ASSERT_EQ(chart().getTotalNumberOfPatches(), 400);
        go(WorkflowStep_ProfileSettings);
        EXPECT_EQ(shownLimit(), limit);
        emit navigator().getProfileSettingsButton()->sgProfileSettingsDropped(freeSettings);
        EXPECT_EQ(shownLimit(), limit);
    }
    // Colours this dark ask for as much ink as the profile will give, so the largest sum shows
    // where its limit lies.
    const std::vector<Lab> dark{{0, 0, 0}, {5, 0, 0}, {15, 20, -30}, {20, -25, 5}, {15, 25, 15}, {25, 5, -40}};
    const auto mostInk = [&] {
        double most = 0;
        for (const Inks& inks : separate(buildSmall(), dark))
            most = std::max(most, std::accumulate(inks.begin(), inks.end(), 0.0));
        return most;
    };
    // Near the limit from both sides: the profile mustn't go beyond 220, but it has to make use of
    // it as well.
    EXPECT_NEAR(mostInk(), limit, 1);

    go(WorkflowStep_ProfileSettings);
    slide("tssInkLimit", 180);
    // The same readings would allow 220 again. The lower limit that the user chose has to survive
    // loading them.
    emit navigator().getMeasurementButton()->sgMeasurementDropped(folder.filePath("measured.mxf"));
    EXPECT_NEAR(mostInk(), 180, 1);
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(Profile, OptimisingFollowsAPrinterThatHasDrifted) {
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB, 400);
    measure();
    const QString first = buildSmall();

    Press drifted;
    // Makes the printer differ from the one that the first profile was built for, which is what
    // the optimisation has to correct.
    drifted.dotGain += 0.04;
    press("_iterativeProcessButton");
    ASSERT_EQ(WorkflowModel::getWorkflowType(), WorkflowType_PrinterProfileOptimization);
    slide("_numberPatchesTss", 200);
    measure(drifted);
    go(WorkflowStep_IccProfile);
    EXPECT_THAT(control<QLineEdit>("profileNameLineEdit")->text().toStdString(), EndsWith("_opt.icc"));
    const std::vector<Lab> colours = drifted.colours(3, 300);
    // Both profiles are judged on the drifted printer with the same colours, so the two means can
    // be compared directly.
    const double before = mean(drifted.errors(first, colours)), after = mean(drifted.errors(build(), colours));
    std::cout << "drifted " << before << ", optimised " << after << '\n';
    EXPECT_LT(after, before / 2);
    EXPECT_THAT(messages, IsEmpty());

    // The instrument lay on one patch all the time.
    for (YKCT::Patch& patch : chart().getTestChartPatches())
        patch.setMeasuredColor(chart().getTestChartPatches()[5].measurements());
    // Equal readings for every patch say nothing about the printer, so building has to fail with a
    // message.
    EXPECT_EQ(build(), "");
    EXPECT_THAT(messages, ElementsAre(StartsWith("Error creating profile.")));
    messages.clear();

    // The chart of a whole profile serves as well. The one to optimise stays.
    emit navigator().getIccProfileButton()->sgIccProfileDropped(first);
    EXPECT_EQ(chart().getOptimizeProfile(), first);
    // These are the patches of the first chart, and no longer the 200 of the optimisation.
    EXPECT_EQ(chart().getTotalNumberOfPatches(), 400);
    EXPECT_NE(build(), "");
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(Profile, IsForTheChosenLightAndWhite) {
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    measure();
    go(WorkflowStep_LightingParameters);
    chooseText("cbCieIlluminant", "F11");
    const QString profile = buildSmall();
    for (const Inks& inks : {Inks{40, 40, 220}, Inks{230, 200, 40}, Inks{30, 200, 220}}) {
        const Lab wanted = Press().print(inks, 0, YK_ILLUMINANT_F11);
        // A profile that ignored the chosen light would be off by about the whole distance between
        // the two lights. Staying below half of it shows that F11 was taken into account.
        EXPECT_LT(difference(predict(profile, inks), wanted), difference(Press().print(inks), wanted) / 2);
    }

    go(WorkflowStep_ProfileSettings);
    chooseText("cbWhitePoint", "Custom");
    slide("tssWhiteL", 95);
    slide("tssWhiteA", 0);
    slide("tssWhiteB", -2);
    const auto expectChosenWhite = [](const QString& profile) {
        YKCT::LabColorValue white;
        ASSERT_TRUE(RefraxSDKWrapper::getProfileWhitePoint(profile, white));
        EXPECT_THAT(white.coordinates(), Pointwise(DoubleNear(0.02), QVector<double>{95, 0, -2}));
    };
    expectChosenWhite(buildSmall());
    // The optimised profile takes over the chosen white as well, although its chart is measured
    // anew.
    press("_iterativeProcessButton");
    slide("_numberPatchesTss", 100);
    measure();
    expectChosenWhite(build());
}

TEST_F(Profile, HasAsMuchShineAsTheChosenGreyAndNeverTwice) {
    begin(WorkflowType_PrinterProfileOBC, TestChartColorSpace_RGB);
    measure();
    createGrays();
    go(WorkflowStep_IccProfile);
    // With greys at hand but none chosen there is no shine to build for, so the button stays off.
    EXPECT_FALSE(control("createProfileButton")->isEnabled());

    go(WorkflowStep_OBC);
    chooseText("_N8ComboBox", "E");
    // E is step 4, counted from A as 0, and step 9 is a shine of 1, hence 4/9.
    const Lab wanted = Press().print(paper, 4 / 9.0);
    // Makes sure that this shine changes the paper visibly. Otherwise the comparisons below would
    // pass without it too.
    ASSERT_GT(difference(wanted, Press().print(paper)), 1);
    const QString first = buildSmall();
    EXPECT_LT(difference(predict(first, paper), wanted), 0.2);
    // Building again from the same readings must give the same result. If the shine were added to
    // the stored readings, it would be there twice now.
    EXPECT_LT(largestDifference(first, buildSmall()), 0.01);
    const auto isDone = [&] { return navigator().getIccProfileButton()->property("isGreen").toBool(); };
    EXPECT_TRUE(isDone());
    go(WorkflowStep_OBC);
    chooseText("_N8ComboBox", "F");
    EXPECT_FALSE(isDone()) << "the profile is for another grey";

    // Nor when the readings come back out of the profile.
    runAgain();
    window->selectWorkflow(WorkflowType_PrinterProfileOBC, TestChartColorSpace_RGB);
    emit navigator().getIccProfileButton()->sgIccProfileDropped(first);
    // The choice of E comes back with the readings, so a new build knows which shine to use.
    EXPECT_EQ(obc().chosenRow(0), 4);
    EXPECT_LT(largestDifference(first, build()), 0.05);
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(Profile, HasItsShineOnceAlsoAfterAnOptimisation) {
    begin(WorkflowType_PrinterProfileOBC, TestChartColorSpace_RGB);
    measure();
    createGrays();
    go(WorkflowStep_OBC);
    chooseText("_N8ComboBox", "E");
    buildSmall();
    press("_iterativeProcessButton");
    ASSERT_EQ(WorkflowModel::getWorkflowType(), WorkflowType_PrinterProfileOptimization);
    slide("_numberPatchesTss", 100);
    measure();
    go(WorkflowStep_IccProfile);
    const QString improved = build();

    runAgain();
    window->selectWorkflow(WorkflowType_PrinterProfileOBC, TestChartColorSpace_RGB);
    emit navigator().getIccProfileButton()->sgIccProfileDropped(improved);
    // The readings come from a chart for optimising, but the expected paper is the same as after a
    // plain build: shine of 4/9, applied once.
    EXPECT_LT(difference(predict(build(), paper), Press().print(paper, 4 / 9.0)), 0.2);
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(Profile, ForgivesAFewMisreadPatchesButNoWrongChart) {
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB, 800);
    const DeviceColors inks = patches();
    // Gives a patch the reading that belongs to another one's inks, as if the instrument had
    // slipped.
    const auto misread = [&](int patch, int other) { read(chart().getTestChartPatches()[patch], {}, inks.at(other)); };
    measure();
    const QString good = buildSmall();
    for (const int patch : {101, 233, 377, 512, 690})
        misread(patch, 790 - patch);
    const double largest = largestDifference(good, buildSmall());
    std::cout << "five misread patches: " << largest << '\n';
    EXPECT_LT(largest, 0.5);
    EXPECT_THAT(messages, IsEmpty());

    // Another page was measured in place of the second, with paper among its patches or without.
    MeasurementModel& model = MeasurementModel::current();
    // The small format spreads the chart over enough pages for a wrong one before and one after
    // the second.
    chart().setPaperFormat(PaperFormat_A5);
    model.initializeTestChart();
    for (const int wrongPage : {1, 3}) {
        // Measures the whole chart again, which removes the wrong page of the round before.
        measure();
        model.updateData(true);
        const MeasurementModel::Page wrong = model.patchesOfPage(wrongPage);
        ASSERT_FALSE(wrong.empty());
        // Patches are exchanged by their place on the page. Places that the wrong page doesn't
        // have keep their right reading.
        for (const auto& [place, patch] : model.patchesOfPage(2))
            if (wrong.contains(place))
                patch->setMeasuredColor(wrong.at(place)->measurements());
        messages.clear();
        EXPECT_EQ(buildSmall(), "");
        EXPECT_THAT(messages, ElementsAre(AllOf(StartsWith("Error creating profile.\n\n"), HasSubstr("a page"))));
    }

    measure();
    QList<YKCT::Patch>& all = chart().getTestChartPatches();
    // Going backwards keeps inks[i] and all[i] the same patch, since removals happen only behind
    // i. Besides white, patches close to it go too, as long as all three values are above 240.
    for (int i = all.size() - 1; i >= 0; --i)
        if (*std::ranges::min_element(inks[i]) > 240)
            all.removeAt(i);
    EXPECT_EQ(buildSmall(), "");
    EXPECT_THAT(messages, ElementsAre(_, EndsWith("The test chart is missing the white patch.")));
}

TEST_F(Profile, CancellingClosingAndAFullDiskLoseNothing) {
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    measure();
    const QDir profileFolder(WorkspaceUtilities::getUserProfilePath());
    // Makes a new QDir for each call, because a QDir keeps the list that it has read.
    const auto saved = [&] { return QDir(profileFolder.path()).entryList(QDir::Files); };
    const QStringList before = saved();

    startBuild();
    // While a profile is being built the window refuses to close and the other steps are locked.
    EXPECT_FALSE(window->close());
    EXPECT_FALSE(navigator().isEnabled());
    control<QAbstractButton>("cancelProfileButton")->click();
    // Cancelling is the user's own wish, so it gives no profile and no message either.
    EXPECT_EQ(finishBuild(), "");
    EXPECT_THAT(messages, IsEmpty());
    {
        const FullDisk disk(20'000);
        EXPECT_EQ(buildSmall(), "");
    }
    EXPECT_THAT(messages, ElementsAre(StartsWith("Error creating profile.")));
    // Neither the cancelled build nor the one that ran out of room leaves a file behind.
    EXPECT_EQ(saved(), before);

    // Also without its measurements a profile is shown. A name from a file stays within the folder.
    control<QAbstractButton>("_enableCxfChk")->click();
    settings().profileFileName = "../../x";
    control<QAbstractButton>("createProfileButton")->click();
    const QString profile = finishBuild();
    // The name would lead two folders up, but the profile has to land directly in the user's
    // profile folder.
    EXPECT_EQ(QFileInfo(profile).dir(), profileFolder);
    EXPECT_LT(difference(predict(profile, paper), Press().print(paper)), 0.2);
    EXPECT_TRUE(control("compareProfileButton")->isEnabled());
    // Still just the message about the full disk, so the last build went through without one.
    EXPECT_THAT(messages, SizeIs(1));
}

/*
 * Drives the printer application's window through Google Test to check that pages work with the
 * files on disk as they are at the moment of use, not as they were when first read. The fixture
 * makes pairs of sample files that differ in content, and the largest test feeds them to a table
 * of Memory rows, where one function chooses a path and another returns what the page makes of it.
 * Rows that name a document are run again through a saved and reopened workflow. The other tests
 * replace or delete a file at a delicate moment. Message boxes are answered by a handler that
 * collects texts in the shared list messages, so a test clears that list before the action it
 * judges.
 */
#include "SharedRecords.h"

#include "colour/LabColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/SavedFiles.h"
#include "shell/Memory.h"
#include "support/PrintedPage.h"
#include "workflow/WorkspaceUtilities.h"

#include <QLabel>

#include <lcms2.h>

using namespace testing;

namespace {

constexpr auto RGB = TestChartColorSpace_RGB, CMYK = TestChartColorSpace_CMYK;

// What a link makes of a colour, as a program that isn't ours reads it
std::string linkedInks(const QString& link) {
    const std::unique_ptr<void, decltype(&cmsCloseProfile)> profile(
        cmsOpenProfileFromFile(QFile::encodeName(link).constData(), "r"), cmsCloseProfile);
    // Little CMS wants an array of profile handles, and the address of this variable serves as an
    // array of one. A device link holds both its input and its output side, so it makes a
    // transform without a second profile.
    cmsHPROFILE only = profile.get();
    const std::unique_ptr<void, decltype(&cmsDeleteTransform)> transform(
        cmsCreateMultiprofileTransform(&only, 1, TYPE_CMYK_DBL, TYPE_CMYK_DBL, INTENT_PERCEPTUAL, 0),
        cmsDeleteTransform);
    // Little CMS counts inks of the CMYK double format in percent, from 0 to 100.
    const double inks[] = {50, 40, 30, 20};
    double linked[4] = {};
    cmsDoTransform(transform.get(), inks, linked, 1);
    // Rounding to whole percents keeps small differences of calculation out of the comparison. A
    // link that left the colour alone would give "50 40 30 20 ", and an ink of 49.6 would count as
    // 50 too.
    std::string text;
    for (const double ink : linked)
        text += std::to_string(std::lround(ink)) + ' ';
    return text;
}

// Users rename files, make them anew and delete them while pages keep what they have read of them.
class Remembered : public SharedRecords {
protected:
    // Made once for all rows
    QStringList twoProfiles(TestChartColorSpace space) const {
        // Both are static, so the cached paths and the directory with the files outlive a single
        // test. The first call for a colour space begins a workflow and builds two profiles, which
        // changes what the window shows. Call it before choosing anything on a page; later calls
        // for that space just return the paths, 0.1 at index 0 and 0.2 at index 1.
        static QMap<int, QStringList> made;
        static const QTemporaryDir kept;
        if (!made.contains(space))
            for (const double dotGain : {0.1, 0.2}) {
                begin(WorkflowType_PrinterProfilePro, space);
                measure({{.dotGain = dotGain}});
                const QString path = kept.filePath(QStringLiteral("%1 %2.icc").arg(space).arg(dotGain));
                EXPECT_TRUE(QFile::copy(buildSmall(), path));
                made[space] += path;
            }
        return made[space];
    }
    QStringList linearizations() const {
        QStringList files;
        // The workflow starts afresh for both files, so the second set of readings doesn't build
        // on the first. The order is that of the dot gains, "ramps 0.1.rxf" before "ramps
        // 0.2.rxf".
        for (const double dotGain : {0.1, 0.2}) {
            start(WorkflowType_PrinterProfileLinearization);
            measure({{.dotGain = dotGain}});
            files += folder.filePath(QStringLiteral("ramps %1.rxf").arg(dotGain));
            EXPECT_TRUE(MeasurementModel::current().saveMeasurements(files.last()));
        }
        return files;
    }
    QStringList lights() const {
        QStringList files;
        for (const double red : {1, 2}) {
            // The two lights are alike in 35 samples of 1.0 and differ in the last, which is 1 or
            // 2. The table's row on the light of prints reads back just that last sample.
            QVector<double> samples(36, 1.0);
            samples.last() = red;
            YKCT::MeasuredColorValue light(IlluminationMode_Ambient, nullptr);
            light.addColorValue(new YKCT::SpectralColorValue(samples, CalibrationStandard_YKGA));
            QString text;
            EXPECT_TRUE(CxfWrapper::serializeAmbientMeasurementToCxf(light, text));
            files += write(QStringLiteral("light %1.cxf").arg(red), text.toUtf8());
        }
        return files;
    }

    QStringList pictures() const {
        QStringList files;
        for (const int strength : {250, 100}) {
            // Hue runs from 0 to 356 across the 90 columns and saturation falls by one with each
            // of the 60 rows: from 250 to 191 in the first picture, from 100 to 41 in the second.
            // Both stay within the ranges that fromHsv accepts, and the two pictures have no
            // saturation in common, so patches taken from them differ.
            QImage picture(90, 60, QImage::Format_RGB32);
            for (int i = 0; i < 90 * 60; ++i)
                picture.setPixelColor(i % 90, i / 90, QColor::fromHsv(4 * (i % 90), strength - i / 90, 220));
            files += folder.filePath(QStringLiteral("picture %1.png").arg(strength));
            EXPECT_TRUE(picture.save(files.last()));
        }
        return files;
    }

    void chooseWedge() const {
        // The wedge is looked up by the value stored with the entry, so the order and wording of
        // the list don't matter.
        start(WorkflowType_PrinterQA);
        go(WorkflowStep_PatchSet);
        choose("_controlWedgeComboBox",
               part<QComboBox>("_controlWedgeComboBox")->findData(int(ControlWedgeType_UgraFograV3AED)));
    }
    QStringList references() const {
        QStringList files;
        // The wedge is chosen again for both files, so that the two references are readings of the
        // same chart and differ by dot gain alone.
        for (const double dotGain : {0.1, 0.2}) {
            chooseWedge();
            measure({{.dotGain = dotGain}});
            files += folder.filePath(QStringLiteral("reference %1.mxf").arg(dotGain));
            EXPECT_TRUE(MeasurementModel::current().saveMeasurements(files.last()));
        }
        return files;
    }

    static constexpr auto contentOf = Memory::contentOf;
    std::string optimizedSource() const { return contentOf(chart().getOptimizeProfile()); }
    // Joins the collected texts into one string. An empty list prints as "{}" and not as an empty
    // string, so callers that need to know whether something was said ask messages.empty() first.
    std::string message() const { return PrintToString(messages); }
    // A button without this property gives an invalid QVariant, which counts as false, so it reads
    // as not done.
    bool isDone(const WorkflowButton* step) const { return step->property("isGreen").toBool(); }
    // Needs the device link workflow with its source and destination already chosen. The click may
    // return while the link is still being made, hence the wait. If nothing was started the wait
    // ends at once, and the caller finds out from an empty file name.
    void createLink() const {
        go(WorkflowStep_DeviceLinkProfileSettings);
        choose("cbTableSize", 0);
        go(WorkflowStep_DeviceLinkProfile);
        control<QAbstractButton>("createProfileButton")->click();
        const LinkProfileModel& links = WorkFlow::getLinkProfileInstance()->linkProfileModel();
        EXPECT_TRUE(QTest::qWaitFor([&] { return !links.isProfileCreationInProgress(); }, patience));
    }

    // Stands in for the user during the whole test. A box without a No button is recorded and gets
    // Ok. A question about overwriting gets Yes unrecorded, one with "all the same" is recorded
    // and gets Yes, and other questions get No unrecorded. An empty messages therefore means that
    // no notice was shown, not that nothing was asked.
    const MessageBox::ScopedAnswer willing{[this](QMessageBox& box) {
        const bool isAsked = box.standardButtons() & QMessageBox::No, mayOverwrite = box.text().contains("Overwite");
        if (!isAsked || box.text().contains("all the same"))
            messages.push_back(box.text().toStdString());
        return !isAsked                                              ? QMessageBox::Ok
               : mayOverwrite || box.text().contains("all the same") ? QMessageBox::Yes
                                                                     : QMessageBox::No;
    }};
};

} // namespace

// Its source alone, or its settings, would make another link.
TEST_F(Remembered, ALinkIsOpenedWholeOrNotAtAll) {
    // The destination is a copy in the test's own folder because its content is replaced below,
    // while the files of twoProfiles() are shared between tests.
    const QString source = twoProfiles(CMYK)[0], destination = folder.filePath("destination.icc");
    ASSERT_TRUE(QFile::copy(twoProfiles(CMYK)[1], destination));
    // Hides the fixture's choose() inside this test only; createLink() still calls the fixture's.
    const auto choose = [&](const QString& from, const QString& to) {
        window->selectWorkflow(WorkflowType_DeviceLinkProfile, CMYK);
        emit navigator().getSourceProfileButton()->sgSourceProfileDropped(from);
        emit navigator().getDestinationProfileButton()->sgDestinationProfileDropped(to);
    };
    choose(source, destination);
    createLink();
    const QString link = WorkFlow::getLinkProfileInstance()->linkProfileModel().getLastProfileCreatedFileName();
    // The page now holds other profiles than those of the link. If opening the link took over its
    // source before failing on the destination, state() would differ afterwards.
    choose(twoProfiles(CMYK)[1], source);
    // The destination keeps its path but gets the bytes of a Lab profile, so the file is there and
    // can be read, yet is no longer what the link was made with.
    QFile other(ProfilesDirectory::getInstance()->getLabProfilePath());
    ASSERT_TRUE(other.open(QFile::ReadOnly));
    ASSERT_EQ(FileUtility::replaceFile(destination, other.readAll()), FileUtility::Replaced);

    const auto before = state();
    messages.clear();
    emit navigator().getDeviceLinkProfileButton()->sgIccProfileDropped(link);
    // One message and no more, and the page is left as it was: a failure on the destination must
    // not leave the source behind.
    EXPECT_THAT(messages, ElementsAre(StartsWith("Cannot load destination profile")));
    EXPECT_EQ(state(), before);
}

TEST_F(Remembered, FilesAreUsedAsTheyAreByNow) {
    // A folder of its own, apart from the samples, proofs and workflow files that lie directly in
    // the test's folder.
    const QString anywhere = folder.path() + "/chosen/";
    QDir().mkpath(anywhere);
    const QString ramps = WorkspaceUtilities::getLinearizationResultsPath(CMYK);
    const auto proof = [&] {
        const QString tiff = folder.filePath("proof.tif"), embedded = folder.filePath("embedded.icc");
        // Without this an earlier proof could be read again if saving failed, and the old profile
        // would pass for the present one.
        QFile::remove(tiff);
        nameFile(tiff);
        control<QAbstractButton>("_btnSaveAs")->click();
        // No embedded profile means that no usable proof was written, so the collected messages
        // are the result instead.
        if (!RefraxSDKWrapper::extractProfileFromImage(tiff, embedded))
            return message();
        const PrintedPage page(tiff.toStdString());
        // The profile's bytes show which file was embedded, and the pixel shows that the page was
        // drawn with it as well. The bytes alone would not reveal a proof that was computed with
        // the former profile.
        return contentOf(embedded) + PrintToString(page.at(page.width() / 2 + 20, page.height() / 2 + 20)); // a grey
    };
    const auto startOptimization = [&](const QString& path) {
        window->selectWorkflow(WorkflowType_PrinterProfileOptimization, RGB);
        go(WorkflowStep_PatchSet);
        emit navigator().getPatchSetButton()->sgIccProfileDropped(path);
        slide("_numberPatchesTss", 60);
    };
    const auto optimize = [&] {
        // The result holds the messages and, if a file came out, the content of the optimised
        // source after them. A row can therefore look for a warning whether or not the build went
        // on. finishBuild() has to come before optimizedSource(), since the answer counts only
        // when the build is over.
        go(WorkflowStep_IccProfile);
        control<QAbstractButton>("createProfileButton")->click();
        const std::string source = finishBuild().isEmpty() ? "" : optimizedSource();
        return messages.empty() ? source : message() + source;
    };
    const auto chooseSource = [&](const QString& path) {
        window->selectWorkflow(WorkflowType_DeviceLinkProfile, CMYK);
        emit navigator().getSourceProfileButton()->sgSourceProfileDropped(path);
        // Calling twoProfiles() in the middle of a choice is harmless here because the table has
        // already made the CMYK pair. A first call would begin another workflow and lose the
        // source that was just dropped.
        emit navigator().getDestinationProfileButton()->sgDestinationProfileDropped(twoProfiles(CMYK)[1]);
    };
    const auto link = [&] {
        // Without a made file the page's label is the result, such as "Select a source profile
        // first."; otherwise it is the colour that the new link gives.
        createLink();
        const QString made = WorkFlow::getLinkProfileInstance()->linkProfileModel().getLastProfileCreatedFileName();
        return made.isEmpty() ? control("label_5")->property("text").toString().toStdString() : linkedInks(made);
    };
    const auto saveAndLeave = [&](const char* name) {
        // Starting another workflow after saving clears the window of the first, so a later
        // reopening has to rely on the file and the disk.
        emit window->sgSaveWorkFlow(folder.filePath(name));
        start(WorkflowType_PrinterQA);
    };
    // Made ahead of the table because making them starts workflows of their own. The first one
    // also serves as the fixed partner in both rows that compare measurements.
    const QStringList prints = references();
    const auto compare = [&](const QString& a, const QString& b) {
        window->selectWorkflow(WorkflowType_DataAnalysis, CMYK);
        emit navigator().getDataSetAButton()->sgDataA_Dropped(a);
        emit navigator().getDataSetBButton()->sgDataB_Dropped(b);
    };
    const auto difference = [&] {
        go(WorkflowStep_Comparison);
        return text("line1Value");
    };
    // Which content the step is done with
    const auto reopen = [&](const char* name, WorkflowButton* (WorkflowView::*step)() const, const auto& content) {
        // The step is a pointer to a member function, so that a row can say which button to judge.
        // The result is the content followed by " done" or " to do", or the messages alone if
        // loading said something; content() isn't called then.
        emit window->sgLoadWorkFlow(folder.filePath(name));
        return messages.empty() ? content() + (isDone((navigator().*step)()) ? " done" : " to do") : message();
    };

    // The rows' functions hold references to the local functions above, so they can run only
    // inside this test. Setting up the table already makes the sample files, since the .files
    // entries call the fixture's functions, and it must be finished before a row chooses anything.
    // Members that a row leaves out keep their defaults.
    const Memory memories[] = {
        {.name = "the proof page's profile",
         .files = twoProfiles(RGB),
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 window->selectWorkflow(WorkflowType_SwatchbayProof, RGB);
                 emit navigator().getHoleySwatchButton()->sgIccProfileDropped(path);
             },
         .use = proof,
         .whenDeleted = "was deleted"},
        {.name = "the proof page's profile, when the workflow begins again",
         .files = twoProfiles(RGB),
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 window->selectWorkflow(WorkflowType_SwatchbayProof, RGB);
                 emit navigator().getHoleySwatchButton()->sgIccProfileDropped(path);
                 // Going home and selecting the workflow again makes the page take up the
                 // remembered profile a second time, instead of going on with what it has open.
                 window->onHomeButtonClicked();
             },
         .use =
             [&] {
                 window->selectWorkflow(WorkflowType_SwatchbayProof, RGB);
                 // With the profile gone there is nothing to save and the button is off. The label
                 // then tells the outcome, which the row expects to be "N/A".
                 return control("_btnSaveAs")->isEnabled() ? proof() : text("lblProfileColorSpace");
             },
         .whenDeleted = "N/A"},
        {.name = "the optimised profile, before its chart is measured",
         .files = twoProfiles(RGB),
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 startOptimization(path);
                 go(WorkflowStep_TestChart);
             },
         .use =
             [&] {
                 // Entry 0 of the list is the invitation to select a profile, so an index above 0
                 // means that one is still chosen. The patches then stand for the profile's
                 // content, because they are derived from it.
                 go(WorkflowStep_PatchSet);
                 return part<QComboBox>("cbSourceProfiles")->currentIndex() > 0
                            ? testing::PrintToString(patches())
                            : part<QComboBox>("cbSourceProfiles")->currentText().toStdString();
             },
         .whenDeleted = "Select a Profile"},
        {.name = "the optimised profile, when its chart is measured",
         .files = twoProfiles(RGB),
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 startOptimization(path);
                 // Once the chart is measured its readings belong to the former profile, so unlike
                 // in the row before, new content can't just be taken over: the page has to warn.
                 measure();
             },
         .use = optimize,
         .whenMadeAnew = "has changed since its chart was made",
         .whenDeleted = "was not found"},
        {.name = "the optimised profile, in a workflow's file",
         .files = twoProfiles(RGB),
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 startOptimization(path);
                 measure();
                 build();
                 saveAndLeave("optimized.pwxf");
             },
         .use =
             [&] {
                 // Two outcomes to keep apart: a source with new content puts the step back to "
                 // to do", while a source that was deleted leaves it " done", as the built profile
                 // still exists.
                 return reopen("optimized.pwxf", &WorkflowView::getIccProfileButton, [&] { return optimizedSource(); });
             },
         .whenMadeAnew = " to do",
         .whenDeleted = " done"},
        {.name = "the profile page's own, which the next workflow optimises",
         .files = twoProfiles(RGB),
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 begin(WorkflowType_PrinterProfilePro, RGB);
                 emit navigator().getIccProfileButton()->sgIccProfileDropped(path);
             },
         .use =
             [&] {
                 // This button carries the profile into the next workflow. A message means that it
                 // was refused, and the optimised source would then say nothing about this file.
                 press("_iterativeProcessButton");
                 return messages.empty() ? optimizedSource() : message();
             },
         .whenMadeAnew = "was deleted or has changed",
         .whenDeleted = "was deleted or has changed"},
        {.name = "the profile that a workflow's file belongs to",
         .files = twoProfiles(RGB),
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 begin(WorkflowType_PrinterProfilePro, RGB);
                 emit navigator().getIccProfileButton()->sgIccProfileDropped(path);
                 saveAndLeave("profiled.pwxf");
             },
         .use =
             [&] {
                 // Here the remembered file is the result of the step itself, so the step is to do
                 // again when it is deleted, too.
                 return reopen("profiled.pwxf", &WorkflowView::getIccProfileButton,
                               [&] { return contentOf(profiles().getLastProfileCreatedFileName()); });
             },
         .whenMadeAnew = " to do",
         .whenDeleted = " to do"},
        {.name = "a link's source",
         .files = twoProfiles(CMYK),
         .folder = anywhere,
         .choose = chooseSource,
         .use = link,
         .whenDeleted = "Select a source profile first."},
        {.name = "a link's destination",
         .files = twoProfiles(CMYK),
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 // chooseSource() also drops a destination, which the next line replaces with the
                 // path under test. The order matters for that reason.
                 chooseSource(twoProfiles(CMYK)[1]);
                 emit navigator().getDestinationProfileButton()->sgDestinationProfileDropped(path);
             },
         .use = link,
         .whenDeleted = "Select a destination profile first."},
        {.name = "a link's source, in a workflow's file",
         .files = twoProfiles(CMYK),
         .folder = anywhere,
         .choose =
             [&](const QString& path) {
                 chooseSource(path);
                 createLink();
                 saveAndLeave("linked.lwxf");
             },
         .use =
             [&] {
                 return reopen("linked.lwxf", &WorkflowView::getDeviceLinkProfileButton, [] {
                     // Reads the file under the name that the reopened workflow gives for its
                     // source, so the row sees present content and not a stored copy.
                     return contentOf(WorkFlow::getLinkProfileInstance()->profileName(LinkInput_Source));
                 });
             },
         .whenMadeAnew = " to do",
         .whenDeleted = "Source Profile not found"},
        {.name = "the linearization that the next workflow goes on with",
         .files = linearizations(),
         .folder = ramps,
         .choose =
             [&](const QString& path) {
                 start(WorkflowType_PrinterProfileLinearization);
                 emit navigator().getLinearizationButton()->sgLinearizationResultsDropped(path);
             },
         .use =
             [&] {
                 // The sum of the readings tells the two linearizations apart. If a message came
                 // up instead, the row expects to be told to measure the chart first.
                 press("_iterativeProcessButton");
                 return messages.empty() ? chart().getLinearMeasurementsSum().toStdString() : message();
             },
         .whenMadeAnew = "Measure the linearization chart first",
         .whenDeleted = "Measure the linearization chart first"},
        {.name = "the linearization that patches are spread along",
         .files = linearizations(),
         .folder = ramps,
         .document = "spread.pwxf",
         .choose =
             [&](const QString& path) {
                 begin(WorkflowType_PrinterProfilePro, CMYK, 400);
                 // The list shows names without their suffix. completeBaseName() cuts only the
                 // last one, so "ramps 0.1.rxf" becomes "ramps 0.1", where baseName() would stop
                 // at "ramps 0".
                 chooseText("_linearizationComboBox", QFileInfo(path).completeBaseName());
             },
         .use =
             [&] {
                 // Another number of patches makes the page spread them again, and that is when it
                 // needs the linearization.
                 slide("_numberPatchesTss", 420);
                 return messages.empty() ? testing::PrintToString(patches()) : message();
             },
         .whenDeleted = "isn't there any more"},
        {.name = "the picture that patches are taken from",
         .files = pictures(),
         .folder = anywhere,
         .document = "picture.pwxf",
         .choose =
             [&](const QString& path) {
                 startOptimization(twoProfiles(RGB)[0]);
                 pressAndName("_loadImgBtn", path);
             },
         .use =
             [&] {
                 go(WorkflowStep_PatchSet);
                 // The slider is on only while there is a picture to take patches from. Without it
                 // the chart's picture patches are returned as they stand, and the row looks for
                 // "20 patches", which can't be mistaken for the 8 set here.
                 if (part("_imagesSlider")->isEnabled())
                     slide("_imagesSlider", 8);
                 const DeviceColors colors = valuesOf(chart().getImagePatches());
                 return std::to_string(colors.size()) + " patches: " + testing::PrintToString(colors);
             },
         .whenDeleted = "20 patches"},
        {.name = "the light of prints",
         .files = lights(),
         .folder = WorkspaceUtilities::getAmbientMeasurementsPath(),
         .choose =
             [&](const QString& path) {
                 begin(WorkflowType_PrinterProfilePro, RGB);
                 emit navigator().getLightingParametersButton()->sgLightingParametersDropped(path);
             },
         .use =
             [&] {
                 go(WorkflowStep_LightingParameters);
                 // Gives the sample in which the two files of lights() differ, 1 or 2.
                 return std::to_string(light().spectrum().coordinates().last());
             }},
        {.name = "the reference of a print",
         .files = prints,
         .folder = anywhere,
         .document = "print.pwxf",
         .choose =
             [&](const QString& path) {
                 chooseWedge();
                 emit navigator().getPrinterQAReferenceButton()->sgMeasurementDropped(path);
             },
         .use =
             [&] {
                 go(WorkflowStep_QAReport);
                 // The model holds bare patches, while readings() takes a chart, so they are put
                 // into a temporary one.
                 TestChartInfo reference;
                 reference.setCorePatches(services->printerModels.printerQA().referencePatches);
                 return readings(reference);
             }},
        {.name = "the first of two compared measurements",
         .files = prints,
         .folder = anywhere,
         .choose = [&](const QString& path) { compare(path, prints[0]); },
         .use = difference},
        {.name = "the second of two compared measurements",
         .files = prints,
         .folder = anywhere,
         .choose = [&](const QString& path) { compare(prints[0], path); },
         .use = difference},
        {.name = "the printer's profile that gives a display its contrast",
         .files = {twoProfiles(RGB)[0], twoProfiles(CMYK)[0]},
         .folder = WorkspaceUtilities::getUserProfilePath(),
         .document = "contrast.dwxf",
         .choose =
             [&](const QString& path) {
                 window->selectWorkflow(WorkflowType_DisplayProfile, TestChartColorSpace_Unset);
                 // The profile is picked by name from a list, so the list has to hear of the new
                 // file first.
                 emit SavedFiles::instance()->changed();
                 chooseText("cbContrastRatio", "From Printer Profile");
                 chooseText("cbProfileContrastRatio", QFileInfo(path).fileName());
             },
         .use =
             [&] {
                 // Passing through the settings step makes the window enter the options step anew,
                 // even if it was already open.
                 go(WorkflowStep_DisplayProfileSettings);
                 go(WorkflowStep_DisplayProfileOptions);
                 return text("lblExtractedContrastRatio");
             }},
    };
    for (const Memory& memory : memories) {
        memory.expectTheRightContent(messages);
        if (!memory.document)
            continue;
        // The copy's functions call those of the original row through the loop's reference. If
        // they called their own, they would never return.
        Memory reopened = memory;
        reopened.choose = [&](const QString& path) {
            memory.choose(path);
            saveAndLeave(memory.document);
        };
        reopened.use = [&] {
            emit window->sgLoadWorkFlow(folder.filePath(memory.document));
            return memory.use();
        };
        // Comes after the first run, so failures carry this remark only if they belong to the
        // reopened document.
        SCOPED_TRACE("in a workflow's file");
        reopened.expectTheRightContent(messages);
    }
}

// By the program that watches the folder, perhaps at once.
TEST_F(Remembered, AProfileIsMadeAlsoWhenItWasTakenFromItsHotFolder) {
    begin(WorkflowType_PrinterProfilePro, RGB);
    measure();
    // Small tables shorten the two builds below.
    settings().setAToBTableSize(AtoBTableSize_Small);
    settings().setBToATableSize(BtoATableSize_Small);
    // The cast isn't checked at run time, so it relies on profiles() being a HotFolderProfileModel
    // here.
    auto& hotFolders = static_cast<HotFolderProfileModel&>(profiles());
    hotFolders.addNewHotFolder(folder.path());
    const auto isStepDone = [this] { return isDone(navigator().getIccProfileButton()); };
    for (const bool isTakenAtOnce : {false, true}) {
        SCOPED_TRACE(isTakenAtOnce);
        const auto take = [this] { EXPECT_TRUE(QFile::remove(profiles().getLastProfileCreatedFileName())); };
        // The connection lasts as long as this object, that is for one round. In the second round
        // the file vanishes while the finish signal is still being delivered, before the page's
        // later steps can look at it.
        QObject watcher;
        if (isTakenAtOnce)
            QObject::connect(&profiles(), &IccProfileModel::sgProfileCreationFinish, &watcher, take);
        go(WorkflowStep_IccProfile);
        // With both other targets off the profile goes to the hot folder alone, which the check of
        // its path below confirms.
        WorkflowSettings::getInstance()->setSaveToUserFodler(false);
        WorkflowSettings::getInstance()->setSaveToSystemFodler(false);
        messages.clear();
        control<QAbstractButton>("createProfileButton")->click();
        const QString made = finishBuild();
        EXPECT_EQ(QFileInfo(made).path(), folder.path());
        if (!isTakenAtOnce)
            take();
        // Leaving the step and coming back makes the page judge its state afresh, now that the
        // file is gone. It must still count as done and name the file, without a message.
        go(WorkflowStep_Measurement);
        go(WorkflowStep_IccProfile);
        EXPECT_TRUE(isStepDone());
        EXPECT_TRUE(control<QLabel>("savedNote")->text().contains(QFileInfo(made).fileName()));
        EXPECT_THAT(messages, IsEmpty());
        // The next workflow does need the file's content, so here its absence is told, once, and
        // the step stays done.
        press("_iterativeProcessButton");
        EXPECT_THAT(messages, ElementsAre(HasSubstr("was deleted or has changed")));
        EXPECT_TRUE(isStepDone());
        // The readings have to differ from those the profile was made of. The first round leaves
        // 0.1 behind, from which the second builds, so that one measures 0.2.
        measure({{.dotGain = isTakenAtOnce ? 0.2 : 0.1}});
        EXPECT_FALSE(isStepDone()) << "that profile was made of other readings";
    }
    hotFolders.removeNewHotFolder(folder.path());
    // The settings are one shared instance, so the change would otherwise reach the tests that
    // follow.
    WorkflowSettings::getInstance()->setSaveToUserFodler(true);
}

TEST_F(Remembered, AReferenceThatBecameNoUseIsGivenUpWithAWord) {
    const QString reference = references()[0];
    chooseWedge();
    emit navigator().getPrinterQAReferenceButton()->sgMeasurementDropped(reference);
    ASSERT_TRUE(isDone(navigator().getPrinterQAReferenceButton()));
    // Writes under the reference's own name, so the chosen path now holds a fragment that can't be
    // parsed as XML.
    write(QFileInfo(reference).fileName(), "<no");
    // The first visit gives one message and drops the reference; the second must be silent, as
    // there is nothing left to complain about. The move to the measurement step at the end lets
    // the next round enter the page again.
    for (const std::size_t words : {1, 0}) {
        messages.clear();
        go(WorkflowStep_PrinterQAReference);
        EXPECT_EQ(messages.size(), words) << message();
        EXPECT_FALSE(isDone(navigator().getPrinterQAReferenceButton()));
        go(WorkflowStep_Measurement);
    }
}

TEST_F(Remembered, TheOptimisedProfileMayChangeWhileTheUserIsAsked) {
    // The source is a copy because it is swapped twice below. The CMYK profile is fetched before
    // the workflow is selected, since making it would begin another one.
    const QString source = folder.filePath("source.icc"), ofOtherInks = twoProfiles(CMYK)[0];
    ASSERT_TRUE(QFile::copy(twoProfiles(RGB)[0], source));
    window->selectWorkflow(WorkflowType_PrinterProfileOptimization, RGB);
    go(WorkflowStep_PatchSet);
    emit navigator().getPatchSetButton()->sgIccProfileDropped(source);
    slide("_numberPatchesTss", 60);
    measure();
    // This first build makes the next one meet an existing file and ask about it, which is the
    // moment the test needs.
    const QString made = buildSmall();
    const std::string former = contentOf(made);

    messages.clear();
    const MessageBox::ScopedAnswer answer([&](QMessageBox& box) {
        messages.push_back(box.text().toStdString());
        if (!box.text().contains("already exists"))
            return QMessageBox::No;
        // The file changes while the question is open, so a check made before asking is out of
        // date by the time of the answer. The second question is then refused, and the former
        // profile must keep its bytes.
        EXPECT_TRUE(QFile::remove(source) && QFile::copy(twoProfiles(RGB)[1], source));
        return QMessageBox::Yes;
    });
    control<QAbstractButton>("createProfileButton")->click();
    EXPECT_FALSE(profiles().isProfileCreationInProgress());
    EXPECT_THAT(messages, ElementsAre(HasSubstr("already exists"), HasSubstr("has changed since its chart was made")));
    EXPECT_TRUE(isShown("createProfileButton"));
    EXPECT_EQ(contentOf(made), former);

    // Now the source is a profile of other inks, which an RGB chart can't be used with.
    ASSERT_TRUE(QFile::remove(source) && QFile::copy(ofOtherInks, source));
    messages.clear();
    // Says yes to everything, so the build gets past the warning about the change and has to stop
    // by itself at a profile that doesn't fit.
    const MessageBox::ScopedAnswer agrees([&](QMessageBox& box) {
        messages.push_back(box.text().toStdString());
        return QMessageBox::Yes;
    });
    control<QAbstractButton>("createProfileButton")->click();
    EXPECT_FALSE(profiles().isProfileCreationInProgress());
    EXPECT_THAT(messages, ElementsAre(HasSubstr("has changed since"), HasSubstr("Select the profile to optimize")));
    EXPECT_FALSE(control<QAbstractButton>("createProfileButton")->isEnabled()) << "it would do nothing";
}

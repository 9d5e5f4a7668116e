/*
 * Puts measured charts through the application and back: a test measures a chart without an
 * instrument or with simulated strokes, saves it as a document, text, profile or workflow file,
 * begins a different chart, and opens the file again. What comes back is compared with the inks,
 * spectra, lights and calibration noted before. The tests share the chart, the services' models,
 * the list of messages and the buttons to press, so a test clears or sets these before the step
 * that it checks. Files that must be refused are dropped on a measured chart, whose readings have
 * to survive. While a call such as pressing Save blocks in a modal dialog, the fixture's timer
 * chooses options and accepts the dialog.
 */
#include "Measuring.h"
#include "support/TestedWorkflow.h"

#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "colour/SpectralColorValue.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/cgats/CGATSOptionsDialog.h"
#include "foundation/FullDisk.h"
#include "foundation/WorkflowSettings.h"
#include "printer/measurement/DefinePatchChartView.h"
#include "printer/measurement/MeasureReferenceChartWorkflow.h"
#include "profile/IccProfileModel.h"
#include "records/LightingInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "workflow/PageModels.h"
#include "workflow/UnsavedWorkKeeper.h"

#include <QDir>
#include <QSignalSpy>

namespace {

using enum eIlluminationMode;

// beginMeasured() makes a dual scan, and these are the two lights that its patches are then
// expected to hold.
const QList<eIlluminationMode> bothLights{IlluminationMode_M0, IlluminationMode_M2};

// Adds to the measuring fixture the saving, the profile making and the plain grid that the tests
// below need, and it answers the dialogs that open on the way. A dialog blocks the line that
// opened it, so the answer has to come from a timer that runs in the dialog's own event loop.
class MeasurementFiles : public MeasuringTest {
protected:
    MeasurementFiles() {
        _acceptor.callOnTimeout([this] {
            auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
            // File dialogs are left open for whoever names the file or inspects the dialog.
            // Accepting them here would close them before a name is entered.
            if (!dialog || qobject_cast<QFileDialog*>(dialog))
                return;
            // The options are changed before the dialog is accepted just below. Without a
            // chooseOptions the dialog is accepted with the options that it proposes.
            if (auto* const options = qobject_cast<CGATSOptionsDialog*>(dialog); options && chooseOptions)
                chooseOptions(*options);
            dialog->accept();
        });
        // Fires every 5 ms for as long as the test lives, so a chain of dialogs is worked off one
        // after the other.
        _acceptor.start(5);
    }

    // Begins a chart and measures all of it under both lights. A test calls it again to replace
    // the chart, mostly with another number of patches, so that a file opened later can be told
    // from what was there before.
    void beginMeasured(int patches = 60, TestChartColorSpace space = TestChartColorSpace_CMYK,
                       MeasurementDevice device = MeasurementDevice_Sondor2) {
        begin(device, MeasurementMode_DualScan, patches, space);
        measureWithoutInstrument();
    }
    // The ending of the name chooses the writer. A text gets one file for each light, and the path
    // returned is that of M0: "rgb.txt" is asked for, "rgb_M0.txt" comes back, and "rgb_M2.txt"
    // lies beside it after a dual scan. A failure is reported by the expectation, but the path is
    // returned all the same.
    QString saved(const QString& name) {
        const QString path = folder.filePath(name);
        EXPECT_TRUE(name.endsWith(".txt") ? model().saveCGATSMeasurements(path, {}, chart())
                                          : model().saveMeasurements(path));
        return name.endsWith(".txt") ? path.chopped(4) + "_M0.txt" : path;
    }
    // Makes a profile from the chart as it stands now, readings included. The settings belong to
    // the shared models, so the colour space is taken from the chart on each call, whereas
    // something a test has set before, such as the switch for CxF data, goes into the profile as
    // well. The status is dropped, and the result alone tells of success.
    bool makesProfile(const QString& path) {
        ModelFactory& records = services->printerModels;
        records.profileSettings().setColorSpace(chart().colorSpace);
        records.profileSettings().setBToATableSize(BtoATableSize_Small);
        records.lighting().reset(YK_ILLUMINANT_D50);
        RFStatus status = YK_OK;
        return RefraxSDKWrapper::getInstance()->createPrinterProfile(
            path, records.profileSettings(), records.lighting(), chart(), chart().getTestChartPatches(), status);
    }
    // A file that can't be opened reads as empty, the same as a file without content.
    static QByteArray contentOf(const QString& path) {
        QFile file(path);
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    // Of each patch: the light and a sample of each spectrum.
    static QVector<QVector<double>> readings() {
        // One list for each patch in the chart's order, and an empty one for a patch without
        // spectra, so comparing two results also compares the number of patches and which of them
        // are unmeasured. A reading becomes its tenth sample times 10000, rounded, plus the number
        // of its light: 0.09 under a light numbered 2 gives 902. Differences well below 0.0001
        // mostly vanish in the rounding.
        QVector<QVector<double>> samples;
        for (const YKCT::Patch& patch : std::as_const(chart().getTestChartPatches())) {
            samples += QVector<double>();
            for (const auto& reading : patch.measurements())
                if (YKCT::ColorValue* spectrum = nullptr; reading->colorValue(YK_SPECTRAL, spectrum))
                    samples.last() +=
                        double(reading->measurementCondition()) + qRound(1e4 * spectrum->coordinates()[9]);
            // The order in which a patch holds its lights may change on the way through a file,
            // and it must not count as a difference.
            std::ranges::sort(samples.last());
        }
        return samples;
    }
    // The workflow that measures charts of others, with a grid of 6 by 10 patches that hold M0 and M2.
    void beginPlainGrid(TestChartColorSpace space = TestChartColorSpace_RGB) {
        // The caller still has to go to the measurement step, since this stays where selecting the
        // workflow leads.
        window->selectWorkflow(WorkflowType_MeasureChart, space);
        slide("_tssRowCount", 6);
        slide("_tssColCount", 10);
        model().uponMeasurementTaken();
        // Each patch gets a flat spectrum of 36 samples that depends on its index and on the
        // light, so patches that were swapped or lights that were mixed up show in readings().
        // Index 7 under a light numbered 2 gives 0.01 * 9 = 0.09.
        for (YKCT::Patch& patch : chart().getTestChartPatches())
            for (const auto condition : bothLights)
                patch.setMeasuredColor(
                    condition, new YKCT::SpectralColorValue(QVector<double>(36, 0.01 * (patch.index() + condition)),
                                                            CalibrationStandard_YKGA));
    }

    // Called with each options dialog just before it is accepted. It stays in force for later
    // exports of the same test until it is replaced.
    std::function<void(CGATSOptionsDialog&)> chooseOptions;

private:
    QTimer _acceptor; // of the dialogs with options
};

// Saves one chart in nine formats for each of three colour spaces, then drops each file on a chart
// of another size and instrument. Formats with spectra are compared by their spectra, the others
// by the Lab values of the first light.
TEST_F(MeasurementFiles, ComeBackInEveryFormat) {
    const struct {
        // "typed" is what is entered in the file dialog, "file" is what is opened afterwards. They
        // differ because the ending is added, and the light too where each light has its own text.
        // "f_M0" names its light already and becomes "f_M0.txt", and "g" gets no light at all.
        const char *filter, *typed, *file;
        QList<eIlluminationMode> lights; // none: no spectra
    } formats[] = {
        {"(*.mxf)", "a", "a.mxf", bothLights},
        {"(*.rmxf)", "b", "b.rmxf", bothLights},
        {"(*.cxf)", "c", "c.cxf", bothLights},
        {"Chromaforge CGATS Spectral", "d", "d_M2.txt", {IlluminationMode_M2}},
        {"Gamutsmith5 CGATS Spectral", "e", "e_M0.txt", {IlluminationMode_M0}},
        {"Custom", "f_M0", "f_M0.txt", {IlluminationMode_M0}},
        {"(TDT)", "g", "g.txt", {}},
        {"Chromaforge CGATS CIELab", "h", "h_M0.txt", {}},
        {"Gamutsmith5 CGATS CIELab", "i", "i_M0.txt", {}},
    };
    // A patch without a reading is left out, which makes the list shorter and so unequal to that
    // of a complete chart.
    const auto labs = [] { // of each patch's first light
        DeviceColors values;
        YKCT::LabColorValue lab;
        YKCT::MeasuredColorValue* reading = nullptr;
        for (const YKCT::Patch& patch : std::as_const(chart().getTestChartPatches()))
            if (patch.measuredColorByIndex(0, reading) && reading->convertToDefaultLab(lab))
                values.push_back(lab.coordinates());
        return values;
    };
    // Lists of different length are unequal, both the lists of patches and the values within one
    // patch, so a lost patch or ink can't pass as near.
    const auto areNear = [](const DeviceColors& some, const DeviceColors& others, double tolerance) {
        return std::ranges::equal(some, others, [=](const QVector<double>& one, const QVector<double>& other) {
            return std::ranges::equal(one, other, [=](double a, double b) { return std::abs(a - b) <= tolerance; });
        });
    };
    // The number of the colour space names a subfolder. The typed names repeat for each space, and
    // without the subfolders the later files would replace the earlier ones.
    const auto path = [&](const char* name, TestChartColorSpace space = TestChartColorSpace_CMYK) {
        return folder.filePath(QStringLiteral("%1/%2").arg(space).arg(name));
    };
    for (const auto space : {TestChartColorSpace_RGB, TestChartColorSpace_CMYKPlus2, TestChartColorSpace_CMYK}) {
        ASSERT_TRUE(QDir(folder.path()).mkdir(QString::number(space)));
        beginMeasured(60, space);
        // Noted now because the chart is replaced before the files are opened.
        const DeviceColors inks = patches(), colors = labs();
        for (const auto& format : formats)
            pressAndName("_saveButton", path(format.typed, space), format.filter);
        // Seventy patches, a single scan and another instrument: the 60 patches with two lights
        // can come from the files alone.
        begin(MeasurementDevice_Gantrel2, MeasurementMode_SingleScan, 70, space);
        for (const auto& format : formats) {
            SCOPED_TRACE(testing::Message() << format.filter << ", inks: " << space);
            // After the first file the chart has 60 patches already. Without the clearing, the
            // count below would also hold for a file that loaded nothing.
            chart().clearMeasuredColor();
            view()->onMeasurementDropped(path(format.file, space));
            EXPECT_EQ(measuredCount(), 60);
            EXPECT_TRUE(areNear(patches(), inks, 0.006));
            if (format.lights.isEmpty())
                EXPECT_TRUE(areNear(labs(), colors, 0.05));
            else
                EXPECT_TRUE(isMeasuredTruly(format.lights, 0.0002));
        }
    }
    begin(MeasurementDevice_Gantrel2, MeasurementMode_SingleScan, 70, TestChartColorSpace_CMYK);
    // The same files now come through the import button, and each replaces the readings of the one
    // before without any clearing in between: first a text without spectra, then one with M0, then
    // a document with both lights.
    pressAndName("_importButton", path("g.txt"), "CGATS");
    EXPECT_EQ(measuredCount(), 60);
    // The table above opens the M2 text of this export, and this is the M0 text written along with
    // it.
    pressAndName("_importButton", path("d_M0.txt"), "CGATS");
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
    pressAndName("_importButton", path("a.mxf"));
    EXPECT_TRUE(isMeasuredTruly(bothLights));
    // The chart was begun for a Gantrel2, so the class of the view shows that the document brought
    // its own instrument. This is also why the tests call view() anew instead of keeping its
    // result.
    EXPECT_STREQ(view()->metaObject()->className(), "SondorGen2MeasurementView");
}

// Prepares files that can't be opened on the present chart, drops one after the other, and checks
// after each that there was a message and that readings, colour space, ink limits and names of
// extra inks are as before.
TEST_F(MeasurementFiles, ThatAreRefusedCostNothing) {
    beginMeasured(70, TestChartColorSpace_RGB);
    const PlusNColor usual = chart().getPlusNColor(1);
    // The extra ink is called Violet just while the two RGB files are written, then it gets its
    // usual name back. Should a refused file leave its ink behind, the fresh PlusNColorInfo in the
    // loop below would show the other name.
    chart().setPlusNColor(1, {1, "Violet", 30, 40, -60});
    const QString otherDocument = saved("rgb.mxf"), otherText = saved("rgb.txt");
    chart().setPlusNColor(1, usual);
    // Eighty patches, whereas the chart under test has 60, so that a damaged copy which is taken
    // over in spite of its damage changes the count.
    beginMeasured(80);
    const QByteArray document = contentOf(saved("whole.mxf")), text = contentOf(saved("whole.txt"));
    QByteArray shifted = document; // a spectrum of each light lacks its last sample
    for (int end : {shifted.indexOf("</cc:ReflectanceSpectrum>"), shifted.lastIndexOf("</cc:ReflectanceSpectrum>") - 1})
        shifted.remove(shifted.lastIndexOf(' ', end), shifted.indexOf('<', end) - shifted.lastIndexOf(' ', end));
    beginMeasured();
    // The limit of the chart and that of the profile settings differ, 150 and 145, so that one
    // overwriting the other would be noticed as well.
    chart().setInkLimit(150);
    ProfileSettingsInfo& settings = services->printerModels.profileSettings();
    settings.setInkLimit(145);
    // Answers the question that an RGB file raises on a CMYK chart. Further down the same text is
    // dropped again with the other answer.
    buttonsToPress = QStringList{"Cancel"};
    for (const QString& file :
         {otherDocument, otherText, write("shifted.mxf", shifted),
          write("half.mxf", document.left(document.size() / 2)), write("half.txt", text.left(text.size() / 2)),
          write("words.txt", "no numbers"), write("empty.cmxf", ""), folder.filePath("missing.mxf")}) {
        // Cleared for each file, so that the message expected below belongs to this one.
        messages.clear();
        view()->onMeasurementDropped(file);
        EXPECT_FALSE(messages.empty()) << file.toStdString();
        EXPECT_EQ(measuredCount(), 60) << file.toStdString();
        EXPECT_TRUE(isMeasuredTruly(bothLights));
        EXPECT_EQ(chart().colorSpace, TestChartColorSpace_CMYK);
        EXPECT_EQ(chart().getInkLimit(), 150);
        EXPECT_EQ(settings.getInkLimit(), 145);
        EXPECT_EQ(settings.getColorSpace(), TestChartColorSpace_CMYK) << file.toStdString(); // a badge shows it
        EXPECT_EQ(PlusNColorInfo().getPlusNColor(1).getName(), usual.getName()) << "the next workflow begins with it";
    }
    {
        // The pairs are replaced first. Replacing just the line feeds would leave two carriage
        // returns at the end of each line, and so an empty line after each row.
        const QString old = write("old.txt", QByteArray(text).replace("\r\n", "\n").replace('\n', '\r'));
        const QSignalSpy others(&chart(), &TestChartInfo::sgTestChartUpdated); // with which greys go, too
        const FullDisk full(0);                                                // for a copy that can be read
        // The text itself is sound and needs a readable copy because of its line ends. The full
        // disk prevents the copy, and the load must fail before the chart is touched. The full
        // disk lasts until the end of this block, so the next drop has room again.
        view()->onMeasurementDropped(old);
        EXPECT_THAT(messages, testing::Contains(HasSubstr("Cannot load CGATS file")));
        EXPECT_EQ(others.count(), 0);
    }
    // This time the question is answered with a change of workflow, and the RGB text that was
    // refused above is loaded. It is the M0 text, hence one light.
    buttonsToPress = QStringList{"Change Workflow"};
    view()->onMeasurementDropped(otherText);
    EXPECT_EQ(ActiveWorkflow::colorSpace, TestChartColorSpace_RGB);
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

// The former chart had up to 400 % of ink.
TEST_F(MeasurementFiles, BringNothingOfTheFormerChart) {
    beginMeasured(60);
    // Makes sure that the limit of 150 expected further down can't be left over from the old
    // chart.
    ASSERT_GT(chart().mostInk(), 200);
    const auto before = readings();
    // Two patches with four inks each and nothing measured: the file is refused, and the old
    // readings stay.
    view()->onMeasurementDropped(write("inks.txt", "0 0 0 0\n50 50 50 0\n"));
    EXPECT_THAT(messages, testing::Contains(HasSubstr("no measurements")));
    EXPECT_EQ(readings(), before);

    // Set to another standard than the text is expected to bring, so that a value left over from
    // the former chart shows.
    chart().measurementCalibration = CalibrationStandard_OWDI;
    // Four inks and three Lab values in each row. The inks add up to 0, 150 and 80, so the most
    // ink is 150, and the limits of the chart and of the settings have to follow it down.
    view()->onMeasurementDropped(write("thin.txt", "0 0 0 0 95 0 0\n50 50 50 0 50 0 0\n0 0 0 80 30 0 0\n"));
    EXPECT_EQ(measuredCount(), 3);
    EXPECT_EQ(chart().measurementCalibration, CalibrationStandard_YKGA);
    EXPECT_EQ(chart().mostInk(), 150);
    EXPECT_EQ(chart().getInkLimit(), 150);
    EXPECT_EQ(services->printerModels.profileSettings().getLargestInkLimit(), 150);

    window->selectWorkflow(WorkflowType_PrinterQA, TestChartColorSpace_CMYK);
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    const DeviceColors wedge = patches();
    messages.clear();
    // The same text that was good for a profile is refused here: this workflow has a control wedge
    // for its chart, and three free patches must not replace it.
    view()->onMeasurementDropped(folder.filePath("thin.txt"));
    EXPECT_THAT(messages, testing::Contains(HasSubstr("supported control wedge")));
    EXPECT_EQ(patches(), wedge);
}

// The view emits sgMeasurementsStored when an export counts as a safe place for the readings. That
// depends on the workflow as well as on the format: a spectral text suffices for one workflow and
// not for the other, and where it doesn't suffice, the message has to say so.
TEST_F(MeasurementFiles, AreStoredOnceTheirWorkflowFindsThemAgain) {
    // Applies to whichever export opens the options dialog: its text then lacks the inks, without
    // which the patches can't be told.
    chooseOptions = [](CGATSOptionsDialog& dialog) { dialog.options.writeInkColorValues = false; };
    const struct {
        eWorkflowType workflow;
        const char *filter, *name;
        bool isStored;
    } exports[] = {
        {WorkflowType_PrinterProfilePro, "(*.cxf)", "a.cxf", true},
        {WorkflowType_PrinterProfilePro, "Chromaforge CGATS Spectral", "b.txt", true}, // each light by itself
        {WorkflowType_PrinterProfilePro, "Chromaforge CGATS CIELab", "c.txt", false},
        {WorkflowType_PrinterProfilePro, "Custom", "d.txt", false},
        {WorkflowType_PrinterProfilePro, "(TDT)", "e.txt", false},
        {WorkflowType_PrinterProfileOBC, "Chromaforge CGATS Spectral", "f.txt", false},
        {WorkflowType_PrinterProfileOBC, "(*.rmxf)", "g.rmxf", true},
    };
    for (const auto& [workflow, filter, name, isStored] : exports) {
        SCOPED_TRACE(testing::Message() << workflow << ", " << filter);
        // Each export starts from a freshly measured chart, so that what an earlier one stored has
        // no say in the next.
        begin(MeasurementDevice_Sondor2, MeasurementMode_DualScan, 60, TestChartColorSpace_CMYK, {}, workflow);
        measureWithoutInstrument();
        QSignalSpy stored(view(), &MeasurementViewBase::sgMeasurementsStored);
        pressAndName("_saveButton", folder.filePath(name), filter);
        // The flag counts as 0 or 1 here: one signal if the file suffices, none if it doesn't.
        EXPECT_EQ(stored.count(), isStored);
        // The comparison with npos is true if the warning is absent. It must be absent exactly
        // when the file counts as stored.
        EXPECT_EQ(message().find("can't read all") == message().npos, isStored) << message();
        // A document holds all there is, so the warning must be gone even right after an export
        // that raised it. The name keeps its first ending, as in "c.txt.mxf".
        pressAndName("_saveButton", folder.filePath(QLatin1String(name) + ".mxf"), "(*.mxf)");
        EXPECT_THAT(message(), testing::Not(HasSubstr("can't read all")));
    }
    messages.clear();
    // The last entry of the table leaves the workflow that asks for both lights, and this file of
    // the export "f.txt" has M0 alone. Exactly one message is expected.
    view()->onMeasurementDropped(folder.filePath("f_M0.txt")); // from which nobody knows about brighteners
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("containing M0 and M2")));
}

// Else they seem to be lost: some workflows list no measured references.
TEST_F(MeasurementFiles, AreSavedAsTheKindThatTheirWorkflowLists) {
    auto* const settings = WorkflowSettings::getInstance();
    // Tells which kind of file the save dialog proposes when "last" was used before. Pressing the
    // button returns after the dialog is closed, so the look at the dialog has to be queued
    // beforehand, and it runs in the dialog's event loop. There it notes the chosen filter and
    // then rejects, so nothing is saved.
    const auto proposed = [&](const QString& last) {
        settings->setLastSelectedFilter(last);
        QString kind;
        QTimer::singleShot(0, window.get(), [&] {
            auto* const dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            kind = dialog->selectedNameFilter();
            dialog->reject();
        });
        press("_saveButton");
        // The proposal is remembered even though the dialog was rejected.
        EXPECT_EQ(settings->getLastSelectedFilter(), kind);
        return kind;
    };
    const QString usual = "Measurement Files (*.mxf)", reference = "Reference Measurement Files (*.rmxf)",
                  exported = "CxF Files (*.cxf)";
    const std::pair<eWorkflowType, QString> workflows[] = {
        {WorkflowType_PrinterQA, usual},
        {WorkflowType_PrinterProfileOptimization, usual},
        {WorkflowType_PrinterProfileLinearization, usual},
        {WorkflowType_PrinterProfilePro, reference},
        {WorkflowType_PrinterProfileOBC, reference},
    };
    for (const auto& [type, kind] : workflows) {
        SCOPED_TRACE(type);
        if (type == WorkflowType_PrinterProfileOptimization) // which has no patches at first
            begin(MeasurementDevice_Sondor2, MeasurementMode_DualScan, 60, TestChartColorSpace_CMYK, {}, type);
        else
            window->selectWorkflow(type, TestChartColorSpace_CMYK);
        window->onWorkflowButtonPressed(WorkflowStep_Measurement);
        measureWithoutInstrument();
        // A remembered reference gives way to the kind that the workflow lists, while a remembered
        // export format is kept in each workflow.
        EXPECT_EQ(proposed(reference), kind);
        EXPECT_EQ(proposed(exported), exported);
    }
}

// Dropping several files at once averages them if they are of one chart and share a light. If the
// charts differ, nothing changes, and if the files have no light in common, one of them is loaded.
TEST_F(MeasurementFiles, OfOneChartAreAveraged) {
    beginMeasured(70);
    const QString longer = saved("longer.mxf");
    beginMeasured();
    // Two measurements, at 0.9 and 1.1 of the true values, whose mean is the true one again: a
    // sample of 0.5 is saved as 0.45 and as 0.55. Neither file alone would pass the check after
    // the drop.
    measureWithoutInstrument(0.9);
    const QString dark = saved("dark.mxf");
    measureWithoutInstrument(1.1);
    const QString light = saved("light.mxf");

    view()->onMeasurementsDropped({dark, light});
    EXPECT_TRUE(isMeasuredTruly(bothLights, 0.0001));
    YKCT::MeasuredColorValue* reading = nullptr;
    // The light that is selected after averaging must be one that the averaged patches hold.
    EXPECT_TRUE(chart().getTestChartPatches().first().measuredColor(chart().selectedMeasurementCondition, reading));
    // Agrees to give up the unsaved average. The files then turn out to have 60 and 70 patches,
    // and the average must still be there although the user had let it go.
    buttonsToPress = QStringList{"Yes"};
    view()->onMeasurementsDropped({dark, longer});
    EXPECT_THAT(messages, testing::Contains(HasSubstr("have not been saved"))) << "the average is in no file";
    EXPECT_THAT(messages.back(), HasSubstr("Expected: 60\nFound: 70"));
    EXPECT_TRUE(isMeasuredTruly(bothLights, 0.0001));

    const QString text = saved("text.txt"); // and another one for M2
    messages.clear();
    // One text holds M0 and the other M2, so there is nothing to average. The first is loaded and
    // the message names it.
    view()->onMeasurementsDropped({text, folder.filePath("text_M2.txt")});
    EXPECT_THAT(messages, testing::Contains(HasSubstr("Only one of these files can be loaded here: text_M0.txt")));
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}, 0.0002));
}

// Some rows were read again in another mode, the first one among them.
TEST_F(MeasurementFiles, HoldWhatNotAllPatchesWereMeasuredUnder) {
    beginMeasured(150);
    QList<YKCT::Patch>& patches = chart().getTestChartPatches();
    // The first ten patches keep both lights, the other 140 are left with M2. So M2 is the one
    // light that the whole chart has, while the first patch alone would suggest M0 as well.
    for (int i = 10; i < patches.size(); ++i) {
        YKCT::MeasuredColorValue* m2 = nullptr;
        ASSERT_TRUE(patches[i].measuredColor(IlluminationMode_M2, m2));
        YKCT::MeasuredColor kept;
        kept = m2;
        patches[i].setMeasuredColor(kept);
    }
    // M0 is selected on purpose, though 140 patches lack it. Finishing the measurement must move
    // the selection to M2 before the profile is made.
    chart().selectedMeasurementCondition = IlluminationMode_M0;
    model().finalizeMeasurement();
    EXPECT_EQ(chart().selectedMeasurementCondition, IlluminationMode_M2);
    EXPECT_TRUE(makesProfile(folder.filePath("mixed.icc")));

    // A text has no room for them, and says so.
    QSignalSpy stored(view(), &MeasurementViewBase::sgMeasurementsStored);
    for (const char* filter : {"(TDT)", "Chromaforge CGATS Spectral", "Custom"}) {
        messages.clear();
        // With no answer prepared, the warning must end the export without a file, neither under
        // the typed name nor under that of M2.
        buttonsToPress.clear();
        pressAndName("_saveButton", folder.filePath("mixed.txt"), filter);
        EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("M0"))) << filter;
        EXPECT_FALSE(QFile::exists(folder.filePath("mixed.txt")) || QFile::exists(folder.filePath("mixed_M2.txt")));
    }
    // With consent the texts are written, without the M0 readings of ten patches. For that reason
    // neither counts as stored. Both files are opened again further down.
    buttonsToPress = QStringList{"Yes"};
    pressAndName("_saveButton", folder.filePath("mixed.txt"), "Chromaforge CGATS Spectral");
    pressAndName("_saveButton", folder.filePath("mixed.txt"), "(TDT)");
    EXPECT_EQ(stored.count(), 0);
    messages.clear();
    // The document has room for patches with different lights: no question, and the first signal
    // of this spy.
    pressAndName("_saveButton", folder.filePath("mixed.mxf"), ".mxf");
    EXPECT_THAT(messages, testing::IsEmpty());
    EXPECT_EQ(stored.count(), 1);

    // Noted before the next chart replaces this one. The document and the profile must both give
    // back exactly these readings, the mixture of lights included.
    const auto truth = readings();
    begin(MeasurementDevice_Gantrel2, MeasurementMode_SingleScan, 70, TestChartColorSpace_CMYK);
    view()->onMeasurementDropped(folder.filePath("mixed.mxf"));
    EXPECT_EQ(readings(), truth);
    EXPECT_EQ(chart().selectedMeasurementCondition, IlluminationMode_M2);
    view()->onProfileDropped(folder.filePath("mixed.icc"));
    EXPECT_EQ(readings(), truth);
    view()->onMeasurementDropped(folder.filePath("mixed_M2.txt"));
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M2}, 0.0002));
    view()->onMeasurementDropped(folder.filePath("mixed.txt")); // asks for the light, and is told nothing
    for (const YKCT::Patch& patch : std::as_const(chart().getTestChartPatches()))
        EXPECT_EQ(patch.measurements().count(), 1);

    // Files of one chart have an average under the lights that they share.
    beginMeasured(150);
    turnIntoM2();
    const QString other = saved("other.mxf");
    // M0 is on just ten patches of the first file, so M2 is left as the light that the average can
    // have for the whole chart.
    view()->onMeasurementsDropped({folder.filePath("mixed.mxf"), other});
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M2}, 0.0002));
}

// An unfinished measurement can't be exported as a measurement file, but saving the workflow keeps
// it. This is tried for three workflows, each with its own kind of workflow file and its own way
// to a chart of 60 patches.
TEST_F(MeasurementFiles, OfAnIncompleteChartAreKeptWithTheirWorkflowOnly) {
    // The user began in the middle. Under M2 the reader got less far than under M0.
    const auto interrupt = [] {
        QList<YKCT::Patch>& patches = chart().getTestChartPatches();
        for (int i = 0; i < patches.size(); ++i) {
            YKCT::MeasuredColor kept;
            if (YKCT::MeasuredColorValue* m0 = nullptr; i % 3 == 1 && patches[i].measuredColor(IlluminationMode_M0, m0))
                kept = m0;
            if (i % 3 != 2)
                patches[i].setMeasuredColor(kept);
        }
    };
    const std::pair<eWorkflowType, const char*> workflows[] = {{WorkflowType_PrinterProfilePro, "part.pwxf"},
                                                               {WorkflowType_MeasureReferenceChart, "part.rwxf"},
                                                               {WorkflowType_MeasureChart, "part.cwxf"}};
    beginMeasured();
    const QString reference = saved("reference.rmxf"), plain = saved("plain.mxf");
    for (const auto& [type, name] : workflows) {
        SCOPED_TRACE(name);
        if (type == WorkflowType_PrinterProfilePro) {
            beginMeasured();
        } else if (type == WorkflowType_MeasureChart) {
            beginPlainGrid();
        } else {
            window->selectWorkflow(type, TestChartColorSpace_CMYK);
            // The chart of this workflow comes out of a file, so the workflow has to be selected
            // before the reference is loaded into it.
            WorkFlow::getMeasureReferenceChartInstance()->loadMeasurementFile(reference);
        }
        window->onWorkflowButtonPressed(WorkflowStep_Measurement);
        interrupt();
        const auto truth = readings();
        const int count = measuredCount();
        // The rest of the test makes sense for an incomplete chart only, hence the assertion: 40
        // of 60 patches are measured.
        ASSERT_EQ(count, 40);
        messages.clear();
        pressAndName("_saveButton", folder.filePath("part.mxf"), "xf)");
        EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("\"Save Workflow\" keeps them")));
        EXPECT_FALSE(QFile::exists(folder.filePath("part.mxf")));

        const QString file = folder.filePath(name);
        // The file is there when the signal returns, since its handlers have run by then. The
        // whole workflow further down is read back right after it was saved in the same way.
        emit window->sgSaveWorkFlow(file);
        if (type == WorkflowType_PrinterProfilePro) { // whole, but for one patch's inks
            measureWithoutInstrument();
            emit window->sgSaveWorkFlow(folder.filePath("whole.pwxf"));
            QByteArray text = contentOf(folder.filePath("whole.pwxf"));
            const int start = text.indexOf("<cc:DeviceColorValues>"), end = text.indexOf("</cc:DeviceColorValues>");
            // Cuts the first element with inks out of the file. "end" is where its closing tag
            // begins, and 23 is the length of that tag, so the rest stays well-formed. After this
            // file the chart must still show 60 measured patches.
            emit window->sgLoadWorkFlow(write("lost.pwxf", text.remove(start, end + 23 - start)));
            EXPECT_EQ(measuredCount(), 60);
        }
        // Another instrument, size and colour space, so that all that is checked below has to come
        // from the workflow file.
        begin(MeasurementDevice_Gantrel2, MeasurementMode_SingleScan, 70, TestChartColorSpace_RGB);
        emit window->sgLoadWorkFlow(file);
        EXPECT_EQ(ActiveWorkflow::type, type);
        EXPECT_EQ(measuredCount(), count);
        EXPECT_EQ(readings(), truth);
        EXPECT_EQ(chart().measurementCalibration, CalibrationStandard_YKGA);
        // The gaps must come back as gaps, and the user can go on measuring.
        EXPECT_FALSE(model().isDoneMeasuringColors());
    }
}

// A profile that was made from the readings is no longer theirs as soon as a single row is read
// again, even though the number of measured patches stays the same.
TEST_F(MeasurementFiles, OneRowMeasuredAgainOutdatesTheProfile) {
    begin(MeasurementDevice_Sondor2, MeasurementMode_SingleScan, 150, TestChartColorSpace_CMYK);
    measureWithoutInstrument();
    const QString path = folder.filePath("press.icc");
    ASSERT_TRUE(makesProfile(path));
    IccProfileModel& profile = *provided<PrinterProfilePage>()->profileModel();
    profile.loadProfile(path);
    calibrateHandHeld();
    // Calibrating the instrument changes no reading, so the profile still counts as up to date.
    EXPECT_EQ(profile.getLastProfileCreatedFileName(), path);
    stroke("page=1 row=1");
    // Lets the application work off what the stroke has put into the event queue before the result
    // is checked.
    QCoreApplication::processEvents();
    EXPECT_EQ(measuredCount(), 150);
    EXPECT_EQ(profile.getLastProfileCreatedFileName(), "");
}

// A profile carries the readings that it was made from. Dropped on another chart it brings back
// the patches, both lights and the instrument, and the title is taken from its file name without
// the ending.
TEST_F(MeasurementFiles, ComeBackOutOfAProfile) {
    beginMeasured(150);
    const QString profile = folder.filePath("press.icc");
    ASSERT_TRUE(makesProfile(profile));

    begin(MeasurementDevice_Gantrel2, MeasurementMode_SingleScan, 70, TestChartColorSpace_CMYK);
    view()->onProfileDropped(profile);
    EXPECT_EQ(chart().getTotalNumberOfPatches(), 150);
    EXPECT_TRUE(isMeasuredTruly(bothLights, 0.0002));
    EXPECT_EQ(chart().getTitleString(), "press");
    EXPECT_STREQ(view()->metaObject()->className(), "SondorGen2MeasurementView");

    // A file that is no profile must leave the chart that came out of the real one.
    view()->onProfileDropped(write("no.icc", "no profile"));
    EXPECT_TRUE(isMeasuredTruly(bothLights, 0.0002));
}

// The chart of an optimisation refers to a profile by its path, and what lies there may have
// changed since the readings were saved. The readings must open whether the profile is the old
// one, lacks its measurement data, is for other inks, or is no profile at all.
TEST_F(MeasurementFiles, OfAnOptimisationAreOpenedWhateverBecameOfItsProfile) {
    beginMeasured(150, TestChartColorSpace_RGB);
    const QString rgb = folder.filePath("rgb.icc"), bare = folder.filePath("bare.icc"),
                  profile = folder.filePath("press.icc");
    ASSERT_TRUE(makesProfile(rgb));
    beginMeasured(150);
    ASSERT_TRUE(makesProfile(profile));
    // The switch stays off in the shared settings, so the profile with data had to be made before
    // this line.
    services->printerModels.profileSettings().setCxfDataEnabled(false);
    ASSERT_TRUE(makesProfile(bare));
    const auto beginOptimisation = [this](int patches) {
        begin(MeasurementDevice_Sondor2, MeasurementMode_DualScan, patches, TestChartColorSpace_CMYK, {},
              WorkflowType_PrinterProfileOptimization);
    };
    beginOptimisation(60);
    chart().setOptimizeProfile(profile);
    measureWithoutInstrument();
    const QString files[] = {saved("readings.mxf"), saved("text.txt")};
    // The four contents are read before the first pass of the loop. That order matters, because
    // the loop writes over press.icc, which is also the source of the first content.
    for (const QByteArray& content : {contentOf(profile), contentOf(bare), contentOf(rgb), QByteArray("no profile")}) {
        write("press.icc", content);
        for (const QString& file : files) {
            // Begins with 70 patches for each file, so that the 60 expected below can't be left
            // over from the pass before.
            beginOptimisation(70);
            chart().setOptimizeProfile(profile);
            view()->onMeasurementDropped(file);
            EXPECT_EQ(chart().colorSpace, TestChartColorSpace_CMYK);
            EXPECT_EQ(chart().getTotalNumberOfPatches(), 60) << testing::PrintToString(messages);
            EXPECT_TRUE(isMeasuredTruly(file.endsWith(".txt") ? QList{IlluminationMode_M0} : bothLights, 0.0002));
        }
    }
}

TEST_F(MeasurementFiles, ReadingsThatCannotBeConvertedKeepTheirStandard) {
    beginMeasured();
    // Just the type is switched, not the workflow in the window, so the chart that was measured
    // above stays in place.
    TestedWorkflow::type = WorkflowType_PrinterProfileOptimization;
    // Asks for a standard other than that of the readings. Finishing the measurement must not
    // relabel them with a standard they weren't converted to.
    chart().setAnchorCalibration(CalibrationStandard_NIST);
    model().finalizeMeasurement();
    EXPECT_EQ(chart().measurementCalibration, CalibrationStandard_YKGA);
}

// --- The workflows that only measure

using MeasuringOnly = MeasurementFiles;

// Follows a grid without known inks through definition, strokes, a refused change of its size,
// broken files, and both ways back: the workflow file and the measurement document.
TEST_F(MeasuringOnly, APlainGridIsMeasuredSavedAndOpenedAgain) {
    begin(MeasurementDevice_Sondor2, MeasurementMode_SingleScan, 70);
    // Borrows rows and columns from a chart that was laid out for the same instrument. The sliders
    // below give the grid this size, so that it can be read with strokes.
    const int rows = chart().getNumberRows(), columns = chart().getNumberColumns();
    window->selectWorkflow(WorkflowType_MeasureChart, TestChartColorSpace_CMYK);
    EXPECT_EQ(text("_patchGridCount"), "504");
    look("define-chart");
    slide("_tssRowCount", rows);
    slide("_tssColCount", columns);
    // Umlauts, a space and a number sign, which starts a fragment in a URL, must all survive in
    // the name of a file.
    const QString unmeasured = folder.filePath("grid.cwxf"), measured = folder.filePath("Größe #2.cwxf");
    emit window->sgSaveWorkFlow(unmeasured);

    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    push("singleScan");
    calibrateHandHeld();
    for (int row = 1; row <= rows; ++row)
        stroke("page=1 row=" + QByteArray::number(row));
    EXPECT_THAT(message(), HasSubstr("completed successfully"));
    look("plain-grid");
    // Hides the fixture's function of the same name. This one goes by the place on the first page,
    // so a patch that comes back elsewhere is noticed. The value is coarse, the 19th sample times
    // 20 and rounded: 0.52 becomes 10.
    const auto readings = [] {
        std::map<MeasurementModel::Place, int> permille;
        for (const auto& [place, patch] : model().patchesOfPage(1))
            for (const auto& reading : patch->measurements())
                if (YKCT::ColorValue* spectrum = nullptr; reading->colorValue(YK_SPECTRAL, spectrum))
                    permille[place] = qRound(20 * spectrum->coordinates()[18]);
        return permille;
    };
    const auto truth = readings();
    // A stroke that was lost would leave a place out of the map, and comparing two incomplete maps
    // later on would prove little.
    ASSERT_EQ(int(truth.size()), rows * columns);
    window->onWorkflowButtonPressed(WorkflowStep_DefineChart);
    slide("_tssRowCount", float(rows + 1)); // and No to the question
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    EXPECT_THAT(messages.back(), HasSubstr("All measured data will be lost"));
    EXPECT_EQ(readings(), truth);
    const QString document = saved("grid.cmxf");
    emit window->sgSaveWorkFlow(measured);

    // Neither a workflow file without a document in it nor the first 3000 bytes of a document may
    // cost the readings on the chart.
    emit window->sgLoadWorkFlow(write("text.pwxf", "no document"));
    view()->onMeasurementDropped(write("half.cmxf", contentOf(document).left(3000)));
    EXPECT_EQ(readings(), truth);

    // This file was saved before the first stroke, so its grid must arrive empty and not with the
    // readings that were on the chart.
    emit window->sgLoadWorkFlow(unmeasured);
    EXPECT_EQ(chart().getTotalNumberOfPatches(), rows * columns);
    EXPECT_EQ(chart().getPageCount(), 1);
    EXPECT_EQ(measuredCount(), 0);

    // Leaves for a workflow of quite another kind, so that loading has to bring back the workflow
    // as well as its readings.
    window->selectWorkflow(WorkflowType_DisplayProfile, TestChartColorSpace_Unset);
    emit window->sgLoadWorkFlow(measured);
    EXPECT_EQ(ActiveWorkflow::type, WorkflowType_MeasureChart);
    EXPECT_EQ(readings(), truth);

    window->selectWorkflow(WorkflowType_MeasureChart, TestChartColorSpace_CMYK);
    // On the page that defines the chart, the document serves for its grid.
    window->findChild<DefinePatchChartView*>()->onDefineChartDropped(document);
    EXPECT_EQ(chart().getTotalNumberOfPatches(), rows * columns);
    // The grid is given nine rows before the document is dropped on the measurement, which has to
    // restore its own layout for the places to match.
    slide("_tssRowCount", 9);
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    view()->onMeasurementDropped(document);
    EXPECT_EQ(readings(), truth);
}

TEST_F(MeasuringOnly, ExportsAreOpenedAgain) {
    // Exports the present chart, takes the readings away and opens the export. The readings must
    // be the same, and the export must count as stored. The spy is made on each call, because it
    // has to watch the view of the present workflow.
    const auto comesBack = [this](const QString& path) {
        const auto truth = readings();
        QSignalSpy stored(view(), &MeasurementViewBase::sgMeasurementsStored);
        pressAndName("_saveButton", path, "(*.cxf)");
        EXPECT_EQ(stored.count(), 1);
        chart().clearMeasuredColor();
        view()->onMeasurementDropped(path);
        EXPECT_EQ(readings(), truth);
    };
    beginMeasured();
    const QString reference = saved("reference.rmxf");
    for (const auto space : {TestChartColorSpace_RGB, TestChartColorSpace_CMYK}) {
        beginPlainGrid(space); // whose grey is in a document for RGB
        window->onWorkflowButtonPressed(WorkflowStep_Measurement);
        comesBack(folder.filePath(QStringLiteral("plain%1.cxf").arg(space)));
    }

    // Nobody knows which inks these are of.
    const QString plain = folder.filePath("plain1.cxf");
    for (const auto space : {TestChartColorSpace_RGB, TestChartColorSpace_CMYK}) {
        beginMeasured(60, space);
        messages.clear();
        // The grid has 6 by 10 patches, just as many as the chart here, so the right number alone
        // must not suffice: without device values the file is refused.
        view()->onMeasurementDropped(folder.filePath(QStringLiteral("plain%1.cxf").arg(space)));
        EXPECT_THAT(messages, testing::Contains(HasSubstr("no device values")));
        EXPECT_TRUE(isMeasuredTruly(bothLights));
    }

    window->selectWorkflow(WorkflowType_MeasureReferenceChart, TestChartColorSpace_CMYK);
    auto* const workflow = WorkFlow::getMeasureReferenceChartInstance();
    // A reference needs inks too, so the plain grid fails here, while the reference itself and
    // later its export are imported.
    EXPECT_EQ(workflow->loadMeasurementFile(plain), MeasureReferenceChartWorkflow::Failed);
    ASSERT_EQ(workflow->loadMeasurementFile(reference), MeasureReferenceChartWorkflow::Imported);
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    comesBack(folder.filePath("reference.cxf"));
    EXPECT_EQ(workflow->loadMeasurementFile(folder.filePath("reference.cxf")), MeasureReferenceChartWorkflow::Imported);
    EXPECT_TRUE(isMeasuredTruly(bothLights));
}

// The options can add inks that a profile computes to an exported text. These must not get into
// the grid, into its own document or into the next text.
TEST_F(MeasuringOnly, DeviceValuesOutOfAProfileAreForTheTextAlone) {
    beginPlainGrid();
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    model().finalizeMeasurement();
    const auto truth = readings();
    const QString profile = ProfilesDirectory::getInstance()->getCMYKProfilePath();
    // Chooses computed inks and M2 alone, which explains the single file and the missing signal
    // below: M0 has been written nowhere.
    chooseOptions = [&](CGATSOptionsDialog& dialog) {
        EXPECT_TRUE(dialog.generateTargetColors(profile));
        dialog.findChild<QAbstractButton*>("_inkColorsCheckBox")->click();
        dialog.findChild<QComboBox*>("_measurementConditionComboBox")->setCurrentText("M2 (UV Excluded)");
    };
    QSignalSpy stored(view(), &MeasurementViewBase::sgMeasurementsStored);
    pressAndName("_saveButton", folder.filePath("inks.txt"), "Custom");
    EXPECT_EQ(stored.count(), 0); // M0 is nowhere
    EXPECT_EQ(QDir(folder.path()).entryList({"inks*"}), QStringList{"inks_M2.txt"});
    EXPECT_TRUE(contentOf(folder.filePath("inks_M2.txt")).contains("CMYK_K"));

    // Saved after the export with computed inks. It must open without a message and with the same
    // readings, so nothing of those inks has stuck to the chart.
    const QString document = saved("grid.cmxf");
    messages.clear();
    view()->onMeasurementDropped(document);
    EXPECT_THAT(messages, testing::IsEmpty());
    EXPECT_EQ(readings(), truth);

    // The next text has all lights, and none of those values. A plain grid's grey was never printed.
    chooseOptions = [&](CGATSOptionsDialog& dialog) {
        // The first entry stands for all lights, as the two files checked below show.
        dialog.findChild<QComboBox*>("_measurementConditionComboBox")->setCurrentIndex(0);
    };
    pressAndName("_saveButton", folder.filePath("plain.txt"), "Custom");
    EXPECT_EQ(stored.count(), 2); // after the document that was loaded
    EXPECT_TRUE(contentOf(folder.filePath("plain_M0.txt")).contains("SPECTRAL_NM380"));
    EXPECT_FALSE(contentOf(folder.filePath("plain_M2.txt")).contains("RGB_R"));

    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    // Here the computed inks serve their purpose: a CMYK workflow takes the text for a chart of 60
    // patches with four inks each.
    view()->onMeasurementDropped(folder.filePath("inks_M2.txt"));
    EXPECT_EQ(measuredCount(), 60);
    EXPECT_EQ(valuesOf(chart().getTestChartPatches()).front().size(), 4);
}

// A reference decides which instrument, size and layout the workflow has. It is followed through
// an import, a refused file, a saved workflow, a second reference read by hand, and the question
// whether there is unsaved work.
TEST_F(MeasuringOnly, AReferenceBringsItsChartAndItsInstrument) {
    beginMeasured(700, TestChartColorSpace_CMYK, MeasurementDevice_Feedra2);
    const QString forReader = saved("reader.rmxf");
    beginMeasured(70, TestChartColorSpace_RGB);
    const QString otherInks = saved("rgb.txt");
    beginMeasured(70);
    const QString byHand = saved("hand.rmxf");

    window->selectWorkflow(WorkflowType_MeasureReferenceChart, TestChartColorSpace_CMYK);
    look("define-nothing");
    pressAndName("_importButton", forReader, "rmxf");
    EXPECT_EQ(chart().getMeasurementDevice(), MeasurementDevice_Feedra2);
    EXPECT_EQ(part<QComboBox>("_cbxDeviceType")->count(), 4);
    EXPECT_EQ(part<QComboBox>("_cbxDeviceType")->currentText(), "Feedra 2");
    EXPECT_EQ(text("_patchGridCount"), "700");
    look("define-reference");
    // An RGB file can't be a reference for CMYK. The chart that was imported before must keep its
    // readings.
    EXPECT_EQ(WorkFlow::getMeasureReferenceChartInstance()->loadMeasurementFile(otherInks),
              MeasureReferenceChartWorkflow::Failed);
    EXPECT_TRUE(isMeasuredTruly(bothLights));

    const QString file = folder.filePath("reference.rwxf");
    emit window->sgSaveWorkFlow(file);
    window->selectWorkflow(WorkflowType_MeasureChart, TestChartColorSpace_RGB);
    emit window->sgLoadWorkFlow(file);
    EXPECT_EQ(ActiveWorkflow::colorSpace, TestChartColorSpace_CMYK);
    EXPECT_TRUE(isMeasuredTruly(bothLights));
    FeedraTestChartInfo layout;
    // The layout for the reader has to come back with the workflow file. Its rows are compared
    // with those of the chart, which are loaded too.
    model().getFeedraTestChartInfo(layout);
    EXPECT_EQ(layout.numberOfRows, chart().getNumberRows());

    // The chart that was printed last, without its readings.
    window->findChild<DefinePatchChartView*>()->onDefineChartDropped(byHand);
    EXPECT_EQ(measuredCount(), 0);
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    push("singleScan");
    calibrateHandHeld();
    // Reads the chart by hand, row by row, in a single scan, hence M0 alone where the reference
    // files have both lights.
    for (int row = 1; row <= chart().numberRowsForPage(1); ++row)
        stroke("page=1 row=" + QByteArray::number(row));
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));

    // Readings from a file aren't asked for.
    EXPECT_TRUE(hasUnsavedWork());
    EXPECT_EQ(WorkFlow::getMeasureReferenceChartInstance()->loadMeasurementFile(byHand),
              MeasureReferenceChartWorkflow::Imported);
    EXPECT_FALSE(hasUnsavedWork());
}

// Whose layout is in its own files only.
TEST_F(MeasuringOnly, TheReaderGetsNoChartWithTheFormerOnesLayout) {
    // A text of a chart for a hand-held instrument, which has no layout for the reader to offer.
    beginMeasured(60);
    const QString text = saved("text.txt");
    beginMeasured(700, TestChartColorSpace_CMYK, MeasurementDevice_Feedra2);
    const QString forReader = saved("reader.rmxf");
    window->selectWorkflow(WorkflowType_MeasureReferenceChart, TestChartColorSpace_CMYK);
    auto& workflow = *WorkFlow::getMeasureReferenceChartInstance();
    const QString numbers = write("numbers.txt", "0 0 0 0 95 0 0\n50 50 50 0 50 0 0\n");
    // The two ways to import a text are put into functions, so that both run through the same
    // check.
    const std::function<MeasureReferenceChartWorkflow::ImportResult()> imports[] = {
        [&] { return workflow.loadMeasurementFile(text); },
        [&] { return workflow.importTabDelimitedTextMeasurement(numbers); },
    };
    for (const auto& import : imports) {
        FeedraTestChartInfo layout;
        // Loaded again for each import, so that there is a reader's layout to get rid of. The row
        // count is compared with the chart first, so the zero expected below has to come from the
        // import.
        ASSERT_EQ(workflow.loadMeasurementFile(forReader), MeasureReferenceChartWorkflow::Imported);
        model().getFeedraTestChartInfo(layout);
        EXPECT_EQ(layout.numberOfRows, chart().getNumberRows());
        ASSERT_EQ(import(), MeasureReferenceChartWorkflow::Imported);
        EXPECT_FALSE(model().isChartReader());
        model().getFeedraTestChartInfo(layout);
        EXPECT_EQ(layout.numberOfRows, 0);
    }
}

// Each row begins with a patch that isn't the chart's. The last one is short and stands at the right.
TEST_F(MeasuringOnly, AHueDockChartIsMeasuredByHand) {
    // The same ten patches are described twice, for the application in "patches" and as the
    // printed sheet in "sheet". Inks run from "0 0 80 0" to "81 0 8 0", so no two patches are
    // alike. On the sheet they stand in rows of four, four and two: patches 0 to 3 get the
    // positions 3, 2, 1, 0, and patches 8 and 9 get 1 and 0.
    QByteArray patches, sheet = "chart 3 4 8 8 Hue\n";
    for (int i = 0; i < 10; ++i) {
        const QByteArray inks = QByteArray::number(9 * i) + " 0 " + QByteArray::number(80 - 8 * i) + " 0";
        patches += "<patchSpec deviceValues='" + inks + "'/>";
        // In the file from right to left. The instrument meets the two of the last row first.
        sheet +=
            "1 " + QByteArray::number(i / 4) + ' ' + QByteArray::number((i < 8 ? 3 : 1) - i % 4) + ' ' + inks + '\n';
    }
    // Four rows by three columns would hold twelve patches, and there are ten. They are counted
    // column by column, so a stroke follows a column of the file, and the last one has two
    // patches.
    const QString file = write("hue.xml", "<root colorSpace='CMYK' targetName='Hue'><patchSpec patchHeight='8' "
                                          "patchWidth='8' intendedInstrument='Oculon'/><pages><targetPage index='1' "
                                          "totalPatches='10' Priority='Column' Rows='4' Columns='3'>" +
                                              patches + "</targetPage></pages></root>");
    for (const auto device : {MeasurementDevice_Sondor, MeasurementDevice_Sondor2}) {
        SCOPED_TRACE(device);
        window->selectWorkflow(WorkflowType_MeasureReferenceChart, TestChartColorSpace_CMYK);
        pressAndName("_importButton", file, "HueDock");
        EXPECT_EQ(chart().getMeasurementDevice(), MeasurementDevice_Sondor);
        EXPECT_EQ(text("_lblTitle"), "Hue");
        look("define-hue");
        // The file leads to the Sondor each time, as checked above. The user may then choose the
        // other instrument for the same chart.
        choose("_cbxDeviceType", part<QComboBox>("_cbxDeviceType")->findData(device));
        print(sheet);
        window->onWorkflowButtonPressed(WorkflowStep_Measurement);
        calibrateHandHeld();
        // The second instrument gets each row twice and ends up with three lights, the first gets
        // it once and ends up with M0.
        const int strokes = device == MeasurementDevice_Sondor ? 1 : 2;
        // The last row has two patches instead of four, hence the two that are dropped from the
        // stroke.
        for (const QByteArray row : {"1", "2", "3 drop=2"}) {
            for (int i = 0; i < strokes; ++i)
                stroke("page=1 extra=1 row=" + row);
            if (row != "1")
                continue;
            // After the first row the workflow is saved, left and loaded again. The other rows are
            // read on the loaded chart, so the measurement can be completed only if the first row
            // came back with it.
            emit window->sgSaveWorkFlow(folder.filePath("hue.rwxf")); // and on the next day
            window->selectWorkflow(WorkflowType_MeasureChart, TestChartColorSpace_RGB);
            emit window->sgLoadWorkFlow(folder.filePath("hue.rwxf"));
            window->onWorkflowButtonPressed(WorkflowStep_Measurement);
            // The loaded measurement needs a calibration of its own before the next stroke.
            calibrateHandHeld();
        }
        look("hue-done");
        EXPECT_THAT(message(), HasSubstr("completed successfully"));
        EXPECT_TRUE(isMeasuredTruly(strokes == 1
                                        ? QList{IlluminationMode_M0}
                                        : QList{IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2}));
    }
}

// Four patches in rows of two are placed by their names. The red value is the patch's number in
// the file, which tells the patches apart.
TEST_F(MeasuringOnly, ACGATSReferencePutsPatchesWhereItsNamesSay) {
    window->selectWorkflow(WorkflowType_MeasureReferenceChart, TestChartColorSpace_RGB);
    const QString file = write("four.txt", "VQZROWLENGTH 2\nNUMBER_OF_FIELDS 5\nBEGIN_DATA_FORMAT\n"
                                           "SampleID\tSAMPLE_NAME\tRGB_R\tRGB_G\tRGB_B\nEND_DATA_FORMAT\n"
                                           "NUMBER_OF_SETS 4\nBEGIN_DATA\n1\tA1\t1\t0\t0\n2\tA2\t2\t0\t0\n"
                                           "3\tB1\t3\t0\t0\n4\tB2\t4\t0\t0\nEND_DATA\n");
    ASSERT_EQ(WorkFlow::getMeasureReferenceChartInstance()->loadMeasurementFile(file),
              MeasureReferenceChartWorkflow::Imported);
    const MeasurementModel::Page page = model().patchesOfPage(1);
    ASSERT_EQ(page.size(), 4u);
    // A2 is the second patch and stands at {1, 0}, B1 is the third and stands at {0, 1}: the
    // number in the name gives the first coordinate, the letter the second, both counted from
    // zero. Exchanged coordinates would swap the two values.
    EXPECT_EQ(valuesOf({*page.at({1, 0})}).front().first(), 2);
    EXPECT_EQ(valuesOf({*page.at({0, 1})}).front().first(), 3);
}

} // namespace

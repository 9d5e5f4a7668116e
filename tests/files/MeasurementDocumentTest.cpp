/*
 * Writes measurement documents, patch sets and device link settings to a temporary path, reads
 * them back and compares the result with what went in. The fixture's save() and load() cover the
 * plain round trip; tests that need workflow data, raw text or another reader call the factories
 * themselves. Two small models play the measuring page and the workflow, and keep the attributes
 * they are handed so that a test can look at them. Many steps read the file that an earlier step
 * of the same test left at the path, so their order matters. The active colour space,
 * WorkflowSettings and the dialog hook live outside the fixture and are shared state.
 */
#include "files/Charts.h"
#include "foundation/FullDisk.h"

#include "colour/ColorLog.h"
#include "colour/ProfilesDirectory.h"
#include "engine/CxfWrapper.h"
#include "files/Cxf3LinkProfileSettingsFile.h"
#include "files/Cxf3MeasurementOnlyFile.h"
#include "files/DocumentModels.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "records/TestChartInfo.h"
#include "vocabulary/Exception.h"
#include "widgets/ImportDeclareAndConvertDialog.h"

#include <refrax/colour.h>

#include <QFile>
#include <QXmlStreamReader>

namespace {

// What the measuring page brings along.
class Model : public MeasurementDocumentModel {
public:
    TestChartInfo& testChartInfo() override { return chart; }
    bool getCustomAttributes(AttributeMap& attributes) override {
        // The leading blank belongs to the value. The tests compare the whole string, so a writer
        // or reader that trims attribute values would be noticed.
        attributes.insert("BarSizeX", " 6.0");
        return true;
    }
    // Stores the attributes instead of applying them, which lets a test check what loadWorkflow()
    // passed on to its model.
    void updateFromAttributeMap(const AttributeMap& attributes) override { taken = attributes; }

    TestChartInfo chart;
    AttributeMap taken;
};

// A workflow that measures charts without knowing their targets.
class BlankChartWorkflow : public WorkflowDocumentModel {
public:
    // No test hands this object to a document, yet the documents ask it for attributes and for its
    // blank chart. This member is the link by which they find it, so a test has only to create the
    // object before it saves or loads.
    const Provision<WorkflowDocumentModel> provision{*this};

    bool saveCustomAttributes(AttributeMap& attributes) override {
        attributes.insert("GridTitle", "Raster");
        return true;
    }
    void updateFromAttributeMap(const AttributeMap& attributes) override { taken = attributes; }
    // Fills the chart from blankPatches on every call, so a test may replace that list after the
    // object is made. The pointer leads to a member and is good for as long as this object lives.
    TestChartInfo* blankChart() override {
        blank.setCorePatches(blankPatches);
        return &blank;
    }
    void setColorSpace(TestChartColorSpace) override {}
    void setAnchorCondition(eIlluminationMode) override {}

    // Four patches, a size that MeasuresChartsWithoutTargets saves nowhere: it writes charts of 2
    // and 10. A loaded chart of 4 therefore must have got its size from here.
    QList<YKCT::Patch> blankPatches{{}, {}, {}, {}};
    TestChartInfo blank;
    AttributeMap taken;
};

class MeasurementDocument : public testing::Test {
protected:
    MeasurementDocument() {
        // A dialog counts as a failure unless a test installs a hook of its own. Setting it for
        // every test also replaces a hook from an earlier one, whose lambda refers to local
        // variables that are gone by then.
        CxfWrapper::runDialog = [](QDialog&) {
            ADD_FAILURE() << "asked about a document that says everything";
            return QDialog::Rejected;
        };
    }

    // Writes the patches as the measuring page would, in the colour space of the active workflow,
    // and returns what the document's save() says. The path is the same each time, so a second
    // call in a test replaces the first document.
    bool save(const QList<YKCT::Patch>& patches, const AttributeMap& attributes = {},
              eCxfReleasedVersion release = CxfRelease_1_1) {
        Model model;
        model.chart.colorSpace = ActiveWorkflow::colorSpace;
        // The second patch is asked, because HoldsTheLightsOfSomePatches swaps the first for one
        // without M2. On a list of fewer than two patches value(1) yields a default patch instead
        // of reading past the end.
        model.chart.measurementCalibration = standardOf(patches.value(1), IlluminationMode_M2);
        model.chart.setTestChartPatches(patches, YKCT::PatchCollection::PATCHES_ALL);
        return Cxf3MeasurementFile::factory(path, true, release)->save(model, attributes);
    }

    // False means either that no reader was found for the file or that the reader refused it.
    // Exceptions pass through, and some tests wait for them.
    bool load(TestChartInfo& chart) {
        eCxfReleasedVersion release = CxfRelease_None;
        const auto document = Cxf3MeasurementFile::readFactory(path, release);
        return document && document->load(chart, ActiveWorkflow::type);
    }

    // Makes this workflow the active one for the test. Tests that need another type or colour
    // space put a second CurrentWorkflow on their own stack.
    const CurrentWorkflow workflow{WorkflowType_PrinterProfilePro};
    // Has to be declared before path, whose initialiser asks it for a file name: members are
    // initialised in the order of their declaration.
    const QTemporaryDir folder;
    // The umlaut and the blanks are there on purpose. The name has to survive as a file name, as
    // the last measurement name in the settings and as the title of a loaded chart.
    const QString path = folder.filePath("Büttenpapier 310 g.mxf");
    ColorLog log;
};

} // namespace

TEST_F(MeasurementDocument, BringsAChartBack) {
    Model model;
    TestChartInfo& chart = model.chart;
    chart.colorSpace = TestChartColorSpace_CMYKPlus2;
    // The chart and the active workflow must agree on the colour space. KeepsAPatchSetByItsGroups
    // shows a chart being refused when they differ.
    TestedWorkflow::colorSpace = chart.colorSpace;
    QList<YKCT::Patch> patches = rgbPatches(30, {IlluminationMode_M0, IlluminationMode_M2});
    for (YKCT::Patch& patch : patches) {
        // Six inks for CMYK plus two. The last one carries the patch index, so the patch with
        // index 7 gets 1, 2, 3, 4, 50, 7, and two patches that changed places would not compare
        // equal.
        const QVector<double> inks{1, 2, 3, 4, 50, double(patch.index())};
        const EngineColor color(YKColorCreate(inks.constData(), inks.size(), YK_6COLOR, 0));
        patch.clearTargets();
        patch.addTargetColor(YKCT::ColorValue::colorValueFactory(color.get()));
    }
    // The first 20 of the 30 patches become core patches and the remaining 10 spot colours. The
    // same split is expected after loading.
    chart.setCorePatches(patches.mid(0, 20));
    chart.setSpotColorPatches(patches.mid(20));
    chart.setPlusNColor(1, PlusNColor(1, "Grün", 40, -50, 20));
    chart.setPlusNColor(2, PlusNColor(2, "橙", 60, 40, 70));
    chart.setTitleString("Entwurf");
    chart.printerName = "Drucker Süd";
    chart.setNumberRows(6);
    chart.setNumberColumns(5);
    chart.setMeasurementDevice(MeasurementDevice_Sondor2);
    chart.setMeasurementCalibration(CalibrationStandard_YKGA, ActiveWorkflow::type);
    chart.selectedMeasurementCondition = IlluminationMode_M0;
    // Overwrites the patches of both groups in one go with the same 30 in the same order, so the
    // split into 20 and 10 still fits.
    chart.getTestChartPatches() = patches; // with their measurements
    ASSERT_TRUE(Cxf3MeasurementFile::factory(path, true, CxfRelease_1_1)->save(model, {{"BarSizeX", " 6.0"}}));
    // A successful save also records the path as the workflow's last measurement.
    // SaysWhenItWasNotWritten checks that a failed one does not.
    EXPECT_EQ(WorkflowSettings::getInstance()->getLastMeasurementName(ActiveWorkflow::type), path);

    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementFile::readFactory(path, release);
    EXPECT_EQ(release, CxfRelease_1_1);
    TestChartInfo loaded;
    // Filled beforehand to see that loading empties it. The old division into pages must not
    // outlive the chart it belonged to.
    loaded.rowsPerPage = {3, 3};
    ASSERT_TRUE(document->load(loaded, ActiveWorkflow::type));
    EXPECT_TRUE(samePatches(loaded.getTestChartPatches(), patches));
    EXPECT_EQ(loaded.getNumberOfCorePatches(), 20);
    EXPECT_EQ(loaded.getNumberOfSpotColorPatches(), 10);
    EXPECT_EQ(loaded.getPlusNColor(1).getName(), "Grün");
    EXPECT_EQ(loaded.getPlusNColor(2).getName(), "橙");
    // The title is the file name without its suffix, not the "Entwurf" that was set before saving.
    EXPECT_EQ(loaded.getTitleString(), "Büttenpapier 310 g");
    EXPECT_EQ(loaded.printerName, chart.printerName);
    EXPECT_EQ(loaded.getNumberRows(), 6);
    EXPECT_EQ(loaded.measurementCalibration, CalibrationStandard_YKGA);
    EXPECT_EQ(loaded.selectedMeasurementCondition, IlluminationMode_M0);
    EXPECT_TRUE(loaded.rowsPerPage.isEmpty());

    // The document answers these questions itself after load(), so a caller can get the condition
    // and the attributes without going through the chart.
    eIlluminationMode condition = IlluminationMode_Unset;
    EXPECT_TRUE(document->getSelectedMCondition(condition));
    EXPECT_EQ(condition, IlluminationMode_M0);
    AttributeMap attributes;
    document->getCustomAttributes(attributes);
    EXPECT_EQ(attributes.value("BarSizeX"), " 6.0");
}

// One row was read again with an instrument that has one light only.
TEST_F(MeasurementDocument, HoldsTheLightsOfSomePatches) {
    QList<YKCT::Patch> patches = rgbPatches(12, {IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2});
    const QList<YKCT::Patch> again = rgbPatches(12, {IlluminationMode_M0});
    // Patches 0, 3, 4 and 7 now have M0 alone, and the other eight have M0, M1 and M2. M0 is thus
    // the one light that all twelve share.
    for (const int i : {0, 3, 4, 7})
        patches[i] = again[i];
    ASSERT_TRUE(save(patches));
    TestChartInfo chart;
    ASSERT_TRUE(load(chart));
    EXPECT_TRUE(samePatches(chart.getTestChartPatches(), patches));

    // Whoever knows nothing of that finds the light that all of them share.
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    QXmlStreamReader xml(&file);
    QMap<QString, QList<Numbers>> spectra;
    // The variable kind keeps the type of the latest Object element, and each spectrum is filed
    // under it. It has to live across the passes, since the spectrum's start tag comes later than
    // that of its object.
    for (QString kind; !xml.atEnd(); xml.readNext()) {
        if (xml.isStartElement() && xml.name() == u"Object") {
            kind = xml.attributes().value("ObjectType").toString();
        } else if (xml.isStartElement() && xml.name() == u"ReflectanceSpectrum") {
            Numbers samples;
            for (const QString& sample : xml.readElementText().simplified().split(' '))
                samples += sample.toDouble();
            // Appends the samples as one entry, so the size of the list counts spectra and not
            // numbers: twelve patches make twelve entries.
            spectra[kind] += samples;
        }
    }
    EXPECT_FALSE(xml.hasError());
    ASSERT_EQ(spectra["M0_Measurement"].size(), 12);
    for (int i = 0; i < 12; ++i)
        EXPECT_TRUE(sameNumbers(spectra["M0_Measurement"][i], measured(patches[i], IlluminationMode_M0)));
    // Eight of the twelve patches have M1 and M2, so groups under the usual names would be
    // incomplete. The load above brought these readings back all the same, which means the file
    // holds them in some other place.
    EXPECT_FALSE(spectra.contains("M1_Measurement") || spectra.contains("M2_Measurement"));
    eCxfReleasedVersion release = CxfRelease_None;
    MeasuredDataSet set;
    ASSERT_TRUE(Cxf3MeasurementFile::readFactory(path, release)->load(set));
    // The plain data set reports M0 alone, although the chart loaded from the same file has M1 and
    // M2 on eight patches.
    EXPECT_EQ(set.conditions, YKCT::IlluminationModeList{IlluminationMode_M0});
}

TEST_F(MeasurementDocument, WritesWhatOtherProgramsOfTheEngineRead) {
    // The order counts: the pass without M0 comes last and leaves a document with M2 alone, which
    // the second loop reads.
    for (const bool withUltraviolet : {true, false}) {
        const QList<YKCT::Patch> patches = withUltraviolet ? rgbPatches(12, {IlluminationMode_M0, IlluminationMode_M2})
                                                           : rgbPatches(12, {IlluminationMode_M2});
        ASSERT_TRUE(save(patches, {}, CxfRelease_1_0));
        EXPECT_EQ(Cxf3PatchSetFile::getVersionInfo(path), CxfRelease_1_0);
        TestChartInfo loaded;
        ASSERT_TRUE(load(loaded));
        EXPECT_TRUE(samePatches(loaded.getTestChartPatches(), patches));
        EXPECT_EQ(loaded.measurementCalibration, CalibrationStandard_YKGA);
        // M2 is selected in both passes, also where M0 was measured as well.
        EXPECT_EQ(loaded.selectedMeasurementCondition, IlluminationMode_M2);
    }

    // Plain lists take a document's patches whether they have them already or not.
    for (const int count : {0, 12}) {
        eCxfReleasedVersion release = CxfRelease_None;
        QList<YKCT::Patch> patches;
        // With 0 the list starts empty, with 12 it already has as many patches as the document.
        // Both have to end with the same twelve patches, neither doubled to 24 nor left blank.
        YKCT::PatchVec(patches).newPatches(count);
        AttributeMap attributes;
        ASSERT_TRUE(Cxf3MeasurementFile::readFactory(path, release)->load(patches, attributes));
        EXPECT_TRUE(samePatches(patches, rgbPatches(12, {IlluminationMode_M2})));
        EXPECT_EQ(attributes.value(TestChartInfo::COLORSPACE), "RGB");
    }
}

TEST_F(MeasurementDocument, LeavesTheChartAloneWhenItIsOfNoUse) {
    TestChartInfo chart;
    const QList<YKCT::Patch> before = rgbPatches(9, {IlluminationMode_M1});
    chart.setTestChartPatches(before, YKCT::PatchCollection::PATCHES_ALL);
    chart.setTitleString("mine");

    // Targets, but nothing measured: there is no such document, so it is made from a workflow's.
    Model model;
    model.chart.colorSpace = TestChartColorSpace_RGB;
    model.chart.setTestChartPatches(rgbPatches(4), YKCT::PatchCollection::PATCHES_ALL);
    // save() wants measurements and leaves no file behind when there are none. saveWorkflow()
    // takes the same model and writes it, which gives the test a valid document without readings.
    EXPECT_FALSE(Cxf3MeasurementFile::factory(path, true, CxfRelease_1_1)->save(model, {}));
    EXPECT_TRUE(log.takeLines().contains("No measurements to save."));
    EXPECT_FALSE(QFile::exists(path));
    ASSERT_TRUE(Cxf3MeasurementFile::factory(path, true, CxfRelease_1_1)->saveWorkflow(model, {}));
    EXPECT_FALSE(load(chart));
    EXPECT_TRUE(log.takeLines().contains("No measurements found."));
    eCxfReleasedVersion release = CxfRelease_None;
    QList<YKCT::Patch> patches;
    AttributeMap attributes;
    EXPECT_FALSE(Cxf3MeasurementFile::readFactory(path, release)->load(patches, attributes));
    EXPECT_TRUE(patches.isEmpty());

    // Two sorts of failure follow. A document cut in half makes load() return false, while 20
    // bytes of one, or no file at all, end in an Exception. The two exceptions come with two
    // message boxes in total, and each box must end with the name of the file.
    ASSERT_TRUE(save(rgbPatches(40, {IlluminationMode_M2})));
    QFile file(path);
    ASSERT_TRUE(file.resize(file.size() / 2));
    EXPECT_FALSE(load(chart));
    ASSERT_TRUE(file.resize(20));
    int boxes = 0;
    const MessageBox::ScopedAnswer answer([&](QMessageBox& box) {
        ++boxes;
        EXPECT_TRUE(box.text().endsWith(path) || box.text().endsWith("missing.mxf")) << qPrintable(box.text());
        return QMessageBox::Ok;
    });
    EXPECT_THROW(load(chart), Exception);
    EXPECT_THROW(Cxf3MeasurementFile::readFactory(folder.filePath("missing.mxf"), release), Exception);
    EXPECT_EQ(boxes, 2);

    // This holds after all the failed loads above: a chart that is passed to load() keeps its
    // patches and its title when nothing comes of it.
    EXPECT_TRUE(samePatches(chart.getTestChartPatches(), before));
    EXPECT_EQ(chart.getTitleString(), "mine");
}

TEST_F(MeasurementDocument, IsKnownHoweverFarDownItsMakerStands) {
    ASSERT_TRUE(save(rgbPatches(4, {IlluminationMode_M2})));
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    QByteArray text = file.readAll();
    file.close();
    // The comment is 200007 bytes long, 200000 blanks and seven characters around them. It pushes
    // the file information far back, so a reader that looked for the maker in the first few
    // kilobytes would not recognise the document.
    text.insert(text.indexOf("<cc:FileInformation>"), "<!--" + QByteArray(200000, ' ') + "-->");
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write(text) == text.size());
    // Closing must come before load(), which opens the path by itself and could miss bytes that
    // are still in this object's buffer.
    file.close();
    TestChartInfo chart;
    EXPECT_TRUE(load(chart));
    EXPECT_EQ(chart.getTotalNumberOfPatches(), 4);
}

// The other light's readings must not pass for all that was measured.
TEST_F(MeasurementDocument, RefusesDamagedReadingsOfOneLight) {
    ASSERT_TRUE(save(rgbPatches(20, {IlluminationMode_M0, IlluminationMode_M2})));
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    const QByteArray text = file.readAll();
    file.close();
    // Cuts are made in the M0 readings of one patch. The M2 readings of all 20 stay complete, so a
    // reader that was content with one light would accept the file.
    const int object = text.indexOf("<cc:Object ObjectType=\"M0_Measurement\" Name=\"M0_Measurement7\"");
    const int next = text.indexOf("<cc:Object ", object + 1);
    const int spectrumEnd = text.indexOf("</cc:ReflectanceSpectrum>", object);
    // Makes sure that the object was found and that the end of the spectrum lies before the next
    // object, so that the cuts below hit this patch and not its neighbour.
    ASSERT_TRUE(object > 0 && next > spectrumEnd);
    // Drops the bytes from the first position up to, but not including, the second. With "abcdef",
    // 2 and 4 it returns "abef".
    const auto without = [&](int from, int to) { return text.left(from) + text.mid(to); };
    // The first file lacks the whole object. The second lacks the text from the last blank to the
    // closing tag, so a spectrum ending in "0.41 0.42" would end in "0.41" and be one sample
    // short.
    const std::pair<const char*, QByteArray> files[] = {
        {"a patch", without(object, next)},
        {"the last sample of a patch", without(text.lastIndexOf(' ', spectrumEnd), spectrumEnd)},
    };
    for (const auto& [lost, content] : files) {
        ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write(content) == content.size());
        file.close();
        TestChartInfo chart;
        EXPECT_FALSE(load(chart)) << lost;
        EXPECT_EQ(chart.getTotalNumberOfPatches(), 0);
        eCxfReleasedVersion release = CxfRelease_None;
        MeasuredDataSet set;
        EXPECT_FALSE(Cxf3MeasurementFile::readFactory(path, release)->load(set)) << lost;
    }
}

TEST_F(MeasurementDocument, SaysWhenItWasNotWritten) {
    const QList<YKCT::Patch> patches = rgbPatches(30, {IlluminationMode_M2});
    Model model;
    model.chart.colorSpace = TestChartColorSpace_RGB;
    model.chart.setTestChartPatches(patches, YKCT::PatchCollection::PATCHES_ALL);
    for (const eCxfReleasedVersion release : {CxfRelease_1_0, CxfRelease_1_1}) {
        ASSERT_TRUE(save(patches, {}, release));
        // The save() just before has put the path there. Another text makes it visible if a
        // failing save writes the name again.
        WorkflowSettings::getInstance()->setLastMeasurementName(ActiveWorkflow::type, "before");
        // Lasts until the end of the pass, so that the save() at the start of the next one has
        // room again. Loading happens while it is still in force.
        const FullDisk disk(3000);
        // Fifty patches against the 30 already on disk: the count after loading tells which of the
        // two documents survived.
        EXPECT_FALSE(save(rgbPatches(50, {IlluminationMode_M2}), {}, release));
        EXPECT_FALSE(Cxf3MeasurementFile::factory(path, true, release)->saveWorkflow(model, {}));
        EXPECT_EQ(WorkflowSettings::getInstance()->getLastMeasurementName(ActiveWorkflow::type), "before");
        TestChartInfo loaded;
        ASSERT_TRUE(load(loaded));
        EXPECT_EQ(loaded.getTotalNumberOfPatches(), 30);
    }
    // A patch that misses a reading which the first one has
    QList<YKCT::Patch> incomplete = patches;
    // HoldsTheLightsOfSomePatches may leave out lights because M0 is on every patch. Here the last
    // patch has no reading at all, so there is no light that all share, and save() refuses.
    incomplete.last().clearMeasurements();
    EXPECT_FALSE(save(incomplete));
}

TEST_F(MeasurementDocument, KeepsWorkflowsThatHaveNotBeenMeasured) {
    BlankChartWorkflow current;
    for (const int count : {0, 6}) {
        Model model;
        model.chart.colorSpace = TestChartColorSpace_RGB;
        model.chart.setTestChartPatches(rgbPatches(count), YKCT::PatchCollection::PATCHES_ALL);
        ASSERT_TRUE(Cxf3MeasurementFile::factory(path, true, CxfRelease_1_1)
                        ->saveWorkflow(model, {{"WorkflowType", "MeasureReferenceChart"}}));
        Model loaded;
        // Three patches are there beforehand and must give way to the document's, also when it has
        // none: with a count of 0 the chart has to end up empty.
        loaded.chart.setTestChartPatches(rgbPatches(3), YKCT::PatchCollection::PATCHES_ALL);
        eCxfReleasedVersion release = CxfRelease_None;
        AttributeMap attributes;
        ASSERT_TRUE(Cxf3MeasurementFile::readFactory(path, release)->loadWorkflow(loaded, attributes));
        EXPECT_TRUE(samePatches(loaded.chart.getTestChartPatches(), rgbPatches(count)));
        EXPECT_EQ(attributes.value("WorkflowType"), "MeasureReferenceChart");
        // Nobody put this key into the map given to saveWorkflow(). It comes from the model, which
        // the document asks for its own attributes while saving.
        EXPECT_EQ(loaded.taken.value("BarSizeX"), " 6.0");
        // The current workflow receives exactly the attributes that the caller gets back, no more
        // and no fewer.
        EXPECT_EQ(current.taken, attributes);
    }
}

TEST_F(MeasurementDocument, KeepsWorkflowsThatAreBeingMeasured) {
    BlankChartWorkflow current;
    current.blankPatches = rgbPatches(12);
    // The workflow's chart has the size of the measured one but no targets, as befits a workflow
    // that does not know them.
    YKCT::PatchVec(current.blankPatches).clearTargets();
    QList<YKCT::Patch> patches = rgbPatches(12, {IlluminationMode_M0, IlluminationMode_M2});
    const QList<YKCT::Patch> others = rgbPatches(12, {IlluminationMode_M2});
    // Three states of progress in one chart: patch 0 has not been read, patch 3 has M2 alone, and
    // the other ten have both lights.
    patches[0].clearMeasurements();
    patches[3] = others[3];
    // The pass with targets has to come first, because the second one clears them from the shared
    // list for good.
    for (const bool withTargets : {true, false}) {
        if (!withTargets)
            YKCT::PatchVec(patches).clearTargets();
        Model model;
        model.chart.colorSpace = TestChartColorSpace_RGB;
        model.chart.measurementCalibration = CalibrationStandard_YKGA;
        model.chart.setTestChartPatches(patches, YKCT::PatchCollection::PATCHES_ALL);
        ASSERT_TRUE(Cxf3MeasurementFile::factory(path, withTargets, CxfRelease_1_1)->saveWorkflow(model, {}));

        Model loaded;
        eCxfReleasedVersion release = CxfRelease_None;
        AttributeMap attributes;
        std::unique_ptr<Cxf3MeasurementFile> document = Cxf3MeasurementOnlyFile1_1::readFactory(path, release);
        if (withTargets)
            document = Cxf3MeasurementFile::readFactory(path, release);
        ASSERT_TRUE(document->loadWorkflow(loaded, attributes));
        // The readings go into the patches that loadWorkflow() has already set up from the
        // workflow's blank chart, so this call cannot come before it.
        if (!withTargets) // its workflow first gives the chart its size
            static_cast<Cxf3MeasurementFile1_1&>(*document).loadUnfinished(loaded.chart.getTestChartPatches());
        EXPECT_TRUE(samePatches(loaded.chart.getTestChartPatches(), patches));
        // Patch 1 is asked because patch 0 has no readings whose standard could be looked up.
        EXPECT_EQ(standardOf(loaded.chart.getTestChartPatches()[1], IlluminationMode_M0), CalibrationStandard_YKGA);
    }
}

TEST_F(MeasurementDocument, MeasuresChartsWithoutTargets) {
    const CurrentWorkflow measureChart(WorkflowType_MeasureChart);
    BlankChartWorkflow current;
    // Two ways of saying no: a 1.0 document without targets throws, while a release value that the
    // factory does not support yields a null pointer. Callers have to be ready for both.
    EXPECT_THROW(Cxf3MeasurementFile::factory(path, false, CxfRelease_1_0), Exception);
    EXPECT_EQ(Cxf3MeasurementFile::factory(path, true, eCxfReleasedVersion(1)), nullptr);

    Model model;
    model.chart.colorSpace = TestChartColorSpace_RGB;
    model.chart.setTestChartPatches(QList<YKCT::Patch>{{}, {}}, YKCT::PatchCollection::PATCHES_ALL);
    // ASSERT_TRUE inside the lambda leaves the lambda and not the test, and it needs a return type
    // of void. Whether all data is wanted must be set before loadWorkflow(), which acts on it.
    const auto reload = [&](Model& into, bool withAllData = true) {
        eCxfReleasedVersion release = CxfRelease_None;
        const auto document = Cxf3MeasurementOnlyFile1_1::readFactory(path, release);
        document->setAllDataEnabled(withAllData);
        AttributeMap attributes;
        ASSERT_TRUE(document->loadWorkflow(into, attributes));
        EXPECT_EQ(attributes.value("GridTitle"), "Raster");
        EXPECT_EQ(attributes.value("Rows"), "2");
    };
    ASSERT_TRUE(Cxf3MeasurementOnlyFile1_1::factory(path, CxfRelease_1_1)->saveWorkflow(model, {{"Rows", "2"}}));
    Model blank;
    reload(blank);
    // Two patches were saved and four come back: without measurements the chart is laid out by the
    // workflow's blank chart.
    EXPECT_EQ(blank.chart.getTotalNumberOfPatches(), 4);
    EXPECT_FALSE(blank.chart.hasAtLeastOneMeasuredColor());

    QList<YKCT::Patch> patches = rgbPatches(10, {IlluminationMode_M1});
    YKCT::PatchVec(patches).clearTargets();
    model.chart.measurementCalibration = CalibrationStandard_YKGA;
    model.chart.setTestChartPatches(patches, YKCT::PatchCollection::PATCHES_ALL);
    ASSERT_TRUE(Cxf3MeasurementOnlyFile1_1::factory(path, CxfRelease_1_1)->saveWorkflow(model, {{"Rows", "2"}}));
    Model measured;
    reload(measured);
    EXPECT_TRUE(samePatches(measured.chart.getTestChartPatches(), patches));
    reload(measured, false); // only the chart's layout
    // The chart had ten measured patches before this call. With all data switched off they are
    // replaced by the four blank ones.
    EXPECT_EQ(measured.chart.getTotalNumberOfPatches(), 4);

    // The measuring page's own file of such a chart
    ASSERT_TRUE(Cxf3MeasurementFile::factory(path, false, CxfRelease_1_1)->save(model, {}));
    eCxfReleasedVersion release = CxfRelease_None;
    TestChartInfo chart;
    ASSERT_TRUE(Cxf3MeasurementOnlyFile1_1::readFactory(path, release)->load(chart, ActiveWorkflow::type));
    EXPECT_TRUE(samePatches(chart.getTestChartPatches(), patches));
}

// --- Calibration standards

TEST_F(MeasurementDocument, AsksAboutAnotherCalibrationStandard) {
    const QList<YKCT::Patch> patches =
        rgbPatches(5, {IlluminationMode_M0, IlluminationMode_M2}, CalibrationStandard_OWDI);
    ASSERT_TRUE(save(patches));

    int asked = 0;
    int answer = QDialog::Accepted;
    // Replaces the fixture's hook. It captures answer by reference, so the later assignment
    // changes the reply without a new hook. The cast to a reference throws if some other dialog
    // appears.
    CxfWrapper::runDialog = [&](QDialog& dialog) {
        ++asked;
        EXPECT_EQ(dynamic_cast<ImportDeclareAndConvertDialog&>(dialog).getDeclareAsCalibration(),
                  CalibrationStandard_OWDI);
        return answer;
    };
    // There is no conversion: the spectra stay, and so does their standard. The user gets to know.
    int warned = 0;
    const MessageBox::ScopedAnswer warnings([&](QMessageBox&) {
        ++warned;
        return QMessageBox::Ok;
    });
    TestChartInfo chart;
    ASSERT_TRUE(load(chart));
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(warned, 1);
    EXPECT_TRUE(samePatches(chart.getTestChartPatches(), patches));
    EXPECT_EQ(chart.measurementCalibration, CalibrationStandard_OWDI);
    EXPECT_EQ(standardOf(chart.getTestChartPatches().first(), IlluminationMode_M0), CalibrationStandard_OWDI);

    answer = QDialog::Rejected;
    TestChartInfo other;
    // Written out instead of EXPECT_THROW because the code of the exception matters: a refusal by
    // the user must be distinguishable from a document that cannot be read.
    try {
        load(other);
        FAIL() << "loaded what the user refused";
    } catch (const Exception& exception) {
        EXPECT_EQ(exception.code(), Exception::CancelledByUser);
    }
    EXPECT_EQ(other.getTotalNumberOfPatches(), 0);

    // Displays are measured with whatever there is.
    asked = 0;
    // The hook still answers Rejected, so a question here would make the load throw. None may be
    // asked, and the standard is taken over as it stands in the document.
    const CurrentWorkflow verification(WorkflowType_DisplayQA);
    ASSERT_TRUE(load(chart));
    EXPECT_EQ(asked, 0);
    EXPECT_EQ(chart.measurementCalibration, CalibrationStandard_OWDI);
}

// --- Patch sets and settings

TEST_F(MeasurementDocument, TellsTheReleasesApart) {
    // The application name is compared with its case. In the third row the small first letter
    // makes it a different application, and the document counts as 1.0 although its version says
    // 1.1.0. An unknown creator is refused whatever the rest says.
    constexpr struct {
        const char *creator, *application, *version;
        eCxfReleasedVersion release;
    } cases[] = {
        {"Corvane - Refrax", "Chromaforge", "1.1.0", CxfRelease_1_1},
        {"Corvane - Refrax", "Chromaforge", "1.0.0", CxfRelease_None},
        {"Corvane - Refrax", "chromaforge", "1.1.0", CxfRelease_1_0},
        {"Corvane - Refrax", "", "", CxfRelease_1_0},
        {"Somebody", "Chromaforge", "1.1.0", CxfRelease_None},
    };
    for (const auto& [creator, application, version, release] : cases)
        EXPECT_EQ(Cxf3PatchSetFile::getCurrentVersionInfo(creator, application, version), release) << application;
    EXPECT_EQ(Cxf3PatchSetFile::getVersionInfoFromCxf("no document"), CxfRelease_None);
}

// Patch sets and charts as their pages save them, and measurements that only the chart is wanted of
TEST_F(MeasurementDocument, GivesItsChartToWhoeverAsks) {
    Model model;
    model.chart.colorSpace = TestChartColorSpace_RGB;
    model.chart.setCorePatches(rgbPatches(8, {IlluminationMode_M2}));
    model.chart.setImagePatches(rgbPatches(3, {IlluminationMode_M2}));
    model.chart.setTitleString("Satz für Büttenpapier");
    // Writes the serialised chart as UTF-8 and checks the byte count, so that an incomplete file
    // stops the test at the writer and not at the reader.
    const auto write = [&](CxFileType type) {
        const QByteArray text = CxfWrapper::serializeTestChartInfoToCxf(model.chart, type).toUtf8();
        QFile file(path);
        return file.open(QFile::WriteOnly) && file.write(text) == text.size();
    };
    const std::function<bool()> writers[] = {
        [&] { return write(CxFileType_PatchSet); }, [&] { return write(CxFileType_TestChart); },
        [&] { return Cxf3MeasurementFile::factory(path, true, CxfRelease_1_1)->save(model, {}); }};
    for (const auto& writer : writers) {
        ASSERT_TRUE(writer());
        eCxfReleasedVersion release = CxfRelease_None;
        const auto document = Cxf3PatchSetFile::readFactory(path, release);
        ASSERT_TRUE(document);
        TestChartInfo chart;
        // Two patches that must disappear: the chart has to end with the document's 8 core
        // patches, not with 10.
        chart.setCorePatches(rgbPatches(2));
        ASSERT_TRUE(document->load(chart));
        EXPECT_EQ(chart.getNumberOfCorePatches(), 8);
        EXPECT_EQ(chart.getNumberImageExtractPatches(), 3);
        // The model's patches have M2 readings, and the third writer saves them. Whoever loads a
        // patch set gets the chart without them.
        EXPECT_FALSE(chart.hasAtLeastOneMeasuredColor());
        EXPECT_EQ(chart.getTitleString(), model.chart.getTitleString());
    }
}

TEST_F(MeasurementDocument, KeepsAPatchSetByItsGroups) {
    TestChartInfo chart;
    chart.colorSpace = TestChartColorSpace_RGB;
    chart.setCorePatches(rgbPatches(8));
    chart.setImagePatches(rgbPatches(3));
    chart.setOptimizeProfile(ProfilesDirectory::getInstance()->getRGBProfilePath());
    chart.setSpotColorPatches(rgbPatches(2));
    chart.setAmountOfColorCorrectionPatches(SpotColorCorrectionSize_5);
    chart.setTitleString("Satz");
    Cxf3PatchSetFile1_1 document(YKCT::ColorToolsLogger::getStream(0));
    ASSERT_TRUE(document.addTestChartInfo(chart));
    document.addCurrentVersionInfo();
    // The reader below sees nothing but this file, so the chart and the version information have
    // to be added before it is written.
    ASSERT_TRUE(document.write(path));

    TestChartInfo loaded = chart; // whose settings must not change the patches that come in
    loaded.clearPatches();
    Cxf3PatchSetFile1_1 reader(YKCT::ColorToolsLogger::getStream(0));
    ASSERT_TRUE(reader.readFile(path));
    ASSERT_TRUE(reader.getTestChartInfo(loaded, WorkflowStep_PatchSet));
    EXPECT_EQ(loaded.getNumberOfCorePatches(), 8);
    EXPECT_EQ(loaded.getNumberImageExtractPatches(), 3);
    // Two spot colours with a correction size of 5 make 2 × 5 = 10 patches. The base list still
    // has the 2 that were set.
    EXPECT_EQ(loaded.getNumberOfSpotColorPatches(), 10);
    EXPECT_EQ(loaded.getBaseSpotPatches().size(), 2);
    EXPECT_EQ(loaded.getTitleString(), "Satz");

    // The patch set is RGB and the workflow now CMYK, so the reader refuses, and the chart keeps
    // what it loaded before.
    const CurrentWorkflow other(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    EXPECT_FALSE(reader.getTestChartInfo(loaded, WorkflowStep_PatchSet));
    EXPECT_EQ(loaded.getNumberOfCorePatches(), 8);
}

namespace {

// Has no base class: the settings file works with it through its methods alone. They form two
// pairs, one for the settings and one for the workflow data, and the flag withData decides whether
// the second pair takes part.
struct LinkWorkflow {
    void getAttributeMap(AttributeMap& attributes) const { attributes.insert("BlackStart", settings); }
    void getWorkFlowDataAttributeMap(AttributeMap& attributes) const { attributes.insert("LinkProfileName", data); }
    void updateFromAttributeMap(AttributeMap& attributes) { settings = attributes.value("BlackStart"); }
    void updateWorkFlowDataFromAttributeMap(AttributeMap& attributes) { data = attributes.value("LinkProfileName"); }

    QString settings, data;
};

} // namespace

TEST_F(MeasurementDocument, KeepsTheSettingsOfADeviceLink) {
    const LinkWorkflow saved{"30", "Offset → Proof"};
    for (const bool withData : {true, false}) {
        const auto document = Cxf3LinkProfileSettingsFile::factory(path);
        ASSERT_TRUE(document->saveProfileSettings(saved, withData) && document->write(path));
        // Values that differ from the saved ones, so that a field which was not loaded can be told
        // from one which was. Without data the link name has to remain "old".
        LinkWorkflow loaded{"0", "old"};
        ASSERT_TRUE(Cxf3LinkProfileSettingsFile::factory(path)->loadProfileSettings(loaded, withData));
        EXPECT_EQ(loaded.settings, "30");
        EXPECT_EQ(loaded.data, withData ? saved.data : "old");
    }
    // A settings file that does not exist is reported by the return value, unlike a missing
    // measurement document, which throws. The workflow keeps its values.
    LinkWorkflow untouched{"0", "old"};
    EXPECT_FALSE(
        Cxf3LinkProfileSettingsFile::factory(folder.filePath("none.lsxf"))->loadProfileSettings(untouched, true));
    EXPECT_EQ(untouched.settings, "0");
}

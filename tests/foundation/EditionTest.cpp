/*
 * Checks the decisions that an edition of the program takes: which workflow and controller classes
 * it asks for, which displays it supports, which options it shows and which texts it gives. The
 * edition turns to the Rooms record for displays, connections and new objects; the record answers
 * with fixed values and notes the classes it was asked for. The other input is the workflow type
 * in TestedWorkflow, which is static, so the fixture resets it before each test. Most tests make
 * an edition of their own, so that nothing cached in the program's single instance affects them.
 * The last test of the file stands apart and checks the names that documents use for workflow
 * types and steps.
 */
#include "foundation/DeviceSettings.h"
#include "foundation/NorvikCustomization.h"
#include "support/PlainRooms.h"
#include "support/TestedWorkflow.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QThread>

namespace {

// Two displays, and the decisions of the switchboard about classes of rooms that this test doesn't link.
struct Rooms : PlainRooms, MonitorControl {
    // The first display keeps the default id and manufacturer. The second differs from it in the
    // manufacturer as well as in the case of its name.
    QList<DisplayInfo> displays() const override {
        DisplayInfo own;
        own.displayName = "Norvik KM2505 #1";
        DisplayInfo other;
        other.displayId = 1;
        other.displayName = "norvik km2505"; // another maker's, which only looks like it
        other.manufacturerId = "ABC";
        return {own, other};
    }
    int currentDisplayIndex() const override { return 1; }
    // The selected display is the second one, so the edition has to cope with a selection that
    // isn't its maker's.
    DisplayInfo selectedDisplay() const override { return displays()[1]; }
    // Notes the class and makes nothing, so the factory's result is of no use to the tests.
    WorkFlow* makeWorkFlow(WorkflowClass chosen, eWorkflowType) const override {
        workflowClass = chosen;
        return nullptr;
    }
    std::shared_ptr<BaseDisplayController> makeController(ControllerClass chosen,
                                                          const std::string& instrument) const override {
        controllers.emplace_back(chosen, instrument);
        // The switchboard only hands it on.
        const auto object = std::make_shared<int>(int(controllers.size()));
        // The pointer shares the ownership of the int and carries its address under another type.
        // It serves for comparison and must not be dereferenced as a controller.
        return {object, reinterpret_cast<BaseDisplayController*>(object.get())};
    }
    // The connection fails whenever it is tried, so an edition that reports a ready display can't
    // have relied on it.
    bool tryConnection(BaseDisplayController*, Customization::eConnectStatus& status) const override {
        status = Customization::ConnectStatus_OpenFailed;
        return false;
    }
    bool calibratedLuminance(double& desired, double& achieved) const override {
        // These two numbers return in the text about the luminance that wasn't achieved.
        desired = 120;
        achieved = 98.5;
        return true;
    }
    std::unique_ptr<QThread> makeFirmwareVersionThread() const override { return nullptr; }
    void startFirmwareVersionThread(QThread*, BaseDisplayController*) const override {}

    const Provision<MonitorControl> control{*this};
    // What was asked for last. Mutable, like the list below, because the methods that write it are
    // const.
    mutable WorkflowClass workflowClass{};
    mutable std::vector<std::pair<ControllerClass, std::string>> controllers;
};

class Switchboard : public testing::Test {
protected:
    Switchboard() { TestedWorkflow::objectType = TestedWorkflow::type = WorkflowType_Unknown; }

    // Calls the factory for its side effect on the record. If the factory didn't ask for a
    // workflow, this would answer with the class of the former call.
    WorkflowClass classFor(Customization& edition, int type) const {
        edition.workflowFactory(eWorkflowType(type));
        return rooms->workflowClass;
    }

    const std::unique_ptr<Rooms> rooms = std::make_unique<Rooms>();
};

} // namespace

TEST_F(Switchboard, IsOneObjectOfTheProgramsEdition) {
    Customization* edition = Customization::instance();
    EXPECT_EQ(edition, Customization::instance());
    EXPECT_TRUE(dynamic_cast<NorvikCustomization*>(edition));
    // One comparison for three names: "Tonewright", "Norvik" and "NVQ".
    EXPECT_EQ(edition->productName() + edition->firmName() + edition->displayMfgId(), "TonewrightNorvikNVQ");
    EXPECT_EQ(QByteArray(edition->appcastPath()),
              "https://www.corvane.example/Downloads/Autoupdate/Tonewright/tonewright_mac_appcast.xml");
    // Making another edition beside the program's own must not replace the shared instance, which
    // the last check confirms.
    const Customization general;
    EXPECT_EQ(general.productName() + general.firmName(), "ChromaforgeCorvane");
    EXPECT_EQ(edition, Customization::instance());
}

TEST_F(Switchboard, ChoosesTheClassOfAWorkflow) {
    Customization general;
    Customization& norvik = *Customization::instance();
    // Each row holds a type's number and the class expected from the general and from the Norvik
    // edition. They differ for 1, 4 and 12, where Norvik has a display workflow of its own, and
    // for 27 and 28, where the general edition stays with the plain WorkFlow.
    const struct {
        int type;
        WorkflowClass general;
        WorkflowClass norvik;
    } cases[] = {
        {0, WorkflowClass::WorkFlow, WorkflowClass::WorkFlow},
        {1, WorkflowClass::DisplayWorkflow, WorkflowClass::NorvikDisplayWorkflow},
        {4, WorkflowClass::DisplayWorkflow, WorkflowClass::NorvikDisplayWorkflow},
        {6, WorkflowClass::WorkFlow, WorkflowClass::WorkFlow},
        {12, WorkflowClass::DisplayWorkflow, WorkflowClass::NorvikDisplayWorkflow},
        {17, WorkflowClass::ScannerProfileWorkflow, WorkflowClass::ScannerProfileWorkflow},
        {18, WorkflowClass::MeasurePrintChartWorkflow, WorkflowClass::MeasurePrintChartWorkflow},
        {19, WorkflowClass::MeasureReferenceChartWorkflow, WorkflowClass::MeasureReferenceChartWorkflow},
        {20, WorkflowClass::LinkProfileWorkflow, WorkflowClass::LinkProfileWorkflow},
        {21, WorkflowClass::WorkFlow, WorkflowClass::WorkFlow},
        {27, WorkflowClass::WorkFlow, WorkflowClass::LoadCalibrationWorkflow},
        {28, WorkflowClass::WorkFlow, WorkflowClass::AdvancedEditorWorkflow},
    };
    for (const auto& expected : cases) {
        // The number is printed on failure, since the line alone wouldn't tell which row it was.
        EXPECT_EQ(classFor(general, expected.type), expected.general) << expected.type;
        EXPECT_EQ(classFor(norvik, expected.type), expected.norvik) << expected.type;
    }
}

TEST_F(Switchboard, KeepsOneControllerForADisplay) {
    NorvikCustomization norvik;
    BaseDisplayController* controller = norvik.getDDCController();
    // The second request is answered with the controller of the first: the record below has noted
    // one creation, not two.
    EXPECT_EQ(norvik.getDDCController(), controller);
    ASSERT_EQ(rooms->controllers.size(), 1u);
    EXPECT_EQ(rooms->controllers[0], std::pair(ControllerClass::DisplayController, std::string("lucern3")));

    DeviceSettings::getInstance()->setSelectedMeasurementDevice("Sondor");
    // After this notice the next request makes a second controller, now for the newly selected
    // instrument.
    norvik.onDefaultDisplayDeviceChanged();
    EXPECT_NE(norvik.getDDCController(), controller);
    ASSERT_EQ(rooms->controllers.size(), 2u);
    EXPECT_EQ(rooms->controllers[1].second, "Sondor");
    // The settings are shared by the whole program, so the tests that follow would otherwise find
    // "Sondor" selected.
    DeviceSettings::getInstance()->setSelectedMeasurementDevice("Lucern");

    Customization general;
    general.getDDCController();
    EXPECT_EQ(rooms->controllers.back().first, ControllerClass::TessaryDisplayController);
}

TEST_F(Switchboard, SupportsTheMakersDisplays) {
    NorvikCustomization norvik;
    // Starts with one entry, so that appending can be told from replacing.
    QList<DisplayInfo> displays{DisplayInfo()};
    EXPECT_TRUE(norvik.getSupportedDisplays(displays)); // appended to what the caller has
    ASSERT_EQ(displays.size(), 2);
    // The other display was left out, although its name differs only in case and in the missing
    // number.
    EXPECT_EQ(displays[1].displayName, "Norvik KM2505 #1");

    // With a projector workflow the maker no longer matters, and both displays are taken.
    TestedWorkflow::objectType = WorkflowType_ProjectorProfile;
    displays.clear();
    norvik.getSupportedDisplays(displays);
    EXPECT_EQ(displays.size(), 2);

    // The maker's id is recognised in lower case too; for its displays the matrix isn't offered.
    EXPECT_FALSE(norvik.showCalMatrix("nvq"));
    EXPECT_TRUE(norvik.showCalMatrix("ABC"));
    EXPECT_EQ(norvik.selectedDisplayName(), "norvik km2505");
    EXPECT_EQ(norvik.selectedDisplayMfgId(), "ABC");
}

TEST_F(Switchboard, TellsWhetherTheDisplayIsReady) {
    NorvikCustomization norvik;
    // Begins with the opposite of the expected status, so the check shows that the call really
    // wrote it.
    auto status = Customization::ConnectStatus_Connected;
    EXPECT_FALSE(norvik.isDisplayReady(status));
    EXPECT_EQ(status, Customization::ConnectStatus_OpenFailed);
    // A projector counts as ready although the record still refuses every connection.
    TestedWorkflow::objectType = WorkflowType_ProjectorQA;
    EXPECT_TRUE(norvik.isDisplayReady(status));

    EXPECT_TRUE(norvik.connectionMessage(Customization::ConnectStatus_SeveralDisplaysFound)
                    .startsWith("Found more than one matching display.<br/>"));
    EXPECT_TRUE(norvik.connectionMessage(Customization::eConnectStatus(7)).startsWith("Connection error.<br/>If"));
    // The numbers appear in their shortest form: 120 without decimals, 98.5 with one.
    EXPECT_EQ(norvik.handleSetLuminanceFailed(),
              "Could not achieve the desired luminance.\n\nTarget Luminance:    120\nLuminance Achieved:  98.5"
              "\n\nClick OK to proceed, or Cancel to try the calibration again.");
}

TEST_F(Switchboard, ShowsOptionsByTheWorkflowAtWork) {
    Customization general;
    const struct {
        eWorkflowType type;
        bool luminance, contrast, ambient, matrix;
    } cases[] = {
        {WorkflowType_Unknown, false, false, false, true},
        {WorkflowType_DisplayProfile, true, true, true, true},
        {WorkflowType_DisplayProfileEasy, true, false, true, true},
        {WorkflowType_ProjectorProfileEasy, false, false, false, false},
    };
    for (const auto& expected : cases) {
        // Both are set, so the result doesn't depend on which of the two a method reads.
        TestedWorkflow::objectType = TestedWorkflow::type = expected.type;
        EXPECT_EQ(general.showLuminanceWidget(), expected.luminance);
        EXPECT_EQ(general.showContrastRatioWidget(), expected.contrast);
        EXPECT_EQ(general.showAmbientLightWidget(), expected.ambient);
        EXPECT_EQ(general.useCalibrationMatrix(), expected.matrix);
    }
}

TEST_F(Switchboard, NamesInstrumentsHelpFoldersAndYears) {
    NorvikCustomization norvik;
    EXPECT_EQ(norvik.activeDeviceName("Lucern"), "Lucern");
    // A name that isn't known gives a placeholder instead of an empty text.
    EXPECT_EQ(norvik.activeDeviceName("other"), "<unknown device type>");
    norvik.setActiveDeviceName("Lucern", "My colorimeter");
    EXPECT_EQ(norvik.activeDeviceName("Lucern"), "My colorimeter");

    QStringList folders{"stale"};
    norvik.getHelpSearchPath(folders);
    ASSERT_EQ(folders.size(), 6);
    // The folders are checked by their position: the English help second, the edition's own help
    // last of six.
    EXPECT_EQ(folders[1], QCoreApplication::applicationDirPath() + "/Help/en/");
    EXPECT_EQ(folders[5], QCoreApplication::applicationDirPath() + "/Norvik-Help/");

    // A lower bound, because the year moves on with the clock.
    EXPECT_GE(norvik.copyrightCurrentDate(), 2024);
    EXPECT_TRUE(norvik.copyrightString().contains("2012 - ")) << qPrintable(norvik.copyrightString());
}

// The trigger's folder is open to everybody: a link that waits there must not cost the file it leads to.
TEST_F(Switchboard, LeavesFilesBehindAPlantedLinkAlone) {
    const QString trigger = "/tmp/example.norvik.tonewright.trigger";
    QFile victim(QDir::homePath() + "/victim.txt");
    ASSERT_TRUE(victim.open(QIODevice::WriteOnly));
    victim.write("precious");
    victim.close();
    // Removal also fails when there is no such file, which is fine. Only a trigger that still
    // exists afterwards belongs to somebody else and makes the test impossible.
    if (!QFile::remove(trigger) && QFile::exists(trigger))
        GTEST_SKIP() << "another user's program has left its trigger";
    // Makes the trigger's name a link that leads to the victim.
    ASSERT_TRUE(victim.link(trigger));
    {
        // The edition's lifetime is what is tested: the trigger exists while the object lives and
        // is gone after the block.
        const NorvikCustomization norvik;
        EXPECT_TRUE(QFile::exists(trigger));
        // The eight bytes of "precious": writing through the link would have changed the size.
        EXPECT_EQ(victim.size(), 8);
    }
    // The victim is removed only after this check. A link left behind would still lead to an
    // existing file here and so be noticed.
    EXPECT_FALSE(QFile::exists(trigger));
    victim.remove();
}

TEST(WorkflowEnums, AreNamedInDocuments) {
    EXPECT_EQ(WorkflowEnums::workflowTypeString.size(), 18);
    EXPECT_EQ(WorkflowEnums::workflowStepString.size(), 47);
    // Case counts: "Linearization" is 10, but "linearization" is unknown and gives 0, as the empty
    // name does.
    const std::pair<const char*, int> steps[] = {
        {"DisplayMeasurement", 19},
        {"DisplayProfileOptions", 16},
        {"DisplayProfileSettings", 17},
        {"IccDisplayProfile", 20},
        {"DisplayQAReference", 26},
        {"DisplayQAMeasurement", 27},
        {"ProfileSettings", 13},
        {"Linearization", 10},
        {"linearization", 0},
        {"QA Report", 15},
        {"", 0},
    };
    for (const auto& [name, step] : steps)
        EXPECT_EQ(WorkflowEnums::workflowStep(name), step) << name;
    EXPECT_EQ(WorkflowEnums::workflowType("LoadCalibration"), WorkflowType_LoadCalibration);
    EXPECT_EQ(WorkflowEnums::workflowTypeString.value(WorkflowType_AdvancedEditor), "");
}

/*
 * Checks that settings and device records outlast the process, and that their files withstand
 * damage, a full disk and other writers. Most tests split their work into steps passed to run(),
 * each in a process of its own, so that singletons start afresh and only files carry over from one
 * step to the next. Singletons must therefore not be touched outside run(), or the steps would
 * start with the parent's copies. The fixture points the home and XDG variables to an empty
 * temporary folder, which makes each of its tests begin as a user without settings.
 */
#include "FullDisk.h"
#include "NextRun.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/DeviceSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/WorkflowSettings.h"
#include "records/DeviceProfileRecordManager.h"
#include "support/FailingDisk.h"
#include "support/TestedWorkflow.h"
#include "vocabulary/DisplayInfo.h"

#include <QFile>
#include <QRect>
#include <QSignalSpy>
#include <QTemporaryDir>

namespace {

// The file behind WorkflowSettings, which tests open directly to see or change what is on disk.
// The name has to match the one WorkflowSettings uses.
QString workflowFile() {
    return FileUtility::getInstance()->getApplicationDataPath() + "YKz5G2WorkflowSettings.ini";
}

DisplayInfo display(const QString& name) {
    DisplayInfo info;
    info.displayName = name;
    return info;
}

// GoogleTest makes a new fixture for each test, so each gets a folder of its own, which is removed
// together with the fixture. The steps inherit the changed variables because SetUp() runs before
// them.
class NewUser : public testing::Test {
protected:
    void SetUp() override {
        for (const char* variable : {"HOME", "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME"}) {
            _before.insert(variable, qgetenv(variable));
            qputenv(variable, _home.path().toUtf8());
        }
    }
    void TearDown() override {
        for (auto variable = _before.cbegin(); variable != _before.cend(); ++variable)
            qputenv(variable.key(), variable.value());
    }

private:
    const QTemporaryDir _home;
    // Keyed by the addresses of the literals, not by their text. That is enough, as the map is
    // walked through and not searched by name.
    QMap<const char*, QByteArray> _before;
};

using SettingsDeathTest = NewUser;
using DeviceRecordsDeathTest = NewUser;

} // namespace

// The toolkit's own files and these are the same, so that either reads what the other wrote.
TEST(SettingsFormatDeathTest, IsTheToolkitsIniFormat) {
    // The values contain what an ini file has to escape or mark: quotes, separators, line breaks,
    // blanks at the ends, a leading @, a zero byte, and lists with commas or empty items. The keys
    // add blanks, a # and a group called General, which is also the heading the file gives to keys
    // without a group.
    const QMap<QString, QVariant> values{
        {"flag", true},
        {"number", -12},
        {"fraction", 0.1},
        {"text", "Grüße, \"Welt\"; a=b \\ \t\n ∆1a"},
        {"blanks", "  x  "},
        {"empty", ""},
        {"at", "@home"},
        {"list", QStringList{"a, b", "", " c", "ö"}},
        {"empty list", QStringList{}},
        {"bytes", QByteArray("\0\1\xff)a,b", 7)},
        {"size", QSize(3, 4)},
        {"window", QRect(-1, 2, 3, 4)},
        {"time", QTime(9, 5)},
        {"General/key", "in a group"},
        {"Devices/Displays/Norvik KM2505 #1/Reminder", 5},
        {"Scanner Target Path", "/home/ü/ICC Profile"},
    };
    const QTemporaryDir folder;
    const auto write = [&](const QString& name, QSettings::Format format) {
        // The file is written when this object goes at the end of the lambda.
        QSettings settings(folder.filePath(name), format);
        for (auto value = values.cbegin(); value != values.cend(); ++value)
            settings.setValue(value.key(), value.value());
    };
    const auto check = [&](const QString& name, QSettings::Format format) {
        const QSettings settings(folder.filePath(name), format);
        // Finds values that were dropped or split into several keys, which the loop below would
        // not notice by itself.
        EXPECT_EQ(settings.allKeys().size(), values.size());
        for (auto value = values.cbegin(); value != values.cend(); ++value) {
            QVariant read = settings.value(value.key());
            // A value may come back as plain text, so it is converted to the type that was written
            // before the two are compared.
            EXPECT_TRUE(!read.isValid() || read.convert(value->metaType())) << qPrintable(value.key());
            // An empty list may come back as an invalid value, so just its emptiness is compared.
            if (value->toStringList().isEmpty() && value->userType() == QMetaType::QStringList)
                EXPECT_TRUE(read.toStringList().isEmpty());
            else
                EXPECT_EQ(read, value.value()) << qPrintable(value.key() + ": " + read.toString());
        }
    };
    // QSettings objects in one process share what they have loaded, so a check in the process that
    // wrote could be answered from memory. Separate steps make it read the file. Ours is read by
    // both formats, and the toolkit's file by ours.
    run([&] { write("ours.ini", settingsFormat()); });
    run([&] { check("ours.ini", settingsFormat()); });
    run([&] { check("ours.ini", QSettings::IniFormat); });
    run([&] { write("theirs.ini", QSettings::IniFormat); });
    run([&] { check("theirs.ini", settingsFormat()); });
}

TEST(SettingsFormat, OutlivesDamage) {
    const QTemporaryDir folder;
    QFile file(folder.filePath("settings.ini"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    // The list claims more items than the file could hold, the quote after broken is never closed
    // and the section heading has no end.
    file.write("list=@Variant(\\0\\0\\0\\t\\x7f\\xff\\xff\\xff)\nbroken=\"@Rect(\\x\n[\nkept=1\n"); // 2147483647 items
    file.write("c=@Variant(\\0\\0\\0GB231\\\n");                                                    // a picture
    file.close();
    // The four are list, broken, kept and c: damage stays within its line, so kept is still found
    // after the open quote and the lone bracket.
    EXPECT_EQ(QSettings(file.fileName(), settingsFormat()).allKeys().size(), 4);
    // The key is still listed, but its value reads as invalid.
    EXPECT_FALSE(QSettings(file.fileName(), settingsFormat()).value("c").isValid());
}

TEST(SettingsFormat, LosesNothingOnAFullDisk) {
    const QTemporaryDir folder;
    const QString path = folder.filePath("settings.ini");
    const QString longText(3000, 'x');
    // The temporary object writes the file when it goes at the end of this statement, while the
    // disk still works.
    QSettings(path, settingsFormat()).setValue("kept", longText);

    QSettings settings(path, settingsFormat());
    {
        const FullDisk disk(2000);
        settings.setValue("new", longText);
        settings.sync();
        EXPECT_EQ(settings.status(), QSettings::AccessError);
    }
    {
        const FailingDisk disk;
        settings.sync();
    }
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    // After both attempts the file has to be what it was before, byte for byte, neither cut off
    // nor mixed with the new value.
    EXPECT_EQ(file.readAll(), "[General]\nkept=" + longText.toUtf8() + '\n');

    // The failed attempts left the new value in memory, so this sync can still write it.
    settings.sync(); // there is room again
    EXPECT_EQ(QSettings(path, QSettings::IniFormat).value("new"), longText);
}

TEST_F(SettingsDeathTest, OfAWorkflowReachTheNextRun) {
    run([] {
        WorkflowSettings* settings = WorkflowSettings::getInstance();
        EXPECT_EQ(settings->getHotFolder(), QStringList("None"));
        EXPECT_TRUE(settings->performCalibration());
        EXPECT_EQ(settings->getLastMeasurementName(WorkflowType_PrinterProfileOptimization), "Default");
        // Both lists get the same gaps, but just the paper names keep them: the next run reads a,
        // b for the substrates and all four entries for the papers.
        settings->setSubstrateNames({"a", "", "b", ""});
        settings->setPaperNames({"a", "", "b", ""});
        settings->setLastxyPrimaries(0.64, 0.33, 0.3, 0.6, 0.15, 0.06);
        settings->setLastTestChartName(WorkflowType_PrinterProfileOptimization, "Größe 5");
        settings->setLastMeasurementName(WorkflowType_PrinterProfileEasy, "easy");
        settings->setUseFastMode(true);
    });
    run([] {
        WorkflowSettings* settings = WorkflowSettings::getInstance();
        EXPECT_EQ(settings->getSubstrateNames(), (QStringList{"a", "b"}));
        EXPECT_EQ(settings->getPaperNames(), (QStringList{"a", "", "b", ""}));
        double primaries[6] = {};
        EXPECT_TRUE(settings->getLastxyPrimaries(primaries[0], primaries[1], primaries[2], primaries[3], primaries[4],
                                                 primaries[5]));
        EXPECT_EQ(primaries[0], 0.64);
        EXPECT_EQ(primaries[5], 0.06);
        // What was set as the test chart's name is read back as the measurement's name for this
        // workflow. The name set for Easy is found under Pro, while Easy itself reads as empty.
        EXPECT_EQ(settings->getLastMeasurementName(WorkflowType_PrinterProfileOptimization), "Größe 5");
        EXPECT_EQ(settings->getLastMeasurementName(WorkflowType_PrinterProfileEasy), "");
        EXPECT_EQ(settings->getLastMeasurementName(WorkflowType_PrinterProfilePro), "easy");
        EXPECT_TRUE(settings->getUseFastMode());

        // Somebody edits the file meanwhile.
        QFile file(workflowFile());
        ASSERT_TRUE(file.open(QIODevice::ReadWrite));
        const QByteArray text = file.readAll();
        // Without this text the replacement below would change nothing, and the checks after it
        // would fail for no visible reason. A failed ASSERT leaves just this lambda; endRun()
        // still reports it.
        ASSERT_TRUE(text.contains("MeasurementTolerance=1.5"));
        file.resize(0);
        file.write(
            QByteArray(text).replace("MeasurementTolerance=1.5", "MeasurementTolerance=2.25\nPerformCalibration=1"));
        // Closing writes out what is buffered. The getters below must then notice the change,
        // though this process has already read the older values.
        file.close();
        EXPECT_EQ(settings->getMismatchTolerance(), 2.25);
        // The setting was true by default, and the 1 written above doesn't count as true.
        EXPECT_FALSE(settings->performCalibration());
    });
}

TEST_F(SettingsDeathTest, BeginWithTheValuesOfTheFirstRun) {
    // Nothing is set here: getting the instance is enough to write the file with its defaults.
    run([] { WorkflowSettings::getInstance(); });
    run([] {
        const QSettings file(workflowFile(), QSettings::IniFormat);
        // Counts the defaults of a first run, so adding or removing one there changes this number.
        EXPECT_EQ(file.allKeys().size(), 15);
        // The toolkit's ini reader returns plain text, so numbers and flags are compared as text.
        EXPECT_EQ(file.value("ProjectorWhitePointLightness"), "60");
        EXPECT_EQ(file.value("LastProfileOptmizationTestChart"), "Default");
        EXPECT_EQ(file.value("UseEasyMode"), "true");
        EXPECT_EQ(ChromaforgeSettings::getInstance()->allKeys(),
                  (QStringList{"Last Device Selection Index", "Scanner Target Type"}));
    });
}

TEST_F(SettingsDeathTest, LeavePrimariesAloneWithoutAllSix) {
    run([] {
        // Two blanks stand before the 6, so a split at each blank gives seven parts, the sixth of
        // them empty. Such a value is refused as a whole.
        QSettings(workflowFile(), QSettings::IniFormat).setValue("LastRGBPrimary_uv", "1 2 3 4 5  6");
        // One variable serves as all six outputs, so a write to any of them would show in the 7.
        double value = 7;
        EXPECT_FALSE(WorkflowSettings::getInstance()->getLastuvPrimaries(value, value, value, value, value, value));
        EXPECT_EQ(value, 7);
    });
}

TEST_F(SettingsDeathTest, OfTheUserReachTheNextRun) {
    run([] {
        ChromaforgeSettings* settings = ChromaforgeSettings::getInstance();
        EXPECT_TRUE(settings->getToolsMenu());
        EXPECT_EQ(settings->getSelectedDensityType(), "Status T");
        // The argument is returned as long as nothing has been set. In the next step the 35mm
        // reference, never set, gives its empty argument back in the same way.
        EXPECT_EQ(settings->getQuintColorHCTReflectiveReference("fallback"), "fallback");
        settings->setQuintColorHTCReflectiveReference("/tmp/ref.txt");
        settings->setToolsMenu(false);
        TestedWorkflow::type = WorkflowType_PrinterProfilePro;
        TestedWorkflow::colorSpace = TestChartColorSpace_CMYK;
        settings->setNodeExpanded(WorkflowStep_Measurement, true);
    });
    run([] {
        const ChromaforgeSettings* settings = ChromaforgeSettings::getInstance();
        EXPECT_FALSE(settings->getToolsMenu());
        EXPECT_EQ(settings->getQuintColorHCTReflectiveReference(""), "/tmp/ref.txt");
        EXPECT_EQ(settings->getQuintColorHCT35mmTransmissiveReference(""), "");
        TestedWorkflow::type = WorkflowType_PrinterProfilePro;
        // Just the workflow type has been set in this process, so the colour space isn't yet the
        // CMYK under which the node was saved. Setting it below finds the saved state.
        EXPECT_FALSE(settings->isNodeExpanded(WorkflowStep_Measurement));
        TestedWorkflow::colorSpace = TestChartColorSpace_CMYK;
        EXPECT_TRUE(settings->isNodeExpanded(WorkflowStep_Measurement));
    });
}

// Widgets keep settings of their own in the same file, some through the toolkit's class.
TEST_F(SettingsDeathTest, ShareTheirFileWithTheToolkitsClass) {
    run([] {
        ChromaforgeSettings* settings = ChromaforgeSettings::getInstance();
        settings->setValue("ours", QStringList{"a", "ö"});
        // These two names lead to the file that ChromaforgeSettings uses. Within one process both
        // objects see each other's changes at once, without a sync.
        QSettings theirs("Norvik", "Tonewright");
        EXPECT_EQ(theirs.value("ours").toStringList(), (QStringList{"a", "ö"}));
        theirs.setValue("theirs", QSize(1, 2));
        EXPECT_EQ(settings->value("theirs"), QSize(1, 2));
    });
    run([] {
        const QSettings theirs("Norvik", "Tonewright");
        EXPECT_EQ(theirs.value("ours").toStringList(), (QStringList{"a", "ö"}));
        EXPECT_EQ(ChromaforgeSettings::getInstance()->value("theirs"), QSize(1, 2));
    });
}

TEST_F(SettingsDeathTest, KeyNodesByWorkflowAndColorSpace) {
    run([] {
        // The odd blanks are part of the keys. The display key has two in a row, with no colour
        // space named between them although RGB is set, and the unknown step leaves just " node".
        // Tidier keys would no longer find the states users have saved.
        const struct {
            eWorkflowType type;
            TestChartColorSpace colorSpace;
            eWorkflowStep step;
            const char* key;
        } cases[] = {
            {WorkflowType_DisplayProfile, TestChartColorSpace_RGB, WorkflowStep_DisplayMeasurement,
             "Display Measurements  node"},
            {WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK, WorkflowStep_Measurement,
             "Pro Measurements CMYK node"},
            {WorkflowType_PrinterProfileEasy, TestChartColorSpace_RGB, WorkflowStep_TestChart, "Testcharts RGB node"},
            {WorkflowType_ProjectorQA, TestChartColorSpace_RGB, WorkflowStep_ProjectorQAReference, "Projector QA node"},
            {WorkflowType_Unknown, TestChartColorSpace_Unset, WorkflowStep_Unknown, " node"},
        };
        for (const auto& expected : cases) {
            TestedWorkflow::type = expected.type;
            TestedWorkflow::colorSpace = expected.colorSpace;
            EXPECT_EQ(ChromaforgeSettings::getInstance()->getKey(expected.step), expected.key);
        }
    });
}

TEST_F(DeviceRecordsDeathTest, ReachTheNextRun) {
    // The slash separates groups in a settings key and the umlaut isn't ASCII; the name still has
    // to come back whole.
    const QString name = "Norvik KM2505 / Büro";
    run([&] {
        DeviceProfileRecordManager* records = DeviceProfileRecordManager::getInstance();
        const DeviceProfileRecord unknown = records->getDeviceProfileRecord(DeviceType_Display, name);
        EXPECT_EQ(unknown.deviceType, DeviceType_None);
        EXPECT_TRUE(unknown.brightness && unknown.contrast && !unknown.rgbGains);
        records->updateDisplayProfileRecord({name, "Generic Type 18", false, true, true});
        records->updateDisplaySpecificSetting("Reminder", 14, name);
        // Setting one value is enough to create a record: Other is listed in the next run without
        // ever having been connected.
        records->updateDisplaySpecificSetting("ProfileFilename", "a.icc", "Other");
        records->updateDisplaysConnected({display(name), display("New")});
        // The name is known by now, but not under this type, so the record comes back empty.
        EXPECT_EQ(records->getDeviceProfileRecord(DeviceType(9), name).deviceType, DeviceType_None);
    });
    run([&] {
        DeviceProfileRecordManager* records = DeviceProfileRecordManager::getInstance();
        const DeviceProfileRecord record = records->getDeviceProfileRecord(DeviceType_Display, name);
        EXPECT_EQ(record.deviceType, DeviceType_Display);
        EXPECT_EQ(record.calibrationMatrix, "Generic Type 18");
        EXPECT_TRUE(!record.brightness && record.contrast && record.rgbGains);
        EXPECT_EQ(record.reminder, 0); // this edition doesn't watch the ambient light
        EXPECT_EQ(records->getDisplayNames(), (QStringList{"New", name, "Other"}));
        // Runs in the order of the names above, so the third entry, a.icc, belongs to Other.
        EXPECT_EQ(records->getDisplayProfileNames(), (QStringList{"", "", "a.icc"}));

        DeviceProfileRecordWriter store;
        const auto connected = [&](const QString& device) {
            return store.getStringValue("Devices/Displays/" + device + "/DisplayConnected");
        };
        // New gives 1, as it was in the list of connected displays; Other gives 0, as it wasn't.
        EXPECT_EQ(connected("New") + connected("Other"), "10");
    });
}

// Whatever is kept by name stays with its display.
TEST_F(DeviceRecordsDeathTest, BelongToOneOfTwoEqualDisplays) {
    const auto names = [](const QStringList& units) {
        QStringList names;
        for (const QString& unit : units)
            names += DeviceProfileRecordManager::getInstance()->nameOfDisplay(unit, "Twin");
        return names.join(' ');
    };
    run([&] { EXPECT_EQ(names({"K-1", "K-2"}), "Twin Twin(2)"); });
    // The number stays with the unit, not with the order of asking. K-3 comes first here, but Twin
    // and Twin(2) are taken since the last run, so it becomes Twin(3).
    run([&] { EXPECT_EQ(names({"K-3", "K-2", "K-1"}), "Twin(3) Twin(2) Twin"); });
}

TEST(DeviceProfileRecord, EqualsOneWithOtherAdjustments) {
    DeviceProfileRecord record;
    record.deviceName = "a";
    DeviceProfileRecord other = record;
    other.rgbGains = true;
    // Different rgbGains leave two records equal, while a different reminder does not.
    EXPECT_EQ(record, other);
    other.reminder = 1;
    EXPECT_NE(record, other);
}

TEST_F(SettingsDeathTest, NameTheDefaultDisplayInstrument) {
    run([] {
        DeviceSettings* devices = DeviceSettings::getInstance();
        EXPECT_EQ(devices->getDefaultDisplayDeviceName(), "Lucern");
        EXPECT_FALSE(devices->hasUserSpecifiedDefaultDisplayDeviceName());
        EXPECT_EQ(devices->getInternalDefaultDisplayDeviceName(), "lucern3");

        const QSignalSpy changes(devices, &DeviceSettings::sgDefaultDisplayDeviceChanged);
        devices->setDefaultDisplayDeviceNameFromInternalName("Sondor");
        EXPECT_EQ(devices->getDefaultDisplayDeviceName(), "Sondor  |  Sondor 2");
        EXPECT_EQ(devices->getDefaultMeasurementDevice(), 0);
        devices->setDefaultDisplayDeviceNameFromInternalName("unheard of");
        // One signal for each call. The unknown name leads back to the first default, yet counts
        // as a choice made by the user.
        EXPECT_EQ(changes.count(), 2);
        EXPECT_EQ(devices->getDefaultDisplayDeviceName(), "Lucern");
        EXPECT_TRUE(devices->hasUserSpecifiedDefaultDisplayDeviceName());
        devices->setDefaultDisplayDeviceName("Sondor"); // the name in old files
    });
    run([] {
        // The short name set last is shown as the full one, while the internal name stays short.
        EXPECT_EQ(DeviceSettings::getInstance()->getDefaultDisplayDeviceName(), "Sondor  |  Sondor 2");
        EXPECT_EQ(DeviceSettings::getInstance()->getInternalDefaultDisplayDeviceName(), "Sondor");
    });
}

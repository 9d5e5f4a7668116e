/*
 * Checks WorkspaceUtilities against real files: the folders it hands out, the names it allows, the
 * profiles it lists and the copies it makes of files from outside. The tests write into folders
 * that WorkspaceUtilities returns or into temporary ones and compare what is then on disk.
 * Questions to the user are answered by a MessageBox::ScopedAnswer, which has to exist before the
 * call that asks. CurrentWorkflow and ForeignFolder change the results for as long as they live,
 * so the order of steps and the extent of blocks matter.
 */
#include "engine/Fixtures.h"
#include "files/Charts.h"

#include "foundation/MessageBox.h"
#include "records/ChartEnums.h"
#include "support/ForeignFolder.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>

#include <unistd.h>

using W = WorkspaceUtilities;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(Workspace, MakesFoldersWhenTheyAreNeeded) {
    const QString data = W::getSecFilePath();
    // This has to come before the getters are called, as asking for the path is what makes the
    // folder.
    EXPECT_FALSE(QDir(data + "ColorSpaceCMYK+1/Measurements").exists());
    for (const auto& [path, expected] : {
             std::pair(W::getMeasurementPath(TestChartColorSpace_CMYKPlus1), "ColorSpaceCMYK+1/Measurements/"),
             std::pair(W::constructPath(TestChartColorSpace_Unset, "Any"), "Any/"),
             std::pair(W::getDisplayWorkflowPath(), "DisplayWorkflows/"),
             std::pair(W::getDisplayUniformityMeasurementsPath(3), "DisplayUniformityMeasurements/3_3/"),
             std::pair(W::getPrinterWorkflowPath(WorkflowType_PrinterProfileOBC, TestChartColorSpace_RGB),
                       "ColorSpaceRGB/PrinterProfileOBCWorkflows/"),
             std::pair(W::getLucernAmbientMeasurementsPath(), "../AmbientMeasurements/Lucern/"),
         }) {
        // cleanPath resolves the ".." of the last pair and drops the final slash on both sides, so
        // the slash needs a check of its own below. Callers rely on it when they append a file
        // name directly.
        EXPECT_EQ(QDir::cleanPath(path), QDir::cleanPath(data + expected));
        EXPECT_TRUE(path.endsWith('/') && QDir(path).exists()) << path.toStdString();
    }
    EXPECT_EQ(W::getScannerReferenceFilesPath(ScannerTargetType_KodakReflective),
              data + "ScannerReferenceFiles/Kodak_Reflective");

    // A type without a printer workflow folder gives an empty path and exactly one line in the
    // log.
    LogFile log;
    EXPECT_EQ(W::getPrinterWorkflowPath(WorkflowType_DisplayQA, TestChartColorSpace_RGB), "");
    EXPECT_THAT(log.takeLines(), ElementsAre("ERROR  Undefined printer workflow type 10 used."));
}

TEST(Workspace, KnowsNamesThatFilesCantHave) {
    QString message;
    EXPECT_TRUE(W::isLegalFileName("Größe 50% #2 -東京", message));
    EXPECT_FALSE(W::isLegalFileName("a:b", message));
    EXPECT_EQ(message, "Filename contains one or more of the following illegal characters: <>:|\"/\\?*");
    // The letters of the suffix don't count: ".icc" has nothing in front of it and is refused like
    // a blank.
    for (const char* const nothing : {" ", " .icc", ".icc"})
        EXPECT_FALSE(W::isLegalFileName(nothing, message)) << nothing;
    EXPECT_EQ(message, "A file name needs at least one letter or digit.");
    // The slash, the asterisk and the question mark go, while dots stay, so the result is one
    // plain name without a folder.
    EXPECT_EQ(W::removeIllegalCharFromFileName("../a*b?.icc"), "..ab.icc");
}

TEST(Workspace, FindsWhichColorSpaceAFileBelongsTo) {
    const QString folder = W::getOptTestChartPath(TestChartColorSpace_CMYKPlus2);
    // The temporary QFile closes at the end of the statement and leaves an empty file, which is
    // enough for a search by name.
    ASSERT_TRUE(QFile(folder + "Größe #1.txf").open(QFile::WriteOnly));
    EXPECT_EQ(W::findFileByColorSpace("Größe #1.txf", WorkflowType_PrinterProfileOptimization, WorkflowStep_TestChart),
              folder);
    // This test put the file into the optimization folder alone, yet the answer here is a chart
    // folder and not an empty string. A returned folder is thus no proof that the file lies in it.
    EXPECT_EQ(W::findFileByColorSpace("Größe #1.txf", WorkflowType_PrinterProfilePro, WorkflowStep_TestChart),
              W::getTestChartPath(TestChartColorSpace_CMYKPlus4));
    EXPECT_EQ(W::findFileByColorSpace("Größe #1.txf", WorkflowType_PrinterProfilePro, WorkflowStep_OBC), "");
}

TEST(Workspace, FindsProfilesByWhatTheyAreFor) {
    const ProfileFolder folder;
    ASSERT_TRUE(QDir(folder / "").mkpath("sub/deeper"));
    // A search that followed this link without a check would go round in circles or list the same
    // profiles again.
    ASSERT_TRUE(QFile::link(folder / "", folder / "sub/back")); // leads to the folder above
    const QMap<QString, QString> foreign{{"CreatorApp", "Somebody"}};
    folder.save("Größe.icc", {});
    // The inner dot belongs to the name. completeBaseName cuts at the last dot, so this profile
    // stays distinct from the one above.
    folder.save("Größe.Matte.icc", {});
    folder.save("sub/deeper/Deep.ICM", {});
    folder.save("Foreign.icc", {.metadata = foreign});
    folder.save("Brighteners.icc", {.metadata = {{"CreatorApp", "Chromaforge"}, {"CreatorType", "OBCPrinter"}}});
    folder.save("Screen.icc", {cmsSigDisplayClass, cmsSigRgbData});
    // Foreign metadata doesn't keep a device link out: it is expected below even when only own
    // profiles are asked for.
    folder.save("Link.icc", {cmsSigLinkClass, cmsSigCmykData, foreign});
    // An empty file with the right suffix; it must turn up in none of the lists.
    ASSERT_TRUE(QFile(folder / "Broken.icc").open(QFile::WriteOnly));

    const auto names = [&](const QList<ProfileDeviceType>& types, bool onlyOwn, bool recurse) {
        QMap<QString, QFileInfo> profiles;
        W::getProfileNames(folder / "", types, profiles, onlyOwn, recurse);
        QStringList found;
        for (const QFileInfo& profile : std::as_const(profiles))
            found += profile.completeBaseName();
        return found;
    };
    const auto printer = ProfileDeviceType_PrinterCMYK;
    EXPECT_EQ(names({printer}, false, false), QStringList({"Brighteners", "Foreign", "Größe", "Größe.Matte"}));
    // Compared with the line before, "Foreign" drops out as not our own and "Deep" comes in
    // through the subfolders, although its suffix is in capitals.
    EXPECT_EQ(names({printer}, true, true), QStringList({"Brighteners", "Deep", "Größe", "Größe.Matte"}));
    EXPECT_EQ(names({ProfileDeviceType_Display, ProfileDeviceType_DeviceLink}, true, true),
              QStringList({"Link", "Screen"}));

    const auto countBySpace = [&](FilterDeviceClass filter) {
        QMultiMap<TestChartColorSpace, QFileInfo> profiles;
        W::getProfilesByColorSpace(folder / "", profiles, filter, true);
        return std::pair<int, int>(profiles.count(TestChartColorSpace_RGB), profiles.count(TestChartColorSpace_CMYK));
    };
    // "Screen" is the one RGB profile. The CMYK count is 4 for all classes as well as for
    // printers, so the device link adds nothing to it.
    EXPECT_EQ(countBySpace(FilterDeviceClass_All), std::pair(1, 4));
    EXPECT_EQ(countBySpace(FilterDeviceClass_Display), std::pair(1, 0));
    EXPECT_EQ(countBySpace(FilterDeviceClass_Printer), std::pair(0, 4));

    // From here to the end of the test the same queries give less: of the printer profiles just
    // the one whose CreatorType is "OBCPrinter" remains, and "Screen" is gone too.
    const CurrentWorkflow workflow(WorkflowType_PrinterProfileOBC);
    EXPECT_EQ(names({printer}, true, true), QStringList("Brighteners"));
    EXPECT_EQ(countBySpace(FilterDeviceClass_All), std::pair(0, 1));

    EXPECT_EQ(W::getProfileDeviceType(WorkflowType_PrinterQA, TestChartColorSpace_CMYKPlus4),
              ProfileDeviceType_PrinterCMYKPlus4);
    EXPECT_EQ(W::getProfileDeviceType(WorkflowType_DisplayUniformity, TestChartColorSpace_RGB), ProfileDeviceType_None);
}

TEST(Workspace, KeepsFilesFromOutsideWhenAsked) {
    const QTemporaryDir outside;
    const QString file = outside.filePath("Größe 50% #2.dptf");
    const auto write = [](const QString& path, const char* text) {
        QFile output(path);
        return output.open(QFile::WriteOnly) && output.write(text) > 0;
    };
    const auto content = [](const QString& path) {
        QFile input(path);
        return input.open(QFile::ReadOnly) ? input.readAll() : "none";
    };
    QStringList asked;
    QList<int> answers;
    // Records the text of a box and takes the next prepared reply. When none is left it answers
    // Ok, which serves boxes that merely report something. The lambda refers to asked and answers,
    // so they are declared first and outlive it.
    const MessageBox::ScopedAnswer user([&](QMessageBox& box) {
        asked.append(box.text());
        return answers.isEmpty() ? int(QMessageBox::Ok) : answers.takeFirst();
    });
    // The folder is taken by value because promptCopyExternalFileToAssets may change the string it
    // gets; the change is dropped here. The record starts afresh, so asked tells of the latest
    // call alone.
    const auto keep = [&](QString folder, const QString& path, const QList<int>& replies) {
        asked.clear();
        answers = replies;
        return W::promptCopyExternalFileToAssets(folder, path);
    };
    constexpr int yes = QMessageBox::Yes, no = QMessageBox::No;
    const QString folder = W::getDisplayPatchSetPath();
    const QString copy = folder + "Größe 50% #2.dptf";

    ASSERT_TRUE(write(file, "first"));
    EXPECT_FALSE(keep(folder, file, {no}));
    EXPECT_THAT(asked, ElementsAre("Would you like to copy this file to the " +
                                   Customization::instance()->productName() + " Assets?"));
    EXPECT_TRUE(keep(folder, file, {yes}));
    ASSERT_TRUE(write(file, "second"));
    // The copy exists by now, so a second question follows. Refusing to replace it keeps the old
    // content, but the call still succeeds.
    EXPECT_TRUE(keep(folder, file, {yes, no}));
    EXPECT_EQ(content(copy), "first");
    EXPECT_TRUE(keep(folder, file, {yes, yes}));
    EXPECT_EQ(content(copy), "second");

    // What is there already, or can't be kept, isn't asked about.
    EXPECT_FALSE(keep(folder, copy, {}));
    EXPECT_FALSE(keep(folder, W::getUserProfilePath() + "Studio.icc", {}));
    EXPECT_FALSE(keep(folder, outside.filePath("a.TXT"), {}));
    EXPECT_FALSE(keep("", file, {}));
    EXPECT_THAT(asked, IsEmpty());

    // Too large to be read
    ASSERT_TRUE(QFile::resize(file, qint64(1) << 32));
    // Both questions are answered with yes and the call fails nevertheless. The earlier copy must
    // survive, so the source has to prove readable before the target is touched.
    EXPECT_FALSE(keep(folder, file, {yes, yes}));
    EXPECT_EQ(content(copy), "second");
    // Small again, so that the next failure can come from the target folder alone.
    ASSERT_TRUE(QFile::resize(file, 1));

    // A folder that nothing can be written to
    EXPECT_FALSE(keep("/proc/", file, {yes}));
    EXPECT_EQ(asked.size(), 2);
    EXPECT_EQ(asked.last(), "Unable to save /proc/Größe 50% #2.dptf");
}

TEST(Workspace, KeepsProfilesWhereTheUserMayWrite) {
    const QTemporaryDir outside;
    const QString file = outside.filePath("Paper.icc");
    QFile output(file);
    // The file stays open during the test, so without the flush the byte could still sit in the
    // buffer and a reader would find an empty file.
    ASSERT_TRUE(output.open(QFile::WriteOnly) && output.write("x") == 1 && output.flush());
    int questions = 0;
    const MessageBox::ScopedAnswer user([&](QMessageBox&) { return ++questions, QMessageBox::Yes; });
    // On success the folder variable holds the full path of the copy, not the folder that was
    // passed in. An empty string stands for a refusal.
    const auto keep = [&](const QString& path) {
        QString folder = W::getSystemProfilePath();
        return W::promptCopyExternalFileToAssets(folder, path) ? folder : QString();
    };
    const QString machines = W::getSystemProfilePath() + "Paper.icc", own = W::getUserProfilePath() + "Paper.icc";
    EXPECT_EQ(keep(file), machines);
    // With the first copy left in place, a question about replacing it could upset the count
    // below.
    QFile::remove(machines);
    {
        // While this object lives, the copy has to go to the user's own folder instead. The count
        // of 2 shows that this detour raises no question of its own.
        const ForeignFolder foreign(W::getSystemProfilePath());
        EXPECT_EQ(keep(file), own);
    }
    EXPECT_TRUE(QFile::exists(own));
    EXPECT_EQ(questions, 2);

    // The home folder is a link.
    const QString link = outside.filePath("home");
    ASSERT_TRUE(QFile::link(qEnvironmentVariable("XDG_DATA_HOME"), link));
    // This is the copy made above, reached by another path. It must be recognised as already in
    // place, without a question.
    EXPECT_EQ(keep(link + "/icc/Paper.icc"), "");
    EXPECT_EQ(questions, 2);
}

// Many a machine has no such folder for all its users, and only root can make one.
TEST(Workspace, KeepsProfilesWhereOnlyTheUserHasAFolderForThem) {
    constexpr uid_t nobody = 65534;
    const uid_t tester = geteuid();
    // Root could create the missing folder, so it steps down to another user first. The assertion
    // stands before any change to the environment because a failure leaves the test at once.
    ASSERT_TRUE(tester != 0 || seteuid(nobody) == 0);
    const QByteArray data = qgetenv("XDG_DATA_HOME"), machine = qgetenv("XDG_DATA_DIRS");
    {
        // Created after the change of user, so it belongs to that user, and removed at the end of
        // the block before the old identity returns.
        const QTemporaryDir home;
        qputenv("XDG_DATA_HOME", home.filePath("data").toUtf8());
        qputenv("XDG_DATA_DIRS", home.filePath("none").toUtf8());
        const QString file = home.filePath("Paper.icc");
        QFile output(file);
        // From here on EXPECT is used rather than ASSERT, which would return early and skip the
        // restoring at the end.
        EXPECT_TRUE(output.open(QFile::WriteOnly) && output.write("x") == 1 && output.flush());
        const MessageBox::ScopedAnswer user([](QMessageBox&) { return QMessageBox::Yes; });
        QString folder = W::getSystemProfilePath();
        EXPECT_TRUE(W::promptCopyExternalFileToAssets(folder, file));
        EXPECT_EQ(folder, W::getUserProfilePath() + "Paper.icc");
    }
    qputenv("XDG_DATA_HOME", data);
    qputenv("XDG_DATA_DIRS", machine);
    // seteuid leaves the real and saved user as they were, so root can return. For any other
    // tester the call changes nothing.
    EXPECT_EQ(seteuid(tester), 0);
}

TEST(Workspace, ListsEveryProfileWhateverTheOthersAreCalled) {
    const ProfileFolder folder;
    ASSERT_TRUE(QDir(folder / "").mkpath("Matte"));
    // The names differ in case, suffix or folder alone, so a key made from less than all three
    // would lose an entry. The file system must tell capitals from small letters.
    const QStringList files{"PHOTO.icc", "Photo.icc", "Photo.icm", "Matte/Photo.icc"};
    for (const QString& file : files)
        folder.save(file, {});
    QMap<QString, QFileInfo> profiles;
    EXPECT_EQ(W::getProfileNames(folder / "", {ProfileDeviceType_PrinterCMYK}, profiles, false, true), files.size());

    QStringList paths;
    for (const QFileInfo& profile : std::as_const(profiles))
        paths += profile.filePath();
    QStringList names = W::distinctNames(paths);
    // The order of the map depends on its keys, which aren't the subject here. Sorting puts
    // "PHOTO" before "Photo", as capitals come first.
    names.sort();
    EXPECT_EQ(names, QStringList({"PHOTO.icc", "Photo.icc", "Photo.icc (Matte)", "Photo.icm"}));
    // Names that occur once stay bare; the others get their folder in brackets. The result keeps
    // the order of the input.
    EXPECT_EQ(W::distinctNames({"/home/me/icc/A.icc", "/usr/icc/A.icc", "/usr/icc/B.icc"}),
              QStringList({"A.icc (/home/me/icc)", "A.icc (/usr/icc)", "B.icc"}));
}

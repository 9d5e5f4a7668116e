/*
 * Exercises the helpers that deal with files: legal names, replacing a file in full, finding a
 * renamed file again, the private temporary folder, profile folders and the list of blocked
 * displays. The tests work on real files, mostly in temporary folders of their own, and provoke
 * failures by limiting the file size, by failing disk operations and by putting foreign things in
 * a folder's place. What counts is the state on disk afterwards as much as the returned value.
 * Where a test changes the environment or writes to the application's data folder, it tidies up at
 * its end, because later tests share both.
 */
#include "FullDisk.h"
#include "colour/ProfilesDirectory.h"
#include "files/ProfileFileUtility.h"
#include "files/XmlElementCreator.h"
#include "foundation/FileUtility.h"
#include "foundation/RememberedFile.h"
#include "records/DDCBlockedDisplays.h"
#include "support/FailingDisk.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QCoreApplication>
#include <QDir>
#include <QDropEvent>
#include <QMimeData>
#include <QTemporaryDir>
#include <QUrl>

#include <functional>

namespace {

// A file that can't be opened gives an empty array, the same as an empty file.
QByteArray contentOf(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// The content is complete on disk once the function returns, because the file object is closed by
// its destructor.
void writeFile(const QString& path, const QByteArray& content) {
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(content);
}

} // namespace

TEST(FileUtility, MakesNamesLegal) {
    QString name = R"(a:b\c*?"<>|/d)";
    // Comes first, because it leaves its argument alone while the call after it rewrites the name.
    // Here all nine special characters vanish, the backslash included.
    EXPECT_EQ(FileUtility::removeIllegalCharFromFileName(name), "abcd");
    // Puts one underscore in the place of each illegal character but keeps the backslash: the
    // seven characters between c and d become seven underscores.
    EXPECT_EQ(FileUtility::getInstance()->legalFileName(name), R"(a_b\c_______d)");
    EXPECT_EQ(name, R"(a_b\c_______d)");
}

TEST(FileUtility, ReplacesAFileInFullOrNotAtAll) {
    const QTemporaryDir folder;
    const QString path = folder.filePath("measurement.mxf");
    EXPECT_EQ(FileUtility::replaceFile(path, "old"), FileUtility::Replaced);
    {
        // The limit holds for the whole process until the block ends. The 200 bytes don't fit into
        // 100, so the write breaks off on the way.
        const FullDisk disk(100);
        EXPECT_EQ(FileUtility::replaceFile(path, QByteArray(200, 'x')), FileUtility::NotWritten);
    }
    for (const auto moment : {FailingDisk::WhenAsked, FailingDisk::WhenClosed}) {
        const FailingDisk disk(moment);
        EXPECT_EQ(FileUtility::replaceFile(path, "new"), FileUtility::NotWritten);
    }
    EXPECT_EQ(contentOf(path), "old");
    // The three failed attempts have left no half-written file beside the old one.
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList("measurement.mxf"));
    EXPECT_EQ(FileUtility::replaceFile(folder.filePath("no/folder"), "x"), FileUtility::NotOpened);
    ASSERT_EQ(mkfifo(qPrintable(folder.filePath("pipe")), 0600), 0);
    // An ordinary open for writing would wait here for a reader that never comes, so a pipe has to
    // be refused beforehand.
    EXPECT_EQ(FileUtility::replaceFile(folder.filePath("pipe"), "x"), FileUtility::NotOpened);
}

TEST(RememberedFile, IsFoundUnderWhateverName) {
    using State = RememberedFile::State;
    const QTemporaryDir folder;
    const QString path = folder.filePath("ours.icc"), renamed = folder.filePath("renamed.icc");
    writeFile(folder.filePath("another.icc"), "another");
    writeFile(path, "ours");

    // Both are made while the file is in its place. The second is given an empty value beside the
    // path and must still find the file after the renaming.
    RememberedFile file(path), ofOldDocument(path, {});
    EXPECT_EQ(file.look(), State::Same);

    ASSERT_TRUE(QFile::rename(path, renamed));
    EXPECT_EQ(ofOldDocument.look(), State::Renamed);
    EXPECT_EQ(file.look(), State::Renamed);
    EXPECT_EQ(file.path(), renamed);
    // Finding the renamed file has also updated the remembered path, so a second look sees nothing
    // new.
    EXPECT_EQ(file.look(), State::Same);

    writeFile(renamed, "anew"); // as long as before, and at once
    EXPECT_EQ(file.look(), State::Changed);
    EXPECT_EQ(file.path(), renamed);
    EXPECT_FALSE(file.isStillThere());

    writeFile(path, "ours"); // a copy of what it was
    // The changed file under the remembered path takes precedence over an unchanged copy
    // elsewhere.
    EXPECT_EQ(file.look(), State::Changed);
    ASSERT_TRUE(QFile::remove(renamed));
    // Now that the changed file is gone, the one with the former content is accepted in its place.
    EXPECT_EQ(file.look(), State::Renamed);

    ASSERT_TRUE(QFile::copy(path, folder.filePath("copy.icc")));
    const auto changed = [](const QString& its) { return QFileInfo(its).metadataChangeTime(); };
    // Renaming there and back leaves the file where it was but renews its change time. This is
    // repeated until that time is later than the copy's, since both have the same content and the
    // order of changes has to decide between them.
    do
        ASSERT_TRUE(QFile::rename(path, renamed) && QFile::rename(renamed, path));
    while (changed(path) <= changed(folder.filePath("copy.icc"))); // the clock of files is slow
    ASSERT_TRUE(QFile::rename(path, renamed));
    EXPECT_EQ(file.look(), State::Renamed);
    EXPECT_EQ(file.path(), renamed) << "and not its copy";

    ASSERT_TRUE(QFile::remove(renamed) && QFile::remove(folder.filePath("copy.icc")));
    EXPECT_EQ(file.look(), State::Missing);
    EXPECT_EQ(RememberedFile().look(), State::Missing);
}

// A picture may lie among thousands, and beside one that takes long to read.
TEST(RememberedFile, IsLookedForAmongTheLastChangesOnly) {
    const QTemporaryDir folder;
    const QString path = folder.filePath("ours.tif"), renamed = folder.filePath("renamed.tif");
    writeFile(path, "ours");
    RememberedFile file(path);
    ASSERT_TRUE(QFile::rename(path, renamed));
    QFile others(folder.filePath("others.tif"));
    // The big file is made after the renaming, so it is the latest change and is met first. At
    // nearly 500 million bytes it uses up the search before the renamed file's turn.
    ASSERT_TRUE(others.open(QFile::WriteOnly) && others.resize(499'999'999));
    EXPECT_EQ(file.look(), RememberedFile::State::Missing);
    // Another renaming makes our file the latest change, and it is found.
    ASSERT_TRUE(QFile::rename(renamed, folder.filePath("again.tif")));
    EXPECT_EQ(file.look(), RememberedFile::State::Renamed);
    // The big file is the latest change again, but with 3,000 million bytes it is passed over and
    // doesn't end the search.
    ASSERT_TRUE(QFile::rename(file.path(), renamed) && others.resize(3'000'000'000));
    EXPECT_EQ(file.look(), RememberedFile::State::Renamed);
}

// Systems clean their temporary folder also while the program is open, and anybody may then take a name there.
TEST(FileUtility, HasAPrivateFolderForTemporaryFilesWhateverBecameOfTheFormer) {
    const QTemporaryDir users;
    writeFile(users.filePath("photo"), "of the user");
    // What may stand at the folder's name after it was deleted: nothing, a file, a folder that is
    // another user's or open to all, or a link to a folder of the user.
    const std::function<void(const char*)> successors[] = {
        [](const char*) {},
        [](const char* path) { writeFile(path, "of another user"); },
        [](const char* path) { // only root can give it away
            ASSERT_TRUE(mkdir(path, 0700) == 0 && (chown(path, 65534, -1) == 0 || chmod(path, 0777) == 0));
        },
        [&](const char* path) { ASSERT_EQ(symlink(users.path().toUtf8(), path), 0); },
    };
    for (const auto& takeItsPlace : successors) {
        QDir former(FileUtility::getTemporaryPath());
        ASSERT_TRUE(former.removeRecursively());
        const QByteArray name = former.path().toUtf8();
        takeItsPlace(name);
        const QString now = FileUtility::getTemporaryPath();
        struct stat state{};
        // Looks at the entry itself instead of following a link. The slash at the end has to go,
        // because with it the link would be followed.
        ASSERT_EQ(lstat(now.chopped(1).toUtf8(), &state), 0);
        // Exactly a folder with all rights for its owner and none for others.
        EXPECT_EQ(state.st_mode, S_IFDIR | S_IRWXU);
        EXPECT_EQ(state.st_uid, geteuid());
        EXPECT_EQ(FileUtility::getTemporaryPath(), now);
        // Clears the former name for the next round. A folder can be removed like this only when
        // empty, so this also shows that nothing was put into the foreign one. After the first
        // successor there may be nothing to remove.
        EXPECT_TRUE(std::remove(name) == 0 || errno == ENOENT) << "it isn't ours";
    }
    EXPECT_EQ(contentOf(users.filePath("photo")), "of the user");
}

TEST(FileUtility, ProbesFoldersWithoutLeavingATrace) {
    const QTemporaryDir folder;
    const FileUtility* files = FileUtility::getInstance();
    EXPECT_TRUE(files->canWriteToFolder(folder.path()));
    EXPECT_TRUE(QDir(folder.path()).isEmpty());
    EXPECT_FALSE(files->canWriteToFolder(folder.filePath("missing")));
    // The system's /proc takes no new files, whoever runs the test.
    EXPECT_FALSE(files->canWriteToFolder("/proc"));
}

TEST(FileUtility, TakesTheFirstDroppedFile) {
    const auto firstOf = [](const QList<QUrl>& urls) {
        QMimeData data;
        data.setUrls(urls);
        QDropEvent event({}, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
        return FileUtility::getInstance()->takeFirstNameFromDroppedFileEvent(&event);
    };
    // The scheme is recognised in capitals, the escapes become a space, #, % and ü, and the second
    // file is ignored.
    EXPECT_EQ(firstOf({QUrl("FILE:///home/a%20%23%25%C3%BC.icc"), QUrl("file:///b")}), "/home/a #%ü.icc");
    EXPECT_TRUE(firstOf({}).isNull());
}

TEST(XmlElementCreator, MakesElementsOfTheCallersDocument) {
    QDomDocument document;
    XmlElementCreator creator(document);
    document.appendChild(creator.createAndSetElement("a", "1 < 2"));
    document.documentElement().appendChild(creator.createAndSetCDATAElement("b", "<x>"));
    // With -1 the document is written without indentation or line breaks, so it can be compared as
    // one string. The text is escaped, the CDATA section is kept as it is.
    EXPECT_EQ(document.toString(-1), "<a>1 &lt; 2<b><![CDATA[<x>]]></b></a>");
}

TEST(ProfileFileUtility, KnowsProfilesByTheirNames) {
    EXPECT_EQ(ProfileFileUtility::appendProfileExtension("Office.ICM"), "Office.ICM");
    EXPECT_EQ(ProfileFileUtility::appendProfileExtension("print"), "print.icc");
    // Only the whole extension counts: ".icc2" isn't ".icc", so another is added. Capitals, as in
    // ".ICM", are accepted.
    EXPECT_EQ(ProfileFileUtility::appendProfileExtension("print.icc2"), "print.icc2.icc");

    const QTemporaryDir machine;
    const QByteArray before = qgetenv("XDG_DATA_DIRS");
    // Turns the folder for all users into a temporary one, until the former value is set again
    // below.
    qputenv("XDG_DATA_DIRS", machine.path().toUtf8());
    const QString folder = machine.filePath("color/icc/");
    QDir().mkpath(folder);
    writeFile(folder + "a.icc", "x");
    writeFile(folder + "a.pf", "x");
    EXPECT_EQ(ProfileFileUtility::getProfileBasePath(false), folder);
    EXPECT_TRUE(ProfileFileUtility::doesProfileExist("a.icc"));
    // The file is there, but its extension isn't that of a profile.
    EXPECT_FALSE(ProfileFileUtility::doesProfileExist("a.pf"));
    EXPECT_FALSE(ProfileFileUtility::doesProfileExist("b.icc"));
    qputenv("XDG_DATA_DIRS", before);

    EXPECT_EQ(ProfileFileUtility::getProfileBasePath(true), qEnvironmentVariable("XDG_DATA_HOME") + "/icc/");
    EXPECT_TRUE(QDir(ProfileFileUtility::getProfileBasePath(true)).exists());
}

TEST(ProfilesDirectory, CopiesADefaultProfileOnce) {
    const ProfilesDirectory* profiles = ProfilesDirectory::getInstance();
    EXPECT_EQ(profiles->getRGBProfilePath(), QCoreApplication::applicationDirPath() + "/Profiles/sRGB-Profile.icc");
    const QString name = "sRGB-Profile.icc", copy = profiles->appDataProfilePath() + name;
    // Comes before the copy exists, since only then is a source needed at all.
    EXPECT_FALSE(profiles->copyIfNotFound(copy, "None.icc")); // there is none to copy

    EXPECT_TRUE(profiles->copyIfNotFound(copy, name));
    EXPECT_EQ(contentOf(copy), contentOf(profiles->getRGBProfilePath()));
    // Makes the copy differ from its source, so that copying a second time would show.
    writeFile(copy, "the user's");
    EXPECT_TRUE(profiles->copyIfNotFound(copy, name));
    EXPECT_EQ(contentOf(copy), "the user's");
}

TEST(DDCBlockedDisplays, AreTheLinesOfAFile) {
    EXPECT_FALSE(DDCBlockedDisplays::isDisplayBlocked("Panel 27"));
    const QString path = FileUtility::getInstance()->getApplicationDataPath() + "DDC-BlockedDisplays.txt";
    QDir().mkpath(QFileInfo(path).path());
    // The space after "Panel 24" belongs to the name, so the name without it isn't blocked. The
    // carriage return after "Panel 27" is dropped.
    writeFile(path, "Panel 24 \nPanel 27\r\n");
    EXPECT_TRUE(DDCBlockedDisplays::isDisplayBlocked("Panel 27"));
    EXPECT_FALSE(DDCBlockedDisplays::isDisplayBlocked("panel 27"));
    EXPECT_FALSE(DDCBlockedDisplays::isDisplayBlocked("Panel 24"));
    QFile::remove(path);
}

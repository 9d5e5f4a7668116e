/*
 * Checks that paths are stored under a name and returned with their links resolved, for folders
 * and for files in them, and that the first object registered under a name is the one that
 * everybody gets.
 */
#include "shell/CrossLibraryLinker.h"
#include "shell/PathHandler.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

TEST(PathHandler, FollowsLinks) {
    const QTemporaryDir folder;
    QDir(folder.path()).mkdir("real");
    // Opening it for writing makes the file, and the unnamed QFile closes it at once.
    ASSERT_TRUE(QFile(folder.filePath("real/picture")).open(QIODevice::WriteOnly));
    QFile::link(folder.filePath("real"), folder.filePath("link"));
    QFile::link(folder.filePath("real/picture"), folder.filePath("real/other"));
    PathHandler::setPath("TEST", folder.filePath("link"));
    EXPECT_EQ(PathHandler::getPath("TEST"), folder.filePath("real"));
    EXPECT_EQ(PathHandler::getFile("TEST", "other"), folder.filePath("real/picture"));
    EXPECT_EQ(PathHandler::getPath("never set"), "");
    EXPECT_EQ(PathHandler::getFile("never set", "name"), "name");
}

TEST(CrossLibraryLinker, SharesTheFirstObjectOfAName) {
    int first = 0;
    int second = 0;
    EXPECT_EQ(CrossLibraryLinker::get("test", &first), &first);
    EXPECT_EQ(CrossLibraryLinker::get("test", &second), &first);
}

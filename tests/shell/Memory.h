#pragma once

#include "foundation/FileUtility.h"

#include <QFileInfo>
#include <QStringList>
#include <functional>
#include <gmock/gmock.h>

// A file that a page remembers while users rename it, make it anew and delete it. To look after another, add it to a
// table of these.
struct Memory {
    const char* name;
    QStringList files;              // two of its kind
    QString folder;                 // where the page expects it
    const char* document = nullptr; // a workflow's file that remembers it, too
    std::function<void(const QString& path)> choose;
    std::function<std::string()> use;   // tells one content from another, or what the user is told
    const char* whenMadeAnew = nullptr; // null: the new content
    const char* whenDeleted = nullptr;  // null: the content stays

    static std::string contentOf(const QString& path) { return FileUtility::sumOf(path).toStdString(); }

    // Users are told nothing as long as the file is there: these stay empty.
    void expectTheRightContent(std::vector<std::string>& messages) const {
        using namespace testing;
        SCOPED_TRACE(name);
        const QString suffix = '.' + QFileInfo(files[0]).suffix();
        const QString place = folder + "Chosen" + suffix, other = folder + "Renamed" + suffix;
        const auto put = [&](int which) {
            QFile file(files[which]);
            ASSERT_TRUE(file.open(QFile::ReadOnly));
            ASSERT_EQ(FileUtility::replaceFile(place, file.readAll()), FileUtility::Replaced);
        };
        const auto useAfter = [&](int which, const std::function<void()>& change) {
            QFile::remove(other);
            put(which);
            choose(place);
            messages.clear();
            change();
            return use();
        };
        const std::string first = useAfter(0, [] {}), second = useAfter(1, [] {});
        EXPECT_NE(first, second);
        EXPECT_THAT(messages, IsEmpty());
        EXPECT_EQ(useAfter(0, [&] { EXPECT_TRUE(QFile::rename(place, other)); }), first) << "renamed";
        EXPECT_THAT(messages, IsEmpty());
        EXPECT_THAT(useAfter(0, [&] { put(1); }), HasSubstr(whenMadeAnew ? whenMadeAnew : second)) << "made anew";
        EXPECT_THAT(useAfter(0, [&] { EXPECT_TRUE(QFile::remove(place)); }),
                    HasSubstr(whenDeleted ? whenDeleted : first))
            << "deleted";
    }
};

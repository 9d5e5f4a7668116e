/*
 * Checks that a scripted answer takes the place of a modal message box, that the innermost living
 * answer wins and the outer one returns when its scope ends, and that a real box opens when there
 * is none.
 */
#include "foundation/MessageBox.h"

#include <QAbstractButton>
#include <QApplication>
#include <QTimer>
#include <gtest/gtest.h>

using MessageBox::ScopedAnswer;

TEST(MessageBox, ReachesTheAnswerThatWasMadeLast) {
    const ScopedAnswer outer(QMessageBox::No);
    {
        QString seen;
        const ScopedAnswer inner([&](QMessageBox& box) {
            seen = box.windowTitle() + QLatin1Char('|') + box.text();
            return QMessageBox::Retry;
        });
        EXPECT_EQ(QMessageBox::Retry, MessageBox::critical(nullptr, "Title", "Text", QMessageBox::Retry));
        EXPECT_EQ("Title|Text", seen);
    }
    EXPECT_EQ(QMessageBox::No, MessageBox::question(nullptr, "Title", "Sure?"));
}

TEST(MessageBox, IsShownToTheUserOtherwise) {
    // Has to be queued first, as question() blocks until the click.
    QTimer::singleShot(0, [] {
        auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
        ASSERT_TRUE(box);
        box->button(QMessageBox::Yes)->click();
    });
    EXPECT_EQ(QMessageBox::Yes, MessageBox::question(nullptr, "Title", "Sure?"));
}

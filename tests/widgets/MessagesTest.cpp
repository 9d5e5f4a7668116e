/*
 * Checks the application's message box and the confirmation that can remember its answer. No user
 * is at hand, so a ScopedAnswer replies to the boxes while it exists, either with a fixed button
 * or with a function that may first look at the box or operate it. The remembered answers live in
 * the settings, so a second message object with the same texts finds what the first one stored.
 * The fixture clears the settings before each test for that reason.
 */
#include "foundation/MessageBox.h"
#include "widgets/QxtConfirmationMessage.h"

#include <QApplication>
#include <QCheckBox>
#include <QPushButton>
#include <QSettings>
#include <QTimer>
#include <gtest/gtest.h>

namespace {

using MessageBox::ScopedAnswer;

TEST(ChromaforgeDialog, JoinsInformationAndDetail) {
    struct Case {
        QString information, detail, joined;
    };
    // The detail starts on a new line even when there is no information before it. The percent
    // signs guard against texts being used as patterns: "%1" and "%2" must come through unchanged.
    for (const Case& c :
         {Case{"Info", "", "Info"}, Case{"", "Detail", "\nDetail"}, Case{"50%1.txt", "%2", "50%1.txt\n%2"}})
        EXPECT_EQ(c.joined,
                  ChromaforgeDialog("Text", c.information, nullptr, QMessageBox::Ok, c.detail).informativeText());
}

TEST(ChromaforgeDialog, CarriesNameAndWarningPictureOfTheApplication) {
    const ChromaforgeDialog dialog("Text", {}, nullptr, QMessageBox::Ok);
    EXPECT_EQ(QCoreApplication::applicationName(), dialog.windowTitle());
    EXPECT_EQ(Qt::WindowModal, dialog.windowModality());
    EXPECT_EQ(QSize(106, 60), dialog.iconPixmap().size()); // the edition's
    // The empty list is given its full type to select the constructor that takes the caller's own
    // buttons, which carries a picture of another size.
    EXPECT_EQ(QSize(60, 54), ChromaforgeDialog("Text", {}, QList<QAbstractButton*>(), {}, nullptr).iconPixmap().size());
}

TEST(ChromaforgeDialog, BlocksEveryWindowWhereItHasNoneOfItsOwn) {
    Qt::WindowModality modality = Qt::NonModal;
    const ScopedAnswer answer([&](QMessageBox& box) {
        // The modality is read while the box is executing. Before that it is Qt::WindowModal even
        // without a parent, as the test above shows.
        modality = box.windowModality();
        return QMessageBox::Ok;
    });
    QWidget window;
    for (const auto& [parent, expected] : {std::pair(&window, Qt::WindowModal), {nullptr, Qt::ApplicationModal}}) {
        ChromaforgeDialog("Text", {}, parent, QMessageBox::Ok).exec();
        EXPECT_EQ(expected, modality);
    }
}

TEST(ChromaforgeDialog, TellsWhichOfTheCallersButtonsWasPressed) {
    auto* anyway = new QPushButton("Continue anyway");
    auto* again = new QPushButton("Try again");
    const QList<QAbstractButton*> buttons = {anyway, again};
    // Buttons and roles belong together by position, and exec returns the position of the pressed
    // button, here 1 for again.
    ChromaforgeDialog dialog("Text", {}, buttons, {QMessageBox::RejectRole, QMessageBox::AcceptRole}, nullptr);
    const ScopedAnswer answer([&](QMessageBox& box) {
        again->click();
        return box.result();
    });
    EXPECT_EQ(1, dialog.exec());
    EXPECT_EQ(again, dialog.clickedButton());

    // Two buttons with one role do not match, so neither is added.
    EXPECT_TRUE(ChromaforgeDialog("Text", {}, buttons, {QMessageBox::AcceptRole}, nullptr).buttons().isEmpty());
}

class ConfirmationMessage : public testing::Test {
protected:
    ConfirmationMessage() { QSettings().clear(); }

    static void tick(QMessageBox& box) { box.findChild<QCheckBox*>()->setChecked(true); }
};

TEST_F(ConfirmationMessage, RemembersWhatTheUserAnswersWithTheBoxTicked) {
    struct Case {
        const char* name;
        bool ticked, rememberOnReject;
        QMessageBox::StandardButton answer;
        bool remembered;
    };
    // An answer is kept if the box is ticked and the answer either accepts or is allowed to be
    // remembered on rejection. Each name doubles as the message's text, so the rows do not find
    // each other's answers.
    const Case cases[] = {
        {"not ticked", false, true, QMessageBox::Ok, false},
        {"accepted", true, false, QMessageBox::Ok, true},
        {"rejected", true, false, QMessageBox::Cancel, false},
        {"rejected, to be remembered", true, true, QMessageBox::Cancel, true},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        QxtConfirmationMessage message(c.name, "Information", nullptr, QMessageBox::Ok | QMessageBox::Cancel);
        message.setRememberOnReject(c.rememberOnReject);
        {
            // The inner block ends this answer before the next one is installed for the second
            // message.
            const ScopedAnswer answer([&](QMessageBox& box) {
                if (c.ticked)
                    tick(box);
                return c.answer;
            });
            EXPECT_EQ(c.answer, message.exec());
        }

        // The same texts on another page, with other buttons.
        QxtConfirmationMessage again(c.name, "Information", nullptr, QMessageBox::Close);
        const ScopedAnswer shown(QMessageBox::Close);
        EXPECT_EQ(!c.remembered, again.isGoingToShowAgain());
        // The remembered button comes back without a box, even though this message offers just
        // Close. Where nothing was remembered, the box appears and gets Close.
        EXPECT_EQ(c.remembered ? c.answer : QMessageBox::Close, again.exec());
        again.reset();
        EXPECT_TRUE(again.isGoingToShowAgain());
    }
}

TEST_F(ConfirmationMessage, RemembersNothingWhenClosedByItsFrame) {
    QxtConfirmationMessage message("Text", {}, nullptr, QMessageBox::Ok);
    // No ScopedAnswer exists here, so the box really runs, and the queued function closes it from
    // within.
    QTimer::singleShot(0, &message, [&] {
        tick(message);
        message.close();
    });
    message.exec();
    EXPECT_TRUE(message.isGoingToShowAgain());

    // Now the answer counts. The following exec must return it at once, since a box on the screen
    // would wait with nobody to close it.
    message.done(QMessageBox::Yes); // an answer given by the program
    EXPECT_EQ(QMessageBox::Yes, message.exec());
}

TEST_F(ConfirmationMessage, BelongsToItsTextsOrItsKey) {
    const ScopedAnswer answer([](QMessageBox& box) {
        tick(box);
        return QMessageBox::Ok;
    });
    QxtConfirmationMessage message("Text", {}, nullptr, QMessageBox::Ok);
    message.exec();
    EXPECT_FALSE(message.isGoingToShowAgain());
    // The memory goes by the texts, so a new text makes it a new question.
    message.setText("Another text");
    EXPECT_TRUE(message.isGoingToShowAgain());

    message.setOverrideSettingsKey("My key");
    message.exec();
    // With a key of its own the message keeps its answer whatever its text, and the button is
    // stored as a number under exactly that key.
    message.setText("Text");
    EXPECT_FALSE(message.isGoingToShowAgain());
    EXPECT_EQ(QMessageBox::Ok, QSettings().value("My key").toInt());
}

TEST_F(ConfirmationMessage, SuggestsTheAgreeingButtonUnlessToldOtherwise) {
    QPushButton* suggested = nullptr;
    // Pressing whichever button is the default turns the suggestion into the return value. The box
    // is never ticked, so equal texts in the calls below do not affect one another.
    const ScopedAnswer answer([&](QMessageBox& box) {
        suggested = box.defaultButton();
        return box.standardButton(suggested);
    });
    EXPECT_EQ(QMessageBox::Yes, QxtConfirmationMessage::confirmMessage(nullptr, "Title", "Text"));
    EXPECT_EQ(QMessageBox::No, QxtConfirmationMessage::confirmMessage(
                                   nullptr, "Title", "Text", {}, QMessageBox::Yes | QMessageBox::No, QMessageBox::No));
    EXPECT_EQ(QMessageBox::Ok,
              QxtConfirmationMessage("Text", {}, nullptr, QMessageBox::Ok | QMessageBox::Cancel).exec());
}

} // namespace

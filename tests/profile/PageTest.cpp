/*
 * Drives a profile page through its own buttons and fields, then checks its labels, its messages
 * and the files it leaves. The page sits on a small model from the base fixture: a click reaches
 * the model's createProfile, which starts a real build only if the test has set model.build.
 * Without one, a test ends the creation by hand, with the finish signal or
 * onProfilingThreadFinished. Message boxes are caught by a Messages object, whose take() hands
 * over the texts collected so far, so a check covers all boxes since the previous take(). The
 * later tests compare loaded profiles through the table, the buttons and grabbed pictures.
 */
#include "Fixtures.h"

#include "colour/ProfilesDirectory.h"
#include "colour/RgbColorValue.h"
#include "colour/XYZColorValue.h"
#include "engine/DisplayProfileWrapper.h"
#include "foundation/FileUtility.h"
#include "foundation/SavedFiles.h"
#include "profile/EditProfileList.h"

#include <QFileDialog>
#include <QFileInfo>
#include <QSignalSpy>
#include <QTableWidget>
#include <QTimer>
#include <QWindow>
#include <QtTest>

#include <lcms2.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A display with the colours of sRGB, measured in full. A projector's white segment may add some of its white.
class MeasuredDisplay {
public:
    // Goes through both sets of target patches. Each set is measured and given back to the display
    // object before the next is asked for, and patches keeps them all for the model.
    explicit MeasuredDisplay(double segment = 0) {
        for (const bool second : {false, true}) {
            QList<YKCT::Patch> set;
            EXPECT_TRUE(DisplayProfileWrapper::getDisplayTargetPreview(object, second, set));
            for (YKCT::Patch& patch : set)
                measure(patch, segment);
            EXPECT_TRUE(DisplayProfileWrapper::setDisplayMeasurements(object, _params.get(), set));
            patches += set;
        }
    }
    ~MeasuredDisplay() { DisplayProfileWrapper::releaseDisplayProfileObject(object); }

private:
    // Turns a target colour into the light a screen would give: gamma 2.2 per channel, 120 at full
    // drive, the sRGB matrix, and 0.1 added to X, Y and Z so that black isn't zero. White without
    // a segment gets Y = 120 * (0.2126 + 0.7152 + 0.0722) + 0.1 = 120.1. It returns void because
    // ASSERT_TRUE needs that.
    static void measure(YKCT::Patch& patch, double segment) {
        YKCT::ColorValue* target = nullptr;
        ASSERT_TRUE(patch.targetColor(YK_RGB, target));
        const QVector<double> rgb = target->coordinates();
        // The white segment can add only what the three channels have in common, hence the
        // smallest of them. With a segment of 0.5, white rises to 180 per channel, while pure red
        // has a smallest channel of 0 and stays at 120.
        const double clear = segment * std::pow(*std::min_element(rgb.begin(), rgb.end()) / 255, 2.2);
        const auto light = [&](int channel) { return 120 * (std::pow(rgb[channel] / 255, 2.2) + clear); };
        const double r = light(0), g = light(1), b = light(2);
        patch.addMeasuredColor(IlluminationMode_Emissive,
                               new YKCT::XYZColorValue(0.4124 * r + 0.3576 * g + 0.1805 * b + 0.1,
                                                       0.2126 * r + 0.7152 * g + 0.0722 * b + 0.1,
                                                       0.0193 * r + 0.1192 * g + 0.9505 * b + 0.1));
    }

    // Has to stay declared before the object: members are initialised in the order of their
    // declaration, and the object is created from these parameters.
    const EngineHandle<_YKProfileParams> _params{YKProfileDisplayParamsCreate()};

public:
    _YKDisplayProfileObject* const object = DisplayProfileWrapper::createDisplayProfileObject(_params.get());
    QList<YKCT::Patch> patches;
};

class Page : public ProfileTest {
protected:
    // The page is shown because isVisible() is false for the children of a hidden window. One
    // empty patch is enough for the model to report measured colours.
    Page() {
        page.show();
        model.patches = {YKCT::Patch()};
    }

    // Gives the path of a profile that lies in the same folder as the RGB profile.
    QString ownProfile(const char* name) const {
        return QFileInfo(ProfilesDirectory::getInstance()->getRGBProfilePath()).path() + '/' + name;
    }
    QWidget* shown() const { return page.ui->profileViewStackedWidget->currentWidget(); }

    SmallPage page{model};
};

} // namespace

TEST_F(Page, NamesTheMissingStepWhileNothingCanBeMade) {
    // Checks the label and the button together: the button must be enabled with "Click the button"
    // and disabled with any other words. The QLatin1String makes this a comparison of texts, not
    // of pointers.
    const auto says = [this](const char* words) {
        const bool isReady = page.ui->createProfileButton->isEnabled();
        return page.ui->label_5->text().contains(words) && isReady == (words == QLatin1String("Click the button"));
    };
    EXPECT_TRUE(says("Click the button"));
    model.isComplete = false;
    // The flag is a plain field that tells nobody of its change, so the page has to be notified by
    // this call.
    model.onTestChartInfoUpdated();
    EXPECT_TRUE(says("Measure first."));
    model.isComplete = true;
    model.onTestChartInfoUpdated();
    EXPECT_TRUE(says("Click the button"));
    // The first click takes the only chosen place away, the second brings it back.
    page.ui->userLevelCheckBox->click();
    EXPECT_TRUE(says("Profile Distribution"));
    page.ui->userLevelCheckBox->click();
    EXPECT_TRUE(says("Click the button"));
}

TEST_F(Page, LivesWhileTheProfileIsMade) {
    TestedWorkflow::type = WorkflowType_DisplayProfile;
    MeasuredDisplay display;
    model.patches = display.patches;
    // Holds a reference to the display, which therefore has to outlive the build; the wait further
    // down sees to that.
    model.build = [&display](CreateProfileThread& thread, const QString& path) {
        thread.startBuildingDisplayProfile(display.object, "<CxF/>", path, false);
    };
    // Must listen before the click, as the first signal is already expected when click() returns.
    QSignalSpy lock(&page, &IccProfileView::sgRunProgressTimer);
    page.ui->createProfileButton->click();
    EXPECT_EQ(shown(), page.ui->profileGenPage);
    EXPECT_TRUE(page.ui->cancelProfileButton->isVisible());
    EXPECT_EQ(lock.takeFirst()[0], true);
    EXPECT_FALSE(page.ui->userLevelCheckBox->isEnabled());

    // Counts the passes of the event loop during the build: a timer of 0 ms fires whenever the
    // loop is idle, and a bool adds 1 or 0. If the build blocked the window's thread, ticks would
    // stay 0.
    int ticks = 0;
    QTimer clock;
    QObject::connect(&clock, &QTimer::timeout, [&] { ticks += model.isProfileCreationInProgress(); });
    clock.start(0);
    ASSERT_TRUE(QTest::qWaitFor([this] { return !model.isProfileCreationInProgress(); }, 60000));
    EXPECT_GT(ticks, 0);

    // The first takeFirst() removed the signal that started the timer, so this one reads the
    // signal that followed it.
    EXPECT_EQ(lock.takeFirst()[0], false);
    EXPECT_TRUE(page.ui->userLevelCheckBox->isEnabled());
    EXPECT_EQ(shown(), page.ui->optionsPage);
    EXPECT_TRUE(page.ui->compareProfileButton->isEnabled());
    EXPECT_TRUE(page.gamutButton(0)->isEnabled()); // the new profile's gamut
    EXPECT_TRUE(page.isProfileSaved());
    // Little CMS opens the file as an independent reader. The name comes from the model's default,
    // "Paper".
    cmsHPROFILE profile = cmsOpenProfileFromFile((userFolder + "Paper.icc").toUtf8(), "r");
    ASSERT_TRUE(profile);
    EXPECT_EQ(cmsGetDeviceClass(profile), cmsSigDisplayClass);
    cmsCloseProfile(profile);
}

// The display was measured with a profile of its own, so what fails is saving the one that its user wants.
TEST_F(Page, TellsAFullDiskFromADisplayThatNeedsTables) {
    // Half a segment makes white 180 per channel where the primaries add up to 120. A matrix
    // profile can only add its channels, so it can't describe this display, but tables can.
    const MeasuredDisplay projector(0.5);
    // Builds to the end and returns the error text, empty after a success. wait() has to come
    // before getLastError(), and also before the parameters are released on return.
    const auto errorOf = [&](int type, const QString& path) {
        const EngineHandle<_YKProfileParams> params(YKProfileDisplayParamsCreate());
        YKProfileDisplayParamsSetProfileType(params.get(), type);
        EXPECT_TRUE(DisplayProfileWrapper::setDisplayParameters(projector.object, params.get()));
        CreateProfileThread thread(WorkflowType_ProjectorProfile);
        thread.startBuildingDisplayProfile(projector.object, "<CxF/>", path, true);
        thread.wait();
        return thread.getLastError();
    };
    constexpr int tables = 0, matrix = 1;
    EXPECT_EQ(errorOf(tables, userFolder + "Projector.icc"), "");
    EXPECT_TRUE(errorOf(matrix, userFolder + "Projector.icc").contains("choose a table-based profile"));
    // The type is the one that has just succeeded; only the folder is missing. So the message must
    // come from saving and not from the display.
    EXPECT_TRUE(errorOf(tables, userFolder + "gone/Projector.icc").contains("may be full"));
}

TEST_F(Page, SaysWhyThereIsNoProfile) {
    // The first three statuses have texts of their own, which win over the error that comes with
    // the signal. Status 2 has none, so the page shows that error itself, "Out of paper".
    const struct {
        int status;
        const char* reason;
    } cases[] = {
        {127, "There is too much variation between identical patches."},
        {129, "The test chart is missing the white patch."},
        {131, "The test chart's white patch is darker than the target's black patch."},
        {2, "Out of paper"},
    };
    Messages messages;
    for (const auto& [status, reason] : cases) {
        page.ui->createProfileButton->click();
        // Emitted by hand: model.build is empty here, so the test decides how the creation ends.
        emit model.sgProfileCreationFinish(false, "Out of paper", status);
        EXPECT_THAT(messages.take(), ElementsAre(QString("Error creating profile.\n\n") + reason));
        EXPECT_EQ(shown(), page.ui->profileNotGenPage);
        EXPECT_TRUE(page.ui->createProfileButton->isVisible());
        // Closes the creation that the click began, so that the next case starts from rest, and
        // then drops whatever messages this has caused.
        model.onProfilingThreadFinished(false, YK_STOPPED);
        messages.take();
    }
}

TEST_F(Page, AsksBeforeItReplacesAProfile) {
    // The content doesn't matter, as it is the existing name that raises the question.
    write(userFolder + "Paper.icc", "old");
    {
        // Lives in a block of its own, so that the object answering No is gone before the one
        // answering Yes is made.
        Messages messages(QMessageBox::No);
        page.ui->createProfileButton->click();
        EXPECT_THAT(messages.take(), ElementsAre("<Paper> already exists.\nOverwite?"));
        EXPECT_FALSE(model.isProfileCreationInProgress());
        // After a No the name is selected, ready to be typed over.
        EXPECT_EQ(page.ui->profileNameLineEdit->selectedText(), "Paper");
    }
    Messages messages(QMessageBox::Yes);
    page.ui->createProfileButton->click();
    EXPECT_TRUE(model.isProfileCreationInProgress());
}

// And makes none under another name than the field shows.
TEST_F(Page, TakesOnlyNamesThatFilesCanHave) {
    Messages messages;
    QLineEdit* const field = page.ui->profileNameLineEdit;
    // Types with key events as a user does. QLineEdit::setText would not emit textEdited, so a
    // page that listens to it would miss the change.
    const auto type = [field](const char* name) {
        field->selectAll();
        field->del();
        QTest::keyClicks(field, name);
    };
    const auto enter = [=](const char* name) {
        type(name);
        QTest::keyClick(field, Qt::Key_Return);
    };
    type("D50/80");
    EXPECT_FALSE(page.ui->createProfileButton->isEnabled());
    EXPECT_TRUE(page.ui->label_5->text().contains("illegal characters"));
    // Called directly because a click on a disabled button does nothing. The method has to refuse
    // the name by itself, with one message.
    page.onCreateAndSaveProfile();
    EXPECT_FALSE(model.isProfileCreationInProgress());
    EXPECT_EQ(messages.take().size(), 1);
    enter("../x");
    EXPECT_EQ(messages.take().size(), 1);
    // A refused name must not reach the model, which keeps its former one.
    EXPECT_EQ(model.name, "Paper");
    type("D50 80");
    EXPECT_TRUE(page.ui->createProfileButton->isEnabled());
    // The field has had no Return and has not lost the focus since the typing, so the name must be
    // fetched from it when the creation starts.
    page.onCreateAndSaveProfile(); // without leaving the field before
    EXPECT_EQ(model.name, "D50 80");
    model.onProfilingThreadFinished(false, YK_STOPPED);
    messages.take();
    enter("");
    page.ui->createProfileButton->click();
    // Exactly one message for both steps: leaving the field empty is accepted silently, and only
    // the attempt to create complains.
    EXPECT_THAT(messages.take(), ElementsAre("Profile file name is missing."));
    EXPECT_FALSE(model.isProfileCreationInProgress());
}

TEST_F(Page, OffersOnlyFoldersThatCanBeWritten) {
    QDir(userFolder).removeRecursively();
    // userFolder ends with a slash, which chopped(1) removes. A plain file of that name keeps
    // anyone from making the folder again.
    write(QString(userFolder).chopped(1), "a file in the folder's place");
    // Shown anew so that the page meets the changed folder.
    page.hide();
    page.show();
    EXPECT_FALSE(page.ui->userLevelCheckBox->isEnabled());
    EXPECT_TRUE(page.ui->userLevelWarning->isVisible());
    EXPECT_FALSE(page.ui->createProfileButton->isEnabled());
    page.showDisplayControls(true); // displays want a place
    // With the user's folder out of reach, the page has to tick the system's by itself.
    EXPECT_TRUE(page.ui->systemLevelCheckBox->isChecked());
    EXPECT_TRUE(page.ui->createProfileButton->isEnabled());
    // Clears the way, or later tests couldn't make their folder.
    QFile::remove(QString(userFolder).chopped(1));
}

// --- Comparing profiles

TEST_F(Page, ComparesFourProfiles) {
    auto& list = page.profileList();
    auto* const table = list.findChild<QTableWidget*>();
    // Column 1 holds the file names, column 0 the widget with the check box.
    const auto names = [table] {
        QStringList names;
        for (int row = 0; row < table->rowCount(); ++row)
            names += table->item(row, 1)->text();
        return names;
    };
    const auto press = [&list](const char* button) { list.findChild<QPushButton*>(button)->click(); };
    // The file dialog is modal and blocks press() until it closes. The timer therefore has to be
    // queued first: it fires inside the dialog's own event loop, picks the file and accepts.
    const auto add = [&](const char* name) {
        QTimer::singleShot(0, &list, [path = ownProfile(name)] {
            auto* dialog = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
            ASSERT_TRUE(dialog);
            dialog->selectFile(path);
            // accept() is protected in QFileDialog but public in QDialog. It is virtual, so the
            // file dialog's own version still runs.
            static_cast<QDialog*>(dialog)->accept();
        });
        press("_btnAddGamut");
    };
    Messages messages;

    // The first profile comes by way of the model, as a finished or loaded one does, the others by
    // the list's own button.
    model.loadProfile(ownProfile("sRGB-Profile.icc"));
    add("CMYK-Profile.icc");
    add("CMYK_1-Profile.icc");
    EXPECT_THAT(names(), ElementsAre("sRGB-Profile.icc", "CMYK-Profile.icc", "CMYK_1-Profile.icc"));

    // A place that has become free goes to the next profile.
    press("_btnDeleteGamut");
    EXPECT_THAT(messages.take(), ElementsAre("Select a profile to delete."));
    table->setCurrentCell(1, 1);
    press("_btnDeleteGamut");
    EXPECT_FALSE(page.gamutButton(1)->isEnabled());
    add("CMYK_2-Profile.icc");
    // The new profile stands in the middle, where the deleted one was, and not at the end.
    EXPECT_THAT(names(), ElementsAre("sRGB-Profile.icc", "CMYK_2-Profile.icc", "CMYK_1-Profile.icc"));

    add("CMYK_3-Profile.icc");
    // Nothing has been said since the deletion, so the fourth profile was still accepted.
    EXPECT_THAT(messages.take(), IsEmpty());
    add("CMYK_4-Profile.icc");
    EXPECT_THAT(messages.take(), ElementsAre("4 profiles are allowed to load. Delete profiles before loading."));
    model.loadProfile(ownProfile("sRGB-Profile.icc"));
    EXPECT_THAT(messages.take(),
                ElementsAre("At most 4 profiles are allowed to load: delete profiles before loading."));

    // The box in the table and the button on the page are one switch.
    auto* const box = table->cellWidget(2, 0)->findChild<QCheckBox*>();
    const auto picture = [this] { return page.ui->gamutWidget->grab().toImage(); };
    page.showDisplayControls(false); // the gamut
    // Pictures are compared from here on, so the window must really be on the screen first.
    ASSERT_TRUE(QTest::qWaitFor([this] { return page.windowHandle()->isExposed(); }));
    const QImage all = picture();
    box->click();
    EXPECT_FALSE(page.gamutButton(2)->isChecked());
    EXPECT_NE(picture(), all);
    page.gamutButton(2)->click();
    EXPECT_TRUE(box->isChecked());

    // A new workflow empties the comparison and takes the page back to its start.
    model.setWorkflowType();
    EXPECT_THAT(names(), IsEmpty());
    EXPECT_FALSE(page.gamutButton(0)->isEnabled());
    EXPECT_EQ(shown(), page.ui->profileNotGenPage);
}

TEST_F(Page, ComparedProfilesAreShownAsTheyAreByNow) {
    const QString chosen = userFolder + "Chosen.icc";
    // Puts another profile's content under the same path, as a program that saves over its file
    // would do.
    const auto put = [&](const char* name) {
        QFile file(ownProfile(name));
        ASSERT_TRUE(file.open(QFile::ReadOnly));
        ASSERT_EQ(FileUtility::replaceFile(chosen, file.readAll()), FileUtility::Replaced);
    };
    const auto picture = [this] { return page.ui->gamutWidget->grab().toImage(); };
    const auto* const table = page.profileList().findChild<QTableWidget*>();
    put("CMYK-Profile.icc");
    model.loadProfile(chosen);
    page.showDisplayControls(false); // the gamut
    ASSERT_TRUE(QTest::qWaitFor([this] { return page.windowHandle()->isExposed(); }));
    const QImage small = picture();
    put("sRGB-Profile.icc");
    // Sent by hand, to tell the page that files have changed.
    emit SavedFiles::instance()->changed();
    const QImage large = picture();
    EXPECT_NE(large, small);
    // Loading the file afresh must give the same picture as the refresh did, which shows that
    // nothing of the old profile was left in it.
    ASSERT_TRUE(page.loadNewProfile(chosen, true));
    EXPECT_EQ(picture(), large);

    // The entry must follow its file to the new name, in the table as well as in the button's
    // tooltip.
    ASSERT_TRUE(QFile::rename(chosen, userFolder + "Renamed.icc"));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(table->item(0, 1)->text(), "Renamed.icc");
    EXPECT_EQ(page.gamutButton(0)->toolTip(), "Renamed.icc");

    // A file that no longer holds a profile loses its place altogether.
    write(userFolder + "Renamed.icc", "no profile");
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(table->rowCount(), 0);
    EXPECT_FALSE(page.gamutButton(0)->isEnabled());
    QFile::remove(userFolder + "Renamed.icc");
}

/*
 * Operates the widgets in which a user picks a display, primaries, a kind of profile or a white
 * point, and watches the signals and options that result. The display tests share the
 * DisplaySelector singleton, which is filled before a chooser is shown and emptied by the
 * fixture's destructor. The settings tests use a page on top of a model that writes to the options
 * of the workflow fixture. The other tests need no workflow and work on a single widget.
 */
#include "Program.h"

#include "display/options/CustomWhitePointDialog.h"
#include "display/options/DisplayNameButtonWidget.h"
#include "display/options/DisplayProfileSettingsModel.h"
#include "display/options/DisplayProfileSettingsView.h"
#include "display/options/MultipleDisplaySelectorWidget.h"
#include "display/options/RGBPrimariesWidget.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplaySelector.h"

#include <QCheckBox>
#include <QDialogButtonBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QToolButton>

namespace {

// --- Which display

class Chooser : public DisplayWorkflowTest {
protected:
    static DisplayInfo display(int id, const QString& name, bool isPrimary = false) {
        DisplayInfo info;
        info.displayId = id;
        info.displayName = name;
        info.isPrimary = isPrimary;
        return info;
    }
    // An index of -1 stands for no display in use yet, so a chooser shown after this has to decide
    // by itself.
    void connectDisplays(const QList<DisplayInfo>& displays) {
        WorkflowSettings::getInstance(); // all makers' displays
        begin(WorkflowType_ProjectorProfile);
        DisplaySelector::getInstance()->setDisplayList(displays);
        DisplaySelector::getInstance()->setCurrentDisplayIndex(-1);
    }
    // The selector outlives the test, so displays left in it would still be there for the next
    // one.
    ~Chooser() override {
        DisplaySelector::getInstance()->setDisplayList({});
        DisplaySelector::getInstance()->setCurrentDisplayIndex(-1);
    }
};

TEST_F(Chooser, ChoosesThePrimaryDisplayAndThenTheOneInUse) {
    connectDisplays({display(0, "Left"), display(1, "Studio", true)});
    MultipleDisplaySelectorWidget chooser;
    QSignalSpy selected(&chooser, &MultipleDisplaySelectorWidget::displaySelected);
    // Removes the oldest signal from the spy as it reads it. Each call therefore gives the next
    // selection, and sizes checked later count only those not read yet.
    const auto name = [&] { return selected.takeFirst()[0].value<DisplayInfo>().displayName; };
    chooser.show();
    EXPECT_TRUE(selected.isEmpty()); // the page around it isn't complete yet
    QCoreApplication::processEvents();
    ASSERT_EQ(selected.size(), 1);
    EXPECT_EQ(name(), "Studio");

    const QList<QToolButton*> tiles = chooser.findChildren<QToolButton*>();
    ASSERT_EQ(tiles.size(), 2);
    QTest::mouseClick(tiles[0], Qt::LeftButton);
    QTest::mouseClick(tiles[0], Qt::LeftButton); // tells it again
    ASSERT_EQ(selected.size(), 2);
    EXPECT_EQ(name(), "Left");
    EXPECT_EQ(name(), "Left");
    EXPECT_TRUE(tiles[0]->isChecked());
    EXPECT_EQ(DisplaySelector::getInstance()->getCurrentDisplayIndex(), 0);

    // Display 0 is in use by now, so showing the chooser again selects that one and not the
    // primary display, as it did the first time.
    chooser.hide();
    chooser.show();
    QCoreApplication::processEvents();
    EXPECT_EQ(name(), "Left");
}

TEST_F(Chooser, WaitsForTheDisplayThatWasMeasured) {
    connectDisplays({display(0, "Left"), display(1, "Studio", true)});
    MultipleDisplaySelectorWidget chooser;
    // With this answer the chooser holds on to a display that is gone instead of moving to one
    // that is there.
    chooser.waitsForDisplay = [] { return true; };
    const auto current = [&] {
        chooser.hide();
        chooser.show();
        QCoreApplication::processEvents();
        return DisplaySelector::getInstance()->getCurrentDisplayIndex();
    };
    EXPECT_EQ(current(), 1) << "there is none yet: an earlier file doesn't say which one was measured";
    // Display 1 disappears and the one that is left is primary, yet the index has to stay at 1.
    DisplaySelector::getInstance()->setDisplayList({display(0, "Left", true)});
    EXPECT_EQ(current(), 1);

    auto* const other = chooser.findChild<QToolButton*>();
    QTest::mouseClick(other, Qt::LeftButton);
    EXPECT_TRUE(other->isChecked());
    // This changes the index without the chooser, which is why showCurrentDisplay is called next.
    // Display 1 isn't in the list, so the tile of display 0 has to lose its check mark.
    DisplaySelector::getInstance()->setCurrentDisplayIndex(1); // the user keeps the readings
    chooser.showCurrentDisplay();
    EXPECT_FALSE(other->isChecked());
}

TEST_F(Chooser, SaysWhenThereIsNoDisplay) {
    begin(WorkflowType_DisplayProfile);
    // The list isn't empty, but this workflow passes over its only display. That has to count as
    // having none.
    DisplaySelector::getInstance()->setDisplayList({display(0, "Of another maker", true)});
    MultipleDisplaySelectorWidget chooser;
    QSignalSpy selected(&chooser, &MultipleDisplaySelectorWidget::displaySelected);
    QSignalSpy none(&chooser, &MultipleDisplaySelectorWidget::noDisplaysFound);
    chooser.show();
    QCoreApplication::processEvents();
    EXPECT_EQ(none.size(), 1);
    EXPECT_TRUE(selected.isEmpty());
    EXPECT_TRUE(find<QLabel>(chooser, "noDisplaysLabel")->isVisible());
}

// --- Which primaries

TEST(Primaries, AreTheSameInBothDiagrams) {
    RGBPrimariesWidget editor;
    double u = 0, v = 0, x = 0, y = 0;
    EXPECT_FALSE(editor.redUVPrime(u, v)); // AdobeRGB has no custom ones
    editor.setRgbColorSpace(RGBPrimaries_Custom_xy);
    ASSERT_TRUE(editor.redUVPrime(u, v));
    // A red of x 0.64, y 0.33 gives these values: the divisor is -2 * 0.64 + 12 * 0.33 + 3 = 5.68,
    // so u' is 4 * 0.64 / 5.68 = 0.451 and v' is 9 * 0.33 / 5.68 = 0.523.
    EXPECT_NEAR(u, 0.451, 5e-4);
    EXPECT_NEAR(v, 0.523, 5e-4);

    RGBPrimaries custom(RGBPrimaries_Custom_uv);
    // The colours are given as x and y although the type is the one for u'v', and greenxy has to
    // return them within the tolerances below.
    custom.setCustomColor({0.7, 0.29}, {0.2, 0.7}, {0.14, 0.05});
    editor.updateView(&custom);
    ASSERT_TRUE(editor.greenxy(x, y));
    EXPECT_NEAR(x, 0.2, 2e-3);
    EXPECT_NEAR(y, 0.7, 5e-3);
}

// --- What kind of profile

class Settings : public DisplayWorkflowTest {
protected:
    // The page holds a pointer to the model, so the model is declared first: it is built before
    // the page and destroyed after it.
    DisplayProfileSettingsModel model{options};
    DisplayProfileSettingsView page{&model};
    const QTemporaryDir folder;
};

TEST_F(Settings, AreTheDefaultsUntilTheUserWantsOthers) {
    model.setDefaults();
    page.show();
    auto* const version = find<QComboBox>(page, "cbProfileVersion");
    auto* const type = find<QComboBox>(page, "cbProfileType");
    EXPECT_FALSE(version->isEnabled());
    EXPECT_EQ(version->currentData().toInt(), IccProfileVersion_4);
    EXPECT_EQ(type->currentData().toInt(), DisplayProfileType_Matrix);

    // Set by hand, so that choosing another kind of profile below has something to undo.
    options._profileBuilt = true;
    find<QCheckBox>(page, "useDefaultsCheckBox")->click();
    ASSERT_TRUE(version->isEnabled());
    // Created after the click on the check box, so that it records only what the choice of a
    // version marks.
    StepMarks marks(page);
    choose(version, version->itemText(version->findData(IccProfileVersion_2)));
    EXPECT_EQ(marks, (QList<QPair<eWorkflowStep, bool>>{{WorkflowStep_IccDisplayProfile, false}}));
    choose(type, type->itemText(type->findData(DisplayProfileType_Table)));
    EXPECT_EQ(options._profileVersion, IccProfileVersion_2);
    EXPECT_FALSE(options._profileBuilt); // that was another kind
    options.reset(WorkflowType_DisplayProfile);
    EXPECT_EQ(options._profileType, DisplayProfileType_Table); // remembered

    find<QCheckBox>(page, "useDefaultsCheckBox")->click();
    EXPECT_EQ(options._profileVersion, IccProfileVersion_4);
}

TEST_F(Settings, SurviveSavingAndLoading) {
    const QString path = folder.filePath("Print shop.dpsf");
    model.setProfileVersion(IccProfileVersion_2);
    model.setProfileType(DisplayProfileType_Table);
    ASSERT_TRUE(model.saveProfileSettingsToFile(path));
    // Moves the options away from what was saved; what is found after loading must then come from
    // the file.
    model.setDefaults();
    answer = QMessageBox::No; // not into the assets
    page.onLoadInDisplayProfileSettingsPage(path);
    EXPECT_EQ(options._profileVersion, IccProfileVersion_2);
    EXPECT_EQ(options._profileType, DisplayProfileType_Table);
    EXPECT_FALSE(options._useDefaults);
    EXPECT_EQ(find<QLabel>(page, "displayProfileSettingsTitleLabel")->text(), "Print shop");

    page.onLoadInDisplayProfileSettingsPage(folder.filePath("none.dpsf"));
    EXPECT_EQ(messages.last(), "Cannot load display profile settings file.");
    EXPECT_EQ(options._profileVersion, IccProfileVersion_2);
    model.setDefaults();
}

// --- Small ones

TEST(CustomWhitePoint, ComesAsTemperatureOrAsxy) {
    CustomWhitePointDialog dialog;
    QSignalSpy temperature(&dialog, qOverload<int>(&CustomWhitePointDialog::sgSetCustomWhitePoint));
    QSignalSpy xy(&dialog, qOverload<double, double>(&CustomWhitePointDialog::sgSetCustomWhitePoint));
    dialog.open();
    dialog.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok)->click();
    ASSERT_EQ(temperature.size(), 1);
    EXPECT_EQ(temperature[0][0], 5502);
    // The result stays 0 even after Ok. The choice arrives through the signal, so callers can't go
    // by the result.
    EXPECT_EQ(dialog.result(), 0);

    dialog.open();
    dialog.findChild<QRadioButton*>("rbXy")->click();
    // Only y is edited. The x that is expected below, 0.332, is the one the dialog already had.
    dialog.findChild<QLineEdit*>("lEditY")->setText("0.35");
    dialog.accept();
    ASSERT_EQ(xy.size(), 1);
    EXPECT_EQ(xy[0][0], 0.332);
    EXPECT_EQ(xy[0][1], 0.35);
}

TEST(DisplayNameButton, PassesAClickOnOnce) {
    DisplayNameButtonWidget button;
    button.setDisplayName("Studio");
    button.show();
    // Renders the widget, so that its painting runs in the test too.
    button.grab();
    EXPECT_EQ(button.findChild<QLabel*>()->text(), "Studio");
    QSignalSpy clicked(&button, &QAbstractButton::clicked);
    // The click goes to the button inside, and the outer widget has to emit clicked for it exactly
    // once.
    QTest::mouseClick(button.findChild<QPushButton*>(), Qt::LeftButton);
    EXPECT_EQ(clicked.size(), 1);
}

} // namespace

/*
 * Tests how colours and pictures get into a display patch set and what that costs the user, with
 * real widgets, files and profiles. Dropped data or image files go through the drop areas and
 * views into the models and the shared measurements; the tests then read the result back from
 * labels, stored patches, recorded messages and step marks. The page, its model and the tests work
 * on the same options and measurements, so a change in one shows in the others. Several tests
 * alter a file or the display's profile between hiding and showing the page, because showing is
 * when the page must cope with what changed.
 */
#include "Program.h"

#include "colour/PatchFingerprint.h"
#include "colour/ProfilesDirectory.h"
#include "colour/RgbColorValue.h"
#include "display/options/DisplayPatchSetModel.h"
#include "display/options/DisplayPatchSetView.h"
#include "engine/RefraxSDKWrapper.h"
#include "patches/DropAreaWidget.h"
#include "patches/ImagePatchSet.h"
#include "patches/SpotColorPatchSet.h"
#include "records/DisplayProfileUtil.h"
#include "support/DisplayProfile.h"

#include <refrax/colour.h>
#include <refrax/profile.h>

#include <QApplication>
#include <QColorSpace>
#include <QGraphicsItem>
#include <QGraphicsView>
#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <gmock/gmock.h>
#include <sys/stat.h>

using testing::ElementsAre;

namespace {

// Serialises one Lab colour into the bytes that a colour drag carries. The copied buffer belongs
// to the caller, so it goes into the QByteArray before it is freed, and the colour is released
// separately.
QByteArray colourData() {
    const double values[] = {50, 10, -10};
    _YKColor* const color = YKColorCreate(values, 3, YK_LAB, 0);
    std::size_t size = 0;
    void* const bytes = YKColorArrayCopyData(&color, 1, &size);
    const QByteArray data(static_cast<const char*>(bytes), int(size));
    std::free(bytes);
    YKColorRelease(color);
    return data;
}

// --- The drop area

class DropArea : public testing::Test {
protected:
    DropArea() {
        // Both folders already exist here, since members are built before this body runs. Pointing
        // TMPDIR at one of them makes it the temporary directory for the code under test, while
        // files in the other count as the user's own.
        qputenv("TMPDIR", temporary.path().toLocal8Bit());
        QObject::connect(&area, &DropAreaWidget::filesDropped, [this](QStringList& list) { files = list; });
        QObject::connect(&area, &DropAreaWidget::colorsDropped, [this](auto& colors) { colorCount = colors.size(); });
    }

    ~DropArea() override { qunsetenv("TMPDIR"); }

    // The file is closed when the local QFile goes out of scope, so the content is on disk by the
    // time the returned path is dropped.
    static QString write(const QString& path, const QByteArray& content) {
        QFile file(path);
        EXPECT_TRUE(file.open(QFile::WriteOnly));
        file.write(content);
        return path;
    }

    const QTemporaryDir temporary, own;
    DropAreaWidget area;
    QStringList files;
    // Stays at -1 until the colour signal arrives, which tells "no signal" from "a signal with no
    // colours", which gives 0.
    int colorCount = -1;
};

TEST_F(DropArea, TellsFilesFromColours) {
    drop(area, "file:///home/u/My%20Scan.cxf");
    // The URL must come out as a local path with %20 decoded to a space, and the colour signal
    // must stay silent.
    EXPECT_THAT(files, ElementsAre("/home/u/My Scan.cxf"));
    EXPECT_EQ(colorCount, -1);

    drop(area, [](QMimeData& data) { data.setData(CocoaDrag::COLOR_MIME_TYPE, colourData()); });
    EXPECT_EQ(colorCount, 1);
}

// Colours may come as the path of a temporary file, which goes then. The user's own files never do.
TEST_F(DropArea, RemovesOnlyTemporaryColourFiles) {
    const QString colours = write(own.filePath("colours.bin"), colourData());
    const QString link = temporary.filePath("link-to-colours.bin");
    QFile::link(colours, link);
    // Opening a pipe for reading blocks until somebody opens it for writing, and nobody does here.
    // A drop area that tried would hang the test instead of failing it.
    const QString pipe = temporary.filePath("pipe"); // whoever reads it waits for ever
    ASSERT_EQ(mkfifo(qPrintable(pipe), 0600), 0);
    // Only a regular file inside the temporary folder that did yield colours may vanish. The link
    // lies in that folder too but leads to the user's file, so it counts as the user's.
    struct {
        QString path;
        int colors;
        bool stays;
    } const cases[] = {{write(temporary.filePath("dropped.bin"), colourData()), 1, false},
                       {write(temporary.filePath("no-colours.bin"), "text"), 0, true},
                       {colours, 1, true},
                       {link, 1, true},
                       {pipe, 0, true}};
    for (const auto& its : cases) {
        SCOPED_TRACE(its.path.toStdString());
        drop(area, [&](QMimeData& data) { data.setText(its.path); });
        // The count is not reset between cases, so the 0 expected after a 1 shows that a new
        // signal came with an empty list.
        EXPECT_EQ(colorCount, its.colors);
        // For a link, exists() asks about its target. The link case therefore passes only if both
        // the link and the user's file behind it are still there.
        EXPECT_EQ(QFile::exists(its.path), its.stays);
    }
}

// --- Patches as tiles

YKCT::Patch grey(double value) {
    YKCT::Patch patch;
    patch.addTargetColor(new YKCT::RgbColorValue(value, value, value));
    return patch;
}

// Four patches go in and three tiles come out: the one without a colour gets neither a tile nor a
// gap, so the others stand in one row at 0, 3333 and 6666.
TEST(PatchTiles, FillTheSquareWithoutGaps) {
    BasePatchSetModel model;
    GenericPatchSetView view(&model);
    const auto places = [&] {
        QList<QPointF> points;
        for (const QGraphicsItem* tile : view.findChild<QGraphicsView*>()->items())
            points.append(tile->pos());
        // The view lists its items by stacking order, not by place. Sorting by row and then by
        // column makes the comparison independent of that.
        std::sort(points.begin(), points.end(),
                  [](const QPointF& a, const QPointF& b) { return std::pair(a.y(), a.x()) < std::pair(b.y(), b.x()); });
        return points;
    };
    YKCT::PatchList_t patches{grey(0), YKCT::Patch(), grey(100), grey(200)}; // the second has no colour
    model.setPatches(patches, "Greys");
    EXPECT_THAT(places(), ElementsAre(QPointF(0, 0), QPointF(3333, 0), QPointF(6666, 0)));
    model.clearPatchSet(true);
    EXPECT_TRUE(places().isEmpty());
}

// --- The page

class PatchSetPage : public DisplayWorkflowTest {
protected:
    PatchSetPage() { page.resize(1000, 700); }

    // Returns the label's text as it stands, so tests use it for titles and file names as well as
    // for numbers.
    QString count(const char* label) { return find<QLabel>(page, label)->text(); }
    // Hue changes with x (0 to 318) and saturation and brightness with y, which gives far more
    // colours than the 20 that are extracted. The inner dot and the upper-case extension in the
    // name must not hinder loading or be lost from the file name label.
    QString picture() {
        const QString path = folder.filePath("Garden.party.PNG");
        QImage image(160, 90, QImage::Format_RGB32);
        for (int x = 0; x < image.width(); ++x)
            for (int y = 0; y < image.height(); ++y)
                image.setPixelColor(x, y, QColor::fromHsv(x * 2, 100 + y, 250 - y));
        EXPECT_TRUE(image.save(path));
        return path;
    }
    // Calls the view's slot directly, as if the drop area had just reported the file. The picture
    // is written anew to the same path each time.
    void loadPicture() {
        QStringList files{picture()};
        page.findChild<ImagePatchSetView*>()->on__imgDropAreaWidget_filesDropped(files);
    }

    // The page keeps to this model, so the model is declared first and destroyed after it. The
    // folder is declared last and so is deleted first, while page and model still exist.
    DisplayPatchSetModel model{options, measurements};
    DisplayPatchSetView page{&model};
    const QTemporaryDir folder;
};

TEST_F(PatchSetPage, OffersThreeSizes) {
    page.show();
    QSignalSpy info(&page, &DisplayPatchSetView::sgUpdateMetaInfo);
    // Starting from 0 means that even the smallest size must have patches; after that each size
    // must have more than the one before.
    int former = 0;
    for (const char* size : {"Small", "Medium", "Large"}) {
        choose(find<QComboBox>(page, "_defaultOptimizationPatchesComboBox"), size);
        const int patches = count("_defaultOptimizationPatchesLabel").toInt();
        EXPECT_GT(patches, former) << size;
        EXPECT_EQ(info.last()[0], QString::number(patches));
        former = patches;
    }
    // OnlyAnotherSizeCostsTheMeasurementsAndTheProfile expects that choosing "Small" changes
    // nothing, so a choice that outlasts this test has to be that one.
    choose(find<QComboBox>(page, "_defaultOptimizationPatchesComboBox"), "Small");
}

TEST_F(PatchSetPage, ShowsOneSelectionOfThePatchesThatFillsItsPlace) {
    // Lower than the 700 pixels that the fixture sets, so that the patches have to fit into less
    // height.
    page.resize(1000, 530);
    page.show();
    const QStringList buttons{"_allBtn", "_genBtn", "_spotBtn", "_imgBtn"};
    for (const QString& chosen : buttons) {
        SCOPED_TRACE(chosen.toStdString());
        QTest::mouseClick(find<QWidget>(page, chosen.toLatin1()), Qt::LeftButton);
        for (const QString& button : buttons)
            EXPECT_EQ(find<QAbstractButton>(page, button.toLatin1())->isChecked(), button == chosen);
        for (const QGraphicsView* const view : page.findChildren<QGraphicsView*>()) {
            if (!view->isVisible())
                continue;
            // Maps the scene to viewport pixels to see how much room the patches really take. One
            // pixel of overlap on each side allows for rounding. In a viewport 200 pixels high
            // they must be more than 180 high and can be at most 202.
            const QRect patches = view->mapFromScene(view->sceneRect()).boundingRect();
            const QRect place = view->viewport()->rect();
            EXPECT_TRUE(place.adjusted(-1, -1, 1, 1).contains(patches));
            EXPECT_GT(patches.height(), place.height() * 0.9);
        }
    }
}

TEST_F(PatchSetPage, APicturesColoursCostTheMeasurementsAndCanBeRemoved) {
    page.show();
    // Measured before the picture is loaded, so that there is something for the new colours to
    // invalidate.
    measure(measurements);
    EXPECT_TRUE(model.hasMeasuredColor());
    loadPicture();
    EXPECT_TRUE(messages.isEmpty());
    EXPECT_FALSE(model.hasMeasuredColor());
    EXPECT_EQ(count("_lblImageColorTotal"), "20");
    for (const YKCT::Patch& patch : measurements.getDisplayPatches(DisplayPatchType_ImageExtracted)) {
        YKCT::ColorValue* rgb = nullptr;
        ASSERT_TRUE(patch.targetColor(YK_RGB, rgb)); // what the display is to show
    }
    EXPECT_EQ(options._extractedImagePath.path(), folder.filePath("Garden.party.PNG"));

    QTest::mouseClick(find<QWidget>(page, "_removeImgBtn"), Qt::LeftButton);
    EXPECT_EQ(count("_lblImageColorTotal"), "0");
    EXPECT_TRUE(options._extractedImagePath.isEmpty());
}

TEST_F(PatchSetPage, OnlyAnotherSizeCostsTheMeasurementsAndTheProfile) {
    page.show();
    measure(measurements);
    // Created after measuring, so it records only what the choices below cause.
    StepMarks marks(page);
    auto* const sizes = find<QComboBox>(page, "_defaultOptimizationPatchesComboBox");
    // Choosing the size that is already in force must not count as a change: the measurements stay
    // and no step is marked.
    choose(sizes, "Small");
    EXPECT_TRUE(model.hasMeasuredColor());
    EXPECT_TRUE(marks.isEmpty());
    choose(sizes, "Medium");
    EXPECT_FALSE(model.hasMeasuredColor());
    EXPECT_THAT(marks, ElementsAre(QPair(WorkflowStep_DisplayMeasurement, false),
                                   QPair(WorkflowStep_IccDisplayProfile, false)));
    choose(sizes, "Small");
}

TEST_F(PatchSetPage, LoadsPatchSetsForProjectorsToo) {
    begin(WorkflowType_ProjectorProfile);
    bool isAsking = false;
    // The import call blocks while its dialog is open, so the check is queued beforehand and runs
    // in the dialog's own event loop, where it closes the dialog and lets the call return.
    QTimer::singleShot(0, [&] {
        if (QWidget* const dialog = QApplication::activeModalWidget()) {
            isAsking = true;
            dialog->close();
        }
    });
    page.onImportButtonPressed(WorkflowStep_DisplayPatchSet);
    // Runs the timer if no dialog came up. Otherwise it could fire after the test and write to a
    // local variable that is gone.
    QCoreApplication::processEvents();
    EXPECT_TRUE(isAsking);
}

// Tries six changes at each of two selections. With measurements present, each change must ask
// exactly once, and after the refusal nothing may differ.
TEST_F(PatchSetPage, NoChangesNothing) {
    const auto spots = [this] {
        drop(*find<QWidget>(page, "_spotDropAreaWidget"),
             [](QMimeData& data) { data.setData(CocoaDrag::COLOR_MIME_TYPE, colourData()); });
    };
    const auto remove = [this](const char* button) { find<QAbstractButton>(page, button)->click(); };
    const QString set = folder.filePath("Office.dptf");
    page.show();
    ASSERT_TRUE(model.savePatchSet(set));
    // Joins the saved patch set, the texts on the page and whether there are measurements, so a
    // change in the data, the display or the measured state shows up as a differing line.
    const auto state = [&] {
        const QString path = folder.filePath("state.dptf");
        EXPECT_TRUE(model.savePatchSet(path));
        return linesOf(path) + textsOn(page) + QStringList(QString::number(model.hasMeasuredColor()));
    };
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"size", [&] { choose(find<QComboBox>(page, "_defaultOptimizationPatchesComboBox"), "Large"); }},
        {"picture", [&] { loadPicture(); }},
        {"spot colour", spots},
        {"patch set", [&] { page.onDisplayPatchSetDropped(set); }},
        {"no picture", [&] { remove("_removeImgBtn"); }},
        {"no spot colours", [&] { remove("_removeSpotBtn"); }},
    };
    // Inside this loop the name page means the button's name. The lambdas above were written
    // outside it and still use the fixture's page.
    for (const char* const page : {"_imgBtn", "_spotBtn"}) {
        for (const auto& [name, change] : changes) {
            SCOPED_TRACE(std::string(name) + " at " + page);
            // Removing needs something to remove, so these rounds first load a picture and a spot
            // colour. The space in "no " keeps the match to the two removal entries.
            if (QByteArray(name).startsWith("no ")) {
                loadPicture();
                spots();
            }
            remove(page);
            ::measure(measurements);
            const KeepsWork user;
            const QStringList before = state();
            change();
            EXPECT_EQ(user.timesAsked, 1);
            EXPECT_THAT(difference(before, state()), ElementsAre());
        }
        // Clears both kinds of colours, so the next selection starts without leftovers from this
        // one.
        remove("_removeImgBtn");
        remove("_removeSpotBtn");
    }
}

// Looking at the page after a profile was made must not cost anything.
TEST_F(PatchSetPage, MeasurementsOutliveALookAtThePage) {
    page.show();
    loadPicture();
    page.hide();
    measure(measurements);
    const int patches = measurements.getDisplayPatches(DisplayPatchType_ImageExtracted).size();
    QString error;
    // The profile changes while the page is hidden, so the page meets it only on being shown.
    // Without measurements it then takes new values for the picture's colours, as
    // APicturesColoursFollowTheDisplayAlsoUnderItsNewName checks; with them it must leave patches
    // and measurements alone.
    ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(
        ProfilesDirectory::getInstance()->getLinearDisplayProfilePath(), options._displayId, error))
        << error.toStdString();
    page.show();
    EXPECT_TRUE(model.hasMeasuredColor());
    EXPECT_EQ(measurements.getDisplayPatches(DisplayPatchType_ImageExtracted).size(), patches);
}

// Patch sets travel without the picture that their colours are from.
TEST_F(PatchSetPage, APicturesColoursOutliveThePicture) {
    page.show();
    loadPicture();
    page.hide();
    // With the file gone the colours cannot be extracted again for the new profile. The 20 that
    // are there must stay, and without a message.
    ASSERT_TRUE(QFile::remove(options._extractedImagePath.path()));
    QString error;
    ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(ProfilesDirectory::getInstance()->getRGBProfilePath(),
                                                              options._displayId, error))
        << error.toStdString();
    page.show();
    EXPECT_EQ(count("_lblImageColorTotal"), "20");
    EXPECT_TRUE(messages.isEmpty());
}

TEST_F(PatchSetPage, ADamagedPictureLeavesTheOneBeforeIt) {
    page.show();
    loadPicture();
    QStringList files{folder.filePath("Broken.png")};
    QFile broken(files.first());
    // The file remains open while the page reads it, so the three bytes must be flushed; otherwise
    // they could still be in the buffer. The extension is a supported one, so it is the content
    // that makes loading fail.
    ASSERT_TRUE(broken.open(QFile::WriteOnly) && broken.write("abc") == 3 && broken.flush());
    page.findChild<ImagePatchSetView*>()->on__imgDropAreaWidget_filesDropped(files);
    EXPECT_EQ(messages.last(), "Unable to extract color from image Broken.png");
    EXPECT_EQ(measurements.getDisplayPatches(DisplayPatchType_ImageExtracted).size(), 20);
    EXPECT_EQ(count("_imgFilenameLbl"), "Garden.party.PNG");
    EXPECT_TRUE(find<QWidget>(page, "_removeImgBtn")->isEnabled());
    // Showing the page again must also keep to the earlier picture and not come back to the broken
    // one.
    page.hide();
    page.show();
    EXPECT_EQ(count("_lblImageColorTotal"), "20");
}

// Other profiles have other values for them.
TEST_F(PatchSetPage, APicturesColoursFollowTheDisplayAlsoUnderItsNewName) {
    // A failed ASSERT leaves only this lambda, not the test, which then goes on with the profile
    // that was active before.
    const auto useProfile = [this](const QString& path) {
        QString error;
        ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(path, options._displayId, error))
            << error.toStdString();
    };
    useProfile(ProfilesDirectory::getInstance()->getRGBProfilePath());
    page.show();
    loadPicture();
    const auto values = [this] {
        // One fingerprint over all extracted patches is enough to tell whether their values
        // changed.
        return YKCT::fingerprintOf(measurements.getDisplayPatches(DisplayPatchType_ImageExtracted));
    };
    const QByteArray former = values();
    page.hide();
    // Name and profile both change while the page is hidden, so a single showing has to find the
    // file under its new name and update the values.
    ASSERT_TRUE(QFile::rename(options._extractedImagePath.path(), folder.filePath("Party.PNG")));
    useProfile(makeDisplayProfile(folder.filePath("wide.icc"), wide, 2.2));
    page.show();
    EXPECT_NE(values(), former);
    EXPECT_EQ(find<QLabel>(page, "_imgFilenameLbl")->text(), "Party.PNG");
}

TEST_F(PatchSetPage, ShowsAPictureOnlyAsItsColoursWereTaken) {
    page.show();
    loadPicture();
    // An empty scene rectangle stands for "no picture shown"; the colours can be there all the
    // same.
    const auto isShown = [this] { return !find<QGraphicsView>(page, "_imgImageView")->sceneRect().isEmpty(); };
    page.hide();
    const QString renamed = folder.filePath("Party.PNG");
    ASSERT_TRUE(QFile::rename(options._extractedImagePath.path(), renamed));
    page.show();
    EXPECT_EQ(count("_imgFilenameLbl"), "Party.PNG");
    EXPECT_EQ(options._extractedImagePath.path(), renamed);
    EXPECT_TRUE(isShown());

    const QString set = folder.filePath("Party.dptf");
    // Saved before the file is overwritten, so the set holds the colours of the first picture
    // while its path soon leads to a different one.
    ASSERT_TRUE(model.savePatchSet(set));
    QImage other(80, 80, QImage::Format_RGB32);
    other.fill(Qt::darkGreen);
    ASSERT_TRUE(other.save(renamed));
    page.hide();
    page.show();
    EXPECT_TRUE(isShown()) << "still the one that was there";
    answer = QMessageBox::No; // not into the assets
    page.onLoadInDisplayPatchSetPage(set);
    EXPECT_EQ(count("_lblImageColorTotal"), "20");
    // The set brings its 20 colours back, but the file at that path is now plain green. Showing it
    // would present a picture that the colours are not from.
    EXPECT_FALSE(isShown());
}

TEST_F(PatchSetPage, SurvivesSavingAndLoading) {
    const QString path = folder.filePath("Office.Set.dptf");
    page.show();
    loadPicture();
    ASSERT_TRUE(model.savePatchSet(path));
    // Empties the model's state first, so that the colours and the title checked below can only
    // come from the file.
    model.resetDisplayMeasurementInfo();
    answer = QMessageBox::No; // not into the assets

    StepMarks marks(page);
    page.onLoadInDisplayPatchSetPage(path);
    EXPECT_EQ(count("_lblImageColorTotal"), "20");
    // Only the last extension is cut off: "Office.Set.dptf" gives "Office.Set", not "Office".
    EXPECT_EQ(count("displayPatchSetTitleLabel"), "Office.Set");
    EXPECT_EQ(marks.last(), QPair(WorkflowStep_DisplayPatchSet, true));

    // A valid set under another extension, so the refusal below is due to the name and not to the
    // content.
    QFile::copy(path, folder.filePath("Set.txt"));
    const std::pair<QString, QString> refused[] = {
        {folder.filePath("none.dptf"), "Unable to open " + folder.filePath("none.dptf") + " file"},
        {folder.filePath("Set.txt"), "Invalid display patch set file"}};
    for (const auto& [file, message] : refused) {
        page.onDisplayPatchSetDropped(file);
        EXPECT_EQ(messages.last(), message);
        // A refused file must leave both the step's mark and the loaded colours as they were.
        EXPECT_EQ(marks.last(), QPair(WorkflowStep_DisplayPatchSet, true)) << "as it was";
        EXPECT_EQ(count("_lblImageColorTotal"), "20");
    }
    model.initiateWorkflow(true);
    EXPECT_EQ(count("displayPatchSetTitleLabel"), "Default Patch Set");
}

TEST_F(PatchSetPage, SpotColoursComeFromFilesAndDrops) {
    page.show();
    auto* const view = page.findChild<SpotColorPatchSetView*>();
    drop(*find<QWidget>(page, "_spotDropAreaWidget"),
         [](QMimeData& data) { data.setData(CocoaDrag::COLOR_MIME_TYPE, colourData()); });
    EXPECT_EQ(count("_lblSpotColorTotal"), "1");

    QStringList files{folder.filePath("none.cxf")};
    // The file does not exist. The message gives its name without the folder, and the colour
    // dropped before must remain.
    view->on__spotDropAreaWidget_filesDropped(files);
    EXPECT_EQ(messages.last(), "Unable to extract color(s) from file none.cxf");
    EXPECT_EQ(count("_lblSpotColorTotal"), "1");

    QTest::mouseClick(find<QWidget>(page, "_removeSpotBtn"), Qt::LeftButton);
    EXPECT_EQ(count("_lblSpotColorTotal"), "0");
    EXPECT_FALSE(find<QPushButton>(page, "_removeSpotBtn")->isEnabled());
}

// Scaling such strips down in proportion can round the short side to nothing: at a hundredth of
// the size, 30000 by 1 becomes 300 by 0.01. Both directions must still yield the full 20 colours.
TEST_F(PatchSetPage, TakesPicturesOfAnyShape) {
    page.show();
    for (const QSize size : {QSize(30000, 1), QSize(1, 30000)}) {
        QImage image(size, QImage::Format_RGB32);
        for (int x = 0; x < size.width(); ++x)
            for (int y = 0; y < size.height(); ++y)
                image.setPixelColor(x, y, QColor::fromHsv((x + y) % 360, 200, 200));
        QStringList files{folder.filePath("Strip.png")};
        ASSERT_TRUE(image.save(files.first()));
        page.findChild<ImagePatchSetView*>()->on__imgDropAreaWidget_filesDropped(files);
        EXPECT_EQ(count("_lblImageColorTotal"), "20") << size.width();
        // Removed after each round, so that the second 20 cannot be left over from the first
        // strip.
        QTest::mouseClick(find<QWidget>(page, "_removeImgBtn"), Qt::LeftButton);
    }
}

// The same colour, once as light and once as inks.
TEST(Pictures, OfInksGiveTheColoursThatTheirProfileShows) {
    const QTemporaryDir folder;
    const QString screen = folder.filePath("screen.tif"), print = folder.filePath("print.tif");
    QImage image(300, 200, QImage::Format_RGB888);
    image.fill(QColor(0, 160, 220));
    image.setColorSpace(QColorSpace::SRgb);
    ASSERT_TRUE(image.save(screen));
    const ProfilesDirectory* const profiles = ProfilesDirectory::getInstance();
    RefraxSDKWrapper::transformImage(screen, print, profiles->getCMYKProfilePath());
    // Extracts a single colour, which suffices as the picture is uniform, and returns its Lab
    // values by value because the model ends with the call. Three zeros stand in on failure, so
    // the indexing below stays within range.
    const auto labOf = [&](const QString& path) {
        ImagePatchSetModel model;
        model.setTargetColorProfilePath(profiles->getRGBProfilePath());
        model.createTestChartFromImage(path, 1);
        YKCT::ColorValue* lab = nullptr;
        EXPECT_TRUE(model.getPatches().size() == 1 && model.getPatches().first().targetColor(YK_LAB, lab));
        return lab ? lab->coordinates() : QVector<double>(3);
    };
    const auto expected = labOf(screen), found = labOf(print);
    // Straight-line distance in Lab, with room for what the conversion to inks alters. Differences
    // of 3, 4 and 1 give about 5.1 and pass; 4, 4 and 3 give about 6.4 and fail.
    EXPECT_LT(std::hypot(found[0] - expected[0], found[1] - expected[1], found[2] - expected[2]), 6);
    EXPECT_TRUE(QFile::exists(print)) << "it is the user's";

    // Some programs make light of inks and leave the profile.
    const QString wrong = folder.filePath("wrong.tif");
    // Keeps the RGB pixels but embeds an ink profile, which does not fit three channels. Each Lab
    // value must still be within 1 of the correctly tagged picture's.
    YKImageEmbedProfile(engineText(screen).get(), engineText(profiles->getCMYKProfilePath()).get(),
                        engineText(wrong).get());
    EXPECT_THAT(labOf(wrong), testing::Pointwise(testing::DoubleNear(1), expected));
}

TEST(Pictures, AreNotReadFromPipes) {
    const QTemporaryDir folder;
    // Has a supported extension, so the name gives no reason to refuse it. With no writer, trying
    // to read it would block.
    const QString pipe = folder.filePath("picture.tif");
    ASSERT_EQ(mkfifo(qPrintable(pipe), 0600), 0);
    EXPECT_TRUE(ImagePatchSetModel::readPicture(pipe).isNull());
}

TEST_F(PatchSetPage, RefusesUnknownPictures) {
    // The file is never created: the complaint is about the extension, so that is judged before
    // the content. The message gives it in lower case.
    QStringList files{folder.filePath("scan.BMP")};
    page.findChild<ImagePatchSetView*>()->on__imgDropAreaWidget_filesDropped(files);
    EXPECT_EQ(messages.last(),
              "Image file format 'bmp' not supported. Supported extensions are (jpg, jpeg, tif, tiff, png).");
}

} // namespace

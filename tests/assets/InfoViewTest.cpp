/*
 * Selects files in an InfoView through a small item model and reads the labels back by their
 * object names. onFileSelected picks a row, and onFilesListed has the view look at that file
 * again, so a profile that was remade, renamed or removed in between has to show its present
 * state.
 */
#include "Files.h"

#include "assets/CorvaneStandardItem.h"
#include "assets/InfoView.h"
#include "foundation/NumberText.h"

#include <QDateTime>
#include <QLabel>
#include <QStandardItemModel>

TEST(InfoView, TellsWhatAFileIs) {
    InfoView view;
    const ProfileFolder folder;
    QStandardItemModel files;
    // Each call adds a row, so row 0 stays Proof.ICM and can be given another label later.
    const auto select = [&](const QString& path) {
        files.appendRow(new CorvaneStandardItem(QIcon(), path, "%1"));
        view.onFileSelected(files.index(files.rowCount() - 1, 0));
    };
    // What the labels of that name show; nothing for hidden ones.
    const auto shown = [&view](const char* name) {
        const auto* const label = view.findChild<QLabel*>(name);
        return label->isVisibleTo(&view) ? label->text() : QString();
    };

    const QDateTime start = QDateTime::currentDateTime().addSecs(-1); // the clock of profiles may be a little late
    select(folder.save("Proof.ICM", {}));
    EXPECT_EQ(shown("_filenameLabel"), "Proof.ICM");
    EXPECT_EQ(shown("_versionLabel"), "ICC Version 0x4200000");
    EXPECT_EQ(shown("_colorSpaceLabel"), "CMYK");
    QStringList since; // every second
    // The test can't know in which second the profile was made, so the shown text has to equal one
    // of these.
    for (QDateTime moment = start; moment < QDateTime::currentDateTime().addSecs(1); moment = moment.addSecs(1))
        since += NumberText::moment(moment);
    EXPECT_THAT(since, testing::Contains(shown("_creationTimeLabel")));

    files.item(0)->setData("Proof.ICM (Matte)", CorvaneStandardItem::LabelRole); // another folder has one, too
    view.onFileSelected(files.index(0, 0));
    view.onFilesListed();
    EXPECT_EQ(shown("_filenameLabel"), "Proof.ICM (Matte)");

    select(folder.save("Gray.icc", {cmsSigOutputClass, cmsSigGrayData}));
    EXPECT_EQ(shown("_colorSpaceLabel"), "-Unknown-");

    select(folder.save("Remade.icc", {}));
    // Same path, new content and no new selection: RGB has to come from onFilesListed.
    folder.save("Remade.icc", {cmsSigDisplayClass, cmsSigRgbData});
    view.onFilesListed();
    EXPECT_EQ(shown("_filenameLabel") + ' ' + shown("_colorSpaceLabel"), "Remade.icc RGB");

    // Nobody tells the view the new name; it has to find the renamed profile itself.
    ASSERT_TRUE(QFile::rename(folder / "Remade.icc", folder / "Renamed.icc"));
    view.onFilesListed();
    EXPECT_EQ(shown("_filenameLabel") + ' ' + shown("_colorSpaceLabel"), "Renamed.icc RGB");

    const QString chart = make(folder / "Chart.txf");
    select(chart);
    EXPECT_EQ(shown("_versionLabel"), "");
    EXPECT_EQ(shown("_colorSpaceTitle"), "");
    EXPECT_EQ(shown("_modificationTimeLabel"), NumberText::moment(QFileInfo(chart).lastModified()));

    view.onFilesListed();
    EXPECT_EQ(shown("_filenameLabel"), "Chart.txf");
    QFile::remove(chart);
    view.onFilesListed();
    EXPECT_EQ(shown("_filenameLabel") + shown("_modificationTimeLabel"), "");

    // Selecting a missing file still shows its name, whereas one removed while shown loses it.
    select(folder / "Gone.txf");
    EXPECT_EQ(shown("_filenameLabel"), "Gone.txf");
    EXPECT_EQ(shown("_creationTimeLabel") + shown("_modificationTimeLabel"), "");
}

/*
 * Checks calibration files: what is written, what is read back and what is refused. The fixture's
 * tests start from the made-up calibration, whose file has a plain header and a body that is
 * encrypted from the Calibration element on. stateView gives the whole as plain text, which some
 * tests alter, encrypt again and write back. A failed save has to leave the old file in place, and
 * a failed load the calibration that was held.
 */
#include "Bench.h"

#include "foundation/FullDisk.h"
#include "state/CalibrationWriter.h"
#include "state/Scramble.h"
#include "support/FailingDisk.h"

#include <QRegularExpression>

namespace {

using testing::HasSubstr;

class Files : public Bench {
protected:
    QString path() const { return folder.filePath("Office 24.1.icc.xml"); }
    QByteArray bytes() const {
        QFile file(path());
        return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
    }
    void write(const QByteArray& contents) const {
        QFile file(path());
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(contents);
    }
    QString plain() const {
        QString text;
        calibrator.stateView(path(), text);
        return text;
    }
    std::string loadFailure() const {
        return failureOf([&] { calibrator.stateLoad("Office 24.1.icc", "SIM00000001"); });
    }
};

TEST_F(Files, WhatIsLoadedIsSavedAgainAsItWas) {
    loadMadeUp();
    const QByteArray first = bytes();
    EXPECT_TRUE(first.startsWith("<?xml version=\"1.0\"?>\n<?calibration_norvik schema=\"1.0\"?>\n"
                                 "<?display_identifier id=\"SIM00000001\"?>\n"));
    // The name of the table element must not be readable in the stored file, since the body is
    // encrypted.
    EXPECT_FALSE(first.contains("Gamma"));
    EXPECT_THAT(
        plain().toStdString(),
        HasSubstr("<Profile path=\"/profiles/Büro &lt;1&gt;.icc\"/>\n"
                  "<ColorSpace name=\"NTSC\" gamma=\"2.2\" brightness=\"37\" luminance=\"120\" contrast=\"71\">\n"
                  "<Primary color=\"red\" x=\"0.67\" y=\"0.33\"/>"));
    QString profile, variant, schema, identifier;
    ASSERT_TRUE(calibrator.stateProfileName(profile));
    ASSERT_TRUE(calibrator.stateSave(profile, "SIM00000001"));
    // The save is named after the profile, without its directory, so the new file lands beside the
    // first. Renaming it lets bytes() compare the two.
    QFile::remove(path());
    QFile::rename(folder.filePath("Büro <1>.icc.xml"), path());
    EXPECT_EQ(bytes(), first);
    EXPECT_TRUE(calibrator.readCalibrationHeader(path(), variant, schema, identifier));
    EXPECT_EQ(variant + schema + identifier, "calibration_norvik1.0SIM00000001");
    EXPECT_THAT(failureOf([&] { calibrator.stateLoad("Office 24.1.icc", "OTHER"); }), HasSubstr("No reader selected"));
}

// A changed scrambling could still load what it had saved itself, yet make files stored earlier
// unreadable; the fixed bytes rule that out.
TEST(Scramble, StaysAsStoredFilesNeedIt) {
    EXPECT_EQ(calvera::encrypt("<Calibration>").toHex().toStdString(), "eb1444642a9d18107c2a3007e8");
}

TEST_F(Files, AFailedSaveLeavesTheOldFile) {
    loadMadeUp();
    const QByteArray before = bytes();
    const auto saveFailure = [&] { return failureOf([&] { calibrator.stateSave("Office 24.1.icc", "SIM00000001"); }); };
    {
        const FullDisk disk(10000);
        EXPECT_THAT(saveFailure(), HasSubstr("Could not write calibration file"));
    }
    for (const auto moment : {FailingDisk::WhenAsked, FailingDisk::WhenClosed}) {
        const FailingDisk disk(moment);
        EXPECT_THAT(saveFailure(), HasSubstr("Could not write calibration file"));
    }
    EXPECT_EQ(bytes(), before);
    // Choosing the monitor again leaves no color matrix to save, so this attempt fails for its
    // contents and not for the disk.
    connect();
    aimAt();
    EXPECT_EQ(saveFailure(), "Failed to get color matrix data.");
    EXPECT_EQ(bytes(), before);
}

TEST_F(Files, OneChangedDigitIsNoticed) {
    loadMadeUp();
    // The matrix entry changes while the seal at the end is kept, so the two disagree; hence the
    // message about damage instead of one about the value.
    const QByteArray text = plain().replace("m00=\"0.75\"", "m00=\"0.76\"").toUtf8();
    const int body = text.indexOf("<Calibration>");
    write(text.left(body) + calvera::encrypt(text.mid(body)));
    EXPECT_THAT(loadFailure(), HasSubstr("is damaged."));
}

TEST_F(Files, DamagedOnesAreRefusedAndChangeNothing) {
    loadMadeUp();
    // Cuts the text before the seal, so that the cases meet the checks of single values instead of
    // the check for damage.
    const auto unsealed = [this] { return plain().section("<!--", 0, 0); };
    const QString good = unsealed();
    // Patterns are regular expressions; every match is replaced, and a match may span lines.
    // Renaming item 200 to 201 leaves a gap and a duplicate; giving item 200 the value 9 breaks
    // the rising order of the table.
    const struct {
        const char *pattern, *replacement, *failure;
    } cases[] = {
        {"count=\"256\"", "count=\"2000000000\"", "Bad 'count' value '2000000000'."},
        {"count=\"256\"", "count=\"-1\"", "Bad 'count' value '-1'."},
        {"count=\"256\"", "count=\"257\"", "Incorrect number of 'inputred' table items. Expected 257, found 256."},
        {"item=\"9\"", "item=\"256\"", "Gamma index 256 out-of-range."},
        {"item=\"200\"", "item=\"201\"", "no usable tables"},
        {"item=\"200\">\\d+", "item=\"200\">9", "no usable tables"},
        {"item=\"0\">0", "item=\"0\">65536", "Bad gamma data for inputred item[0]."},
        {"<Gamma stage=\"output\" color=\"blue\".*</Gamma>", "", "no usable tables"},
        {"m11=\"0.875\"", "m11=\"8.75\"", "no usable matrix"},
        {"m11=\"0.875\"", "m11=\"nan\"", "Bad 'm11' value 'nan'."},
        {"brightness=\"37\"", "brightness=\"370\"", "no usable brightness"},
        {"contrast=\"71\"", "contrast=\"710\"", "no usable contrast"},
        {"NTSC", "NTSD", "Unknown colorspace 'NTSD'."},
        {"<Uniformity", "<Evenness", "Unknown start element 'Evenness'."},
        {"</Calibration>", "", "Calibration parse error: 4."},
        {"schema=\"1.0\"", "schema=\"2.0\"", "schema='2.0'"},
        {"id=\"SIM00000001\"", "id", "does not contain 'id' information."},
        {"display_identifier", "other", "Unknown processing instruction 'other'."},
    };
    for (const auto& [pattern, replacement, failure] : cases) {
        const QByteArray text =
            QString(good)
                .replace(QRegularExpression(pattern, QRegularExpression::DotMatchesEverythingOption), replacement)
                .toUtf8();
        const int body = text.indexOf("<Calibration>");
        write(text.left(body) + calvera::encrypt(text.mid(body)));
        EXPECT_THAT(loadFailure(), HasSubstr(failure)) << pattern;
    }
    // The wording does not matter here, but the type does: failureOf lets anything other than a
    // CalException through.
    for (const char* foreign : {"", "<a/>", "\xff\xfe junk"}) {
        write(foreign);
        EXPECT_NE(loadFailure(), "nothing raised");
    }
    // After all the refusals the calibration from loadMadeUp must still be the one held. The
    // comparison starts after ColorSpace, because the profile name above it differs in this save.
    calibrator.stateSave("Office 24.1.icc", "SIM00000001");
    EXPECT_EQ(unsealed().section("<ColorSpace", 1), good.section("<ColorSpace", 1));
}

} // namespace

/*
 * Covers patches from the measured values they hold up to operations on whole lists. Small helpers
 * build patches from raw colour values, which the patch takes over, and read coordinates back as
 * an empty vector when something is missing. PatchVec works on a list that belongs to the caller,
 * so the tests change or inspect that list directly between calls. Several tests also compare the
 * log, since refusals are expected to give their reason there. The last two check the names of
 * illumination modes and the choices between calibration standards.
 */
#include "ColorLog.h"

#include "colour/DeviceCalibrationStandards.h"
#include "colour/EngineHandles.h"
#include "colour/IlluminationModes.h"
#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/PatchViewer.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"
#include "foundation/MessageBox.h"

#include <refrax/colour.h>
#include <refrax/text.h>

#include <gtest/gtest.h>

using namespace YKCT;
using Numbers = QVector<double>;

namespace {

// Shows patches, and what happens while it does.
class Viewer : public PatchViewer {
public:
    // Starts as an empty function, because calling a std::function that holds nothing would throw.
    std::function<void()> whileShown = [] {};
    QList<int> shown;

private:
    void onShowPatchViewerDialog(int index) override {
        // Noted before the callback runs, so a showing counts even if the callback destroys the
        // patch.
        shown.append(index);
        whileShown();
    }

    // Announces this viewer to the patches for as long as it lives. Declared last, it is made
    // after the other members and goes before them, so they exist whenever a patch asks.
    const Provision<PatchViewer> _provision{*this};
};

// The patch takes over the pointers. Readings of the same mode end up in one measurement, where a
// second value of the same colour space replaces the first.
Patch patchWith(ColorValue* target, const std::vector<std::pair<eIlluminationMode, ColorValue*>>& readings = {}) {
    Patch patch;
    patch.addTargetColor(target);
    for (const auto& [mode, value] : readings)
        patch.setMeasuredColor(mode, value);
    return patch;
}

// An empty result means that the mode or the colour space is missing, so tests can compare without
// checking twice.
Numbers measured(const Patch& patch, eIlluminationMode mode, YKColorSpace space) {
    MeasuredColorValue* measurement = nullptr;
    ColorValue* value = nullptr;
    return patch.measuredColor(mode, measurement) && measurement->colorValue(space, value) ? value->coordinates()
                                                                                           : Numbers();
}

Numbers target(const Patch& patch, YKColorSpace space) {
    ColorValue* value = nullptr;
    return patch.targetColor(space, value) ? value->coordinates() : Numbers();
}

// Hands out a new object that its receiver must own. Without a and b it is a neutral grey.
ColorValue* lab(double L, double a = 0, double b = 0) {
    return new LabColorValue(L, a, b);
}
// A flat spectrum: the same factor in all 36 samples, which makes it neutral as well.
ColorValue* spectrum(double factor) {
    return new SpectralColorValue(Numbers(36, factor), CalibrationStandard_YKGA);
}

} // namespace

TEST(Measurement, ReadsLightOnlyWhereItWasMeasured) {
    ColorLog log;
    MeasuredColorValue ambient(IlluminationMode_Ambient, nullptr), print(IlluminationMode_M1, nullptr);
    double value = 0;
    EXPECT_FALSE(ambient.lux(value));
    EXPECT_FALSE(ambient.colorTemperature(value));
    ambient.setLux(512);
    ambient.setColorTemperature(5000);
    // Setting a temperature on M1 isn't refused; reading it back is, as checked below.
    print.setColorTemperature(5000);
    EXPECT_TRUE(ambient.lux(value));
    EXPECT_EQ(value, 512);
    EXPECT_TRUE(ambient.colorTemperature(value));
    EXPECT_EQ(value, 5000);
    EXPECT_FALSE(print.colorTemperature(value));
    // Just the refused reads leave a line. A missing value and a wrong measurement condition have
    // different messages.
    EXPECT_EQ(log.lines,
              QStringList({"MeasuredColorValue::lux(): Value not defined.",
                           "MeasuredColorValue::colorTemperature(): Value not defined.",
                           "MeasuredColorValue::colorTemperature(): Measurement condition must be ambient or emissive. "
                           "Found 1."}));
}

// Computed from XYZ, then from the spectrum, then the stored value: whatever there is, it is the default L*a*b*.
TEST(Measurement, GivesDefaultLabOfWhatItHolds) {
    MeasuredColorValue measurement;
    LabColorValue out;
    EXPECT_FALSE(measurement.convertToDefaultLab(out));
    // This Lab value is for D65, so it isn't the default one, and L = 10 must not come out.
    measurement.addColorValue(new LabColorValue(10, 0, 0, YK_ILLUMINANT_D65, 0));
    EXPECT_FALSE(measurement.convertToDefaultLab(out));
    // The sources give L = 20, 50 and 100, so the result tells which of them was used. They are
    // added from the least preferred to the most preferred, and each must win over those before
    // it.
    measurement.addColorValue(new LabColorValue(20, 0, 0));
    ASSERT_TRUE(measurement.convertToDefaultLab(out));
    EXPECT_NEAR(out.L(), 20, 1e-9);
    // With a flat spectrum Y is the factor itself, and L = 116 * cbrt(0.184187) - 16 = 116 *
    // 0.56897 - 16 = 50.
    measurement.addColorValue(spectrum(0.184187));
    ASSERT_TRUE(measurement.convertToDefaultLab(out));
    EXPECT_NEAR(out.L(), 50, 1e-3);
    // These are the coordinates of the D50 white, so Y relative to white is 1 and L = 116 - 16 =
    // 100.
    measurement.addColorValue(new XYZColorValue(0.9642, 1, 0.8249));
    ASSERT_TRUE(measurement.convertToDefaultLab(out));
    EXPECT_NEAR(out.L(), 100, 1e-3);
}

TEST(Patch, CopiesAreIndependentAndOwnTheirColors) {
    // Held by pointer, so that the source can be destroyed before the copy is read.
    auto source = std::make_unique<Patch>(patchWith(lab(50), {{IlluminationMode_M1, lab(51)}}));
    source->setIndex(7);
    source->location().row = 3;
    const Patch copy = *source;
    source->clearTargets();
    source.reset();

    EXPECT_EQ(copy.index(), 7);
    EXPECT_EQ(target(copy, YK_LAB), Numbers({50, 0, 0}));
    EXPECT_EQ(measured(copy, IlluminationMode_M1, YK_LAB), Numbers({51, 0, 0}));
    ColorValue* value = nullptr;
    ASSERT_TRUE(copy.targetColor(value));
    // Copied colours must point to their new patch. The address of the source would dangle by now.
    EXPECT_EQ(value->parentPatch(), &copy);
    // A colour finds its location through its patch, so this also needs the right parent.
    EXPECT_EQ(value->patchLocation().row, 3);
    MeasuredColorValue* measurement = nullptr;
    // Colours inside a measurement have a parent too, and must follow the copy just like targets.
    ASSERT_TRUE(copy.measuredColorByIndex(0, measurement));
    ASSERT_TRUE(measurement->colorValue(YK_LAB, value));
    EXPECT_EQ(value->parentPatch(), &copy);

    LabColorValue own(1, 2, 3);
    {
        Patch shortLived;
        // own lives on the stack and outlives the patch, so the patch must not delete it, yet it
        // becomes the parent.
        shortLived.setTargetColor(&own);
        EXPECT_EQ(own.parentPatch(), &shortLived);
    }
    EXPECT_EQ(own.patchLocation().row, -1); // its patch went first
}

TEST(Patch, AddReplacesAMeasurementAndSetOnlyAColor) {
    Patch patch = patchWith(lab(1), {{IlluminationMode_M0, lab(2)}, {IlluminationMode_M2, spectrum(0.3)}});
    // M2 already has a spectrum. Setting a Lab value adds it there, and setting another replaces
    // the Lab value alone.
    patch.setMeasuredColor(IlluminationMode_M2, lab(3));
    patch.setMeasuredColor(IlluminationMode_M2, lab(4));
    EXPECT_EQ(measured(patch, IlluminationMode_M2, YK_LAB), Numbers({4, 0, 0}));
    EXPECT_EQ(measured(patch, IlluminationMode_M2, YK_SPECTRAL).size(), 36);
    // Adding starts the measurement of this mode afresh, so the spectrum goes together with the
    // old Lab value.
    patch.addMeasuredColor(IlluminationMode_M2, lab(5));
    EXPECT_EQ(measured(patch, IlluminationMode_M2, YK_LAB), Numbers({5, 0, 0}));
    EXPECT_TRUE(measured(patch, IlluminationMode_M2, YK_SPECTRAL).isEmpty());
    EXPECT_EQ(patch.mConditionString(), "M0/M2");

    ColorValue* held = nullptr;
    ASSERT_TRUE(patch.targetColor(held));
    // The argument is the object that the patch already holds. Deleting the old target before
    // taking the new one would leave a dangling pointer.
    EXPECT_TRUE(patch.setTargetColor(held)); // its own target
    EXPECT_EQ(target(patch, YK_LAB), Numbers({1, 0, 0}));
}

TEST(Patch, AsksTheViewerToShowIt) {
    auto patch = std::make_unique<Patch>();
    patch->setIndex(4);
    patch->triggerPatchViewerDialog(); // there is none yet
    patch->setIndex(-1);
    Viewer viewer;
    patch->triggerPatchViewerDialog(); // no index, nothing to show
    patch->setIndex(5);
    patch->triggerPatchViewerDialog();
    // The patch is destroyed inside its own call, so triggerPatchViewerDialog() must not touch its
    // members once the viewer returns.
    viewer.whileShown = [&patch] { patch.reset(); }; // its list was replaced meanwhile
    patch->triggerPatchViewerDialog();
    // Index 4 came before there was a viewer and -1 isn't shown, so the two calls with 5 remain.
    EXPECT_EQ(viewer.shown, QList<int>({5, 5}));
}

TEST(PatchLocation, TravelsInTheEngineColor) {
    PatchLocation location;
    location.page = 1;
    location.row = 3;
    const EngineColor color(YKColorCreate(Numbers{1, 2, 3}.data(), 3, YK_LAB, 0));
    // An incomplete location isn't an error: write() returns true but leaves the colour without a
    // map.
    EXPECT_TRUE(location.write(color.get()));
    EXPECT_EQ(YKColorGetUserMap(color.get(), engineText("Location").get()), nullptr); // the column is missing

    location.column = 4;
    // Letters outside ASCII must survive the conversion to the engine's text and back.
    location.sampleName = QStringLiteral("Weiß ☼");
    EXPECT_TRUE(location.write(color.get()));
    EXPECT_TRUE(location.write(color.get())); // in place of the first
    EXPECT_EQ(PatchLocation(color.get()), location);

    _YKNameValueMap* map = YKColorGetUserMap(color.get(), engineText("Location").get());
    // The value is put into a handle that frees it, while the map is used as a bare pointer
    // because it stays with the colour.
    const auto text = [map](const char* key) {
        return fromEngineText(EngineText(YKNameValueMapGetValue(map, engineText(key).get())).get());
    };
    // Row 3, column 4, page 1 and the sample ID, which was never set and is written as -1, make
    // "341-1".
    EXPECT_EQ(text("Row") + text("Column") + text("Page") + text("SampleID"), "341-1");
    YKNameValueMapAddValue(map, engineText("Row").get(), engineText("").get());
    // Adding a key that is already there replaces its value. "A3" isn't a number, so the column
    // reads as 0.
    YKNameValueMapAddValue(map, engineText("Column").get(), engineText("A3").get());
    EXPECT_EQ(PatchLocation(color.get()).row, -1);
    EXPECT_EQ(PatchLocation(color.get()).column, 0);
}

// What a list hands to the engine comes back as the same list.
TEST(PatchVec, SurvivesTheTripThroughTheEngine) {
    QList<Patch> patches;
    for (int i = 0; i < 3; ++i) {
        // Every patch gets its own numbers, RGB (i, 100, 255) and a spectrum of 0.1, 0.2 or 0.3,
        // so that a mixed-up order would show.
        Patch patch = patchWith(new RgbColorValue(i, 100, 255), {{IlluminationMode_M1, spectrum(0.1 * i + 0.1)}});
        patch.addTargetColor(lab(i));
        patch.setIndex(i);
        patch.location().page = 1;
        // Page, row and column must be set together, or the location wouldn't be written into the
        // engine's colours.
        patch.location().row = i;
        patch.location().column = 2;
        patch.location().sampleName = QStringLiteral("A%1").arg(i);
        patches.append(patch);
    }
    PatchVec source(patches);
    YKColorVec_t targets, labs, readings;
    // Without a colour space this takes the first target, here the RGB one; the next call asks for
    // Lab by name.
    ASSERT_TRUE(source.ykTargets(targets));
    ASSERT_TRUE(source.ykTargets(YK_LAB, labs));
    ASSERT_TRUE(source.ykMeasurements(IlluminationMode_M1, ByFirstColorSpace(YK_SPECTRAL), readings));

    QList<Patch> back;
    PatchVec result(back);
    // Adding makes new patches, setting fills those that exist by position. The order matters: the
    // two calls after this one need three patches in the list.
    ASSERT_TRUE(result.ykAddTargets(targets.data(), 3));
    ASSERT_TRUE(result.ykSetTargets(labs.data(), 3));
    ASSERT_TRUE(result.ykSetMeasurements(IlluminationMode_M1, readings.data(), 3));
    ASSERT_EQ(back.size(), 3);
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(back[i].index(), i);
        // No call passes locations on their own; they come back because they travel inside the
        // colours.
        EXPECT_EQ(back[i].location(), patches[i].location());
        EXPECT_EQ(target(back[i], YK_RGB), target(patches[i], YK_RGB));
        EXPECT_EQ(target(back[i], YK_LAB), target(patches[i], YK_LAB));
        EXPECT_EQ(measured(back[i], IlluminationMode_M1, YK_SPECTRAL),
                  measured(patches[i], IlluminationMode_M1, YK_SPECTRAL));
    }

    // Appended patches count from 0 again; a gap stops the way out and says so.
    ColorLog log;
    // These two patches have a measurement but no target, which is the gap that ykTargets() runs
    // into below.
    ASSERT_TRUE(result.ykAddMeasurements(IlluminationMode_M0, readings.data(), 2));
    EXPECT_EQ(back.size(), 5);
    EXPECT_EQ(back.last().index(), 1);
    targets.clear();
    EXPECT_FALSE(result.ykTargets(targets));
    // The first three patches had targets and were written before the fourth stopped the call, so
    // a failure leaves a partly filled vector.
    EXPECT_EQ(targets.size(), 3);
    // Three colours for five patches: setting refuses a count that differs from the list.
    EXPECT_FALSE(result.ykSetTargets(labs.data(), 3));
    EXPECT_EQ(log.lines,
              QStringList({"PatchVec::ykTargets(): targetColor() failed.", "Size mismatch (patches=5, targets=3)."}));
}

TEST(PatchVec, SplitsCombinedSpectra) {
    Numbers samples(72, 0.2);
    // The first 36 samples stay at 0.2 and the last 36 become 0.7, so the halves can be told
    // apart.
    std::fill(samples.begin() + 36, samples.end(), 0.7);
    const EngineColor combined(YKColorCreate(samples.data(), 72, YK_SPECTRAL, 0));
    const EngineColor single(YKColorCreate(samples.data(), 36, YK_SPECTRAL, 0));
    QList<Patch> patches;
    _YKColor* const colors[] = {combined.get(), single.get()};
    ColorLog log;
    EXPECT_TRUE(PatchVec(patches).ykAddCombinedMeasurements(colors, 1));
    EXPECT_FALSE(PatchVec(patches).ykAddCombinedMeasurements(colors, 2));
    EXPECT_FALSE(PatchVec(patches).ykAddCombinedMeasurements(colors, 0));
    // One patch comes from the first call and one from the second, which added the combined colour
    // before it failed at the single one.
    ASSERT_EQ(patches.size(), 2);
    // The first half of a combined spectrum is M2 and the second half is M0.
    EXPECT_EQ(measured(patches[0], IlluminationMode_M2, YK_SPECTRAL), Numbers(36, 0.2));
    EXPECT_EQ(measured(patches[0], IlluminationMode_M0, YK_SPECTRAL), Numbers(36, 0.7));
    EXPECT_EQ(log.lines,
              QStringList({"PatchVec::ykAddCombinedMeasurements(): Unsupported coordinate count (36); error 0.",
                           "PatchVec::ykAddCombinedMeasurements(): Empty measurements."}));
}

TEST(PatchVec, AveragesFiles) {
    // Makes a file of two patches whose readings depend on L, apart from the second spectrum,
    // which stays at 0.5.
    const auto file = [](double L) {
        return QList<Patch>{
            patchWith(lab(0), {{IlluminationMode_M0, lab(L)}, {IlluminationMode_M2, spectrum(L / 100)}}),
            patchWith(lab(1), {{IlluminationMode_M0, lab(L + 1)}, {IlluminationMode_M2, spectrum(0.5)}})};
    };
    // The sum starts without patches, so the first file fills it and the later ones are added.
    QList<Patch> sum;
    PatchVec operations(sum);
    QString message;
    for (const double L : {40.0, 50.0, 90.0})
        ASSERT_TRUE(operations.sumMeasurements(file(L), message)) << message.toStdString();
    // Dividing by zero is refused and changes nothing, or the averages below would be wrong.
    EXPECT_FALSE(operations.divideMeasurements(0));
    ASSERT_TRUE(operations.divideMeasurements(3));
    // (40 + 50 + 90) / 3 = 60, and for the second patch (41 + 51 + 91) / 3 = 61.
    EXPECT_EQ(measured(sum[0], IlluminationMode_M0, YK_LAB), Numbers({60, 0, 0}));
    EXPECT_EQ(measured(sum[1], IlluminationMode_M0, YK_LAB), Numbers({61, 0, 0}));
    // The spectra add up as 0.4 + 0.5 + 0.9 = 1.8, a third of which is 0.6 but for rounding.
    EXPECT_NEAR(measured(sum[0], IlluminationMode_M2, YK_SPECTRAL)[35], 0.6, 1e-12);

    // What doesn't fit is refused with its reason, and no colour is quietly halved.
    const QString conditions = "All files must contain the same set of measurement conditions.\n\n";
    // In turn: a patch too few, no measurements, M1 in place of M2, and the right conditions with
    // a spectrum where Lab is expected.
    const struct {
        QList<Patch> other;
        QString message;
    } misfits[] = {
        {file(1).mid(1), "All files must have the same number of patches.\n\nExpected: 2\nFound: 1"},
        {{patchWith(lab(0)), patchWith(lab(0))}, conditions + "Expected: M0/M2\nFound: "},
        {{patchWith(lab(0), {{IlluminationMode_M0, lab(1)}, {IlluminationMode_M1, spectrum(1)}}), file(1)[1]},
         conditions + "Expected: M0/M2\nFound: M0/M1"},
        {{patchWith(lab(0), {{IlluminationMode_M0, spectrum(1)}, {IlluminationMode_M2, spectrum(1)}}), file(1)[1]},
         "All files must contain the same kinds of color values."},
    };
    for (const auto& misfit : misfits) {
        // A copy for each case, so that one attempt can't influence the next.
        QList<Patch> attempt = sum;
        EXPECT_FALSE(PatchVec(attempt).sumMeasurements(misfit.other, message));
        EXPECT_EQ(message, misfit.message);
    }
    MeasuredColorValue two(IlluminationMode_M0, nullptr), other(IlluminationMode_M0, nullptr);
    for (MeasuredColorValue* reading : {&two, &other})
        reading->addColorValue(lab(50));
    // The first values of both are Lab and would fit. The second ones are a spectrum and a Lab
    // value.
    two.addColorValue(spectrum(0.5));
    other.addColorValue(lab(50));
    EXPECT_FALSE(two.sum(&other)); // the second pair doesn't fit, so the first isn't added either
    ColorValue* first = nullptr;
    ASSERT_TRUE(two.colorValueByIndex(0, first));
    EXPECT_EQ(first->coordinates(), Numbers({50, 0, 0}));
}

TEST(PatchVec, AveragesWhitesOverTheirOwnReadings) {
    const auto white = [] { return new RgbColorValue(255, 255, 255); };
    QList<Patch> patches{
        patchWith(white(), {{IlluminationMode_M0, lab(90)}, {IlluminationMode_M2, lab(80)}}),
        patchWith(new RgbColorValue(0, 0, 0), {{IlluminationMode_M0, lab(5)}}),
        patchWith(white(), {{IlluminationMode_M0, lab(92, 0, 2)}}),
    };
    Patch out;
    ASSERT_TRUE(PatchVec(patches).averageWhitePoint(out, YK_RGB));
    // L is (90 + 92) / 2 = 91 and b is (0 + 2) / 2 = 1. The black patch with L = 5 stays out.
    EXPECT_EQ(measured(out, IlluminationMode_M0, YK_LAB), Numbers({91, 0, 1}));
    // One white has an M2 reading, so its sum is divided by 1. Dividing by the two whites would
    // give 40.
    EXPECT_EQ(measured(out, IlluminationMode_M2, YK_LAB), Numbers({80, 0, 0}));

    QString text;
    // Answers the message box in place of a user for as long as it lives, and keeps the text for
    // the check.
    const MessageBox::ScopedAnswer answer([&text](QMessageBox& box) {
        text = box.text();
        return QMessageBox::Ok;
    });
    // Leaves just the black patch in the list that PatchVec works on.
    patches = {patches[1]};
    EXPECT_FALSE(PatchVec(patches).averageWhitePoint(out, YK_RGB));
    EXPECT_EQ(text, "No white patches found.");
}

TEST(PatchVec, FindsAndComparesTargets) {
    ColorLog log;
    QList<Patch> patches{patchWith(lab(50)), patchWith(lab(60)), patchWith(lab(50.09))};
    const PatchVec operations(patches);
    const LabColorValue wanted(50, 0, 0), edge(50.25, 0, 0);
    EXPECT_EQ(operations.indexOfTarget(&wanted, 0), 0);
    // The match at 0 is passed over this time, and 50.09 is near enough to 50 to be found at 2.
    EXPECT_EQ(operations.indexOfTarget(&wanted, 1), 2);
    EXPECT_EQ(operations.indexOfTarget(&wanted, -1), -1);
    // 50.25 lies 0.25 from the first target and 0.16 from the last, and both are too far.
    EXPECT_EQ(operations.indexOfTarget(&edge, 0), -1);

    QList<Patch> other = patches;
    EXPECT_TRUE(operations.hasEqualTargets(other, YK_LAB, 0.1));
    // 60.5 against 60 is a difference of 0.5, above the limit of 0.1.
    other[1] = patchWith(lab(60.5));
    EXPECT_FALSE(operations.hasEqualTargets(other, YK_LAB, 0.1));
    EXPECT_FALSE(operations.hasEqualTargets(other.mid(1), YK_LAB, 0.1));
    EXPECT_FALSE(operations.hasEqualTargets(other, YK_RGB, 0.1));
    // Three comparisons failed but two lines are logged: lists of different length are unequal
    // without a message.
    EXPECT_EQ(log.lines, QStringList({"PatchVec::hasEqualTargets(): Target [1] not equal.",
                                      "PatchVec::hasEqualTargets(): ColorValue not found for colorspace 5."}));
}

TEST(PatchVec, AsksWhatAllPatchesHave) {
    // YK_SPECTRAL is named twice but kept once, which leaves two spaces.
    const ByFirstColorSpace byLab(YK_LAB), bySpectrum({YK_SPECTRAL, YK_XYZ, YK_SPECTRAL});
    EXPECT_EQ(bySpectrum.colorSpaces().size(), 2);
    QList<Patch> none;
    const PatchVec nothing(none);
    // An empty list has nothing, although a plain check of every patch would come out true for it.
    EXPECT_FALSE(nothing.hasTargetColor(YK_LAB) || nothing.hasMeasurementCondition(IlluminationMode_M0) ||
                 nothing.hasMeasuredColor(byLab) || nothing.hasIncompleteMeasuredColor(byLab));
    EXPECT_EQ(nothing.targetColorSpace(), YK_UNDEFINED);

    QList<Patch> patches{patchWith(lab(1), {{IlluminationMode_M0, lab(1)}, {IlluminationMode_M2, spectrum(0.1)}}),
                         patchWith(lab(1), {{IlluminationMode_M0, lab(1)}})};
    const PatchVec some(patches);
    EXPECT_TRUE(some.hasMeasurementCondition(IlluminationMode_M0));
    // The second patch lacks M2, and a condition counts only when all patches have it.
    EXPECT_FALSE(some.hasMeasurementConditions({IlluminationMode_M0, IlluminationMode_M2}));
    EXPECT_TRUE(some.hasMeasuredColor(byLab, IlluminationMode_M0));
    // Both patches have M0, but with a Lab value in it and neither a spectrum nor XYZ.
    EXPECT_FALSE(some.hasMeasuredColor(bySpectrum, IlluminationMode_M0));
    EXPECT_FALSE(some.hasAtLeastOneMeasuredColor(bySpectrum)); // only the first measurement counts
    // The PatchVec refers to this list and doesn't copy it, so it sees the change without being
    // made again.
    patches[1].clearMeasurements();
    EXPECT_TRUE(some.hasAtLeastOneMeasuredColor(byLab));
    // One patch has a Lab reading and the other has none, so at least one has it and the list is
    // incomplete.
    EXPECT_TRUE(some.hasIncompleteMeasuredColor(byLab));
}

TEST(IlluminationModes, NamesAreFoundAgain) {
    // The same format must be used both ways, as a name is looked up among the names of its
    // format.
    for (const auto format : {IllumStringFormat_Long, IllumStringFormat_Short, IllumStringFormat_Stored}) {
        for (const eIlluminationMode mode : {IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2})
            EXPECT_EQ(
                IlluminationModes::getIlluminationValue(IlluminationModes::getIlluminationString(mode, format), format),
                mode);
    }
    EXPECT_EQ(IlluminationModeList({IlluminationMode_M0, IlluminationMode_M2, IlluminationMode_Ambient})
                  .toString(IllumStringFormat_Short),
              "M0/M2/Amb");
    // Ambient has a short name but no stored one, and the list then gives an error text in its
    // place.
    EXPECT_EQ(IlluminationModeList({IlluminationMode_Ambient}).toString(IllumStringFormat_Stored), "<error>");
}

TEST(DeviceCalibrationStandards, OfferOnlyWhatCanBeConverted) {
    const auto choices =
        DeviceCalibrationStandards::getConvertCalibrationDisplayMap(CalibrationStandard_YKDI, CalibrationStandard_YKGA);
    // The inner map is keyed by standard, so its values come in the order of the keys. The remark
    // marks the recommended target and the standard that the data already has.
    EXPECT_EQ(choices[CalibrationStandard_YKDI].values(),
              QStringList({"YKGA (recommended)", "OWDI ", "YKDI (no conversion)"}));
    // A standard that can't be converted offers itself as the single choice.
    EXPECT_EQ(choices[CalibrationStandard_NIST].values(), QStringList{"NIST "});
}

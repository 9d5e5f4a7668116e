// Device links between printers whose truth is known. Little CMS applies the saved files.

#include "Printers.h"
#include "Ramps.h"

#include "refrax_profile/IccCheck.h"

#include <refrax/link.h>

#include <future>

using testing::DoubleNear;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Places of the inks in a CMYK device colour. Black comes last, so its place is also the count of
// the coloured inks before it, which first(black) relies on.
constexpr int cyan = 0, magenta = 1, yellow = 2, black = 3;
// What preserve() passes on as its component. These aren't places in a device colour: yellow is 1
// here but has place 2 there, and red stands for magenta and yellow printed together.
constexpr int yellowComponent = 1, blackComponent = 3, redComponent = 4;

// The two presses differ in dot gain and in the strength of some inks, so a link between them
// can't just pass the values through.
const TestPrinter press, otherPress{.press = {.dotGain = 0.22, .strength = {0.93, 1, 0.95, 1, 1, 1, 1, 1}}};

double sumOf(const Device& inks) {
    return std::accumulate(inks.begin(), inks.end(), 0.0);
}

// A link that is being set up.
class LinkJob {
public:
    // The library takes the destination space before the source space, the other way round than
    // this constructor. Relative mapping is just a start: tests change it, and whatever else they
    // need, through params() before they build.
    LinkJob(const TestPrinter& source, const TestPrinter& destination, int gridPoints = 9)
        : _params(Params::adopt(YKLinkProfileParamsCreate(destination.space, source.space))) {
        setChart(source, YKLinkProfileParamsSetSourceData);
        setChart(destination, YKLinkProfileParamsSetTargetData);
        YKLinkProfileParamsSetTableDimensions(params(), gridPoints);
        YKLinkProfileParamsSetGamutMapping(params(), YK_LINK_RELATIVE);
    }
    YKProfileParamsRef params() const { return _params.get(); }
    std::string path() const { return _folder / "Link.icc"; }

    // The library wants both ranges before the solid mapping. Here they come last, so that a call
    // can leave them at 0.
    void preserve(int component, int solidMapping, double colourRange = 0, double toneRange = 0) const {
        YKLinkProfileParamsSetPreserveColorWithSpreadAndMappingSettings(params(), component, colourRange, toneRange,
                                                                        solidMapping);
    }
    // Three signs of success have to agree in every build, also in one that is refused or stopped:
    // a returned link, YK_OK and a file at path(). So a test that expects a failure checks at the
    // same time that no file is left.
    RFStatus build(_YKProgressControlHandle* progress = nullptr) const {
        const auto metadata = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
        metadata->set("DeviceLinkSourceProfileName", "Profiles/Sheetfed.icc");
        RFStatus status = -1;
        _YKDeviceProfile* link =
            YKLinkProfileCreateAdv(params(), text(path().c_str()).get(), metadata.get(), progress, &status);
        EXPECT_EQ(link != nullptr, status == YK_OK);
        EXPECT_EQ(std::filesystem::exists(path()), status == YK_OK);
        // The tests work with the saved file, so the returned object can go at once. After a
        // failure this is reached with null.
        YKDeviceProfileRelease(link);
        return status;
    }

private:
    // Serves both sides, as the setters for source and target share one signature. The printer's
    // model stands in for press and instrument, so the tests can later ask the same model what is
    // true.
    void setChart(const TestPrinter& printer, decltype(YKLinkProfileParamsSetSourceData) set) const {
        MeasuredPatches patches;
        for (const Device& device : printer.space == YK_RGB ? rgbChart(6) : inkChart(printer.space, 300)) {
            patches.targets.add(printer.space, device);
            patches.measured.add(YK_SPECTRAL, printer.reflectance(device));
        }
        set(params(), patches.targets.data(), patches.measured.data(), patches.targets.size(), nullptr);
    }

    // Each job has a folder of its own. The check for the file in build() therefore can't be
    // misled by a link that another job saved under the same name.
    const TemporaryFolder _folder;
    const Params _params;
};

class Link {
public:
    // Builds the job and keeps the file's content in memory, so that a function can return a Link
    // although its job ends there. After a failed build the content is empty.
    explicit Link(const LinkJob& job)
        : bytes(job.build() == YK_OK ? readFile(job.path()) : "")
        , profile(_YKProfile::fromBytes(bytes))
        , _transform(std::array{profile}, 0) {}

    // Inks are in percent and RGB values go from 0 to 255, for the source as well as for the
    // result.
    Device operator()(const Device& source) const {
        Device inks(_transform.outputs);
        _transform.apply(source.data(), inks.data());
        return inks;
    }
    // Replaces each colour of the ramp by what the link makes of it, which works in place because
    // no result depends on a neighbour. std::cref keeps the algorithm from copying the whole link.
    std::vector<Device> along(const Device& from, const Device& to) const {
        std::vector<Device> inks = ramp(from, to);
        std::ranges::transform(inks, inks.begin(), std::cref(*this));
        return inks;
    }

    // Members are initialised in the order of their declaration: the profile is made from the
    // bytes and the transform from the profile, so these three must stay in this order.
    const std::string bytes;
    const Ref<_YKProfile> profile;

private:
    const _YKTransform _transform;
};

// Of colours that both printers have.
double meanError(const Link& link, const TestPrinter& source, const TestPrinter& destination) {
    Random random;
    Errors errors;
    for (int i = 0; i < 300; ++i) {
        Device device = random.device(source.space, 250);
        // Draws the colours in from the edge of the gamut, which the two printers needn't share:
        // RGB values of 0 and 255 become 40 and 218.5, and a solid ink becomes 80 percent.
        for (double& value : device)
            value = source.space == YK_RGB ? 40 + 0.7 * value : 0.8 * value;
        errors.add(source.lab(device), destination.lab(link(device)));
    }
    return errors.mean();
}

// The random colours have no limit of their own, and the first one has 400 percent, so the link
// gets plenty of input above the limits that the tests set. It needs a link from CMYK.
double mostInk(const Link& link) {
    Random random;
    double most = sumOf(link({100, 100, 100, 100}));
    for (int i = 0; i < 3000; ++i)
        most = std::max(most, sumOf(link(random.device(YK_CMYK))));
    return most;
}

struct LinkKind {
    int source, destination, type, version;
};

class LinkKinds : public testing::TestWithParam<LinkKind> {};

} // namespace

// The rows are a selection rather than all combinations. Those that keep black have inks on both
// sides, as RGB has no black channel to keep.
INSTANTIATE_TEST_SUITE_P(, LinkKinds,
                         testing::Values(LinkKind{YK_CMYK, YK_CMYK, YK_LINK_NEW_BLACK, 4},
                                         LinkKind{YK_CMYK, YK_CMYK, YK_LINK_KEEP_BLACK, 2},
                                         LinkKind{YK_CMYK, YK_CMYK, YK_LINK_SPECTRAL, 4},
                                         LinkKind{YK_RGB, YK_CMYK, YK_LINK_NEW_BLACK, 2},
                                         LinkKind{YK_CMYK, YK_RGB, YK_LINK_SPECTRAL, 4},
                                         LinkKind{YK_CMYK, YK_5COLOR, YK_LINK_KEEP_BLACK, 4}));

TEST_P(LinkKinds, PrintTheColoursOfTheSource) {
    const auto [sourceSpace, destinationSpace, type, version] = GetParam();
    const TestPrinter source{sourceSpace}, destination{destinationSpace, otherPress.press};
    const LinkJob job(source, destination, 13);
    YKLinkProfileParamsSetLinkType(job.params(), type);
    YKLinkProfileParamsSetProfileVersion(job.params(), version);
    // Also set for an RGB destination, where no total of inks is checked: the test returns before
    // that.
    YKLinkProfileParamsSetInkLimit(job.params(), 280);
    const Link link(job);
    EXPECT_THAT(IccCheck::faults(link.bytes), IsEmpty());
    // The ICC header has the major version in its byte 8.
    EXPECT_EQ(link.bytes[8], version);
    // This tag names the colorants on the output side of a link. CMYK and RGB need no names, but a
    // space that just counts its colours does.
    EXPECT_EQ(link.profile->has(signature("clot")), destinationSpace == YK_5COLOR);
    EXPECT_EQ(*link.profile->metadata()->find("DeviceLinkSourceProfileName"), "Profiles/Sheetfed.icc");

    EXPECT_LT(meanError(link, source, destination), destinationSpace == YK_RGB ? 1 : 0.6);
    const Device paper(fixedCoordinateCount(sourceSpace), sourceSpace == YK_RGB ? 255 : 0);
    EXPECT_THAT(link(paper), Each(destinationSpace == YK_RGB ? 255 : 0));
    // What follows feeds CMYK values to the link and looks at inks in the result, so it makes
    // sense just between printers with inks.
    if (sourceSpace == YK_RGB || destinationSpace == YK_RGB)
        return;
    // The extra 0.1 leaves room for the rounding of table entries.
    EXPECT_LE(mostInk(link), 280.1);
    // The ramps end at 70 + 60 + 60 + 100 = 290 percent, just above the limit of 280. So they also
    // show whether the inks stay smooth where the limit begins to cut.
    for (const Device& solid : {Device{0, 100, 100, 0}, {100, 0, 100, 0}, {100, 70, 0, 0}, {0, 0, 100, 0}}) {
        const std::vector<Device> toBlack = link.along(solid, {70, 60, 60, 100});
        EXPECT_LE(largestStep(link.along(paper, solid)), 2);
        EXPECT_LE(largestStep(toBlack), 2);
        EXPECT_LE(turnsOf(toBlack), 6);
    }
}

// A tint of black stays free of the other inks, and dark colours without black don't get any. The
// tone in between may change, since the presses differ in dot gain: there the lightness has to
// match, not the percentage.
TEST(Link, KeepsTheBlackOfItsSource) {
    const LinkJob job(press, otherPress);
    YKLinkProfileParamsSetLinkType(job.params(), YK_LINK_KEEP_BLACK);
    const Link link(job);
    for (const Device& inks : link.along({0, 0, 0, 0}, {0, 0, 0, 100}))
        EXPECT_THAT(std::span(inks).first(black), Each(0));
    EXPECT_EQ(link({0, 0, 0, 100})[black], 100);
    EXPECT_NEAR(otherPress.lab(link({0, 0, 0, 50}))[0], press.lab({0, 0, 0, 50})[0], 0.5);
    EXPECT_EQ(link({80, 70, 70, 0})[black], 0);
}

// Kept black and the spectrum each leave it no other choice.
TEST(Link, ChangesLittleFromAPrinterToItself) {
    for (const int type : {YK_LINK_KEEP_BLACK, YK_LINK_SPECTRAL}) {
        const LinkJob job(press, press);
        YKLinkProfileParamsSetLinkType(job.params(), type);
        YKLinkProfileParamsSetGamutMapping(job.params(), YK_LINK_BLACK_POINT);
        const Link link(job);
        Random random;
        Errors changes;
        for (int i = 0; i < 500; ++i) {
            const Device device = random.device(YK_CMYK, 300);
            // With just two colours in the list, the largest step is the change that the link
            // makes. The percentile below lets about 25 of the 500 colours change more.
            changes.all.push_back(largestStep({device, link(device)}));
        }
        EXPECT_LT(changes.percentile95(), 0.5) << type;
    }
}

// The driver of the source hides its inks, but the spectrum tells them.
TEST(Link, MatchesSpectra) {
    const TestPrinter source{YK_RGB};
    // Sums the squared differences over all colours and bands without dividing by their count.
    // That is enough, because both link types are tried with the same number of them and just the
    // ratio of the two results matters.
    const auto errorOf = [&](int type) {
        const LinkJob job(source, otherPress);
        YKLinkProfileParamsSetLinkType(job.params(), type);
        const Link link(job);
        Random random;
        double squares = 0;
        for (int i = 0; i < 200; ++i) {
            const Device device = random.device(YK_RGB);
            const auto wanted = source.reflectance(device), printed = otherPress.reflectance(link(device));
            for (std::size_t band = 0; band < wanted.size(); ++band)
                squares += std::pow(wanted[band] - printed[band], 2);
        }
        return std::sqrt(squares);
    };
    EXPECT_LT(errorOf(YK_LINK_SPECTRAL), 0.85 * errorOf(YK_LINK_NEW_BLACK));
}

// The three components are kept in three ways: black with its tones unchanged, yellow pure but
// with tones that fit its colour on the other press, and red with a solid that stays solid. All
// this has to hold together with the ink limit, and without a jump where the pure colours end.
TEST(Link, KeepsInksPureAndLeadsSmoothlyToTheirNeighbours) {
    const LinkJob job(press, otherPress, 17);
    YKLinkProfileParamsSetInkLimit(job.params(), 240);
    job.preserve(blackComponent, YK_SOLID_TEXT);
    job.preserve(yellowComponent, YK_SOLID_MANAGED);
    job.preserve(redComponent, YK_SOLID_FULL);
    const Link link(job);
    for (double tone = 5; tone <= 100; tone += 5) {
        SCOPED_TRACE(tone);
        EXPECT_THAT(link({0, 0, 0, tone}), ElementsAre(0, 0, 0, DoubleNear(tone, 0.01)));
        EXPECT_THAT(link({0, 0, tone, 0}), ElementsAre(0, 0, testing::Gt(0), 0));
        // The ratio of the two inks changes along the way, from 5 of magenta with 97.5 of yellow
        // to 100 with 50. Red is thus tested as a family of mixtures, not as one ramp.
        EXPECT_THAT(link({0, tone, 100 - tone / 2, 0}), ElementsAre(0, testing::Gt(0), testing::Gt(0), 0));
    }
    EXPECT_LT(deltaE2000(press.lab({0, 0, 50, 0}), otherPress.lab(link({0, 0, 50, 0}))), 0.5);
    EXPECT_THAT(link({0, 100, 100, 0}), ElementsAre(0, 100, 100, 0));
    EXPECT_LE(mostInk(link), 240.1);
    // Leads from each pure colour into a mixture of all four inks. A hard border around what is
    // kept would show as a large step.
    for (const Device& pure : {Device{0, 0, 0, 50}, {0, 0, 0, 100}, {0, 0, 80, 0}, {0, 100, 100, 0}})
        EXPECT_LE(largestStep(link.along(pure, {60, 50, 50, 60})), 1.5);
}

// With ranges of 0 just the pure tints are kept. The colour range changes mixtures near them but
// leaves the tint itself exactly as it was, while the tone range acts on the tint.
TEST(Link, ReachesAsFarAsItsRangesSay) {
    const auto linkWith = [](double colourRange, double toneRange) {
        const LinkJob job(press, {.matte = 0.03});
        job.preserve(blackComponent, YK_SOLID_FULL, colourRange, toneRange);
        return Link(job);
    };
    const Device tint{0, 0, 0, 50}, mixture{30, 0, 0, 50};
    const Link narrow = linkWith(0, 0), amongColours = linkWith(100, 0), amongTones = linkWith(0, 100);
    EXPECT_LT(amongColours(mixture)[magenta], narrow(mixture)[magenta] - 3);
    EXPECT_EQ(amongColours(tint), narrow(tint));
    EXPECT_LT(amongTones(tint)[black], narrow(tint)[black] - 1); // on its way to a paler solid
}

TEST(Link, IsAsExactToManyInksAsToFour) {
    // The table grows with the channels of the source, here three, so eight inks only make each
    // entry longer. The grid of 0 takes the place of a count of points.
    const TestPrinter pictures{YK_RGB}, manyInks{YK_8COLOR, otherPress.press};
    EXPECT_LT(meanError(Link(LinkJob(pictures, manyInks, 0)), pictures, manyInks), 1);
}

// Equal RGB values count as black here, although the source has no black channel. No turns means
// that black never falls while the picture gets darker.
TEST(Link, PrintsGreysOfPicturesWithBlackAlone) {
    const LinkJob job({YK_RGB}, press);
    job.preserve(blackComponent, YK_SOLID_FULL);
    const std::vector<Device> greys = Link(job).along({255, 255, 255}, {0, 0, 0});
    for (const Device& inks : greys)
        EXPECT_THAT(std::span(inks).first(black), Each(0));
    EXPECT_EQ(greys.back()[black], 100);
    EXPECT_EQ(turnsOf(greys), 0);
}

// Both links print the same middle grey. The more black one of them uses, the less it needs of the
// three coloured inks: had the light one 150 percent in total, the saving one would have to stay
// below 105.
TEST(Link, MakesBlackAnewAsAsked) {
    const auto greyWith = [](bool mostBlack, int curve) {
        const LinkJob job(press, otherPress, 5);
        _YKBlackGeneration* generation = YKBlackGenerationCreate(mostBlack, true, 100, nullptr, nullptr, 0, curve);
        YKLinkProfileParamsSetBlackGeneration(job.params(), generation);
        YKBlackGenerationRelease(generation);
        return Link(job)({50, 50, 50, 0});
    };
    const Device light = greyWith(false, 1), saving = greyWith(true, 7);
    EXPECT_GT(saving[black], light[black] + 20);
    EXPECT_LT(sumOf(saving), 0.7 * sumOf(light));
}

// To a matte paper, whose black is much lighter, from a dim one.
TEST(Link, FitsColoursAsItsMappingSays) {
    const TestPrinter matte{.matte = 0.06};
    const Device paper(4), shadow{50, 50, 50, 75}, deepest{75, 75, 75, 100}, brown{25, 50, 50, 0};
    const auto linkWith = [&](int mapping, int saturation = 50) {
        const LinkJob job(press, matte, 5);
        YKLinkProfileParamsSetGamutMapping(job.params(), mapping);
        YKLinkProfileParamsSetSourcePerceptualSaturation(job.params(), saturation);
        return Link(job);
    };
    // How far apart in L* the matte paper prints two dark colours of the source. If both are
    // darker than its own black and get clipped, the difference is nearly 0, which is what the
    // relative mapping does; the other two mappings have to keep some.
    const auto shadowDetail = [&](const Link& link) {
        return matte.lab(link(shadow))[0] - matte.lab(link(deepest))[0];
    };
    const Link relative = linkWith(YK_LINK_RELATIVE), perceptual = linkWith(YK_LINK_PERCEPTUAL);
    EXPECT_LT(shadowDetail(relative), 0.3);
    EXPECT_GT(shadowDetail(linkWith(YK_LINK_BLACK_POINT)), 0.5);
    EXPECT_GT(shadowDetail(perceptual), 0.5);
    EXPECT_THAT(relative(paper), Each(0));
    EXPECT_THAT(perceptual(paper), Each(0));
    EXPECT_GT(labToLch(matte.lab(linkWith(YK_LINK_PERCEPTUAL, 90)(brown)))[1],
              1.1 * labToLch(matte.lab(perceptual(brown)))[1]);
    // A proof shows the other paper, too.
    EXPECT_LT(deltaE2000(press.lab(paper), matte.lab(linkWith(YK_LINK_ABSOLUTE)(paper))), 0.5);
}

TEST(Link, LeavesNoFileWhenRefusedOrStopped) {
    // Changes the parameters directly, past the setters, so that build() itself has to notice what
    // is wrong. It also checks there that no file exists.
    const auto statusAfter = [](const std::function<void(LinkParams&)>& change) {
        const LinkJob job(press, otherPress);
        change(job.params()->link);
        return job.build();
    };
    EXPECT_EQ(statusAfter([](LinkParams& link) { link.destination = {}; }), YK_BAD_PARAMETER);
    EXPECT_EQ(statusAfter([](LinkParams& link) { link.gridPoints = 1; }), YK_BAD_PARAMETER);
    EXPECT_EQ(statusAfter([](LinkParams& link) { link.inkLimit = 50; }), YK_BAD_PARAMETER);
    EXPECT_EQ(statusAfter([](LinkParams& link) { link.source.colorSpace = YK_RGB; }), spaceMismatch);
    // The first patch is the paper. Overwritten with the second one, it leaves the chart without a
    // white.
    EXPECT_EQ(statusAfter([](LinkParams& link) { link.source.targets[0] = link.source.targets[1]; }),
              YK_NO_WHITE_PATCH);

    // With 33 points for each of four inks the table has 33^4 = 1185921 entries, which gives the
    // test time to stop the build halfway.
    const LinkJob job(press, otherPress, 33);
    _YKProgressControlHandle* control = YKProgressControlObjectCreate(100);
    auto building = std::async(std::launch::async, [&] { return job.build(control); });
    // Also ends when the build is over, so a build that fails early makes the test fail instead of
    // hang.
    while (YKProgressControlGetCurrentValue(control) < 51 &&
           building.wait_for(std::chrono::milliseconds(1)) == std::future_status::timeout) {
    }
    YKProgressControlStopProcess(control);
    // Waits for the other thread. The control must not be released before, as the build still uses
    // it.
    EXPECT_EQ(building.get(), YK_STOPPED);
    YKProgressControlObjectRelease(control);
}

namespace {

// Reads a link through the library's own functions. The values are copied before the link is
// closed. A getter that fails leaves its vector empty, and the getters are also asked when opening
// has failed, which the refused files below rely on.
struct ReadLink {
    explicit ReadLink(const std::string& path) {
        _YKLink* link = YKLinkOpen(text(path.c_str()).get(), &status);
        const double* values = nullptr;
        int length = 0;
        if (YKGetLinkInputCurve(link, &values, &length))
            curves.assign(values, values + length);
        if (YKGetLinkRenderedData(link, &values, &length, &gridPoints))
            table.assign(values, values + length);
        spaces = {YKGetLinkInputColorSpace(link), YKGetLinkOutputColorSpace(link)};
        YKLinkClose(link);
    }
    RFStatus status = -1;
    std::array<int, 2> spaces;
    int gridPoints = 0;
    std::vector<double> curves, table;
};

} // namespace

TEST(LinkReading, GivesWhatTheLinkDoes) {
    const LinkJob job({YK_RGB}, press, 5);
    const Link link(job);
    const ReadLink read(job.path());
    EXPECT_THAT(read.spaces, ElementsAre(YK_RGB, YK_CMYK));
    ASSERT_EQ(read.gridPoints, 5);
    ASSERT_EQ(read.curves.size(), 3u * 256);
    ASSERT_EQ(read.table.size(), 4u * 125);
    // The curves are stored by entry, with three channels in each. Entry 51 of 0 to 255 is 0.2, so
    // the curves have to be straight lines.
    EXPECT_THAT(std::span(read.curves).subspan(3 * 51, 3), Each(DoubleNear(0.2, 1e-4)));
    const Device inks = link({255, 127.5, 0});
    // The picked colour lies on a grid point, 4, 2 and 0 of five, so no interpolation is involved.
    // The first channel varies slowest: its step is 25 entries, that of the second 5. Entries go
    // from 0 to 1, hence the 100.
    for (const int ink : {cyan, magenta, yellow, black})
        EXPECT_NEAR(100 * read.table[4 * (4 * 25 + 2 * 5) + ink], inks[ink], 0.02);
}

TEST(LinkReading, TakesLinksOfOthersAndNothingElse) {
    const TemporaryFolder folder;
    const LcmsProfile limiting(cmsCreateInkLimitingDeviceLink(cmsSigCmykData, 200));
    ASSERT_TRUE(cmsSaveProfileToFile(limiting.get(), (folder / "Limit.icc").c_str()));
    const ReadLink read(folder / "Limit.icc");
    ASSERT_EQ(read.table.size(), 4 * std::pow(read.gridPoints, 4));
    // The last entry belongs to all four inks at 100 percent. Limited to 200 percent in total, its
    // values add up to 2.
    EXPECT_NEAR(std::accumulate(read.table.end() - 4, read.table.end(), 0.0), 2, 0.01);

    const std::string bytes = readFile(folder / "Limit.icc");
    folder.save("Cut.icc", bytes.substr(0, bytes.size() / 2));
    const LcmsProfile display(cmsCreate_sRGBProfile());
    ASSERT_TRUE(cmsSaveProfileToFile(display.get(), (folder / "Display.icc").c_str()));
    // One file is broken off, one is a sound profile but no link, and one was never written.
    for (const char* name : {"Cut.icc", "Display.icc", "Missing.icc"}) {
        const ReadLink refused(folder / name);
        EXPECT_NE(refused.status, YK_OK) << name;
        EXPECT_THAT(refused.spaces, Each(YK_UNDEFINED));
        EXPECT_THAT(refused.table, IsEmpty());
    }
}

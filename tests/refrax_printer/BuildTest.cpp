#include "Printers.h"

#include "printer/MeasuredChart.h"
#include "refrax_profile/IccCheck.h"

#include <sys/resource.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>
#include <future>
#include <iostream>
#include <thread>

using testing::Each;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {
constexpr const char* oneProcessor = "TW_ONE_PROCESSOR";
}

// The standard library asks this one how many threads are worth while.
extern "C" [[gnu::visibility("default")]] int get_nprocs() noexcept {
    return std::getenv(oneProcessor) ? 1 : int(sysconf(_SC_NPROCESSORS_ONLN));
}

namespace {

// Printer profiles without the moment of their making.
std::string withoutDate(std::string profile) {
    constexpr std::size_t date = 24, identifier = 84;
    profile.replace(date, 12, 12, '\0');
    profile.replace(identifier, 16, 16, '\0');
    return profile;
}

double meanError(const BuiltProfile& profile, const TestPrinter& printer) {
    Random random;
    Errors errors;
    for (int i = 0; i < 300; ++i) {
        const Device device = random.device(printer.space, 300);
        errors.add(printer.lab(device), profile.lab(device));
    }
    return errors.mean();
}

RFStatus refusalOf(const MeasuredPatches& patches, int space) {
    const TemporaryFolder folder;
    RFStatus status = -1;
    EXPECT_FALSE(startBuild(patches, printerParams(space), folder / "None.icc", &status));
    EXPECT_FALSE(std::filesystem::exists(folder / "None.icc"));
    return status;
}

// A measurement document as the application writes it.
class ChartDocument {
public:
    ChartDocument(const MeasuredPatches& patches, const Params& params) {
        const auto add = [&](const char* group, const Colors& colors) {
            YKCxf3AddColors(stream, text(group).get(), colors.data(), colors.size(), params.get(), nullptr, &status);
            EXPECT_EQ(status, YK_OK);
        };
        add("Target", patches.targets);
        YKCxf3AddMeasurementCondition(stream, text("M2_Measurement_spec").get());
        YKCxf3AddMeasuredColors(stream, text("M2_Measurement").get(), text("M2_Measurement_spec").get(),
                                patches.measured.data(), patches.measured.size(), nullptr, &status);
        EXPECT_EQ(status, YK_OK);
        YKCxf3AddProfileParams(stream, params.get(), &status);
        EXPECT_EQ(status, YK_OK);
    }
    ~ChartDocument() { YKCxf3CloseStream(stream); }

    const YKStreamHandle stream = YKCxf3OpenStream();
    RFStatus status = YK_OK;
};

// With new readings under a light. The application knows the groups of documents by such roles.
RFStatus improveProfile(const TemporaryFolder& folder, const std::string& source, const std::string& name,
                        const MeasuredPatches& added, const std::string& light = "M2") {
    const auto roles = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
    for (const char* known : {"M0", "M2"})
        roles->set(std::string(known) + "MeasurementsObjectType", std::string(known) + "_Measurement");
    _YKCxf3ProcessFileParams* process = YKCxf3ProcessFileParamsCreate();
    YKCxf3ProcessFileParamsSetColorGroupNames(process, roles.get());
    YKCxf3ProcessFileParamsSetSelectedColorGroupName(process, text((light + "MeasurementsObjectType").c_str()).get());
    RFStatus status = -1;
    const auto usual = Params::adopt(YKProfilePrinterParamsCreate());
    YKDeviceProfileRelease(YKProfileCreateOptimizedAdv(
        text((folder / source).c_str()).get(), added.targets.data(), added.measured.data(),
        text((folder / name).c_str()).get(), added.targets.size(), usual.get(), nullptr, nullptr, process, &status));
    YKCxf3ProcessFileParamsRelease(process);
    return status;
}

} // namespace

TEST(PrinterBuild, WritesEveryFormThatIsAskedFor) {
    const MeasuredPatches patches = measure({}, inkChart(YK_CMYK, 400));
    const struct {
        int version, bits, toColour, toDevice;
    } forms[] = {{2, 16, 1, 1}, {4, 8, 1, 1}, {2, 8, 2, 1}, {4, 16, 3, 5}};
    for (const auto& [version, bits, toColour, toDevice] : forms) {
        SCOPED_TRACE(testing::Message() << "version " << version << ", " << bits << " bits");
        const Params params = printerParams(YK_CMYK);
        YKProfilePrinterParamsSetProfileVersion(params.get(), version);
        YKProfilePrinterParamsSetTableBitDepth(params.get(), bits);
        YKProfilePrinterParamsSetTableSizeAToBWithEnum(params.get(), toColour, YK_CMYK);
        YKProfilePrinterParamsSetTableSizeBToAWithEnum(params.get(), toDevice);
        const BuiltProfile profile = build(patches, params);
        EXPECT_EQ(profile.bytes[8], version);
        EXPECT_LT(meanError(profile, {}), 0.6);
        EXPECT_EQ(profile.profile->description(), "Printer");
        EXPECT_EQ(*profile.profile->metadata()->find("CreatorApp"), "Chromaforge");
        if (toDevice == 5) {
            EXPECT_FALSE(profile.profile->has(signature("B2A1"))); // good for proofs only
            continue;
        }
        EXPECT_THAT(IccCheck::faults(profile.bytes), IsEmpty());
        EXPECT_THAT(profile.device({100, 0, 0}), Each(0));
    }
}

TEST(PrinterBuild, RepeatsItselfOnEveryMachine) {
    const MeasuredPatches patches = measure({}, inkChart(YK_CMYK, 400));
    const Params params = printerParams(YK_CMYK);
    YKProfilePrinterParamsSetTableSizeBToAWithEnum(params.get(), 1);
    const auto checksum = [&] {
        return std::to_string(std::hash<std::string>()(withoutDate(build(patches, params).bytes)));
    };
    const std::string expected = checksum();
    // A process keeps its threads: the machine with a single core is another one.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    setenv(oneProcessor, "1", true);
    EXPECT_EXIT((std::cerr << checksum(), std::_Exit(0)), testing::ExitedWithCode(0), expected);
    unsetenv(oneProcessor);
}

TEST(PrinterBuild, CostsLittle) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the watched program costs more";
#endif
    const Params params = printerParams(YK_CMYK);
    const auto secondsFor = [&](int patches) {
        const MeasuredPatches chart = measure({}, inkChart(YK_CMYK, patches));
        const std::clock_t start = std::clock(); // of all cores together
        build(chart, params);
        return double(std::clock() - start) / CLOCKS_PER_SEC;
    };
    constexpr int usual = 1600, most = 6000;
    const double seconds = secondsFor(usual);
    EXPECT_LT(seconds, 20);
    EXPECT_LT(secondsFor(most), seconds * most / usual);
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    EXPECT_LT(usage.ru_maxrss, 400 * 1024) << "kilobytes";
}

TEST(PrinterBuild, SeesSpectraUnderTheViewersLight) {
    const TestPrinter printer;
    MeasuredPatches patches;
    const std::vector<Device> chart = inkChart(YK_CMYK, 400);
    for (const Device& device : chart) {
        patches.targets.add(YK_CMYK, device);
        patches.measured.add(YK_SPECTRAL, printer.reflectance(device));
    }
    const Params params = printerParams(YK_CMYK);
    _YKIlluminant* incandescent = YKIlluminantCreateForStandard(YK_ILLUMINANT_A);
    _YKViewingEnvironment* room = YKViewingEnvironmentCreateWithIlluminant(incandescent);
    YKProfilePrinterParamsSetViewIlluminant(params.get(), room);
    YKViewingEnvironmentRelease(room);
    YKIlluminantRelease(incandescent);
    const BuiltProfile profile = build(patches, params);
    const SpectralWeights& light = standardWeights(YK_ILLUMINANT_A);
    const Matrix3 toD50 = adaptation(light.white, whiteD50);
    for (const Device& device : {Device{0, 0, 0, 0}, {0, 80, 20, 0}, {60, 0, 90, 10}})
        EXPECT_LT(deltaE2000(xyzToLab(toD50 * light.xyz(printer.reflectance(device))), profile.lab(device)), 0.5);
}

TEST(PrinterBuild, RefusesWhatMakesNoProfile) {
    const TestPrinter printer;
    const std::vector<Device> chart = inkChart(YK_CMYK, 400);
    const auto statusFor = [&](const std::vector<Device>& devices, const auto& change) {
        MeasuredPatches patches;
        for (std::size_t i = 0; i < devices.size(); ++i)
            patches.add(YK_CMYK, devices[i], change(i, printer.lab(devices[i])));
        return refusalOf(patches, YK_CMYK);
    };
    const auto unchanged = [](std::size_t, const Triple& lab) { return lab; };

    EXPECT_EQ(statusFor({}, unchanged), YK_BAD_PARAMETER);
    EXPECT_EQ(statusFor({chart.begin() + 1, chart.end()}, unchanged), YK_NO_WHITE_PATCH);
    EXPECT_EQ(statusFor({{0, 0, 0, 0}, {100, 0, 0, 0}, {0, 0, 0, 100}}, unchanged), YK_GAMUT_NOT_SUPPORTED);
    std::vector<Device> greys = chart, withoutBlack = chart;
    std::erase_if(greys, [](const Device& inks) { return inks[0] != inks[1] || inks[1] != inks[2]; });
    std::erase_if(withoutBlack, [](const Device& inks) { return inks[3] > 0; });
    for (const auto& part : {greys, withoutBlack})
        EXPECT_EQ(statusFor(part, unchanged), YK_GAMUT_NOT_SUPPORTED);
    EXPECT_EQ(statusFor(chart, [](std::size_t, const Triple& lab) { return Triple{40 + lab[0] / 10, lab[1], lab[2]}; }),
              YK_GAMUT_NOT_SUPPORTED);
    EXPECT_EQ(statusFor(chart, [](std::size_t i, const Triple& lab) { return i == 0 ? Triple{60, 0, 0} : lab; }),
              YK_WHITE_DARKER_THAN_PATCHES);
    EXPECT_EQ(statusFor(chart, [](std::size_t i, const Triple& lab) { return i == 0 ? Triple{2, 0, 0} : lab; }),
              YK_WHITE_DARKER_THAN_BLACK);
    EXPECT_EQ(statusFor(chart, // a later part of it was measured in place of another
                        [&](std::size_t i, const Triple& lab) {
                            return i >= 300 && i < 340 ? printer.lab(chart[i + 50]) : lab;
                        }),
              YK_TARGET_DATA_INVALID);

    std::vector<Device> twice = chart;
    twice.insert(twice.end(), chart.begin(), chart.end());
    EXPECT_EQ(statusFor(twice, [&](std::size_t i, const Triple& lab) { return i % 9 ? lab : Triple{lab[0], 99, 99}; }),
              YK_PATCHES_VARY);
    EXPECT_EQ(statusFor(chart, [](std::size_t i, const Triple& lab) { return i == 7 ? Triple{NAN, 0, 0} : lab; }),
              YK_BAD_PARAMETER);
}

// A file may name its columns wrongly, or have 0 where nothing was read.
TEST(PrinterBuild, KnowsInksByTheirColours) {
    const struct {
        int space;
        std::vector<std::pair<int, int>> swapped;
    } cases[] = {{YK_CMYK, {{0, 1}, {1, 2}, {0, 3}}}, {YK_8COLOR, {{0, 1}, {2, 4}, {3, 4}, {0, 6}, {1, 7}}}};
    for (const auto& [space, swapped] : cases) {
        const TestPrinter printer{space};
        const std::vector<Device> chart = inkChart(space, space == YK_CMYK ? 400 : 800);
        for (const auto& [first, second] : swapped) {
            SCOPED_TRACE(testing::Message() << space << ": " << first << " and " << second);
            MeasuredPatches patches;
            for (const Device& device : chart) {
                Device printed = device;
                std::swap(printed[first], printed[second]);
                patches.add(space, device, printer.lab(printed));
            }
            EXPECT_EQ(refusalOf(patches, space), YK_TARGET_DATA_INVALID);
        }
        MeasuredPatches patches;
        for (std::size_t i = 0; i < chart.size(); ++i)
            patches.add(space, chart[i], i % 12 == 11 ? Triple{} : printer.lab(chart[i]));
        EXPECT_EQ(refusalOf(patches, space), YK_TARGET_DATA_INVALID) << space;
    }

    // Newsprint is pale, and strong further inks on it are what the usual ones would like to be.
    const Triple paper{82, 0, 3};
    const std::vector<Triple> inks{{52, -27, -31}, {49, 53, 0}, {76, 1, 68}, {28, 1, 2}, {42, 62, -2}, {47, -31, -39}};
    EXPECT_NO_THROW(MeasuredChart::requireNamedInks(ForwardModel(YK_6COLOR, paper, inks)));
}

TEST(PrinterBuild, StopsWhenAsked) {
    const TemporaryFolder folder;
    const MeasuredPatches chart = measure({YK_5COLOR}, inkChart(YK_5COLOR, 500));
    const Params params = printerParams(YK_5COLOR);
    folder.save("Old.icc", build(chart, params, ChartDocument(chart, params).stream).bytes);
    const std::string path = folder / "New.icc";
    using Control = _YKProgressControlHandle;
    const std::pair<const char*, std::function<_YKDeviceProfile*(Control*, RFStatus*)>> builds[] = {
        {"new", [&](Control* control, RFStatus* status) { return startBuild(chart, params, path, status, control); }},
        {"optimised",
         [&](Control* control, RFStatus* status) {
             return YKProfileCreateOptimizedAdv(text((folder / "Old.icc").c_str()).get(), chart.targets.data(),
                                                chart.measured.data(), text(path.c_str()).get(), chart.targets.size(),
                                                params.get(), control, nullptr, nullptr, status);
         }},
    };
    for (const auto& [name, start] : builds)
        for (const int moment : {1, 45, 85}) {
            SCOPED_TRACE(testing::Message() << name << ", at " << moment << " %");
            Control* control = YKProgressControlObjectCreate(100);
            RFStatus status = -1;
            auto building = std::async(std::launch::async, [&] { return start(control, &status); });
            int before = 0;
            while (before < moment && building.wait_for(std::chrono::milliseconds(1)) == std::future_status::timeout) {
                const int now = YKProgressControlGetCurrentValue(control);
                EXPECT_GE(now, before);
                before = now;
            }
            YKProgressControlStopProcess(control);
            const auto asked = std::chrono::steady_clock::now();
            EXPECT_EQ(building.get(), nullptr);
            EXPECT_LT(std::chrono::steady_clock::now() - asked, std::chrono::seconds(1));
            EXPECT_EQ(status, YK_STOPPED);
            EXPECT_FALSE(std::filesystem::exists(path));
            YKProgressControlObjectRelease(control);
        }
}

TEST(PrinterBuild, ImprovesAProfileAfterThePrinterHasChanged) {
    const TestPrinter before, after{YK_CMYK, {.dotGain = 0.2, .strength = {1, 0.95, 1, 1, 1, 1, 1, 1}}};
    const MeasuredPatches chart = measure(before, inkChart(YK_CMYK, 700));
    const Params params = printerParams(YK_CMYK, {.inkLimit = 260});
    YKProfilePrinterParamsSetTableSizeBToAWithEnum(params.get(), 1);
    const TemporaryFolder folder;
    const BuiltProfile old = build(chart, params, ChartDocument(chart, params).stream);
    folder.save("Old.icc", old.bytes);

    // Other programs' profiles have nothing but their tables.
    YKProfilePrinterParamsSetEnableCxfData(params.get(), false);
    folder.save("Foreign.icc", build(chart, params).bytes);

    std::vector<Device> fewer = inkChart(YK_CMYK, 300);
    const MeasuredPatches added = measure(after, fewer);
    const auto improve = [&](const char* source, const char* name) {
        EXPECT_EQ(improveProfile(folder, source, name, added), YK_OK);
        return BuiltProfile(folder / name);
    };
    const BuiltProfile improved = improve("Old.icc", "New.icc"), again = improve("New.icc", "Newest.icc"),
                       foreign = improve("Foreign.icc", "Ours.icc");

    EXPECT_GT(meanError(old, after), 1.3);
    EXPECT_LT(meanError(improved, after), 0.6);
    EXPECT_LT(meanError(again, after), 0.6);
    EXPECT_LT(meanError(foreign, after), 0.7);
    EXPECT_THAT(IccCheck::faults(improved.bytes), IsEmpty());
    EXPECT_THAT(foreign.profile->cxf(), IsEmpty());

    // The separation is still the old one, and the document has all patches.
    for (const BuiltProfile* profile : {&improved, &foreign}) {
        const Device darkest = profile->device({0, 0, 0});
        EXPECT_LE(std::accumulate(darkest.begin(), darkest.end(), 0.0), 263);
    }
    const YKStreamHandle document = YKCxf3ProfileOpenStream(text((folder / "New.icc").c_str()).get());
    std::set<Device> united;
    for (const auto* patches : {&chart, &added})
        for (int i = 0; i < patches->targets.size(); ++i) {
            const auto values = std::as_const(*patches->targets.data()[i]).coordinates();
            united.emplace(values.begin(), values.end());
        }
    for (const char* group : {"Target", "M2_Measurement"}) {
        _YKColor** colours = nullptr;
        unsigned long count = 0;
        YKCxf3GetColors(document, text(group).get(), &colours, &count);
        EXPECT_GE(count, united.size()) << group;
        EXPECT_LE(count, united.size() + 20) << group;
    }
    YKCxf3CloseStream(document);
}

// A profile and its improvements, of a chart that was measured under M2.
class Improving : public testing::Test {
protected:
    Improving() {
        const Params params = printerParams(YK_CMYK, {.inkLimit = 260, .maximumBlack = true});
        YKProfilePrinterParamsSetTableSizeBToAWithEnum(params.get(), 1);
        const MeasuredPatches chart = measure(printer, inkChart(YK_CMYK, 500));
        folder.save("Old.icc", build(chart, params, ChartDocument(chart, params).stream).bytes);
    }
    RFStatus improve(const std::string& source, const std::string& name, const MeasuredPatches& added,
                     const char* light = "M2") const {
        return improveProfile(folder, source, name, added, light);
    }

    const TestPrinter printer;
    const TemporaryFolder folder;
};

TEST_F(Improving, KeepsBlackAndDocumentWithReadingsUnderAnotherLight) {
    const MeasuredPatches added = measure(printer, inkChart(YK_CMYK, 200));
    ASSERT_EQ(improve("Old.icc", "New.icc", added, "M0"), YK_OK);
    const BuiltProfile old(folder / "Old.icc"), improved(folder / "New.icc");
    for (const double lightness : {70.0, 50.0, 30.0})
        EXPECT_NEAR(improved.device({lightness, 0, 0})[3], old.device({lightness, 0, 0})[3], 3) << lightness;
    EXPECT_THAT(improved.profile->cxf(), Not(HasSubstr("M0_Measurement")));
    EXPECT_EQ(improve("New.icc", "Newest.icc", added), YK_OK);
    EXPECT_THAT(BuiltProfile(folder / "Newest.icc").profile->cxf(), HasSubstr("M2_Measurement"));
}

TEST_F(Improving, FollowsASingleSpotColourThatHasDrifted) {
    const Device spot{20, 85, 60, 5};
    const Triple usual = printer.lab(spot);
    const auto readAs = [&](const Triple& lab) {
        MeasuredPatches one;
        one.add(YK_CMYK, spot, lab);
        return one;
    };
    for (const double drift : {5.0, 12.0, 20.0}) {
        const Triple now{usual[0] + 0.6 * drift, usual[1] - 0.8 * drift, usual[2]};
        ASSERT_EQ(improve("Old.icc", "New.icc", readAs(now)), YK_OK) << drift;
        EXPECT_LT(deltaE76(BuiltProfile(folder / "New.icc").lab(spot), now), 0.4 * drift) << drift;
    }
    EXPECT_EQ(improve("Old.icc", "None.icc", readAs(printer.lab({100, 0, 0, 0}))), YK_TARGET_DATA_INVALID);
}

TEST_F(Improving, TakesNoInkForThePaper) {
    const std::vector<Device> chart = inkChart(YK_CMYK, 100);
    for (const Device& read : {Device{100, 0, 0, 0}, {0, 0, 20, 0}}) {
        MeasuredPatches added;
        for (const Device& device : chart)
            added.add(YK_CMYK, device, printer.lab(device == chart.front() ? read : device));
        EXPECT_EQ(improve("Old.icc", "None.icc", added), YK_WHITE_DARKER_THAN_PATCHES);
    }

    // A few strong colours outshine nothing, but they would have the new paper's tint.
    MeasuredPatches few = measure(printer, {{100, 0, 0, 0}, {0, 100, 0, 0}, {0, 0, 100, 0}, {0, 0, 0, 100}});
    few.add(YK_CMYK, Device(4), printer.lab({0, 0, 20, 0}));
    EXPECT_EQ(improve("Old.icc", "None.icc", few), YK_TARGET_DATA_INVALID);
}

// Whatever is printed there has its tint, so that it isn't a misread paper.
TEST_F(Improving, GoesOverToBrownPaper) {
    const Triple brown = labToXyz({62, 8, 22}), white = labToXyz(printer.lab(Device(4)));
    const auto printed = [&](const Device& device) {
        Triple xyz = labToXyz(printer.lab(device));
        for (int axis = 0; axis < 3; ++axis)
            xyz[axis] *= brown[axis] / white[axis];
        return xyzToLab(xyz);
    };
    MeasuredPatches added;
    for (const Device& device : inkChart(YK_CMYK, 100))
        added.add(YK_CMYK, device, printed(device));
    ASSERT_EQ(improve("Old.icc", "New.icc", added), YK_OK);
    const Device pale{20, 10, 10, 0};
    EXPECT_LT(deltaE2000(BuiltProfile(folder / "New.icc").lab(pale), printed(pale)), 2);
}

TEST_F(Improving, KeepsNoMisreadPaperForTheNextTime) {
    MeasuredPatches added = measure(printer, {Device(4), {100, 0, 0, 0}, {0, 100, 0, 0}, {0, 0, 0, 50}}), spot;
    added.add(YK_CMYK, Device(4), printer.lab({0, 0, 60, 0}));
    ASSERT_EQ(improve("Old.icc", "New.icc", added), YK_OK);
    spot.add(YK_CMYK, {20, 85, 60, 5}, printer.lab({20, 85, 60, 5}));
    ASSERT_EQ(improve("New.icc", "Newest.icc", spot), YK_OK);
    const Triple grey = printer.lab(BuiltProfile(folder / "Newest.icc").device({70, 0, 0}));
    EXPECT_LT(std::hypot(grey[1], grey[2]), 1);
}

TEST(PrinterBuild, InventsPrintersFromTheirInks) {
    const TemporaryFolder folder;
    const std::vector<Triple> inks{{95, 0, 0}, {60, -57, -36},        {53, 72, -52}, {94, 4, 79},
                                   {5, 0, 1},  {68.02, 43.06, 68.15}, {45, -60, 20}};
    Colors colours;
    for (const Triple& ink : inks)
        colours.add(YK_LAB, ink);
    const auto make = [&](int count) {
        RFStatus status = -1;
        YKProfileCmykPlusNCreate(colours.data(), count, text((folder / "Inks.icc").c_str()).get(), &status);
        return status;
    };
    EXPECT_EQ(make(5), YK_BAD_PARAMETER);
    ASSERT_EQ(make(7), YK_OK);
    const BuiltProfile profile(folder / "Inks.icc");
    EXPECT_THAT(IccCheck::faults(profile.bytes), IsEmpty());
    for (std::size_t ink = 0; ink < inks.size(); ++ink) {
        Device solid(6);
        if (ink > 0)
            solid[ink - 1] = 100;
        EXPECT_LT(deltaE76(profile.lab(solid), inks[ink]), 0.3) << ink;
    }
    const Device orange = profile.device(inks[5], 3);
    EXPECT_GT(orange[4], 50);
    EXPECT_LT(deltaE2000(inks[5], profile.lab(orange)), 2);
}

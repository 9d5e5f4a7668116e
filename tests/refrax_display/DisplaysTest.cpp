/*
 * Tests how displays are numbered and recognised, and how they get, keep and regain their profiles
 * and video tables. A fixture puts a pretended window system in place of the real one: tests
 * change its outputs, ramps and published profiles, let the library look again, and compare what
 * it wrote. Files live in a temporary folder and outlast a pretended log-in, whereas the published
 * profiles and notes are lost with it. Other tests fork or kill processes that measure, use a
 * simulated monitor, read tables out of profiles, and, where there is an X server, try the real
 * window system.
 */
#include "display/Displays.h"
#include "display/VideoTable.h"
#include "refrax_profile/Fixtures.h"
#include "support/MonitorEdid.h"

#include <refrax/refrax.h>
#include <simulation/world.h>

#include <xcb/xcb.h>

#include <cerrno>
#include <csignal>
#include <cstdlib>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

using testing::ElementsAre;
using testing::Field;

namespace {

// The window system's functions work directly on the members below, so a test plays a user, a
// desktop or another program by changing them. The library takes notice when it is next called.
class Displays : public testing::Test {
protected:
    Displays() {
        // The XDG folders must be set before the library is first used in a test, or it would find
        // and change the profiles of whoever runs it. Installed profiles then go to data/icc in
        // the temporary folder.
        setenv("XDG_DATA_HOME", (folder / "data").c_str(), true);
        setenv("XDG_CONFIG_HOME", (folder / "config").c_str(), true);
        setenv("XDG_STATE_HOME", (folder / "state").c_str(), true);
        // A simulated monitor left by another test would take the place of the primary display.
        simulation::world().monitor.reset();
        WindowSystem::current() = {
            [this] { return outputs; },
            [this](const Output& output) { return ramps[output.handle]; },
            [this](const Output& output, const Ramps& values) {
                // A card takes tables of its own length alone, so the library has to resample
                // before it writes.
                EXPECT_EQ(values.size(), ramps[output.handle].size());
                ramps[output.handle] = values;
                return true;
            },
            [this](int screen) { return published[screen]; },
            [this](int screen, std::string_view profile) { published[screen] = profile; },
            [this](const Output& output, const std::string& path, std::string_view) {
                // The path is noted even when there is no colour service; the result tells the
                // library whether the desktop has taken the profile over.
                desktop[output.connector] = path;
                return hasColourService;
            },
            [this](const Output&) { return suspension; },
            [this](const Output& output) { return output.isDesktops ? std::optional(desktopsProfile) : std::nullopt; },
            [this](const Output&) { return nightTemperature; },
            [this] { return notes; },
            [this](std::string_view text) { notes = text; },
        };
    }
    // The functions hold a pointer to this fixture, so they have to be replaced before its members
    // are gone.
    ~Displays() override { WindowSystem::current() = WindowSystem::xServer(); }

    // The file goes to the top of the temporary folder, not to the profiles' own, so installing it
    // has to copy it. An empty table leaves the profile without one, and the same name overwrites
    // the former file.
    std::string saveProfile(const std::string& name, const Ramps& table) {
        ProfileWriter writer = newWriter(ProfileClass::Display, YK_RGB, YK_XYZ, 4);
        writer.setPrimaries(adaptation(whiteD65, whiteD50) * srgbToXyz);
        writer.setToneCurves({ToneCurve::srgb(), ToneCurve::srgb(), ToneCurve::srgb()});
        writer.setDescription(name);
        if (!table.empty())
            writer.setVideoTable(table);
        return folder.save(name, writer.bytes());
    }

    static std::string currentProfile(int display) {
        const auto path = Ref<_YKUniString>::adopt(YKDisplayProfileGetPathWithMonitorIndex(display));
        return path ? path->utf8 : "";
    }

    // As the application does whenever a screen comes or goes.
    static void list() {
        int count = 0;
        _YKDisplayInfo** displays = YKGetDisplayList(&count, nullptr, 1);
        YKDisplayInfoListRelease(displays, count);
    }

    // A new session starts with straight ramps of the same lengths, no published profiles, no
    // notes and no numbers. What the library still knows afterwards must come from its files.
    void logInAgain() {
        published.clear();
        notes.clear();
        for (auto& [output, table] : ramps)
            table = resampled(linearTable(), table.size() / 3);
        WindowSystem::current().numbered.clear();
        list();
    }

    static RFStatus install(const std::string& profile, int display) {
        return statusOf(
            [&](RFStatus* status) { YKInstallActivateDisplayProfile(text(profile.c_str()).get(), display, status); });
    }

    TemporaryFolder folder;
    // The primary output stands second here but is listed first. Display 0 is therefore outputs[1]
    // with ramps[2], display 1 is outputs[0] with ramps[1], and display 2 is HDMI-1, which has no
    // ramps.
    std::vector<Output> outputs{
        {"DP-1", monitorEdid("NVQ", 0x1234, 77, "KM 25", "A/77"), {0, 0, 2560, 1440}, 59.95, false, 1},
        {"eDP-1", monitorEdid("APP", 0x9C, 0, "", ""), {2560, 0, 1440, 900}, 60, true, 2},
        {"HDMI-1", "", {4000, 0, 1920, 1080}, 50, false, 3},
    };
    // Cards have ramps of different lengths, or none at all.
    std::map<std::uint32_t, Ramps> ramps{{1, Ramps(3 * 1024)}, {2, linearTable()}, {3, {}}};
    // By the position of the screen, where the primary one is 0. That isn't the display's number,
    // which stays the same when screens come and go.
    std::map<int, std::string> published;
    // What the library writes down for the current session. Clearing it makes the next call behave
    // as the first one after a log-in.
    std::string notes;
    bool hasColourService = false;
    std::map<std::string, std::string> desktop; // what it was told
    // Its use count shows whether the library holds the desktop's night colours off: 1 when the
    // fixture alone has it, 2 during a measurement.
    std::shared_ptr<void> suspension = std::make_shared<int>();
    std::string desktopsProfile;
    std::uint32_t nightTemperature = 0;
};

// A table that no other profile has.
Ramps bentTable(double gamma) {
    Ramps table;
    // The three channels follow one another with the same curve. With 256 steps, entry 255 is
    // red's last, 65535, and entry 256 is green's first, 0.
    for (std::size_t i = 0; i < tableSize; ++i)
        table.push_back(std::uint16_t(65535 * std::pow(double(i % tableSteps) / (tableSteps - 1), gamma)));
    return table;
}

bool canLock = true;

} // namespace

// The home folder is on NFS, which locks exclusively only what is open for writing.
extern "C" int flock(int file, int how) noexcept {
    const bool isForReading = (fcntl(file, F_GETFL) & O_ACCMODE) == O_RDONLY;
    // This function takes the place of the C library's, so it reaches the kernel by the system
    // call; calling flock here would call itself. Shared locks and unlocking pass even for files
    // opened for reading.
    if (canLock && !((how & LOCK_EX) && isForReading))
        return int(syscall(SYS_flock, file, how));
    errno = canLock ? EBADF : ENOLCK;
    return -1;
}

TEST_F(Displays, AreListedByTheirIdentity) {
    const auto line = [](_YKDisplayInfo* display) {
        std::string line;
        for (const auto get : {YKDisplayInfoGetDisplayName, YKDisplayInfoGetManufacturerId,
                               YKDisplayInfoGetSerialNumberCopy, YKDisplayInfoGetDisplayHardwareId})
            line += Ref<_YKUniString>::adopt(get(display, nullptr))->utf8 + "|";
        return line + std::to_string(YKDisplayInfoGetDisplayId(display)) + "|" +
               std::to_string(YKDisplayInfoGetFrequency(display)) +
               (YKDisplayInfoGetIsPrimary(display) ? "|primary" : "") +
               (YKDisplayInfoGetIsAppleDisplay(display) ? "|apple" : "");
    };
    const auto list = [&](RFStatus expected) {
        // Both start with values that no successful call leaves, so a result that isn't written is
        // noticed.
        int count = -1;
        RFStatus status = -1;
        _YKDisplayInfo** displays = YKGetDisplayList(&count, &status, 1);
        EXPECT_EQ(status, expected);
        std::vector<std::string> lines;
        std::transform(displays, displays + count, std::back_inserter(lines), line);
        YKDisplayInfoListRelease(displays, count);
        return lines;
    };
    // The hardware ID joins maker, product in four hexadecimal digits and serial number: 0x9C
    // becomes 009C. A serial number in text goes before the numeric one, and its slash becomes an
    // underscore. Without an EDID the connector's name has to do.
    EXPECT_THAT(list(YK_OK), ElementsAre("|APP|0|APP-009C-0|0|60|primary|apple", "KM 25|NVQ|A/77|NVQ-1234-A_77|1|60",
                                         "||0|HDMI-1|2|50"));

    std::array<int, 4> identity{};
    YKGet_mmod_TagInfo(1, &identity[0], &identity[1], &identity[2], &identity[3]);
    // An EDID packs the maker's three letters into five bits each: N, V and Q are 14, 22 and 17,
    // and 14 * 1024 + 22 * 32 + 17 = 0x3AD1. The serial number here is the numeric 77, not the
    // text.
    EXPECT_THAT(identity, ElementsAre(0x3AD1, 0x1234, 77, 201312));
    // A display that doesn't exist is no error here: the status is good and the four values are
    // set to 0.
    EXPECT_EQ(statusOf([&](auto* status) {
                  YKGet_mmod_TagInfo(9, &identity[0], &identity[1], &identity[2], &identity[3], status);
              }),
              YK_OK);
    EXPECT_THAT(identity, ElementsAre(0, 0, 0, 0));

    outputs[0].edid = outputs[1].edid; // an equal one in another's place, showing the same
    outputs[0].area = outputs[1].area;
    // Two units with the same EDID can't be told apart by it, so the second one's ID gets its
    // connector added. It is a new display with the new number 3, since 1 belongs to the monitor
    // that was there before.
    EXPECT_THAT(list(YK_DISPLAYS_MIRRORED), ElementsAre("|APP|0|APP-009C-0|0|60|primary|apple", "||0|HDMI-1|2|50",
                                                        "|APP|0|APP-009C-0-DP-1|3|60|apple"));
    outputs.clear();
    EXPECT_THAT(list(YK_NO_DISPLAYS_FOUND), ElementsAre());
}

TEST_F(Displays, KeepTheirVideoTables) {
    const Ramps table = bentTable(1.2);
    for (const int display : {0, 1}) {
        EXPECT_EQ(statusOf([&](auto* s) { YKSetLUTs(display, table.data(), int(table.size()), s); }), YK_OK);
        Ramps loaded(tableSize);
        int count = 0;
        EXPECT_EQ(statusOf([&](auto* s) { YKGetLUTs(display, loaded.data(), &count, s); }), YK_OK);
        ASSERT_EQ(count, int(tableSize));
        // Display 1 has 1024 steps, so its table is stretched when written and shrunk when read.
        // Rounding on both ways may cost a step or two, but the ends must stay exactly 0 and
        // 65535.
        for (std::size_t i = 0; i < tableSize; ++i)
            EXPECT_NEAR(loaded[i], table[i], 2) << "of display " << display << " at " << i;
    }
    EXPECT_EQ(ramps[1].front(), 0);
    EXPECT_EQ(ramps[1].back(), 65535);
    EXPECT_EQ(statusOf([&](auto* s) { YKSetLUTs(2, table.data(), int(table.size()), s); }), writeTableError);
    EXPECT_EQ(statusOf([&](auto* s) { YKSetLUTs(3, table.data(), int(table.size()), s); }), YK_NO_DISPLAYS_FOUND);
    // One value short of three channels of 256.
    EXPECT_EQ(statusOf([&](auto* s) { YKSetLUTs(0, table.data(), 767, s); }), YK_BAD_PARAMETER);
}

TEST_F(Displays, TakeProfilesWithTheirTables) {
    EXPECT_EQ(statusOf([](auto* s) { YKDisplayProfileGetPathWithMonitorIndex(0, s); }), noDisplayProfile);
    const std::string first = saveProfile("Meins.icc", bentTable(1.3)), straight = saveProfile("Straight.icc", {});

    ASSERT_EQ(install(first, 0), YK_OK);
    const std::string place = folder / "data/icc/Meins.icc";
    EXPECT_EQ(currentProfile(0), place);
    EXPECT_EQ(currentProfile(1), "");
    EXPECT_EQ(published[0], readFile(first));
    EXPECT_EQ(ramps[2], bentTable(1.3));

    // The same name again, then from its own place.
    saveProfile("Meins.icc", bentTable(1.4));
    ASSERT_EQ(install(first, 0), YK_OK);
    // Here source and target are one file. Opening the target for writing before the source is
    // read would empty it.
    ASSERT_EQ(install(place, 0), YK_OK);
    EXPECT_EQ(readFile(place), readFile(first));
    EXPECT_EQ(ramps[2], bentTable(1.4));

    // A profile without a table leaves the display as it is by nature.
    ASSERT_EQ(install(straight, 0), YK_OK);
    EXPECT_EQ(ramps[2], linearTable());

    // Without ramps a display can't look as the first profile says, but nothing speaks against the other.
    EXPECT_EQ(install(first, 2), writeTableError);
    EXPECT_EQ(currentProfile(2), "");
    // It has no table to load, so missing ramps are no obstacle.
    EXPECT_EQ(install(straight, 2), YK_OK);
    hasColourService = true; // which has ways of its own
    EXPECT_EQ(install(first, 2), YK_OK);
    EXPECT_EQ(desktop["HDMI-1"], place);

    EXPECT_EQ(install(folder / "none.icc", 0), fileOpenError);
    EXPECT_EQ(install(folder.save("text.icc", "no profile"), 0), notAProfile);
    EXPECT_EQ(install(folder.save("press.icc", tableProfile(YK_CMYK)), 0), spaceMismatch);
    // None of the refused files has displaced the profile that was installed last.
    EXPECT_EQ(currentProfile(0), folder / "data/icc/Straight.icc");
}

TEST_F(Displays, KeepTheirProfilesAfterTheNextLogIn) {
    ASSERT_EQ(install(saveProfile("Mine.icc", bentTable(1.3)), 0), YK_OK);
    // The EDIDs stay where they were, so the display has to be recognised by its unit and not by
    // the name of its socket.
    std::swap(outputs[1].connector, outputs[0].connector); // another socket, the same unit
    logInAgain();
    EXPECT_EQ(ramps[2], bentTable(1.3));
    EXPECT_FALSE(published[0].empty());

    // Another program's choice counts as soon as it is made.
    const std::string other = saveProfile("Other.icc", {});
    // What is published counts, but a path can be told just when a file in the profile folder has
    // that content. Copying it there is enough, without installing it.
    published[0] = readFile(other);
    EXPECT_EQ(currentProfile(0), "");
    std::filesystem::copy(other, folder / "data/icc/Other.icc");
    EXPECT_EQ(currentProfile(0), folder / "data/icc/Other.icc");
}

// Xfce does so.
TEST_F(Displays, KnowTheirProfilesThoughTheDesktopSavesThemAnew) {
    // Gives the content of a profile as another program would write it: the same colours and
    // tables in other bytes, with an empty description and another identity in the header. Neither
    // a comparison of bytes nor the name or identity can match it with its file.
    const auto savedAnew = [&](const std::string& name) {
        const auto profile = _YKProfile::open(folder / name);
        _YKTransform::toLab(profile, 0); // curves and tables that were read are written in another form
        cmsUInt32Number size = 0;
        // The first call, without a buffer, asks for the size; the second one writes.
        cmsSaveProfileToMem(profile->handle.get(), nullptr, &size);
        std::string content(size, '\0');
        cmsSaveProfileToMem(profile->handle.get(), content.data(), &size);
        TagFile file = TagFile::parse(content);
        file.set(signature("desc"), newTag(signature("mluc")));
        file.set(signature("dscm"), newTag(signature("mluc")));
        file.header.replace(headerField::identity, 3, "new");
        return file.bytes();
    };
    ASSERT_EQ(install(saveProfile("Mine.icc", bentTable(1.3)), 0), YK_OK);
    published[0] = savedAnew("Mine.icc");
    // If both were equal, the check below would show nothing.
    ASSERT_NE(published[0], readFile(folder / "Mine.icc"));
    EXPECT_EQ(currentProfile(0), folder / "data/icc/Mine.icc");

    // The user has chosen others there: one with tables, and one that differs from the first only in a tone curve.
    ProfileWriter tables = newWriter(ProfileClass::Display, YK_RGB, YK_LAB, 4);
    tables.setDeviceToColour(0, inventedForward(YK_RGB, 16));
    tables.setColourToDevice(0, inventedBackward(YK_RGB, 16));
    TagFile other = TagFile::parse(readFile(folder / "Mine.icc"));
    // A curve with a count of 0 is a straight line in an ICC profile. The two files differ in
    // green alone, which a comparison that looks at too little would miss.
    other.set(signature("gTRC"), newTag(signature("curv")) + std::string(4, '\0'));
    for (const auto& [name, content] : {std::pair("Tables.icc", tables.bytes()), {"Other.icc", other.bytes()}}) {
        std::filesystem::copy(folder.save(name, content), folder / "data/icc");
        published[0] = savedAnew(name);
        EXPECT_EQ(currentProfile(0), folder / "data/icc/" + name);
    }
    std::filesystem::remove(folder / "data/icc/Other.icc");
    EXPECT_EQ(currentProfile(0), "") << "nothing is said of a profile that no file holds";

    // It goes by the socket. Two displays have changed theirs overnight.
    ramps[1] = linearTable();
    ASSERT_EQ(install(saveProfile("Left.icc", bentTable(1.2)), 1), YK_OK);
    // The units trade sockets, and the desktop, which goes by the socket, publishes the built-in
    // display's profile for the wrong one. The library must go by the unit: display 0 is now at
    // ramps[1].
    std::swap(outputs[0].edid, outputs[1].edid);
    notes.clear();
    published = {{0, savedAnew("Mine.icc")}};
    list();
    EXPECT_EQ(currentProfile(0), folder / "data/icc/Mine.icc");
    EXPECT_EQ(currentProfile(1), folder / "data/icc/Left.icc");
    EXPECT_EQ(std::pair(ramps[1], ramps[2]), std::pair(bentTable(1.3), bentTable(1.2)));
}

// Some desktops load profiles by themselves. Whatever the user chooses there counts.
TEST_F(Displays, HaveTheProfilesOfTheirDesktop) {
    ASSERT_EQ(install(saveProfile("Mine.icc", bentTable(1.3)), 0), YK_OK);
    std::filesystem::copy(saveProfile("Other.icc", bentTable(1.1)), folder / "data/icc/Other.icc");
    outputs[1].isDesktops = true;
    desktopsProfile = readFile(folder / "Other.icc");
    ramps[2] = bentTable(0.9); // with night colours, say
    list();
    // For such an output the desktop's answer goes before what was installed earlier. The profile
    // is published as well, but the ramps are left alone, as the desktop loads them itself.
    EXPECT_EQ(currentProfile(0), folder / "data/icc/Other.icc");
    EXPECT_EQ(published[0], desktopsProfile) << "for programs that ask the X server";
    EXPECT_EQ(ramps[2], bentTable(0.9));
    // The table put aside has night colours in it. If the night light is still at 3500 when the
    // measurement ends, it comes back; if it has ended by then, it would tint the day, and the
    // profile's own table is loaded instead.
    for (const std::uint32_t night : {3500, 6500}) {
        nightTemperature = 3500;
        YKSetLUTsAside(0);
        nightTemperature = night;
        YKPutBackLUTs();
        EXPECT_EQ(ramps[2], bentTable(night == 3500 ? 0.9 : 1.1)) << "when it ends at " << night;
    }
    ramps[2] = linearTable(); // which GNOME does to one of two equal displays
    list();
    EXPECT_EQ(ramps[2], bentTable(1.1));
    EXPECT_EQ(install(folder / "Mine.icc", 0), installError) << "the desktop refuses it";
    desktopsProfile.clear();
    list();
    EXPECT_EQ(currentProfile(0), "");
    EXPECT_EQ(published[0], "");
}

TEST_F(Displays, TakeTheirProfilesAlongToAnotherSocket) {
    // A ramp of 256 steps for DP-1, so that tables can be compared for equality without
    // resampling.
    ramps[1] = linearTable();
    ASSERT_EQ(install(saveProfile("Built in.icc", bentTable(1.1)), 0), YK_OK);
    ASSERT_EQ(install(saveProfile("Left.icc", bentTable(1.2)), 1), YK_OK);
    std::swap(outputs[0].edid, outputs[1].edid);
    list();
    EXPECT_EQ(std::pair(ramps[1], ramps[2]), std::pair(bentTable(1.1), bentTable(1.2)));
    // The first screen is still that of the primary output, where the other unit is now.
    EXPECT_EQ(published[0], readFile(folder / "Left.icc"));
    EXPECT_EQ(currentProfile(1), folder / "data/icc/Left.icc");
}

TEST_F(Displays, FindTheirProfilesUnderOtherNames) {
    ramps[1] = linearTable();
    ASSERT_EQ(install(saveProfile("Left.icc", bentTable(1.2)), 1), YK_OK);
    const std::vector<Output> all = outputs;
    outputs = {outputs[1]};
    list();
    const std::filesystem::path profiles = folder / "data/icc";
    std::filesystem::rename(profiles / "Left.icc", profiles / "Left, renamed.icc");
    saveProfile("Other.icc", bentTable(1.3));
    std::filesystem::copy(folder / "Other.icc", profiles / "Left.icc"); // another has its name
    // The renamed file belongs to a display that isn't connected at the moment. The one that now
    // has its name holds another profile, so files are told apart by content.
    EXPECT_TRUE(YKDisplayProfileIsAnothers(text("Left, renamed.icc").get(), 0, nullptr));
    EXPECT_FALSE(YKDisplayProfileIsAnothers(text("Left.icc").get(), 0, nullptr));

    outputs = all;
    ramps[1] = linearTable();
    list();
    EXPECT_EQ(currentProfile(1), profiles / "Left, renamed.icc");
    EXPECT_EQ(ramps[1], bentTable(1.2));
}

TEST_F(Displays, LookForADeletedProfileAgainOnceItsFolderHasChanged) {
    ramps[1] = linearTable();
    ASSERT_EQ(install(saveProfile("Left.icc", bentTable(1.2)), 1), YK_OK);
    outputs = {outputs[1]};
    const std::filesystem::path profiles = folder / "data/icc", other = profiles / "Other.icc";
    std::filesystem::remove(profiles / "Left.icc");
    std::filesystem::copy(saveProfile("Other.icc", bentTable(1.3)), other);
    const auto now = std::filesystem::last_write_time(profiles);
    // Set back by an hour, the folder's time can later be changed to a value that surely differs,
    // without waiting for the clock.
    std::filesystem::last_write_time(profiles, now - std::chrono::hours(1));
    const auto isFound = [] { return YKDisplayProfileIsAnothers(text("Other.icc").get(), 0, nullptr); };
    EXPECT_FALSE(isFound());
    // Overwriting a file leaves the time of its folder as it was, so the remembered answer still
    // holds. Setting that time is what makes the library look again.
    std::filesystem::copy_file(folder / "Left.icc", other, std::filesystem::copy_options::overwrite_existing);
    EXPECT_FALSE(isFound()) << "nothing is read again";
    std::filesystem::last_write_time(profiles, now);
    EXPECT_TRUE(isFound());
}

// What was begun with a display goes on with it, whatever is plugged in or out.
TEST_F(Displays, KeepTheirNumbersWhileOthersComeAndGo) {
    ramps[3] = ramps[4] = linearTable();
    ASSERT_EQ(install(saveProfile("Built in.icc", bentTable(1.1)), 0), YK_OK);
    ASSERT_EQ(install(saveProfile("Left.icc", bentTable(1.2)), 1), YK_OK);

    // A table that isn't the profile's own. It must survive the change of screens, as nothing
    // happens to this display itself.
    const Ramps night = ramps[1] = resampled(bentTable(0.9), 1024);
    const Output builtIn = outputs[1], left = outputs[0];
    // The built-in display goes and a new primary one comes. The new one gets number 3 and not the
    // free 0, because 0 stays reserved for the display that went.
    outputs = {
        {"DP-0", monitorEdid("NVQ", 0x1235, 5, "KM 30", ""), {9000, 0, 100, 100}, 60, true, 4}, left, outputs[2]};
    list();
    EXPECT_EQ(YKDisplayGetIndexOnScreen("DP-1", 0, 0), 1);
    EXPECT_EQ(YKDisplayGetIndexOnScreen("DP-0", 0, 0), 3);
    EXPECT_EQ(YKDisplayGetIndexOnScreen("wl-1", 9000, 0), 3) << "by its place";
    EXPECT_EQ(currentProfile(1), folder / "data/icc/Left.icc");
    EXPECT_EQ(currentProfile(3), "") << "though the other one's was published for the first screen";
    EXPECT_EQ(published[0], "");
    EXPECT_EQ(published[1], readFile(folder / "Left.icc"));
    EXPECT_EQ(ramps[1], night);
    EXPECT_EQ(install(folder / "Left.icc", 0), YK_NO_DISPLAYS_FOUND);
    ASSERT_EQ(install(saveProfile("New.icc", bentTable(1.3)), 3), YK_OK);
    // Number and handle differ here: display 3 has ramps[4], while ramps[3] belongs to HDMI-1 and
    // must stay untouched.
    EXPECT_EQ(ramps[4], bentTable(1.3));
    EXPECT_EQ(ramps[3], linearTable());

    // Another monitor at the same socket doesn't inherit the curves.
    ramps[1] = resampled(bentTable(1.2), 1024);
    outputs = {outputs[0]};
    list();
    outputs = {{"DP-1", monitorEdid("NVQ", 0x1236, 6, "KM 31", ""), left.area, 60, false, left.handle}, builtIn};
    list();
    // The ramp still holds the former monitor's curve when the new one appears at the same handle,
    // so it has to be straightened.
    EXPECT_EQ(ramps[1], resampled(linearTable(), 1024));
    EXPECT_EQ(currentProfile(0), folder / "data/icc/Built in.icc");
    EXPECT_EQ(published[0], readFile(folder / "Built in.icc"));
    EXPECT_EQ(currentProfile(4), "");
}

// Each is a letter, its place in the text an output. The capital is the primary one.
TEST_F(Displays, KeepWhatIsTheirsWhateverMoves) {
    struct Kind {
        std::string edid, profile;
        Ramps table;
    };
    // What is expected of each unit, wherever it is: its EDID, the content of its profile and its
    // table. A test step changes this along with the library's state.
    std::map<char, Kind> kinds;
    for (const char letter : {'a', 'b', 'c'})
        kinds[letter] = {monitorEdid("NVQ", 0x1200 + letter, 0, "KM", std::string(1, letter)), "", linearTable()};
    // The place in the text gives connector, position and handle. In "Ab-c" a is primary at DP-0
    // with handle 1, b is at DP-1 with handle 2 and c at DP-3 with handle 4; the dash is an empty
    // socket.
    const auto arrange = [&](std::string_view desk) {
        outputs.clear();
        for (std::size_t i = 0; i < desk.size(); ++i)
            if (std::isalpha(desk[i]))
                outputs.push_back({"DP-" + std::to_string(i),
                                   kinds[char(std::tolower(desk[i]))].edid,
                                   {int(100 * i), 0, 100, 100},
                                   60,
                                   std::isupper(desk[i]) != 0,
                                   std::uint32_t(i + 1)});
    };
    const auto displayOf = [](char letter) {
        for (const auto& display : connectedDisplays())
            if (display->serialNumber == std::string(1, letter))
                return display->id;
        return -1;
    };
    const auto give = [&](char letter, double gamma) {
        Kind& kind = kinds[letter];
        kind.table = bentTable(gamma);
        kind.profile = saveProfile(std::string(1, letter) + ".icc", kind.table);
        ASSERT_EQ(install(kind.profile, displayOf(letter)), YK_OK);
        // From a path to the content, since that is what gets published and compared.
        kind.profile = readFile(kind.profile);
    };
    // Asking for the connected displays is what makes the library bring profiles and ramps up to
    // date, so no other call is needed after a move. The screen behind the last must have nothing
    // published, or a display that comes later would inherit it.
    const auto expectTheirs = [&](const std::string& when) {
        const auto displays = connectedDisplays();
        for (const auto& display : displays) {
            const Kind& kind = kinds[display->serialNumber[0]];
            EXPECT_EQ(ramps[display->output.handle], kind.table) << display->serialNumber << when;
            EXPECT_EQ(published[display->position], kind.profile) << display->serialNumber << when;
        }
        EXPECT_EQ(published[int(displays.size())], "");
    };

    ramps.clear();
    for (const std::uint32_t output : {1, 2, 3, 4})
        ramps[output] = linearTable();
    arrange("Abc-");
    give('a', 1.1);
    give('b', 1.2);
    // Single displays, swapped ones and changes of the primary follow one another. In "B" and "-A"
    // units are missing that return in "bCa" and must have their own again.
    const char* const desks[] = {"Ab-c", "A-bc", "cbA-", "c-Ab", "caB-", "cab-", "B", "-A", "bCa", "CAb-"};
    for (const std::string desk : desks) {
        arrange(desk);
        expectTheirs(" in " + desk);
    }
    arrange("aBc");
    give('a', 1.3);
    expectTheirs(" after a renewal");

    YKSetLUTsAside(displayOf('a'));
    // A display that is measured is to be straight wherever it is plugged in, and gets its own
    // table back after the measurement.
    kinds['a'].table = linearTable();
    arrange("aBc");
    arrange("-cAb");
    list();
    YKKeepLUTs(displayOf('a'));
    expectTheirs(" while one is measured");
    YKPutBackLUTs();
    kinds['a'].table = bentTable(1.3);
    expectTheirs(" after it was measured");

    // Another program's choice goes along, too.
    kinds['c'] = {kinds['c'].edid, readFile(saveProfile("Other.icc", bentTable(0.8))), bentTable(0.8)};
    // On the desk "-cAb" the primary a is screen 0 and c is screen 1, at DP-1 with handle 2.
    published[1] = kinds['c'].profile;
    ramps[2] = kinds['c'].table;
    expectTheirs(" after another program's choice");
    arrange("b-Ca");
    expectTheirs(" after another program's choice and a move");
    // On the desk "b-Ca" this is b's ramp. A table that another program has changed isn't replaced
    // by the profile's as long as the display stays where it is.
    ramps[1] = kinds['b'].table = bentTable(0.7);
    expectTheirs(" when the evening comes");
}

TEST_F(Displays, OfOneKindHaveProfilesOfTheirOwn) {
    ramps[1] = ramps[3] = linearTable();
    const Output first{"DP-1", monitorEdid("NVQ", 0x1234, 0, "KM 25", ""), {0, 0, 100, 100}, 60, false, 1};
    // The same EDID without a serial number, so the socket is the one thing that tells the two
    // apart.
    Output second = first;
    second.connector = "DP-2";
    second.handle = 3;
    const auto profiles = [&] { return std::pair(currentProfile(0), currentProfile(1)); };
    const std::string one = folder / "data/icc/One.icc", two = folder / "data/icc/Two.icc";

    outputs = {first};
    ASSERT_EQ(install(saveProfile("One.icc", bentTable(1.1)), 0), YK_OK);
    outputs = {first, second};
    logInAgain();
    EXPECT_EQ(profiles(), std::pair(one, std::string()));
    EXPECT_EQ(ramps[3], linearTable());
    // Alone, the second looks like the first but has another socket. It must not get the first
    // one's profile.
    outputs = {second};
    logInAgain();
    EXPECT_EQ(currentProfile(0), "");
    EXPECT_EQ(ramps[3], linearTable());

    outputs = {first, second}; // the first is connected, but off
    outputs[0].isOn = false;
    logInAgain();
    EXPECT_EQ(currentProfile(0), "");
    outputs = {second};

    ASSERT_EQ(install(saveProfile("Two.icc", bentTable(1.2)), 0), YK_OK);
    const auto isAnothers = [](const std::string& profile, int display) {
        return YKDisplayProfileIsAnothers(text(profile.c_str()).get(), display);
    };
    EXPECT_TRUE(isAnothers(one, 0));
    EXPECT_FALSE(isAnothers(two, 0));
    // -1 stands for no display, so any display's profile is another's.
    EXPECT_TRUE(isAnothers(two, -1)) << "a printer's would take it away";
    outputs = {first, second};
    logInAgain();
    EXPECT_EQ(profiles(), std::pair(one, two));
    EXPECT_EQ(std::pair(ramps[1], ramps[3]), std::pair(bentTable(1.1), bentTable(1.2)));

    // Who takes the other one's file takes it away. Until the next log-in that one is still as its profile says.
    const std::string former = readFile(one);
    // Both profiles are called One.icc, so this overwrites the file of the first display. Its
    // published profile and ramp stay until the next log-in, when no file with the former content
    // is found any more.
    ASSERT_EQ(install(saveProfile("One.icc", bentTable(1.3)), 1), YK_OK);
    list();
    EXPECT_EQ(std::pair(published[0], ramps[1]), std::pair(former, bentTable(1.1)));
    logInAgain();
    EXPECT_EQ(profiles(), std::pair(std::string(), one));
    EXPECT_EQ(std::pair(ramps[1], ramps[3]), std::pair(linearTable(), bentTable(1.3)));
}

// Another program has given it to the first.
TEST_F(Displays, MayShareAProfile) {
    ramps[1] = linearTable();
    list();
    const std::string profile = saveProfile("Shared.icc", bentTable(1.2));
    published[0] = readFile(profile);
    ramps[2] = bentTable(1.2);
    list();
    ASSERT_EQ(install(profile, 1), YK_OK);
    list();
    for (const int display : {0, 1}) {
        EXPECT_EQ(currentProfile(display), folder / "data/icc/Shared.icc") << display;
        EXPECT_EQ(published[display], readFile(profile)) << display;
        EXPECT_EQ(ramps[display ? 1 : 2], bentTable(1.2)) << display;
    }
}

TEST_F(Displays, HaveTheWantedTableWhileTheyAreMeasured) {
    ASSERT_EQ(install(saveProfile("Mine.icc", bentTable(1.3)), 0), YK_OK);
    ramps[2] = bentTable(0.9);
    // True means that the wanted table was still there, or that there was nothing to keep. False
    // means that it had been changed and was loaded again.
    EXPECT_TRUE(YKKeepLUTs(0)) << "it isn't measured";
    YKSetLUTsAside(0);
    published.clear(); // and so the profile would be loaded again
    list();
    EXPECT_EQ(ramps[2], linearTable());
    for (const Ramps& wanted : {linearTable(), bentTable(1.2)}) {
        YKSetLUTs(0, wanted.data(), int(wanted.size()));
        EXPECT_TRUE(YKKeepLUTs(0));
        // Another program interferes. The table that was set last has to return, be it the
        // straight one or another.
        ramps[2] = bentTable(0.9);
        EXPECT_FALSE(YKKeepLUTs(0));
        EXPECT_EQ(ramps[2], wanted);
    }
    published[0] = readFile(folder / "Mine.icc"); // so that the night light's table comes back, and not the profile's
    YKPutBackLUTs();
    EXPECT_EQ(ramps[2], bentTable(0.9));
}

TEST_F(Displays, GetTheirTablesBackAfterMeasuring) {
    ASSERT_EQ(install(saveProfile("Mine.icc", bentTable(1.3)), 0), YK_OK);
    const Ramps others = ramps[2] = bentTable(0.9); // a night light, say
    // The second call finds the ramp straight already. It must not take that for the table to
    // bring back, nor suspend the night colours once more.
    for (int run = 0; run < 2; ++run)
        EXPECT_EQ(statusOf([](auto* s) { YKSetLUTsAside(0, s); }), YK_OK);
    list();
    EXPECT_EQ(ramps[2], linearTable());
    EXPECT_EQ(currentProfile(0), folder / "data/icc/Mine.icc");
    EXPECT_EQ(suspension.use_count(), 2);
    YKPutBackLUTs();
    EXPECT_EQ(ramps[2], others);
    EXPECT_EQ(suspension.use_count(), 1);

    // Switched off meanwhile
    YKSetLUTsAside(0);
    // The display is gone when its table should return, so writing has to wait until it is listed
    // again.
    const std::vector<Output> all = std::exchange(outputs, {outputs[0]});
    YKPutBackLUTs();
    outputs = all;
    list();
    EXPECT_EQ(ramps[2], others);

    // Killed
    EXPECT_EXIT((YKSetLUTsAside(0), raise(SIGKILL)), testing::KilledBySignal(SIGKILL), "");
    // The child's changes to memory died with it, so the test straightens the ramp in its place.
    // The table itself has to come from a file that the child left behind.
    ramps[2] = linearTable();
    list();
    EXPECT_EQ(ramps[2], others);

    EXPECT_EXIT((YKSetLUTsAside(0), raise(SIGKILL)), testing::KilledBySignal(SIGKILL), "");
    logInAgain(); // the next morning
    // In a new session the table left by a killed process is out of date, and the profile's own is
    // loaded.
    EXPECT_EQ(ramps[2], bentTable(1.3));

    // A new profile stays, whoever has given it.
    YKSetLUTsAside(0);
    ASSERT_EQ(install(saveProfile("Mine.icc", bentTable(1.4)), 0), YK_OK);
    // The profile has changed since the table was put aside, so the old table must not return. The
    // same holds below, where another program publishes one.
    YKPutBackLUTs();
    list();
    EXPECT_EQ(ramps[2], bentTable(1.4));
    YKSetLUTsAside(0);
    published[0] = readFile(saveProfile("Other.icc", bentTable(1.5)));
    YKPutBackLUTs();
    EXPECT_EQ(ramps[2], bentTable(1.5));
}

// By KDE's window manager at log-in, or by a graphics driver when the computer wakes.
TEST_F(Displays, GetTheirTablesBackWhenTheyWereStraightened) {
    ASSERT_EQ(install(saveProfile("Mine.icc", bentTable(1.3)), 0), YK_OK);
    notes.clear(); // the next session, in which the desktop has published the profile
    ramps[2] = linearTable();
    // With no notes of this session a straight ramp counts as lost, although the profile is
    // published already. Later in the session a straight one is left alone until somebody asks for
    // it.
    list();
    EXPECT_EQ(ramps[2], bentTable(1.3));

    ramps[2] = linearTable();
    list();
    EXPECT_EQ(ramps[2], linearTable()) << "another program may measure";
    YKLoadLostLUTs(0);
    EXPECT_EQ(ramps[2], bentTable(1.3));

    ramps[2] = bentTable(0.9);
    YKLoadLostLUTs(0);
    EXPECT_EQ(ramps[2], bentTable(0.9)) << "night colours aren't lost";
    YKSetLUTsAside(0);
    YKLoadLostLUTs(0);
    EXPECT_EQ(ramps[2], linearTable()) << "while it is measured";
    YKPutBackLUTs();
}

TEST_F(Displays, GetTheirTablesBackFromTheLastWhoMeasures) {
    const Ramps own = ramps[2] = bentTable(0.9);
    list();
    int started[2];
    // The pipe tells the parent when the child has put the table aside; without it the two could
    // run in either order.
    ASSERT_EQ(pipe(started), 0);
    const pid_t other = fork();
    if (other == 0) {
        YKSetLUTsAside(0);
        EXPECT_EQ(write(started[1], "", 1), 1);
        pause();
    }
    char byte = 1;
    EXPECT_EQ(read(started[0], &byte, 1), 1);
    // The child changed its own copy of the ramps. The parent repeats that here, as both would see
    // one card.
    ramps[2] = linearTable();
    YKSetLUTsAside(0);
    YKPutBackLUTs();
    // The first to finish must not disturb the other's measurement, so the last one puts the table
    // back.
    EXPECT_EQ(ramps[2], linearTable()) << "though the other one goes on";
    YKSetLUTsAside(0);
    kill(other, SIGKILL);
    // The kernel drops the child's locks when it ends. Waiting for that makes sure that the parent
    // counts as the last.
    waitpid(other, nullptr, 0);
    YKPutBackLUTs();
    EXPECT_EQ(ramps[2], own);
}

TEST_F(Displays, GetTheirTablesBackWhereNothingCanBeLocked) {
    canLock = false;
    const Ramps own = ramps[2] = bentTable(0.9);
    YKSetLUTsAside(0);
    list();
    EXPECT_EQ(ramps[2], linearTable());
    YKPutBackLUTs();
    EXPECT_EQ(ramps[2], own);
    // The switch is global and would go on to the tests that follow.
    canLock = true;
}

TEST_F(Displays, AreWhatTheSimulationSays) {
    const auto simulate = [] {
        simulation::MonitorSettings settings;
        settings.serialNumber = "SIM00000009";
        simulation::world().monitor = std::make_unique<simulation::Monitor>(settings);
    };
    simulate();
    const auto displays = connectedDisplays();
    // Still three: the simulated monitor stands in for the primary display and isn't added to the
    // others.
    ASSERT_EQ(displays.size(), 3u);
    EXPECT_EQ(displays[0]->name, simulation::world().monitor->name());
    EXPECT_EQ(displays[0]->hardwareId, "NVQ-SIM00000009");
    EXPECT_EQ(displays[1]->name, "KM 25");

    // Somebody works on the screen that plays it: its own table and profile stay.
    ASSERT_EQ(install(saveProfile("Mine.icc", bentTable(1.3)), 0), YK_OK);
    // Its table is kept apart from the ramp of the real screen, which stays straight.
    EXPECT_EQ(loadedTable(*displays[0]), bentTable(1.3));
    EXPECT_EQ(ramps[2], linearTable());
    EXPECT_TRUE(published[0].empty() && desktop.empty());
    EXPECT_EQ(currentProfile(0), folder / "data/icc/Mine.icc");

    outputs.clear(); // no window system
    WindowSystem::current().numbered.clear();
    const auto alone = connectedDisplays();
    ASSERT_EQ(alone.size(), 1u);
    EXPECT_EQ(alone[0]->hardwareId, "NVQ-SIM00000009");
    EXPECT_EQ(alone[0]->frequency, 60);
    EXPECT_EQ(loadedTable(*alone[0]), bentTable(1.3));
}

TEST(ProfileTables, AreReadInEveryForm) {
    const TemporaryFolder folder;
    const auto extract = [&](const std::string& profile) {
        Ramps table(tableSize);
        int count = 0;
        const std::string path = folder.save("p.icc", profile);
        YKProfileExtractDisplayLutData(text(path.c_str()).get(), nullptr, &count);
        EXPECT_EQ(count, int(tableSize));
        EXPECT_EQ(
            statusOf([&](auto* s) { YKProfileExtractLutData(text(path.c_str()).get(), table.data(), &count, s); }),
            YK_OK);
        return table;
    };
    EXPECT_EQ(extract(displayProfile(2, ToneCurve::srgb())), linearTable());

    // As a formula: exponent, lowest and highest value of each channel.
    TagFile file = TagFile::parse(displayProfile(2, ToneCurve::srgb()));
    std::string tag = newTag(signature("vcgt"));
    putNumber(tag, 1, 4);
    // Each channel gets exponent 1.5 and lowest value 0, with highest values of 0.5, 0.75 and 1.
    // The head of each piece is cut off, because the tag has one already.
    for (int channel = 0; channel < 3; ++channel)
        tag += fixedTag(0, std::array{1.5, 0.0, 0.5 + 0.25 * channel}).substr(typeSize);
    file.set(signature("vcgt"), tag);
    const Ramps table = extract(file.bytes());
    // Entry 128 of red is 0.5 * (128 / 255)^1.5, about 0.178 of 65535 or 11650. Entries 255 and
    // 767 are the ends of red and blue, at half and at full height.
    EXPECT_NEAR(table[128], 65535 * 0.5 * std::pow(128 / 255.0, 1.5), 40);
    EXPECT_NEAR(table[255], 32768, 2);
    EXPECT_NEAR(table[767], 65535, 2);
}

// With QT_QPA_PLATFORM=offscreen there is none, and nothing to test.
TEST(XServer, GivesRampsAndKeepsProfiles) {
    // When its last program leaves, a server without a session forgets everything.
    const std::unique_ptr<xcb_connection_t, CloseWith<xcb_disconnect>> session(xcb_connect(nullptr, nullptr));
    const WindowSystem system = WindowSystem::xServer();
    const std::vector<Output> outputs = system.outputs();
    if (outputs.empty())
        GTEST_SKIP() << "no X server";
    const std::size_t steps = system.readRamps(outputs[0]).size() / 3;
    ASSERT_GE(steps, 2u);
    const Ramps wanted = resampled(bentTable(1.3), steps);
    EXPECT_TRUE(system.writeRamps(outputs[0], wanted));
    EXPECT_EQ(system.readRamps(outputs[0]), wanted);
    // This ran on a real screen, which is left with a straight ramp.
    EXPECT_TRUE(system.writeRamps(outputs[0], resampled(linearTable(), steps)));

    // Longer than a plain X request may be, which is 65535 * 4 = 262140 bytes, so publishing has
    // to cope with more than that.
    const std::string profile(300'000, 'x');
    system.publishProfile(9, profile);
    EXPECT_EQ(system.readProfile(9), profile);
}

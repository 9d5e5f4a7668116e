/*
 * Calls the BQ_ functions as a client would and checks their codes, the messages they send and how
 * they decode answers. The rig's hooks shape the other side: answer() sets the reply to one
 * command, tamper changes replies on their way, and operate() makes the instrument fail, vanish or
 * return. The table functions holds a ready call for the functions that take a handle, so the last
 * tests can put them all through the same misuse and the same bad answers. Numbers on the wire
 * have the high byte first, texts in UTF-16 the low byte.
 */
#include "Rig.h"

#include <cstring>
#include <random>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Stands for any pointer: to enough room, or null.
struct Room {
    std::vector<double>* memory;
    template<class T>
    operator T*() const {
        // The compiler takes T from the parameter that the object is passed for, so one lambda
        // form suits all output types. The memory consists of doubles to be aligned for them.
        return memory ? reinterpret_cast<T*>(memory->data()) : nullptr;
    }
};

struct Function {
    const char* name;
    std::function<BQ_ResultType(BQ_deviceHandleType, Room, Room)> call;
    // Tells whether a call with two empty rooms must fail with 13.
    bool takesPointer;
};

// The functions that take a handle and don't restart the instrument.
#define WITH(f, ...)                                                                                                   \
    {#f, [](auto h, [[maybe_unused]] Room a, [[maybe_unused]] Room b) { return f(h, __VA_ARGS__); }, true}
#define PLAIN(f, ...) {#f, [](auto h, Room, Room) { return f(h __VA_OPT__(, ) __VA_ARGS__); }, false}
// Names are passed as a.memory ? "..." : nullptr, so that an empty room makes them null like the
// outputs. Keep the calibration first and the measurement third: HalfAnAnswerIsNoSuccess calls
// them by index.
const Function functions[] = {
    PLAIN(BQ_CalibrateDevice),
    PLAIN(BQ_EnableDeviceInterrupt, false),
    PLAIN(BQ_TriggerMeasurement, 0),
    PLAIN(BQ_SetAperture, 0),
    PLAIN(BQ_SetDeltaE, {}),
    PLAIN(BQ_SetClock, {}),
    PLAIN(BQ_SetLanguage, 1),
    PLAIN(BQ_EnableRefresh, true),
    PLAIN(BQ_EnablePreview, true),
    PLAIN(BQ_SetDeviceMode, 1),
    WITH(BQ_GetCalibrationStatus, a),
    WITH(BQ_GetTimeToCalibrate, a),
    WITH(BQ_GetLab, a, a, b),
    WITH(BQ_GetMultiColorData, a, b),
    WITH(BQ_GetRecordData, 0, a),
    WITH(BQ_GetAperture, a),
    WITH(BQ_GetDeltaE, a),
    WITH(BQ_GetClock, a),
    WITH(BQ_GetLanguages, a, b),
    WITH(BQ_DisplayImage, a),
    WITH(BQ_GetPreview, a),
    WITH(BQ_GetDeviceMode, a),
    WITH(BQ_GetBatteryState, a),
    WITH(BQ_GetDiskSpace, a),
    WITH(BQ_GetPreferredFandeck, a),
    WITH(BQ_GetSelectedFandeck, a, b),
    WITH(BQ_SetPreferredFandeck, a.memory ? "Tints.fdk" : nullptr),
    WITH(BQ_EnableFandeck, a.memory ? "Tints.fdk" : nullptr, true),
    WITH(BQ_FileOpen, "Wallpaper.bmp", 1, a, b),
    PLAIN(BQ_GetVersionInfo, nullptr, nullptr),
    WITH(BQ_DeleteRecordData, 0, true, a),
    WITH(BQ_DeleteCSVFile, a.memory ? "MeasurementRecorder.csv" : nullptr),
    WITH(BQ_DeleteFandeck, "Tints.fdk", a.memory ? "id" : nullptr),
};

class Interface : public OpenRig {
protected:
    BQ_ResultType call(const Function& function, BQ_deviceHandleType handle) {
        return function.call(handle, {&_first}, {&_second});
    }

private:
    // 80000 bytes and 8 MiB, meant to be larger than what a function writes. The contents stay
    // from one call to the next.
    std::vector<double> _first = std::vector<double>(10000), _second = std::vector<double>(1 << 20);
};

struct NoInstrument : Rig {
    NoInstrument()
        : Rig(0) {}
};
struct TwoInstruments : Rig {
    TwoInstruments()
        : Rig(2) {}
};

} // namespace

// --- Opening and options ---------------------------------------------------------------------------------------------

TEST_F(NoInstrument, AnswersWithCodes) {
    // The value is there to be overwritten: a failed opening must set the handle to 0.
    device = 7;
    EXPECT_EQ(BQ_GetDeviceCount(), 0);
    EXPECT_EQ(BQ_OpenDevice(0, &device), 43);
    EXPECT_EQ(device, 0u);
    EXPECT_EQ(BQ_IsConnected(), 2);
    // The 2 from BQ_IsConnected is a plain answer and leaves no text, whereas the same 2 from
    // BQ_CalibrateDevice comes from an exception.
    EXPECT_EQ(option("LastErrorText"), "");
    EXPECT_EQ(BQ_CalibrateDevice(1), 2);
    EXPECT_EQ(option("LastErrorText"), "Exception in BQ_CalibrateDevice:\nNo device connected");
    EXPECT_EQ(option("SDKVersion"), "0.1.1  Build 75587  ");
    EXPECT_EQ(option("SerialNumber"), "result 2");
}

TEST_F(TwoInstruments, AreOpenedOneAtATime) {
    BQ_deviceHandleType other = 0;
    EXPECT_EQ(BQ_GetDeviceCount(), 2);
    for (const int index : {-1, 10, INT32_MAX, INT32_MIN})
        EXPECT_EQ(BQ_OpenDevice(index, &other), 43);
    EXPECT_EQ(BQ_OpenDevice(0, nullptr), 13);
    open(1);
    // Indices start at 0 and handles at 1, so a handle of 0 is free to mean none.
    EXPECT_EQ(device, 2u);
    EXPECT_EQ(BQ_OpenDevice(0, &other), 4000);
    EXPECT_EQ(info("SerialNumber"), "5600002");
    EXPECT_EQ(info("KestrelDeviceIdentifier"), "sim:tk560:2");

    EXPECT_EQ(BQ_CloseDevice(11), 39);
    EXPECT_EQ(BQ_CloseDevice(device), 0);
    EXPECT_EQ(info("SerialNumber"), "result 13");
    open(0);
    EXPECT_EQ(info("SerialNumber"), "5600001");
}

TEST_F(TwoInstruments, AHandleStaysWithItsInstrumentOverARestart) {
    open(0);
    int pauses = 0;
    // The old hook is copied before it is replaced and still does the waiting. The instrument is
    // gone from the first pause to the sixth while the other one stays, so the restart must go on
    // waiting instead of taking that one.
    onLongPause = [&, wait = onLongPause] {
        wait();
        if (++pauses == 1 || pauses == 6)
            operate(pauses == 1 ? "unplug" : "plug");
    };
    EXPECT_EQ(BQ_Reboot(device), 0);
    EXPECT_EQ(info("SerialNumber"), "5600001");
}

TEST_F(TwoInstruments, NoneIsTakenForTheOneThatWasNamed) {
    const std::string path = "sim:tk560:1";
    open(0);
    ASSERT_EQ(BQ_SetOption("KestrelDeviceIdentifier", path.c_str()), 0);
    operate("unplug");
    BQ_ResultType result = BQ_Success;
    // The loss isn't noticed at once, so the call is repeated until it either succeeds or reports
    // that nothing is connected. Other codes only mean another try.
    do { // until the SDK has noticed
        std::uint16_t left = 0;
        result = BQ_DeleteRecordData(device, 0, true, &left);
    } while (result != BQ_Success && result != BQ_NotConnected);
    EXPECT_EQ(result, BQ_NotConnected);
    // The reset keeps the named path: the second instrument is still there, but none counts as
    // connected until the first is back.
    EXPECT_EQ(BQ_SetOption("Reset", "All"), 0);
    EXPECT_EQ(BQ_IsConnected(), 2);
    operate("plug");
    EXPECT_EQ(info("KestrelDeviceIdentifier"), path);
    BQ_SetOption("KestrelDeviceIdentifier", "");
}

TEST_F(TwoInstruments, AHandleFindsItsInstrumentAtAnotherPlaceAfterARestart) {
    open(1);
    for (const char* named : {"", "sim:tk560:2"}) {
        ASSERT_EQ(BQ_SetOption("KestrelDeviceIdentifier", named), 0);
        // Removing or adding the first instrument changes the place of the second in the list. The
        // handle must follow the serial number, with a path named or without.
        for (const char* other : {"unplug", "plug"}) {
            operate(other, 0);
            EXPECT_EQ(BQ_Reboot(device), 0) << other << named;
            EXPECT_EQ(info("SerialNumber"), "5600002") << other << named;
        }
    }
    BQ_SetOption("KestrelDeviceIdentifier", "");
}

TEST_F(Rig, AnInstrumentWithoutIdentityIsRefusedOnce) {
    answer(0x7807, {}, 0x3302);
    // The refusal is reported once. After that the instrument counts as connected, with an empty
    // serial number.
    EXPECT_EQ(BQ_IsConnected(), 40);
    EXPECT_EQ(BQ_IsConnected(), 0);
    EXPECT_EQ(option("SerialNumber"), "");
}

TEST_F(Rig, SaysWhyAnInstrumentCannotBeOpened) {
    refusal = usb::NotPermitted;
    EXPECT_EQ(BQ_OpenDevice(0, &device), 43);
    EXPECT_EQ(option("LastErrorText"), "Unable to open device (access denied)");
}

TEST_F(Interface, OptionsAreCheckedAndReset) {
    const struct {
        const char *key, *value;
        BQ_ResultType result;
        const char* text;
    } cases[] = {
        {nullptr, "", 13, "xKey must not be null"},
        {"", "", 13, "xKey must not be empty"},
        {"DeviceType", nullptr, 13, "xValue must not be null"},
        {"SDKVersionMajor", "2", 13, "Property is read only and may not be altered"},
        {"Nothing", "2", 13, "Property \"Nothing\" does not exist in Properties::SetValue()"},
        {"DeviceType", "brightfang", 13, "Unsupported device type: brightfang"},
        {"DeviceType", "Brightfang128", 13, "Unsupported device context: Brightfang128"},
        {"DeviceType", "Brightfang-1", 13, "Unsupported device context: Brightfang-1"},
        {"DeviceType", "Brightfang 1", 16, "Unknown exception in BQ_SetOption:\nbad lexical cast"},
        {"Reset", "all", 13, "Unsupported type for option BQ_RESET"},
    };
    for (const auto& [key, value, result, text] : cases) {
        EXPECT_EQ(BQ_SetOption(key, value), result) << text;
        EXPECT_THAT(option("LastErrorText"), HasSubstr(text));
        // Asking for an error must not clear it, since the text is read before the number here. A
        // successful question about the instrument does clear it, as the serial number below
        // shows.
        EXPECT_EQ(option("LastError"), std::to_string(result));
    }
    EXPECT_EQ(option("LastErrorNumber"), "12418");
    EXPECT_EQ(option("SerialNumber"), "0a-1b2c3d4e5f60");
    EXPECT_EQ(option("LastErrorNumber"), "0");
    EXPECT_EQ(option("Reset"), "result 15");
    EXPECT_THAT(option("PropertiesDump"), HasSubstr("      PropertiesDump: \n"));

    EXPECT_EQ(BQ_SetOption("Reset", "Brightfang"), 0);
    // The number behind the type goes from 0 to 127 and may have a plus; 128 and -1 are refused
    // above, and a space is no number at all.
    EXPECT_EQ(BQ_SetOption("DeviceType", "Brightfang+127"), 0);
    EXPECT_EQ(sentCount(0x7807), 2);
    EXPECT_EQ(BQ_SetOption("Reset", "All"), 0);
    EXPECT_EQ(option("DeviceType"), "Brightfang");
}

TEST_F(Interface, ErrorCallbacksHearOfExceptionsAndMayCallBack) {
    std::vector<std::string> heard;
    // Without a capture, the lambda can serve as a C function pointer, so the list comes in
    // through user. Adding it again must replace the first entry: with the null user of that one,
    // push_back would have no list.
    const BQ_ErrorCallback callback = [](const char* function, BQ_ResultType result, const char* text, void* user) {
        static_cast<std::vector<std::string>*>(user)->push_back(function + (" " + std::to_string(result) + " ") + text);
        EXPECT_EQ(BQ_RemoveErrorHandler(nullptr), 0); // clears the last error, too
    };
    EXPECT_EQ(BQ_AddErrorHandler(nullptr, nullptr), 13);
    EXPECT_EQ(BQ_AddErrorHandler(callback, nullptr), 0);
    EXPECT_EQ(BQ_AddErrorHandler(callback, &heard), 0);
    // An invalid handle returns 4001 without an exception, so the callback doesn't hear of it. The
    // first null clock is heard, and as the callback then removes itself, the second isn't.
    EXPECT_EQ(BQ_CalibrateDevice(0), 4001);
    EXPECT_EQ(BQ_GetClock(device, nullptr), 13);
    EXPECT_EQ(BQ_GetClock(device, nullptr), 13);
    EXPECT_THAT(heard, ElementsAre("BQ_GetClock 13 clock must not be null"));
}

// --- The wire --------------------------------------------------------------------------------------------------------

TEST_F(Interface, AReadingThatIsNoNumberIsNoReading) {
    float underA[3], underD65[3];
    BQ_ApertureType aperture = 0;
    // 7FC00000 is a NaN in the second of the two readings. It spoils the whole answer, not just
    // its own half.
    answer(0x7817, hex("42480000 00000000 00000000  42480000 7FC00000 00000000  01"));
    EXPECT_EQ(BQ_GetLab(device, underA, underD65, &aperture), 16);
}

TEST_F(Interface, CommandsAreSentAsTheInstrumentExpectsThem) {
    std::uint16_t value = 0;
    // Arguments above 255 show how many bytes are sent: 258 is 0x0102, of which the measurement
    // takes 02 alone, but the language takes both. The year 2010 is 07DA. A fandeck's name ends
    // with a zero character and is followed by 02 for preferred or 00 for disabled.
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { BQ_TriggerMeasurement(device, 258); }, "7835 02"},
        {[&] { BQ_SetDeviceMode(device, 259); }, "7829 03"},
        {[&] { BQ_SetClock(device, {2010, 3, 4, 5, 6, 7}); }, "7904 07DA 03 04 05 06 07"},
        {[&] { BQ_SetDeltaE(device, {1, 0, 2, 0.5, -1}); }, "7836 3F800000 00000000 40000000 3F000000 BF800000"},
        {[&] { BQ_SetLanguage(device, 258); }, "7831 0102"},
        {[&] { BQ_EnableRefresh(device, false); }, "7900 00001000"},
        {[&] { BQ_EnableRefresh(device, true); }, "7901 00001000"},
        {[&] { BQ_DeleteRecordData(device, 1, false, &value); }, "7833 0001 00000000"},
        {[&] { BQ_SetPreferredFandeck(device, "A"); }, "7822 4100 0000 02"},
        {[&] { BQ_EnableFandeck(device, "𝄞", false); }, "7822 34D8 1EDD 0000 00"},
        {[&] { BQ_DeleteCSVFile(device, "a.Csv"); }, "7725 'a.Csv' 00"},
        {[&] { BQ_EnableDeviceInterrupt(device, true); }, "7813 01"},
        {[&] { info("LastErrorText"); }, "0000"},
        {[&] { BQ_SetOption("Reset", "All"); }, "7815 0000"},
    };
    for (const auto& [send, message] : cases) {
        send();
        // Only the last message counts, as a call may send others before it.
        EXPECT_EQ(sent.back(), hex(message)) << message;
    }
    EXPECT_EQ(BQ_EnableFandeck(device, "\xC3", true), 4002);
    EXPECT_EQ(BQ_EnableFandeck(device, std::string(130, 'x').c_str(), true), 13);
    EXPECT_EQ(BQ_DeleteCSVFile(device, "Versions.dat"), 38);
    EXPECT_EQ(BQ_DeleteRecordData(device, 65536, false, &value), 13); // not record 0
}

TEST_F(Interface, StatusesBecomeResults) {
    // The first status, 0x3327, isn't zero and still means success. Different statuses may share a
    // result, as 0x330C and 0x3326 do.
    const std::pair<int, int> cases[] = {{0x3327, 0},  {0x3302, 21}, {0x330A, 29}, {0x330B, 34},
                                         {0x330C, 16}, {0x3313, 33}, {0x3316, 37}, {0x3322, 55},
                                         {0x3323, 5},  {0x3325, 57}, {0x3326, 16}, {0x33FF, 3}};
    for (const auto& [status, result] : cases) {
        answer(0x7818, {}, status);
        EXPECT_EQ(BQ_CalibrateDevice(device), result) << status;
    }
}

TEST_F(Interface, InformationIsFormatted) {
    const struct {
        const char* key;
        std::uint16_t command;
        std::string data, text;
    } cases[] = {
        {"ChipId", 0x7807, "0A2D2C3D4E5F60AB", "0A2D2C3D4E5F60AB"},
        {"ChipId", 0x7807, "0A1B2C", "result 16"},
        {"FirmwareVersion", 0x7701, "'1.02 abc'", "1.02"},
        {"BootloaderVersion", 0x782D, "'123456789'", "12345678"},
        {"SerialNumber", 0x7812, "00000000 'A' 00", ""},
        {"SerialNumber", 0x7812, "00000002 'A' 00 'B' 00", "A"},
        {"GetBufferSize", 0x7811, "00001014", "00001000"},
        {"GetNbrOfEntries", 0x7819, "000C", "00000012"},
        {"InfoStrings", 0x7812, "'" + std::string(258, 'x') + "ü and more'", std::string(258, 'x')},
    };
    for (const auto& [key, command, data, text] : cases) {
        answer(command, hex(data));
        EXPECT_EQ(info(key), text) << key;
    }
    EXPECT_EQ(BQ_GetInfo(device, nullptr, nullptr), 16);
    EXPECT_EQ(option("LastError"), "13");
}

TEST_F(Interface, SettingsComeBack) {
    BQ_Clock clock{};
    BQ_DeltaESettings matching{};
    BQ_ApertureType aperture = 0;
    BQ_SetClock(device, {2014, 12, 31, 23, 59, 58});
    BQ_SetDeltaE(device, {1, 2, 3, 4, 5});
    BQ_SetAperture(device, BQ_ApertureAuto);
    ASSERT_EQ(BQ_GetClock(device, &clock) + BQ_GetDeltaE(device, &matching) + BQ_GetAperture(device, &aperture), 0);
    EXPECT_THAT(clock, testing::FieldsAre(2014, 12, 31, 23, 59, 58));
    EXPECT_THAT(matching, testing::FieldsAre(1, 2, 3, 4, 5));
    EXPECT_EQ(aperture, BQ_ApertureAuto);

    BQ_BatteryState battery{};
    answer(0x7905, hex("01 00000A8C 02"));
    EXPECT_EQ(BQ_GetBatteryState(device, &battery), 0);
    EXPECT_THAT(battery, testing::FieldsAre(1, 2700, 2));

    BQ_DiskSpace space{};
    EXPECT_EQ(BQ_GetDiskSpace(device, &space), 0);
    EXPECT_THAT(space, testing::FieldsAre(64000000, 1000000, 63000000));
    answer(0x7812, hex("00000005"));
    EXPECT_EQ(BQ_GetDiskSpace(device, &space), 0);
    EXPECT_THAT(space, testing::FieldsAre(193331200, 10027008, 182779904));

    // A refused question must leave 0 in the output and not the value of an earlier one.
    operate("fail 7825 3302");
    EXPECT_EQ(BQ_GetAperture(device, &aperture), 21);
    EXPECT_EQ(aperture, 0);
}

TEST_F(Interface, RecordsAreDecoded) {
    const auto record = std::make_unique<BQ_RecordData>();
    Bytes image(BQ_RECORD_IMAGE_SIZE, 7);
    image.back() = 9;
    // The hour 0x12 is 18. Julian days begin at noon, so 18:00 on 1 January 2000 is a quarter past
    // 2451545. The second colour is the one for D65. 00D8 is a lone surrogate, which must not cost
    // the rest of the record. The audio name comes without .wav, which is added.
    const Bytes head = hex("0102 07D0 01 01 12 00 00  010203 040506 [deck]0000 34D81EDD0000 0000 0000 0000"
                           "00D80000 0000 0000 0000 [note]0000 'take' 00 2A");
    answer(0x7820, head + image);
    ASSERT_EQ(BQ_GetRecordData(device, 0, record.get()), 0);
    EXPECT_EQ(+record->Number, 258);
    EXPECT_EQ(+record->JulianDate, 2451545.25);
    EXPECT_THAT(record->RgbD65, ElementsAre(4, 5, 6));
    EXPECT_THAT(
        (std::vector<std::string>{record->DeviceFileID, record->ColorId, record->TextTag, record->AudioFileName}),
        ElementsAre("deck", "𝄞", "note", "take.wav"));
    EXPECT_EQ(record->Flag, 42);
    EXPECT_EQ(record->Image[BQ_RECORD_IMAGE_SIZE - 1], 9);

    // One byte less of the image makes the whole record invalid.
    image.pop_back();
    answer(0x7820, head + image);
    EXPECT_EQ(BQ_GetRecordData(device, 0, record.get()), 16);
}

TEST_F(Interface, AListNeverOutgrowsTheRoomThatWasCounted) {
    std::uint16_t count = 0;
    ASSERT_EQ(BQ_GetLanguages(device, &count, nullptr), 0);
    std::vector<BQ_LanguageEntry> languages(count);
    // The room was counted for the old list. The answer now has more languages, so the call must
    // fail instead of writing past the end; counting again is the way out.
    answer(0x7830, hex("0002 0001 [English] 0000 0107 [" + std::string(300, 'x') + "] 0000"));
    EXPECT_EQ(BQ_GetLanguages(device, &count, languages.data()), 13);

    ASSERT_EQ(BQ_GetLanguages(device, &count, nullptr), 0);
    languages.resize(count);
    ASSERT_EQ(BQ_GetLanguages(device, &count, languages.data()), 0);
    EXPECT_EQ(+languages.at(1).Number, 263);
    // 259 characters and the closing zero fill the field, so the rest of the 300 is cut off.
    EXPECT_EQ(languages.at(1).Name, std::string(259, 'x'));

    // The count promises 65535 languages, but only one follows. A count must be checked against
    // the data before it is believed.
    answer(0x7830, hex("FFFF 0001 [English] 0000"));
    EXPECT_EQ(BQ_GetLanguages(device, &count, nullptr), 16);
    answer(0x7830, hex("0001 0001 00DC 0000"));
    EXPECT_EQ(BQ_GetLanguages(device, &count, languages.data()), 16);
    EXPECT_THAT(option("LastErrorText"), HasSubstr("Invalid UTF-16"));
}

// --- Every function, badly used and badly answered -------------------------------------------------------------------

TEST_F(Interface, EveryFunctionChecksItsArguments) {
    for (const Function& function : functions) {
        EXPECT_EQ(call(function, 0), 4001) << function.name;
        EXPECT_EQ(call(function, 11), 4001) << function.name;
        if (function.takesPointer) {
            EXPECT_EQ(function.call(device, {}, {}), 13) << function.name;
        }
        // The calls share one instrument and follow the table's order, so what one leaves behind,
        // such as the transfer that BQ_FileOpen starts, must not disturb the next.
        EXPECT_EQ(call(function, device), 0) << function.name;
    }
    EXPECT_EQ(BQ_Reboot(0), 4001);
    EXPECT_EQ(BQ_GetOption("SDKVersion", nullptr), 13);
    EXPECT_EQ(BQ_AddDeviceMessageHandler(nullptr, nullptr), 13);
    EXPECT_EQ(BQ_FileRead(nullptr, nullptr, nullptr), 13);
    EXPECT_EQ(BQ_FileWrite(nullptr, nullptr, nullptr), 13);
    EXPECT_EQ(BQ_FileClose(nullptr), 13);
}

TEST_F(Interface, EveryFunctionFailsWithoutAnAnswerOrAnInstrument) {
    for (const std::size_t length : {0, 0x20000}) {
        // An answer without any bytes and one of 131072 bytes are both failures of the transfer,
        // whatever the command was.
        tamper = [=](std::uint16_t, Bytes& answer) { answer.resize(length); };
        for (const Function& function : functions)
            EXPECT_EQ(call(function, device), 3) << function.name;
    }
    operate("unplug");
    for (const Function& function : functions)
        EXPECT_THAT(call(function, device), testing::AnyOf(2, 3, 16)) << function.name;
}

TEST_F(Interface, HalfAnAnswerIsNoSuccess) {
    // Calibrate and measure while answers are still whole, so that the functions below have
    // something to return.
    call(functions[0], device);
    call(functions[2], device);
    tamper = [](std::uint16_t, Bytes& answer) {
        // Answers of four bytes or fewer stay as they are; the data that can be cut begins behind
        // them.
        if (answer.size() > 4)
            answer.pop_back();
    };
    for (const Function& function : functions) {
        const std::string_view name = function.name;
        if (name.starts_with("BQ_Get") && function.takesPointer && name != "BQ_GetPreview" &&
            name != "BQ_GetDeviceMode") {
            EXPECT_EQ(call(function, device), 16) << name;
        }
    }
}

// For the sanitizers, mostly. BRIGHTFANG_ROUNDS makes it a long one.
TEST_F(Interface, SurvivesScrambledAnswers) {
    const char* rounds = std::getenv("BRIGHTFANG_ROUNDS");
    // A fixed seed makes the sequence of changes the same in each run, so a failure can be
    // repeated.
    std::mt19937 random(1);
    upload("S1.cxf", sampleFandeck());
    tamper = [&](std::uint16_t, Bytes& answer) {
        // One answer in four gets a new length: mostly a shorter one, now and then one up to 69999
        // bytes, filled with a single random value.
        if (random() % 4 == 0)
            answer.resize(random() % 4 ? random() % (answer.size() + 1) : random() % 70000, random());
        // Up to three bytes are changed, but none of the first four. The shift gives a range from
        // 1 to 1024, so the front of the data, where counts and lengths stand, is hit more often
        // than the rest.
        for (int changes = random() % 4; changes > 0 && answer.size() > 4; --changes)
            answer[4 + random() % std::min<std::size_t>(answer.size() - 4, 1 << random() % 11)] =
                random() % 2 ? random() : 0;
    };
    int successes = 0, failures = 0;
    for (int round = rounds ? std::atoi(rounds) : 30; round > 0; --round) {
        // The functions that delete are left out, so that the fandeck and the records last through
        // the rounds.
        for (const Function& function : functions)
            if (!std::strstr(function.name, "Delete"))
                ++(call(function, device) == 0 ? successes : failures);
        for (const char* key : {"ChipId", "FirmwareVersion", "SerialNumber", "InfoStrings", "GetBufferSize"})
            info(key);
        std::uint32_t count = 0;
        BQ_GetVersionInfo(device, &count, nullptr);
    }
    // The 30 functions make 900 calls in 30 rounds. Both outcomes must be frequent, or the changes
    // were too mild or too harsh to test anything. Fewer than seven rounds can't reach these
    // limits.
    EXPECT_GT(successes, 100);
    EXPECT_GT(failures, 100);
    tamper = {};
    // With whole answers again, the SDK must work as before and keep no damage from the rounds.
    EXPECT_EQ(info("SerialNumber"), "5600001");
}

/*
 * Moves files to and from the rig's instrument and checks three things: the result codes, the
 * messages in sent, and what the instrument lists or returns afterwards. An upload opens with
 * 0x7720, writes chunks with 0x7723 and closes with 0x7721; firmware uses 0x7712 and ends with
 * 0x7713. The description of a file is kept in Versions.dat, which may be written only after a
 * transfer has succeeded. Many tests therefore break a transfer at a chosen message and then look
 * for traces of it.
 */
#include "Rig.h"

#include "api/VersionFile.h"
#include "fandeck/Converter.h"

using namespace OstwickPellam::DeviceDriver::Brightfang;
using testing::Contains;
using testing::ElementsAre;

namespace {

const sFileMetaData mini{0, "g1", "", "S1", "My deck", "", 0, ""};

// Long enough for several chunks.
std::string bigFandeck() {
    // The samples go to the end of the first page. A row of this fandeck takes at least 64 bytes,
    // so 200 of them add 12800, more than three chunks of 4076.
    std::string samples, document = sampleFandeck();
    for (int i = 0; i < 200; ++i)
        samples += "<fd:Sample ColorId='c1' ObjectId='o1'/>";
    return document.insert(document.find("</fd:Page>"), samples);
}

class Files : public OpenRig {
protected:
    std::vector<std::string> listed() {
        std::vector<std::string> lines;
        for (const sFileMetaData& file : files())
            lines.push_back(std::to_string(file.FileType) + " " + file.DeviceFileID + " " + file.Description + " " +
                            file.VersionString);
        return lines;
    }
    bool wroteVersionFile() const { return std::ranges::count(sent, hex("7720 02 'Versions.dat' 00")) > 0; }
    // Runs line when the nth such command has been sent, so its effect starts with the next one:
    // with n = 1, the first chunk arrives and the second fails. The count covers the whole of
    // sent, which is why later uses start from sentCount() + 1. It replaces a tamper set before,
    // and the lambda holds copies because it outlives the call.
    void atNth(int n, std::uint16_t command, const std::string& line) {
        tamper = [=, this](std::uint16_t asked, Bytes&) {
            if (asked == command && sentCount(command) == n)
                operate(line);
        };
    }
};

} // namespace

TEST_F(Files, AFreshInstrumentListsWhatItAlwaysHas) {
    EXPECT_THAT(listed(),
                ElementsAre("1 Bootloader.bin Bootloader 1.00", "2 Firmware.bin Firmware 1.02",
                            "6 Welcome.bmp Welcome ", "12 Wallpaper.bmp Wallpaper ", "13 StartSound.wav StartSound ",
                            "14 EndSound.wav EndSound ", "19 DeviceConfig.dat DeviceConfig ",
                            "15 Multicolor.wav Multicolor ", "20 InvMatrix_complete.dat InversionMatrix ",
                            "7 Solids.fdk Solids.fdk 1.0", "7 Tints.fdk Tints.fdk 1.0"));
    // The record's length 0x35 is 53: the type and six texts with their lengths, and four bytes of
    // FF.
    const Bytes wallpaper =
        hex("35000000 0C00 0000 0D00'Wallpaper.bmp' 0000 0900'Wallpaper' 0000 FFFFFFFF 0D00'Wallpaper.bmp'");
    EXPECT_TRUE(holds(received(0x7723, 6), wallpaper));
}

TEST_F(Files, NamesDecideWhatCanBeDone) {
    const struct {
        const char* name;
        BQ_FileMode mode;
        BQ_ResultType result;
        std::uint32_t type;
    } cases[] = {
        {"StartSound.wav", 1, 0, 13},
        {"startsound.wav", 1, 38, 10},
        {"other.WAV", 0, 34, 0},
        {"test.csv", 1, 38, 21},
        {"notes.txt", 1, 38, 0},
        {"cx", 1, 38, 0},
        {"Firmware.bin", 0, 38, 2},
        {"a.cxf", 0, 38, 7},
        {"a.enc", 0, 38, 11},
        {"a.fdk", 5, 38, 17},
        {"DeviceRights.enc", 1, 38, 16},
    };
    for (const auto& [name, mode, result, type] : cases) {
        BQ_FileHandle file{};
        std::uint32_t chunk = 0;
        EXPECT_EQ(BQ_FileOpen(device, name, mode, &chunk, &file), result) << name;
        // The type is set even if opening is refused, as for startsound.wav, where the small
        // letters alone cost the permission.
        EXPECT_EQ(file.fileType, type) << name;
        EXPECT_EQ(BQ_FileClose(&file), result == 0 ? 0 : 20) << name;
    }
}

TEST_F(Files, CallsOutOfOrderAreRefused) {
    BQ_FileHandle file{};
    char buffer[5000] = "";
    std::uint32_t chunk = 0, count = 1;
    EXPECT_EQ(BQ_FileRead(&file, buffer, &count), 38);
    ASSERT_EQ(BQ_FileOpen(device, "MeasurementRecorder.csv", 0, &chunk, &file), 0);
    EXPECT_EQ(chunk, 4116u);
    EXPECT_EQ(BQ_FileWrite(&file, buffer, &count), 42);
    EXPECT_EQ(BQ_FileRead(&file, buffer, &count), 3); // no room for the block
    EXPECT_EQ(buffer[0], 0);
    // An empty block means the end of the file, which is a success with a count of 0.
    answer(0x7722, {});
    EXPECT_EQ(BQ_FileRead(&file, buffer, &count), 0);
    EXPECT_EQ(count, 0u);

    ASSERT_EQ(BQ_FileOpen(device, "SyncMode.bmp", 1, &chunk, &file), 0);
    EXPECT_EQ(chunk, 4076u);
    EXPECT_EQ(BQ_FileClose(&file), 0);
    EXPECT_EQ(BQ_FileClose(&file), 4001);
    EXPECT_EQ(BQ_FileWrite(&file, buffer, &count), 4001);
    EXPECT_FALSE(wroteVersionFile());

    // A chunk for writing is 40 bytes smaller than one for reading, 4076 against 4116. A buffer of
    // 0x28 = 40 bytes would leave no room for content.
    for (const char* size : {"00000000", "00000028", "7FFFFFFF"}) {
        answer(0x7811, hex(size));
        EXPECT_EQ(BQ_FileOpen(device, "SyncMode.bmp", 1, &chunk, &file), 16) << size;
    }
}

TEST_F(Files, AFandeckIsConvertedListedAndDeleted) {
    ASSERT_EQ(upload("S1.CXF", bigFandeck(), mini), 0);
    Bytes stored;
    ASSERT_EQ(download("S1.fdk", stored), 0);
    EXPECT_EQ(stored, ConvertFandeckToDeviceFormat(bigFandeck(), "S1"));
    EXPECT_THAT(listed(), Contains("7 S1.fdk My deck 2"));
    EXPECT_EQ(files().back().ByteLength, stored.size());

    char preferred[BQ_TEXT_SIZE];
    SelectedFandeck selected[3];
    std::uint32_t count = 0;
    // Success is 0, so one comparison of the sum covers both calls.
    EXPECT_EQ(BQ_SetPreferredFandeck(device, "S1.fdk") + BQ_EnableFandeck(device, "Tints.fdk", false), 0);
    ASSERT_EQ(BQ_GetPreferredFandeck(device, preferred) + BQ_GetSelectedFandeck(device, &count, selected), 0);
    EXPECT_STREQ(preferred, "S1.fdk");
    EXPECT_THAT((std::array{selected[0].Selected, selected[1].Selected, selected[2].Selected}), ElementsAre(1, 0, 1));

    // Its description exists only in the version file.
    operate("fail 7821 3302 times=2");
    EXPECT_THAT(listed(), Contains("7 S1.fdk My deck 2"));

    EXPECT_EQ(BQ_DeleteFandeck(device, "S1.fdk", "g1"), 0);
    // With 0x7821 failing again, the list has to do without the instrument's answer, which shows
    // that the deletion reached the version file, too.
    operate("fail 7821 3302 times=2");
    EXPECT_EQ(listed().back(), "7 Tints.fdk Tints.fdk 1.0");
    EXPECT_EQ(download("S1.fdk", stored), 34);
}

TEST_F(Files, AFandeckThatFailsIsNeitherRecordedNorRemembered) {
    sFileMetaData badSku = mini;
    badSku.SKU[0] = '\xFF';
    EXPECT_EQ(upload("S1.cxf", "<no document", mini), 13);
    EXPECT_EQ(upload("S1.cxf", sampleFandeck(), badSku), 16);
    EXPECT_EQ(sentCount(0x7720), 0); // opening would cost an earlier fandeck of that name
    operate("fail 7720 3302 times=2");
    EXPECT_EQ(upload("S1.cxf", sampleFandeck(), mini), 21);
    EXPECT_EQ(sentCount(0x7721) + sentCount(0x7723), 0);

    atNth(1, 0x7723, "fail 7723 3306");
    EXPECT_EQ(upload("S1.cxf", bigFandeck(), mini), 25);
    EXPECT_EQ(sentCount(0x7723), 2);
    EXPECT_EQ(sent.back(), hex("7721"));
    EXPECT_FALSE(wroteVersionFile());

    // This transfer is written to but not closed. The next upload must hold its own document
    // alone, without the rest of this one.
    BQ_FileHandle abandoned{};
    const std::string old = bigFandeck();
    std::uint32_t chunk = 0, count = old.size();
    ASSERT_EQ(BQ_FileOpen(device, "Old.cxf", 1, &chunk, &abandoned), 0);
    ASSERT_EQ(BQ_FileWrite(&abandoned, old.data(), &count), 0);
    ASSERT_EQ(upload("S1.cxf", sampleFandeck(), mini), 0);
    Bytes stored;
    ASSERT_EQ(download("S1.fdk", stored), 0);
    EXPECT_EQ(stored, ConvertFandeckToDeviceFormat(sampleFandeck(), "S1"));
}

TEST_F(Files, HalfAFileIsNoFile) {
    const std::string content(10000, 'x');
    atNth(1, 0x7723, "fail 7723 3306");
    EXPECT_EQ(upload("Wallpaper.bmp", content), 25);
    for (const char* name : {"Wallpaper.bmp", "S1.cxf"}) {
        // Which of the two codes comes depends on when the loss of the connection is noticed. The
        // instrument must be back and the SDK reset before the next round can upload.
        atNth(sentCount(0x7723) + 1, 0x7723, "unplug");
        EXPECT_THAT(upload(name, bigFandeck()), testing::AnyOf(2, 3)) << name;
        operate("plug");
        BQ_SetOption("Reset", "All");
        awaitAllClosed();
    }
    EXPECT_FALSE(wroteVersionFile());

    ASSERT_EQ(upload("S1.cxf", bigFandeck()), 0);
    atNth(sentCount(0x7722) + 1, 0x7722, "unplug");
    Bytes part;
    EXPECT_THAT(download("S1.fdk", part), testing::AnyOf(2, 3));
}

TEST_F(Files, AChunkThatFailedMustBeRepeated) {
    // Lets one chunk fail, ignores the results of the writes and returns that of closing. The lost
    // bytes must come again, though not in the same pieces: "lo" and "st and" repeat "lost" and go
    // on behind it. "next" has the right length but other bytes, and "lo" alone leaves two bytes
    // missing, so both end with 25.
    const auto closeAfter = [&](const char* name, std::initializer_list<std::string> chunks) {
        BQ_FileHandle file{};
        std::uint32_t count = 0;
        EXPECT_EQ(BQ_FileOpen(device, name, 1, &count, &file), 0);
        operate(file.fileType == BQ_FileFirmware ? "fail 7712 3306" : "fail 7723 3306");
        for (const std::string& chunk : chunks)
            BQ_FileWrite(&file, chunk.data(), &(count = chunk.size()));
        return BQ_FileClose(&file);
    };
    for (const char* name : {"Wallpaper.bmp", "Firmware.bin"}) {
        EXPECT_EQ(closeAfter(name, {"lost", "next"}), 25) << name;
        EXPECT_EQ(closeAfter(name, {"lost", "lo"}), 25) << name;
        EXPECT_EQ(closeAfter(name, {"lost", "lo", "st and", "next"}), 0) << name;
    }
}

TEST_F(Files, ATransferEndsWhenTheNextBegins) {
    BQ_FileHandle first{}, second{};
    const std::string document = sampleFandeck();
    std::uint32_t chunk = 0, count = document.size();
    ASSERT_EQ(BQ_FileOpen(device, "S1.cxf", 1, &chunk, &first), 0);
    ASSERT_EQ(BQ_FileOpen(device, "Wallpaper.bmp", 1, &chunk, &second), 0);
    // Opening the second file has ended the first transfer, so its handle gets 20 for writing as
    // well as for closing, and nothing reaches the instrument.
    EXPECT_EQ(BQ_FileWrite(&first, document.data(), &count), 20);
    EXPECT_EQ(BQ_FileClose(&first), 20);
    EXPECT_EQ(sentCount(0x7723), 0);
    EXPECT_EQ(BQ_FileClose(&second), 0);
}

TEST_F(Files, NoBytesAreNoFirmware) {
    EXPECT_EQ(upload("Firmware.bin", ""), 13);
    EXPECT_EQ(sentCount(0x7713), 0);
}

TEST_F(Files, FirmwareGoesThroughTheBootLoaderAndBack) {
    listen();
    const std::string image = "2.10 " + std::string(9000, 'f');
    atNth(1, 0x7712, "fail 7712 3306");
    EXPECT_EQ(upload("Firmware.bin", image, {0, "", "", "", "New", "2.10", 0, ""}), 25);
    EXPECT_EQ(sentCount(0x7713), 0);

    sent.clear();
    // Clearing sent starts the count anew, so the old tamper would strike again at the first chunk
    // if it stayed.
    tamper = {};
    ASSERT_EQ(upload("Firmware.bin", image), 0);
    EXPECT_EQ(received(0x7712, 10), Bytes(image.begin(), image.end()));
    // The closing message carries the image's length: 5 + 9000 = 9005 = 0x232D.
    EXPECT_EQ(sent.back(), hex("7713 02 0000232D"));
    EXPECT_EQ(sentCount(0x7810), 0); // it is there already

    BQ_DeviceMode mode = 0;
    EXPECT_EQ(BQ_GetDeviceMode(device, &mode), 0);
    EXPECT_EQ(mode, BQ_ModeBootLoader);
    ASSERT_EQ(BQ_Reboot(device), 0);
    EXPECT_EQ(BQ_GetDeviceMode(device, &mode), 0);
    EXPECT_EQ(mode, BQ_ModeGeneral);
    EXPECT_THAT(listed(), Contains("2 Firmware.bin New 2.10"));
    ASSERT_TRUE(heard(eDeviceDisconnected, 2));
    EXPECT_THAT(messages(), ElementsAre(eEnterBootLoader, eDeviceDisconnected, eLeaveBootLoader, eDeviceDisconnected));
}

TEST_F(Files, ABootLoaderThatDoesNotComeIsReported) {
    answer(0x782A, hex("01"));
    EXPECT_EQ(upload("Welcome.bmp", "x"), 41);
    tamper = {};
    int pauses = 0;
    // Each pause unplugs the instrument, so it can't return. The 62 pauses are all that the
    // restart waits before it gives up.
    onLongPause = [&] { ++pauses, operate("unplug"); };
    EXPECT_EQ(BQ_Reboot(device), 1);
    EXPECT_EQ(pauses, 62);
}

TEST_F(Files, CleaningDropsFandecksAndOutdatedFirmware) {
    files();
    // The instrument now reports another firmware than the recorded 1.02, so that record is
    // outdated. With it go the two fandecks, which leaves eight of eleven records.
    answer(0x7701, hex("'9.9 '"));
    ASSERT_EQ(BQ_GetVersionInfo(device, nullptr, nullptr), 0);
    SDK::VersionRecords records;
    ASSERT_EQ(SDK::ReadVersionFile(records), 0);
    std::vector<int> types;
    for (const Bytes& record : records)
        types.push_back(SDK::DecodeVersionRecord(record).FileType);
    EXPECT_THAT(types, ElementsAre(1, 6, 12, 13, 14, 19, 15, 20));
}

TEST_F(Files, TheVersionFileIsNotBelieved) {
    // A length of 0 ends the list, whatever follows, and so does a length beyond the end of the
    // data. The records before it are kept.
    EXPECT_THAT(SDK::SplitVersionFile(hex("01000000 AA 00000000 01000000 BB")), ElementsAre(hex("AA")));
    EXPECT_THAT(SDK::SplitVersionFile(hex("01000000 AA FFFFFFFF BB")), ElementsAre(hex("AA")));
    // A text whose length is too large gets the bytes that are left, here the two of "bc". A
    // number with fewer than four bytes left reads as 0.
    const sFileMetaData cut = SDK::DecodeVersionRecord(hex("0700 0100'a' FFFF'bc'"));
    EXPECT_STREQ(cut.DeviceFileID, "bc");
    EXPECT_EQ(cut.ByteLength, 0u);
    EXPECT_EQ(SDK::DecodeVersionRecord(hex("0700 0000 0000 0000 0000 0000 010203")).ByteLength, 0u);

    files();
    answer(0x7722, Bytes(30000, 1)); // without end
    EXPECT_EQ(BQ_GetVersionInfo(device, nullptr, nullptr), 16);
}

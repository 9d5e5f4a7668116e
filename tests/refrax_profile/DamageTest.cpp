/*
 * Damages sound ICC profiles and checks that the engine answers with a status instead of crashing
 * or giving out a result beside an error. The profiles are built in memory by the fixtures, then
 * changed at random places, given sizes that claim too much, or cut short. askEverything writes
 * one of them to a temporary folder and questions it by path first, then as an opened profile. The
 * random numbers have a fixed seed, so the round number in a failure is enough to repeat it.
 */
#include "Fixtures.h"

#include <refrax/refrax.h>

#include <random>

namespace {

// Adds what displayProfile leaves out, such as metadata, video table, black point and CxF data, so
// that damage can reach those tags too.
std::string richProfile() {
    ProfileWriter writer = newWriter(ProfileClass::Display, YK_RGB, YK_XYZ, 4);
    _YKNameValueMap metadata;
    metadata.set("CreatorApp", "Chromaforge");
    metadata.set("MeasuredAmbient", "32");
    writer.setAdaptation(adaptation(whiteD65, whiteD50));
    writer.setPrimaries(adaptation(whiteD65, whiteD50) * srgbToXyz);
    writer.setToneCurves({ToneCurve::gamma(2.2), ToneCurve::srgb(), ToneCurve::sampled({0, 0.2, 1})});
    writer.setLuminance({114.05, 120, 130.68});
    writer.setBlackPoint({0.002, 0.002, 0.002});
    writer.setVideoTable(std::vector<std::uint16_t>(24, 1));
    writer.setMetadata(metadata);
    writer.setCxf("<cc:CxF/>");
    return writer.bytes();
}

// Every question the engine answers about a profile. Each has to write its status; a result without success would be
// used by its caller.
void askEverything(const TemporaryFolder& folder, const std::string& bytes, const std::string& sound) {
    const std::string file = folder.save("damaged.icc", bytes);
    const auto path = text(file.c_str());
    // An untouched status stays at -1 and fails the first expectation. The call itself says
    // whether it brought a result, since each function shows that in its own way.
    const auto checked = [](const char* name, auto call) {
        RFStatus status = -1;
        const bool hasResult = call(&status);
        EXPECT_GE(status, YK_OK) << name;
        EXPECT_FALSE(hasResult && status != YK_OK) << name << " gives a result with status " << status;
    };
    double values[9];
    _YKColor **device = nullptr, **lab = nullptr;
    int count = 0;
    // Notes whether either array came back before freeing both with the count that the call wrote.
    // They have to be null again afterwards, because the next question shares these variables and
    // would otherwise release them twice.
    const auto releaseBoth = [&] {
        const bool any = device || lab;
        YKReleaseChart(device, count);
        YKReleaseChart(lab, count);
        device = lab = nullptr;
        return any;
    };

    // The comma gives false whatever the call does: here only the status is judged.
    checked("YKProfileGetWhiteXYZ", [&](RFStatus* s) { return YKProfileGetWhiteXYZ(path.get(), values, s), false; });
    checked("YKProfileGetContrastRatio", [&](RFStatus* s) { return YKProfileGetContrastRatio(path.get(), values, s); });
    checked("YKProfileGetCreationTime",
            [&](RFStatus* s) { return YKProfileGetCreationTime(path.get(), s).year == -1; });
    checked("YKProfileGetCxfDataBuffer",
            [&](RFStatus* s) { return bool(Ref<_YKUniString>::adopt(YKProfileGetCxfDataBuffer(path.get(), s))); });
    checked("YKProfileGetColorDataFromAtoB", [&](RFStatus* s) {
        YKProfileGetColorDataFromAtoB(path.get(), &device, &lab, &count, s);
        return releaseBoth();
    });
    // The damaged profile is first the source and then the destination; the other end is sound
    // both times.
    for (const auto& [from, to] : {std::pair(file, sound), {sound, file}})
        checked("YKTransformCreateHandleFromTwoProfiles", [&](RFStatus* s) {
            const auto transform =
                Ref<_YKTransform>::adopt(YKTransformCreateHandleFromTwoProfiles(from.c_str(), to.c_str(), 3, s));
            // A refusal is fine, as no result is claimed. A transform made in spite of the damage
            // has to work, though.
            if (!transform)
                return false;
            // The sizes come from the transform, because damage may have changed the number of
            // channels.
            const std::vector<double> middle(transform->inputs, 50);
            std::vector<double> result(transform->outputs);
            transform->apply(middle.data(), result.data());
            for (const double value : result)
                EXPECT_TRUE(std::isfinite(value));
            return true;
        });
    // Saving goes over the damaged file itself, so what follows may read the rewritten profile.
    // The questions that need the damaged bytes by path therefore come before this one.
    checked("YKEditableICCProfileFromPathCreate", [&](RFStatus* s) {
        _YKEditableICCProfile* profile = YKEditableICCProfileFromPathCreate(path.get(), s);
        if (profile)
            YKEditableICCProfileSaveToPath(profile, path.get());
        YKEditableICCProfileRelease(profile);
        return profile != nullptr;
    });

    // Damage may keep the profile from opening at all; then nothing is left to ask.
    const auto profile = Ref<_YKProfile>::adopt(YKProfileFromPathCreate(path.get()));
    if (!profile)
        return;
    checked("YKProfileGetDescription",
            [&](RFStatus* s) { return bool(Ref<_YKUniString>::adopt(YKProfileGetDescription(profile.get(), s))); });
    checked("YKProfileGetMetaDataMap",
            [&](RFStatus* s) { return YKProfileGetMetaDataMap(profile.get(), s) != nullptr; });
    checked("YKProfileGetChromaticAdaptation",
            [&](RFStatus* s) { return YKProfileGetChromaticAdaptation(profile.get(), values, s), false; });
    checked("YKProfileGetExtraColorData", [&](RFStatus* s) {
        YKProfileGetExtraColorData(profile.get(), &device, &lab, &count, s);
        return releaseBoth();
    });
}

} // namespace

// A few thousand profiles with wrong bytes or a missing end: each gives answers or a status, never a crash.
TEST(DamagedProfiles, GiveAStatus) {
    // Between them these have versions 2 and 4, tables of 8 and 16 bits, curves with primaries,
    // and a link.
    const std::vector<std::string> originals{richProfile(), tableProfile(YK_CMYK), tableProfile(YK_5COLOR, 4, 8),
                                             linkProfile(YK_RGB, YK_CMYK, 2),
                                             displayProfile(2, ToneCurve::sampled({0, 1}))};
    const TemporaryFolder folder;
    const std::string sound = folder.save("sound.icc", displayProfile(4, ToneCurve::gamma(2)));
    std::mt19937 random(99);
    const auto below = [&](std::size_t limit) { return std::size_t(random() % limit); };
    constexpr int rounds = 3000;
    for (int round = 0; round < rounds; ++round) {
        SCOPED_TRACE(round);
        // A fresh copy, so damage doesn't add up over the rounds. Each of the five originals gets
        // 600 of them.
        std::string profile = originals[round % originals.size()];
        constexpr std::size_t structure = 700; // header, tag table and the first tags are hit as often as all the rest
        for (std::size_t changes = 1 + below(6); changes > 0; --changes) {
            // In a profile of 70,000 bytes, evenly spread hits would find the first 700 only once
            // in a hundred times. The minimum keeps the place inside a profile that is shorter
            // than that.
            const std::size_t place = below(below(2) ? std::min(structure, profile.size()) : profile.size());
            // Half of the changes take one of these, which push a byte of a size, count or offset
            // to the edge of its range.
            constexpr char extremes[] = {'\0', '\x01', '\x7F', '\x80', '\xFF'};
            profile[place] = below(2) ? char(random()) : extremes[below(std::size(extremes))];
        }
        // One profile in eight also loses its end, and may even become empty.
        if (below(8) == 0)
            profile.resize(below(profile.size()));
        askEverything(folder, profile, sound);
        // Stops at the first bad round, so that its trace isn't buried under later ones.
        if (HasFailure())
            break;
    }
}

// A few bytes that ask for endless memory.
TEST(DamagedProfiles, MayNotClaimMoreThanTheyHold) {
    TagFile file = TagFile::parse(richProfile());
    // The tag claims 0x7FFFFFFF records but holds little more than 80,000 bytes. The profile still
    // has to open; the refusal is expected when its metadata is read.
    const auto expectRefused = [&](std::uint32_t recordSize) {
        std::string tag = newTag(signature("dict"));
        putNumber(tag, 0x7FFFFFFF, 4);
        putNumber(tag, recordSize, 4);
        // Read in pairs, these are offset 0 and length 100,000, which is more than the whole tag
        // has.
        for (int i = 0; i < 20000; ++i)
            putNumber(tag, i % 2 ? 100000 : 0, 4);
        file.set(signature("meta"), tag);
        const auto profile = _YKProfile::fromBytes(file.bytes());
        EXPECT_EQ(statusOf([&](RFStatus* s) { EXPECT_EQ(YKProfileGetMetaDataMap(profile.get(), s), nullptr); }),
                  notAProfile);
    };
    // Records of size 0 take no room, so count times size would fit into any tag.
    expectRefused(0);
    // Here the records would need about 32 GiB, a product that no longer fits into 32 bits.
    expectRefused(16);

    std::string everyTagIsTheWhole = richProfile();
    // An entry has 12 bytes, with the offset at 4 and the size at 8. Each tag now spans the file
    // from its first byte, so a reader that copies tags would need the file's size once per tag.
    for (std::size_t entry = 132; entry < 132 + 12 * file.tags.size(); entry += 12) {
        setNumber(everyTagIsTheWhole, entry + 4, 0, 4);
        setNumber(everyTagIsTheWhole, entry + 8, everyTagIsTheWhole.size(), 4);
    }
    EXPECT_THROW(TagFile::parse(everyTagIsTheWhole), StatusError);
}

// The cuts leave nothing, less than a signature, one byte less than header and tag count, half,
// and all but the last byte. File and memory readers both have to notice even that single missing
// byte.
TEST(DamagedProfiles, AreToldFromCutOnes) {
    const std::string whole = tableProfile(YK_CMYK);
    const TemporaryFolder folder;
    for (const std::size_t size :
         {std::size_t(0), std::size_t(3), std::size_t(131), whole.size() / 2, whole.size() - 1}) {
        const auto path = text(folder.save("cut.icc", whole.substr(0, size)).c_str());
        EXPECT_GT(statusOf([&](RFStatus* s) { EXPECT_EQ(YKProfileFromPathCreate(path.get(), s), nullptr); }), YK_OK);
        EXPECT_THROW(TagFile::parse(whole.substr(0, size)), StatusError);
    }
}

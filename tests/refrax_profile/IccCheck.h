/*
 * Tests the bytes of an ICC profile against strict rules and collects a sentence for each breach,
 * going on after most of them so that one run shows many. The header comes first, then the tag
 * table, then the content of the tags, and last the tags that the profile's class requires.
 * Reading the table keeps just those tags that lie inside the file, and the later steps rely on
 * this when they cut out a tag's bytes. Sizes are worked out anew from the content and compared
 * with what the table says.
 */
#pragma once

// A strict reader of ICC profiles for tests: what other makers' programs may choke on is named, one line each. It
// shares no code with the engine.

#include <lcms2_plugin.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <map>
#include <string>
#include <string_view>
#include <vector>

// Lives only during one call of faults: it holds a view of the profile, not a copy, and what it
// returns are strings of their own.
class IccCheck {
public:
    // Empty when the bytes are a sound profile.
    static std::vector<std::string> faults(std::string_view profile) {
        // 132 bytes are the header of 128 and the tag count. The checks index fixed places such as
        // byte 8 directly, so anything shorter has to be turned away before run.
        IccCheck check(profile);
        if (profile.size() < 132)
            check.fault("shorter than a header");
        else
            check.run();
        return check.found;
    }

private:
    explicit IccCheck(std::string_view profile)
        : bytes(profile) {}

    struct Tag {
        std::size_t offset, size;
    };

    // Big-endian, so the bytes 00 00 01 2C are 300. Bytes past the end count as zero, which turns
    // a wrong position into a fault instead of a read outside of the profile. The result has 64
    // bits, so that sums and products of 32-bit fields have room.
    std::uint64_t number(std::size_t position, int size = 4) const {
        std::uint64_t value = 0;
        for (int i = 0; i < size; ++i)
            value = value << 8 | (position + i < bytes.size() ? std::uint8_t(bytes[position + i]) : 0);
        return value;
    }
    // substr throws for a start beyond the end, hence the minimum. Near the end fewer than four
    // letters may come back, which then match no signature.
    std::string_view letters(std::size_t position) const { return bytes.substr(std::min(position, bytes.size()), 4); }
    bool version4() const { return bytes[8] == 4; }
    bool has(std::string_view name) const { return tags.contains(std::string(name)); }
    void fault(std::string text) { found.push_back(std::move(text)); }
    void expect(bool condition, std::string text) {
        if (!condition)
            fault(std::move(text));
    }

    // readTags has to precede the loop, which takes its tags from there. If the table doesn't fit,
    // no tags are known and the required ones are reported as missing too.
    void run() {
        checkHeader();
        readTags();
        for (const auto& [name, tag] : tags)
            checkTag(name, bytes.substr(tag.offset, tag.size));
        checkRequiredTags();
    }

    void checkHeader() {
        static const std::vector<std::string_view> classes{"scnr", "mntr", "prtr", "link", "spac", "abst", "nmcl"};
        expect(number(0) == bytes.size(), "size field differs from the file's size");
        expect(bytes.size() % 4 == 0, "size is no multiple of 4");
        expect(bytes[8] == 2 || bytes[8] == 4, "unknown version");
        expect(std::ranges::count(classes, letters(12)) == 1, "unknown class");
        expect(channels(letters(16)) > 0, "unknown colour space");
        // A link leads from one device space to another, so its second space may be any known one;
        // other classes have to connect through XYZ or Lab.
        expect(letters(12) == "link" ? channels(letters(20)) > 0 : letters(20) == "XYZ " || letters(20) == "Lab ",
               "unknown connection space");
        const std::uint64_t year = number(24, 2), month = number(26, 2), day = number(28, 2);
        expect(year >= 1990 && year < 2200 && month >= 1 && month <= 12 && day >= 1 && day <= 31, "impossible date");
        expect(letters(36) == "acsp", "no ICC mark");
        expect(number(64) <= 3, "unknown intent");
        // These are fixed-point numbers with 16 bits of fraction: 0xF6D6 / 65536 = 0.9642, then 1,
        // and 0xD32D / 65536 = 0.8249.
        expect(number(68) == 0xF6D6 && number(72) == 0x10000 && number(76) == 0xD32D, "illuminant isn't D50");
        // In version 4 the profile id takes bytes 84 to 99, so the reserved part begins after it.
        const std::size_t reserved = version4() ? 100 : 84;
        expect(std::ranges::all_of(bytes.substr(reserved, 128 - reserved), [](char c) { return c == 0; }),
               "reserved bytes of the header are used");
        if (version4())
            expect(identity() == bytes.substr(84, 16), "wrong profile id");
    }

    // The MD5 sum of the whole profile, with flags, intent and the id itself set to zero first.
    // The id can't cover its own value, and the other two may change without making it another
    // profile.
    std::string identity() const {
        std::string plain(bytes);
        std::fill_n(plain.begin() + 44, 4, '\0');
        std::fill_n(plain.begin() + 64, 4, '\0');
        std::fill_n(plain.begin() + 84, 16, '\0');
        const cmsHANDLE sum = cmsMD5alloc(nullptr);
        cmsMD5add(sum, reinterpret_cast<const cmsUInt8Number*>(plain.data()), cmsUInt32Number(plain.size()));
        cmsProfileID id;
        cmsMD5finish(&id, sum);
        return {reinterpret_cast<const char*>(id.ID8), 16};
    }

    // Tags follow the table without a gap but for the padding of zeros; two may share one place, none may overlap.
    void readTags() {
        // For 10 tags the table ends at 132 + 120 = 252, the first place where content may lie.
        const std::size_t count = number(128), tableEnd = 132 + 12 * count;
        if (count == 0 || tableEnd > bytes.size())
            return fault("tag table doesn't fit");
        // Sorted by offset, so the second loop walks through the file in order, whatever the order
        // of the table. Tags that share a place appear once.
        std::map<std::size_t, std::size_t> places;
        for (std::size_t entry = 132; entry < tableEnd; entry += 12) {
            const std::string name(letters(entry));
            const Tag tag{number(entry + 4), number(entry + 8)};
            // A tag needs at least 8 bytes, for its type and the reserved zeros. One that fails
            // here isn't stored, so the later checks never cut outside of the file.
            if (tag.offset < tableEnd || tag.size < 8 || tag.offset + tag.size > bytes.size()) {
                fault(name + " lies outside of the file");
                continue;
            }
            expect(tag.offset % 4 == 0, name + " isn't aligned");
            expect(!has(name), name + " occurs twice");
            // emplace leaves an existing entry alone and hands it back, so a second tag at the
            // same offset is compared with the size of the first.
            const auto [place, isNew] = places.emplace(tag.offset, tag.size);
            expect(isNew || place->second == tag.size, name + " shares its place with a tag of other size");
            tags.emplace(name, tag);
        }
        std::size_t end = tableEnd;
        for (const auto& [offset, size] : places) {
            // Rounds up to the next multiple of 4: after an end at 253 the next tag has to start
            // at 256. A greater offset is a gap, a smaller one an overlap.
            expect(offset == (end + 3) / 4 * 4, "gap or overlap before the tag at " + std::to_string(offset));
            expectZeros(end, offset);
            end = offset + size;
        }
        expect((end + 3) / 4 * 4 == bytes.size(), "something follows the last tag");
        expectZeros(end, bytes.size());
    }

    // The end is exclusive. Nothing is checked when from isn't below to, as happens with
    // overlapping tags.
    void expectZeros(std::size_t from, std::size_t to) {
        for (; from < to; ++from)
            expect(bytes[from] == 0, "padding isn't zero at " + std::to_string(from));
    }

    void checkRequiredTags() {
        const std::string_view profileClass = letters(12);
        std::vector<std::string_view> required{"desc", "cprt"};
        const auto alsoRequired = [&](std::initializer_list<std::string_view> names) {
            required.insert(required.end(), names);
        };
        if (profileClass == "link")
            alsoRequired({"A2B0", "pseq"});
        else
            alsoRequired({"wtpt"});
        if (profileClass == "prtr")
            alsoRequired({"A2B0", "A2B1", "A2B2", "B2A0", "B2A1", "B2A2", "gamt"});
        if (profileClass == "spac")
            alsoRequired({"A2B0", "B2A0"});
        // Without a table, monitors and scanners are described by primaries and curves, so all six
        // tags are needed. A monitor with a table needs the way back as well.
        if ((profileClass == "mntr" || profileClass == "scnr") && !has("A2B0"))
            alsoRequired({"rXYZ", "gXYZ", "bXYZ", "rTRC", "gTRC", "bTRC"});
        if (profileClass == "mntr" && has("A2B0"))
            alsoRequired({"B2A0"});
        for (const std::string_view name : required)
            expect(has(name), std::string(name) + " is missing");
        if (has("rXYZ"))
            expect(letters(20) == "XYZ ", "primaries need XYZ as connection space");
    }

    void checkTag(const std::string& name, std::string_view tag) {
        const std::string type(tag.substr(0, 4));
        // Positions count from the start of the tag. The difference of the pointers gives its
        // place in the file, so tag has to be a view into bytes and never a copy.
        const auto value = [&](std::size_t position, int size = 4) {
            return number(std::size_t(tag.data() - bytes.data()) + position, size);
        };
        const std::map<std::string_view, std::vector<std::string_view>> types{
            {"wtpt", {"XYZ "}},
            {"bkpt", {"XYZ "}},
            {"lumi", {"XYZ "}},
            {"rXYZ", {"XYZ "}},
            {"gXYZ", {"XYZ "}},
            {"bXYZ", {"XYZ "}},
            {"chad", {"sf32"}},
            {"rTRC", {"curv", "para"}},
            {"gTRC", {"curv", "para"}},
            {"bTRC", {"curv", "para"}},
            {"vcgt", {"vcgt"}},
            {"meta", {"dict"}},
            {"mmod", {"mmod"}},
            {"clrt", {"clrt"}},
            {"clot", {"clrt"}},
            {"pseq", {"pseq"}},
            {"CxF ", {"utf8"}},
            {"A2B0", {"mft1", "mft2"}},
            {"A2B1", {"mft1", "mft2"}},
            {"A2B2", {"mft1", "mft2"}},
            {"B2A0", {"mft1", "mft2"}},
            {"B2A1", {"mft1", "mft2"}},
            {"B2A2", {"mft1", "mft2"}},
            {"gamt", {"mft1", "mft2"}},
            {"desc", {version4() ? "mluc" : "desc"}},
            {"cprt", {version4() ? "mluc" : "text"}},
        };
        if (const auto known = types.find(name); known == types.end())
            fault(name + " is unknown here");
        else
            expect(std::ranges::count(known->second, type) == 1, name + " has type " + type);
        expect(value(4) == 0, name + ": reserved bytes are used");

        // Types whose length isn't calculated, such as utf8, text and the ones with records, keep
        // this value and pass the comparison below.
        std::size_t size = tag.size(); // as the content says
        // A curv with 1024 entries needs 12 + 2048 = 2060 bytes. For para the function type picks
        // the number of parameters, 5 for type 3, so 32 bytes; types above 4 count as 4 to stay
        // inside the list. A desc with 9 bytes of ASCII and no Unicode needs 8 + 4 + 9 + 8 + 70 =
        // 99, and its Unicode count lies 4 bytes behind the ASCII text.
        if (type == "XYZ ")
            size = 20;
        else if (type == "sf32")
            size = 8 + 9 * 4;
        else if (type == "curv")
            size = 12 + 2 * value(8);
        else if (type == "para")
            size = 12 + 4 * std::vector<std::size_t>{1, 3, 4, 5, 7}.at(std::min<std::size_t>(value(8, 2), 4));
        else if (type == "vcgt")
            size = 18 + value(12, 2) * value(14, 2) * value(16, 2);
        else if (type == "mmod")
            size = 24;
        else if (type == "clrt")
            size = 12 + 38 * value(8);
        else if (type == "text")
            expect(tag.back() == 0 && tag.find('\0', 8) == tag.size() - 1, name + " doesn't end with one zero");
        else if (type == "desc")
            size = 8 + 4 + value(8) + 8 + 2 * value(8 + 4 + value(8) + 4) + 70;
        else if (type == "mluc" || type == "dict")
            checkRecords(name, tag, value);
        else if (type == "mft1" || type == "mft2")
            size = tableSize(name, type == "mft1", value);
        expect(size == tag.size(), name + " is " + std::to_string(tag.size()) + " bytes, not " + std::to_string(size));
        if (name == "cprt" || (name == "desc" && !version4())) {
            const std::string_view plain = tag.substr(name == "desc" ? 12 : 8, name == "desc" ? value(8) : tag.npos);
            expect(version4() || std::ranges::all_of(plain, [](char c) { return std::uint8_t(c) < 128; }),
                   name + " has letters beyond ASCII");
        }
    }

    template<class Value>
    void checkRecords(const std::string& name, std::string_view tag, const Value& value) {
        // A dict record has 16 bytes with two fields, each an offset and then a length. An mluc
        // record has 12: language and country, then the length before the offset.
        const bool dictionary = tag.starts_with("dict");
        const std::size_t count = value(8), recordSize = value(12), head = 16;
        expect(recordSize == (dictionary ? 16 : 12), name + " has records of other size");
        for (std::size_t record = head; record < head + count * recordSize; record += recordSize)
            for (std::size_t field = record + (dictionary ? 0 : 4); field < record + recordSize; field += 8) {
                const std::size_t length = value(dictionary ? field + 4 : field),
                                  offset = value(dictionary ? field : field + 4);
                // Texts have to lie behind the last record, so two mluc records allow offsets from
                // 16 + 24 = 40. Their lengths are even because UTF-16 takes two bytes a unit.
                expect(offset >= head + count * recordSize && offset + length <= tag.size() && length % 2 == 0,
                       name + ": a text lies outside");
            }
    }

    template<class Value>
    std::size_t tableSize(const std::string& name, bool narrow, const Value& value) {
        const std::size_t inputs = value(8, 1), outputs = value(9, 1), points = value(10, 1);
        const std::size_t device = channels(letters(16)), connection = channels(letters(20));
        // Only A2B tables start from the device; B2A and gamt start from the connection space, and
        // gamt has a single output. In a link the connection space is the second device space.
        const bool forward = name.starts_with("A2B");
        expect(inputs == (forward ? device : connection), name + " has the wrong number of inputs");
        expect(outputs == (name == "gamt" ? 1
                           : forward      ? connection
                                          : device),
               name + " has the wrong number of outputs");
        // One node for each combination of grid points. pow works in floating point, so the result
        // is rounded rather than cut.
        const std::size_t nodes = std::size_t(std::llround(std::pow(points, inputs)));
        // mft1 has one byte a value and curves of 256 entries. CMYK to Lab with 5 points takes 48
        // + 256 * 7 + 625 * 3 = 3715 bytes.
        if (narrow)
            return 48 + 256 * (inputs + outputs) + nodes * outputs;
        // mft2 gives its curve lengths in two extra numbers, which is why its data start at 52,
        // and has two bytes a value. The same table with curves of 2 entries takes 52 + 2 * (8 + 6
        // + 1875) = 3830 bytes.
        const std::size_t inputEntries = value(48, 2), outputEntries = value(50, 2);
        expect(inputEntries >= 2 && inputEntries <= 4096 && outputEntries >= 2 && outputEntries <= 4096,
               name + " has curves of impossible length");
        return 52 + 2 * (inputs * inputEntries + outputs * outputEntries + nodes * outputs);
    }

    // Gives 0 for an unknown signature, which the header check takes as the sign of an unknown
    // space.
    static int channels(std::string_view space) {
        static const std::map<std::string_view, int> counts{{"XYZ ", 3}, {"Lab ", 3}, {"RGB ", 3},
                                                            {"GRAY", 1}, {"CMYK", 4}, {"5CLR", 5},
                                                            {"6CLR", 6}, {"7CLR", 7}, {"8CLR", 8}};
        const auto count = counts.find(space);
        return count != counts.end() ? count->second : 0;
    }

    const std::string_view bytes;
    // Holds the first tag of each name, and only tags that lie inside the file.
    std::map<std::string, Tag> tags;
    std::vector<std::string> found;
};

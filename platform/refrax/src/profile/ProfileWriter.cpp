/*
 * Encodes colours, curves, tables and texts as ICC tags and gathers them in one TagFile, which
 * lays them out as bytes only when bytes or save asks for them. The constructor fills the header;
 * the setters may follow in any order, and setting the same tag again replaces it. Numbers of
 * curves and tables first become shares from 0 to 1, which putShare turns into one or two bytes.
 * For Lab, coordinateAt, gridPlace and tableShare have to agree on the encoding, or nodes would
 * stand for other colours than those their values were computed for.
 */
#include "profile/ProfileWriter.h"

#include "core/Colour.h"
#include "core/Guard.h"
#include "profile/IccProfile.h"
#include "system/Files.h"

#include <algorithm>
#include <clocale>
#include <cmath>
#include <ctime>
#include <iconv.h>
#include <memory>
#include <type_traits>

namespace {

// The largest XYZ number of 16 bits, 65535 / 32768. Dividing by it and multiplying by 65535 makes
// 1.0 the number 32768.
constexpr double largestXyz = 1 + 32767.0 / 32768;

// --- Numbers

std::uint64_t rounded(double value, double largest) {
    // Negative values and NaN fail the comparison and become 0. The limit comes before the 0.5, so
    // 65535 stays 65535 and cannot spill into a third byte.
    return value > 0 ? std::uint64_t(std::min(value, largest) + 0.5) : 0;
}

// A share of the whole as a number of one or two bytes.
void putShare(std::string& bytes, double share, int size = 2) {
    // A share of 0.5 becomes 128 in one byte and 32768 in two, as halves round up.
    const double largest = size == 1 ? 255 : 65535;
    putNumber(bytes, rounded(share * largest, largest), size);
}

// How tables keep one coordinate, as a share of the largest number. The older encoding of Lab, which 16-bit tables keep
// in every version, ends a little above 100 and 127.
double tableShare(int space, int coordinate, double value, int bits) {
    if (space == YK_XYZ)
        return value / largestXyz;
    if (space != YK_LAB)
        return value / fullValue(space);
    // Here L* 100 is byte 255 and a neutral a* or b* of 0 is byte 128.
    if (bits == 8)
        return coordinate == 0 ? value / 100 : (value + 128) / 255;
    // Here L* 100 becomes 65280 (0xFF00) and an a* or b* of 0 becomes 32768 (0x8000).
    return coordinate == 0 ? value * 652.8 / 65535 : (value + 128) * 256 / 65535;
}

// --- Texts

// UTF-16 as its bytes.
std::string wideBytes(std::string_view utf8) {
    const auto text = Ref<_YKUniString>::adopt(newText(std::string(utf8)));
    std::string bytes;
    for (const wchar_t* letter = YKUniStringToWide(text.get()); letter && *letter; ++letter) {
        const auto code = std::uint32_t(*letter);
        // Letters beyond 16 bits take a surrogate pair: U+1F600 leaves 0xF600 after the
        // subtraction, so the halves are 0xD83D and 0xDE00. The lower half can use the code
        // itself, since 0x10000 has no bits among the lowest ten.
        if (code >= 0x10000)
            putNumber(bytes, 0xD800 + ((code - 0x10000) >> 10), 2);
        putNumber(bytes, code >= 0x10000 ? 0xDC00 + (code & 0x3FF) : code, 2);
    }
    return bytes;
}

// A text where only plain letters are allowed: "Rötel" becomes "Rotel". What no plain letter stands for is a question
// mark.
std::string plainLetters(std::string_view utf8) {
    // The thread's locale decides what a letter becomes. The user's own would make each profile another.
    const auto close = [](locale_t locale) { freelocale(locale); };
    const std::unique_ptr<std::remove_pointer_t<locale_t>, decltype(close)> neutral(
        newlocale(LC_ALL_MASK, "C.UTF-8", nullptr), close);
    // Switches this thread only. The thread's own locale is put back before the function returns,
    // so the neutral one is no longer in use when its pointer frees it.
    const locale_t own = uselocale(neutral.get());
    const iconv_t converter = iconv_open("ASCII//TRANSLIT", "UTF-8");

    const std::string text = repairedUtf8(std::string(utf8));
    std::string plain;
    for (std::size_t begin = 0, end = 0; begin < text.size(); begin = end) {
        // Takes one whole UTF-8 letter: bytes of the form 10xxxxxx belong to the letter before
        // them. Converting letter by letter means that a failure costs one question mark and not
        // the rest of the text.
        do
            ++end;
        while (end < text.size() && (text[end] & 0xC0) == 0x80); // the rest of a letter
        // Room for what a single letter turns into, as one may become several. iconv fails when
        // that does not fit, and the letter becomes a question mark.
        char letters[16];
        char *from = const_cast<char*>(text.data()) + begin, *to = letters;
        std::size_t size = end - begin, room = sizeof letters;
        const bool isConverted = iconv(converter, &from, &size, &to, &room) != std::size_t(-1);
        plain += isConverted ? std::string_view(letters, to) : "?";
    }
    iconv_close(converter);
    uselocale(own);
    return plain;
}

// The text of version 4: a list of translations with a single record, whose letters follow it as
// UTF-16.
std::string translatedTextTag(std::string_view utf8) {
    constexpr int records = 1, recordSize = 12;
    const std::string text = wideBytes(utf8);
    std::string tag = newTag(signature("mluc"));
    putNumber(tag, records, 4);
    putNumber(tag, recordSize, 4);
    tag += "enUS";
    // The length counts bytes, not letters, and there is no closing zero.
    putNumber(tag, text.size(), 4);
    // The offset counts from the start of the tag: 8 bytes of type, 8 for the two numbers and 12
    // for the record make 28.
    putNumber(tag, typeSize + 8 + records * recordSize, 4);
    return tag + text;
}

std::string plainTextTag(std::string_view text) {
    return newTag(signature("text")).append(text) + '\0';
}

// The description of version 2: plain letters, the same with all letters, and a form of bygone systems that stays
// empty.
std::string descriptionTag(std::string_view utf8) {
    constexpr int bygoneForm = 2 + 1 + 67;
    const std::string plain = plainLetters(utf8), wide = wideBytes(utf8);
    std::string tag = newTag(signature("desc"));
    // Both counts include the closing zero: "Rötel" gives 6 here and 6 again for the UTF-16 form,
    // which counts letters of two bytes.
    putNumber(tag, plain.size() + 1, 4);
    tag += plain + '\0';
    tag += "enUS";
    putNumber(tag, wide.size() / 2 + 1, 4);
    tag += wide;
    // The first two zero bytes close the UTF-16 text, as its count promises; the other 70 are the
    // empty form.
    return tag.append(2 + bygoneForm, '\0');
}

// --- Curves and tables

constexpr int curveSamples = 1024; // of a formula where only samples are allowed; inverting more takes Little CMS long

std::string sampledCurveTag(const ToneCurve& curve, int samples) {
    std::string tag = newTag(signature("curv"));
    putNumber(tag, samples, 4);
    // The first sample is the curve at 0 and the last at 1. When the count is that of the curve's
    // own samples, each place falls on one of them and nothing is smoothed.
    for (int i = 0; i < samples; ++i)
        putShare(tag, curve(double(i) / (samples - 1)));
    return tag;
}

// The input curve of a table, which leads from the encoded coordinate to a place on the grid's axis.
double gridPlace(const ProfileTable& table, int coordinate, double share) {
    // A curve given by the caller replaces the built-in line altogether, including its stretch for
    // L*. That stretch takes L* 100, encoded as 65280 / 65535, to exactly 1, the last grid point.
    // Shares above it pass 1 and are cut by putShare.
    if (!table.inputCurves.empty())
        return table.inputCurves[coordinate](share);
    // L* 100 has its place below the largest number of 16 bits.
    return table.inputSpace == YK_LAB && coordinate == 0 && table.bits == 16 ? share * 257 / 256 : share;
}

// With 16 bits, L* 100 falls on sample 256 of 258, so that the bend there is exact. Device curves get more.
int inputSamples(const ProfileTable& table) {
    // A table of 8 bits has 256 samples by its format, which leaves no field for another count.
    // tableTag writes the other counts from this same function, so field and data cannot differ.
    return table.bits == 8 ? 256 : table.inputCurves.empty() ? 258 : 1024;
}

int outputSamples(const ProfileTable& table) {
    // Without curves the output is a straight line, for which its two ends are enough.
    return table.bits == 8 ? 256 : table.outputCurves.empty() ? 2 : 1024;
}

// Writes one channel's whole curve before the next. The callers pass 2 samples or more, so the
// division by samples - 1 holds.
template<class Curve>
void putCurves(std::string& tag, int channels, int samples, int bytesEach, const Curve& curve) {
    for (int channel = 0; channel < channels; ++channel)
        for (int i = 0; i < samples; ++i)
            putShare(tag, curve(channel, double(i) / (samples - 1)), bytesEach);
}

// The parts follow in the fixed order of the format: channel counts, matrix, curve lengths, input
// curves, grid, output curves. Readers find each part only by the sizes of those before it.
std::string tableTag(const ProfileTable& table) {
    const bool narrow = table.bits == 8;
    const int bytesEach = narrow ? 1 : 2;
    std::string tag = newTag(narrow ? signature("mft1") : signature("mft2"));
    // Each count takes one byte, which is why ProfileTable allows 255 grid points at most. The 0
    // is padding.
    for (const int number : {table.inputs, table.outputs, table.gridPoints, 0})
        putNumber(tag, number, 1);
    constexpr double unity[9] = {1, 0, 0, 0, 1, 0, 0, 0, 1};
    // fixedTag puts a type and four zero bytes in front; cutting them off leaves the nine bare
    // numbers of a matrix that changes nothing.
    tag += fixedTag(0, unity).substr(typeSize);
    if (!narrow) {
        putNumber(tag, inputSamples(table), 2);
        putNumber(tag, outputSamples(table), 2);
    }
    putCurves(tag, table.inputs, inputSamples(table), bytesEach,
              [&](int channel, double share) { return gridPlace(table, channel, share); });
    tag.reserve(tag.size() + table.size() * table.outputs * bytesEach);
    // Nodes go out in the order of their index, with the last input coordinate changing fastest,
    // as the format wants the grid.
    for (std::size_t node = 0; node < table.size(); ++node)
        for (int i = 0; i < table.outputs; ++i)
            putShare(tag, tableShare(table.outputSpace, i, table[node][i], table.bits), bytesEach);
    putCurves(tag, table.outputs, outputSamples(table), bytesEach, [&](int channel, double share) {
        return table.outputCurves.empty() ? share : table.outputCurves[channel](share);
    });
    return tag;
}

// --- The header

cmsProfileClassSignature classSignature(ProfileClass profileClass) {
    switch (profileClass) {
    case ProfileClass::Scanner:
        return cmsSigInputClass;
    case ProfileClass::Display:
        return cmsSigDisplayClass;
    case ProfileClass::Printer:
        return cmsSigOutputClass;
    case ProfileClass::Link:
        return cmsSigLinkClass;
    case ProfileClass::ColorSpace:
        break;
    }
    return cmsSigColorSpaceClass;
}

YKProfileCreationTime now() {
    const std::time_t seconds = std::time(nullptr);
    std::tm utc;
    // UTC, since ICC dates carry no time zone. The years of tm count from 1900 and its months from
    // 0, hence the corrections below.
    gmtime_r(&seconds, &utc);
    return {utc.tm_year + 1900, utc.tm_mon + 1, utc.tm_mday, utc.tm_hour, utc.tm_min, utc.tm_sec};
}

// By intent.
constexpr std::uint32_t forwardTables[] = {signature("A2B0"), signature("A2B1"), signature("A2B2")};
// Indexed by intent, like the names above; the setters check the range before they look one up.
constexpr std::uint32_t backwardTables[] = {signature("B2A0"), signature("B2A1"), signature("B2A2")};

} // namespace

double ToneCurve::operator()(double x) const {
    x = std::clamp(x, 0.0, 1.0);
    if (samples.empty()) {
        const auto [g, a, b, c, d] = formula;
        // The base is kept from going below 0, where a broken power would give NaN. A plain gamma
        // has d = 0, so the power serves the whole range and c is not used.
        return x >= d ? std::pow(std::max(a * x + b, 0.0), g) : c * x;
    }
    // With 5 samples, x = 0.6 lies at place 2.4, four tenths of the way from sample 2 to sample 3.
    // At x = 1 the upper neighbour is held at the last sample, so nothing is read past the end.
    const double place = x * double(samples.size() - 1);
    const std::size_t below = std::size_t(place), above = std::min(below + 1, samples.size() - 1);
    return std::lerp(samples[below], samples[above], place - double(below));
}

ProfileTable::ProfileTable(int inputSpace, int outputSpace, int gridPoints, int bits)
    : inputSpace(inputSpace)
    , outputSpace(outputSpace)
    , gridPoints(gridPoints)
    , bits(bits)
    , inputs(fixedCoordinateCount(inputSpace))
    , outputs(fixedCoordinateCount(outputSpace)) {
    // Two grid points are the least, because coordinateAt divides by gridPoints - 1. A space
    // without a fixed number of coordinates counts 0 and is refused.
    require(inputs && outputs && gridPoints >= 2 && gridPoints <= 255 && (bits == 8 || bits == 16));
    // Reckoned as a double, so that a huge grid is refused before any integer could overflow or
    // memory be asked for. 17 points for 4 inks give 83521 nodes, and with 3 outputs 501126 bytes.
    const double nodes = std::pow(gridPoints, inputs);
    require(nodes * outputs * 2 < largestFile);
    nodeCount = std::size_t(nodes);
    values.resize(nodeCount * outputs);
}

double ProfileTable::coordinateAt(int coordinate, int gridPoint) const {
    const double share = double(gridPoint) / (gridPoints - 1);
    // The axes of a* and b* start at -128 and end at 127 with 8 bits, at about 127.996 with 16,
    // matching the numbers that tableShare and the readers use.
    if (inputSpace == YK_LAB)
        return coordinate == 0 ? 100 * share : (bits == 8 ? 255 : 65535 / 256.0) * share - 128;
    return share * (inputSpace == YK_XYZ ? largestXyz : fullValue(inputSpace));
}

void ProfileTable::colourAt(std::size_t node, double* colour) const {
    // Reads the node as a number in base gridPoints, lowest digit last. With 3 points and 3
    // inputs, node 14 is 1 * 9 + 1 * 3 + 2, so the grid points are 1, 1 and 2.
    for (int coordinate = inputs - 1; coordinate >= 0; --coordinate, node /= gridPoints)
        colour[coordinate] = coordinateAt(coordinate, int(node % gridPoints));
}

ProfileWriter::ProfileWriter(ProfileClass profileClass, int deviceSpace, int connectionSpace, int version)
    : version4(version == 4) {
    // Versions 4.3 and 2.4, with the major number in the first byte, where TagFile::bytes looks
    // for it. Size, magic and checksum are left to that method.
    setNumber(file.header, headerField::version, version4 ? 0x04300000 : 0x02400000, 4);
    setNumber(file.header, headerField::profileClass, classSignature(profileClass), 4);
    setNumber(file.header, headerField::space, iccSpace(deviceSpace), 4);
    setNumber(file.header, headerField::connectionSpace, iccSpace(connectionSpace), 4);
    const std::string light = fixedTag(0, whiteD50).substr(typeSize);
    // Replaces as many bytes as it puts in, so the header keeps its 128 bytes and the fields
    // behind stay in place.
    file.header.replace(headerField::light, light.size(), light);
    setCreationTime(now());
}

void ProfileWriter::setCreationTime(const YKProfileCreationTime& utc) {
    std::size_t position = headerField::date;
    for (const int number : {utc.year, utc.month, utc.day, utc.hours, utc.minutes, utc.seconds}) {
        setNumber(file.header, position, number, 2);
        position += 2;
    }
}

void ProfileWriter::setDescription(std::string_view utf8) {
    file.set(signature("desc"), version4 ? translatedTextTag(utf8) : descriptionTag(utf8));
}

void ProfileWriter::setCopyright(std::string_view utf8) {
    file.set(signature("cprt"), version4 ? translatedTextTag(utf8) : plainTextTag(plainLetters(utf8)));
}

void ProfileWriter::setWhitePoint(const Triple& xyz) {
    file.set(signature("wtpt"), fixedTag(signature("XYZ "), xyz));
}

void ProfileWriter::setBlackPoint(const Triple& xyz) {
    file.set(signature("bkpt"), fixedTag(signature("XYZ "), xyz));
}

void ProfileWriter::setLuminance(const Triple& xyz) {
    file.set(signature("lumi"), fixedTag(signature("XYZ "), xyz));
}

void ProfileWriter::setAdaptation(const Matrix3& toD50) {
    file.set(signature("chad"), fixedTag(signature("sf32"), toD50.m));
}

void ProfileWriter::setPrimaries(const Matrix3& rgbToXyz) {
    constexpr std::uint32_t names[] = {signature("rXYZ"), signature("gXYZ"), signature("bXYZ")};
    // Column i of the matrix is the XYZ of one primary at full strength: green takes m[1], m[4]
    // and m[7].
    for (int i = 0; i < 3; ++i)
        file.set(names[i], fixedTag(signature("XYZ "), Triple{rgbToXyz.m[i], rgbToXyz.m[3 + i], rgbToXyz.m[6 + i]}));
}

void ProfileWriter::setToneCurves(const std::array<ToneCurve, 3>& curves) {
    constexpr std::uint32_t names[] = {signature("rTRC"), signature("gTRC"), signature("bTRC")};
    for (int i = 0; i < 3; ++i)
        file.set(names[i], curveTag(curves[i]));
}

// Samples go out as they are in both versions. A formula stays a formula in version 4 only;
// version 2 gets it as 1024 samples.
std::string ProfileWriter::curveTag(const ToneCurve& curve) const {
    if (!curve.samples.empty())
        return sampledCurveTag(curve, int(curve.samples.size()));
    if (!version4)
        return sampledCurveTag(curve, curveSamples);
    constexpr int formulaWithLine = 3;
    std::string tag = newTag(signature("para"));
    // The function type tells readers to expect five parameters, in the order g, a, b, c, d that
    // ToneCurve keeps. Two reserved zero bytes stand between.
    putNumber(tag, formulaWithLine, 2);
    putNumber(tag, 0, 2);
    return tag + fixedTag(0, curve.formula).substr(typeSize);
}

void ProfileWriter::setDeviceToColour(int intent, const ProfileTable& table) {
    require(intent >= 0 && intent <= 2);
    file.set(forwardTables[intent], tableTag(table));
}

void ProfileWriter::setColourToDevice(int intent, const ProfileTable& table) {
    require(intent >= 0 && intent <= 2);
    file.set(backwardTables[intent], tableTag(table));
}

void ProfileWriter::setGamut(const ProfileTable& table) {
    file.set(signature("gamt"), tableTag(table));
}

void ProfileWriter::setInks(std::span<const std::string> names, std::span<const Triple> labColours, InkSide side) {
    require(names.size() == labColours.size());
    constexpr std::size_t nameSize = 32;
    std::string tag = newTag(signature("clrt"));
    putNumber(tag, names.size(), 4);
    for (std::size_t ink = 0; ink < names.size(); ++ink) {
        // Cut to 31 bytes, so that the resize below leaves at least one zero to close the name.
        std::string name = plainLetters(names[ink]).substr(0, nameSize - 1);
        // Also true of an empty name. The number counts from 1, so the first such ink is "Ink 1".
        if (name.find_first_not_of("? ") == name.npos) // in another alphabet
            name = "Ink " + std::to_string(ink + 1);
        name.resize(nameSize);
        tag += name;
        const auto [lightness, a, b] = labColours[ink];
        // Unlike the 16-bit tables, L* 100 is the full 65535 here, and an a* or b* of 0 is 32896
        // (0x8080).
        for (const double share : {lightness / 100, (a + 128) / 255, (b + 128) / 255})
            putShare(tag, share);
    }
    // Both tags have the type 'clrt'; only the name they are filed under tells the device's inks
    // from those of a link's destination.
    file.set(side == InkSide::Device ? signature("clrt") : signature("clot"), std::move(tag));
}

void ProfileWriter::setSequence(std::span<const std::string> descriptions) {
    std::string tag = newTag(signature("pseq"));
    putNumber(tag, descriptions.size(), 4);
    for (const std::string& description : descriptions) {
        tag.append(20, '\0'); // maker, model, attributes and technology: not told
        // Each profile has two texts, for maker and model. The first stays empty but must be
        // written as a complete text, since readers walk from one to the next.
        for (const std::string& text : {std::string(), description})
            tag += version4 ? translatedTextTag(text) : descriptionTag(text);
    }
    file.set(signature("pseq"), std::move(tag));
}

void ProfileWriter::setVideoTable(std::span<const std::uint16_t> ramps) {
    constexpr int channels = 3, bytesEach = 2;
    // The ramps must divide into three equal channels, and the length of one has to fit its
    // two-byte field: 768 values make 256 for each.
    require(!ramps.empty() && ramps.size() % channels == 0 && ramps.size() / channels <= 65535);
    std::string tag = newTag(signature("vcgt"));
    putNumber(tag, 0, 4); // a table, no formula
    putNumber(tag, channels, 2);
    putNumber(tag, ramps.size() / channels, 2);
    putNumber(tag, bytesEach, 2);
    for (const std::uint16_t value : ramps)
        putNumber(tag, value, bytesEach);
    file.set(signature("vcgt"), std::move(tag));
}

void ProfileWriter::setMonitor(const std::array<std::uint32_t, 4>& identity) {
    std::string tag = newTag(signature("mmod"));
    for (const std::uint32_t number : identity)
        putNumber(tag, number, 4);
    file.set(signature("mmod"), std::move(tag));
}

// Fixed records come first, then all the texts they point to. A record holds offset and byte
// length of the name, then the same of the value.
void ProfileWriter::setMetadata(const _YKNameValueMap& map) {
    constexpr std::size_t recordSize = 16;
    std::string records, texts;
    // Offsets count from the start of the tag: with two entries the texts begin at 8 + 8 + 2 * 16
    // = 48.
    const std::size_t textsBegin = typeSize + 8 + map.entries().size() * recordSize;
    for (const auto& [name, value] : map.entries())
        for (const std::string& text : {wideBytes(name), wideBytes(value)}) {
            // Must come before the text is appended, while the size of texts is still the place
            // where this one will begin.
            putNumber(records, textsBegin + texts.size(), 4);
            putNumber(records, text.size(), 4);
            texts += text;
        }
    std::string tag = newTag(signature("dict"));
    putNumber(tag, map.entries().size(), 4);
    putNumber(tag, recordSize, 4);
    file.set(signature("meta"), tag + records + texts);
}

void ProfileWriter::setCxf(std::string_view document) {
    std::string tag = newTag(signature("utf8"));
    tag.reserve(tag.size() + document.size() + 1); // tens of megabytes
    // The document and its closing zero fit the reserved room, and moving the string spares
    // another copy of it.
    file.set(signature("CxF "), std::move(tag.append(document).append(1, '\0')));
}

std::string ProfileWriter::bytes() const {
    return file.bytes();
}

void ProfileWriter::save(const std::string& path) const {
    replaceFile(path, bytes());
}

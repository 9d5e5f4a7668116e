#include "profile/IccProfile.h"

#include "core/Guard.h"
#include "system/Files.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

struct SpaceCode {
    int engine;
    std::uint32_t icc;
};

// Where a space has two signatures, the first is written.
constexpr SpaceCode spaceCodes[] = {
    {YK_XYZ, cmsSigXYZData},       {YK_LAB, cmsSigLabData},       {YK_RGB, cmsSigRgbData},
    {YK_GRAY, cmsSigGrayData},     {YK_CMYK, cmsSigCmykData},     {YK_5COLOR, cmsSig5colorData},
    {YK_6COLOR, cmsSig6colorData}, {YK_7COLOR, cmsSig7colorData}, {YK_8COLOR, cmsSig8colorData},
    {YK_5COLOR, cmsSigMCH5Data},   {YK_6COLOR, cmsSigMCH6Data},   {YK_7COLOR, cmsSigMCH7Data},
    {YK_8COLOR, cmsSigMCH8Data},
};

// UTF-8 of UTF-16 units, each in a wide character.
std::string utf8(const std::wstring& units) {
    return Ref<_YKUniString>::adopt(YKUniStringCreateFromWide(units.c_str()))->utf8;
}

// The text of some bytes of a tag that are UTF-16.
std::string wideText(std::string_view tag, std::size_t position, std::size_t size) {
    require(position <= tag.size() && size <= tag.size() - position, notAProfile);
    std::wstring units;
    for (const std::size_t end = position + size / 2 * 2; position < end; position += 2)
        units += wchar_t(numberAt(tag, position, 2));
    return utf8(units);
}

std::string plainText(std::string_view bytes) {
    return repairedUtf8(std::string(bytes.substr(0, bytes.find('\0'))));
}

// The text of a version 2 description: plain letters, then the same with all letters, which may be left out.
std::string descriptionText(std::string_view tag) {
    const std::size_t plainSize = numberAt(tag, typeSize);
    const std::string_view plain = tag.substr(typeSize + 4, plainSize);
    const std::size_t letterCount = typeSize + 4 + plainSize + 4, letters = letterCount + 4;
    if (letters <= tag.size()) {
        const std::size_t size =
            std::min<std::size_t>(2 * std::size_t(numberAt(tag, letterCount)), tag.size() - letters);
        if (std::string text = wideText(tag, letters, size); !text.empty())
            return text;
    }
    return plainText(plain);
}

// Language and country of the user's messages, like "de_DE"; "en_US" when there are none.
std::string userLanguage() {
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(variable); value && *value)
            return std::string_view(value).size() >= 5 && value[2] == '_' ? value : "en_US";
    return "en_US";
}

// A text in several languages: the user's, if possible as his country has it, else the first. Little CMS confuses the
// texts that follow a letter of more than 16 bits.
std::string translatedText(std::string_view tag) {
    const std::string wanted = userLanguage();
    const std::size_t count = numberAt(tag, typeSize), recordSize = numberAt(tag, typeSize + 4), records = typeSize + 8;
    require(recordSize >= 12, notAProfile);
    std::size_t best = records;
    int bestMatch = 0;
    for (std::size_t record = records; record < records + count * recordSize; record += recordSize) {
        require(record + recordSize <= tag.size(), notAProfile);
        const bool language = tag.substr(record, 2) == wanted.substr(0, 2);
        const int match = language + (language && tag.substr(record + 2, 2) == wanted.substr(3, 2));
        if (match > bestMatch) {
            bestMatch = match;
            best = record;
        }
    }
    return wideText(tag, numberAt(tag, best + 8), numberAt(tag, best + 4));
}

} // namespace

_YKProfile::_YKProfile(LcmsProfile handle)
    : handle(std::move(handle)) {
    require(bool(this->handle), notAProfile);
}

Ref<_YKProfile> _YKProfile::open(const std::string& path) {
    OpenFile file(path);
    std::string size(4, '\0');
    require(std::fread(size.data(), 1, size.size(), file.get()) == size.size(), notAProfile);
    // Little CMS reads a cut profile without complaint and merely misses the tags that are gone.
    require(numberAt(size, 0) <= file.size(), notAProfile);
    std::rewind(file.get());
    LcmsProfile handle(cmsOpenProfileFromStream(file.release(), "r")); // closes the file, too
    return Ref<_YKProfile>::adopt(new _YKProfile(std::move(handle)));
}

Ref<_YKProfile> _YKProfile::fromBytes(std::string_view bytes) {
    require(numberAt(bytes, 0) <= bytes.size(), notAProfile);
    LcmsProfile handle(cmsOpenProfileFromMem(bytes.data(), cmsUInt32Number(bytes.size())));
    return Ref<_YKProfile>::adopt(new _YKProfile(std::move(handle)));
}

Ref<_YKProfile> _YKProfile::lab() {
    return Ref<_YKProfile>::adopt(new _YKProfile(LcmsProfile(cmsCreateLab4Profile(nullptr))));
}

int _YKProfile::colorSpace() const {
    return engineSpace(cmsGetColorSpace(handle.get()));
}

bool _YKProfile::has(std::uint32_t signature) const {
    return cmsIsTag(handle.get(), cmsTagSignature(signature));
}

std::string _YKProfile::rawTag(std::uint32_t signature) const {
    const auto tag = cmsTagSignature(signature);
    std::string content(cmsReadRawTag(handle.get(), tag, nullptr, 0), '\0');
    content.resize(cmsReadRawTag(handle.get(), tag, content.data(), cmsUInt32Number(content.size())));
    return content;
}

std::string _YKProfile::description() const {
    constexpr std::uint32_t name = signature("desc"); // of the tag and of its type in version 2
    const std::string content = rawTag(name);
    require(!content.empty(), YK_MISSING_TAG);
    switch (numberAt(content, 0)) {
    case name:
        return descriptionText(content);
    case signature("mluc"):
        return translatedText(content);
    case signature("text"):
        return plainText(std::string_view(content).substr(typeSize));
    }
    fail(notAProfile);
}

std::string _YKProfile::cxf() const {
    const std::string content = rawTag(signature("CxF "));
    if (content.size() < typeSize || !(content.starts_with("utf8") || content.starts_with("text")))
        return {};
    return plainText(std::string_view(content).substr(typeSize));
}

// A table of places and sizes, of a name and a value in turn, then the texts.
_YKNameValueMap* _YKProfile::metadata() {
    const std::string tag = dictionary ? std::string() : rawTag(signature("meta"));
    if (tag.empty() || numberAt(tag, 0) != signature("dict"))
        return dictionary.get();
    auto map = Ref<_YKNameValueMap>::adopt(new _YKNameValueMap);
    const std::size_t count = numberAt(tag, typeSize), recordSize = numberAt(tag, typeSize + 4), records = typeSize + 8;
    require(recordSize >= 16, notAProfile);
    std::size_t textSize = 0;
    const auto textAt = [&](std::size_t field) {
        const std::size_t place = numberAt(tag, field), size = numberAt(tag, field + 4);
        textSize += size; // equal texts may share a place, but not without end
        require(textSize <= 8 * tag.size(), notAProfile);
        return wideText(tag, place, size);
    };
    for (std::size_t i = 0; i < count; ++i) {
        const std::size_t record = records + i * recordSize;
        map->set(textAt(record), textAt(record + 8));
    }
    dictionary = std::move(map);
    return dictionary.get();
}

// A damaged profile may hold any number here.
int engineSpace(std::uint32_t iccSpace) {
    const auto* code = std::ranges::find(spaceCodes, iccSpace, &SpaceCode::icc);
    return code != std::end(spaceCodes) ? code->engine : int(YK_UNDEFINED);
}

cmsColorSpaceSignature iccSpace(int engineSpace) {
    const auto* code = std::ranges::find(spaceCodes, engineSpace, &SpaceCode::engine);
    require(code != std::end(spaceCodes));
    return cmsColorSpaceSignature(code->icc);
}

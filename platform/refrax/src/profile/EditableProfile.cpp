// ICC profiles whose tags may be changed. All other tags stay as they are, byte by byte.

#include "core/Colour.h"
#include "core/Guard.h"
#include "profile/TagFile.h"
#include "system/Files.h"

#include <refrax/profile.h>

// The parsed profile, held in memory. Setting a tag changes only this copy; a file is written when
// somebody saves it.
struct _YKEditableICCProfile : Handle<_YKEditableICCProfile> {
    TagFile file;
};

namespace {
// Made out here because the functions below have a parameter called signature, which hides the
// function of that name.
constexpr std::uint32_t xyzType = signature("XYZ ");
}

_YKEditableICCProfile* YKEditableICCProfileFromPathCreate(_YKUniString* path, RFStatus* status) {
    return guarded<_YKEditableICCProfile*>(status, nullptr, [&] {
        require(path);
        // Adopted before the file is read, so that a failure in reading or parsing frees it;
        // detach then hands the reference to the caller.
        auto profile = Ref<_YKEditableICCProfile>::adopt(new _YKEditableICCProfile);
        profile->file = TagFile::parse(readFile(path->utf8));
        return profile.detach();
    });
}

void YKEditableICCProfileRelease(_YKEditableICCProfile* profile) {
    releaseHandle(profile);
}

void YKEditableICCProfileGetXYZTagValues(_YKEditableICCProfile* profile, unsigned int signature, _YKColor*** colors,
                                         int* count, RFStatus* status) {
    guarded(status, [&] {
        require(colors && count);
        *colors = nullptr;
        *count = 0;
        require(profile);
        const std::string* tag = profile->file.find(signature);
        // A missing tag gives no numbers, and so a count of 0 rather than an error.
        const std::vector<double> numbers = tag ? fixedNumbers(*tag, xyzType) : std::vector<double>();
        std::vector<Ref<_YKColor>> values;
        // Three numbers make a colour and a rest is dropped: 7 numbers give two colours.
        for (std::size_t i = 0; i + 3 <= numbers.size(); i += 3)
            values.push_back(Ref<_YKColor>::adopt(newColour(YK_XYZ, std::span(numbers).subspan(i, 3))));
        *count = int(values.size());
        *colors = toColourArray(std::move(values));
    });
}

void YKEditableICCProfileSetXYZTagValues(_YKEditableICCProfile* profile, unsigned int signature,
                                         _YKColor* const* colors, int count, RFStatus* status) {
    guarded(status, [&] {
        require(profile && count > 0);
        std::vector<double> numbers;
        for (const auto& color : shareColours(colors, count)) {
            // The tag is set only after this loop, so a single colour of another space leaves the
            // old values as they were.
            require(color->space == YK_XYZ);
            numbers.insert(numbers.end(), color->coordinates().begin(), color->coordinates().end());
        }
        profile->file.set(signature, fixedTag(xyzType, numbers));
    });
}

void YKEditableICCProfileSaveToPath(_YKEditableICCProfile* profile, _YKUniString* path, RFStatus* status) {
    guarded(status, [&] {
        require(profile && path);
        replaceFile(path->utf8, profile->file.bytes());
    });
}

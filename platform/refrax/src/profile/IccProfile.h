#pragma once

#include "core/Handle.h"
#include "core/Text.h"
#include "profile/TagFile.h"

#include <refrax/profile.h>

#include <lcms2.h>

#include <memory>
#include <string>

constexpr RFStatus iccError = 30, spaceMismatch = 69;

template<auto close>
struct CloseWith {
    template<class T>
    void operator()(T* object) const {
        close(object);
    }
};

// Little CMS's objects. They live in its default context, whose settings nobody changes: contexts of our own would put
// one lock around every allocation and would have to outlive all transforms made from their profiles.
using LcmsProfile = std::unique_ptr<void, CloseWith<cmsCloseProfile>>;
using LcmsTransform = std::unique_ptr<void, CloseWith<cmsDeleteTransform>>;

// An open ICC profile, read only. Tags are read when somebody asks for them.
struct _YKProfile : Handle<_YKProfile> {
    // Both fail with a status when there is no ICC profile.
    static Ref<_YKProfile> open(const std::string& path);
    static Ref<_YKProfile> fromBytes(std::string_view bytes);
    static Ref<_YKProfile> lab(); // Lab against D50

    int colorSpace() const; // a code of the engine, YK_UNDEFINED for spaces that it doesn't know
    cmsProfileClassSignature deviceClass() const { return cmsGetDeviceClass(handle.get()); }
    bool has(std::uint32_t signature) const;
    // A tag as Little CMS reads it, null when it is missing or damaged. It lives as long as the profile.
    template<class T>
    const T* tag(cmsTagSignature signature) const {
        return static_cast<const T*>(cmsReadTag(handle.get(), signature));
    }
    std::string rawTag(std::uint32_t signature) const; // with its type; empty when missing
    std::string description() const;                   // UTF-8
    std::string cxf() const;                           // the embedded CxF3 document, empty without one
    _YKNameValueMap* metadata();                       // belongs to the profile; null without one

    const LcmsProfile handle;

private:
    explicit _YKProfile(LcmsProfile handle);
    Ref<_YKNameValueMap> dictionary;
};

// The engine's code of an ICC colour space, and the other way round (status 27 for spaces that profiles don't have).
int engineSpace(std::uint32_t iccSpace);
cmsColorSpaceSignature iccSpace(int engineSpace);
// The largest value of a device space: 255 of RGB and grey, 100 of inks.
constexpr double fullValue(int deviceSpace) {
    return deviceSpace == YK_RGB || deviceSpace == YK_GRAY ? 255 : 100;
}

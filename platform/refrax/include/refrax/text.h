#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// Texts. All C strings are UTF-8; bytes that are not valid UTF-8 are read as Latin-1, so that no file name is lost.
_YKUniString* YKUniStringCreate(const char* utf8);
_YKUniString* YKUniStringCreateFromUtf8(const char* utf8);
_YKUniString* YKUniStringCreateFromMBCS(const char* text);
_YKUniString* YKUniStringCreateFromWide(const wchar_t* text);
char* YKUniStringCopyCStringData(_YKUniString* text); // released with YKUniCStringRelease
char* YKUniStringCopyCString(_YKUniString* text);     // released with YKUniCStringRelease
void YKUniCStringRelease(char* bytes);
const wchar_t* YKUniStringToWide(_YKUniString* text); // borrowed
const char* YKUniStringToUtf8(_YKUniString* text);    // borrowed
void YKUniStringRelease(_YKUniString* text);

// Name/value maps keep the order of insertion; an equal name is replaced in its place.
_YKNameValueMap* YKNameValueMapCreate(RFStatus* status = nullptr);
void YKNameValueMapAddValue(_YKNameValueMap* map, _YKUniString* key, _YKUniString* value, RFStatus* status = nullptr);
// Null with status 0 when the key is missing.
_YKUniString* YKNameValueMapGetValue(_YKNameValueMap* map, _YKUniString* key, RFStatus* status = nullptr);
// A malloc'ed array of new texts: the caller releases each name and frees the array.
_YKUniString** YKNameValueMapGetNames(_YKNameValueMap* map, int* count, RFStatus* status = nullptr);
void YKNameValueMapAppend(_YKNameValueMap* map, _YKNameValueMap* other, RFStatus* status = nullptr);
void YKNameValueMapRelease(_YKNameValueMap* map);
}
#pragma GCC visibility pop

#pragma once

#include <refrax/types.h>

#include <QString>

// Texts on their way to and from the colour engine. What is created belongs to the caller; colour/EngineHandles.h has
// owners for engine texts.
struct QtUnicodeUtil {
    // UTF-8 with a zero at the end, released with delete[].
    static char* createUnicodeString(const QString& text);
    static char* createUTF8String(const QString& text);

    // Engine texts, released with YKUniStringRelease.
    static _YKUniString* createUniStringRef(const QString& text);
    static _YKUniString* createUnicodeStringRef(const QString& text);

    static char* createCStringFromUniStringRef(_YKUniString* text); // released with YKUniCStringRelease
    static QString fromUnicode(const char* utf8);
    static QString fromUnicodeStringRef(_YKUniString* text); // empty for none
};

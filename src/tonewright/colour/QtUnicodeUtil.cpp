/*
 * Converts between QString and the zero-terminated UTF-8 or text objects of the colour engine.
 * Several names lead to the same conversion.
 */
#include "colour/QtUnicodeUtil.h"

#include <refrax/text.h>

char* QtUnicodeUtil::createUnicodeString(const QString& text) {
    // The UTF-8 bytes are a temporary that dies with this statement, so they are duplicated;
    // qstrdup() allocates with new[].
    return qstrdup(text.toUtf8().constData());
}

char* QtUnicodeUtil::createUTF8String(const QString& text) {
    return createUnicodeString(text);
}

_YKUniString* QtUnicodeUtil::createUniStringRef(const QString& text) {
    return YKUniStringCreate(text.toUtf8().constData()); // copies the bytes
}

_YKUniString* QtUnicodeUtil::createUnicodeStringRef(const QString& text) {
    return createUniStringRef(text);
}

char* QtUnicodeUtil::createCStringFromUniStringRef(_YKUniString* text) {
    return YKUniStringCopyCString(text);
}

QString QtUnicodeUtil::fromUnicode(const char* utf8) {
    return QString::fromUtf8(utf8);
}

QString QtUnicodeUtil::fromUnicodeStringRef(_YKUniString* text) {
    return text ? QString::fromUtf8(YKUniStringToUtf8(text)) : QString();
}

#pragma once

#include "colour/EngineHandles.h"

#include <QByteArray>
#include <QString>

#include <string>

// A text that lends itself to the colour engine, as an engine text or as a C string. What a conversion lends belongs to
// this object and lives until the same conversion is asked again, the text changes, or the object ends. A call that
// takes two texts takes them from two objects.
class RefraxQString {
public:
    RefraxQString() = default;
    RefraxQString(const QString& text);
    RefraxQString(const wchar_t* text);
    RefraxQString(_YKUniString* text); // a copy; empty for null
    RefraxQString(const RefraxQString& other);

    // The first two have an engine text ready at once.
    RefraxQString& operator=(const RefraxQString& other);
    RefraxQString& operator=(const QString& text);
    RefraxQString& operator=(_YKUniString* const& text);
    void assign(_YKUniString* text);
    void init(); // takes back all that was lent

    _YKUniString* ykCreate() const; // belongs to the caller
    _YKUniString* updateYKUniString();
    operator _YKUniString*() { return updateYKUniString(); }
    operator char const*(); // UTF-8
    operator wchar_t const*();

    const QString& text() const { return _text; }
    bool iequal(const QString& other) const; // letter case doesn't count, here and below
    bool ext(const QString& ending) const;

private:
    QString _text;
    EngineText _engineText;
    QByteArray _utf8;
    std::wstring _wide;
};

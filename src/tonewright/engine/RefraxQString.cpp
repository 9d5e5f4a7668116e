/*
 * Keeps the text as a QString and makes the engine, UTF-8 and wide forms on demand, each in a
 * member that owns what was lent. A conversion replaces only its own form; a change of the text
 * drops all three through init().
 */
#include "engine/RefraxQString.h"

#include <refrax/text.h>

RefraxQString::RefraxQString(const QString& text)
    : _text(text) {}

RefraxQString::RefraxQString(const wchar_t* text)
    : _text(QString::fromWCharArray(text)) {}

RefraxQString::RefraxQString(_YKUniString* text)
    : _text(fromEngineText(text)) {}

// Copies the text alone, as lent forms belong to one object.
RefraxQString::RefraxQString(const RefraxQString& other)
    : _text(other._text) {}

RefraxQString& RefraxQString::operator=(const RefraxQString& other) {
    return *this = other._text;
}

RefraxQString& RefraxQString::operator=(const QString& text) {
    // Leaves _text alone, so an object assigned to itself, whose own _text arrives here, keeps its
    // text.
    init();
    _text = text;
    updateYKUniString();
    return *this;
}

RefraxQString& RefraxQString::operator=(_YKUniString* const& text) {
    assign(text);
    return *this;
}

void RefraxQString::assign(_YKUniString* text) {
    _text = fromEngineText(text); // may be the one that this object lent
    init();
}

void RefraxQString::init() {
    _engineText.reset();
    _utf8.clear();
    _wide.clear();
}

// Makes a new engine text at each call and keeps no hold on it.
_YKUniString* RefraxQString::ykCreate() const {
    return YKUniStringCreateFromWide(_text.toStdWString().c_str());
}

_YKUniString* RefraxQString::updateYKUniString() {
    _engineText.reset(ykCreate());
    return _engineText.get();
}

RefraxQString::operator char const*() {
    _utf8 = _text.toUtf8();
    return _utf8.constData();
}

RefraxQString::operator wchar_t const*() {
    _wide = _text.toStdWString();
    return _wide.c_str();
}

bool RefraxQString::iequal(const QString& other) const {
    return _text.compare(other, Qt::CaseInsensitive) == 0;
}

bool RefraxQString::ext(const QString& ending) const {
    return _text.endsWith(ending, Qt::CaseInsensitive);
}

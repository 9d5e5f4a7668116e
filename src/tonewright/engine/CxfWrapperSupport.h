#pragma once

#include "colour/EngineHandles.h"
#include "foundation/Logger.h"

#include <refrax/cxf3.h>

#include <QStringList>

// What the conversions between records and CxF3 documents share.

// A document in the colour engine, for as long as a conversion takes.
class CxfStream {
public:
    CxfStream();
    explicit CxfStream(YKStreamHandle handle) // takes it over
        : _handle(handle) {}
    ~CxfStream();
    CxfStream(const CxfStream&) = delete;
    CxfStream& operator=(const CxfStream&) = delete;

    explicit operator bool() const { return _handle != 0; }
    YKStreamHandle handle() const { return _handle; }
    RFStatus status() const { return _status; } // of opening it
    QString text(RFStatus& status) const;       // empty when it can't be written

private:
    RFStatus _status = YK_OK;
    YKStreamHandle _handle = 0;
};

// The reason that the engine gives for a failure.
class CxfMessage {
public:
    CxfMessage() = default;
    ~CxfMessage() { EngineText{_text}; }
    CxfMessage(const CxfMessage&) = delete;
    CxfMessage& operator=(const CxfMessage&) = delete;

    _YKUniString** out() { return &_text; }
    QString text(const QString& otherwise = {}) const { return _text ? fromEngineText(_text) : otherwise; }

private:
    _YKUniString* _text = nullptr;
};

// The document's colour groups.
bool cxfGroupNames(YKStreamHandle stream, QStringList& names, RFStatus& status);

// A failure in the main log; answers false.
inline bool cxfError(const QString& text, std::source_location where = std::source_location::current()) {
    Logger::general().error(sourceLocation(where), text);
    return false;
}

// The same as a plain line that begins with the place.
inline bool cxfNote(const QString& text, std::source_location where = std::source_location::current()) {
    Logger::general().message(QStringLiteral("%1 -> %2").arg(sourceLocation(where), text));
    return false;
}

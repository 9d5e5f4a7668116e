/*
 * Manages the engine's CxF3 stream and reads colour group names from it.
 */
#include "engine/CxfWrapperSupport.h"

#include <cstdlib>

// _status is declared before _handle and must stay so: otherwise its default initializer would run
// after the opening and wipe out the code.
CxfStream::CxfStream()
    : _handle(YKCxf3OpenStream(&_status)) {
    // Makes operator bool false and keeps the destructor from closing anything.
    if (_status != YK_OK)
        _handle = 0;
}

CxfStream::~CxfStream() {
    if (_handle)
        YKCxf3CloseStream(_handle);
}

QString CxfStream::text(RFStatus& status) const {
    char* text = nullptr; // the stream's own
    int length = 0;
    return YKCxf3WriteStream(_handle, &text, &length, &status) ? QString::fromUtf8(text, length) : QString();
}

bool cxfGroupNames(YKStreamHandle stream, QStringList& names, RFStatus& status) {
    _YKUniString** texts = nullptr; // each one separate
    int count = 0;
    if (!YKCxf3GetRefraxColorGroupNames(stream, &texts, &count, &status))
        return false;
    for (int i = 0; i < count; ++i)
        names += fromEngineText(EngineText(texts[i]).get());
    std::free(texts);
    return true;
}

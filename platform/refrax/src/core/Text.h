#pragma once

#include "core/Handle.h"
#include "core/NamedList.h"

#include <refrax/text.h>

struct _YKUniString : Handle<_YKUniString> {
    explicit _YKUniString(std::string bytes);
    const std::string utf8; // always proper, wherever the bytes came from
    std::wstring wide;      // made when first asked for
};

struct _YKNameValueMap : Handle<_YKNameValueMap> {
    struct Entry {
        std::string name, value;
    };
    _YKColor* owner = nullptr; // the colour this map is attached to

    const std::vector<Entry>& entries() const { return _entries.entries(); }
    const std::string* find(std::string_view name) const;
    void set(std::string_view name, std::string_view value);
    void append(const _YKNameValueMap& other);
    void clear() { _entries = {}; }

private:
    NamedList<Entry> _entries;
};

inline _YKUniString* newText(std::string bytes) {
    return new _YKUniString(std::move(bytes));
}

// The text itself when it is valid UTF-8, else its bytes read as Latin-1.
std::string repairedUtf8(std::string text);

/*
 * Stores text values under text names and exports such maps as reference-counted handles. Exported
 * calls check their handles inside guarded and pass the UTF-8 text on to the map's own methods. A
 * map may also be attached to a colour, and its release then has to go through that colour so that
 * no entry is left pointing to it.
 */
#include "core/Colour.h"
#include "core/Guard.h"

#include <algorithm>

// Null means that the name is missing, which differs from an empty value.
const std::string* _YKNameValueMap::find(std::string_view name) const {
    const Entry* entry = _entries.find(name);
    return entry ? &entry->value : nullptr;
}

void _YKNameValueMap::set(std::string_view name, std::string_view value) {
    // Adds the name if it is new and otherwise replaces its value.
    _entries[name].value = value;
}

void _YKNameValueMap::append(const _YKNameValueMap& other) {
    // Appending a map to itself would change nothing, and the loop would write to the list it is
    // reading.
    if (&other == this)
        return;
    // Where both maps have a name, the other map's value wins.
    for (const Entry& entry : other.entries())
        set(entry.name, entry.value);
}

_YKNameValueMap* YKNameValueMapCreate(RFStatus* status) {
    return guarded<_YKNameValueMap*>(status, nullptr, [] { return new _YKNameValueMap; });
}

void YKNameValueMapAddValue(_YKNameValueMap* map, _YKUniString* key, _YKUniString* value, RFStatus* status) {
    guarded(status, [&] {
        require(map && key && value);
        map->set(key->utf8, value->utf8);
    });
}

_YKUniString* YKNameValueMapGetValue(_YKNameValueMap* map, _YKUniString* key, RFStatus* status) {
    return guarded<_YKUniString*>(status, nullptr, [&] {
        require(map && key);
        const std::string* value = map->find(key->utf8);
        // A missing name is no error: the result is null, but the status is YK_OK.
        return value ? newText(*value) : nullptr;
    });
}

_YKUniString** YKNameValueMapGetNames(_YKNameValueMap* map, int* count, RFStatus* status) {
    if (count)
        *count = 0;
    return guarded<_YKUniString**>(status, nullptr, [&] {
        require(map && count);
        // Owns the texts until the array exists, so a failed allocation releases them.
        std::vector<Ref<_YKUniString>> names;
        for (const auto& entry : map->entries())
            names.push_back(Ref<_YKUniString>::adopt(newText(entry.name)));
        // An empty map gives an empty array: callers take null for a failure.
        auto** array = static_cast<_YKUniString**>(std::calloc(names.size() + 1, sizeof(_YKUniString*)));
        require(array, YK_FAILURE);
        std::ranges::transform(names, array, &Ref<_YKUniString>::detach);
        *count = int(names.size());
        return array;
    });
}

void YKNameValueMapAppend(_YKNameValueMap* map, _YKNameValueMap* other, RFStatus* status) {
    guarded(status, [&] {
        require(map && other);
        map->append(*other);
    });
}

// An attached map's one reference is its colour's: releasing it takes it off the colour.
void YKNameValueMapRelease(_YKNameValueMap* map) {
    if (map && map->owner)
        map->owner->detach(map);
    else
        releaseHandle(map);
}

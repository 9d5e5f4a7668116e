#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

// Entries with a name each, in the order in which they came. Most lists are the few of a patch. A long one is not
// searched: it has an index.
template<class Entry>
class NamedList {
public:
    const std::vector<Entry>& entries() const { return _entries; }

    const Entry* find(std::string_view name) const {
        const std::size_t place = placeOf(name);
        return place < _entries.size() ? &_entries[place] : nullptr;
    }

    // A name that isn't there is added.
    Entry& operator[](std::string_view name) {
        constexpr std::size_t few = 16;
        const std::size_t place = placeOf(name);
        if (place == _entries.size())
            _entries.emplace_back().name = name;
        if (_entries.size() > few || !_places.empty())
            for (std::size_t next = _places.size(); next < _entries.size(); ++next)
                _places.emplace(_entries[next].name, next);
        return _entries[place];
    }

    void erase(std::size_t place) {
        _places.erase(_entries[place].name);
        for (auto& [name, other] : _places)
            other -= other > place;
        _entries.erase(_entries.begin() + std::ptrdiff_t(place));
    }

private:
    std::size_t placeOf(std::string_view name) const { // the end for a name that isn't there
        if (!_places.empty()) {
            const auto found = _places.find(name);
            return found != _places.end() ? found->second : _entries.size();
        }
        std::size_t place = 0;
        while (place < _entries.size() && _entries[place].name != name)
            ++place;
        return place;
    }

    std::vector<Entry> _entries;
    std::map<std::string, std::size_t, std::less<>> _places;
};

/*
 * Keeps pointers to objects whose class it doesn't know; the caller passes the functions that
 * create and destroy them.
 */
#include "cxf3/holders.h"

#include <algorithm>

// The part of object lists that doesn't know the class of the objects.
namespace lmx {

void* c_object_list::insert(std::size_t index, creator create) {
    const std::size_t place = std::min(index, size());
    // The slot comes first: if the vector can't grow, no object exists yet that could leak. If
    // create throws, the slot goes again.
    _objects.insert(_objects.begin() + place, nullptr);
    try {
        return _objects[place] = create();
    } catch (...) {
        _objects.erase(_objects.begin() + place);
        throw;
    }
}

void* c_object_list::grow_to(std::size_t index, creator create) {
    while (size() <= index)
        insert(size(), create);
    return _objects[index];
}

void c_object_list::erase(std::size_t index, destroyer destroy) {
    destroy(_objects[index]);
    _objects.erase(_objects.begin() + index);
}

void c_object_list::clear(destroyer destroy) {
    while (!_objects.empty()) {
        destroy(_objects.back());
        _objects.pop_back();
    }
}

} // namespace lmx

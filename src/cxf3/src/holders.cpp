/*
 * Keeps a list of untyped object pointers, which are made and destroyed through functions that the
 * caller passes in.
 */
#include "cxf3/holders.h"

#include <algorithm>

// The part of object lists that doesn't know the class of the objects.
namespace lmx {

void* c_object_list::insert(std::size_t index, creator create) {
    const std::size_t place = std::min(index, size());
    // The slot comes first: if the vector can't grow, no object exists yet that would be lost. An
    // index past the end appends.
    m_objects.insert(m_objects.begin() + place, nullptr);
    try {
        return m_objects[place] = create();
    } catch (...) {
        m_objects.erase(m_objects.begin() + place);
        throw;
    }
}

void* c_object_list::grow_to(std::size_t index, creator create) {
    while (size() <= index)
        insert(size(), create);
    return m_objects[index];
}

void c_object_list::erase(std::size_t index, destroyer destroy) {
    destroy(m_objects[index]);
    m_objects.erase(m_objects.begin() + index);
}

void c_object_list::clear(destroyer destroy) {
    while (!m_objects.empty()) {
        destroy(m_objects.back());
        m_objects.pop_back();
    }
}

} // namespace lmx

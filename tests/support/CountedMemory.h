#pragma once

#include <malloc.h>

#include <algorithm>
#include <cstdlib>
#include <new>

// Counts the program's memory: what is in use, and the most there was. Included by one source file of a test program,
// for it replaces the operators new and delete.
namespace CountedMemory {

inline std::size_t inUse = 0;
inline std::size_t most = 0;

inline void* allocate(std::size_t size) noexcept {
    void* const memory = std::malloc(size);
    if (memory) {
        inUse += malloc_usable_size(memory);
        most = std::max(most, inUse);
    }
    return memory;
}

// Not inlined: the compiler would take this for a free() of what came from new.
[[gnu::noinline]] inline void release(void* memory) noexcept {
    inUse -= malloc_usable_size(memory);
    std::free(memory);
}

} // namespace CountedMemory

void* operator new(std::size_t size) {
    void* const memory = CountedMemory::allocate(size);
    if (!memory)
        throw std::bad_alloc();
    return memory;
}
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    return CountedMemory::allocate(size);
}
void operator delete(void* memory) noexcept {
    CountedMemory::release(memory);
}
void operator delete(void* memory, std::size_t) noexcept {
    CountedMemory::release(memory);
}

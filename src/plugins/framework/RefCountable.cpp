/*
 * Deletes the object on the one thread whose atomic decrement reaches zero.
 */
#include "RefCountable.h"

#include <cassert>

void RefCountable::release() {
    assert(_refCount > 0 && "Attempting to release a dead object!");
    if (--_refCount == 0)
        delete this;
}

#include "Autorelease.h"

#include <corvanedevice/objects.h>

#include <QAbstractEventDispatcher>
#include <QObject>

using namespace corvane;

namespace {

thread_local AutoreleasePool* innermost = nullptr;

} // namespace

__YKAutoreleasePool::__YKAutoreleasePool()
    : Object(Type::AutoreleasePool)
    , _outer(innermost) {
    innermost = this;
}

// One that an observer made may outlive the pool of its delivery.
__YKAutoreleasePool::~__YKAutoreleasePool() {
    AutoreleasePool** pool = &innermost;
    while (*pool && *pool != this)
        pool = &(*pool)->_outer;
    if (*pool)
        *pool = _outer;
}

const Object* corvane::autorelease(Ref<const Object> object) {
    const Object* borrowed = object.get();
    if (innermost) {
        innermost->objects.push_back(std::move(object));
    } else if (QAbstractEventDispatcher::instance()) {
        // Deferred deletion waits until the caller has returned to its event loop, however many loops run inside it.
        struct Keeper : QObject {
            Ref<const Object> object;
        };
        auto* keeper = new Keeper;
        keeper->object = std::move(object);
        keeper->deleteLater();
    } else {
        static thread_local std::vector<Ref<const Object>> untilThreadEnds;
        untilThreadEnds.push_back(std::move(object));
    }
    return borrowed;
}

YKAutoreleasePoolRef YKAutoreleasePoolCreate() {
    return make<AutoreleasePool>().detach();
}

#pragma once

#include "Object.h"

#include <vector>

// Pools nest: the innermost one of the thread gathers what is to be released.
struct __YKAutoreleasePool final : corvane::Object {
    __YKAutoreleasePool();
    ~__YKAutoreleasePool() override;

    std::vector<corvane::Ref<const corvane::Object>> objects;

private:
    __YKAutoreleasePool* _outer;
};

namespace corvane {

using AutoreleasePool = __YKAutoreleasePool;

} // namespace corvane

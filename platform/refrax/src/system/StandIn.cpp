/*
 * Keeps one pointer for the whole process, null until the setter replaces it.
 */
#include "system/StandIn.h"

namespace {

constinit const refrax::StandIn* current = nullptr;

} // namespace

const refrax::StandIn* standIn() {
    return current;
}

void YKSetStandIn(const refrax::StandIn* standIn) {
    current = standIn;
}

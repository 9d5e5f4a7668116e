/*
 * Keeps the installed UpperRooms object and hands it out; install() destroys the former one, so
 * references from current() end with it.
 */
#include "foundation/UpperRooms.h"

#include <QThread>

namespace {

std::unique_ptr<UpperRooms>& rooms() {
    static std::unique_ptr<UpperRooms> installed = std::make_unique<UpperRooms>();
    return installed;
}

} // namespace

const UpperRooms& UpperRooms::current() {
    return *rooms();
}

void UpperRooms::install(std::unique_ptr<UpperRooms> installed) {
    rooms() = std::move(installed);
}

std::unique_ptr<QThread> UpperRooms::makeFirmwareVersionThread() const {
    return nullptr;
}

#include "foundation/Edition.h"
#include "foundation/NorvikCustomization.h"

// The monitor maker's edition: displays only, with the maker's own monitors.
Customization* Edition::create() {
    return new NorvikCustomization;
}

bool Edition::isNorvik() {
    return true;
}

bool Edition::isTrellan() {
    return false;
}

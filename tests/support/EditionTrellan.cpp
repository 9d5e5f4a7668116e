#include "foundation/Customization.h"
#include "foundation/Edition.h"

// The printer maker's edition: the general one with the pages of that maker's printers and of the compact instrument.
Customization* Edition::create() {
    return new Customization;
}

bool Edition::isNorvik() {
    return false;
}

bool Edition::isTrellan() {
    return true;
}

#include "foundation/Customization.h"
#include "foundation/Edition.h"

// The general edition: every section, every workflow, every instrument.
Customization* Edition::create() {
    return new Customization;
}

bool Edition::isNorvik() {
    return false;
}

bool Edition::isTrellan() {
    return false;
}

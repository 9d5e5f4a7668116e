#include "Values.h"

#include <corvanedevice/constants.h>

// Programs copy these texts while their own statics are made, whatever the link order: every object here is complete
// when the library is loaded, and stays when the program's statics are torn down.

namespace {

union Permanent {
    constexpr explicit Permanent(const char* literal)
        : string(__YKString::Literal{literal}) {}
    ~Permanent() {}
    __YKString string;
};

} // namespace

#define YK_DEVICE_CONSTANT(name, text)                                                                                 \
    static constinit const Permanent name##Object(text);                                                               \
    constinit const YKStringRef name = &name##Object.string;
#include <corvanedevice/constants.def>
#undef YK_DEVICE_CONSTANT

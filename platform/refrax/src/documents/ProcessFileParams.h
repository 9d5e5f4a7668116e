#pragma once

#include "core/Text.h"

#include <refrax/cxf3.h>

// Which groups of a document play which role when a profile is read to be improved.
struct _YKCxf3ProcessFileParams : Handle<_YKCxf3ProcessFileParams> {
    // The group that plays a role, empty for none.
    std::string group(std::string_view role) const;
    // The measurements that an optimisation starts from: as selected, else those without ultraviolet.
    std::string measuredGroup() const;

    Ref<_YKNameValueMap> roles;
    std::string selectedGroup, selectedCondition; // roles, too
};

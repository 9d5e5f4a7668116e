/*
 * Keeps the roles that a document's colour groups play: the setters store a map from role to group
 * name and the selected roles, and measuredGroup looks the selected one up through group.
 */
#include "documents/ProcessFileParams.h"

#include "core/Guard.h"

std::string _YKCxf3ProcessFileParams::group(std::string_view role) const {
    // A map that was never set and a role that it lacks both give an empty name, not an error.
    const std::string* name = roles ? roles->find(role) : nullptr;
    return name ? *name : std::string();
}

std::string _YKCxf3ProcessFileParams::measuredGroup() const {
    // selectedGroup holds a role, not a group's name, so it has to pass through the map as well.
    // With nothing selected the fixed role is looked up instead.
    return group(selectedGroup.empty() ? "VisMeasurementsObjectType" : selectedGroup);
}

_YKCxf3ProcessFileParams* YKCxf3ProcessFileParamsCreate(RFStatus* status) {
    return guarded<_YKCxf3ProcessFileParams*>(status, nullptr, [] { return new _YKCxf3ProcessFileParams; });
}

void YKCxf3ProcessFileParamsRelease(_YKCxf3ProcessFileParams* process) {
    releaseHandle(process);
}

void YKCxf3ProcessFileParamsSetColorGroupNames(_YKCxf3ProcessFileParams* process, _YKNameValueMap* roles,
                                               RFStatus* status) {
    guarded(status, [&] {
        require(process && roles);
        process->roles = Ref<_YKNameValueMap>::share(roles);
    });
}

void YKCxf3ProcessFileParamsSetSelectedColorGroupName(_YKCxf3ProcessFileParams* process, _YKUniString* role,
                                                      RFStatus* status) {
    guarded(status, [&] {
        require(process && role);
        process->selectedGroup = role->utf8;
    });
}

void YKCxf3ProcessFileParamsSetSelectedColorSpecName(_YKCxf3ProcessFileParams* process, _YKUniString* role,
                                                     RFStatus* status) {
    guarded(status, [&] {
        require(process && role);
        process->selectedCondition = role->utf8;
    });
}

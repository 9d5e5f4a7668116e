/*
 * Keeps the state of a display verification; the fast mode isn't part of it but goes straight to
 * the shared WorkflowSettings.
 */
#include "records/DisplayQAReferenceInfo.h"

#include "foundation/WorkflowSettings.h"

void DisplayQAReferenceInfo::reset() {
    // Copied first, since the assignment below overwrites every field.
    const QString hardwareId = displayHardwareId;
    *this = {};
    displayHardwareId = hardwareId;
}

void DisplayQAReferenceInfo::resetPatches() {
    referencePatches.clear();
    measuredPatches.clear();
}

QString DisplayQAReferenceInfo::displayProfilePath() const {
    // Looks on a copy, so the stored displayProfile stays unchanged.
    RememberedFile profile = displayProfile;
    profile.look();
    return profile.path();
}

bool DisplayQAReferenceInfo::deviceReadAcceleratedMode() {
    return WorkflowSettings::getInstance()->getUseFastMode();
}

void DisplayQAReferenceInfo::setDeviceReadAcceleratedMode(bool accelerated) {
    WorkflowSettings::getInstance()->setUseFastMode(accelerated);
}

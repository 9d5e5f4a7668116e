/*
 * Connects the settings pages with the engine, the wait cursor and the workspace, and keeps no
 * state of its own.
 */
#include "printer/settings/SettingsPage.h"

#include "engine/RefraxSDKWrapper.h"
#include "foundation/Guarded.h"
#include "foundation/OverrideCursor.h"
#include "vocabulary/ActiveWorkflow.h"
#include "workflow/WorkspaceUtilities.h"

bool SettingsPage::attempt(const std::function<bool()>& command) {
    // The wait cursor sits inside the guard, so whileWaiting is left before guarded answers an
    // exception.
    return guarded([&] { return whileWaiting(command); });
}

bool SettingsPage::isUsableProfile(const QString& path) {
    return RefraxSDKWrapper::getInstance()->isProfileValid(path, ActiveWorkflow::colorSpace, ActiveWorkflow::type);
}

bool SettingsPage::offerCopy(QString folder, const QString& path) {
    return WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path);
}

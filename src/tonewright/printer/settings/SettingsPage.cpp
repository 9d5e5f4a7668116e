#include "printer/settings/SettingsPage.h"

#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/Exception.h"
#include "workflow/WorkspaceUtilities.h"

bool SettingsPage::attempt(const std::function<bool()>& command) {
    try {
        return whileWaiting(command);
    } catch (const Exception&) {
        return Logger::general().fail(QStringLiteral("CMD caught exception; command canceled."));
    }
}

bool SettingsPage::isUsableProfile(const QString& path) {
    return RefraxSDKWrapper::getInstance()->isProfileValid(path, ActiveWorkflow::colorSpace, ActiveWorkflow::type);
}

bool SettingsPage::offerCopy(QString folder, const QString& path) {
    return WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path);
}

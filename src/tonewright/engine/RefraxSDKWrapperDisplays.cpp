/*
 * Asks the colour engine for the displays, turns each engine record into a DisplayInfo and has the
 * engine build a profile that matches several displays. The engine's display list is held by a
 * guard for the length of one call, and its strings are copied into Qt strings on the way. A
 * display's name is settled first, because the record lookup and then the calibration matrix
 * depend on it. Displays without a name are numbered through a member counter.
 */
#include "colour/EngineHandles.h"
#include "engine/DeviceMatrixSelector.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "records/DeviceProfileRecordManager.h"
#include "vocabulary/DisplayInfo.h"

#include <refrax/display.h>

#include <vector>

namespace {

struct EngineDisplays {
    ~EngineDisplays() { YKDisplayInfoListRelease(displays, count); }

    _YKDisplayInfo** displays = nullptr;
    int count = 0;
};

// Takes over the engine string: the temporary EngineText lives until the conversion is done and
// then frees it, so owned must not be used afterwards.
QString text(_YKUniString* owned) {
    return fromEngineText(EngineText(owned).get());
}

} // namespace

QList<DisplayInfo> RefraxSDKWrapper::getDisplayList() {
    // Restarting the count keeps the numbers stable: two nameless displays are 1 and 2 in each
    // listing, not 3 and 4 in the next.
    _unnamedDisplayCount = 0;
    RFStatus status = YK_OK;
    EngineDisplays found;
    found.displays = YKGetDisplayList(&found.count, &status, 1);
    // Mirroring is logged as an error but the list is still used; any other status than YK_OK
    // gives an empty list.
    const bool mirrored = status == YK_DISPLAYS_MIRRORED;
    if (!found.displays || found.count < 1 || (status != YK_OK && !mirrored)) {
        Logger::display().error(sourceLocation(), QStringLiteral("Error in getting display list: %1").arg(status));
        return {};
    }
    if (mirrored)
        Logger::display().error(sourceLocation(),
                                QStringLiteral("RF_CLONE_MODE_ERROR while getting display list: %1").arg(status));

    QList<DisplayInfo> list;
    for (int i = 0; i < found.count; ++i) {
        _YKDisplayInfo* const display = found.displays[i];
        DisplayInfo info;
        info.displayId = YKDisplayInfoGetDisplayId(display);
        info.serialNumber = text(YKDisplayInfoGetSerialNumberCopy(display));
        info.manufacturerId = text(YKDisplayInfoGetManufacturerId(display));
        info.isPrimary = YKDisplayInfoGetIsPrimary(display);
        info.isAppleDisplay = YKDisplayInfoGetIsAppleDisplay(display);
        info.hardwareId = text(YKDisplayInfoGetDisplayHardwareId(display));
        info.displayName = DeviceProfileRecordManager::getInstance()->nameOfDisplay(
            info.hardwareId, correctYKDisplayName(text(YKDisplayInfoGetDisplayName(display))));
        info.refreshRate = YKDisplayInfoGetFrequency(display);
        if (_matrixSelector) {
            const DeviceProfileRecord record =
                DeviceProfileRecordManager::getInstance()->getDeviceProfileRecord(DeviceType_Display, info.displayName);
            info.calibrationMatrix = _matrixSelector->getSelectMatrix(record, info.hardwareId);
        }
        Logger::display().message(QStringLiteral("Display refresh rate for display name: [%1] Refresh Rate: [%2]")
                                      .arg(info.displayName)
                                      .arg(info.refreshRate));
        list.append(info);
    }
    return list;
}

int RefraxSDKWrapper::getNumberOfDisplays() {
    return getDisplayList().size();
}

QString RefraxSDKWrapper::correctYKDisplayName(const QString& name) {
    return name.isEmpty() ? tr("Display %1").arg(++_unnamedDisplayCount) : name;
}

bool RefraxSDKWrapper::createMonitorMatchingDisplayProfile(const QString& source, const QList<QString>& displays,
                                                           const QString& output) {
    std::vector<EngineText> owned;
    // names holds bare pointers to strings that owned keeps, so owned has to live until the engine
    // call has returned.
    std::vector<_YKUniString*> names;
    for (const QString& display : displays)
        names.push_back(owned.emplace_back(engineText(display)).get());
    RFStatus status = YK_OK;
    auto* const profile = static_cast<_YKDisplayProfileObject*>(YKDisplayProfileMatchDisplaysCreate(
        engineText(source).get(), names.data(), int(names.size()), engineText(output).get(), &status));
    YKDisplayProfileObjectRefRelease(profile);
    return profile && status == YK_OK;
}

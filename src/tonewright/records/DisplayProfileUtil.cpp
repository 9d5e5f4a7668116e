/*
 * Hands profiles and video card tables to the colour engine and fetches them back. Each engine
 * call reports through a status that starts as YK_OK, and the methods turn it into true or false.
 * Both extract methods share extractTable, which accepts nothing but a full table of 768 values.
 * Applying tables builds on extractVideoLuts, and the linear state is reached by installing a
 * profile, not by loading a table.
 */
#include "records/DisplayProfileUtil.h"

#include "colour/DisplayChanges.h"
#include "colour/EngineHandles.h"
#include "colour/ProfilesDirectory.h"
#include "engine/Profile.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/SharedConstants.h"

#include <refrax/display.h>

#include <QFile>

bool DisplayProfileUtil::installAndActivateProfile(const QString& path, int displayIndex, QString& error) {
    error.clear();
    // No profile to install counts as success: the engine isn't called and error stays empty.
    if (path.isEmpty())
        return true;
    if (!QFile::exists(path)) {
        error = tr("Error trying to install profile %1. File does not exist.").arg(path);
        return false;
    }
    const EngineText enginePath = engineText(path);
    if (!enginePath) {
        error = tr("Failed to create string ref for : %1.").arg(path);
        return false;
    }
    RFStatus status = YK_OK;
    YKInstallActivateDisplayProfile(enginePath.get(), displayIndex, &status);
    // Runs before the status is examined, so DisplayChanges looks again after a failed
    // installation too.
    DisplayChanges::instance()->lookAtProfiles();
    if (status == YK_OK)
        return true;
    error = tr("Failed to install profile: %1 on display index: %2. Error Code: %3")
                .arg(path, QString::number(displayIndex), QString::number(status));
    return false;
}

QString DisplayProfileUtil::monitorCalibration(const QString& path) {
    QMap<QString, QString> metadata;
    RefraxSDKWrapper::getAttachedMetadata(path, metadata);
    // A key that the metadata lacks gives an empty string, so a profile without the entry needs no
    // case of its own.
    return metadata.value(DisplayProfileOptionsInfo::MONITOR_CALIBRATION);
}

namespace {

// The engine's functions put at most 768 values into the array, or count them when there is none.
using Extract = void (*)(_YKUniString*, unsigned short*, int*, RFStatus*);

bool extractTable(Extract extract, const QString& path, QVector<unsigned short>& table) {
    if (!QFile::exists(path))
        return false;
    // The engine fills a local buffer, and the caller's table is replaced only after both checks
    // below. count goes in as the room there is, 768, and has to come back as 768.
    QVector<unsigned short> values(DisplayProfileUtil::TableSize);
    int count = values.size();
    RFStatus status = YK_OK;
    extract(engineText(path).get(), values.data(), &count, &status);
    if (status != YK_OK || count != DisplayProfileUtil::TableSize)
        return false;
    table = values;
    return true;
}

} // namespace

bool DisplayProfileUtil::extractVideoLuts(const QString& path, QVector<unsigned short>& table) {
    return extractTable(YKProfileExtractLutData, path, table);
}

bool DisplayProfileUtil::extractDisplayLuts(const QString& path, QVector<unsigned short>& table) {
    if (!QFile::exists(path))
        return false;
    // The first call passes no array and only asks for the number of values. Any count but 768
    // ends here, before values are fetched.
    int count = 0;
    RFStatus status = YK_OK;
    YKProfileExtractDisplayLutData(engineText(path).get(), nullptr, &count, &status);
    return status == YK_OK && count == TableSize && extractTable(YKProfileExtractDisplayLutData, path, table);
}

bool DisplayProfileUtil::applyLutsFromProfile(const QString& path, int displayIndex) {
    DisplayProfile profile;
    // A profile that doesn't open leaves by the same way as one with another creator: true, with
    // the display untouched.
    if (!profile.open(path) || !profile.contains(CREATOR_NAME_STRING, CREATOR_NAME_VALUE))
        return true;
    QVector<unsigned short> table;
    if (!extractVideoLuts(path, table))
        return false;
    RFStatus status = YK_OK;
    YKSetLUTs(displayIndex, table.constData(), table.size(), &status);
    return status == YK_OK;
}

bool DisplayProfileUtil::hasVideoLuts(int displayIndex) {
    // The values read are dropped; only the status matters.
    unsigned short table[TableSize];
    int count = TableSize;
    RFStatus status = YK_OK;
    YKGetLUTs(displayIndex, table, &count, &status);
    return status == YK_OK || status == YK_NO_DISPLAYS_FOUND; // nobody knows of one that is away
}

bool DisplayProfileUtil::setLinearLUTs(int displayIndex) {
    QString error;
    const bool isSet =
        installAndActivateProfile(ProfilesDirectory::getInstance()->getLinearDisplayProfilePath(), displayIndex, error);
    if (!isSet)
        Logger::display().error(sourceLocation(), error);
    return isSet;
}

#include "display/othermonitors/EizoUtil.h"

#include "display/othermonitors/MonitorPoint.h"
#include "foundation/Logger.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"

EizoUtil& EizoUtil::getInstance() {
    static EizoUtil instance;
    return instance;
}

Ckfr_EizoIF_mac& EizoUtil::bridge() {
    if (!Ckfr_EizoIF_mac::m_instance)
        Ckfr_EizoIF_mac::m_instance = new Ckfr_EizoIF_mac;
    return *Ckfr_EizoIF_mac::m_instance;
}

short EizoUtil::getEizoDisplayIndex(int screen) {
    const QPoint point = monitorPoint(screen);
    short index = -1;
    return bridge().GetDisplayIndex(&index, point.x(), point.y());
}

// --- Settings

bool EizoUtil::saveSettings(int screen, bool before) {
    const short index = getEizoDisplayIndex(screen);
    if (index < 0) {
        Logger::display().message(
            QStringLiteral("Save Settings for a non-eizo pass through for monitor index: %1").arg(screen));
        return true;
    }
    Saved& record = before ? _before : _after;
    record.screen = bridge().SaveSettings(index, &record.settings) ? screen : -1;
    if (before) {
        _isProfiled = false;
        _isToPutBack = record.screen == screen;
    }
    return record.screen == screen;
}

bool EizoUtil::restoreSettings(int screen, bool before) {
    if (!isEizoDisplay(screen)) {
        Logger::display().message(
            QStringLiteral("Restore Settings for a non-eizo pass through for monitor index: %1").arg(screen));
        return true;
    }
    const Saved& record = before ? _before : _after;
    if (record.screen != screen)
        return Logger::display().fail(before
                                          ? QStringLiteral("Before settings are not valid hence not being restored.")
                                          : QStringLiteral("After settings are not valid hence not being restored."));
    if (getEizoDisplayIndex(screen) < 0) // it was away when monitors were looked for last
        bridge().EizoIF_Init();
    _isToPutBack = before == _isProfiled;
    return bridge().RestoreSettings(getEizoDisplayIndex(screen), &record.settings);
}

void EizoUtil::putBackSettings() {
    if (!std::exchange(_isToPutBack, false) || !restoreSettings(_before.screen, !_isProfiled) || _isProfiled)
        return;
    if (const DisplayInfo* const display = DisplaySelector::getInstance()->find(_before.screen))
        CalibratedMonitors::undoChange(display->hardwareId);
}

// --- Tables

bool EizoUtil::setDisplayLutsFromProfile(int screen, const QString& path, QString& error) {
    error.clear();
    const short index = getEizoDisplayIndex(screen);
    if (index < 0)
        return false;
    constexpr int channelSize = DisplayProfileUtil::TableSize / 3;
    QVector<unsigned short> table;
    if (!DisplayProfileUtil::extractDisplayLuts(path, table))
        error = tr("Failed to extract the Display LUTs from the profile %1").arg(path);
    else if (!bridge().SetInternalLUTs(index, &table[0], &table[channelSize], &table[2 * channelSize]))
        error = tr("Failed to set the Display LUTs from the profile %1").arg(path);
    else if (!bridge().CommitSettings(index))
        error = tr("Failed to commit setting the Display LUTs from the profile %1").arg(path);
    if (!error.isEmpty())
        return false;
    _isProfiled = true;
    _isToPutBack = false;
    return true;
}

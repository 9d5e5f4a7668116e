/*
 * Saves and restores the settings of an Eizo monitor and loads tables from a profile into it. Two
 * records, _before and _after, hold the settings around a calibration; each counts only for the
 * screen it names, and -1 marks it invalid. _isProfiled tells which of them the display's profile
 * is for: _after once tables were committed, else _before. _isToPutBack is set while the monitor
 * may be away from those settings, and putBackSettings() leads back to them.
 */
#include "display/othermonitors/EizoUtil.h"

#include "colour/ProfilesDirectory.h"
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

// Callers take a negative result to mean that there is no Eizo monitor on this screen.
short EizoUtil::getEizoDisplayIndex(int screen) {
    const QPoint point = monitorPoint(screen);
    short index = -1;
    return bridge().GetDisplayIndex(&index, point.x(), point.y());
}

// --- Settings

namespace {

QString monitorOn(int screen) {
    const DisplayInfo* const display = DisplaySelector::getInstance()->find(screen);
    return display ? display->hardwareId : QString();
}

} // namespace

bool EizoUtil::saveSettings(int screen, bool before) {
    const short index = getEizoDisplayIndex(screen);
    if (index < 0) {
        Logger::display().message(
            QStringLiteral("Save Settings for a non-eizo pass through for monitor index: %1").arg(screen));
        // Nothing to save is no failure, so callers can treat other monitors alike.
        return true;
    }
    Saved& record = before ? _before : _after;
    // A failed save also invalidates what the record held before.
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
    lookFor(screen);
    // From the settings that the display's profile is for.
    const bool isLeaving = before == _isProfiled;
    if (isLeaving && !_isToPutBack)
        beginChange(screen);
    const bool isRestored = bridge().RestoreSettings(getEizoDisplayIndex(screen), &record.settings);
    if (isRestored && !isLeaving && _isToPutBack)
        CalibratedMonitors::undoChange(monitorOn(screen));
    // Leaving counts even if the restore failed, as the monitor may have changed; returning counts
    // only if it worked.
    _isToPutBack = isLeaving || (_isToPutBack && !isRestored);
    return isRestored;
}

void EizoUtil::beginChange(int screen) {
    CalibratedMonitors::beginChange(monitorOn(screen), ProfilesDirectory::getInstance()->getCurrentProfilePath(screen));
}

// It was away when monitors were looked for last.
void EizoUtil::lookFor(int screen) {
    if (getEizoDisplayIndex(screen) < 0)
        bridge().EizoIF_Init();
}

bool EizoUtil::restoreMeasured(int screen) {
    if (_after.screen == screen)
        return restoreSettings(screen, false);
    lookFor(screen);
    beginChange(screen);
    // Without a record of the run, the present settings are saved as the ones to go back to. The
    // index is tested first because saveSettings() returns true for other monitors.
    return getEizoDisplayIndex(screen) >= 0 && saveSettings(screen, true);
}

void EizoUtil::forgetSettings() {
    _before.screen = _after.screen = -1;
    _isToPutBack = false;
}

void EizoUtil::putBackSettings() {
    // Passing !_isProfiled picks the record that the profile is for, so this call returns and
    // never leaves.
    if (_isToPutBack && restoreSettings(_before.screen, !_isProfiled) && !_isProfiled)
        _after.screen = -1; // no profile is made of that run any more
}

// --- Tables

bool EizoUtil::setDisplayLutsFromProfile(int screen, const QString& path, QString& error) {
    error.clear();
    const short index = getEizoDisplayIndex(screen);
    // False with an empty error means no Eizo monitor; a real failure carries a text.
    if (index < 0)
        return false;
    // The table holds the three channels one after the other, a third of it each.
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
    // Set only after the commit: from here on the profile fits what the monitor now has, and
    // nothing needs putting back.
    _isProfiled = true;
    _isToPutBack = false;
    return true;
}

/*
 * Keeps the list of connected displays and answers questions about it by display id. The list is
 * filled on the first reading and again whenever a screen is added or removed; in between,
 * readDisplays returns at once. Names are made distinct before the list is stored, because the
 * device records receive them and settings are filed under them. The current display is held as an
 * id only, so it may name one that is no longer in the list.
 */
#include "records/DisplaySelector.h"

#include "engine/RefraxSDKWrapper.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "records/DeviceProfileRecordManager.h"

#include <QGuiApplication>
#include <QMap>
#include <QScreen>

#include <algorithm>

namespace {

// The second and later displays of one name get a number: each has records of its own. It keeps its name while others
// come and go.
void makeNamesDistinct(QList<DisplayInfo>& displays) {
    // Static, so an id keeps its first name for as long as the program runs, even while its
    // display is away. With ids 1, 2 and 3 all called "X", the first stays "X", the second becomes
    // "X(2)", and the third finds both taken and becomes "X(3)".
    static QMap<int, QString> names; // by id
    for (DisplayInfo& display : displays) {
        if (!names.contains(display.displayId)) {
            const QStringList others = names.values();
            QString name = display.displayName;
            for (int count = 2; others.contains(name); ++count)
                name = QStringLiteral("%1(%2)").arg(display.displayName).arg(count);
            names.insert(display.displayId, name);
        }
        display.displayName = names.value(display.displayId);
    }
}

} // namespace

DisplaySelector* DisplaySelector::getInstance() {
    static DisplaySelector instance;
    return &instance;
}

DisplaySelector::DisplaySelector() {
    for (const auto change : {&QGuiApplication::screenAdded, &QGuiApplication::screenRemoved})
        connect(qGuiApp, change, this, [this] {
            // Without this, readDisplays would find a filled list and return early. Pointers that
            // find gave out earlier end here.
            _displays.clear();
            readDisplays();
        });
}

void DisplaySelector::readDisplays() {
    // An empty list counts as unknown, so the engine is asked again on the next call.
    if (!_displays.isEmpty())
        return;
    QList<DisplayInfo> displays = RefraxSDKWrapper::getInstance()->getDisplayList();
    makeNamesDistinct(displays);
    for (const DisplayInfo& display : std::as_const(displays))
        Logger::display().message(
            QStringLiteral("Display Name: %1 \t %2").arg(display.displayName, display.serialNumber));
    setDisplayList(displays);
}

void DisplaySelector::setDisplayList(const QList<DisplayInfo>& displays) {
    _displays = displays;
    DeviceProfileRecordManager::getInstance()->updateDisplaysConnected(displays);
}

const DisplayInfo* DisplaySelector::find(int index) const {
    const auto place = std::find_if(_displays.cbegin(), _displays.cend(),
                                    [index](const DisplayInfo& display) { return display.displayId == index; });
    return place == _displays.cend() ? nullptr : &*place;
}

const DisplayInfo* DisplaySelector::preferredDisplay(const QList<DisplayInfo>& displays, const QString& name) const {
    // Name gives 3, current display 2, primary 1, anything else 0. If the current display isn't
    // primary and no name matches, it wins with 2 against 1. max_element returns the first of
    // equals, so when all have 0 the first display is taken. The pointer returned leads into the
    // caller's list and lives no longer than that.
    const auto rank = [&](const DisplayInfo& display) {
        if (!name.isEmpty() && display.displayName == name)
            return 3;
        return display.displayId == _currentDisplayIndex ? 2 : int(display.isPrimary);
    };
    const auto best = std::max_element(displays.cbegin(), displays.cend(),
                                       [&](const DisplayInfo& a, const DisplayInfo& b) { return rank(a) < rank(b); });
    return best == displays.cend() ? nullptr : &*best;
}

int DisplaySelector::getRefreshFrequencyForCurrentDisplay() const {
    const DisplayInfo* const display = find(_currentDisplayIndex);
    return display ? display->refreshRate : 0;
}

QString DisplaySelector::getSelectedCalibrationMatrixForIndex(int index) const {
    const DisplayInfo* const display = find(index);
    if (!display)
        return {};
    // Customization works on a copy, so the key in the list stays as it was chosen.
    QString matrix = display->calibrationMatrix;
    Customization::instance()->getCalibrationMatrix(matrix);
    return matrix;
}

QString DisplaySelector::getSelectedCalibrationMatrixForCurrentDisplay() const {
    return getSelectedCalibrationMatrixForIndex(_currentDisplayIndex);
}

void DisplaySelector::setSelectedCalibrationMatrix(int index, const QString& key) {
    for (DisplayInfo& display : _displays) {
        // An empty key never replaces a chosen one, and an id that isn't in the list changes
        // nothing.
        if (display.displayId != index || key.isEmpty())
            continue;
        display.calibrationMatrix = key;
        DeviceProfileRecordManager::getInstance()->updateDisplaySpecificSetting(
            DeviceProfileRecordManager::DISPLAY_Lucern3_CAL_MATRIX_KEY, key, display.displayName);
    }
}

#include "moc_DisplaySelector.cpp"

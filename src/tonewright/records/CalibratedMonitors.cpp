#include "records/CalibratedMonitors.h"

#include "foundation/FileUtility.h"
#include "foundation/SettingsFormat.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

const QString Shown = QStringLiteral("Shown");
// Both hold the profile from before.
const QString Changing = QStringLiteral("Changing"); // there as long as nobody knows the new setting
const QString Unprofiled = QStringLiteral("Unprofiled");

// One monitor's entries. Other programs of the suite write them, too.
class Record {
public:
    explicit Record(const QString& monitor)
        : _store(settingsFormat(), QSettings::UserScope, QStringLiteral("Corvane"), QStringLiteral("Monitors")) {
        _store.beginGroup(QString(monitor).replace('/', '_'));
    }

    QString text(const QString& key) const { return _store.value(key).toString(); }
    bool has(const QString& key) const { return _store.contains(key); }
    void set(const QString& key, const QString& text) { _store.setValue(key, text); }
    void remove(const QString& key) { _store.remove(key); }
    void copy(const QString& from, const QString& to) { has(from) ? set(to, text(from)) : remove(to); }

    CalibratedMonitors::Preset shown() const {
        return CalibratedMonitors::Preset(_store.value(Shown, DisplayProfileOptionsInfo::DisplayPreset_None).toInt());
    }

private:
    QSettings _store;
};

QString presetKey(int preset) {
    return QStringLiteral("Preset%1").arg(preset);
}

// What may come back when a change is undone. Presets keep what they hold until the monitor has a whole new one.
const QStringList& undoneKeys() {
    static const QStringList keys{Changing, Unprofiled, presetKey(DisplayProfileOptionsInfo::DisplayPreset_None)};
    return keys;
}

QString formerKey(const QString& key) {
    return QStringLiteral("Former") + key;
}

using White = std::array<double, 3>; // Y, x, y

std::optional<White> whiteOf(const QString& setting) {
    const QStringList parts = setting.split(' ');
    White white{};
    if (parts.size() != int(white.size()))
        return {};
    std::ranges::transform(parts, white.begin(), [](const QString& part) { return part.toDouble(); });
    return white;
}

// As far as readings of one white differ, and as exactly as monitors can be set.
bool isSame(const QString& one, const QString& other) {
    constexpr double luminance = 0.05, chromaticity = 0.006;
    const auto a = whiteOf(one), b = whiteOf(other);
    if (!a || !b)
        return one == other;
    return std::abs((*a)[0] - (*b)[0]) <= luminance * std::max((*a)[0], (*b)[0]) &&
           std::hypot((*a)[1] - (*b)[1], (*a)[2] - (*b)[2]) <= chromaticity;
}

} // namespace

// --- Settings

QString CalibratedMonitors::settingOf(const YKCT::XYZColorValue& white) {
    const double sum = white.X() + white.Y() + white.Z();
    return QStringLiteral("%1 %2 %3")
        .arg(white.Y(), 0, 'f', 1)
        .arg(sum > 0 ? white.X() / sum : 0, 0, 'f', 4)
        .arg(sum > 0 ? white.Y() / sum : 0, 0, 'f', 4);
}

bool CalibratedMonitors::isCalibration(const QString& setting) {
    return !setting.isEmpty() && !whiteOf(setting);
}

void CalibratedMonitors::hold(const QString& monitor, Preset preset, const QString& setting) {
    Record record(monitor);
    record.set(presetKey(preset), setting);
    record.set(Shown, QString::number(preset));
    if (record.has(Changing) && !isSame(record.text(formerKey(presetKey(preset))), setting))
        record.set(Unprofiled, record.text(Changing));
    record.remove(Changing);
}

void CalibratedMonitors::edit(const QString& monitor, Preset preset) {
    hold(monitor, preset, QStringLiteral("edited"));
}

void CalibratedMonitors::show(const QString& monitor, Preset preset) {
    if (preset != DisplayProfileOptionsInfo::DisplayPreset_None)
        Record(monitor).set(Shown, QString::number(preset));
}

QString CalibratedMonitors::shownSetting(const QString& monitor) {
    const Record record(monitor);
    return record.has(Changing) ? QString() : record.text(presetKey(record.shown()));
}

CalibratedMonitors::Preset CalibratedMonitors::presetOf(const QString& monitor, const QString& setting) {
    const Record record(monitor);
    const Preset shown = record.shown(); // the first choice where several have it
    for (const Preset preset : {shown, DisplayProfileOptionsInfo::DisplayPreset_Calibration1,
                                DisplayProfileOptionsInfo::DisplayPreset_Calibration2})
        if (isCalibration(setting) && record.text(presetKey(preset)) == setting)
            return preset;
    return shown;
}

bool CalibratedMonitors::mayShow(const QString& monitor, const QString& setting) {
    if (setting.isEmpty())
        return true;
    const Record record(monitor);
    const QString held = record.text(presetKey(record.shown()));
    return !record.has(Changing) && (held.isEmpty() || isSame(held, setting));
}

bool CalibratedMonitors::isInDoubt(const QString& monitor) {
    return Record(monitor).has(Changing);
}

// --- Its profile

void CalibratedMonitors::beginChange(const QString& monitor, const QString& profile) {
    Record record(monitor);
    for (const QString& key : undoneKeys())
        record.copy(key, formerKey(key));
    record.set(Changing, FileUtility::sumOf(profile));
}

void CalibratedMonitors::undoChange(const QString& monitor) {
    Record record(monitor);
    for (const QString& key : undoneKeys())
        record.copy(formerKey(key), key);
}

void CalibratedMonitors::setProfiled(const QString& monitor) {
    Record record(monitor);
    record.remove(Changing);
    record.remove(Unprofiled);
}

void CalibratedMonitors::setUnprofiled(const QString& monitor, const QString& profile) {
    Record(monitor).set(Unprofiled, FileUtility::sumOf(profile));
}

CalibratedMonitors::Fit CalibratedMonitors::fitOf(const QString& monitor, const QString& profile) {
    const Record record(monitor);
    const bool isChanging = record.has(Changing);
    const QString former = record.text(isChanging ? Changing : Unprofiled);
    if (former.isEmpty() || former != FileUtility::sumOf(profile))
        return Fit::True;
    return isChanging ? Fit::Doubtful : Fit::Outdated;
}

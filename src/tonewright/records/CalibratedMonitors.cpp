#include "records/CalibratedMonitors.h"

#include "foundation/ChromaforgeSettings.h"

namespace {

QString key(const QString& serialNumber, const QString& what) {
    return QStringLiteral("CalibratedMonitors/%1/%2").arg(serialNumber, what);
}

QString presetKey(const QString& serialNumber, int preset) {
    return key(serialNumber, QString::number(preset));
}

QString shownKey(const QString& serialNumber) {
    return key(serialNumber, QStringLiteral("Shown"));
}

} // namespace

void CalibratedMonitors::hold(const QString& serialNumber, Preset preset, const QString& calibration) {
    ChromaforgeSettings::getInstance()->setValue(presetKey(serialNumber, preset), calibration);
    show(serialNumber, preset);
}

void CalibratedMonitors::edit(const QString& serialNumber, Preset preset) {
    hold(serialNumber, preset, QStringLiteral("edited"));
}

void CalibratedMonitors::show(const QString& serialNumber, Preset preset) {
    if (preset != DisplayProfileOptionsInfo::DisplayPreset_None)
        ChromaforgeSettings::getInstance()->setValue(shownKey(serialNumber), int(preset));
}

bool CalibratedMonitors::mayShow(const QString& serialNumber, const QString& calibration) {
    const auto* const store = ChromaforgeSettings::getInstance();
    const QVariant preset = store->value(shownKey(serialNumber));
    const QString held = store->value(presetKey(serialNumber, preset.toInt())).toString();
    return calibration.isEmpty() || held.isEmpty() || held == calibration;
}

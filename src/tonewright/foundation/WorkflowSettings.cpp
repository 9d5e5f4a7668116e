/*
 * Gives typed access to the settings of the workflows, such as chart and measurement names,
 * primaries and tolerances. The read() overloads near the end convert a stored value to the type
 * of its setting; those for single values use the setting's fallback when the key is absent.
 * Printer workflows keep their last names under keys of their own, which lastNames() looks up by
 * type. The shared instance is made on first use, and its constructor calls
 * initializeSettingsFile() and then initSettings(), which stores first values for absent keys.
 */
#include "foundation/WorkflowSettings.h"

namespace {

using TextSetting = Setting<const char*>;

// Where a printer workflow keeps its last names.
struct LastNames {
    TextSetting testChart;
    TextSetting measurement;
};

// Null for a workflow that has none of its own.
const LastNames* lastNames(eWorkflowType type) {
    using W = WorkflowSettings;
    // The pointers that lastNames() returns lead into this map; being static and const, it keeps
    // them valid.
    static const QMap<eWorkflowType, LastNames> names{
        {WorkflowType_PrinterProfilePro, {W::SETTINGS_KEY_PPC_TESTCHART_PAGE, W::SETTINGS_KEY_PPC_MEASUREMENT_PAGE}},
        {WorkflowType_PrinterProfileOptimization,
         {W::SETTINGS_KEY_PPO_TESTCHART_PAGE, W::SETTINGS_KEY_PPO_MEASUREMENT_PAGE}},
        {WorkflowType_PrinterProfileOBC, {W::SETTINGS_KEY_OBC_TESTCHART_PAGE, W::SETTINGS_KEY_OBC_MEASUREMENT_PAGE}},
        {WorkflowType_PrinterProfileLinearization,
         {W::SETTINGS_KEY_LIN_TESTCHART_PAGE, W::SETTINGS_KEY_LIN_MEASUREMENT_PAGE}},
    };
    const auto found = names.constFind(type);
    return found == names.cend() ? nullptr : &*found;
}

const LastNames& lastNamesToWrite(eWorkflowType type) {
    // A workflow without names of its own writes to those of WorkflowType_PrinterProfilePro,
    // although the getters don't look there for it.
    const LastNames* own = lastNames(type);
    return own ? *own : *lastNames(WorkflowType_PrinterProfilePro);
}

} // namespace

// Destroyed at the end of the process, so that the last changes reach the file.
WorkflowSettings* WorkflowSettings::getInstance() {
    static WorkflowSettings instance;
    return &instance;
}

WorkflowSettings::WorkflowSettings()
    : BaseSettings(QStringLiteral("YKz5G2WorkflowSettings.ini")) {
    initializeSettingsFile();
    // Named with its class, since a call in a constructor doesn't reach overrides in derived
    // classes anyway.
    WorkflowSettings::initSettings();
}

// What the first run leaves in the file, for users who look into it.
void WorkflowSettings::initSettings() {
    const std::pair<const char*, QVariant> firstValues[] = {
        {SETTINGS_KEY_PPC_TESTCHART_PAGE.key, DEFAULT_TESTCHART_SETTINGS},
        {SETTINGS_KEY_PPC_MEASUREMENT_PAGE.key, DEFAULT_MEASUREMENTS_SETTINGS},
        {SETTINGS_KEY_PPC_PRINTER_PROFILE_CREATION_PAGE.key, DEFAULT_PRINTER_PROFILE_SETTINGS},
        {SETTINGS_KEY_PPO_TESTCHART_PAGE.key, DEFAULT_TESTCHART_SETTINGS},
        {SETTINGS_KEY_PPO_MEASUREMENT_PAGE.key, DEFAULT_MEASUREMENTS_SETTINGS},
        {SETTINGS_KEY_OBC_TESTCHART_PAGE.key, DEFAULT_TESTCHART_SETTINGS},
        {SETTINGS_KEY_OBC_MEASUREMENT_PAGE.key, DEFAULT_MEASUREMENTS_SETTINGS},
        {SETTINGS_KEY_LIN_TESTCHART_PAGE.key, DEFAULT_TESTCHART_SETTINGS},
        {SETTINGS_KEY_LIN_MEASUREMENT_PAGE.key, DEFAULT_MEASUREMENTS_SETTINGS},
        {SETTINGS_KEY_PROJECTOR_WHITEPOINT_LIGHTNESS.key, DEFAULT_PROJECTOR_WHITEPOINT_LIGHTNESS},
        {SETTINGS_KEY_PROJECTOR_MAX_DELTA_E.key, DEFAULT_PROJECTOR_MAX_DELTA_E},
        {SETTINGS_KEY_USE_EASY_MODE.key, true},
        {SETTINGS_KEY_NEED_TO_CLEAR_CALIBRATION.key, true},
        {SETTINGS_KEY_MISMATCH_TOLERANCE.key, DEFAULT_SONDOR_TOLERANCE},
        {SETTINGS_KEY_MISMATCH_RGB_TOLERANCE.key, DEFAULT_SONDOR_RGB_TOLERANCE},
    };
    for (const auto& [key, value] : firstValues) {
        // Keeps what the user has changed. It also means that a new first value in the list
        // doesn't reach files that already have the key.
        if (!_settings->contains(key))
            _settings->setValue(key, value);
    }
}

// --- Last names of the printer workflows

QString WorkflowSettings::getLastMeasurementName(eWorkflowType type) const {
    // Nothing for a workflow without names, whereas getLastTestChartName() then gives the default
    // chart.
    const LastNames* names = lastNames(type);
    if (!names)
        return {};
    const QString name = read(names->measurement);
    // A chart that is optimised for the first time was measured under its own name.
    const bool takeChart =
        type == WorkflowType_PrinterProfileOptimization && name == QLatin1String(DEFAULT_MEASUREMENTS_SETTINGS);
    // initSettings() stores the default name, so the chart's name is given until
    // setLastMeasurementName() writes another one.
    return takeChart ? read(names->testChart) : name;
}

void WorkflowSettings::setLastMeasurementName(eWorkflowType type, const QString& name) {
    write(lastNamesToWrite(type).measurement, name);
}

QString WorkflowSettings::getLastTestChartName(eWorkflowType type) const {
    const LastNames* names = lastNames(type);
    return names ? read(names->testChart) : QString(DEFAULT_TESTCHART_SETTINGS);
}

void WorkflowSettings::setLastTestChartName(eWorkflowType type, const QString& name) {
    write(lastNamesToWrite(type).testChart, name);
}

// --- Displays and projectors

bool WorkflowSettings::getLastxyPrimaries(double& redX, double& redY, double& greenX, double& greenY, double& blueX,
                                          double& blueY) const {
    // The pointers must have the order of the numbers in setLastxyPrimaries(), as the file doesn't
    // name them.
    return readPrimaries(SETTINGS_RGB_PRIMARY_XY, {&redX, &redY, &greenX, &greenY, &blueX, &blueY});
}

bool WorkflowSettings::setLastxyPrimaries(double redX, double redY, double greenX, double greenY, double blueX,
                                          double blueY) {
    return writePrimaries(SETTINGS_RGB_PRIMARY_XY, {redX, redY, greenX, greenY, blueX, blueY});
}

bool WorkflowSettings::getLastuvPrimaries(double& redU, double& redV, double& greenU, double& greenV, double& blueU,
                                          double& blueV) const {
    return readPrimaries(SETTINGS_RGB_PRIMARY_UV, {&redU, &redV, &greenU, &greenV, &blueU, &blueV});
}

bool WorkflowSettings::setLastuvPrimaries(double redU, double redV, double greenU, double greenV, double blueU,
                                          double blueV) {
    return writePrimaries(SETTINGS_RGB_PRIMARY_UV, {redU, redV, greenU, greenV, blueU, blueV});
}

bool WorkflowSettings::readPrimaries(const TextSetting& setting, const std::array<double*, 6>& primaries) const {
    const QStringList numbers = read(setting).split(' ');
    // Anything but six parts, such as the single empty one of an empty text, leaves the caller's
    // numbers untouched. A part that is no number becomes 0.
    if (numbers.size() != int(primaries.size()))
        return false;
    for (int i = 0; i < numbers.size(); ++i)
        *primaries[i] = numbers[i].toDouble();
    return true;
}

bool WorkflowSettings::writePrimaries(const TextSetting& setting, const std::array<double, 6>& primaries) {
    QStringList numbers;
    for (const double number : primaries)
        numbers += QString::number(number);
    write(setting, numbers.join(' '));
    return true;
}

QString WorkflowSettings::getDefaultDisplayDeviceName(const QString& fallback) const {
    return _settings->value(SETTINGS_KEY_DEFAULT_DISPLAY_DEVICE_NAME, fallback).toString();
}

bool WorkflowSettings::hasDefaultDisplayDeviceName() const {
    // initSettings() leaves this key out, so its first values don't make this true.
    return _settings->contains(SETTINGS_KEY_DEFAULT_DISPLAY_DEVICE_NAME);
}

void WorkflowSettings::setUseFastMode(bool on) {
    write(SETTINGS_KEY_ACCELERATED_MEASUREMENT_MODE, on ? QStringLiteral("true") : QStringLiteral("false"));
}

double WorkflowSettings::getMismatchTolerance() const {
    // Fetches what another program has written to the file meanwhile, and stores pending changes,
    // so that the tolerance is the one now in the file.
    _settings->sync();
    return read(SETTINGS_KEY_MISMATCH_TOLERANCE);
}

double WorkflowSettings::getRGBMismatchTolerance() const {
    _settings->sync();
    return read(SETTINGS_KEY_MISMATCH_RGB_TOLERANCE);
}

// --- Reading

bool WorkflowSettings::read(const Setting<bool>& setting) const {
    // QVariant takes a text for true unless it is empty, "0" or "false", so "1" is true here but
    // not for a TextFlag.
    return _settings->value(setting.key, setting.fallback).toBool();
}

int WorkflowSettings::read(const Setting<int>& setting) const {
    return _settings->value(setting.key, setting.fallback).toInt();
}

double WorkflowSettings::read(const Setting<double>& setting) const {
    return _settings->value(setting.key, setting.fallback).toDouble();
}

QString WorkflowSettings::read(const TextSetting& setting) const {
    return _settings->value(setting.key, setting.fallback).toString();
}

bool WorkflowSettings::read(const TextFlag& flag) const {
    // Only the exact text counts: "1" and "True" mean off.
    return _settings->value(flag.key, flag.fallback).toString() == QLatin1String("true");
}

QStringList WorkflowSettings::read(const NameList& list) const {
    QStringList names = _settings->value(list.key).toStringList();
    // A missing key gives an empty list, but an empty text gives a list with one empty name, which
    // this takes out.
    if (list.dropEmpty)
        names.removeAll(QString());
    return names;
}

QStringList WorkflowSettings::getHotFolder() const {
    // The fallback is made at each call, as tr() depends on the language then in use.
    return _settings->value(SETTINGS_KEY_HOT_FOLDER.key, QStringList(tr("None"))).toStringList();
}

QString WorkflowSettings::readFileName(const char* key) const {
    // As in getHotFolder(), an absent key gives the translated word, not an empty text.
    return _settings->value(key, tr("None")).toString();
}

#include "moc_WorkflowSettings.cpp"

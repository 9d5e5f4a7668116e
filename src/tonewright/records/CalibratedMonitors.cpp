#include "records/CalibratedMonitors.h"

#include "foundation/DeviceSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/SettingsFormat.h"
#include "records/DisplayProfileUtil.h"

#include <QCoreApplication>
#include <QFile>

#include <algorithm>
#include <array>
#include <cmath>

namespace {

using Options = DisplayProfileOptionsInfo;

const QString Shown = QStringLiteral("Shown");
// All three hold the profile from before.
const QString Changing = QStringLiteral("Changing"); // there as long as nobody knows the new setting
const QString Unprofiled = QStringLiteral("Unprofiled");
const QString Doubted = QStringLiteral("Doubted"); // a white was read since, but that says little of a preset's tables
const QString ChangingPreset = QStringLiteral("ChangingPreset");
const QString Owner = QStringLiteral("Owner"); // the program whose change has not ended
// The profile that the display got last, and the setting that it is for.
const QString Profiled = QStringLiteral("Profiled");
const QString ProfiledSetting = QStringLiteral("ProfiledSetting");
const QString Instrument = QStringLiteral("Instrument"); // that the white was read with last

// --- Programs. The system gives their numbers to others, also after it has started anew.

QByteArray contentOf(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// Empty for one that doesn't run.
QString programWith(const QString& number) {
    const QByteArray record = contentOf(QStringLiteral("/proc/%1/stat").arg(number));
    const QList<QByteArray> values = record.mid(record.lastIndexOf(')') + 2).split(' '); // behind its name
    constexpr int state = 0, startTime = 19;
    return values.size() <= startTime || values[state] == "Z"
               ? QString()
               : QStringLiteral("%1 %2 %3")
                     .arg(number, QString::fromLatin1(values[startTime]),
                          QString::fromLatin1(contentOf("/proc/sys/kernel/random/boot_id")))
                     .trimmed();
}

QString thisProgram() {
    return programWith(QString::number(QCoreApplication::applicationPid()));
}

bool runs(const QString& program) {
    return !program.isEmpty() && programWith(program.section(' ', 0, 0)) == program;
}

// --- Settings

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
bool isSame(const QString& one, const QString& other, double slack = 1) {
    const double luminance = slack * 0.05, chromaticity = slack * 0.006;
    const auto a = whiteOf(one), b = whiteOf(other);
    if (!a || !b)
        return one == other;
    return std::abs((*a)[0] - (*b)[0]) <= luminance * std::max((*a)[0], (*b)[0]) &&
           std::hypot((*a)[1] - (*b)[1], (*a)[2] - (*b)[2]) <= chromaticity;
}

// Of a preset that was left half done.
const QString Interrupted = QStringLiteral("interrupted");

QString presetKey(int preset) {
    return QStringLiteral("Preset%1").arg(preset);
}

// What an edited one had before: its values and, after a space, its setting.
QString uneditedKey(int preset) {
    return QStringLiteral("Unedited%1").arg(preset);
}

// What a change began with is kept under the same names behind these. The controls may be turned amidst another change.
const QString Former = QStringLiteral("Former"), Unturned = QStringLiteral("Unturned");

// What may come back when a change is undone. Presets keep what they hold until the monitor has a whole new one.
const QStringList& undoneKeys() {
    static const QStringList keys{Changing, ChangingPreset, Unprofiled, Owner, presetKey(Options::DisplayPreset_None)};
    return keys;
}

// --- What is remembered. Other programs of the suite write it, too.

struct Store : QSettings {
    Store()
        : QSettings(settingsFormat(), UserScope, QStringLiteral("Corvane"), QStringLiteral("Monitors")) {}
};

class Record { // of one monitor
public:
    explicit Record(const QString& monitor) { _store.beginGroup(QString(monitor).replace('/', '_')); }

    QString text(const QString& key) const { return _store.value(key).toString(); }
    bool has(const QString& key) const { return _store.contains(key); }
    void set(const QString& key, const QString& text) { _store.setValue(key, text); }
    void remove(std::initializer_list<QString> keys) {
        for (const QString& key : keys)
            _store.remove(key);
    }
    void copy(const QString& from, const QString& to) { has(from) ? set(to, text(from)) : remove({to}); }
    void begin(const QString& profile, CalibratedMonitors::Preset preset, const QString& kind);
    void undo(const QString& kind);

    // A calibration begins with the preset that it is for.
    CalibratedMonitors::Preset shown() const {
        const int changing = text(ChangingPreset).toInt(); // not above 0: nobody knows which
        const bool isLeftThere = lastShown() != Options::DisplayPreset_None && changing > 0 && isInterrupted();
        return isLeftThere ? CalibratedMonitors::Preset(changing) : lastShown();
    }
    CalibratedMonitors::Preset lastShown() const { // before that
        return CalibratedMonitors::Preset(_store.value(Shown, Options::DisplayPreset_None).toInt());
    }
    void keepUnedited(int preset, const QString& values) {
        set(uneditedKey(preset), values + ' ' + text(presetKey(preset)));
    }
    void setShown(int preset) {
        set(Shown, QString::number(preset));
        if (!isInterrupted()) // nobody brings that to its end
            set(Owner, thisProgram());
    }
    QString held() const { return text(presetKey(shown())); }
    bool shows(const QString& setting) const;
    QString settingFor(const QString& profile) const;
    bool isUnderWay() const { return runs(text(Owner)); }
    bool isInterrupted() const { return has(Changing) && !isUnderWay(); }
    bool isInDoubt() const { return isInterrupted() || (!has(Changing) && held() == Interrupted); }
    bool leaveInterrupted(int preset);

private:
    Store _store;
};

const std::array ownPresets{Options::DisplayPreset_Calibration1, Options::DisplayPreset_Calibration2};

// As far as is known. What another preset has or had, the shown one hardly has, too.
bool Record::shows(const QString& setting) const {
    const auto isElsewhere = [&](int preset) {
        return preset != shown() &&
               (text(presetKey(preset)) == setting || text(uneditedKey(preset)).section(' ', 1) == setting);
    };
    return setting.isEmpty() ||
           (held().isEmpty() ? std::ranges::none_of(ownPresets, isElsewhere) : isSame(held(), setting));
}

// For that preset. What was left half done in another one stays there.
bool Record::leaveInterrupted(int preset) {
    const int changing = text(ChangingPreset).toInt(); // not above 0: nobody knows which
    const bool isLeaving = isInterrupted() && changing > 0 && changing != preset;
    if (isLeaving && !has(uneditedKey(changing)))
        keepUnedited(changing, Interrupted);
    if (isLeaving)
        set(presetKey(changing), Interrupted);
    return isLeaving;
}

// Empty when nobody knows.
QString Record::settingFor(const QString& profile) const {
    const QString calibration = DisplayProfileUtil::monitorCalibration(profile);
    if (CalibratedMonitors::isCalibration(calibration))
        return calibration;
    return has(Profiled) && text(Profiled) == FileUtility::sumOf(profile) ? text(ProfiledSetting) : QString();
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

// Others are whites, "none" for a profile, "edited" and "interrupted" for a preset.
bool CalibratedMonitors::isCalibration(const QString& setting) {
    return setting.contains(':');
}

void CalibratedMonitors::hold(const QString& monitor, Preset preset, const QString& setting) {
    Record record(monitor);
    const QString key = presetKey(preset);
    const QString instrument = DeviceSettings::getInstance()->getDefaultDisplayDeviceName();
    constexpr double otherInstrument = 2;
    if (isCalibration(setting))
        record.remove({Doubted});
    else if (record.isInterrupted() && preset != Options::DisplayPreset_None)
        record.set(Doubted, record.text(Changing));
    const QString& kind = record.has(Unturned + Owner) ? Unturned : Former;
    if (record.has(Changing) && !isSame(record.text(kind + key), setting))
        record.set(Unprofiled, record.text(Changing));
    else if (record.has(ProfiledSetting) && record.text(Instrument) != instrument &&
             isSame(record.text(key), record.text(ProfiledSetting)) &&
             isSame(record.text(key), setting, otherInstrument))
        record.set(ProfiledSetting, setting); // nobody has changed it: it was only read anew
    record.set(key, setting);
    record.set(Instrument, instrument);
    record.set(Shown, QString::number(preset));
    record.set(Owner, thisProgram());
    record.remove({Changing, ChangingPreset, uneditedKey(preset)});
}

void CalibratedMonitors::edit(const QString& monitor, Preset preset, const QString& former, const QString& values) {
    Record record(monitor);
    const QString key = presetKey(preset), unedited = uneditedKey(preset);
    if (!record.has(unedited))
        record.keepUnedited(preset, former);
    const QString before = record.text(unedited), setting = before.section(' ', 1);
    const bool isAsBefore = !values.isEmpty() && before.section(' ', 0, 0) == values;
    if (record.text(key) != Interrupted) // else nobody knows it anyway
        record.set(key, isAsBefore ? setting : QStringLiteral("edited"));
    if (isAsBefore)
        record.remove({unedited});
    record.setShown(preset);
}

void CalibratedMonitors::show(const QString& monitor, Preset preset) {
    if (preset == Options::DisplayPreset_None)
        return;
    Record record(monitor);
    if (record.leaveInterrupted(preset))
        record.remove({Changing, ChangingPreset});
    else if (preset == record.shown())
        return;
    record.setShown(preset);
}

void CalibratedMonitors::see(const QString& monitor, const QString& white) {
    const Record record(monitor);
    if (record.has(Changing) && record.shown() == Options::DisplayPreset_None)
        hold(monitor, Options::DisplayPreset_None, white);
}

CalibratedMonitors::Preset CalibratedMonitors::shownPreset(const QString& monitor) {
    return Record(monitor).shown();
}

QString CalibratedMonitors::shownSetting(const QString& monitor) {
    const Record record(monitor);
    return record.has(Changing) || record.isInDoubt() ? QString() : record.held();
}

CalibratedMonitors::Preset CalibratedMonitors::presetOf(const QString& monitor, const QString& profile) {
    const Record record(monitor);
    const QString setting = record.settingFor(profile);
    const auto has = [&](int preset) { return !setting.isEmpty() && isSame(record.text(presetKey(preset)), setting); };
    const auto* const found = std::ranges::find_if(ownPresets, has);
    return has(record.shown()) || found == ownPresets.end() ? record.shown() : *found;
}

bool CalibratedMonitors::mayShow(const QString& monitor, const QString& setting) {
    const Record record(monitor);
    return setting.isEmpty() || (!record.has(Changing) && record.shows(setting));
}

bool CalibratedMonitors::isInDoubt(const QString& monitor) {
    return Record(monitor).isInDoubt();
}

// --- Changes

void Record::begin(const QString& profile, CalibratedMonitors::Preset preset, const QString& kind) {
    const CalibratedMonitors::Preset shownNow = shown();
    if (preset == Options::DisplayPreset_None)
        preset = shownNow;
    leaveInterrupted(preset);
    set(Shown, QString::number(shownNow));
    for (const QString& key : undoneKeys())
        copy(key, kind + key);
    set(kind + Owner, text(Owner)); // there until the change is undone, or has its profile
    set(Changing, FileUtility::sumOf(profile));
    set(Owner, thisProgram());
    set(ChangingPreset, QString::number(preset));
}

void Record::undo(const QString& kind) {
    if (!has(kind + Owner))
        return;
    for (const QString& key : undoneKeys())
        copy(kind + key, key);
    remove({kind + Owner});
    if (lastShown() != Options::DisplayPreset_None && leaveInterrupted(lastShown()))
        remove({Changing, ChangingPreset}); // it was brought back from there
}

void CalibratedMonitors::beginChange(const QString& monitor, const QString& profile, Preset preset) {
    Record record(monitor);
    record.remove({Unturned + Owner});
    record.begin(profile, preset, Former);
}

void CalibratedMonitors::undoChange(const QString& monitor) {
    Record record(monitor);
    record.remove({Unturned + Owner});
    record.undo(Former);
}

void CalibratedMonitors::beginTurn(const QString& monitor, const QString& profile) {
    Record(monitor).begin(profile, Options::DisplayPreset_None, Unturned);
}

void CalibratedMonitors::undoTurn(const QString& monitor) {
    Record(monitor).undo(Unturned);
}

void CalibratedMonitors::setProfiled(const QString& monitor, const QString& profile) {
    Record record(monitor);
    record.set(Profiled, FileUtility::sumOf(profile));
    record.set(ProfiledSetting, record.held());
    record.remove({Changing, ChangingPreset, Doubted, Unprofiled, Owner, Former + Owner, Unturned + Owner});
}

void CalibratedMonitors::setUnprofiled(const QString& monitor, const QString& profile) {
    Record record(monitor);
    record.set(Unprofiled, FileUtility::sumOf(profile));
    record.remove({Owner, Former + Owner, Unturned + Owner});
}

namespace {

void leaveChanges(bool alsoHalfDone) {
    const QString program = thisProgram();
    for (const QString& monitor : Store().childGroups())
        if (Record record(monitor); record.text(Owner) == program && (alsoHalfDone || !record.has(Changing))) {
            record.remove({Owner});
            for (const QString& kind : {Former, Unturned})
                if (record.text(kind + Owner) == program)
                    record.set(kind + Owner, {});
        }
}

} // namespace

void CalibratedMonitors::endRun() {
    leaveChanges(true);
}

void CalibratedMonitors::endWorkflow() {
    leaveChanges(false);
}

CalibratedMonitors::Fit CalibratedMonitors::fitOf(const QString& monitor, const QString& profile) {
    const Record record(monitor);
    const QString sum = FileUtility::sumOf(profile);
    if (record.isUnderWay())
        return Fit::Changing;
    if (sum.isEmpty()) // there is none that could be wrong
        return Fit::True;
    if (record.has(Changing))
        return record.text(Changing) == sum ? Fit::Doubtful : Fit::True; // it has got another one since
    const QString setting = record.settingFor(profile);
    const bool isKnown = !setting.isEmpty() && !record.held().isEmpty();
    const bool isLeftBehind = !isKnown && record.text(Unprofiled) == sum;
    if (!isLeftBehind && record.shows(setting))
        return Fit::True;
    return record.isInDoubt() || record.text(Doubted) == sum ? Fit::Doubtful : Fit::Outdated;
}

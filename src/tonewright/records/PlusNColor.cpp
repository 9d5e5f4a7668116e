/*
 * Manages the four extra inks and their defaults, which live in three places: names shared by the
 * whole program, colours in each PlusNColorInfo, and the user's settings, where both are kept per
 * colour space. reset() reads the settings into the defaults and from there into the inks;
 * serializeColor() goes the other way. The copy constructor leaves the shared names and the
 * settings alone, whereas assignment writes them. The rest turns inks into texts and back, lets
 * records own or share a set of inks, and holds device values.
 */
#include "records/PlusNColor.h"

#include "foundation/Customization.h"
#include "foundation/SettingsFormat.h"
#include "records/AttributeText.h"
#include "records/InksOnTrial.h"

#include <QMutex>
#include <QStringList>

#include <algorithm>

namespace {

constexpr int ObserverTwoDegrees = 0;

struct BuiltIn {
    const char* name;
    double L;
    double a;
    double b;
};

constexpr BuiltIn builtIn[PlusNColorInfo::InkCount] = {
    {"Orange", 68.02, 43.06, 68.15},
    {"Green", 87.82, -81.04, 71.47},
    {"Red", 54.28, 78.98, 64.91},
    {"Blue", 29.57, 67.02, -128.0},
};

// The names that inks were given last, for the whole program and all colour spaces. Settings are also made on the
// thread that builds a profile.
class DefaultNames {
public:
    // Hands out a copy, since a reference would be read after the lock is gone.
    QString get(int position) {
        const QMutexLocker lock(&_mutex);
        return _names[position];
    }
    void set(int position, const QString& name) {
        const QMutexLocker lock(&_mutex);
        _names[position] = name;
    }

private:
    QMutex _mutex;
    std::array<QString, PlusNColorInfo::InkCount> _names{builtIn[0].name, builtIn[1].name, builtIn[2].name,
                                                         builtIn[3].name};
};

DefaultNames& defaultNames() {
    static DefaultNames names;
    return names;
}

// The user's store, opened anew for each thread's sake.
struct Store : QSettings {
    Store()
        : QSettings(settingsFormat(), UserScope, Customization::instance()->firmName(),
                    Customization::instance()->productName()) {}
};

YKCT::LabColorValue labValue(double L, double a, double b) {
    return YKCT::LabColorValue(L, a, b, YK_ILLUMINANT_D50, ObserverTwoDegrees);
}

} // namespace

// --- One ink

PlusNColor::PlusNColor(int id, const QString& name, const YKCT::LabColorValue& lab)
    : colorName(name)
    , labValue(lab)
    , plusNColorID(id) {}

// The member labValue hides the function of that name, hence the leading colons.
PlusNColor::PlusNColor(int id, const QString& name, double L, double a, double b)
    : PlusNColor(id, name, ::labValue(L, a, b)) {}

// The constructor sets only number, name and colour, so all else falls back to the initial values
// in the class.
void PlusNColor::init() {
    *this = PlusNColor(plusNColorID, colorName, labValue);
}

// --- The four inks

PlusNColorInfo::PlusNColorInfo()
    : PlusNColorInfo(TestChartColorSpace_Unset) {}

PlusNColorInfo::PlusNColorInfo(TestChartColorSpace colorSpace)
    : _chartColorSpace(colorSpace) {
    // Needs the colour space set already, as it is part of each key in the settings.
    reset();
}

PlusNColorInfo::PlusNColorInfo(const PlusNColorInfo* other) {
    copyPlusNColorInfo(other);
}

PlusNColorInfo::PlusNColorInfo(const PlusNColorInfo& other)
    : PlusNColorInfo(&other) {}

PlusNColorInfo& PlusNColorInfo::operator=(const PlusNColorInfo& other) {
    if (this != &other) {
        copyPlusNColorInfo(&other);
        serializeColors();
    }
    return *this;
}

void PlusNColorInfo::copyPlusNColorInfo(const PlusNColorInfo* other) {
    _chartColorSpace = other->_chartColorSpace;
    _plusNColors = other->_plusNColors;
    _defaultLabValues = other->_defaultLabValues;
}

// Slot 3 of a colour space numbered 2 is kept under "2+3".
QString PlusNColorInfo::storeKey(int slot) const {
    return QStringLiteral("%1+%2").arg(_chartColorSpace).arg(slot);
}

// A stored ink reads "name|L_a_b". Anything else was edited by hand and counts as none.
void PlusNColorInfo::reset() {
    const Store store;
    for (int slot = 1; slot <= InkCount; ++slot) {
        const BuiltIn& original = builtIn[slot - 1];
        YKCT::LabColorValue lab = labValue(original.L, original.a, original.b);
        const QString stored = store.value(storeKey(slot)).toString();
        // The last bar divides, since a name may hold bars: "Deep|Red|54_79_65" gives the name
        // "Deep|Red". A text without a bar is refused even if it has three numbers.
        const int bar = stored.lastIndexOf('|');
        const QVector<double> coordinates = parseLabString(stored.mid(bar + 1));
        if (bar >= 0 && coordinates.size() == 3) {
            lab = labValue(coordinates[0], coordinates[1], coordinates[2]);
            defaultNames().set(slot - 1, stored.left(bar));
        }
        // With nothing stored for this colour space the colour is the built-in one, but the name
        // is whichever this slot was given last, in any colour space.
        _defaultLabValues[slot - 1] = lab;
        reset(slot);
    }
}

void PlusNColorInfo::reset(int slot) {
    if (isSlot(slot))
        _plusNColors[slot - 1] = PlusNColor(slot, defaultNames().get(slot - 1), _defaultLabValues[slot - 1]);
}

PlusNColor PlusNColorInfo::getPlusNColor(int slot) const {
    return isSlot(slot) ? _plusNColors[slot - 1] : PlusNColor();
}

void PlusNColorInfo::setPlusNColor(int slot, const PlusNColor& ink) {
    if (!isSlot(slot))
        return;
    _plusNColors[slot - 1] = ink;
    // While inks are on trial only the ink itself changes; the shared names, the default colours
    // and the settings keep what they had.
    if (!InksOnTrial::isOn())
        serializeColor(slot - 1);
}

bool PlusNColorInfo::isOriginal(int slot, const PlusNColor& ink) const {
    return isSlot(slot) && ink.colorName == defaultNames().get(slot - 1) &&
           ink.labValue.withinTolerance(&_defaultLabValues[slot - 1], 0.1);
}

void PlusNColorInfo::serializeColor(int position) {
    if (!isSlot(position + 1))
        return;
    const PlusNColor& ink = _plusNColors[position];
    const double L = ink.labValue.L();
    const double a = ink.labValue.a();
    const double b = ink.labValue.b();
    defaultNames().set(position, ink.colorName);
    // Rebuilt from the three numbers because only these are stored: the default then has the same
    // illuminant and observer as one that reset() reads.
    _defaultLabValues[position] = labValue(L, a, b);
    using AttributeText::general;
    const QString stored = ink.colorName + '|' + QStringList{general(L), general(a), general(b)}.join('_');
    Store store;
    if (store.value(storeKey(position + 1)) != stored) // most charts that are read bring the inks of the last one
        store.setValue(storeKey(position + 1), stored);
}

void PlusNColorInfo::serializeColors() {
    for (int position = 0; position < InkCount; ++position)
        serializeColor(position);
}

QVector<double> PlusNColorInfo::parseLabString(const QString& text) {
    QVector<double> numbers;
    for (const QString& part : text.split('_'))
        numbers += AttributeText::toNumber(part);
    return numbers;
}

// Name, L, a, b, intelligent, curve, neutral amount, hue likeness, number of the ink
QString PlusNColorInfo::buildPlusNAttributeString(const PlusNColor& ink) {
    using AttributeText::general;
    const QStringList fields{ink.colorName,
                             general(ink.labValue.L()),
                             general(ink.labValue.a()),
                             general(ink.labValue.b()),
                             QString::number(ink.intelligentInk),
                             QString::number(ink.inkCurveType),
                             general(ink.neutralAmount),
                             general(ink.hueLikeness),
                             QString::number(ink.plusNColorID)};
    return fields.join('|');
}

PlusNColor PlusNColorInfo::parsePlusNAttributeString(const QString& text) {
    constexpr int fieldCount = 9;
    QStringList fields = text.split('|');
    // A name such as "Deep|Red" makes ten fields; the second is joined to the first, with its bar,
    // until nine are left.
    while (fields.size() > fieldCount) // a name may have bars of its own
        fields[0] += '|' + fields.takeAt(1);
    if (fields.size() != fieldCount)
        return {};
    using AttributeText::toInt;
    using AttributeText::toNumber;
    PlusNColor ink(toInt(fields[8]), fields[0], toNumber(fields[1]), toNumber(fields[2]), toNumber(fields[3]));
    ink.intelligentInk = toInt(fields[4]) != 0;
    const int curve = toInt(fields[5]);
    // A negative number keeps the medium curve of a fresh ink, and one above the maximum becomes
    // heavy, so the cast gets no number outside that range.
    if (curve >= 0)
        ink.inkCurveType = curve <= InkCurveType_Max ? InkCurveType(curve) : InkCurveType_Heavy;
    ink.neutralAmount = toNumber(fields[6]);
    ink.hueLikeness = toNumber(fields[7]);
    return ink;
}

void ExtraInks::load(PlusNColorInfo* inks, bool owned) {
    // Taking the held pointer again as owned would delete the very object that is to be kept.
    if (!inks || inks == get())
        return;
    // Shared inks get a pointer without an owner, which never deletes them, so they must outlive
    // their use here.
    if (owned)
        _inks.reset(inks);
    else
        _inks = std::shared_ptr<PlusNColorInfo>(std::shared_ptr<void>(), inks);
}

void ExtraInks::copy(const PlusNColorInfo* inks) {
    // Gives the record a set of its own: later changes don't reach the inks copied from, nor any
    // that it shared before.
    if (inks)
        _inks = std::make_shared<PlusNColorInfo>(inks);
}

// --- Device values

YKNColor::YKNColor(double c1, double c2, double c3, double c4, double c5, double c6, double c7, double c8)
    : channelValues{c1, c2, c3, c4, c5, c6, c7, c8} {}

YKNColor::YKNColor(const QVector<double>& values) {
    // The smaller size bounds the copy: three values fill three channels and leave five at 0.0,
    // and of ten the last two are dropped.
    std::copy_n(values.begin(), std::min<std::size_t>(values.size(), channelValues.size()), channelValues.begin());
}

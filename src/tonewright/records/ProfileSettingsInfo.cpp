/*
 * Keeps the ink limits of a profile within bounds and turns part of its settings into text and
 * back. A chosen limit is clamped when it is stored, while the ink of the measured chart is kept
 * apart and narrows the limit only when it is read; a small chart therefore doesn't overwrite a
 * larger choice. The attribute map carries table type, perceptual type and white point, and the
 * black curve has a text form of its own.
 */
#include "records/ProfileSettingsInfo.h"

#include "engine/RefraxSDKWrapper.h"

#include <QStringList>

#include <algorithm>
#include <cmath>

namespace {

constexpr double MinimumInkLimit = 120.0; // percent, like the next one
// Marks a white point that nobody has set; the L* of a real colour isn't negative.
constexpr double NoWhitePoint = -999.0;

// What all inks of the colour space together are allowed at most.
constexpr double largestInkLimit(TestChartColorSpace space) {
    // RGB is 0 and gives 300, CMYK is 1 and gives 400, eight inks are 5 and give 800.
    return 300.0 + 100.0 * space;
}

} // namespace

ProfileSettingsInfo::ProfileSettingsInfo() {
    reset(true);
}

void ProfileSettingsInfo::reset(bool resetWhitePoint) {
    _settings = {};
    // Computed from the defaults that the line above has just restored, so the order matters: 100
    // percent black, start 30, HeavyMinus.
    _settings.blackCoordinates =
        RefraxSDKWrapper::getCurvePoints(int(_settings.maxBlackInk), _settings.blackStart, _settings.blackCurveType);
    useMaximumBlack = false;
    if (resetWhitePoint) {
        profileWhitePointType = ProfileWhitePointType_Measurement;
        // One by one: the constructor would log a colour that can't be.
        profileWhitePoint = YKCT::LabColorValue();
        profileWhitePoint.setL(NoWhitePoint);
        profileWhitePoint.setA(NoWhitePoint);
        profileWhitePoint.setB(NoWhitePoint);
    }
}

void ProfileSettingsInfo::setColorSpace(TestChartColorSpace space) {
    // Setting the same space again must not undo a limit that was lowered since.
    if (space == _settings.colorSpace)
        return;
    _settings.colorSpace = space;
    _settings.inkLimit = std::max(largestInkLimit(space), MinimumInkLimit);
}

void ProfileSettingsInfo::setInkLimit(double limit) {
    // Without a colour space there is no upper bound yet. Set the space first: changing it
    // afterwards replaces the limit given here.
    if (_settings.colorSpace != TestChartColorSpace_Unset)
        limit = std::min(limit, largestInkLimit(_settings.colorSpace));
    _settings.inkLimit = std::max(limit, MinimumInkLimit);
}

double ProfileSettingsInfo::getLargestInkLimit() const {
    // Without a chart _measuredInk is infinity and the colour space decides alone. CMYK with a
    // chart that reaches 320 gives 320.
    return _settings.colorSpace == TestChartColorSpace_Unset
               ? _measuredInk
               : std::min(largestInkLimit(_settings.colorSpace), _measuredInk);
}

// Settings that had all ink of the former chart have all of this one.
void ProfileSettingsInfo::setMeasuredInk(double most) {
    // Compares with the former chart, so it has to run before _measuredInk changes. In CMYK with
    // chart and limit at 320, the limit rises to 400; after a new chart of 350, getInkLimit()
    // gives 350 and not 320.
    if (_settings.colorSpace != TestChartColorSpace_Unset && _settings.inkLimit == _measuredInk)
        _settings.inkLimit = largestInkLimit(_settings.colorSpace);
    // A chart below 120 counts as 120, which keeps the largest limit from falling below the
    // smallest.
    _measuredInk = most > 0 ? std::max(most, MinimumInkLimit) : std::numeric_limits<double>::infinity();
}

void ProfileSettingsInfo::setInkCurveType(int ink, InkCurveType type) {
    setOfInk(ink, &PlusNColor::inkCurveType, type < 0 ? InkCurveType_Medium : std::min(type, InkCurveType_Max));
}

// --- As text

AttributeMap ProfileSettingsInfo::getAttributeMap() const {
    AttributeMap texts{
        {TABLETYPE, TableSizes::getTableTypeString().value(_settings.tableType)},
        {PERCEPTUALTYPE, PerceptualTypes::getPerceptualTypeString().value(_settings.perceptualType)},
        {PROFILE_WHITE_POINT_TYPE, QString::number(profileWhitePointType)},
    };
    if (profileWhitePointType > ProfileWhitePointType_Measurement) {
        texts.insert(PROFILE_WHITE_POINT_L, AttributeText::fixed4(profileWhitePoint.L()));
        texts.insert(PROFILE_WHITE_POINT_A, AttributeText::fixed4(profileWhitePoint.a()));
        texts.insert(PROFILE_WHITE_POINT_B, AttributeText::fixed4(profileWhitePoint.b()));
    }
    return texts;
}

void ProfileSettingsInfo::updateFromAttributeMap(const AttributeMap& texts, bool readWhitePoint) {
    using AttributeText::named;
    if (texts.contains(TABLETYPE))
        _settings.tableType = named(TableSizes::getTableTypeString(), texts[TABLETYPE]);
    if (texts.contains(PERCEPTUALTYPE))
        _settings.perceptualType = named(PerceptualTypes::getPerceptualTypeString(), texts[PERCEPTUALTYPE]);
    profileFileName = texts.value(PROFILE_FILE_NAME, profileFileName);
    if (!readWhitePoint)
        return;

    bool isNumber = false;
    // A missing key gives an empty text, which is no number: the present type stays, and decides
    // below whether coordinates are read.
    const int type = texts.value(PROFILE_WHITE_POINT_TYPE).toInt(&isNumber);
    if (isNumber)
        profileWhitePointType = eProfileWhitePointType(type);
    if (profileWhitePointType <= ProfileWhitePointType_Measurement)
        return;
    const auto coordinate = [&texts](const QString& key, double present) {
        bool isNumber = false;
        const double value = texts.value(key).toDouble(&isNumber);
        return isNumber && std::isfinite(value) ? value : present;
    };
    profileWhitePoint.setL(coordinate(PROFILE_WHITE_POINT_L, profileWhitePoint.L()));
    profileWhitePoint.setA(coordinate(PROFILE_WHITE_POINT_A, profileWhitePoint.a()));
    profileWhitePoint.setB(coordinate(PROFILE_WHITE_POINT_B, profileWhitePoint.b()));
}

QString ProfileSettingsInfo::buildBlackCoordinatesString() const {
    QStringList points;
    for (const BlackCoordinate& point : _settings.blackCoordinates)
        points += AttributeText::fixed2(point.getKPoint()) + ',' + AttributeText::fixed2(point.getLPoint());
    const QString count = QString::number(points.size());
    // An empty curve is just "0". Without "::" the parser finds a single part and returns no
    // points, which is the same curve again.
    return points.isEmpty() ? count : QString(count + "::" + points.join('|'));
}

QList<BlackCoordinate> ProfileSettingsInfo::parseBlackCoordinatesString(const QString& text) {
    const QStringList parts = text.split(QStringLiteral("::"));
    if (parts.size() != 2)
        return {};
    QList<BlackCoordinate> curve;
    for (const QString& point : parts[1].split('|')) {
        // value() gives an empty text where a number is missing, instead of reaching past the end
        // of the list.
        const QStringList values = point.split(',');
        curve += BlackCoordinate(AttributeText::toNumber(values.value(0)), AttributeText::toNumber(values.value(1)));
    }
    // A text that was cut off isn't taken for a shorter curve: "3::10.00,90.00|20.00,80.00" has
    // two points for a count of three and gives none.
    return curve.size() == AttributeText::toInt(parts[0]) ? curve : QList<BlackCoordinate>();
}

#include "moc_ProfileSettingsInfo.cpp"

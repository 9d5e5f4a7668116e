/*
 * Holds the choices for one printer profile, most of them behind setters that store a value as it
 * comes. What reset() restores stands together in the private Settings; what has to outlast a
 * reset stands beside it, such as the measured ink and the extra inks. The ink limit isn't simply
 * read back but worked out from choice, colour space and chart. A setting of an extra ink is
 * changed by reading that ink's record, altering one field and writing the record back.
 */
#pragma once

#include "colour/LabColorValue.h"
#include "records/AttributeText.h"
#include "records/PlusNColor.h"
#include "records/ProfileEnums.h"

#include <QObject>

#include <algorithm>
#include <limits>

// Every choice of the settings pages for one printer profile. Most of it travels as parameters of the colour engine;
// the rest, and what documents need beside them, as an attribute map.
class ProfileSettingsInfo : public QObject {
    Q_OBJECT

public:
    // Keys of the attribute map
    static constexpr QLatin1String TABLETYPE{"TableType"};
    // Like the table type, this is stored as its name and not its number, so the name is part of
    // the document format and not just a text on a page.
    static constexpr QLatin1String PERCEPTUALTYPE{"PerceptualType"};
    // Stored as the enum's number, so the numbers of eProfileWhitePointType have to stay as they
    // are.
    static constexpr QLatin1String PROFILE_WHITE_POINT_TYPE{"ProfileWhitePointType"};
    // The three coordinates are written only for a type above Measurement.
    static constexpr QLatin1String PROFILE_WHITE_POINT_L{"ProfileWhitePoint_L"};
    static constexpr QLatin1String PROFILE_WHITE_POINT_A{"ProfileWhitePoint_a"};
    static constexpr QLatin1String PROFILE_WHITE_POINT_B{"ProfileWhitePoint_b"};
    static constexpr QLatin1String PROFILE_FILE_NAME{"ProfileFilename"}; // the workflow writes it; only read here

    // Goes through reset(true), so a new object already has its black curve and a white point
    // marked as not set.
    ProfileSettingsInfo();
    void reset(bool resetWhitePoint);

    AttributeMap getAttributeMap() const;
    // A missing key leaves its setting as it is, so a partial map changes only what it names.
    // Without readWhitePoint the type and the coordinates stay, but the file name is still read.
    void updateFromAttributeMap(const AttributeMap& attributes, bool readWhitePoint);

    // --- The printer
    TestChartColorSpace getColorSpace() const { return _settings.colorSpace; }
    void setColorSpace(TestChartColorSpace space); // another one brings its largest ink limit
    // Percent of all inks together: what was chosen, but never more than the chart has. What was not measured is not
    // used.
    double getInkLimit() const { return std::min(_settings.inkLimit, getLargestInkLimit()); }
    // Clamps the stored choice only; getInkLimit() may still answer less when the chart has less.
    void setInkLimit(double limit); // between 120 and what the colour space allows
    double getLargestInkLimit() const;
    // This class holds no chart, so it has to be told whenever the chart's ink changes.
    void setMeasuredInk(double most); // of the chart, wherever that comes from; 0 without one

    // --- Rendering
    double getNeutralizeGray() const { return _settings.neutralizeGray; }
    // Stored without a check, as in the other plain setters: a sensible range is up to the caller.
    void setNeutralizeGray(double amount) { _settings.neutralizeGray = amount; }
    double getSaturation() const { return _settings.saturation; }
    void setSaturation(double amount) { _settings.saturation = amount; }
    double getSmoothness() const { return _settings.smoothness; }
    void setSmoothness(double amount) { _settings.smoothness = amount; }
    double getContrast() const { return _settings.contrast; }
    void setContrast(double amount) { _settings.contrast = amount; }
    ePerceptualTypes getPerceptualType() const { return _settings.perceptualType; }
    void setPerceptualType(ePerceptualTypes type) { _settings.perceptualType = type; }
    ChromaticAdaptationType getChromaticAdaptationType() const { return _settings.chromaticAdaptation; }
    void setChromaticAdaptationType(ChromaticAdaptationType type) { _settings.chromaticAdaptation = type; }
    double getGeometry() const { return _settings.geometry; }
    void setGeometry(double angle) { _settings.geometry = angle; }

    // --- Black
    BlackType getBlackType() const { return _settings.blackType; }
    BlackCurveType getBlackCurveType() const { return _settings.blackCurveType; }
    // Changes the type alone. The points aren't computed anew here, nor for another start or
    // maximum; a caller that wants the curve to follow passes new points to setBlackCoordinates().
    void setBlackCurveType(BlackCurveType type) { _settings.blackCurveType = type; }
    // A copy: changing it has no effect on the settings until it is set again.
    QList<BlackCoordinate> getBlackCoordinates() const { return _settings.blackCoordinates; }
    void setBlackCoordinates(const QList<BlackCoordinate>& curve) { _settings.blackCoordinates = curve; }
    int getBlackStart() const { return _settings.blackStart; }
    void setBlackStart(int start) { _settings.blackStart = start; }
    int getBlackWidth() const { return _settings.blackWidth; }
    void setBlackWidth(int width) { _settings.blackWidth = width; }
    double getMaxBlackInk() const { return _settings.maxBlackInk; }
    // May hold a fraction, but reset() hands the maximum to getCurvePoints() as a whole number.
    void setMaxBlackInk(double percent) { _settings.maxBlackInk = percent; }
    bool getIntelligentBlack() const { return _settings.intelligentBlack; }
    void setIntelligentBlack(bool on) { _settings.intelligentBlack = on; }
    bool useMaximumBlack = false;
    // "2::10.00,90.00|20.00,80.00": how many points, then black and lightness of each.
    QString buildBlackCoordinatesString() const;
    static QList<BlackCoordinate> parseBlackCoordinatesString(const QString& text); // none for a text with a fault

    // --- The file
    int getIccVersion() const { return _settings.iccVersion; } // 2 or 4
    // Takes the version itself and not an eIccProfileVersion, whose values are 0 and 1.
    void setIccVersion(int version) { _settings.iccVersion = version; }
    int getBitDepth() const { return _settings.bitDepth; } // 8 or 16
    void setBitDepth(int depth) { _settings.bitDepth = depth; }
    AtoBTableSize getAToBTableSize() const { return _settings.aToBTableSize; }
    void setAToBTableSize(AtoBTableSize size) { _settings.aToBTableSize = size; }
    BtoATableSize getBToATableSize() const { return _settings.bToATableSize; }
    void setBToATableSize(BtoATableSize size) { _settings.bToATableSize = size; }
    TableType getTableType() const { return _settings.tableType; }
    // Doesn't touch the two table sizes; they have to be set on their own.
    void setTableType(TableType type) { _settings.tableType = type; }
    bool isCxfDataEnabled() const { return _cxfDataEnabled; } // the measurements go into the profile
    void setCxfDataEnabled(bool enabled) { _cxfDataEnabled = enabled; }

    // --- The profile's white point, when it isn't the measured one
    eProfileWhitePointType profileWhitePointType = ProfileWhitePointType_Measurement;
    // Means something only while the type is above Measurement. After a full reset each coordinate
    // is -999.
    YKCT::LabColorValue profileWhitePoint;

    // Filled by updateFromAttributeMap(), which keeps the present name when the key is missing.
    // getAttributeMap() leaves it out, and reset() doesn't clear it.
    QString profileFileName;

    // --- Extra inks, 1 to 4
    PlusNColorInfo* plusNColorInfo() const { return _plusNColorInfo.get(); }
    // The object may be in use by the chart as well, so a change made through it can show on both
    // sides. copyPlusNColorInfo() is the way to take over values from other inks.
    void loadPlusNColorInfo(PlusNColorInfo* inks, bool owned) { _plusNColorInfo.load(inks, owned); }
    void copyPlusNColorInfo(const PlusNColorInfo* inks) { _plusNColorInfo.copy(inks); }
    // Returns a copy; a change to it counts only once it is given to setPlusNColor().
    PlusNColor getPlusNColor(int ink) const { return _plusNColorInfo->getPlusNColor(ink); }
    void setPlusNColor(int ink, const PlusNColor& color) { _plusNColorInfo->setPlusNColor(ink, color); }
    double getHueLikeness(int ink) const { return getPlusNColor(ink).hueLikeness; }
    double getNeutralAmount(int ink) const { return getPlusNColor(ink).neutralAmount; }
    bool getIntelligentInk(int ink) const { return getPlusNColor(ink).intelligentInk; }
    InkCurveType getInkCurveType(int ink) const { return getPlusNColor(ink).inkCurveType; }
    // This and the next setters go through setOfInk(), so the other fields of the ink keep their
    // values.
    void setHueLikeness(int ink, double amount) { setOfInk(ink, &PlusNColor::hueLikeness, amount); }
    void setNeutralAmount(int ink, double amount) { setOfInk(ink, &PlusNColor::neutralAmount, amount); }
    void setIntelligentInk(int ink, bool on) { setOfInk(ink, &PlusNColor::intelligentInk, on); }
    void setInkCurveType(int ink, InkCurveType type); // Medium below the known types, Max above
    static QString buildPlusNAttributeString(const PlusNColor& ink) {
        return PlusNColorInfo::buildPlusNAttributeString(ink);
    }
    static PlusNColor parsePlusNAttributeString(const QString& text) {
        return PlusNColorInfo::parsePlusNAttributeString(text);
    }

public slots:
    // Takes an int, as TestChartInfo's sgInkLimitUpdated sends it, and keeps the bounds of
    // setInkLimit().
    void onInkLimitUpdated(int limit) { setInkLimit(limit); }

private:
    // reset() assigns an empty one of these, so a new field needs only an initializer here to be
    // reset with the others.
    struct Settings {
        TestChartColorSpace colorSpace = TestChartColorSpace_Unset;
        // Stands only until a colour space is set, which brings its own largest limit.
        double inkLimit = 300.0;
        double neutralizeGray = 0.0;
        double saturation = 50.0;
        double smoothness = 50.0;
        double contrast = 50.0;
        ePerceptualTypes perceptualType = PerceptualType_Custom;
        ChromaticAdaptationType chromaticAdaptation = ChromaticAdaptationType_Bradford;
        double geometry = 45.0;
        // Has no setter, so getBlackType() keeps answering Iterative.
        BlackType blackType = BlackType_Iterative;
        BlackCurveType blackCurveType = BlackCurveType_HeavyMinus;
        // Empty by default; reset() fills it from maxBlackInk, blackStart and blackCurveType.
        QList<BlackCoordinate> blackCoordinates;
        int blackStart = 30;
        int blackWidth = 50;
        double maxBlackInk = 100.0;
        bool intelligentBlack = true;
        int iccVersion = 4;
        int bitDepth = 16;
        AtoBTableSize aToBTableSize = AtoBTableSize_Medium;
        BtoATableSize bToATableSize = BtoATableSize_Medium;
        TableType tableType = TableType_Custom;
    };

    // Value is deduced from the field and from the argument, and both must agree: an int for a
    // double field doesn't compile.
    template<class Value>
    void setOfInk(int ink, Value PlusNColor::* field, Value value) {
        PlusNColor color = getPlusNColor(ink);
        color.*field = value;
        setPlusNColor(ink, color);
    }

    Settings _settings;
    // Infinity stands for no chart. std::min() then leaves the other limit alone, so that case
    // needs no test of its own.
    double _measuredInk = std::numeric_limits<double>::infinity();
    // Not part of Settings, so a reset leaves the user's choice alone.
    bool _cxfDataEnabled = true;
    ExtraInks _plusNColorInfo;
};

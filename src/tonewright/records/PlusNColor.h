#pragma once

#include "colour/LabColorValue.h"
#include "records/ProfileEnums.h"

#include <array>
#include <memory>

// An ink that a printer has beside cyan, magenta, yellow and black, and how much profiles use it.
class PlusNColor {
public:
    PlusNColor() = default;
    PlusNColor(int id, const QString& name, const YKCT::LabColorValue& lab);
    PlusNColor(int id, const QString& name, double L, double a, double b);

    const QString& getName() const { return colorName; }
    void setName(const QString& name) { colorName = name; }
    int getPlusNColorID() const { return plusNColorID; }
    void setPlusNColorID(int id) { plusNColorID = id; }
    void init(); // the use of the ink, not its name and colour

    QString colorName;
    YKCT::LabColorValue labValue;
    double neutralAmount = 50.0;
    double hueLikeness = 50.0;
    InkCurveType inkCurveType = InkCurveType_Medium;
    int plusNColorID = -1; // 1 to 4
    bool intelligentInk = true;
};

// The four extra inks of a chart or of a profile's settings. The inks set last are the defaults of the next run.
class PlusNColorInfo {
public:
    static constexpr int InkCount = 4;

    PlusNColorInfo();
    explicit PlusNColorInfo(TestChartColorSpace colorSpace);
    explicit PlusNColorInfo(const PlusNColorInfo* other);
    PlusNColorInfo(const PlusNColorInfo& other);
    PlusNColorInfo& operator=(const PlusNColorInfo& other); // makes the inks the defaults
    virtual ~PlusNColorInfo() = default;
    void copyPlusNColorInfo(const PlusNColorInfo* other); // doesn't

    void reset();         // to the defaults that are stored
    void reset(int slot); // 1 to 4, as all slots below

    PlusNColor getPlusNColor(int slot) const; // a fresh ink for any other number
    void setPlusNColor(int slot, const PlusNColor& ink);
    bool isOriginal(int slot, const PlusNColor& ink) const; // still the default in name and colour
    void serializeColor(int position);                      // 0 to 3
    void serializeColors();

    // One ink as a text of nine fields, as documents hold it. What doesn't have nine gives a fresh ink.
    static QString buildPlusNAttributeString(const PlusNColor& ink);
    static PlusNColor parsePlusNAttributeString(const QString& text);
    static QVector<double> parseLabString(const QString& text); // "L_a_b"

private:
    static bool isSlot(int slot) { return slot >= 1 && slot <= InkCount; }
    QString storeKey(int slot) const;

    TestChartColorSpace _chartColorSpace = TestChartColorSpace_Unset;
    std::array<PlusNColor, InkCount> _plusNColors;
    std::array<YKCT::LabColorValue, InkCount> _defaultLabValues;
};

// The extra inks that a record works with: its own, or those that the records of a workflow share.
class ExtraInks {
public:
    ExtraInks()
        : _inks(std::make_shared<PlusNColorInfo>()) {}
    ExtraInks(const ExtraInks& other) // a copy has inks of its own
        : _inks(std::make_shared<PlusNColorInfo>(other.get())) {}
    ExtraInks& operator=(const ExtraInks&) = delete;

    PlusNColorInfo* get() const { return _inks.get(); }
    PlusNColorInfo* operator->() const { return _inks.get(); }

    // Both leave things as they are when there is nothing to take.
    void load(PlusNColorInfo* inks, bool owned);
    void copy(const PlusNColorInfo* inks);

private:
    std::shared_ptr<PlusNColorInfo> _inks; // never null
};

// Device values of up to eight channels.
struct YKNColor {
    YKNColor(double c1, double c2, double c3, double c4, double c5, double c6, double c7, double c8);
    explicit YKNColor(const QVector<double>& values); // the first eight; channels that it lacks are 0.0

    std::array<double, 8> channelValues{};
};

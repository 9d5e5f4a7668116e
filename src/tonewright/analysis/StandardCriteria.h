#pragma once

#include "analysis/PatchSubsets.h"
#include "analysis/Statistics.h"

#include <QMap>

class MeasurementDetailModel;

// Which statistic a tolerance is about. Its filters say of which patches.
enum eStandardTolerance : int {
    NoTolerance = 0,
    AverageDeltaE = 1,
    PaperDeltaE = 2,
    AverageDeltaEIso12642 = 4,
    AverageDeltaEOuterGamut = 5,
    AverageDeltaELowest90 = 6,
    AverageDeltaEHighest10 = 7,
    MaximumDeltaE = 8,
    MaximumDeltaEPrimaries = 9,
    MaximumDeltaEPrimariesCMY = 10, // the largest of the three solids' averages
    MaximumDeltaEIso12642 = 11,
    MaximumDeltaELowest95 = 12,
    MaximumDeltaELowest90 = 13,
    AverageDeltaHGrays = 16,
    MaximumDeltaHPrimaries = 17,
    MaximumDeltaHPrimariesCMY = 18,
    MaximumDeltaHGrays = 19,
    StdDevDeltaE = 20,
    StdDevDeltaELowest90 = 21,
    StdDevDeltaEHighest10 = 22,
};

// The rows of the page. Each standard fills them in its own way.
enum eDataAnalysisLine : int {
    AverageLine1 = 1,
    AverageLine2,
    AverageLine3,
    AverageLine4,
    AverageLowest90,
    AverageHighest10,
    SigmaLine1,
    SigmaLowest90,
    SigmaHighest10,
    MaximumLine1,
    MaximumLine2,
    MaximumLine3,
    DeltaHLine1,
    DeltaHLine2,
    DeltaHLine3,
};

enum class Verdict { None, Pass, Fail };

// One statistic of a standard, how large it may be, and what it came to.
struct Tolerance {
    // What is done to the value before it is held against the threshold.
    enum Rounding {
        Exact,
        ToWhole,       // 3.49 is within 3
        LikeThreshold, // to tenths if the threshold has any, else to a whole number
        AsShown,       // to two decimals, so that nobody reads 1.01 as within 1
    };

    void compute(const MeasurementDetailModel& comparison); // of the rows that have a difference
    bool pass() const;
    Verdict verdict() const; // none without a threshold or without patches

    eDataAnalysisLine line;
    eStandardTolerance kind;
    QString name;        // on the page
    QString description; // in reports
    std::optional<double> threshold = {};
    Rounding rounding = Exact;
    std::vector<PatchFilter> filters = {};
    Statistics::Result measured = {};
};

// A quality standard, with the results of the comparison that it judged last.
struct StandardCriteria {
    const Tolerance* getTolerance(eStandardTolerance kind) const; // null when it has none
    const Tolerance* onLine(eDataAnalysisLine line) const;
    void setTolerance(eStandardTolerance kind, double threshold); // of one that has a threshold

    // None when no line could be judged, or when a patch has no colour: what wasn't compared hasn't passed.
    Verdict judge(const MeasurementDetailModel& comparison);

    QString name;
    std::vector<Tolerance> tolerances;
    QSet<int> blankRows = {}; // of the chart; they are neither judged nor reported
};

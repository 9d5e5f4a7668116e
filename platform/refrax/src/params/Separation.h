#pragma once

// How a printer's inks share the work.

#include "params/Fields.h"

#include <refrax/printer.h>

// The most ink that may lie on one spot, all inks together.
struct InkLimit {
    int colorSpace = YK_CMYK;
    double ink = 400; // percent

    bool fitsTogether() const { return ink >= 100 && ink <= 100.0 * fixedCoordinateCount(colorSpace); }

    static void eachField(auto& limit, auto&& visit) {
        visit("ColorSpace", limit.colorSpace, Range{YK_RGB, YK_8COLOR});
        visit("InkValue", limit.ink);
    }
};

// Where black takes over from the other inks. The curve leads from the darkness of a neutral (L: 0 paper, 100 the
// darkest) to the share of black (K), both in percent.
struct BlackGeneration {
    bool useMaximumBlack = false;
    bool intelligentBlack = false;
    double width = 50; // how far from neutral colours get black
    int curveType = 3; // Medium
    std::vector<double> K, L;

    bool fitsTogether() const { return K.size() == L.size(); }

    static void eachField(auto& black, auto&& visit) {
        visit("UseMaximumBlack", black.useMaximumBlack);
        visit("IntelligentBlack", black.intelligentBlack);
        visit("BlackWidth", black.width, percent);
        visit("CurveType", black.curveType, Range{0, 8});
        visit("CurveK", black.K, percent);
        visit("CurveL", black.L, percent);
    }
};

// Where an ink beside CMYK comes in: its share (0 to 1) over the chroma towards its hue (0 to 100).
struct InkGeneration {
    double neutralAmount = 50;
    double hueLikeness = 50;
    bool preserveGamut = false;
    std::vector<double> first, second;

    bool fitsTogether() const { return first.size() == second.size(); }

    static void eachField(auto& ink, auto&& visit) {
        visit("NeutralAmount", ink.neutralAmount, percent);
        visit("HueLikeness", ink.hueLikeness, percent);
        visit("PreserveGamut", ink.preserveGamut);
        visit("CurveFirst", ink.first, Range{0, 1});
        visit("CurveSecond", ink.second, percent);
    }
};

// The three behind their handles. They never change.
template<class Self, class Value>
struct ValueHandle : Handle<Self> {
    explicit ValueHandle(Value value)
        : value(std::move(value)) {}
    const Value value;
};
struct _YKInkLimit : ValueHandle<_YKInkLimit, InkLimit> {
    using ValueHandle::ValueHandle;
};
struct _YKBlackGeneration : ValueHandle<_YKBlackGeneration, BlackGeneration> {
    using ValueHandle::ValueHandle;
};
struct _YKInkGeneration : ValueHandle<_YKInkGeneration, InkGeneration> {
    using ValueHandle::ValueHandle;
};

// The curve of a type, which begins at a darkness and ends with the most black; status 27 for custom curves.
void setPresetCurve(BlackGeneration& black, double blackStart, double maximumBlack);

// A curve through points that never overshoots them: between two points it stays between their heights. Beyond the
// ends it keeps their height.
class MonotoneCurve {
public:
    MonotoneCurve(std::span<const double> x, std::span<const double> y);
    double operator()(double x) const;

private:
    struct Point {
        double x, y, slope;
    };
    std::vector<Point> points;
};

#pragma once

#include "vocabulary/ColorTypes.h"

#include <QMap>
#include <QString>

// The device colour spaces of charts, their names, and their codes in the colour engine.
struct TestChartColorSpaces {
    static const QMap<TestChartColorSpace, QString>& colorSpaces();   // as documents hold them
    static QMap<TestChartColorSpace, QString> getColorSpaceStrings(); // "RGB Printer"; none for an unset one

    static int getCoordinateCount(TestChartColorSpace space); // 0 for none
    static YKColorSpace convertToYKColorSpace(TestChartColorSpace space);
    static TestChartColorSpace convertFromYKColorSpace(YKColorSpace space);
};

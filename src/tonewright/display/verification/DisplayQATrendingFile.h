#pragma once

#include "vocabulary/ColorTypes.h"

#include <QMap>
#include <QString>

// A display's history: an XML file with the time and the average colour difference of every result that the user kept.
// A change replaces the file as a whole or not at all; one that can't be understood is never changed.
struct DisplayQATrendingFile {
    struct Result {
        double averageDeltaE = 0;
        eDeltaEType formula = DeltaEType_All; // which: nobody knows any more
    };
    using Trend = QMap<QString, Result>; // by the time, as "2012 03 07 - 09:05:03"

    static QString getFilePath(const QString& displayKey);
    static bool addToTrendFile(const QString& displayKey, const Result& result);
    static bool removeFromTrendFile(const QString& displayKey, const QString& timePrefix); // whether any has gone
    static Trend readTrendFile(const QString& displayKey);
    static bool deleteTrendFile(const QString& displayKey);
};

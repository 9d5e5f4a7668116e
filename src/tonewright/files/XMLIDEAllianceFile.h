#pragma once

#include <QVector>

class PrinterQAInfo;
class TestChartInfo;
struct IDEAllianceOptionsInfo;
enum eIlluminationMode : int;

// A measured control wedge beside its reference, as an XML document of the IDEAlliance's QualityReport schema.
class XMLIDEAllianceFile {
public:
    // The conditions are those that were compared. A patch that wasn't measured under its own fails the saving.
    XMLIDEAllianceFile(const PrinterQAInfo& quality, eIlluminationMode reference, eIlluminationMode measurement)
        : _quality(quality)
        , _referenceCondition(reference)
        , _measurementCondition(measurement) {}

    // The chart names the instrument. A failure is logged and leaves the old file.
    bool saveFile(const QString& path, const TestChartInfo& chart, const IDEAllianceOptionsInfo& options) const;

    // A patch's name, a comma and its type: "Cyan,Solid".
    static QString generateTypeNameString(const QVector<double>& inks);

private:
    const PrinterQAInfo& _quality;
    const eIlluminationMode _referenceCondition;
    const eIlluminationMode _measurementCondition;
};

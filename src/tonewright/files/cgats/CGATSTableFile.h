#pragma once

#include "files/cgats/CGATSFile.h"

// What the two dialects that are written share: the table of patches after their headers, both ways.
class CGATSTableFile : public CGATSFile {
public:
    bool saveCGATSMeasurements(const QString& path, const TestChartInfo& chart, eIlluminationMode condition) override;

    static QString measurementPath(const QString& path, eIlluminationMode condition);

protected:
    struct FieldNames {
        const char* sampleId;
        const char* wavelengthPrefix;
    };

    // The numbers of a data line; empty where the file has no such fields. XYZ, Y and spectrum are fractions.
    struct Readings {
        QVector<double> XYZ, Yxy, Lab, Lch, spectrum;
    };

    CGATSTableFile(FieldNames names, const CGATSOptionsInfo& options)
        : _options(options)
        , _names(names) {}

    // --- Writing
    bool save(const QString& path, const QString& descriptor, const TestChartInfo& chart, eIlluminationMode condition);
    bool saveDeviceValues(const QString& path, const TestChartInfo& chart);
    virtual QString header(const QString& descriptor, const TestChartInfo& chart,
                           eIlluminationMode condition) const = 0;
    static QString keywordLine(const char* keyword, const QString& value); // the value in quotes
    static QString instrumentLine(const QString& instrument, const TestChartInfo& chart);
    static QString asOneValue(const QString& text); // in quotes where other programs need them
    static bool isLocated(const YKCT::Patch& patch);

    // --- Reading
    bool processFieldData(const CGATSCells& cells, const CGATSHeaderInfo& header, YKCT::Patch& patch) override;
    static bool readLocationCode(const QString& code, YKCT::PatchLocation& location); // row and column
    // A patch has one measurement for each condition: the dialect picks what it is made of.
    virtual bool addMeasurement(const Readings& readings, const CGATSHeaderInfo& header, YKCT::Patch& patch) const = 0;
    // For D50 and 2 degrees, from whatever gives it but a spectrum. Prints are profiled and compared by nothing else.
    static bool addLab(const Readings& readings, const CGATSHeaderInfo& header, YKCT::Patch& patch);

    CGATSOptionsInfo _options;

private:
    class Writer;

    static QString quoted(QString text);

    const FieldNames _names;
};

/*
 * Declares the dialect on top of CGATSTableFile, with three variants that differ only in the
 * options they pass up. The shared constructor is protected, so objects are made through a
 * variant, and the private overrides are reached through the base class.
 */
#pragma once

#include "files/cgats/CGATSTableFile.h"

// Our own dialect, CGATS.17. It also reads the files of other programs that follow the standard.
class CGATSChromaforgeFile : public CGATSTableFile {
public:
    bool saveCGATSTestChart(const QString& path, const TestChartInfo& chart) override;
    CGATSFormat format() const override { return CGATSFormat_Chromaforge; }

    static QString standardIllumiantString(YKIlluminantType illuminant); // empty for an unknown one

protected:
    explicit CGATSChromaforgeFile(const CGATSOptionsInfo& options)
        : CGATSTableFile({"SAMPLE_ID", "SPECTRAL_NM"}, options) {}

private:
    QString header(const QString& descriptor, const TestChartInfo& chart, eIlluminationMode condition) const override;
    QString measurementLines(const TestChartInfo& chart, eIlluminationMode condition) const;
    static QString saveCalibration(eDeviceCalibrationStandard standard);
    static QString extraInkLines(const TestChartInfo& chart);

    bool getPatchLocation(const QString& code, YKCT::PatchLocation& location) override;
    bool addMeasurement(const Readings& readings, const CGATSHeaderInfo& header, YKCT::Patch& patch) const override;
};

// Takes the options as they are by default, so a change of the defaults in CGATSOptionsInfo also
// changes what this variant writes.
class CGATSChromaforgeSpectralFile : public CGATSChromaforgeFile {
public:
    CGATSChromaforgeSpectralFile()
        : CGATSChromaforgeFile(CGATSOptionsInfo{}) {}
};

class CGATSChromaforgeCIELabFile : public CGATSChromaforgeFile {
public:
    // Designated initializers have to keep the order in which CGATSOptionsInfo declares its
    // members. Those not named here keep their defaults.
    CGATSChromaforgeCIELabFile()
        : CGATSChromaforgeFile(CGATSOptionsInfo{.writeXYZ = true, .writeLab = true, .writeSpectrum = false}) {}
};

// With the fields that the user chose.
class CGATSChromaforgeCustomFile : public CGATSChromaforgeFile {
public:
    explicit CGATSChromaforgeCustomFile(const CGATSOptionsInfo& options)
        : CGATSChromaforgeFile(options) {}
};

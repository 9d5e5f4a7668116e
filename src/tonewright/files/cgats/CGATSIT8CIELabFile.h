#pragma once

#include "files/cgats/CGATSFile.h"

// The reference of an IT8 scanner target: which target it is, and the L*a*b* value of each patch. Never written.
class CGATSIT8CIELabFile : public CGATSFile {
public:
    // The targets, as files name them
    static constexpr QLatin1String KODAK35MM{"Q60E3"};
    static constexpr QLatin1String Q60E1{"Q60E1"};
    static constexpr QLatin1String Q60R1{"Q60R1"};
    static constexpr QLatin1String Q60R2{"Q60R2"};
    static constexpr QLatin1String IT8_TRANSMISSIVE{"IT8.7/1"};
    static constexpr QLatin1String IT8_REFLECTIVE{"IT8.7/2"};

    CGATSFormat format() const override { return _formatCode; }
    QString productionDate() const override { return _productionDateText; }

    bool saveCGATSTestChart(const QString&, const TestChartInfo&) override { return false; }
    bool saveCGATSMeasurements(const QString&, const TestChartInfo&, eIlluminationMode) override { return false; }

protected:
    using CGATSFile::loadCGATSFile;
    CGATSLoadResult loadCGATSFile(const QString& path, QList<YKCT::Patch>& patches) override;
    bool readCGATSHeader(CGATSText& text, CGATSHeaderInfo& header) override;
    bool findFirstDataLine(CGATSText& text) const override;
    bool processFieldData(const CGATSCells& cells, const CGATSHeaderInfo& header, YKCT::Patch& patch) override;
    bool getPatchLocation(const QString&, YKCT::PatchLocation&) override { return false; }
    static bool readLab(const CGATSCells& cells, const CGATSHeaderInfo& header, YKCT::Patch& patch);

    CGATSFormat _formatCode = CGATSFormat_Unknown;
    QString _productionDateText;

private:
    QString lastHeaderLine(QLatin1String keyword) const;
    CGATSFormat formatByMaker() const;
};

// The reference of an HCT target. Its patches are named after their places, and not every place has one.
class CGATSHCTCIELabFile : public CGATSIT8CIELabFile {
private:
    bool readCGATSHeader(CGATSText& text, CGATSHeaderInfo& header) override;
    bool endsAfterItsSets(CGATSText& text) const override;
    bool processFieldData(const CGATSCells& cells, const CGATSHeaderInfo& header, YKCT::Patch& patch) override;
    bool getPatchLocation(const QString& code, YKCT::PatchLocation& location) override;
};

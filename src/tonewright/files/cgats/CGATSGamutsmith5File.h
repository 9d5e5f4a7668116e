/*
 * Declares a table dialect that supplies its own header, row check, patch location and choice of
 * colour values to the shared table code. Its constructor is protected, so objects are made
 * through the two forms below, which differ in the options they fix: one keeps the defaults, the
 * other writes Lab instead of spectra.
 */
#pragma once

#include "files/cgats/CGATSTableFile.h"

// The dialect of Gamutsmith5, our older profiling program. References of its scanner targets come in it too.
class CGATSGamutsmith5File : public CGATSTableFile {
public:
    bool saveCGATSTestChart(const QString& path, const TestChartInfo& chart) override;
    CGATSFormat format() const override { return CGATSFormat_Gamutsmith5; }

protected:
    explicit CGATSGamutsmith5File(const CGATSOptionsInfo& options)
        : CGATSTableFile({"SampleID", "nm"}, options) {}

private:
    QString header(const QString& descriptor, const TestChartInfo& chart, eIlluminationMode condition) const override;

    bool processFieldData(const CGATSCells& cells, const CGATSHeaderInfo& header, YKCT::Patch& patch) override;
    bool getPatchLocation(const QString& code, YKCT::PatchLocation& location) override;
    bool addMeasurement(const Readings& readings, const CGATSHeaderInfo& header, YKCT::Patch& patch) const override;
};

class CGATSGamutsmith5SpectralFile : public CGATSGamutsmith5File {
public:
    // Takes no options, which sends the factory's make() to its branch without them.
    CGATSGamutsmith5SpectralFile()
        : CGATSGamutsmith5File(CGATSOptionsInfo{}) {}

    // Depends on the last load: before one, it is CGATSFormat_Gamutsmith5.
    CGATSFormat format() const override { return _formatCode; }

private:
    using CGATSGamutsmith5File::loadCGATSFile;
    // This override would hide the inherited overloads of the same name, hence the using line
    // above.
    CGATSLoadResult loadCGATSFile(const QString& path, QList<YKCT::Patch>& patches) override;

    CGATSFormat _formatCode = CGATSFormat_Gamutsmith5;
};

class CGATSGamutsmith5CIELabFile : public CGATSGamutsmith5File {
public:
    CGATSGamutsmith5CIELabFile()
        : CGATSGamutsmith5File(CGATSOptionsInfo{.writeLab = true, .writeSpectrum = false}) {}
};

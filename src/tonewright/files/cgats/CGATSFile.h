#pragma once

#include "colour/Patch.h"
#include "files/ReadingScale.h"
#include "files/cgats/CGATSHeaderInfo.h"
#include "files/cgats/CGATSOptionsInfo.h"

#include <memory>
#include <optional>

class CGATSCells;
class CGATSText;
class TestChartInfo;

// The scanner targets that reference files are known to describe
inline constexpr CGATSFormat CGATSFormat_Swatchbay24 = CGATSFormat(2);
inline constexpr CGATSFormat CGATSFormat_SwatchbaySG = CGATSFormat(3);
inline constexpr CGATSFormat CGATSFormat_IT8Reflective = CGATSFormat(4);
inline constexpr CGATSFormat CGATSFormat_IT8Transmissive = CGATSFormat(5);
inline constexpr CGATSFormat CGATSFormat_KodakReflective = CGATSFormat(6);
inline constexpr CGATSFormat CGATSFormat_KodakTransmissive = CGATSFormat(7);
inline constexpr CGATSFormat CGATSFormat_Kodak35mmTransmissive = CGATSFormat(8);
inline constexpr CGATSFormat CGATSFormat_HarloVennReflective = CGATSFormat(9);
inline constexpr CGATSFormat CGATSFormat_HarloVennTransmissive = CGATSFormat(11);
inline constexpr CGATSFormat CGATSFormat_LaserSoftReflective = CGATSFormat(12);
inline constexpr CGATSFormat CGATSFormat_LaserSoftTransmissive = CGATSFormat(14);
inline constexpr CGATSFormat CGATSFormat_HCTReflective = CGATSFormat(15);
inline constexpr CGATSFormat CGATSFormat_HCTTransmissive = CGATSFormat(16);
inline constexpr CGATSFormat CGATSFormat_HCT35mmTransmissive = CGATSFormat(17);

enum CGATSLoadResult : int {
    CGATSLoad_Loaded = 0,
    CGATSLoad_Refused = 1, // the user didn't answer the question about the calibration standard
    CGATSLoad_ReadError = 2,
    CGATSLoad_LayoutError = 3,
    CGATSLoad_LegacyLineEndings = 4, // nothing was read: no copy with today's could be made
};

// A text file of patches in one of the CGATS dialects, and what the dialects share. An object serves one load or one
// save, in the windows' thread. Failures are logged. A load that fails leaves chart and patches as they were, a save
// that fails the old file.
//
// Rows and columns that are read count from 1; those that are written, as everywhere else, from 0.
class CGATSFile {
public:
    virtual ~CGATSFile() = default;

    // --- Readers and writers, by the table of dialects in CGATSFileFactories.cpp; null when there is none
    enum class Content { Any, Chart }; // a chart has device values; the reference of a scanner target hasn't
    static CGATSVersion findFileType(CGATSText& text, Content content = Content::Any);
    static bool holdsCharts(CGATSVersion version);
    static std::unique_ptr<CGATSFile> createFileType(CGATSOptionsInfo* options);
    // For the file's dialect, which is noted in the options.
    static std::unique_ptr<CGATSFile> readFactory(const QString& path, CGATSOptionsInfo* options);
    // For the options' dialect, when the file of their measurement condition can be written.
    static std::unique_ptr<CGATSFile> factory(const QString& path, CGATSOptionsInfo* options);

    // What the names of measurement files end in, by condition.
    static const QMap<eIlluminationMode, QString>& mconFileSuffix();
    // The path of a temporary copy whose lines end in line feeds; empty on failure.
    static QString upgrade2_CRLF_LineEndings(const QString& path);

    // --- Loading, into what one of the loadCGATSFile() below takes. Lines may end as they like.
    template<class... Destination>
    CGATSLoadResult load(const QString& path, Destination&&... destination) {
        const CGATSLoadResult result = loadCGATSFile(path, destination...);
        if (result != CGATSLoad_LegacyLineEndings)
            return result;
        const QString copy = upgrade2_CRLF_LineEndings(path);
        return copy.isEmpty() ? result : loadCGATSFile(copy, destination...);
    }

    // The patches of a file as it stands, without a question to the user; none of one that would need one.
    static QList<YKCT::Patch> patchesIn(const QString& path);

    // --- Of the file that was loaded
    virtual CGATSFormat format() const { return CGATSFormat_Unknown; }
    virtual QString productionDate() const { return {}; }

    // --- Saving
    virtual bool saveCGATSTestChart(const QString& path, const TestChartInfo& chart) = 0; // the device values
    // Into the file of that condition: chart.txt becomes chart_M1.txt.
    virtual bool saveCGATSMeasurements(const QString& path, const TestChartInfo& chart,
                                       eIlluminationMode condition) = 0;

    // Cuts or extends samples 10 nm apart to those from 380 to 730 nm.
    static void stardardizeSpectralValues(int& first, int& last, QVector<double>& samples);

protected:
    // The first two ask under which light the patches were measured when the file doesn't say.
    // A chart: laid out, and with the calibration standard settled.
    virtual CGATSLoadResult loadCGATSFile(const QString& path, TestChartInfo* chart, CGATSHeaderInfo* header = nullptr);
    // Appends the patches as they are; a file without any is no error.
    virtual CGATSLoadResult loadCGATSFile(const QString& path, CGATSHeaderInfo& header, QList<YKCT::Patch>& patches);
    // The reference of a scanner target, in the dialects that have such files.
    virtual CGATSLoadResult loadCGATSFile(const QString& path, QList<YKCT::Patch>& patches);

    // More rows or columns than any page has; what a file says beyond that is no layout.
    static constexpr int LargestGrid = 10000;

    // --- The header
    virtual bool readCGATSHeader(CGATSText& text, CGATSHeaderInfo& header);
    void readHeaderLines(CGATSText& text);
    bool readCGATSFormatHeader(CGATSHeaderInfo& header) const;
    static int countDataColumns(const CGATSHeaderInfo& header); // that we know
    QString headerLine(QLatin1String keyword) const;            // the first that begins with it
    int readCGATSIntTag(QLatin1String keyword) const;           // -1 for none
    QString readCGATSStringTag(QLatin1String keyword) const;

    // --- The data
    virtual bool findFirstDataLine(CGATSText& text) const;
    virtual bool endsAfterItsSets(CGATSText& text) const;
    virtual bool processFieldData(const CGATSCells& cells, const CGATSHeaderInfo& header, YKCT::Patch& patch) = 0;
    // Page, row and column from a code such as "B12"; false when it is none.
    virtual bool getPatchLocation(const QString& code, YKCT::PatchLocation& location) = 0;
    void locate(const QString& code, YKCT::Patch& patch); // by that code, as long as all patches had one
    void readIdentity(const CGATSCells& cells, const CGATSHeaderInfo& header, YKCT::Patch& patch); // number and name

    // What the dialects with reference files load them by.
    CGATSLoadResult loadReference(const QString& path, QList<YKCT::Patch>& patches);

    QStringList _headerLines;
    int _pageCounter = 0;
    ReadingScale _xyzScale, _spectralScale;               // what the lines say
    double _xyzToFractions = 1, _spectralToFractions = 1; // known after a first reading of all lines

private:
    struct Grid {
        int rows = 0; // of a page
        int columns = 0;
        int pages = 0;
        bool operator==(const Grid&) const = default;
    };
    enum class Condition { AsTheFileSays, AskWhenMissing, NeverAsk };

    CGATSLoadResult read(const QString& path, Condition condition, CGATSHeaderInfo& header,
                         QList<YKCT::Patch>& patches);
    bool readCGATSBody(CGATSText& text, const CGATSHeaderInfo& header, QList<YKCT::Patch>& patches);
    bool readDataLines(CGATSText& text, const CGATSHeaderInfo& header, QList<YKCT::Patch>& patches);
    static bool hasLegacyLineEndings(const CGATSText& text);
    static void eraseLocationInfo(QList<YKCT::Patch>& patches);

    eIlluminationMode readCGATSMeasurementCondition() const;
    QString readOtherLight() const;
    MeasurementDevice readCGATSMeasurementDevice() const;
    int readCGATSMeasurementDeviceSerialNumber() const;
    eDeviceCalibrationStandard readCalibration() const;
    QString readCGATS_PLUS_N_COLOR(int ink) const;

    // Each gives the patches their places; none when they don't fit the layout that the header declares.
    std::optional<Grid> layOut(const CGATSHeaderInfo& header, QList<YKCT::Patch>& patches) const;
    static std::optional<Grid> paginateWithLocationInfo(const CGATSHeaderInfo& header, QList<YKCT::Patch>& patches);
    static Grid paginate(const CGATSHeaderInfo& header, QList<YKCT::Patch>& patches);
    static std::optional<Grid> rotateCCW90(const CGATSHeaderInfo& header, QList<YKCT::Patch>& patches);
    static Grid gridOf(const QList<YKCT::Patch>& patches);
    static Grid pageOf(const CGATSHeaderInfo& header, int rows, int columns);
    static void sortPatchListWithSampleID(QList<YKCT::Patch>& patches);
    static bool convertCalibrationStandard(eDeviceCalibrationStandard& standard, QList<YKCT::Patch>& patches);

    bool _hasLocationInfo = false;
};

// What the lines before the data say: keywords, and the names of the fields.

#include "files/cgats/CGATSFile.h"

#include "colour/DeviceCalibrationStandards.h"
#include "colour/SpectralRange.h"
#include "files/cgats/CGATSText.h"

#include <QRegularExpression>

#include <algorithm>

namespace {

// Takes off one pair of quotes. The size test keeps a single quote character, which is both start
// and end, from being cut as a pair.
QString unquoted(const QString& text) {
    const bool isQuoted = text.size() >= 2 && text.startsWith('"') && text.endsWith('"');
    return isQuoted ? text.mid(1, text.size() - 2) : text;
}

// Tabs and runs of blanks count as one separator, and an empty line gives an empty list.
QStringList wordsOf(const QString& line) {
    return line.simplified().split(' ', Qt::SkipEmptyParts);
}

// What a line means when it contains a text.
template<class Meaning>
struct Sign {
    const char* text;
    Meaning meaning;
    Qt::CaseSensitivity sensitivity = Qt::CaseInsensitive;
};

// The first sign found in the line wins, so in each table a text that contains another must stand
// before it.
template<class Meaning, std::size_t size>
Meaning meaningOf(const QString& line, const Sign<Meaning> (&signs)[size], Meaning otherwise) {
    for (const auto& sign : signs) {
        if (line.contains(QLatin1String(sign.text), sign.sensitivity))
            return sign.meaning;
    }
    return otherwise;
}

constexpr Sign<eIlluminationMode> sourceSigns[] = {
    {"Filter=no", IlluminationMode_M0}, {"Filter=D50", IlluminationMode_M1}, {"Filter=UVcut", IlluminationMode_M2}};
// "unknown" contains "no" and would be taken for M0 if it did not come first.
constexpr Sign<eIlluminationMode> filterSigns[] = {{"unknown", IlluminationMode_Unset},
                                                   {"no", IlluminationMode_M0},
                                                   {"D50", IlluminationMode_M1},
                                                   {"UV", IlluminationMode_M2}};
// The names ending in 2 precede the shorter ones they contain; otherwise "Gantrel 2" would be read
// as "Gantrel".
constexpr Sign<MeasurementDevice> instrumentSigns[] = {
    {"Sondor 2", MeasurementDevice_Sondor2, Qt::CaseSensitive},
    {"Sondor", MeasurementDevice_Sondor, Qt::CaseSensitive},
    {"Feedra", MeasurementDevice_Feedra},
    {"Gantrel 2", MeasurementDevice_Gantrel2},
    {"Gantrel", MeasurementDevice_Gantrel},
};

// The names of a file's fields. Programs adorn them, so a field is known by a part of its name.
class Fields {
public:
    explicit Fields(QStringList names)
        : _names(std::move(names)) {}

    int count() const { return _names.size(); }

    // The column of the first of these spellings that a field has; -1 for none.
    int find(std::initializer_list<QString> spellings, Qt::CaseSensitivity sensitivity = Qt::CaseSensitive) const {
        // The order of the spellings outranks that of the columns. With the fields SAMPLE_LOC and
        // SAMPLE_NAME, a search for SAMPLE_NAME before SAMPLE_LOC gives column 1, not 0.
        for (const QString& spelling : spellings) {
            for (int column = 0; column < count(); ++column) {
                if (_names[column].contains(spelling, sensitivity))
                    return column;
            }
        }
        return -1;
    }

    // The columns of a group; empty when one is missing.
    QVector<int> findAll(std::initializer_list<QString> names,
                         Qt::CaseSensitivity sensitivity = Qt::CaseSensitive) const {
        // The columns come in the order of the names asked for, wherever the fields stand in the
        // file.
        QVector<int> columns;
        for (const QString& name : names)
            columns += find({name}, sensitivity);
        return columns.contains(-1) ? QVector<int>() : columns;
    }

    // For 380 this tries nm380 and NM_380 in either case, then SPECTRA_380 and SPECTRAL_380 in
    // capitals. The answer is -1 when none is there.
    int findWavelength(int nanometres) const {
        const QString number = QString::number(nanometres);
        const int column = find({"nm" + number, "NM_" + number}, Qt::CaseInsensitive);
        return column >= 0 ? column : find({"SPECTRA_" + number, "SPECTRAL_" + number});
    }

    // Empty when one of its ends is missing.
    QVector<int> findSpectrum(const YKCT::SpectralRange& range) const {
        // A wavelength missing between the ends stays in the list as -1, so that the index still
        // tells the wavelength. The range must have at least one step, because first() and last()
        // need an element.
        QVector<int> columns;
        for (int i = 0; i < range.count; ++i)
            columns += findWavelength(int(range.first + i * range.interval));
        return columns.first() >= 0 && columns.last() >= 0 ? columns : QVector<int>();
    }

    // One column for each letter that follows one of the prefixes; empty when no field has a prefix.
    QVector<int> findInks(const QString& prefix, const QString& otherPrefix, const QString& inks) const {
        // One field with a prefix is enough to accept the group. An ink without a field then stays
        // as -1, so the size of the result is the number of inks and can tell the colour space.
        QVector<int> columns;
        if (find({prefix, otherPrefix}) < 0)
            return columns;
        for (const QChar ink : inks)
            columns += find({prefix + ink, otherPrefix + ink});
        return columns;
    }

private:
    QStringList _names;
};

void readDeviceFields(const Fields& fields, CGATSHeaderInfo& header) {
    QVector<int>& columns = header.columns.device;
    columns = fields.findAll({"RGB_R", "RGB_G", "RGB_B"});
    if (columns.isEmpty())
        columns = fields.findInks("CMYK_", "CMYK_", "CMYK");
    // Stops at the first number of inks that has fields. For 5 the names are 5CLR_1 to 5CLR_5 or
    // PC5_1 to PC5_5.
    for (int inks = 5; inks <= 8 && columns.isEmpty(); ++inks) {
        columns = fields.findInks(QStringLiteral("%1CLR_").arg(inks), QStringLiteral("PC%1_").arg(inks),
                                  QStringLiteral("12345678").left(inks));
    }
    // Both enumerations go from three channels to eight.
    const int beyondRgb = columns.size() - 3;
    // Without columns the difference above is -3, which is no valid offset, so both enumerations
    // depend on this flag. CMYK has four columns and gives the offset 1, eight inks give 5.
    header.hasDeviceValues = !columns.isEmpty();
    header.colorSpace = header.hasDeviceValues ? TestChartColorSpace(beyondRgb) : TestChartColorSpace_Unset;
    header.testChartType =
        header.hasDeviceValues ? TestChartType(TestChartType_RGBVariable + beyondRgb) : TestChartType_None;
}

} // namespace

// --- Keywords

bool CGATSFile::readCGATSHeader(CGATSText& text, CGATSHeaderInfo& header) {
    // Must come first: all the readers below search _headerLines, not the text.
    readHeaderLines(text);
    header.rowLength = readCGATSIntTag(QLatin1String("VQZROWLENGTH"));
    header.numberOfFields = readCGATSIntTag(QLatin1String("NUMBER_OF_FIELDS"));
    header.numberOfStrips = readCGATSIntTag(QLatin1String("NumberOfStrips"));
    header.numberOfSets = readCGATSIntTag(QLatin1String("NUMBER_OF_SETS"));
    header.measurementDevice = readCGATSMeasurementDevice();
    header.deviceSerialNumber = readCGATSMeasurementDeviceSerialNumber();
    header.calibrationStandard = readCalibration();
    header.measurementCondition = readCGATSMeasurementCondition();
    header.otherLight = readOtherLight();
    header.read_GantrelInfo(_headerLines);
    header.read_FeedraInfo(_headerLines);
    // Empty descriptions are left out, so the list closes up: with only PLUS_1_COLOR and
    // PLUS_3_COLOR given, the third colour is entry 1.
    for (int ink = 1; ink <= 4; ++ink) {
        if (const QString description = readCGATS_PLUS_N_COLOR(ink); !description.isEmpty())
            header.plusNColors += description;
    }
    // Only the field names decide on success. A missing keyword just leaves its default, such as
    // -1 for a number.
    return readCGATSFormatHeader(header);
}

void CGATSFile::readHeaderLines(CGATSText& text) {
    _headerLines.clear();
    text.rewind();
    while (const auto line = text.nextLine()) {
        // BEGIN_DATA is also a prefix of BEGIN_DATA_FORMAT, which belongs to the header and must
        // be kept. The line that ends the header is taken from the text but not stored.
        if (line->starts_with("BEGIN_DATA") && !line->starts_with("BEGIN_DATA_FORMAT"))
            return;
        if (!line->empty())
            _headerLines += toQString(*line);
    }
}

// The first line that starts with the keyword, in exact case; a null string when there is none,
// which the callers read on as empty text.
QString CGATSFile::headerLine(QLatin1String keyword) const {
    const auto line = std::find_if(_headerLines.begin(), _headerLines.end(),
                                   [=](const QString& candidate) { return candidate.startsWith(keyword); });
    return line == _headerLines.end() ? QString() : *line;
}

// The second word of the line, empty when there is none. A quoted text with blanks is cut at the
// first blank, so this suits single values.
QString CGATSFile::readCGATSStringTag(QLatin1String keyword) const {
    return wordsOf(headerLine(keyword)).value(1);
}

// Accepts the number with or without quotes: NUMBER_OF_SETS "24" gives 24. A missing keyword and a
// text that is no number both give -1, which keeps them apart from a written 0.
int CGATSFile::readCGATSIntTag(QLatin1String keyword) const {
    bool isNumber = false;
    const int number = unquoted(readCGATSStringTag(keyword)).toInt(&isNumber);
    return isNumber ? number : -1;
}

// Takes the whole rest of the line, not one word, because a description may contain blanks. A
// missing line ends as an empty string, which readCGATSHeader skips.
QString CGATSFile::readCGATS_PLUS_N_COLOR(int ink) const {
    const QByteArray keyword = "PLUS_" + QByteArray::number(ink) + "_COLOR";
    return unquoted(headerLine(QLatin1String(keyword)).mid(keyword.size()).trimmed());
}

// The first line of either kind decides, even when its filter is not recognised and the answer is
// Unset.
eIlluminationMode CGATSFile::readCGATSMeasurementCondition() const {
    for (const QString& line : _headerLines) {
        if (line.startsWith(QLatin1String("MEASUREMENT_SOURCE")))
            return meaningOf(line, sourceSigns, IlluminationMode_Unset);
        if (line.startsWith(QLatin1String("FILTER")))
            return meaningOf(line, filterSigns, IlluminationMode_Unset);
    }
    return IlluminationMode_Unset;
}

// Names the light and observer when they differ from D50 and 2°, and is empty for that usual pair.
// ILLUMINATION_NAME "D65" alone gives "D65 and 2°".
QString CGATSFile::readOtherLight() const {
    // D50 is excluded from the pattern, so a line that names it changes nothing. The blanks and
    // quotes before the name are skipped, and the word boundary refuses a name that runs on.
    static const QRegularExpression illuminants(
        QStringLiteral(R"(^(?:ILLUMINATION_NAME|WEIGHTING_FUNCTION\s+"?ILLUMINANT,|MEASUREMENT_SOURCE.*Illumination=))"
                       R"([\s"]*(D(?!50)\d\d|[ABCE]|FL?\d+|[TU]L\d\d|LED-\w+)\b)"));
    static const QRegularExpression observers(
        QStringLiteral(R"(^(?:OBSERVER_ANGLE|WEIGHTING_FUNCTION\s+"?OBSERVER,|MEASUREMENT_SOURCE.*ObserverAngle=))"
                       R"([\s"]*10\b)"));
    QString illuminant = QStringLiteral("D50"), degrees = QStringLiteral("2");
    // All lines are looked at, so when several name another illuminant, the last one counts.
    for (const QString& line : _headerLines) {
        if (const auto found = illuminants.match(line); found.hasMatch())
            illuminant = found.captured(1);
        if (line.contains(observers))
            degrees = QStringLiteral("10");
    }
    const bool isUsual = illuminant == QLatin1String("D50") && degrees == QLatin1String("2");
    return isUsual ? QString() : QStringLiteral("%1 and %2°").arg(illuminant, degrees);
}

// A missing INSTRUMENTATION line and an unrecognised name both give MeasurementDevice_Sondor.
MeasurementDevice CGATSFile::readCGATSMeasurementDevice() const {
    return meaningOf(headerLine(QLatin1String("INSTRUMENTATION")), instrumentSigns, MeasurementDevice_Sondor);
}

// The last word of the line without its quotes: a line ending in Feedra 1234" gives 1234. When
// that word is no number, the result is 0.
int CGATSFile::readCGATSMeasurementDeviceSerialNumber() const {
    return headerLine(QLatin1String("INSTRUMENTATION")).simplified().section(' ', -1).remove('"').toInt();
}

// A DEVCALSTD line without a known name does not end the search; a later one may still give the
// standard.
eDeviceCalibrationStandard CGATSFile::readCalibration() const {
    const auto& names = DeviceCalibrationStandards::getCalibrationDisplayMap(DevCalStringFormat_Short);
    for (const QString& line : _headerLines) {
        if (!line.startsWith(QLatin1String("DEVCALSTD")))
            continue;
        for (auto name = names.begin(); name != names.end(); ++name) {
            if (line.contains(name.value(), Qt::CaseInsensitive))
                return name.key();
        }
    }
    return CalibrationStandard_Unknown;
}

// --- Fields

bool CGATSFile::readCGATSFormatHeader(CGATSHeaderInfo& header) const {
    const auto begin = std::find_if(_headerLines.begin(), _headerLines.end(), [](const QString& line) {
        return line.startsWith(QLatin1String("BEGIN_DATA_FORMAT"));
    });
    // The keyword needs at least one line after it, otherwise there is no field list to read.
    if (begin == _headerLines.end() || begin + 1 == _headerLines.end())
        return false;
    QStringList names;
    int end = -1;
    // Starts at the keyword's own line, so names that follow it there are read too, and the list
    // may run over several lines.
    for (auto line = begin; line != _headerLines.end() && end < 0; ++line) {
        // What follows a # is a remark and would otherwise be counted as field names.
        const QStringList words = wordsOf(line->section('#', 0, 0));
        end = words.indexOf(QStringLiteral("END_DATA_FORMAT"));
        // Without the end keyword, end is -1 and mid() takes all words of the line; with it, only
        // the words before it.
        names += words.mid(0, end);
    }
    if (end < 0)
        return false;
    // Drops BEGIN_DATA_FORMAT itself. From here on the index of a name is the column of its cell
    // in a data row, so nothing else may be removed or reordered.
    const Fields fields(names.mid(1));

    CGATSColumns& columns = header.columns;
    columns.count = fields.count();
    columns.sampleId = fields.find({"SampleID", "SAMPLE_ID"}, Qt::CaseInsensitive);
    columns.sampleName =
        fields.find({"SAMPLE_NAME", "SampleName", "SAMPLE_N", "SAMPLE_LOC", "SAMPLE-LOC"}, Qt::CaseInsensitive);
    columns.XYZ = fields.findAll({"XYZ_X", "XYZ_Y", "XYZ_Z"});
    columns.Yxy = fields.findAll({"XYY_CAPY", "XYY_X", "XYY_Y"});
    // Our own files all hold Y, x and y in this order; those of earlier releases under the names of x, y and Y.
    if (headerLine(QLatin1String("ORIGINATOR")).contains(QLatin1String("Chromaforge")))
        std::ranges::sort(columns.Yxy);
    columns.Lab = fields.findAll({"LAB_L", "LAB_A", "LAB_B"}, Qt::CaseInsensitive);
    // Shares the column LAB_L with Lab, so a file with L, a, b, C and h has both groups.
    columns.Lch = fields.findAll({"LAB_L", "LAB_C", "LAB_H"}, Qt::CaseInsensitive);
    // The standard range goes first, so a file that has both of its ends is read with it even if
    // the short range would fit too.
    columns.spectrum = fields.findSpectrum(YKCT::standardRange);
    if (columns.spectrum.isEmpty()) {
        columns.spectrum = fields.findSpectrum(CGATSShortRange);
        // Becomes false when the short range was found. addMeasurement chooses the range of a
        // spectrum by this flag, so it must agree with the columns stored here.
        header.spectrum380To730 = columns.spectrum.isEmpty();
    }
    readDeviceFields(fields, header);

    header.hasSampleId = columns.sampleId >= 0;
    header.hasSampleName = columns.sampleName >= 0;
    header.hasXYZ = !columns.XYZ.isEmpty();
    header.hasxyY = !columns.Yxy.isEmpty();
    header.hasLab = !columns.Lab.isEmpty();
    header.hasLch = !columns.Lch.isEmpty();
    header.hasSpectrum = !columns.spectrum.isEmpty();
    // Deviations and densities count as present only with all four of their fields.
    header.hasStdDev = !fields.findAll({"STDEV_X", "STDEV_Y", "STDEV_Z", "STDEV_DE"}).isEmpty();
    header.hasDensity = !fields.findAll({"D_VIS", "D_RED", "D_GREEN", "D_BLUE"}).isEmpty();
    header.hasDensityType = fields.find({"D_TYPE"}) >= 0;
    return true;
}

int CGATSFile::countDataColumns(const CGATSHeaderInfo& header) {
    const CGATSColumns& columns = header.columns;
    // Lab and Lch list the same lightness column, which must be counted once. Sample ID, name,
    // RGB, Lab and Lch make 1 + 1 + 3 + 3 + 3 - 1 = 10 columns.
    const int sharedLightness = header.hasLab && header.hasLch;
    return header.hasSampleId + header.hasSampleName + columns.device.size() + columns.XYZ.size() + columns.Yxy.size() +
           columns.Lab.size() + columns.Lch.size() - sharedLightness + columns.spectrum.size() + 4 * header.hasDensity +
           header.hasDensityType;
}

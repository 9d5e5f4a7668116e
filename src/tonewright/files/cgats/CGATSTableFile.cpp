/*
 * Writes charts and measurements as tab separated CGATS tables, and turns the data lines of such
 * tables back into patches. For writing, save() lets a Writer build the whole table in memory,
 * first the field names and then a line for each patch, and touches the file only when that has
 * worked. The two steps share no list of columns: a field added to one needs its values at the
 * same place in the other. Reading goes by the columns that the header named, brings XYZ and
 * spectra to fractions and then adds the target and measured colours.
 */
#include "files/cgats/CGATSTableFile.h"

#include "colour/DensityColorValue.h"
#include "colour/LabColorValue.h"
#include "colour/LchColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/PrintedTarget.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"
#include "desktop/Utilities.h"
#include "engine/EngineCall.h"
#include "files/DeviceColour.h"
#include "files/cgats/CGATSText.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/TestChartInfo.h"

#include <QFileInfo>
#include <QRegularExpression>

#include <charconv>
#include <cmath>

using namespace YKCT;

namespace {

// The one way in which the Writer fails: the exception drops the half-built table. The text
// follows the word "no", so it has to name the missing thing.
void require(bool isThere, const char* what) {
    if (!isThere)
        throw Exception(Exception::Failure, QStringLiteral("CGATS file not written: no %1.").arg(what));
}

// A1 is the first patch; beyond Z the letters begin again, with a number before them.
QString locationCode(const PatchLocation& place, int columns) {
    // With 30 columns to a page, column 57 is column 27 of its page and row 4 is the fifth: the
    // code is "2B5". The number of columns must not be 0, which the caller makes sure of.
    const int column = place.column % columns;
    return (column >= 26 ? QString::number(column / 26 + 1) : QString()) + QChar('A' + column % 26) +
           QString::number(place.row + 1);
}

} // namespace

// --- Writing

// The fields and the data lines of one file. Throws when a patch lacks what the options ask for.
class CGATSTableFile::Writer {
public:
    // Keeps a reference to the file's options, so a Writer must not outlive the file object or see
    // its options change.
    Writer(const CGATSTableFile& file, const TestChartInfo& chart, eIlluminationMode condition)
        : _options(file._options)
        , _names(file._names)
        , _patches(chart.getTestChartPatches())
        , _columns(chart.getNumberColumns())
        , _inks(chart.colorSpace)
        , _condition(condition) {
        // Has to be the first check, as the lines below rely on there being a first patch.
        require(!_patches.isEmpty(), "patches");
        // The first patch fixes the number of inks. Where inks aren't wanted, _channels stays 0
        // and no ink field gets into the header.
        if (_options.writeInkColorValues)
            _channels = deviceValues(_patches.first()).size();
        if (_options.writeDensity)
            findPaperDensities();
    }

    // For one call only: both steps append to _text, so a second call would add another table to
    // the first.
    QByteArray table() {
        writeCGATSFieldHeader();
        writeCGATSFieldData();
        return _text;
    }

private:
    // The order of these calls is the order of the columns, which writeCGATSFieldData() has to
    // follow.
    void writeCGATSFieldHeader() {
        QByteArrayList names;
        const auto add = [&](bool isWanted, const QByteArrayList& group) {
            names += isWanted ? group : QByteArrayList();
        };
        add(_options.writeSampleID, {_names.sampleId});
        add(_options.writeSAMPLE_NAME, {"SAMPLE_NAME"});
        add(_channels == 3, {"RGB_R", "RGB_G", "RGB_B"});
        add(_channels == 4, {"CMYK_C", "CMYK_M", "CMYK_Y", "CMYK_K"});
        // Five inks give 5CLR_1 to 5CLR_5. For three or four the loop adds nothing, as they have
        // names of their own above.
        for (int ink = 1; ink <= _channels; ++ink)
            add(_channels > 4, {QByteArray::number(_channels) + "CLR_" + QByteArray::number(ink)});
        add(_options.writeXYZ, {"XYZ_X", "XYZ_Y", "XYZ_Z"});
        // Y first: earlier releases take the three cells in that order, whatever their names.
        add(_options.writexyY, {"XYY_CAPY", "XYY_X", "XYY_Y"});
        // Both notations share one lightness column. With both wanted the fields run L, a, b, C,
        // h; with L*C*h alone they run L, C, h.
        add(_options.writeLab || _options.writeLch, {"LAB_L"});
        add(_options.writeLab, {"LAB_A", "LAB_B"});
        add(_options.writeLch, {"LAB_C", "LAB_H"});
        // The short range gives 31 fields, from 400 to 700. Steps of 10 are exact in a double, so
        // the last wavelength isn't lost to rounding.
        for (double nm = range().first; nm <= range().last; nm += range().interval)
            add(_options.writeSpectrum, {_names.wavelengthPrefix + QByteArray::number(nm)});
        add(_options.writeDensity && hasOneDensity(), {_densityKind == YK_DENSITY_TYPE1 ? "D_TYPE_1" : "D_TYPE_2"});
        add(_options.writeDensity && !hasOneDensity(), {"D_VIS", "D_RED", "D_GREEN", "D_BLUE"});
        require(!names.isEmpty(), "fields");

        // The names end in a tab before the line's end, just as the data lines do.
        _text += "\nNUMBER_OF_FIELDS\t" + QByteArray::number(names.size()) + "\nBEGIN_DATA_FORMAT\n" +
                 names.join('\t') + "\t\nEND_DATA_FORMAT\n\n";
    }

    void writeCGATSFieldData() {
        _text += "NUMBER_OF_SETS\t" + QByteArray::number(_patches.size()) + "\nBEGIN_DATA";
        int position = 0;
        for (const Patch& patch : _patches) {
            _text += '\n';
            writeIdentity(patch, ++position);
            if (_options.writeInkColorValues) {
                const QVector<double> values = deviceValues(patch);
                // A patch with another number of inks would shift the values after them into the
                // wrong columns.
                require(values.size() == _channels, "common colour space");
                writeNumbers(values, 8, 2);
            }
            writeColorimetry(patch);
            if (_options.writeSpectrum)
                writeSpectrum(spectrumOf(patch));
            if (_options.writeDensity)
                writeDensities(spectrumOf(patch));
        }
        _text += "\nEND_DATA\n";
    }

    void writeIdentity(const Patch& patch, int position) {
        const PatchLocation& place = patch.location();
        // A patch without an ID of its own gets its position in the chart, counted from 1.
        if (_options.writeSampleID)
            _text += QByteArray::number(place.sampleID > 0 ? place.sampleID : position) + '\t';
        if (!_options.writeSAMPLE_NAME)
            return;
        // "Dark  red " becomes "Dark_red" and stays one cell. An empty name becomes "-", which
        // asOneValue() puts in quotes, so that the column is filled in each line.
        const QString name = place.sampleName.simplified().replace(' ', '_');
        const bool hasCode = _options.writeSAMPLE_NAMELocationCode && isLocated(patch) && _columns > 0;
        _text += (hasCode ? locationCode(place, _columns) : asOneValue(name.isEmpty() ? "-" : name)).toUtf8() + '\t';
    }

    // All for the light that the header names.
    void writeColorimetry(const Patch& patch) {
        // Five decimals for fractions and three for percent are the same precision: 0.12345 and
        // 12.345.
        if (_options.writeXYZ)
            writeNumbers(xyzOf(patch).coordinates(), 8, _options.use0_1Scale ? 5 : 3, scale());
        if (_options.writexyY) {
            YxyColorValue Yxy;
            require(xyzOf(patch).convertTo(Yxy), "xyY value");
            writeNumbers(Yxy.coordinates(), 8, 5);
        }
        if (_options.writeLab)
            writeNumbers(labOf(patch).coordinates(), 8, 2);
        if (_options.writeLch) {
            LchColorValue Lch;
            require(labOf(patch).convertTo(Lch), "L*C*h value");
            // Lightness is already in the line if L*a*b* was written. Otherwise it goes in with
            // six significant digits and no padding, so 50.1234567 is written as 50.1235.
            if (!_options.writeLab)
                writeNumber(Lch.L(), 0, 6, std::chars_format::general);
            writeNumbers({Lch.c(), Lch.h()}, 8, 2);
        }
    }

    void writeSpectrum(const SpectralColorValue& spectrum) {
        QVector<double> samples;
        // Spectra in other steps are refused and not interpolated. The count is compared because
        // each wavelength named in the header needs a value.
        require(spectrum.range().interval == range().interval && spectrum.coordinates(range(), samples) &&
                    samples.size() == range().count,
                "spectrum in steps of 10 nm");
        writeNumbers(samples, 10, 4, scale());
    }

    // Visual density and the single density of the narrow band types are both read through blue().
    // The four fields are thus written as visual, red and green here, and the shared last line
    // adds blue.
    void writeDensities(const SpectralColorValue& spectrum) {
        DensityColorValue visual(YK_DENSITY_VISUAL), density(_densityKind);
        require(spectrum.convertTo(visual) && spectrum.convertTo(density), "density");
        if (!hasOneDensity()) {
            writeNumbers(
                {visual.blue() - _paperVisual.blue(), density.red() - _paper.red(), density.green() - _paper.green()},
                8, 2);
        }
        writeNumber(density.blue() - _paper.blue(), 8, 2);
    }

    void writeNumbers(const QVector<double>& values, int width, int decimals, double factor = 1.0) {
        for (const double value : values)
            writeNumber(value * factor, width, decimals);
    }

    // Numbers are set to the right within the width: 12.5 with width 8 and two decimals becomes
    // three blanks and "12.50". Longer ones aren't cut, since the tab parts the cells.
    void writeNumber(double value, int width, int precision, std::chars_format format = std::chars_format::fixed) {
        char digits[32];
        const auto [end, error] = std::to_chars(digits, std::end(digits), value, format, precision);
        // to_chars() writes "nan" or "inf" without an error, hence the test of the value itself.
        // The error covers numbers that don't fit into the 32 characters.
        require(std::isfinite(value) && error == std::errc(), "number for a value");
        if (!_options.usePeriodSeparator)
            std::replace(digits, end, '.', ',');
        const int length = int(end - digits);
        _text.append(std::max(width - length, 0), ' ').append(digits, length).append('\t');
    }

    // --- What the patches have

    QVector<double> deviceValues(const Patch& patch) const {
        QVector<double> inks = printedInks(patch, _inks);
        require(!inks.isEmpty(), "device values");
        return inks;
    }

    // Null means that the patch lacks this condition or this kind of value. spectrumOf() then
    // fails, while labOf() falls back on the spectrum.
    ColorValue* measured(const Patch& patch, YKColorSpace space) const {
        MeasuredColorValue* measurement = nullptr;
        ColorValue* value = nullptr;
        return patch.measuredColor(_condition, measurement) && measurement->colorValue(space, value) ? value : nullptr;
    }

    const SpectralColorValue& spectrumOf(const Patch& patch) const {
        ColorValue* const value = measured(patch, YK_SPECTRAL);
        SpectralColorValue* spectrum = nullptr;
        require(value && value->toSpectral(spectrum), "measured spectrum");
        return *spectrum;
    }

    // A measured value is for one light, a spectrum tells the colour under each.
    LabColorValue labOf(const Patch& patch) const {
        ColorValue* const value = measured(patch, YK_LAB);
        LabColorValue* given = nullptr;
        // Values measured for D50 are of no use when the options ask for D65; the patch then needs
        // a spectrum, or the export fails.
        if (value && value->toLab(given) && given->illuminant() == _options.illuminant &&
            given->observer() == _options.observer)
            return *given;
        LabColorValue lab;
        require(spectrumOf(patch).convertTo(lab, _options.illuminant, _options.observer), "L*a*b* value");
        return lab;
    }

    // The engine turns L*a*b* into XYZ against its own white. How the light's differs, the colour 1, 1, 1 shows.
    XYZColorValue xyzOf(const Patch& patch) const {
        LabColorValue lab = labOf(patch), one;
        XYZColorValue XYZ, scale;
        require(lab.convertTo(XYZ) && XYZColorValue(1, 1, 1).convertTo(one, lab.illuminant(), lab.observer()) &&
                    one.convertTo(scale),
                "XYZ value");
        // If 1, 1, 1 came back with an X of 0.96, an X of 0.48 would be written as 0.5. Where both
        // whites agree, the divisors are 1.
        return {XYZ.X() / scale.X(), XYZ.Y() / scale.Y(), XYZ.Z() / scale.Z()};
    }

    void findPaperDensities() {
        const QString status = ChromaforgeSettings::getInstance()->getSelectedDensityType();
        // A status in the settings that isn't in the list counts as Status T.
        _densityKind = DensityOffsetTypes::convertToYKType(
            DensityOffsetTypes::getDensityOffsetTypeString().key(status, DensityOffsetType_StatusT));
        // Zero densities of the chosen kind. Unless the paper is to be subtracted they stay that
        // way, and the differences in writeDensities() change nothing.
        _paper = DensityColorValue(0.0, 0.0, 0.0, _densityKind);
        if (!_options.writeMinusPaper)
            return;
        QList<Patch> patches = _patches;
        Patch paper;
        require(Utilities::findPaperPatch(paper, patches) && Utilities::getPaperDensity(paper, _condition, _paper) &&
                    Utilities::getPaperDensity(paper, _condition, _paperVisual),
                "density of the paper");
    }

    bool hasOneDensity() const { return _densityKind == YK_DENSITY_TYPE1 || _densityKind == YK_DENSITY_TYPE2; }
    const SpectralRange& range() const { return _options.use380_730Range ? standardRange : CGATSShortRange; }
    double scale() const { return _options.use0_1Scale ? 1.0 : 100.0; }

    const CGATSOptionsInfo& _options;
    const FieldNames _names;
    const QList<Patch> _patches;
    const int _columns; // of a page
    const TestChartColorSpace _inks;
    const eIlluminationMode _condition;
    int _channels = 0;
    YKColorSpace _densityKind = YK_DENSITY_T;
    DensityColorValue _paper{0.0, 0.0, 0.0, YK_DENSITY_T};
    DensityColorValue _paperVisual{0.0, 0.0, 0.0, YK_DENSITY_VISUAL};
    QByteArray _text;
};

QString CGATSTableFile::measurementPath(const QString& path, eIlluminationMode condition) {
    // Only an ending of three characters is taken for an extension: "chart.cie" is cut to "chart",
    // while "chart.v2" keeps its ending and gets .txt after it.
    constexpr int extensionLength = 3;
    const bool hasExtension = QFileInfo(path).suffix().size() == extensionLength;
    QString base = hasExtension ? path.chopped(extensionLength + 1) : path;
    for (const QString& suffix : mconFileSuffix()) // the user has chosen one of these files
        if (base.endsWith(suffix)) {
            base.chop(suffix.size());
            break;
        }
    return base + mconFileSuffix().value(condition) + ".txt";
}

bool CGATSTableFile::saveCGATSMeasurements(const QString& path, const TestChartInfo& chart,
                                           eIlluminationMode condition) {
    // The descriptor comes from the path as it was given, before the suffix of the condition is
    // changed.
    return save(measurementPath(path, condition), QFileInfo(path).completeBaseName(), chart, condition);
}

bool CGATSTableFile::saveDeviceValues(const QString& path, const TestChartInfo& chart) {
    // Clears the choices in the object itself, where they stay cleared after the call. Left on,
    // they would make the Writer fail on a chart without measurements.
    for (bool* const field : {&_options.writeXYZ, &_options.writexyY, &_options.writeLab, &_options.writeLch,
                              &_options.writeSpectrum, &_options.writeDensity, &_options.writeMinusPaper})
        *field = false;
    return save(path, QFileInfo(path).completeBaseName(), chart, IlluminationMode_Unset);
}

bool CGATSTableFile::save(const QString& path, const QString& descriptor, const TestChartInfo& chart,
                          eIlluminationMode condition) {
    // The table is complete before the file is replaced, so a patch that lacks a value leaves an
    // existing file as it was.
    QByteArray table;
    if (!completed(QStringLiteral("Unknown error in writeCGATSFieldData("),
                   [&] { table = Writer(*this, chart, condition).table(); }))
        return false;
    return FileUtility::replaceFile(path, header(descriptor, chart, condition).toUtf8() + table) ==
               FileUtility::Replaced ||
           Logger::general().fail(QStringLiteral("Unable to write to file: %1").arg(path));
}

QString CGATSTableFile::keywordLine(const char* keyword, const QString& value) {
    // The brackets matter: keyword + '\t' on its own would move the pointer by nine characters and
    // not join any text.
    return keyword + ('\t' + quoted(value) + '\n');
}

// Few programs read a quote or a line's end within quotes.
QString CGATSTableFile::quoted(QString text) {
    return '"' + text.replace('"', '\'').replace('\n', ' ').replace('\r', ' ') + '"';
}

QString CGATSTableFile::instrumentLine(const QString& instrument, const TestChartInfo& chart) {
    return keywordLine("INSTRUMENTATION",
                       instrument + " ; Serial number " + QString::number(chart.getMeasurementDeviceSerialNumber()));
}

QString CGATSTableFile::asOneValue(const QString& text) {
    // Blanks, letters outside ASCII, what begins a comment or a text, the format's own words, and what would be read as
    // a number and come back as another text: "-", "007", "1.50"
    static const QRegularExpression needsQuotes(
        QStringLiteral(R"([^!-~]|[#"']|^(?i)((BEGIN|END)_DATA|KEYWORD$|DATA_FORMAT_IDENTIFIER$|[.$]INCLUDE$))"
                       R"(|^([-+.]|0[\dxb]|\d+[.e]|\d{10}))"));
    // "12" stays bare, "007" and "1.50" get quotes. So does a whole number of ten digits or more,
    // while one of nine stays bare.
    return text.contains(needsQuotes) ? quoted(text) : text;
}

bool CGATSTableFile::isLocated(const Patch& patch) {
    // A row or column below 0 would give locationCode() a sign before the first letter or no
    // proper row.
    const PatchLocation& place = patch.location();
    return place.page != -1 && place.row >= 0 && place.column >= 0;
}

// --- Reading

bool CGATSTableFile::readLocationCode(const QString& code, PatchLocation& location) {
    static const QRegularExpression form(QStringLiteral("^([0-9]{0,5})([A-Z])([0-9]{1,9})$"));
    const QRegularExpressionMatch parts = form.match(code);
    if (!parts.hasMatch())
        return false;
    // Counts from 1, where locationCode() starts from 0: "2B5" gives column 28 and row 5. Without
    // a number in front the difference is -1, which the maximum lifts to 0, so "B5" is column 2.
    // The page is left alone.
    const int alphabetsBefore = std::max(parts.capturedView(1).toInt() - 1, 0);
    location.column = 26 * alphabetsBefore + parts.capturedView(2).front().unicode() - 'A' + 1;
    location.row = parts.capturedView(3).toInt();
    return true;
}

bool CGATSTableFile::processFieldData(const CGATSCells& cells, const CGATSHeaderInfo& header, Patch& patch) {
    const CGATSColumns& columns = header.columns;
    // Stricter than for the IT8 references: a cell too many is refused as well, since it could
    // mean that the columns have shifted.
    if (cells.count() != columns.count)
        return false;
    // A header that counts its fields must agree with the names it lists and with the columns made
    // out from them; -1 means that it gives no count.
    if (header.numberOfFields != -1 &&
        (header.numberOfFields != columns.count || header.numberOfFields != countDataColumns(header)))
        return false;

    QVector<double> device;
    Readings readings;
    const auto read = [&](const QVector<int>& group, QVector<double>& values) {
        return cells.numbers(group, CGATSCells::PeriodOrComma, values);
    };
    // The groups are read before the patch is touched, so a cell that isn't a number leaves it
    // unchanged.
    if (!read(columns.device, device) || !read(columns.XYZ, readings.XYZ) || !read(columns.Yxy, readings.Yxy) ||
        !read(columns.Lab, readings.Lab) || !read(columns.Lch, readings.Lch) ||
        !read(columns.spectrum, readings.spectrum))
        return false;
    // Device values on another scale would be printed and profiled as other colours.
    constexpr double rounding = 0.5;
    // Three values are taken as RGB up to 255, other numbers of inks as percent. With the margin
    // 255.4 still passes and 256 doesn't.
    const double full = device.size() == 3 ? 255 : 100;
    if (std::ranges::any_of(device, [=](double value) { return value < -rounding || value > full + rounding; }))
        return false;
    // The scales must see the numbers as the file has them, thus before the factors are applied.
    // Of xyY only the Y is noted, as x and y are the same on either scale.
    _xyzScale.note(readings.XYZ.isEmpty() ? readings.Yxy.mid(0, 1) : readings.XYZ);
    _spectralScale.note(readings.spectrum);
    for (double& value : readings.XYZ)
        value *= _xyzToFractions;
    // For the same reason only Y is converted: with a factor of 0.01, 41.2 becomes 0.412.
    if (!readings.Yxy.isEmpty())
        readings.Yxy.first() *= _xyzToFractions;
    for (double& value : readings.spectrum)
        value *= _spectralToFractions;

    readIdentity(cells, header, patch);
    return (!header.hasDeviceValues || patch.addTargetColor(makeDeviceColour(device).release())) &&
           addMeasurement(readings, header, patch);
}

bool CGATSTableFile::addLab(const Readings& readings, const CGATSHeaderInfo& header, Patch& patch) {
    auto lab = std::make_unique<LabColorValue>();
    const auto isGiven = [&] {
        // The first kind that the header names is used and the others are ignored. L*a*b* and
        // L*C*h are taken as they stand, while XYZ and xyY are converted for D50 and 2 degrees.
        if (header.hasLab)
            return lab->setCoordinates(readings.Lab);
        if (header.hasLch)
            return LchColorValue(readings.Lch).convertTo(*lab);
        if (header.hasXYZ)
            return XYZColorValue(readings.XYZ).convertTo(*lab, YK_ILLUMINANT_D50, 0);
        // A y of 0 would be a divisor in the conversion, so such a patch keeps the value that lab
        // was made with.
        const bool isBlack = readings.Yxy.last() <= 0; // which has no chromaticity
        return isBlack || YxyColorValue(readings.Yxy).convertTo(*lab, YK_ILLUMINANT_D50, 0);
    };
    // Tested before isGiven() runs, whose last branch needs xyY values to be there. A line without
    // colour columns is accepted and adds nothing.
    const bool hasAny = header.hasLab || header.hasLch || header.hasXYZ || header.hasxyY;
    return !hasAny || (isGiven() && patch.setMeasuredColor(header.measurementCondition, lab.release()));
}

/*
 * Writes the header of this dialect and turns what its data lines say into places and colours. On
 * saving, header() joins the lines of its helpers, which leave out what the options, the device or
 * the chart don't call for. On loading, location codes have to arrive in the order of the lines,
 * because the page comes from a counter that the base class resets before each reading.
 */
#include "files/cgats/CGATSChromaforgeFile.h"

#include "colour/DeviceCalibrationStandards.h"
#include "colour/SpectralColorValue.h"
#include "colour/YxyColorValue.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Logger.h"
#include "records/TestChartInfo.h"

#include <QDateTime>

using namespace YKCT;

namespace {

struct Light {
    const char* source = "";
    const char* filter = "";
};

Light lightOf(eIlluminationMode condition) {
    switch (condition) {
    case IlluminationMode_M0:
        return {"MeasurementCondition=M0\tFilter=no", "no"};
    case IlluminationMode_M1:
        return {"MeasurementCondition=M1\tFilter=D50", "D50"};
    case IlluminationMode_M2:
        return {"MeasurementCondition=M2\tFilter=UVcut", "UV"};
    default:
        return {};
    }
}

// The range relies on the order of the enumerators: a device added between Feedra and Feedra2XL
// counts as one with filters.
bool hasChoiceOfFilters(MeasurementDevice device) {
    return device == MeasurementDevice_Sondor2 || device == MeasurementDevice_Gantrel2 ||
           (device >= MeasurementDevice_Feedra && device <= MeasurementDevice_Feedra2XL);
}

} // namespace

// --- Writing

bool CGATSChromaforgeFile::saveCGATSTestChart(const QString& path, const TestChartInfo& chart) {
    return saveDeviceValues(path, chart);
}

QString CGATSChromaforgeFile::header(const QString& descriptor, const TestChartInfo& chart,
                                     eIlluminationMode condition) const {
    // The version comes first, with a blank line after it. The time is local and carries no
    // offset.
    return "CGATS.17\n\n" + keywordLine("ORIGINATOR", "Chromaforge - Corvane, Inc.") +
           instrumentLine(chart.measurementDeviceString(), chart) + keywordLine("DESCRIPTOR", descriptor) +
           measurementLines(chart, condition) + saveCalibration(chart.measurementCalibration) +
           keywordLine("CREATED\t", QDateTime::currentDateTime().toString(Qt::ISODate)) + extraInkLines(chart);
}

QString CGATSChromaforgeFile::measurementLines(const TestChartInfo& chart, eIlluminationMode condition) const {
    QString lines;
    const auto add = [&](bool isWanted, const char* keyword, const QString& value) {
        if (isWanted)
            lines += keywordLine(keyword, value);
    };
    // Illuminant and observer matter only to computed colours, so a file of nothing but spectra
    // names neither.
    const bool hasColors = _options.writeLab || _options.writeLch || _options.writeXYZ || _options.writexyY;
    const QString illuminant = standardIllumiantString(_options.illuminant);
    const QString degrees = _options.observer == 0 ? "2" : "10";
    add(condition != IlluminationMode_Unset, "MEASUREMENT_SOURCE", lightOf(condition).source);
    add(hasColors, "ILLUMINATION_NAME", illuminant);
    add(hasColors, "OBSERVER_ANGLE", degrees);
    add(hasChoiceOfFilters(chart.getMeasurementDevice()), "FILTER", lightOf(condition).filter);
    // The keyword is written twice, and the word before the comma tells the two apart: with D50
    // and observer 0 the values begin with ILLUMINANT and OBSERVER and end in D50 and 2 degree.
    add(hasColors, "WEIGHTING_FUNCTION", QStringLiteral("ILLUMINANT,\t%1").arg(illuminant));
    add(hasColors, "WEIGHTING_FUNCTION", QStringLiteral("OBSERVER,\t%1 degree").arg(degrees));
    add(_options.writeDensity, "DENSITY_FILTER_STANDARD", ChromaforgeSettings::getInstance()->getSelectedDensityType());
    add(_options.writeDensity, "DENSITY_WHITE_REFERENCE",
        _options.writeMinusPaper ? "Relative white" : "Absolute white");
    return lines;
}

QString CGATSChromaforgeFile::saveCalibration(eDeviceCalibrationStandard standard) {
    const auto& names = DeviceCalibrationStandards::getCalibrationDisplayMap(DevCalStringFormat_Short);
    if (names.contains(standard))
        return keywordLine("KEYWORD", "DEVCALSTD") + keywordLine("DEVCALSTD", names[standard]);
    // The header is still written, only without the two lines about the calibration.
    Logger::general().fail(
        QStringLiteral("Unsupported calibration %1 not written to CGATS output file.").arg(standard));
    return {};
}

QString CGATSChromaforgeFile::extraInkLines(const TestChartInfo& chart) {
    QString lines;
    // The distance from CMYK in the enumeration is the number of extra inks: two places after it
    // gives PLUS_1_COLOR and PLUS_2_COLOR, while CMYK itself and whatever stands before it give no
    // line.
    for (int ink = 1; ink <= chart.colorSpace - TestChartColorSpace_CMYK; ++ink) {
        lines += QStringLiteral("PLUS_%1_COLOR\t").arg(ink) +
                 asOneValue(TestChartInfo::buildPlusNAttributeString(chart.getPlusNColor(ink))) + '\n';
    }
    return lines.isEmpty() ? lines : lines + '\n';
}

QString CGATSChromaforgeFile::standardIllumiantString(YKIlluminantType illuminant) {
    // The position is the value of the enumerator, so 1 gives D50 and 7 gives A. The order here
    // must follow YKIlluminantType.
    static const QStringList names{
        "Custom", "D50", "D55", "D65", "D75", "Daylight", "Tungsten", "A",  "StudioTungsten", "E", "F1",
        "F2",     "F3",  "F7",  "F8",  "F9",  "F10",      "F11",      "F12"};
    return names.value(illuminant);
}

// --- Reading

// Each page begins with A1.
bool CGATSChromaforgeFile::getPatchLocation(const QString& code, PatchLocation& location) {
    if (!readLocationCode(code, location))
        return false;
    // The codes A1, A2, A1 get the pages 1, 1 and 2. Patches ahead of the first A1 get page 0,
    // which makes separatePages() number the pages anew.
    if (code == QLatin1String("A1"))
        ++_pageCounter;
    location.page = _pageCounter;
    return true;
}

// The spectrum where there is one, else L*a*b*. Chromaticities stay beside it.
bool CGATSChromaforgeFile::addMeasurement(const Readings& readings, const CGATSHeaderInfo& header, Patch& patch) const {
    const auto add = [&](auto value) { return patch.addMeasuredColor(header.measurementCondition, value.release()); };
    if (header.hasSpectrum) {
        // A copy, as the readings are const and the samples may be cut or extended.
        QVector<double> samples = readings.spectrum;
        int first = int(CGATSShortRange.first), last = int(CGATSShortRange.last);
        if (!header.spectrum380To730)
            stardardizeSpectralValues(first, last, samples);
        return add(std::make_unique<SpectralColorValue>(samples, header.calibrationStandard));
    }
    // Yxy is set only when the file has no other kind of colour, and after addLab() has succeeded
    // for the same condition.
    const bool hasOnlyYxy = header.hasxyY && !header.hasLab && !header.hasLch && !header.hasXYZ;
    return addLab(readings, header, patch) &&
           (!hasOnlyYxy || patch.setMeasuredColor(header.measurementCondition, new YxyColorValue(readings.Yxy)));
}

/*
 * Writes test charts with the header lines of the Gamutsmith5 dialect and turns the readings of
 * such files into measured colours. For saving, the first patch settles whether sample names are
 * written, and then the device values go out through the base class. For reading, each row must
 * pass a check on the field count, and its readings become a spectrum or, failing that, L*a*b*
 * with what stands beside it. The spectral form also looks through the header lines after loading
 * to tell two kinds of scanner targets from ordinary files.
 */
#include "files/cgats/CGATSGamutsmith5File.h"

#include "colour/LchColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/TestChartInfo.h"

#include <QDateTime>

using namespace YKCT;

namespace {

// As that program calls them.
QString instrumentName(MeasurementDevice device) {
    switch (device) {
    case MeasurementDevice_Sondor:
        return QStringLiteral("oculon");
    case MeasurementDevice_Sondor2:
        return MeasurementDevices::getMeasurementDevicesForPrinter(WorkflowType_Unknown).value(device);
    case MeasurementDevice_Gantrel:
        return QStringLiteral("Oculon Gantrel");
    // The four models share one name, so a file does not tell them apart.
    // readCGATSMeasurementDevice knows this name as MeasurementDevice_Feedra.
    case MeasurementDevice_Feedra:
    case MeasurementDevice_FeedraXL:
    case MeasurementDevice_Feedra2:
    case MeasurementDevice_Feedra2XL:
        return QStringLiteral("Oculon Feedra");
    default:
        return QStringLiteral("Unknown");
    }
}

// The condition is the index into the list, so the words must keep the order of M0, M1 and M2.
// They are also the ones sourceSigns looks for when reading. A condition outside the list gives an
// empty text.
QString measurementSource(eIlluminationMode condition) {
    const QString filter = QStringList{"no", "D50", "UVcut"}.value(condition);
    return filter.isEmpty() ? filter
                            : QStringLiteral("Illumination=D50\tObserverAngle=2°\tWhiteBase=Abs\tFilter=") + filter;
}

} // namespace

// --- Writing

bool CGATSGamutsmith5File::saveCGATSTestChart(const QString& path, const TestChartInfo& chart) {
    const QList<Patch> patches = chart.getTestChartPatches();
    // An empty chart becomes an empty file and ends here, because the code below and header() take
    // the first patch without asking.
    if (patches.isEmpty()) {
        return FileUtility::replaceFile(path, {}) == FileUtility::Replaced ||
               Logger::general().fail(QStringLiteral("Unable to write to file: %1").arg(path));
    }
    // The first patch speaks for the whole chart. The option has to be set before saveDeviceValues
    // writes the table.
    _options.writeSAMPLE_NAME = isLocated(patches.first());
    return saveDeviceValues(path, chart);
}

QString CGATSGamutsmith5File::header(const QString&, const TestChartInfo& chart, eIlluminationMode condition) const {
    const QDateTime now = QDateTime::currentDateTime();
    QString lines = QStringLiteral("VQZROWLENGTH\t%1\n").arg(chart.getNumberRows());
    // The C locale keeps the line the same whatever language the user has set.
    lines += keywordLine("CREATED", QLocale::c().toString(now, QStringLiteral("MM/dd/yyyy\t'#Time:'\thh:mm:ss")));
    // Left out for a single page, so the header reader then reports -1 strips.
    if (chart.getPageCount() > 1)
        lines += QStringLiteral("NumberOfStrips\t%1\n").arg(chart.getPageCount());
    lines += instrumentLine(instrumentName(chart.getMeasurementDevice()), chart);
    if (condition != IlluminationMode_Unset)
        lines += keywordLine("MEASUREMENT_SOURCE", measurementSource(condition));
    lines += keywordLine("ILLUMINATION_NAME", "D50") + keywordLine("OBSERVER_ANGLE", "2") +
             keywordLine("KEYWORD", "SampleID");
    // The same test as in saveCGATSTestChart, so the keyword is declared just when the option for
    // the names is on.
    if (isLocated(chart.getTestChartPatches().constFirst()))
        lines += keywordLine("KEYWORD", "SAMPLE_NAME");
    return lines;
}

// --- Reading

bool CGATSGamutsmith5File::processFieldData(const CGATSCells& cells, const CGATSHeaderInfo& header, Patch& patch) {
    // Without a readable NUMBER_OF_FIELDS the header holds -1, and each row is refused before its
    // cells are looked at.
    return header.numberOfFields != -1 && CGATSTableFile::processFieldData(cells, header, patch);
}

bool CGATSGamutsmith5File::getPatchLocation(const QString& code, PatchLocation& location) {
    // Set before the code is read, so the page is 1 unless readLocationCode puts in another.
    location.page = 1;
    return readLocationCode(code, location);
}

// The spectrum where there is one, else L*a*b* and what else the file has in its place.
bool CGATSGamutsmith5File::addMeasurement(const Readings& readings, const CGATSHeaderInfo& header, Patch& patch) const {
    // release() hands the bare pointer over, so from this call on the patch has to answer for the
    // colour value.
    const auto add = [&](auto value) { return patch.setMeasuredColor(header.measurementCondition, value.release()); };
    // A spectrum goes alone: Lab, Lch, Yxy and XYZ columns in the same file are not stored.
    if (header.hasSpectrum) {
        return add(std::make_unique<SpectralColorValue>(
            readings.spectrum, header.spectrum380To730 ? standardRange : CGATSShortRange, header.calibrationStandard));
    }
    if (!addLab(readings, header, patch))
        return false;
    if (header.hasLch)
        return add(std::make_unique<LchColorValue>(readings.Lch));
    // Yxy and XYZ serve only where there is no Lab, and Yxy goes before XYZ. A file with both but
    // no Lab or Lch stores Yxy; one with Lab and XYZ stores no XYZ and still succeeds.
    if (header.hasxyY && !header.hasLab)
        return add(std::make_unique<YxyColorValue>(readings.Yxy));
    return !header.hasXYZ || header.hasLab || add(std::make_unique<XYZColorValue>(readings.XYZ));
}

CGATSLoadResult CGATSGamutsmith5SpectralFile::loadCGATSFile(const QString& path, QList<Patch>& patches) {
    // Comes before the loop because the header lines are filled while a file is read. The result
    // is returned unchanged, whatever the loop finds.
    const CGATSLoadResult result = loadReference(path, patches);
    for (const QString& line : std::as_const(_headerLines)) {
        if (!line.startsWith(QLatin1String("ORIGINATOR")))
            continue;
        if (line.contains(QLatin1String("Swatchbay24")))
            _formatCode = CGATSFormat_Swatchbay24;
        else if (line.contains(QLatin1String("SwatchbaySG")))
            _formatCode = CGATSFormat_SwatchbaySG;
    }
    return result;
}

/*
 * Converts between patches and lines of plain numbers. Reading takes two steps: read parses the
 * text and works out from the number of fields what the lines hold, then patchesOf cuts them up by
 * the options that read has filled in. write goes the other way and puts inks, Lab and spectrum in
 * the order that reading relies on. The has functions tell beforehand what a patch could
 * contribute. Lab is taken as measured or else computed from the spectrum.
 */
#include "printer/charts/TabDelimitedFile.h"

#include "colour/LabColorValue.h"
#include "colour/MeasuredColorValue.h"
#include "colour/PatchVec.h"
#include "colour/PrintedTarget.h"
#include "colour/SpectralColorValue.h"
#include "files/ReadingScale.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <QFileInfo>

#include <algorithm>
#include <cmath>

using namespace YKCT;

namespace {

// 380 to 730 nm in 36 samples makes steps of 10 nm.
constexpr int labFields = 3, spectrumFields = 36;
constexpr qint64 largestFile = 64 << 20; // a hundred thousand spectra

// Lines end in LF or CR LF; those of old files in CR, of which several in a row count as one.
QStringList linesOf(QString text) {
    // Takes off one LF at the end, as split would make an empty line of it, and read refuses a
    // line whose length differs from the first. The CR of a CR LF stays on the line until
    // simplified() drops it.
    text.chop(text.endsWith('\n'));
    return text.contains('\n') ? text.split('\n') : text.split('\r', Qt::SkipEmptyParts);
}

// Null when the patch has no reading for this light, or the reading has no value in this space.
ColorValue* measuredValue(const Patch& patch, eIlluminationMode light, YKColorSpace space) {
    MeasuredColorValue* measurement = nullptr;
    ColorValue* value = nullptr;
    return patch.measuredColor(light, measurement) && measurement->colorValue(space, value) ? value : nullptr;
}

QVector<double> spectrumOf(const Patch& patch, eIlluminationMode light) {
    const ColorValue* spectrum = measuredValue(patch, light, YK_SPECTRAL);
    return spectrum ? spectrum->coordinates() : QVector<double>();
}

// A measured Lab goes first; only without one is it computed from the spectrum for D50. Empty when
// neither works, which callers recognise by the size.
QVector<double> labOf(const Patch& patch, eIlluminationMode light) {
    if (const ColorValue* lab = measuredValue(patch, light, YK_LAB))
        return lab->coordinates();
    ColorValue* const value = measuredValue(patch, light, YK_SPECTRAL);
    SpectralColorValue* spectrum = nullptr;
    LabColorValue lab;
    return value && value->toSpectral(spectrum) && spectrum->convertTo(lab, YK_ILLUMINANT_D50, 0) ? lab.coordinates()
                                                                                                  : QVector<double>();
}

// As a default argument, the location is that of the call, so the log names the check in write
// that failed.
bool notWritten(const char* reason, const std::source_location& where = std::source_location::current()) {
    Logger::general().message(QString::fromLatin1(reason).arg(sourceLocation(where)));
    return false;
}

} // namespace

std::optional<TabDelimitedFile::Lines> TabDelimitedFile::read(const QString& path, TabDelimitedInfo& options) {
    QFile file(path);
    if (!QFileInfo(path).isFile() || file.size() > largestFile || !file.open(QFile::ReadOnly)) {
        Logger::general().fail(QStringLiteral("Unable to load file: %1").arg(path));
        return std::nullopt;
    }
    Lines lines;
    for (const QString& line : linesOf(QTextStream(&file).readAll())) {
        QVector<double> numbers;
        // simplified() makes one space of any run of tabs and spaces, so padded columns read well.
        // An empty field between two tabs vanishes too, and the line then comes out too short.
        for (const QString& field : line.simplified().split(' ', Qt::SkipEmptyParts)) {
            bool isNumber = false;
            const double number = field.toDouble(&isNumber);
            // Read as 0, a decimal comma would give another colour and a line of headings another patch.
            if (!isNumber || !std::isfinite(number))
                return std::nullopt;
            numbers += number;
        }
        // The layout is worked out from the first line alone, so all others must have its length.
        if (!lines.isEmpty() && numbers.size() != lines.first().size())
            return std::nullopt;
        lines += numbers;
    }
    const int inks = TestChartColorSpaces::getCoordinateCount(options.inkColorSpace);
    if (lines.isEmpty() || inks == 0)
        return std::nullopt;
    // With four inks, a line of 43 numbers leaves 39: at least 36, so there is a spectrum, and 39
    // % 36 = 3, so there is Lab too. The sum 3 + 36 matches. A rest of 5 sets neither flag and is
    // refused, while a rest of 0 means inks only.
    const int further = lines.first().size() - inks;
    // The first columns are always taken for inks here, even if the file was written without them.
    options.inkValues = true;
    options.spectrum = further >= spectrumFields;
    options.lab = further % spectrumFields == labFields;
    if (further != options.lab * labFields + options.spectrum * spectrumFields)
        return std::nullopt;
    return lines;
}

std::optional<PatchList_t> TabDelimitedFile::patchesOf(const Lines& lines, const TabDelimitedInfo& options,
                                                       eIlluminationMode condition) {
    const YKColorSpace space = TestChartColorSpaces::convertToYKColorSpace(options.inkColorSpace);
    const int inks = TestChartColorSpaces::getCoordinateCount(options.inkColorSpace);
    const int columns = columnsFor(lines.size());
    ReadingScale scale;
    // All spectra are noted before the first is converted, so the whole file is scaled alike, and
    // one impossible reading refuses all of it.
    for (const QVector<double>& numbers : lines)
        scale.note(options.spectrum ? numbers.mid(numbers.size() - spectrumFields) : QVector<double>());
    if (const auto reading = scale.impossible()) {
        Logger::general().fail(QStringLiteral("%1 can't be a reading.").arg(*reading));
        return std::nullopt;
    }
    PatchList_t patches;
    for (const QVector<double>& numbers : lines) {
        Patch patch;
        // The unique_ptr frees the value when the inks are refused; release() ends its ownership
        // as the patch is given the value.
        std::unique_ptr<ColorValue> target(ColorValue::colorValueFactory(space));
        if (!target || !target->setCoordinates(numbers.mid(0, inks)) || !patch.addTargetColor(target.release()))
            return std::nullopt;
        // Where a line has both, the spectrum says it all.
        if (options.spectrum) {
            // Counted from the end, the spectrum is found whether or not Lab stands before it.
            QVector<double> samples = numbers.mid(numbers.size() - spectrumFields);
            for (double& sample : samples)
                sample *= scale.toFractions();
            patch.addMeasuredColor(condition, new SpectralColorValue(samples, CalibrationStandard_YKGA));
        } else if (options.lab) {
            patch.addMeasuredColor(condition, new LabColorValue(numbers.mid(inks, labFields)));
        }
        // The patch isn't in the list yet, so the size is its own index. Among 10 patches in 4
        // columns the sixth has index 5 and gets row 1, column 1. Pages count from 1, rows and
        // columns from 0.
        patch.location().page = 1;
        patch.location().row = patches.size() / columns;
        patch.location().column = patches.size() % columns;
        patches += patch;
    }
    return patches;
}

// The smallest square that holds them all: 10 patches give 4 columns, of which 3 rows are used.
// The result is 0 for no patches.
int TabDelimitedFile::columnsFor(int patchCount) {
    return int(std::ceil(std::sqrt(patchCount)));
}

bool TabDelimitedFile::hasInkValues(const Patch& patch, TestChartColorSpace space) {
    const int count = printedInks(patch, space).size();
    return count > 0 && count == TestChartColorSpaces::getCoordinateCount(space);
}

// One light is enough here, and a spectrum that converts counts as well. write asks for more: all
// patches need a value under the same light.
bool TabDelimitedFile::hasLab(const Patch& patch) {
    return std::ranges::any_of(patch.mConditionList(),
                               [&](eIlluminationMode light) { return labOf(patch, light).size() == labFields; });
}

bool TabDelimitedFile::hasSpectral(const Patch& patch) {
    return std::ranges::any_of(patch.mConditionList(), [&](eIlluminationMode light) {
        return spectrumOf(patch, light).size() == spectrumFields;
    });
}

bool TabDelimitedFile::write(const QString& path, const PatchList_t& patches, const TabDelimitedInfo& options) {
    if (patches.isEmpty())
        return notWritten("%1 -> Error: getTestChartPatches() <= 0 in writeTabDelimitedData()");
    if (!options.inkValues && !options.lab && !options.spectrum)
        return false;
    // If the wanted light isn't among the shared ones, the first shared one is written instead,
    // and Unset stands for none.
    IlluminationModeList shared;
    PatchList_t all = patches;
    PatchVec(all).getMeasurementConditions(shared);
    // The same for all: no line names it.
    const eIlluminationMode light =
        shared.contains(options.light) ? options.light : shared.value(0, IlluminationMode_Unset);
    QString text;
    // Pads to the width and ends each number with a tab: 12.5 at width 8 with 2 decimals becomes
    // three spaces, 12.50 and a tab. False for an empty list, which is how the loop below notices
    // a missing value.
    const auto append = [&](const QVector<double>& numbers, int width, int decimals) {
        for (const double number : numbers)
            text += QString::number(number, 'f', decimals).rightJustified(width) + '\t';
        return !numbers.isEmpty();
    };
    for (const Patch& patch : patches) {
        if (options.inkValues && !append(printedInks(patch, options.inkColorSpace), 8, 2))
            return false;
        // Without a spectrum there was nothing to compute Lab from; with one, the conversion
        // itself failed.
        if (options.lab && !append(labOf(patch, light), 8, 2))
            return notWritten(spectrumOf(patch, light).isEmpty()
                                  ? "%1 -> writeTabDelimitedData() : did not find spectrals or labs."
                                  : "%1 -> writeTabDelimitedData() : error converting to Lab");
        if (options.spectrum && !append(spectrumOf(patch, light), 10, 4))
            return notWritten("%1 -> writeTabDelimitedData() : did not find spectral measured color.");
        text += '\n';
    }
    // The text is complete before the path is touched, so a patch that lacks a value costs nothing
    // on disk.
    return FileUtility::replaceFile(path, text.toUtf8()) == FileUtility::Replaced;
}

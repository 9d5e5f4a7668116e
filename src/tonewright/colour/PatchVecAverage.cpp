// The averages that a patch list offers: of several files of one chart, and of a chart's white patches.
#include "colour/ColorToolsLogger.h"
#include "colour/PatchVec.h"

#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"

#include <QApplication>
#include <QHash>

namespace YKCT {
namespace {

// Both texts go in through one arg() call, so a percent sign followed by a digit inside expected
// is not taken for a placeholder when found is put in.
QString mismatch(const QString& text, const QString& expected, const QString& found) {
    return text + QStringLiteral("Expected: %1\nFound: %2").arg(expected, found);
}

QString conditionsMismatch(const Patch& expected, const Patch& found) {
    return mismatch(QObject::tr("All files must contain the same set of measurement conditions.\n\n"),
                    expected.mConditionString(), found.mConditionString());
}

// Adds the other patch's measurements; answers what doesn't fit, or nothing.
QString sumPatch(Patch& patch, const Patch& other, int conditionCount) {
    // The index only walks through this patch's own measurements. The partner is looked up by its
    // measurement condition, so two files may list the same conditions in a different order and
    // still be summed correctly.
    for (int i = 0; i < conditionCount; ++i) {
        MeasuredColorValue* mine = nullptr;
        MeasuredColorValue* theirs = nullptr;
        if (!patch.measuredColorByIndex(std::size_t(i), mine))
            return QObject::tr("Expected measurement condition not found at index %1.").arg(i);
        if (!other.measuredColor(mine->measurementCondition(), theirs))
            return conditionsMismatch(patch, other);
        if (!mine->sum(theirs))
            return QObject::tr("All files must contain the same kinds of color values.");
    }
    return {};
}

// The mean of measurements, each colour value over the readings that it was really in.
class MeasurementMean {
public:
    explicit MeasurementMean(Patch& mean)
        : _mean(mean) {}

    // The first reading of a condition becomes the running sum and later readings are added to it.
    // Its colour values therefore decide which colour spaces the mean can have.
    void add(const MeasuredColorValue& reading) {
        MeasuredColorValue* sum = nullptr;
        if (!_mean.measuredColor(reading.measurementCondition(), sum)) {
            sum = new MeasuredColorValue(reading.measurementCondition(), nullptr);
            _mean.setMeasuredColor(sum);
            sum->color() = reading.color();
            sum->setParentPatch(&_mean);
            // The counts are keyed by the values of the sum, not by those of the reading, so they
            // can only be set once the sum has its values.
            for (const auto& value : sum->color())
                _readings[value.get()] = 1;
            return;
        }
        for (const auto& value : reading.color()) {
            ColorValue* total = nullptr;
            // A value that the sum lacks or cannot add is passed over and not counted. If three
            // readings have Lab but only the first two have a density, Lab is later divided by 3
            // and the density by 2.
            if (!sum->colorValue(value->colorSpace(), total) || !total->canAdd(*value))
                continue;
            *total += *value;
            ++_readings[total];
        }
    }

    // Turns the sums into means. It belongs after the last add() and runs once, because a second
    // call would divide the means again.
    void finish() {
        for (auto reading = _readings.begin(); reading != _readings.end(); ++reading)
            *reading.key() /= reading.value();
    }

private:
    Patch& _mean;
    // The keys point into the measurements of _mean, so these must stay in place until finish()
    // has run.
    QHash<ColorValue*, int> _readings;
};

} // namespace

// First half of averaging several files: call it once for each file, then divideMeasurements()
// with the number of files. An empty list adds nothing and succeeds. The first list with patches
// is copied, so the sum can start from an empty PatchVec. When a patch does not fit, the patches
// before it have already been summed.
bool PatchVec::sumMeasurements(const QList<Patch>& other, QString& message) {
    message.clear();
    if (other.isEmpty())
        return true;
    if (_patches.isEmpty())
        return copyPatches(other);
    if (_patches.size() != other.size()) {
        message = mismatch(QObject::tr("All files must have the same number of patches.\n\n"),
                           QString::number(_patches.size()), QString::number(other.size()));
        return false;
    }
    // The first patch speaks for the whole list here; sumPatch() then looks up each condition
    // patch by patch.
    const int conditionCount = _patches.first().measurements().count();
    if (conditionCount != other.first().measurements().count()) {
        message = conditionsMismatch(_patches.first(), other.first());
        return false;
    }
    for (int i = 0; i < _patches.size() && message.isEmpty(); ++i)
        message = sumPatch(_patches[i], other[i], conditionCount);
    return message.isEmpty();
}

bool PatchVec::divideMeasurements(int count) {
    if (count == 0) {
        logError(
            QStringLiteral("PatchVec::divideMeasurements(): Attempted to divide by zero (ignored; data not changed)."));
        return false;
    }
    if (count == 1)
        return true;
    for (Patch& patch : _patches) {
        for (const auto& measurement : patch.measurements())
            measurement->divide(count);
    }
    return true;
}

// A patch counts as white by the colour it was meant to have in the given space, not by what was
// measured on it.
bool PatchVec::averageWhitePoint(Patch& out, YKColorSpace space) {
    // MeasurementMean adds to whatever it finds in out, so measurements left from an earlier use
    // would enter the mean.
    out.clearMeasurements();
    MeasurementMean mean(out);
    bool hasWhite = false;
    for (const Patch& patch : std::as_const(_patches)) {
        ColorValue* target = nullptr;
        // Every patch needs a target in this space: the first one without it ends the call, even
        // when white patches were found before.
        if (!patch.targetColor(space, target)) {
            logError(QStringLiteral("Target from colorspace %1 not found.").arg(space));
            return false;
        }
        if (!target->isWhite())
            continue;
        hasWhite = true;
        for (const auto& measurement : patch.measurements())
            mean.add(*measurement);
    }
    if (!hasWhite) {
        const OverrideCursor cursor(Qt::ArrowCursor);
        MessageBox::critical(QApplication::activeWindow(), QApplication::applicationName(),
                             tr("No white patches found."));
        return false;
    }
    mean.finish();
    return true;
}

} // namespace YKCT

/*
 * Holds the logic behind the pages on which the user adjusts a monitor by its own controls.
 * patches() lists the colours to show, and take() receives a reading with the index of its patch
 * in that list, so the two must agree on the order. From the last readings status() words the
 * advice and isReached() decides whether the goal is met. The models write their results into the
 * profile options they were given by reference, which therefore must outlive them.
 */
#include "display/measurement/DisplayManualPageModels.h"

#include "display/measurement/PreCalModels.h"
#include "display/measurement/ShownWhite.h"
#include "foundation/NumberText.h"
#include "records/DisplayProfileOptionsInfo.h"

#include <QStringList>

#include <algorithm>
#include <cmath>
#include <utility>

DisplayManualPageModel::DisplayManualPageModel(DisplayProfileOptionsInfo& options)
    : _options(options) {}

int DisplayManualPageModel::getDisplayIndex() const {
    return _options._displayId;
}

// Treats the reading as white whatever its index, so subclasses with other patches must sort those
// out first. The exact value stays in _white for later judgement, while the options get a whole
// number: 119.6 is stored as 120.
void DisplayManualPageModel::take(int, const YKCT::XYZColorValue& value) {
    _white.setValue(value.X(), value.Y(), value.Z());
    _options._currentLuminance = qRound(value.Y());
    ShownWhite::note(_options, value);
}

// --- Contrast

DisplayHighlightsPageModel::DisplayHighlightsPageModel(DisplayProfileOptionsInfo& options,
                                                       PreCalConstrastModel* contrast)
    : DisplayManualPageModel(options)
    , _contrast(contrast) {}

// White has index 0 and the near-white index 1, which take() relies on.
QList<QColor> DisplayHighlightsPageModel::patches() const {
    return {Qt::white, QColor(247, 247, 247)};
}

void DisplayHighlightsPageModel::take(int patch, const YKCT::XYZColorValue& value) {
    // Returns before the base class is reached, so the slightly darker patch never replaces the
    // white or the current luminance in the options.
    if (patch == 1)
        return _contrast->setNearWhite(value.Y());
    DisplayManualPageModel::take(patch, value);
    _contrast->setWhite(value.Y());
}

QString DisplayContrastClipTestModel::title() const {
    return tr("Highlights");
}

QString DisplayContrastClipTestModel::instruction() const {
    return tr("This shows whether the display can tell the lightest colors apart.");
}

QString DisplayContrastClipTestModel::status() const {
    return _contrast->isClipped() ? tr("The highlights are clipped.") : tr("The highlights are fine.");
}

void DisplayContrastClipTestModel::finish() {
    // Stored the other way round: true means that the highlights were not clipped.
    _options._clipTestResult = !_contrast->isClipped();
}

void DisplayMaxContrastPageModel::begin() {
    ShownWhite::lose(_options); // until the next page
}

QString DisplayMaxContrastPageModel::title() const {
    return tr("Maximum Contrast");
}

QString DisplayMaxContrastPageModel::instruction() const {
    return tr("Set the contrast control of the display to its maximum.");
}

QString DisplayMeasurePreCalContrastModel::title() const {
    return tr("Contrast");
}

QString DisplayMeasurePreCalContrastModel::instruction() const {
    return tr("Lower the contrast until the highlights are no longer clipped.");
}

QString DisplayMeasurePreCalContrastModel::status() const {
    return _contrast->isClipped() ? tr("The highlights are clipped.") : tr("The highlights are fine.");
}

// The same test as in status(), so the text and the verdict agree.
bool DisplayMeasurePreCalContrastModel::isReached() const {
    return !_contrast->isClipped();
}

// --- Brightness

DisplayMeasurePreCalBrightnessModel::DisplayMeasurePreCalBrightnessModel(DisplayProfileOptionsInfo& options,
                                                                         PreCalBrightnessModel* brightness)
    : DisplayManualPageModel(options)
    , _brightness(brightness) {}

void DisplayMeasurePreCalBrightnessModel::begin() {
    DisplayManualPageModel::begin();
    // An empty list stands for measuring white alone, which is enough for the native white point.
    // The patches are fetched anew each time because take() gives them away.
    _primaries = _options.isNativeWhitePoint() ? QList<YKCT::Patch>() : _brightness->getPrimaryPatches();
}

// The primaries must come in the order of _primaries, and white last, because take() uses the
// index to find the patch.
QList<QColor> DisplayMeasurePreCalBrightnessModel::patches() const {
    return _primaries.isEmpty() ? QList<QColor>{Qt::white} : QList<QColor>{Qt::red, Qt::green, Qt::blue, Qt::white};
}

void DisplayMeasurePreCalBrightnessModel::take(int patch, const YKCT::XYZColorValue& value) {
    // With three primaries, indexes 0 to 2 are stored here and index 3 goes on as white. Once the
    // list is empty, index 0 is white.
    if (patch < _primaries.size()) {
        _primaries[patch].addMeasuredColor(IlluminationMode_Emissive, new YKCT::XYZColorValue(value));
        return;
    }
    // Handed over when the first white arrives, and emptied in the same step. From then on
    // patches() asks for white only, so the rounds that follow while the user turns the control
    // are short.
    if (!_primaries.isEmpty())
        _brightness->setPrimariesMeasurements(std::exchange(_primaries, {}));
    DisplayManualPageModel::take(patch, value);
}

// Gives the brightness to compare with the target. For the native white point that is the measured
// Y itself; otherwise the brightness model works it out from the measured white. A reading of zero
// is returned as it is.
double DisplayMeasurePreCalBrightnessModel::luminance() const {
    YKCT::MeasuredColorValue white(IlluminationMode_Emissive, nullptr);
    white.addColorValue(new YKCT::XYZColorValue(_white));
    double reached = _white.Y();
    if (!_options.isNativeWhitePoint() && reached > 0)
        _brightness->getTargetLuminance(white, &reached);
    return reached;
}

QString DisplayMeasurePreCalBrightnessModel::title() const {
    return tr("Brightness");
}

QString DisplayMeasurePreCalBrightnessModel::instruction() const {
    return tr("Turn the brightness control of the display until both values agree.");
}

// The value shown is rounded, while isReached() compares the exact one.
QString DisplayMeasurePreCalBrightnessModel::status() const {
    return tr("Set the brightness: %1 cd/m², wanted %2 cd/m²")
        .arg(qRound(luminance()))
        .arg(NumberText::plain(_options.targetLuminance()));
}

bool DisplayMeasurePreCalBrightnessModel::isReached() const {
    const double target = _options.targetLuminance();
    const double excess = luminance() - target;
    // The tolerance is 2 % above the target and 1.5 % below it, but at least 1 cd/m². For a target
    // of 120 this accepts about 118.2 to 122.4; for 40 the shares would be 0.8 and 0.6, so 39 to
    // 41 is accepted.
    return std::abs(excess) <= std::max(1.0, (excess > 0 ? 0.02 : 0.015) * target); // curves only take light away
}

// --- White point

DisplayWhitePointModel::DisplayWhitePointModel(DisplayProfileOptionsInfo& options, PreCalWhitePointModel* whitePoint)
    : DisplayManualPageModel(options)
    , _whitePoint(whitePoint) {}

QString DisplayWhitePointModel::title() const {
    return tr("White Point");
}

QString DisplayWhitePointModel::instruction() const {
    return tr("Turn the red, green and blue gains of the display until all three are fine.");
}

QString DisplayWhitePointModel::status() const {
    // Each gain is judged as a factor around 1: 1.03 gives "lower", 0.95 gives "raise", and 0.99
    // to 1.01 counts as fine.
    const auto advice = [](double light, const QString& lower, const QString& raise, const QString& fine) {
        return light > 1.01 ? lower : light < 0.99 ? raise : fine;
    };
    const PreCalWhitePointModel::Gains gains = _whitePoint->advice(_white);
    return QStringList{advice(gains.red, tr("Red: lower"), tr("Red: raise"), tr("Red: fine")),
                       advice(gains.green, tr("Green: lower"), tr("Green: raise"), tr("Green: fine")),
                       advice(gains.blue, tr("Blue: lower"), tr("Blue: raise"), tr("Blue: fine"))}
        .join('\n');
}

bool DisplayWhitePointModel::isReached() const {
    // Judged by the distance of the measured white and not by the three gains in status(), so the
    // two use separate limits.
    return _whitePoint->distance(_white) < 0.003;
}

#include "moc_DisplayManualPageModels.cpp"

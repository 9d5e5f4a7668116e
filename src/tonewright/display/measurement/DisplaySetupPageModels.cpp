#include "display/measurement/DisplaySetupPageModels.h"

#include "display/measurement/Readings.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"

#include <cmath>

namespace {

// The white of the display as it is, for what is shown of measured colours and for targets that follow the display.
void keepWhite(const YKCT::XYZColorValue& white, DisplayProfileOptionsInfo& options) {
    YKCT::XYZColorValue::setWhitePoint(&white, options._displayId);
    options._nativeLuminance = qRound(white.Y());
}

} // namespace

// --- The instrument on the screen

DisplayInstructionPageModel::DisplayInstructionPageModel(DisplayProfileOptionsInfo& options)
    : _options(options) {}

int DisplayInstructionPageModel::getDisplayIndex() const {
    return _options._displayId;
}

bool DisplayInstructionPageModel::isOnScreen(const YKCT::XYZColorValue& white, const YKCT::XYZColorValue& black) {
    return white.Y() >= 1 && black.Y() <= white.Y() / 2;
}

bool DisplayInstructionPageModel::setReadings(const YKCT::XYZColorValue& white, const YKCT::XYZColorValue& black) {
    if (!isOnScreen(white, black))
        return false;
    keepWhite(white, _options);
    return true;
}

// --- The light in the room

DisplayAmbientPageModel::DisplayAmbientPageModel(DisplayProfileOptionsInfo& options)
    : _options(options) {}

bool DisplayAmbientPageModel::setReading(const YKCT::MeasuredColorValue& value) {
    const double lux = Readings::illuminance(value);
    if (!(lux > 0))
        return false;
    _options._lux = lux;
    return true;
}

double DisplayAmbientPageModel::lux() const {
    return _options._lux;
}

DisplayFlarePageModel::DisplayFlarePageModel(DisplayProfileOptionsInfo&, DisplayMeasurementInfo& measurements)
    : _measurements(measurements) {}

bool DisplayFlarePageModel::setReading(const YKCT::MeasuredColorValue& value) {
    if (!Readings::xyz(value))
        return false;
    _flares.push_back(std::make_unique<YKCT::MeasuredColorValue>(value));
    _measurements.setFlareMeasurements({_flares.back().get()});
    return true;
}

// --- The instrument before a projected picture

DisplayProjectorAngleFinderPageModel::DisplayProjectorAngleFinderPageModel(DisplayProfileOptionsInfo& options)
    : _options(options) {}

void DisplayProjectorAngleFinderPageModel::start() {
    _white.setValue(0, 0, 0);
    _best = 0;
}

bool DisplayProjectorAngleFinderPageModel::setReading(const YKCT::XYZColorValue& white) {
    if (!(white.Y() > 0))
        return false;
    _white.setValue(white.X(), white.Y(), white.Z());
    _best = std::max(_best, white.Y());
    return true;
}

bool DisplayProjectorAngleFinderPageModel::isAimed() const {
    const double lightness = _best > 0 ? 116 * std::cbrt(luminance() / _best) - 16 : 0;
    return lightness > 0 && lightness >= WorkflowSettings::getInstance()->getProjectorWhitePointLightness();
}

void DisplayProjectorAngleFinderPageModel::finish() {
    keepWhite(_white, _options);
}

#include "moc_DisplaySetupPageModels.cpp"

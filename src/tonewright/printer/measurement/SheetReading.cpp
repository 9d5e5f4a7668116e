#include "printer/measurement/SheetReading.h"

#include "colour/MeasuredColorValue.h"

SheetReading::SheetReading(MeasurementModel& model, int page)
    : _model(&model)
    , _page(page)
    , _former(std::in_place) {
    model.testChartInfo().putOnPaper();
    for (const auto& [place, patch] : model.patchesOfPage(page)) {
        _former->emplace(place, patch->measurements());
        patch->clearMeasurements();
    }
    // Another chart has nothing to get back.
    connect(&model.testChartInfo(), &TestChartInfo::sgTestChartUpdated, this, [this] { _former.reset(); });
}

SheetReading::~SheetReading() {
    if (!_model || !_former)
        return;
    for (const auto& [place, patch] : _model->patchesOfPage(_page))
        patch->setMeasuredColor((*_former)[place]);
    emit _model->sgUpdateView();
}

// From now on the chart's readings are of the instrument's standard: the user was asked about all others.
void SheetReading::keep() {
    _former.reset();
    if (_model && _model->testChartInfo().measurementCalibration != CalibrationStandard_YKGA)
        _model->setMeasurementCalibration(CalibrationStandard_YKGA);
}

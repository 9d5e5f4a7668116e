#include "printer/measurement/SheetReading.h"

#include "colour/MeasuredColorValue.h"

SheetReading::SheetReading(MeasurementModel& model, int page)
    : SheetReading(model, page, {}) {
    model.testChartInfo().putOnPaper();
    for (const auto& [place, patch] : model.patchesOfPage(page)) {
        _former->emplace(place, patch->measurements());
        patch->clearMeasurements();
    }
}

SheetReading::SheetReading(MeasurementModel& model, int page, Readings former)
    : _model(&model)
    , _page(page)
    , _former(std::move(former)) {
    // Another chart has nothing to get back.
    connect(&model.testChartInfo(), &TestChartInfo::sgTestChartUpdated, this, [this] { _former.reset(); });
}

SheetReading::~SheetReading() {
    if (!_model || !_former)
        return;
    for (const auto& [place, patch] : _model->patchesOfPage(_page))
        if (const auto its = _former->find(place); its != _former->end())
            patch->setMeasuredColor(its->second);
    emit _model->sgUpdateView();
}

// From now on the chart's readings are of the instrument's standard: the user was asked about all others.
void SheetReading::keep() {
    _former.reset();
    if (_model && _model->testChartInfo().measurementCalibration != CalibrationStandard_YKGA)
        _model->setMeasurementCalibration(CalibrationStandard_YKGA);
}

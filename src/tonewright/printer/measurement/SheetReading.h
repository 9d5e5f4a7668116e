#pragma once

#include "printer/measurement/MeasurementModel.h"

#include <QPointer>

// A page that an instrument reads by itself, from its first reading on. These take the place of all that the page had,
// under whichever light. Unless the sheet is kept, that comes back.
class SheetReading : public QObject {
public:
    using Readings = std::map<MeasurementModel::Place, YKCT::MeasuredColor>;

    SheetReading(MeasurementModel& model, int page);
    // Read by hand, with what its readings have replaced
    SheetReading(MeasurementModel& model, int page, Readings former);
    ~SheetReading() override;
    void keep(); // it has ended well

private:
    const QPointer<MeasurementModel> _model;
    const int _page;
    std::optional<Readings> _former;
};

#pragma once

#include <QCoreApplication>

#include <vector>

class BaseDisplayController;

// What the monitor pages say of a calibration, as rich text.
class CalibrationReport {
    Q_DECLARE_TR_FUNCTIONS(LoadCalibrationView)

public:
    static QString formatCalibrationData(BaseDisplayController& controller); // of the one that it has loaded
    static QString formatFailProfile(const QString& profile);                // to be appended
    static QString formatFailData(const QString& file);
    static QString formatHeading(const QString& text);
    static QString formatColorMatrix(const std::vector<double>& matrix); // a row of a report; nine values, row by row
};

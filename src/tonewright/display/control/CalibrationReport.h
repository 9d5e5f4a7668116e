#pragma once

#include <QCoreApplication>

class BaseDisplayController;

// What the monitor pages say of a calibration, as rich text.
class CalibrationReport {
    Q_DECLARE_TR_FUNCTIONS(LoadCalibrationView)

public:
    static QString formatCalibrationData(BaseDisplayController& controller); // of the one that it has loaded
    static QString formatFailProfile(const QString& profile);                // to be appended
    static QString formatFailData(const QString& file);
    static QString formatHeading(const QString& text);
};

#pragma once

#include "vocabulary/ColorTypes.h"

#include <QMap>
#include <QString>

// How the name of a calibration standard is written.
enum eDevCalStringFormat : int {
    DevCalStringFormat_Long = 1,
    DevCalStringFormat_Short = 2,  // also the value in CGATS files
    DevCalStringFormat_Stored = 3, // the same
};

// The names of the calibration standards, their codes in the conversion library, and the choices of the dialog that
// offers a conversion.
struct DeviceCalibrationStandards {
    using Names = QMap<eDeviceCalibrationStandard, QString>;

    static const QMap<eDeviceCalibrationStandard, int>& getCorvaneCalibrationMap(); // -1: can't be converted
    static const Names& getCalibrationDisplayMap(eDevCalStringFormat format);
    static bool getCalibrationDisplayMap(eDeviceCalibrationStandard standard, Names& out); // its long name

    // By the standard that colours are in: the standards they can go to, each with its label.
    static QMap<eDeviceCalibrationStandard, Names>
    getConvertCalibrationDisplayMap(eDeviceCalibrationStandard source, eDeviceCalibrationStandard recommended);
    static QString annotation(eDeviceCalibrationStandard standard, eDeviceCalibrationStandard source,
                              eDeviceCalibrationStandard recommended);
};

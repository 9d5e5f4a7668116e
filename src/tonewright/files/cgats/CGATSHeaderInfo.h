#pragma once

#include "binding/FeedraTestChartInfo.h"
#include "binding/MeasurementDevices.h"
#include "records/ChartEnums.h"
#include "vocabulary/ColorTypes.h"

#include <QStringList>
#include <QVector>

// Where the values of a patch stand in its line, counted from 0; -1 for a field that is missing from its group.
struct CGATSColumns {
    int count = 0; // of all fields, known to us or not
    int sampleId = -1;
    int sampleName = -1;
    QVector<int> device;
    QVector<int> XYZ;
    QVector<int> Yxy;
    QVector<int> Lab;
    QVector<int> Lch;
    QVector<int> spectrum; // by rising wavelength
};

// What the header of a CGATS file says. Counts are -1 where it says nothing.
struct CGATSHeaderInfo {
    TestChartType testChartType = TestChartType_RGBVariable;
    TestChartColorSpace colorSpace = TestChartColorSpace_Unset;
    eIlluminationMode measurementCondition = IlluminationMode_Unset;
    QString otherLight; // that the colours are for, where it isn't D50 and 2 degrees
    eDeviceCalibrationStandard calibrationStandard = CalibrationStandard_YKGA;
    MeasurementDevice measurementDevice = MeasurementDevice_Sondor;
    int deviceSerialNumber = 0;

    // --- The fields of the data lines
    bool hasSampleId = false;
    bool hasSampleName = false;
    bool hasXYZ = false;
    bool hasxyY = false;
    bool hasStdDev = false;
    bool hasDeviceValues = false;
    bool hasLab = false;
    bool hasLch = false;
    bool hasSpectrum = false;
    bool spectrum380To730 = true; // else 400 to 700 nm
    bool hasDensity = false;
    bool hasDensityType = false;
    CGATSColumns columns;

    int rowLength = -1; // patches in a strip
    int numberOfFields = -1;
    int numberOfStrips = -1; // pages
    int numberOfSets = -1;
    QStringList plusNColors; // the extra inks, as charts write them

    // --- Charts laid out for the scanning table and for the chart reader
    bool hasGapToPatchRatio = false;
    bool hasFeedraInfo = false;
    FeedraTestChartInfo feedraLayout;
    QString feedraColorSpace;
    QString feedraDensityStandard;
    QString feedraIllumination;
    QString feedraObserver;
    QString feedraType;

    bool read_GantrelInfo(const QStringList& lines);
    bool read_FeedraInfo(const QStringList& lines);
};

// A word of the form name=value.
struct AttributePair {
    bool parse(const QString& token); // logs what has another form

    QString attributeName;
    QString attributeValue;
};

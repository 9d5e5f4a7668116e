#pragma once

#include <QMap>
#include <QString>

enum eWorkflowType : int;

// What a chart or a display is measured with. The numbers stand in settings, the names in documents.
enum MeasurementDevice : int {
    MeasurementDevice_None = -1,
    MeasurementDevice_Sondor = 0, // hand-held spectrophotometer
    MeasurementDevice_Sondor2 = 1,
    MeasurementDevice_Gantrel = 2, // scanning table
    MeasurementDevice_Gantrel2 = 3,
    MeasurementDevice_GantrelCompatibility = 4,
    MeasurementDevice_Feedra = 5, // chart reader
    MeasurementDevice_FeedraXL = 6,
    MeasurementDevice_Feedra2 = 7,
    MeasurementDevice_Feedra2XL = 8,
    MeasurementDevice_Lucern = 9,        // older display colorimeter
    MeasurementDevice_TrellanMeter = 10, // the printer maker's
    MeasurementDevice_Lucern3 = 11,      // third-generation display colorimeter
};
using MeasurementDeviceMap_t = QMap<MeasurementDevice, QString>;

// The names of the instruments, on pages and in files, and where each is offered.
struct MeasurementDevices {
    static MeasurementDeviceMap_t getMeasurementDevices(); // all that have a name
    static MeasurementDeviceMap_t getMeasurementDevicesForDisplay();
    static MeasurementDeviceMap_t getMeasurementDevicesForPrinter(eWorkflowType type);
    static MeasurementDeviceMap_t getMeasurementDevicesForTrellanCal();

    // Those of the workflow that measures a reference chart: the chart readers, and the others.
    static MeasurementDeviceMap_t getFeedraDevicesForPrinter();
    static MeasurementDeviceMap_t getNoFeedraDevicesForPrinter();

    // How the colour engine lays out a chart for it; -1 when no charts are made for it.
    static int convertToYKInstrumentLayout(MeasurementDevice device);
};

// How a hand-held instrument reads a chart. A dual mode measures under all illuminations.
enum eMeasurementMode : int {
    MeasurementMode_SingleScan = 1, // a row in one stroke
    MeasurementMode_DualScan = 2,
    MeasurementMode_SingleSpot = 3,
    MeasurementMode_DualSpot = 4,
};

struct MeasurementModes {
    static QMap<eMeasurementMode, QString> getMeasurementModes();
};

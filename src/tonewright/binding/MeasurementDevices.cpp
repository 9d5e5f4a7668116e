/*
 * Answers which instruments can be chosen for a task and what they are called. One table built at
 * the first use holds the names, and named() picks subsets of it by key. TrellanMeter isn't in
 * that table, so its name is added where it is offered. The results are maps sorted by the enum's
 * number, whatever order a list here has.
 */
#include "binding/MeasurementDevices.h"

#include "vocabulary/WorkflowEnums.h"

#include <QObject>

namespace {

using Devices = MeasurementDeviceMap_t;

// Some names are translated, in the language of the first use.
const Devices& allDevices() {
    // Built once, so a change of language after the first call doesn't reach these names.
    static const Devices devices{
        {MeasurementDevice_None, QObject::tr("unknown")},
        {MeasurementDevice_Sondor, QStringLiteral("Sondor")},
        {MeasurementDevice_Sondor2, QObject::tr("Sondor 2")},
        {MeasurementDevice_Gantrel, QStringLiteral("Gantrel")},
        {MeasurementDevice_Gantrel2, QStringLiteral("Gantrel 2")},
        {MeasurementDevice_GantrelCompatibility, QObject::tr("Gantrel (Compatibility Mode)")},
        {MeasurementDevice_Feedra, QStringLiteral("Feedra")},
        {MeasurementDevice_FeedraXL, QStringLiteral("Feedra XL")},
        {MeasurementDevice_Feedra2, QStringLiteral("Feedra 2")},
        {MeasurementDevice_Feedra2XL, QStringLiteral("Feedra 2 XL")},
        {MeasurementDevice_Lucern, QStringLiteral("Lucern")},
    };
    return devices;
}

// The devices must be in the table: for a missing one value() gives an empty string, and the
// device would be offered without a name.
Devices named(std::initializer_list<MeasurementDevice> devices) {
    Devices chosen;
    for (const MeasurementDevice device : devices)
        chosen.insert(device, allDevices().value(device));
    return chosen;
}

Devices printerDevices() {
    return named({MeasurementDevice_Sondor, MeasurementDevice_Sondor2, MeasurementDevice_Gantrel,
                  MeasurementDevice_Gantrel2, MeasurementDevice_GantrelCompatibility, MeasurementDevice_Feedra,
                  MeasurementDevice_FeedraXL, MeasurementDevice_Feedra2, MeasurementDevice_Feedra2XL});
}

} // namespace

Devices MeasurementDevices::getMeasurementDevices() {
    // Returned by value, so a caller can change its map without touching the shared table.
    return allDevices();
}

Devices MeasurementDevices::getMeasurementDevicesForDisplay() {
    return named({MeasurementDevice_Sondor, MeasurementDevice_Sondor2, MeasurementDevice_Lucern});
}

Devices MeasurementDevices::getMeasurementDevicesForPrinter(eWorkflowType type) {
    switch (type) {
    // Sondor, Gantrel and the compatibility mode, which the default case offers, are left out
    // here.
    case WorkflowType_PrinterProfileOBC:
        return named({MeasurementDevice_Sondor2, MeasurementDevice_Gantrel2, MeasurementDevice_Feedra,
                      MeasurementDevice_FeedraXL, MeasurementDevice_Feedra2, MeasurementDevice_Feedra2XL});
    // Hand-held instruments and scanning tables only; the four Feedra readers and the
    // compatibility mode are left out.
    case WorkflowType_MeasureChart:
        return named({MeasurementDevice_Sondor, MeasurementDevice_Sondor2, MeasurementDevice_Gantrel,
                      MeasurementDevice_Gantrel2});
    case WorkflowType_TrellanCalibration:
        return getMeasurementDevicesForTrellanCal();
    // Any workflow without a case of its own gets the nine printer devices.
    default:
        return printerDevices();
    }
}

Devices MeasurementDevices::getMeasurementDevicesForTrellanCal() {
    // A fresh map of nine devices; with the one inserted below, the calibration offers ten.
    Devices devices = printerDevices();
    devices.insert(MeasurementDevice_TrellanMeter, QStringLiteral("TrellanMeter"));
    return devices;
}

Devices MeasurementDevices::getFeedraDevicesForPrinter() {
    return named(
        {MeasurementDevice_Feedra, MeasurementDevice_FeedraXL, MeasurementDevice_Feedra2, MeasurementDevice_Feedra2XL});
}

Devices MeasurementDevices::getNoFeedraDevicesForPrinter() {
    Devices devices = named({MeasurementDevice_Sondor, MeasurementDevice_Sondor2, MeasurementDevice_Gantrel});
    // Inserted by hand because this name goes through translation, while the table holds it
    // untranslated.
    devices.insert(MeasurementDevice_Gantrel2, QObject::tr("Gantrel 2"));
    return devices;
}

int MeasurementDevices::convertToYKInstrumentLayout(MeasurementDevice device) {
    // Generations of the same size share a layout: Feedra and Feedra2 both give 9, the two XL
    // models both give 10. These numbers are the engine's and differ from the enum's values.
    static const QMap<MeasurementDevice, int> layouts{
        {MeasurementDevice_Sondor, 3},
        {MeasurementDevice_Sondor2, 4},
        {MeasurementDevice_Gantrel, 6},
        {MeasurementDevice_Gantrel2, 7},
        {MeasurementDevice_GantrelCompatibility, 2},
        {MeasurementDevice_Feedra, 9},
        {MeasurementDevice_Feedra2, 9},
        {MeasurementDevice_FeedraXL, 10},
        {MeasurementDevice_Feedra2XL, 10},
        {MeasurementDevice_TrellanMeter, 13},
    };
    // None, Lucern and Lucern3 have no entry and so give -1.
    return layouts.value(device, -1);
}

QMap<eMeasurementMode, QString> MeasurementModes::getMeasurementModes() {
    // As with the device names, the translations are fixed by the first call.
    static const QMap<eMeasurementMode, QString> modes{
        {MeasurementMode_SingleScan, QObject::tr("Single Scan")},
        {MeasurementMode_DualScan, QObject::tr("Dual Scan")},
        {MeasurementMode_SingleSpot, QObject::tr("Single Spot")},
        {MeasurementMode_DualSpot, QObject::tr("Dual Spot")},
    };
    return modes;
}

#include "records/PrinterRecords.h"

#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"

void PrinterRecords::begin() const {
    chart.reset();
    chart.clearSpotColorPatches();
    chart.resetPlusNColor();                                  // to the inks that the user named last
    chart.setMeasurementDevice(chart.getMeasurementDevice()); // the greys follow it
    beginProfile();
}

void PrinterRecords::beginProfile() const {
    obc.reset();
    settings.reset(true);
    settings.setCxfDataEnabled(true);
    settings.profileFileName.clear();
    lighting.reset(YK_ILLUMINANT_D50);
}

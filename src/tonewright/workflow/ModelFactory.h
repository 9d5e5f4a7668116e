#pragma once

#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/PlusNColor.h"
#include "records/PrinterQAInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"

#include <QObject>

// The records that all printer pages share: every page sees the same chart, inks, settings and light. It lives longer
// than the main window. The pages' models stand in a higher room: their group in the window makes them over these.
class ModelFactory : public QObject {
    Q_OBJECT

public:
    ModelFactory();

    TestChartInfo& testChart() { return _testChart; }
    ProfileSettingsInfo& profileSettings() { return _profileSettings; }
    PlusNColorInfo& extraInks() { return _extraInks; }
    PrinterQAInfo& printerQA() { return _printerQA; }
    OBCInfo& obc() { return _obc; }
    LightingInfo& lighting() { return _lighting; }

private:
    PlusNColorInfo _extraInks;
    ProfileSettingsInfo _profileSettings;
    TestChartInfo _testChart;
    PrinterQAInfo _printerQA;
    OBCInfo _obc;
    LightingInfo _lighting;
};

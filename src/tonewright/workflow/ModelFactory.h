#pragma once

#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/PlusNColor.h"
#include "records/PrinterQAInfo.h"
#include "records/PrinterRecords.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/WorkflowEnums.h"

#include <QObject>

#include <optional>

// The records that all printer pages share: every page sees the same chart, inks, settings and light. It lives longer
// than the main window. The pages' models stand in a higher room: their group in the window makes them over these.
class ModelFactory : public QObject {
    Q_OBJECT

public:
    ModelFactory();

    // A new workflow begins, while the last one is still the active one. Nothing crosses over but what is deliberate:
    //
    //   the chart: its layout, instrument, patches and readings      as a fresh record has them
    //   extra inks                                                   their names and colours: as last set by the user
    //   brighteners, printer quality, the profile's settings         as a fresh record has them
    //   light                                                        D50, or what the Lighting tool hands on
    //
    // A workflow that comes from a file begins likewise, and the file is read over it (PrinterRecords::begin).
    void beginWorkflow(eWorkflowType type);

    TestChartInfo& testChart() { return _testChart; }
    ProfileSettingsInfo& profileSettings() { return _profileSettings; }
    PlusNColorInfo& extraInks() { return _extraInks; }
    PrinterQAInfo& printerQA() { return _printerQA; }
    OBCInfo& obc() { return _obc; }
    LightingInfo& lighting() { return _lighting; }
    PrinterRecords printerRecords() { return {_testChart, _obc, _profileSettings, _lighting}; }

private:
    PlusNColorInfo _extraInks;
    ProfileSettingsInfo _profileSettings;
    TestChartInfo _testChart;
    PrinterQAInfo _printerQA;
    OBCInfo _obc;
    LightingInfo _lighting;
    std::optional<LightingInfo> _lightFromTool; // for the next workflow that has a step to show it
};

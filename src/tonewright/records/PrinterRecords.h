#pragma once

class LightingInfo;
class OBCInfo;
class ProfileSettingsInfo;
class TestChartInfo;

// What all printer pages share, and a workflow might leave behind for the next. The records stay their owner's.
struct PrinterRecords {
    TestChartInfo& chart;
    OBCInfo& obc;
    ProfileSettingsInfo& settings;
    LightingInfo& lighting;

    // What every workflow begins with, whatever the last one did. A file is read over it.
    void begin() const;
    void beginProfile() const; // all but the chart
};

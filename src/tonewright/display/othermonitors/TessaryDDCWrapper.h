#pragma once

#include <tessaryddc/tessaryddc.h>

#include <QObject>

// The screen as the DDC library sees it.
class CalTargetDisplayBulwark : public QObject, public CCalTargetDisplayBase {
    Q_OBJECT

public:
    void DisplayPatchColor(bool) override;
    void DisplayBlackBackground(bool) override {}
    void BuildTargetValues(double) override {}

signals:
    void sgDisplayPatchForDDC(int red, int green, int blue);
};

// The functions of the library that drives monitors over DDC/CI, with the application's codes. A monitor is named by a
// point on it.
struct TessaryDDCWrapper {
    enum eStatus {
        Status_None = 0,
        Status_Done = 1, // as 8 to 10
        Status_NoMonitor = 2,
        Status_NoAnswer = 3, // any more
        Status_LuminanceMissed = 4,
        Status_WhiteMissed = 5,
        Status_OffScreen = 7, // the instrument
        Status_NoReading = 11,
    };

    static bool isDone(int status) { return status == Status_Done || (status >= 8 && status <= 10); }

    static bool tessaryDDCInit(CalTargetDisplayBulwark* screen, CGenericCalibrator* instrument) {
        return TessaryDDCInit(screen, instrument);
    }
    static int tessaryDoPrecalibration(int x, int y, float luminance, float whiteX, float whiteY) {
        return getResult(TessaryDoPrecalibration(x, y, luminance, whiteX, whiteY));
    }
    static int tessaryDiscoverMonitor(int x, int y, float whiteX, float whiteY) {
        return getResult(TessaryDiscoverMonitor(x, y, whiteX, whiteY));
    }
    static int tessaryDDCCheckMonitor(int x, int y) { return getResult(TessaryDDCCheckMonitor(x, y)); }
    static int tessaryDDCIsMonitorSupported(int x, int y) { return getResult(TessaryDDCIsMonitorSupported(x, y)); }
    static bool tessaryDDCGetMonitorName(int x, int y, char* name) { return TessaryDDCGetMonitorName(x, y, name); }
    static bool tessaryDDCGetMonitorDirectDeviceID(int x, int y, unsigned long* id) {
        return TessaryDDCGetMonitorDirectDeviceID(x, y, id);
    }

    static int getResult(TessaryDDC_Status_e status);
};

#pragma once

#include "vocabulary/ColorTypes.h"

#include <QList>
#include <QObject>
#include <QSize>

class QTimer;
class QWidget;

namespace YKCT {
class DensityColorValue;
class Patch;
} // namespace YKCT

// Small services that many pages share.
class Utilities : public QObject {
    Q_OBJECT

public:
    static constexpr int MAX_ZOOM = 24;
    static constexpr int MIN_ZOOM = -24;
    static const QString VIDEO_DIRECTORY;

    static Utilities* getInstance();

    // --- Lengths and charts
    static constexpr double Inch2Cm(double inch) { return inch * 2.54; }
    static constexpr double Inch2Mm(double inch) { return inch * 25.4; }
    static constexpr double Cm2Inch(double cm) { return cm / 2.54; }
    static constexpr double Mm2Inch(double mm) { return mm / 25.4; }
    static constexpr double Mm2Cm(double mm) { return mm / 10; }
    static constexpr double Cm2Mm(double cm) { return cm * 10; }
    // The largest size with the paper's proportions that fits into the area.
    static QSize getTestChartSize(int areaWidth, int areaHeight, int paperWidth, int paperHeight);

    // --- Measurements
    static YKMeasurementType toMeasurementType(eIlluminationMode mode); // -1 for an unknown mode
    static bool getPaperDensity(YKCT::Patch& patch, eIlluminationMode mode, YKCT::DensityColorValue& density);
    // The unprinted patch of a chart: by its target, else the lightest one measured.
    static bool findPaperPatch(YKCT::Patch& paper, QList<YKCT::Patch>& patches);
    // Milliseconds that measuring so many patches on a display will take; -1 for an instrument that can't.
    double getDisplayEstimationTime(int patchCount) const;
    // Lets the instruments' news through; waiting loops call it.
    static void processAllEvents();

    // --- The system
    static int getOSVersion() { return 5; } // none of the versions that pages treat specially
    static QString convertOSVersionToString(int) { return QStringLiteral("MacOS10"); }
    virtual bool isWin7OrLater() { return false; }
    virtual bool AeroLibLoaded() { return false; }
    virtual bool isAeroEnable() { return false; }
    virtual void enableAero(bool) {}
    static int numInstancesOfProcessRunning(const QString& name);
    static bool isTrayInstalled(); // the application that reminds of profiles and watches the ambient light
    void ensureTrayRunning();
    QString getUserName() const;

    // Between the two calls the displays stay awake. Calls don't add up.
    virtual void deactivateScreenSaver();
    virtual void activateScreenSaver();
    void keepAwake(bool keep); // and so does the computer, which nobody touches while an instrument works

    static void XSysSleep(unsigned long milliseconds); // see Delay.h
    static void XSysBeep(int);
    static void XSysBeepError();

    static QWidget* getTopWidget(); // what a message box should stand on
    static int currentDisplay();    // the screen of the window that is active or was last

    // --- Language
    static bool isMetricLocale();
    static QString getShortLocalName(); // two letters, "ZH-CHT" or "ZH-CHS"

    // --- Web pages and training videos
    static bool pingCorvaneServer();
    static void launchBrowserWithUrl(const QString& address);
    static void openFile(const QString& path); // with whatever the system opens it with
    void launchLocalVideo();
    void launchVideo(const QString& name);
    void onVideoRequestFinishedWithCountry(bool found);

    // --- Temporary profiles, in the private folder of this run
    QString getProfileTempPath(const QString& name, QString& suffix, int number);
    QString getProfileTempPath(int number, QString name) const;
    void deleteTempProfile(const QString& path);

public slots:
    void onVideoRequestFinished(bool found);

private:
    Utilities() = default;

    QString _movie;
    QString _videoAddress;
    QTimer* _keepAwake = nullptr;
};

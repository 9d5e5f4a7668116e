#pragma once

#include "engine/EngineObjects.h"
#include "engine/ProgressChannel.h"
#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"

#include <QColor>
#include <QDateTime>
#include <QList>
#include <QMap>
#include <QObject>
#include <QPixmap>
#include <QString>
#include <QVector>

#include <atomic>
#include <functional>
#include <memory>

class BlackCoordinate;
class DeviceMatrixSelector;
class LightingInfo;
class OBCInfo;
class PlusNColorInfo;
class ProfileSettingsInfo;
class QImage;
class RefraxQString;
class TestChartInfo;
struct DisplayInfo;
enum BlackCurveType : int;
enum SpotColorCorrectionSize : int;

namespace YKCT {
class LabColorValue;
class Patch;
} // namespace YKCT

// The application's one way to the colour engine for profile work: inspecting, building and optimising profiles, the
// patches and previews made with them, small colour maths, and the list of displays. Failures are logged and answered;
// nothing is thrown. What keeps no state is static and may be called on any thread.
class RefraxSDKWrapper : public QObject {
    Q_OBJECT

public:
    // How prints are measured
    static constexpr double OBSERVER_ANGLE = 45.0;
    static constexpr double LAB_MAX_L_VALUE = 100.0;
    static constexpr int DEVICE_FILTER = 2;

    // Made on first use; it lasts until the process ends.
    static RefraxSDKWrapper* getInstance();
    RefraxSDKWrapper();
    ~RefraxSDKWrapper() override;

    // --- Names
    static QString getProfileExtension(); // ".icc"
    static QString getColorSpaceName(YKColorSpace space);
    static QString statusCodeToQString(const RFStatus& status); // for logs

    // --- Displays. Those without a name are numbered anew in each list.
    QList<DisplayInfo> getDisplayList();
    int getNumberOfDisplays();
    QString correctYKDisplayName(const QString& name);
    static bool createMonitorMatchingDisplayProfile(const QString& source, const QList<QString>& displays,
                                                    const QString& output);
    // A copy of the profile that a display has now, to compare the next one with.
    static void cacheBeforeProfile(int displayIndex);
    static void deleteBeforeProfile();
    static QString beforeProfilePath();

    // --- Looking into a profile
    static QString getProfileVersion(const QString& path); // the header's number, "0x4200000"
    static int getProfileDeviceType(const QString& path);  // a ProfileDeviceType
    static QDateTime getProfileCreationTime(const QString& path);
    static QString getProfileDescFromProfile(const QString& path);
    static void getAttachedMetadata(const QString& path, QMap<QString, QString>& metadata); // adds to the map
    static bool isOBCProfile(const QString& path);
    static bool isProfileCreatedByChromaforge(const QString& path);
    static bool containsChadTag(const QString& path);
    static bool containsLumiTag(const QString& path);
    static bool getChromaticAdaptationMatrixFromProfile(const QString& path, QList<double>& matrix); // 9 values
    static bool getLumiTagFromProfile(const QString& path, QList<double>& xyz);                      // cd/m2
    static bool getContrastRationFromProfile(const QString& path, double& ratio);
    static bool getPlusNColorDataFromProfile(const QString& path, QVector<YKCT::LabColorValue>& inks); // appends
    static bool getProfileWhitePoint(const QString& path, YKCT::LabColorValue& whitePoint);
    static bool setProfileWhitePoint(const QString& path, const YKCT::LabColorValue& whitePoint);
    static double getGamma(const QString& path);
    // From the first profile to the second; the transform belongs to the caller.
    static _YKTransform* getProfileHandle(const QString& source, const QString& destination);

    // Whether a profile may be used in a workflow. Tells the user why not, but not about each of many at once: after a
    // warning about the profile's origin there is a pause of two seconds.
    bool isProfileValid(const QString& path, TestChartColorSpace colorSpace, eWorkflowType workflow);
    void blockProfileErrorDialogs();

    // --- Pictures
    static QPixmap transformImage(const QString& image, const QString& output, const QString& profile);
    static bool extractProfileFromImage(const QString& image, const QString& profile);

    // --- Colour maths. Lab values are L, a, b; a result is written only when the answer is true.
    static bool getDeltaEAB(const QVector<double>& first, const QVector<double>& second, double& result);
    static bool getDeltaECMC(const QVector<double>& first, const QVector<double>& second, double l, double c,
                             double& result);
    static bool getDeltaE94(const QVector<double>& first, const QVector<double>& second, double kL, double kC,
                            double kH, double& result);
    static bool getDeltaE2000(const QVector<double>& first, const QVector<double>& second, double kL, double kC,
                              double kH, double& result);
    static QList<double> getColorCords(_YKColor* color);
    // Of a spectrum. The text becomes the name of the engine's status.
    static double getLUXFromSpectral(const QList<double>& spectrum, QString& status);
    static double getCRIFromSpectral(const QList<double>& spectrum, int* rounded, char* text, QString& status);
    static double getColorTempFromSpectralEmissive(const QList<double>& spectrum, QString& status);
    static double getColorTempFromSpectralReflectance(const QList<double>& spectrum, QString& status);
    static double pxy2Kelvin(double x, double y); // in steps of 5 K; 0 for what is no white
    static QColor convertLab2RGB(double L, double a, double b);
    static bool convertTargetColorToEstimatedLab(const QVector<double>& values, YKCT::LabColorValue& lab);

    // --- Printer settings as the engine's parameters, which belong to the caller; null on failure
    static _YKProfileParams* createPrinterProfileParams(const LightingInfo& lighting);
    static _YKProfileParams* createPrinterProfileParams(const ProfileSettingsInfo& settings);
    static _YKProfileParams* createPrinterProfileParams(TestChartColorSpace colorSpace, const PlusNColorInfo* inks);
    static _YKProfileParams* createPrinterProfileParams(const ProfileSettingsInfo& settings,
                                                        const LightingInfo& lighting);
    static _YKProfileParams* createPrinterProfileParams(const ProfileSettingsInfo& settings,
                                                        const LightingInfo& lighting, const TestChartInfo& chart,
                                                        const QMap<QString, QString>& attributes = {});
    static _YKProfileParams* createPrinterProfileParams(const ProfileSettingsInfo& settings,
                                                        const LightingInfo& lighting, const TestChartInfo& chart,
                                                        const OBCInfo& obc,
                                                        const QMap<QString, QString>& attributes = {});
    // After false the first has released the parameters; the second leaves them to the caller.
    static bool addProfileSettingsInfo(_YKProfileParams* params, const ProfileSettingsInfo& settings);
    static bool addViewingEnvToProfileParams(_YKProfileParams* params, const LightingInfo& lighting);
    static _YKViewingEnvironment* createViewingEnvRef(const LightingInfo& lighting, RFStatus& status);
    static _YKBlackGeneration* createBlackGen(const ProfileSettingsInfo& settings, RFStatus& status);
    // The number of extra inks written, -1 for none.
    static int setUpInkGeneration(YKColorSpace space, _YKProfileParams* params, const ProfileSettingsInfo& settings);
    static void cleanUpPrinterProfileElements(_YKProfileParams* params, _YKInkLimit* limit, _YKBlackGeneration* black,
                                              _YKViewingEnvironment* environment, _YKColor** first, _YKColor** second,
                                              int count);

    // --- and back. The records stay as they were when anything can't be read.
    static bool populatePrinterProfileSettingsWithProfileParams(_YKProfileParams* params, ProfileSettingsInfo& settings,
                                                                bool withWhitePoint);
    static bool populatePrinterLightingInfoWithProfileParams(_YKProfileParams* params, LightingInfo& lighting);
    static int getInkCurveType(const double* first, const double* second, int count); // an InkCurveType, or -1

    // --- Black generation: the curve of a preset, and a curve's black at the lightnesses asked for
    static QList<BlackCoordinate> getCurvePoints(int maximumBlack, double blackStart, BlackCurveType type);
    static void getCurvePlotPoints(const double* K, const double* L, int count, double* plotL, double* plotK,
                                   int plotCount);

    // --- Building printer profiles, on the thread that builds. True only for a finished profile, with status 0; a
    // profile that didn't get the white point chosen for it has status 11.
    bool createPrinterProfile(const QString& path, const ProfileSettingsInfo& settings, const LightingInfo& lighting,
                              TestChartInfo& chart, const QList<YKCT::Patch>& patches, RFStatus& status);
    bool createOBCPrinterProfile(const QString& path, TestChartInfo& chart, const ProfileSettingsInfo& settings,
                                 const LightingInfo& lighting, const OBCInfo& obc, RFStatus* status);
    // True also when the user stopped it (status 53). The error text, where there is one, is meant for the user.
    bool optimizePrinterProfile(const QString& path, const QString& sourceProfile, const ProfileSettingsInfo& settings,
                                const TestChartInfo& chart, QList<YKCT::Patch> patches, QString& error,
                                eIlluminationMode condition, eWorkflowType workflow, RFStatus& status);

    // --- Watching a build from another thread: percent, or -1 when none runs
    int getPrinterProfilingProgress() const;
    static int getPrinterProfilingProgress(_YKProgressControlHandle* control, int floor);
    int getPrinterOptimizationProgress(); // never falls
    // True when there was nothing to stop, too.
    bool cancelPrinterProfileCreation();
    static bool cancelPrinterProfileCreation(_YKProgressControlHandle* control);
    bool cancelPrinterProfileOptimization();

    // --- The metadata by which the application knows its own profiles
    static void attachChromaforgeMetadata(_YKNameValueMap* map, RFStatus& status);
    static void attachOBCPrinterMetadata(_YKNameValueMap* map, RFStatus& status);
    static void attachDeviceLinkMetadata(_YKNameValueMap* map, const QString& sourceName,
                                         const QString& destinationName, RFStatus& status);
    static void addNameValueMapValue(_YKNameValueMap* map, const char* key, RefraxQString& value, RFStatus* status);

    // --- How a picture would print with the current settings. Channel 0 is the print, 1 to 4 are its inks.
    bool initializeProfileSettingsPreview(const QString& picture);
    void updateProfileSettingsPreview(const ProfileSettingsInfo& settings, QImage& picture, int channel);
    void releaseProfileSettingsPreview();

    // --- Optical brighteners
    static bool getOBCCorrectedMeasurements(QList<YKCT::Patch>& patches, QList<YKCT::Patch>& grays, const int* indices,
                                            int indexCount, QList<YKCT::Patch>& corrected);
    static bool processForOBC(const QString& profile, OBCInfo& obc); // what the profile holds of them
    // The names that a profile's document gives its groups; null for documents that need none.
    static _YKCxf3ProcessFileParams* createCxf3ProcessFileParamsFromProfile(const QString& profile);

    // --- Patches made with a profile or from a picture
    static bool generateSpotColorCorrection(const QString& profile, SpotColorCorrectionSize size,
                                            const QList<YKCT::Patch>& spots, QList<YKCT::Patch>& patches);
    static bool extractColorsFromImage(QList<YKCT::Patch>& patches, const QString& picture, int count); // appends
    static bool generateOptimizationPatchesFromProfile(RefraxQString& profile, int count,
                                                       QList<YKCT::Patch>& patches); // appends
    // Writes the default profile of a printer with extra inks: paper, C, M, Y, K and one to four more.
    static bool updateCmykPlusNProfile(QList<YKCT::Patch>& inks, QString& error);

    // --- Giving back arrays of colours
    static void releaseColorChart(_YKColor** colors, int count);
    static void releaseColorRefList(const QList<_YKColor*>& colors);

    // What goes into a profile build, for whoever looks into one that went wrong.
    static void saveProfileDataTofile(const QString& profileName, const ProfileSettingsInfo& settings, int targetCount,
                                      QList<YKCT::Patch>& patches);

public slots:
    void onEnableProfileErrorDialogs();

private:
    using SaveDocument = std::function<bool(_YKProgressControlHandle*)>;
    bool buildPrinterProfile(const QString& path, const ProfileSettingsInfo& settings, RFStatus& status,
                             const QString& unknownFailure, const SaveDocument& save);
    void startProgress(ProgressChannel& channel, RFStatus& status, const QString& notCreated); // or throws
    static void writeChosenWhitePoint(const QString& path, const ProfileSettingsInfo& settings, eWorkflowType workflow,
                                      RFStatus& status);
    void warnAboutOrigin(const QString& text);

    static RefraxSDKWrapper* _instance;

    std::unique_ptr<DeviceMatrixSelector> _matrixSelector; // may be null
    ProgressChannel _profiling;
    ProgressChannel _optimization;
    std::atomic<int> _lastProgress = 0; // the floor of what is reported, see ProgressChannel
    EngineObject<_YKRefraxImage> _previewImage;
    EngineObject<_YKPrintPreviewTransform> _cmykPreview;
    EngineObject<_YKPrintPreviewTransform> _labPreview;
    int _unnamedDisplayCount = 0;
    bool _profileErrorDialogsEnabled = true;
};

#pragma once

#include "colour/XYZColorValue.h"
#include "foundation/RememberedFile.h"
#include "records/DeviceProfileRecord.h"
#include "records/DisplayColorSpace.h"
#include "records/DisplayEnums.h"
#include "records/ProfileEnums.h"

#include <refrax/display.h>

#include <QList>
#include <QObject>
#include <QPair>

#include <memory>
#include <optional>
#include <tuple>

struct DisplayInfo;

// The part of the options that goes along when a record is copied.
struct DisplayProfileOptions {
    QString _title; // of the set of options

    // White point
    eWhitePointType _whitePointType = WhitePointType_CIEIlluminant;
    eCIEIlluminant _cieIlluminant = CIEIlluminant_D65;
    int _colorTemperature = 5000;                    // K
    QList<double> _whitePointYxy{1.0, 0.313, 0.329}; // see getWhitePointYxy()
    QList<double> _whitePointUV{0.198, 0.468};       // u', v'
    QList<double> _whitePointFileValues;             // a spectrum, or Y, x, y
    RememberedFile _whitePointFile;                  // the saved measurement that they are from
    eMeasureMode _whiteMeasureMode = MeasureMode_Ambient;

    // Luminance, in cd/m2, and the light around the display
    eLuminanceSourceType _luminanceSourceType = LuminanceSourceType_Standard;
    double _luminance = 120.0;
    double _lux = -1.0; // DEFAULT_LUX
    QList<double> _luminanceFileValues;
    RememberedFile _luminanceFile;
    eMeasureMode _luminanceMeasureMode = MeasureMode_Ambient;
    int _nativeLuminance = -1;  // -1: not measured, like the next one
    int _currentLuminance = -1; // measured last while the display was adjusted
    bool _flareCorrect = false;
    bool _ambientSmartControl = false;

    // Contrast and black
    eContrastRatioType _contrastRatioType = ContrastRatioType_Native;
    RememberedFile _contrastRatioProfile; // the printer's
    int _contrastRatio = -1;              // to 1; -1 for the display's own
    double _customBlackLuminance = 0.3F;
    double _measuredBlackLuminance = 0.3F;

    // The profile
    eGammaType _gammaType = GammaType_Standard;
    double _gammaValue = 2.2;
    eIccProfileVersion _profileVersion = IccProfileVersion_4;
    ChromaticAdaptationType _chromaticAdaptation = ChromaticAdaptationType_Bradford;
    eDisplayProfileType _profileType = DisplayProfileType_Matrix;
    QString _profileName;        // see setProfileName()
    bool _cxfDataEnabled = true; // the measurements go into the profile

    // The patches, and what they showed
    eDisplayChartType _displayChartType = DisplayChartType_Small;
    RememberedFile _extractedImagePath; // the picture that further patches were taken from
    YKCT::XYZColorValue _measuredWhite;
    YKCT::XYZColorValue _measuredBlack;
    using Aims = std::tuple<QList<double>, double, double, double>; // white, its luminance, contrast, black
    std::optional<Aims> _measuredAims;                              // see setResults()
    bool _areResultsOld = false;                                    // from a file: the display may have changed since

    // The display
    QString _displayName;
    int _displayId = 0;         // the engine's number; `absentDisplay` for one that isn't connected
    QString _displayHardwareId; // of the unit; empty where it isn't known
    bool _isAppleDisplay = false;

    // The course of the measurement
    bool _clipTestResult = false; // the contrast needs no adjusting
    bool _performDDC = false;     // the display is adjusted through its cable
    bool _performPreCal = true;   // or by hand
    bool _ddcCalibrationDone = false;
    std::optional<YKCT::XYZColorValue> _firstWhite; // see ShownWhite
    bool _isTurned = false;                         // by hand, since then
    bool _useLinearVideoLuts = false;               // the display's own tables carry the calibration
    QString _monitorCalibration;               // the display's setting while it was measured, see CalibratedMonitors
    std::optional<QList<double>> _measuredFor; // see fitsMeasurements()
    eUniformityGrid _uniformityCorrection = UniformityGrid_None; // that the display is still to make, from such a grid
    QString _profileBeforeMeasurement;                           // for the comparison with the new one
};

// Everything that a display workflow aims at: profiling, verification and uniformity share it. One record serves the
// whole program; others are short-lived copies. Turns itself into the parameters of the colour engine, which documents
// and profiles carry, and back.
class DisplayProfileOptionsInfo : public QObject, public DisplayProfileOptions {
    Q_OBJECT

public:
    // Which of the monitor's presets a hardware calibration is written to.
    enum eDisplayPreset : int {
        DisplayPreset_None = -1,
        DisplayPreset_Calibration1 = 1,
        DisplayPreset_Calibration2 = 2,
    };
    // Of a monitor's hue and saturation controls.
    enum eAxisColor : int {
        AxisColor_Red = 0,
        AxisColor_Green = 1,
        AxisColor_Blue = 2,
        AxisColor_Cyan = 3,
        AxisColor_Magenta = 4,
        AxisColor_Yellow = 5,
    };

    // cd/m2. Single precision, as pages compare with them.
    static constexpr float MINIMUM_BLACK_LUMINANCE = 0.3F;
    static constexpr float MAXIMUM_BLACK_LUMINANCE = 10.0F;
    static constexpr float DEFAULT_BLACK_LUMINANCE = 0.3F;
    static constexpr double DEFAULT_LUX = -1.0; // not measured

    static constexpr double MINIMUM_GAMMA = 1.0, MAXIMUM_GAMMA = 3.0;
    static constexpr double MINIMUM_LUMINANCE = 40.0; // that can be chosen; a measured one may be lower
    static constexpr int MINIMUM_CONTRAST_RATIO = 10;

    // Attributes of the engine's parameters, and entries of a profile's metadata
    static constexpr QLatin1String TRUE_ATTRIBUTE_VALUE{"True"};
    static constexpr QLatin1String FALSE_ATTRIBUTE_VALUE{"False"};
    static constexpr QLatin1String FLARE_CORRECT_ATTRIBUTE{"Glarestop"};
    static constexpr QLatin1String MEASURED_AMBIENT{"MeasuredAmbient"};
    static constexpr QLatin1String MEASURED_WHITE{"MeasuredWhiteResult"};
    static constexpr QLatin1String MEASURED_BLACK{"MeasuredBlackResult"};
    static constexpr QLatin1String RGB_PRIMARIES{"RGBPrimaries"};
    static constexpr QLatin1String RESULTS_SEPARATOR{"|"};
    static constexpr QLatin1String DISPLAY_STANDARD_CHART_TYPE{"StandardChartType"};
    static constexpr QLatin1String PROJECTOR_PROFILE{"ProjectorProfile"};
    static constexpr QLatin1String EXTRACTED_IMAGE_FILE_PATH_ATTRIBUTE{"ExtractedImageFilePath"};
    static constexpr QLatin1String CONTRAST_RATIO_TYPE{"ContrastRatioType"};
    static constexpr QLatin1String PROFILE_FOR_CONTRAST_RATIO{"ProfileForContrastRatio"};
    // What these files held, see RememberedFile
    static constexpr QLatin1String WHITE_POINT_FILE_SUM{"WhitePointFileSum"};
    static constexpr QLatin1String LUMINANCE_FILE_SUM{"LuminanceFileSum"};
    static constexpr QLatin1String PROFILE_FOR_CONTRAST_RATIO_SUM{"ProfileForContrastRatioSum"};
    static constexpr QLatin1String EXTRACTED_IMAGE_FILE_SUM{"ExtractedImageFileSum"};
    // The display that it all belongs to
    static constexpr QLatin1String DISPLAY_NAME{"DisplayName"};
    static constexpr QLatin1String DISPLAY_HARDWARE_ID{"DisplayHardwareId"};
    // Of a display that was calibrated in its own tables
    static constexpr QLatin1String MONITOR_TARGETS{"MonitorTargets"}; // a document of settings
    static constexpr QLatin1String MONITOR_CALIBRATION{"MonitorCalibration"};

    static DisplayProfileOptionsInfo* getInstance(); // the program's record

    DisplayProfileOptionsInfo();
    DisplayProfileOptionsInfo(const DisplayProfileOptionsInfo& other);
    ~DisplayProfileOptionsInfo() override;
    DisplayProfileOptionsInfo& operator=(const DisplayProfileOptionsInfo& other);
    void copyFromAnotherInstance(const DisplayProfileOptionsInfo& other);
    // To what the user chose last for workflows of that type.
    virtual void reset(eWorkflowType type);

    // --- The colour engine's side
    // New parameters that belong to the caller; null when the options can't be expressed, which the log explains.
    _YKProfileParams* getProfileParamsRefCopy(eWorkflowType type) const;
    // The engine's object that measures and profiles, with the present options. It stays the record's.
    _YKDisplayProfileObject* getDisplayProfileObject(eWorkflowType type);
    void initDisplayProfileObject(); // the next request makes a new one
    // Takes what belongs to that step, or everything. When something can't be read, the options stay as they were, and
    // the answer is false or, where the colour engine refuses, an Exception.
    bool updateFromProfileRef(_YKProfileParams* params, eWorkflowStep step);

    // --- White point and luminance
    bool isNativeWhitePoint() const { return _whitePointType == WhitePointType_Native; }
    bool isNativeLuminance() const { return _luminanceSourceType == LuminanceSourceType_Native; }
    double targetLuminance() const { return isNativeLuminance() ? _nativeLuminance : _luminance; }
    QList<double> getWhitePointYxy() const; // of whatever kind it is; empty for the display's own
    QList<double> getWhitePointUV() const { return _whitePointUV.mid(0, 2); }
    void setWhitePoint(double u, double v) { _whitePointUV = {u, v}; }
    void setWhitePoint(double Y, double x, double y) { _whitePointYxy = {Y, x, y}; }
    double targetBlackLuminance() const; // 0 when the contrast decides

    // --- All that a profile is made for. The same number is the same aim, wherever it is from.
    using ProfileAims =
        std::tuple<QList<double>, double, eGammaType, float, eContrastRatioType, int, float, bool, bool>;
    ProfileAims profileAims() const;

    // --- What white and black became; all 0 when nobody knows. They were measured through the curves of the present
    // aims. Other aims make other curves, of which these readings say nothing.
    void setResults(const YKCT::XYZColorValue& white, const YKCT::XYZColorValue& black);
    bool areResultsTrue() const { return !_measuredAims || _measuredAims == aims(); }

    // --- The patches were measured on a display that was set for certain targets. Some others the video card can still
    // bring about. Those that ask for another setting of the display itself make the measurements worthless.
    void setMeasured() { _measuredFor = displayTargets(); }
    bool fitsMeasurements() const;

    // --- Primaries. Those below count only for a custom colour space.
    DisplayColorSpace* colorSpace() const { return _colorSpace.get(); }
    DisplayColorSpace* setRGBColorSpace(eRGBPrimaries primaries); // throws an Exception when the engine refuses it
    bool setRedPrimary(double x, double y) { return setPrimary(_primaries.red, x, y); }
    bool setGreenPrimary(double x, double y) { return setPrimary(_primaries.green, x, y); }
    bool setBluePrimary(double x, double y) { return setPrimary(_primaries.blue, x, y); }
    bool getRedPrimary(double& x, double& y) const { return getPrimary(_primaries.red, x, y); }
    bool getGreenPrimary(double& x, double& y) const { return getPrimary(_primaries.green, x, y); }
    bool getBluePrimary(double& x, double& y) const { return getPrimary(_primaries.blue, x, y); }
    const QPair<double, double>& getRedPrimary() const { return _primaries.red; }
    const QPair<double, double>& getGreenPrimary() const { return _primaries.green; }
    const QPair<double, double>& getBluePrimary() const { return _primaries.blue; }

    // --- The profile and its patches
    static constexpr bool blockVersion4Profiles() { return false; }
    void setProfileName(const QString& name); // leaves out what a file's name can't hold
    int getGridPointForDisplayChartType() const;
    int getStepsForDisplayChartType() const;

    // --- The display and the instrument
    void setDisplay(const DisplayInfo& display); // keeps the colorimeter's matrix if the display has none of its own
    void initPreCalOptions();                    // as the display was adjusted last time
    operator DisplaySpecificSettings() const;    // what is remembered of the display
    eDisplayPreset getCalibrationPreset() const;
    void setCalibrationPreset(eDisplayPreset preset);
    bool deviceReadAcceleratedMode() const;
    void setDeviceReadAcceleratedMode(bool accelerated);

    QString _displaySerialNumber;
    QString _displayManufacturerId;
    eDisplayPreset _calibratedPreset = DisplayPreset_None; // of the last hardware calibration
    QString _calibrationMatrix;                            // of the colorimeter
    bool _preCalBrightness = true;
    bool _preCalContrast = true;
    bool _preCalRgbGains = false;
    bool _hitTargetLuminance = true;
    bool _useDefaults = true;   // of the profile settings page
    bool _profileBuilt = false; // from the present engine object

private:
    struct ObjectRelease {
        void operator()(_YKDisplayProfileObject* object) const;
    };

    struct Primaries { // of Rec. 709 until others are set
        QPair<double, double> red{0.64, 0.33};
        QPair<double, double> green{0.30, 0.60};
        QPair<double, double> blue{0.15, 0.06};
    };

    static bool setPrimary(QPair<double, double>& primary, double x, double y);
    static bool getPrimary(const QPair<double, double>& primary, double& x, double& y);
    void readStoredSettings(eWorkflowType type);
    static bool isGamma(double gamma);
    static bool isChosenLuminance(double luminance);
    bool isWithinRanges() const; // as the pages leave them
    Aims aims() const;
    QList<double> displayTargets() const; // of magnitudes in which a difference of 0.0015 doesn't count

    std::unique_ptr<DisplayColorSpace> _colorSpace;
    std::unique_ptr<_YKDisplayProfileObject, ObjectRelease> _displayProfileObject;
    Primaries _primaries;
};

#pragma once

#include <calvera/export.h>

#include <QList>
#include <QString>
#include <QVector>
#include <vector>

class FileObserver;
class IMeasureObserver;
class IMessageObserver;
struct _YKColor;
namespace CVAL {
struct CalibrationPatch;
}

// The way into the library: choose a monitor, attach observers, set the targets, start. Any thread may call it.
// Without a chosen monitor operations answer false (or -1, or 0); so do those that would disturb a run, while one goes
// on.
class CALVERA_EXPORT ColorCalibrator {
public:
    using Bytes = std::vector<unsigned char>;
    using Table = std::vector<unsigned short>;
    using Indexes = std::vector<unsigned short>;

    enum eDisplayColorSpace : int {
        SPACE_UNKNOWN = -1,
        SPACE_CUSTOM,
        SPACE_ADOBE_RGB,
        SPACE_SRGB,
        SPACE_REC601,
        SPACE_REC709,
        SPACE_DCI_P3,
        SPACE_SMPTE_C,
        SPACE_NATIVE,
        SPACE_NTSC,
        SPACE_PAL_SECAM,
    };
    enum eCIEIlluminant : int { CIE_UNKNOWN = -1, CIE_D50, CIE_D55, CIE_D65, CIE_D75 };
    enum eDisplayPreset : int { PRESET_NONE = -1, PRESET_CAL1 = 5, PRESET_CAL2 = 6 };
    enum eAxisColor : int { AXIS_RED, AXIS_GREEN, AXIS_BLUE, AXIS_CYAN, AXIS_MAGENTA, AXIS_YELLOW };
    // How long the monitor is left alone: after any frame, before it is asked whether a block has come, after a
    // failure, after a change of its state.
    enum eDelayTime : int { DELAY_FRAME, DELAY_STATUS, DELAY_FAILURE, DELAY_STATE };
    enum eScalarSelect : int { SCALAR_SECOND, SCALAR_FIRST };
    enum eUniformityDataFormat : int {};

    static ColorCalibrator* getInstance();
    // Every wait of the library lasts as long as this function says for its milliseconds; null: as long as it should.
    static void setWaitScaling(int (*scaled)(int milliseconds));
    ColorCalibrator(const ColorCalibrator&) = delete;

    // --- Finding and choosing a monitor. An unknown manufacturer raises CalException, but for the second.
    bool scan(const QString& manufacturer, Indexes& indexes);
    bool isMultipleConnectionSupported(const QString& manufacturer, Indexes& indexes);
    bool setCurrentDisplay(const QString& manufacturer, const QString& serialNumber);
    bool setCurrentDisplayDirect(const QString& manufacturer, int index);
    bool closeCurrentDisplay(); // it stays the current one; a run closes it when it ends
    bool shutDown();            // ends a run, closes the monitor and forgets it
    bool displayIsSet();
    bool displayNotSet() { return !displayIsSet(); }

    // --- Observers. The measuring one belongs to the current monitor; detaching it ends a run.
    bool attach(IMessageObserver* observer);
    bool detach(IMessageObserver* observer);
    bool attach(FileObserver* observer);
    bool detach(FileObserver* observer);
    bool attach(IMeasureObserver* observer);
    bool detach(IMeasureObserver* observer);
    bool attachLoopback(IMessageObserver* observer); // frames go there instead of to the monitor
    bool detachLoopback(IMessageObserver* observer);

    // --- Targets. The colour space comes first: it resets the others.
    bool setColorSpace(eDisplayColorSpace space);
    eDisplayColorSpace colorSpace();
    bool colorSpaceName(QString& name);
    bool standardLuminance(eDisplayColorSpace space, double& luminance);
    bool setWhitePoint(double x, double y);
    bool setWhitePoint(double kelvin);
    bool setWhitePointIlluminant(eCIEIlluminant illuminant);
    bool setWhitePointNative();
    bool whitePoint(double& x, double& y);
    bool whitePointIlluminant(eCIEIlluminant& illuminant);
    bool whitePointName(QString& name);
    bool isWhitePointNative();
    bool setGamma(double gamma);
    bool setGammaSrgb();
    bool gamma(double& gamma);
    bool isGammaSrgb();
    bool setRedPrimary(double x, double y);
    bool setGreenPrimary(double x, double y);
    bool setBluePrimary(double x, double y);
    bool redPrimary(double& x, double& y);
    bool greenPrimary(double& x, double& y);
    bool bluePrimary(double& x, double& y);
    bool setLuminance(double candelas);
    bool setNativeLuminance();
    bool luminance(double& candelas);
    bool isNativeLuminance();
    bool setContrastRatio(double ratio);
    bool setContrastRatioNative();
    bool setConstantBrightness(bool constant);
    bool setUsingContrastAdjustment(bool use);
    bool isUsingContrastAdjustment();
    bool isUsingNPC();
    bool useCoefficientScaling();
    void setMinMatrixCoefficient(double bound);
    void setMaxMatrixCoefficient(double bound);
    double minMatrixCoefficient();
    double maxMatrixCoefficient();
    bool enableLuminanceCalibration(bool enable);             // answers how it was before
    bool setDemoData(QList<CVAL::CalibrationPatch>& patches); // taken for measured, instead of measuring

    // --- The monitor's presets and controls
    bool setCurrentPreset(eDisplayPreset preset);
    bool setFormerPreset(eDisplayPreset preset); // comes back when a run fails; the monitor can't tell it
    eDisplayPreset currentPreset();
    bool sendCurrentPreset();
    bool setHue(eAxisColor axis, unsigned char value);
    bool setSaturation(eAxisColor axis, unsigned char value);
    bool getHueSaturation(Bytes& values); // six hues, then six saturations
    bool firmwareVersion(unsigned char& major, unsigned char& minor);
    bool isFirmwareVersionSupported();
    bool getSerialNumber(QString& serialNumber);
    bool sendEnableOsdControls();
    bool sendDisableOsdControls();
    bool setBacklight(double value);
    bool getBacklight(double& value);
    bool setContrast(double value);
    bool contrast(double& value);
    bool setCommandDelay(eDelayTime kind, int milliseconds);
    bool commandDelay(eDelayTime kind, int& milliseconds);
    void enableReadCommands(bool enable);
    bool readCommandsEnabled(bool& enabled);
    bool sendLiteral(const Bytes& bytes);
    bool sendFactoryScreen();
    bool lutProgress(float& fraction);
    bool setDestination(eScalarSelect half);

    // --- Runs. Whichever answers true ends with the measuring observer's complete().
    bool start();
    bool startLuminanceCalibration(double candelas);
    bool contrastCalibration();
    bool startSendCalibration();
    bool achievedLuminance(double& candelas);
    bool desiredLuminance(double& candelas);
    bool isAsBefore();   // the last one has left nothing behind
    bool isPresetSent(); // by it

    // --- The calibration and its file. Those that read a file raise CalException for one that is unfit.
    bool stateLoad(const QString& profileName, const QString& displayIdentifier);
    bool stateSave(const QString& profileName, const QString& displayIdentifier);
    bool stateView(const QString& file, QString& text);
    bool readCalibrationHeader(const QString& file, QString& variant, QString& schema, QString& displayIdentifier);
    // What tells calibrations apart: that of the present one, and that in a file, for which no monitor is needed.
    bool stateFingerprint(QString& fingerprint);
    static QString fingerprintOfFile(const QString& file);
    bool isSaveCalibrationSupported();
    bool stateIsCalibrationLoaded();
    bool stateProfileName(QString& name);
    bool stateCalibrationPath(QString& path);
    bool stateSetCalibrationPath(const QString& path);
    bool stateSetColorMatrix(std::vector<double>& matrix);
    bool stateColorMatrix(std::vector<double>& matrix);

    // --- Uniformity
    bool setUniformity(bool on);
    bool getUniformity(bool& on);
    bool resetUniformity();
    bool uniformityStart();
    bool uniformitySave();
    bool uniformitySetGridSize(int rows, int columns);
    bool uniformityDeviceGridSize(unsigned long& rows, unsigned long& columns);
    bool uniformitySetPrimaryMeasurements(QVector<_YKColor*>& targets, QVector<_YKColor*>& measured);
    bool uniformitySetGridMeasurements(unsigned long row, unsigned long column, QVector<_YKColor*>& targets,
                                       QVector<_YKColor*>& measured);
    bool uniformityComputeScaling(Table& values);
    bool uniformityQuickScaling(Table& values);
    bool uniformitySetScaling(Table& values);
    bool uniformitySetFormat(eUniformityDataFormat) { return false; }

    // --- Single commands, for those who make monitors
    bool testGetClockSpeed(int& kHz);
    bool testSetClockSpeed(int kHz);
    bool testGetLatencyTimer(int& milliseconds);
    bool testSetLatencyTimer(int milliseconds);
    bool testSetFakeOpen(bool fake); // answers how it was before
    bool testFactoryReset();
    bool testSetByteDelay(int steps);
    bool testGetByteDelay(int& steps);
    bool testInitUniformity();
    bool testSendUniformity();
    bool testSendRedPreLUT(Table& codes);
    bool testSendGreenPreLUT(Table& codes);
    bool testSendBluePreLUT(Table& codes);
    bool testSendRedPostLUT(Table& codes);
    bool testSendGreenPostLUT(Table& codes);
    bool testSendBluePostLUT(Table& codes);
    bool testSetPreLUT();
    bool testSetPostLUT(unsigned int halfScaleMask); // bit 0 red, 1 green, 2 blue
    bool testGetColorMatrix();
    // The last six are offsets, for monitors that have any.
    bool testSendColorMatrix(double d00, double d01, double d02, double d10, double d11, double d12, double d20,
                             double d21, double d22, double, double, double, double, double, double);
    bool encode(double value, unsigned short& code);
    bool testMatrixEncode(double value, unsigned short& code);
    bool testPreEncode(double value, unsigned short& code);
    bool testPostEncode(double value, unsigned short& code);
    bool testReset();
    bool testCompression(const Table& table, Bytes& first, Bytes& second);
    bool testSetEncodingSignMagnitude();
    bool testSetEncodingTwosComplement();
    bool testBadLengthCommand();
    bool testReadyToReceive();
    bool testInitColorSpace();
    bool testCloseColorSpace();
    bool testApplyColorSpace(); // and closes the link
    bool test_sendBackLight(double value);
    bool test_sendContrast(double value);

private:
    ColorCalibrator();
};

#pragma once

#include "colour/MeasuredColorValue.h"
#include "foundation/RememberedFile.h"
#include "records/DisplayColorSpace.h"
#include "records/DisplayEnums.h"
#include "vocabulary/WorkflowEnums.h"

#include <QObject>
#include <QStringList>

#include <array>
#include <functional>
#include <optional>
#include <tuple>
#include <vector>

class DisplayMeasurementInfo;
class DisplayProfileOptionsInfo;
struct DisplayInfo;
struct _YKProfileParams;

// What a display is to become: white point, luminance, contrast, tone curve, primaries. The targets themselves are in
// the options that all display pages share; here are the rules for changing them, the last measurements that the user
// took as targets, and the files: saved measurements and saved options (...ModelFiles.cpp).
class DisplayProfileOptionsModel : public QObject {
    Q_OBJECT

public:
    DisplayProfileOptionsModel(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements);
    ~DisplayProfileOptionsModel() override;

    // --- White point
    void setWhitePoint(int kelvin);
    void setWhitePoint(double x, double y);
    void setWhitePointFromUV(double u, double v);
    void setWhitePoint(eCIEIlluminant illuminant);
    bool setWhitePoint(const QString& file); // a saved measurement; false, and nothing happens, when it can't be read
    void setNativeWhitePoint();
    void setWhitePointFromMeasurement(double Y, double x, double y);
    void setWhitePointType(eWhitePointType type); // "measured" also takes the last measurement
    bool setLastWhitePointMeasurement(const YKCT::MeasuredColorValue& measurement);

    eWhitePointType getWhitePointType() const;
    eCIEIlluminant getWhitePoint() const;
    int getWhitePoint_Temp() const;
    QString getWhitePointFilename() const;
    QList<double> getWhitePointYxy() const; // empty for the display's own
    QList<double> getWhitePointuv() const;
    bool isWhitepointNative() const;
    YKCT::MeasuredColorValue& getLastWhiteMeasurement() { return _lastWhiteMeasurement; }
    void setWhiteMeasureMode(eMeasureMode mode);
    eMeasureMode getWhiteMeasureMode() const;

    // --- Luminance, in cd/m2
    void setLuminance(eLuminance standard);
    void setLuminance(int luminance);
    bool setLuminance(const QString& file, eLuminanceSourceType type); // likewise
    void setNativeLuminance();
    void keepLuminance();                                   // as a number of its own, wherever it is from
    void setLuminanceSourceType(eLuminanceSourceType type); // "measured" also takes the last measurement
    void setLuxAndLum(double lux, int luminance);
    void setLuminanceFromMeasurement(int luminance);
    bool setLastWhiteLuminanceMeasurement(const YKCT::MeasuredColorValue& measurement);
    void setSameAsWhiteLuminance(); // that of the measurement that gave the white point

    eLuminanceSourceType getLuminanceSourceType() const;
    int getLuminanceCd() const;
    double getLux() const;
    QString getLuminanceFilename() const;
    bool isLuminanceNative() const;
    bool isLumMeasurementAvailable() const;
    void setLumMeasureMode(eMeasureMode mode);
    eMeasureMode getLumMeasureMode() const;

    // --- Contrast, or the black that it comes from
    void setNativeContrastRatio();
    void setContrastRatio(int ratio);
    void setISOBlackPoint();
    bool setContrastRatioFromProfile(const QString& path);
    void setCustomBlackLuminance(double luminance);
    void setMeasuredBlackLuminance(double luminance);

    int getContrastRatio() const;
    eContrastRatioType getContrastRatioType() const;
    double customBlackLuminance() const;
    double measuredBlackLuminance() const;
    QString getLastSelectedProfileForContrastRatio() const;
    bool isFixedBlackPoint() const;

    // --- Tone curve, primaries, light around the display
    void setGammaType(const QString& name); // as pages show it
    void setGammaType(eGammaType type);
    void setGammaValue(double gamma);
    eGammaType getGammaType() const;
    double getGammaValue() const;
    void setRGBColorSpace(eRGBPrimaries primaries); // with the white point and tone curve that belong to it
    RGBPrimaries* getRGBPrimaries();
    // Those of a custom colour space
    void setPrimaries(const RGBPrimaries::xy& red, const RGBPrimaries::xy& green, const RGBPrimaries::xy& blue);
    std::array<RGBPrimaries::xy, 3> getGamutCorners() const; // xy of whatever colour space it is
    void enableGlarestop(bool enable);
    bool isGlarestopEnabled() const;
    void enableAmbientLightControl(bool enable);
    bool isAmbientLightControlEnabled() const;

    // --- Workflow and display
    void initiateWorkflow(bool reset);
    void resetDisplayMeasurementInfo(); // what was measured for other targets
    // What the user changes may cost them measurements that are in no file. They are asked first, with all targets as
    // they were; what outlives the choice (settings, files) waits for the answer.
    enum class Readings { MayServe, AreOutdated }; // of other targets
    enum class Outcome { Refused, Same, ProfileOutdated, ReadingsOutdated };
    // The function answers false when it can't make the change.
    Outcome change(Readings readings, const std::function<bool()>& make);
    bool mayChoose(const DisplayInfo& display); // false: the user keeps the present one and its measurements
    void updateDataAndView();
    bool setDisplaySelected(const DisplayInfo& display); // whether it is another one
    void noteTargets();                                  // as they are before the user changes any
    void rememberTargets();                              // for the display's next workflow
    bool hasMeasuredColor() const;
    bool fitsMeasurements() const;       // whether the display needn't be set anew for the present targets
    void setTitle(const QString& title); // of the set of options

    // --- Saved measurements. The flag says whether the white point is meant or the luminance.
    QStringList getAmbientMeasurementNames() const;
    bool setilluminantFileSelected(const QString& name, bool white);
    bool setIlluminantFileSaveSelection(const QString& path, bool white, bool updateView);
    void lookAtFiles(); // that targets were taken from: what has changed there changes here
    QString getIlluminantFileSelected() const;
    QString getLuminanceFileSelected() const;
    void removeMeasurementFile(const QString& name, bool white); // another one takes its place
    bool canRemoveCustomFileIlluminant() const;
    void createFileIfMissing();

    // --- Files of options, and printer profiles to take a contrast from
    static QStringList getPrinterProfiles();
    virtual bool saveProfileOptionsToFile(const QString& path);
    virtual bool loadProfileOptionsFromCxf(const QString& path);
    virtual bool loadProfileOptionsFromProfile(const QString& path);

public slots:
    void onDisplayMeasurementsUpdated(const QString& name); // they may have come with options of their own

signals:
    void sgWorkflowChanged(eWorkflowType type);
    void sgWhitePointMeasured(double x, double y);
    void sgLuminanceMeasured(double luminance);
    void sgUpdateView();
    void sgUpdateWhitePoints(eWorkflowType type);
    void sgUpdateAmbientFilenames();
    void sgUpdateLuminanceComboBox(bool hasMeasurement);
    void sgDisplayNameChanged(QString name);
    void sgSetDisplaySettingsTitleString(QString title);
    void sgSetDisplayProfileSettingsTitleString(QString title);
    void sgAnimateUpdate(eWorkflowStep step);
    void sgResetProfile();

private:
    struct Targets;

    Targets targets() const;
    void setTargets(const Targets& targets);
    void onceChosen(std::function<void()> act); // at once, unless the user may still refuse
    bool takeLight(const QString& path, bool white);
    void renewTargets(bool mayTake); // else renamed files are found again, and no more
    void setLuminance(eLuminanceSourceType source, double luminance, double lux);
    void refuseLuminance() const;
    void updateContrastRatio();
    void setBlackLuminance(eContrastRatioType type, double& field, double luminance);
    enum class Origin { User, SettingsFile, OtherFile };
    bool takeOptions(_YKProfileParams* params, Origin origin); // and shows them
    bool readOptions(_YKProfileParams* params);
    QString targetsText();
    bool restoreTargets(const QString& display); // false when there are none
    void dropAdvancedTargets();                  // in basic workflows

    DisplayProfileOptionsInfo& _options;
    DisplayMeasurementInfo& _measurements;
    YKCT::MeasuredColorValue _lastWhiteMeasurement;
    YKCT::MeasuredColorValue _lastWhiteLuminanceMeasurement;
    QString _notedTargets;
    std::optional<std::tuple<eContrastRatioType, int, RememberedFile, double, double, bool>>
        _advancedTargets;           // remembered
    bool _hasLoadedTargets = false; // before there was a display, whose own must not replace them
    Origin _origin = Origin::User;  // of the targets, as long as the user changes none
    std::vector<std::function<void()>>* _waiting = nullptr; // see onceChosen()
};

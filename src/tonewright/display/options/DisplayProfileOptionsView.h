#pragma once

#include "display/options/ChoiceList.h"
#include "display/options/DisplayProfileOptionsModel.h"
#include "foundation/RememberedFile.h"
#include "records/DisplayEnums.h"
#include "vocabulary/DisplayInfo.h"
#include "vocabulary/WorkflowEnums.h"

#include <QPointer>
#include <QWidget>

#include <functional>
#include <memory>
#include <type_traits>

class DeviceDisplayMeasurementBase;
class DisplayPatchMeasureDelegate;
class QComboBox;
enum eWorkflowButton : int;

namespace Ui {
class DisplayProfileOptionsForm;
}
namespace YKCT {
class MeasuredColorValue;
}

// The page on which the user says what a display is to become. The model keeps the targets. Changing one of those that
// the display is adjusted to makes its measurements worthless, so they go at once.
//
// The class has four files: the page as a whole, white point and luminance (...White.cpp), contrast, gamma and
// primaries (...Tone.cpp), and measuring a target (...Measuring.cpp).
class DisplayProfileOptionsView : public QWidget {
    Q_OBJECT

public:
    explicit DisplayProfileOptionsView(DisplayProfileOptionsModel* model, QWidget* parent = nullptr);
    ~DisplayProfileOptionsView() override;

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgEnableWorkflowButton(eWorkflowButton button, bool enable);
    void sgRebuildAssetView(eWorkflowType type);
    void sgMeasurementInProgress(bool inProgress); // with an instrument, for one of the targets

public slots:
    void onUpdateView();
    void onWorkflowChanged(eWorkflowType type);
    void onSetDisplaySettingsTitleString(const QString& title);
    void resetDisplayMeasurementInfo();

    // --- Files
    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);
    void onLoadInDisplayProfileOptionsPage(const QString& path);
    bool onDisplayProfileOptionsDropped(const QString& path);
    bool onIccProfileDropped(const QString& path); // false for a profile that can't be used here

protected:
    void resizeEvent(QResizeEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

private slots:
    // --- Display and presets
    void on_multiDisplayWidget_displaySelected(DisplayInfo display);
    void on_presetCombobox_activated(int index);
    void on_chkWarmupMessage_clicked(bool checked);

    // --- White point
    void on_whitePointComboBox_activated(int index);
    void on_colorTempSliderTss_dataChanged(float kelvin);
    void on_xTss_dataChanged(float) { updateWhiteXy(); }
    void on_yTss_dataChanged(float) { updateWhiteXy(); }
    void on_uTss_dataChanged(float) { updateWhiteUv(); }
    void on_vTss_dataChanged(float) { updateWhiteUv(); }
    void on_cbWhitePointMeasurements_activated(int index);
    void on_rmWhiteMeasureButton_pressed();

    // --- Luminance
    void on_luminanceComboBox_activated(int index);
    void on_luminanceSliderTss_dataChanged(float luminance);
    void on_cbLuminanceMeasurements_activated(int index);
    void on_rmLumMeasureButton_pressed();
    void on_chkSameAsWhite_stateChanged(int state);

    // --- Contrast, gamma, primaries, surroundings
    void on_cbContrastRatio_activated(int index);
    void on_contrastRatioTss_dataChanged(float ratio);
    void on_cbProfileContrastRatio_activated(int index);
    void on_edCustomBlackPointLum_returnPressed();
    void on_edCustomBlackPointLum_editingFinished();
    void on_gammaComboBox_activated(int index);
    void on_gammaTss_dataChanged(float gamma);
    void on_primariesWidget_sgUseCustomColorSpace(bool isCustom);
    void on_chkFlare_clicked(bool checked);
    void on_chkRoomsense_clicked(bool checked);

    // --- Measuring a target
    void on_cbMeasureModes_activated(int index);
    void on_cbLumMeasureModes_activated(int index);
    void onSavedMeasurements(const QString& file, bool isWhite);
    void onCancelled();
    void onKeepMeasurement(YKCT::MeasuredColorValue& measurement);
    void onDeviceOnline(bool online);

private:
    enum class Target { None, WhitePoint, Luminance, Black };

    void initPage();
    void registerListeners();
    void updateSections(); // which ones there are, by workflow and edition
    void disableControls(bool disable);
    // Whatever the user changes here goes through these two: all is as before, and the answer false, when they keep
    // their measurements. The first argument is for the log; the function may answer false when it can't be done.
    template<class Change>
    bool changeDisplay(const char* name, const Change& change) { // which would have to be measured anew
        return apply(name, DisplayProfileOptionsModel::Readings::AreOutdated, change);
    }
    template<class Change>
    bool changeProfile(const char* name, const Change& change) { // for which the measurements may do
        return apply(name, DisplayProfileOptionsModel::Readings::MayServe, change);
    }
    template<class Change>
    bool apply(const char* name, DisplayProfileOptionsModel::Readings readings, const Change& change) {
        return note(name, _model->change(readings, [&change] {
            if constexpr (std::is_same_v<decltype(change()), bool>)
                return change();
            else
                return change(), true;
        }));
    }
    bool note(const char* name, DisplayProfileOptionsModel::Outcome outcome);
    void showMeasuredDataNotice();
    void populatePresetCombobox();
    void applyPreset();  // once for each workflow
    void followPreset(); // made anew, unless that would cost readings or what the user has changed since
    QList<double> presetTargets() const;
    void populateAmbientFilenames();
    bool load(bool (DisplayProfileOptionsModel::*read)(const QString&), const QString& path, const QString& failure);
    void fillFileLists();
    bool takeSaved(const QComboBox& lights, bool hasOther, const std::function<bool(const QString& file)>& take);

    // --- White point
    void populateWhitePointComboBox(eWorkflowType type);
    void setWhitePoint(eWhitePoint key); // the user's choice
    bool takeWhitePoint(eWhitePoint key);
    void showWhitePoint(); // the model's
    void showWhitePointPage(eWhitePoint key);
    bool isDaylight() const;
    void updateWhiteXy();
    void updateWhiteUv();
    void onDrawXyPlot();

    // --- Luminance
    void populateLuminanceComboBox();
    bool setLuminance(eLuminance key); // false when it can't be taken
    void showLuminance();
    void showLuminancePage(eLuminance key);
    eLuminance ownLuminance() const; // what the combo box shows
    bool canFollowWhitePoint() const;
    void followWhitePoint();
    void loosenLuminance();
    void updateLuminanceLink();

    // --- Contrast, gamma, primaries
    void populateContrastRatioComboBox();
    void showContrast();
    void refuse(const QString& reason);
    void updateCustomBlackLuminance();
    void showCustomBlackLuminance();
    void listContrastProfiles();
    void takeContrastFromProfile(); // the last one, else the first
    void showContrastProfile();
    bool takeContrastFromProfile(const QString& path);
    void populateGammaComboBox();
    void showGamma();
    void showGamut();
    void onShoeSoleViewChanged(bool isUPrimeVPrime);
    void storePrimaries();

    // --- Measuring
    void initRequests();
    void populateMeasureModesCb();
    void startMeasuring(Target target, eMeasureMode mode);
    void endMeasuring();
    void removeMeasurement();
    void showMeasurement();

    const std::unique_ptr<Ui::DisplayProfileOptionsForm> ui;
    DisplayProfileOptionsModel* const _model;
    QString _title;
    RememberedFile _preset; // that was chosen last
    QList<double> _presetTargets;
    bool _presetApplied = false;
    bool _isNoticeDue = false;
    bool _returnPressed = false; // the black luminance was checked by that

    ChoiceList<eWhitePoint> _whitePoints;
    ChoiceList<eLuminance> _luminances;

    Target _measuring = Target::None;
    eMeasureMode _measureMode = MeasureMode_Ambient;
    QPointer<DeviceDisplayMeasurementBase> _measurement; // what guides the user meanwhile
    std::unique_ptr<DisplayPatchMeasureDelegate> _whiteRequest;
    std::unique_ptr<DisplayPatchMeasureDelegate> _luminanceRequest;
    std::unique_ptr<DisplayPatchMeasureDelegate> _blackRequest;
};

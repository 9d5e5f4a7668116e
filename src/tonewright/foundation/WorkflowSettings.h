/*
 * Gives the rest of the program typed access to a settings file. A constexpr constant holds each
 * value's key, along with a default or a reading rule where one can be fixed in advance, and the
 * getters and setters hand that constant on. The constant's type selects the read() overload, so
 * it also decides how the stored value is interpreted, while write() uses nothing but the key. The
 * class declares no copies of the values, so its users share state through the file behind
 * _settings. They reach the object through getInstance(), since the constructor is private.
 */
#pragma once

#include "foundation/BaseSettings.h"
#include "vocabulary/WorkflowEnums.h"

#include <QStringList>

#include <array>

// What the workflow pages remember between runs. Every getter reads the file's value, every setter writes it at once.
class WorkflowSettings : public BaseSettings {
    Q_OBJECT

public:
    // A flag that the file holds as the text "true" or "false".
    struct TextFlag {
        // Points to text that the struct does not own. The constants below give it string
        // literals, which last as long as the program; the data of a temporary string would
        // dangle.
        const char* key;
        // Holds for a flag that the file does not have. Among the flags below, only
        // PerformCalibration falls back to true.
        bool fallback;
    };
    // A list of names; some lists never show empty ones.
    struct NameList {
        const char* key;
        // Acts when the list is read, not when it is stored, because write() sees only the key. A
        // list {"A", "", "B"} is saved with all three entries; it comes back as {"A", "B"} if this
        // is true and unchanged if it is false.
        bool dropEmpty;
    };

    static constexpr int DEFAULT_PROJECTOR_WHITEPOINT_LIGHTNESS = 60;
    static constexpr int DEFAULT_PROJECTOR_MAX_DELTA_E = 3;
    // Has to stand above the setting built from it: the initializer of a static constexpr member
    // can use only members that are declared before it.
    static constexpr double DEFAULT_SONDOR_TOLERANCE = 1.5;
    static constexpr double DEFAULT_SONDOR_RGB_TOLERANCE = 0.6;
    // A C string, since a QString cannot be a constexpr constant. The read() for Setting<const
    // char*> hands it out as a QString.
    static constexpr const char* DEFAULT_TESTCHART_SETTINGS = "Default";
    static constexpr const char* DEFAULT_MEASUREMENTS_SETTINGS = "Default";
    static constexpr const char* DEFAULT_PRINTER_PROFILE_SETTINGS = "Default";

    // Folded-out sections of settings pages
    static constexpr Setting<bool> SETTINGS_APP_SETTINGS{"AppSettingsNode", true};
    // Each section has a key of its own, so folding one leaves the others as they are. These start
    // closed, while AppSettingsNode starts open.
    static constexpr Setting<bool> SETTINGS_PERCEPTUAL_NODE_EXPANDED{"PerceptualNodeExpanded", false};
    static constexpr Setting<bool> SETTINGS_WHITEPOINT_NODE_EXPANDED{"WhitePointNodeExpanded", false};
    static constexpr Setting<bool> SETTINGS_TABLES_NODE_EXPANDED{"TablesNodeExpanded", false};
    static constexpr Setting<bool> SETTINGS_ADVANCED_NODE_EXPANDED{"AdvancedNodeExpanded", false};
    static constexpr Setting<bool> SETTINGS_DEVICE_NODE_EXPANDED{"DeviceNodeExpanded", false};
    static constexpr Setting<bool> SETTINGS_PAPER_NODE_EXPANDED{"PaperNodeExpanded", false};
    static constexpr Setting<bool> SETTINGS_PATCH_NODE_EXPANDED{"PatchNodeExpanded", false};

    // Last names of the printer workflows
    static constexpr Setting<const char*> SETTINGS_KEY_PPC_TESTCHART_PAGE{"LastProfileCreationTestChart",
                                                                          DEFAULT_TESTCHART_SETTINGS};
    static constexpr Setting<const char*> SETTINGS_KEY_PPC_MEASUREMENT_PAGE{"LastProfileCreationMeasurements",
                                                                            DEFAULT_MEASUREMENTS_SETTINGS};
    // There is one such key, for PPC, whereas test charts and measurements have a key for each of
    // PPC, PPO, OBC and LIN.
    static constexpr Setting<const char*> SETTINGS_KEY_PPC_PRINTER_PROFILE_CREATION_PAGE{
        "LastUsedProfileConfiguration", DEFAULT_PRINTER_PROFILE_SETTINGS};
    // The key must stay as it is, letter for letter. It is what finds the value in existing files,
    // and a changed key would leave the names saved so far unread.
    static constexpr Setting<const char*> SETTINGS_KEY_PPO_TESTCHART_PAGE{"LastProfileOptmizationTestChart",
                                                                          DEFAULT_TESTCHART_SETTINGS};
    static constexpr Setting<const char*> SETTINGS_KEY_PPO_MEASUREMENT_PAGE{"LastProfileOptimizationMeasurements",
                                                                            DEFAULT_MEASUREMENTS_SETTINGS};
    static constexpr Setting<const char*> SETTINGS_KEY_OBC_TESTCHART_PAGE{"LastOBCTestChart",
                                                                          DEFAULT_TESTCHART_SETTINGS};
    static constexpr Setting<const char*> SETTINGS_KEY_OBC_MEASUREMENT_PAGE{"LastOBCMeasurements",
                                                                            DEFAULT_MEASUREMENTS_SETTINGS};
    static constexpr Setting<const char*> SETTINGS_KEY_LIN_TESTCHART_PAGE{"LastLinearizationTestChart",
                                                                          DEFAULT_TESTCHART_SETTINGS};
    static constexpr Setting<const char*> SETTINGS_KEY_LIN_MEASUREMENT_PAGE{"LastLinearizationMeasurements",
                                                                            DEFAULT_MEASUREMENTS_SETTINGS};

    // Names offered in combo boxes
    static constexpr NameList SETTINGS_KEY_HOT_FOLDER{"HotFolder", false};
    static constexpr NameList SETTINGS_KEY_PRINTER_NAMES{"PrinterNames", true};
    // Keeps its empty entries, as HotFolder does, so code that fills a combo box from this list
    // has to cope with a blank name.
    static constexpr NameList SETTINGS_KEY_PAPER_NAMES{"PaperNames", false};
    static constexpr NameList SETTINGS_KEY_COMPANY_NAMES{"CompanyNames", true};
    static constexpr NameList SETTINGS_KEY_LOCATION_NAMES{"LocationNames", true};
    static constexpr NameList SETTINGS_KEY_CLIENT_NAMES{"ClientNames", true};
    static constexpr NameList SETTINGS_KEY_BRAND_NAMES{"BrandNames", true};
    static constexpr NameList SETTINGS_KEY_JOBID_NAMES{"JobIDNames", true};
    static constexpr NameList SETTINGS_KEY_SUBSTRATE_NAMES{"SubstrateNames", true};

    // Displays and projectors
    static constexpr Setting<int> CALIBRATION_PRESET{"CalibrationPreset", 1};
    static constexpr Setting<const char*> SETTINGS_KEY_PRESET_NAME{"LastPresetSelected", "Custom"};
    // The default is -1, as for the luminance settings below. Callers have to handle a negative
    // number before they use the result as an enumerator, an index or a luminance.
    static constexpr Setting<int> SETTINGS_RGB_PRIMARY{"LastRGBPrimary", -1};
    // All six coordinates share this one text, so a write replaces red, green and blue together.
    // The u'v' numbers have a text of their own.
    static constexpr Setting<const char*> SETTINGS_RGB_PRIMARY_XY{"LastRGBPrimary_xy", ""};
    static constexpr Setting<const char*> SETTINGS_RGB_PRIMARY_UV{"LastRGBPrimary_uv", ""};
    static constexpr Setting<int> SETTINGS_KEY_LUMINANCE_VALUE{"LastLuminanceValue", -1};
    static constexpr Setting<int> SETTINGS_KEY_LUMINANCE_TYPE{"LastLuminanceTypeSelected", -1};
    static constexpr Setting<int> SETTINGS_KEY_LUMINANCE_SOURCE{"LastLuminanceSourceSelected", -1};
    // A bare key without a default: the "None" that stands in for a missing name is translated at
    // run time, so it cannot be part of a constexpr Setting.
    static constexpr const char* SETTINGS_KEY_LUMINANCE_FILE = "LastLuminanceSelectionFile";   // none: "None"
    static constexpr const char* SETTINGS_KEY_ILLUMINANT_FILE = "LastIlluminantSelectionFile"; // none: "None"
    static constexpr Setting<int> SETTINGS_KEY_PROJECTOR_WHITEPOINT_LIGHTNESS{"ProjectorWhitePointLightness", 0};
    static constexpr Setting<int> SETTINGS_KEY_PROJECTOR_MAX_DELTA_E{"ProjectorAlignmentMaxDeltaE", 0};
    // Also a bare key, because the caller of getDefaultDisplayDeviceName() brings the fallback
    // along.
    static constexpr const char* SETTINGS_KEY_DEFAULT_DISPLAY_DEVICE_NAME = "DefaultDisplayDeviceName";
    // The type matters here. As a TextFlag it goes to the read() for the words "true" and "false";
    // declared as Setting<bool> it would go to another overload and existing files would be read
    // by other rules.
    static constexpr TextFlag SETTINGS_KEY_ACCELERATED_MEASUREMENT_MODE{"FastModeOn", false};
    static constexpr TextFlag SETTINGS_KEY_PERFORM_CALIBRATION{"PerformCalibration", true};
    static constexpr TextFlag SETTINGS_KEY_IGNORE_DISPLAY_CHECK{"IgnoreDisplayCheck", false};
    static constexpr Setting<bool> SETTINGS_KEY_NEED_TO_CLEAR_CALIBRATION{"NeedToClearCalibration", false};

    // Preview images
    static constexpr Setting<bool> SETTINGS_KEY_LAST_BA_IMAGE_CUSTOM{"LastLoadedBAImageTypeCustom", false};
    // The standard and the custom image have separate keys beside the flag that chooses between
    // them, so switching the type loses neither name. The print preview settings below work the
    // same way.
    static constexpr Setting<const char*> SETTINGS_KEY_LAST_LOADED_BA_IMAGE{"LastLoadedBAImage", ""};
    static constexpr Setting<const char*> SETTINGS_KEY_LAST_LOADED_CUSTOM_BA_IMAGE{"LastLoadedCustomBAImage", ""};
    static constexpr Setting<bool> SETTINGS_KEY_LAST_PRINT_PREVIEW_TYPE_CUSTOM{"LastPrintPreviewImageTypeCustom",
                                                                               false};
    static constexpr Setting<const char*> SETTINGS_KEY_LAST_PRINT_PREVIEW_STANDARD{"LastPrintPreviewStandardImageName",
                                                                                   ""};
    static constexpr Setting<const char*> SETTINGS_KEY_LAST_PRINT_PREVIEW_CUSTOM{"LastPrintPreviewCustomImageName", ""};

    // The application
    static constexpr Setting<bool> SETTINGS_KEY_USE_EASY_MODE{"UseEasyMode", false};
    static constexpr Setting<bool> SETTINGS_KEY_CHECK_UPDATES_AT_STARTUP{"CheckUpdatesAtStartup", true};
    // This and the system folder are independent flags. Nothing in the two setters makes them
    // exclude each other, so callers must expect both on or both off.
    static constexpr Setting<bool> SETTINGS_KEY_SAVE_TO_USER_FOLDER{"SaveToUserFolder", true};
    static constexpr Setting<bool> SETTINGS_KEY_SAVE_TO_SYSTEM_FOLDER{"SaveToSystemFolder", false};
    static constexpr const char* SETTINGS_KEY_HOT_FOLDER_LAST_SELECTED = "LastHotFolderSelected"; // none: "None"
    // Written in the form that Qt's file dialogs take: a description, then the patterns in
    // parentheses.
    static constexpr Setting<const char*> SETTINGS_KEY_FILTER{"MeasurementFilesFilter", "Measurement Files (*.mxf)"};
    static constexpr Setting<double> SETTINGS_KEY_MISMATCH_TOLERANCE{"MeasurementTolerance", DEFAULT_SONDOR_TOLERANCE};
    static constexpr Setting<double> SETTINGS_KEY_MISMATCH_RGB_TOLERANCE{"MeasurementRGBTolerance",
                                                                         DEFAULT_SONDOR_RGB_TOLERANCE};

    // Made on first use; it lasts until the process ends.
    static WorkflowSettings* getInstance();

    // --- Folded-out sections
    bool isAppSettingsNodeExpanded() const { return read(SETTINGS_APP_SETTINGS); }
    void setAppSettingsNodeExpanded(bool on) { write(SETTINGS_APP_SETTINGS, on); }
    bool isPerceptualNodeExpanded() const { return read(SETTINGS_PERCEPTUAL_NODE_EXPANDED); }
    void setPerceptualNodeExpanded(bool on) { write(SETTINGS_PERCEPTUAL_NODE_EXPANDED, on); }
    bool isWhitePointNodeExpanded() const { return read(SETTINGS_WHITEPOINT_NODE_EXPANDED); }
    void setWhitePointNodeExpanded(bool on) { write(SETTINGS_WHITEPOINT_NODE_EXPANDED, on); }
    bool isTablesNodeExpanded() const { return read(SETTINGS_TABLES_NODE_EXPANDED); }
    void setTablesNodeExpanded(bool on) { write(SETTINGS_TABLES_NODE_EXPANDED, on); }
    bool isAdvancedNodeExpanded() const { return read(SETTINGS_ADVANCED_NODE_EXPANDED); }
    void setAdvancedNodeExpanded(bool on) { write(SETTINGS_ADVANCED_NODE_EXPANDED, on); }
    bool isDeviceNodeExpanded() const { return read(SETTINGS_DEVICE_NODE_EXPANDED); }
    void setDeviceNodeExpanded(bool on) { write(SETTINGS_DEVICE_NODE_EXPANDED, on); }
    bool isPaperNodeExpanded() const { return read(SETTINGS_PAPER_NODE_EXPANDED); }
    void setPaperNodeExpanded(bool on) { write(SETTINGS_PAPER_NODE_EXPANDED, on); }
    bool isPatchNodeExpanded() const { return read(SETTINGS_PATCH_NODE_EXPANDED); }
    void setPatchNodeExpanded(bool on) { write(SETTINGS_PATCH_NODE_EXPANDED, on); }

    // --- Last names of the printer workflows
    QString getLastMeasurementName(eWorkflowType type) const;
    void setLastMeasurementName(eWorkflowType type, const QString& name);
    // The workflow type has to be passed because chart names are kept under a separate key for
    // each workflow, like the measurement names. The profile settings name below has a single key
    // and needs no type.
    QString getLastTestChartName(eWorkflowType type) const;
    void setLastTestChartName(eWorkflowType type, const QString& name);
    QString getLastProfileSettingsWorkspaceName() const { return read(SETTINGS_KEY_PPC_PRINTER_PROFILE_CREATION_PAGE); }
    void setLastProfileSettingsWorkspaceName(const QString& name) {
        write(SETTINGS_KEY_PPC_PRINTER_PROFILE_CREATION_PAGE, name);
    }

    // --- Names offered in combo boxes
    QStringList getHotFolder() const; // never empty: an entry "None" (translated) stands for no folder
    void setHotFolder(const QStringList& folders) { write(SETTINGS_KEY_HOT_FOLDER, folders); }
    QStringList getPrinterNames() const { return read(SETTINGS_KEY_PRINTER_NAMES); }
    void setPrinterNames(const QStringList& names) { write(SETTINGS_KEY_PRINTER_NAMES, names); }
    // Overwrites the very list that getPrinterNames() reads. No separate list of defaults is kept,
    // so a call replaces whatever names were stored before, the user's own among them.
    void setDefaultPrinterNames(const QStringList& names) { setPrinterNames(names); }
    QStringList getPaperNames() const { return read(SETTINGS_KEY_PAPER_NAMES); }
    void setPaperNames(const QStringList& names) { write(SETTINGS_KEY_PAPER_NAMES, names); }
    QStringList getCompanyNames() const { return read(SETTINGS_KEY_COMPANY_NAMES); }
    void setCompanyNames(const QStringList& names) { write(SETTINGS_KEY_COMPANY_NAMES, names); }
    QStringList getLocationNames() const { return read(SETTINGS_KEY_LOCATION_NAMES); }
    void setLocationNames(const QStringList& names) { write(SETTINGS_KEY_LOCATION_NAMES, names); }
    QStringList getClientNames() const { return read(SETTINGS_KEY_CLIENT_NAMES); }
    void setClientNames(const QStringList& names) { write(SETTINGS_KEY_CLIENT_NAMES, names); }
    QStringList getBrandNames() const { return read(SETTINGS_KEY_BRAND_NAMES); }
    void setBrandNames(const QStringList& names) { write(SETTINGS_KEY_BRAND_NAMES, names); }
    QStringList getJobIDNames() const { return read(SETTINGS_KEY_JOBID_NAMES); }
    void setJobIDNames(const QStringList& names) { write(SETTINGS_KEY_JOBID_NAMES, names); }
    QStringList getSubstrateNames() const { return read(SETTINGS_KEY_SUBSTRATE_NAMES); }
    void setSubstrateNames(const QStringList& names) { write(SETTINGS_KEY_SUBSTRATE_NAMES, names); }

    // --- Displays and projectors. Enumerations are kept as their numbers.
    int getCalibrationPreset() const { return read(CALIBRATION_PRESET); }
    // Since the bare number goes into the file, renumbering the presets would give another meaning
    // to files that already exist. The same holds for the primaries and for the luminance type and
    // source below.
    void setCalibrationPreset(int preset) { write(CALIBRATION_PRESET, preset); }
    QString getSelectedPreset() const { return read(SETTINGS_KEY_PRESET_NAME); }
    void setSelectedPreset(const QString& name) { write(SETTINGS_KEY_PRESET_NAME, name); }
    int getLastRGBPrimary() const { return read(SETTINGS_RGB_PRIMARY); }
    void setLastRGBPrimary(int primaries) { write(SETTINGS_RGB_PRIMARY, primaries); }
    // Two numbers each of red, green and blue. Without all six in the file the outputs stay as they were.
    bool getLastxyPrimaries(double& redX, double& redY, double& greenX, double& greenY, double& blueX,
                            double& blueY) const;
    bool setLastxyPrimaries(double redX, double redY, double greenX, double greenY, double blueX, double blueY);
    // Initialize the six variables before the call, as for getLastxyPrimaries(): a file without
    // the numbers leaves them untouched, and they would then be read uninitialized.
    bool getLastuvPrimaries(double& redU, double& redV, double& greenU, double& greenV, double& blueU,
                            double& blueV) const;
    bool setLastuvPrimaries(double redU, double redV, double greenU, double greenV, double blueU, double blueV);
    int getLuminanceValueSelected() const { return read(SETTINGS_KEY_LUMINANCE_VALUE); }
    void setLuminanceValueSelected(int luminance) { write(SETTINGS_KEY_LUMINANCE_VALUE, luminance); }
    int getLuminanceTypeSelected() const { return read(SETTINGS_KEY_LUMINANCE_TYPE); }
    void setLuminanceTypeSelected(int type) { write(SETTINGS_KEY_LUMINANCE_TYPE, type); }
    int getLuminanceSourceSelected() const { return read(SETTINGS_KEY_LUMINANCE_SOURCE); }
    void setLuminanceSourceSelected(int source) { write(SETTINGS_KEY_LUMINANCE_SOURCE, source); }
    // May return the translated "None" instead of a file name, so callers have to test for it
    // before they open the result as a file.
    QString getLuminanceFileSelected() const { return readFileName(SETTINGS_KEY_LUMINANCE_FILE); }
    // Goes through setValue() because the key is a plain string; write() needs a constant with a
    // key member.
    void setLuminanceFileSelected(const QString& file) { setValue(SETTINGS_KEY_LUMINANCE_FILE, file); }
    QString getIlluminantFileSelected() const { return readFileName(SETTINGS_KEY_ILLUMINANT_FILE); }
    void setIlluminantFileSelected(const QString& file) { setValue(SETTINGS_KEY_ILLUMINANT_FILE, file); }
    int getProjectorWhitePointLightness() const { return read(SETTINGS_KEY_PROJECTOR_WHITEPOINT_LIGHTNESS); }
    int getProjectorAlignmentMaxDeltaE() const { return read(SETTINGS_KEY_PROJECTOR_MAX_DELTA_E); }
    QString getDefaultDisplayDeviceName(const QString& fallback) const;
    void setDefaultDisplayDeviceName(const QString& name) { setValue(SETTINGS_KEY_DEFAULT_DISPLAY_DEVICE_NAME, name); }
    // Tells a stored name from the fallback, which a caller of getDefaultDisplayDeviceName() could
    // not do from the result alone.
    bool hasDefaultDisplayDeviceName() const;
    bool getUseFastMode() const { return read(SETTINGS_KEY_ACCELERATED_MEASUREMENT_MODE); }
    // The file holds this flag as a word, and write() makes no text of a bool. A setter for
    // another TextFlag should therefore not be copied from the bool setters around it.
    void setUseFastMode(bool on);
    // Has a getter alone, as ignoreDisplayCheck() does: this class declares no setter of its own
    // for either flag.
    bool performCalibration() const { return read(SETTINGS_KEY_PERFORM_CALIBRATION); }
    bool ignoreDisplayCheck() const { return read(SETTINGS_KEY_IGNORE_DISPLAY_CHECK); }
    bool getNeedToClearCalibration() const { return read(SETTINGS_KEY_NEED_TO_CLEAR_CALIBRATION); }
    // Being in the file, a need noted in one run is still known in the next. It stays until
    // someone passes false here.
    void setNeedToClearCalibration(bool needed) { write(SETTINGS_KEY_NEED_TO_CLEAR_CALIBRATION, needed); }

    // --- Preview images
    bool isLastImageTypeCustom() const { return read(SETTINGS_KEY_LAST_BA_IMAGE_CUSTOM); }
    // Pass true for a custom image. The call changes the flag alone; the image names have their
    // own setters.
    void setLastImageType(bool custom) { write(SETTINGS_KEY_LAST_BA_IMAGE_CUSTOM, custom); }
    QString getLastLoadedImageName() const { return read(SETTINGS_KEY_LAST_LOADED_BA_IMAGE); }
    void setLastLoadedImageName(const QString& name) { write(SETTINGS_KEY_LAST_LOADED_BA_IMAGE, name); }
    QString getLastLoadedCustomImageName() const { return read(SETTINGS_KEY_LAST_LOADED_CUSTOM_BA_IMAGE); }
    void setLastLoadedCustomImageName(const QString& name) { write(SETTINGS_KEY_LAST_LOADED_CUSTOM_BA_IMAGE, name); }
    bool isLastPrintPreviewImageTypeCustom() const { return read(SETTINGS_KEY_LAST_PRINT_PREVIEW_TYPE_CUSTOM); }
    void setLastPrintPreviewImageType(bool custom) { write(SETTINGS_KEY_LAST_PRINT_PREVIEW_TYPE_CUSTOM, custom); }
    QString getLastStandardPrintPreviewImage() const { return read(SETTINGS_KEY_LAST_PRINT_PREVIEW_STANDARD); }
    void setLastStandardPrintPreviewImage(const QString& name) {
        write(SETTINGS_KEY_LAST_PRINT_PREVIEW_STANDARD, name);
    }
    QString getLastCustomPrintPreviewImage() const { return read(SETTINGS_KEY_LAST_PRINT_PREVIEW_CUSTOM); }
    void setLastCustomPrintPreviewImage(const QString& name) { write(SETTINGS_KEY_LAST_PRINT_PREVIEW_CUSTOM, name); }

    // --- The application
    bool getUseEasyMode() const { return read(SETTINGS_KEY_USE_EASY_MODE); }
    void setUseEasyMode(bool on) { write(SETTINGS_KEY_USE_EASY_MODE, on); }
    bool getUpdateAtStartup() const { return read(SETTINGS_KEY_CHECK_UPDATES_AT_STARTUP); }
    void setUpdateAtStartup(bool on) { write(SETTINGS_KEY_CHECK_UPDATES_AT_STARTUP, on); }
    bool getSaveToUserFodler() const { return read(SETTINGS_KEY_SAVE_TO_USER_FOLDER); }
    void setSaveToUserFodler(bool on) { write(SETTINGS_KEY_SAVE_TO_USER_FOLDER, on); }
    bool getSaveToSystemFodler() const { return read(SETTINGS_KEY_SAVE_TO_SYSTEM_FOLDER); }
    void setSaveToSystemFodler(bool on) { write(SETTINGS_KEY_SAVE_TO_SYSTEM_FOLDER, on); }
    QString getLastHotFolderSelected() const { return readFileName(SETTINGS_KEY_HOT_FOLDER_LAST_SELECTED); }
    void setLastHotFolderSelected(const QString& folder) { setValue(SETTINGS_KEY_HOT_FOLDER_LAST_SELECTED, folder); }
    QString getLastSelectedFilter() const { return read(SETTINGS_KEY_FILTER); }
    void setLastSelectedFilter(const QString& filter) { write(SETTINGS_KEY_FILTER, filter); }

    // How far a reading may be off when the order of patches is checked. A value edited in the file holds at once.
    double getMismatchTolerance() const;
    // The name differs, but this writes SETTINGS_KEY_MISMATCH_TOLERANCE, the setting behind
    // getMismatchTolerance(). The tolerance for RGB has its own key and is not touched.
    void setSondorTolerance(double tolerance) { write(SETTINGS_KEY_MISMATCH_TOLERANCE, tolerance); }
    // Ask again for each check instead of keeping the number, or an edit made to the file in the
    // meantime goes unnoticed.
    double getRGBMismatchTolerance() const;

protected:
    virtual void initSettings();

private:
    // Private, so that other code cannot make a second object beside the one from getInstance().
    WorkflowSettings();

    // The overloads differ only in the type of the constant, so the compiler picks the reading
    // rule. A new kind of setting needs a new struct and an overload here, while write() takes it
    // as it is, provided that it has a key.
    bool read(const Setting<bool>& setting) const;
    int read(const Setting<int>& setting) const;
    double read(const Setting<double>& setting) const;
    QString read(const Setting<const char*>& setting) const;
    // Returns a bool like the first overload, but for flags kept as words. The struct type is all
    // that keeps the two apart.
    bool read(const TextFlag& flag) const;
    QStringList read(const NameList& list) const;
    // Takes a bare key because there is no constant default to pass along. It serves the luminance
    // file, the illuminant file and the last hot folder.
    QString readFileName(const char* key) const; // "None" (translated) when there is none
    // Pointers let one function fill six separate variables of the caller. They come in the order
    // of the public getters: red, green, blue, with the first coordinate of each before the
    // second.
    bool readPrimaries(const Setting<const char*>& setting, const std::array<double*, 6>& primaries) const;
    // Must put the numbers down in the order in which readPrimaries() hands them out, or the
    // corners would change places between two runs.
    bool writePrimaries(const Setting<const char*>& setting, const std::array<double, 6>& primaries);

    // Accepts any constant with a key member, and the value converts to a QVariant on the way in.
    // Nothing compares its type with the type of the setting: text passed for a Setting<int> would
    // compile and be stored, so each setter's parameter type has to keep the two in step.
    template<class Key>
    void write(const Key& setting, const QVariant& value) {
        // Stores the value even if it equals the default. After setUpdateAtStartup(true) the file
        // says true explicitly, and a later change of the default in the code no longer affects
        // that file.
        _settings->setValue(setting.key, value);
    }
};

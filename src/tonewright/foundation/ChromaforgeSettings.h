/*
 * Gives typed access to the user's stored choices. A Setting pairs a key with the value that
 * answers while the key is absent; the read() overload for its type turns the stored QVariant into
 * a bool, an int or text, and write() puts a new value under the same key. Path entries go through
 * path() and setPath() instead, since their fallback comes from the caller. Fold states of
 * workflow steps use neither route: getKey() builds their keys at the moment of the call. The
 * accessors here keep no copy of a value, so a change shows at the next read.
 */
#pragma once

#include "foundation/SettingsFormat.h"
#include "vocabulary/WorkflowEnums.h"

// What belongs to the user rather than to a workflow. Every getter reads the store, every setter writes it at once.
// It is a QSettings, for keys that a page of the application keeps here on its own.
class ChromaforgeSettings : public QSettings {
    Q_OBJECT

public:
    static constexpr int DEFAULT_DEVICE_SELECTION_INDEX = 0;
    // Lies outside the target types 0 to 15, so that "nothing chosen yet" can't be taken for
    // target 0.
    static constexpr int DEFAULT_SCANNER_TARGET_TYPE = -1;
    static constexpr const char* DEFAULT_DENSITY_TYPE = "Status T";

    // The key text is where a user's value is found again: after a change to it the getter answers
    // with the fallback, and the value under the old key is no longer read.
    static constexpr Setting<int> DEVICE_SELECTION_INDEX{"Last Device Selection Index", DEFAULT_DEVICE_SELECTION_INDEX};
    // The text fallback is a const char* so that the setting can be a compile-time constant;
    // read() hands it out as a QString. Index and name are separate entries, and neither setter
    // touches the other, so a caller that changes the device has to write both.
    static constexpr Setting<const char*> DEVICE_SELECTION{"Last Device Selection", ""};
    // Has a getter but no setter in this class; a value gets here only through the general
    // QSettings interface or from outside the program.
    static constexpr Setting<const char*> UPDATE_SERVER{"UpdateServer", ""};
    static constexpr Setting<bool> SETTINGS_KEY_CALIBRATION_MATRIX_DOWNLOADED{"CalibrationMatrixDownloaded", false};
    static constexpr Setting<int> SCANNER_TARGET_TYPE{"Scanner Target Type", DEFAULT_SCANNER_TARGET_TYPE};
    static constexpr Setting<const char*> SELECTED_DENSITY_TYPE{"Selected Density Type", DEFAULT_DENSITY_TYPE};
    static constexpr Setting<bool> MINUS_PAPER{"Minus Paper", false};
    static constexpr Setting<bool> INCLUDE_DENSITY{"Include Density", false};
    static constexpr Setting<bool> UNIFORMITY_CALIBRATION{"Uniformity Calibration", true};
    // The five menu flags fall back to true, so with an empty store every one of these sections
    // starts folded out.
    static constexpr Setting<bool> DISPLAY_PROFILING_MENU{"DisplayProfilingMenu", true};
    static constexpr Setting<bool> PROJECTOR_PROFILING_MENU{"ProjectorProfilingMenu", true};
    static constexpr Setting<bool> PRINTER_PROFILING_MENU{"PrinterProfilingMenu", true};
    static constexpr Setting<bool> SCANNER_PROFILING_MENU{"ScannerProfilingMenu", true};
    static constexpr Setting<bool> TOOLS_MENU{"ToolsMenu", true};

    // Paths, whose getters take the answer for an absent key: the folder of scanned targets, and for each scanner
    // target (eScannerTargetType 0 to 15, in this order) the reference file chosen for it.
    static constexpr const char* DEFAULT_SCANNER_TARGET_PATH = "Scanner Target Path";
    // Keep these sixteen in the order of the target types: counting from 0, KODAK_IT8_REF is 5 and
    // QUINTCOLOR_HCT_REFLECTIVE_REF is 13.
    static constexpr const char* CORVANE_SWATCHBAY24_REF = "Corvane Swatchbay24 Reference File";
    static constexpr const char* CORVANE_SWATCHBAYSG_REF = "Corvane SwatchbaySG Reference File";
    static constexpr const char* CORVANE_IT8_REFLECTIVE_REF = "Corvane Reflective Reference File";
    static constexpr const char* CORVANE_IT8_TRANS_REF = "Corvane Transmissive Reference File";
    static constexpr const char* KODAK_IT8_REFLECTIVE_REF = "Kodak Reflective Reference File";
    // The 4x5 size stands only in the key text and in the names of the accessors,
    // getKodak4x5Reference() and its setter.
    static constexpr const char* KODAK_IT8_REF = "Kodak 4x5 Transmissive Reference File";
    static constexpr const char* KODAK_35MM_IT8_REF = "Kodak 35mm Transmissive Reference File";
    static constexpr const char* HARLOVENN_IT8_REFLECTIVE_REF = "Harlo Venn Reflective Reference File";
    static constexpr const char* HARLOVENN_IT8_4x5_TRANS_REF = "Harlo Venn 4x5 Transmissive Reference File";
    static constexpr const char* HARLOVENN_IT8_35MM_TRANS_REF = "Harlo Venn 35mm Transmissive Reference File";
    static constexpr const char* LASERSOFT_IT8_REFLECTIVE_REF = "LaserSoft Reflective Reference File";
    static constexpr const char* LASERSOFT_IT8_4x5_TRANS_REF = "LaserSoft 4x5 Transmissive Reference File";
    static constexpr const char* LASERSOFT_IT8_35MM_TRANS_REF = "LaserSoft 35mm Transmissive Reference File";
    static constexpr const char* QUINTCOLOR_HCT_REFLECTIVE_REF = "QuintColor HCT Reflective Reference File";
    // This is the 4x5 entry although its key text doesn't say so. Adding the size to the text
    // would cut users off from the file they have chosen.
    static constexpr const char* QUINTCOLOR_HCT_4x5_TRANS_REF = "QuintColor HCT Transmissive Reference File";
    static constexpr const char* QUINTCOLOR_HCT_35MM_TRANS_REF = "QuintColor HCT Transmissive 35mm Reference File";

    // The constructor is private, so outside code can get at the settings only through this call.
    static ChromaforgeSettings* getInstance();

    // --- Sections of the start page that are folded out
    bool getDisplayProfilingMenu() const { return read(DISPLAY_PROFILING_MENU); }
    // The setters only store. They emit no signal, so a page that already shows the old state has
    // to refresh itself.
    void setDisplayProfilingMenu(bool show) { write(DISPLAY_PROFILING_MENU, show); }
    bool getProjectorProfilingMenu() const { return read(PROJECTOR_PROFILING_MENU); }
    void setProjectorProfilingMenu(bool show) { write(PROJECTOR_PROFILING_MENU, show); }
    bool getPrinterProfilingMenu() const { return read(PRINTER_PROFILING_MENU); }
    void setPrinterProfilingMenu(bool show) { write(PRINTER_PROFILING_MENU, show); }
    bool getScannerProfilingMenu() const { return read(SCANNER_PROFILING_MENU); }
    void setScannerProfilingMenu(bool show) { write(SCANNER_PROFILING_MENU, show); }
    bool getToolsMenu() const { return read(TOOLS_MENU); }
    void setToolsMenu(bool show) { write(TOOLS_MENU, show); }

    // --- Devices, calibration, updates
    int getDeviceSelectionIndex() const { return read(DEVICE_SELECTION_INDEX); }
    void setDeviceSelectionIndex(int index) { write(DEVICE_SELECTION_INDEX, index); }
    QString getDeviceSelection() const { return read(DEVICE_SELECTION); }
    void setDeviceSelection(const QString& printer) { write(DEVICE_SELECTION, printer); }
    bool getUniformityCalibration() const { return read(UNIFORMITY_CALIBRATION); }
    void setUniformityCalibration(bool on) { write(UNIFORMITY_CALIBRATION, on); }
    virtual void setCalibrationMatrixDownloaded(bool downloaded);
    QString getUpdateServer() const { return read(UPDATE_SERVER); }

    // --- CGATS export
    bool getMinusPaper() const { return read(MINUS_PAPER); }
    void setMinusPaper(bool on) { write(MINUS_PAPER, on); }
    bool getIncludeDensity() const { return read(INCLUDE_DENSITY); }
    void setIncludeDensity(bool on) { write(INCLUDE_DENSITY, on); }
    QString getSelectedDensityType() const { return read(SELECTED_DENSITY_TYPE); }
    void setSelectedDensityType(const QString& type) { write(SELECTED_DENSITY_TYPE, type); }

    // --- Scanner targets
    int getScannerTargetType() const { return read(SCANNER_TARGET_TYPE); }
    // The number is stored unchecked; the caller has to keep to a target type or
    // DEFAULT_SCANNER_TARGET_TYPE.
    void setScannerTargetType(int type) { write(SCANNER_TARGET_TYPE, type); }
    // The fallback is returned but not stored, so until a folder is set the answer follows
    // whatever the caller passes.
    QString getScannerTargetPath(const QString& fallback) const { return path(DEFAULT_SCANNER_TARGET_PATH, fallback); }
    void setScannerTargetPath(const QString& folder) { setPath(DEFAULT_SCANNER_TARGET_PATH, folder); }

    // The two Swatchbay references have no setter here, unlike the other reference files.
    QString getSwatchbay24Reference(const QString& fallback) const { return path(CORVANE_SWATCHBAY24_REF, fallback); }
    QString getSwatchbaySGReference(const QString& fallback) const { return path(CORVANE_SWATCHBAYSG_REF, fallback); }
    QString getYKReflectiveReference(const QString& fallback) const {
        return path(CORVANE_IT8_REFLECTIVE_REF, fallback);
    }
    // The YK accessors work on the CORVANE_IT8 keys.
    void setYKReflectiveReference(const QString& file) { setPath(CORVANE_IT8_REFLECTIVE_REF, file); }
    QString getYKTransmissiveReference(const QString& fallback) const { return path(CORVANE_IT8_TRANS_REF, fallback); }
    void setYKTransmissiveReference(const QString& file) { setPath(CORVANE_IT8_TRANS_REF, file); }
    QString getKodakReflectiveReference(const QString& fallback) const {
        return path(KODAK_IT8_REFLECTIVE_REF, fallback);
    }
    void setKodakReflectiveReference(const QString& file) { setPath(KODAK_IT8_REFLECTIVE_REF, file); }
    QString getKodak4x5Reference(const QString& fallback) const { return path(KODAK_IT8_REF, fallback); }
    void setKodak4x5Reference(const QString& file) { setPath(KODAK_IT8_REF, file); }
    QString getKodak35mmReference(const QString& fallback) const { return path(KODAK_35MM_IT8_REF, fallback); }
    void setKodak35mmReference(const QString& file) { setPath(KODAK_35MM_IT8_REF, file); }
    QString getHarloVennReflectiveReference(const QString& fallback) const {
        return path(HARLOVENN_IT8_REFLECTIVE_REF, fallback);
    }
    void setHarloVennReflectiveReference(const QString& file) { setPath(HARLOVENN_IT8_REFLECTIVE_REF, file); }
    QString getHarloVenn4x5TransmissiveReference(const QString& fallback) const {
        return path(HARLOVENN_IT8_4x5_TRANS_REF, fallback);
    }
    void setHarloVenn4x5TransmissiveReference(const QString& file) { setPath(HARLOVENN_IT8_4x5_TRANS_REF, file); }
    QString getHarloVenn35mmTransmissiveReference(const QString& fallback) const {
        return path(HARLOVENN_IT8_35MM_TRANS_REF, fallback);
    }
    void setHarloVenn35mmTransmissiveReference(const QString& file) { setPath(HARLOVENN_IT8_35MM_TRANS_REF, file); }
    QString getLaserSoftReflectiveReference(const QString& fallback) const {
        return path(LASERSOFT_IT8_REFLECTIVE_REF, fallback);
    }
    void setLaserSoftReflectiveReference(const QString& file) { setPath(LASERSOFT_IT8_REFLECTIVE_REF, file); }
    QString getLaserSoft4x5TransmissiveReference(const QString& fallback) const {
        return path(LASERSOFT_IT8_4x5_TRANS_REF, fallback);
    }
    void setLaserSoft4x5TransmissiveReference(const QString& file) { setPath(LASERSOFT_IT8_4x5_TRANS_REF, file); }
    QString getLaserSoft35mmTransmissiveReference(const QString& fallback) const {
        return path(LASERSOFT_IT8_35MM_TRANS_REF, fallback);
    }
    void setLaserSoft35mmTransmissiveReference(const QString& file) { setPath(LASERSOFT_IT8_35MM_TRANS_REF, file); }
    QString getQuintColorHCTReflectiveReference(const QString& fallback) const {
        return path(QUINTCOLOR_HCT_REFLECTIVE_REF, fallback);
    }
    // Belongs to getQuintColorHCTReflectiveReference() through the shared key. Getter and setter
    // spell the abbreviation differently, so a text search for one misses the other.
    void setQuintColorHTCReflectiveReference(const QString& file) { setPath(QUINTCOLOR_HCT_REFLECTIVE_REF, file); }
    QString getQuintColorHCT4x5TransmissiveReference(const QString& fallback) const {
        return path(QUINTCOLOR_HCT_4x5_TRANS_REF, fallback);
    }
    // Sets what getQuintColorHCT4x5TransmissiveReference() reads; the 35mm file has its own setter
    // below.
    void setQuintColorHTCTransmissiveReference(const QString& file) { setPath(QUINTCOLOR_HCT_4x5_TRANS_REF, file); }
    QString getQuintColorHCT35mmTransmissiveReference(const QString& fallback) const {
        return path(QUINTCOLOR_HCT_35MM_TRANS_REF, fallback);
    }
    void setQuintColorHTCTransmissive35mmReference(const QString& file) {
        setPath(QUINTCOLOR_HCT_35MM_TRANS_REF, file);
    }

    // --- Whether a workflow step is unfolded in the asset browser: a key of its own for each workflow and colour space
    QString getKey(eWorkflowStep step) const;
    // The key is worked out anew at each call, so a state is found again only while getKey() gives
    // the same key as when it was stored.
    void setNodeExpanded(eWorkflowStep step, bool expanded) { setValue(getKey(step), expanded); }
    // A step that was never unfolded has no entry and counts as folded.
    bool isNodeExpanded(eWorkflowStep step) const { return value(getKey(step), false).toBool(); }

private:
    ChromaforgeSettings();
    void initSettings();

    // The setting's type picks the overload, so a setting of a new type needs one of its own here.
    // A store that keeps plain text returns strings, for which toBool() takes "false", "0" and the
    // empty string as false and anything else as true.
    bool read(const Setting<bool>& setting) const { return value(setting.key, setting.fallback).toBool(); }
    // The fallback covers an absent key only: text that isn't a number becomes 0, so "abc" under
    // SCANNER_TARGET_TYPE reads as 0 and not as -1.
    int read(const Setting<int>& setting) const { return value(setting.key, setting.fallback).toInt(); }
    QString read(const Setting<const char*>& setting) const { return value(setting.key, setting.fallback).toString(); }
    // T is deduced from the setting alone, which lets a QString go into a Setting<const char*>.
    // The compiler therefore doesn't compare the value's type with the setting's; the typed
    // setters above see to that.
    template<class T>
    void write(const Setting<T>& setting, const QVariant& newValue) {
        // Later reads see the value immediately, while QSettings itself decides when to bring it
        // to permanent storage.
        setValue(setting.key, newValue);
    }

    // An empty string that was stored counts as present and comes back empty, without the
    // fallback.
    QString path(const char* key, const QString& fallback) const { return value(key, fallback).toString(); }
    void setPath(const char* key, const QString& newPath) { setValue(key, newPath); }
};

/*
 * Holds the ICC version, profile type and chromatic adaptation chosen for a display or projector
 * profile, and reads and writes them as files. The setters go through store, which updates the
 * shared DisplayProfileOptionsInfo and remembers the value in ChromaforgeSettings; choose adds
 * sgProfileOutdated when the value differs. Both load methods end in takeSettings, which replaces
 * the options in one go and then signals. The options are held by reference, so their owner must
 * outlive the model.
 */
#include "display/options/DisplayProfileSettingsModel.h"

#include "colour/EngineHandles.h"
#include "engine/CxfWrapper.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "vocabulary/Exception.h"
#include "workflow/WorkflowModel.h"

DisplayProfileSettingsModel::DisplayProfileSettingsModel(DisplayProfileOptionsInfo& options)
    : _options(options) {}

// What was measured stays true for another kind of profile, but a profile built before is not the one wanted now.
template<class T>
void DisplayProfileSettingsModel::store(T& field, T value, const char* key) {
    // Storing an equal value leaves _profileBuilt as it was, so picking the same entry twice does
    // not discard a built profile.
    if (field != value)
        _options._profileBuilt = false;
    field = value;
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    // The field is already set here, so other workflow types change the options but write no
    // remembered setting.
    if (type != WorkflowType_DisplayProfile && type != WorkflowType_ProjectorProfile)
        return;
    // The prefix keeps the two kinds apart: "ProfileType" is saved as "DisplayProfileType" or
    // "ProjectorProfileType".
    const QLatin1String kind(type == WorkflowType_DisplayProfile ? "Display" : "Projector");
    if constexpr (std::is_enum_v<T>)
        ChromaforgeSettings::getInstance()->setValue(kind + QLatin1String(key), int(value));
    else
        ChromaforgeSettings::getInstance()->setValue(kind + QLatin1String(key), value);
}

template<class T>
void DisplayProfileSettingsModel::choose(T& field, T value, const char* key) {
    // Must be compared before store, which overwrites the field and would make the two look equal.
    const bool isAnother = field != value;
    store(field, value, key);
    if (isAnother)
        emit sgProfileOutdated();
}

bool DisplayProfileSettingsModel::useDefaults() const {
    return _options._useDefaults;
}

void DisplayProfileSettingsModel::setUseDefaults(bool use) {
    store(_options._useDefaults, use, "UseDefaults");
}

eIccProfileVersion DisplayProfileSettingsModel::profileVersion() const {
    return _options._profileVersion;
}

void DisplayProfileSettingsModel::setProfileVersion(eIccProfileVersion version) {
    choose(_options._profileVersion, version, "ProfileVersion");
}

eDisplayProfileType DisplayProfileSettingsModel::profileType() const {
    return _options._profileType;
}

void DisplayProfileSettingsModel::setProfileType(eDisplayProfileType type) {
    choose(_options._profileType, type, "ProfileType");
}

ChromaticAdaptationType DisplayProfileSettingsModel::chromaticAdaptation() const {
    return _options._chromaticAdaptation;
}

void DisplayProfileSettingsModel::setChromaticAdaptation(ChromaticAdaptationType type) {
    choose(_options._chromaticAdaptation, type, "ChromaticAdaptation");
}

// Goes through the setters, so the defaults are remembered as well, and sgProfileOutdated comes
// only from choices that really change.
void DisplayProfileSettingsModel::setDefaults() {
    setUseDefaults(true);
    setProfileVersion(IccProfileVersion_4);
    setProfileType(DisplayProfileType_Matrix);
    setChromaticAdaptation(ChromaticAdaptationType_Bradford);
    emit sgUpdateView();
}

bool DisplayProfileSettingsModel::saveProfileSettingsToFile(const QString& path) {
    const QString text = CxfWrapper::serializeDisplayOptionsToCxf(_options, WorkflowModel::getWorkflowType());
    // An empty text counts as failure and stops before replaceFile, so an existing file is not
    // overwritten with nothing.
    return !text.isEmpty() && FileUtility::replaceFile(path, text.toUtf8()) == FileUtility::Replaced;
}

bool DisplayProfileSettingsModel::loadProfileSettingsFromCxf(const QString& path) {
    QString text;
    return CxfWrapper::readCxfString(path, text) &&
           takeSettings(CxfWrapper::deSerializeDisplayProfileParamsFromCxf(text));
}

bool DisplayProfileSettingsModel::loadProfileSettingsFromProfile(const QString& path) {
    return takeSettings(CxfWrapper::deSerializeDisplayProfileParamsFromProfile(path));
}

bool DisplayProfileSettingsModel::takeSettings(_YKProfileParams* read) {
    // Wrapped before the try block, so the handle's destructor runs on both failure returns as
    // well as on success.
    const EngineHandle<_YKProfileParams> params(read);
    try {
        if (!_options.updateFromProfileRef(params.get(), WorkflowStep_DisplayProfileSettings))
            return false;
    } catch (const Exception& failure) { // a damaged file
        Logger::display().error(sourceLocation(), failure.text());
        return false;
    }
    // Set before the signals, because a slot of sgUpdateView reads the flag back to decide whether
    // the choices can be edited.
    _options._useDefaults = false;
    _options._profileBuilt = false;
    emit sgProfileOutdated();
    emit sgAnimateUpdate(WorkflowStep_DisplayProfileSettings);
    emit sgUpdateView();
    return true;
}

#include "moc_DisplayProfileSettingsModel.cpp"

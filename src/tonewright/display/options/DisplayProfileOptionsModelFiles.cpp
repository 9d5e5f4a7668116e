/*
 * Reads, writes and deletes saved light measurements and sets of options, and turns what it reads
 * into targets in the shared options. A light goes by its name: the name is resolved to the newest
 * file, the file is decoded, and its values become the white point or the luminance, together with
 * the file and the samples that they came from. That remembered origin later shows whether a light
 * was measured anew, and lets a file be written again where it is missing. Settings, deletions and
 * view updates that must not happen if the user refuses go through onceChosen(), so they may run
 * after the method has returned.
 */
#include "colour/EngineHandles.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"
#include "display/options/DisplayProfileOptionsModel.h"
#include "engine/CxfWrapper.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/LightingUtilities.h"
#include "vocabulary/Exception.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/colour.h>

#include <QDateTime>
#include <QDir>

#include <algorithm>
#include <tuple>

using YKCT::MeasuredColorValue;
using YKCT::YxyColorValue;

namespace {

const QLatin1String measurementSuffix(".cxf");

// --- Saved measurements: a file each, in a folder for either instrument. Of two with one name the newer counts.

QStringList measurementFolders() {
    // The order counts: the first folder wins when two files are equally old, and it is where
    // ownPath() puts lights from elsewhere. Names are appended directly, so both paths have to end
    // with a separator.
    return {WorkspaceUtilities::getAmbientMeasurementsPath(), WorkspaceUtilities::getLucernAmbientMeasurementsPath()};
}

// The path in "except" is passed over as if it didn't exist, which lets removeMeasurementFile()
// find the copy in the other folder. It is compared as text, so it has to be spelled as this
// function would build it.
QString measurementPath(const QString& name, const QString& except = {}) { // empty for none
    QFileInfo newest;
    for (const QString& folder : measurementFolders()) {
        const QFileInfo file(folder + name + measurementSuffix);
        if (file.exists() && file.filePath() != except &&
            (!newest.exists() || file.lastModified() > newest.lastModified()))
            newest = file;
    }
    return newest.filePath();
}

// Whether the light was measured anew since its values were taken.
bool isRenewed(RememberedFile& light) {
    // This comes before path() is read, because looking can find a renamed file again and so
    // change the path.
    const RememberedFile::State state = light.look();
    // A file of the same name in the other folder counts as a new measurement once it is the newer
    // one, even if the remembered file is untouched. Without a sum to compare with, this second
    // test is skipped.
    const QString newest = measurementPath(QFileInfo(light.path()).completeBaseName());
    return state == RememberedFile::State::Changed ||
           (!light.sum().isEmpty() && !newest.isEmpty() && newest != light.path());
}

struct SavedLight {
    YxyColorValue yxy;
    QList<double> spectrum; // empty for none
    double luminance = 0.0; // 0 when only the colour was saved
    double lux = 0.0;
    // When false, takeLight() leaves the lux of the target as it is.
    bool hasLux = false;
};

// Fills the light from a file, preferring the spectrum to stored Yxy values. On failure some
// fields may already be set, so callers have to discard the light.
bool readLight(const QString& path, SavedLight& light) {
    QString text;
    if (!CxfWrapper::readCxfString(path, text))
        return Logger::display().fail(QStringLiteral("Failed to read profile configuration file - %1").arg(path));
    MeasuredColorValue measurement;
    if (!CxfWrapper::deSerializeAmbientMeasurementFromCxf(text, measurement, light.luminance))
        return Logger::display().fail(QStringLiteral("Failed to de-serialized ambient measurements from cxf"));
    light.hasLux = measurement.lux(light.lux);

    constexpr YKMeasurementType emissive = 0;
    YKCT::ColorValue* value = nullptr;
    YKCT::SpectralColorValue* spectrum = nullptr;
    // With a spectrum, Yxy is calculated from it, by way of XYZ, and Yxy values in the same file
    // are ignored. If that calculation fails the whole file is refused, with no second try at the
    // stored values.
    if (measurement.colorValue(YK_SPECTRAL, value) && value->toSpectral(spectrum)) {
        YKCT::XYZColorValue xyz;
        if (!spectrum->convertTo(xyz, emissive) || !xyz.convertTo(light.yxy))
            return Logger::display().fail(QStringLiteral("Failed to convert spectral to Yxy"));
        light.spectrum = spectrum->coordinates().toList();
        return true;
    }
    YxyColorValue* yxy = nullptr;
    if (!measurement.colorValue(YK_YXY, value) || !value->toYxy(yxy))
        return Logger::display().fail(QStringLiteral("Failed to capture Yxy values from measured color"));
    light.yxy = *yxy;
    return true;
}

// --- Measurements that came with a set of options, but aren't on this computer

// Where one belongs. Options may name any path, of another computer or worse.
QString ownPath(const QString& path) {
    // A path directly in one of the folders stays as it is; a subfolder doesn't count. Of any
    // other path just the cleaned file name is kept: "/other/place/Studio.cxf" becomes
    // "Studio.cxf" in the first folder. The result is empty when no name is left.
    const QFileInfo file(path);
    for (const QString& folder : measurementFolders()) {
        if (QDir(folder) == file.dir())
            return path;
    }
    const QString name = FileUtility::removeIllegalCharFromFileName(file.completeBaseName());
    return name.isEmpty() ? QString() : measurementFolders().first() + name + measurementSuffix;
}

// The samples of light as they are; null when these are none.
YKCT::ColorValue* spectrumOf(const QList<double>& samples) {
    // The same kind of list may also hold three Yxy values. These give null here, and
    // createFileIfMissing() then treats them as Yxy.
    if (samples.size() != 31 && samples.size() != 36)
        return nullptr;
    // The temporary vector, and with it the pointer to the samples, lasts until the end of this
    // statement.
    const EngineColor color(YKColorCreate(samples.toVector().constData(), samples.size(), YK_SPECTRAL, 0));
    return YKCT::ColorValue::colorValueFactory(color.get());
}

} // namespace

// Lists both folders one after the other, so a name that is in both appears twice.
// removeMeasurementFile() needs that.
QStringList DisplayProfileOptionsModel::getAmbientMeasurementNames() const {
    QStringList names;
    for (const QString& folder : measurementFolders())
        names += QDir(folder).entryList(QDir::Files, QDir::Unsorted);
    return names.replaceInStrings(measurementSuffix, QString());
}

bool DisplayProfileOptionsModel::setilluminantFileSelected(const QString& name, bool white) {
    const QString path = measurementPath(name);
    return path.isEmpty() ? Logger::display().fail(QStringLiteral("Ambient Data file not found - %1").arg(name))
                          : takeLight(path, white);
}

// Makes the light in a file the target for white point or luminance. The file is read first, so an
// unreadable one changes no target, which lets removeMeasurementFile() try one file after another.
bool DisplayProfileOptionsModel::takeLight(const QString& path, bool white) {
    SavedLight light;
    if (!readLight(path, light))
        return false;
    const QString name = QFileInfo(path).completeBaseName();
    if (white) {
        // The name is captured by value, since this may run after the method has returned.
        onceChosen([name] { WorkflowSettings::getInstance()->setIlluminantFileSelected(name); });
        _options.setWhitePoint(light.yxy.Y(), light.yxy.x(), light.yxy.y());
        _options._whitePointFile = RememberedFile(path);
        _options._whitePointFileValues = light.spectrum;
        emit sgWhitePointMeasured(light.yxy.x(), light.yxy.y());
        return true;
    }
    onceChosen([name] { WorkflowSettings::getInstance()->setLuminanceFileSelected(name); });
    // The source type is passed on unchanged, so a luminance that follows the white point still
    // does so afterwards. A saved luminance of 160 with a Y of 120 gives 160; a saved luminance of
    // 0 gives the Y, 120.
    setLuminance(_options._luminanceSourceType, light.luminance > 0 ? light.luminance : light.yxy.Y(),
                 light.hasLux ? light.lux : _options._lux);
    _options._luminanceFile = RememberedFile(path);
    _options._luminanceFileValues = light.spectrum;
    emit sgLuminanceMeasured(_options._luminance);
    return true;
}

// Of the path just the base name is used, so the newest file of that name is taken, even if it is
// in the other folder. The view is updated even when nothing could be taken.
bool DisplayProfileOptionsModel::setIlluminantFileSaveSelection(const QString& path, bool white, bool updateView) {
    if (!path.endsWith(measurementSuffix, Qt::CaseInsensitive))
        return false;
    const bool isTaken = setilluminantFileSelected(QFileInfo(path).completeBaseName(), white);
    if (updateView)
        emit sgUpdateView();
    return isTaken;
}

// All looking is done before mayTake is tested, because looking alone is what finds renamed files
// again. A light is looked at when it is the source in use, but the contrast profile is looked at
// whatever the contrast type, so look() has to stay in front of the type test.
void DisplayProfileOptionsModel::renewTargets(bool mayTake) {
    DisplayProfileOptionsInfo& its = _options;
    const bool hasNewWhite = its._whitePointType == WhitePointType_Saved && isRenewed(its._whitePointFile);
    const bool isLinked = its._luminanceSourceType == LuminanceSourceType_FromWhite;
    const bool hasNewLuminance = its._luminanceSourceType == LuminanceSourceType_Saved && isRenewed(its._luminanceFile);
    const bool hasNewContrast = its._contrastRatioProfile.look() == RememberedFile::State::Changed &&
                                its._contrastRatioType == ContrastRatioType_PrinterProfile;
    if (!mayTake)
        return;
    if (hasNewWhite)
        setIlluminantFileSaveSelection(getWhitePointFilename(), true, false);
    // A linked luminance has no file of its own to check: it is taken again from the file of the
    // white point whenever that one is new.
    if (hasNewLuminance || (hasNewWhite && isLinked))
        setIlluminantFileSaveSelection(isLinked ? getWhitePointFilename() : getLuminanceFilename(), false, false);
    if (hasNewContrast)
        setContrastRatioFromProfile(getLastSelectedProfileForContrastRatio());
}

// What was measured goes with the targets that it was measured for.
void DisplayProfileOptionsModel::lookAtFiles() {
    renewTargets(!hasMeasuredColor());
}

// This is the name last stored in the settings, not the path that the present target was taken
// from.
QString DisplayProfileOptionsModel::getIlluminantFileSelected() const {
    return WorkflowSettings::getInstance()->getIlluminantFileSelected();
}

QString DisplayProfileOptionsModel::getLuminanceFileSelected() const {
    return WorkflowSettings::getInstance()->getLuminanceFileSelected();
}

// Targets that use the file are moved to another light or turned into plain values first, and the
// file is deleted last, once the user can no longer refuse.
void DisplayProfileOptionsModel::removeMeasurementFile(const QString& name, bool white) {
    const QString path = measurementPath(name);
    if (path.isEmpty()) {
        Logger::display().fail(QStringLiteral("Failed to find ambient file."));
        return;
    }
    QStringList remaining = getAmbientMeasurementNames();
    // Removes one entry only. If both folders have the name, the second entry stays, and the copy
    // in the other folder can serve as the replacement.
    remaining.removeOne(name);
    // This is more than a test: takeLight() sets the target from the first remaining file that can
    // be read, and the search stops there. A name without a usable file is passed over.
    const auto canReplace = [&] {
        return std::ranges::any_of(
            remaining, [&](const QString& other) { return takeLight(measurementPath(other, path), white); });
    };
    // What nothing replaces outlives its file.
    const QList<double> light = getWhitePointYxy();
    // The white point gets another light only if it was the white point's file that was to go.
    // When the file is removed as a luminance, the white point keeps its colour as plain x and y.
    if (_options._whitePointType == WhitePointType_Saved && getWhitePointFilename() == path && !(white && canReplace()))
        setWhitePoint(light[1], light[2]);
    const auto isLuminance = [this, path] {
        return _options._luminanceSourceType == LuminanceSourceType_Saved && getLuminanceFilename() == path;
    };
    if (!white && isLuminance())
        canReplace();
    // Path and test are captured by value, because this may run later. The list is announced after
    // the deletion, so that whoever reads it then no longer finds the file.
    onceChosen([this, path, isLuminance] {
        if (isLuminance()) // by now; it may have followed the white point
            keepLuminance();
        QFile::remove(path);
        emit sgUpdateAmbientFilenames();
    });
}

// At least one file has to remain. Files of one name in both folders count as two.
bool DisplayProfileOptionsModel::canRemoveCustomFileIlluminant() const {
    return getAmbientMeasurementNames().size() > 1;
}

// Writes files for lights that the options name but that aren't here, from the values that the
// options carry. Afterwards the targets refer to files on this computer.
void DisplayProfileOptionsModel::createFileIfMissing() {
    const auto isMissing = [](RememberedFile& file) {
        // Redirecting comes before looking: if the folder already has a light of that name, it
        // isn't missing and isn't overwritten. If no usable name is left, the path is empty and
        // nothing is written.
        if (const QString own = ownPath(file.path()); own != file.path())
            file = RememberedFile(own); // a light of that name here may be another one than there
        return !file.isEmpty() && file.look() == RememberedFile::State::Missing;
    };
    const auto write = [](const MeasuredColorValue& light, RememberedFile& file) {
        LightingUtilities::createIllumiantFileFromPatchMeasurement(light, file.path());
        // Remembered again after writing, so that later looks compare with the file as it is now.
        file = RememberedFile(file.path());
        return QFileInfo(file.path()).completeBaseName();
    };
    const QList<double> white = _options.getWhitePointYxy();

    if (_options._whitePointType == WhitePointType_Saved && isMissing(_options._whitePointFile)) {
        MeasuredColorValue light(IlluminationMode_Emissive, nullptr);
        // The list is empty when the white point is the display's own.
        if (white.size() == 3)
            light.addColorValue(new YxyColorValue(white.toVector()));
        if (YKCT::ColorValue* spectrum = spectrumOf(_options._whitePointFileValues))
            light.addColorValue(spectrum);
        WorkflowSettings::getInstance()->setIlluminantFileSelected(write(light, _options._whitePointFile));
        emit sgUpdateAmbientFilenames();
    }

    if (_options._luminanceSourceType == LuminanceSourceType_Saved && isMissing(_options._luminanceFile)) {
        MeasuredColorValue light(IlluminationMode_Emissive, nullptr);
        const QList<double>& values = _options._luminanceFileValues;
        // The length of the list tells what it holds: 31 or 36 values are a spectrum, three are
        // Yxy. With anything else, the light is put together from the target luminance and the x
        // and y of the white point, or 0.313 and 0.329 if that has none.
        if (YKCT::ColorValue* spectrum = spectrumOf(values))
            light.addColorValue(spectrum);
        else if (values.size() == 3)
            light.addColorValue(new YxyColorValue(values.toVector()));
        else
            light.addColorValue(new YxyColorValue(_options._luminance, white.value(1, 0.313), white.value(2, 0.329)));
        WorkflowSettings::getInstance()->setLuminanceFileSelected(write(light, _options._luminanceFile));
        emit sgUpdateAmbientFilenames();
    }
}

// --- Printer profiles to take a contrast from

QStringList DisplayProfileOptionsModel::getPrinterProfiles() {
    QList<ProfileDeviceType> printers;
    // Doubling gives six types: 4, 8, 16, 32, 64 and 128.
    for (int type = 4; type <= 128; type *= 2) // RGB, CMYK, and with one to four extra inks
        printers.append(ProfileDeviceType(type));
    return WorkspaceUtilities::getProfilePaths(printers);
}

// --- Options in files and profiles

bool DisplayProfileOptionsModel::saveProfileOptionsToFile(const QString& path) {
    // Empty text is refused before the file is touched, so an earlier file at that path stays as
    // it was.
    const QString text = CxfWrapper::serializeDisplayOptionsToCxf(_options, WorkflowModel::getWorkflowType());
    if (text.isEmpty())
        return Logger::display().fail(
            QStringLiteral("Could not save file, workspace data is empty. filename: %1").arg(path));
    return FileUtility::replaceFile(path, text.toUtf8()) == FileUtility::Replaced ||
           Logger::display().fail(QStringLiteral("Could not save file, error opening file. filename: %1").arg(path));
}

bool DisplayProfileOptionsModel::loadProfileOptionsFromCxf(const QString& path) {
    if (!QFile::exists(path))
        return Logger::display().fail(QStringLiteral("Profile Configuration file not found - %1").arg(path));
    QString text;
    if (!CxfWrapper::readCxfString(path, text))
        return Logger::display().fail(QStringLiteral("Failed to read profile configuration file - %1").arg(path));
    onceChosen([this] { emit sgAnimateUpdate(WorkflowStep_DisplayProfileOptions); });
    const bool isPreset = WorkflowModel::getWorkflowType() == WorkflowType_DisplayProfileEasy; // which comes unasked
    return takeOptions(CxfWrapper::deSerializeDisplayProfileParamsFromCxf(text),
                       isPreset ? Origin::OtherFile : Origin::SettingsFile);
}

bool DisplayProfileOptionsModel::loadProfileOptionsFromProfile(const QString& path) {
    if (!QFile::exists(path))
        return Logger::display().fail(QStringLiteral("Profile not found - %1").arg(path));
    onceChosen([this] { emit sgAnimateUpdate(WorkflowStep_DisplayProfileOptions); });
    return takeOptions(CxfWrapper::deSerializeDisplayProfileParamsFromProfile(path), Origin::OtherFile);
}

// Advanced targets are dropped before anything is shown. Where the options came from is noted
// later, together with the view update, which runs last so that it finds both flags set.
bool DisplayProfileOptionsModel::takeOptions(_YKProfileParams* read, Origin origin) {
    if (!readOptions(read))
        return false;
    dropAdvancedTargets();
    onceChosen([this, origin] {
        // Tested when this runs, not when the file was read: without a display by then, the loaded
        // targets are marked so that those of the display chosen next don't replace them.
        _hasLoadedTargets = _options._displayName.isEmpty();
        _origin = origin;
        updateDataAndView();
    });
    return true;
}

bool DisplayProfileOptionsModel::readOptions(_YKProfileParams* read) {
    const EngineHandle<_YKProfileParams> params(read);
    // How this display was measured isn't among its targets.
    const auto measured = std::pair(_options._useLinearVideoLuts, _options._monitorCalibration);
    try {
        if (!_options.updateFromProfileRef(params.get(), WorkflowStep_DisplayProfileOptions))
            return false;
    } catch (const Exception& failure) { // a damaged file
        return Logger::display().fail(failure.text());
    }
    // The pair holds copies made before the update, so the display's own two settings come back
    // whatever the file contained.
    std::tie(_options._useLinearVideoLuts, _options._monitorCalibration) = measured;
    return true;
}

/*
 * Keeps the viewing light of a print up to date in the LightingInfo it was given, which the caller
 * owns. A light comes from a fresh measurement, a saved measurement file, or the parameters in a
 * document or profile. All three end in setViewingIlluminant, which stores the light together with
 * its file and tells the view. followSavedMeasurement later checks whether that file still holds
 * the same light.
 */
#include "printer/settings/LightingParametersModel.h"

#include "colour/MeasuredColorValue.h"
#include "engine/CxfWrapper.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/WorkflowSettings.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/science.h>

#include <QDir>

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

// A light needs a spectrum with at least one sample above zero; otherwise the answer is empty and
// callers keep the light they have.
std::optional<ViewingIlluminant> lightOf(const YKCT::MeasuredColorValue& light) {
    YKCT::ColorValue* value = nullptr;
    YKCT::SpectralColorValue* spectrum = nullptr;
    if (!light.colorValue(YK_SPECTRAL, value) || !value->toSpectral(spectrum) ||
        std::ranges::none_of(spectrum->coordinates(), [](double sample) { return sample > 0; })) // in the dark
        return {};
    return ViewingIlluminant(*spectrum);
}

// By name. Of two with the same name the spectrophotometer's counts.
QMap<QString, QString> savedMeasurements() {
    QMap<QString, QString> paths;
    for (const QString& folder :
         {WorkspaceUtilities::getLucernAmbientMeasurementsPath(), WorkspaceUtilities::getAmbientMeasurementsPath()}) {
        // The folder read last overwrites equal names from the first. The key drops just the last
        // suffix: booth.2.cxf is listed as booth.2.
        for (const QFileInfo& file : QDir(folder).entryInfoList({QStringLiteral("*.cxf")}, QDir::Files))
            paths[file.completeBaseName()] = file.filePath();
    }
    return paths;
}

std::optional<ViewingIlluminant> readLight(const QString& path) {
    QString text;
    YKCT::MeasuredColorValue light(IlluminationMode_Ambient, nullptr);
    double luminance = 0;
    return CxfWrapper::readCxfString(path, text) &&
                   CxfWrapper::deSerializeAmbientMeasurementFromCxf(text, light, luminance)
               ? lightOf(light)
               : std::nullopt;
}

bool areSame(const ViewingIlluminant& a, const ViewingIlluminant& b) {
    // The tolerance grows with the values, to about 2 parts in 10000: 100 and 100.01 count as the
    // same, 100 and 100.03 don't. Two zeros are the same, and spectra of different length never
    // are.
    return std::ranges::equal(a.spectrum().coordinates(), b.spectrum().coordinates(),
                              [](double x, double y) { return std::abs(x - y) <= 1e-4 * std::abs(x + y); });
}

} // namespace

LightingParametersModel::LightingParametersModel(LightingInfo& lighting)
    : _lighting(lighting) {}

const QMap<YKIlluminantType, ViewingIlluminant>& LightingParametersModel::getStandardIlluminantTypes() {
    // Built at the first call and kept, so the returned reference stays valid.
    static const auto illuminants = [] {
        QMap<YKIlluminantType, ViewingIlluminant> all;
        for (const YKIlluminantType type : {YK_ILLUMINANT_D50, YK_ILLUMINANT_D65, YK_ILLUMINANT_A, YK_ILLUMINANT_F1,
                                            YK_ILLUMINANT_F2, YK_ILLUMINANT_F3, YK_ILLUMINANT_F7, YK_ILLUMINANT_F8,
                                            YK_ILLUMINANT_F9, YK_ILLUMINANT_F10, YK_ILLUMINANT_F11, YK_ILLUMINANT_F12})
            all.insert(type, ViewingIlluminant(type));
        return all;
    }();
    return illuminants;
}

// Light and file are replaced together, so that the remembered file can't belong to an earlier
// light.
void LightingParametersModel::setViewingIlluminant(const ViewingIlluminant& illuminant,
                                                   const RememberedFile& measurement) {
    _lighting.viewingIlluminant = illuminant;
    _lighting.measurement = measurement;
    emit sgUpdateView();
}

bool LightingParametersModel::setMeasuredLight(const YKCT::MeasuredColorValue& light, const QString& name) {
    std::optional<ViewingIlluminant> illuminant = lightOf(light);
    if (!illuminant)
        return false;
    illuminant->setName(name);
    setViewingIlluminant(*illuminant);
    return true;
}

// --- Documents

bool LightingParametersModel::deSerializeAndUpdate(const QString& text) {
    // Parsing fills a copy, so a document that fails halfway leaves the current lighting as it
    // was. Of the copy only the viewing illuminant is taken over.
    LightingInfo read = _lighting;
    if (text.isEmpty() || !CxfWrapper::deSerializePrinterProfileParams(text, read))
        return false;
    emit sgAnimateUpdate(WorkflowStep_LightingParameters);
    setViewingIlluminant(read.viewingIlluminant);
    return true;
}

bool LightingParametersModel::loadLightingParametersFromProfile(const QString& path) {
    // The log is reached only if loading failed.
    return deSerializeAndUpdate(CxfWrapper::getCxfStringFromProfile(path)) ||
           Logger::general().fail(QStringLiteral("Failed to load lighting parameters from profile: %1").arg(path));
}

bool LightingParametersModel::loadLightingParameters(const QString& path) {
    QString text;
    return (CxfWrapper::readCxfString(path, text) && deSerializeAndUpdate(text)) ||
           Logger::general().fail(QStringLiteral("Failed to load lighting parameters from file: %1").arg(path));
}

bool LightingParametersModel::saveLightingParameters(const QString& path) const {
    const QString text = CxfWrapper::serializePrinterProfileParams(_lighting);
    // An empty text means that serializing failed, and the old file is kept.
    return !text.isEmpty() && FileUtility::replaceFile(path, text.toUtf8()) == FileUtility::Replaced;
}

// --- Measured lights

QStringList LightingParametersModel::getSavedMeasurementNames() {
    return savedMeasurements().keys();
}

bool LightingParametersModel::loadSavedMeasurement(const QString& nameOrPath) {
    // A known name gives its path, and anything else is taken as a path itself. A name in the list
    // therefore wins over a file path spelt the same.
    const QString path = savedMeasurements().value(nameOrPath, nameOrPath);
    const RememberedFile file(path);
    std::optional<ViewingIlluminant> light = readLight(path);
    if (light) {
        light->setName(QFileInfo(path).completeBaseName());
        setViewingIlluminant(*light, file);
    }
    // The setting is written after a failure too, as none, although the light in use stays.
    WorkflowSettings::getInstance()->setIlluminantFileSelected(light ? light->getName()
                                                                     : StringsFactory::getInstance()->noneString);
    return light.has_value();
}

void LightingParametersModel::followSavedMeasurement() {
    using State = RememberedFile::State;
    const ViewingIlluminant& light = _lighting.viewingIlluminant;
    RememberedFile& file = _lighting.measurement;
    // A light that came with a document has a name but no file. If the saved measurement of that
    // name has the same spectrum, its file is adopted and can be followed from then on. If not,
    // the document's light stays without a file. The light is unchanged either way, so no signal
    // is needed.
    if (file.isEmpty() && light.getType() == IlluminantType_Saved) {
        // A document names its light. The saved one of that name may be another by now, or have always been.
        const RememberedFile saved(savedMeasurements().value(light.getName()));
        if (const auto itsLight = readLight(saved.path()); itsLight && areSame(*itsLight, light))
            file = saved;
    } else if (const State state = file.look(); state == State::Renamed || state == State::Changed)
        if (!loadSavedMeasurement(QString(file.path())))
            file = {}; // the light stays
}

#include "moc_LightingParametersModel.cpp"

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

namespace {

// By name. Of two with the same name the spectrophotometer's counts.
QMap<QString, QString> savedMeasurements() {
    QMap<QString, QString> paths;
    for (const QString& folder :
         {WorkspaceUtilities::getLucernAmbientMeasurementsPath(), WorkspaceUtilities::getAmbientMeasurementsPath()}) {
        for (const QFileInfo& file : QDir(folder).entryInfoList({QStringLiteral("*.cxf")}, QDir::Files))
            paths[file.completeBaseName()] = file.filePath();
    }
    return paths;
}

} // namespace

LightingParametersModel::LightingParametersModel(LightingInfo& lighting)
    : _lighting(lighting) {}

const QMap<YKIlluminantType, ViewingIlluminant>& LightingParametersModel::getStandardIlluminantTypes() {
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

void LightingParametersModel::setViewingIlluminant(const ViewingIlluminant& illuminant,
                                                   const RememberedFile& measurement) {
    _lighting.viewingIlluminant = illuminant;
    _lighting.measurement = measurement;
    emit sgUpdateView();
}

bool LightingParametersModel::setMeasuredLight(const YKCT::MeasuredColorValue& light, const QString& name,
                                               const RememberedFile& measurement) {
    YKCT::ColorValue* value = nullptr;
    YKCT::SpectralColorValue* spectrum = nullptr;
    if (!light.colorValue(YK_SPECTRAL, value) || !value->toSpectral(spectrum) ||
        std::ranges::none_of(spectrum->coordinates(), [](double sample) { return sample > 0; })) // in the dark
        return false;
    ViewingIlluminant illuminant(*spectrum);
    illuminant.setName(name);
    setViewingIlluminant(illuminant, measurement);
    return true;
}

// --- Documents

bool LightingParametersModel::deSerializeAndUpdate(const QString& text) {
    LightingInfo read = _lighting;
    if (text.isEmpty() || !CxfWrapper::deSerializePrinterProfileParams(text, read))
        return false;
    emit sgAnimateUpdate(WorkflowStep_LightingParameters);
    setViewingIlluminant(read.viewingIlluminant);
    return true;
}

bool LightingParametersModel::loadLightingParametersFromProfile(const QString& path) {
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
    return !text.isEmpty() && FileUtility::replaceFile(path, text.toUtf8()) == FileUtility::Replaced;
}

// --- Measured lights

QStringList LightingParametersModel::getSavedMeasurementNames() {
    return savedMeasurements().keys();
}

bool LightingParametersModel::loadSavedMeasurement(const QString& nameOrPath) {
    const QString path = savedMeasurements().value(nameOrPath, nameOrPath);
    const RememberedFile file(path);
    const QString name = QFileInfo(path).completeBaseName();
    QString text;
    YKCT::MeasuredColorValue light(IlluminationMode_Ambient, nullptr);
    double luminance = 0;
    const bool isLoaded = CxfWrapper::readCxfString(path, text) &&
                          CxfWrapper::deSerializeAmbientMeasurementFromCxf(text, light, luminance) &&
                          setMeasuredLight(light, name, file);
    WorkflowSettings::getInstance()->setIlluminantFileSelected(isLoaded ? name
                                                                        : StringsFactory::getInstance()->noneString);
    return isLoaded;
}

void LightingParametersModel::followSavedMeasurement() {
    using State = RememberedFile::State;
    RememberedFile& file = _lighting.measurement;
    if (const State state = file.look(); state == State::Renamed || state == State::Changed)
        if (!loadSavedMeasurement(QString(file.path())))
            file = {}; // the light stays
}

#include "moc_LightingParametersModel.cpp"

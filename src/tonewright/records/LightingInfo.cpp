/*
 * Turns a viewing illuminant into text and back, and gives it the name that a document states. The
 * text has three fields, "name | type | light", where the form of the last depends on the type: a
 * name for a standard illuminant, a number for daylight, comma-separated samples for a saved
 * spectrum. lightText and readLight are counterparts, so a new type needs a case in both.
 */
#include "records/LightingInfo.h"

#include "colour/MeasuredColorValue.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/LightingUtilities.h"

#include <QFile>
#include <QStringList>

namespace {

// The default argument is evaluated where the function is called, so the log names the caller's
// place, not this one.
void logUnexpectedType(std::source_location where = std::source_location::current()) {
    Logger::general().fail(QStringLiteral("Unexpected illuminant type"), where);
}

QString spectrumText(const YKCT::SpectralColorValue& spectrum) {
    QStringList samples;
    for (const double sample : spectrum.coordinates())
        samples += AttributeText::fixed4(sample);
    return samples.join(',');
}

YKCT::SpectralColorValue spectrumFrom(const QString& text) {
    QVector<double> samples;
    for (const QString& sample : text.split(','))
        samples += AttributeText::toNumber(sample);
    return YKCT::SpectralColorValue(samples, CalibrationStandard_YKGA);
}

// Which light of its kind it is.
QString lightText(const ViewingIlluminant& illuminant) {
    switch (illuminant.getType()) {
    case IlluminantType_Standard:
        return IlluminantTypes::getStandardIlluminantTypeMap().value(illuminant.getStandardIlluminant());
    case IlluminantType_Daylight:
        return AttributeText::fixed4(illuminant.getColorTempDayLight());
    case IlluminantType_Saved:
        return spectrumText(illuminant.spectrum());
    default:
        logUnexpectedType();
        return {};
    }
}

bool readLight(eIlluminantType type, const QString& text, ViewingIlluminant& illuminant) {
    switch (type) {
    case IlluminantType_Standard: {
        const auto illuminants = IlluminantTypes::getStandardIlluminantTypeMap();
        // The -1 is what key returns for a name that the map lacks.
        const YKIlluminantType standard = illuminants.key(text, -1);
        if (standard == -1) {
            Logger::general().fail(QStringLiteral("Failed to parse standard illum type from - %1").arg(text));
            return false;
        }
        // Replaces the whole illuminant, its name included, and happens only on success. A text
        // that is refused leaves the caller's value alone.
        illuminant = ViewingIlluminant(standard);
        return true;
    }
    case IlluminantType_Daylight:
        illuminant = ViewingIlluminant(AttributeText::toNumber(text));
        return true;
    case IlluminantType_Saved:
        illuminant = ViewingIlluminant(spectrumFrom(text));
        return true;
    default:
        logUnexpectedType();
        return false;
    }
}

} // namespace

// The name comes from a document, so it must not lead out of the folder.
bool LightingInfo::updateFromAttributeMap(const AttributeMap& attributes, const QString& folder) {
    const QString name = FileUtility::removeIllegalCharFromFileName(attributes.value(VIEWING_ILLUMINANT));
    // Without a stated name nothing changes, and that is no failure.
    if (name.isEmpty())
        return true;
    // The folder is joined as it stands, so it has to end with a separator.
    const QString path = folder + name + ".cxf";
    // A file that exists is neither read nor overwritten. A missing one is made from the spectrum
    // that viewingIlluminant has at this moment, so the light must be set before this call.
    if (!QFile::exists(path)) {
        YKCT::MeasuredColorValue light(IlluminationMode_Ambient, nullptr);
        light.addColorValue(new YKCT::SpectralColorValue(viewingIlluminant.spectrum()));
        LightingUtilities::createIllumiantFileFromPatchMeasurement(light, path);
    }
    viewingIlluminant.setName(name);
    return true;
}

QString LightingInfo::buildViewingIlluminantString() const {
    const QStringList fields{viewingIlluminant.getName(),
                             IlluminantTypes::getIlluminantTypeMap().value(viewingIlluminant.getType()),
                             lightText(viewingIlluminant)};
    return fields.join(QStringLiteral(" | "));
}

bool LightingInfo::parseViewingIlluminantString(const QString& text, ViewingIlluminant& illuminant) {
    const QStringList fields = text.split('|');
    // A name that contains the separator makes more than three fields, and the text is refused.
    if (fields.size() != 3) {
        Logger::general().fail(QStringLiteral("Failed to parse: Invalid view illuminant string - %1").arg(text));
        return false;
    }
    // The fields are trimmed because the text is joined with a space on either side of the bar but
    // split at the bar alone.
    const eIlluminantType type = AttributeText::named(IlluminantTypes::getIlluminantTypeMap(), fields[1].trimmed());
    if (!readLight(type, fields[2].trimmed(), illuminant))
        return false;
    // Has to follow readLight, which would overwrite a name set earlier.
    illuminant.setName(fields[0].trimmed());
    return true;
}

/*
 * Saves a measured light as a CxF document: the text is built first, and the file at the path is
 * replaced only when that succeeded.
 */
#include "records/LightingUtilities.h"

#include "engine/CxfWrapper.h"
#include "foundation/FileUtility.h"

bool LightingUtilities::createIllumiantFileFromPatchMeasurement(const YKCT::MeasuredColorValue& light,
                                                                const QString& path) {
    QString document;
    return CxfWrapper::serializeAmbientMeasurementToCxf(light, document) &&
           FileUtility::replaceFile(path, document.toUtf8()) == FileUtility::Replaced;
}

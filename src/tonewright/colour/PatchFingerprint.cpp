/*
 * Serialises targets and readings in list order and hashes the bytes with SHA-1, so reordering
 * patches with different values changes the result.
 */
#include "colour/PatchFingerprint.h"

#include "colour/ColorValue.h"
#include "colour/MeasuredColorValue.h"

#include <QCryptographicHash>
#include <QDataStream>
#include <QIODevice>

QByteArray YKCT::fingerprintOf(const QList<Patch>& patches) {
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    const ByFirstColorSpace printValues(ColorValue::printMeasurementColorSpaces());
    for (const Patch& patch : patches) {
        ColorValue* value = nullptr;
        if (patch.targetColor(value))
            stream << value->coordinates();
        // The illumination mode goes in before the coordinates, so equal numbers measured under
        // another mode hash differently.
        for (const auto& reading : patch.measurements())
            if (reading->colorValue(printValues, value))
                stream << int(reading->measurementCondition()) << value->coordinates();
    }
    return QCryptographicHash::hash(bytes, QCryptographicHash::Sha1);
}

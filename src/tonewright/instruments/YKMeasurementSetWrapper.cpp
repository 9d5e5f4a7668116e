/*
 * Reads numbers from a set of readings of the device library, which hands out colour values and
 * attributes as text. The colour getters go through getDoubleMeasurementValues() with the name of
 * a colour space, row and column through getAttributeValue() with a key. Each call looks its
 * reading up again in the set, so the getters need no order among themselves.
 */
#include "instruments/YKMeasurementSetWrapper.h"

using namespace CorvaneDevice;

int YKMeasurementSetWrapper::getNumberOfMeasurements() {
    return int(YKMeasurementSetGetCount(_set.get()));
}

// The copied array is ours to release, which Owned does on return, while the measurement is only
// borrowed from the set.
QList<double> YKMeasurementSetWrapper::getDoubleMeasurementValues(int index, const std::string& colorSpace) const {
    const YKMeasurementRef measurement = YKMeasurementSetGetMeasurementAtIndex(_set.get(), index);
    const Owned<YKArrayRef> texts(YKMeasurementCopyColorValuesForColorSpace(measurement, constant(colorSpace)));
    QList<double> values;
    for (YKIndex i = 0; i < YKArrayGetCount(texts.get()); ++i)
        values.append(YKStringGetDoubleValue(static_cast<YKStringRef>(YKArrayGetValueAtIndex(texts.get(), i))));
    return values;
}

QList<double> YKMeasurementSetWrapper::getLabMeasurementValues(int index) {
    return getDoubleMeasurementValues(index, "Lab");
}

QList<double> YKMeasurementSetWrapper::getXYZMeasurementValues(int index) {
    return getDoubleMeasurementValues(index, "XYZ");
}

QList<double> YKMeasurementSetWrapper::getyxYMeasurementValues(int index) {
    return getDoubleMeasurementValues(index, "yxY");
}

QList<double> YKMeasurementSetWrapper::getSpectralMeasurementValues(int index) {
    return getDoubleMeasurementValues(index, "Spectral");
}

double YKMeasurementSetWrapper::getLuxMeasurementValue(int index) {
    return getDoubleMeasurementValues(index, "Lux").value(0, DEFAULT_DOUBLE_VALUE);
}

// Differs from getLuxMeasurementValue() only in the spelling of the name, LUX against Lux.
double YKMeasurementSetWrapper::getLuxMeasurementValueFromZ5(int index) {
    return getDoubleMeasurementValues(index, "LUX").value(0, DEFAULT_DOUBLE_VALUE);
}

// Looks only at the reading's first colour. The -1 keeps a missing attribute apart from an index
// of 0.
int YKMeasurementSetWrapper::getAttributeValue(int index, const std::string& key) {
    const YKMeasurementRef measurement = YKMeasurementSetGetMeasurementAtIndex(_set.get(), index);
    const YKMeasurementColorRef color = YKMeasurementGetColorAtIndex(measurement, 0);
    const YKStringRef value = YKMeasurementColorGetAttribute(color, constant(key));
    return value ? YKStringGetIntValue(value) : -1;
}

int YKMeasurementSetWrapper::getMeasurementRowIndex(int index) {
    return getAttributeValue(index, "Row");
}

int YKMeasurementSetWrapper::getMeasurementColumnIndex(int index) {
    return getAttributeValue(index, "Column");
}

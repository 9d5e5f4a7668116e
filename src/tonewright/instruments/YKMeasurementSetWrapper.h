/*
 * Gives the readings of a measurement set as plain numbers and lists, behind an interface whose
 * methods don't mention the library's types. Callers take the count first, then ask for values by
 * an index below it. The implementation holds the set for as long as it lives, and its getters
 * build on two general ones that take a name.
 */
#pragma once

#include "binding/Framework.h"

#include <corvanedevice/measurement.h>

#include <QList>

class IYKMeasurementSetWrapper {
public:
    virtual ~IYKMeasurementSetWrapper() = default;

    virtual int getNumberOfMeasurements() = 0;
    virtual QList<double> getLabMeasurementValues(int index) = 0;
    virtual QList<double> getXYZMeasurementValues(int index) = 0;
    virtual QList<double> getSpectralMeasurementValues(int index) = 0;
    virtual double getLuxMeasurementValue(int index) = 0;
    virtual double getLuxMeasurementValueFromZ5(int index) = 0;
    virtual int getMeasurementRowIndex(int index) = 0;
    virtual int getMeasurementColumnIndex(int index) = 0;
};

// The readings of one measuring command. Values that a reading doesn't have are an empty list or -1.
class YKMeasurementSetWrapper : public IYKMeasurementSetWrapper {
public:
    static constexpr double DEFAULT_DOUBLE_VALUE = -1.0; // no illuminance

    // The set is released with the wrapper, so the caller must not release it as well.
    explicit YKMeasurementSetWrapper(YKMeasurementSetRef set) // takes the reference over
        : _set(set) {}

    int getNumberOfMeasurements() override;
    QList<double> getLabMeasurementValues(int index) override;
    QList<double> getXYZMeasurementValues(int index) override;
    QList<double> getSpectralMeasurementValues(int index) override;
    double getLuxMeasurementValue(int index) override;
    double getLuxMeasurementValueFromZ5(int index) override;
    int getMeasurementRowIndex(int index) override;
    int getMeasurementColumnIndex(int index) override;
    // This getter and the next are not in the interface, so they need the concrete class.
    virtual QList<double> getyxYMeasurementValues(int index);
    virtual int getAttributeValue(int index, const std::string& key);

    QList<double> getDoubleMeasurementValues(int index, const std::string& colorSpace) const;

private:
    const CorvaneDevice::Owned<YKMeasurementSetRef> _set;
};

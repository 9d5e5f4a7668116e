#pragma once

#include "colour/Patch.h"

#include <refrax/science.h>

// 1 and 2 in the user's words, too: "Data set 1".
enum DataSetType : int { DataSet_A = 1, DataSet_B = 2 };

// How the patches of one data set become L*a*b*: which of their measurements is read, and under which light it is seen.
class LabDataMapper {
public:
    eIlluminationMode measurementCondition() const { return _measurementCondition; }
    void setMeasurementCondition(eIlluminationMode condition) { _measurementCondition = condition; }
    // D50 or D65, and 0 for 2 or 1 for 10 degrees. Anything else is logged and refused.
    bool setIlluminant(YKIlluminantType illuminant);
    bool setObserver(YKObserverType observer);
    YKIlluminantType illuminant() const { return _illuminant; }
    YKObserverType observer() const { return _observer; }

    // What the measurement holds of that colour space; it stays the patch's. Null for none.
    YKCT::ColorValue* value(const YKCT::Patch& patch, YKColorSpace space) const;
    // Empty when the patch has no colour under the condition.
    QVector<double> lab(const YKCT::Patch& patch) const;
    bool isBoundToD50(const YKCT::Patch& patch) const; // L*a*b* without a spectrum can't be seen under another light
    QVector<double> xyz(const YKCT::Patch& patch, YKMeasurementType type) const; // as held, or of the spectrum

private:
    eIlluminationMode _measurementCondition = IlluminationMode_Unset;
    YKIlluminantType _illuminant = YK_ILLUMINANT_D50;
    YKObserverType _observer = 0;
};

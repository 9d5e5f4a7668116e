#pragma once

#include "records/LightingInfo.h"
#include "vocabulary/WorkflowEnums.h"

#include <QObject>

namespace YKCT {
class MeasuredColorValue;
}

// The light under which prints will be viewed, and for which their profile is computed.
class LightingParametersModel : public QObject {
    Q_OBJECT

public:
    explicit LightingParametersModel(LightingInfo& lighting);

    static const QMap<YKIlluminantType, ViewingIlluminant>& getStandardIlluminantTypes();

    const LightingInfo& getLightingInfo() const { return _lighting; }
    // From a saved measurement, if one is given
    void setViewingIlluminant(const ViewingIlluminant& illuminant, const RememberedFile& measurement = {});
    bool setMeasuredLight(const YKCT::MeasuredColorValue& light, const QString& name); // false without a spectrum

    // --- Documents. What can't be read leaves the light as it is, and so does a document without one.
    bool deSerializeAndUpdate(const QString& text);
    bool loadLightingParametersFromProfile(const QString& path);
    bool loadLightingParameters(const QString& path);
    bool saveLightingParameters(const QString& path) const;

    // --- Lights that were measured and saved
    static QStringList getSavedMeasurementNames();
    bool isSavedMeasurement() const { return !_lighting.measurement.isEmpty(); }
    bool loadSavedMeasurement(const QString& nameOrPath);
    void followSavedMeasurement(); // the light's own may have got another name, or been made anew

signals:
    void sgAnimateUpdate(eWorkflowStep step);
    void sgUpdateView();

private:
    LightingInfo& _lighting;
};

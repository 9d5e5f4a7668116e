#pragma once

#include "colour/EngineHandles.h"
#include "vocabulary/WorkflowEnums.h"

#include <refrax/display.h>

#include <QCoreApplication>
#include <QList>
#include <QVector>

enum eDisplayPatchType : int;

namespace YKCT {
class MeasuredColorValue;
class Patch;
} // namespace YKCT

// The colour engine's display-profile object: gets targets from it, hands it what was measured, builds and saves the
// profile. Failures are logged to the display log.
struct DisplayProfileWrapper {
    Q_DECLARE_TR_FUNCTIONS(DisplayProfileWrapper)

public:
    static _YKDisplayProfileObject* createDisplayProfileObject(_YKProfileParams* params);
    static void releaseDisplayProfileObject(_YKDisplayProfileObject* object);
    static bool setDisplayParameters(_YKDisplayProfileObject* object, _YKProfileParams* params);

    // The first patch set, or the second one, appended to the targets.
    static bool getDisplayTargetPreview(_YKDisplayProfileObject* object, bool second, QList<YKCT::Patch>& targets);
    static bool getTargetLuminance(_YKDisplayProfileObject* object, double value, double* luminance);
    // Better targets for what was measured; as many as there are patches, or the answer is of no use.
    static QList<YKCT::Patch> getOptimizedTargetForMeasuredColors(_YKDisplayProfileObject* object,
                                                                  QList<YKCT::Patch>& patches);

    static bool setDisplayMeasurements(_YKDisplayProfileObject* object, _YKProfileParams* params,
                                       QList<YKCT::Patch>& patches);
    static bool setFlareMeasurements(_YKDisplayProfileObject* object, _YKProfileParams* params,
                                     QVector<YKCT::MeasuredColorValue*> values, double ambientLux);

    static bool buildDisplayProfile(_YKDisplayProfileObject* object);
    // Why the engine makes no profile of the readings so far, in words for the user; empty when it does.
    static QString refusal(_YKDisplayProfileObject* object);
    // The text is the workflow's CxF3 document, which the profile carries.
    static bool saveDisplayProfile(_YKDisplayProfileObject* object, const QString& text, const QString& path);

    // Hands a loaded workflow's measurements to a new engine object: every patch set that is measured, then the flare.
    // The two records, DisplayProfileOptionsInfo and DisplayMeasurementInfo, belong to a room above this one.
    template<class OptionsInfo, class MeasurementInfo>
    static bool loadData(OptionsInfo& options, MeasurementInfo& measurements, eWorkflowType type);
};

template<class OptionsInfo, class MeasurementInfo>
bool DisplayProfileWrapper::loadData(OptionsInfo& options, MeasurementInfo& measurements, eWorkflowType type) {
    options.initDisplayProfileObject();
    const EngineHandle<_YKProfileParams> params(options.getProfileParamsRefCopy(type));
    bool loaded = true;
    for (int set = 0; set < 4; ++set) {
        const auto patchSet = eDisplayPatchType(set);
        if (measurements.hasMeasuredColor(patchSet))
            loaded &= setDisplayMeasurements(options.getDisplayProfileObject(type), params.get(),
                                             measurements.getDisplayPatches(patchSet));
    }
    if (!loaded || !measurements.hasFlareMeasurements())
        return loaded;
    return setFlareMeasurements(options.getDisplayProfileObject(type), params.get(),
                                measurements.getFlareMeasurements(), YKProfileDisplayParamsGetAmbient(params.get()));
}

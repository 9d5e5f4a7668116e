#pragma once

#include "analysis/StandardCriteria.h"
#include "records/ControlWedgeTypes.h"

#include <QCoreApplication>

// The standards that are built in.
class QualityStandards {
    Q_DECLARE_TR_FUNCTIONS(QualityStandards)

public:
    // The thresholds of displays are the user's, and are kept. Whoever shows or applies one takes it from here.
    static StandardCriteria forDisplays();
    static double keepDisplayThreshold(eStandardTolerance kind, double threshold); // answers what it is kept as
    static std::optional<StandardCriteria> forWedge(ControlWedgeType wedge);       // none for what is no wedge

private:
    struct ProofLimits {
        double outerGamut, maximum, primariesHue;
    };
    static StandardCriteria iso126477(const QString& name, const ProofLimits& limits);
    static StandardCriteria japan54();
    static StandardCriteria japan1617(ControlWedgeType wedge);
    static std::vector<Tolerance> shares(const std::vector<eDataAnalysisLine>& lines); // none: all of them
};

#pragma once

#include "analysis/StandardCriteria.h"
#include "records/ControlWedgeTypes.h"

#include <QCoreApplication>

// The standards that are built in.
class QualityStandards {
    Q_DECLARE_TR_FUNCTIONS(QualityStandards)

public:
    // Until the user chooses others. A display whose gamma or white has drifted visibly is beyond the average.
    static constexpr double DisplayAverageThreshold = 1;
    static constexpr double DisplayMaximumThreshold = 50;

    static StandardCriteria forDisplays();
    static std::optional<StandardCriteria> forWedge(ControlWedgeType wedge); // none for what is no wedge

private:
    struct ProofLimits {
        double outerGamut, maximum, primariesHue;
    };
    static StandardCriteria iso126477(const QString& name, const ProofLimits& limits);
    static StandardCriteria japan54();
    static StandardCriteria japan1617(ControlWedgeType wedge);
    static std::vector<Tolerance> shares(const std::vector<eDataAnalysisLine>& lines); // none: all of them
};

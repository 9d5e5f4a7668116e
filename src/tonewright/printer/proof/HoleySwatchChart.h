#pragma once

#include "printer/charts/TestChartWrapper.h"

// One page with the 24 colours of the perforated reference target, each where the target has its hole.
class HoleySwatchChart : public TestChartWrapper {
public:
    bool create(const std::vector<EngineColor>& colors);   // after false there is no chart
    void setPatchGamutWarning(const QVector<int>& styles); // one for each patch, or none
    QPixmap getChartPixmap(int width, int height) const;   // as large as fits

private:
    bool initChartParameters();
};

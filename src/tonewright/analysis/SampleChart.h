#pragma once

#include "colour/Patch.h"
#include "widgets/ColorChartView.h"

#include <functional>

class ColorSample;
class ReflectionContainerWidget;

// The patches of a list as squares, in rows that make a square in all. It always shows all of them.
class SampleChart : public ColorChartView {
    Q_OBJECT

public:
    explicit SampleChart(ReflectionContainerWidget* frame); // that shows and owns it

    // In place of those before. Each sample may be dressed before it is shown.
    void draw(const QList<YKCT::Patch>& patches, const std::function<void(ColorSample&)>& dress = {});

private:
    void fit();

    ReflectionContainerWidget* const _frame;
};

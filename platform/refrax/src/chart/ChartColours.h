#pragma once

#include "printer/ForwardModel.h"

#include <optional>
#include <string>
#include <vector>

struct ExtraInk {
    std::string name; // of its plate
    Triple lab;
};

// The colours that a chart is printed with, and roughly what they will look like.
class ChartColours {
public:
    ChartColours(_YKColor* const* colours, int count); // RGB, CMYK or more inks, all of one kind

    int space() const { return _space; }
    int channels() const;
    double fullScale() const { return _space == YK_RGB ? 255 : 100; }
    const std::vector<DeviceValues>& patches() const { return _patches; }

    DeviceValues paper() const { return grey(255, 0); }
    DeviceValues black() const { return grey(0, 100); }
    DeviceValues padding() const { return grey(210, 22); }

    // As many as the chart has beyond CMYK, each with a name of its own.
    const std::vector<ExtraInk>& extraInks() const { return _extraInks; }
    void setExtraInks(const std::vector<ExtraInk>& inks);

    Triple lab(const DeviceValues& colour) const; // on the paper
    Triple srgb(const DeviceValues& colour) const;
    // The process colour that comes nearest to an extra ink.
    DeviceValues substituteFor(const ExtraInk& ink) const;

private:
    DeviceValues grey(double rgb, double blackInk) const;

    int _space;
    std::vector<DeviceValues> _patches;
    std::vector<ExtraInk> _extraInks;
    std::optional<ForwardModel> _press; // none for RGB, which is taken for sRGB
};

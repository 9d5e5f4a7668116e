/*
 * Builds a test chart through the C interface and keeps its own copy of the patch values, so tests
 * can compare what a file shows with what was asked for. The constructor passes the colours to a
 * generator, which the other methods then drive. Positions come from ChartLayout instead, using
 * settings that the constructor fills to match.
 */
#pragma once

#include "refrax_profile/Fixtures.h"

#include "chart/ChartLayout.h"
#include "core/Colour.h"
#include "printer/ForwardModel.h"

#include <refrax/chart.h>

#include <random>

// The values are passed to the save call as its file type, so their order matters.
enum { tiff, pdf, eps };
constexpr int a4 = 2;

// A generator over patches of chance colours, on A4.
class Chart {
public:
    // The patch count seeds the random numbers, so equal arguments give equal charts.
    Chart(int layout, int space, int count)
        : fullScale(space == YK_RGB ? 255 : 100) {
        std::mt19937 chance(count);
        std::vector<_YKColor*> colours;
        for (int i = 0; i < count; ++i) {
            std::vector<double>& patch = patches.emplace_back(fixedCoordinateCount(space));
            // About a third of the ink values are 0, to include unprinted plates; RGB values run
            // from 1 to 255.
            for (double& value : patch)
                value = chance() % 3 || space == YK_RGB ? double(1 + chance() % fullScale) : 0;
            colours.push_back(newColour(space, patch));
        }
        _generator = YKTestChartGeneratorCreate(colours.data(), count);
        std::ranges::for_each(colours, YKColorRelease);
        YKTestChartGeneratorSetInstrumentLayoutType(*this, layout);
        YKTestChartGeneratorSetPaperFormat(*this, a4);
        _settings.instrument = &InstrumentLayout::withCode(layout);
    }
    ~Chart() { YKTestChartGeneratorRelease(_generator); }
    // A copy would release the same generator twice.
    Chart(const Chart&) = delete;

    operator _YKTestChartGenerator*() const { return _generator; }

    static Ref<_YKUniString> text(const std::string& bytes) { return Ref<_YKUniString>::adopt(newText(bytes)); }
    // The temporary text lives until the call returns.
    void name(const std::string& name) { YKTestChartGeneratorSetTestChartName(*this, text(name).get()); }
    int save(const std::string& path, int type) {
        return YKTestChartSaveBitmapFilesAs(*this, text(path).get(), type, &status);
    }

    refrax::ChartGrid grid() const {
        return {YKTestChartGeneratorGetNumberOfPages(*this), YKTestChartGeneratorGetNumberPatchRows(*this),
                YKTestChartGeneratorGetNumberPatchColumns(*this)};
    }
    // While sizes and margins are as they came.
    Area areaAt(int row, int column) const { return ChartLayout(_settings, int(patches.size())).areaAt(row, column); }

    // Scales to 0..255: an ink value of 50 gives 127.5, rounded to 128, while RGB values stay as
    // they are.
    std::vector<int> samplesOf(int patch) const {
        std::vector<int> samples;
        for (const double value : patches[patch])
            samples.push_back(int(std::lround(value * 255 / fullScale)));
        return samples;
    }

    const int fullScale;
    std::vector<std::vector<double>> patches;
    RFStatus status = -1;

private:
    _YKTestChartGenerator* _generator;
    ChartSettings _settings;
};

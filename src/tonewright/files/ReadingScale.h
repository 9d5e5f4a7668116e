#pragma once

#include <QVector>

#include <algorithm>
#include <optional>

// XYZ and spectra stand in text files as fractions or in percent, and no header says which. Only all readings of a file
// together do: the percentages of a deep black look like the fractions of a light grey, and a single one may be wrong.
class ReadingScale {
public:
    void note(const QVector<double>& readings) {
        for (const double reading : readings) {
            _least = std::min(_least, reading);
            _most = std::max(_most, reading);
            _beyondWhite += reading > 1;
        }
        _count += readings.size();
    }

    // Even charts with many dark colours have a quarter of their readings above one percent.
    double toFractions() const { return _most > mostFraction && 4 * _beyondWhite >= _count ? 0.01 : 1; }

    // One that no instrument gives, if there is any.
    std::optional<double> impossible() const {
        for (const double reading : {_least, _most})
            if (std::clamp(reading * toFractions(), leastFraction, mostFraction) != reading * toFractions())
                return reading;
        return {};
    }

private:
    static constexpr double leastFraction = -0.1, mostFraction = 2; // noise, and papers with brighteners

    double _least = 0;
    double _most = 0;
    int _beyondWhite = 0;
    int _count = 0;
};

#pragma once

#include "science/ColourMath.h"

#include <algorithm>

// The drive of a display (0 to 1 in each channel) whose colour comes nearest to the wanted one. `colourOf`
// leads from a drive to three numbers whose distances count alike. The search begins at `drive`.
template<class ColourOf>
Triple nearestDrive(const ColourOf& colourOf, const Triple& wanted, Triple drive) {
    constexpr int mostRounds = 50, mostTries = 12;
    constexpr double step = 1e-4, near = 1e-6;
    constexpr double longestStep = 0.3; // near 0 nothing shows the way back
    const auto squaredDistance = [&](const Triple& colour) {
        double sum = 0;
        for (int i = 0; i < 3; ++i)
            sum += (colour[i] - wanted[i]) * (colour[i] - wanted[i]);
        return sum;
    };

    Triple colour = colourOf(drive);
    double distance = squaredDistance(colour), damping = 1e-6;
    for (int round = 0; round < mostRounds && distance > near * near; ++round) {
        Matrix3 slopes; // row: channel, column: coordinate
        Triple gradient{};
        for (int channel = 0; channel < 3; ++channel) {
            Triple moved = drive;
            const double move = drive[channel] + step > 1 ? -step : step;
            moved[channel] += move;
            const Triple movedColour = colourOf(moved);
            for (int i = 0; i < 3; ++i) {
                slopes.m[3 * channel + i] = (movedColour[i] - colour[i]) / move;
                gradient[channel] += slopes.m[3 * channel + i] * (colour[i] - wanted[i]);
            }
        }
        Matrix3 normal;
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                normal.m[3 * row + column] = slopes.m[3 * row] * slopes.m[3 * column] +
                                             slopes.m[3 * row + 1] * slopes.m[3 * column + 1] +
                                             slopes.m[3 * row + 2] * slopes.m[3 * column + 2];
        // A channel at its end that would have to go on stays there.
        for (int channel = 0; channel < 3; ++channel)
            if ((drive[channel] <= 0 && gradient[channel] > 0) || (drive[channel] >= 1 && gradient[channel] < 0)) {
                for (int i = 0; i < 3; ++i)
                    normal.m[3 * channel + i] = normal.m[3 * i + channel] = 0;
                normal.m[4 * channel] = 1;
                gradient[channel] = 0;
            }

        double progress = 0;
        for (int tries = 0; tries < mostTries && progress <= 0; ++tries) {
            // All channels alike: one near 0, where its light hardly changes, would hold up the others.
            Matrix3 damped = normal;
            for (int i = 0; i < 3; ++i)
                damped.m[4 * i] += damping * (normal.m[0] + normal.m[4] + normal.m[8] + near);
            const Triple change = damped.inverse() * gradient;
            Triple moved;
            for (int i = 0; i < 3; ++i)
                moved[i] = std::clamp(drive[i] - std::clamp(change[i], -longestStep, longestStep), 0.0, 1.0);
            const Triple movedColour = colourOf(moved);
            progress = distance - squaredDistance(movedColour);
            damping *= progress > 0 ? 0.1 : 10;
            if (progress > 0) {
                drive = moved;
                colour = movedColour;
                distance -= progress;
            }
        }
        if (progress <= near * distance)
            break;
    }
    return drive;
}

#pragma once

#include "printer/Separator.h"
#include "profile/ProfileWriter.h"

#include <functional>

// Is told after every row of a table, by any thread, and may throw to end the work.
using RowDone = std::function<void()>;

// Fills a table from colours to inks. Colour alone leaves the inks open in many places, and what is decided point by
// point shows as stripes on the plates. So all points are solved together, regularised by the bending energy of a thin
// plate (squared second differences), in damped Jacobi steps.
class InkGrid {
public:
    // How often each row is reported done.
    static constexpr int passes = 9;

    struct Point {
        Separator::Clipped clipped;
        Separator::Recipe recipe; // as it would be by itself
        double stiffness;         // of the plate there: 1 is usual, 0 keeps the recipe
    };
    // What the smoothness of the parameters, 0 to 100, makes of it.
    static double stiffnessOf(int smoothness);

    // Fills a table that leads to the solver's printer, and gives it its output curves.
    static void fill(ProfileTable& table, const InkSolver& solver,
                     const std::function<Point(std::size_t node)>& pointAt, const RowDone& rowDone);

private:
    // Amounts of ink as the table holds them, before its output curves. They go on below 0 and above 1: if an ink
    // stopped where the printer's ends, it would be back too soon on the way to the next point inside.
    using Levels = std::array<float, mostChannels>;
    struct Node {
        Separator::Recipe recipe;
        double smoothing;     // Delta E that one solid beside the smooth course is worth
        Levels extrapolation; // beyond the gamut: what the table holds beside the recipe
    };

    InkGrid(ProfileTable& table, const InkSolver& solver);
    double slopeAt(int ink, double amount) const { return std::max(_curves[ink].slope(amount), 0.1); }
    Node nodeOf(const Point& point) const;
    Levels extrapolation(const Point& point) const;
    Levels levelsOf(const Node& node) const;
    Levels smoothedAt(const std::vector<Levels>& levels, std::size_t node) const;
    Levels relaxed(Node& node, const Levels& smoothed) const;
    Levels beforeDriver(Levels levels) const;
    void store(std::span<float> entry, const Node& node, Levels levels) const;
    ToneCurve outputCurve(int ink) const;

    ProfileTable& _table;
    const InkSolver& _solver;
    const int _inks;
    const double _beyond;          // so far levels may lie outside
    std::vector<ToneGain> _curves; // from amounts to levels
};

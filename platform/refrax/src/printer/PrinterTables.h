#pragma once

// The tables of a printer profile. Their curves follow the tone gains, so that inks lie evenly on the grids and little
// is lost between the points.

#include "printer/InkGrid.h"
#include "profile/ProfileWriter.h"
#include "system/Progress.h"

#include <atomic>
#include <functional>
#include <memory>

// Counts the rows of tables between two stages of a build. Copies count on.
class Rows {
public:
    Rows(Progress& progress, double begin, double end, double count)
        : progress(progress)
        , begin(begin)
        , step((end - begin) / count) {}
    void operator()() const { progress.reached(begin + step * ++*done); }

private:
    Progress& progress;
    const double begin, step;
    const std::shared_ptr<std::atomic<int>> done = std::make_shared<std::atomic<int>>(0);
};

// Grid points by the code of a table size.
int gridPointsToColour(int tableSize, int channels);
int gridPointsToDevice(int tableSize);

ProfileTable tableToColour(const ForwardModel& model, int gridPoints, int bits, const RowDone& rowDone);

// What is to be printed for a colour of the table.
using ColourMapping = std::function<Separator::Clipped(const Triple& lab)>;

// The grid of a table from Lab.
struct TableShape {
    int gridPoints, bits;
    double lowest; // L* of the first points; what is darker counts as that
};
// The stiffness is that of InkGrid.
ProfileTable tableToDevice(const Separator& separator, const ColourMapping& mapping, const TableShape& shape,
                           double stiffness, const RowDone& rowDone);

// Colours stay as they are, as far as the printer has them.
ProfileTable exactTable(const Separator& separator, int gridPoints, int bits, double stiffness, const RowDone& rowDone);

// Says which colours the printer has: 0 for those.
ProfileTable gamutTable(const Separator& separator, int gridPoints, int bits, const RowDone& rowDone);

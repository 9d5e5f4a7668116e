#pragma once

#include "binding/Measurement.h"
#include "vocabulary/ColorTypes.h"

#include <QVector>
#include <gtest/gtest.h>

// The printed chart of these tests: two pages of 3 rows and 4 columns; the last row holds 2 patches. No two patches
// have the same colour.
namespace Chart {

constexpr int PAGES = 2, ROWS = 3, COLUMNS = 4, LAST_ROW_COLUMNS = 2;

int columnsOf(int page, int row);

// Whether the reading is that of the patch printed there, under these lights and no others. Places count from 0, pages
// from 1.
testing::AssertionResult isPatch(const CorvaneDevice::Measurement& reading, int page, int row, int column,
                                 const QVector<eIlluminationMode>& lights);
// The same for each reading of a whole row, in order. An instrument may add readings where the row has no patches.
testing::AssertionResult isRow(const std::vector<CorvaneDevice::Measurement>& readings, int page, int row,
                               const QVector<eIlluminationMode>& lights);

} // namespace Chart

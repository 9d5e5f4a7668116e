/*
 * Sets up simulated instruments during static initialization and checks readings against the
 * colour that the simulation's own printer model gives for a patch. The expected spectra come from
 * the inks of the sheet that the simulated instruments keep as a file, not from numbers written
 * here. isRow goes through isPatch for each place of a row, and columnsOf gives the row's length
 * to the chart's text and to the checks alike.
 */
#include "Chart.h"

#include "colour/ColorValue.h"
#include "colour/MeasuredColor.h"
#include "colour/MeasuredColorValue.h"
#include "support/SimulatedInstruments.h"

#include <simulation/ink.h>
#include <simulation/sheet.h>

#include <cmath>

namespace {

// One line for each patch: page 2, row 1, column 3 gives "2 1 3 240 120 240".
QByteArray printedChart() {
    QByteArray patches;
    for (int page = 1; page <= Chart::PAGES; ++page)
        for (int row = 0; row < Chart::ROWS; ++row)
            for (int column = 0; column < Chart::columnsOf(page, row); ++column)
                patches += QStringLiteral("%1 %2 %3 %4 %5 %6\n")
                               .arg(page)
                               .arg(row)
                               .arg(column)
                               .arg(30 + 70 * column)
                               .arg(30 + 90 * row)
                               .arg(120 * page)
                               .toLatin1();
    return patches;
}

const auto* const instruments = SimulatedInstruments::install("[Sondor]\nSerial=1000001\n"
                                                              "[Gantrel]\nSerial=2000001\n"
                                                              "[Feedra]\nSerial=3000001\n"
                                                              "[lucern3]\nSerial=4000001\n"
                                                              "[Monitor]\n[Display]\nReflection=0\n",
                                                              printedChart());

} // namespace

int Chart::columnsOf(int page, int row) {
    // Only one row is short: columnsOf(2, 2) is 2, while columnsOf(1, 2) is 4.
    return page == PAGES && row == ROWS - 1 ? LAST_ROW_COLUMNS : COLUMNS;
}

testing::AssertionResult Chart::isPatch(const CorvaneDevice::Measurement& reading, int page, int row, int column,
                                        const QVector<eIlluminationMode>& lights) {
    // Loaded at the first call and kept, so the file is read after the instruments were installed.
    static const simulation::Sheet sheet(SimulatedInstruments::chartFile().toStdString(), simulation::Order::Strips);
    const auto wrong = [&]() {
        return testing::AssertionFailure() << "page " << page << " row " << row << " column " << column << ": ";
    };

    CorvaneDevice::Measurement copy = reading;
    YKCT::MeasuredColor color;
    // With equal counts and every expected light found below, there is no room for another light,
    // as long as the list names none twice.
    if (!color.setMeasuredColorValues(copy) || color.count() != lights.size())
        return wrong() << color.count() << " lights";
    for (const eIlluminationMode light : lights) {
        YKCT::MeasuredColorValue* measured = nullptr;
        YKCT::ColorValue* spectrum = nullptr;
        if (!color.measuredColorValue(light, measured) || !measured->colorValue(YK_SPECTRAL, spectrum))
            return wrong() << "no M" << light;
        // The flag is false for M2 only, so M0 and M1 are held against the same spectrum.
        const simulation::Spectrum truth =
            simulation::Printer{}.reflectance(*sheet.inks({page, row, column}), light != IlluminationMode_M2);
        // The tolerance is relative, 0.2 percent: for a true 0.5, values from 0.499 to 0.501 pass.
        for (std::size_t i = 0; i < truth.size(); ++i)
            if (std::abs(spectrum->coordinates()[int(i)] / truth[i] - 1) > 0.002)
                return wrong() << "another colour under M" << light;
    }
    return testing::AssertionSuccess();
}

testing::AssertionResult Chart::isRow(const std::vector<CorvaneDevice::Measurement>& readings, int page, int row,
                                      const QVector<eIlluminationMode>& lights) {
    // Must come before the loop, which indexes the readings without a check.
    if (int(readings.size()) < columnsOf(page, row))
        return testing::AssertionFailure() << readings.size() << " readings";
    for (int column = 0; column < columnsOf(page, row); ++column) {
        const auto result = isPatch(readings[column], page, row, column, lights);
        if (!result)
            return result;
    }
    return testing::AssertionSuccess();
}

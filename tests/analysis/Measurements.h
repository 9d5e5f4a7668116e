/*
 * Carries test data between files and tests: tables become rows of doubles, and patches become a
 * saved CMYK chart. Both helpers report trouble with EXPECT, so the running test fails but the
 * caller still gets a result.
 */
#pragma once

#include "Press.h"

#include "files/Cxf3MeasurementFile.h"
#include "records/TestChartInfo.h"

#include <QFile>
#include <gmock/gmock.h>

// The numbers of a table in the tests' folders, without its heading.
inline std::vector<QVector<double>> readTable(const char* path) {
    QFile file(QStringLiteral(TEST_DATA_DIR "/") + path);
    EXPECT_TRUE(file.open(QFile::ReadOnly)) << path;
    file.readLine();
    std::vector<QVector<double>> rows;
    while (!file.atEnd()) {
        rows.emplace_back();
        // A cell that is not a number becomes 0, which keeps the later columns in place.
        for (const QByteArray& cell : file.readLine().trimmed().split(','))
            rows.back() += cell.toDouble();
    }
    return rows;
}

inline QString saveMeasurements(const QString& path, const Patches& patches,
                                eDeviceCalibrationStandard standard = CalibrationStandard_YKGA) {
    TestChartInfo chart;
    chart.colorSpace = TestChartColorSpace_CMYK;
    chart.measurementCalibration = standard;
    chart.printerName = "Press 2";
    chart.setMeasurementDevice(MeasurementDevice_Sondor);
    chart.setCorePatches(patches);
    // Rows and columns count from 0. The last patch alone gives the size, so the list must not be
    // empty.
    chart.setNumberRows(patches.last().location().row + 1);
    chart.setNumberColumns(patches.last().location().column + 1);
    const auto document = Cxf3MeasurementFile::factory(path, true, CxfRelease_1_1);
    EXPECT_TRUE(static_cast<Cxf3MeasurementFile1_1&>(*document).save(chart, {}));
    return path;
}

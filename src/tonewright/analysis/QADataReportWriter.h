#pragma once

#include "analysis/LabDataMapper.h"
#include "analysis/StandardCriteria.h"

#include <QCoreApplication>
#include <QStringList>

#include <functional>

// A comparison as one document: what was compared, the lines of the standard, and every patch.
class QADataReportWriter {
    Q_DECLARE_TR_FUNCTIONS(QADataReportWriter)

public:
    struct Fact {
        QString label;
        QString value; // plain text
    };

    // As HTML or PDF. Both throw an Exception when a patch has no colour.
    QString report(const MeasurementDetailModel& comparison) const;
    QByteArray exportToPDF(const MeasurementDetailModel& comparison) const;

    QString title;
    QList<Fact> facts;
    const StandardCriteria* criteria = nullptr; // that has judged the comparison; none where data are only compared
    Verdict verdict = Verdict::None;
    QString notes{}; // below the lines of the standard
    // Else of a display: its reference is set B and comes first, and its readings are also given as XYZ and u'v'.
    bool printReport = true;

private:
    struct Column {
        QString heading;
        int values; // beside each other in a cell
        std::function<QStringList(int row)> texts;
    };

    QString document(const QString& styles, const QString& patches) const;
    QString titleTables() const;
    QString summaryTable() const;
    QVector<int> reportedRows(const MeasurementDetailModel& comparison) const;
    QString dataTable(const MeasurementDetailModel& comparison) const;
    Column labColumn(const MeasurementDetailModel& comparison, DataSetType set) const;
    QList<Column> targetColumns(const MeasurementDetailModel& comparison) const;
    QList<Column> measuredColumns(const MeasurementDetailModel& comparison) const;
};

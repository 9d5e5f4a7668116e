#pragma once

#include "analysis/LabDataMapper.h"
#include "analysis/StandardCriteria.h"

#include <QCoreApplication>
#include <QStringList>

// A comparison as one HTML document: what was compared, the lines of the standard, and every patch.
class QADataReportWriter {
    Q_DECLARE_TR_FUNCTIONS(QADataReportWriter)

public:
    struct Fact {
        QString label;
        QString value; // plain text
    };

    // Throws an Exception when a patch has no colour.
    QString report(const MeasurementDetailModel& comparison) const;
    static QByteArray exportToPDF(const QString& html); // empty on failure

    static QString toLocale(QString text); // with the user's decimal point

    QString title;
    QList<Fact> facts;
    const StandardCriteria* criteria = nullptr; // that has judged the comparison; none where data are only compared
    Verdict verdict = Verdict::None;
    QString notes{}; // below the lines of the standard
    // Else of a display: its reference is set B and comes first, and its readings are also given as XYZ and u'v'.
    bool printReport = true;
    bool pdfStyles = false;

private:
    struct Column;

    QString styleSheet() const;
    QString titleTables() const;
    QString summaryTable() const;
    QString dataTable(const MeasurementDetailModel& comparison) const;
    Column labColumn(const MeasurementDetailModel& comparison, DataSetType set) const;
    QList<Column> targetColumns(const MeasurementDetailModel& comparison) const;
    QList<Column> measuredColumns(const MeasurementDetailModel& comparison) const;
};

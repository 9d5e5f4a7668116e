/*
 * Writes a comparison as HTML or PDF from one set of columns and rows. targetColumns() and
 * measuredColumns() describe the columns, each with a closure that gives the texts of a row, and
 * reportedRows() picks the rows and refuses those without a color difference. report() makes an
 * HTML table of them; exportToPDF() fills a PagedTable and has the rest of the document printed
 * with it. The closures refer to the comparison, so they must not be kept longer than it lives.
 */
#include "analysis/QADataReportWriter.h"

#include "analysis/MeasurementDetailModel.h"
#include "analysis/PagedDocument.h"
#include "colour/IlluminationModes.h"
#include "colour/UVPrimeColorValue.h"
#include "colour/XYZColorValue.h"
#include "desktop/Utilities.h"
#include "foundation/Customization.h"
#include "foundation/NumberText.h"
#include "vocabulary/Exception.h"

#include <QBuffer>
#include <QDateTime>
#include <QPdfWriter>

// Every fragment is filled by one call of arg(): a second one would take a "%2" in a file's name for its own.

namespace {

// Comes first in the style element. The HTML or PDF rules follow it, so that where selectors weigh
// the same, theirs win: the PDF's table margins of 0 replace the automatic ones here.
const QString cssCommonStyles =
    QStringLiteral(R"(body     { font-family: "Arial", sans-serif; background-color: white; color: black;}
h1       { font-size: x-large; text-align: center; color: black; }
table, th, td { border: 1px solid black; border-collapse: collapse; margin-left: auto; margin-right: auto;
                background-color: white; text-align: center; vertical-align: middle; padding: 2px; }
th.left   { border-left-color: black; }
tr.nolines td     { border-style: none; border-color: white; }
th.right  { border-right-color: black; }
th.wide   { width: 1cm; }
th.upper  { border-bottom-color: white; }
th.sum    { background-color: black; color: white; text-align: left;  }
td.left    { text-align: left; }
tr.bk0 td { background-color: white;              color: black; font-size: 8pt; }
tr.bk1 td { background-color: rgb(220, 220, 220); color: black; font-size: 8pt; }
p.center { text-align: center; color: black; }
)");
// The fixed width of a span is what lines up the values of a cell from row to row; dataTable()
// puts each value of a cell with several into its own span.
const QString cssHtmlStyles = QStringLiteral(
    R"(th        { background-color: rgb(100, 100, 100); border-right-color: white; border-left-color: white;
            font-size: 8pt; font-weight: bold; color: white; }
th.title  { background-color: white; color: black; border-style: none; }
th.top    { background-color: black; text-align: left; }
table.measure { font-size: 7pt; }
td.wr    { border-right-color: rgb(220, 220, 220); }
span     { display: inline-block; width: 4.5em; text-align: right; }
)");
const QString cssPdfStyles = QStringLiteral(R"(table     { margin-left: 0px; margin-right: 0px; }
th        { font-size: 8pt; font-weight: bold; }
th.title  { border: 1px solid black; color: black; }
th.top    { background-color: black; color: white; text-align: left; }
td.left   { white-space: pre; }
)");

const QString page = QStringLiteral(R"(<html>
<head>
<meta http-equiv='Content-Type' content='text/html; charset=UTF-8' />
<title>%1 %2</title>
%3
</head>
<body>
%4</body>
</html>
)");

// The percent signs of the widths are followed by a quote or a semicolon and never by a digit, so
// arg() leaves them alone. Keep it so when a style in these fragments is changed.
const QString titles = QStringLiteral(R"(<br>
<br>
<table style='border-style: none; padding: 8px;' width='95%'>
<tr>
    <th class='title' style='font-size: 18pt; font-weight: bold; text-align: left;'>%1</th>
    <th class='title' style='font-size: 18pt; font-weight: bold; text-align: right;'>%2</th>
</tr></table><table style='border-style: none; padding: 8px;' width='95%'>
<tr>
    <th class='top' colspan='3'>&ensp;%3</th>
</tr>
%4</table>
<br>
)");
const QString summaryRow = QStringLiteral(R"(<tr class='nolines'>
    <td class='width: 33%; left' style='font-size: 9pt; font-weight: bold; border-style: none; border-color: white;'>&ensp;%1</td>
    <td class='width: 33%; left' style='font-size: 9pt; font-weight: bold; color: %2; border-style: none; border-color: white;'>&ensp;%3</td>
    <td style='width: 33%; text-align: right; font-size: 8pt; font-weight: bold; border-style: none; border-color: white;'>%4</td>
</tr>)");
const QString referenceRow = QStringLiteral(R"(<tr class='nolines'>
    <td class='left' style='width: 33%; font-size: 9pt;'>&ensp;%1</td>
    <td class='left' style='width: 66%; font-size: 9pt;' colspan='2'>&ensp;%2</td>
</tr>)");

const QString results = QStringLiteral(R"(<br>
<br>
<table border='1' cellpadding='4' width='95%'>
<tr>
<th class='sum'>&ensp;%1</th>
<th class='sum' style='width: 15%;'>&ensp;%2</th>
<th class='sum' style='width: 15%;'>&ensp;%3</th>
<th class='sum' style='width: 15%;'>&ensp;%4</th>
</tr>
%5</table>
<p class='center' style='font-size: 8pt;'>%6</p>
)");
const QString resultRow = QStringLiteral(R"(<tr class='%1'>
    <td class='left'>&ensp;%2</td>
    <td class='left'>&ensp;%3</td>
    <td class='left'>&ensp;%4</td>
    <td class='left' style='font-weight: bold; color: %5;'>&ensp;%6</td>
</tr>
)");

// %2 and %4 are column spans and must be the numbers of target and measured columns in %7, or the
// group headings shift against the columns below. The first group spans the swatch and the index.
const QString records = QStringLiteral(R"(<br>
<br>
<table class="measure" border="1" cellpadding="4" width="95%">
<thead>
<tr>
<th class="upper" colspan="2">%1</th>
<th class="upper" colspan="%2">%3</th>
<th class="upper" colspan="%4">%5</th>
</tr>
<tr>
<th></th>
<th>%6</th>
%7</tr>
</thead>
%8</table>
)");
const QString record = QStringLiteral(R"(<tr>
<td class="wr" width="60" style="background-color: rgb(%1);">&emsp;</td>
<td>%2</td>
%3</tr>
)");

// An HTML entity, so it must go into a fragment unescaped.
const QString ndash = QStringLiteral("&ndash;");

// The order of the lines in a report
constexpr eStandardTolerance Reported[] = {AverageDeltaE,
                                           PaperDeltaE,
                                           AverageDeltaEIso12642,
                                           AverageDeltaEOuterGamut,
                                           AverageDeltaELowest90,
                                           AverageDeltaEHighest10,
                                           MaximumDeltaE,
                                           MaximumDeltaELowest90,
                                           MaximumDeltaEPrimaries,
                                           MaximumDeltaEPrimariesCMY,
                                           MaximumDeltaEIso12642,
                                           MaximumDeltaELowest95,
                                           AverageDeltaHGrays,
                                           MaximumDeltaHPrimaries,
                                           MaximumDeltaHPrimariesCMY,
                                           MaximumDeltaHGrays};

// Whatever has neither passed nor failed stays black.
QString colorOf(Verdict verdict) {
    return verdict == Verdict::Pass ? "green" : verdict == Verdict::Fail ? "red" : "black";
}

QStringList texts(const QVector<double>& values, int decimals) {
    QStringList texts;
    // The small addition keeps an ink of 70 that is stored as 69.99999 from being cut to 69. It is
    // no rounding: 69.95 still gives 69.
    for (const double value : values)
        texts +=
            decimals == 0 ? QString::number(int(value + 1e-4)) : NumberText::fixed(value, decimals); // inks are cut off
    return texts;
}

// Ends the whole report, not just the row. The number given is the place in the comparison counted
// from 1, which is higher than the index printed in the report if blank rows come before it.
[[noreturn]] void refuse(int row) {
    throw Exception(Exception::Failure,
                    QADataReportWriter::tr("No report can be written: patch %1 has no color value under the selected "
                                           "measurement condition.")
                        .arg(row + 1));
}

} // namespace

QString QADataReportWriter::report(const MeasurementDetailModel& comparison) const {
    return document(cssHtmlStyles, dataTable(comparison));
}

QString QADataReportWriter::document(const QString& styles, const QString& patches) const {
    // The table of the standard is left out where nothing has judged the data; summaryTable()
    // relies on this test and uses the criteria unchecked.
    return page.arg(Customization::instance()->productName(), title,
                    "<style type=\"text/css\">\n" + cssCommonStyles + styles + "</style>\n",
                    QString(titleTables() + (criteria ? summaryTable() : QString()) + patches));
}

QString QADataReportWriter::titleTables() const {
    const QString status = verdict == Verdict::Pass   ? QObject::tr("Passed.")
                           : verdict == Verdict::Fail ? QObject::tr("Failed.")
                                                      : tr("N/A");
    // Without criteria the label and the status stay empty, but the row is still written because
    // it also carries the date.
    QString rows =
        summaryRow.arg(criteria ? tr("Report summary") : QString(), colorOf(verdict), criteria ? status : QString(),
                       QDateTime::currentDateTime().toString(tr("M/dd/yyyy --- hh:mm AP")));
    // The value is escaped since it is plain text, in which an ampersand or an angle bracket would
    // be read as markup. The label goes in as it is.
    for (const Fact& fact : facts)
        rows += referenceRow.arg(fact.label, fact.value.toHtmlEscaped());
    return titles.arg(Customization::instance()->productName(), title, tr("General Results"), rows);
}

QString QADataReportWriter::summaryTable() const {
    QString rows;
    bool isOdd = false;
    // Going through this list, not through the criteria, fixes the order for every standard. Kinds
    // that a standard lacks are skipped, and the standard deviations, which are not in the list,
    // are not printed.
    for (const eStandardTolerance kind : Reported) {
        const Tolerance* const line = criteria->getTolerance(kind);
        if (!line)
            continue;
        const Verdict its = line->verdict();
        const QString status = its == Verdict::Pass ? tr("Pass") : its == Verdict::Fail ? tr("Fail") : ndash;
        // The exchange gives the old value and flips it, so the first row written is bk0, the next
        // bk1. Skipped kinds don't get here, so the shading alternates without gaps. A line
        // without a threshold shows a dash.
        rows += resultRow.arg(QString(std::exchange(isOdd, !isOdd) ? "bk1" : "bk0"), line->description,
                              line->threshold ? NumberText::plain(*line->threshold) : ndash,
                              NumberText::fixed(line->measured.value, 2), colorOf(its), status);
    }
    return results.arg(tr("Test"), tr("Tolerance"), tr("Measured"), tr("Status"), rows, notes.toHtmlEscaped());
}

// --- The patches

// The device values that the first patch has, and the reference's colour.
QList<QADataReportWriter::Column> QADataReportWriter::targetColumns(const MeasurementDetailModel& comparison) const {
    struct Device {
        YKColorSpace space;
        QString heading;
        int decimals;
    };
    QList<Column> columns;
    for (const Device& device : {Device{YK_CMYK, tr("C M Y K"), 0}, Device{YK_RGB, tr("R G B"), 2}}) {
        // An empty list means that the patch has no target in this space. The space is captured by
        // value because the closure is used after the loop over the devices has ended.
        const auto values = [&comparison, space = device.space](int row) {
            YKCT::ColorValue* target = nullptr;
            return comparison.patch(row, DataSet_A).targetColor(space, target) ? target->coordinates()
                                                                               : QVector<double>();
        };
        // Only row 0 decides whether the column exists and how many values it has, four for CMYK.
        // A later patch without such a target gets an empty cell. An empty comparison has no
        // device columns at all.
        if (comparison.rowCount() > 0 && !values(0).isEmpty())
            columns +=
                {device.heading, int(values(0).size()), [=](int row) { return texts(values(row), device.decimals); }};
    }
    // The reference is set A for a print and set B for a display; measuredColumns() takes the
    // opposite set, so the two choices must be changed together.
    columns += labColumn(comparison, printReport ? DataSet_A : DataSet_B);
    return columns;
}

// A print's colours hang on the condition that they were measured under.
QADataReportWriter::Column QADataReportWriter::labColumn(const MeasurementDetailModel& comparison,
                                                         DataSetType set) const {
    const eIlluminationMode condition = comparison.converter(set).measurementCondition();
    const QString name = IlluminationModes::getIlluminationString(condition, IllumStringFormat_Short);
    return {printReport ? QStringLiteral("L* a* b* (%1)").arg(name) : QStringLiteral("L* a* b*"), 3,
            [&comparison, set](int row) { return texts(comparison.lab(row, set), 2); }};
}

QList<QADataReportWriter::Column> QADataReportWriter::measuredColumns(const MeasurementDetailModel& comparison) const {
    // Needed for displays only. A patch without a reading ends the report here, even if it has a
    // color difference.
    const auto xyz = [&comparison](int row) {
        const QVector<double> values = comparison.converter(DataSet_A).xyz(
            comparison.patch(row, DataSet_A), Utilities::toMeasurementType(IlluminationMode_Emissive));
        if (values.isEmpty())
            refuse(row);
        return values;
    };
    // Holds its own copy of the function above, since both outlive this method. A conversion that
    // fails leaves a text in the cell and doesn't end the report.
    const auto chromaticity = [xyz](int row) {
        YKCT::UVPrimeColorValue uv;
        return YKCT::XYZColorValue(xyz(row)).convertTo(uv) ? texts({uv.u(), uv.v()}, 3) : QStringList(tr("-error-"));
    };
    QList<Column> columns{labColumn(comparison, printReport ? DataSet_B : DataSet_A)};
    if (!printReport)
        columns += {{"XYZ", 3, [xyz](int row) { return texts(xyz(row), 3); }}, {"u'v'", 2, chromaticity}};
    // The difference is dereferenced without a test. This holds because texts are asked only for
    // rows from reportedRows(), which has refused each row that has none.
    columns += {comparison.deltaELabel(), 1,
                [&comparison](int row) { return QStringList(NumberText::fixed(*comparison.deltaE(row), 2)); }};
    return columns;
}

// The rows that count; none may lack its colour.
QVector<int> QADataReportWriter::reportedRows(const MeasurementDetailModel& comparison) const {
    QVector<int> rows;
    for (int row = 0; row < comparison.rowCount(); ++row) {
        // Must come before the test for a color: a blank row is allowed to have none and must not
        // stop the report.
        if (criteria && criteria->blankRows.contains(row))
            continue;
        if (!comparison.deltaE(row))
            refuse(row);
        rows += row;
    }
    return rows;
}

QString QADataReportWriter::dataTable(const MeasurementDetailModel& comparison) const {
    const QList<Column> target = targetColumns(comparison), measured = measuredColumns(comparison);
    const QList<Column> columns = target + measured;
    QString headings, rows;
    for (const Column& column : columns)
        headings += QStringLiteral("<th>%1</th>\n").arg(column.heading);

    // Counts the rows written, so the printed index runs from 1 without gaps even where blank rows
    // are left out.
    int index = 0;
    for (const int row : reportedRows(comparison)) {
        QString cells;
        // The separator closes one span and opens the next, and the fragment supplies the
        // outermost pair. Four inks thus need three separators and end up in four spans. A single
        // value gets no span and stays centered in its cell.
        for (const Column& column : columns)
            cells += column.values == 1
                         ? QStringLiteral("<td>%1</td>\n").arg(column.texts(row).join(""))
                         : QStringLiteral("<td><span>%1</span></td>\n").arg(column.texts(row).join("</span> <span>"));
        const QColor swatch = comparison.displayColor(row, DataSet_A);
        // Repeated calls of arg() do no harm for the color, as the texts put in are bare numbers
        // without a percent sign.
        rows += record.arg(QStringLiteral("%1, %2, %3").arg(swatch.red()).arg(swatch.green()).arg(swatch.blue()),
                           QString::number(++index), cells);
    }
    // The sizes are turned into strings because the form of arg() that fills all places at once
    // takes only strings.
    return records.arg(tr("Patch"), QString::number(target.size()), tr("Target"), QString::number(measured.size()),
                       tr("Measured"), tr("Index"), headings, rows);
}

// --- As PDF

QByteArray QADataReportWriter::exportToPDF(const MeasurementDetailModel& comparison) const {
    PagedTable table;
    const QList<Column> target = targetColumns(comparison), measured = measuredColumns(comparison);
    const QList<Column> columns = target + measured;
    // The spans must add up to the number of columns below: two for the swatch and the index, then
    // one for each target and each measured column.
    table.groups = {{tr("Patch"), 2}, {tr("Target"), int(target.size())}, {tr("Measured"), int(measured.size())}};
    table.columns = {{QString(), 1}, {tr("Index"), 1}};
    for (const Column& column : columns)
        table.columns += {column.heading, column.values};
    for (const int row : reportedRows(comparison)) {
        // The index is the first cell; the swatch has none, as its color goes with the row
        // separately. The row is not in the table yet, hence the + 1.
        QList<QStringList> cells{{QString::number(table.rows.size() + 1)}};
        for (const Column& column : columns)
            cells += column.texts(row);
        table.rows += {comparison.displayColor(row, DataSet_A), cells};
    }

    QBuffer pdf;
    pdf.open(QIODevice::WriteOnly);
    {
        // The writer lives in a block of its own so that it is destroyed before the buffer is
        // read. What it writes up to its end is then in the bytes returned.
        const Customization& edition = *Customization::instance();
        QPdfWriter writer(&pdf);
        writer.setResolution(96); // the sizes in the style sheet are a screen's
        writer.setPageOrientation(QPageLayout::Landscape);
        writer.setPageMargins({15, 15, 15, 15}, QPageLayout::Millimeter);
        writer.setCreator(edition.firmName() + '-' + edition.productName());
        // The patches are left empty in the HTML because they are handed over as a table; titles,
        // facts and the lines of the standard still come from the same fragments as in report().
        PagedDocument(writer).print(document(cssPdfStyles, {}), table);
    }
    return pdf.data();
}

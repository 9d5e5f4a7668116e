/*
 * Shows a standard as a grid of labels, built once in the constructor with a row for each line of
 * the four blocks. After that only texts, marks and visibility change: showStandard() resets every
 * row to the given standard, and showResults() calls it and then fills in what the tolerances have
 * measured. Both find their labels through _lines, which is keyed by the line of a tolerance.
 */
#include "analysis/StatisticsWidget.h"

#include "foundation/NumberText.h"
#include "widgets/Pictures.h"

#include <QGridLayout>
#include <QLabel>

namespace {

// The values are the column numbers of the grid, so their order is the order on the page.
enum Column { Name, Value, Threshold, Mark };

struct Block {
    const char* heading;
    const char* help;
    // Both ends are included, and the constructor counts from one to the other, so the lines of a
    // block must be consecutive in the enum.
    eDataAnalysisLine first, last;
};
// Together the blocks must cover every line that a tolerance can have, since showResults() looks
// them up with at(). The last heading is empty here because showStandard() composes it.
constexpr Block Blocks[] = {
    {QT_TRANSLATE_NOOP("StatisticsWidget", "Average ∆E results"), "averagedeltaeresult", AverageLine1,
     AverageHighest10},
    {QT_TRANSLATE_NOOP("StatisticsWidget", "Standard deviation results"), "standarddeviationresults", SigmaLine1,
     SigmaHighest10},
    {QT_TRANSLATE_NOOP("StatisticsWidget", "Maximum ∆E results"), "maximumresults", MaximumLine1, MaximumLine3},
    {"", "averagedeltahresult", DeltaHLine1, DeltaHLine3},
};

} // namespace

StatisticsWidget::StatisticsWidget(QWidget* parent)
    : QWidget(parent)
    , _grid(new QGridLayout(this)) {
    // Without tracking, Qt reports mouse moves only while a button is held down. The labels cover
    // the widget, so addLabel() sets it for them too.
    setMouseTracking(true);
    // Headings and values stand below those of the page's other rows.
    _grid->setContentsMargins(20, 0, 15, 0);
    _grid->setHorizontalSpacing(7);
    _grid->setVerticalSpacing(0);
    _grid->setColumnMinimumWidth(Name, 160);
    _grid->setColumnMinimumWidth(Value, 128);
    _grid->setColumnMinimumWidth(Threshold, 80);
    _grid->setColumnStretch(Mark, 1);

    int row = 0;
    addLabel("measuredPatchesHdrLbl", "", "measuredpatchheader", row, Value)->setText(tr("Measured (Patches)"));
    _toleranceHeading = addLabel("_toleranceHdrWidget", "", "tolerancethreshold", row, Threshold);
    _toleranceHeading->setText(tr("Tolerance"));
    for (const Block& block : Blocks) {
        // The first heading shares row 0 with the two column headings and so spans one column; the
        // later ones have their row to themselves and span all four.
        QLabel* const heading = addLabel({}, "noneexpandablebutton", block.help, row, Name, row == 0 ? 1 : 4);
        heading->setText(tr(block.heading));
        heading->setMinimumHeight(26);
        _deltaHResultsLbl = heading; // the last
        for (int line = block.first; line <= block.last; ++line) {
            const auto cell = [&](const char* what, const char* style, Column column) {
                // The row number is still that of the line before, or of the heading. The first
                // block has its heading in row 0 and its six lines in rows 1 to 6; the second
                // heading then comes in row 7.
                return addLabel(QStringLiteral("line%1%2").arg(line).arg(what), style, block.help, row + 1, column);
            };
            Cells& cells = _lines[eDataAnalysisLine(line)];
            cells = {cell("Name", "", Name), cell("Value", "datalabel", Value),
                     cell("Threshold", "datalabel", Threshold), cell("Mark", "", Mark)};
            cells.name->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
            cells.name->setMinimumHeight(18);
            ++row;
        }
        ++row;
    }
}

QLabel* StatisticsWidget::addLabel(const QString& name, const char* style, const char* help, int row, int column,
                                   int span) {
    auto* const label = new QLabel(this);
    label->setObjectName(name);
    label->setStyleSheet(style);
    label->setWhatsThis(help);
    label->setMouseTracking(true);
    _grid->addWidget(label, row, column, 1, span);
    return label;
}

void StatisticsWidget::showStandard(const StandardCriteria& criteria) {
    _toleranceHeading->setVisible(_tolerancesShown);
    const Tolerance* const hue = criteria.onLine(DeltaHLine1);
    _deltaHResultsLbl->setVisible(hue);
    // The kind on the first ∆H line decides the wording for the whole block.
    _deltaHResultsLbl->setText(
        QStringLiteral("%1 ∆H %2")
            .arg(hue && hue->kind != AverageDeltaHGrays ? tr("Maximum") : tr("Average"), tr("results")));

    // Goes over all lines, not just those of the standard, so that nothing stays from the one
    // shown before. Hidden labels take no room in the layout.
    for (const auto& [line, cells] : _lines) {
        const Tolerance* const tolerance = criteria.onLine(line);
        cells.name->setVisible(tolerance);
        cells.value->setVisible(tolerance);
        cells.threshold->setVisible(tolerance && _tolerancesShown);
        cells.mark->setVisible(tolerance && _tolerancesShown);
        cells.value->setText(tr("N/A"));
        cells.mark->clear();
        cells.mark->setAccessibleName({});
        if (!tolerance)
            continue;
        cells.name->setText(tolerance->name);
        cells.threshold->setText(tolerance->threshold ? NumberText::plain(*tolerance->threshold) : "-");
    }
}

void StatisticsWidget::showResults(const StandardCriteria& criteria) {
    // Must come first, as it puts N/A in the values and clears the marks.
    showStandard(criteria);
    for (const Tolerance& tolerance : criteria.tolerances) {
        const Cells& cells = _lines.at(tolerance.line);
        cells.value->setText(formatDoubleAndSubsetValue(tolerance.measured.value, tolerance.measured.count));
        if (tolerance.verdict() == Verdict::None) {
            cells.mark->setText(QStringLiteral("-"));
            continue;
        }
        cells.mark->setPixmap(Pictures::load(tolerance.pass() ? ":/z5g2style/printerqa/Passed-Icon-Small-13x13.png"
                                                              : ":/z5g2style/printerqa/Failed-Icon-Small-13x13.png"));
        // The mark is a picture, so the accessible name is what tells a screen reader the outcome.
        cells.mark->setAccessibleName(tolerance.pass() ? tr("Pass") : tr("Fail"));
    }
}

// A digit is about as wide as two blanks, so the counts stand below each other.
QString StatisticsWidget::formatDoubleAndSubsetValue(double value, int count) {
    // A negative width pads on the right. 3.14 has 4 characters and is filled to 12, with 8
    // blanks; 12.34 has 5 and is filled to 11, with 6. One digit more thus costs two blanks. From
    // 8 characters on there is no padding.
    const QString number = NumberText::fixed(value, 2);
    return QStringLiteral("%1 (%2)").arg(number, int(number.size()) - 16).arg(count);
}

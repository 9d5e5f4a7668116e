/*
 * Plots the average colour difference of a display by day and lets the user pick a day and ask for
 * its removal. updateTrendData() rebuilds everything: first the points, then the axes that depend
 * on them, then the tolerance line and zones that depend on the axes. Mouse positions go through
 * onMoved(), which marks the nearest point, and tooltip, menu and keys then act on _marked. The
 * plot removes no data itself but emits a signal and waits for new data.
 */
#include "display/verification/TrendingCurvePlot.h"

#include "foundation/NumberText.h"
#include "records/ProfileEnums.h"

#include <QBuffer>
#include <QContextMenuEvent>
#include <QCoreApplication>
#include <QLocale>
#include <QMenu>
#include <QPainter>
#include <QPdfWriter>
#include <QToolTip>

#include <algorithm>
#include <cmath>

namespace {

constexpr double Reach = 25;     // of the mouse, in pixels
constexpr double Highest = 1000; // no colour difference is larger; a file may say so all the same
constexpr int Margin = 10;

// The plot's curves
enum { Tolerance, Trend, Mark, CurveCount };

QString nameOf(eDeltaEType formula) {
    return formula == DeltaEType_All ? QStringLiteral("∆E") : DeltaETypes::deltaETypeMap().value(formula, "∆E");
}

} // namespace

TrendingCurvePlot::TrendingCurvePlot(QWidget* parent)
    : PlotWidget(parent) {
    setContentsMargins(Margin, Margin, Margin, Margin);
    setFocusPolicy(Qt::StrongFocus);
    // Without tracking, move events would come only while a button is held, and no point would be
    // marked in passing.
    setMouseTracking(true);
    _plot.margin = 0;
    _plot.canvas = QColor(60, 60, 60);
    _plot.grid = QPen(Qt::black, 0, Qt::DotLine);
    _plot.bottom.title = tr("Date");
    _plot.bottom.hasMinorTicks = false;
    _plot.bottom.labelAngle = -50;
    _plot.curves.resize(CurveCount);
    _plot.curves[Tolerance].pen = QPen(QColor(255, 255, 0, 200), 2);
    _plot.curves[Tolerance].shape = PlotCurve::Steps;
    _plot.curves[Trend].title = QStringLiteral("CurveDeltaE");
    _plot.curves[Trend].pen = QPen(Qt::white);
    _plot.curves[Mark].pen = QPen(Qt::black);
}

void TrendingCurvePlot::updateTrendData(const DisplayQATrendingFile::Trend& trend, double tolerance) {
    _points.clear();
    for (auto entry = trend.begin(); entry != trend.end(); ++entry) {
        const QDate day = QDate::fromString(entry.key().left(10), QStringLiteral("yyyy MM dd"));
        // Also keeps out NaN, for which both comparisons are false. insert() replaces, so of
        // several entries for a day the last one reached stays.
        if (day.isValid() && entry->averageDeltaE >= 0 && entry->averageDeltaE <= Highest)
            _points.insert(day, entry.value());
    }
    QVector<QPointF>& points = _plot.curves[Trend].points;
    points.clear();
    double greatest = 1;
    QStringList formulas;
    for (auto point = _points.cbegin(); point != _points.cend(); ++point) {
        points.append(valueAt(point.key()));
        greatest = std::max(greatest, point->averageDeltaE);
        formulas += nameOf(point->formula);
    }
    formulas.removeDuplicates(); // whose results can't be compared
    _plot.left.title = formulas.isEmpty() ? nameOf(DeltaEType_All) : formulas.join(" / ");
    const bool isCrowded = points.size() > 20;
    _plot.curves[Trend].dotSize = isCrowded ? 5 : 10;
    _plot.curves[Mark].dotSize = isCrowded ? 2 : 5;
    // The marked day may be missing from the new points, where valueAt() would look it up.
    mark({});

    // Leaves room above the highest point: 3.2 gives 4 + 1 = 5. As greatest starts at 1, the axis
    // reaches at least 2, even without points.
    const double maximum = std::ceil(greatest) + 1;
    // Keeps the green zone within the axis. With tolerance 8 and maximum 5 it covers 0 to 5, and
    // the red one has no height.
    const double limit = std::min(tolerance, maximum);
    // Has to come before the tolerance line, whose ends are read from the bottom scale set here.
    setAxes(maximum);
    _plot.curves[Tolerance].points = {QPointF(_plot.bottom.from(), tolerance), QPointF(_plot.bottom.to(), tolerance)};
    _plot.zones = {{0, limit, QColor(0, 255, 0, 50)}, {limit, maximum, QColor(255, 0, 0, 50)}};
}

void TrendingCurvePlot::setAxes(double maximum) {
    const QDate first = _points.isEmpty() ? QDate::currentDate() : _points.firstKey();
    // In days, with the first point at 0. At least 1, so that a single day still gets an axis with
    // some width.
    const int span = _points.isEmpty() ? 1 : std::max(int(first.daysTo(_points.lastKey())), 1);
    // 90 days give 90 / 20 = 4, so a label every 4 days on an axis from -4 to 94; one step stays
    // free at either end.
    const int step = std::max(span / 20, 1);
    _plot.bottom.label = [first](double days) {
        return QLocale::system().toString(first.addDays(qint64(days)), QLocale::ShortFormat);
    };
    _plot.bottom.setScale(-step, span + step, step);
    _plot.left.setScale(0, maximum, maximum > 100 ? 10 : maximum > 50 ? 5 : maximum > 20 ? 2 : 1);
}

// The labels, light on the screen, are black on paper.
QByteArray TrendingCurvePlot::toPDF() {
    // The mark belongs to the mouse and is not to be printed. It stays off until the mouse comes
    // near a point again.
    mark({});
    QBuffer pdf;
    pdf.open(QIODevice::WriteOnly);
    {
        // Painter and writer live in a block of their own, because the document is complete only
        // once they are destroyed. The buffer is read after that.
        QPdfWriter writer(&pdf);
        writer.setResolution(96); // that of the screen, for which the lines are made
        writer.setPageOrientation(QPageLayout::Landscape);
        writer.setCreator(QCoreApplication::applicationName());
        QPainter page(&writer);
        page.setFont(font());
        _plot.paint(page, page.viewport());
    }
    return pdf.data();
}

// --- Mouse and keys

QPointF TrendingCurvePlot::valueAt(const QDate& day) const {
    // Needs a day that is in _points, which also means that there is a first one to count from.
    return {double(_points.firstKey().daysTo(day)), _points[day].averageDeltaE};
}

void TrendingCurvePlot::mark(const QDate& day) {
    _marked = day;
    _plot.curves[Mark].points.clear();
    if (day.isValid())
        _plot.curves[Mark].points.append(valueAt(day));
    update();
}

bool TrendingCurvePlot::onMoved(const QPoint& position) {
    _lastPosition = position;
    const QTransform transform = toPixels();
    // Starting at Reach leaves out points 25 or more pixels away. At equal distances the earlier
    // day wins. If none is near, the former mark stays, and the Delete key still acts on it.
    double nearest = Reach;
    QDate day;
    for (auto point = _points.cbegin(); point != _points.cend(); ++point) {
        const double distance = QLineF(position, transform.map(valueAt(point.key()))).length();
        if (distance < nearest) {
            nearest = distance;
            day = point.key();
        }
    }
    if (day.isValid())
        mark(day);
    return day.isValid();
}

void TrendingCurvePlot::mouseMoveEvent(QMouseEvent* event) {
    if (!onMoved(event->pos())) {
        QToolTip::hideText();
        return;
    }
    setFocus();
    // The tooltip stands at the point and not at the mouse, so it keeps still while the mouse
    // moves around it.
    QToolTip::showText(mapToGlobal(toPixels().map(valueAt(_marked)).toPoint()),
                       QStringLiteral("%1 : %2 %3")
                           .arg(_marked.toString(), nameOf(_points[_marked].formula),
                                NumberText::fixed(_points[_marked].averageDeltaE, 2)),
                       this);
}

void TrendingCurvePlot::contextMenuEvent(QContextMenuEvent* event) {
    QMenu menu(this);
    // Besides allowing the entry, this marks the day under the click, which is the one that
    // onRemoveDate() takes.
    if (onMoved(event->pos()))
        menu.addAction(tr("Remove Date"), this, &TrendingCurvePlot::onRemoveDate);
    if (!_points.isEmpty())
        menu.addAction(tr("Save as PDF..."), this, &TrendingCurvePlot::sgSavePlotAsPDF);
    if (!menu.isEmpty())
        menu.exec(event->globalPos());
}

void TrendingCurvePlot::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Backspace || event->key() == Qt::Key_Delete)
        onRemoveDate();
    else
        QFrame::keyPressEvent(event);
}

// If the day goes, the nearest that is left is marked.
void TrendingCurvePlot::onRemoveDate() {
    if (!_marked.isValid())
        return;
    emit sgRemoveDate(QDate(_marked)); // which new data forget
    // A receiver called directly has passed in the new data by now, and with that the old mark is
    // gone. The last mouse position then finds the next day to mark.
    onMoved(_lastPosition);
}

#include "moc_TrendingCurvePlot.cpp"

/*
 * Prints HTML text and then a table, row by row, onto a PDF writer. The steps share _y, the height
 * at which the next thing is drawn: the text leaves it below its last block, headings and rows
 * move it down, and a new page sets it back to 0. The column edges are worked out once, before the
 * first headings, and then serve headings, rows and borders alike.
 */
#include "analysis/PagedDocument.h"

#include <QAbstractTextDocumentLayout>
#include <QFontMetricsF>
#include <QPdfWriter>
#include <QTextBlock>
#include <QTextDocument>

namespace {

const QString WidestValue = QStringLiteral("-100.00");
const QColor Hairline(190, 190, 190);
const QColor HeadingGround(100, 100, 100); // as in the HTML report
constexpr qreal Padding = 5;
constexpr qreal TableShare = 0.95; // of the width, as for the tables of the text

const QString Family = QStringLiteral("Arial"); // that of the text

} // namespace

PagedDocument::PagedDocument(QPdfWriter& writer)
    : _writer(writer)
    , _painter(&writer)
    , _plain(Family, 7)
    , _bold(Family, 8, QFont::Bold)
    , _line(QFontMetricsF(_bold, &writer).height() + 2) {}

void PagedDocument::print(const QString& html, const PagedTable& table) {
    printText(html);
    arrangeColumns(table);
    const qreal bottom = _writer.height() - _line; // the number stands below
    // Five lines are the two of the headings and three rows.
    if (_y + 5 * _line > bottom)                   // no headings without rows
        turnPage();
    printHeadings(table);
    for (const PagedTable::Row& row : table.rows) {
        if (_y + _line > bottom) {
            // The borders reach from _top down to _y, so they must be drawn before the page is
            // turned and _y starts again at 0.
            printBorders(table);
            turnPage();
            printHeadings(table);
        }
        printRow(table, row);
    }
    printBorders(table);
    numberPage();
}

void PagedDocument::printText(const QString& html) {
    QTextDocument text;
    text.documentLayout()->setPaintDevice(&_writer);
    text.setDocumentMargin(0);
    text.setHtml(html);
    const QSizeF size(_writer.width(), _writer.height() - _line);
    text.setPageSize(size);
    QAbstractTextDocumentLayout::PaintContext context;
    context.palette.setColor(QPalette::Text, Qt::black);
    for (int page = 0; page < text.pageCount(); ++page) {
        if (page > 0)
            turnPage();
        // The layout is one long strip, of which the clip picks a page and the shift brings it to
        // the top of the paper.
        context.clip = QRectF(QPointF(0, page * size.height()), size);
        _painter.save();
        _painter.translate(-context.clip.topLeft());
        _painter.setClipRect(context.clip);
        text.documentLayout()->draw(&_painter, context);
        _painter.restore();
    }
    // This is the bottom of the last block, counted from the top of its own page, plus two lines
    // of space. With 3 pages of 1000, a bottom at 2300 and lines of 20, it is 2300 - 2000 + 40 =
    // 340.
    _y = text.documentLayout()->blockBoundingRect(text.lastBlock()).bottom() - (text.pageCount() - 1) * size.height() +
         2 * _line;
}

// Each column gets what it needs, and its share of what is left.
void PagedDocument::arrangeColumns(const PagedTable& table) {
    const QFontMetricsF plain(_plain, &_writer), bold(_bold, &_writer);
    _edges = {0};
    for (const PagedTable::Column& column : table.columns)
        _edges += _edges.last() + 2 * Padding +
                  std::max(column.values * (plain.horizontalAdvance(WidestValue) + Padding),
                           bold.horizontalAdvance(column.heading));
    const qreal width = TableShare * _writer.width(), left = (_writer.width() - width) / 2;
    // Until here the edges hold the bare needs. Needs of 50 and 150 on a writer 1000 wide give a
    // width of 950, a left of 25 and a scale of 4.75, so the edges become 25, 262.5 and 975. Needs
    // beyond the width are scaled down.
    const qreal scale = width / _edges.last();
    for (qreal& edge : _edges)
        edge = left + edge * scale;
}

void PagedDocument::printHeadings(const PagedTable& table) {
    _top = _y;
    _painter.fillRect(QRectF(_edges.first(), _y, _edges.last() - _edges.first(), 2 * _line), HeadingGround);
    _painter.setPen(Qt::white);
    _painter.setFont(_bold);
    int first = 0;
    for (const PagedTable::Group& group : table.groups) {
        const int end = first + group.columns;
        _painter.drawText(QRectF(_edges[first], _y, _edges[end] - _edges[first], _line), Qt::AlignCenter,
                          group.heading);
        first = end;
    }
    _y += _line;
    for (int i = 0; i < table.columns.size(); ++i)
        _painter.drawText(QRectF(_edges[i], _y, _edges[i + 1] - _edges[i], _line), Qt::AlignCenter,
                          table.columns[i].heading);
    _y += _line;
    // printRow relies on the pen and font being left like this.
    _painter.setPen(Qt::black);
    _painter.setFont(_plain);
}

// The values of a column stand flush right below each other.
void PagedDocument::printRow(const PagedTable& table, const PagedTable::Row& row) {
    const qreal widest = QFontMetricsF(_plain, &_writer).horizontalAdvance(WidestValue);
    _painter.fillRect(QRectF(_edges[0], _y, _edges[1] - _edges[0], _line), row.swatch);
    for (int i = 1; i < table.columns.size(); ++i) {
        // Each value gets an equal share of the column and, centred in it, a box as wide as
        // WidestValue. In a share of 60 with a box of 40 the text ends at 50, whatever its length.
        const qreal share = (_edges[i + 1] - _edges[i]) / table.columns[i].values;
        qreal middle = _edges[i] + share / 2;
        for (const QString& value : row.cells[i - 1]) {
            _painter.drawText(QRectF(middle - widest / 2, _y, widest, _line),
                              Qt::AlignRight | Qt::AlignVCenter | Qt::TextDontClip, value);
            middle += share;
        }
    }
    _y += _line;
}

void PagedDocument::printBorders(const PagedTable& table) {
    const qreal firstRow = _top + 2 * _line;
    QVector<QLineF> lines;
    // The line below the last row is left to the frame, and the 1 allows for rounding in the added
    // heights. With rows from 40 to 100 and a line height of 20, hairlines stand at 60 and 80.
    for (qreal y = firstRow + _line; y < _y - 1; y += _line)
        lines += QLineF(_edges.first(), y, _edges.last(), y);
    _painter.setPen(Hairline);
    _painter.drawLines(lines);
    lines = {{_edges.first(), firstRow, _edges.last(), firstRow}};
    int edge = 0;
    for (const PagedTable::Group& group : table.groups) {
        for (int i = 1; i < group.columns; ++i)
            lines += QLineF(_edges[edge + i], _top + _line, _edges[edge + i], _y);
        edge += group.columns;
        lines += QLineF(_edges[edge], _top, _edges[edge], _y);
    }
    _painter.setPen(Qt::black);
    _painter.drawLines(lines);
    _painter.drawRect(QRectF(_edges.first(), _top, _edges.last() - _edges.first(), _y - _top));
}

void PagedDocument::numberPage() {
    _painter.setFont(_plain);
    _painter.drawText(QRectF(0, _writer.height() - _line, _edges.last(), _line), Qt::AlignRight | Qt::AlignBottom,
                      QString::number(_page));
}

void PagedDocument::turnPage() {
    numberPage();
    _writer.newPage();
    ++_page;
    _y = 0;
}

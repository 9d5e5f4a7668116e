#pragma once

#include <QColor>
#include <QFont>
#include <QList>
#include <QPainter>
#include <QStringList>
#include <QVector>

class QPdfWriter;

// A table with a row for each patch.
struct PagedTable {
    struct Group {
        QString heading;
        int columns;
    };
    struct Column {
        QString heading;
        int values; // beside each other in a cell
    };
    struct Row {
        QColor swatch;            // fills the first column
        QList<QStringList> cells; // of the other columns
    };
    QVector<Group> groups;
    QVector<Column> columns;
    QVector<Row> rows;
};

// Text with markup, then a table under headings that stand on every page. The table is drawn row by row: Qt takes half
// a minute for one of 6,000 rows that comes as markup.
class PagedDocument {
public:
    explicit PagedDocument(QPdfWriter& writer);
    void print(const QString& html, const PagedTable& table);

private:
    void printText(const QString& html);
    void arrangeColumns(const PagedTable& table);
    void printHeadings(const PagedTable& table);
    void printRow(const PagedTable& table, const PagedTable::Row& row);
    void printBorders(const PagedTable& table);
    void numberPage();
    void turnPage();

    QPdfWriter& _writer;
    QPainter _painter;
    const QFont _plain, _bold;
    const qreal _line; // height of a row
    qreal _y = 0;      // where the next row begins
    qreal _top = 0;    // of the table on this page
    int _page = 1;
    QVector<qreal> _edges; // of the columns, from left to right
};

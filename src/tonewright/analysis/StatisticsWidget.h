#pragma once

#include "analysis/StandardCriteria.h"

#include <QWidget>

#include <map>

class QGridLayout;
class QLabel;

// The lines of a quality standard in four blocks: what each measures, its tolerance, and whether it passed.
class StatisticsWidget : public QWidget {
    Q_OBJECT

public:
    explicit StatisticsWidget(QWidget* parent = nullptr);

    void showTolerances(bool show) { _tolerancesShown = show; } // from the next standard on
    void showStandard(const StandardCriteria& criteria);        // without results
    void showResults(const StandardCriteria& criteria);

    static QString formatDoubleAndSubsetValue(double value, int count); // "3.14         (7)"

private:
    struct Cells {
        QLabel *name, *value, *threshold, *mark;
    };
    QLabel* addLabel(const QString& name, const char* style, const char* help, int row, int column, int span = 1);

    QGridLayout* const _grid;
    std::map<eDataAnalysisLine, Cells> _lines;
    QLabel* _toleranceHeading = nullptr;
    QLabel* _deltaHResultsLbl = nullptr;
    bool _tolerancesShown = false;
};

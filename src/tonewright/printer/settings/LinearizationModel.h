#pragma once

#include "foundation/RememberedFile.h"

#include <QCoreApplication>
#include <QVector>

class TestChartInfo;

// A linearization is the measured chart of single-ink ramps, kept under a name. The patch sets of later workflows are
// spread along it.
class LinearizationModel {
    Q_DECLARE_TR_FUNCTIONS(LinearizationModel)

public:
    explicit LinearizationModel(TestChartInfo& chart)
        : _chart(chart) {}

    QString proposedName() const;
    QString folder() const; // the only one where patch sets look for them
    QString pathOf(const QString& name) const;

    QString obstacle(const QString& name) const; // why none of that name can be made; empty when it can
    bool create(const QString& name);
    static bool isLinearization(const QString& path);
    bool adopt(const QString& path); // from anywhere, if the folder holds the same file

    const QString& result(); // its path, whatever it is called by now; empty for none
    void forgetResult() { _result = {}; }
    void forgetOutdatedResult(); // of other patches or readings than the chart has now
    void recallResult();         // of a workflow that was opened: the linearization in the folder with its readings
    bool isMeasured() const;

private:
    void keepResult(const QString& path);

    TestChartInfo& _chart;
    RememberedFile _result;
    QVector<double> _madeFrom;
};

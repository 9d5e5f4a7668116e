#pragma once

#include "analysis/LabDataMapper.h"

#include <QAbstractTableModel>
#include <QColor>

#include <array>
#include <functional>
#include <optional>

// How a patch is marked among the others.
struct AnnotationData {
    bool highlighted = false;
    QColor color;
};

// Two data sets of the same length, compared patch by patch. The patches stay as they were measured.
//
// As a table it has a row for each pair: its number, an empty column, the colour difference, and then the groups of
// columns that are shown.
class MeasurementDetailModel : public QAbstractTableModel {
    Q_OBJECT

public:
    static constexpr double MissingCoordinate = -9999.999;

    enum Group { DeltaH, Device, Xyz, Yxy, Lab, Spectral, GroupCount }; // all but the first are of set A

    struct Side {
        QList<YKCT::Patch> patches;
        LabDataMapper converter;
    };
    // Both sides are seen under the same light: D50 and 2 degrees where one of them has patches without spectra.
    MeasurementDetailModel(const Side& a, const Side& b, eDeltaEType formula);
    bool isBoundToD50() const { return _isBoundToD50; }

    const YKCT::Patch& patch(int row, DataSetType set) const { return side(set).patches[row]; }
    const LabDataMapper& converter(DataSetType set) const { return side(set).converter; }
    const QVector<double>& lab(int row, DataSetType set) const { return _rows[row].lab[set == DataSet_B]; } // or empty
    QColor displayColor(int row, DataSetType set) const; // white without a colour

    // Set A is the reference of the formulas that have one. None where a patch has no colour.
    std::optional<double> deltaE(int row) const { return _rows[row].deltaE; }
    std::optional<double> deltaH(int row) const { return _rows[row].deltaH; }
    void setDeltaE(eDeltaEType formula);
    QString deltaELabel() const; // "DeltaE(76)"

    // Marks the highest tenth of the differences yellow, and the highest of all red. False, and nothing is marked, when
    // equal differences make that more than a tenth.
    bool addPatchAnnotations();
    void clearPatchAnnotations();
    const AnnotationData& annotation(int row) const { return _rows[row].annotation; }

    void showMappedData(bool show, Group group);
    bool isShown(Group group) const { return _mappers[group].visible; }
    const QStringList& labels(Group group) const { return _mappers[group].labels; } // none where the patches lack it
    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(_rows.size()); }
    int columnCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : _columns.size(); }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

private:
    struct Row {
        std::array<QVector<double>, 2> lab;
        std::optional<double> deltaE, deltaH;
        AnnotationData annotation;
    };
    // Columns that belong together.
    struct DetailDataMapper {
        QStringList labels;
        std::function<QVector<double>(int row)> values;
        bool visible = false;
    };
    struct Column {
        QString label;
        std::function<QVariant(int row)> value;
    };

    const Side& side(DataSetType set) const { return set == DataSet_B ? _b : _a; }
    void initMappers();
    void arrangeColumns();

    Side _a, _b;
    bool _isBoundToD50;
    eDeltaEType _deltaEType;
    std::vector<Row> _rows;
    std::array<DetailDataMapper, GroupCount> _mappers;
    QList<Column> _columns;
};

// The largest that a mapper makes of a table's rows, and never less than 0.
struct MaxDataMapper {
    static double result(const std::function<double(int row)>& mapper, const QAbstractItemModel& table);
};

// For the developer: a column, and the targets beside it, as debug messages.
void dumpRows(int column, const MeasurementDetailModel& comparison);

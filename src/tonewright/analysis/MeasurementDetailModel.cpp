/*
 * Compares two patch lists row by row and offers the result as a table whose columns can be
 * switched in groups. The constructor settles the light, stores both L*a*b* values and the hue
 * difference of each row, and then sets up the groups. setDeltaE works from the stored values, so
 * a new formula converts no patch again. A change of formula or of shown groups ends in
 * arrangeColumns, which rebuilds the column list inside a model reset; data and headerData go by
 * that list.
 */
#include "analysis/MeasurementDetailModel.h"

#include "analysis/Statistics.h"
#include "colour/LabColorValue.h"
#include "colour/PrintedTarget.h"
#include "colour/SpectralColorValue.h"
#include "desktop/Utilities.h"
#include "engine/RefraxSDKWrapper.h"

#include <QDebug>

#include <algorithm>
#include <cmath>

namespace {

using Triple = QVector<double>;

std::optional<double> difference(eDeltaEType formula, const Triple& a, const Triple& b) {
    double result = 0;
    const auto calculate = [&] {
        switch (formula) {
        case DeltaEType_1976:
            return RefraxSDKWrapper::getDeltaEAB(a, b, result);
        case DeltaEType_CMC:
            return RefraxSDKWrapper::getDeltaECMC(a, b, 1, 1, result);
        case DeltaEType_1994:
            return RefraxSDKWrapper::getDeltaE94(a, b, 1, 1, 1, result);
        case DeltaEType_2000:
            return RefraxSDKWrapper::getDeltaE2000(a, b, 1, 1, 1, result);
        default:
            return false;
        }
    };
    // An empty colour, a formula that isn't listed, a failed call or a result that isn't finite
    // all give no difference, so no NaN gets into the ranking of the marks.
    return !a.isEmpty() && !b.isEmpty() && calculate() && std::isfinite(result) ? std::optional(result) : std::nullopt;
}

// The CIE 1976 metric hue difference, without its sign.
std::optional<double> hueDifference(const Triple& a, const Triple& b) {
    if (a.isEmpty() || b.isEmpty())
        return {};
    const double inPlane = std::hypot(b[1] - a[1], b[2] - a[2]);
    const double inChroma = std::hypot(b[1], b[2]) - std::hypot(a[1], a[2]);
    // Rounding can bring the term just below 0 where only the chroma differs, and its root would
    // be NaN. From a*, b* of (10, 0) to (0, 10) the chroma is equal and the result is 14.14; from
    // (3, 4) to (6, 8) both differences are 5 and it is 0.
    return std::sqrt(std::max(0.0, inPlane * inPlane - inChroma * inChroma));
}

Triple toYxy(const Triple& xyz) {
    // value() reads 0 past the end, so an empty input gives a sum of 0 and no coordinates, as
    // black does. X, Y, Z of 20, 20, 10 become Y 20, x 0.4, y 0.4.
    const double sum = xyz.value(0) + xyz.value(1) + xyz.value(2);
    return sum > 0 ? Triple{xyz[1], xyz[0] / sum, xyz[1] / sum} : Triple();
}

QVector<double> coordinatesOf(const YKCT::ColorValue* value) {
    return value ? value->coordinates() : QVector<double>();
}

QVector<double> targetOf(const YKCT::Patch& patch) {
    return coordinatesOf(printedTarget(patch));
}

bool hasPatchBoundToD50(const MeasurementDetailModel::Side& side) {
    return std::ranges::any_of(side.patches, std::bind_front(&LabDataMapper::isBoundToD50, side.converter));
}

QStringList deviceLabels(int channels) {
    if (channels == 3)
        return {" R", " G", " B"};
    // Other counts take the first labels of the list: 6 gives C, M, Y, K, +1 and +2, 0 gives none,
    // and more than 8 still gives 8.
    return QStringList{" C", " M", " Y", " K", " +1", " +2", " +3", " +4"}.mid(0, channels);
}

QStringList spectralLabels(YKCT::ColorValue* value) {
    constexpr int Columns = 36;
    YKCT::SpectralColorValue* spectrum = nullptr;
    QStringList labels;
    // Without a spectrum the list stays empty, and the group has no columns. A range from 380 in
    // steps of 10 gives 380 nm, 390 nm and so on, 36 at most.
    if (value && value->toSpectral(spectrum))
        for (int i = 0; i < std::min<qsizetype>(Columns, spectrum->coordinates().size()); ++i)
            labels += QStringLiteral(" %1 nm").arg(spectrum->range().first + i * spectrum->range().interval);
    return labels;
}

} // namespace

MeasurementDetailModel::MeasurementDetailModel(const Side& a, const Side& b, eDeltaEType formula)
    : _a(a)
    , _b(b)
    , _isBoundToD50(hasPatchBoundToD50(a) || hasPatchBoundToD50(b))
    , _deltaEType(formula)
    , _rows(std::min(a.patches.size(), b.patches.size())) {
    // This has to come before the L*a*b* values are computed below. It changes the model's own
    // copies of the converters, not the caller's.
    if (_isBoundToD50) {
        for (LabDataMapper* const converter : {&_a.converter, &_b.converter}) {
            converter->setIlluminant(YK_ILLUMINANT_D50);
            converter->setObserver(0);
        }
    }
    for (int row = 0; row < int(_rows.size()); ++row) {
        auto& lab = _rows[row].lab;
        lab = {_a.converter.lab(_a.patches[row]), _b.converter.lab(_b.patches[row])};
        _rows[row].deltaH = hueDifference(lab[0], lab[1]);
    }
    // The labels are read from the first row, so there must be one. The mappers must stand before
    // setDeltaE, which arranges the columns.
    if (!_rows.empty())
        initMappers();
    setDeltaE(formula);
}

QColor MeasurementDetailModel::displayColor(int row, DataSetType set) const {
    return lab(row, set).isEmpty() ? QColor(Qt::white) : YKCT::LabColorValue(lab(row, set)).displayRGB(-1);
}

// --- Differences

void MeasurementDetailModel::setDeltaE(eDeltaEType formula) {
    _deltaEType = formula;
    for (Row& row : _rows)
        row.deltaE = difference(formula, row.lab[0], row.lab[1]);
    arrangeColumns();
}

QString MeasurementDetailModel::deltaELabel() const {
    const QMap<eDeltaEType, QString> labels{{DeltaEType_1976, QObject::tr("DeltaE(76)")},
                                            {DeltaEType_CMC, QObject::tr("DeltaE(CMC)")},
                                            {DeltaEType_1994, QObject::tr("DeltaE(94)")},
                                            {DeltaEType_2000, QObject::tr("DeltaE(2000)")}};
    return labels.value(_deltaEType);
}

void MeasurementDetailModel::clearPatchAnnotations() {
    for (Row& row : _rows)
        row.annotation.highlighted = false;
}

bool MeasurementDetailModel::addPatchAnnotations() {
    std::vector<double> values;
    for (const Row& row : _rows)
        if (row.deltaE)
            values.push_back(*row.deltaE);
    // Only rows with a difference count. Rows equal to the cut are taken as highest too, so ties
    // can make the group larger than what cut.count leaves; then the function returns before it
    // sets a mark.
    const Statistics::Result cut = Statistics::atRank(values, 0.9);
    std::vector<Row*> highest;
    for (Row& row : _rows)
        if (row.deltaE && *row.deltaE >= cut.value)
            highest.push_back(&row);
    if (highest.size() > values.size() - cut.count)
        return false;

    // The sort serves to put the largest last. As it is stable, the last row of several equal
    // largest ends up there, and that one alone turns red.
    std::ranges::stable_sort(highest, {}, [](const Row* row) { return *row->deltaE; });
    for (Row* const row : highest)
        row->annotation = {true, row == highest.back() ? Qt::red : Qt::yellow};
    return true;
}

// --- The table

void MeasurementDetailModel::initMappers() {
    const auto a = [this](int row) -> const YKCT::Patch& { return patch(row, DataSet_A); };
    const auto xyz = [this, a](int row) {
        return _a.converter.xyz(a(row), Utilities::toMeasurementType(_a.converter.measurementCondition()));
    };
    const auto spectrum = [this, a](int row) { return _a.converter.value(a(row), YK_SPECTRAL); };

    _mappers[DeltaH] = {{QObject::tr("DeltaH")}, [this](int row) { return QVector<double>{deltaH(row).value_or(0)}; }};
    // The first patch of set A decides how many device columns there are for all rows.
    _mappers[Device] = {deviceLabels(targetOf(a(0)).size()), [a](int row) { return targetOf(a(row)); }};
    _mappers[Xyz] = {{" X", " Y", " Z"}, xyz};
    _mappers[Yxy] = {{" Y", " x", " y"}, [xyz](int row) { return toYxy(xyz(row)); }};
    _mappers[Lab] = {{" L*", " a*", " b*"}, [this](int row) { return lab(row, DataSet_A); }};
    _mappers[Spectral] = {spectralLabels(spectrum(0)), [spectrum](int row) { return coordinatesOf(spectrum(row)); }};
}

void MeasurementDetailModel::showMappedData(bool show, Group group) {
    _mappers[group].visible = show;
    arrangeColumns();
}

void MeasurementDetailModel::arrangeColumns() {
    beginResetModel();
    _columns = {{" ID", [](int row) { return row + 1; }},
                {" ", [](int) { return QVariant(); }},
                {deltaELabel(), [this](int row) { return deltaE(row) ? QVariant(*deltaE(row)) : QVariant(); }}};
    // The functions keep a reference to the mapper, which stays in place because _mappers is a
    // member array. A row with fewer coordinates than labels shows MissingCoordinate in the rest.
    for (const DetailDataMapper& mapper : _mappers)
        for (int i = 0; mapper.visible && i < mapper.labels.size(); ++i)
            _columns +=
                {mapper.labels[i], [&mapper, i](int row) { return mapper.values(row).value(i, MissingCoordinate); }};
    endResetModel();
}

QVariant MeasurementDetailModel::data(const QModelIndex& index, int role) const {
    return index.isValid() && role == Qt::DisplayRole ? _columns[index.column()].value(index.row()) : QVariant();
}

QVariant MeasurementDetailModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation == Qt::Horizontal && role == Qt::DisplayRole && section >= 0 && section < _columns.size())
        return _columns[section].label;
    return QAbstractTableModel::headerData(section, orientation, role);
}

double MaxDataMapper::result(const std::function<double(int row)>& mapper, const QAbstractItemModel& table) {
    double largest = 0;
    // A NaN from the mapper is passed over: no comparison with it holds, and std::max then returns
    // its first argument.
    for (int row = 0; row < table.rowCount(); ++row)
        largest = std::max(largest, mapper(row));
    return largest;
}

void dumpRows(int column, const MeasurementDetailModel& comparison) {
    for (int row = 0; row < comparison.rowCount(); ++row) {
        const double value = comparison.index(row, column).data().toDouble();
        qDebug() << QStringLiteral("row[%1] = %2").arg(row).arg(value);
        const QVector<double> target = targetOf(comparison.patch(row, DataSet_A));
        if (target.isEmpty())
            qDebug() << "Error getting target color, row=" << row << ".";
        for (int i = 0; i < target.size(); ++i)
            qDebug() << QStringLiteral("    targ[%1] = %2").arg(i).arg(target[i]);
    }
}

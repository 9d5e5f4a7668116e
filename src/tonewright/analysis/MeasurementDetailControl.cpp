/*
 * Shows a model as a flat table with short numbers and keeps the current row when the model is
 * reset. A delegate formats the cells, while setModel ties the view to the model's reset signals.
 */
#include "analysis/MeasurementDetailControl.h"

#include "foundation/NumberText.h"

#include <QHeaderView>
#include <QStyledItemDelegate>

namespace {

class MeasurementDetailDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QString displayText(const QVariant& value, const QLocale&) const override {
        return value.typeId() == QMetaType::Int ? value.toString() : NumberText::plain(value.toDouble(), 3);
    }
};

} // namespace

MeasurementDetailControl::MeasurementDetailControl(QWidget* parent)
    : QTreeView(parent) {
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setItemDelegate(new MeasurementDetailDelegate(this));
    header()->setMinimumSectionSize(50);
    header()->setSectionResizeMode(QHeaderView::ResizeToContents);
    header()->setResizeContentsPrecision(0); // of the rows in sight
}

void MeasurementDetailControl::setModel(QAbstractItemModel* model) {
    QTreeView::setModel(model);
    if (!model)
        return;
    // Both follow the base call, so on modelReset the view drops its old index first. Without a
    // current row -1 is saved, which gives an invalid index and so none again.
    connect(model, &QAbstractItemModel::modelAboutToBeReset, this, [this] { _currentRow = currentIndex().row(); });
    connect(model, &QAbstractItemModel::modelReset, this,
            [this, model] { setCurrentIndex(model->index(_currentRow, 0)); });
}

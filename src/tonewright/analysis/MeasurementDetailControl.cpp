#include "analysis/MeasurementDetailControl.h"

#include <QHeaderView>
#include <QStyledItemDelegate>

namespace {

class MeasurementDetailDelegate : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QString displayText(const QVariant& value, const QLocale& locale) const override {
        return value.type() == QVariant::Int ? value.toString() : locale.toString(value.toDouble(), 'g', 3);
    }
};

} // namespace

MeasurementDetailControl::MeasurementDetailControl(QWidget* parent)
    : QTreeView(parent) {
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setItemDelegate(new MeasurementDetailDelegate(this));
    header()->setDefaultSectionSize(50);
}

/*
 * Shows a uniformity measurement as a grid of labels, one for each cell. For each cell fill()
 * makes a short-lived GridWidgetItem, which holds the cell's light against the centre's and
 * collects the lines asked for. Adding a line that shows a difference also sets the background, so
 * text() and style() are read only after the last addInfo().
 */
#include "display/verification/GridWidget.h"

#include "display/verification/DisplayUniformityModel.h"
#include "foundation/NumberText.h"

#include <QCoreApplication>
#include <QGridLayout>
#include <QLabel>
#include <QLineF>

#include <cmath>

namespace {

constexpr QLatin1String GREEN_STYLE_BACKGRPUND_COLOR{"background-color: rgba(0, 255, 0, 50); color: rgb(50, 50, 50);"};
constexpr QLatin1String RED_STYLE_BACKGRPUND_COLOR{"background-color: rgba(255, 0, 0, 50); color: rgb(50, 50, 50);"};
constexpr QLatin1String WHITE_STYLE_BACKGRPUND_COLOR{
    "background-color: rgb(255, 255, 255); color: rgb(100, 100, 100);"};
constexpr QLatin1String TRANSPARENT_BACKGRPUND_COLOR{"background-color: transparent;"};

// One cell, held against the centre.
class GridWidgetItem {
    Q_DECLARE_TR_FUNCTIONS(GridWidgetItem)

public:
    GridWidgetItem(const DisplayUniformityModel& model, int index, eGrayLevels level,
                   const GridWidget::Tolerances& tolerances)
        : _light(model.light(index, level))
        , _reference(model.light(model.centre(), level))
        , _isReference(index == model.centre())
        , _tolerances(tolerances) {}

    void addInfo(eGridInfo info) {
        // Indexed by eGridInfo, so the order here has to follow the values of that enum.
        const QString labels[] = {tr("Luminance:"), tr("Kelvin:"), tr("Luminance % ∆:"),
                                  tr("Kelvin ∆:"),  tr("u'v':"),   tr("u'v' ∆:")};
        const bool isDifference =
            info != GridInfo_Luminance && info != GridInfo_ColorTemperature && info != GridInfo_uv;
        // Without light there is nothing to show, and a difference also needs a centre brighter
        // than 0, by which the luminance is divided. For "n/a" value() isn't called, so the box
        // keeps its colour.
        const QString text =
            _light && (!isDifference || (_reference && _reference->luminance > 0)) ? value(info) : tr("n/a");
        // The centre differs from itself by nothing, so its differences all go under one empty key
        // and leave a single blank line. value() has run by now and made the box green.
        if (isDifference && _isReference)
            _lines.insert({}, {});
        else
            _lines.insert(labels[info], labels[info] + ' ' + text);
    }

    QString text() const { return _lines.values().join('\n'); }
    QString style() const { return _style; }

private:
    // Rounds to a multiple of the unit: 0.00437 with unit 0.0001 is 43.7 units, so 44, and gives
    // 0.0044.
    static QString rounded(double value, double unit) { return NumberText::plain(qRound(value / unit) * unit); }

    QString value(eGridInfo info) {
        switch (info) {
        case GridInfo_Luminance:
            return QString::number(qRound(_light->luminance));
        case GridInfo_ColorTemperature:
            return NumberText::plain(_light->kelvin);
        case GridInfo_uv:
            return QStringLiteral("%1, %2").arg(NumberText::fixed(_light->uv.x(), 3),
                                                NumberText::fixed(_light->uv.y(), 3));
        case GridInfo_LuminanceDifference: // not of the whole numbers shown: dark grey has only a few cd/m2
            // Centre 2.6 and cell 3.4 give 31%, though both are shown as 3. The verdict falls
            // before rounding: with a tolerance of 5, a difference of 5.3 is red and reads 5%.
            return QString::number(qRound(
                       judged(100 * std::abs(_light->luminance / _reference->luminance - 1), _tolerances.luminance))) +
                   '%';
        case GridInfo_ColorTemperatureDifference:
            return rounded(judged(_light->kelvin - _reference->kelvin, _tolerances.kelvin), 0.1);
        case GridInfo_uvDifference:
            return rounded(judged(QLineF(_light->uv, _reference->uv).length(), _tolerances.uv), 0.0001);
        }
        return {};
    }

    // Passes the difference through and sets the style on the way. A difference equal to the
    // tolerance is still green, the sign doesn't count, and the latest call decides the colour.
    double judged(double difference, double tolerance) {
        _style = !_isReference && std::abs(difference) > tolerance ? RED_STYLE_BACKGRPUND_COLOR
                                                                   : GREEN_STYLE_BACKGRPUND_COLOR;
        return difference;
    }

    const std::optional<DisplayUniformityModel::Light> _light;
    const std::optional<DisplayUniformityModel::Light> _reference;
    const bool _isReference;
    const GridWidget::Tolerances _tolerances;
    QMap<QString, QString> _lines; // in the order of their labels
    QString _style = WHITE_STYLE_BACKGRPUND_COLOR;
};

} // namespace

GridWidget::GridWidget(QWidget* parent)
    : QWidget(parent)
    , _layout(new QGridLayout(this)) {
    setStyleSheet(TRANSPARENT_BACKGRPUND_COLOR);
    _layout->setSpacing(1);
    _layout->setContentsMargins(0, 0, 0, 0);
}

void GridWidget::fill(const DisplayUniformityModel& model, eGrayLevels level, const QList<eGridInfo>& lines,
                      const Tolerances& tolerances) {
    // Labels of the previous fill go first, or the new ones would lie over them in the same layout
    // cells.
    qDeleteAll(findChildren<QLabel*>());
    for (int i = 0; i < model.cellCount(); ++i) {
        GridWidgetItem item(model, i, level, tolerances);
        for (const eGridInfo line : lines)
            item.addInfo(line);
        constexpr QChar joiner(0x2060); // small boxes break their lines, but not inside "n/a"
        // Has no parent until addWidget() gives it to this widget, where the next fill() finds and
        // deletes it.
        auto* const box = new QLabel(item.text().replace('/', QString(joiner) + '/' + joiner));
        box->setAlignment(Qt::AlignCenter);
        box->setWordWrap(true);
        box->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored); // all of one size
        box->setStyleSheet(item.style() + (model.gridSize() > 3 ? " font-size: 10px;" : ""));
        _layout->addWidget(box, i / model.gridSize(), i % model.gridSize());
    }
}

#include "moc_GridWidget.cpp"

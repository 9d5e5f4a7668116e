/*
 * Marks white points on an xy and a u'v' chromaticity diagram and writes white point and luminance
 * beside them. The setters store what they get, the white points in both coordinate systems, and
 * then call plot(), which paints both pictures anew from that state. The two buttons choose the
 * visible page and the coordinates in the label; showDiagram() brings page, buttons, label and
 * pictures into line. A resize of a picture's container also leads to plot(), because the pictures
 * are scaled to it.
 */
#include "gamut/ChromaticityWidget.h"

#include "colour/UVPrimeColorValue.h"
#include "foundation/Customization.h"
#include "foundation/NumberText.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "ui_ChromaticityWidget.h"
#include "widgets/Pictures.h"

#include <QEvent>
#include <QLocale>
#include <QPainter>
#include <QSignalBlocker>

namespace {

// Where the two pictures have their coordinates. The artwork is drawn to these numbers.
QPoint xyPosition(const QPointF& xy, const QSize& picture) {
    // Pixel rows count downwards while y grows upwards, hence the subtraction from the bottom. In
    // a picture of 600 by 576, x 0.3127 and y 0.329 give 37 + 175 = 212 and 557 - 183 = 374.
    const int left = static_cast<int>(picture.width() * 0.062F);
    const int bottom = static_cast<int>(picture.height() * 0.9671875F);
    return {left + static_cast<int>(xy.x() * (14.0F / 15.0F) * picture.width()),
            bottom - static_cast<int>(xy.y() * (557.0F / 576.0F) * picture.height())};
}

// At 365 by 350 both scale factors are 1: u' 0.1978 and v' 0.4683 land at 126 and 86. Other sizes
// stretch these numbers in proportion.
QPoint uvPosition(const QPointF& uv, const QSize& picture) {
    return {static_cast<int>((uv.x() * 550 + 18) * (picture.width() / 365.0)),
            static_cast<int>((uv.y() * -527 + 333) * (picture.height() / 350.0))};
}

void drawMarker(QPainter& painter, const QPoint& center, const QColor& color) {
    // Both corners belong to a QRect, so it is 7 pixels wide and the center is its middle pixel.
    // The marker keeps this size however large the picture is.
    constexpr QPoint corner(3, 3);
    painter.setPen(color);
    painter.drawEllipse(QRect(center - corner, center + corner));
    painter.drawLine(center.x() - 3, center.y(), center.x() + 3, center.y());
    painter.drawLine(center.x(), center.y() - 3, center.x(), center.y() + 3);
}

// Keeps the old value for the one line of points that has no u'v'.
void convertToUV(const QPointF& xy, QPointF& uv) {
    YKCT::UVPrimeColorValue converted;
    if (converted.fromxy(xy.x(), xy.y()))
        uv = {converted.u(), converted.v()};
}

} // namespace

ChromaticityWidget::ChromaticityWidget(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::ChromaticityWidget>())
    , _xyImage(new QLabel(this))
    , _uvImage(new QLabel(this)) {
    ui->setupUi(this);
    ui->label_4->setPixmap(Pictures::load(QStringLiteral(":/blackReticle.png")));
    ui->label_3->setPixmap(Pictures::load(QStringLiteral(":/redReticle.png")));

    _xyImage->setAlignment(Qt::AlignCenter);
    _uvImage->setAlignment(Qt::AlignCenter);
    ui->reflectionContainerWidgetImage->setWidgetToReflect(_xyImage);
    ui->reflectionContainerWidgetImageUV->setWidgetToReflect(_uvImage);
    // Watches the containers rather than this widget, since drawDiagram() takes the picture size
    // from them.
    ui->reflectionContainerWidgetImage->installEventFilter(this);
    ui->reflectionContainerWidgetImageUV->installEventFilter(this);
    ui->btnXYZ->setVisible(Customization::isNorvik());
}

// Stands here because deleting the Ui object needs its complete type, which
// ui_ChromaticityWidget.h provides.
ChromaticityWidget::~ChromaticityWidget() = default;

void ChromaticityWidget::setWhitePoint(double x, double y, QColor color) {
    _target.xy = {x, y};
    _target.color = color;
    // Has to come before the label is updated, which shows _target.uv while the u'v' view is
    // chosen.
    convertToUV(_target.xy, _target.uv);
    updateWhitePointLabel();
    plot();
}

// Leaves the label alone, as it tells only the target.
void ChromaticityWidget::setResultsWhitePoint(double x, double y, QColor color) {
    _achieved.xy = {x, y};
    _achieved.color = color;
    convertToUV(_achieved.xy, _achieved.uv);
    _hasResults = true;
    plot();
}

void ChromaticityWidget::removeResults() {
    _hasResults = false;
    plot();
}

// The label asks DisplayProfileOptionsInfo, not _target. The options must say native before this
// call, or the label shows the cleared coordinates.
void ChromaticityWidget::setNativeWhitePoint() {
    _target = {};
    updateWhitePointLabel();
    plot();
}

void ChromaticityWidget::setGamutCorners(double x1, double y1, double x2, double y2, double x3, double y3) {
    _gamutCorners = {QPointF(x1, y1), QPointF(x2, y2), QPointF(x3, y3)};
    _hasGamut = true;
    updateWhitePointLabel();
    plot();
}

void ChromaticityWidget::removeGamut() {
    _hasGamut = false;
    plot();
}

void ChromaticityWidget::setLuminance(double luminance) {
    ui->lblLuminance->setText(formatLuminance(luminance));
}

void ChromaticityWidget::setLuminance(double illuminance, double luminance) {
    ui->lblLuminance->setText(formatLuminance(illuminance, luminance));
}

void ChromaticityWidget::setNativeLuminance() {
    ui->lblLuminance->setText(tr("Luminance:  Native"));
}

QString ChromaticityWidget::formatLuminance(double luminance) {
    return tr("Luminance: ") + NumberText::plain(luminance) + QStringLiteral(" cd/m²");
}

QString ChromaticityWidget::formatLuminance(double illuminance, double luminance) {
    // A negative illuminance stands for none; 0 is still shown with both numbers.
    if (illuminance < 0)
        return formatLuminance(luminance);
    return tr("Illuminance:  %1 lx  =>  Luminance:  %2 cd/m²")
        .arg(NumberText::plain(illuminance), NumberText::plain(luminance));
}

void ChromaticityWidget::showLuminanceOnly() {
    ui->lumLabelWidget->show();
    ui->wpLabelWidget->hide();
}

void ChromaticityWidget::showWhitePointOnly() {
    ui->lumLabelWidget->hide();
    ui->wpLabelWidget->show();
}

void ChromaticityWidget::hideLumAndWhitePoint() {
    ui->lumLabelWidget->hide();
    ui->wpLabelWidget->hide();
}

// Hides the luminance text as well, and no method here shows lblLuminance itself again.
void ChromaticityWidget::hideAllRadioButtons() {
    showColorSpaceChoice(false);
    ui->lblLuminance->hide();
}

// Lays the legend out in a row or a column and hands it over for placing elsewhere. The caller
// must not delete it, because this class goes on using its pointer.
QWidget* ChromaticityWidget::takeLegend(Qt::Orientation orientation) {
    const bool isRow = orientation == Qt::Horizontal;
    const auto direction = isRow ? QBoxLayout::LeftToRight : QBoxLayout::TopToBottom;
    auto* const all = static_cast<QBoxLayout*>(ui->selectorWidget->layout());
    // True on the first call only. Later calls find a null pointer and just change direction and
    // spacing, so the stretches are not added twice.
    if (ui->spacer_4) { // which kept it at the top
        // removeItem() does not delete the item, so that has to be done here.
        all->removeItem(ui->spacer_4);
        delete std::exchange(ui->spacer_4, nullptr);
        // One stretch at each end keeps the legend in the middle.
        all->insertStretch(0);
        all->addStretch();
        for (QSpacerItem* const edge : {ui->spacer_1, ui->spacer_5}) // the diagram has all that the legend leaves
            edge->changeSize(0, 0);
    }
    all->setDirection(direction);
    all->setSpacing(isRow ? 15 : 5);
    static_cast<QBoxLayout*>(ui->legendWidget->layout())->setDirection(direction);
    return ui->selectorWidget;
}

void ChromaticityWidget::showColorSpaceChoice(bool show) {
    ui->btnXYZ->setVisible(show);
    ui->btnUPrimeVPrime->setVisible(show);
}

bool ChromaticityWidget::isUPrimeVPrime() const {
    return ui->btnUPrimeVPrime->isChecked();
}

void ChromaticityWidget::changeBackground() {
    ui->reflectionContainerWidgetImageUV->setStyleSheet(
        QStringLiteral("background-color: qlineargradient(spread:pad, x1:0, y1:1, x2:0, y2:0, "
                       "stop:0 rgba(189, 189, 189, 255), stop:1 rgba(115, 115, 115, 255));"));
}

void ChromaticityWidget::plot() {
    ui->legendWidget->setVisible(_hasResults);
    _xyImage->setPixmap(getXYPixmap());
    _uvImage->setPixmap(getUVPixmap());
}

QPixmap ChromaticityWidget::getXYPixmap() const {
    // QLocale() is the application's default locale, which need not be the system's.
    const bool hasComma = QLocale().decimalPoint() == QLatin1String(",");
    return drawDiagram(hasComma ? QStringLiteral(":/ShoeSole-comma.png") : QStringLiteral(":/ShoeSole.png"),
                       *ui->reflectionContainerWidgetImage, &WhitePoint::xy, xyPosition);
}

QPixmap ChromaticityWidget::getUVPixmap() const {
    return drawDiagram(QStringLiteral(":/uprimevprime.png"), *ui->reflectionContainerWidgetImageUV, &WhitePoint::uv,
                       uvPosition);
}

// The member pointer and the position function must belong to the same diagram, or the markers
// land in the wrong place.
QPixmap ChromaticityWidget::drawDiagram(const QString& picture, const ReflectionContainerWidget& container,
                                        QPointF WhitePoint::* coordinates, Position position) const {
    QPixmap diagram = Pictures::loadScaled(picture, container.getMainWidgetSize());
    // QPainter cannot paint on a null pixmap.
    if (diagram.isNull())
        return diagram;

    const QSize size = Pictures::size(diagram);
    QPainter painter(&diagram);
    if (_target.color.isValid())
        drawMarker(painter, position(_target.*coordinates, size), _target.color);
    // Painted after the target, so the achieved point lies on top where the two meet.
    if (_hasResults)
        drawMarker(painter, position(_achieved.*coordinates, size), _achieved.color);
    if (_hasGamut) {
        painter.setPen(Qt::white);
        // The remainder closes the triangle: 0 to 1, 1 to 2, 2 to 0.
        for (size_t i = 0; i < _gamutCorners.size(); ++i)
            painter.drawLine(position(_gamutCorners[i], size), position(_gamutCorners[(i + 1) % 3], size));
    }
    return diagram;
}

void ChromaticityWidget::updateWhitePointLabel() {
    if (DisplayProfileOptionsInfo::getInstance()->isNativeWhitePoint()) {
        ui->lblWhitePoint->setText(tr("White Point: Native"));
        return;
    }
    QString format = QStringLiteral("x: %1  y: %2");
    QPointF point = _target.xy;
    if (isUPrimeVPrime()) {
        format = QStringLiteral("u': %1, v': %2");
        point = _target.uv;
    }
    ui->lblWhitePoint->setText(tr("White Point: ") +
                               format.arg(NumberText::fixed(point.x(), 3), NumberText::fixed(point.y(), 3)));
}

// Connected through its name by setupUi(), so renaming the button or the slot would silently cut
// the connection.
void ChromaticityWidget::on_btnXYZ_toggled(bool isXYZ) {
    if (isXYZ)
        emit sgShoeSoleViewChanged(false);
    // A click toggles both buttons, and both slots then ask for the same diagram. Only the newly
    // checked one emits the signal, so listeners hear of the change once.
    showDiagram(!isXYZ);
}

void ChromaticityWidget::on_btnUPrimeVPrime_toggled(bool isUPrimeVPrime) {
    if (isUPrimeVPrime)
        emit sgShoeSoleViewChanged(true);
    showDiagram(isUPrimeVPrime);
}

void ChromaticityWidget::showDiagram(bool isUPrimeVPrime) {
    ui->stackedWidget->setCurrentWidget(isUPrimeVPrime ? ui->page_uv : ui->page_xy);

    // The buttons exclude each other: checking one unchecks the other. Silent, for this is the answer to their signals.
    const QSignalBlocker quietXY(ui->btnXYZ);
    const QSignalBlocker quietUV(ui->btnUPrimeVPrime);
    (isUPrimeVPrime ? ui->btnUPrimeVPrime : ui->btnXYZ)->setChecked(true);
    // Must follow setChecked(), because the label reads the button to choose its coordinates.
    updateWhitePointLabel();
    plot();
}

bool ChromaticityWidget::eventFilter(QObject* container, QEvent* event) {
    if (event->type() == QEvent::Resize)
        plot();
    // Passes the event on, so the container still handles its own resize.
    return QWidget::eventFilter(container, event);
}

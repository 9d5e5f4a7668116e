/*
 * Paints a glossy button and the state of the work behind it. Setters, slots, timers and
 * animations only change members and ask for a repaint; paintEvent() then draws everything from
 * those members in layers. The two timer pointers double as state: a spinner or update wheel is
 * drawn exactly while its pointer is set, so they must be changed through runTimer() and
 * stopTimer(). The animations work through the Qt properties named in the constructor, whose
 * setters do the repainting.
 */
#include "widgets/YKGlossyButton.h"

#include "foundation/Customization.h"
#include "widgets/Pictures.h"

#include <QPainter>
#include <QPainterPath>
#include <QTimer>
#include <algorithm>
#include <utility>

namespace {

constexpr int TickMilliseconds = 100;
constexpr int SpinnerFrames = 12;
constexpr int UpdateWheelFrames = 6;
// In widget coordinates, so the bar keeps its place and its 60 pixels whatever size the button
// has.
constexpr QRect ProgressTrough(10, 68, 60, 8);

QLinearGradient verticalGradient(double top, double bottom, const QGradientStops& stops) {
    QLinearGradient gradient(0, top, 0, bottom);
    gradient.setStops(stops);
    return gradient;
}

void fillRoundedRect(QPainter& painter, const QRect& rect, double radius, const QBrush& brush) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(brush);
    painter.drawRoundedRect(rect, radius, radius);
}

} // namespace

// The strings must match the Q_PROPERTY names in the header; they are looked up at run time, so
// the compiler won't notice a misspelling.
YKGlossyButton::YKGlossyButton(QWidget* parent)
    : QAbstractButton(parent)
    , _markAnimation(this, "iconCheckSize")
    , _hoverAnimation(this, "backColorLimit") {
    setAttribute(Qt::WA_Hover);
    // It gets no start value, so each run begins at the value the gradient has at that moment.
    _hoverAnimation.setDuration(300);
    _markAnimation.setDuration(300);
    _markAnimation.setStartValue(0.0);
    _markAnimation.setEndValue(28.0);
    // InBack first swings below its start, so the size is negative for a moment; paintCorner()
    // draws no mark until it is above 0.
    _markAnimation.setEasingCurve(QEasingCurve::InBack);
    _markAnimation.start();
}

void YKGlossyButton::setColor(const QColor& color) {
    _color = color;
    update();
}

// Called for each step of the hover animation; without the update() the slide would not be seen.
void YKGlossyButton::setBackColorLimit(double limit) {
    _backColorLimit = limit;
    update();
}

void YKGlossyButton::setIconCheckSize(double size) {
    _iconCheckSize = size;
    update();
}

void YKGlossyButton::setUseCheck(bool useCheck) {
    changeMark(_useCheck, useCheck);
}

void YKGlossyButton::setIsGreen(bool isGreen) {
    changeMark(_isGreen, isGreen);
}

// Shared by both flags of the mark. An unchanged value returns early, so setting the same state
// again doesn't make the mark grow anew.
void YKGlossyButton::changeMark(bool& member, bool value) {
    if (member == value)
        return;
    member = value;
    update();
    _markAnimation.start();
}

void YKGlossyButton::setShowMetaInfo(bool show) {
    _showMetaInfo = show;
    update();
}

// The layout reads sizeHint() again only when told by updateGeometry().
void YKGlossyButton::setPreferredSize(const QSize& size) {
    _preferredSize = size;
    updateGeometry();
}

QSize YKGlossyButton::sizeHint() const {
    // A size with no width or no height counts as not set.
    return _preferredSize.isEmpty() ? QSize(100, 100) : _preferredSize;
}

// The largest rectangle of the preferred proportions that fits, centred across and kept at the
// top. A preferred 100x100 in a widget of 200x80 gives 80x80 at x = 60.
QRect YKGlossyButton::buttonRect() const {
    const QSize scaled = _preferredSize.scaled(size(), Qt::KeepAspectRatio);
    return {QPoint(std::max(0, (width() - scaled.width()) / 2), 0), scaled};
}

void YKGlossyButton::onUpdateMetaInfo(const QString& metaInfo) {
    _metaInfo = metaInfo;
    update();
}

void YKGlossyButton::onUpdateProgressValue(int value) {
    // Capped so that the filled part can't run out of its trough; negative values pass, and
    // paintEvent() draws no bar for them.
    _progress = std::min(value, 100);
    update();
}

// The badge text is put aside when a run starts and comes back when it ends. Both tests need the
// old pointer, so they come before stopTimer() clears it. A second start during a run only renews
// the timer and leaves the text put aside alone.
void YKGlossyButton::onRunProgressTimer(bool run) {
    if (run && !_spinnerTimer)
        _idleInfo = std::exchange(_metaInfo, {});
    else if (!run && _spinnerTimer)
        _metaInfo = _idleInfo; // what it told of the run is over
    stopTimer(_spinnerTimer);
    if (run)
        _spinnerTimer = runTimer(&YKGlossyButton::timesupForProgressTimer);
    update();
}

void YKGlossyButton::timesupForProgressTimer() {
    _spinnerFrame = (_spinnerFrame + 1) % SpinnerFrames;
    update();
}

void YKGlossyButton::showUpdateAnimation(int milliseconds) {
    // A call during an animation starts it over; without this the old timer would go on ticking
    // beside the new one.
    stopTimer(_updateTimer);
    _updateTimer = runTimer(&YKGlossyButton::timesupForUpdateTimer);
    _updateTick = 0;
    _updateDuration = milliseconds;
    update();
}

// Time is counted in ticks. For 1000 ms the tick climbs to 11, as 10 * 100 is not yet above 1000,
// and the twelfth timeout stops the timer, after about 1.2 seconds.
void YKGlossyButton::timesupForUpdateTimer() {
    if (_updateTick * TickMilliseconds > _updateDuration)
        stopTimer(_updateTimer);
    else
        ++_updateTick;
    // Also needed after the last tick, to wipe the wheel off.
    update();
}

QTimer* YKGlossyButton::runTimer(void (YKGlossyButton::*timeout)()) {
    auto* timer = new QTimer(this);
    connect(timer, &QTimer::timeout, this, timeout);
    timer->start(TickMilliseconds);
    return timer;
}

// Takes the pointer by reference because clearing it is what ends the drawing. A null pointer is
// fine, so callers needn't check.
void YKGlossyButton::stopTimer(QTimer*& timer) {
    if (!timer)
        return;
    timer->stop();
    timer->deleteLater(); // it may be the one that is calling
    timer = nullptr;
}

void YKGlossyButton::enterEvent(QEnterEvent* event) {
    QAbstractButton::enterEvent(event);
    slideGradient(1);
}

void YKGlossyButton::leaveEvent(QEvent* event) {
    QAbstractButton::leaveEvent(event);
    slideGradient(0);
}

// 1 is the look under the pointer, 0 the look at rest. The pointer may leave halfway, so a running
// slide is stopped first and turns round from where it is.
void YKGlossyButton::slideGradient(double limit) {
    if (!_doMouseHover)
        return;
    _hoverAnimation.stop();
    _hoverAnimation.setEndValue(limit);
    _hoverAnimation.start();
}

// The order is the stacking: the gloss lies over text and icon, while spinner, bar, corner and
// badge stay clear on top of it.
void YKGlossyButton::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    QFont font;
    font.setPixelSize(11);
    painter.setFont(font);

    // On the monitor maker's pages the buttons are their icons alone.
    const bool hasBody = !Customization::isNorvik();
    if (hasBody)
        paintBody(painter);
    paintLabel(painter);
    if (hasBody)
        paintHighlight(painter);
    if (_spinnerTimer)
        painter.drawPixmap(
            8, 8,
            Pictures::load(
                QStringLiteral(":/z5g2style/glossybutton/spinwheel/progressImage_%1.png").arg(_spinnerFrame)));
    if (_progress >= 0)
        paintProgressBar(painter);
    paintCorner(painter);
    if (_showMetaInfo && !_metaInfo.isEmpty())
        paintBadge(painter);
}

// Leaves 8 pixels on each side for the frame picture or the shadow.
QRect YKGlossyButton::body() const {
    return rect().adjusted(8, 8, -8, -8);
}

void YKGlossyButton::paintBody(QPainter& painter) const {
    const double radius = width() / 10.0;
    if (isChecked()) {
        painter.drawPixmap(rect(), Pictures::load(QStringLiteral(":/z5g2style/glossybutton/Button-pushed.png")));
    } else if (width() > 70) {
        painter.drawPixmap(rect(), Pictures::load(QStringLiteral(":/z5g2style/glossybutton/Button-enabled.png")));
    } else {
        // Small buttons get a drawn shadow, the farthest and faintest layer first, so that the
        // darker ones nearer the body cover it.
        for (const auto& [offset, alpha] : {std::pair(3, 50), std::pair(2, 100), std::pair(1, 200)})
            fillRoundedRect(painter, body().translated(offset, offset), radius, QColor(0, 0, 0, alpha));
    }

    const QColor disabled(180, 180, 180);
    // Hovering draws the colour back and lets the white rise: at limit 0 the colour holds to 0.35
    // and white is reached at 0.95, at limit 1 these are 0.15 and 0.85.
    const QGradientStops stops = isEnabled() ? QGradientStops{{0, _color},
                                                              {0.35 - 0.2 * _backColorLimit, _color},
                                                              {0.95 - 0.1 * _backColorLimit, Qt::white}}
                                             : QGradientStops{{0, disabled}, {1, disabled}};
    fillRoundedRect(painter, body(), radius, verticalGradient(0, height(), stops));
    painter.setPen(Qt::gray);
    painter.setBrush(Qt::NoBrush);
    painter.drawRoundedRect(body(), radius, radius);
}

void YKGlossyButton::paintLabel(QPainter& painter) const {
    if (!text().isEmpty()) {
        painter.setPen(_color.lightness() > 99 ? Qt::black : Qt::white);
        // Beside an icon the text has the right two thirds. At a width of 120 it is centred
        // between 40 and 120, and an icon 24 wide starts at 20 - 12 + 8 = 16.
        const QRect beside(width() / 3, 0, 2 * width() / 3, height());
        painter.drawText(icon().isNull() ? rect() : beside, Qt::AlignCenter, text());
    }
    if (!icon().isNull()) {
        const QPixmap picture =
            icon().pixmap(iconSize(), devicePixelRatio(), isEnabled() ? QIcon::Normal : QIcon::Disabled, QIcon::On);
        const QSize size = Pictures::size(picture);
        const double left = text().isEmpty() ? (width() - size.width()) / 2.0 : width() / 6.0 - size.width() / 2 + 8;
        painter.drawPixmap(static_cast<int>(left), (height() - size.height()) / 2, picture);
    }
}

void YKGlossyButton::paintHighlight(QPainter& painter) const {
    QPainterPath glass;
    // The ellipse is twice as wide as the button and centred on its top edge, so its lower rim is
    // a flat curve reaching half the height; cutting it with the body keeps the gloss inside the
    // rounded corners.
    glass.addEllipse(-width() / 2.0, -height() / 2.0, 2.0 * width(), height());
    QPainterPath shape;
    shape.addRoundedRect(body(), width() / 10.0, width() / 10.0);
    painter.setPen(Qt::NoPen);
    painter.setBrush(
        verticalGradient(0, height() / 2.0, {{0, QColor(255, 255, 255, 200)}, {1, QColor(255, 255, 255, 75)}}));
    painter.drawPath(glass & shape);
}

void YKGlossyButton::paintProgressBar(QPainter& painter) const {
    const auto fill = [&](const QRect& rect, const QGradientStops& stops) {
        fillRoundedRect(painter, rect, 3,
                        verticalGradient(ProgressTrough.top(), ProgressTrough.top() + ProgressTrough.height(), stops));
    };
    const QColor light(153, 174, 230), dark(74, 95, 218);
    QRect done = ProgressTrough;
    // At 50 percent this is 50 * 60 / 100 = 30 pixels wide.
    done.setSize({_progress * ProgressTrough.width() / 100, 10});
    fill(ProgressTrough, {{0, QColor(128, 128, 128)}, {0.5, Qt::white}, {1, Qt::white}});
    fill(done, {{0, light}, {0.49, light}, {0.51, dark}, {1, dark}});
}

// The update wheel while it turns, else the mark of a step that is still to be done.
void YKGlossyButton::paintCorner(QPainter& painter) const {
    if (_updateTimer) {
        // Pictures are numbered from 1: tick 5 shows image 6 and tick 6 starts again at image 1.
        const QPixmap wheel = Pictures::load(QStringLiteral(":/z5g2style/glossybutton/updatewheel/image%1.png")
                                                 .arg(_updateTick % UpdateWheelFrames + 1));
        const QSize size = Pictures::size(wheel);
        painter.drawPixmap(width() - size.width(), height() - size.height(), wheel);
    } else if (_useCheck && !_isGreen && _iconCheckSize > 0) {
        // Keeps the centre of the mark 14 pixels from the right and bottom edges while it grows;
        // at the full 28 it just touches both.
        const double inset = _iconCheckSize / 2 + 14;
        painter.drawPixmap(static_cast<int>(width() - inset), static_cast<int>(height() - inset),
                           static_cast<int>(_iconCheckSize), static_cast<int>(_iconCheckSize),
                           Pictures::load(QStringLiteral(":/glossycheckred.png")));
    }
}

void YKGlossyButton::paintBadge(QPainter& painter) const {
    const QPixmap plate = Pictures::load(QStringLiteral(":/z5g2style/glossybutton/Number-Badge-5-44x18.png"));
    const QRect rect(QPoint(43, 0), Pictures::size(plate));
    painter.drawPixmap(rect.topLeft(), plate);
    painter.setPen(QColor(250, 250, 250));
    painter.drawText(rect, Qt::AlignCenter, _metaInfo);
}

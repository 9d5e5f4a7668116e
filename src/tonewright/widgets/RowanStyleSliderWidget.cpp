/*
 * Keeps one number in step across a slider, two step buttons and an edit box. The slider works in
 * whole positions, so values are scaled by the number of decimals on the way in and out. The
 * setters of value, limits and decimals end in updateControl(), which limits the value and
 * refreshes the parts without a signal. User input goes through change(), which does the same and
 * then emits dataChanged(). The slots are found by their names when setupUi() connects them, so
 * renaming one cuts it off.
 */
#include "widgets/RowanStyleSliderWidget.h"

#include "foundation/NumberText.h"

#include "ui_RowanStyleSliderWidget.h"

#include <QKeyEvent>
#include <QRegularExpression>
#include <cmath>
#include <utility>

RowanStyleSliderWidget::RowanStyleSliderWidget(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::RowanStyleSliderWidget>()) {
    ui->setupUi(this);
    updateControl();
    setFocusPolicy(Qt::TabFocus);
    setFocusProxy(ui->lineEdit);
    ui->horizontalSlider->installEventFilter(this);
    ui->lineEdit->setAcceptDrops(false); // it would show a text that nobody has taken
}

RowanStyleSliderWidget::~RowanStyleSliderWidget() = default;

bool RowanStyleSliderWidget::standsForZero() const {
    return _useZeroValueAsFirstValue && _value == _lowerLimit;
}

float RowanStyleSliderWidget::data() const {
    return standsForZero() ? 0 : _value;
}

void RowanStyleSliderWidget::setData(float value) {
    // Limits have to be set first: with the default upper limit of 100 a value of 300 becomes 100
    // and stays so when the limit is raised later.
    _value = value;
    updateControl();
}

void RowanStyleSliderWidget::setUpperLimit(float limit) {
    _upperLimit = limit;
    updateControl();
}

void RowanStyleSliderWidget::setLowerLimit(float limit) {
    _lowerLimit = limit;
    updateControl();
}

void RowanStyleSliderWidget::setNumDecimal(int decimals) {
    _numDecimal = decimals;
    updateControl();
}

void RowanStyleSliderWidget::setUseZeroValueAsFirstValue(bool use) {
    _useZeroValueAsFirstValue = use;
    updateControl();
}

void RowanStyleSliderWidget::setUseText(bool use) {
    _useText = use;
    ui->lineEdit->setReadOnly(use);
}

void RowanStyleSliderWidget::setTextList(const QStringList& texts) {
    _texts = texts;
}

// Slider positions for each whole number.
double RowanStyleSliderWidget::scale() const {
    return std::pow(10.0, _numDecimal);
}

int RowanStyleSliderWidget::position(float value) const {
    // Halves go up, below zero too: without decimals 2.5 gives 3 and -2.5 gives -2.
    return static_cast<int>(std::floor(value * scale() + 0.5));
}

void RowanStyleSliderWidget::updateControl() {
    if (_value >= _upperLimit)
        _value = _upperLimit;
    // Where the first position stands for zero, only 0 itself may land on it. With a lower limit
    // of 10, 0 becomes 10 and is shown as 0, while 5 becomes 11.
    if (_value < _lowerLimit)
        _value = _useZeroValueAsFirstValue && _value != 0 ? _lowerLimit + 1 : _lowerLimit;

    ui->btnUp->setEnabled(!qFuzzyCompare(_value, _upperLimit));
    ui->btnDown->setEnabled(!qFuzzyCompare(_value, _lowerLimit));

    ui->horizontalSlider->setTickInterval(_numDecimal <= 0 ? 1 : static_cast<int>(std::floor(10 / scale() + 0.5)));
    if (_numDecimal == 0)
        ui->horizontalSlider->setPageStep(1);
    ui->horizontalSlider->setRange(position(_lowerLimit), position(_upperLimit));
    ui->horizontalSlider->setValue(position(_value));
    // Comes last: a moved slider has just written its position into the box, which would show the
    // lower limit where 0 is meant.
    setText(data());
}

void RowanStyleSliderWidget::setText(float value) {
    if (_useText) {
        const int index = static_cast<int>(value);
        ui->lineEdit->setText(index >= 0 && index < _texts.size() ? _texts[index] : tr("invalid"));
        return;
    }
    ui->lineEdit->setText(NumberText::fixed(position(value) / scale(), _numDecimal));
}

std::optional<double> RowanStyleSliderWidget::editedValue() const {
    // Only where there are no decimals may point and comma group thousands.
    static const QRegularExpression thousands(QStringLiteral(R"([.,](?=\d{3}(?!\d)))"));
    QString text = ui->lineEdit->text().trimmed();
    if (!_lengthUnit.isEmpty() && text.endsWith(_lengthUnit))
        text.chop(_lengthUnit.size());
    else if (!_lengthUnit.isEmpty() && !text.isEmpty() && text.back().isLetter())
        return {};
    // With a limit of 1000 or more, 1,234 and 1.234 both read as 1234; 1.5 keeps its point because
    // three digits don't follow.
    if (_numDecimal == 0 && _upperLimit >= 1000)
        text.remove(thousands);
    return NumberText::read(text);
}

// What the user did; the setters stay silent.
void RowanStyleSliderWidget::change(float value) {
    setData(value);
    notify();
}

void RowanStyleSliderWidget::step(int direction) {
    change(static_cast<float>(_value + direction / scale()));
}

void RowanStyleSliderWidget::setFocus() {
    ui->lineEdit->setFocus(Qt::OtherFocusReason);
    ui->lineEdit->selectAll();
}

void RowanStyleSliderWidget::on_btnUp_clicked() {
    step(1);
}

void RowanStyleSliderWidget::on_btnDown_clicked() {
    step(-1);
}

// Keys count at once.
void RowanStyleSliderWidget::on_horizontalSlider_actionTriggered(int) {
    // At its end the slider reports an action and then stays where it is.
    _userAction = !ui->horizontalSlider->isSliderDown() &&
                  ui->horizontalSlider->sliderPosition() != ui->horizontalSlider->value();
}

void RowanStyleSliderWidget::on_horizontalSlider_valueChanged(int position) {
    setText(static_cast<float>(position / scale()));
    // The value is read back from the box, so it is what the user sees: with one decimal, position
    // 23 gives 2.3. The slider already stands there, so change() doesn't start this slot again.
    if (std::exchange(_userAction, false))
        change(static_cast<float>(_useText ? position : editedValue().value_or(_value)));
}

// While the slider is dragged only the text follows.
void RowanStyleSliderWidget::on_horizontalSlider_sliderReleased() {
    // Entries of the text list have to differ, since indexOf() finds the first match.
    change(static_cast<float>(_useText ? _texts.indexOf(ui->lineEdit->text()) : editedValue().value_or(_value)));
}

void RowanStyleSliderWidget::on_lineEdit_editingFinished() {
    // setText() clears the modified flag, so Return followed by a loss of focus counts once.
    if (!ui->lineEdit->isModified())
        return;
    if (const std::optional<double> value = editedValue())
        change(static_cast<float>(*value));
    else
        updateControl();
}

// Whoever scrolls the page doesn't mean the slider that comes under the pointer.
bool RowanStyleSliderWidget::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::Wheel)
        return false;
    // An ignored event goes on to the parent, which can then scroll.
    event->ignore();
    return true;
}

void RowanStyleSliderWidget::keyPressEvent(QKeyEvent* event) {
    const int shown = static_cast<int>(data());
    if (event->key() == Qt::Key_Up && _upperLimit > shown)
        step(1);
    if (event->key() == Qt::Key_Down && shown > _lowerLimit)
        step(-1);
}

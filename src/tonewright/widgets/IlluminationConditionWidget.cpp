/*
 * Shows a single light as plain text and several as a list, and passes on what the user picks from
 * that list. The choices, the current condition and the warning's text are the state, and
 * onUpdateWidget() derives from them which parts are visible, so a change of the choices or the
 * warning ends with a call to it. The list's rows stand in the order of _choices, which lets a row
 * number and a condition be turned into each other.
 */
#include "widgets/IlluminationConditionWidget.h"

#include "colour/IlluminationModes.h"
#include "ui_IlluminationConditionWidget.h"

IlluminationConditionWidget::IlluminationConditionWidget(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::IlluminationConditionWidget>()) {
    ui->setupUi(this);
    // The toolkit emits activated for the user's choice alone, not for setCurrentIndex(), so a
    // selection made by the program sends no signal.
    connect(ui->_dualConditionCbx, qOverload<int>(&QComboBox::activated), this, [this](int index) {
        _condition = _choices.value(index, IlluminationMode_Unset);
        emit sgActiveIllumination(_condition);
    });
    reset();
}

IlluminationConditionWidget::~IlluminationConditionWidget() = default;

// Only the display changes. The choices, the condition and the warning's text stay, and the next
// onUpdateWidget() brings them back.
void IlluminationConditionWidget::reset() {
    ui->_singleConditionLbl->setText(tr("?"));
    ui->_singleConditionLbl->show();
    ui->_dualConditionCbx->hide();
    ui->illumWarningWidget->hide();
}

void IlluminationConditionWidget::setMeasurementConditionChoices(const YKCT::IlluminationModeList& choices) {
    _choices = choices;
    ui->_dualConditionCbx->clear();
    for (const eIlluminationMode choice : choices)
        ui->_dualConditionCbx->addItem(IlluminationModes::getIlluminationString(choice, IllumStringFormat_Long),
                                       choice);
    onUpdateWidget();
}

void IlluminationConditionWidget::setMeasurementConditionSelection(eIlluminationMode condition) {
    _condition = condition;
    // A condition that isn't among the choices gives -1, and the list then shows no row as
    // selected.
    ui->_dualConditionCbx->setCurrentIndex(_choices.indexOf(condition));
}

void IlluminationConditionWidget::setWarning(const QString& message, const QString& labelA, const QString& valueA,
                                             const QString& labelB, const QString& valueB) {
    ui->illuminationReasonLbl->setText(message);
    ui->labelA->setText(labelA);
    ui->valueA->setText(valueA);
    ui->labelB->setText(labelB);
    ui->valueB->setText(valueB);
    onUpdateWidget();
}

void IlluminationConditionWidget::clearWarning() {
    ui->illuminationReasonLbl->clear();
    onUpdateWidget();
}

void IlluminationConditionWidget::onUpdateWidget() {
    const bool hasChoice = _choices.size() > 1;
    // While no condition is set, the first choice becomes the current one, without a signal.
    if (hasChoice)
        setMeasurementConditionSelection(_condition == IlluminationMode_Unset ? _choices.first() : _condition);
    else
        ui->_singleConditionLbl->setText(IlluminationModes::getIlluminationString(
            _choices.value(0, IlluminationMode_Unset), IllumStringFormat_Long, tr("<error>")));
    ui->_singleConditionLbl->setVisible(!hasChoice);
    ui->_dualConditionCbx->setVisible(hasChoice);
    ui->illumWarningWidget->setVisible(!_choices.isEmpty() && !ui->illuminationReasonLbl->text().isEmpty());
}

#include "moc_IlluminationConditionWidget.cpp"

/*
 * Offers M0, M1 and M2 as radio buttons and keeps the choice in selectedCondition, where it can be
 * read after the dialog closes. Leaving with Escape keeps the last choice too, or M0 if nothing
 * was picked. While the dialog is shown an arrow overrides the application's cursor.
 */
#include "widgets/SelectMeasurementConditionDialog.h"

#include "colour/IlluminationModes.h"
#include "foundation/Customization.h"

#include <QApplication>
#include <QDialogButtonBox>
#include <QLabel>
#include <QPushButton>
#include <QRadioButton>
#include <QShowEvent>
#include <QVBoxLayout>

SelectMeasurementConditionDialog::SelectMeasurementConditionDialog(QWidget*)
    : QDialog(QApplication::activeWindow()) {
    setModal(true);
    setWindowTitle(Customization::instance()->productName());

    auto* const layout = new QVBoxLayout(this);
    layout->addWidget(new QLabel(tr("Select the measurement condition of the data:")));
    for (const eIlluminationMode mode : {IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2}) {
        auto* const choice = new QRadioButton(IlluminationModes::getIlluminationString(mode, IllumStringFormat_Long));
        choice->setChecked(mode == selectedCondition);
        connect(choice, &QRadioButton::toggled, this, [this, mode](bool isOn) {
            // A change toggles two buttons, one off and one on; only the latter counts.
            if (isOn)
                selectedCondition = mode;
        });
        layout->addWidget(choice);
    }
    auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    layout->addWidget(buttons);
}

// Whoever asks is often in the middle of loading and shows a wait cursor.
void SelectMeasurementConditionDialog::showEvent(QShowEvent* event) {
    QDialog::showEvent(event);
    // Spontaneous events come from the window system, as when the window is minimised. Counting
    // them could upset the cursor stack, on which each override needs one restore.
    if (!event->spontaneous())
        QApplication::setOverrideCursor(Qt::ArrowCursor);
}

void SelectMeasurementConditionDialog::hideEvent(QHideEvent* event) {
    QDialog::hideEvent(event);
    if (!event->spontaneous())
        QApplication::restoreOverrideCursor();
}

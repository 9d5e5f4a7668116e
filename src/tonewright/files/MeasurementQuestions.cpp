/*
 * Asks the user about colours whose light a file leaves open or that can't be used, and returns
 * the answer without keeping it.
 */
#include "files/MeasurementQuestions.h"

#include "engine/CxfWrapper.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "widgets/SelectMeasurementConditionDialog.h"

#include <QApplication>

eIlluminationMode askMeasurementCondition() {
    SelectMeasurementConditionDialog dialog;
    CxfWrapper::runDialog(dialog);
    return dialog.selectedCondition;
}

bool mayLeaveOutColors(const QString& light, bool hasDeviceValues) {
    // Lasts until the return, so that the boxes show an arrow even when a caller has set a waiting
    // cursor.
    const OverrideCursor arrow(Qt::ArrowCursor);
    const QString title = Customization::instance()->productName();
    const QString reason = QObject::tr("The colors in this file are for %1. Only spectra can be used, or "
                                       "colors for D50 and 2°.")
                               .arg(light);
    // Without device values nothing would be left to load, so there is only a warning and the
    // answer is false.
    if (!hasDeviceValues) {
        MessageBox::warning(QApplication::activeWindow(), title, reason);
        return false;
    }
    // No is the default button; only Yes gives true.
    return MessageBox::question(QApplication::activeWindow(), title,
                                reason + "\n\n" + QObject::tr("Load only the device values?"),
                                QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
}

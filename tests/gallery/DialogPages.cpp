/*
 * Creates dialogs filled with sample texts, one per gallery page. They are only built and
 * returned: none has a parent, is shown or waits for an answer here, so display and deletion fall
 * to the caller. Two text helpers serve both message dialogs, which can thus be compared with the
 * same wording.
 */
#include "Pages.h"

#include "widgets/AppPreferencesDialog.h"
#include "widgets/ComboPickerDialog.h"
#include "widgets/ImportDeclareAndConvertDialog.h"
#include "widgets/QxtConfirmationMessage.h"
#include "widgets/StyleSheetEditor.h"

namespace {

QString message() {
    return QStringLiteral("Some readings on your test chart are questionable.");
}

QString advice() {
    return QStringLiteral("Check if your test chart is damaged, dusty, or shows printing defects.");
}

} // namespace

QWidget* messagePage() {
    return new ChromaforgeDialog(message(), advice(), nullptr, QMessageBox::Ok);
}

// Uses the constructor that takes an icon and leaves the first text empty, so the question stands
// alone.
QWidget* questionPage() {
    return new ChromaforgeDialog(QMessageBox::Question, {}, QStringLiteral("Do you want to measure again?"), nullptr,
                                 QMessageBox::Yes | QMessageBox::No);
}

QWidget* confirmationPage() {
    return new QxtConfirmationMessage(message(), advice(), nullptr, QMessageBox::Ok | QMessageBox::Cancel);
}

QWidget* importPage() {
    auto* dialog = new ImportDeclareAndConvertDialog;
    dialog->setPrompt(QStringLiteral("The measurements were made in another calibration than the one recommended for "
                                     "this workflow. Please confirm how they are to be converted."));
    dialog->setMode(ImportDialogMode_Import, QStringLiteral("Measurement file"));
    dialog->setImportAsCalibration(CalibrationStandard_YKGA);
    // Pairs of a standard and the name to show for it; a single pair gives a list with one choice.
    dialog->setDeclareChoices({{CalibrationStandard_YKDI, QStringLiteral("YKDI")}});
    return dialog;
}

QWidget* choicePage() {
    auto* dialog = new ComboPickerDialog;
    dialog->setPrompt(QStringLiteral("Please select which video you would like to see:"));
    dialog->loadChoices({QStringLiteral("Display Profiling"), QStringLiteral("Display Quality")});
    return dialog;
}

// Gets no sample data, unlike the dialogs above, and shows whatever it starts with.
QWidget* preferencesPage() {
    return new AppPreferencesDialog;
}

QWidget* styleSheetPage() {
    return new StyleSheetEditor;
}

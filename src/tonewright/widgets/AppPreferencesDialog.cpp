/*
 * Shows the stored choice of launching the tray at startup, and writes it back only when the
 * dialog is accepted.
 */
#include "widgets/AppPreferencesDialog.h"

#include "foundation/ChromaforgeSettings.h"
#include "ui_AppPreferencesForm.h"

#include <algorithm>

namespace {

// The display profile page writes it too.
const QLatin1String LaunchTrayKey("LaunchTrayAtStartup");

} // namespace

AppPreferencesDialog::AppPreferencesDialog(QWidget* parent)
    : QDialog(parent)
    , ui(std::make_unique<Ui::AppPreferencesForm>()) {
    ui->setupUi(this);
}

AppPreferencesDialog::~AppPreferencesDialog() = default;

void AppPreferencesDialog::showEvent(QShowEvent* event) {
    QDialog::showEvent(event);
    // Only grows the window: 300 pixels become 340 if the text needs 340, but 400 stay 400.
    resize(width(), std::max(height(), layout()->totalHeightForWidth(width()))); // the text's height varies
    // Read anew at each showing, which drops a change that was cancelled earlier. Without a stored
    // value the box is checked.
    ui->launchTrayAtStartupChkBox->setChecked(ChromaforgeSettings::getInstance()->value(LaunchTrayKey, true).toBool());
}

// setupUi() connects this slot by its name, so it must match the object name buttonBox in the
// form.
void AppPreferencesDialog::on_buttonBox_accepted() {
    ChromaforgeSettings::getInstance()->setValue(LaunchTrayKey, ui->launchTrayAtStartupChkBox->isChecked());
}

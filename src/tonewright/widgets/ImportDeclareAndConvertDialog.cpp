/*
 * Links two lists: the calibration that measurements are declared to have decides which ones are
 * offered for conversion. Whenever the declared one is set, by the user or by the program, the
 * second list is filled anew and the recommended target is selected in it again. The
 * recommendation has to be set first, then the choices to declare, then the declared calibration,
 * since each step uses what the one before has left. The answers are read from the current rows of
 * the lists.
 */
#include "widgets/ImportDeclareAndConvertDialog.h"

#include "colour/DeviceCalibrationStandards.h"
#include "foundation/Logger.h"
#include "ui_ImportDeclareAndConvertDialog.h"
#include "widgets/Pictures.h"

#include <QApplication>

namespace {

// A QMap runs in the order of its keys, so the rows follow the values of the enumeration and not
// the texts. Each key goes along as an int, the form in which select() and standardAt() expect it.
void fill(QComboBox& box, const ImportDeclareAndConvertDialog::Choices& choices) {
    box.clear();
    for (auto choice = choices.begin(); choice != choices.end(); ++choice)
        box.addItem(choice.value(), static_cast<int>(choice.key()));
}

// Answers whether the box has the calibration.
bool select(QComboBox& box, eDeviceCalibrationStandard standard) {
    const int index = box.findData(static_cast<int>(standard));
    if (index >= 0)
        box.setCurrentIndex(index);
    return index >= 0;
}

// An index without a row, such as the -1 of an empty box, gives an invalid QVariant and so the
// standard whose value is 0.
eDeviceCalibrationStandard standardAt(const QComboBox& box, int index) {
    return static_cast<eDeviceCalibrationStandard>(box.itemData(index).toInt());
}

} // namespace

ImportDeclareAndConvertDialog::ImportDeclareAndConvertDialog(QWidget*)
    : QDialog(QApplication::activeWindow(), Qt::WindowTitleHint | Qt::WindowSystemMenuHint)
    , ui(std::make_unique<Ui::ImportDeclareAndConvertDialog>()) {
    ui->setupUi(this);
    ui->label->setPixmap(Pictures::load(QStringLiteral(":/Warning-Icon-60x54.png")));
    ui->_promptLbl->clear();
    ui->_inputLbl->setText(tr("%1:"));
}

ImportDeclareAndConvertDialog::~ImportDeclareAndConvertDialog() = default;

void ImportDeclareAndConvertDialog::setPrompt(const QString& prompt) {
    ui->_promptLbl->setText(prompt);
}

void ImportDeclareAndConvertDialog::setMode(eImportDialogMode mode, const QString& kindOfData) {
    const bool imports = mode == ImportDialogMode_Import;
    ui->_importAsLbl->setVisible(imports);
    ui->_importAsCbx->setVisible(imports);
    ui->_inputLbl->setText(imports ? tr("%1:").arg(kindOfData) : tr("Declare as calibration:"));
    setWindowTitle(imports ? tr("Import and Convert Measurements") : tr("Declare and Convert Measurements"));
}

void ImportDeclareAndConvertDialog::setDeclareAsCalibration(eDeviceCalibrationStandard standard) {
    // A selection made by the program doesn't emit activated, so the second list has to be filled
    // from here. A standard that isn't in the box changes nothing.
    if (select(*ui->_declareAsCbx, standard))
        setConvertChoices(ui->_declareAsCbx->currentIndex());
}

void ImportDeclareAndConvertDialog::setDeclareChoices(const Choices& choices) {
    fill(*ui->_declareAsCbx, choices);
    setConvertChoices(0);
}

void ImportDeclareAndConvertDialog::setConvertChoices(int declaredIndex) {
    const eDeviceCalibrationStandard declared = standardAt(*ui->_declareAsCbx, declaredIndex);
    // An unset standard is only logged. The lookup still runs, and a declared standard that the
    // map lacks leaves the second list empty.
    if (declared == CalibrationStandard_Unset || _importAs == CalibrationStandard_Unset)
        Logger::general().error(sourceLocation(),
                                QStringLiteral("ImportDeclareAndConvertDialog::setConvertChoices(): Calibration "
                                               "conversion not defined: from=%1, to=%2.")
                                    .arg(declared)
                                    .arg(_importAs));
    setConvertChoices(DeviceCalibrationStandards::getConvertCalibrationDisplayMap(declared, _importAs).value(declared));
}

void ImportDeclareAndConvertDialog::setConvertChoices(const Choices& choices) {
    fill(*ui->_importAsCbx, choices);
    // When the recommended one isn't offered, the first row stays selected. The user's own choice
    // never changes _importAs.
    select(*ui->_importAsCbx, _importAs);
}

eDeviceCalibrationStandard ImportDeclareAndConvertDialog::getDeclareAsCalibration() const {
    return standardAt(*ui->_declareAsCbx, ui->_declareAsCbx->currentIndex());
}

eDeviceCalibrationStandard ImportDeclareAndConvertDialog::getImportAsCalibration() const {
    return standardAt(*ui->_importAsCbx, ui->_importAsCbx->currentIndex());
}

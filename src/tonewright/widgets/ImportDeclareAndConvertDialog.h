#pragma once

#include "vocabulary/ColorTypes.h"

#include <QDialog>
#include <QMap>
#include <memory>

namespace Ui {
class ImportDeclareAndConvertDialog;
}

enum eImportDialogMode : int {
    ImportDialogMode_Declare = 0,
    ImportDialogMode_Import = 1, // declare and convert
};

// Asks in which instrument calibration measurements were made and, when they are imported, into which one they are to
// be converted.
class ImportDeclareAndConvertDialog : public QDialog {
    Q_OBJECT

public:
    using Choices = QMap<eDeviceCalibrationStandard, QString>; // with the texts to show

    explicit ImportDeclareAndConvertDialog(QWidget* unused = nullptr);
    ~ImportDeclareAndConvertDialog() override;

    void setPrompt(const QString& prompt);
    void setMode(eImportDialogMode mode, const QString& kindOfData);

    // The recommended calibration. Comes before the choices, which mark it.
    void setImportAsCalibration(eDeviceCalibrationStandard standard) { _importAs = standard; }
    void setDeclareAsCalibration(eDeviceCalibrationStandard standard);
    void setDeclareChoices(const Choices& choices);
    void setConvertChoices(int declaredIndex);
    void setConvertChoices(const Choices& choices);

    eDeviceCalibrationStandard getDeclareAsCalibration() const;
    eDeviceCalibrationStandard getImportAsCalibration() const;

private slots:
    void on__declareAsCbx_activated(int index) { setConvertChoices(index); }

private:
    std::unique_ptr<Ui::ImportDeclareAndConvertDialog> ui;
    eDeviceCalibrationStandard _importAs = CalibrationStandard_Unset;
};

#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class ComboPickerDlg;
}

// Lets the user pick one entry of a list.
class ComboPickerDialog : public QDialog {
    Q_OBJECT

public:
    explicit ComboPickerDialog(QWidget* parent = nullptr, Qt::WindowFlags unused = {});
    ~ComboPickerDialog() override;

    void setPrompt(const QString& prompt);
    void loadChoices(const QStringList& choices); // behind those already there
    int getChoice() const;                        // -1 without an entry

private:
    std::unique_ptr<Ui::ComboPickerDlg> ui;
};

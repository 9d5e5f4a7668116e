#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class AppPreferencesForm;
}

// The settings of the application as a whole: whether the tray application starts with the system.
class AppPreferencesDialog : public QDialog {
    Q_OBJECT

public:
    explicit AppPreferencesDialog(QWidget* parent = nullptr);
    ~AppPreferencesDialog() override;

protected:
    void showEvent(QShowEvent* event) override;

private slots:
    void on_buttonBox_accepted();

private:
    std::unique_ptr<Ui::AppPreferencesForm> ui;
};

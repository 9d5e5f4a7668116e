#pragma once

#include "records/IDEAllianceOptionsInfo.h"

#include <QDialog>

#include <memory>

namespace Ui {
class IDEAllianceOptionsForm;
}

// Asks what job a quality report is about. Names that are added or removed stay so, also when the dialog is cancelled.
class IDEAllianceOptionsDialog : public QDialog {
    Q_OBJECT

public:
    IDEAllianceOptionsDialog(const IDEAllianceOptionsInfo& options, QWidget* parent);
    ~IDEAllianceOptionsDialog() override;

    const IDEAllianceOptionsInfo& options() const { return _options; }

private:
    struct Field;
    void connectField(const Field& field);
    void refresh(const Field& field);

    const std::unique_ptr<Ui::IDEAllianceOptionsForm> ui;
    IDEAllianceOptionsInfo _options;
};

#pragma once

#include "foundation/RememberedFile.h"

#include <QFrame>
#include <memory>

class QModelIndex;

namespace Ui {
class InfoViewForm;
}

// What there is to know about the file last clicked in the asset tree.
class InfoView : public QFrame {
    Q_OBJECT

public:
    explicit InfoView(QWidget* parent = nullptr);
    ~InfoView() override;

public slots:
    void onFileSelected(const QModelIndex& row);
    void onFilesListed();

private:
    void showDetails();
    void showProfile(const QString& path);

    const std::unique_ptr<Ui::InfoViewForm> ui;
    RememberedFile _file; // empty for a heading
};

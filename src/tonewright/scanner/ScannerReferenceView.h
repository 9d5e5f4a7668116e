#pragma once

#include "scanner/TargetView.h"

#include <memory>

namespace Ui {
class ScannerReferenceForm;
}

// The choice of the reference file, beside that part of the scan which tells the target's batch.
class ScannerReferenceView : public TargetView {
    Q_OBJECT

public:
    explicit ScannerReferenceView(ImageViewerScene& scene);
    ~ScannerReferenceView() override;

    void loadReference(const QString& path); // for the scan that is loaded

protected:
    void showEvent(QShowEvent* event) override;

private slots:
    void on_btnSelectReference_clicked();

private:
    void onUpdateView();
    void onResizeImage();

    const std::unique_ptr<Ui::ScannerReferenceForm> ui;
};

#pragma once

#include "scanner/TargetView.h"

#include <memory>

namespace Ui {
class ScannerTargetForm;
}

// The crop marks on a page of their own. Those set by hand are processed by the page that loads the scan.
class ScannerTargetView : public TargetView {
    Q_OBJECT

public:
    explicit ScannerTargetView(ImageViewerScene& scene);
    ~ScannerTargetView() override;

protected:
    void showEvent(QShowEvent* event) override;

private slots:
    void on_autoCropButton_clicked();
    void on_manualCropButton_clicked() { setCursor(Qt::CrossCursor); }
    void on_eraseButton_clicked();
    void on_zoomButton_clicked();
    void on_moveButton_clicked() { unsetCursor(); } // the arrow takes hold of a mark

private:
    void addCropMarks(TargetImage& image);

    const std::unique_ptr<Ui::ScannerTargetForm> ui;
};

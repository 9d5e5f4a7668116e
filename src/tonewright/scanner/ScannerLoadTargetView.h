/*
 * Declares the page on which a scan is loaded, turned and cropped for a scanner profile. The scan
 * itself lives in the workflow; the page keeps the chosen target and the state of its own display.
 */
#pragma once

#include "foundation/OverrideCursor.h"
#include "scanner/ScannerTarget.h"
#include "scanner/TargetView.h"

#include <memory>
#include <optional>

class HeadsUpHelpWidget;

namespace Ui {
class ScannerLoadTargetForm;
}

// The first page: which target was scanned, the scan, and its crop marks.
class ScannerLoadTargetView : public TargetView {
    Q_OBJECT

public:
    explicit ScannerLoadTargetView(ImageViewerScene& scene);
    ~ScannerLoadTargetView() override;

    void loadImage(const QString& path); // into a new workflow
    void reset();

protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private slots:
    void on_cbTargetType_activated(int row);
    void on_btnRotateClockwise_clicked() { rotateView(90); }
    void on_btnRotateAntiClockwise_clicked() { rotateView(-90); }
    void on_btnAutoCrop_clicked();
    void on_btnManualCrop_clicked();
    void on_btnEraseCrop_clicked();

private:
    void createHeadsUpHelp();
    void placeHeadsUpHelp();
    void showTarget(const ScannerTarget& target);
    void promptAndLoadImage();
    void rotateView(int degrees);
    void onCropPointAdded();
    void showAutoCropFailure(bool failed);

    const std::unique_ptr<Ui::ScannerLoadTargetForm> ui;
    HeadsUpHelpWidget* _headsUp = nullptr;
    // Counts showings; the second one may bring up the help.
    int _showCount = 0;
    // Not owned. The constructor sets it through showTarget, so the other methods may use it
    // without a check.
    const ScannerTarget* _target = nullptr; // the next scan is loaded as this
    // Engaged while crop marks are set by hand; emptying it gives the former cursor back.
    std::optional<OverrideCursor> _crossHair;
};

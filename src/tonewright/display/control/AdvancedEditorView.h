#pragma once

#include "vocabulary/DisplayInfo.h"

#include <QPixmap>
#include <QPointer>
#include <QWidget>

#include <memory>

class AdvancedEditorWorkflow;
class RowanStyleSliderWidget;

namespace Ui {
class AdvancedEditorForm;
}

// Hue and saturation of a monitor's presets on twelve sliders, beside a picture to judge them by. Its model is the
// AdvancedEditorWorkflow that is at work, whichever that is by now.
class AdvancedEditorView : public QWidget {
    Q_OBJECT

public:
    AdvancedEditorView();
    ~AdvancedEditorView() override;

protected:
    void hideEvent(QHideEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private slots:
    void on_displaySelectorWidget2_displaySelected(const DisplayInfo& display);
    void on_cbxCalPreset_activated(int index);
    void on_btnSetDefaultValues_clicked();
    void on_btnEditingDone_clicked();

private:
    void clearView();
    void enableSliders(bool enable);
    void loadSliders(const std::vector<unsigned char>& values);
    void onConnectionFinished(bool succeeded);
    void onSliderChanged(int index, float value);
    bool reached(bool succeeded);

    const std::unique_ptr<Ui::AdvancedEditorForm> ui;
    QList<RowanStyleSliderWidget*> _sliders; // in the order of the monitor's values
    const QPixmap _testImage;
    QPointer<AdvancedEditorWorkflow> _workflow; // that was told to set the default values
};

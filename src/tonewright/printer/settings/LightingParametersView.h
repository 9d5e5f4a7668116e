/*
 * Declares the page on which the viewing light is chosen, loaded or measured. The light itself
 * lives in the model, and the page only holds its widgets and a measurement under way. A change of
 * the light comes back from the model and is passed on by signals.
 */
#pragma once

#include "vocabulary/WorkflowEnums.h"
#include "widgets/SpectralType.h"

#include <QPointer>
#include <QWidget>

#include <memory>

class DeviceDisplayMeasurementBase;
class DisplayPatchMeasureDelegate;
class LightingParametersModel;
class SpectralCurvePlot;

namespace Ui {
class LightingParametersForm;
}
namespace YKCT {
class MeasuredColorValue;
}

// Chooses or measures the viewing light, and shows its spectrum.
class LightingParametersView : public QWidget {
    Q_OBJECT

public:
    explicit LightingParametersView(LightingParametersModel* model, QWidget* parent = nullptr,
                                    SpectralType type = eSpectralAmbient);
    // Defined in the source file, where the types behind the unique_ptrs are complete.
    ~LightingParametersView() override;

signals:
    void sgMeasurementInProgress(bool inProgress);
    void sgRebuildAssetView(eWorkflowType type);
    void sgUpdateWhitePointValues(); // the light has changed
    // A short badge, empty for D50.
    void sgUpdateMetaInfo(const QString& light);

public slots:
    void onWorkflowBegun();
    void onSetLightingParametersTitleString(const QString& title);

    // --- Files
    void onIccProfileDropped(const QString& path);
    // Takes measured lights in .cxf files too.
    void onLightingParametersDropped(const QString& path);
    void onLoadInLightingParametersPage(const QString& path);
    void onImportButtonPressed(eWorkflowStep step);
    void onSaveButtonPressed(eWorkflowStep step);

    // --- The end of measuring
    void onSavedMeasurements(const QString& file, bool);
    // Does nothing when no measurement is under way.
    void onDone();

protected:
    void hideEvent(QHideEvent* event) override;

private slots:
    // These are connected by their names when the form is set up.
    void on_cbIlluminantType_activated(int);
    void on_cbCieIlluminant_activated(int);
    void on_tssDaylight_dataChanged(float kelvin);
    void on_cbSavedMeasurements_activated(int);

private:
    void refresh();
    void showSpectrum();
    void startMeasuring();
    void keepMeasurement(const YKCT::MeasuredColorValue& light);
    void loadSavedMeasurement(const QString& name);
    bool finishLoading(bool isLoaded, const QString& path);

    const std::unique_ptr<Ui::LightingParametersForm> ui;
    LightingParametersModel* const _model;
    // Owned by its Qt parent.
    SpectralCurvePlot* const _plot;
    const std::unique_ptr<DisplayPatchMeasureDelegate> _request;
    // Set only while measuring, and cleared by itself if the widget is deleted elsewhere.
    QPointer<DeviceDisplayMeasurementBase> _measurement;
};

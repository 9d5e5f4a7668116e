#pragma once

#include "colour/Patch.h"
#include "vocabulary/WorkflowEnums.h"

#include <QObject>
#include <QVector>

#include <memory>

class DisplayMeasurementInfo;
class DisplayProfileOptionsInfo;
struct _YKColor;
namespace YKCT {
class XYZColorValue;
}

// The measurements of a display, in files and for the other pages.
class DisplayMeasurementModel : public QObject {
    Q_OBJECT

public:
    DisplayMeasurementModel(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements);
    ~DisplayMeasurementModel() override;

    static QString defaultTitle() { return tr("Default Measurement"); } // of measurements that come from no file

    DisplayProfileOptionsInfo& options() const { return _options; }
    DisplayMeasurementInfo& measurements() const { return _measurements; }

    bool isMeasured() const; // everything that a profile needs
    bool saveMeasurementsToFile(const QString& path);
    // After false the former measurements are still there.
    bool loadMeasurements(const QString& path);
    bool loadMeasurementsFromProfile(const QString& path);

    // A run takes the place of what was measured as soon as it changes the display or measures a patch. Given up before
    // that, it leaves everything as it was.
    void keepFormer();
    bool dropFormer();    // whether anything was measured
    bool putBackFormer(); // false when it has been dropped

    void afterLoading(); // of measurements, alone or with a whole workflow
    void updateViewAndData(const QString& title);
    void announceMeasured(); // after a run

    // White and the primaries, measured before a monitor's uniformity is corrected: RGB and XYZ. The colours belong to
    // the model, until the next call.
    bool getUniformityPrimaryMeasurements(QVector<_YKColor*>& targets, QVector<_YKColor*>& measured);

signals:
    void sgAnimateUpdate(eWorkflowStep step);
    void sgDisplayMeasurementsUpdated(const QString& name);
    void sgUpdateView();
    void sgUpdateIndependentTitleString(const QString& title);

private:
    struct Former;

    bool takeLoaded(const QString& path);
    void findDisplay(); // that was measured
    void noteSetting(); // of the display
    bool isAsCalibrated(const YKCT::XYZColorValue* white);

    DisplayProfileOptionsInfo& _options;
    DisplayMeasurementInfo& _measurements;
    QList<YKCT::Patch> _uniformityPatches;
    std::unique_ptr<Former> _former;
};

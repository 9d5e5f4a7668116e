#pragma once

#include "engine/GamutChecker.h"
#include "printer/proof/HoleySwatchChart.h"
#include "vocabulary/WorkflowEnums.h"

#include <QObject>

// Proves a printer's profile against the 24-patch reference target: the target's colours as the profile prints them,
// on a page to lay under the target. Failures are logged.
class HoleySwatchModel : public QObject {
    Q_OBJECT

public:
    HoleySwatchModel();

    // A path without a file leaves the former profile active; a file that is no use leaves none.
    bool setActiveProfile(const QString& path);
    const QString& profilePath() const { return _profilePath; }    // empty while none is active
    TestChartColorSpace colorSpace() const { return _colorSpace; } // likewise unset
    QString getProfileColorSpaceName() const;

    int setPatchGamutWarning(bool on); // the number of marked patches; -1 without a profile
    QPixmap getPreviewPixmap(int width, int height) const { return _previewChart.getChartPixmap(width, height); }
    double patchShare() const; // of the page's width

    bool saveTestChart(const QString& path, TestChartImageFileFormat format); // with the profile embedded

signals:
    void sgAnimateUpdate(eWorkflowStep step);

private:
    bool initSpectralPatches();
    std::vector<EngineColor> srgbPatches() const;
    void initLabPatchesWithProfile(const QString& path);
    std::vector<EngineColor> outputPatches(_YKProfile* profile) const;
    int getGamutWarningStyle(_YKColor* lab) const;

    std::vector<EngineColor> _spectralPatches;
    std::vector<EngineColor> _labPatches;
    QString _profilePath;
    TestChartColorSpace _colorSpace = TestChartColorSpace_Unset;
    GamutChecker _gamut;
    HoleySwatchChart _previewChart; // for the screen
    HoleySwatchChart _outputChart;  // in the printer's values
};

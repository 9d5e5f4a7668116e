#pragma once

#include "engine/GamutChecker.h"
#include "foundation/RememberedFile.h"
#include "printer/proof/HoleySwatchChart.h"
#include "vocabulary/WorkflowEnums.h"

#include <QObject>

#include <memory>

// Proves a printer's profile against the 24-patch reference target: the target's colours as the profile prints them,
// on a page to lay under the target. Failures are logged.
class HoleySwatchModel : public QObject {
    Q_OBJECT

public:
    HoleySwatchModel();

    bool setActiveProfile(const QString& path); // a file that is no use leaves the former one active
    // Asked before the charts are shown or printed: the profile may have another name by now, or another content, which
    // they then have, too. False when there is none any more.
    bool followProfile();
    const QString& profilePath() const { return _profile.path(); } // empty while none is active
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
    std::vector<EngineColor> labPatches(const QString& profile) const;
    static std::vector<EngineColor> outputPatches(const std::vector<EngineColor>& labPatches, _YKProfile* profile);
    int getGamutWarningStyle(_YKColor* lab) const;

    std::vector<EngineColor> _spectralPatches;
    std::vector<EngineColor> _labPatches;
    RememberedFile _profile;
    TestChartColorSpace _colorSpace = TestChartColorSpace_Unset;
    GamutChecker _gamut;
    HoleySwatchChart _previewChart;                 // for the screen
    std::unique_ptr<HoleySwatchChart> _outputChart; // in the printer's values; none without a profile
};

#pragma once

#include "records/ProfileEnums.h"
#include "scanner/ScannerIccProfileModel.h"
#include "scanner/ScannerReferenceModel.h"
#include "workflow/WorkFlow.h"

#include <optional>

class TargetImage;

// The pages outlive the workflows, of which each scan has its own.
class ScannerWorkflowPages {
public:
    virtual void workflowBegins(ScannerIccProfileModel& model) = 0; // they empty themselves, and show this model
    virtual void workflowEnds(ScannerIccProfileModel& model) = 0;   // and let go of it

protected:
    ~ScannerWorkflowPages() = default;
};

// From one scan to its profile.
class ScannerProfileWorkflow : public WorkFlow {
    Q_OBJECT

public:
    explicit ScannerProfileWorkflow(eWorkflowType type);
    ~ScannerProfileWorkflow() override;

    IccProfileModel* profileModel() const override { return _profileModel.get(); }
    ScannerReferenceModel& referenceModel() { return _referenceModel; }
    TargetImage* targetImage() const { return _targetImage.get(); } // null before a scan is loaded
    void setTargetImage(std::unique_ptr<TargetImage> image);
    static TargetImage* currentImage(); // null also while another kind of workflow is at work

    // --- Patches: the scanned RGB is their target, the reference's colour their measurement
    const QList<YKCT::Patch>& patches() const { return _patches; }
    const QList<YKCT::Patch>& scannedPatches() const { return _scannedPatches; } // before any reference shaped them
    void setScannedColors(const QList<QColor>& colors);
    void clearTargetColors();
    // Pairs the lists by position and keeps the result. Otherwise tells the user why not, and changes nothing.
    bool setMeasurements(QList<YKCT::Patch> scanned, const QList<YKCT::Patch>& reference);
    void forgetMeasurements();
    void loadLastReferenceFileBasedOnTarget(eScannerTargetType type);
    bool hasTargetColor();
    bool hasMeasuredColor();

    // --- The profile
    bool createScannerProfile(const QString& path, int& status); // on the thread that builds

    // Of the last profile over the target's patches
    struct Statistics {
        double averageDeltaE = 0, averageCmcDeltaE = 0;
        double percentageInGamut = 0;
        double averageGamutDeltaE = 0, averageGamutDeltaECMC = 0;
    };
    const std::optional<Statistics>& statistics() const { return _statistics; }
    // What the last build found wrong with the scan; may be empty. Overexposure alone comes as a warning instead.
    QString showScanResults() const;

    QString profileName; // empty: not chosen yet
    eIccProfileVersion profileVersion = IccProfileVersion_4;

private:
    void initPrivate() override;

    std::unique_ptr<TargetImage> _targetImage;
    QList<YKCT::Patch> _scannedPatches, _patches;
    ScannerReferenceModel _referenceModel{*this};
    std::optional<Statistics> _statistics;
    const char* _advice = nullptr;
    bool _isOverexposed = false;
    // Goes first, and waits for a build that reads the others.
    const std::unique_ptr<ScannerIccProfileModel> _profileModel = std::make_unique<ScannerIccProfileModel>();
};

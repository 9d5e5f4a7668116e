#pragma once

#include "printer/patchsets/PrinterPatchSetModel.h"

#include <functional>

class TestChartWrapper;

// Decides which colours the chart of a printer workflow carries: generated ones (the group Core), those of a picture,
// and spot colours. Every change takes effect at once and lays the chart out again.
class PatchSetModel : public PrinterPatchSetModel {
    Q_OBJECT

public:
    static constexpr int MIN_OPTIMIZATION_PATCHES = 50;

    PatchSetModel(TestChartWrapper* generator, TestChartInfo& chart);

    // While it is set, changed settings aren't announced: the basic workflow makes several before its page appears.
    bool holdUpdates = false;

    // --- What the user has brought, and his readings, are taken away only when he agrees. Whatever changes the patches
    // asks one of these first, and leaves all as it is when the answer is false.
    bool mayChangePatches() const; // others are added, or the order changes
    // Others take their place. Outside of it nothing is generated over brought patches.
    bool replacePatches(const std::function<void()>& change);

    // --- A workflow begins
    void initiateWorkflow(bool reset);
    void initializeDefaultData();
    void resetTestChart(); // but for its colour space and type

    // --- Generated patches. In the linearization workflow their "number" is that of the steps of each ramp.
    int getMinNumberOfPatchesSupported() const;
    void setNumberOfPatches(int count);
    int getNumberOfCorePatches() const;
    int getNumberOfTotalPatches() const;
    int getNumberOfPages() const;
    void clearCorePatches();
    int getDarkLightRatio() const { return chart().darkLightRatio; }
    void setDarkLightRatio(int ratio);
    int getInkLimit() const { return chart().getInkLimit(); }
    void setInkLimit(int limit);
    bool isScramblePatches() const { return chart().getScramblePatches(); }
    void setScramblePatches(bool scramble);
    static TestChartColorSpace getColorSpaceForTestChartType(TestChartType type); // none for ramps
    QList<YKCT::Patch>& getPatchCollection(const QString& group) { return chart().getPatchCollection(group); }
    bool hasMeasuredColor() const { return chart().hasMeasuredColor(); }

    // --- The measured ramps that patches are spread along; a file's name without its suffix, or "None"
    QString getLinearMeasurement();                // finds it again after its file was renamed
    bool isLinearMeasurement(const QString& name); // the present one, which wasn't made anew since
    void setLinearMeasurement(const QString& name);
    void setLinearMeasurementFullPath(const QString& path);

    // --- The profile that is to be optimised
    QString getOptimizeProfile() const { return chart().getOptimizeProfile(); }
    bool isOptimizeProfileLoaded() const;
    void followOptimizeProfile(); // one that was made anew gets a chart of its own, unless somebody has the former one
    bool setOptimizeProfile(const QString& path, bool updateSpots); // an empty path takes it away and answers false
    bool recallOptimizeProfile(); // a document was read, which may name another; false where none is there that suits
    bool updatePatchSetWithProfile(const QString& path); // and makes generated patches anew for it

    // --- Colours of a picture, as that profile prints them
    bool createTestChartFromImage(const QString& path, int count, bool notify);
    void setNumberImagePatchesToExtract(int count);
    int getNumberImagePatchesToExtract() const;
    int getNumberOfImagePatches() const { return chart().getNumberImageExtractPatches(); }
    const RememberedFile& image() const { return chart().image; } // as it was when they were taken
    QString getImageFilePath() const { return image().path(); }
    bool isImageLoaded() const; // finds it again after it was renamed
    void clearImagePatches();

    // --- Spot colours, likewise
    bool appendSpotColors(const QVector<_YKColor*>& colors);
    bool appendTestChartFromFile(const QString& path);
    int getNumberOfSpotPatches() const { return chart().getNumberOfSpotColorPatches(); }
    SpotColorCorrectionSize getAmountOfColorCorrectionPatches() const;
    void setAmountOfColorCorrectionPatches(SpotColorCorrectionSize size);
    void clearSpotColorPatches();

    // --- Patches from elsewhere aren't the generator's to change
    bool isWriteProtected() const { return chart().isWriteProtected(); }
    bool isWriteProtectionLocked() const { return chart().isWriteProtectionLocked(); }
    void setWriteProtected(bool protect);

    // --- Files. Patches of another colour space than the workflow's are refused.
    bool loadPatchSetFile(const QString& path);
    bool loadTestChartInfoFromProfile(const QString& path) override;
    bool deSerializeAndUpdate(const QString& document, const QString& title) override;

public slots:
    void onTestChartInfoUpdated(); // another page has loaded a chart
    void onWorkflowLoaded() { updateCMYKPlusN(); }
    void onOptimizeProfileLoaded() { recallOptimizeProfile(); }
    // False while a workflow's file is being applied, whose patches are to stay.
    void onInitializePatches(bool initialize) { _initializePatches = initialize; }

signals:
    void sgWorkFlowTypeChanged();
    void sgUpdateColorPatchesView(); // other patches; the settings are those that the page has made
    void sgUpdateColorGroupsView(bool showSpotColors, bool showImageColors);
    void sgUpdateWriteProtection(bool lockWriteProtection, bool writeProtected);
    void sgGenerateTestChartPixmap(); // a file was loaded
    void sgReadingsKept();            // though the profile to optimise was chosen anew, and their light may not be its

private:
    void initTestChartDefaults();
    void initNumberOfPatches(int count);
    int generatePatchSetChart(); // the number of patches on the chart
    void layOutForCgats(TestChartInfo& copy, bool withPlaces) const override;

    void storeCount(int count);
    void regenerate();
    void generateCorePatches();
    int finishChart();
    QString nameForOptimization() const;
    void reorderCorePatches(bool scramble);
    bool mayGoOnWithout(const QString& lost) const;
    void dropFormerReadings();
    void layOutAndTell();
    void showLoaded();
    QString linearizationPath(const QString& name) const;
    bool checkLinearizationFileIsValid(const QString& name) const;
    void followLinearization();
    bool extractImageColors(const QString& path, int count);

    bool loadCgatsFile(const QString& path);
    bool loadDocumentFile(const QString& path);
    bool adopt(TestChartInfo& loaded);

    TestChartWrapper* const _generator;
    bool _initializePatches = true;
    bool _isReplacing = false;
    int _requestedCount = 0; // the chart only knows how many it got
};

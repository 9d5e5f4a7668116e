#pragma once

#include "vocabulary/ColorTypes.h"
#include "vocabulary/WorkflowEnums.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QMap>
#include <QStringList>

enum eScannerTargetType : int;

// Profiles to keep when a folder is searched.
enum FilterDeviceClass : int {
    FilterDeviceClass_Display = 0,
    FilterDeviceClass_Printer = 1,
    FilterDeviceClass_All = 2,
};

// Where the files of the workflows live: a folder for every kind, for most kinds one in each printer colour space.
// Every folder handed out is there, if it can be made, and ends in a separator.
class WorkspaceUtilities {
    Q_DECLARE_TR_FUNCTIONS(WorkspaceUtilities)

public:
    static constexpr QLatin1String PREVIEW_IMAGES_FOLDER_NAME{"preview-images"};
    static constexpr QLatin1String ILLEGAL_CHARACTERS{"<>:|\"/\\?*"};

    // --- Files of printer workflows
    static QString getPatchSetPath(TestChartColorSpace s) { return constructPath(s, "PatchSets"); }
    static QString getOptPatchSetPath(TestChartColorSpace s) { return constructPath(s, "OptimizationPatchSets"); }
    static QString getLinearizationPatchSetPath(TestChartColorSpace s) {
        return constructPath(s, "LinearizationPatchSets");
    }
    static QString getControlPatchSetPath(TestChartColorSpace s) { return constructPath(s, "ControlPatches"); }
    static QString getTestChartPath(TestChartColorSpace s) { return constructPath(s, "TestCharts"); }
    static QString getOptTestChartPath(TestChartColorSpace s) { return constructPath(s, "OptimizationTestCharts"); }
    static QString getLinearizationTestChartPath(TestChartColorSpace s) {
        return constructPath(s, "LinearizationTestCharts");
    }
    static QString getWedgeLayoutPath(TestChartColorSpace s) { return constructPath(s, "WedgeLayouts"); }
    static QString getMeasurementPath(TestChartColorSpace s) { return constructPath(s, "Measurements"); }
    static QString getOptMeasurementPath(TestChartColorSpace s) { return constructPath(s, "OptimizationMeasurements"); }
    static QString getQAMeasurementPath(TestChartColorSpace s) { return constructPath(s, "QAMeasurements"); }
    static QString getLinearizationMeasurementPath(TestChartColorSpace s) {
        return constructPath(s, "LinearizationMeasurements");
    }
    static QString getLinearizationResultsPath(TestChartColorSpace s) {
        return constructPath(s, "LinearizationResults");
    }
    static QString getReferenceMeasurementPath(TestChartColorSpace s) {
        return constructPath(s, "ReferenceMeasurements");
    }
    static QString getProfileSettingsPath(TestChartColorSpace s) { return constructPath(s, "ProfileSettings"); }
    static QString getOBCParametersPath(TestChartColorSpace s) { return constructPath(s, "OBCParameters"); }
    static QString getQAReportPath(TestChartColorSpace s) { return constructPath(s, "QAReports"); }
    static QString getPrinterQAWorkflowPath(TestChartColorSpace s) { return constructPath(s, "PrinterQAWorkflows"); }
    static QString getMeasureChartMeasurementPath(TestChartColorSpace s) {
        return constructPath(s, "MeasureChartMeasurements");
    }
    static QString getMeasureChartWorkflowPath(TestChartColorSpace s) {
        return constructPath(s, "MeasureChartWorkflows");
    }
    static QString getMeasureReferenceMeasurementPath(TestChartColorSpace s) {
        return constructPath(s, "MeasureReferenceMeasurements");
    }
    static QString getMeasureReferenceWorkflowPath(TestChartColorSpace s) {
        return constructPath(s, "MeasureReferenceWorkflows");
    }

    // Empty for a workflow that isn't a printer's.
    static QString getPrinterWorkflowPath(eWorkflowType type, TestChartColorSpace space);
    // The folder that has a workflow of that name; empty for none.
    static QString getPrinterWorkflowPath(const QString& fileName);

    // --- Files of all other workflows
    static QString getLightingParametersPath() { return commonPath("LightingParameters"); }
    static QString getDataAnalysisWorkflowPath() { return commonPath("DataAnalysisWorkflows"); }
    static QString getDisplayWorkflowPath() { return commonPath("DisplayWorkflows"); }
    static QString getDisplayProfileOptionsPath() { return commonPath("DisplayProfileOptions"); }
    static QString getDisplayProfileSettingsPath() { return commonPath("DisplayProfileSettings"); }
    static QString getDisplayPatchSetPath() { return commonPath("DisplayPatchSets"); }
    static QString getDisplayMeasurementsPath() { return commonPath("DisplayMeasurements"); }
    static QString getDisplayQAWorkflowPath() { return commonPath("DisplayQAWorkflows"); }
    static QString getDisplayQAReferenceMeasurementPath() { return commonPath("DisplayQAReferenceMeasurements"); }
    static QString getDisplayQATrendingPath() { return commonPath("DisplayQATrending"); }
    static QString getDisplayUniformityMeasurementsPath() { return commonPath("DisplayUniformityMeasurements"); }
    static QString getDisplayUniformityMeasurementsPath(int gridSize);
    static QString getDisplayCalibrationPath() { return commonPath("Calibrations"); }
    static QString getProjectorWorkflowPath() { return commonPath("ProjectorWorkflows"); }
    static QString getProjectorProfileOptionsPath() { return commonPath("ProjectorProfileOptions"); }
    static QString getProjectorProfileSettingsPath() { return commonPath("ProjectorProfileSettings"); }
    static QString getProjectorMeasurementsPath() { return commonPath("ProjectorMeasurements"); }
    static QString getDeviceLinkProfileWorkflowPath() { return commonPath("DeviceLinkProfilingWorkflows"); }
    static QString getDeviceLinkProfileSettingsPath() { return commonPath("DeviceLinkProfileSettings"); }

    // A colour space that charts don't have stands for the application's data folder itself.
    static QString constructPath(TestChartColorSpace space, const QString& folder);

    // --- The reference files of scanner targets; only the base folder is made.
    static QString getScannerReferenceFilesPath() { return commonPath("ScannerReferenceFiles"); }
    static QString getScannerReferenceFilesPath(eScannerTargetType type);
    static QString getScannerReferenceFilesExtension(eScannerTargetType type); // patterns of a file dialog

    // --- Folders that the firm's products share
    static QString getAmbientMeasurementsPath() { return constructAmbientFolder("AmbientMeasurements/Sondor"); }
    static QString getLucernAmbientMeasurementsPath() { return constructAmbientFolder("AmbientMeasurements/Lucern"); }
    static QString constructAmbientFolder(const QString& relative);

    static QString getSpotColorsFolder(); // made once, when the program starts
    static void constructSpotColorsFolder();
    static QString getSecFilePath(); // the application's data folder

    // --- What belongs to the program
    static QString getApplicationPath();
    static bool setApplicationVersion();
    static QString getPreviewImagesPath();
    static QStringList getPreviewImagesList();

    // --- Names of files
    static bool isLegalFileName(const QString& name, QString& message); // the message says which characters aren't
    static QString removeIllegalCharFromFileName(const QString& name);
    static QString completeNativePath(const QFileInfo& file); // without links; empty for a file that isn't there
    // As a list shows files: those of one name with where they lie.
    static QStringList distinctNames(const QStringList& paths);
    static QString getProfileExtension() { return QStringLiteral(".icc"); }
    static bool hasProfileExtension(const QString& fileName);

    // --- Profiles
    static QString getProfilePath(bool user);
    static QString getSystemProfilePath() { return getProfilePath(false); }
    static QString getUserProfilePath() { return getProfilePath(true); }
    // What kind of profile a workflow makes.
    static ProfileDeviceType getProfileDeviceType(eWorkflowType type, TestChartColorSpace space);

    // Adds the folder's profiles of these kinds, in the order of their names, and answers how many there are then.
    // "Own" are those that the application made, and for papers with brighteners only those made for such.
    static int getProfileNames(const QString& folder, const QList<ProfileDeviceType>& types,
                               QMap<QString, QFileInfo>& profiles, bool onlyOwn, bool recurse);
    // The paths of those that are installed, and of all in the folders that the user has added, whoever made them.
    static QStringList getProfilePaths(const QList<ProfileDeviceType>& types, bool onlyOwn = true);
    // The same for all own profiles, by colour space.
    static int getProfilesByColorSpace(const QString& folder, QMultiMap<TestChartColorSpace, QFileInfo>& profiles,
                                       FilterDeviceClass filter, bool recurse);

    // The folder among those of all colour spaces that has such a file for that step; the last one when none has.
    static QString findFileByColorSpace(const QString& fileName, eWorkflowType type, eWorkflowStep step);

    // Offers to keep a file from elsewhere in that folder, which then becomes the path there. True when there is a file
    // of that name afterwards. Profiles go into the user's own folder where nothing may be written into that one.
    static bool promptCopyExternalFileToAssets(QString& folder, const QString& file);

private:
    static bool copyToAssets(const QString& file, const QString& copy);
    static QString commonPath(const QString& folder) { return constructPath(TestChartColorSpace_Unset, folder); }
};

/*
 * Builds the folder paths under which the workflows keep their files, creating most of those
 * folders as they are asked for, and searches folders for colour profiles and workflow files.
 * Fixed tables tie colour spaces and scanner targets to folder names, and nearly every path starts
 * from the application data folder. Profile searches share one walk of the disk, then ask the SDK
 * wrapper for each profile's kind and maker. Nothing is cached between calls, but the active
 * workflow, a global, narrows what a profile search returns. Copying an outside file into the
 * assets asks the user first and announces success through SavedFiles.
 */
#include "workflow/WorkspaceUtilities.h"

#include "engine/RefraxSDKWrapper.h"
#include "files/ProfileFileUtility.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/SavedFiles.h"
#include "foundation/WorkflowSettings.h"
#include "records/ChartEnums.h"
#include "vocabulary/ActiveWorkflow.h"
#include "workflow/StringsFactory.h"
#include "workflow/WorkFlow.h"

#include <QDir>
#include <QSet>
#include <algorithm>
#include <utility>

namespace {

// A space without an entry has no folder of its own, and its lookup gives an empty string.
// Membership also decides in getProfileDeviceType whether a space may be used as an index, and the
// sorted keys set the search order of findFileByColorSpace.
const QMap<TestChartColorSpace, QString>& colorSpaceFolders() {
    static const QMap<TestChartColorSpace, QString> folders{
        {TestChartColorSpace_RGB, QStringLiteral("ColorSpaceRGB")},
        {TestChartColorSpace_CMYK, QStringLiteral("ColorSpaceCMYK")},
        {TestChartColorSpace_CMYKPlus1, QStringLiteral("ColorSpaceCMYK+1")},
        {TestChartColorSpace_CMYKPlus2, QStringLiteral("ColorSpaceCMYK+2")},
        {TestChartColorSpace_CMYKPlus3, QStringLiteral("ColorSpaceCMYK+3")},
        {TestChartColorSpace_CMYKPlus4, QStringLiteral("ColorSpaceCMYK+4")},
    };
    return folders;
}

// The folder is relative to the scanner reference folder. The patterns are separated by two
// semicolons, as Qt's file dialogs expect.
struct ScannerTarget {
    const char* folder;
    const char* patterns;
};
// A type without an entry yields a ScannerTarget with two null pointers, from which the callers
// get the bare base folder and an empty pattern.
const QMap<eScannerTargetType, ScannerTarget>& scannerTargets() {
    static const QMap<eScannerTargetType, ScannerTarget> targets{
        {ScannerTargetType_Swatchbay24, {"Swatchbay 24", "*.txt"}},
        {ScannerTargetType_SwatchbaySG, {"Swatchbay SG", "*.txt"}},
        {ScannerTargetType_CorvaneReflective, {"Vessano_Reflective", "*VSNR*.txt;;*VSNR*.mrf;;*.txt"}},
        {ScannerTargetType_CorvaneTransmissive, {"Vessano_Transmissive", "*VSNT*.txt"}},
        {ScannerTargetType_KodakReflective, {"Kodak_Reflective", "*.Q60"}},
        {ScannerTargetType_KodakTransmissive, {"Kodak_4x5_Transmissive", "*E1*.Q60"}},
        {ScannerTargetType_Kodak35mmTransmissive, {"Kodak_35mm_Transmissive", "*E3*.Q60"}},
        {ScannerTargetType_HarloVennReflective, {"HarloVenn_Reflective", "*.IT8;;*.txt"}},
        {ScannerTargetType_HarloVenn4x5Transmissive, {"HarloVenn_4x5_Transmissive", "*.IT8;;*.txt"}},
        {ScannerTargetType_HarloVenn35mmTransmissive, {"HarloVenn_35mm_Transmissive", "*.IT8;;*.txt"}},
        {ScannerTargetType_LaserSoftReflective, {"LaserSoft_Reflective", "*.txt"}},
        {ScannerTargetType_LaserSoft4x5Transmissive, {"LaserSoft_4x5_Transmissive", "*.txt"}},
        {ScannerTargetType_LaserSoft35mmTransmissive, {"LaserSoft_35mm_Transmissive", "*.txt"}},
        {ScannerTargetType_QuintColorReflective, {"QuintColor_HCT_Reflective", "*.*;;*.txt"}},
        {ScannerTargetType_QuintColorTransmissive, {"QuintColor_4x5_Transmissive", "*.*;;*.txt"}},
        {ScannerTargetType_QuintColor35mmTransmissive, {"QuintColor_35mm_Transmissive", "*.*;;*.txt"}},
    };
    return targets;
}

// Hands the path back whether or not the folder could be created, so a caller that is about to
// write must still expect failure.
QString made(const QString& folder) {
    FileUtility::getInstance()->createDirIfDoesNotExist(folder);
    return folder;
}

// The profiles in a folder, without links in their paths.
QStringList profilesIn(const QString& folder, bool recurse) {
    // Walks breadth first with a queue instead of recursion. The start is made canonical as well,
    // so that a link back to it is recognised by the same spelling.
    QStringList profiles;
    QStringList waiting{QDir(folder).canonicalPath()};
    QSet<QString> walked; // a link may lead back to a folder above
    while (!waiting.isEmpty()) {
        const QString path = waiting.takeFirst();
        // The canonical path of a missing folder is empty. Skipping it matters, because an empty
        // QDir means the working directory, which would be searched instead.
        if (path.isEmpty() || walked.contains(path))
            continue;
        walked.insert(path);
        // AllDirs lists folders whatever their names. With plain Dirs the two name patterns would
        // apply to folders too, and the walk would hardly ever descend.
        const QFileInfoList entries = QDir(path).entryInfoList({QStringLiteral("*.icc"), QStringLiteral("*.icm")},
                                                               QDir::Files | QDir::AllDirs | QDir::NoDotAndDotDot);
        for (const QFileInfo& entry : entries) {
            if (!entry.isDir())
                profiles.append(WorkspaceUtilities::completeNativePath(entry));
            else if (recurse)
                waiting.append(entry.canonicalFilePath());
        }
    }
    return profiles;
}

// Restricts profiles only while the active workflow is the OBC one; in any other workflow each
// profile passes without the SDK being asked.
bool fitsPapersAtWork(const QString& profile) {
    return ActiveWorkflow::type != WorkflowType_PrinterProfileOBC || RefraxSDKWrapper::isOBCProfile(profile);
}

// By the colour space that they print in.
constexpr ProfileDeviceType PrinterProfiles[] = {
    ProfileDeviceType_PrinterRGB,       ProfileDeviceType_PrinterCMYK,      ProfileDeviceType_PrinterCMYKPlus1,
    ProfileDeviceType_PrinterCMYKPlus2, ProfileDeviceType_PrinterCMYKPlus3, ProfileDeviceType_PrinterCMYKPlus4,
};

// The position in PrinterProfiles is taken as the value of the colour space: PrinterCMYK stands at
// index 1 and becomes the space with value 1. The array must therefore keep the order of the enum,
// on which getProfileDeviceType relies in the other direction. Device links and other kinds give
// Unset.
TestChartColorSpace colorSpaceOf(int deviceType) {
    if (deviceType == ProfileDeviceType_Display || deviceType == ProfileDeviceType_Scanner)
        return TestChartColorSpace_RGB;
    const auto* const found = std::find(std::begin(PrinterProfiles), std::end(PrinterProfiles), deviceType);
    return found == std::end(PrinterProfiles) ? TestChartColorSpace_Unset
                                              : TestChartColorSpace(found - PrinterProfiles);
}

// Also where one of the two is reached by a link, as many a home folder is. Nothing is below a folder that isn't there.
bool isBelow(const QString& file, const QString& folder) {
    // The added slash keeps neighbours apart: "/p/Profiles2/" doesn't start with "/p/Profiles/". A
    // file directly in the folder counts as below it. Without the test for existence, a missing
    // folder would shrink to "/", with which every absolute Unix path starts.
    const auto real = [](const QString& path) { return QFileInfo(path).canonicalFilePath() + '/'; };
    return QFileInfo::exists(folder) && real(QFileInfo(file).path()).startsWith(real(folder));
}

// Printers are recognised by exclusion, so a device link would pass as one. The caller has dropped
// those by then, since they have no colour space.
bool passes(FilterDeviceClass filter, int deviceType) {
    switch (filter) {
    case FilterDeviceClass_Display:
        return deviceType == ProfileDeviceType_Display;
    case FilterDeviceClass_Printer:
        return deviceType != ProfileDeviceType_Display && deviceType != ProfileDeviceType_Scanner;
    default:
        return true;
    }
}

} // namespace

// --- Folders

QString WorkspaceUtilities::constructPath(TestChartColorSpace space, const QString& folder) {
    // No separator is put after the data path, which has to bring its own. CMYK with "TestCharts"
    // adds "ColorSpaceCMYK/TestCharts/", while Unset adds only "TestCharts/". Merely asking for a
    // path creates the folder.
    QString path = FileUtility::getInstance()->getApplicationDataPath();
    if (const QString ofSpace = colorSpaceFolders().value(space); !ofSpace.isEmpty())
        path += ofSpace + '/';
    return made(path + folder + '/');
}

// The easy and the pro workflow share one folder. For other types the error is logged and no
// folder is created.
QString WorkspaceUtilities::getPrinterWorkflowPath(eWorkflowType type, TestChartColorSpace space) {
    switch (type) {
    case WorkflowType_PrinterProfileEasy:
    case WorkflowType_PrinterProfilePro:
        return constructPath(space, "PrinterProfileWorkflows");
    case WorkflowType_PrinterProfileOptimization:
        return constructPath(space, "PrinterProfileOptimizationWorkflows");
    case WorkflowType_PrinterProfileOBC:
        return constructPath(space, "PrinterProfileOBCWorkflows");
    case WorkflowType_PrinterProfileLinearization:
        return constructPath(space, "PrinterProfileLinearizationWorkflows");
    case WorkflowType_PrinterQA:
        return getPrinterQAWorkflowPath(space);
    default:
        Logger::general().error(sourceLocation(), QStringLiteral("Undefined printer workflow type %1 used.").arg(type));
        return {};
    }
}

// The first hit wins, so where two types have a workflow of the same name, the earlier in this
// list is answered. Each folder that is looked into is created on the way.
QString WorkspaceUtilities::getPrinterWorkflowPath(const QString& fileName) {
    for (const eWorkflowType type : {WorkflowType_PrinterProfilePro, WorkflowType_PrinterProfileOptimization,
                                     WorkflowType_PrinterProfileOBC, WorkflowType_PrinterProfileLinearization}) {
        for (const TestChartColorSpace space : {TestChartColorSpace_RGB, TestChartColorSpace_Unset}) {
            const QString folder = getPrinterWorkflowPath(type, space);
            if (QFile::exists(folder + fileName))
                return folder;
        }
    }
    return {};
}

// One arg() call replaces both markers, so a grid size of 5 gives "5_5/". The parent folder is
// created first, by the overload without a parameter.
QString WorkspaceUtilities::getDisplayUniformityMeasurementsPath(int gridSize) {
    return made(getDisplayUniformityMeasurementsPath() + QStringLiteral("%1_%1/").arg(gridSize));
}

// The result has no separator at its end, so whoever appends a file name must add one.
QString WorkspaceUtilities::getScannerReferenceFilesPath(eScannerTargetType type) {
    return getScannerReferenceFilesPath() + scannerTargets().value(type).folder;
}

QString WorkspaceUtilities::getScannerReferenceFilesExtension(eScannerTargetType type) {
    return scannerTargets().value(type).patterns;
}

QString WorkspaceUtilities::constructAmbientFolder(const QString& relative) {
    return made(FileUtility::getInstance()->getCorvaneDataPath() + relative + '/');
}

QString WorkspaceUtilities::getSpotColorsFolder() {
    return getSecFilePath() + QStringLiteral("SpotColors/");
}

void WorkspaceUtilities::constructSpotColorsFolder() {
    made(getSpotColorsFolder());
}

QString WorkspaceUtilities::getSecFilePath() {
    return FileUtility::getInstance()->getApplicationDataPath();
}

// --- The program

QString WorkspaceUtilities::getApplicationPath() {
    return QCoreApplication::applicationDirPath();
}

bool WorkspaceUtilities::setApplicationVersion() {
    QCoreApplication::setApplicationVersion(QStringLiteral(TW_VERSION));
    return true;
}

// An empty result means that the folder isn't there; it is looked for beside the executable and
// not created.
QString WorkspaceUtilities::getPreviewImagesPath() {
    const QString folder = getApplicationPath() + '/' + PREVIEW_IMAGES_FOLDER_NAME;
    return QDir(folder).exists() ? folder : QString();
}

QStringList WorkspaceUtilities::getPreviewImagesList() {
    const QString folder = getPreviewImagesPath();
    // The test is needed because QDir takes an empty path for the working directory, whose files
    // would be listed as previews.
    return folder.isEmpty() ? QStringList() : QDir(folder).entryList(QDir::Files);
}

// --- Names of files

bool WorkspaceUtilities::isLegalFileName(const QString& name, QString& message) {
    // The message is filled in before anything is checked, so it holds text even for a legal name.
    // Only the returned value tells whether there is an objection.
    message = tr("Filename contains one or more of the following illegal characters: %1").arg(ILLEGAL_CHARACTERS);
    if (removeIllegalCharFromFileName(name) != name)
        return false;
    const QString objection = name.isEmpty() ? QString() : FileUtility::objectionTo(name); // an empty one is replaced
    if (!objection.isEmpty())
        message = objection;
    return objection.isEmpty();
}

QString WorkspaceUtilities::removeIllegalCharFromFileName(const QString& name) {
    return FileUtility::removeIllegalCharFromFileName(name);
}

QString WorkspaceUtilities::completeNativePath(const QFileInfo& file) {
    return QDir::toNativeSeparators(file.canonicalFilePath());
}

QStringList WorkspaceUtilities::distinctNames(const QStringList& paths) {
    // First gathers, for each file name, all folders in which it occurs, since the part to show
    // depends on all of them together.
    QMap<QString, QStringList> places;
    for (const QString& path : paths)
        places[QFileInfo(path).fileName()] += QFileInfo(path).path() + '/';
    QStringList names;
    for (const QString& path : paths) {
        const QString name = QFileInfo(path).fileName(), place = QFileInfo(path).path() + '/';
        // In sorted order, whatever the smallest and the largest string share at their start is
        // shared by all between them, so comparing these two is enough. The list is never empty
        // here, because each name was entered above.
        const auto [first, last] = std::ranges::minmax(places[name]);
        const auto differing = std::ranges::mismatch(first, last).in1 - first.begin();
        // Steps back to the last slash before the difference, so that whole folder names are
        // shown. For "/a/x1/" and "/a/x2/" the difference is at 4, the slash at 2 and common is 3,
        // which leaves "x1/" and "x2/". A name with a single place differs only at its end, so
        // nothing is left and it is shown bare.
        const qsizetype common = first.lastIndexOf('/', differing - 1) + 1;
        // With only the root in common, as for "/x/" and "/y/", common is 1 and the full path is
        // shown, "/x" rather than "x".
        const QString own = common > 1 ? place.mid(common) : place;
        names += own.isEmpty() ? name : QStringLiteral("%1 (%2)").arg(name, own.chopped(1));
    }
    return names;
}

bool WorkspaceUtilities::hasProfileExtension(const QString& fileName) {
    return fileName.endsWith(QLatin1String(".icc"), Qt::CaseInsensitive) ||
           fileName.endsWith(QLatin1String(".icm"), Qt::CaseInsensitive);
}

// --- Profiles

QString WorkspaceUtilities::getProfilePath(bool user) {
    return ProfileFileUtility::getProfileBasePath(user);
}

ProfileDeviceType WorkspaceUtilities::getProfileDeviceType(eWorkflowType type, TestChartColorSpace space) {
    switch (type) {
    case WorkflowType_DisplayProfile:
    case WorkflowType_ProjectorProfile:
    case WorkflowType_DisplayProfileEasy:
    case WorkflowType_ProjectorProfileEasy:
    case WorkflowType_DisplayQA:
    case WorkflowType_ProjectorQA:
        return ProfileDeviceType_Display;
    case WorkflowType_PrinterProfileEasy:
    case WorkflowType_TrellanCalibration:
    case WorkflowType_PindlePostScriptPrinter:
    case WorkflowType_PindlePrinter:
    case WorkflowType_PrinterProfilePro:
    case WorkflowType_PrinterProfileOptimization:
    case WorkflowType_PrinterProfileOBC:
    case WorkflowType_PrinterProfileLinearization:
    case WorkflowType_PrinterQA:
    case WorkflowType_SwatchbayProof:
    case WorkflowType_DataAnalysis:
    case WorkflowType_LightingTool:
    case WorkflowType_PatchSetEditor:
        // The lookup guards the index: a space such as Unset has no element in PrinterProfiles.
        // For the workflows listed here the answer depends on the space alone.
        return colorSpaceFolders().contains(space) ? PrinterProfiles[space] : ProfileDeviceType_None;
    case WorkflowType_DeviceLinkProfile:
        return ProfileDeviceType_DeviceLink;
    default:
        return ProfileDeviceType_None;
    }
}

// Adds to what the map already holds, so several folders can be collected by repeated calls. The
// returned count is the size of the whole map, not the number added.
int WorkspaceUtilities::getProfileNames(const QString& folder, const QList<ProfileDeviceType>& types,
                                        QMap<QString, QFileInfo>& profiles, bool onlyOwn, bool recurse) {
    // The kinds are combined as bits, and one test against the sum replaces a search through the
    // list. If no kind is asked for, the folder isn't walked at all.
    int wanted = ProfileDeviceType_None;
    for (const ProfileDeviceType type : types)
        wanted |= type;
    if (wanted == ProfileDeviceType_None)
        return profiles.size();

    for (const QString& profile : profilesIn(folder, recurse)) {
        const int deviceType = RefraxSDKWrapper::getProfileDeviceType(profile);
        if (!(deviceType & wanted))
            continue;
        // Device links count as own whoever made them. The maker is looked up only when the two
        // cheaper tests haven't settled it.
        const bool isOwn = deviceType == ProfileDeviceType_DeviceLink || !onlyOwn ||
                           RefraxSDKWrapper::isProfileCreatedByChromaforge(profile);
        // The key sorts by name without regard to case. The path behind it keeps profiles of equal
        // name apart, while the same file met twice takes one entry. A line feed sorts before a
        // space, so "a" comes ahead of "a b".
        if (isOwn && (!onlyOwn || fitsPapersAtWork(profile)))
            profiles[QFileInfo(profile).completeBaseName().toLower() + '\n' + profile] = QFileInfo(profile);
    }
    return profiles.size();
}

QStringList WorkspaceUtilities::getProfilePaths(const QList<ProfileDeviceType>& types, bool onlyOwn) {
    // These two are searched with their subfolders, under the caller's choice of onlyOwn.
    const QStringList installed{getUserProfilePath(), getSystemProfilePath()};
    QMap<QString, QFileInfo> profiles;
    for (const QString& folder : installed)
        getProfileNames(folder, types, profiles, onlyOwn, true);
    for (const QString& folder : WorkflowSettings::getInstance()->getHotFolder()) {
        // A folder inside an installed one has already been walked and is left out. The slash is
        // added because cleanPath removes it, and a folder equal to an installed path that ends in
        // one would no longer match.
        const auto holds = [path = QDir::cleanPath(folder) + '/'](const QString& other) {
            return path.startsWith(other);
        };
        if (folder != StringsFactory::getInstance()->noneString && std::ranges::none_of(installed, holds))
            getProfileNames(folder, types, profiles, false, false);
    }
    QStringList paths;
    for (const QFileInfo& profile : std::as_const(profiles))
        paths += profile.filePath();
    return paths;
}

// Display and scanner profiles are filed under RGB together with RGB printers, unless the filter
// separates them. Device links never appear, not even with FilterDeviceClass_All, as they have no
// colour space. The count includes what the map held before.
int WorkspaceUtilities::getProfilesByColorSpace(const QString& folder,
                                                QMultiMap<TestChartColorSpace, QFileInfo>& profiles,
                                                FilterDeviceClass filter, bool recurse) {
    for (const QString& profile : profilesIn(folder, recurse)) {
        const int deviceType = RefraxSDKWrapper::getProfileDeviceType(profile);
        const TestChartColorSpace space = colorSpaceOf(deviceType);
        if (space != TestChartColorSpace_Unset && passes(filter, deviceType) &&
            RefraxSDKWrapper::isProfileCreatedByChromaforge(profile) && fitsPapersAtWork(profile))
            profiles.insert(space, QFileInfo(profile));
    }
    return profiles.size();
}

// --- Finding and keeping files

QString WorkspaceUtilities::findFileByColorSpace(const QString& fileName, eWorkflowType type, eWorkflowStep step) {
    using Getter = QString (*)(TestChartColorSpace);
    // Data analysis looks among the measurements whatever the step. Otherwise the step picks the
    // kind of folder and optimization its own variant; a step without such a folder ends the
    // search with an empty path.
    const bool optimizes = type == WorkflowType_PrinterProfileOptimization;
    Getter folderOf = nullptr;
    if (type == WorkflowType_DataAnalysis)
        folderOf = getMeasurementPath;
    else if (step == WorkflowStep_Measurement)
        folderOf = optimizes ? getOptMeasurementPath : getMeasurementPath;
    else if (step == WorkflowStep_TestChart)
        folderOf = optimizes ? getOptTestChartPath : getTestChartPath;
    else if (step == WorkflowStep_PatchSet)
        folderOf = optimizes ? getOptPatchSetPath : getPatchSetPath;
    else
        return {};

    QString folder;
    // The spaces are tried in the order of their enum values, and the first folder with the file
    // wins. As the last one is also returned after a failure, a caller must check for the file
    // itself.
    for (const TestChartColorSpace space : colorSpaceFolders().keys()) {
        folder = folderOf(space);
        if (QFile::exists(folder + fileName))
            break;
    }
    return folder;
}

// While nothing has been agreed to, the folder stays as it was. Text files are never offered, and
// an empty folder means that there is no place to copy to.
bool WorkspaceUtilities::promptCopyExternalFileToAssets(QString& folder, const QString& file) {
    if (folder.isEmpty() || file.endsWith(QLatin1String(".txt"), Qt::CaseInsensitive))
        return false;
    const QString product = Customization::instance()->productName();
    const bool isProfile = hasProfileExtension(file);
    // Profiles are judged by real location, links resolved. Other files are judged by text alone:
    // a path with the firm's and the product's folder in it, written with forward slashes, counts
    // as an asset.
    const bool isKept = isProfile ? isBelow(file, getSystemProfilePath()) || isBelow(file, getUserProfilePath())
                                  : file.contains(Customization::instance()->firmName() + '/' + product + '/');
    if (isKept || !WorkFlow::msgQuestion(tr("Would you like to copy this file to the %1 Assets?").arg(product)))
        return false;

    if (isProfile && !FileUtility::getInstance()->canWriteToFolder(folder)) // few may write into the machine's
        folder = getUserProfilePath();
    // From here on the parameter is the path of a file, even if copying fails. The folder must end
    // in a separator, as none is added.
    folder += QFileInfo(file).fileName();
    // Declining to overwrite still answers true: the existing file stays, and the caller goes on
    // with that one.
    if (QFile::exists(folder) && !WorkFlow::msgQuestion(tr("Would you like to overwrite the existing file?")))
        return true;
    return copyToAssets(file, folder);
}

bool WorkspaceUtilities::copyToAssets(const QString& file, const QString& copy) {
    QFile source(file);
    if (source.open(QFile::ReadOnly)) {
        const QByteArray content = FileUtility::contentOf(source);
        // Comparing sizes catches a read that broke off, so that a truncated copy never replaces a
        // good file. The signal is sent only once the new file is in place; a failure to open,
        // read or replace ends in the same message.
        if (content.size() == source.size() && FileUtility::replaceFile(copy, content) == FileUtility::Replaced) {
            emit SavedFiles::instance()->copied(file, copy);
            return true;
        }
    }
    WorkFlow::msgError(tr("Unable to save %1").arg(copy));
    return false;
}

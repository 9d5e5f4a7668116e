/*
 * Builds and changes the patches of a printer chart: core patches from the generator or a profile,
 * image patches from a picture, and spot colours from lists or files. Patches and settings live in
 * chart(), while the wished count is in _requestedCount, except for linearization, whose steps are
 * stored in the chart. Setters such as setInkLimit store their value and call regenerate, which
 * generates, mixes, names and lays out the chart in that order. Patches brought from a file are
 * left alone there unless replacePatches has set _isReplacing. Where image or spot patches change,
 * the readings are dropped as well, since they belong to other sheets.
 */
#include "printer/patchsets/PatchSetModel.h"

#include "colour/PatchVec.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxQString.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3MeasurementFile.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "patches/ImagePatchSet.h"
#include "printer/charts/TestChartWrapper.h"
#include "vocabulary/BasicWorkflows.h"
#include "vocabulary/Exception.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "workflow/MismatchQuestion.h"
#include "workflow/StringsFactory.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QApplication>
#include <QFileInfo>
#include <QScopedValueRollback>

#include <numeric>
#include <random>

using YKCT::Patch;
using YKCT::PatchCollection;

namespace {

constexpr int UsualPatchCount = 2033;
constexpr int UsualLinearizationSteps = 28; // and the fewest
constexpr QLatin1String LinearizationSuffix(".rxf");

bool isWorkflow(eWorkflowType type) {
    return WorkflowModel::getWorkflowType() == type;
}

bool isLinearization() {
    return isWorkflow(WorkflowType_PrinterProfileLinearization);
}

bool isOptimization() {
    return isWorkflow(WorkflowType_PrinterProfileOptimization);
}

// In these two workflows mixing is no choice: generatePatchSetChart switches it on whenever it
// generates.
bool isBasic() {
    return isWorkflow(WorkflowType_PrinterProfileEasy) || isWorkflow(WorkflowType_TrellanCalibration);
}

// Which patch stands where. The same patches always come into the same order, on every machine.
QList<int> scrambledOrder(int count) {
    QList<int> order(count);
    std::iota(order.begin(), order.end(), 0);
    // The standard fixes the numbers that mt19937 gives for a seed, while std::shuffle and the
    // distributions may differ between libraries. Putting a chart back computes this order again,
    // so another seed or number of passes would leave charts that are already mixed in a wrong
    // order.
    std::mt19937 numbers(1);
    // Only swaps are made, so each index stays in the list exactly once. With a count of 0 the
    // inner loop doesn't run, and nothing is divided by zero.
    for (int pass = 0; pass < 2; ++pass)
        for (int i = 0; i < count; ++i)
            order.swapItemsAt(i, int(numbers() % unsigned(count)));
    return order;
}

} // namespace

PatchSetModel::PatchSetModel(TestChartWrapper* generator, TestChartInfo& chart)
    : PrinterPatchSetModel(chart, WorkflowStep_PatchSet)
    , _generator(generator) {}

// --- What the user has brought

bool PatchSetModel::mayGoOnWithout(const QString& lost) const {
    // The question can come up while a wait cursor is shown, so the arrow is set for as long as it
    // is open.
    const OverrideCursor arrow(Qt::ArrowCursor);
    return MessageBox::question(QApplication::activeWindow(), QCoreApplication::applicationName(), lost,
                                QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
}

bool PatchSetModel::mayChangePatches() const {
    // Unsaved work has its own question, which comes first. The one below is for saved sets alone,
    // when they are brought from a file and have readings, so the user never gets both.
    if (hasUnsavedWork() || !chart().arePatchesBrought() || !chart().hasAtLeastOneMeasuredColor())
        return mayLoseUnsavedWork();
    return mayGoOnWithout(tr("The measurements of this chart come from a file, and would not fit other patches.\n"
                             "Do you want to go on without them?"));
}

bool PatchSetModel::replacePatches(const std::function<void()>& change) {
    // Chooses one of two questions: unsaved or generated patches go by mayLoseUnsavedWork, saved
    // ones from a file get the warning that they would be replaced. After a refusal change isn't
    // called.
    const bool mayReplace =
        hasUnsavedWork() || !chart().arePatchesBrought()
            ? mayLoseUnsavedWork()
            : mayGoOnWithout(tr("The patches of this chart come from a file, and would be replaced.\n"
                                "Do you want to go on without them?"));
    if (!mayReplace)
        return false;
    // While this is set, generatePatchSetChart generates even over patches from a file. It goes
    // back at the end of the scope, also if change throws.
    const QScopedValueRollback replacing(_isReplacing, true);
    whileWaiting(change);
    return true;
}

// --- A workflow begins

void PatchSetModel::initiateWorkflow(bool reset) {
    // The chart takes over the colour space before anything else, since the defaults and the
    // patches are made for it. Without reset the chart keeps its inks and patches.
    chart().colorSpace = WorkflowModel::getColorSpace();
    if (reset) {
        // The inks first: patches are chosen for them and shown with them.
        chart().resetPlusNColor();
        chart().clearPatches();
        updateCMYKPlusN();
        initializeDefaultData();
    }
    emit sgWorkFlowTypeChanged();
}

void PatchSetModel::initializeDefaultData() {
    initTestChartDefaults();
    // An optimization starts with 0, so nothing is generated until the user asks for a number.
    initNumberOfPatches(isOptimization() ? 0 : isLinearization() ? UsualLinearizationSteps : UsualPatchCount);
}

void PatchSetModel::initTestChartDefaults() {
    // Both kinds of types stand in the order of the colour spaces.
    const TestChartColorSpace space = WorkflowModel::getColorSpace();
    // No inks, as with an unset colour space, lead to a chart type of None and an ink limit of 0.
    const int inks = TestChartColorSpaces::getCoordinateCount(space);
    const TestChartType rgbType = isLinearization() ? TestChartType_LinearRGB : TestChartType_RGBVariable;
    chart().setAmountOfColorCorrectionPatches(SpotColorCorrectionSize_None);
    // The type is found by adding the number of the space to the RGB type of its kind, so a space
    // inserted into one enumeration needs its place in the other. getColorSpaceForTestChartType
    // goes the opposite way for the variable types.
    chart().setTestChartType(inks > 0 ? TestChartType(rgbType + space) : TestChartType_None);
    // Has to follow the general choice, which it overwrites with one of two fixed charts.
    if (isPindleWorkflow(WorkflowModel::getWorkflowType())) {
        chart().setTestChartType(space == TestChartColorSpace_RGB ? TestChartType_RGB50 : TestChartType_CMYK50);
        chart().setMeasurementDevice(MeasurementDevice_TrellanMeter);
    }
    // Each ink may be laid down in full, which makes 400 for four inks.
    chart().setInkLimit(100 * inks);
    chart().lockWriteProtection(false);
}

void PatchSetModel::initNumberOfPatches(int count) {
    if (isOptimization())
        resetTestChart();
    chart().clearPatches();
    chart().setScramblePatches(isBasic() || isLinearization());
    // In a basic workflow the count passed in is used only while holdUpdates is set. Otherwise the
    // stored one stays, and regenerate works with that.
    if (holdUpdates || !isBasic()) // whose page has a choice of its own
        storeCount(count);
    regenerate();
}

void PatchSetModel::resetTestChart() {
    // Colour space and chart type are saved across the reset, because the chart goes on with them
    // while everything else starts anew.
    const TestChartColorSpace space = chart().colorSpace;
    const TestChartType type = chart().getTestChartType();
    chart().clearSpotColorPatches();
    chart().reset();
    chart().colorSpace = space;
    chart().setTestChartType(type);
    // With no wished count, generateCorePatches makes no optimization patches for the emptied
    // chart.
    _requestedCount = 0;
    _generator->initializeTestChart(chart());
}

void PatchSetModel::onTestChartInfoUpdated() {
    updateCMYKPlusN();
    // The number of patches in the chart becomes the wish, so that a later regenerate asks for as
    // many as the chart has now and not for an older count.
    _requestedCount = chart().getNumberOfCorePatches();
    emit sgUpdateView();
}

// --- Generated patches

int PatchSetModel::getMinNumberOfPatchesSupported() const {
    const TestChartColorSpace space = WorkflowModel::getColorSpace();
    // The lowest count that a workflow offers, for example 600 in the Pro workflow with three
    // extra inks and 400 there with one. setNumberOfPatches doesn't compare with it, so the caller
    // has to keep to it.
    switch (WorkflowModel::getWorkflowType()) {
    case WorkflowType_PrinterProfileEasy:
    case WorkflowType_PrinterProfilePro:
        return space == TestChartColorSpace_CMYKPlus4 ? 1000 : space == TestChartColorSpace_CMYKPlus3 ? 600 : 400;
    case WorkflowType_PrinterProfileOptimization:
        return 0;
    case WorkflowType_PrinterProfileOBC:
        // The comparison takes in CMYK and the spaces with extra inks behind it.
        return space >= TestChartColorSpace_CMYK ? 1400 : 729;
    case WorkflowType_PrinterProfileLinearization:
        return UsualLinearizationSteps;
    case WorkflowType_PindlePrinter:
    case WorkflowType_PindlePostScriptPrinter:
        return 50;
    default:
        return 400;
    }
}

TestChartColorSpace PatchSetModel::getColorSpaceForTestChartType(TestChartType type) {
    // Linear types give Unset too, although initTestChartDefaults derives them from a colour
    // space.
    if (type < TestChartType_RGB50 || type >= TestChartType_LinearRGB)
        return TestChartColorSpace_Unset;
    // For the variable types the distance from the first one is the number of the colour space.
    if (type >= TestChartType_RGBVariable)
        return TestChartColorSpace(type - TestChartType_RGBVariable);
    // What remains are the fixed charts, with those for RGB up to RGB1728 and those for CMYK after
    // them.
    return type <= TestChartType_RGB1728 ? TestChartColorSpace_RGB : TestChartColorSpace_CMYK;
}

void PatchSetModel::storeCount(int count) {
    // The number of steps belongs to the chart, while the count for the other workflows is only a
    // wish of this model.
    if (isLinearization())
        chart().setNumLinearSteps(count);
    else
        _requestedCount = count;
}

void PatchSetModel::setNumberOfPatches(int count) {
    storeCount(count);
    regenerate();
}

int PatchSetModel::getNumberOfCorePatches() const {
    // For linearization this is the number of steps and not of patches. Elsewhere it is what the
    // chart really contains, which can differ from _requestedCount.
    return isLinearization() ? chart().getNumLinearSteps() : chart().getNumberOfCorePatches();
}

int PatchSetModel::getNumberOfTotalPatches() const {
    return chart().getTotalNumberOfPatches();
}

int PatchSetModel::getNumberOfPages() const {
    // Without patches the generator isn't asked for its pages at all.
    return getNumberOfTotalPatches() > 0 ? _generator->getNumberOfPages() : 0;
}

void PatchSetModel::clearCorePatches() {
    if (!_initializePatches)
        return;
    // With the old wish still stored, the next regenerate, say after a changed ink limit, would
    // ask for the cleared patches again.
    _requestedCount = 0;
    chart().clearCorePatches();
    finishChart();
    emit sgUpdateView();
}

void PatchSetModel::setDarkLightRatio(int ratio) {
    chart().darkLightRatio = ratio;
    regenerate();
}

void PatchSetModel::setInkLimit(int limit) {
    // For a chart from a file the limit is stored too, but regenerate leaves its patches alone and
    // only lays the chart out again.
    chart().setInkLimit(limit);
    regenerate();
}

// Mixes the patches that there are, or puts them back.
void PatchSetModel::setScramblePatches(bool scramble) {
    // A second mixing would act on patches that are already mixed, and putting them back once
    // would no longer give the first order.
    if (scramble == isScramblePatches())
        return;
    reorderCorePatches(scramble);
    chart().setScramblePatches(scramble);
    // Only the order has changed, so the chart is laid out again without new patches being
    // generated.
    finishChart();
    if (!holdUpdates)
        emit sgUpdateColorPatchesView();
}

void PatchSetModel::regenerate() {
    generatePatchSetChart();
    // While holdUpdates is set the chart is changed all the same, and only the signal is left out.
    if (!holdUpdates)
        emit sgUpdateColorPatchesView();
}

int PatchSetModel::generatePatchSetChart() {
    // Patches from a file survive each change of a setting; the chart is then only laid out again.
    // Generating over them takes the consent asked for in replacePatches.
    if (!chart().arePatchesBrought() || _isReplacing) {
        if (isBasic()) // which offers no choice: a document's order ends with its patches
            chart().setScramblePatches(true);
        generateCorePatches();
        // The flag alone mixes nothing, so newly generated patches have to be put into the mixed
        // order here.
        if (isScramblePatches())
            reorderCorePatches(true);
    }
    return finishChart();
}

int PatchSetModel::finishChart() {
    // The title counts the total of the patches, so it can be made only after generating. For an
    // optimization without a profile it is empty.
    if (!chart().arePatchesBrought()) // which are named after their file
        chart().setTitleString(isOptimization() ? nameForOptimization()
                                                : tr("Chart %1 Patches").arg(getNumberOfTotalPatches()));
    return _generator->initializeTestChart(chart());
}

// The profile may have the name of the chart that it was made from.
QString PatchSetModel::nameForOptimization() const {
    const QString profile = getOptimizeProfile();
    return profile.isEmpty() ? QString() : tr("Optimization of %1").arg(QFileInfo(profile).completeBaseName());
}

void PatchSetModel::generateCorePatches() {
    if (isOptimization()) {
        RefraxQString profile = getOptimizeProfile();
        QList<Patch> patches;
        // If there is no profile, the wish is below the minimum or the SDK fails, the core patches
        // in the chart stay as they are.
        if (!getOptimizeProfile().isEmpty() && _requestedCount >= MIN_OPTIMIZATION_PATCHES &&
            RefraxSDKWrapper::generateOptimizationPatchesFromProfile(profile, _requestedCount, patches))
            chart().setGeneratedPatches(patches);
        return;
    }
    // Comes before the generator, since it may renew the chart's linearization or remove one whose
    // file is gone.
    followLinearization();
    const int count = isLinearization() ? _generator->getLinearizationPatchSet(chart().getNumLinearSteps(), chart())
                                        : _generator->generatePatchSet(chart().getTestChartType(), getDarkLightRatio(),
                                                                       _requestedCount, &chart());
    // A failure is only logged here, and the callers go on to lay out whatever the chart contains.
    if (count <= 0)
        Logger::general().fail(QStringLiteral("Failed to generate patches"));
}

// Numbers and places stay where they are. Readings are of the sheets in the former order.
void PatchSetModel::reorderCorePatches(bool scramble) {
    const QList<Patch> former = chart().getCorePatches();
    const QList<int> order = scrambledOrder(former.size());
    QList<Patch> patches = former;
    for (int i = 0; i < order.size(); ++i) {
        // With the order 2, 0, 1 the patches A, B, C are mixed into C, A, B. On the way back C
        // goes to place 2, A to place 0 and B to place 1, which gives A, B, C again.
        const auto [to, from] = scramble ? std::pair(i, order[i]) : std::pair(order[i], i);
        patches[to] = former[from];
        patches[to].clearMeasurements();
        // Number and location are taken from the patch that stood at the target place, so the
        // sheet keeps its numbering and only the colours move.
        patches[to].setIndex(former[to].index());
        patches[to].setLocation(former[to].location());
    }
    // The mark is saved and set again, so that a chart from a file still counts as brought after
    // mixing, whatever setGeneratedPatches does to it.
    const bool areBrought = chart().arePatchesBrought();
    chart().setGeneratedPatches(patches);
    chart().setPatchesBrought(areBrought);
}

// Readings that came with some of the patches are of sheets without the others.
void PatchSetModel::dropFormerReadings() {
    for (const auto group : {PatchCollection::PATCHES_ALL, PatchCollection::PATCHES_CORE,
                             PatchCollection::PATCHES_IMAGE, PatchCollection::PATCHES_SPOT})
        YKCT::PatchVec(chart().getPatchCollection(group)).clearMeasurements();
    chart().clearMeasuredColor();
}

void PatchSetModel::layOutAndTell() {
    // Unlike finishChart this leaves the title as it is, and unlike regenerate it makes no core
    // patches.
    _generator->initializeTestChart(chart());
    emit sgUpdateView();
}

void PatchSetModel::setWriteProtected(bool protect) {
    chart().setWriteProtected(protect);
    emit sgUpdateWriteProtection(isWriteProtectionLocked(), protect);
}

// --- Linearization

QString PatchSetModel::linearizationPath(const QString& name) const {
    // The folder depends on the colour space of the chart, so the same name means another file in
    // another space.
    return WorkspaceUtilities::getLinearizationResultsPath(chart().colorSpace) + name + LinearizationSuffix;
}

QString PatchSetModel::getLinearMeasurement() {
    // Name and checksum are compared with what is on disk. If the file was renamed, the chart gets
    // its new name, so this getter can change the chart.
    RememberedFile file(linearizationPath(chart().getLinearMeasurementsFileName()), chart().getLinearMeasurementsSum());
    if (file.look() == RememberedFile::State::Renamed)
        chart().setLinearMeasurements(QFileInfo(file.path()).completeBaseName(), file.sum());
    return chart().getLinearMeasurementsFileName();
}

bool PatchSetModel::isLinearMeasurement(const QString& name) {
    const QString present = getLinearMeasurement(), none = StringsFactory::getInstance()->noneString;
    // An empty name in the chart counts as none. With "A" in the chart, "B" and none give false
    // without a look at the file; only "A" itself goes on to the test whether the file is still
    // there.
    if (name == none || name != present)
        return name == (present.isEmpty() ? none : present);
    return RememberedFile(linearizationPath(name), chart().getLinearMeasurementsSum()).isStillThere();
}

// New patches are spread along it as it is now.
void PatchSetModel::followLinearization() {
    const QString name = getLinearMeasurement(), none = StringsFactory::getInstance()->noneString;
    // Only CMYK charts are spread along a linearization, so in the other spaces a stored name is
    // left untouched.
    if (chart().colorSpace != TestChartColorSpace_CMYK || name.isEmpty() || name == none)
        return;
    // An empty sum is taken to mean that the file is gone. Otherwise its present sum is stored,
    // because the new patches are made from the file in its present state.
    if (const QString sum = FileUtility::sumOf(linearizationPath(name)); !sum.isEmpty())
        return chart().setLinearMeasurements(name, sum);
    // The name is removed before the message, so the generator that runs next works without it and
    // the user isn't told again the next time.
    chart().setLinearMeasurements(none, {});
    // Generating can run inside whileWaiting, as it does for replacePatches, and the message
    // should then not show a wait cursor.
    const OverrideCursor arrow(Qt::ArrowCursor);
    MessageBox::information(
        nullptr, tr("Linearization not found"),
        tr("The linearization \"%1\" isn't there any more. The new patches are spread without it.").arg(name));
}

bool PatchSetModel::checkLinearizationFileIsValid(const QString& name) const {
    const QString path = linearizationPath(name);
    QList<Patch> patches;
    AttributeMap attributes;
    // A file is valid if it can be read, has patches and names a step count above 0. A missing
    // count reads as 0 and fails. Errors thrown as Exception mean an invalid file, while others
    // pass through to the caller.
    try {
        eCxfReleasedVersion release = CxfRelease_None;
        const auto file = Cxf3MeasurementFile::readFactory(path, release);
        return file && file->load(patches, attributes) && !patches.isEmpty() &&
               attributes.value(TestChartInfo::LINEAR_STEP_COUNT).toInt() > 0;
    } catch (const Exception&) {
        return false;
    }
}

void PatchSetModel::setLinearMeasurement(const QString& name) {
    // None is accepted without a look at any file, since it switches the linearization off.
    if (name == StringsFactory::getInstance()->noneString || checkLinearizationFileIsValid(name)) {
        // The sum is stored with the name, so that getLinearMeasurement can find the file again
        // under another name.
        chart().setLinearMeasurements(name, FileUtility::sumOf(linearizationPath(name)));
        generatePatchSetChart();
    } else {
        const OverrideCursor arrow(Qt::ArrowCursor);
        MessageBox::information(nullptr, tr("Invalid linearization file"),
                                tr("The linearization file selected is invalid. Please recreate the linearization file "
                                   "for your printer and try again."));
    }
    // Sent for an invalid file too: the chart then still has its former linearization, and the
    // view has to show that one again.
    emit sgUpdateView();
}

void PatchSetModel::setLinearMeasurementFullPath(const QString& path) {
    // Only the name is used, so the file is looked up in the linearization folder of the chart's
    // colour space, wherever the path pointed. Paths with another suffix are ignored.
    if (path.endsWith(LinearizationSuffix, Qt::CaseInsensitive))
        setLinearMeasurement(QFileInfo(path).completeBaseName());
}

// --- The profile that is to be optimised

bool PatchSetModel::isOptimizeProfileLoaded() const {
    return QFileInfo(getOptimizeProfile()).isFile();
}

void PatchSetModel::followOptimizeProfile() {
    // Acts only on a profile whose contents have changed, and leaves a chart alone that is already
    // on paper.
    if (chart().lookAtOptimizeProfile() != RememberedFile::State::Changed || chart().isOnPaper())
        return;
    const QString path = getOptimizeProfile();
    // A refused question counts as a failure as well, and the chart then goes on without a
    // profile.
    if (!updatePatchSetWithProfile(path)) // the user has been told
        setOptimizeProfile({}, false);
}

// Without an update the chart was made for it before.
bool PatchSetModel::setOptimizeProfile(const QString& path, bool updateSpots) {
    // An empty path removes the profile. The result is false even so, since true means that a
    // profile is set.
    if (path.isEmpty()) {
        chart().setAnchorCalibration(CalibrationStandard_Unset);
        chart().setOptimizeProfile({});
        return false;
    }
    eCxfReleasedVersion release = CxfRelease_None;
    const auto document = Cxf3MeasurementFile::readProfileFactory(path, release);
    // Up to here nothing has been changed, so an unreadable file leaves the chart with its former
    // profile.
    if (!document) {
        WorkFlow::msgError(tr("Error opening profile file: \n'%1'.").arg(path));
        return false;
    }
    // What is measured from now on has to match what the profile was made from; a new workflow knows of nothing else.
    WorkFlow::Attempt workflow(WorkflowModel::getWorkflowType());
    TestChartInfo anchor;
    if (!document->loadAnchor(anchor))
        return Logger::general().fail(QStringLiteral("Error loading anchor CxF data from profile '%1'.").arg(path));
    // Reached only once the anchor has been read, and the calibration is set after it, in the
    // workflow that is kept.
    workflow.keep();
    WorkFlow::getInstance()->setCalibration(CalibrationChoice_B, anchor.anchorCalibration);
    chart().setAnchorCalibration(anchor.anchorCalibration);
    chart().colorSpace = YKCT::ColorValue::getProfileColorSpace(path);
    // For the same path without an update the chart's record is left alone;
    // updatePatchSetWithProfile renews it itself where that is wanted.
    if (updateSpots || chart().getOptimizeProfile() != path)
        chart().setOptimizeProfile(path);
    // The spot colours are computed again only after the chart has the new profile.
    if (updateSpots && !chart().getBaseSpotPatches().isEmpty())
        chart().updateSpotColorsWithProfile();
    return true;
}

bool PatchSetModel::recallOptimizeProfile() {
    const QString profile = getOptimizeProfile();
    if (!isOptimizeProfileLoaded())
        return false;
    // A profile of another space is dropped, because setOptimizeProfile would otherwise move the
    // chart and its patches into that space.
    const bool isOfChart = YKCT::ColorValue::getProfileColorSpace(profile) == chart().colorSpace;
    return setOptimizeProfile(isOfChart ? profile : QString(), false); // without it the user chooses another
}

bool PatchSetModel::updatePatchSetWithProfile(const QString& path) {
    const bool areBrought = chart().arePatchesBrought();
    // Read before setOptimizeProfile is called, which may renew the profile's entry in the chart.
    const QString formerSum = chart().getAttributeMap().value(TestChartInfo::OPTIMIZE_PROFILE_SUM);
    // The contents decide and not the path, so a moved or renamed profile is still the same one.
    // Without a former sum nothing counts as the same.
    const bool isSame = !formerSum.isEmpty() && FileUtility::sumOf(path) == formerSum; // wherever it is by now
    if (isSame || (areBrought && chart().getBaseSpotPatches().isEmpty())) {            // which serve any profile
        const bool isSet = setOptimizeProfile(path, false);
        if (isSet)
            chart().setOptimizeProfile(path); // as it is now
        if (isSet && chart().hasAtLeastOneMeasuredColor()) {
            const MismatchQuestion question(!isSame); // else the user has answered it
            emit sgReadingsKept();
        }
        emit sgUpdateView();
        return isSet;
    }
    // The user is asked before the profile is set, so a refusal leaves chart and profile as they
    // were.
    if (!mayChangePatches() || !setOptimizeProfile(path, true))
        return false;
    // From here on the spot colours are those of another profile, and readings of the former
    // sheets don't fit them.
    dropFormerReadings();
    if (!areBrought) {
        // Set here as well because with a wished count of 0 no chart is generated that would get
        // the name in finishChart.
        chart().setTitleString(nameForOptimization());
        if (_requestedCount > 0)
            generatePatchSetChart();
        // The colours of the picture are extracted for the profile, so they are made again, as
        // many as before. No signal is sent for them, since showLoaded follows.
        if (isImageLoaded())
            createTestChartFromImage(getImageFilePath(), getNumberImagePatchesToExtract(), false);
    }
    showLoaded();
    return true;
}

// --- Colours of a picture

bool PatchSetModel::extractImageColors(const QString& path, int count) {
    ImagePatchSetModel picture;
    picture.setTargetColorProfilePath(getOptimizeProfile());
    picture.createTestChartFromImage(path, count);
    QList<Patch> patches;
    for (const Patch& found : picture.getPatches()) {
        YKCT::ColorValue* device = nullptr;
        // A single colour without a value in the chart's space fails the whole picture. The chart
        // is written only after the loop, so it still has its former image patches then.
        if (!found.targetColor(TestChartColorSpaces::convertToYKColorSpace(chart().colorSpace), device))
            return false;
        // Only the device colour is taken over into a new patch, and nothing else that the found
        // patch carries.
        patches += Patch();
        patches.last().setTargetColor(device);
    }
    if (!patches.isEmpty())
        chart().setImagePatches(patches);
    return !patches.isEmpty();
}

bool PatchSetModel::createTestChartFromImage(const QString& path, int count, bool notify) {
    // Made before the extraction but stored only after its success, so chart().image stays the
    // picture that the image patches come from.
    const RememberedFile image(path);
    if (!extractImageColors(path, count))
        return false; // the picture before it stays
    chart().image = image;
    dropFormerReadings();
    _generator->initializeTestChart(chart());
    if (notify)
        emit sgUpdateView();
    return true;
}

void PatchSetModel::setNumberImagePatchesToExtract(int count) {
    // The number itself isn't stored, so without a picture it has no effect.
    if (isImageLoaded())
        createTestChartFromImage(getImageFilePath(), count, true);
}

int PatchSetModel::getNumberImagePatchesToExtract() const {
    // The patches in the chart stand for the wish: if a picture gave 40 colours, the next change
    // of the profile asks for 40 again. Without image patches the default applies.
    const int count = getNumberOfImagePatches();
    return count > 0 ? count : ImagePatchSetModel::DEFAULT_MAX_PATCHES_TO_EXTRACT;
}

bool PatchSetModel::isImageLoaded() const {
    // A picture that was renamed or changed still counts as loaded; only a missing one doesn't.
    return chart().image.look() != RememberedFile::State::Missing;
}

void PatchSetModel::clearImagePatches() {
    // With _initializePatches off the patches and their readings stay, but the chart is laid out
    // and announced all the same.
    if (_initializePatches) {
        chart().clearImagePatches();
        chart().image = {};
        dropFormerReadings();
    }
    layOutAndTell();
}

// --- Spot colours

bool PatchSetModel::appendSpotColors(const QVector<_YKColor*>& colors) {
    // If the chart takes none of the colours, its readings are still valid and stay.
    if (!chart().appendSpotColors(colors))
        return false;
    dropFormerReadings();
    layOutAndTell();
    return true;
}

bool PatchSetModel::appendTestChartFromFile(const QString& path) {
    QList<Patch> patches;
    // The profile of the optimization turns the colours of the file into device values. A file
    // that gives no patches is treated like one that can't be read, and the chart isn't touched.
    if (!CxfWrapper::colorsToDeviceFromCxf(getOptimizeProfile(), path, patches) || patches.isEmpty())
        return Logger::general().fail(QStringLiteral("Error loading patch file : %1").arg(path));
    chart().appendSpotColors(patches);
    dropFormerReadings();
    layOutAndTell();
    return true;
}

SpotColorCorrectionSize PatchSetModel::getAmountOfColorCorrectionPatches() const {
    return chart().getAmountOfColorCorrectionPatches();
}

void PatchSetModel::setAmountOfColorCorrectionPatches(SpotColorCorrectionSize size) {
    chart().setAmountOfColorCorrectionPatches(size);
    // Another amount counts as a change of the patches, so the readings go before the chart is
    // laid out again.
    dropFormerReadings();
    layOutAndTell();
}

void PatchSetModel::clearSpotColorPatches() {
    if (_initializePatches) {
        chart().clearSpotColorPatches();
        dropFormerReadings();
    }
    layOutAndTell();
}

#include "moc_PatchSetModel.cpp"

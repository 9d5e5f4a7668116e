/*
 * Moves readings between the measuring page and files. A save asks for a name and filter and
 * writes through the model; an import or a drop is checked, read by the model and then announced
 * to the other pages by showLoaded. The order matters: the file is tested and the user asked about
 * unsaved work before the model is changed, and success is signalled only after the model has
 * finished. Results travel as Outcome: GivenUp ends without a message, Failed brings one. The type
 * of the active workflow decides on folders, filters and the kinds of file accepted.
 */
#include "printer/measurement/MeasurementViewBase.h"

#include "engine/RefraxSDKWrapper.h"
#include "files/Cxf3MeasurementOnlyFile.h"
#include "files/cgats/CGATSOptionsDialog.h"
#include "files/cgats/CGATSTableFile.h"
#include "files/cgats/CGATSWrapper.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/Guarded.h"
#include "foundation/MessageBox.h"
#include "foundation/WorkflowSettings.h"
#include "printer/charts/TabDelimitedFileDialog.h"
#include "printer/measurement/MeasurementModel.h"
#include "ui_MeasurementForm.h"
#include "vocabulary/ActiveWorkflow.h"
#include "widgets/PageFiles.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDragEnterEvent>

// The measuring page's files: saved, imported, dropped, averaged.

namespace {

// Case is ignored, so "SCAN.MXF" passes for ".mxf". The dot belongs to the suffix, which keeps
// "a.rmxf" and "a.cmxf" from passing for ".mxf". An empty path matches none of the suffixes used
// here.
bool endsIn(const QString& path, std::initializer_list<const char*> suffixes) {
    return std::ranges::any_of(
        suffixes, [&](const char* suffix) { return path.endsWith(QLatin1String(suffix), Qt::CaseInsensitive); });
}

// The temporary QFile closes the file again at once. The answer holds for this moment only, so the
// loaders must still cope with a file that fails later.
bool canBeRead(const QString& path) {
    return QFile(path).open(QFile::ReadOnly);
}

// The dialogs start in this folder, and load() copies foreign files into it, except those ending
// in ".rmxf". The default serves each workflow that has no case of its own.
QString measurementFolder() {
    switch (const TestChartColorSpace space = ActiveWorkflow::colorSpace; ActiveWorkflow::type) {
    case WorkflowType_PrinterProfileOptimization:
        return WorkspaceUtilities::getOptMeasurementPath(space);
    case WorkflowType_PrinterProfileLinearization:
        return WorkspaceUtilities::getLinearizationMeasurementPath(space);
    case WorkflowType_PrinterQA:
        return WorkspaceUtilities::getQAMeasurementPath(space);
    case WorkflowType_MeasureChart:
        return WorkspaceUtilities::getMeasureChartMeasurementPath(space);
    case WorkflowType_MeasureReferenceChart:
        return WorkspaceUtilities::getMeasureReferenceMeasurementPath(space);
    default:
        return WorkspaceUtilities::getMeasurementPath(space);
    }
}

// Title and filters of the dialog that imports.
std::pair<QString, QString> importDialog() {
    using View = MeasurementViewBase;
    const QString title = View::tr("Select measurement");
    // Starts with ";;", Qt's separator between filters, so that it can be appended to a first
    // filter. For QA the result is "Measurement Files (*.mxf);;CGATS files (*.txt);;CxF files
    // (*.cxf)".
    const QString exports = View::tr(";;CGATS files (*%1);;CxF files (*%2)").arg(".txt", ".cxf");
    switch (ActiveWorkflow::type) {
    case WorkflowType_PrinterProfileOptimization:
        return {title, View::tr("Measurement Files (*%1)").arg(".mxf") + exports};
    // No text files are offered in this workflow. Whether a chosen file has both the M0 and the M2
    // readings is only found out after loading, in onMeasurementDropped.
    case WorkflowType_PrinterProfileOBC:
        return {title, View::tr("Measurement Files (*%1);;Reference Measurement Files (*%2)").arg(".mxf", ".rmxf") +
                           View::tr(";;CxF files (*%1)").arg(".cxf")};
    case WorkflowType_PrinterProfileLinearization:
        return {View::tr("Select linearization measurement"),
                View::tr("Linearization Files (*%1)").arg(".mxf") + exports};
    case WorkflowType_PrinterQA:
        return {View::tr("Select QA measurement"), View::tr("Measurement Files (*%1)").arg(".mxf") + exports};
    // The one workflow that offers ".cmxf"; onImportButtonPressed accepts that suffix under the
    // same condition.
    case WorkflowType_MeasureChart:
        return {View::tr("Select measurement-only"), View::tr("Measurement-only Files (*%1)").arg(".cmxf") + exports};
    default:
        return {
            title,
            View::tr("Measurement files (*%1);;Reference Measurement Files (*%2);;CGATS files (*%3);;CxF files (*%4)")
                .arg(".mxf", ".rmxf", ".txt", ".cxf")};
    }
}

// Those that the readings suffice for.
QMap<CGATSVersion, QString> cgatsFormats(const QList<YKCT::Patch>& patches) {
    // The first patch speaks for all of them, and an empty list has no readings of either kind.
    // The pointer is needed for the call alone; only the returned bool counts.
    const auto has = [&](YKColorSpace space) {
        YKCT::MeasuredColorValue* reading = nullptr;
        return !patches.isEmpty() && patches.first().measuredColor(YKCT::ByMeasuredColorSpace(space), reading);
    };
    return CGATSVersionTypes::getCGATSVersionTypeMap(has(YK_LAB), has(YK_SPECTRAL));
}

} // namespace

// --- Saving

QStringList MeasurementViewBase::saveFilters() const {
    // The measurement-only workflow gets ".cmxf" without ".rmxf", the one for reference charts
    // ".rmxf" without ".mxf", and the others get both ".mxf" and ".rmxf".
    const eWorkflowType type = ActiveWorkflow::type;
    QStringList filters;
    if (type == WorkflowType_MeasureChart)
        filters += tr("Measurement-only Files (*%1)").arg(".cmxf");
    else if (type != WorkflowType_MeasureReferenceChart)
        filters += tr("Measurement Files (*%1)").arg(".mxf");
    if (type != WorkflowType_MeasureChart)
        filters += tr("Reference Measurement Files (*%1)").arg(".rmxf");
    // Tab-delimited and CGATS files share the suffix ".txt", so save() tells them apart by the
    // chosen filter. It looks for "(TDT)" in this very text, which a translation must therefore
    // keep.
    return filters << tr("CxF Files (*%1)").arg(".cxf") << tr("Tab Delimited Text files (TDT) (*.txt)")
                   << cgatsFormats(model().getPatchesInMeasureOrder()).values();
}

// Runs in stages: ask for a file, write it, then have the model look for the readings in what was
// written. Only readings that are found again are reported as stored; otherwise a doubt is shown
// and the work still counts as unsaved.
void MeasurementViewBase::onSaveButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_Measurement)
        return;
    if (!chart().hasAtLeastOneMeasuredColor())
        return WorkFlow::msgWarning(tr("There are no measurements available to save."));

    // The chart's title is the proposed file name, once legalFileName has adapted it.
    QString name = ui->_measurementTitleLabel->text();
    if (name.isEmpty())
        name = tr("My measurement");
    WorkflowSettings* const settings = WorkflowSettings::getInstance();
    QString filter = settings->getLastSelectedFilter();
    // For example, a reference file saved in the workflow with M0 and M2 leaves an ".rmxf" filter
    // behind. The next save there keeps it, since that import dialog lists ".rmxf"; a save in QA
    // clears it.
    if (constexpr QLatin1String reference{".rmxf"};
        filter.contains(reference) && !importDialog().second.contains(reference))
        filter.clear(); // nobody would find it again in this workflow, which proposes its own kind
    const PageFiles::Choice file =
        PageFiles::askToSaveAs(this, tr("Save measurement"), measurementFolder(),
                               FileUtility::getInstance()->legalFileName(name), saveFilters().join(";;"), filter);
    // Kept before the path is tested, so the filter the dialog returns is remembered even when no
    // file was named.
    settings->setLastSelectedFilter(file.filter);
    if (file.path.isEmpty())
        return;

    // Starts as Failed, so a save that ends before it assigns a result is treated as failed below.
    Outcome outcome = Outcome::Failed;
    QStringList files;
    // A save the user gave up counts as success for guarded; only Failed is handed to it as
    // failure.
    guarded([&] { return (outcome = save(file.path, file.filter, files)) != Outcome::Failed; });
    if (outcome == Outcome::Failed)
        WorkFlow::msgError(model().hasIncompleteMeasuredColor()
                               ? tr("The measurements are incomplete\n and cannot be saved to a measurement file.\n\n"
                                    "\"Save Workflow\" keeps them.")
                               : tr("Error saving measurement data to file."));
    if (outcome != Outcome::Done)
        return;
    emit sgRebuildAssetView(ActiveWorkflow::type);
    // Must come before a new doubt. Otherwise doubt() would note the text of the old doubt as the
    // message to return to.
    withdrawDoubt();
    // A CGATS save under three conditions yields three paths. The readings are then reported as
    // stored, but sgStoredIn is not sent, because no single file holds them all.
    if (whileWaiting([&] { return model().findsReadingsIn(files); })) {
        emit sgMeasurementsStored();
        if (files.size() == 1)
            emit sgStoredIn(files.first());
    } else
        doubt(tr("This workflow can't read all measurements back from %1. Only a measurement file keeps them.")
                  .arg(QFileInfo(files.first()).fileName()));
}

// Said of one file, until the next is saved or opened
void MeasurementViewBase::doubt(const QString& text) {
    // Text and kind are noted before showResult replaces them. The bool tells withdrawDoubt which
    // of the two functions has to bring the text back.
    const std::pair former(ui->_messageLabel->text(), _showsResult);
    showResult(text);
    _beforeDoubt = former;
}

// Does nothing when no doubt was noted. It works on a copy, so the noted text stays intact
// whatever showResult or showMessage do to the member.
void MeasurementViewBase::withdrawDoubt() {
    if (const auto former = _beforeDoubt)
        former->second ? showResult(former->first) : showMessage(former->first);
}

// The suffix of the path picks the route first, then the filter. Anything but ".txt" is left to
// the model in one call. The paths may be in files even when writing failed, so the caller reads
// them only after Done.
MeasurementViewBase::Outcome MeasurementViewBase::save(const QString& path, const QString& filter, QStringList& files) {
    if (!endsIn(path, {".txt"})) {
        files += path;
        return outcomeOf(whileWaiting([&] { return model().saveMeasurements(path); }));
    }
    // Asked for both kinds of text file, before any options dialog opens, so that a refusal costs
    // the user no further input.
    if (!mayLeaveOut(model().lightsOfSomePatches()))
        return Outcome::GivenUp;
    if (!filter.contains(QLatin1String("(TDT)"), Qt::CaseInsensitive))
        return saveCGATS(path, filter, files);
    // Without target values the dialog is told that the inks have no colour space.
    const TestChartColorSpace inks = model().hasTargetValues() ? chart().colorSpace : TestChartColorSpace_Unset;
    TabDelimitedFileDialog dialog(chart(), {.inkColorSpace = inks}, window());
    bool isGivenUp = false;
    // True covers both a written file and a dialog that was given up; isGivenUp tells the two
    // apart. Only false is an error.
    if (!dialog.saveTabDelimitedFile(path, &isGivenUp))
        return Outcome::Failed;
    files += path;
    return isGivenUp ? Outcome::GivenUp : Outcome::Done;
}

// Asks only if there is something to lose: some lights that not all patches have, and a chart with
// readings. "No" is the default button, so a hasty Enter gives up the save and not the readings.
bool MeasurementViewBase::mayLeaveOut(const QList<eIlluminationMode>& lights) {
    if (lights.isEmpty() || !chart().hasMeasuredColor())
        return true;
    const QStringList names = YKCT::IlluminationModeList(lights).toStringList(IllumStringFormat_Long);
    return MessageBox::question(window(), Customization::instance()->productName(),
                                tr("Not all patches were measured under %1. A text file has no room for these "
                                   "readings; a measurement file does.\n\nSave without them?")
                                    .arg(names.join(", ")),
                                QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
}

// Each condition has a file of its own. The dialog knows only the name that was typed.
bool MeasurementViewBase::mayReplaceFiles(const QString& path, const QList<eIlluminationMode>& conditions) {
    // One question covers all files that exist, named without their folder. If none exists there
    // is no question, and the save goes on.
    QStringList there;
    for (const eIlluminationMode condition : conditions)
        if (const QString file = CGATSTableFile::measurementPath(path, condition); QFile::exists(file))
            there += QFileInfo(file).fileName();
    return there.isEmpty() ||
           MessageBox::question(window(), Customization::instance()->productName(),
                                tr("%1 already exists; over-write?").arg(there.join(", ")),
                                QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
}

MeasurementViewBase::Outcome MeasurementViewBase::saveCGATS(const QString& path, const QString& filter,
                                                            QStringList& files) {
    const QMap<CGATSVersion, QString> formats = cgatsFormats(model().getPatchesInMeasureOrder());
    // The filter is looked up by its label, which works because saveFilters built the labels from
    // the same patches. A name typed as "a.txt" under the CxF filter matches no label and gets the
    // first format. The map must not be empty here, as firstKey requires an entry.
    const CGATSVersion format = formats.key(filter, formats.firstKey());
    CGATSOptionsInfo options;
    TestChartInfo written = chart(); // the dialog may give it the device values of a profile
    // Only this format has options to choose. The stored ones are read first, then three of them
    // are overwritten with the current state of model and settings, and the dialog starts from the
    // result.
    if (format == CGATSVersion_ChromaforgeCustom) {
        CGATSWrapper::readCGATSOptions(options);
        options.writeInkColorValues = model().hasTargetValues();
        options.writeDensity = ChromaforgeSettings::getInstance()->getIncludeDensity();
        options.writeMinusPaper = ChromaforgeSettings::getInstance()->getMinusPaper();
        CGATSOptionsDialog dialog(written, options, window());
        if (dialog.exec() != QDialog::Accepted)
            return Outcome::GivenUp;
        options = dialog.options;
        // Reached only after the dialog was accepted, so a cancelled one leaves the stored options
        // as they were.
        CGATSWrapper::saveCGATSOptions(options);
    }
    // Set after the dialog, whose options replace the whole structure.
    options.selectedCGATSVersion = format;
    // Depends on the final options, so it can't be asked earlier. The same list serves the
    // question about existing files and the paths reported to the caller.
    const QList<eIlluminationMode> lights = model().lightsForCGATS(options);
    if (!mayReplaceFiles(path, lights))
        return Outcome::GivenUp;
    for (const eIlluminationMode light : lights)
        files += CGATSTableFile::measurementPath(path, light);
    return outcomeOf(whileWaiting([&] { return model().saveCGATSMeasurements(path, options, written); }));
}

// --- Loading

void MeasurementViewBase::showLoaded(const QStringList& files) {
    // The last step of each successful load. A doubt about an earlier file no longer applies once
    // other readings are in the chart.
    withdrawDoubt();
    if (isVisible())
        chartWasLoaded();
    if (ActiveWorkflow::type == WorkflowType_PrinterProfileLinearization)
        emit sgEnableIterativeWorkflow(true);
    emit sgMeasurementsStored();
    // The list is empty after averaging, when no file holds the result. After a load that also
    // made a copy, both the source and the copy are named.
    for (const QString& file : files)
        emit sgStoredIn(file);
    // The measurement step turns green only if the chart has readings now. The OBC step loses its
    // green with each load, because the readings have changed.
    emit sgWorkflowStepSetGreen(WorkflowStep_Measurement, chart().hasMeasuredColor());
    emit sgWorkflowStepSetGreen(WorkflowStep_OBC, false);
    emit sgUpdateDeviceView();
}

void MeasurementViewBase::onImportButtonPressed(eWorkflowStep step) {
    if (step != WorkflowStep_Measurement || ActiveWorkflow::type == WorkflowType_MeasureReferenceChart)
        return; // that workflow imports by itself
    const auto [title, filters] = importDialog();
    const QString path = PageFiles::askToOpen(this, title, measurementFolder(), filters);
    // Text files have their own import with its own warnings. In QA they take the way of a dropped
    // file, because load() then finalizes the measurement. An empty path or another suffix ends
    // here without a message.
    if (endsIn(path, {".txt"}) && ActiveWorkflow::type != WorkflowType_PrinterQA) // where a wedge is to be judged
        importCGATSMeasurement(path);
    else if (endsIn(path, {".mxf", ".rmxf", ".cxf", ".txt"}) ||
             (endsIn(path, {".cmxf"}) && ActiveWorkflow::type == WorkflowType_MeasureChart))
        onMeasurementDropped(path);
}

void MeasurementViewBase::importCGATSMeasurement(const QString& path) {
    // Tested before the question about unsaved work, so nobody gives up work for a file that can't
    // be opened.
    if (!canBeRead(path))
        return WorkFlow::msgWarning(tr("Unable to load CGATS measurement"));
    if (!mayLoseUnsavedWork())
        return;
    guarded([&] {
        const auto status = whileWaiting([&] { return model().loadCGATSMeasurement(path); });
        bool isLoaded = status == MeasurementModel::Loaded;
        // These two results mean that the file may still be a plain table, so the tab-delimited
        // reader gets a try. Any other result but Loaded, such as Cancelled, ends the import
        // without a message.
        if (status == MeasurementModel::NotReadable || status == MeasurementModel::NoLayout) {
            QString error;
            isLoaded = model().loadTabDelimitedMeasurement(path, error);
            if (!isLoaded)
                WorkFlow::msgWarning(tr("Invalid CGATS measurement file") + (error.isEmpty() ? "" : "\n\n") + error);
        }
        if (!isLoaded)
            return false;
        // Relies on the order of the enumeration, in which the spaces with more inks follow CMYK.
        // It is a warning only; the readings stay loaded.
        if (ActiveWorkflow::colorSpace > TestChartColorSpace_CMYK)
            WorkFlow::msgWarning(tr("Importing legacy data sets for CMYK+N will not bring optimal results."));
        showLoaded({path});
        return true;
    });
}

// A kind of file that isn't ours is given up without a word.
MeasurementViewBase::Outcome MeasurementViewBase::load(const QString& path, QStringList& files, QString& error) {
    const OverrideCursor wait(Qt::WaitCursor);
    files = {path};
    if (endsIn(path, {".txt"})) {
        const auto status = model().loadCGATSMeasurement(path);
        // Has to come before the second reader, which would otherwise start on a file the user has
        // just cancelled.
        if (status == MeasurementModel::Cancelled)
            return Outcome::GivenUp;
        const bool isLoaded = status == MeasurementModel::Loaded || model().loadTabDelimitedMeasurement(path, error);
        if (isLoaded && ActiveWorkflow::type == WorkflowType_PrinterQA)
            model().finalizeMeasurement(); // as if it had been measured here: the wedge is to be judged
        return outcomeOf(isLoaded);
    }
    eCxfReleasedVersion release = CxfRelease_None;
    const bool isPlain = endsIn(path, {".cmxf"}); // an export tells by its content
    // These are read like a measurement file but never copied into the workspace, and the same
    // goes for ".cmxf".
    const bool isOfOtherStep = endsIn(path, {".oxf", ".rxf"});
    if (!isPlain && !isOfOtherStep && !endsIn(path, {".mxf", ".cxf", ".rmxf"}))
        return Outcome::GivenUp;
    const auto document = isPlain ? Cxf3MeasurementOnlyFile1_1::readFactory(path, release)
                                  : Cxf3MeasurementFile::readFactory(path, release);
    // The model is asked only if the factory recognised the document. In both cases of failure
    // nothing has been copied yet.
    if (!document || !model().loadMeasurement(*document, error))
        return Outcome::Failed;
    // Only now: a file that is no measurement must not take the place of one of its name.
    QString folder = endsIn(path, {".rmxf"})
                         ? WorkspaceUtilities::getMeasureReferenceMeasurementPath(ActiveWorkflow::colorSpace)
                         : measurementFolder();
    // The string goes in as a folder and is used afterwards as the path of the file in it. If the
    // sums of that file and the source differ, the readings are not in it, and it is not listed as
    // storing them.
    if (!isPlain && !isOfOtherStep && WorkspaceUtilities::promptCopyExternalFileToAssets(folder, path)) {
        emit sgRebuildAssetView(ActiveWorkflow::type);
        if (FileUtility::sumOf(folder) == FileUtility::sumOf(path)) // unless another was to keep its name
            files += folder;
    }
    return Outcome::Done;
}

void MeasurementViewBase::onMeasurementDropped(const QString& path) {
    if (!canBeRead(path))
        return WorkFlow::msgWarning(tr("Could not open file: \n\n%1").arg(path));
    if (!mayLoseUnsavedWork())
        return;
    guarded([&] {
        QString error;
        QStringList files;
        // A kind of file that load() doesn't know comes back as GivenUp and ends without a
        // message; only Failed names the path and the error.
        const Outcome outcome = load(path, files, error);
        if (outcome == Outcome::Failed)
            WorkFlow::msgError(tr("Invalid measurement file: \n\n%1\n\n%2").arg(path, error));
        if (outcome != Outcome::Done)
            return false;
        showLoaded(files);
        // All views below the same parent get the name, not just this one, so it stays right when
        // another instrument's view takes over.
        if (ActiveWorkflow::type == WorkflowType_PrinterQA) // where the chart is named after its wedge
            for (auto* const view : parent()->findChildren<MeasurementViewBase*>()) // its instrument may have another
                view->ui->_measurementTitleLabel->setText(QFileInfo(path).completeBaseName());
        tellIfNoBrighteners();
        // If both are missing, only M0 is named. The readings stay loaded either way; the message
        // asks for a better file and undoes nothing.
        const bool hasM0 = chart().hasUVMeasuredColor(), hasM2 = chart().hasMeasuredColor(IlluminationMode_M2);
        if (ActiveWorkflow::type == WorkflowType_PrinterProfileOBC && !(hasM0 && hasM2))
            MessageBox::information(window(),
                                    hasM0 ? tr("No M2 (UV-excluded) measurements detected")
                                          : tr("No M0 (UV-included) measurements detected"),
                                    tr("Please load a measurement file containing M0 and M2 measurements."));
        return true;
    });
}

void MeasurementViewBase::onMeasurementsDropped(const QStringList& paths) {
    if (paths.isEmpty())
        return;
    // The first path alone picks the route. With "a.cxf" and "b.mxf" only "a.cxf" is loaded, after
    // a note that names it; in QA nothing is averaged, whatever the suffix.
    if (ActiveWorkflow::type == WorkflowType_PrinterQA || !endsIn(paths.first(), {".mxf"})) {
        if (paths.size() > 1)
            WorkFlow::msgInfo(
                tr("Only one of these files can be loaded here: %1").arg(QFileInfo(paths.first()).fileName()));
        return onMeasurementDropped(paths.first());
    }
    // One unreadable file stops the whole set, before anything is loaded or asked.
    if (!std::ranges::all_of(paths, canBeRead))
        return WorkFlow::msgWarning(tr("Unable to open selected measurement file"));
    if (!mayLoseUnsavedWork())
        return;
    guarded([&] {
        QString error;
        if (!whileWaiting([&] { return model().loadMultipleMeasurements(paths, error); })) {
            WorkFlow::msgWarning(error);
            return false;
        }
        chart().setTitleString(tr("Averaged Measurements"));
        model().onUpdateViewAndControls();
        showLoaded();
        // Has to follow showLoaded, which has just reported the readings as stored.
        emit sgMeasurementTaken(true); // the average is in none of these files
        return true;
    });
}

void MeasurementViewBase::onProfileDropped(const QString& path) {
    guarded([&] {
        // The profile is judged first, so an unsuitable one is ignored without a question about
        // unsaved work.
        if (!RefraxSDKWrapper::getInstance()->isProfileValid(path, ActiveWorkflow::colorSpace, ActiveWorkflow::type) ||
            !mayLoseUnsavedWork())
            return false;
        if (!whileWaiting([&] { return model().loadMeasurementsFromProfile(path); })) {
            WorkFlow::msgWarning(tr("Cannot load measurement data from profile."));
            return false;
        }
        emit sgWorkflowStepSetGreen(WorkflowStep_PatchSet, true);
        emit sgWorkflowStepSetGreen(WorkflowStep_TestChart, true);
        showLoaded({path});
        return true;
    });
}

// Accepts a drag whatever it carries; dropEvent looks at the name. During a measurement the drag
// isn't accepted.
void MeasurementViewBase::dragEnterEvent(QDragEnterEvent* event) {
    if (!_isMeasuring)
        event->acceptProposedAction();
}

void MeasurementViewBase::dropEvent(QDropEvent* event) {
    const QString path = FileUtility::getInstance()->takeFirstNameFromDroppedFileEvent(event);
    // Tested again because a measurement may have begun since the drag entered. Of the dropped
    // names only the first is used, and anything but ".mxf" is ignored without a message.
    if (!_isMeasuring && endsIn(path, {".mxf"}))
        onMeasurementDropped(path);
}

// What the page writes: reports, and a display's trend.

#include "analysis/DataAnalysisView.h"

#include "analysis/DataAnalysisModel.h"
#include "analysis/DisplayQAResults.h"
#include "analysis/IDEAllianceOptionsDialog.h"
#include "analysis/MeasurementDetailModel.h"
#include "analysis/QADataReportWriter.h"
#include "colour/IlluminationModes.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "records/DisplayQAReferenceInfo.h"
#include "records/PrinterQAInfo.h"
#include "vocabulary/Exception.h"
#include "widgets/PageFiles.h"
#include "workflow/WorkFlow.h"

#include <QDir>

namespace {

using Writer = QADataReportWriter;

// The folder that a kind of report was saved to last.
struct LastFolder {
    // A kind whose entry is missing or empty starts in the home folder, so the file dialog always
    // gets a folder to open in.
    QString path() const {
        const QString kept = ChromaforgeSettings::getInstance()->value(key).toString();
        return kept.isEmpty() ? QDir::homePath() : kept;
    }
    // Takes the path of the written file and keeps its folder: "/jobs/a/report.pdf" is kept as
    // "/jobs/a". Both savers call this after the write has succeeded, so a cancelled or failed
    // save leaves the earlier folder in place.
    void keepThatOf(const QString& file) const {
        ChromaforgeSettings::getInstance()->setValue(key, QFileInfo(file).absolutePath());
        ChromaforgeSettings::getInstance()->sync();
    }

    // The settings entry. Each kind of report brings its own, so saving one kind does not move the
    // starting folder of another.
    const char* key;
};

QString fileName(const QString& path) {
    return QFileInfo(path).fileName();
}

// The two choices lean on the setters of LabDataMapper, which accept only observers 0 and 1 and
// illuminants D50 and D65. Observer 1 therefore reads "10°". If a setter is taught a further
// value, it needs its own text here, or it would be printed as "10°" or "D50".
QList<Writer::Fact> factsOfFiles(DataAnalysisModel& model, const LabDataMapper& seen) {
    return {{Writer::tr("Data set") + " 1", fileName(model.getDataSetName(DataSet_A))},
            {Writer::tr("Data set") + " 2", fileName(model.getDataSetName(DataSet_B))},
            {Writer::tr("Observer angle"), seen.observer() == 0 ? "2°" : "10°"},
            {Writer::tr("Illuminant"), seen.illuminant() == YK_ILLUMINANT_D65 ? "D65" : "D50"}};
}

QList<Writer::Fact> factsOfPrint(const PrinterQAInfo& print) {
    return {{Writer::tr("Patch set"), ControlWedgeTypes::getControlWedges().value(print.controlWedgeType)},
            {Writer::tr("Reference"), print.referenceFileName}};
}

// The order of the facts is the order of the list: for Norvik it is manufacturer, model, serial
// number, then profile, target and reference; for others it starts at the model and goes straight
// on to the profile.
QList<Writer::Fact> factsOfDisplay(const DisplayQAReferenceInfo& display) {
    QList<Writer::Fact> facts{{Writer::tr("Model"), display.displayName}};
    if (Customization::isNorvik()) {
        facts.prepend({Writer::tr("Manufacturer"), display.displayManufacturerId});
        facts.append({Writer::tr("Serial Number"), display.displaySerialNumber});
    }
    // Null when nobody provides the display pages. The report is still written then, with
    // "[Unknown]" for target and reference.
    const DisplayQAResults* const pages = provided<DisplayQAResults>();
    facts += {{Writer::tr("Profile"), fileName(display.displayProfilePath())},
              {Writer::tr("Target"), pages ? pages->standardName() : Writer::tr("[Unknown]")},
              {Writer::tr("Reference"), pages ? pages->referenceName() : Writer::tr("[Unknown]")}};
    return facts;
}

// What a reader has to know to come to the same figures.
QString notesOn(const MeasurementDetailModel& comparison, bool isPrint) {
    QString notes = Writer::tr("∆E stands for %1.").arg(comparison.deltaELabel());
    if (!isPrint)
        return notes;
    notes += ' ' + Writer::tr("Its results are rounded to whole numbers before they are held against their tolerance.");
    // The conditions are compared by their short names, so the sentence appears only when a reader
    // would see two different texts. Set A is the reference and set B the print, which fixes the
    // order of %1 and %2.
    const auto condition = [&](DataSetType set) {
        return IlluminationModes::getIlluminationString(comparison.converter(set).measurementCondition(),
                                                        IllumStringFormat_Short);
    };
    if (condition(DataSet_A) != condition(DataSet_B))
        notes += ' ' + Writer::tr("The reference was measured under %1, the print under %2.")
                           .arg(condition(DataSet_A), condition(DataSet_B));
    return notes;
}

void tellNotSaved(const QString& path) {
    WorkFlow::msgError(DataAnalysisView::tr("Could not save file: \n\n%1").arg(path));
}

} // namespace

// A plain data analysis gets a title and facts only; the other fields keep their defaults. A
// verification also gets criteria, verdict and notes. The criteria are handed over as a pointer to
// this view's own member, so the writer must not be used after the view is gone, and it sees later
// changes to them.
QADataReportWriter DataAnalysisView::reportWriter() const {
    if (_reportFormat == DataReportFormat_DataAnalysis)
        return {.title = tr("Data Analysis"), .facts = factsOfFiles(*_model, _comparison->converter(DataSet_A))};
    const bool isPrint = judgesPrint();
    return {.title = isPrint ? tr("Verification Print") : tr("Verification Display"),
            .facts = isPrint ? factsOfPrint(_model->getPrinterQAInfo())
                             : factsOfDisplay(_model->getDisplayQAReferenceInfo()),
            .criteria = &_currentCriteria,
            .verdict = _verdict,
            .notes = notesOn(*_comparison, isPrint),
            .printReport = isPrint};
}

// The try block spans the whole function, so a failure while asking, building or writing ends in a
// message instead of leaving the slot. The folder is kept and sgReportSaved sent only after the
// file has been replaced.
void DataAnalysisView::saveReport() try {
    if (!hasComparison())
        return;
    const bool judges = _reportFormat == DataReportFormat_QA;
    const LastFolder folder{judges ? "QAReportPath" : "DataComparePath"};
    const QString path = PageFiles::askToSaveAs(
                             this, judges ? tr("Save QA report as") : tr("Save data analysis report as"), folder.path(),
                             judges ? tr("NewQAReport") : tr("NewDataAnalysisReport"), tr("HTML (*.html);;PDF (*.pdf)"))
                             .path;
    if (path.isEmpty() || !hasComparison()) // files may have changed while the user was asked
        return;

    // The writer is built in the capture, before whileWaiting is entered, so title, facts and
    // verdict are settled by then. The ending of the path picks the format, not the filter chosen
    // in the dialog: "a.PDF" becomes a PDF, anything else HTML.
    const QByteArray content = whileWaiting([&, writer = reportWriter()] {
        return path.endsWith(".pdf", Qt::CaseInsensitive) ? writer.exportToPDF(*_comparison)
                                                          : writer.report(*_comparison).toUtf8();
    });
    // Empty content counts as a failed report and is tested first, so an existing file is not
    // replaced by an empty one.
    if (content.isEmpty() || FileUtility::replaceFile(path, content) != FileUtility::Replaced)
        return tellNotSaved(path);
    folder.keepThatOf(path);
    emit sgReportSaved();
} catch (const Exception& failure) {
    WorkFlow::msgError(failure.text());
} catch (...) {
    WorkFlow::msgError(tr("Unexpected exception occurred."));
}

// The options are asked before the path, and cancelling either dialog writes nothing. The
// comparison is tested again after both, since it may have gone while they were open.
void DataAnalysisView::exportIDEAllianceReport() {
    if (!hasComparison())
        return;
    IDEAllianceOptionsDialog dialog({}, window());
    if (dialog.exec() != QDialog::Accepted)
        return;
    const LastFolder folder{"IDEAllianceXMLPath"};
    const QString path = PageFiles::askToSave(this, tr("Export IDEAlliance Report as"), folder.path(),
                                              tr("NewIDEALLianceReport"), "*.xml");
    if (path.isEmpty() || !hasComparison())
        return;
    if (!_model->saveIDEAllianceXMLFile(path, dialog.options()))
        return tellNotSaved(path);
    folder.keepThatOf(path);
}

// Hands on the average that the criteria already hold, together with the formula in use; nothing
// is compared anew. Without display pages the user gets the same warning as when the trend file
// could not be extended.
void DataAnalysisView::addToTrending() {
    DisplayQAResults* const pages = provided<DisplayQAResults>();
    const double average = _currentCriteria.getTolerance(AverageDeltaE)->measured.value;
    if (pages && pages->addToTrendFile(_model->getDisplayQAReferenceInfo().displayHardwareId, average, _deltaEType))
        MessageBox::information(this, Customization::instance()->productName(),
                                tr("This measurement was successfully added to the trend file."));
    else
        MessageBox::warning(this, QStringLiteral("Error"), tr("Unable to add measurement to the trend file."));
}

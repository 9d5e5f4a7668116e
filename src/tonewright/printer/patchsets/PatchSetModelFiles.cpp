/*
 * Takes charts from CGATS, CxF and the program's own documents into the model, and lays out copies
 * for CGATS. CGATS files and documents are read into a copy of the present chart, which adopt()
 * puts in its place only if the colour space is the workflow's; until then a failure leaves the
 * chart alone. Once a chart is in, showLoaded() lays it out, stores the layout and tells the
 * pages, in that order.
 */
#include "printer/patchsets/PatchSetModel.h"

#include "engine/CxfWrapper.h"
#include "foundation/Logger.h"
#include "printer/charts/MeasuringOrder.h"
#include "printer/charts/TestChartWrapper.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"

#include <QFileInfo>

// The patch sets that the model is given in files.

bool PatchSetModel::loadPatchSetFile(const QString& path) {
    if (!beginLoad(path))
        return false;
    const QString suffix = QFileInfo(path).suffix().toLower();
    const bool isCgats = suffix == "txt", isForeign = isCgats || suffix == "cxf";
    // The suffix alone picks the reader, in lower case, so "Chart.TXT" goes to loadCgatsFile();
    // whatever is neither txt nor cxf counts as a document.
    if (!(isCgats ? loadCgatsFile(path) : isForeign ? loadCxfPatchSetFile(path) : loadDocumentFile(path)))
        return false;
    _requestedCount = chart().getNumberOfCorePatches();
    setWriteProtected(isForeign || isWriteProtected()); // our own documents know whether they are
    showLoaded();
    return true;
}

bool PatchSetModel::loadTestChartInfoFromProfile(const QString& path) {
    if (!PrinterPatchSetModel::loadTestChartInfoFromProfile(path))
        return false;
    showLoaded();
    return true;
}

// On the pages of the chart and its readings, too: the file may have been dropped while they are open.
void PatchSetModel::showLoaded() {
    layOutAndTell();
    _generator->storeLayout(chart());
    emit sgGenerateTestChartPixmap();
}

bool PatchSetModel::loadCgatsFile(const QString& path) {
    const eWorkflowType workflow = WorkflowModel::getWorkflowType();
    if (workflow == WorkflowType_PrinterProfileOBC)
        return Logger::general().fail(
            QStringLiteral("CGATs patch file %1 not compatible with OBC workflow.").arg(QFileInfo(path).fileName()));
    TestChartInfo loaded(chart());
    loaded.setInkLimit(getInkLimit());
    const CgatsResult result = readCgats(path, loaded);
    if (result == CgatsResult::NotCgats)
        WorkFlow::msgError(tr("Error opening CGATS file: \n\n%1.").arg(path));
    if (result == CgatsResult::Damaged)
        WorkFlow::msgError(tr("Error reading CGATS file: \n\n%1.").arg(path));
    // The page's onLockButtonToggled() refuses to lift a lock, so outside optimisation such
    // patches stay as they came.
    if (workflow != WorkflowType_PrinterProfileOptimization)
        loaded.lockWriteProtection(true);
    return result == CgatsResult::Loaded && adopt(loaded);
}

bool PatchSetModel::loadDocumentFile(const QString& path) {
    QString document;
    // The title loses only the last suffix: "proof.v2.rxf" becomes "proof.v2".
    return CxfWrapper::readCxfString(path, document) &&
           deSerializeAndUpdate(document, QFileInfo(path).completeBaseName());
}

bool PatchSetModel::deSerializeAndUpdate(const QString& document, const QString& title) {
    TestChartInfo loaded(chart());
    loaded.setInkLimit(getInkLimit());
    if (!readDocument(document, loaded))
        return false;
    loaded.setTitleString(title);
    if (!adopt(loaded))
        return false;
    // Only after adopt(), since the chart now in place is the one that may name a profile. The
    // answer is ignored: a set without a usable profile still counts as loaded.
    if (WorkflowModel::getWorkflowType() == WorkflowType_PrinterProfileOptimization)
        recallOptimizeProfile();
    emit sgUpdateColorGroupsView(getNumberOfSpotPatches() > 0, getNumberOfImagePatches() > 0);
    return true;
}

bool PatchSetModel::adopt(TestChartInfo& loaded) {
    if (loaded.colorSpace != WorkflowModel::getColorSpace())
        return Logger::general().fail(QStringLiteral("The patch set has another color space than the workflow."));
    // Sets from the editor or from another workflow name nothing that this one's controls could generate.
    const bool isGenerated = getColorSpaceForTestChartType(loaded.getTestChartType()) == loaded.colorSpace &&
                             loaded.getTestChartType() >= TestChartType_RGBVariable;
    // In these cases the workflow's present chart type stays, and only the patches and their
    // settings come from the file.
    if (!isGenerated || WorkflowModel::getWorkflowType() == WorkflowType_PrinterProfileLinearization)
        loaded.setTestChartType(chart().getTestChartType());
    takeChart(loaded);
    _requestedCount = chart().getNumberOfCorePatches();
    updateCMYKPlusN();
    _generator->initializeTestChart(chart());
    return true;
}

// Places that the patches have may be those of an imported file, or of other paper.
void PatchSetModel::layOutForCgats(TestChartInfo& copy, bool withPlaces) const {
    // A wrapper of its own leaves _generator with the model's chart. Where it can't store a layout
    // for the copy, the base class takes over.
    TestChartWrapper layout;
    layout.initializeTestChart(copy);
    if (!layout.storeLayout(copy))
        PrinterPatchSetModel::layOutForCgats(copy, withPlaces);
    else if (withPlaces)
        MeasuringOrder::placePatches(copy);
}

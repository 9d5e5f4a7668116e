// The page of greys by which a user tells how much a paper's optical brighteners shine under the viewing light.

#include "printer/charts/TestChartWrapper.h"

#include "colour/PatchVec.h"
#include "engine/EngineObjects.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "records/OBCInfo.h"

#include <refrax/chart.h>
#include <refrax/printer.h>

#include <QApplication>

using YKCT::Patch;
using YKCT::PatchVec;

namespace {

enum : YKInstrumentLayoutTypes { Layout_GraysForReference = 11, Layout_GraysForStandards = 12 };

bool fail(const QString& text, std::source_location where = std::source_location::current()) {
    return Logger::general().fail(text, where);
}

// From a worker thread the call is queued to the application's thread, because widgets may be used
// only there, and it returns without waiting for the box. On the application's own thread the box
// opens at once.
void tellWhiteIsMissing() {
    QMetaObject::invokeMethod(qApp, [] {
        MessageBox::critical(QApplication::activeWindow(), Customization::instance()->productName(),
                             QObject::tr("Cannot compute OBC from patch data:\n\nWhite patch is missing."));
    });
}

} // namespace

// Any type other than OBCGrayChartType_Reference gets the layout for standards. The setting goes
// to the current generator, so createGenerator must have succeeded first.
bool TestChartWrapper::setOBCInstrumentLayout(OBCGrayChartType type) {
    return set("Error setting the OBC layout: %1", YKTestChartGeneratorSetInstrumentLayoutType,
               type == OBCGrayChartType_Reference ? Layout_GraysForReference : Layout_GraysForStandards);
}

// The chain stops at the first setter that fails and leaves the settings before it in the
// generator.
bool TestChartWrapper::setOBCFixedPaperFormat(OBCGrayChartType type) {
    constexpr double margin = 0.5; // cm
    return setOBCInstrumentLayout(type) &&
           set("Error setting the paper orientation: %1", YKTestChartGeneratorSetPaperOrientation,
               PaperOrientations::convertToYKPaperOrientation(PaperOrientation_Portrait)) &&
           set("Error setting the paper type: %1", YKTestChartGeneratorSetPaperFormat,
               PaperFormats::convertToYKPaperFormat(PaperFormats::usual())) &&
           set("Error setting the print margins: %1", YKTestChartGeneratorSetPrintMargins, margin, margin, margin,
               margin);
}

// The old generator goes first, so a failure before createGenerator leaves none, rather than the
// chart of an earlier call. A setter that fails later returns false with the new generator still
// held, so callers must go by the answer.
bool TestChartWrapper::initializeOBCChart(const OBCInfo& info) {
    _generator.reset();
    QList<Patch> grays = info.getGrayPatches();
    QVector<_YKColor*> colors;
    if (grays.isEmpty())
        return fail(QStringLiteral("No grey patches available"));
    // The PatchVec is gone after this test, but the colours belong to the patches. So grays has to
    // stay alive and unchanged until createGenerator has read the pointers.
    if (!PatchVec(grays).ykTargets(colors))
        return fail(QStringLiteral("Error converting Patch Info to YKColor Array"));
    return createGenerator({colors.constData(), std::size_t(colors.size())}) &&
           set("Error occurred setting Chart name: %1", YKTestChartGeneratorSetTestChartName,
               engineText(info.getTitleString()).get()) &&
           set("Error occurred setting the copyright notice: %1", YKTestChartGeneratorSetCopyrightString,
               engineText(Customization::instance()->copyrightString()).get()) &&
           setOBCFixedPaperFormat(info.grayChartType);
}

// M2 leaves out the ultraviolet light that makes brighteners glow, so the difference between M0
// and M2 readings of the same patches shows their effect. Everything is worked out in local lists,
// and info is written only by takeGrays at the end, so each failure before that leaves the record
// as it was.
bool TestChartWrapper::generateOBCGrayValues(const TestChartInfo& chart, OBCInfo& info) {
    const QString place = QStringLiteral("TestChartWrapper::generateOBCGrayValues(): ");
    QList<Patch> patches = chart.getTestChartPatches(), standards = info.getStandardGrayPatches();
    // A QList shares its storage with its copies until one of them is written to. Detaching now
    // gives this function its own elements before PatchVec and the pointer lists refer to them.
    patches.detach();
    PatchVec measured(patches);
    if (!measured.hasTargetWhitePatch(nullptr)) {
        tellWhiteIsMissing();
        return false;
    }

    QVector<_YKColor*> targets, m0, m2, references;
    if (!measured.ykTargets(targets))
        return fail(place + "Error extracting targets.");
    if (!measured.ykMeasurements(IlluminationMode_M0, YK_SPECTRAL, m0))
        return fail(place + "Error extracting M0 spectrals.");
    if (!measured.ykMeasurements(IlluminationMode_M2, YK_SPECTRAL, m2))
        return fail(place + "Error extracting M2 spectrals.");
    if (!PatchVec(standards).ykMeasurements(IlluminationMode_M2, YK_SPECTRAL, references))
        return fail(place + "Error extracting standard gray spectrals.");

    EngineColorArray values, spectra;
    RFStatus status = YK_OK;
    // Targets, M0 and M2 are parallel arrays under the single count patches.size(): entry i of
    // each must describe the same patch. The standards have a count of their own and take part
    // with their M2 spectra alone.
    values.colors = YKOpticalBrightenerValuesCreate(m0.constData(), m2.constData(), patches.size(), targets.constData(),
                                                    references.size(), references.constData(), &values.count,
                                                    &spectra.colors, &status);
    // The engine reports one length for both of its results, so the spectra take over the count of
    // the values.
    spectra.count = values.count;
    if (status != YK_OK || !values)
        return fail(QStringLiteral("Error %1 calling YKOpticalBrightenerValuesCreate().").arg(status));

    QList<Patch> grays;
    if (!PatchVec(grays).ykAddCombinedMeasurements(spectra.colors, spectra.count))
        return false;
    // Values and spectra are paired by position: patch i, made from spectrum i, gets colour i as
    // its target. Nothing may reorder grays before this loop.
    for (int i = 0; i < grays.size(); ++i) { // without their screen colours, which only the windows' thread may make
        if (!grays[i].addTargetColor(YKCT::ColorValue::colorValueFactory(values.colors[i])))
            return false;
    }
    info.takeGrays(grays, patches);
    return true;
}

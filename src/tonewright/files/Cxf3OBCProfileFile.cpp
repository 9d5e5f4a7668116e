/*
 * Reads and writes whole printer workflows and builds printer profiles whose M2 spectra have been
 * corrected for brighteners. Release 1.0 is handled as one text by CxfWrapper and can't build. In
 * release 1.1, loading checks each part in locals and members before it touches the records, and
 * saving fills one document through saveWorkflowData(), whether that ends up as a workflow's file
 * or inside a profile. A build works on its own copy of the chart: correct() changes the spectra,
 * the document takes both the corrected and the measured ones, and the engine gets the corrected
 * ones.
 */
#include "files/Cxf3OBCProfileFile.h"

#include "colour/PatchVec.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/FileUtility.h"
#include "records/LightingInfo.h"
#include "records/OBCInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "vocabulary/ActiveWorkflow.h"

#include <refrax/printer.h>
#include <refrax/text.h>

using YKCT::Patch;
using YKCT::PatchVec;

std::unique_ptr<Cxf3OBCProfileFile> Cxf3OBCProfileFile::factory(const QString& path, eCxfReleasedVersion release) {
    std::unique_ptr<Cxf3OBCProfileFile> document;
    // Other releases leave the pointer empty, and nothing is bound then.
    if (release == CxfRelease_1_0)
        document = std::make_unique<Cxf3OBCProfileFile>(defaultLog());
    else if (release == CxfRelease_1_1)
        document = std::make_unique<Cxf3OBCProfileFile1_1>(defaultLog());
    if (document)
        document->bind(path);
    return document;
}

std::unique_ptr<Cxf3OBCProfileFile> Cxf3OBCProfileFile::readFactory(const QString& path, eCxfReleasedVersion& release) {
    release = getVersionInfo(path);
    return factory(path, release);
}

// --- Release 1.0

bool Cxf3OBCProfileFile::loadWorkflow(const PrinterRecords& records, AttributeMap& attributes, PrinterQAInfo& quality) {
    const QString place = QStringLiteral("Cxf3OBCParametersFile::loadWorkflow(): ");
    if (!read() || _stream.isEmpty())
        return fail(place + "No CxF data.");
    // The records go straight to the parser, and the title comes from the document and not from
    // the text.
    if (CxfWrapper::deserializePrinterWorkflowFromCxf(documentText(), records.chart, records.obc, records.settings,
                                                      records.lighting, ActiveWorkflow::type, attributes)) {
        records.chart.setTitleString(_title);
        return true;
    }
    // Logged but not final: the text may still be a quality workflow, which has another layout. If
    // that can be read, the result is true although this message is in the log.
    fail(place + "deserializePrinterWorkflowFromCxf() failed.");

    if (!CxfWrapper::deSerializePrinterQAWorkflowFromCxf(documentText(), quality, attributes))
        return fail(place + "deSerializePrinterQAWorkflowFromCxf() failed.");
    // The quality parser gets no chart, so the colour space is set here; such a workflow is taken
    // as CMYK.
    records.chart.colorSpace = TestChartColorSpace_CMYK;
    return true;
}

bool Cxf3OBCProfileFile::saveWorkflow(const PrinterRecords& records, const AttributeMap& attributes) {
    const QString text = CxfWrapper::serializePrinterWorkflowToCxf(records.chart, records.obc, records.settings,
                                                                   records.lighting, attributes);
    return !text.isEmpty() && FileUtility::replaceFile(_fileName, text.toUtf8()) == FileUtility::Replaced;
}

bool Cxf3OBCProfileFile::saveProfile(const TestChartInfo&, const ProfileSettingsInfo&, const LightingInfo&,
                                     const OBCInfo&, _YKProgressControlHandle*, RFStatus*) {
    // The status is left as it was, so a caller has to go by the result.
    return fail(
        QStringLiteral("Cxf3OBCProfileFile::saveProfile(%1): creating v1.0 profiles is not supported.").arg(_fileName));
}

// --- Workflows

bool Cxf3OBCProfileFile1_1::loadWorkflow(const PrinterRecords& records, AttributeMap& attributes, PrinterQAInfo&) {
    _isWorkflowDocument = true;
    // Read for the workflow at work, where the parameters file in the base class asks for the OBC
    // workflow.
    if (!readFor(records.chart, ActiveWorkflow::type))
        return fail(QStringLiteral("Cxf3MeasurementFile1_1::load() failed."));
    // Owned by this function and released on every way out. The lighting and the settings are both
    // read from it.
    const EngineHandle<_YKProfileParams> params(YKProfilePrinterParamsCreate());
    LightingInfo lighting;
    if (!getDisplayProfileParameters(params.get()) ||
        !RefraxSDKWrapper::populatePrinterLightingInfoWithProfileParams(params.get(), lighting))
        return false;
    // A rehearsal: the settings are read into a throwaway record to learn whether they can be. The
    // same call further down, on the real record, therefore needs no check.
    if (ProfileSettingsInfo trial;
        !RefraxSDKWrapper::populatePrinterProfileSettingsWithProfileParams(params.get(), trial, true))
        return false;
    // Missing greys are fine, incomplete ones are not. With M0 greys alone, loadGrays() is false
    // and hasGrays() true, and the load fails; with none at all both are false and it goes on.
    if (!loadGrays() && hasGrays()) // most workflows have none
        return fail(QStringLiteral("The gray patches are damaged."));

    if (!loadWorkflow()) // its type decides what the chart takes
        return false;
    // From here on nothing returns false. A new step that can fail belongs above this line, or a
    // bad file would leave the records half changed.
    records.begin();
    fillChart(records.chart, ActiveWorkflow::type, WorkflowStep_Measurement);
    fillGrays(records.obc, records.chart);
    // After the chart, which passes its own ink limit on.
    RefraxSDKWrapper::populatePrinterProfileSettingsWithProfileParams(params.get(), records.settings, true);
    // After the engine's parameters, so that the attributes have the last word on what both can
    // set.
    records.settings.updateFromAttributeMap(_attributes, true);
    records.lighting = lighting;
    attributes = _attributes;
    return true;
}

bool Cxf3OBCProfileFile1_1::saveWorkflow(const PrinterRecords& records, const AttributeMap& attributes) {
    _isWorkflowDocument = true;
    return saveWorkflowData(records.chart, records.obc, records.settings, attributes, records.lighting) && write();
}

// Fills the document and completes its parameters, which are those of a build.
bool Cxf3OBCProfileFile1_1::saveWorkflowData(TestChartInfo& chart, const OBCInfo& obc,
                                             const ProfileSettingsInfo& settings, const AttributeMap& attributes,
                                             const LightingInfo& lighting) {
    // The measurements open the document, and the attributes and parameters complete it. The steps
    // stop at the first failure, and the caller must then neither write nor build.
    if (!saveOBCMeasurements(chart, obc))
        return fail(QStringLiteral("Error saving Measurements"));
    if (!saveCustomAttributes(settings.getAttributeMap()))
        return fail(QStringLiteral("Error adding profile settings attributes"));
    if (!saveCustomAttributes(attributes))
        return fail(QStringLiteral("Error saving custom workflow attributes"));
    if (!RefraxSDKWrapper::addViewingEnvToProfileParams(_params.get(), lighting))
        return fail(QStringLiteral("Error saving Lighting params"));
    // The handle gives up ownership before the call, since releasing them here as well after a
    // failure would free them twice. On success they are wrapped again and handed back to the
    // document; after a failure it has none.
    _YKProfileParams* const params = _params.release(); // a call that fails releases them
    if (!RefraxSDKWrapper::addProfileSettingsInfo(params, settings))
        return fail(QStringLiteral("Error saving profile settings params"));
    setProfileParams(EngineHandle<_YKProfileParams>(params));
    return true;
}

// --- Building

bool Cxf3OBCProfileFile1_1::correct(QList<Patch>& patches, const OBCInfo& obc) const {
    // The greys are copied for the same reason as in saveGrays(): work on their colours must not
    // reach the record's.
    QList<Patch> grays = obc.getGrayPatches(), corrected;
    grays.detach();
    const QVector<int> chosen = obc.getChosenMunsellIndices();
    if (!RefraxSDKWrapper::getOBCCorrectedMeasurements(patches, grays, chosen.constData(), chosen.size(), corrected))
        return fail(QStringLiteral("Cxf3OBCParametersFile1_1::saveProfile(): getOBCCorrectedMeasurements() failed."));

    // Finds the spectrum measured under M2, and is false when the patch has no such measurement or
    // no spectrum in it. Other lights are not looked at, so their values stay as measured.
    const auto spectrum = [](const Patch& patch, YKCT::ColorValue*& value) {
        YKCT::MeasuredColorValue* measurement = nullptr;
        return patch.measuredColor(IlluminationMode_M2, measurement) && measurement->colorValue(YK_SPECTRAL, value);
    };
    // Corrected patches are matched by position, so a list that came back shorter fails at its
    // first gap. Patches before the gap have been changed by then, which is why the caller passes
    // a copy and drops it on failure.
    for (int i = 0; i < patches.size(); ++i) {
        YKCT::ColorValue *measured = nullptr, *better = nullptr;
        if (i >= corrected.size() || !spectrum(patches[i], measured) || !spectrum(corrected[i], better))
            return fail(QStringLiteral("Cxf3OBCProfileFile1_1::saveProfile(): M2 lookup failed."));
        YKCT::SpectralColorValue *from = nullptr, *to = nullptr;
        measured->toSpectral(to);
        better->toSpectral(from);
        // Coordinates and wavelength range come from the corrected spectrum, but the calibration
        // standard stays that of the measured one.
        to->setCoordinates(from->coordinates(), from->range(), to->calibrationStandard());
    }
    return true;
}

bool Cxf3OBCProfileFile1_1::saveProfile(const TestChartInfo& shown, const ProfileSettingsInfo& settings,
                                        const LightingInfo& lighting, const OBCInfo& obc,
                                        _YKProgressControlHandle* progress, RFStatus* status) {
    *status = YK_BAD_PARAMETER; // until the engine has its say
    // The metadata is made before the costly work, so a failure here ends the build early. It has
    // to live until the engine has built the profile below.
    const EngineMap metadata(YKNameValueMapCreate());
    RFStatus attached = YK_OK;
    RefraxSDKWrapper::attachOBCPrinterMetadata(metadata.get(), attached);
    if (attached != YK_OK)
        return fail(QStringLiteral("Cxf3OBCParametersFile1_1::saveProfile(): YKNameValueMapCreate() failed."));

    // Patches of our own: the windows' thread may draw the chart meanwhile.
    TestChartInfo chart = shown;
    chart.setInkLimit(shown.getInkLimit()); // copies raise a low one
    // The correction changes M2 alone, so the build has to use that condition whatever the user
    // has on view.
    chart.selectedMeasurementCondition = IlluminationMode_M2;
    QList<Patch>& patches = chart.getTestChartPatches();
    // Taken before the correction, which overwrites spectra in place. Both lists are detached, so
    // that neither shares patches with the other or with the chart on view.
    QList<Patch> uncorrected = patches;
    uncorrected.detach();
    patches.detach();
    // The corrected spectra go in as the chart's ordinary measurements, and the measured ones
    // beside them under an ID of their own.
    if (!correct(patches, obc) || !saveWorkflowData(chart, obc, settings, {}, lighting) ||
        !saveMeasurements(IlluminationMode_M2, _uncorrectedIDStr, uncorrected, chart))
        return false;

    // Two parallel lists: the target at a position belongs to the measurement at the same
    // position. Both come from the corrected patches.
    QVector<_YKColor*> targets, measured;
    if (!PatchVec(patches).ykTargets(targets) ||
        !PatchVec(patches).ykMeasurements(IlluminationMode_M2, YK_SPECTRAL, measured))
        return false;
    return buildPrinterProfile(targets, measured, metadata.get(), progress, status);
}

bool Cxf3OBCProfileDocuments::saveOBCProfile(const QString& path, TestChartInfo& chart,
                                             const ProfileSettingsInfo& settings, const LightingInfo& lighting,
                                             const OBCInfo& obc, _YKProgressControlHandle* progress, RFStatus* status) {
    // The release is fixed, so the factory always gives a document and the pointer needs no check.
    // The document lives until the build has returned.
    return Cxf3OBCProfileFile::factory(path, CxfRelease_1_1)
        ->saveProfile(chart, settings, lighting, obc, progress, status);
}

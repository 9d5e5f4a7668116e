/*
 * Opens the document that a printer profile carries, reads a chart from it, and builds new
 * profiles along with the document that goes into them. The release found in the profile's text
 * picks the class: 1.0 only reads, 1.1 reads and builds, and anything else falls back on the
 * profile's own colour table. Opening keeps the engine's profile, the path, the title and the text
 * for the calls that follow. Building goes in a fixed order: engine colours from the patches, then
 * the document and its parameters, then the engine's build.
 */
#include "files/Cxf3ProfileFile.h"

#include "colour/PatchVec.h"
#include "engine/CxfWrapper.h"
#include "engine/EngineObjects.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/MeasurementQuestions.h"
#include "foundation/LogStream.h"
#include "records/DocumentChart.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/ActiveWorkflow.h"

#include <refrax/printer.h>
#include <refrax/profile.h>
#include <refrax/text.h>

#include <QFileInfo>

using YKCT::Patch;

// --- Which document a profile holds

std::unique_ptr<Cxf3ProfileFile> Cxf3ProfileFile::documentOf(eCxfReleasedVersion release) {
    switch (release) {
    case CxfRelease_1_0:
        return std::make_unique<Cxf3ProfileFile>(defaultLog());
    case CxfRelease_1_1:
        return std::make_unique<Cxf3ProfileFile1_1>(defaultLog());
    default:
        return nullptr;
    }
}

// Only sets the name. Nothing is opened here, so colorSpace() of such a document answers false.
std::unique_ptr<Cxf3ProfileFile> Cxf3ProfileFile::factory(const QString& profile, eCxfReleasedVersion release) {
    auto document = documentOf(release);
    if (document)
        document->_fileName = profile;
    return document;
}

std::unique_ptr<Cxf3ProfileFile> Cxf3ProfileFile::readProfileFactory(const QString& profile,
                                                                     eCxfReleasedVersion& release) {
    const QString text = CxfWrapper::getCxfStringFromProfile(profile);
    // A profile without any text counts as CxfRelease_NoDocument, which is ordinary and isn't
    // logged. CxfRelease_None means that there is a text but no release to go by, and only that
    // gets a message. Both end up with the external class below.
    release = text.isEmpty() ? CxfRelease_NoDocument : getVersionInfoFromCxf(text);
    if (release == CxfRelease_None)
        defaultLog()->message(QStringLiteral("Unsupported cxf but continue getting patches"));
    auto document = documentOf(release);
    if (!document)
        document = std::make_unique<Cxf3ExternalProfileFile>(defaultLog());
    // The release is set even when the result is null. The move has to be written out, because a
    // conditional expression would otherwise copy the pointer, which a unique_ptr forbids.
    return document->open(profile, text) ? std::move(document) : nullptr;
}

// The result speaks for the engine's profile alone: an empty text is no failure, since profiles of
// other programs have none. The title drops just the last suffix, so "proof.v2.icc" gives
// "proof.v2".
bool Cxf3ProfileFile::open(const QString& profile, const QString& text) {
    _profile.reset(YKProfileFromPathCreate(engineText(profile).get()));
    _profilePath = profile;
    _title = QFileInfo(profile).completeBaseName();
    _stream = text.toUtf8();
    return bool(_profile);
}

// After false the caller's space is as it was. A document that wasn't opened answers without a log
// entry; an error of the engine is logged.
bool Cxf3ProfileFile::colorSpace(YKColorSpace& space) const {
    if (!_profile)
        return false;
    RFStatus status = YK_OK;
    const YKColorSpace found = YKProfileGetColorSpace(_profile.get(), &status);
    if (status != YK_OK)
        return fail(QStringLiteral("YKProfileGetColorSpace() failed, error = %1.").arg(status));
    space = found;
    return true;
}

// --- Loading

bool Cxf3ProfileFile::load(TestChartInfo& chart, eWorkflowType workflow) {
    // Names the class below the direct base on purpose: this class derives from the 1.1 reader,
    // but a 1.0 document has to be read the 1.0 way.
    return Cxf3MeasurementFile::load(chart, workflow);
}

bool Cxf3ProfileFile1_1::load(TestChartInfo& chart, eWorkflowType workflow) {
    // Goes back to the 1.1 reading, which the parent class steps over.
    return Cxf3MeasurementFile1_1::load(chart, workflow);
}

bool Cxf3ExternalProfileFile::load(TestChartInfo& chart) {
    QList<Patch> patches;
    // The table is read before the question below, so that nobody is asked about a profile that
    // gives no colours.
    if (!loadDataFromA2B(_profilePath, patches, IlluminationMode_M2))
        return false;
    // Relies on M0, M1 and M2 following each other in the enum. Whatever lies outside, such as the
    // unset default, leads to the question.
    const bool isKnown = knownCondition >= IlluminationMode_M0 && knownCondition <= IlluminationMode_M2;
    const eIlluminationMode condition = isKnown ? knownCondition : askMeasurementCondition();
    for (const Patch& patch : std::as_const(patches)) {
        for (const auto& measurement : patch.measurements())
            measurement->setMeasurementCondition(condition);
    }
    takeDocumentChart(chart, patches, {}, ActiveWorkflow::type, WorkflowStep_Measurement);
    return true;
}

// --- Building

bool Cxf3ProfileFile::saveOBCProfile(TestChartInfo&, const ProfileSettingsInfo&, const LightingInfo&,
                                     _YKProgressControlHandle*, RFStatus*) {
    // The status isn't touched here, so a caller must go by the returned false.
    return fail(
        QStringLiteral("Cxf3ProfileFile::saveProfile(%1): creating v1.0 profiles is not supported.").arg(_fileName));
}

bool Cxf3ProfileFile1_1::saveOBCProfile(TestChartInfo& chart, const ProfileSettingsInfo& settings,
                                        const LightingInfo& lighting, _YKProgressControlHandle* progress,
                                        RFStatus* status) {
    // Patches of our own: their engine colours have to last while the chart's are converted and drawn.
    QList<Patch> patches = chart.getTestChartPatches();
    // A QList shares its data until one side writes. Detaching makes the copy now, before the
    // conversions below put engine colours into patches that the chart still shows.
    patches.detach();
    QVector<_YKColor*> targets, measured;
    *status = YK_BAD_PARAMETER; // until the engine has its say
    if (!measuredColors(patches, chart.selectedMeasurementCondition, measured))
        return fail(QStringLiteral(
            "Failed to create measurement YKColor Array from list of patches in createPrinterProfile()"));
    if (!YKCT::PatchVec(patches).ykTargets(targets))
        return fail(
            QStringLiteral("Failed to create target YKColor Array from list of patches in createPrinterProfile()"));

    // Owned here until the method returns, and so through the whole build, which only gets the
    // plain pointer.
    const EngineMap metadata(YKNameValueMapCreate());
    RFStatus attached = YK_OK;
    RefraxSDKWrapper::attachChromaforgeMetadata(metadata.get(), attached);
    if (attached != YK_OK)
        return fail(QStringLiteral("Error attaching meta data"));
    // Must come before the build, which uses the parameters that this completes.
    if (!describe(chart, settings, lighting))
        return false;

    return buildPrinterProfile(targets, measured, metadata.get(), progress, status);
}

// Fills the document and completes its parameters, which are those of the build.
bool Cxf3ProfileFile1_1::describe(const TestChartInfo& shown, const ProfileSettingsInfo& settings,
                                  const LightingInfo& lighting) {
    // Writing converts the colours, and so does the windows' thread when it draws them meanwhile.
    TestChartInfo chart = shown;
    chart.setInkLimit(shown.getInkLimit()); // copies raise a low one
    chart.getTestChartPatches().detach();
    if (!saveMeasurements(chart, {}))
        return fail(QStringLiteral("Error saving measurement data"));
    if (!saveCustomAttributes(settings.getAttributeMap()))
        return fail(QStringLiteral("Error adding profile settings attributes"));
    // Taken out of the owner first, or a failing call would leave it to release the same
    // parameters a second time. Once the call has succeeded, reset() gives them back, and a
    // failure with the lighting leaves them with their owner.
    _YKProfileParams* const params = _params.release(); // a call that fails releases them
    if (!RefraxSDKWrapper::addProfileSettingsInfo(params, settings))
        return fail(QStringLiteral("Error saving profile settings info"));
    _params.reset(params);
    if (!RefraxSDKWrapper::addViewingEnvToProfileParams(params, lighting))
        return fail(QStringLiteral("Error saving lighting info"));
    // Reached only with both settings and lighting in place; every failure above returns first,
    // and saveOBCProfile() then doesn't build.
    setProfileParams(std::move(_params));
    return true;
}

bool Cxf3ProfileDocuments::saveProfile(const QString& path, TestChartInfo& chart, const ProfileSettingsInfo& settings,
                                       const LightingInfo& lighting, _YKProgressControlHandle* progress,
                                       RFStatus* status) {
    // For release 1.1 the factory gives a document in every case, hence no test for null. The
    // document is a temporary that lasts until the build returns.
    return Cxf3ProfileFile::factory(path, CxfRelease_1_1)->saveOBCProfile(chart, settings, lighting, progress, status);
}

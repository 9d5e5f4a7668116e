/*
 * Turns measured colours into reference patches for checking a display. The loaders get patches
 * from a resource, a published printing condition or a measurement file and pass them to take(),
 * which has makeReference() convert them and replaces the current set only if that succeeds.
 * Failures are thrown as EngineFailure within completed(), so callers see just false or an empty
 * list. As each patch keeps its measured colour, the set can be converted again when the display's
 * profile changes.
 */
#include "display/verification/ReferencePatchSetModels.h"

#include "colour/CmykColorValue.h"
#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/ProfilesDirectory.h"
#include "colour/SpectralColorValue.h"
#include "engine/CxfWrapper.h"
#include "engine/EngineCall.h"
#include "files/Cxf3MeasurementFile.h"
#include "records/ControlWedges.h"
#include "records/PrintingConditions.h"
#include "records/SharedConstants.h"
#include "records/TestChartInfo.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/profile.h>

#include <QFileInfo>

using namespace YKCT;

namespace {

// The first of its measurements, with L*a*b* from the spectrum where there is one.
std::unique_ptr<MeasuredColorValue> referenceColor(const Patch& patch) {
    MeasuredColorValue* found = nullptr;
    // The order decides: a patch measured in both M0 and M1 gives its M0 colour.
    for (const eIlluminationMode mode : {IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2,
                                         IlluminationMode_Ambient, IlluminationMode_Emissive}) {
        if (patch.measuredColor(mode, found))
            break;
    }
    if (!found)
        throw EngineFailure(QStringLiteral("Failed to load measurements"));
    // A copy, because its L*a*b* may be replaced below, and because it has to outlive
    // clearMeasurements() in makeReference().
    auto color = std::make_unique<MeasuredColorValue>(*found);
    ColorValue* value = nullptr;
    SpectralColorValue* spectrum = nullptr;
    // A spectrum takes precedence over L*a*b* that came with the measurement. Without one the
    // colour is returned as it is, and makeReference() fails if it has no L*a*b* either.
    if (color->colorValue(YK_SPECTRAL, value) && value->toSpectral(spectrum)) {
        auto lab = std::make_unique<LabColorValue>();
        if (!spectrum->convertTo(*lab, YK_ILLUMINANT_D50, 0))
            throw EngineFailure(QStringLiteral("Failed to convert Spectral values to Lab color space."));
        color->color().setColorValue(lab.release());
    }
    return color;
}

PatchList_t chartPatches(eDisplayQAStandardPatchSetType chart) {
    if (chart == StandardPatchSet_IDEAlliance2009)
        return ControlWedges::patches(ControlWedgeType_IDEAlliance2009);
    if (chart == StandardPatchSet_MediaWedge3)
        return ControlWedges::patches(ControlWedgeType_UgraFograV3AED);
    // What is built here has ink amounts and no measurements, so colours have to be added before
    // makeReference(), which fails on a patch without any. Each chart not named above gets the
    // IT8.7/3 inks.
    PatchList_t patches;
    for (const Cmyk& inks :
         chart == StandardPatchSet_IT8_7_4 ? ControlWedges::iso12642Colors() : ControlWedges::it8_7_3Colors()) {
        patches += Patch();
        patches.last().addTargetColor(CmykColorValue(QVector<double>(inks.begin(), inks.end())));
    }
    return patches;
}

// Tables go by longer names: "FOGRA39L (Fogra)", "FOGRA31, Media Wedge only (Fogra)".
PatchList_t publishedCondition(const QString& condition) {
    // "FOGRA39L" fits "FOGRA39L (Fogra)" by the first test. "FOGRA31L" loses its last letter for
    // the second and fits "FOGRA31, Media Wedge only (Fogra)". The bracket or comma keeps a name
    // from matching a longer one that merely starts alike.
    for (const QString& name : PrintingConditions::names()) {
        if (name.startsWith(condition + " (") || name.startsWith(condition.chopped(1) + ','))
            return PrintingConditions::patches(name);
    }
    return {};
}

} // namespace

// Changes the patches in place, one after the other, so a failure midway leaves some converted and
// some not. That is why take() works on a list of its own.
bool ReferencePatchSetModel::makeReference(PatchList_t& patches, const QString& displayProfile) {
    return completed(QStringLiteral("Failed to load measurements"), [&] {
        RFStatus status = YK_OK;
        const EngineTransform transform(ColorValue::createHandleFromTwoProfiles(
            ProfilesDirectory::getInstance()->getLabProfilePath(), displayProfile, status));
        if (!transform || status != YK_OK)
            throw EngineFailure(QStringLiteral("Failed to convert LAB values to profile color space. Profiler[ %1 ]")
                                    .arg(displayProfile));
        for (Patch& patch : patches) {
            std::unique_ptr<MeasuredColorValue> color = referenceColor(patch);
            ColorValue* lab = nullptr;
            if (!color->colorValue(YK_LAB, lab))
                throw EngineFailure(QStringLiteral("Failed to load Lab or spectral measurements"));
            const EngineColor device(ENGINE_CALL(YKTransformDoTransform, transform.get(), lab->ykUpdate()));
            const std::unique_ptr<ColorValue> target(ColorValue::colorValueFactory(device.get()));
            // A display profile has to give RGB; one that yields another colour space, such as
            // CMYK, is refused here.
            if (!target || target->colorSpace() != YK_RGB || !patch.setTargetColor(target.get()))
                throw EngineFailure(
                    QStringLiteral("Error converting Lab to device; ProfileName: %1").arg(displayProfile));
            // The old measurements go before the new one is added, or it would be cleared with
            // them. It then is the patch's only one, from which a later conversion starts.
            patch.clearMeasurements();
            patch.addMeasuredColor(color.release());
        }
    });
}

// The list comes by value, so after a failure _patches and _name are still the former ones. Both
// are set before the signal, so that receivers find them matching.
bool ReferencePatchSetModel::take(PatchList_t patches, const QString& name) {
    if (patches.isEmpty() || !makeReference(patches, _targetColorProfilePath))
        return false;
    _patches = patches;
    _name = name;
    emit sgPatchesChanged();
    return true;
}

// Targets of another profile must never be shown.
void ReferencePatchSetModel::onTargetColorProfilePathUpdated() {
    // Converts the current patches from their kept measurements. An empty set is refused by take()
    // as well and is cleared too.
    if (!take(_patches, _name))
        clearPatchSet(true);
}

PatchList_t ReferencePatchSetModel::readMeasurementFile(const QString& path) {
    TestChartInfo chart;
    const bool isRead = completed(QStringLiteral("Error opening stream from file: %1").arg(path), [&] {
        eCxfReleasedVersion release = CxfRelease_None;
        const std::unique_ptr<Cxf3MeasurementFile> document = Cxf3MeasurementFile::readFactory(path, release);
        if (!document || !document->load(chart, WorkflowModel::getWorkflowType()))
            throw EngineFailure(QStringLiteral("Failed to deserialize and update from file: %1").arg(path));
    });
    // A failed load may have left some patches in the chart, so these are not handed out.
    return isRead ? chart.getTestChartPatches() : PatchList_t();
}

// --- Standards

QStringList DisplayStandardPatchSetModel::getReferenceFileTypes(eDisplayQAStandardPatchSetType chart) {
    if (chart == StandardPatchSet_Swatchbay)
        return {};
    QStringList names{"GRACoL 2006 Coated 1", "SWOP 2006 Coated 3", "SWOP 2006 Coated 5"};
    // These two charts are offered the three conditions above. The media wedge and IT8.7/3 also
    // get FOGRA31L to FOGRA47L and FOGRA9S, 21 in all.
    if (chart == StandardPatchSet_IDEAlliance2009 || chart == StandardPatchSet_IT8_7_4)
        return names;
    for (int number = 31; number <= 47; ++number)
        names += QStringLiteral("FOGRA%1L").arg(number);
    return names << QStringLiteral("FOGRA9S");
}

bool DisplayStandardPatchSetModel::loadDisplaySwatchbayReferencePatches() {
    const YKStreamHandle stream = CxfWrapper::openReadCxfStream(SWATCHBAY24_CXF_RESOURCE);
    if (stream == CxfWrapper::NOT_A_HANDLE)
        return Logger::display().fail(
            QStringLiteral("Error opening Swatch Color Chart resource: %1").arg(SWATCHBAY24_CXF_RESOURCE));
    QVector<_YKColor*> colors;
    PatchList_t patches;
    const bool isRead =
        CxfWrapper::deserializeMeasurementsFromCxf(stream, colors) &&
        PatchVec(patches).ykAddMeasurements(IlluminationMode_Emissive, colors.constData(), colors.size());
    // Closed whether or not the reading succeeded, and before take(), which no longer needs it.
    CxfWrapper::closeCxfStream(stream);
    return isRead && take(patches, QStringLiteral("Swatchbay® 24 Patch"));
}

bool DisplayStandardPatchSetModel::loadDisplayReferencePatchSet(eDisplayQAStandardPatchSetType chart,
                                                                const QString& condition) {
    const QString path = WorkspaceUtilities::getReferenceMeasurementPath(TestChartColorSpace_CMYK) + condition + ".mxf";
    PatchList_t printed = publishedCondition(condition); // whatever a file of the user's own is called
    // Has an empty path for a published condition, which no file can change. Otherwise it is made
    // before the reading, so that it stands for the file as it was then.
    const RememberedFile file(printed.isEmpty() ? path : QString());
    if (printed.isEmpty() && QFileInfo::exists(path))
        printed = readMeasurementFile(path);
    if (printed.isEmpty())
        return Logger::general().fail(QStringLiteral("Error opening stream from file: %1").arg(path));
    PatchList_t patches = chartPatches(chart);
    // If the printed colours don't serve for this chart, take() isn't reached, and both the former
    // set and _files stay as they are.
    const bool isTaken = ControlWedges::containsTargetPatchList(patches, printed) && take(patches, condition);
    if (isTaken)
        _files[condition] = file;
    return isTaken;
}

bool DisplayStandardPatchSetModel::isFileAnother() const {
    // value() returns a default RememberedFile for a name without an entry, such as that of the
    // 24-patch target, and adds none to the hash.
    return _files.value(_name).look() == RememberedFile::State::Changed;
}

// --- Files

bool CustomPatchSetModel::loadMeasurementFile(const QString& path) {
    const RememberedFile file(path);
    const bool isTaken = take(readMeasurementFile(path), QFileInfo(path).completeBaseName());
    if (isTaken)
        _file = file;
    return isTaken;
}

void CustomPatchSetModel::onSaved(const QString& path) {
    // Saving over the file that the patches came from would otherwise count as a change made by
    // someone else. A copy saved elsewhere leaves the remembered file alone.
    if (QFileInfo(path) == QFileInfo(_file.path()))
        _file = RememberedFile(path);
}

bool CustomPatchSetModel::isFileAnother() {
    // After a rename _file has the new path, from which the name is taken below. The content is
    // the same, so the answer is still false.
    const RememberedFile::State state = _file.look();
    if (state == RememberedFile::State::Renamed)
        _name = QFileInfo(_file.path()).completeBaseName();
    return state == RememberedFile::State::Changed;
}

void CustomPatchSetModel::clearPatchSet(bool notify) {
    // Forgotten before the base class clears and perhaps notifies, so that receivers find no file
    // that belongs to the old patches.
    _file = {};
    ReferencePatchSetModel::clearPatchSet(notify);
}

#include "moc_ReferencePatchSetModels.cpp"

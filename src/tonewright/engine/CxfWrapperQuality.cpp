/*
 * Turns two records into CxF3 text and back: the brightener chart with its grays, read as M0 and
 * M2, and the print quality record's control wedge and reference chart, read as M2 only. To write,
 * patch lists become parallel arrays of colour pointers that go to the engine in one call together
 * with an attribute map. To read, the engine fills ReadArrays, from which patches are built in
 * local lists before the caller's lists are touched. The brightener pair gives up at the first
 * missing piece, while the quality pair logs it and carries on with what it has.
 */
#include "engine/CxfWrapper.h"

#include "colour/PatchVec.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "records/PrinterQAInfo.h"
#include "records/TestChartInfo.h"
#include "vocabulary/Exception.h"

#include <refrax/text.h>

// Charts measured for papers with optical brighteners, and measured control wedges.

using YKCT::Patch;
using YKCT::PatchVec;

namespace {

EngineMap engineMap(const AttributeMap& attributes) {
    EngineMap map(YKNameValueMapCreate());
    RefraxUtilities::convertQMapToYKNameValueMap(map.get(), attributes);
    return map;
}

// A chart's targets and its readings with and without ultraviolet light. The colours belong to the patches.
struct BrightenerArrays {
    // Entry i of each array belongs to patch i. The engine is told only the size of targets, so m0
    // and m2 need just as many entries in the same order.
    QVector<_YKColor*> targets, m0, m2;

    // Stops at the first array that can't be had. The kind goes straight into the log text, so it
    // brings its own trailing space: "Gray " gives "Error converting Gray M0 Patch Info to YKColor
    // Array".
    bool collect(QList<Patch>& patches, const char* kind) {
        const auto missing = [kind](const char* reading) {
            return cxfError(QStringLiteral("Error converting %1%2 Patch Info to YKColor Array")
                                .arg(QString::fromLatin1(kind), reading));
        };
        PatchVec list(patches);
        if (!list.ykTargets(targets))
            return missing("Ink");
        if (!list.ykMeasurements(IlluminationMode_M0, YKCT::AnyValue(), m0))
            return missing("M0");
        // missing answers false, so the result is that of ykMeasurements, and the log entry is
        // written only when that fails.
        return list.ykMeasurements(IlluminationMode_M2, YKCT::AnyValue(), m2) || missing("M2");
    }
};

} // namespace

// --- Brighteners

QString CxfWrapper::serializeOBCDataToCxf(const TestChartInfo& chart, const PlusNColorInfo* inks, QList<Patch> grays,
                                          const AttributeMap& attributes) {
    // The default argument is evaluated where failed is called, so the log names the line that
    // gave up and not this lambda.
    const auto failed = [](const QString& text, std::source_location where = std::source_location::current()) {
        cxfError(text, where);
        return QString();
    };
    // Has to live until the engine call is done, since the arrays in measured point at colours
    // that these patches own.
    QList<Patch> patches = chart.getTestChartPatches();
    BrightenerArrays measured, gray;
    if (patches.isEmpty())
        return failed(QStringLiteral("No measured colors."));
    if (!measured.collect(patches, ""))
        return {};
    if (grays.isEmpty())
        return failed(QStringLiteral("No OBC gray colors."));
    if (!gray.collect(grays, "Gray "))
        return {};

    const EngineHandle<_YKProfileParams> params(RefraxSDKWrapper::createPrinterProfileParams(chart.colorSpace, inks));
    const EngineMap map = engineMap(attributes);
    const CxfStream stream;
    if (!stream)
        return failed(QStringLiteral("CxF3 stream open failed."));
    CxfMessage message;
    RFStatus status = YK_OK;
    // Takes the count, targets, M0 and M2 of the chart, then the same four of the grays. The
    // arrays share one type, so swapping m0 and m2 would compile and file the readings under the
    // wrong light.
    if (!YKCxf3AddOBCData(stream.handle(), measured.targets.size(), measured.targets.constData(),
                          measured.m0.constData(), measured.m2.constData(), gray.targets.size(),
                          gray.targets.constData(), gray.m0.constData(), gray.m2.constData(), params.get(), map.get(),
                          message.out(), &status))
        return failed(QStringLiteral("Error marshaling OBC data to CxF.\n    Error code: %1\n     CxF error: %2")
                          .arg(status)
                          .arg(message.text()));
    // deSerializeOBCDataFromCxf asks for the standard under this same group name, so the two must
    // change together.
    if (!setCalibrationStandard(stream.handle(), xstrUVIncludeGroupName, chart.measurementCalibration))
        return {};
    // Overwrites the status of the marshaling call, so the message below reports the code of the
    // writing. An empty text counts as a failure.
    const QString text = stream.text(status);
    return text.isEmpty() ? failed(QStringLiteral("Error writing data to CxF. Error code: %1").arg(status)) : text;
}

namespace {

// What the engine hands back for one chart: a single count that holds for each array it filled.
struct ReadArrays {
    int count = 0;
    _YKColor** targets = nullptr;
    _YKColor** m0 = nullptr;
    _YKColor** m2 = nullptr;

    // Asks for all three arrays and doesn't look at the count. The quality record has no M0 and
    // leaves that pointer null, so its reader tests the pointers it needs one by one instead.
    explicit operator bool() const { return targets && m0 && m2; }

    // Builds the patches in a list of its own, so a failure halfway leaves the caller's list as it
    // was. Targets go first because they make the patches to which the readings are then attached.
    bool append(QList<Patch>& patches, const char* gray) const {
        const auto failed = [gray](const QString& what) {
            return cxfError(QStringLiteral("CxfWrapper::deSerializeOBCDataFromCxf(): set %1%2 failed.")
                                .arg(QString::fromLatin1(gray), what));
        };
        QList<Patch> loaded;
        PatchVec list(loaded);
        if (!list.ykAddTargets(targets, count))
            return failed(*gray ? QStringLiteral("targets") : QStringLiteral("ink values"));
        if (!list.ykSetMeasurements(IlluminationMode_M0, m0, count))
            return failed(QStringLiteral("m0 measurements"));
        if (!list.ykSetMeasurements(IlluminationMode_M2, m2, count))
            return failed(QStringLiteral("m2 measurements"));
        patches += loaded;
        return true;
    }
};

} // namespace

// Appends to patches and grays but replaces attributes, and does so only once the last check has
// passed.
bool CxfWrapper::deSerializeOBCDataFromCxf(const QString& text, QList<Patch>& patches, QList<Patch>& grays,
                                           AttributeMap& attributes, eDeviceCalibrationStandard& declared,
                                           bool isAnchor, eWorkflowType workflow) {
    const CxfStream stream;
    if (!stream)
        return cxfError(
            QStringLiteral("Error unmarshaling patch data: YKCxf3OpenStream() Error code: %1").arg(stream.status()));
    const EngineMap map(YKNameValueMapCreate());
    ReadArrays measured, gray;
    CxfMessage message;
    RFStatus status = YK_OK;
    // The temporary from engineText lasts to the end of this statement and so outlives the call.
    // Success is judged below from the arrays and the status.
    YKOBCDataUnMarshalFromCxf3(stream.handle(), engineText(text).get(), &measured.count, &measured.targets,
                               &measured.m0, &measured.m2, &gray.count, &gray.targets, &gray.m0, &gray.m2, map.get(),
                               message.out(), &status);
    // The grays are as necessary as the chart, which matches the writer: it makes no document
    // without them.
    if (!measured || !gray || status != YK_OK)
        return cxfError(QStringLiteral("Error unmarshaling patch data from cxf.\n  Error code: %1\n  CxF error: %2")
                            .arg(status)
                            .arg(message.text(QStringLiteral("Unknown"))));
    eDeviceCalibrationStandard import = CalibrationStandard_Unset;
    if (!getCalibrationStandard(stream.handle(), xstrUVIncludeGroupName, import, declared, isAnchor, workflow))
        return cxfError(QStringLiteral("Error getting calibration standard from group '%1' OBC measurement file. ")
                            .arg(xstrUVIncludeGroupName));
    // Chart and grays share one list so that a single conversion treats them alike.
    QList<Patch> all;
    if (!measured.append(all, "") || !gray.append(all, "gray "))
        return false;
    // Takes declared before import, the reverse of getCalibrationStandard above; both are the same
    // enum, so the compiler won't notice a mix-up. An unconverted calibration is only noted and
    // loading goes on.
    if (!CxfFile::convertCalibration(all, declared, import))
        Logger::general().message(QStringLiteral("Note: did not convert measurement calibration."));
    // Splits the list where the grays begin: with 24 chart patches and 6 grays, the first 24 go to
    // patches and the rest, from index 24, to grays. This relies on the conversion keeping number
    // and order.
    patches += all.mid(0, measured.count);
    grays += all.mid(measured.count);
    attributes = RefraxUtilities::convertYKNameValueMapToQMap(map.get());
    return true;
}

// --- Print quality

namespace {

// A chart of the quality record. What is incomplete is left out: the engine gets whole arrays or none.
struct QualityArrays {
    QList<Patch> patches; // whose colours they are
    QVector<_YKColor*> targets, m2;

    // Readings and targets are fetched independently, so losing one is logged and leaves the other
    // in place. An empty chart is passed over silently because serializePrinterQAWorkflowToCxf has
    // logged it already.
    QualityArrays(const QList<Patch>& measured, const char* name)
        : patches(measured) {
        if (patches.isEmpty())
            return;
        const auto missing = [name](const char* what) {
            cxfError(QStringLiteral("Error getting %1 %2.").arg(QString::fromLatin1(name), what));
        };
        PatchVec list(patches);
        if (!list.ykMeasurements(IlluminationMode_M2, YKCT::AnyValue(), m2)) {
            missing("measurements");
            // Drops whatever the failed call may have put in, so that measured() answers null and
            // not a short array.
            m2.clear();
        }
        if (!list.ykTargets(targets)) {
            missing("targets");
            targets.clear();
        }
    }

    // The pointer for an empty vector need not be null, so missing readings are made an explicit
    // null. A chart of 24 targets without readings is sent as 24, the targets and null.
    _YKColor* const* measured() const { return m2.isEmpty() ? nullptr : m2.constData(); }
};

// Replaces the list only by one that could be read as a whole.
void replaceBy(const ReadArrays& arrays, QList<Patch>& patches) {
    QList<Patch> loaded;
    PatchVec list(loaded);
    // Each step runs only if the one before it succeeded, and each pointer is tested before it is
    // used.
    if (arrays.targets && list.ykAddTargets(arrays.targets, arrays.count) && arrays.m2 &&
        list.ykSetMeasurements(IlluminationMode_M2, arrays.m2, arrays.count))
        patches = loaded;
}

} // namespace

QString CxfWrapper::serializePrinterQAWorkflowToCxf(const PrinterQAInfo& quality, const AttributeMap& attributes) {
    // Only logged: an empty chart goes to the engine with a count of 0, and the other chart is
    // still written.
    if (quality.measuredPatches.isEmpty())
        cxfError(QStringLiteral("No control wedge patches available"));
    if (quality.referencePatches.isEmpty())
        cxfError(QStringLiteral("No reference chart patches."));
    const QualityArrays wedge(quality.measuredPatches, "control wedge");
    const QualityArrays reference(quality.referencePatches, "reference");
    const EngineMap map = engineMap(attributes);
    CxfMessage message;
    RFStatus status = YK_OK;
    const EngineText text(YKPrinterQAWorkflowMarshalToCxf3(
        wedge.targets.size(), wedge.targets.constData(), wedge.measured(), reference.targets.size(),
        reference.targets.constData(), reference.measured(), map.get(), message.out(), &status));
    // Both are required, since a text may come with an error status; its handle releases it in
    // either case.
    if (text && status == YK_OK)
        return fromEngineText(text.get());
    cxfError(QStringLiteral("Error marshaling patch data to cxf.\n  Error code: %1\n  CxF error: %2")
                 .arg(status)
                 .arg(message.text()));
    return {};
}

bool CxfWrapper::deSerializePrinterQAWorkflowFromCxf(const QString& text, PrinterQAInfo& quality,
                                                     AttributeMap& attributes) {
    const CxfStream stream;
    if (!stream)
        return cxfError(
            QStringLiteral("Error unmarshaling patch data: YKCxf3OpenStream() Error code: %1").arg(stream.status()));
    const EngineMap map(YKNameValueMapCreate());
    ReadArrays wedge, reference;
    CxfMessage message;
    RFStatus status = YK_OK;
    YKPrinterQAWorkflowUnMarshalFromCxf3(stream.handle(), engineText(text).get(), &wedge.count, &wedge.targets,
                                         &wedge.m2, &reference.count, &reference.targets, &reference.m2, map.get(),
                                         message.out(), &status);
    // Only the wedge's targets are indispensable. Without its readings, or without the reference
    // chart, loading still succeeds and replaceBy keeps the list that the record had.
    if (!wedge.targets || status != YK_OK)
        return cxfError(QStringLiteral("Error unmarshaling patch data from cxf.\n  Error code: %1\n  CxF error: %2")
                            .arg(status)
                            .arg(message.text()));
    replaceBy(wedge, quality.measuredPatches);
    replaceBy(reference, quality.referencePatches);
    attributes = RefraxUtilities::convertYKNameValueMapToQMap(map.get());
    // Comes last because it needs the attributes just read from the document.
    quality.updateFromAttributeMap(attributes);
    return true;
}

/*
 * Reads and writes the patches and attributes of a CxF document through the engine's handle, and
 * serves as the ground for the richer documents. Opening starts with finding the release, by which
 * a factory picks the class. load() reads targets and attributes into members and then lets the
 * virtual fillChart() pass them to a chart; a whole chart instead goes in and out by its named
 * groups of patches. Errors take two ways: fail() logs and gives false, while failHard() and
 * giveUpOn() throw, so callers must be ready for both.
 */
#include "files/Cxf3PatchSetFile.h"

#include "colour/ColorToolsLogger.h"
#include "colour/PatchVec.h"
#include "colour/RgbColorValue.h"
#include "engine/CxfWrapper.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "files/DocumentModels.h"
#include "foundation/Customization.h"
#include "foundation/LogStream.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "records/DocumentChart.h"
#include "records/TestChartInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/Exception.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <refrax/cxf3.h>
#include <refrax/text.h>

#include <QApplication>

using YKCT::Patch;
using YKCT::PatchVec;

namespace {

[[noreturn]] void giveUpOn(const QString& text) {
    // The program may be showing a wait cursor; the arrow holds while the box is open and goes
    // when the exception leaves this function.
    const OverrideCursor cursor(Qt::ArrowCursor);
    MessageBox::critical(QApplication::activeWindow(), Customization::instance()->productName(), text);
    throw Exception(Exception::Failure, text);
}

} // namespace

LogStream* Cxf3PatchSetFile::defaultLog() {
    // Called for its effect alone, so that the logger exists before one of its streams is asked
    // for.
    YKCT::ColorToolsLogger::getInstance();
    return YKCT::ColorToolsLogger::getStream(0);
}

bool Cxf3PatchSetFile::fail(const QString& text, std::source_location where) const {
    // The result is always false, so that callers can write "return fail(...)" or put it behind an
    // "||". The place logged is the one handed in.
    _log->error(sourceLocation(where), text);
    return false;
}

void Cxf3PatchSetFile::failHard(const QString& text, std::source_location where) const {
    // For errors that the callers are not expected to check: the text goes to the log first and
    // then travels with the exception.
    fail(text, where);
    throw Exception(Exception::Failure, text);
}

// --- Releases

eCxfReleasedVersion Cxf3PatchSetFile::getVersionInfo(const QString& path) {
    // This is 65536, the limit for the first attempt, so that a large file needn't be read whole
    // just to learn its release.
    constexpr int firstLines = 1 << 16; // usually tell it
    QString text, creator, application, version;
    if (!openFile(path, text, firstLines))
        giveUpOn(QStringLiteral("Could not open file: \n\n%1").arg(path));
    const auto isTold = [&] { return CxfIO::getVersionInfoFromCxf(text, creator, application, version); };
    // The second, unlimited reading happens when the start told nothing or named no creator. After
    // it an empty creator is accepted, because there is no more text to look at. A file that can't
    // be opened or understood shows a message and throws, so the factories that call this don't
    // return null for it.
    if ((!isTold() || creator.isEmpty()) && !(openFile(path, text) && isTold()))
        giveUpOn(QStringLiteral("Error reading CxF version information: \n\n%1").arg(path));
    return getCurrentVersionInfo(creator, application, version);
}

std::unique_ptr<Cxf3PatchSetFile> Cxf3PatchSetFile::readFactory(const QString& path, eCxfReleasedVersion& release) {
    release = getVersionInfo(path);
    std::unique_ptr<Cxf3PatchSetFile> document;
    // Any other release gives null, with the release still told to the caller.
    if (release == CxfRelease_1_0)
        document = std::make_unique<Cxf3PatchSetFile>(defaultLog());
    else if (release == CxfRelease_1_1)
        document = std::make_unique<Cxf3PatchSetFile1_1>(defaultLog());
    if (document)
        document->_fileName = path;
    return document;
}

void Cxf3PatchSetFile::addCurrentVersionInfo() {
    // Needs an open document. It throws instead of returning false, so everything that saves
    // targets can throw too.
    RFStatus status = YK_OK;
    YKCxf3SetAppVersion(_handle, engineText(_APP_CHROMAFORGE_NAME).get(), engineText(_APP_CURRENT_VERSION).get(),
                        &status);
    if (status != YK_OK)
        failHard(QStringLiteral("addCurrentVersionInfo(): YKCxf3SetAppVersion failed. Error = %1.").arg(status));
}

// --- Targets

bool Cxf3PatchSetFile::load(TestChartInfo& chart) {
    // The chart is filled after all three steps have succeeded; before that just the document's
    // own members change.
    if (!read() || !loadTargets(_patches) || !loadCustomAttributes(_attributes))
        return false;
    fillChart(chart, ActiveWorkflow::type, WorkflowStep_PatchSet);
    return true;
}

void Cxf3PatchSetFile::fillChart(TestChartInfo& chart, eWorkflowType workflow, eWorkflowStep step) {
    // Derived documents override this to give the chart more or less than targets and attributes,
    // while load() stays the same.
    takeDocumentChart(chart, _patches, _attributes, workflow, step);
}

bool Cxf3PatchSetFile::loadTargets(QList<Patch>& patches) {
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    RFStatus status = YK_OK;
    // The placeholder is looked for first. Finding it means that the chart has no known targets:
    // the result is true and the list gets no patches. An error here is the normal case and just
    // leads on to the real targets.
    YKCxf3GetColors(_handle, engineText(_placeholderTargetIDStr).get(), &colors, &count, &status);
    if (status == YK_OK)
        return true;
    YKCxf3GetColors(_handle, engineText(_targetIDStr).get(), &colors, &count, &status);
    if (status != YK_OK)
        return fail(
            QStringLiteral("Error getting target colors. targetID=%1, error=%2.").arg(_targetIDStr).arg(status));
    return PatchVec(patches).ykAddTargets(colors, count) || fail(QStringLiteral("ykAddTargets() failed."));
}

bool Cxf3PatchSetFile::getTargetColors(const QString& group, YKColorSpace space, QList<Patch>& patches) {
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    // When the group can't be had in this colour space, the list is left as it was.
    if (!getColorObjects(group, space, colors, count, false))
        return false;
    patches.clear();
    // All or nothing: one colour that can't become a target empties the list again, so a caller
    // never gets part of a group. The patch is appended first because the colour is added to the
    // one in the list.
    for (unsigned long i = 0; i < count; ++i) {
        patches.append(Patch());
        if (!patches.last().addTargetColor(YKCT::ColorValue::colorValueFactory(colors[i]))) {
            patches.clear();
            return false;
        }
    }
    return true;
}

bool Cxf3PatchSetFile::addColorGroup(const QString& group, QList<Patch>& patches, _YKProfileParams* params) {
    QVector<_YKColor*> colors;
    // Both failures throw and the result is otherwise true, so a caller may ignore it.
    if (!PatchVec(patches).ykTargets(colors))
        failHard(QStringLiteral("Error converting '%1' Patches to YKColor Array").arg(group));
    CxfMessage message;
    RFStatus status = YK_OK;
    YKCxf3AddColors(_handle, engineText(group).get(), colors.constData(), patches.size(), params, message.out(),
                    &status);
    if (status != YK_OK)
        failHard(QStringLiteral("%1. Error code = %2.").arg(message.text()).arg(status));
    return true;
}

// --- Attributes

bool Cxf3PatchSetFile::loadCustomAttributes(AttributeMap& attributes) {
    RFStatus status = YK_OK;
    // The map belongs to this function and is released on return; the attributes are copied out of
    // it before that. The caller's map is replaced as a whole, and just when both engine calls
    // have succeeded.
    const EngineMap map(YKNameValueMapCreate(&status));
    if (status != YK_OK)
        return fail(QStringLiteral("YKNameValueMapCreate() failed. Error = %1.").arg(status));
    YKCxf3GetCustomAttributes(_handle, map.get(), &status);
    if (status != YK_OK)
        return fail(QStringLiteral("YKCxf3GetCustomAttributes() failed. Error = %1.").arg(status));
    attributes = RefraxUtilities::convertYKNameValueMapToQMap(map.get());
    return true;
}

bool Cxf3PatchSetFile::saveCustomAttributes(const AttributeMap& attributes) {
    // Both failures are logged in the same form, with the name of the engine's call and its code.
    const auto failed = [this](const char* call, RFStatus status) {
        return fail(QStringLiteral("Cxf3PatchSetFile1_1::addCustomAttributes(): %1() failed. Error code: %2")
                        .arg(call)
                        .arg(status));
    };
    RFStatus status = YK_OK;
    const EngineMap map(YKNameValueMapCreate(&status));
    if (status != YK_OK)
        return failed("YKNameValueMapCreate", status);
    RefraxUtilities::convertQMapToYKNameValueMap(map.get(), attributes);
    // Adds to the document, so one save may call this several times with different maps, as a
    // workflow does for its settings and its own attributes.
    YKCxf3AddCustomAttributes(_handle, map.get(), &status);
    return status == YK_OK || failed("YKCxf3AddCustomAttributes", status);
}

bool Cxf3PatchSetFile::getCustomAttributes(AttributeMap& attributes) const {
    // Gives what was loaded last, without asking the document again.
    attributes = _attributes;
    return true;
}

bool Cxf3PatchSetFile::findAttribute(const QString& key, QString& value) const {
    const auto found = _attributes.find(key);
    // A missing key leaves the value alone, so a caller can set its default beforehand.
    if (found == _attributes.end())
        return false;
    value = found.value();
    return true;
}

// --- A whole chart

EngineHandle<_YKProfileParams> Cxf3PatchSetFile::inkParams(const TestChartInfo& chart) {
    // May be empty when the engine can't make parameters for these inks; the names are then
    // skipped.
    EngineHandle<_YKProfileParams> params(
        RefraxSDKWrapper::createPrinterProfileParams(chart.colorSpace, chart.plusNColorInfo()));
    if (params)
        CxfWrapper::addNColorNamesToParamsRef(params.get(), chart);
    return params;
}

bool Cxf3PatchSetFile::addTestChartInfo(TestChartInfo& chart) {
    // Kept to the end of the function, since each group of colours and of spot names below is
    // added with the same inks.
    const auto params = inkParams(chart);
    RFStatus status = YK_OK;
    YKCxf3AddProfileParams(_handle, params.get(), &status);
    if (status != YK_OK)
        return fail(QStringLiteral("Error adding profile params. Error code: %1").arg(status));

    const std::pair<QLatin1String, QList<Patch>*> groups[] = {{_coreIDStr, &chart.getCorePatches()},
                                                              {_baseIDStr, &chart.getBaseSpotPatches()},
                                                              {_spotIDStr, &chart.getSpotPatches()},
                                                              {_imageIDStr, &chart.getImagePatches()}};
    // The result needs no check, as a group that can't be added throws. The parameters' errors and
    // those of the names below come back as false instead.
    for (const auto& [name, patches] : groups)
        addColorGroup(name, *patches, params.get());
    // A second pass, so that all four groups are in the document before the first one gets its
    // names.
    for (const auto& [name, patches] : groups) {
        YKCxf3AddSpotColorNames(_handle, engineText(name).get(), params.get(), &status);
        if (status != YK_OK)
            return fail(QStringLiteral("Error adding spot color names. Error code: %1").arg(status));
    }
    return saveCustomAttributes(chart.getAttributeMap());
}

bool Cxf3PatchSetFile::getTestChartInfo(TestChartInfo& chart, eWorkflowStep step) {
    // The colour space is that of the workflow at work, not the chart's, so patches for other inks
    // are not found.
    const YKColorSpace space = TestChartColorSpaces::convertToYKColorSpace(ActiveWorkflow::colorSpace);
    QList<QString> found;
    if (!findColors({space}, found))
        return fail(QStringLiteral("No patches in this CxF file match the current color space."));

    QList<Patch> core, baseSpot, spot, image;
    const std::pair<QLatin1String, QList<Patch>*> groups[] = {
        {_coreIDStr, &core}, {_baseIDStr, &baseSpot}, {_spotIDStr, &spot}, {_imageIDStr, &image}};
    // A group that is absent or can't be read stays empty, and the others are still taken. A
    // document with just spot patches therefore loads.
    for (const auto& [name, patches] : groups) {
        if (found.contains(name))
            getTargetColors(name, space, *patches);
    }
    // The last step that can fail. The chart has not been touched until here and is replaced
    // below.
    if (!loadCustomAttributes(_attributes))
        return false;

    chart.clearPatches();
    // The base spots come from their own group, or from the spot patches when that group is empty:
    // with 0 base spots and 12 spots, the 12 serve as both.
    chart.setCorePatches(core);
    chart.setImagePatches(image);
    // With the patches around them already, so none are made anew.
    chart.getBaseSpotPatches() = baseSpot.isEmpty() ? spot : baseSpot;
    chart.setTestChartPatches(spot, YKCT::PatchCollection::PATCHES_SPOT);
    // Last, so that the attributes are applied to a chart that has its new patches.
    chart.updateFromAttributeMap(_attributes, ActiveWorkflow::type, step);
    return true;
}

// --- Release 1.1

bool Cxf3PatchSetFile1_1::hasTargets() const {
    // The first patch speaks for all. The pointer is there because the call wants one; its value
    // is not used.
    YKCT::ColorValue* target = nullptr;
    return !_patches.isEmpty() && _patches.first().targetColor(target);
}

bool Cxf3PatchSetFile1_1::saveTargets(const QString& group, YKColorSpace space, QList<Patch>& patches) {
    // The version goes in with every group of targets, and before them. A failure here throws,
    // while those below give false.
    addCurrentVersionInfo();
    QVector<_YKColor*> colors;
    // The colours are converted to the space asked for, which may differ from the one the patches
    // came in. No ink parameters go with them, unlike in addColorGroup().
    if (!PatchVec(patches).ykTargets(space, colors))
        return false;
    CxfMessage message;
    RFStatus status = YK_OK;
    YKCxf3AddColors(_handle, engineText(group).get(), colors.constData(), colors.size(), nullptr, message.out(),
                    &status);
    return status == YK_OK ||
           fail(QStringLiteral("YKCxf3AddColors() failed. Error = %1, Msg=%2.").arg(status).arg(message.text()));
}

bool Cxf3PatchSetFile1_1::savePlaceholderTarget() {
    // A single black RGB patch, stored under the placeholder's ID. loadTargets() knows it by that
    // ID and not by its colour, so a real black target is never mistaken for it.
    QList<Patch> patches{Patch()};
    patches.first().addTargetColor(new YKCT::RgbColorValue(0.0, 0.0, 0.0));
    return saveTargets(_placeholderTargetIDStr, YK_RGB, patches);
}

bool Cxf3PatchSetFile1_1::loadWorkflow() {
    if (!loadCustomAttributes(_attributes))
        return false;
    // There may be no workflow model to receive the attributes. They are then kept in the document
    // alone, and the load still succeeds.
    if (WorkflowDocumentModel* const workflow = provided<WorkflowDocumentModel>())
        workflow->updateFromAttributeMap(_attributes);
    return true;
}

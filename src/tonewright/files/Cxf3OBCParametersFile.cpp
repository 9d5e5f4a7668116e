/*
 * Loads and saves the data for correcting optical brighteners, in two releases of the format. A
 * factory picks the class by release; load() then gathers patches, greys and attributes in members
 * and hands them to the records once loadOBCData() has succeeded. Release 1.0 has CxfWrapper parse
 * or write the whole text at once, while release 1.1 works piece by piece on the engine's open
 * document. When saving in 1.1 the chart's measurements go in first, then the greys or, without
 * them, just the user's choices, and the file is written last.
 */
#include "files/Cxf3OBCParametersFile.h"

#include "colour/PatchVec.h"
#include "engine/CxfWrapper.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/EngineCall.h"
#include "foundation/FileUtility.h"
#include "records/OBCInfo.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/TestChartColorSpaces.h"

#include <QFileInfo>

#include <algorithm>
#include <array>

using YKCT::Patch;
using YKCT::PatchVec;

// --- Which document a file or a profile holds

std::unique_ptr<Cxf3OBCParametersFile> Cxf3OBCParametersFile::documentOf(eCxfReleasedVersion release) {
    // The 1.0 class is the base of the 1.1 class, so callers hold either through the same pointer
    // and the virtual loadOBCData() and save() pick the release's way.
    switch (release) {
    case CxfRelease_1_0:
        return std::make_unique<Cxf3OBCParametersFile>(defaultLog());
    case CxfRelease_1_1:
        return std::make_unique<Cxf3OBCParametersFile1_1>(defaultLog());
    default:
        return nullptr;
    }
}

std::unique_ptr<Cxf3OBCParametersFile> Cxf3OBCParametersFile::factory(const QString& path,
                                                                      eCxfReleasedVersion release) {
    // A document made here knows its path but has read nothing yet; load() does the reading.
    auto document = documentOf(release);
    if (document)
        document->bind(path);
    return document;
}

std::unique_ptr<Cxf3OBCParametersFile> Cxf3OBCParametersFile::readFactory(const QString& path,
                                                                          eCxfReleasedVersion& release) {
    // The release is set even when the result is null, so the caller can tell which one was
    // refused.
    release = getVersionInfo(path);
    return factory(path, release);
}

std::unique_ptr<Cxf3OBCParametersFile> Cxf3OBCParametersFile::readProfileFactory(const QString& profile,
                                                                                 eCxfReleasedVersion& release) {
    // A profile carries the document as text inside it, so there is no path to bind. The text goes
    // into the stream here, where loadOBCData() looks for it.
    const QString text = CxfWrapper::getCxfStringFromProfile(profile);
    // Without a text the release keeps whatever value the caller gave it.
    if (text.isEmpty())
        return nullptr;
    release = getVersionInfoFromCxf(text);
    auto document = documentOf(release);
    if (document) {
        // The complete base name drops just the last suffix: "Matte.v2.icc" gives the title
        // "Matte.v2".
        document->_title = QFileInfo(profile).completeBaseName();
        document->_stream = text.toUtf8();
    }
    return document;
}

// --- Loading

bool Cxf3OBCParametersFile::load(TestChartInfo& chart, OBCInfo& obc) {
    // All checks lie in loadOBCData(), which sees the chart as const. finishLoad() can't fail, so
    // nothing may be added there that could.
    if (!loadOBCData(chart))
        return false;
    finishLoad(chart, obc);
    return true;
}

bool Cxf3OBCParametersFile::loadOBCData(const TestChartInfo&) {
    // A stream that was read but is empty counts as a failure too, before the parser sees it.
    if (!read() || _stream.isEmpty())
        return fail(QStringLiteral("Cxf3OBCParametersFile::loadFromProfile(): No CxF measurement data."));
    return CxfWrapper::deSerializeOBCDataFromCxf(documentText(), _patches, _grays, _attributes, _calibration, false,
                                                 WorkflowType_PrinterProfileOBC) ||
           fail(QStringLiteral("deSerializeOBCDataFromCxf() failed."));
}

bool Cxf3OBCParametersFile1_1::loadOBCData(const TestChartInfo& chart) {
    // The checks go from the general to the particular: the file can be read, both lights are
    // there, the inks are the chart's, and the greys are complete. The colour space is compared
    // after conversion, because the patches carry the engine's value and the chart the program's
    // own.
    if (!readFor(chart, WorkflowType_PrinterProfileOBC))
        return fail(QStringLiteral("Cxf3MeasurementFile1_1::load() failed."));
    if (!PatchVec(_patches).hasMeasurementConditions({IlluminationMode_M0, IlluminationMode_M2}))
        return fail(
            QStringLiteral("Cxf3OBCParametersFile1_1::load(): Both M0 and M2 measurements are required for OBC."));
    if (TestChartColorSpaces::convertFromYKColorSpace(PatchVec(_patches).targetColorSpace()) != chart.colorSpace)
        return fail(QStringLiteral("The OBC data are for a printer with other inks."));
    return loadGrays() ||
           fail(QStringLiteral(
               "Cxf3OBCParametersFile1_1::load(): Both M0 and M2 gray measurements are required for OBC."));
}

bool Cxf3OBCParametersFile1_1::loadGrays() {
    // The greys are gathered in a local list and replace _grays at the end, so a failure at any
    // step leaves the member alone. The targets must come first, since both measurements are then
    // added to the same patches. The count must fill the whole grid of columns and rows; one grey
    // too few or too many is refused.
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    RFStatus status = YK_OK;
    YKCxf3GetColors(_handle, engineText(_obcGrayTargetIDStr).get(), &colors, &count, &status);

    QList<Patch> grays;
    QString conditionId;
    if (status != YK_OK || count != OBCInfo::ColumnCount * OBCInfo::RowCount ||
        !PatchVec(grays).ykAddTargets(colors, count) ||
        !loadMeasurements(IlluminationMode_M0, _obcGrayIDStr, grays, conditionId) ||
        !loadMeasurements(IlluminationMode_M2, _obcGrayIDStr, grays, conditionId))
        return false;
    _grays = grays;
    return true;
}

bool Cxf3OBCParametersFile1_1::hasGrays() const {
    // One grey colour under either light is enough. A document with M0 greys but no M2 greys thus
    // gives true here and false from loadGrays(), and that pair of answers is how a caller tells
    // damaged greys from absent ones.
    return std::ranges::any_of(std::array{IlluminationMode_M0, IlluminationMode_M2}, [this](eIlluminationMode light) {
        QString name;
        _YKColor** colors = nullptr;
        unsigned long count = 0;
        return getMeasurementColorID(light, _obcGrayIDStr, name) &&
               YKCxf3GetColorsByMeasurementID(_handle, engineText(getMeasurementConditionID(name)).get(), &colors,
                                              &count) &&
               count > 0;
    });
}

void Cxf3OBCParametersFile::finishLoad(TestChartInfo& chart, OBCInfo& obc) {
    // The order matters: the greys are matched with the chart's new patches, and the device asked
    // for below is that of the chart just filled. The grey chart's type comes last because
    // fillGrays() resets the record.
    fillChart(chart, ActiveWorkflow::type, WorkflowStep_Measurement);
    fillGrays(obc, chart);
    const MeasurementDevice device = chart.getMeasurementDevice();
    const bool hasStandards = device == MeasurementDevice_Sondor2 || device == MeasurementDevice_Gantrel2;
    if (!_attributes.contains(OBCInfo::GRAYCHARTTYPE)) // else the user has chosen
        obc.onGrayChartUpdated(hasStandards ? OBCGrayChartType_Standards : OBCGrayChartType_Reference);
}

void Cxf3OBCParametersFile::fillGrays(OBCInfo& obc, const TestChartInfo& chart) const {
    // The attributes come after the greys, so that the choices they hold meet a record that
    // already has its patches.
    obc.reset();
    obc.takeGrays(_grays, chart.getTestChartPatches());
    obc.updateFromAttributeMap(_attributes);
    for (int column = 0; column < OBCInfo::ColumnCount; ++column) // a file may name any patch
        obc.chooseRow(column, obc.chosenRow(column));
}

// --- Saving

bool Cxf3OBCParametersFile::save(TestChartInfo& chart, const OBCInfo& obc) {
    if (_fileName.isEmpty())
        return fail(QStringLiteral("Empty save file name"));
    AttributeMap attributes = chart.getAttributeMap();
    // Entries of the record replace the chart's where both use a key, and the document's own title
    // replaces either.
    attributes.insert(obc.getAttributeMap());
    attributes[OBCInfo::TITLE_STRING] = _title;
    const QString text =
        CxfWrapper::serializeOBCDataToCxf(chart, chart.plusNColorInfo(), obc.getGrayPatches(), attributes);
    // An empty text means that serializing failed; the file on disk is then not touched.
    return !text.isEmpty() && FileUtility::replaceFile(_fileName, text.toUtf8()) == FileUtility::Replaced;
}

bool Cxf3OBCParametersFile1_1::save(TestChartInfo& chart, const OBCInfo& obc) {
    // The file is written after the document has been filled completely, so a failure while
    // filling leaves an older file in place.
    return saveOBCMeasurements(chart, obc) && write();
}

bool Cxf3OBCParametersFile1_1::saveOBCMeasurements(TestChartInfo& chart, const OBCInfo& obc) {
    // Stays false unless the whole step below runs to its end, so an exception on the way counts
    // as a failure.
    bool isFilled = false;
    completed(QStringLiteral("Cxf3OBCParametersFile1_1::saveOBCMeasurements(): Unexpected exception."), [&] {
        isFilled =
            saveMeasurements(chart, {}) && (obc.isGrayPatchesAvailable() ? saveGrays(chart, obc) : saveChoices(obc));
    });
    return isFilled;
}

// The greys follow from them, and may be made later. The title is the chart's.
bool Cxf3OBCParametersFile1_1::saveChoices(const OBCInfo& obc) {
    AttributeMap choices = obc.getAttributeMap();
    choices.remove(OBCInfo::TITLE_STRING);
    // In other workflows nothing is written here and that counts as success.
    return ActiveWorkflow::type != WorkflowType_PrinterProfileOBC || saveCustomAttributes(choices);
}

bool Cxf3OBCParametersFile1_1::saveGrays(const TestChartInfo& chart, const OBCInfo& obc) {
    const QString place = QStringLiteral("Cxf3OBCParametersFile1_1::saveOBCMeasurements(): ");
    // There must be at least one grey, as the first is asked for its conditions below;
    // saveOBCMeasurements() sees to that by calling this when the record has greys.
    _grays = obc.getGrayPatches();
    _grays.detach(); // writing converts their colours, maybe while a page draws the record's
    if (!saveTargets(_obcGrayTargetIDStr, TestChartColorSpaces::convertToYKColorSpace(chart.colorSpace), _grays))
        return fail(place + "Error saving targets");
    if (!saveCustomAttributes(obc.getAttributeMap()))
        return fail(place + "Error saving custom attributes.");
    // The first grey's conditions stand for those of all. The targets were saved above under their
    // own ID, and each condition's measurements follow under the greys' ID.
    for (const eIlluminationMode condition : _grays.first().mConditionList()) {
        if (!saveMeasurements(condition, _obcGrayIDStr, _grays, chart))
            return fail(place + QStringLiteral("Error saving measurements (condition=%1).").arg(condition));
    }
    return true;
}

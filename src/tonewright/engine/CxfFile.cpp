/*
 * Takes colours, their measuring conditions and their calibration standard out of a CxF3 document
 * that the engine has parsed. The calls have an order: open() makes the stream handle, read()
 * parses the file into it, and the group queries work on that handle until close() or the
 * destructor ends it. Targets and measurements become patches; the last part finds out which
 * standard their spectra follow and converts them. Reported failures run through cxfError(), whose
 * false is passed on as the result.
 */
#include "engine/CxfFile.h"

#include "colour/DeviceCalibrationStandards.h"
#include "colour/IlluminationModes.h"
#include "colour/PatchVec.h"
#include "colour/SpectralColorValue.h"
#include "engine/CxfWrapper.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/EngineObjects.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "widgets/ImportDeclareAndConvertDialog.h"

#include <refrax/colour.h>
#include <refrax/corvane_standard.h>
#include <refrax/text.h>

#include <QApplication>
#include <QXmlStreamReader>

#include <algorithm>

namespace {

// The range test relies on the engine numbering its spaces from YK_5COLOR to YK_8COLOR without
// foreign ones between them.
bool isDeviceSpace(YKColorSpace space) {
    return space == YK_RGB || space == YK_CMYK || (space >= YK_5COLOR && space <= YK_8COLOR);
}

// Whether there are figures for the way from one calibration standard to the other.
bool hasConversion(eDeviceCalibrationStandard from, eDeviceCalibrationStandard to) {
    // Asks by trying: a made-up spectrum of 36 equal samples is converted in place and thrown
    // away, and only the engine's yes or no counts. A standard missing from the map goes in as
    // code -1.
    const auto& codes = DeviceCalibrationStandards::getCorvaneCalibrationMap();
    QVector<double> samples(36, 0.5);
    return YKCalTransform(samples.constData(), samples.size(), codes.value(from, -1), codes.value(to, -1), 0,
                          samples.data());
}

// An engine's code as the program's value; -1 for a code without one.
template<class Value>
Value valueOf(const QMap<Value, int>& codes, int code) {
    // Searches the map backwards, from the engine's code to the key. With getDeviceFilterMap(),
    // code 2 gives DeviceFilterType_UVCut, while code 7 is not there and gives -1, which is
    // DeviceFilterType_Unset.
    return codes.key(code, Value(-1));
}

} // namespace

// --- The file

CxfFile::~CxfFile() {
    if (_handle)
        close();
}

bool CxfFile::open(const QString& path) {
    _file.setFileName(path);
    if (!_file.open(QIODevice::ReadOnly | QIODevice::Text))
        return cxfError(QStringLiteral("CxF3 file open failed.\nfile: %1").arg(path));
    RFStatus status = YK_OK;
    _handle = YKCxf3OpenStream(&status);
    if (status == YK_OK)
        return true;
    // isValidHandle() and the destructor look at the handle alone, so a failed opening must leave
    // it at 0.
    _handle = 0;
    return cxfError(QStringLiteral("CxF3 stream open failed.\nfile: %1\nerror:%2").arg(path).arg(status));
}

bool CxfFile::read() {
    if (!isValidHandle())
        return false;
    const QByteArray text = FileUtility::contentOf(_file);
    // The text is in memory now. The closed QFile still serves for its name, in messages and in
    // getExtraInkNames().
    _file.close();
    RFStatus status = YK_OK;
    _hasData = YKCxf3ReadStream(_handle, text.constData(), &status);
    return _hasData ||
           cxfError(QStringLiteral("CxF3 parse failed.\nfile: %1\nerror: %2").arg(_file.fileName()).arg(status));
}

bool CxfFile::close() {
    // Starts as a failure so that closing without a handle answers false; with one, the engine's
    // status replaces it.
    RFStatus status = YK_FAILURE;
    if (_handle)
        YKCxf3CloseStream(_handle, &status);
    _handle = 0;
    _hasData = false;
    return status == YK_OK;
}

bool CxfFile::isValidHandle() const {
    // Not a silent query: without a handle it also logs the error, so callers need no message of
    // their own.
    return _handle || cxfError(QStringLiteral("CxF3 file must be opened first.\nfile: %1").arg(_file.fileName()));
}

// --- Groups

bool CxfFile::getObjectTypes(QStringList& objectTypes) const {
    RFStatus status = YK_OK;
    return cxfGroupNames(_handle, objectTypes, status) ||
           cxfError(QStringLiteral("CxF3 error getting object types.\nfile: %1\nerror: %2")
                        .arg(_file.fileName())
                        .arg(status));
}

bool CxfFile::findColors(const QList<YKColorSpace>& colorSpaces, QStringList& objectTypes) const {
    QStringList all;
    if (!getObjectTypes(all))
        return false;
    for (const QString& objectType : std::as_const(all)) {
        int* held = nullptr; // the engine's own
        int count = 0;
        // A group whose spaces cannot be read is passed over and does not end the search.
        if (!YKCxf3GetColorSpacesForGroupID(_handle, engineText(objectType).get(), &held, &count))
            continue;
        // The order of colorSpaces only decides which space the log names. A group is appended
        // once, even if it holds several of them.
        const auto found = std::find_if(colorSpaces.begin(), colorSpaces.end(), [&](YKColorSpace space) {
            return CxfWrapper::isColorSpacePresent(held, count, space);
        });
        if (found == colorSpaces.end())
            continue;
        objectTypes += objectType;
        Logger::general().message(QStringLiteral("CxF3: found colorspace '%1' in ObjectType '%2'.")
                                      .arg(RefraxSDKWrapper::getColorSpaceName(*found), objectType));
    }
    return !objectTypes.isEmpty() || cxfError(QStringLiteral("CxF3: No L*a*b* or Spectral colors found.\n"));
}

bool CxfFile::getColorObjects(const QString& objectType, YKColorSpace space, _YKColor**& colors,
                              unsigned long& count) const {
    RFStatus status = YK_OK;
    YKCxf3GetColors(_handle, engineText(objectType).get(), &colors, &count, &status);
    if (status != YK_OK)
        return cxfError(QStringLiteral("Error reading colors.\nObjectType: %1\nError: %2").arg(objectType).arg(status));
    // The first colour speaks for the whole group; the others are not checked against the wanted
    // space.
    const YKColorSpace found = YKColorGetColorSpace(colors[0], &status);
    return (status == YK_OK && found == space) ||
           cxfError(QStringLiteral("Error getting colorspace '%1'.\nObjectType: %2\nError: %3")
                        .arg(RefraxSDKWrapper::getColorSpaceName(space), objectType)
                        .arg(status));
}

bool CxfFile::getTargetColors(const QString& objectType, YKColorSpace space, QList<YKCT::Patch>& patches) const {
    if (!isDeviceSpace(space))
        return cxfError(QStringLiteral("Unsupported colorspace '%1'.\nObjectType: %2")
                            .arg(RefraxSDKWrapper::getColorSpaceName(space), objectType));
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    if (!getColorObjects(objectType, space, colors, count))
        return cxfError(QStringLiteral("CxfFile::getTargetColors(): getColorObjects() failed."));
    // Cleared only once the colours are at hand, so a group that cannot be read leaves the
    // caller's patches untouched.
    patches.clear();
    return YKCT::PatchVec(patches).ykAddTargets(colors, count) ||
           cxfError(QStringLiteral("CxfFile::getTargetColors(): xrAddTargets() failed."));
}

AttributeMap CxfFile::getCustomAttributes() const {
    // The engine's map lives only as long as this call, so its contents are converted to a Qt map
    // before returning.
    const EngineMap map(YKNameValueMapCreate());
    RFStatus status = YK_OK;
    YKCxf3GetCustomAttributes(_handle, map.get(), &status);
    return status == YK_OK ? RefraxUtilities::convertYKNameValueMapToQMap(map.get()) : AttributeMap();
}

// The engine keeps them for itself.
QStringList CxfFile::getExtraInkNames(const QString& objectType) const {
    // Reads the file a second time through its own QFile, as plain XML. It needs only the name
    // given to open(), not the engine's handle.
    QFile file(_file.fileName());
    if (!file.open(QIODevice::ReadOnly))
        return {};
    QStringList names;
    bool isInGroup = false, isInInk = false;
    // Malformed XML ends the loop too, because the reader then reports its end; the names found so
    // far are returned.
    for (QXmlStreamReader xml(&file); !xml.atEnd();) {
        const QXmlStreamReader::TokenType token = xml.readNext();
        const QStringView name = xml.name();
        // Stops at the first colour that named inks. If two colours each name Orange and Green,
        // the result has two names, not four.
        if (token == QXmlStreamReader::EndElement && name == QLatin1String("ColorCMYKPlusN") && !names.isEmpty())
            break; // all colours of a group have the same
        if (token == QXmlStreamReader::EndElement && name == QLatin1String("SpotColor"))
            isInInk = false;
        if (token != QXmlStreamReader::StartElement)
            continue;
        // The flag holds until the next Object begins. Names count only inside a SpotColor of the
        // wanted group, so a Name elsewhere, such as that of the object itself, is left out.
        if (name == QLatin1String("Object"))
            isInGroup = xml.attributes().value(QLatin1String("ObjectType")) == objectType;
        else if (name == QLatin1String("SpotColor"))
            isInInk = isInGroup;
        else if (name == QLatin1String("Name") && isInInk)
            names += xml.readElementText();
    }
    return names;
}

// --- Measurements

bool CxfFile::getMeasuredColors(const QString& objectType, QList<YKCT::Patch>& patches,
                                eIlluminationMode condition) const {
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    RFStatus status = YK_OK;
    YKCxf3GetColors(_handle, engineText(objectType).get(), &colors, &count, &status);
    if (status != YK_OK)
        return cxfError(QStringLiteral("Error reading colors from CxF3 file.\nObjectType: %1\nError: %2")
                            .arg(objectType)
                            .arg(status));
    const YKColorSpace space = YKColorGetColorSpace(colors[0], &status);
    const QString spaceName = RefraxSDKWrapper::getColorSpaceName(space);
    if (status != YK_OK)
        return cxfError(QStringLiteral("Error getting colorspace '%1'.\nObjectType: %2\nError: %3")
                            .arg(spaceName, objectType)
                            .arg(status));
    // Only Lab and spectral colours count as measurements; device colours go through
    // getTargetColors().
    if (space != YK_LAB && space != YK_SPECTRAL)
        return cxfError(QStringLiteral("Unsupported colorspace '%1'.\nObjectType: %2").arg(spaceName, objectType));

    QString id;
    // The illumination and filter queries below go by this ID, not by the group's name. A group
    // whose ID cannot be read is refused even if the caller gave a condition.
    if (!getMeasurementID(objectType, id))
        return cxfError(QStringLiteral("CxfFile::getMeasuredColors(): getMeasurementID failed."));
    if (condition == IlluminationMode_Unset) {
        eIlluminationMode illumination = IlluminationMode_Unset;
        eDeviceFilterType filter = DeviceFilterType_Unset;
        // Both results are ignored on purpose of the defaults: a failed query is logged and leaves
        // its value unset. If neither gives an answer, the condition ends up as M2.
        getDeviceIllumination(id, illumination);
        getDeviceFilterType(id, filter);
        if (illumination == IlluminationMode_M0 || filter == DeviceFilterType_None)
            condition = IlluminationMode_M0;
        else
            condition = illumination == IlluminationMode_M1 ? IlluminationMode_M1 : IlluminationMode_M2;
    }

    YKCT::PatchVec list(patches);
    // With no patches yet, each colour makes a new one. Otherwise colours and patches are matched
    // by position, which needs equal counts: 24 patches take 24 colours, and 30 colours are
    // refused with a message.
    if (patches.isEmpty())
        return list.ykAddMeasurements(condition, colors, count) ||
               cxfError(QStringLiteral("CxfFile::getMeasuredColors(): xrAddMeasurements failed."));
    if (count == std::size_t(patches.size()))
        return list.ykSetMeasurements(condition, colors, count) ||
               cxfError(QStringLiteral("CxfFile::getMeasuredColors(): xrSetMeasurements failed."));
    return cxfError(QStringLiteral("Cannot import measurements from ObjectType (%1).\nThe number of  measurements (%2) "
                                   "does not equal the current number of patches (%3).\n")
                        .arg(objectType)
                        .arg(count)
                        .arg(patches.size()));
}

bool CxfFile::getMeasurementID(const QString& objectType, QString& id) const {
    _YKUniString* text = nullptr;
    RFStatus status = YK_OK;
    YKCxf3GetMeasurementID(_handle, engineText(objectType).get(), &text, &status);
    // Takes ownership before the status is looked at, so the engine's text is released on the
    // error path as well.
    const EngineText owned(text);
    if (status != YK_OK)
        return cxfError(
            QStringLiteral("CxfFile::getMeasurementID(): YKCxf3GetMeasurementID() failed. objectType=%1, Error=%2.")
                .arg(objectType)
                .arg(status));
    id = fromEngineText(text);
    return true;
}

bool CxfFile::getDeviceIllumination(const QString& id, eIlluminationMode& condition) const {
    int code = 0;
    RFStatus status = YK_OK;
    if (!YKCxf3GetMeasurementIllumination(_handle, engineText(id).get(), &code, &status))
        return cxfError(QStringLiteral("CxfFile::getDeviceIllumination(): YKCxf3GetMeasurementIllumination() failed. "
                                       "ID=%1, Error=%2.")
                            .arg(id)
                            .arg(status));
    // A code that the map lacks still returns true, with -1 as the condition. False means that the
    // engine had no answer.
    condition = valueOf(IlluminationModes::getIlluminationModeMap(), code);
    return true;
}

bool CxfFile::getDeviceFilterType(const QString& id, eDeviceFilterType& filter) const {
    int code = 0;
    RFStatus status = YK_OK;
    if (!YKCxf3GetMeasurementFilterType(_handle, engineText(id).get(), &code, &status))
        return cxfError(QStringLiteral("CxfFile::getDeviceFilterType(): YKCxf3GetMeasurementFilterType() failed. "
                                       "ID=%1, Error=%2.")
                            .arg(id)
                            .arg(status));
    filter = valueOf(getDeviceFilterMap(), code);
    return true;
}

const QMap<eDeviceFilterType, int>& CxfFile::getDeviceFilterMap() {
    // The engine's codes are one higher than the enum's own values, so a cast cannot replace the
    // lookup.
    static const QMap<eDeviceFilterType, int> codes = {{DeviceFilterType_None, 1}, {DeviceFilterType_UVCut, 2}};
    return codes;
}

// --- Calibration standards

QString CxfFile::getCalibrationStandard(const QString& objectType) const {
    _YKUniString* name = nullptr;
    RFStatus status = YK_OK;
    YKCxf3GetCalibrationStandard(_handle, engineText(objectType).get(), &name, &status);
    const EngineText owned(name);
    // No error is logged here; a failed query and a group without a standard both give an empty
    // string.
    return status == YK_OK ? fromEngineText(name) : QString();
}

eDeviceCalibrationStandard CxfFile::findCalibrationStandard(const QString& name) {
    const auto& names = DeviceCalibrationStandards::getCalibrationDisplayMap(DevCalStringFormat_Short);
    for (auto standard = names.begin(); standard != names.end(); ++standard) {
        // The short name may stand anywhere in the text and in any case. If several would fit, the
        // first in the map's order wins.
        if (name.contains(standard.value(), Qt::CaseInsensitive))
            return standard.key();
    }
    return CalibrationStandard_Unknown;
}

bool CxfFile::getAnchorCalibrationStandard(const QString& prompt, eDeviceCalibrationStandard& standard) const {
    standard = CalibrationStandard_Unknown;
    QStringList objectTypes;
    // The result may be ignored: a failure leaves the list empty, the loop does nothing, and the
    // user is asked instead.
    getObjectTypes(objectTypes);
    for (const QString& objectType : std::as_const(objectTypes)) {
        standard = findCalibrationStandard(getCalibrationStandard(objectType));
        if (standard != CalibrationStandard_Unknown)
            return true;
    }

    const OverrideCursor cursor(Qt::ArrowCursor);
    ImportDeclareAndConvertDialog dialog;
    dialog.setPrompt(prompt);
    dialog.setMode(ImportDialogMode_Declare, {});
    auto choices = DeviceCalibrationStandards::getCalibrationDisplayMap(DevCalStringFormat_Long);
    // The user is to name a real standard. Refusing the dialog is the way to leave it open, and
    // standard then stays CalibrationStandard_Unknown.
    choices.remove(CalibrationStandard_Unknown);
    dialog.setDeclareChoices(choices);
    if (CxfWrapper::runDialog(dialog) != QDialog::Accepted)
        return false;
    standard = dialog.getDeclareAsCalibration();
    return true;
}

bool CxfFile::convertCalibration(QList<YKCT::Patch>& patches, eDeviceCalibrationStandard declared,
                                 eDeviceCalibrationStandard target) {
    YKCT::PatchVec list(patches);
    // The declaration comes first and stays even if nothing is converted afterwards, because
    // calibrationOf() below reads the standard from the patches themselves.
    list.declareCalibration(declared);
    const auto& names = DeviceCalibrationStandards::getCalibrationDisplayMap(DevCalStringFormat_Long);
    const bool isWanted = declared != target && declared != CalibrationStandard_Unknown &&
                          target != CalibrationStandard_Unknown && names.contains(declared) && names.contains(target);
    // The target is passed as the fallback, so patches without spectra answer with the target and
    // count as done. Without that, pure Lab values would lead to a conversion or a warning that
    // does not concern them.
    if (!isWanted || calibrationOf(patches, target) == target)
        return true;
    // Tested before the conversion so that a missing way leads to the warning with the patches
    // still unconverted. The result is then false, although the patches remain usable as measured.
    if (hasConversion(declared, target))
        return list.convertCalibration(target);
    // Whoever compares these colours with others has to know.
    const QString text =
        QObject::tr("The measurements are calibrated to the standard %1.\n\nThey cannot be converted to "
                    "%2 and stay as they were measured.")
            .arg(names.value(declared), names.value(target));
    MessageBox::warning(QApplication::activeWindow(), Customization::instance()->productName(), text);
    return cxfError(text);
}

eDeviceCalibrationStandard CxfFile::calibrationOf(const QList<YKCT::Patch>& patches,
                                                  eDeviceCalibrationStandard withoutSpectra) {
    // The first spectrum found answers for all patches, so a list is expected to follow a single
    // standard. Measurements without one, such as Lab only, are passed over.
    for (const YKCT::Patch& patch : patches) {
        for (const auto& measurement : patch.measurements()) {
            YKCT::ColorValue* value = nullptr;
            YKCT::SpectralColorValue* spectrum = nullptr;
            if (measurement->colorValue(YK_SPECTRAL, value) && value->toSpectral(spectrum))
                return spectrum->calibrationStandard();
        }
    }
    return withoutSpectra;
}

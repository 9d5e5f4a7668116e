/*
 * Moves measured colours between CxF documents and the program: ambient light, the M0 and M2
 * readings of charts, and the colours of libraries. The chart functions work through PatchVec,
 * which turns a list of patches into engine colour arrays and back by position. On reading,
 * readMeasurements() chooses between a pair of UV groups and one plain group, and its callback
 * settles the calibration before a reading is set. Colours read from a stream belong to the
 * document and are good while that stream is open. For libraries, colorsToDeviceFromCxf() walks
 * through the groups and passes the usable ones on for conversion to device values.
 */
#include "engine/CxfWrapper.h"

#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/SpectralColorValue.h"
#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/RefraxUtilities.h"

#include <refrax/colour.h>
#include <refrax/display.h>
#include <refrax/science.h>
#include <refrax/text.h>

#include <algorithm>
#include <iterator>

// Measured colours: of light, of charts, and of colour libraries that other programs wrote.

using YKCT::ColorValue;
using YKCT::Patch;
using YKCT::PatchVec;

// --- Ambient light

bool CxfWrapper::serializeAmbientMeasurementToCxf(const YKCT::MeasuredColorValue& light, QString& text) {
    text.clear();
    ColorValue* value = nullptr;
    // value may end up pointing at this local, so it is declared outside the branch and lives
    // until the marshalling is done.
    YKCT::YxyColorValue converted;
    // The order of preference is a spectrum, then Yxy as it stands, then XYZ turned into Yxy. A
    // light with both a spectrum and XYZ is written as its spectrum.
    if (!light.colorValue(YK_SPECTRAL, value) && !light.colorValue(YK_YXY, value)) {
        YKCT::XYZColorValue* xyz = nullptr;
        if (!light.colorValue(YK_XYZ, value) || !value->toXYZ(xyz) || !xyz->convertTo(converted))
            return cxfNote(
                QStringLiteral("Unknown ambient measurement type from : serializeAmbientMeasurementToCxf()"));
        value = &converted;
    }

    RFStatus status = YK_OK;
    const EngineHandle<_YKProfileParams> params(YKProfileDisplayParamsCreate(&status));
    if (status != YK_OK)
        return cxfNote(QStringLiteral("Error creating custom attributes for cxf. Error code: %1").arg(status));
    ColorValue* luminance = nullptr;
    // This asks light itself, not value. A light that offers only XYZ has already failed the same
    // query above, so it is written without luminance and lux. One with a spectrum and Yxy is
    // written as the spectrum, with the luminance taken from the first Yxy coordinate.
    if (light.colorValue(YK_YXY, luminance)) {
        AttributeMap attributes{{qsArdoLuminance, AttributeText::general(luminance->coordinates().value(0))}};
        double lux = 0.0;
        if (light.lux(lux))
            attributes.insert(qsLux, AttributeText::general(lux));
        const EngineMap map(YKNameValueMapCreate());
        RefraxUtilities::convertQMapToYKNameValueMap(map.get(), attributes);
        YKProfileDisplayParamsSetCustomAttributes(params.get(), map.get(), &status);
    }

    CxfMessage message;
    const EngineText document(YKAmbientDataMarshalToCxf3(1, *value, params.get(), message.out(), &status));
    if (!document || status != YK_OK)
        return cxfNote(QStringLiteral("Error marshaling patch data to cxf. Error code: %1 and cxf3 error : %2")
                           .arg(status)
                           .arg(message.text()));
    text = fromEngineText(document.get());
    return true;
}

bool CxfWrapper::deSerializeAmbientMeasurementFromCxf(const QString& text, YKCT::MeasuredColorValue& light,
                                                      double& luminance) {
    const CxfStream stream;
    if (!stream)
        return cxfError(
            QStringLiteral("Error unmarshaling ambient data: YKCxf3OpenStream() Error code: %1").arg(stream.status()));
    _YKColor** colors = nullptr;
    int count = 0;
    _YKProfileParams* read = nullptr;
    CxfMessage message;
    RFStatus status = YK_OK;
    YKAmbientDataUnmarshalFromCxf3(stream.handle(), engineText(text).get(), &colors, &count, &read, message.out(),
                                   &status);
    const EngineHandle<_YKProfileParams> params(read);
    if (!colors || count == 0 || status != YK_OK)
        return cxfError(QStringLiteral("Error unmarshaling ambient data from cxf.\n  Error code: %1\n  CxF error: %2")
                            .arg(status)
                            .arg(message.text()));
    // The document may hold several colours; the first is taken and the rest are ignored.
    if (!light.addColorValue(ColorValue::colorValueFactory(colors[0])))
        return false;
    // Parameters are optional. Without them the colour alone is a success, and luminance keeps the
    // value the caller gave it.
    if (!params)
        return true;

    const EngineMap map(YKProfileDisplayParamsGetCustomAttributes(params.get(), &status));
    // light has its colour by now, so a false from here does not mean that light is unchanged.
    if (!map || status != YK_OK)
        return cxfError(QStringLiteral("Error unmarshaling custom attributes in ambient data from cxf. Error code: %1")
                            .arg(status));
    const AttributeMap attributes = RefraxUtilities::convertYKNameValueMapToQMap(map.get());
    if (attributes.contains(qsArdoLuminance))
        luminance = attributes.value(qsArdoLuminance).toDouble();
    if (attributes.contains(qsLux))
        light.setLux(attributes.value(qsLux).toDouble());
    return true;
}

// --- Measured patches into a document

bool CxfWrapper::writeMeasurementsToCxf(YKStreamHandle stream, QList<Patch>& patches, _YKNameValueMap* attributes,
                                        _YKProfileParams* params) {
    PatchVec list(patches);
    QVector<_YKColor*> targets, measured;
    if (!list.ykTargets(targets))
        return cxfError(QStringLiteral("CxfWrapper::writeMeasurementsToCxf(): Error extracting targets."));
    if (!list.ykMeasurements(IlluminationMode_M2, YKCT::AnyValue(), measured))
        return cxfError(QStringLiteral("CxfWrapper::writeMeasurementsToCxf(): Error extracting M2 measurements."));
    CxfMessage message;
    RFStatus status = YK_OK;
    // This call takes the readings before the targets, YKCxf3AddUvInclUvExclData() the targets
    // before the readings. The arrays have the same type, so a mix-up would still compile.
    YKCxf3AddMeasurementDataWithCustomAttributes(stream, patches.size(), measured.constData(), targets.constData(),
                                                 params, attributes, message.out(), &status);
    return status == YK_OK || cxfError(message.text());
}

bool CxfWrapper::writeUVinclUVexclMeasurementsToCxf(YKStreamHandle stream, QList<Patch>& patches,
                                                    _YKNameValueMap* attributes, _YKProfileParams* params,
                                                    QString& error) {
    const auto missing = [](const char* what) {
        return cxfError(
            QStringLiteral("CxfWrapper::writeUVinclUVexclMeasurementsToCxf(): Error extracting %1.").arg(what));
    };
    PatchVec list(patches);
    QVector<_YKColor*> targets, m0, m2;
    if (!list.ykTargets(targets))
        return missing("targets");
    if (!list.ykMeasurements(IlluminationMode_M0, YKCT::AnyValue(), m0))
        return missing("M0 measurements");
    if (!list.ykMeasurements(IlluminationMode_M2, YKCT::AnyValue(), m2))
        return missing("M2 measurements");
    CxfMessage message;
    RFStatus status = YK_OK;
    if (YKCxf3AddUvInclUvExclData(stream, patches.size(), targets.constData(), m0.constData(), m2.constData(), params,
                                  attributes, message.out(), &status))
        return true;
    error = message.text();
    return cxfError(QStringLiteral("Error adding UVIncl/UVExcl data to stream.\n    error: %1\n     code: %2")
                        .arg(error)
                        .arg(status));
}

// --- and back

namespace {

// A group's colours, which stay the document's.
struct Group {
    // Looks the group up at once. A failure is kept in status and not thrown, so a Group has to be
    // tested before colors and count are used, and it must not outlive the stream.
    Group(YKStreamHandle stream, const QString& name) {
        YKCxf3GetColors(stream, engineText(name).get(), &colors, &count, &status);
    }

    explicit operator bool() const { return status == YK_OK; }
    bool setMeasurements(QList<Patch>& patches, eIlluminationMode condition) const {
        return PatchVec(patches).ykSetMeasurements(condition, colors, count) ||
               cxfError(QStringLiteral("CxfWrapper::deSerializeMeasurementsFromCxf(): error setting M%1 measurements.")
                            .arg(condition));
    }

    _YKColor** colors = nullptr;
    unsigned long count = 0;
    RFStatus status = YK_OK;
};

// Both readings of a chart measured with and without ultraviolet light, or the one reading there is. The calibration
// check comes first and may ask the user.
template<class Check>
bool readMeasurements(YKStreamHandle stream, QList<Patch>& patches, Check isCalibrationSettled) {
    // Any failure to read the UV-include group, not just its absence, leads to the plain group.
    const Group included(stream, xstrUVIncludeGroupName);
    if (!included) {
        const Group plain(stream, xstrMeasurementGroupName);
        if (!plain)
            return cxfError(QStringLiteral("Error %1 reading Measurements from CxF3 file. Neither UV data nor "
                                           "Measurements available.")
                                .arg(plain.status));
        // The single reading is stored as M2, the condition from which writeMeasurementsToCxf()
        // takes it.
        return isCalibrationSettled(xstrMeasurementGroupName) && plain.setMeasurements(patches, IlluminationMode_M2);
    }
    const Group excluded(stream, xstrUVExcludeGroupName);
    if (!excluded)
        return cxfError(
            QStringLiteral("Error %1 reading Visible (non-UV) measurements from CxF3 file.").arg(excluded.status));
    // Both arrays are laid over the same patches by position, so 24 readings against 23 are
    // refused before the calibration check runs or a reading is set.
    if (included.count != excluded.count)
        return cxfError(QStringLiteral("UV-include measurement count %1 differs from UV-exclude measurement count %2")
                            .arg(included.count)
                            .arg(excluded.count));
    // The order of the operands matters: if the calibration is not settled, no reading is set.
    // UV-include becomes M0 and UV-exclude becomes M2.
    return isCalibrationSettled(xstrUVIncludeGroupName) && included.setMeasurements(patches, IlluminationMode_M0) &&
           excluded.setMeasurements(patches, IlluminationMode_M2);
}

} // namespace

bool CxfWrapper::deserializeMeasurementsFromCxf(YKStreamHandle stream, QVector<_YKColor*>& colors) {
    const Group group(stream, xstrMeasurementGroupName);
    if (!group)
        return cxfError(QStringLiteral("Error %1 reading Measurement colors from CxF3 file.").arg(group.status));
    // Copies the pointers, not the colours, and appends them to what colors already holds. The
    // caller must keep the stream open for as long as it uses them.
    std::copy_n(group.colors, group.count, std::back_inserter(colors));
    return true;
}

bool CxfWrapper::deSerializeMeasurementsFromCxf(const QString& text, QList<Patch>& patches, AttributeMap& attributes) {
    const CxfStream stream;
    if (!stream)
        return cxfError(
            QStringLiteral("Error unmarshaling patch data: YKCxf3OpenStream() Error code: %1").arg(stream.status()));
    const EngineMap map(YKNameValueMapCreate());
    _YKColor** measured = nullptr;
    _YKColor** targets = nullptr;
    int count = 0;
    CxfMessage message;
    RFStatus status = YK_OK;
    YKMeasurementDataWithCustomAttributesUnmarshalFromCxf3(stream.handle(), engineText(text).get(), map.get(),
                                                           &measured, &targets, &count, message.out(), nullptr,
                                                           &status);
    if (!measured || !targets || status != YK_OK)
        return cxfError(QStringLiteral("Error unmarshaling patch data from cxf.\n  Error code: %1\n  CxF error: %2")
                            .arg(status)
                            .arg(message.text()));

    const auto done = [](bool success, const char* step) {
        return success ||
               cxfError(QStringLiteral("CxfWrapper::deSerializeMeasurementsFromCxf(): %1() failed.").arg(step));
    };
    PatchVec list(patches);
    // Both results are stored before they are combined, so the readings are tried, and a failure
    // logged, even if the targets went wrong. One && over the two calls would skip the second.
    // attributes is filled in either case.
    const bool hasTargets = done(list.ykSetTargets(targets, count), "ykSetTargets");
    const bool isMeasured = done(list.ykSetMeasurements(IlluminationMode_M2, measured, count), "ykSetMeasurements");
    attributes = RefraxUtilities::convertYKNameValueMapToQMap(map.get());
    return hasTargets && isMeasured;
}

// Works on a stream that already holds the document. Targets are added to patches before the later
// steps can fail, so after a false the list may be partly filled, while attributes is still as it
// was.
bool CxfWrapper::deSerializeMeasurementsFromCxf(YKStreamHandle stream, QList<Patch>& patches, AttributeMap& attributes,
                                                eDeviceCalibrationStandard& declared, bool isAnchor,
                                                eDeviceCalibrationStandard import, eWorkflowType workflow) {
    const EngineMap map(YKNameValueMapCreate());
    RFStatus status = YK_OK;
    YKCxf3GetCustomAttributes(stream, map.get(), &status);
    if (status != YK_OK)
        return cxfError(QStringLiteral("Error %1 getting custom attributes.").arg(status));
    const Group targets(stream, xstrTargetName);
    if (!targets)
        return cxfError(QStringLiteral("Error %1 reading Target colors from CxF3 file.").arg(targets.status));
    if (!PatchVec(patches).ykAddTargets(targets.colors, targets.count))
        return cxfError(QStringLiteral("Error adding Target colors to patch list."));

    // Only these workflows compare with a chart that was loaded before.
    if (workflow != WorkflowType_PrinterProfileOptimization && workflow != WorkflowType_PrinterQA)
        import = CalibrationStandard_Unset;
    // The callback supplies what readMeasurements() has no knowledge of: import, declared,
    // isAnchor and the workflow. It captures by reference, so a standard found on the way is in
    // declared when the call returns.
    const bool isRead = readMeasurements(stream, patches, [&](const QString& group) {
        return getCalibrationStandard(stream, group, import, declared, isAnchor, workflow);
    });
    if (!isRead)
        return false;

    CxfFile::convertCalibration(patches, declared, import);
    // The patches are asked again after the conversion. With CalibrationStandard_AsMeasured the
    // document's own standard is passed along, otherwise import; a workflow other than the two
    // above therefore passes CalibrationStandard_Unset.
    declared = CxfFile::calibrationOf(patches, import == CalibrationStandard_AsMeasured ? declared : import);
    attributes = RefraxUtilities::convertYKNameValueMapToQMap(map.get());
    return true;
}

// --- Colours for a device

namespace {

// The colour as it is, as Lab, and as the device's values. Answers what is in the way, or nothing.
QString toDevicePatch(_YKColor* color, const QString& profilePath, Patch& patch) {
    ColorValue* const value = ColorValue::colorValueFactory(color);
    if (!patch.addTargetColor(value))
        return QStringLiteral("Unsupported colorspace %1").arg(YK_UNDEFINED);

    YKCT::LabColorValue lab;
    YKCT::SpectralColorValue* spectrum = nullptr;
    YKCT::LabColorValue* held = nullptr;
    // A spectrum is preferred to a Lab value. It is resampled to the standard range with its own
    // calibration standard passed along, so no other calibration is asked for, and its Lab value
    // for D50 is kept in the patch beside it.
    if (value->toSpectral(spectrum)) {
        YKCT::SpectralColorValue resampled;
        if (!spectrum->convertTo(resampled, YKCT::standardRange, spectrum->calibrationStandard()))
            return QStringLiteral("Conversion of spectral to standard range failed.");
        if (!resampled.convertTo(lab, YK_ILLUMINANT_D50, 0))
            return QStringLiteral("Convert Spectral-to-Lab failed");
        patch.addTargetColor(lab);
    } else if (value->toLab(held)) {
        lab = *held;
    } else {
        return QStringLiteral("Unsupported colorspace %1").arg(value->colorSpace());
    }

    ColorValue* device = nullptr;
    if (!lab.convertWithProfile(profilePath, device) || !patch.addTargetColor(device))
        return QStringLiteral("Convert Lab-to-device failed");
    return {};
}

} // namespace

bool CxfWrapper::colorsToDeviceFromYKColorRef(const QVector<_YKColor*>& colors, const QString& profilePath,
                                              QList<Patch>& patches) {
    for (int i = 0; i < colors.size(); ++i) {
        Patch patch;
        const QString problem = toDevicePatch(colors[i], profilePath, patch);
        // A colour that can't be converted is left out and the rest go on, so positions in patches
        // can differ from those in colors. If colour 1 of three fails, colours 0 and 2 end up next
        // to each other. The logged number is the position in colors.
        if (problem.isEmpty())
            patches.append(patch);
        else
            Logger::general().message(
                QStringLiteral("CxfWrapper::colorsToDeviceFromYKColorRef(): %1; color %2 ignored.")
                    .arg(problem)
                    .arg(i));
    }
    // True even if no colour could be converted; a caller that needs to know looks at patches, as
    // colorsToDeviceFromCxf() does.
    return true;
}

bool CxfWrapper::colorsToDeviceFromCxf(const QString& profilePath, const QString& cxfPath, QList<Patch>& patches) {
    const auto unreadable = [&](RFStatus status) {
        return cxfError(
            QStringLiteral("Error %1 reading Measurement colors from CxF3 file '%2'.").arg(status).arg(cxfPath));
    };
    const CxfStream document(openReadCxfStream(cxfPath));
    if (!document)
        return false;
    const YKStreamHandle stream = document.handle();

    QStringList groups;
    RFStatus status = YK_OK;
    if (!cxfGroupNames(stream, groups, status))
        return unreadable(status);
    for (const QString& name : std::as_const(groups)) {
        const EngineText group = engineText(name);
        int* spaces = nullptr; // the document's own
        int spaceCount = 0;
        if (!YKCxf3GetColorSpacesForGroupID(stream, group.get(), &spaces, &spaceCount, &status))
            return unreadable(status);
        const bool isSpectral = isColorSpacePresent(spaces, spaceCount, YK_SPECTRAL);
        // A group with neither spectra nor Lab is passed over without an error, whereas a group
        // that can't be read ends the whole method.
        if (!isSpectral && !isColorSpacePresent(spaces, spaceCount, YK_LAB))
            continue;
        // A library may hold spectra of some colours and L*a*b* of others. Where there are device values, too, these
        // would come in place of both.
        _YKColor** colors = nullptr;
        unsigned long count = 0;
        YKCxf3GetColors(stream, group.get(), &colors, &count, &status);
        // Three spectra and two Lab values pass this test and are used as read. One value of
        // another kind among them makes it fail, and the group is read again for a single space.
        // An empty group passes, as all_of() is true for an empty range, and adds nothing.
        const bool isLibrary = std::all_of(colors, colors + count, [](_YKColor* color) {
            const int space = YKColorGetColorSpace(color);
            return space == YK_SPECTRAL || space == YK_LAB;
        });
        if (!isLibrary)
            YKCxf3GetColorsByColorSpace(stream, group.get(), isSpectral ? YK_SPECTRAL : YK_LAB, &colors, &count,
                                        &status);
        // One check serves both reads: status is that of the second read if there was one,
        // otherwise that of the first.
        if (status != YK_OK)
            return unreadable(status);
        colorsToDeviceFromYKColorRef(QVector<_YKColor*>(colors, colors + count), profilePath, patches);
    }
    return !patches.isEmpty();
}

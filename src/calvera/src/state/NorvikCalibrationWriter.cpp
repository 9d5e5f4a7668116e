#include "state/NorvikCalibrationWriter.h"

#include "log/Log.h"
#include "state/CalibrationFormat.h"

#include <QXmlStreamWriter>

namespace calvera {
namespace {

void writeChromaticity(QXmlStreamWriter& xml, const CVAL::xyColorValue& value) {
    xml.writeAttribute(CAL_ATTR_X, asText(value.x()));
    xml.writeAttribute(CAL_ATTR_Y, asText(value.y()));
}

void writeWhitePoint(QXmlStreamWriter& xml, const DisplayColorSpace& space) {
    xml.writeEmptyElement(CAL_ELEM_WHITEPOINT);
    QString name;
    switch (space.whitePointKind) {
    case DisplayColorSpace::WHITE_XY:
        xml.writeAttribute(CAL_ATTR_COORDINATES, CAL_VALUE_XY);
        return writeChromaticity(xml, space.whitePoint);
    case DisplayColorSpace::WHITE_ILLUMINANT:
        require(space.whitePointName(name) && !name.isEmpty(),
                text("Unknown whitepoint illuminant %1.", space.whitePointIlluminant));
        return xml.writeAttribute(CAL_ATTR_ILLUMINANT, name);
    case DisplayColorSpace::WHITE_NATIVE:
        return xml.writeAttribute(CAL_ATTR_COORDINATES, CAL_VALUE_NATIVE);
    default:
        throw CalException(text("Unknown white point type %1.", space.whitePointKind));
    }
}

} // namespace

void NorvikCalibrationWriter::writeDocument(QXmlStreamWriter& xml) const {
    xml.writeStartDocument();
    xml.writeProcessingInstruction(CAL_PI_NORVIK_VARIANT, text("%1=\"%2\"", CAL_ATTR_SCHEMA, CAL_VAL_SCHEMA_10));
    xml.writeProcessingInstruction(CAL_PI_DISPLAY_ID, text("%1=\"%2\"", CAL_ATTR_ID, _state.displayIdentifier));
    xml.writeStartElement(CAL_ELEM_CALIBRATION);
    xml.writeEmptyElement(CAL_ELEM_PROFILE);
    xml.writeAttribute(CAL_ATTR_PATH, _state.profileName());
    writeColorSpace(xml);
    writeColorMatrix(xml);
    xml.writeEmptyElement(CAL_ELEM_UNIFORMITY);
    xml.writeAttribute(CAL_ATTR_ENABLED, _state.uniformityEnabled ? CAL_VALUE_TRUE : CAL_VALUE_FALSE);
    for (const eLut stage : stages)
        for (const eChannel channel : channels)
            writeGamma(xml, stage, channel);
    xml.writeEndDocument();
}

void NorvikCalibrationWriter::writeColorSpace(QXmlStreamWriter& xml) const {
    require(_state.colorSpace.has_value(), "Colorspace has not been set.");
    const DisplayColorSpace& space = *_state.colorSpace;
    xml.writeStartElement(CAL_ELEM_COLORSPACE);
    xml.writeAttribute(CAL_ATTR_NAME, space.name());
    xml.writeAttribute(CAL_ATTR_GAMMA, space.sRGBGamma ? CAL_VALUE_SRGB : asText(space.gamma));
    xml.writeAttribute(CAL_ATTR_BRIGHTNESS, asText(space.brightness));
    xml.writeAttribute(CAL_ATTR_LUMINANCE, space.nativeLuminance ? CAL_VALUE_NATIVE : asText(space.luminance));
    xml.writeAttribute(CAL_ATTR_CONTRAST, asText(_state.optimumContrast().value_or(0)));
    for (const eChannel channel : channels) {
        xml.writeEmptyElement(CAL_ELEM_PRIMARY);
        xml.writeAttribute(CAL_ATTR_COLOR, CAL_VALUE_COLORS[channel]);
        writeChromaticity(xml, space.primaries[channel]);
    }
    writeWhitePoint(xml, space);
    xml.writeEndElement();
}

void NorvikCalibrationWriter::writeColorMatrix(QXmlStreamWriter& xml) const {
    std::vector<double> matrix;
    require(_state.colorMatrix(matrix), "Failed to get color matrix data.");
    xml.writeEmptyElement(CAL_ELEM_COLORMATRIX);
    for (std::size_t i = 0; i < matrix.size(); ++i)
        xml.writeAttribute(CAL_ATTR_MATRIX[i], asText(matrix[i]));
}

void NorvikCalibrationWriter::writeGamma(QXmlStreamWriter& xml, eLut stage, eChannel channel) const {
    const Table& table = _state.tables[stage][channel];
    xml.writeStartElement(CAL_ELEM_GAMMA);
    xml.writeAttribute(CAL_ATTR_STAGE, CAL_VALUE_STAGES[stage]);
    xml.writeAttribute(CAL_ATTR_COLOR, CAL_VALUE_COLORS[channel]);
    xml.writeAttribute(CAL_ATTR_COUNT, asText(table.size()));
    for (std::size_t item = 0; item < table.size(); ++item) {
        xml.writeStartElement(CAL_ELEM_GAMMA_DATA);
        xml.writeAttribute(CAL_ATTR_ITEM, asText(item));
        xml.writeCharacters(asText(table[item]));
        xml.writeEndElement();
    }
    xml.writeEndElement();
}

} // namespace calvera

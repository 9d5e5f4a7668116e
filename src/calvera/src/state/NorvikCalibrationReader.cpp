/*
 * Turns the XML of a calibration into a CalibrationState. readDocument() walks through the tokens
 * and readElement() sends each start tag to its handler, which writes straight into the state.
 * Gamma tables are the exception: readGamma() opens a buffer, readGammaData() fills it item by
 * item, and readGamma_End() copies it into the state. A ColorSpace element has to come before the
 * Primary and WhitePoint elements that refine it. Content that can't be understood raises
 * CalException and ends the reading.
 */
#include "state/NorvikCalibrationReader.h"

#include "log/Log.h"
#include "state/CalibrationFormat.h"

#include <QXmlStreamReader>
#include <cmath>

namespace calvera {
namespace {

constexpr char PARSE_ERROR[] = "Calibration parse error: ";
// Checked before the buffer is allocated, so a wrong count in a file can't ask for an enormous
// table.
constexpr int longestTable = 65536;

// Raises CalException with the common prefix unless the condition holds. The values are evaluated
// by the caller even when it does, so they must be valid in both cases.
template<class... Values>
void expect(bool condition, const char* otherwise, const Values&... values) {
    if (condition)
        return;
    if constexpr (sizeof...(values) == 0)
        throw CalException(PARSE_ERROR + QString(otherwise));
    else
        throw CalException(PARSE_ERROR + text(otherwise, values...));
}

} // namespace

// Typed access to the attributes of one element. A missing attribute reads as an empty string,
// which each of the typed getters refuses, so handlers ask contains() first where an attribute is
// optional.
class NorvikAttributeReader {
public:
    explicit NorvikAttributeReader(const QXmlStreamAttributes& attributes)
        : _attributes(attributes) {}

    bool contains(const char* name) const { return _attributes.hasAttribute(name); }

    QString stringValue(const char* name) const {
        expect(!raw(name).isEmpty(), "No value for attribute '%1'.", name);
        return raw(name);
    }
    bool boolValue(const char* name) const {
        const QString value = raw(name);
        // Only the exact lower-case words count; "True" or "1" raises.
        expect(value == CAL_VALUE_TRUE || value == CAL_VALUE_FALSE,
               "Attribute '%1', expected boolean value, found '%2'.", name, value);
        return value == CAL_VALUE_TRUE;
    }
    int intValue(const char* name) const {
        bool good = false;
        const int value = raw(name).toInt(&good);
        expectGood(good, name);
        return value;
    }
    double doubleValue(const char* name) const {
        bool good = false;
        const double value = raw(name).toDouble(&good);
        expectGood(good && std::isfinite(value), name);
        return value;
    }
    std::pair<double, double> xyColorValue() const {
        const double y = doubleValue(CAL_ATTR_Y);
        return {doubleValue(CAL_ATTR_X), y};
    }
    void expectGood(bool good, const char* name) const { expect(good, "Bad '%1' value '%2'.", name, raw(name)); }

private:
    QString raw(const char* name) const { return _attributes.value(name).toString(); }

    const QXmlStreamAttributes _attributes;
};

void NorvikCalibrationReader::readDocument(QXmlStreamReader& xml, CalibrationState& state) {
    // Kept for the handlers, which get only the attributes. Both objects belong to the caller and
    // are used here only while this call runs.
    _xml = &xml;
    _state = &state;
    while (!xml.atEnd()) {
        xml.readNext();
        if (xml.isStartElement())
            readElement();
        else if (xml.isEndElement() && xml.name() == QLatin1String(CAL_ELEM_GAMMA))
            readGamma_End();
    }
    // atEnd() is also true after an error, so the loop ends the same way for a broken document as
    // for a whole one; a document cut short is told apart here.
    expect(!xml.hasError(), "%1.", xml.error());
}

void NorvikCalibrationReader::readElement() {
    using Reader = NorvikCalibrationReader;
    // Maps a tag to its handler by the exact name, wherever it stands in the document. A new
    // element needs a row here, or it raises as unknown.
    static constexpr std::pair<const char*, void (Reader::*)(const Attributes&)> startHandlers[] = {
        {CAL_ELEM_GAMMA_DATA, &Reader::readGammaData},    {CAL_ELEM_GAMMA, &Reader::readGamma},
        {CAL_ELEM_CALIBRATION, &Reader::readCalibration}, {CAL_ELEM_PROFILE, &Reader::readProfile},
        {CAL_ELEM_COLORSPACE, &Reader::readColorSpace},   {CAL_ELEM_PRIMARY, &Reader::readPrimary},
        {CAL_ELEM_WHITEPOINT, &Reader::readWhitePoint},   {CAL_ELEM_COLORMATRIX, &Reader::readColorMatrix},
        {CAL_ELEM_UNIFORMITY, &Reader::readUniformity},
    };
    for (const auto& [element, handler] : startHandlers)
        if (_xml->name() == QLatin1String(element))
            return (this->*handler)(Attributes(_xml->attributes()));
    expect(false, "Unknown start element '%1'.", _xml->name().toString());
}

// Raises if the state holds no colour space. One that was set before the reading began counts as
// well.
DisplayColorSpace& NorvikCalibrationReader::colorSpace() {
    expect(_state->colorSpace.has_value(), "Colorspace has not been defined.");
    return *_state->colorSpace;
}

void NorvikCalibrationReader::readProfile(const Attributes& attributes) {
    _state->setProfileName(attributes.stringValue(CAL_ATTR_PATH));
}

void NorvikCalibrationReader::readColorSpace(const Attributes& attributes) {
    const QString name = attributes.stringValue(CAL_ATTR_NAME);
    // Starts afresh from the defaults of the named space, so primaries and white point set earlier
    // are lost.
    _state->setColorSpace(DisplayColorSpace::type(name));
    expect(_state->colorSpace.has_value(), "Unknown colorspace '%1'.", name);
    DisplayColorSpace& space = colorSpace();

    // Luminance is either the word for native or a number in cd/m2; a missing attribute raises
    // already in this comparison.
    if (attributes.stringValue(CAL_ATTR_LUMINANCE) == CAL_VALUE_NATIVE)
        space.setNativeLuminance();
    else
        space.setLuminance(attributes.doubleValue(CAL_ATTR_LUMINANCE));
    // Has to follow the luminance, because setNativeLuminance() puts the brightness at 100 and the
    // file's value must win.
    space.brightness = attributes.doubleValue(CAL_ATTR_BRIGHTNESS);

    if (const QString gamma = attributes.stringValue(CAL_ATTR_GAMMA); gamma == CAL_VALUE_SRGB) {
        space.setsRGBGamma();
    } else {
        bool good = false;
        space.setGamma(gamma.toDouble(&good));
        expect(good, "Unrecognized gamma value '%1'.", gamma);
    }
    // A contrast outside 0 to 100 is logged and the earlier one stays, without ending the reading;
    // one that isn't a number raises.
    _state->setOptimumContrast(attributes.doubleValue(CAL_ATTR_CONTRAST));
}

void NorvikCalibrationReader::readPrimary(const Attributes& attributes) {
    const QString color = attributes.stringValue(CAL_ATTR_COLOR);
    DisplayColorSpace& space = colorSpace();
    // Compares with the lower-case words of the format, whose positions are the channels: "green"
    // gives GREEN.
    const auto channel = std::ranges::find_if(channels, [&](eChannel one) { return color == CAL_VALUE_COLORS[one]; });
    expect(channel != channels.end(), "Invalid primary '%1'.", color);
    const auto [x, y] = attributes.xyColorValue();
    space.setPrimary(*channel, x, y);
}

void NorvikCalibrationReader::readWhitePoint(const Attributes& attributes) {
    DisplayColorSpace& space = colorSpace();
    // An illuminant takes precedence, and coordinates are then not looked at. With neither
    // attribute the white point stays as the colour space brought it.
    if (attributes.contains(CAL_ATTR_ILLUMINANT)) {
        const QString name = attributes.stringValue(CAL_ATTR_ILLUMINANT);
        return expect(space.setWhitePointIlluminant(name), "Unrecognized whitepoint illuminant '%1'.", name);
    }
    if (!attributes.contains(CAL_ATTR_COORDINATES))
        return;
    const QString coordinates = attributes.stringValue(CAL_ATTR_COORDINATES);
    if (coordinates == CAL_VALUE_NATIVE) {
        space.setWhitePointNative();
        return;
    }
    expect(coordinates == CAL_VALUE_XY, "Unrecognized whitepoint.");
    const auto [x, y] = attributes.xyColorValue();
    space.setWhitePoint(x, y);
}

void NorvikCalibrationReader::readColorMatrix(const Attributes& attributes) {
    // Collected row by row. A missing value raises before the state is touched, so
    // setColorMatrix() is given nine values.
    std::vector<double> matrix;
    for (const char* name : CAL_ATTR_MATRIX)
        matrix.push_back(attributes.doubleValue(name));
    _state->setColorMatrix(matrix);
}

void NorvikCalibrationReader::readUniformity(const Attributes& attributes) {
    _state->uniformityEnabled = attributes.boolValue(CAL_ATTR_ENABLED);
}

void NorvikCalibrationReader::readGamma(const Attributes& attributes) {
    // Stage and colour are joined into one key, such as "inputred", which is not checked until
    // readGamma_End().
    _tableName = attributes.stringValue(CAL_ATTR_STAGE);
    _tableName += attributes.stringValue(CAL_ATTR_COLOR);
    const int count = attributes.intValue(CAL_ATTR_COUNT);
    attributes.expectGood(count >= 0 && count <= longestTable, CAL_ATTR_COUNT);
    // Clears what the previous table left behind; the size set here is the limit for the items
    // that follow.
    _table.assign(count, 0);
    _itemCount = 0;
}

void NorvikCalibrationReader::readGammaData(const Attributes& attributes) {
    const int item = attributes.intValue(CAL_ATTR_ITEM);
    // With a count of 256, items 0 to 255 are accepted.
    expect(item >= 0 && item < std::ssize(_table), "Gamma index %1 out-of-range.", item);
    // Moves the shared stream on to the element's text. An element without text delivers its end
    // tag here and raises.
    require(_xml->readNext() == QXmlStreamReader::Characters, "Undefined GammaData content");
    expect(!_xml->text().isEmpty(), "No gamma data for %1 item[%2].", _tableName, item);
    bool good = false;
    // toUShort() fails outside 0 to 65535, the range of a table's values, so "65536" raises.
    _table[item] = _xml->text().toUShort(&good);
    expect(good, "Bad gamma data for %1 item[%2].", _tableName, item);
    // Takes the end tag here, so the loop in readDocument() goes on with the next item. A nested
    // element raises.
    require(_xml->readNext() == QXmlStreamReader::EndElement, "Expected GammaData End.");
    ++_itemCount;
}

void NorvikCalibrationReader::readGamma_End() {
    Table* table = nullptr;
    // Builds the six possible keys and compares each with the one from readGamma(), so
    // "outputblue" leads to the blue table after the matrix.
    for (const eLut stage : stages)
        for (const eChannel channel : channels)
            if (_tableName == QString(CAL_VALUE_STAGES[stage]) + CAL_VALUE_COLORS[channel])
                table = &_state->tables[stage][channel];
    expect(table, "Unknown gamma table '%1'.", _tableName);
    // The table in the state is replaced only after this check, so one with too few or too many
    // items leaves the old one in place. A count of 0 without items stores an empty table.
    expect(_itemCount == std::ssize(_table), "Incorrect number of '%1' table items. Expected %2, found %3.", _tableName,
           _table.size(), _itemCount);
    *table = _table;
}

} // namespace calvera

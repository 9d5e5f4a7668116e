/*
 * Keeps a chart's grey patches, the one chosen in each Munsell column and the paper's gloss, and
 * turns the settings among them into texts and back. A choice is an index into the grey list, so
 * it means nothing without that list. Greys come in with a fingerprint of the chart's readings,
 * which later tells whether they fit a given chart.
 */
#include "records/OBCInfo.h"

#include "colour/MeasuredColorValue.h"
#include "colour/PatchFingerprint.h"

// A QObject can't be copied, so the base starts afresh and only the record's values are taken
// over, no parent or connections.
OBCInfo::OBCInfo(const OBCInfo& other)
    : QObject() {
    *this = other;
}

OBCInfo& OBCInfo::operator=(const OBCInfo& other) {
    _choices = other._choices;
    grayChartType = other.grayChartType;
    return *this;
}

void OBCInfo::reset() {
    _choices = {};
}

AttributeMap OBCInfo::getAttributeMap() const {
    return {
        {TITLE_STRING, _choices.title},
        {GLOSS_LEVEL, GlossLevels::GlossLevelNames().value(_choices.glossLevel)},
        {GRAYCHARTTYPE, QString::number(grayChartType)},
        {N8INDEX, QString::number(_choices.n8)},
        {N65INDEX, QString::number(_choices.n65)},
        {N5INDEX, QString::number(_choices.n5)},
        {N35INDEX, QString::number(_choices.n35)},
    };
}

// A missing key leaves its value as it was. The patches and their fingerprint don't travel in the
// map.
bool OBCInfo::updateFromAttributeMap(const AttributeMap& texts) {
    _choices.title = texts.value(TITLE_STRING, _choices.title);
    if (texts.contains(GLOSS_LEVEL))
        _choices.glossLevel = AttributeText::named(GlossLevels::GlossLevelNames(), texts[GLOSS_LEVEL]);
    const auto readNumber = [&texts](const QString& key, auto& number) {
        if (texts.contains(key))
            number = std::decay_t<decltype(number)>(AttributeText::toInt(texts[key]));
    };
    readNumber(GRAYCHARTTYPE, grayChartType);
    readNumber(N8INDEX, _choices.n8);
    readNumber(N65INDEX, _choices.n65);
    readNumber(N5INDEX, _choices.n5);
    readNumber(N35INDEX, _choices.n35);
    return true;
}

void OBCInfo::chooseRow(int column, int row) {
    static constexpr int Choices::* indices[ColumnCount] = {&Choices::n8, &Choices::n65, &Choices::n5, &Choices::n35};
    // Column 1, row 3 becomes 1 * 19 + 3 = 22; chosenRow() gets 22 / 19 = 1 and 22 % 19 = 3 back.
    const int index = column * RowCount + row;
    _choices.*indices[column] = row >= 0 && row < RowCount && index < _choices.grayPatches.size() ? index : -1;
}

int OBCInfo::chosenRow(int column) const {
    // The setters take any index: 22 set for column 0 lies in column 1, and so counts as none.
    const int index = getChosenMunsellIndices().at(column);
    return index >= 0 && index / RowCount == column ? index % RowCount : -1;
}

void OBCInfo::takeGrays(const QList<YKCT::Patch>& patches, const QList<YKCT::Patch>& chart) {
    // The old choices point into the old list, so they go before the new one comes.
    dropGrays();
    setGrayPatches(patches);
    _choices.readings = YKCT::fingerprintOf(chart);
}

bool OBCInfo::hasGraysOf(const QList<YKCT::Patch>& chart) const {
    return isGrayPatchesAvailable() && (_choices.readings.isEmpty() || _choices.readings == YKCT::fingerprintOf(chart));
}

void OBCInfo::dropGrays() {
    clearGrayPatches();
    _choices.readings.clear();
    for (int column = 0; column < ColumnCount; ++column)
        chooseRow(column, -1);
}

QList<YKCT::Patch> OBCInfo::getStandardGrayPatches() const {
    QList<YKCT::Patch> patches;
    for (const YKCT::SpectralColorValue& grey : GlossLevels::greys(_choices.glossLevel))
        patches += addSpectralPatch(grey);
    return patches;
}

YKCT::Patch OBCInfo::addSpectralPatch(const YKCT::SpectralColorValue& spectrum) {
    YKCT::Patch patch;
    patch.addMeasuredColor(IlluminationMode_M2, new YKCT::SpectralColorValue(spectrum));
    return patch;
}

#include "moc_OBCInfo.cpp"

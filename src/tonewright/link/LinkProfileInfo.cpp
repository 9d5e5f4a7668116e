/*
 * Stores the choices of a device link as text and works out the limits that follow from them. Two
 * lists pair each key with its field, and a visitor from writerOf() or readerOf() is taken through
 * them, so one line in a list serves both directions. The functions at the end derive ink
 * coverage, table size and black curve from the fields at each call and keep no results, so a
 * changed input takes effect at once.
 */
#include "link/LinkProfileInfo.h"

#include <algorithm>
#include <type_traits>

namespace {

// --- Which field stands under which key. Writing and reading walk the same lists.

void forWorkflowData(auto& info, auto visit) {
    visit("WorkflowStep", info.workflowStep);
    visit("LinkProfileName", info.linkProfileName);
    visit("SourceProfileName", info.inputs[LinkInput_Source].profile);
    visit("DestinationProfileName", info.inputs[LinkInput_Destination].profile);
    visit("SourceColorSpace", info.inputs[LinkInput_Source].colorSpace);
    visit("DestinationColorSpace", info.inputs[LinkInput_Destination].colorSpace);
    visit("SourceMeasurementCondition", info.inputs[LinkInput_Source].condition);
    visit("DestinationMeasurementCondition", info.inputs[LinkInput_Destination].condition);
}

// The inputs' measuredInk is in neither list, so it isn't stored and reading a map doesn't restore
// it.
void forSettings(auto& info, auto visit) {
    visit("ProfileVersion", info.profileVersion);
    visit("ColorMapping", info.colorMapping);
    visit("LinkBlackGenerationType", info.linkBlackGenType);
    visit("BlackStart", info.blackStart);
    visit("BlackWidth", info.blackWidth);
    visit("MaxBlack", info.maxBlack);
    visit("BlackCurve", info.blackCurve);
    visit("TotalInkCoverage", info.totalInkCoverage);
    visit("LinkTableSize", info.tableSize);
    visit("SourceSmoothing", info.inputs[LinkInput_Source].smoothing);
    visit("DestinationSmoothing", info.inputs[LinkInput_Destination].smoothing);
    visit("MaximumBlack", info.maximumBlack);
    visit("IntelligentBlack", info.intelligentBlack);

    // Moves in step with the names below, which must therefore stay in the order of
    // eComponentColor: ToneRangeMagenta belongs to purity[1].
    auto purity = info.purity.begin();
    for (const QString color : {"Cyan", "Magenta", "Yellow", "Black", "Red", "Green", "Blue"}) {
        visit("SolidInkMapping" + color, purity->solidInkMapping);
        visit("Preserve" + color, purity->preserve);
        visit("ToneRange" + color, purity->toneRange);
        visit("ColorRange" + color, purity->colorRange);
        ++purity;
    }
}

auto writerOf(AttributeMap& attributes) {
    // The field's type picks the text: a smoothing of 100.0 becomes 100.000000, a workflow step
    // its name, and bool, int and the other enums a whole number, with 1 for true.
    return [&attributes]<class Value>(const QString& key, const Value& value) {
        if constexpr (std::is_same_v<Value, QString>)
            attributes[key] = value;
        else if constexpr (std::is_same_v<Value, RememberedFile>) {
            // A file takes two keys, such as SourceProfileName and SourceProfileNameSum.
            attributes[key] = value.path();
            attributes[key + LinkProfileInfo::sumSuffix] = value.sum();
        } else if constexpr (std::is_same_v<Value, eWorkflowStep>)
            attributes[key] = WorkflowEnums::workflowStepString.value(value);
        else if constexpr (std::is_same_v<Value, double>)
            attributes[key] = QString::number(value, 'f', 6);
        else
            attributes[key] = QString::number(int(value));
    };
}

auto readerOf(const AttributeMap& attributes) {
    return [&attributes]<class Value>(const QString& key, Value& value) {
        const auto text = attributes.find(key);
        if (text == attributes.end())
            return;
        // Has to undo writerOf() type by type. Numbers aren't held to a range here, so their users
        // must cope: a tableSize of 9 makes tableDimensions() return 0.
        if constexpr (std::is_same_v<Value, QString>)
            value = *text;
        else if constexpr (std::is_same_v<Value, RememberedFile>)
            value = RememberedFile(*text, attributes.value(key + LinkProfileInfo::sumSuffix));
        else if constexpr (std::is_same_v<Value, eWorkflowStep>)
            value = WorkflowEnums::workflowStep(*text);
        else if constexpr (std::is_same_v<Value, double>)
            value = AttributeText::toNumber(*text);
        else
            value = Value(AttributeText::toInt(*text));
    };
}

} // namespace

void LinkProfileInfo::getWorkFlowDataAttributeMap(AttributeMap& attributes) const {
    // Only written: updateWorkFlowDataFromAttributeMap() doesn't look at this key.
    attributes["WorkflowType"] = WorkflowEnums::workflowTypeString.value(WorkflowType_DeviceLinkProfile);
    forWorkflowData(*this, writerOf(attributes));
}

void LinkProfileInfo::updateWorkFlowDataFromAttributeMap(const AttributeMap& attributes) {
    forWorkflowData(*this, readerOf(attributes));
}

void LinkProfileInfo::getAttributeMap(AttributeMap& attributes) const {
    forSettings(*this, writerOf(attributes));
}

void LinkProfileInfo::updateFromAttributeMap(const AttributeMap& attributes) {
    forSettings(*this, readerOf(attributes));
}

// --- What follows from the choices

bool LinkProfileInfo::hasBlack(eLinkInput input) const {
    // Relies on the order of YKColorSpace: whatever lies from YK_CMYK to YK_8COLOR counts as
    // having black.
    return inputs[input].colorSpace >= YK_CMYK && inputs[input].colorSpace <= YK_8COLOR;
}

int LinkProfileInfo::maximumCoverage(eLinkInput input) const {
    const YKColorSpace space = inputs[input].colorSpace;
    // Six colours give 500 + 100 * 1 = 600. Spaces outside the range, such as RGB and CMYK, give
    // 400.
    return space >= YK_5COLOR && space <= YK_8COLOR ? 500 + 100 * (space - YK_5COLOR) : 400;
}

int LinkProfileInfo::totalInkCoverageLimit() const {
    const int most = std::max(maximumCoverage(LinkInput_Source), maximumCoverage(LinkInput_Destination));
    const int measured = inputs[LinkInput_Destination].measuredInk;
    // For a CMYK source and a 7-colour destination most is 700: a measured 320 is itself the
    // limit, 120 is raised to 140, and 0 leaves 700.
    return measured > 0 ? std::clamp(measured, leastCoverage, most) : most;
}

int LinkProfileInfo::tableDimensions() const {
    static const QMap<YKColorSpace, QList<int>> gridPoints{
        {YK_RGB, {3, 17, 33, 37, 45}}, {YK_CMYK, {3, 7, 17, 25, 33}}, {YK_5COLOR, {6, 7, 10, 12, 17}},
        {YK_6COLOR, {4, 5, 7, 8, 11}}, {YK_7COLOR, {3, 4, 5, 6, 7}},  {YK_8COLOR, {2, 3, 4, 5, 6}},
    };
    const auto pointsOf = [this](eLinkInput input) {
        // An unlisted colour space gives an empty list, and that or a tableSize outside 0 to 4
        // gives 0.
        return gridPoints.value(inputs[input].colorSpace).value(tableSize);
    };
    const int points = pointsOf(LinkInput_Destination);
    // More than four inks have few, so that links from as many stay small. From fewer there is room for theirs.
    const bool hasManyInks = points > 0 && inputs[LinkInput_Destination].colorSpace > YK_CMYK;
    // At tableSize 2 a 7-colour destination has 5 points: a CMYK source raises them to 17, an
    // 8-colour source with its 4 leaves 5. For an RGB or CMYK destination the source doesn't
    // count.
    return hasManyInks ? std::max(points, pointsOf(LinkInput_Source)) : points;
}

// The list's order is the meaning of the stored number, so 1 is light.
BlackCurveType LinkProfileInfo::blackCurveType() const {
    return QList{BlackCurveType_Medium, BlackCurveType_Light, BlackCurveType_Heavy}.value(blackCurve,
                                                                                          BlackCurveType(-1));
}

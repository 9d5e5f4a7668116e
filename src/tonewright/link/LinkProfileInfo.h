#pragma once

#include "foundation/RememberedFile.h"
#include "records/AttributeText.h"
#include "records/ProfileEnums.h"
#include "vocabulary/ColorTypes.h"
#include "vocabulary/MainFrameEnums.h"
#include "vocabulary/WorkflowEnums.h"

#include <array>

// What decides between mixtures of the destination's inks that give the same colour.
enum eLinkBlackGenerationType : int {
    LinkType_Color = 0, // nothing to decide: the destination has no black
    LinkType_DestinationBlack = 1,
    LinkType_SourceBlack = 2,
    LinkType_SaveInk = 3,
    LinkType_CustomBlack = 4,
    LinkType_Spectral = 5,
};

enum eSolidInkMapping : int {
    SolidInkMapping_ColorManaged = 0,
    SolidInkMapping_Force100 = 1,
    SolidInkMapping_PreserveText = 2, // black only
};

// The colours that a link can keep pure.
enum eComponentColor : int {
    ComponentColor_Cyan = 0,
    ComponentColor_Magenta = 1,
    ComponentColor_Yellow = 2,
    ComponentColor_Black = 3,
    ComponentColor_Red = 4,
    ComponentColor_Green = 5,
    ComponentColor_Blue = 6,
};

// Every choice that defines a device link. It is stored as two attribute maps: the workflow's data say which profiles
// are linked, the settings how. Settings files and finished links carry only the second.
struct LinkProfileInfo {
    struct Input {
        RememberedFile profile;
        YKColorSpace colorSpace = YK_UNDEFINED;
        double smoothing = 100.0;
        int measuredInk = 0;                                  // the most that its chart has, percent; 0 without one
        eIlluminationMode condition = IlluminationMode_Unset; // which of its measurements are linked
        bool operator==(const Input&) const = default;
    };
    struct Purity {
        bool preserve = false;
        eSolidInkMapping solidInkMapping = SolidInkMapping_ColorManaged;
        int toneRange = 0; // percent; the page's captions and the engine call each range by the other's name
        int colorRange = 0;
        bool operator==(const Purity&) const = default;
    };

    LinkProfileInfo() { purity[ComponentColor_Black].solidInkMapping = SolidInkMapping_Force100; }
    bool operator==(const LinkProfileInfo&) const = default;

    static constexpr QLatin1String sumSuffix{"Sum"}; // of a file's key: that of its content
    // The getters add to the map; the others leave alone what it doesn't name.
    void getWorkFlowDataAttributeMap(AttributeMap& attributes) const;
    void updateWorkFlowDataFromAttributeMap(const AttributeMap& attributes);
    void getAttributeMap(AttributeMap& attributes) const;
    void updateFromAttributeMap(const AttributeMap& attributes);

    bool isRGB(eLinkInput input) const { return inputs[input].colorSpace == YK_RGB; }
    bool hasBlack(eLinkInput input) const;
    static constexpr int leastCoverage = 140;
    int maximumCoverage(eLinkInput input) const; // percent of all its inks together; 400 at least
    // Of whichever input has more inks, but never more than was measured of the destination.
    int totalInkCoverageLimit() const;
    int tableDimensions() const;           // grid points of an axis; 0 when no link can be built
    BlackCurveType blackCurveType() const; // -1 for a choice that there isn't

    eWorkflowStep workflowStep = WorkflowStep_SelectSourceProfile;
    QString linkProfileName = QStringLiteral("DeviceLinkProfile");
    std::array<Input, 2> inputs;  // by eLinkInput
    std::array<Purity, 7> purity; // by eComponentColor

    eIccProfileVersion profileVersion = IccProfileVersion_4;
    eLinkBlackGenerationType linkBlackGenType = LinkType_DestinationBlack;
    int colorMapping = 0; // relative with black-point compensation, perceptual, absolute, relative
    int tableSize = 2;    // very small to very large
    int totalInkCoverage = 400;
    int blackStart = 30;
    int blackWidth = 100;
    int maxBlack = 100;
    int blackCurve = 0; // medium, light, heavy
    bool maximumBlack = false;
    bool intelligentBlack = true;
};

#pragma once

#include "colour/ViewingIlluminant.h"
#include "foundation/RememberedFile.h"
#include "records/AttributeText.h"

#include <QLatin1String>

// What a workflow knows of the light that its prints are viewed under.
class LightingInfo : public ViewingLight {
public:
    static constexpr QLatin1String VIEWING_ILLUMINANT{"ViewingIlluminant"};

    RememberedFile measurement; // the saved one that the light was taken from

    void reset() { *this = LightingInfo(); }
    void reset(YKIlluminantType standardIlluminant) {
        reset();
        viewingIlluminant = ViewingIlluminant(standardIlluminant);
    }

    // Always empty: documents and profiles carry the light in the engine's viewing environment.
    AttributeMap getAttributeMap() const { return {}; }
    // Takes the name of the light, and saves its spectrum under that name when the folder has no such file yet. The
    // folder's path ends in a separator.
    bool updateFromAttributeMap(const AttributeMap& attributes, const QString& folder);

    // The light in one line: name, kind, and which one.
    QString buildViewingIlluminantString() const;
    static bool parseViewingIlluminantString(const QString& text, ViewingIlluminant& illuminant);
};

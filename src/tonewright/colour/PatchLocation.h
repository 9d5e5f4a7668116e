#pragma once

#include <refrax/types.h>

#include <QString>

namespace YKCT {

// Where a patch stands on its chart. Positions travel with the colours into the colour engine and its documents, in
// the colour's name/value map "Location".
class PatchLocation {
public:
    PatchLocation() = default;
    explicit PatchLocation(_YKColor* color);
    PatchLocation& operator=(_YKColor* color);

    void init() { *this = PatchLocation(); }
    bool read(_YKColor* color);        // leaves the location alone when the colour carries none
    bool write(_YKColor* color) const; // writes nothing while page, row or column is unset

    bool operator==(const PatchLocation& other) const = default;

    int page = -1;
    int row = -1;
    int column = -1;
    int sampleID = -1;
    QString sampleName;
};

} // namespace YKCT

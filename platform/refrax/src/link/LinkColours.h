#pragma once

#include "params/LinkParams.h"
#include "printer/PictureMapping.h"

// The colour that the destination of a link is to print for inks of its source, as seen on the destination's paper.
class LinkColours {
public:
    // Both have to live as long.
    LinkColours(const ForwardModel& source, const Separator& destination, const LinkParams& params);
    Triple operator()(const InkAmounts& sourceAmounts) const;

private:
    const ForwardModel& _source;
    const Separator& _destination;
    const int _mapping;
    const double _sourceBlack; // L*
    const PictureMapping _pictures;
};

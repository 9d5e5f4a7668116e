#pragma once

#include <cstddef>

// Where a library that drives a monitor has its colours shown. It calls by slot and writes to fixed places: the order
// and the size stay.
class CCalTargetDisplayBase {
public:
    virtual ~CCalTargetDisplayBase() = default;
    virtual void DisplayPatchColor(bool) = 0; // returns once the colour below stands on the screen
    virtual void DisplayBlackBackground(bool) = 0;
    virtual void BuildTargetValues(double) = 0;

    struct Block {
        char own[2400];         // the library's
        short red, green, blue; // 0 to 255
        char rest[94];
    };
    static_assert(offsetof(Block, red) == 2400 && sizeof(Block) == 2500);
    Block block;
};

#pragma once

class DisplayProfileOptionsInfo;

namespace YKCT {
class XYZColorValue;
}

// What a run learns of the display's own setting: white, as it is without the curves of the video card.
namespace ShownWhite {

void begin(DisplayProfileOptionsInfo& options); // a run
// Whoever turns the display's controls, on whichever page, leaves its profile behind, unless he turns them back.
void note(DisplayProfileOptionsInfo& options, const YKCT::XYZColorValue& white);
void lose(DisplayProfileOptionsInfo& options); // he does, and nobody sees what becomes of it
// Nobody turns them any more: the display keeps this setting.
void settle(DisplayProfileOptionsInfo& options, const YKCT::XYZColorValue& white);
void mistrust(
    DisplayProfileOptionsInfo& options); // the readings: the instrument has slipped, and nobody turned anything

} // namespace ShownWhite

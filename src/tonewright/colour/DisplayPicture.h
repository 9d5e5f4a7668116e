#pragma once

class QPixmap;

namespace YKCT {

// A picture in sRGB as the display has to be told to show it; -1 means the current display. Meant for drawings, which
// have few colours.
QPixmap displayPicture(const QPixmap& picture, int display = -1);

} // namespace YKCT

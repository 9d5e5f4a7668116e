#pragma once

#include <QPixmap>

class QRectF;
class QSize;
class QString;

// Compiled-in pictures, each in the sharpest form that the screens at hand can show: beside "Name.png" the resources
// may hold "Name@2x.png" with twice the pixels, which takes the same room on the screen.
namespace Pictures {

// The picture at a resource path; an empty one when there is none.
QPixmap load(const QString& path);

// The picture scaled smoothly into a size, its proportions kept. Both are remembered, so that a page that comes back
// shows its large pictures at once.
QPixmap loadScaled(const QString& path, const QSize& size);

// Nothing to be seen, in the place of a picture: the header of a section that has nothing to unfold.
QPixmap blank(const QSize& size);

// A picture's size in the units that widgets are laid out in.
QSize size(const QPixmap& picture);

} // namespace Pictures

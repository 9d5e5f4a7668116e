/*
 * Shows a picture from the style's resources and passes drops on it to whoever listens to
 * sgDropFile().
 */
#include "widgets/WidgetTopLabel.h"

#include "foundation/Customization.h"
#include "widgets/Pictures.h"

#include <QDropEvent>

WidgetTopLabel::WidgetTopLabel(QWidget* parent)
    : QLabel(parent) {
    setObjectName(QStringLiteral("widgetTop"));
    setAcceptDrops(true);
    setPixmap(
        Pictures::load(Customization::instance()->resourceStylePath() + QLatin1String("EZ-Mode-Guide-90-104x104.png")));
}

void WidgetTopLabel::dragEnterEvent(QDragEnterEvent* event) {
    // Without an accepted enter event Qt would send no drop.
    event->acceptProposedAction();
}

void WidgetTopLabel::dropEvent(QDropEvent* event) {
    emit sgDropFile(event);
}

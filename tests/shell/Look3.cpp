/*
 * Prints the transform, the viewport's size and the scene's extent of each visible graphics view
 * right after a page change, 400 ms later and once the style sheet is set again, so that one can
 * see when the views settle on their scale. It expects nothing itself.
 */
#include "Window.h"
#include <QGraphicsView>
#include <QGraphicsScene>
#include <QGraphicsItem>
#include <QApplication>
struct Look3 : WindowTest {};
TEST_F(Look3, sizes) {
    window->resize(1280, 800);
    auto dump = [&](const char* w) { for (auto* v : window->findChildren<QGraphicsView*>()) if (v->isVisible()) qWarning() << w << v->transform() << v->viewport()->size() << v->sceneRect() << (v->scene() ? v->scene()->items().size() : -1) << (v->scene() && v->scene()->items().size() ? v->scene()->itemsBoundingRect() : QRectF()); };
    click("btnDisplayProfiling"); QTest::qWait(300); click("_nextButton"); click("_nextButton"); dump("now"); QTest::qWait(400); dump("later");
    window->grab().save("/tmp/shell/pics/p1.png");
    qApp->setStyleSheet(qApp->styleSheet()); QTest::qWait(400); dump("restyled");
}

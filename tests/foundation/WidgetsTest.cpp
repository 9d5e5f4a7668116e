/*
 * Drives the widgets as the running program would: events are sent to them, signals are emitted,
 * and the pictures they paint are checked pixel by pixel. The helpers above the tests stand at the
 * edges: one writes help pages to disk for the view to find, one lends a painter a widget to paint
 * on, one collects what a drop delivers. Slides have to be waited for, because a page changes when
 * its animation ends, not when it is asked for. Several tests reuse one object from step to step,
 * so the order of their lines matters.
 */
#include "desktop/CocoaDrag.h"
#include "foundation/OverrideCursor.h"
#include "widgets/HelpView.h"
#include "widgets/ScreenPatchesPainter.h"
#include "widgets/SlidingStackedWidget.h"

#include <refrax/colour.h>

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QDropEvent>
#include <QLabel>
#include <QMimeData>
#include <QSignalSpy>
#include <QTest>
#include <QTextBrowser>
#include <QUrl>

#include <cstdlib>

namespace {

// A help page where the application looks for it.
class HelpPage {
public:
    // Creates the folder first, because QFile::open() makes no folders. A failed open leaves no
    // new file behind, which the test learns from exists().
    HelpPage(const QString& topic, const QByteArray& content)
        : _file(QCoreApplication::applicationDirPath() + "/Help/" + topic + ".htm") {
        QDir().mkpath(QFileInfo(_file).path());
        if (_file.open(QIODevice::WriteOnly))
            _file.write(content);
        // Closing writes out what QFile still buffers, so that the view reads the full text while
        // this object lives on.
        _file.close();
    }
    bool exists() const { return _file.exists(); }
    ~HelpPage() { _file.remove(); }

private:
    QFile _file;
};

// Gives each test three pages, 0 to 2, in a visible stack of 200 x 100, the rectangle that a page
// must fill again after its slide.
class Slides : public testing::Test {
protected:
    Slides() {
        stack.resize(200, 100);
        for (int page = 0; page < 3; ++page)
            stack.addWidget(new QLabel(QString::number(page)));
        stack.setSpeed(10);
        stack.show();
    }

    // Waits until a slide has ended, if there is one, and answers the page then shown.
    int pageAfterSlide() {
        // The spy lives until the end of this statement and its wait() runs the event loop, which
        // moves the animation on. The result of wait() is dropped: with no slide under way, the
        // call takes the full 200 ms and the index is then read all the same.
        QSignalSpy(&stack, &SlidingStackedWidget::animationFinished).wait(200);
        return stack.currentIndex();
    }

    SlidingStackedWidget stack;
};

// Calls the painter from within a paint event, where Qt allows painting on a widget. grab()
// triggers that event without the widget being shown.
class Canvas : public QWidget {
public:
    explicit Canvas(ScreenPatchesPainter& painter, bool reduced)
        : _painter(painter)
        , _reduced(reduced) {}

protected:
    void paintEvent(QPaintEvent*) override { _painter.paintOnScreen(this, QColor(10, 20, 30), 0, _reduced); }

private:
    // Not owned: the painter must outlive the canvas, so the test declares it first.
    ScreenPatchesPainter& _painter;
    const bool _reduced;
};

// Records what arrives. Files replace the earlier list while colour spaces add up, so a second
// delivery of colours would show as a longer list.
struct Receiver : IDropReceiver {
    void onMacFilesDropped(QStringList& dropped) override { files = dropped; }
    void onMacColorsDropped(QVector<_YKColor*>& dropped) override {
        for (_YKColor* color : dropped) {
            spaces += YKColorGetColorSpace(color);
            // The receiver owns the colours it is handed and has to release each of them after
            // reading it.
            YKColorRelease(color);
        }
    }

    QStringList files;
    QList<int> spaces;
};

// Answers whether the view would take the drag.
bool drop(QWidget* view, const QMimeData& data) {
    // The events keep a pointer to the data and do not copy it, so the data has to outlive both
    // calls.
    QDragEnterEvent enter({}, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(view, &enter);
    // Sent even if the drag was refused, so the receiver's lists also tell what a drop does by
    // itself.
    QDropEvent event({}, Qt::CopyAction, &data, Qt::LeftButton, Qt::NoModifier);
    QCoreApplication::sendEvent(view, &event);
    return enter.isAccepted();
}

// Packs a single Lab colour the way a drag carries it. QByteArray copies the bytes, so the buffer
// can be freed, with free() and not delete, before returning.
QByteArray colorBytes() {
    const double lab[] = {50, 10, -10};
    _YKColor* color = YKColorCreate(lab, 3, YK_LAB, 0);
    std::size_t length = 0;
    void* bytes = YKColorArrayCopyData(&color, 1, &length);
    const QByteArray result(static_cast<const char*>(bytes), int(length));
    std::free(bytes);
    YKColorRelease(color);
    return result;
}

} // namespace

TEST(HelpView, PutsTheNamesIntoItsPages) {
    // The page holds both placeholders, a letter outside ASCII and a link, so one comparison of
    // the plain text covers the replaced names and the decoding.
    const HelpPage page("FoundationTest", "<html><body>Use chromaforge with <MONITOR> displays: ü "
                                          "<a href='FoundationSecond.htm'>more</a></body></html>");
    const HelpPage second("FoundationSecond", "<p>second page</p>");
    if (!page.exists())
        GTEST_SKIP() << "the help folder is another user's";
    HelpView view;
    EXPECT_EQ(view.objectName(), "_helpView");
    auto* browser = view.findChild<QTextBrowser*>("_textEdit");
    view.setHelpContent("FoundationTest");
    EXPECT_EQ(browser->toPlainText(), "Use Tonewright with Norvik displays: ü more");
    // Stands in for a click on the link. The address carries the .htm ending, while
    // setHelpContent() takes the bare topic.
    emit browser->anchorClicked(QUrl("FoundationSecond.htm"));
    EXPECT_EQ(browser->toPlainText(), "second page");
    // An empty topic keeps the page that is open, whereas an unknown one replaces it with a
    // message.
    view.setHelpContent("");
    EXPECT_EQ(browser->toPlainText(), "second page");
    view.setHelpContent("no such topic");
    EXPECT_EQ(browser->toPlainText(), "Topic 'no such topic' not found.");
}

TEST_F(Slides, ChangeThePageWhenTheyEnd) {
    stack.slideInIdx(1);
    // A request during a slide is dropped, not queued: the slide ends on page 1, not 2. Until then
    // currentIndex() still answers 0.
    stack.slideInIdx(2); // still sliding
    EXPECT_EQ(stack.currentIndex(), 0);
    // childAt() passes over widgets that are transparent for mouse events, so null here means that
    // a click in the corner reaches no page during the slide.
    EXPECT_FALSE(stack.childAt(0, 0)) << "what is leaving takes clicks";
    EXPECT_EQ(pageAfterSlide(), 1);
    EXPECT_EQ(stack.currentWidget()->geometry(), stack.rect());
    EXPECT_FALSE(stack.widget(0)->isVisible());

    // Asking for the current page must not start a slide, or the stack would count as busy and
    // ignore the slideInNext() that follows.
    stack.slideInIdx(1); // there already
    stack.slideInNext();
    EXPECT_EQ(pageAfterSlide(), 2);
    stack.slideInNext(); // the last one
    EXPECT_EQ(pageAfterSlide(), 2);
    // With wrapping on, the page after 2 is 0. It still has to come from the right, although its
    // index is lower; going back from 0 to 2 comes from the left. Both positions are read before
    // the event loop runs, while the new page is still outside.
    stack.setWrap(true);
    stack.slideInNext();
    EXPECT_GT(stack.widget(0)->x(), 0); // comes from the right
    EXPECT_EQ(pageAfterSlide(), 0);
    stack.slideInPrev();
    EXPECT_LT(stack.widget(2)->x(), 0);
    EXPECT_EQ(pageAfterSlide(), 2);
    EXPECT_EQ(stack.childAt(0, 0), stack.currentWidget());
}

// Wrapping is on because an empty stack has no first or last page to wrap to. The index stays at
// -1, Qt's value for no page.
TEST(SlidingStackedWidget, StaysPutWithoutPages) {
    SlidingStackedWidget stack;
    stack.setWrap(true);
    stack.slideInNext();
    stack.slideInPrev();
    EXPECT_EQ(stack.currentIndex(), -1);
}

TEST(ScreenPatchesPainter, FillsTheScreenOrItsMiddle) {
    const std::unique_ptr<ScreenPatchesPainter> painter(ScreenPatchesPainter::factory(nullptr));
    Canvas canvas(*painter, true);
    canvas.resize(1920, 1080);
    const QRgb patch = qRgb(10, 20, 30);
    const QRgb black = qRgb(0, 0, 0);
    // Nothing has been started yet, so the patch colour must be missing even in the middle. The
    // coordinates count image pixels, which match widget coordinates at a device pixel ratio of 1.
    const QRgb untouched = canvas.grab().toImage().pixel(900, 500);
    EXPECT_NE(untouched, patch);

    painter->startPainting(true);
    const QImage reduced = canvas.grab().toImage();
    // Half of 1920 x 1080 is 960 x 540. The patch covers x from 479 to 1438 and y from 269 to 808,
    // so both corners tested here are its outermost pixels.
    EXPECT_EQ(reduced.pixel(479, 269), patch);
    EXPECT_EQ(reduced.pixel(1438, 808), patch);
    // One pixel to the left, above and to the right of the patch, then the far corner: the rest of
    // the screen is black, not left unpainted.
    for (const QPoint& outside : {QPoint(478, 269), QPoint(479, 268), QPoint(1439, 808), QPoint(0, 0)})
        EXPECT_EQ(reduced.pixel(outside), black);

    // 1919 / 2 gives 959 and 1079 / 2 gives 539. Counted from 479 and 269, the last pixel of the
    // patch is 1437, 807.
    canvas.resize(1919, 1079); // half of an odd size is the smaller half
    const QImage odd = canvas.grab().toImage();
    EXPECT_EQ(odd.pixel(1437, 807), patch);
    EXPECT_EQ(odd.pixel(1438, 807), black);
    EXPECT_EQ(odd.pixel(1437, 808), black);

    // The painter is still started, so a second canvas shows the patch at once, this time out to
    // its last pixel.
    Canvas whole(*painter, false);
    whole.resize(100, 50);
    EXPECT_EQ(whole.grab().toImage().pixel(99, 49), patch);
}

TEST(CocoaDrag, PrefersColorsToFiles) {
    Receiver receiver;
    CocoaDrag drag;
    drag.setReceiver(&receiver);
    // The test takes ownership of the view. It is declared after the drag and so destroyed before
    // it. Asking again must give the same view, not a new one.
    const std::unique_ptr<QWidget> view(drag.getCocoaView());
    EXPECT_EQ(drag.getCocoaView(), view.get());

    QMimeData data;
    data.setText("text");
    EXPECT_FALSE(drop(view.get(), data));
    data.setUrls({QUrl("https://www.corvane.example/x")});
    EXPECT_FALSE(drop(view.get(), data));
    // One local file is enough for the drag to be taken, and the web address is left out of the
    // list. The # and % check that the path comes back decoded and uncut.
    data.setUrls({QUrl::fromLocalFile("/home/Grün #1%.cxf"), QUrl("https://www.corvane.example/x")});
    EXPECT_TRUE(drop(view.get(), data));
    EXPECT_EQ(receiver.files, QStringList("/home/Grün #1%.cxf"));

    receiver.files.clear();
    // The URLs are still in the data, so colours and files now compete and the files must stay
    // away.
    data.setData(CocoaDrag::COLOR_MIME_TYPE, colorBytes());
    drop(view.get(), data);
    EXPECT_EQ(receiver.spaces, QList<int>{YK_LAB});
    // Bytes cut short deliver no colour, and the drop does not fall back to the files either: the
    // count stays at 1 and the list stays empty.
    data.setData(CocoaDrag::COLOR_MIME_TYPE, colorBytes().chopped(5));
    drop(view.get(), data);
    EXPECT_EQ(receiver.spaces.size(), 1);
    EXPECT_TRUE(receiver.files.isEmpty());
}

TEST(OverrideCursor, LastsAsLongAsItLives) {
    {
        // The inner block ends the object's life, after which Qt answers null, as no override
        // cursor is left.
        const OverrideCursor wait(Qt::WaitCursor);
        EXPECT_EQ(QGuiApplication::overrideCursor()->shape(), Qt::WaitCursor);
    }
    EXPECT_FALSE(QGuiApplication::overrideCursor());
}

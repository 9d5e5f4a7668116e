#pragma once

#include <QColor>
#include <QObject>

class Logger;
class QWidget;

// Paints the patch that a display instrument measures.
class ScreenPatchesPainter : public QObject {
    Q_OBJECT

public:
    explicit ScreenPatchesPainter(Logger* logger);

    static ScreenPatchesPainter* factory(Logger* logger); // owned by the caller

    // Has the widget redrawn when the profile of its screen changes.
    virtual void setup(QWidget*) {}

    void startPainting(bool start) { _painting = start; }
    // To be called while the widget paints itself. Reduced: half the widget's size, in the middle of a black surround.
    void paintOnScreen(QWidget* widget, const QColor& color, int screen, bool reduced);

    void showMessage(const QString& text);
    void hideMessage() { _messageShown = false; }

private:
    Logger* _logger;
    bool _painting = false;
    bool _messageShown = false;
    QString _message;
};

// The painter of the desktop at hand.
class MacScreenPatchesPainter : public ScreenPatchesPainter {
    Q_OBJECT

public:
    using ScreenPatchesPainter::ScreenPatchesPainter;

    void setup(QWidget* widget) override;
};

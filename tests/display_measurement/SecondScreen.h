#pragma once

#include <QtGlobal>

#if __has_include(<qpa/qplatformscreen.h>)
#define HAS_SECOND_SCREEN

#include <qpa/qplatformscreen.h>
#include <qpa/qwindowsysteminterface.h>

// A screen beside the one that the offscreen platform has, for as long as it lives.
class SecondScreen {
public:
    SecondScreen()
        : _screen(new Screen) {
        QWindowSystemInterface::handleScreenAdded(_screen);
    }
    ~SecondScreen() { QWindowSystemInterface::handleScreenRemoved(_screen); }
    Q_DISABLE_COPY(SecondScreen)

    static constexpr QRect geometry{800, 0, 1024, 768};

private:
    struct Screen : QPlatformScreen {
        QRect geometry() const override { return SecondScreen::geometry; }
        int depth() const override { return 32; }
        QImage::Format format() const override { return QImage::Format_RGB32; }
        QString name() const override { return QStringLiteral("Second"); }
    };

    Screen* const _screen; // the toolkit's once it is removed
};

#endif

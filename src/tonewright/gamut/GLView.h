#pragma once

#include <QGLWidget>

// A widget that OpenGL paints. Its context is made when it is first shown: each takes a tenth of a second, and most
// pages that have such a view are never opened. Where the system has no OpenGL it says so instead.
class GLView : public QWidget {
    Q_OBJECT

public:
    using QWidget::QWidget;

    QGLWidget* canvas() const { return _canvas; } // null until it is shown
    void update();

protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

    virtual void initializeGL() = 0;
    virtual void resizeGL(int width, int height) = 0;
    virtual void paintGL() = 0;

    // While it is painted
    template<class... Place>
    void renderText(Place... placeAndText) {
        _canvas->renderText(placeAndText...);
    }

private:
    class Canvas;
    QWidget* noticeWithoutOpenGL();

    QGLWidget* _canvas = nullptr;
    QWidget* _content = nullptr; // the canvas, or the notice in its place
};

#pragma once

#include <QGLWidget>

// What an OpenGL widget paints now. Its buffer is read before it is shown: afterwards it may hold anything.
class GlPicture : public QGLWidget {
public:
    static QImage of(QGLWidget& widget) {
        const auto swapsItself = &GlPicture::setAutoBufferSwap;
        (widget.*swapsItself)(false);
        widget.updateGL();
        const QImage picture = widget.grabFrameBuffer();
        widget.swapBuffers();
        (widget.*swapsItself)(true);
        return picture;
    }
};

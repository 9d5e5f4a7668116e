#include "gamut/GLView.h"

#include <QLabel>

// What the toolkit asks of its own OpenGL widget, the view answers.
class GLView::Canvas : public QGLWidget {
public:
    explicit Canvas(GLView& view)
        : QGLWidget(QGLFormat(QGL::SampleBuffers), &view)
        , _view(view) {
        setAutoFillBackground(false);
    }

protected:
    void initializeGL() override { _view.initializeGL(); }
    void resizeGL(int width, int height) override { _view.resizeGL(width, height); }
    void paintGL() override { _view.paintGL(); }

private:
    GLView& _view;
};

void GLView::update() {
    if (_canvas)
        _canvas->update();
}

void GLView::showEvent(QShowEvent* event) {
    if (!_canvas) {
        _canvas = new Canvas(*this);
        _content = _canvas->isValid() ? _canvas : noticeWithoutOpenGL();
        _content->resize(size());
        _content->show();
    }
    QWidget::showEvent(event);
}

void GLView::resizeEvent(QResizeEvent* event) {
    if (_content)
        _content->resize(size());
    QWidget::resizeEvent(event);
}

QWidget* GLView::noticeWithoutOpenGL() {
    _canvas->hide();
    auto* const notice = new QLabel(tr("This view needs OpenGL, which this system doesn't offer."), this);
    notice->setStyleSheet(QStringLiteral("background-color: rgb(80, 80, 80); color: white;"));
    notice->setAlignment(Qt::AlignCenter);
    notice->setWordWrap(true);
    return notice;
}

#include "moc_GLView.cpp"

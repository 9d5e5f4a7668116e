#include "gamut/GLView.h"

#include <QLabel>
#include <QMatrix4x4>
#include <QPainter>
#include <QResizeEvent>

#include <utility>

namespace {

constexpr int SamplesPerPixel = 4;

QMatrix4x4 currentMatrix(GLenum which) {
    QMatrix4x4 matrix;
    glGetFloatv(which, matrix.data());
    return matrix;
}

} // namespace

// Stands in no window; the view paints its picture. Within a window it would have the toolkit replace that by one which
// OpenGL composes, before the user's eyes, and without OpenGL that one shows nothing.
class GLView::Canvas : public QOpenGLWidget {
public:
    explicit Canvas(GLView& view)
        : _view(view) {
        QSurfaceFormat wanted = format();
        wanted.setSamples(SamplesPerPixel);
        setFormat(wanted);
        setTextureFormat(GL_RGB8); // what shines through does so within the scene only
    }

    QImage picture() {
        const QSize pixels = (QSizeF(_view.size()) * devicePixelRatioF()).toSize();
        if (std::exchange(_pixels, pixels) != pixels) {
            resize(_view.size());
            QResizeEvent event(size(), {}); // the toolkit sends none to what isn't shown
            resizeEvent(&event);
        }
        return grabFramebuffer();
    }

protected:
    void initializeGL() override { _view.initializeGL(); }
    void resizeGL(int width, int height) override { _view.resizeGL(width, height); }
    void paintGL() override {
        _view._texts.clear();
        _view.paintGL();
    }
    int metric(PaintDeviceMetric which) const override { return _view.metric(which); } // the pixels of its screen

private:
    GLView& _view;
    QSize _pixels;
};

GLView::GLView(QWidget* parent)
    : QWidget(parent) {}

GLView::~GLView() = default;

QOpenGLWidget* GLView::canvas() const {
    return _canvas.get();
}

void GLView::showEvent(QShowEvent* event) {
    if (!_canvas) {
        _canvas = std::make_unique<Canvas>(*this);
        _canvas->picture(); // makes the context
        if (!_canvas->isValid()) {
            auto* const notice = new QLabel(tr("This view needs OpenGL, which this system doesn't offer."), this);
            notice->setStyleSheet(QStringLiteral("background-color: rgb(80, 80, 80); color: white;"));
            notice->setAlignment(Qt::AlignCenter);
            notice->setWordWrap(true);
            notice->resize(size());
            notice->show();
            _notice = notice;
        }
    }
    QWidget::showEvent(event);
}

void GLView::resizeEvent(QResizeEvent* event) {
    if (_notice)
        _notice->resize(size());
    QWidget::resizeEvent(event);
}

void GLView::paintEvent(QPaintEvent*) {
    if (_notice)
        return;
    QPainter painter(this);
    painter.drawImage(0, 0, _canvas->picture());
    painter.setFont(QFont());
    for (const auto& [place, text, color] : _texts) {
        painter.setPen(color);
        painter.drawText(place, text);
    }
}

QPointF GLView::placeOf(const QVector3D& point) const {
    const QVector3D seen = (currentMatrix(GL_PROJECTION_MATRIX) * currentMatrix(GL_MODELVIEW_MATRIX)).map(point);
    return {(1 + seen.x()) / 2 * width(), (1 - seen.y()) / 2 * height()};
}

void GLView::write(const QPointF& place, const QString& text, const QColor& color) {
    _texts.push_back({place.toPoint(), text, color});
}

#include "moc_GLView.cpp"

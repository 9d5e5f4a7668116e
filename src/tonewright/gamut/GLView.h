#pragma once

#include <QOpenGLWidget>

#include <memory>
#include <vector>

// A widget that OpenGL paints. Its context is made when it is first shown: each takes a tenth of a second, and most
// pages that have such a view are never opened. Where the system has no OpenGL it says so instead.
class GLView : public QWidget {
    Q_OBJECT

public:
    explicit GLView(QWidget* parent = nullptr);
    ~GLView() override;

    QOpenGLWidget* canvas() const; // null until the view is shown

protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

    virtual void initializeGL() = 0;
    virtual void resizeGL(int width, int height) = 0;
    virtual void paintGL() = 0;

    // While it is painted. Texts begin at their place, on their baseline, and stand in front of the whole scene.
    QPointF placeOf(const QVector3D& point) const; // in the view, by the present matrices
    void write(const QPointF& place, const QString& text, const QColor& color);

private:
    class Canvas;
    struct Text {
        QPoint place;
        QString text;
        QColor color;
    };

    std::unique_ptr<Canvas> _canvas;
    QWidget* _notice = nullptr; // without OpenGL
    std::vector<Text> _texts;   // of the latest frame
};

#pragma once

#include <QPropertyAnimation>
#include <QSplitter>

// A splitter of two panes that slides to the size it is given.
class YKSplitter : public QSplitter {
    Q_OBJECT
    // The size of the first pane in pixels.
    Q_PROPERTY(double ratio MEMBER _ratio WRITE setRatio)

public:
    explicit YKSplitter(QWidget* parent = nullptr);
    explicit YKSplitter(Qt::Orientation orientation, QWidget* parent = nullptr);

    virtual void setSizes(const QList<int>& sizes); // only the first counts
    void setRatio(double firstPane);                // at once

private:
    double _ratio = 0;
    QPropertyAnimation _slide;
};

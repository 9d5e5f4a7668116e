#pragma once

#include <QAbstractButton>
#include <QPropertyAnimation>

class QTimer;

// A painted button that can also tell how the work behind it is going: busy, so many percent done, just changed, still
// to be done, or a short text in a badge.
class YKGlossyButton : public QAbstractButton {
    Q_OBJECT
    Q_PROPERTY(QColor color MEMBER _color WRITE setColor)
    Q_PROPERTY(double backColorLimit MEMBER _backColorLimit WRITE setBackColorLimit)
    Q_PROPERTY(bool useCheck MEMBER _useCheck WRITE setUseCheck)
    Q_PROPERTY(bool isGreen MEMBER _isGreen WRITE setIsGreen)
    Q_PROPERTY(bool doMouseHover MEMBER _doMouseHover WRITE setDoMouseHover)
    Q_PROPERTY(double iconCheckSize MEMBER _iconCheckSize WRITE setIconCheckSize)

public:
    explicit YKGlossyButton(QWidget* parent = nullptr);

    void setColor(const QColor& color);
    void setBackColorLimit(double limit);
    void setIconCheckSize(double size);
    void setUseCheck(bool useCheck); // mark the button until it is set green
    void setIsGreen(bool isGreen);
    bool isGreen() const { return _isGreen; }
    void setDoMouseHover(bool hover) { _doMouseHover = hover; }
    void setShowMetaInfo(bool show);
    void showUpdateAnimation(int milliseconds);

    QSize sizeHint() const override;
    QRect buttonRect() const;

public slots:
    void onRunProgressTimer(bool run);
    void onUpdateMetaInfo(const QString& metaInfo);
    void onUpdateProgressValue(int value); // -1 hides the bar
    void timesupForProgressTimer();
    void timesupForUpdateTimer();

protected:
    void setPreferredSize(const QSize& size);

    void enterEvent(QEnterEvent* event) override;
    void leaveEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void slideGradient(double limit);
    void changeMark(bool& member, bool value);
    QTimer* runTimer(void (YKGlossyButton::*timeout)());
    void stopTimer(QTimer*& timer);

    QRect body() const;
    void paintBody(QPainter& painter) const;
    void paintLabel(QPainter& painter) const;
    void paintHighlight(QPainter& painter) const;
    void paintProgressBar(QPainter& painter) const;
    void paintCorner(QPainter& painter) const;
    void paintBadge(QPainter& painter) const;

    QColor _color = Qt::black;
    double _backColorLimit = 0;
    bool _useCheck = false;
    bool _isGreen = false;
    bool _doMouseHover = true;
    double _iconCheckSize = 0;
    QSize _preferredSize;
    QString _metaInfo;
    QString _idleInfo; // the badge when nothing runs
    bool _showMetaInfo = false;
    QTimer* _spinnerTimer = nullptr; // there while the button is busy
    int _spinnerFrame = 0;
    int _progress = -1;
    QTimer* _updateTimer = nullptr;
    int _updateTick = 0;
    int _updateDuration = 0;
    QPropertyAnimation _markAnimation;
    QPropertyAnimation _hoverAnimation;
};

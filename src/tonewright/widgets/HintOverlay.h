#pragma once

#include <QPropertyAnimation>
#include <QWidget>

class QCheckBox;
class QPushButton;

// Covers the widget it lies on and explains it in white text, until the user closes it. Its check box decides whether
// the page shows the hint at the next start.
class HintOverlay : public QWidget {
    Q_OBJECT
    Q_PROPERTY(int opacity MEMBER _opacity WRITE setOpacity)

public:
    virtual void showIntro();
    void hideIntro();
    void vanish(); // at once, also out of a fade
    void setOpacity(int opacity);

    // Whether the page is to show the hint; without a key always.
    bool getHintSetting() const;
    void setHintSetting(bool show);

    QString settingsKey;

protected:
    explicit HintOverlay(QWidget* parent);

    // To be called once the form is there.
    void connectForm(QPushButton* closeButton, QCheckBox* startupCheckBox);
    virtual void fadeFinished(bool isShowing);

    void paintEvent(QPaintEvent* event) override;

private:
    void fade(int from, int to);

    int _opacity = 0;
    QPropertyAnimation _fade;
    QCheckBox* _startupCheckBox = nullptr;
};

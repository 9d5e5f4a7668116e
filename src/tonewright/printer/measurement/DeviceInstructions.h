#pragma once

#include <QWidget>

class QLabel;
class ReflectionContainerWidget;

// A picture of an instrument in use above a few words. The buttons that they speak of are the measuring page's.
class DeviceInstructions : public QWidget {
    Q_OBJECT

public:
    void resizePage(); // chooses the picture and fits it

protected:
    explicit DeviceInstructions(const QString& text);

    virtual QString picture() const = 0;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    ReflectionContainerWidget* const _frame;
    QLabel* const _picture;
};

class SondorCalibration : public DeviceInstructions {
    Q_OBJECT

public:
    SondorCalibration();

protected:
    QString picture() const override;
};

class SondorInstructions : public DeviceInstructions {
    Q_OBJECT

public:
    SondorInstructions();

protected:
    QString picture() const override;
};

class GantrelInstructions : public DeviceInstructions {
    Q_OBJECT

public:
    GantrelInstructions();

protected:
    QString picture() const override { return QStringLiteral(":/deviceimages/GantrelMeasure_sm.png"); }
};

class FeedraInstructions : public DeviceInstructions {
    Q_OBJECT

public:
    FeedraInstructions();

protected:
    QString picture() const override { return QStringLiteral(":/deviceimages/Feedra_feed_sm.png"); }
};

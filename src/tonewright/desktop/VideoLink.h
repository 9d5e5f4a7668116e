#pragma once

#include <QObject>

class QProgressDialog;
class QWidget;

// Opens the maker's training videos in the user's browser.
class VideoLink : public QObject {
    Q_OBJECT

public:
    // The parent of the first call stays the parent of its message boxes.
    static VideoLink* getInstance(QWidget* parent);

    void launchURLWithMovieName(const QString& movie);
    // The same, once the page has answered.
    void launchMediaPlayer(const QString& movie);
    void launchRemoteVideo();
    void launchLocalVideo();
    void launchBrowser(const QString& address);

    QString videoAddress(const QString& movie) const;

public slots:
    void onVideoRequestFinished(bool found);
    void onVideoCancel();

private:
    explicit VideoLink(QWidget* parent);
    bool isConnected();

    QString _movie;
    QString _address;
    QString _addressTemplate; // %1 movie, %2 language, %3 platform
    QProgressDialog* _progress;
    QWidget* _parent;
};

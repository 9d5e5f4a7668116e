/*
 * Finds the web page of a training video and hands it to the browser. One way opens the address as
 * soon as the host's name can be resolved. The other first asks the network manager whether the
 * page is there, shows a progress dialog meanwhile and opens the page when the answer comes back
 * through a slot. Movie and address are kept between request and answer, so a new search replaces
 * those of the one before.
 */
#include "desktop/VideoLink.h"

#include "desktop/NetworkLaunchManager.h"
#include "desktop/Utilities.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/MakerSite.h"
#include "foundation/MessageBox.h"

#include <QApplication>
#include <QLabel>
#include <QPointer>
#include <QProgressDialog>

// Once the parent has deleted the object, the pointer is null and the next call makes a new one
// with its own parent. Until then the parent passed in is ignored.
VideoLink* VideoLink::getInstance(QWidget* parent) {
    static QPointer<VideoLink> instance; // goes with its parent
    if (!instance)
        instance = new VideoLink(parent);
    return instance;
}

VideoLink::VideoLink(QWidget* parent)
    : QObject(parent)
    , _addressTemplate(ChromaforgeSettings::getInstance()->value(QStringLiteral("VideoURL")).toString())
    , _progress(new QProgressDialog(parent))
    , _parent(parent) {
    // An address from the settings takes precedence; it needs the same three places, since
    // videoAddress() fills them by number.
    if (_addressTemplate.isEmpty())
        _addressTemplate = QStringLiteral("https://") + MakerSite::host() +
                           QStringLiteral("/videos?name=%1&lang=%2&type=%3&product=OQPROF");

    const QString page = QStringLiteral("https://%1/videos").arg(MakerSite::host());
    auto label = new QLabel(tr("Searching For Video on %1").arg(QStringLiteral("<a href=\"%1\">%1</a>").arg(page)));
    label->setTextFormat(Qt::RichText);
    label->setOpenExternalLinks(true);
    _progress->setLabel(label);
    _progress->setRange(0, 2);
    _progress->setMinimumDuration(2000);
    _progress->setAutoClose(true);
    _progress->reset(); // else it would appear on its own
    connect(_progress, &QProgressDialog::canceled, this, &VideoLink::onVideoCancel);
}

// Chinese keeps its whole tag, because two letters wouldn't tell the scripts apart: "ZH-CHT" is
// sent as "zh-cht", while "de" is sent as "DE".
QString VideoLink::videoAddress(const QString& movie) const {
    const QString tag = Utilities::getShortLocalName().replace('_', '-').toLower();
    const QString language = tag.left(2).toUpper();
    return _addressTemplate.arg(movie, language == QLatin1String("ZH") ? tag : language, QStringLiteral("MAC"));
}

bool VideoLink::isConnected() {
    if (Utilities::pingCorvaneServer())
        return true;
    MessageBox::information(_parent, tr("Error"),
                            tr("You are not connected to the internet. To watch the latest Chromaforge training videos "
                               "your computer needs to be connected to the internet. Training videos can be also found "
                               "on the z5 solutions DVD."));
    return false;
}

void VideoLink::launchURLWithMovieName(const QString& movie) {
    if (isConnected())
        launchBrowser(videoAddress(movie));
}

// Returns while the search is still running; the rest happens in onVideoRequestFinished().
void VideoLink::launchMediaPlayer(const QString& movie) {
    if (!isConnected())
        return;
    _movie = movie;
    _address = videoAddress(movie);
    _progress->reset(); // forgets that the last search was cancelled
    _progress->setValue(0);
    // Shown at once instead of after the minimum duration, so that its size is known when it is
    // centred on the active window.
    _progress->show();
    if (const QWidget* window = QApplication::activeWindow())
        _progress->move(window->geometry().center() - QPoint(_progress->width() / 2, _progress->height() / 2));
    NetworkLaunchManager::getInstance().isFilePresent(_address, this, SLOT(onVideoRequestFinished(bool)));
}

void VideoLink::onVideoRequestFinished(bool found) {
    // Two is the maximum of the range, which completes the dialog and lets it close itself.
    _progress->setValue(2);
    _progress->hide();
    if (found)
        launchRemoteVideo();
    else
        MessageBox::information(_parent, tr("Error"),
                                tr("There was a problem connecting to Corvane servers. Please try again later. "
                                   "Training videos can be also found on the z5 solutions DVD."));
}

void VideoLink::onVideoCancel() {
    NetworkLaunchManager::getInstance().terminateActiveConnections();
}

void VideoLink::launchRemoteVideo() {
    launchBrowser(_address);
}

void VideoLink::launchBrowser(const QString& address) {
    Utilities::launchBrowserWithUrl(address);
}

// Depends on an earlier launchMediaPlayer(), which is what sets the movie's name. A file that
// doesn't exist is passed over silently.
void VideoLink::launchLocalVideo() {
    _progress->hide();
    Utilities::openFile(QCoreApplication::applicationDirPath() + QStringLiteral("/videos/") + _movie +
                        QStringLiteral(".mov"));
}

#include "moc_VideoLink.cpp"

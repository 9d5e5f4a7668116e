#pragma once

#include <QUrl>
#include <QVersionNumber>

struct Release {
    QVersionNumber version; // null for none
    QUrl page;
    QString notes;
    QUrl package;
    qint64 length = 0; // of the package, as the feed claims
    QByteArray signature;
};

// The newest release in a feed whose page may be opened.
Release newestRelease(const QByteArray& feed);

// The newest release in a feed that has a package on a web server.
Release newestPackage(const QByteArray& feed);

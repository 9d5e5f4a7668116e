#pragma once

#include <QUrl>
#include <QVersionNumber>

struct Release {
    QVersionNumber version; // null for none
    QUrl page;
};

// The newest release in a feed whose page may be opened.
Release newestRelease(const QByteArray& feed);

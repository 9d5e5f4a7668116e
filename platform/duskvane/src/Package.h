#pragma once

#include "Feed.h"

class QDir;

// Whether the owner of the public key (PEM) has signed this package as this release's version.
bool isSigned(const Release& release, const QByteArray& package, const QByteArray& publicKey);

// The name under which the package is kept; empty when it isn't that of a file in the folder itself.
QString fileNameOf(const Release& release);

// Writes the package into the folder and, when its name is an archive's, what it holds beside it. False when that
// fails, or when the archive holds anything but files and folders below the folder.
bool store(const QByteArray& package, const QString& name, const QDir& folder);

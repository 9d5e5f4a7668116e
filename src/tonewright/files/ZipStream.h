#pragma once

class QString;

// References of scanner targets come compressed with gzip.
struct ZipStream {
    // The first MiB of the file's text, read as Latin-1; a file that isn't compressed is taken as it is. False for one
    // that is missing, empty or damaged.
    static bool UnCompressFile(const QString& path, QString& text);
};

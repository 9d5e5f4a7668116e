#include "files/ZipStream.h"

#include <QFile>

#include <zlib.h>

#include <memory>

bool ZipStream::UnCompressFile(const QString& path, QString& text) {
    constexpr int largestText = 1 << 20;
    text.clear();
    const std::unique_ptr<gzFile_s, int (*)(gzFile)> file(gzopen(QFile::encodeName(path).constData(), "rb"), gzclose);
    if (!file)
        return false;
    QByteArray bytes(largestText, Qt::Uninitialized);
    const int count = gzread(file.get(), bytes.data(), largestText);
    int error = Z_OK;
    gzerror(file.get(), &error); // a file that is cut short gives what it has, and says so only here
    if (count <= 0 || error != Z_OK)
        return false;
    text = QString::fromLatin1(bytes.constData(), int(qstrnlen(bytes.constData(), count)));
    return true;
}

#include "Resources.h"

#include <QDir>
#include <QResource>

// The block of pictures that the build drew, laid into the program as it is. Several megabytes of it would keep the
// compiler busy for long.
asm(".section .rodata\n"
    ".balign 8\n"
    ".hidden tonewrightPictures\n"
    ".global tonewrightPictures\n"
    "tonewrightPictures: .incbin \"" PICTURES_FILE "\"\n"
    ".previous");
extern "C" const uchar tonewrightPictures[];

void initResources() {
    Q_INIT_RESOURCE(style);
    Q_INIT_RESOURCE(wedges);
    QDir::setSearchPaths(QStringLiteral("wedges"), {QStringLiteral(":/wedges")});
    static const bool registered = QResource::registerResource(tonewrightPictures);
    Q_ASSERT(registered);
    Q_UNUSED(registered)
}

QIcon programIcon(const QString& program) {
    QIcon icon;
    const QDir folder(QStringLiteral(":/programs/") + program);
    for (const QFileInfo& picture : folder.entryInfoList())
        icon.addFile(picture.filePath());
    return icon;
}

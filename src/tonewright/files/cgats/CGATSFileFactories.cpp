// Which class reads or writes a file.

#include "files/cgats/CGATSFile.h"

#include "files/cgats/CGATSChromaforgeFile.h"
#include "files/cgats/CGATSGamutsmith5File.h"
#include "files/cgats/CGATSIT8CIELabFile.h"
#include "files/cgats/CGATSText.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"

#include <QFileInfo>

namespace {

// Without touching what is there.
bool canWrite(const QString& path) {
    const QFileInfo file(path);
    return file.exists() ? file.isFile() && file.isWritable()
                         : FileUtility::getInstance()->canWriteToFolder(file.absolutePath());
}

} // namespace

CGATSVersion CGATSFile::findFileType(CGATSText& text) {
    text.rewind();
    while (const auto bytes = text.nextLine()) {
        const QString line = toQString(*bytes);
        const auto hasAny = [&](auto... words) {
            return (line.contains(QLatin1String(words), Qt::CaseInsensitive) || ...);
        };
        if (line.startsWith(QLatin1String("BEGIN_DATA"), Qt::CaseInsensitive))
            return CGATSVersion_ChromaforgeSpectral;
        if (hasAny("IS12642", "VOQZ", "VQZROWLENGTH", "VQZMCCHANNEL"))
            return CGATSVersion_Gamutsmith5Spectral;
        if (hasAny(CGATSIT8CIELabFile::IT8_TRANSMISSIVE, CGATSIT8CIELabFile::IT8_REFLECTIVE))
            return CGATSVersion_IT8;
        if (line.startsWith(QLatin1String("HCT")))
            return CGATSVersion_HCT;
    }
    return CGATSVersion_Unknown;
}

std::unique_ptr<CGATSFile> CGATSFile::createFileType(CGATSOptionsInfo* options) {
    if (options->selectedCGATSVersion == CGATSVersion_Unknown)
        options->selectedCGATSVersion = CGATSVersion_ChromaforgeCustom;
    switch (int(options->selectedCGATSVersion)) {
    case CGATSVersion_ChromaforgeSpectral:
        return std::make_unique<CGATSChromaforgeSpectralFile>();
    case CGATSVersion_ChromaforgeLab:
        return std::make_unique<CGATSChromaforgeCIELabFile>();
    case CGATSVersion_ChromaforgeCustom:
        return std::make_unique<CGATSChromaforgeCustomFile>(*options);
    case CGATSVersion_Gamutsmith5Spectral:
        return std::make_unique<CGATSGamutsmith5SpectralFile>();
    case CGATSVersion_Gamutsmith5Lab:
        return std::make_unique<CGATSGamutsmith5CIELabFile>();
    case CGATSVersion_IT8:
        return std::make_unique<CGATSIT8CIELabFile>();
    case CGATSVersion_HCT:
        return std::make_unique<CGATSHCTCIELabFile>();
    default:
        Logger::general().fail(QStringLiteral("Unknown CGATS version %1.").arg(options->selectedCGATSVersion));
        return nullptr;
    }
}

std::unique_ptr<CGATSFile> CGATSFile::readFactory(const QString& path, CGATSOptionsInfo* options) {
    auto text = CGATSText::ofFile(path);
    if (!text) {
        Logger::general().fail(QStringLiteral("Error opening file: %1").arg(path));
        return nullptr;
    }
    options->selectedCGATSVersion = findFileType(*text);
    return createFileType(options);
}

std::unique_ptr<CGATSFile> CGATSFile::factory(const QString& path, CGATSOptionsInfo* options) {
    if (!canWrite(CGATSTableFile::measurementPath(path, options->selectedMeasurementCondition))) {
        Logger::general().fail(QStringLiteral("Error opening file for writing: %1").arg(path));
        return nullptr;
    }
    return createFileType(options);
}

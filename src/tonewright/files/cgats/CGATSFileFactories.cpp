// Which class reads or writes a file: one table of all dialects.

#include "files/cgats/CGATSFile.h"

#include "files/cgats/CGATSChromaforgeFile.h"
#include "files/cgats/CGATSGamutsmith5File.h"
#include "files/cgats/CGATSIT8CIELabFile.h"
#include "files/cgats/CGATSText.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"

#include <QFileInfo>

#include <algorithm>

namespace {

// Without touching what is there.
bool canWrite(const QString& path) {
    // A path that exists must be a writable regular file, so a folder of that name is refused. For
    // a path that does not exist, the folder that would hold it is asked instead.
    const QFileInfo file(path);
    return file.exists() ? file.isFile() && file.isWritable()
                         : FileUtility::getInstance()->canWriteToFolder(file.absolutePath());
}

template<class File>
std::unique_ptr<CGATSFile> make(const CGATSOptionsInfo& options) {
    // The Gamutsmith5 classes declare only a default constructor, so they take the other branch
    // and the given options are dropped; their own constructors fix what they write.
    if constexpr (std::is_constructible_v<File, const CGATSOptionsInfo&>)
        return std::make_unique<File>(options);
    else
        return std::make_unique<File>();
}

bool hasAny(const QString& line, std::initializer_list<QLatin1String> words) {
    return std::ranges::any_of(words, [&](QLatin1String word) { return line.contains(word, Qt::CaseInsensitive); });
}

// The number of a row is its CGATSVersion. The first line that shows a dialect decides, and in a line the first row.
// Our own dialect has no sign: it is meant where the data begin without another's.
constexpr struct Dialect {
    std::unique_ptr<CGATSFile> (*create)(const CGATSOptionsInfo& options);
    // Rows without charts are passed over by findFileType when the content asked for is not Any.
    bool holdsCharts;
    bool (*isShownBy)(const QString& line) = nullptr; // none: it is only written
} dialects[] = {
    {make<CGATSChromaforgeSpectralFile>, true,
     [](const QString& line) { return line.startsWith(QLatin1String("BEGIN_DATA"), Qt::CaseInsensitive); }},
    {make<CGATSChromaforgeCIELabFile>, true},
    {make<CGATSChromaforgeCustomFile>, true},
    {make<CGATSGamutsmith5SpectralFile>, true,
     [](const QString& line) {
         return hasAny(line, {QLatin1String("IS12642"), QLatin1String("VOQZ"), QLatin1String("VQZROWLENGTH"),
                              QLatin1String("VQZMCCHANNEL")});
     }},
    {make<CGATSGamutsmith5CIELabFile>, true},
    {make<CGATSIT8CIELabFile>, false,
     [](const QString& line) {
         return hasAny(line, {CGATSIT8CIELabFile::IT8_TRANSMISSIVE, CGATSIT8CIELabFile::IT8_REFLECTIVE});
     }},
    {make<CGATSHCTCIELabFile>, false, [](const QString& line) { return line.startsWith(QLatin1String("HCT")); }},
};

} // namespace

// The position of the text does not matter beforehand, but it is moved. If VOQZ stands in a line
// before the first BEGIN_DATA or BEGIN_DATA_FORMAT, the answer is 3, the Gamutsmith5 spectral row;
// if it stands after, row 0 has already won, since its sign is a prefix of both keywords.
CGATSVersion CGATSFile::findFileType(CGATSText& text, Content content) {
    text.rewind();
    while (const auto bytes = text.nextLine()) {
        const QString line = toQString(*bytes);
        for (const Dialect& dialect : dialects) {
            if (dialect.isShownBy && dialect.isShownBy(line) && (content == Content::Any || dialect.holdsCharts))
                return CGATSVersion(&dialect - dialects);
        }
    }
    // No line showed a sign that counts. createFileType turns this answer into the custom
    // Chromaforge dialect.
    return CGATSVersion_Unknown;
}

bool CGATSFile::holdsCharts(CGATSVersion version) {
    return version >= 0 && version < int(std::size(dialects)) && dialects[version].holdsCharts;
}

std::unique_ptr<CGATSFile> CGATSFile::createFileType(CGATSOptionsInfo* options) {
    // A reference, so the default chosen below also reaches the caller's options, which must not
    // be null.
    CGATSVersion& version = options->selectedCGATSVersion;
    if (version == CGATSVersion_Unknown)
        version = CGATSVersion_ChromaforgeCustom;
    // The numbers come from an enumeration that can hold values without a row, hence both bounds
    // are tested before indexing.
    if (version >= 0 && version < int(std::size(dialects)))
        return dialects[version].create(*options);
    Logger::general().fail(QStringLiteral("Unknown CGATS version %1.").arg(version));
    return nullptr;
}

std::unique_ptr<CGATSFile> CGATSFile::readFactory(const QString& path, CGATSOptionsInfo* options) {
    auto text = CGATSText::ofFile(path);
    if (!text) {
        Logger::general().fail(QStringLiteral("Error opening file: %1").arg(path));
        return nullptr;
    }
    // Whatever version the caller had selected is overwritten by what the file shows.
    options->selectedCGATSVersion = findFileType(*text);
    return createFileType(options);
}

std::unique_ptr<CGATSFile> CGATSFile::factory(const QString& path, CGATSOptionsInfo* options) {
    // The path tested is the one derived for the selected measurement condition, not the path as
    // given. The test comes first, so a refused path leaves the options as they were.
    if (!canWrite(CGATSTableFile::measurementPath(path, options->selectedMeasurementCondition))) {
        Logger::general().fail(QStringLiteral("Error opening file for writing: %1").arg(path));
        return nullptr;
    }
    return createFileType(options);
}

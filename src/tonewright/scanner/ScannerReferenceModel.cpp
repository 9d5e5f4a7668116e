/*
 * Loads the reference file for the scanned target and gives its colours to the workflow.
 * setReferenceFile unpacks the file if need be, has it read and compared with the loaded target,
 * and apply brings both lists of patches into line before the workflow pairs them. The file is
 * remembered only when all of that has worked. The workflow must have a target image by then,
 * since its target decides what is accepted. followFile repeats the loading when the file has
 * changed on disk.
 */
#include "scanner/ScannerReferenceModel.h"

#include "files/ZipStream.h"
#include "files/cgats/CGATSFile.h"
#include "foundation/ChromaforgeSettings.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"
#include "scanner/HCTImage.h"
#include "scanner/ScannerProfileWorkflow.h"

#include <QFileInfo>

using YKCT::Patch;

namespace {

// References of these makers' film don't tell its size.
bool agrees(eScannerTargetType reference, eScannerTargetType loaded) {
    // Holds in one direction only: a LaserSoft 35mm reference serves a loaded 4x5 target, but a
    // 4x5 reference doesn't serve a loaded 35mm one.
    return reference == loaded ||
           (reference == ScannerTargetType_LaserSoft35mmTransmissive &&
            loaded == ScannerTargetType_LaserSoft4x5Transmissive) ||
           (reference == ScannerTargetType_HarloVenn35mmTransmissive &&
            loaded == ScannerTargetType_HarloVenn4x5Transmissive);
}

// Leaves in both lists the patches that the reference names, in its order.
void extractValidHCTPatches(QList<Patch>& scanned, QList<Patch>& reference) {
    // Leaves both lists alone, so that setMeasurements finds the sizes unequal and tells the user.
    if (reference.size() > scanned.size())
        return;
    QList<Patch> validScanned, validReference;
    for (const Patch& patch : std::as_const(reference)) {
        // Locations count from 1. Row 2, column 3 becomes 1 and 2 and leads to the scanned patch
        // at 1 * Columns + 2; patches outside the scan or without a colour are skipped in both
        // lists.
        const int row = patch.location().row - 1, column = patch.location().column - 1;
        YKCT::MeasuredColorValue* color = nullptr;
        if (row < 0 || column < 0 || column >= HCTImage::Columns ||
            row * HCTImage::Columns + column >= scanned.size() || !patch.measuredColorByIndex(0, color))
            continue;
        validScanned += scanned.at(row * HCTImage::Columns + column);
        // The build passes locations to the engine, so the scanned patch takes the one that the
        // reference gives it.
        validScanned.last().setLocation(patch.location());
        validReference += patch;
    }
    if (validReference.isEmpty())
        return;
    scanned = validScanned;
    reference = validReference;
}

} // namespace

void ScannerReferenceModel::reset() {
    _file = {};
    _productionDate.clear();
}

bool ScannerReferenceModel::setReferenceFile(const QString& path, QString& error) {
    Logger::scanner().message(QStringLiteral("loading reference file for scanner %1").arg(path));
    error.clear();
    const RememberedFile file(path);
    // Holds a path, not content: that of the file itself, or of the unpacked copy once
    // decompressMrfFile has set it.
    QString text = path;
    if (path.endsWith(QLatin1String(".mrf"), Qt::CaseInsensitive) && !decompressMrfFile(path, text)) {
        error = tr("Failed to decompress the reference file: %1").arg(path);
        return false;
    }
    if (!extractLabsFromReference(text, error))
        return false;
    _file = file; // not the unpacked copy
    return true;
}

// Swatchbay charts come with one.
void ScannerReferenceModel::keepForNextScan() const {
    const ScannerTarget& target = _workflow.targetImage()->target();
    if (target.family != ScannerTarget::Swatchbay)
        ChromaforgeSettings::getInstance()->setValue(target.referenceKey, _file.path());
}

void ScannerReferenceModel::followFile() {
    // Without a loaded reference the state counts as missing, and nothing below happens.
    const RememberedFile::State state = isLoaded() ? _file.look() : RememberedFile::State::Missing;
    if (state == RememberedFile::State::Renamed)
        keepForNextScan();
    QString error;
    // Only a changed file is read again, and success ends the matter. The path is copied because
    // setReferenceFile overwrites _file, which it comes from.
    if (state != RememberedFile::State::Changed || setReferenceFile(QString(_file.path()), error))
        return;
    // Taken before reset(), which empties _file.
    const QString name = QFileInfo(_file.path()).fileName();
    reset();
    _workflow.forgetMeasurements();
    // The error may be empty when setMeasurements has already told the user itself; trimming then
    // removes the blank lines.
    WorkFlow::msgWarning((tr("The reference %1 has changed.").arg(name) + "\n\n" + error).trimmed());
}

bool ScannerReferenceModel::decompressMrfFile(const QString& path, QString& unpacked) {
    QString text;
    // "chart.mrf" is unpacked to "chart.tmp" in the temporary folder, in place of any earlier copy
    // of that name.
    unpacked = FileUtility::getTemporaryPath() + QFileInfo(path).baseName() + ".tmp";
    return ZipStream::UnCompressFile(path, text) &&
           FileUtility::replaceFile(unpacked, text.toUtf8()) == FileUtility::Replaced;
}

bool ScannerReferenceModel::extractLabsFromReference(const QString& path, QString& error) {
    const auto refuse = [&](const QString& text) {
        error = text;
        return false;
    };
    if (!QFileInfo::exists(path))
        return refuse(tr("Error finding reference file: \n\n%1").arg(path));
    CGATSOptionsInfo options;
    const std::unique_ptr<CGATSFile> reader = CGATSFile::readFactory(path, &options);
    if (!reader)
        return refuse(tr("Error opening reference file: \n\n%1.").arg(path));

    const OverrideCursor wait(Qt::WaitCursor);
    QList<Patch> reference;
    // A file that can be read but holds no patches is refused too.
    if (reader->load(path, reference) != CGATSLoad_Loaded || reference.isEmpty())
        return refuse(tr("Error reading from reference file: \n\n%1").arg(path));

    const eScannerTargetType type = CGATSVersionTypes::scannerTargetType(reader->format());
    const eScannerTargetType loaded = _workflow.targetImage()->target().type;
    const auto nameOf = [](eScannerTargetType its) {
        const ScannerTarget* const target = ScannerTarget::find(its);
        return target ? target->targetTypeName() + ", " + target->targetName() : tr("unknown");
    };
    if (!agrees(type, loaded))
        return refuse(tr("Target type of the reference must agree with the target type that is loaded.\n\n"
                         "Reference target type: %1\n   Loaded target type: %2")
                          .arg(nameOf(type), nameOf(loaded)));
    // No error text is set here, since setMeasurements has shown its own message.
    if (!apply(reference))
        return false;
    _productionDate = reader->productionDate();
    return true;
}

// Every reference starts from the patches as they were scanned.
bool ScannerReferenceModel::apply(QList<Patch> reference) {
    QList<Patch> scanned = _workflow.scannedPatches();
    const ScannerTarget::Family family = _workflow.targetImage()->target().family;
    // The 24 extra patches of the scan must go, or 288 against 264 would be refused as unequal.
    if (family == ScannerTarget::IT8 && reference.size() == 264 && scanned.size() == 288)
        TargetImage::pruneList(scanned); // older references leave the maker's own patches out
    // These are matched by location and not by their order in the file, so a reference may name
    // just some of the patches.
    if (family == ScannerTarget::HCT)
        extractValidHCTPatches(scanned, reference);
    return _workflow.setMeasurements(scanned, reference);
}

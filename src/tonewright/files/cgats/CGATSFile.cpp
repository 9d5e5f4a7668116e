// From a file to its patches, whatever the dialect.

#include "files/cgats/CGATSFile.h"

#include "colour/PatchVec.h"
#include "files/MeasurementQuestions.h"
#include "files/cgats/CGATSText.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"

#include <QFileInfo>

#include <map>
#include <set>

using YKCT::Patch;

namespace {

// Location codes name no page. Where the dialect's way of counting pages leaves a patch without one or two patches in
// one place, the second patch of a code goes to the second page, and so on.
void separatePages(QList<Patch>& patches) {
    // Page, row and column of the patches seen so far; a second patch in the same place fails to
    // go in.
    std::set<std::tuple<int, int, int>> taken;
    const bool isSound = std::all_of(patches.cbegin(), patches.cend(), [&](const Patch& patch) {
        const YKCT::PatchLocation& place = patch.location();
        return place.page > 0 && taken.emplace(place.page, place.row, place.column).second;
    });
    if (isSound)
        return;
    // Pages found before are dropped for all patches, not just the doubtful ones. The codes A1,
    // B1, A1 give the pages 1, 1 and 2.
    std::map<std::pair<int, int>, int> occurrences;
    for (Patch& patch : patches)
        patch.location().page = ++occurrences[{patch.location().row, patch.location().column}];
}

} // namespace

const QMap<eIlluminationMode, QString>& CGATSFile::mconFileSuffix() {
    static const QMap<eIlluminationMode, QString> _mconFileMap{{IlluminationMode_M0, QStringLiteral("_M0")},
                                                               {IlluminationMode_M1, QStringLiteral("_M1")},
                                                               {IlluminationMode_M2, QStringLiteral("_M2")}};
    return _mconFileMap;
}

// --- Loading

CGATSLoadResult CGATSFile::loadCGATSFile(const QString& path, CGATSHeaderInfo& header, QList<Patch>& patches) {
    // Read into a list of its own, so that a failure halfway leaves the caller's patches alone.
    // The header is filled directly and may be changed by a load that fails.
    QList<Patch> found;
    const CGATSLoadResult result = read(path, Condition::AskWhenMissing, header, found);
    if (result == CGATSLoad_Loaded)
        patches += found;
    return result;
}

// The answer of a dialect without reference files; one that has them overrides this.
CGATSLoadResult CGATSFile::loadCGATSFile(const QString&, QList<Patch>&) {
    return CGATSLoad_ReadError;
}

QList<Patch> CGATSFile::patchesIn(const QString& path) {
    CGATSOptionsInfo options;
    CGATSHeaderInfo header;
    QList<Patch> patches;
    const auto reader = readFactory(path, &options);
    // A failed read() may leave some patches behind, hence the empty list instead. As this doesn't
    // go through load(), no copy with other line endings is made either.
    return reader && reader->read(path, Condition::NeverAsk, header, patches) == CGATSLoad_Loaded ? patches
                                                                                                  : QList<Patch>();
}

CGATSLoadResult CGATSFile::loadReference(const QString& path, QList<Patch>& patches) {
    CGATSHeaderInfo header;
    QList<Patch> found;
    // Loaded is 0, so each other result counts as true and is passed on. The condition isn't asked
    // for here, but read() may still ask whether to leave out the colours.
    if (const CGATSLoadResult result = read(path, Condition::AsTheFileSays, header, found))
        return result;
    if (found.isEmpty()) {
        Logger::general().fail(QStringLiteral("CGATS file does not contain patch data."));
        return CGATSLoad_ReadError;
    }
    patches += found;
    return CGATSLoad_Loaded;
}

CGATSLoadResult CGATSFile::read(const QString& path, Condition condition, CGATSHeaderInfo& header,
                                QList<Patch>& patches) {
    // The default argument is evaluated where the lambda is called, so the log names the step that
    // failed and not this line.
    const auto failed = [](const QString& text, std::source_location where = std::source_location::current()) {
        Logger::general().fail(text, where);
        return CGATSLoad_ReadError;
    };
    auto text = CGATSText::ofFile(path);
    if (!text)
        return failed(QStringLiteral("Unable to load file: %1").arg(path));
    // Comes before the header is reset or anything is asked, so load() can start over with a
    // converted copy.
    if (hasLegacyLineEndings(*text))
        return CGATSLoad_LegacyLineEndings;
    header = {};
    if (!readCGATSHeader(*text, header))
        return failed(QStringLiteral("Error reading CGATS header."));

    const bool hasColors = header.hasXYZ || header.hasxyY || header.hasLab || header.hasLch;
    // Only a spectrum tells the colour under D50, which everything else is for.
    const bool isOfNoUse = hasColors && !header.hasSpectrum && !header.otherLight.isEmpty();
    const bool mayAsk = condition != Condition::NeverAsk;
    if (isOfNoUse && !(mayAsk && mayLeaveOutColors(header.otherLight, header.hasDeviceValues)))
        return CGATSLoad_Refused;
    // Colours that are about to be dropped need no measurement condition, so the user is spared
    // that question.
    const bool isMeasured = header.hasSpectrum || (hasColors && !isOfNoUse);
    if (condition == Condition::AskWhenMissing && isMeasured && header.measurementCondition == IlluminationMode_Unset)
        header.measurementCondition = askMeasurementCondition();

    // Set only after the questions, which would otherwise be shown under a wait cursor.
    const OverrideCursor cursor(Qt::WaitCursor);
    if (!readCGATSBody(*text, header, patches))
        return failed(QStringLiteral("Error reading CGATS body."));
    if (isOfNoUse)
        YKCT::PatchVec(patches).clearMeasurements();
    return CGATSLoad_Loaded;
}

// --- The data lines

bool CGATSFile::readCGATSBody(CGATSText& text, const CGATSHeaderInfo& header, QList<Patch>& patches) {
    // The unit of the readings is known only when all lines have been seen. The first pass
    // therefore runs with factors of 1, and a second one follows only if either factor turns out
    // different.
    _xyzScale = _spectralScale = {};
    _xyzToFractions = _spectralToFractions = 1;
    if (!readDataLines(text, header, patches))
        return false;
    for (const ReadingScale& scale : {_xyzScale, _spectralScale}) {
        if (const auto reading = scale.impossible())
            return Logger::general().fail(QStringLiteral("%1 can't be a reading.").arg(*reading));
    }
    _xyzToFractions = _xyzScale.toFractions();
    _spectralToFractions = _spectralScale.toFractions();
    return (_xyzToFractions == 1 && _spectralToFractions == 1) || readDataLines(text, header, patches);
}

bool CGATSFile::readDataLines(CGATSText& text, const CGATSHeaderInfo& header, QList<Patch>& patches) {
    // Clearing and rewinding, with the resets below, let the second pass start like the first,
    // without doubled patches or pages that count on.
    patches.clear();
    text.rewind();
    if (!findFirstDataLine(text))
        return false;
    _pageCounter = 0;
    _hasLocationInfo = true;

    // The header's number of sets rules: too few lines are an error, and with 0 sets the loop is
    // skipped and the empty list is a success.
    for (int index = 0; index < header.numberOfSets; ++index) {
        const auto line = text.nextContentLine();
        if (!line || line->starts_with("END_DATA"))
            return false;
        patches.append(Patch());
        patches.last().setIndex(index);
        if (!processFieldData(CGATSCells(*line, header.columns.count), header, patches.last()))
            return false;
        // One patch without a place is enough to turn this off for good. locate() then ignores the
        // codes that follow, and the places already given are erased below.
        _hasLocationInfo &= patches.last().location().row > 0;
    }
    if (_hasLocationInfo)
        separatePages(patches);
    else
        eraseLocationInfo(patches);
    return patches.isEmpty() || endsAfterItsSets(text);
}

bool CGATSFile::findFirstDataLine(CGATSText& text) const {
    while (const auto line = text.nextLine()) {
        // BEGIN_DATA_FORMAT begins with the same letters and comes earlier, so it has to be ruled
        // out.
        if (line->starts_with("BEGIN_DATA") && !line->starts_with("BEGIN_DATA_FORMAT"))
            return true;
    }
    return false;
}

// A file may do without its last keyword, but not without the end of its last line: the last number may be cut.
bool CGATSFile::endsAfterItsSets(CGATSText& text) const {
    // A further data line where END_DATA should stand means more sets than the header declares,
    // and the load fails.
    const auto line = text.nextContentLine();
    return line ? line->starts_with("END_DATA") : !text.endsInMidLine();
}

void CGATSFile::locate(const QString& code, Patch& patch) {
    // Starts from the patch's present location, so its number and name survive, and a code that is
    // refused changes nothing.
    YKCT::PatchLocation place = patch.location();
    const auto isOnPage = [](int position) { return position >= 1 && position <= LargestGrid; };
    if (_hasLocationInfo && getPatchLocation(code, place) && isOnPage(place.row) && isOnPage(place.column))
        patch.setLocation(place);
}

void CGATSFile::readIdentity(const CGATSCells& cells, const CGATSHeaderInfo& header, Patch& patch) {
    // A number that can't be read becomes 0, which later keeps sortPatchListWithSampleID() from
    // sorting at all.
    if (header.hasSampleId)
        patch.location().sampleID = cells.integer(header.columns.sampleId).value_or(0);
    if (!header.hasSampleName)
        return;
    const QString name = cells.text(header.columns.sampleName);
    patch.location().sampleName = name;
    locate(name, patch);
}

void CGATSFile::eraseLocationInfo(QList<Patch>& patches) {
    for (Patch& patch : patches)
        patch.location().page = patch.location().row = patch.location().column = -1;
}

// --- Files whose lines end in carriage returns

bool CGATSFile::hasLegacyLineEndings(const CGATSText& text) {
    // In a file with CR LF the first line ends in one CR, which is taken off. If another CR is
    // left and keywords that belong on separate lines stand together, the lines must end in CR
    // alone.
    std::string_view line = text.untilFirstLineFeed();
    if (line.ends_with('\r'))
        line.remove_suffix(1);
    const auto has = [line](auto... words) { return ((line.find(words) != line.npos) && ...); };
    return has("\r") &&
           (has("BEGIN_DATA_FORMAT", "END_DATA_FORMAT") || has("DESCRIPTOR", "CREATED", "INSTRUMENTATION"));
}

QString CGATSFile::upgrade2_CRLF_LineEndings(const QString& path) {
    Logger::general().fail(QStringLiteral("Upgrading CGATS file with <CR> line endings: \n\n%1.").arg(path));
    QFile source(path);
    if (!source.open(QIODevice::ReadOnly)) {
        Logger::general().fail(QStringLiteral("Unable to open file: %1").arg(path));
        return {};
    }
    const QByteArray bytes = source.read(source.size());
    source.close(); // it may be its own copy

    QByteArray converted;
    converted.reserve(bytes.size());
    // A run of CRs becomes one line feed and a CR at the very end is dropped: A, CR, CR, B, CR
    // turns into A, line feed, B. Blank lines are lost that way.
    for (int i = 0; i < bytes.size(); ++i) {
        if (bytes[i] != '\r')
            converted += bytes[i];
        else if (i + 1 < bytes.size() && bytes[i + 1] != '\r')
            converted += '\n';
    }
    // The copy keeps the file name because a chart takes its title from the path it is loaded
    // from.
    const QString copy = FileUtility::getTemporaryPath() + QFileInfo(path).fileName();
    if (FileUtility::replaceFile(copy, converted) != FileUtility::Replaced) {
        Logger::general().fail(QStringLiteral("Unable to write to file: %1").arg(copy));
        return {};
    }
    return copy;
}

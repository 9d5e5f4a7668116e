/*
 * Reads the reference L*a*b* values of IT8 and HCT scanner targets. The header settles which
 * target it is and leaves that in _formatCode; a header that fits no known target is refused. The
 * IT8 reader goes by names in the keyword lines, while the HCT reader goes by medium and size and
 * sets some counts itself. The header has to be read first, because the search for the first data
 * line depends on _formatCode. Each data line then passes through processFieldData(), and both
 * readers share readLab().
 */
#include "files/cgats/CGATSIT8CIELabFile.h"

#include "colour/LabColorValue.h"
#include "files/cgats/CGATSText.h"

using YKCT::Patch;

namespace {

constexpr QLatin1String CFIELD_ORIGINATOR{"ORIGINATOR"};
constexpr QLatin1String CFIELD_DESCRIPTOR{"DESCRIPTOR"};
constexpr QLatin1String CFIELD_MANUFACTURER{"MANUFACTURER"};
constexpr QLatin1String CFIELD_PROD_DATE{"PROD_DATE"};
constexpr QLatin1Char TOKEN_DQUOTE{'"'};

// Within one part of a descriptor the upper entry wins, so a part that holds both Q60R1 and
// IT8.7/2 counts as the Kodak target.
constexpr std::pair<QLatin1String, CGATSFormat> describedTargets[] = {
    {CGATSIT8CIELabFile::KODAK35MM, CGATSFormat_Kodak35mmTransmissive},
    {CGATSIT8CIELabFile::Q60E1, CGATSFormat_KodakTransmissive},
    {CGATSIT8CIELabFile::Q60R1, CGATSFormat_KodakReflective},
    {CGATSIT8CIELabFile::Q60R2, CGATSFormat_KodakReflective},
    {CGATSIT8CIELabFile::IT8_REFLECTIVE, CGATSFormat_IT8Reflective},
    {CGATSIT8CIELabFile::IT8_TRANSMISSIVE, CGATSFormat_IT8Transmissive},
};

constexpr struct {
    QLatin1String name;
    CGATSFormat transmissive, reflective;
} makers[] = {
    {QLatin1String("Venn"), CGATSFormat_HarloVennTransmissive, CGATSFormat_HarloVennReflective},
    {QLatin1String("LaserSoft"), CGATSFormat_LaserSoftTransmissive, CGATSFormat_LaserSoftReflective},
};

// Parts are tried from left to right, each against the whole table: "IT8.7/2, Q60R1" gives the
// plain IT8 format, as its first part already matches. An empty line gives unknown.
CGATSFormat formatByDescriptor(const QString& line) {
    for (const QString& part : line.split(',')) {
        for (const auto& [name, format] : describedTargets) {
            if (part.contains(name))
                return format;
        }
    }
    return CGATSFormat_Unknown;
}

// All that follows a single quote, and all of a line without any.
QString betweenQuotes(const QString& line) {
    const int first = line.indexOf(TOKEN_DQUOTE);
    // With quotes at 9 and 20 this takes 10 characters from 10 on. With a single quote, or none,
    // the length comes out as -1, which mid() takes as up to the end.
    return line.mid(first + 1, line.lastIndexOf(TOKEN_DQUOTE) - first - 1);
}

} // namespace

// --- IT8

CGATSLoadResult CGATSIT8CIELabFile::loadCGATSFile(const QString& path, QList<Patch>& patches) {
    return loadReference(path, patches);
}

bool CGATSIT8CIELabFile::readCGATSHeader(CGATSText& text, CGATSHeaderInfo& header) {
    if (!CGATSFile::readCGATSHeader(text, header))
        return false;
    if (const QStringList dates = _headerLines.filter(CFIELD_PROD_DATE); !dates.isEmpty())
        _productionDateText = betweenQuotes(dates.last());
    _formatCode = formatByDescriptor(lastHeaderLine(CFIELD_DESCRIPTOR));
    if (_formatCode == CGATSFormat_Unknown)
        _formatCode = formatByMaker();
    return _formatCode != CGATSFormat_Unknown;
}

QString CGATSIT8CIELabFile::lastHeaderLine(QLatin1String keyword) const {
    // Searches from the end, so the last of several lines with this keyword counts. Without one
    // the empty result matches no name in the callers.
    const auto line = std::find_if(_headerLines.rbegin(), _headerLines.rend(),
                                   [=](const QString& candidate) { return candidate.startsWith(keyword); });
    return line == _headerLines.rend() ? QString() : *line;
}

CGATSFormat CGATSIT8CIELabFile::formatByMaker() const {
    // The standard tells film from paper, which a maker's name can't. If the header names both
    // standards, film wins.
    const bool isTransmissive = !headerLine(IT8_TRANSMISSIVE).isEmpty();
    if (!isTransmissive && headerLine(IT8_REFLECTIVE).isEmpty())
        return CGATSFormat_Unknown;
    for (const QLatin1String keyword : {CFIELD_ORIGINATOR, CFIELD_MANUFACTURER}) {
        for (const auto& maker : makers) {
            if (lastHeaderLine(keyword).contains(maker.name, Qt::CaseInsensitive))
                return isTransmissive ? maker.transmissive : maker.reflective;
        }
    }
    return CGATSFormat_Unknown;
}

// In files that describe their target a line of headings may stand above the patches, also without any other beginning.
bool CGATSIT8CIELabFile::findFirstDataLine(CGATSText& text) const {
    const bool isBegun = CGATSFile::findFirstDataLine(text);
    // Relies on the order of the enumeration: formats from this one on skip the search for
    // headings, so a new value must be put in with care.
    if (_formatCode >= CGATSFormat_HarloVennReflective)
        return isBegun;
    if (!isBegun)
        text.rewind();
    // The search runs on a copy, so that without a "#ID" line the text stays where the patches
    // were found to begin.
    CGATSText below = text;
    while (const auto line = below.nextLine()) {
        if (line->find("#ID") != line->npos) {
            text = below;
            return true;
        }
    }
    return isBegun;
}

bool CGATSIT8CIELabFile::processFieldData(const CGATSCells& cells, const CGATSHeaderInfo& header, Patch& patch) {
    readIdentity(cells, header, patch);
    return readLab(cells, header, patch);
}

// Further values may follow those that the header names.
bool CGATSIT8CIELabFile::readLab(const CGATSCells& cells, const CGATSHeaderInfo& header, Patch& patch) {
    QVector<double> lab;
    // A numberOfFields of -1 leaves the decision to the column count; otherwise the larger of the
    // two is the least a line must have.
    if (cells.count() < std::max(header.numberOfFields, header.columns.count) ||
        !cells.numbers(header.columns.Lab, CGATSCells::Period, lab))
        return false;
    return !header.hasLab ||
           patch.addMeasuredColor(header.measurementCondition, std::make_unique<YKCT::LabColorValue>(lab).release());
}

// --- HCT

bool CGATSHCTCIELabFile::readCGATSHeader(CGATSText& text, CGATSHeaderInfo& header) {
    readHeaderLines(text);
    header.rowLength = readCGATSIntTag(QLatin1String("ROWS_ALPHA"));
    header.numberOfFields = 7;
    header.numberOfStrips = 1;
    header.numberOfSets = readCGATSIntTag(QLatin1String("PATCHES_ACTIVE"));

    const int day = readCGATSIntTag(QLatin1String("DAY"));
    const int month = readCGATSIntTag(QLatin1String("MONTH"));
    const int year = readCGATSIntTag(QLatin1String("YEAR"));
    _productionDateText =
        std::min({day, month, year}) > 0 ? QStringLiteral("%1/%2/%3").arg(month).arg(day).arg(year) : QString();

    const QString medium = readCGATSStringTag(QLatin1String("MEDIA_TYPE"));
    const QString size = readCGATSStringTag(QLatin1String("MEDIA_SIZE"));
    const bool isFilm = medium == QLatin1String("TRANSMISSION");
    // Reflective targets are known by the medium alone, whereas film needs a known size as well.
    if (medium == QLatin1String("REFLECTION"))
        _formatCode = CGATSFormat_HCTReflective;
    else if (isFilm && size == QLatin1String("4x5"))
        _formatCode = CGATSFormat_HCTTransmissive;
    else if (isFilm && (size.contains(QLatin1String("6x7"), Qt::CaseInsensitive) || size.contains(QLatin1String("35"))))
        _formatCode = CGATSFormat_HCT35mmTransmissive;
    else
        _formatCode = CGATSFormat_Unknown;
    return _formatCode != CGATSFormat_Unknown && readCGATSFormatHeader(header);
}

// The header counts the patches that are in use; others may follow them.
bool CGATSHCTCIELabFile::endsAfterItsSets(CGATSText& text) const {
    // A further line shows that the last counted one was complete. Without one, the text must not
    // end in mid line, as its last number could be cut short.
    return text.nextLine() || !text.endsInMidLine();
}

bool CGATSHCTCIELabFile::processFieldData(const CGATSCells& cells, const CGATSHeaderInfo& header, Patch& patch) {
    locate(cells.text(header.columns.sampleId), patch);
    return readLab(cells, header, patch);
}

// Here the letter is the row.
bool CGATSHCTCIELabFile::getPatchLocation(const QString& code, YKCT::PatchLocation& location) {
    if (code.isEmpty() || !code.front().isLetter())
        return false;
    // "B12" becomes page 1, row 2, column 12.
    location.page = 1;
    location.row = code.front().toLatin1() - 'A' + 1;
    location.column = QStringView(code).mid(1).toInt();
    return true;
}

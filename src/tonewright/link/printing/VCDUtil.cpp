/*
 * Turns a device link into a PostScript job by filling a template held in the program's resources.
 * createVCDPS opens the link, chooses the template by the number of input channels and hands its
 * text to doSubstitution, which puts the grid size, both tables and the job's name in place of the
 * markers. The text is finished in memory before the output file is touched, so a link that can't
 * be used leaves an earlier file as it was.
 */
#include "link/printing/VCDUtil.h"

#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "link/printing/LinkProfileReader.h"

#include <QFileInfo>

namespace {

constexpr QLatin1String CMYK_VCD_RESOURCE{":/text/Profile2VCD.ps"};
constexpr QLatin1String RGB_VCD_RESOURCE{":/text/Profile2RGBVCD.ps"};
constexpr int ValuesPerLine = 24;

Logger& exportLog() {
    return *Logger::getInstance(QStringLiteral("TrellanLog.txt"));
}

// A name must end neither the string that it stands in nor, with the mark for it, the file. As plain ASCII it also
// survives the way to the printer.
QString inPostScript(const QString& name) {
    QString text;
    for (const uchar byte : name.toUtf8()) {
        // Three octal digits each time, so that a digit after the code isn't read as part of it: %
        // becomes \045, and a byte of 195 becomes \303.
        if (byte < ' ' || byte > '~' || byte == '%')
            text += QStringLiteral("\\%1").arg(byte, 3, 8, QLatin1Char('0'));
        else
            text += QLatin1String(byte == '\\' || byte == '(' || byte == ')' ? "\\" : "") + QLatin1Char(byte);
    }
    return text;
}

} // namespace

bool VCDUtil::createVCDPS(const QString& linkProfile, const QString& outputPath) {
    // Resources linked in from a static library aren't registered without this; a repeated call
    // does no harm.
    Q_INIT_RESOURCE(templates);
    LinkProfileReader reader;
    if (!reader.OpenLinkProfile(linkProfile))
        return false;
    QFile file(reader.GetNumberInputChannels() == 3 ? RGB_VCD_RESOURCE : CMYK_VCD_RESOURCE);
    if (!file.exists())
        return exportLog().fail(QStringLiteral("template file not found: %1").arg(file.fileName()));
    if (!file.open(QFile::ReadOnly | QFile::Text))
        return exportLog().fail(tr("PS file open failed: %1").arg(file.fileName()));
    QString job = QString::fromLatin1(file.readAll());
    return doSubstitution(job, outputPath, reader) &&
           (FileUtility::replaceFile(outputPath, job.toUtf8()) == FileUtility::Replaced ||
            exportLog().fail(tr("PS file open failed: %1").arg(outputPath)));
}

bool VCDUtil::doSubstitution(QString& text, const QString& outputPath, const LinkProfileReader& reader) {
    QVector<double> curves, table;
    int gridPoints = 0;
    const int inputs = reader.GetNumberInputChannels(), outputs = reader.GetNumberOutputChannels();
    if (!reader.GetInputCurve(curves) || !reader.GetLUTData(table, gridPoints))
        return false;
    if (inputs < 0 || outputs < 0)
        return exportLog().fail(QStringLiteral("The printer takes no links of these color spaces."));
    text.replace(QLatin1String("**NUMGRIDPOINTS**"), QString::number(gridPoints));
    text.replace(QLatin1String("**ENCODETABLE**"), getICurveTable(curves, inputs));
    text.replace(QLatin1String("**RENDERTABLE **"), getRenderTable(table, outputs));
    // Comes last, so that a file name that happens to contain another marker isn't filled in
    // itself.
    text.replace(QLatin1String("**FILENAME**"), inPostScript(QFileInfo(outputPath).completeBaseName()));
    return true;
}

// An array for each channel.
QString VCDUtil::getICurveTable(const QVector<double>& values, int channels) {
    QString text;
    for (int channel = 0; channel < channels; ++channel) {
        text += '[';
        // The channels are interleaved: with three, the first array takes values 0, 3, 6 and so
        // on, the second 1, 4, 7.
        for (int i = channel, written = 0; i < values.size(); i += channels) {
            text += QString::number(values[i]) + ' ';
            if (++written % ValuesPerLine == 0)
                text += '\n';
        }
        text += QLatin1String("]\n");
    }
    return text;
}

// A byte for each channel. The template opens the first string and closes the last.
QString VCDUtil::getRenderTable(const QVector<double>& values, int channels) {
    QString text;
    for (int node = 0; node < values.size() / channels; ++node) {
        if (node > 0 && node % ValuesPerLine == 0)
            text += QLatin1String(">\n<");
        quint32 word = 0;
        // Scales 0 to 1 to sixteen bits, rounds and keeps the high byte: 0.5 gives 32768, thus hex
        // 80. The first channel ends up highest, so 1, 0, 0.5, 0 is written as ff008000. With
        // three channels the top byte stays 00; the word holds four at most.
        for (int channel = 0; channel < channels; ++channel)
            word = word << 8 | (int(values[node * channels + channel] * 65535 + 0.5) >> 8 & 0xff);
        text += QStringLiteral(" %1").arg(word, 8, 16, QLatin1Char('0'));
    }
    return text;
}

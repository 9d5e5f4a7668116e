#pragma once

#include <QCoreApplication>
#include <QVector>

class LinkProfileReader;

// Makes a PostScript job of a device link. The printer maker's network printers keep the link as a color mode of their
// own, which has the name of the job's file.
class VCDUtil {
    Q_DECLARE_TR_FUNCTIONS(VCDUtil)

public:
    static bool createVCDPS(const QString& linkProfile, const QString& outputPath);

    // False, and the text is as it was, for a link that can't be read.
    static bool doSubstitution(QString& text, const QString& outputPath, const LinkProfileReader& reader);
    static QString getICurveTable(const QVector<double>& values, int channels);
    static QString getRenderTable(const QVector<double>& values, int channels);
};

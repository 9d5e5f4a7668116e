#pragma once

#include "printer/charts/ChartSheet.h"

#include <QCoreApplication>
#include <QPageSize>
#include <QStringList>

#include <functional>

class QPrinter;

// Sends the pages of a chart where the user has set the printer to: to a queue of the print system, or into a PDF file.
// Qt's painter can't take them there, since it knows no inks and compresses pictures with loss.
class PrintImage {
    Q_DECLARE_TR_FUNCTIONS(PrintImage)

public:
    // A printer that the print system found by itself has no queue before somebody asks for it, and without one nobody
    // knows its paper and settings. True when it has one now and had none.
    static bool makeQueue(const QString& printer);

    // Sheets are measured in points, and may lie either way.
    static bool isPaperOf(const QSizeF& sheet, const QPageSize& paper);
    // As the printer calls it. Its usual paper where it takes none of that size.
    static QPageSize paperFor(const QSizeF& sheet, const QPrinter& printer);

    // The images are TIFF files, one for each page. Answers what went wrong, in words for the user; empty for nothing.
    // Where the printer doesn't reach the whole chart or has other inks than it, nothing is printed unless that may be.
    static QString DoPrintImage(const QPrinter& printer, const QStringList& images, bool isCmyk,
                                const std::function<bool(ChartSheet::Loss)>& mayLose);

private:
    struct JobOptions; // the same for all pages

    static QString PrintRGB(const QPrinter& printer, const QList<ChartSheet>& sheets);  // one job
    static QString PrintCMYK(const QPrinter& printer, const QList<ChartSheet>& sheets); // one for each page
    static QString send(const QPrinter& printer, const JobOptions& job, const QByteArray& document, const char* format);
};

#pragma once

#include <QCoreApplication>
#include <QStringList>

class ChartSheet;
class QPrinter;

// Sends the pages of a chart where the user has set the printer to: to a queue of the print system, or into a PDF file.
// Qt's painter can't take them there, since it knows no inks and compresses pictures with loss.
class PrintImage {
    Q_DECLARE_TR_FUNCTIONS(PrintImage)

public:
    // The images are TIFF files, one for each page. Answers what went wrong, in words for the user; empty for nothing.
    static QString DoPrintImage(const QPrinter& printer, const QStringList& images, bool isCmyk);

private:
    static QString PrintRGB(const QPrinter& printer, const QList<ChartSheet>& sheets);  // one job
    static QString PrintCMYK(const QPrinter& printer, const QList<ChartSheet>& sheets); // one for each page
    static QString send(const QPrinter& printer, const QByteArray& document, const char* format);
};

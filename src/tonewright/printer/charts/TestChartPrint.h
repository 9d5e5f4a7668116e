#pragma once

#include "printer/charts/ChartSheet.h"
#include "records/ChartEnums.h"
#include "vocabulary/ColorTypes.h"

#include <QCoreApplication>
#include <QPageLayout>

#include <optional>

class QPrinter;
class QWidget;

// Prints RGB and CMYK charts after the print dialog, on their own paper unless the user chooses another, and tells the
// user when that fails. A page setup holds for all later prints.
class TestChartPrint {
    Q_DECLARE_TR_FUNCTIONS(TestChartPrint)

public:
    // The images are TIFF files, one for each page. The named printer is proposed, or else the default one. True when
    // the print system has taken the job.
    bool print(const QStringList& images, TestChartColorSpace space, PaperOrientation orientation,
               const QString& printerName);
    void pageSetup(TestChartColorSpace space, PaperOrientation orientation, const QString& printerName,
                   QWidget* parent);

private:
    static bool isPrintable(TestChartColorSpace space);
    static QString objection(); // to printing at all; empty for none
    static bool fail(const QString& reason);
    static bool isPrintedWithout(ChartSheet::Loss loss); // as the user wants it
    void prepare(QPrinter& printer, PaperOrientation orientation, const QString& printerName) const;

    std::optional<QPageLayout> _pageFormat;
};

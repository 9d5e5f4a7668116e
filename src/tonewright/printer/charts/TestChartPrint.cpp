#include "printer/charts/TestChartPrint.h"

#include "desktop/Utilities.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "printer/charts/PrintImage.h"

#include <QLineEdit>
#include <QPageRanges>
#include <QPageSetupDialog>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>

bool TestChartPrint::isPrintable(TestChartColorSpace space) {
    return space == TestChartColorSpace_RGB || space == TestChartColorSpace_CMYK ||
           Logger::general().fail(QStringLiteral("Application only supports printing RGB or CYMK test charts"));
}

bool TestChartPrint::fail(const QString& reason) {
    MessageBox::warning(Utilities::getTopWidget(), Customization::instance()->productName(),
                        tr("The test chart was not printed.\n\n%1").arg(reason));
    return Logger::general().fail(reason);
}

void TestChartPrint::prepare(QPrinter& printer, PaperOrientation orientation, const QString& printerName) const {
    for (const QString& installed : QPrinterInfo::availablePrinterNames()) {
        if (installed.compare(printerName, Qt::CaseInsensitive) == 0) {
            printer.setPrinterName(installed);
            break;
        }
    }
    printer.setDocName(tr("Test chart"));
    if (_pageFormat)
        printer.setPageLayout(*_pageFormat);
    else
        printer.setPageOrientation(orientation == PaperOrientation_Portrait ? QPageLayout::Portrait
                                                                            : QPageLayout::Landscape);
}

void TestChartPrint::pageSetup(TestChartColorSpace space, PaperOrientation orientation, const QString& printerName,
                               QWidget* parent) {
    if (!isPrintable(space))
        return;
    QPrinter printer;
    prepare(printer, orientation, printerName);
    if (QPageSetupDialog(&printer, parent).exec() == QDialog::Accepted)
        _pageFormat = printer.pageLayout();
}

bool TestChartPrint::print(const QStringList& images, TestChartColorSpace space, PaperOrientation orientation,
                           const QString& printerName) {
    if (images.isEmpty())
        return Logger::general().fail(QStringLiteral("No images to print."));
    if (!isPrintable(space))
        return false;
    if (QPrinterInfo::availablePrinterNames().isEmpty())
        return fail(tr("No printer is installed."));

    QPrinter printer;
    prepare(printer, orientation, printerName);
    QPrintDialog dialog(&printer, Utilities::getTopWidget());
    dialog.setOptions(QPrintDialog::PrintToFile | QPrintDialog::PrintPageRange | QPrintDialog::PrintShowPageSize);
    dialog.setMinMax(1, images.size());
    // Qt 6.4 refuses all pages that are typed: it asks the printer for them before it has told it.
    if (const auto* const pages = dialog.findChild<QLineEdit*>("pagesLineEdit"))
        QObject::connect(pages, &QLineEdit::textChanged, &dialog,
                         [&printer](const QString& text) { printer.setPageRanges(QPageRanges::fromString(text)); });
    if (dialog.exec() != QDialog::Accepted)
        return false;
    // The dialog begins with the printer's usual paper, whatever it was given.
    if (_pageFormat && printer.pageLayout().pageSize().isEquivalentTo(QPrinterInfo(printer).defaultPageSize()))
        printer.setPageSize(_pageFormat->pageSize());
    const QString problem =
        whileWaiting([&] { return PrintImage::DoPrintImage(printer, images, space == TestChartColorSpace_CMYK); });
    return problem.isEmpty() || fail(problem);
}

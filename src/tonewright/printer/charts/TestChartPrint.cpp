/*
 * Puts test chart images on paper through the print dialog and tells the user why when that fails.
 * print() checks the images, the colour space, the print system and the list of printers in that
 * order, then fills a QPrinter and hangs two helpers on the dialog before it opens. The helpers
 * find the dialog's own widgets by object name and do nothing where one is missing. After the
 * dialog the sheet's paper is set, unless another was chosen, and the images are printed with a
 * callback that may ask about losses. _pageFormat carries an accepted page setup into later
 * prints.
 */
#include "printer/charts/TestChartPrint.h"

#include "desktop/PrinterListUtil.h"
#include "desktop/Utilities.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "printer/charts/PrintImage.h"

#include <QComboBox>
#include <QDialogButtonBox>
#include <QLineEdit>
#include <QPageRanges>
#include <QPageSetupDialog>
#include <QPointer>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <QPushButton>
#include <QSpinBox>

#include <utility>

namespace {

// The print dialog begins with the printer's usual paper, whatever it was given. Its list of papers is made when the
// user looks at a printer's properties.
class PaperProposal {
public:
    PaperProposal(QPrintDialog& dialog, const QSizeF& sheet)
        : _dialog(dialog)
        , _sheet(sheet) {
        // Queued, because released comes before clicked: propose() has to wait until the event
        // loop turns again, when the properties and their list can exist. The connection holds
        // this object's address, so the proposal must live as long as the dialog runs.
        if (const auto* const properties = dialog.findChild<QPushButton*>("properties"))
            QObject::connect(properties, &QPushButton::released, &dialog, [this] { propose(); }, Qt::QueuedConnection);
    }

    // Also true when no list was ever seen or the list is gone. Then nobody chose a paper, and
    // print() sets the sheet's own.
    bool isKept() const { return !_papers || _papers->currentIndex() == _proposed; }

private:
    void propose() {
        auto* const list = _dialog.findChild<QComboBox*>("pageSizeCombo");
        if (!list)
            return;
        // Done once for each list, so that opening the same properties again keeps the user's
        // choice.
        if (list != _papers) {
            // Stops as soon as the current entry fits. With entry 0 current and only entry 3
            // fitting, rows 0 to 2 are passed over, row 3 is set and the loop ends. If none fits,
            // the usual paper stays and counts as the proposal.
            for (int row = 0; row < list->count() && !fits(*list, list->currentIndex()); ++row)
                if (fits(*list, row))
                    list->setCurrentIndex(row);
            _papers = list;
            _proposed = list->currentIndex();
        }
        // Giving up leads back to the usual paper, too.
        if (const auto* const properties = qobject_cast<QDialog*>(list->window()))
            QObject::connect(properties, &QDialog::rejected, list,
                             [list, row = list->currentIndex()] { list->setCurrentIndex(row); });
    }

    bool fits(const QComboBox& list, int row) const {
        // An entry that holds no QPageSize yields an invalid one here.
        return PrintImage::isPaperOf(_sheet, list.itemData(row).value<QPageSize>());
    }

    QPrintDialog& _dialog;
    const QSizeF _sheet;
    // Becomes null when the dialog deletes the list, so isKept() doesn't read a dead one.
    QPointer<QComboBox> _papers;
    int _proposed = -1;
};

// Sees to it that the dialog knows the chosen printer's paper and settings as soon as somebody needs them. Nobody waits
// for a printer before.
class QueueOnDemand {
public:
    explicit QueueOnDemand(QPrintDialog& dialog)
        : _printer(*dialog.printer())
        , _printers(dialog.findChild<QComboBox*>("printers")) {
        const auto* const buttons = dialog.findChild<QDialogButtonBox*>();
        auto* const properties = dialog.findChild<QPushButton*>("properties");
        if (!_printers || !buttons || !properties)
            return;
        QObject::connect(_printers, &QComboBox::currentIndexChanged, &dialog, [this] { _isNew = true; });
        // pressed comes before released and clicked, so the queue is made before the dialog reacts
        // to either button.
        for (auto* const button : {properties, buttons->button(QDialogButtonBox::Ok)})
            QObject::connect(button, &QPushButton::pressed, &dialog, [this] { make(); });
    }

private:
    void make() {
        const auto isMade = [this] { return PrintImage::makeQueue(_printer.printerName()); };
        // The order matters: the mark is cleared first, so a printer that fails is not tried again
        // until somebody chooses in the list. A PDF needs no queue.
        if (!std::exchange(_isNew, false) || _printer.outputFormat() == QPrinter::PdfFormat || !whileWaiting(isMade))
            return;
        // The dialog shows what the printer knows when one is chosen, and tells it only in the end.
        if (const auto* const copies = _printers->window()->findChild<QSpinBox*>("copies"))
            _printer.setCopyCount(copies->value());
        _printer.setOutputFormat(QPrinter::PdfFormat); // or it would keep what it knows
        // The index is the same, so the box would not signal by itself. The signal makes the
        // dialog take up the printer once more.
        emit _printers->currentIndexChanged(_printers->currentIndex());
        // The signal has also run the constructor's own handler, which set the mark again. Left
        // so, the next press would repeat everything.
        _isNew = false;
    }

    QPrinter& _printer;
    // May be null, but then make() is connected to nothing.
    QComboBox* const _printers;
    bool _isNew = true; // what is chosen
};

} // namespace

bool TestChartPrint::isPrintable(TestChartColorSpace space) {
    // Only the log hears of a wrong colour space; fail() would show a message, too.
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
        // The printer gets the name as it is installed, whatever the case of the one asked for.
        // Without a match the default printer stays.
        if (installed.compare(printerName, Qt::CaseInsensitive) == 0) {
            printer.setPrinterName(installed);
            break;
        }
    }
    printer.setDocName(tr("Test chart"));
    // An accepted page setup outweighs the orientation that the caller gives.
    if (_pageFormat)
        printer.setPageLayout(*_pageFormat);
    else
        printer.setPageOrientation(orientation == PaperOrientation_Portrait ? QPageLayout::Portrait
                                                                            : QPageLayout::Landscape);
}

// The toolkit would wait for minutes for a server that is silent.
QString TestChartPrint::objection() {
    // Both callers ask this before they touch a QPrinter or QPrinterInfo. Zero printers are no
    // objection here; print() reports them itself.
    const OverrideCursor wait(Qt::WaitCursor);
    return PrinterListUtil::getInstance()->getNumberOfPrinters() < 0 ? tr("The print system doesn't answer.")
                                                                     : QString();
}

void TestChartPrint::pageSetup(TestChartColorSpace space, PaperOrientation orientation, const QString& printerName,
                               QWidget* parent) {
    if (!isPrintable(space))
        return;
    if (const QString reason = objection(); !reason.isEmpty()) {
        MessageBox::warning(parent, Customization::instance()->productName(), reason);
        return;
    }
    QPrinter printer;
    prepare(printer, orientation, printerName);
    // A cancelled setup leaves the former layout in force.
    if (QPageSetupDialog(&printer, parent).exec() == QDialog::Accepted)
        _pageFormat = printer.pageLayout();
}

bool TestChartPrint::isPrintedWithout(ChartSheet::Loss loss) {
    // The question comes up in the middle of printing, under the waiting cursor.
    const OverrideCursor notWaiting(Qt::ArrowCursor);
    const QMap<ChartSheet::Loss, QString> texts = {
        {ChartSheet::Loss::Text,
         tr("The printer doesn't reach the edge of this paper. Text there would be cut off, but no patches."
            "\n\nPrint the chart?")},
        {ChartSheet::Loss::Patches,
         tr("The printer doesn't reach the edge of this paper. Patches there would be cut off, and the chart "
            "could not be measured. Choose wider margins for the chart, or other paper.\n\nPrint it anyway?")},
        {ChartSheet::Loss::Inks,
         tr("This printer is not set to CMYK. It would convert the chart's inks, and nothing that is measured would be "
            "true of them. Use an RGB chart, or set the printer to CMYK for all that it prints."
            "\n\nPrint it anyway?")}};
    return MessageBox::question(Utilities::getTopWidget(), Customization::instance()->productName(), texts[loss],
                                QMessageBox::Yes | QMessageBox::No,
                                loss == ChartSheet::Loss::Text ? QMessageBox::Yes : QMessageBox::No) ==
           QMessageBox::Yes;
}

bool TestChartPrint::print(const QStringList& images, TestChartColorSpace space, PaperOrientation orientation,
                           const QString& printerName) {
    // The first image is needed below for the size of the sheet.
    if (images.isEmpty())
        return Logger::general().fail(QStringLiteral("No images to print."));
    if (!isPrintable(space))
        return false;
    if (const QString reason = objection(); !reason.isEmpty())
        return fail(reason);
    if (QPrinterInfo::availablePrinterNames().isEmpty())
        return fail(tr("No printer is installed."));

    QPrinter printer;
    prepare(printer, orientation, printerName);
    QPrintDialog dialog(&printer, Utilities::getTopWidget());
    dialog.setOptions(QPrintDialog::PrintToFile | QPrintDialog::PrintPageRange | QPrintDialog::PrintShowPageSize);
    // Three images allow pages 1 to 3.
    dialog.setMinMax(1, images.size());
    // Qt 6.4 refuses all pages that are typed: it asks the printer for them before it has told it.
    if (const auto* const pages = dialog.findChild<QLineEdit*>("pagesLineEdit"))
        QObject::connect(pages, &QLineEdit::textChanged, &dialog,
                         [&printer](const QString& text) { printer.setPageRanges(QPageRanges::fromString(text)); });
    // Without a page setup, the first image decides the paper for the whole job.
    const QSizeF sheet =
        _pageFormat ? _pageFormat->pageSize().size(QPageSize::Point) : ChartSheet::sizeOf(images.first());
    // Both helpers have to be in place before exec() and outlast it, since the dialog's buttons
    // call them.
    const QueueOnDemand queue(dialog);
    const PaperProposal proposal(dialog, sheet);
    if (dialog.exec() != QDialog::Accepted)
        return false;
    if (proposal.isKept())
        printer.setPageSize(PrintImage::paperFor(sheet, printer));

    // Remembers a refusal, which is no failure and must not be reported as one.
    bool isGivenUp = false;
    const auto mayLose = [&](ChartSheet::Loss loss) {
        isGivenUp = !isPrintedWithout(loss);
        return !isGivenUp;
    };
    const QString problem = whileWaiting(
        [&] { return PrintImage::DoPrintImage(printer, images, space == TestChartColorSpace_CMYK, mayLose); });
    // A refusal gives false without a message, whatever the problem says. Otherwise no problem
    // gives true, and a problem is shown and logged.
    return !isGivenUp && (problem.isEmpty() || fail(problem));
}

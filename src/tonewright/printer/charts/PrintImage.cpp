#include "printer/charts/PrintImage.h"

#include "desktop/PrinterListUtil.h"
#include "foundation/FileUtility.h"

#include <QPrintEngine>
#include <QPrinter>
#include <QPrinterInfo>
#include <QRegularExpression>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cups/cups.h>
#include <future>
#include <optional>
#include <thread>

namespace {

// Where the print dialog leaves what was chosen of the driver's settings: names and values in turn.
constexpr auto driverSettingsKey = QPrintEngine::PrintEnginePropertyKey(0xfe00);
constexpr QLatin1String pageRangesKey{"page-ranges"}, pageSetKey{"page-set"};

// Whatever else is chosen, a chart is printed in its true size.
constexpr std::pair<const char*, const char*> chartOptions[] = {
    {"print-scaling", "none"}, {"fit-to-page", "false"},   {"number-up", "1"},
    {"sides", "one-sided"},    {"pdfAutoRotate", "false"},
};

constexpr double pointsPerMm = 72 / 25.4;

QSizeF upright(const QSizeF& size) {
    return size.width() > size.height() ? size.transposed() : size;
}

// Upright, as the printer takes it in. Qt's page sizes in points are rounded.
QSizeF paperOf(const QPrinter& printer) {
    return printer.pageLayout().pageSize().size(QPageSize::Millimeter) * pointsPerMm;
}

// From the lower left corner.
QRectF inside(const QSizeF& paper, const QMarginsF& rim) {
    return QRectF({}, paper).adjusted(rim.left(), rim.bottom(), -rim.right(), -rim.top());
}

// What it can print on. A layout has the rims of the upright sheet, however it lies.
QRectF reachOf(const QPrinter& printer) {
    QPageLayout layout = printer.pageLayout();
    layout.setUnits(QPageLayout::Point);
    return inside(paperOf(printer), layout.minimumMargins());
}

// Where a printer could print to the edge but isn't told to, Gutenprint makes all pages smaller, unless it may cut off
// what the printer doesn't reach. That is most at the foot: pages come to lie too low on some printers then, and others
// hold a sheet there.
bool areWholeInTrueSize(const QPrinter& printer, const QList<ChartSheet>& sheets) {
    static const QRegularExpression holding(
        QStringLiteral("Stylus Pro (4000|7600|9600)|PX [79]000|Back Compatible|Olympus P-4"));
    const QString model = QPrinterInfo(printer).makeAndModel();
    const double foot = model.contains(holding) ? 49 : model.startsWith(QLatin1String("Canon")) ? 24 : 15;
    const QSizeF paper = paperOf(printer);
    return std::ranges::all_of(sheets, [&](const ChartSheet& sheet) {
        return sheet.lossBeyond(inside(paper, {10, 0, 10, foot}), paper) == ChartSheet::Loss::None;
    });
}

QMap<QString, QString> driverSettings(const QPrinter& printer) {
    const QStringList texts = printer.printEngine()->property(driverSettingsKey).toStringList();
    QMap<QString, QString> settings;
    for (int i = 0; i + 1 < texts.size(); i += 2)
        settings[texts[i]] = texts[i + 1];
    return settings;
}

QString queueOf(const QPrinter& printer) {
    return printer.printerName().section('/', 0, 0);
}

// Whether the driver wants all pages in inks: as the user has set it for this job, or else the queue. A PostScript
// printer gets them as they are, and so does whatever hangs on a queue without a driver.
std::optional<bool> wantsInks(const QPrinter& printer) {
    auto* const list = PrinterListUtil::getInstance();
    list->resetPrinterList();
    const QList<PrinterInfo> printers = list->getPrinterList();
    const auto its = std::ranges::find(printers, queueOf(printer), &PrinterInfo::printerName);
    if (its == printers.end() || its->isPostscript || its->driverName == QLatin1String("Local Raw Printer"))
        return std::nullopt;
    const QString model = driverSettings(printer).value(QStringLiteral("ColorModel"));
    return model.isEmpty() ? its->isCmyk : model == QLatin1String("CMYK") || model == QLatin1String("KCMY");
}

// The dialog would leave "1,3-5" and "odd" to the server, which can't choose among pages that come as jobs of their
// own.
QStringList chosenPages(const QPrinter& printer, const QStringList& images) {
    const QMap<QString, QString> settings = driverSettings(printer);
    // Newer dialogs tell the ranges in the driver's settings only.
    const QPageRanges ranges = printer.printRange() == QPrinter::PageRange
                                   ? printer.pageRanges()
                                   : QPageRanges::fromString(settings.value(pageRangesKey));
    const QString pageSet = settings.value(pageSetKey); // of the pages in these ranges
    QStringList chosen;
    int count = 0;
    for (int page = 1; page <= images.size(); ++page)
        if ((ranges.isEmpty() || ranges.contains(page)) && pageSet != QLatin1String(++count % 2 ? "even" : "odd"))
            chosen += images[page - 1];
    return chosen;
}

} // namespace

struct PrintImage::JobOptions {
    JobOptions(const QPrinter& printer, const QList<ChartSheet>& sheets) {
        const QMap<QString, QString> settings = driverSettings(printer);
        for (const QString& name : settings.keys())
            if (name != pageRangesKey && name != pageSetKey)
                set(name.toUtf8(), settings[name].toUtf8());
        set("media", printer.pageLayout().pageSize().key().toUtf8());
        set("copies", QByteArray::number(printer.copyCount()));
        for (const auto& [name, value] : chartOptions)
            set(name, value);
        if (areWholeInTrueSize(printer, sheets))
            set("StpiShrinkOutput", "Crop");
        // No profile comes in between. But where RGB has to become inks, it would become others than on all other
        // pages.
        if (sheets.first().isCmyk() || wantsInks(printer) != true)
            set("cm-calibration", "true");
    }
    ~JobOptions() { cupsFreeOptions(count, options); }
    Q_DISABLE_COPY_MOVE(JobOptions)

    void set(const char* name, const char* value) { count = cupsAddOption(name, value, count, &options); }

    int count = 0;
    cups_option_t* options = nullptr;
};

bool PrintImage::makeQueue(const QString& printer) {
    cups_dest_t* const its = cupsGetNamedDest(CUPS_HTTP_DEFAULT, printer.section('/', 0, 0).toUtf8(), nullptr);
    if (!its || cupsGetOption("printer-uri-supported", its->num_options, its->options)) {
        cupsFreeDests(its ? 1 : 0, its);
        return false;
    }
    // It takes up to six seconds, but minutes when the printer is off.
    constexpr std::chrono::seconds patience{8};
    std::packaged_task<void()> ask([its] {
        cupsFreeDestInfo(cupsCopyDestInfo(CUPS_HTTP_DEFAULT, its));
        cupsFreeDests(1, its);
    });
    const std::future<void> answer = ask.get_future();
    std::thread(std::move(ask)).detach();
    return answer.wait_for(patience) == std::future_status::ready;
}

bool PrintImage::isPaperOf(const QSizeF& sheet, const QPageSize& paper) {
    constexpr double tolerance = pointsPerMm; // charts have whole millimetres
    const QSizeF difference = upright(paper.size(QPageSize::Point)) - upright(sheet);
    return std::max(std::abs(difference.width()), std::abs(difference.height())) < tolerance;
}

QPageSize PrintImage::paperFor(const QSizeF& sheet, const QPrinter& printer) {
    const QPrinterInfo its(printer);
    const QList<QPageSize> papers = QList{its.defaultPageSize()} + its.supportedPageSizes();
    const auto paper = std::ranges::find_if(papers, std::bind_front(isPaperOf, sheet));
    if (paper != papers.end())
        return *paper;
    const QSizeF wanted = upright(sheet), least = its.minimumPhysicalPageSize().size(QPageSize::Point),
                 most = its.maximumPhysicalPageSize().size(QPageSize::Point);
    const bool takesIt = !printer.outputFileName().isEmpty() ||
                         (its.supportsCustomPageSizes() && wanted.expandedTo(least).boundedTo(most) == wanted);
    return takesIt ? QPageSize(wanted / pointsPerMm, QPageSize::Millimeter) : papers.first();
}

QString PrintImage::DoPrintImage(const QPrinter& printer, const QStringList& images, bool isCmyk,
                                 const std::function<bool(ChartSheet::Loss)>& mayLose) {
    const QSizeF paper = paperOf(printer);
    const QString file = printer.outputFileName();
    // Nothing is sent before all pages are known to be good.
    QList<ChartSheet> sheets;
    auto loss = ChartSheet::Loss::None;
    for (const QString& image : chosenPages(printer, images)) {
        const auto sheet = ChartSheet::fromTiff(image);
        if (!sheet)
            return tr("The image %1 cannot be read.").arg(image);
        if (sheet->lossBeyond(QRectF({}, paper), paper) != ChartSheet::Loss::None)
            return tr("The chart is larger than the paper (%1). Choose other paper for the chart, or under Properties "
                      "in the print dialog.")
                .arg(printer.pageLayout().pageSize().name());
        if (file.isEmpty())
            loss = std::max(loss, sheet->lossBeyond(reachOf(printer), paper));
        sheets += *sheet;
    }
    if (sheets.isEmpty())
        return tr("The chart has none of these pages.");
    if (isCmyk && file.isEmpty() && wantsInks(printer) == false && !mayLose(ChartSheet::Loss::Inks))
        return {};
    if (loss != ChartSheet::Loss::None && !mayLose(loss))
        return {};

    if (!file.isEmpty()) {
        const bool saved = FileUtility::replaceFile(file, ChartSheet::pdf(sheets, paper)) == FileUtility::Replaced;
        return saved ? QString() : tr("The file %1 cannot be written.").arg(file);
    }
    return isCmyk ? PrintCMYK(printer, sheets) : PrintRGB(printer, sheets);
}

QString PrintImage::PrintRGB(const QPrinter& printer, const QList<ChartSheet>& sheets) {
    return send(printer, JobOptions(printer, sheets), ChartSheet::pdf(sheets, paperOf(printer)), CUPS_FORMAT_PDF);
}

QString PrintImage::PrintCMYK(const QPrinter& printer, const QList<ChartSheet>& sheets) {
    const QSizeF paper = paperOf(printer);
    const JobOptions job(printer, sheets);
    for (const ChartSheet& sheet : sheets)
        if (const QString problem = send(printer, job, sheet.postScript(paper), CUPS_FORMAT_POSTSCRIPT);
            !problem.isEmpty())
            return problem;
    return {};
}

QString PrintImage::send(const QPrinter& printer, const JobOptions& job, const QByteArray& document,
                         const char* format) {
    const QByteArray queue = queueOf(printer).toUtf8(), title = printer.docName().toUtf8();
    const int id = cupsCreateJob(CUPS_HTTP_DEFAULT, queue, title, job.count, job.options);
    if (id != 0 && cupsStartDocument(CUPS_HTTP_DEFAULT, queue, id, title, format, true) == HTTP_STATUS_CONTINUE) {
        const bool written = cupsWriteRequestData(CUPS_HTTP_DEFAULT, document, document.size()) == HTTP_STATUS_CONTINUE;
        if (cupsFinishDocument(CUPS_HTTP_DEFAULT, queue) <= IPP_STATUS_OK_CONFLICTING && written)
            return {};
    }
    const QString reason = QString::fromUtf8(cupsLastErrorString());
    if (id != 0)
        cupsCancelJob(queue, id);
    return tr("The printer %1 did not take the job: %2").arg(printer.printerName(), reason);
}

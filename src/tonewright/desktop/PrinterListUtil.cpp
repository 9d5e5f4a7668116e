/*
 * Looks up the printers through the engine's finder and keeps them in a list. The name lists and
 * the map are filters over getPrinterList(), which looks again after a reset or while the list is
 * empty, and keeps the old entries when the lookup fails. Questions about a single printer create
 * a finder of their own and turn to the kept list only when none can be made. The host name query
 * works with the caller's finder instead.
 */
#include "desktop/PrinterListUtil.h"

#include "colour/EngineHandles.h"
#include "foundation/Logger.h"

#include <refrax/system.h>

#include <QRegularExpression>

#include <algorithm>
#include <optional>
#include <utility>

PrinterListUtil* PrinterListUtil::_instance = nullptr;

namespace {

struct ReleaseFinder {
    void operator()(_YKPrinterFinderHandle* finder) const { YKPrinterFinderObjectRelease(finder); }
};
using EngineFinder = std::unique_ptr<_YKPrinterFinderHandle, ReleaseFinder>;
using PrinterQuestion = bool (*)(_YKPrinterFinderHandle*, _YKUniString*, RFStatus*);

EngineFinder createFinder() {
    RFStatus status = YK_OK;
    EngineFinder finder(YKPrinterFinderObjectCreate(&status));
    // A handle that came with an error is released here, as the local goes out of scope. The move
    // is needed because a unique_ptr can't be copied into the result of the conditional.
    return status == YK_OK ? std::move(finder) : nullptr;
}

// The failure text takes the printer as %1 and the status as %2. A failed question returns false
// just like a "no"; only the report tells them apart.
bool ask(PrinterQuestion question, _YKPrinterFinderHandle* finder, const QString& printer, const char* failure) {
    RFStatus status = YK_OK;
    const bool answer = question(finder, engineText(printer).get(), &status);
    if (status == YK_OK)
        return answer;
    Logger::general().fail(QString(failure).arg(printer).arg(status));
    return false;
}

// As it was known before, where there is no finder.
bool askNewFinder(PrinterQuestion question, const QString& printer, const QList<PrinterInfo>& known,
                  bool PrinterInfo::* answer) {
    const EngineFinder finder = createFinder();
    RFStatus status = YK_OK;
    // An error from an existing finder counts as "no"; the known list isn't consulted then.
    if (finder)
        return question(finder.get(), engineText(printer).get(), &status) && status == YK_OK;
    // The member pointer has to match the question, such as isCmyk with the CMYK query. A printer
    // that isn't in the list gives false.
    return std::ranges::any_of(known,
                               [&](const PrinterInfo& info) { return info.printerName == printer && info.*answer; });
}

// The engine is asked by printer name; the index serves the log alone.
QString driverName(_YKPrinterFinderHandle* finder, const QString& printer, int index) {
    RFStatus status = YK_OK;
    const EngineText driver(YKPrinterFinderGetDriverName(finder, engineText(printer).get(), &status));
    if (status != YK_OK || !driver) {
        Logger::general().fail(
            QStringLiteral("Failed to get driver name (index: %1). Error Code: %2").arg(index).arg(status));
        return {};
    }
    const QString name = fromEngineText(driver.get());
    Logger::general().message(QStringLiteral("%1 DriverName: %2").arg(index).arg(name));
    return name;
}

// No value means that the lookup failed, an empty list that there are no printers.
// getPrinterList() depends on the difference: the first keeps the old list, the second replaces
// it.
std::optional<QList<PrinterInfo>> findPrinters() {
    const EngineFinder finder = createFinder();
    if (!finder)
        return std::nullopt;
    RFStatus status = YK_OK;
    const int count = YKPrinterFinderGetNumberOfPrinters(finder.get(), &status);
    if (status != YK_OK) {
        Logger::general().fail(QStringLiteral("Failed to get number of printers. Error Code: %1").arg(status));
        return std::nullopt;
    }
    QList<PrinterInfo> printers;
    for (int index = 0; index < count; ++index) {
        const EngineText name(YKPrinterFinderGetPrinterName(finder.get(), index, &status));
        if (status != YK_OK || !name) {
            Logger::general().fail(
                QStringLiteral("Failed to get printer name (index: %1). Error Code: %2").arg(index).arg(status));
            // One unreadable name doesn't end the lookup, so positions in the list may differ from
            // engine indices: if index 1 of 3 fails, the printer with index 2 ends up at position
            // 1.
            continue;
        }
        PrinterInfo printer;
        printer.printerName = fromEngineText(name.get());
        Logger::general().message(QStringLiteral("%1 PrinterName: %2").arg(index).arg(printer.printerName));
        // If this fails, the name is empty and the printer is still listed, but the driver filters
        // below pass over it.
        printer.driverName = driverName(finder.get(), printer.printerName, index);
        // A failed query leaves false, so such a printer appears in the RGB list.
        printer.isCmyk = ask(YKPrinterFinderIsCMYKPrinter, finder.get(), printer.printerName,
                             "Failed to query printer %1 for CMYK. Error Code: %2");
        printer.isPostscript = ask(YKPrinterFinderIsPostscriptPrinter, finder.get(), printer.printerName,
                                   "Failed to query printer %1 for PS. Error Code: %2");
        printers += printer;
    }
    return printers;
}

// Keeps the order of the list it is given.
template<class Condition>
QList<QString> namesWhere(const QList<PrinterInfo>& printers, Condition condition) {
    QList<QString> names;
    for (const PrinterInfo& printer : printers) {
        if (condition(printer))
            names += printer.printerName;
    }
    return names;
}

} // namespace

PrinterListUtil* PrinterListUtil::getInstance() {
    if (!_instance)
        _instance = new PrinterListUtil;
    return _instance;
}

QList<PrinterInfo> PrinterListUtil::getPrinterList() {
    // The exchange clears the flag before the lookup, whatever its outcome. With 3 known printers
    // and no finder, this call returns those 3, and later calls do too without a new attempt until
    // the next reset. An empty list is looked up again on every call.
    if (std::exchange(_isOld, false) || _printers.isEmpty())
        _printers = findPrinters().value_or(_printers);
    return _printers;
}

QList<QString> PrinterListUtil::getPrinterNames() {
    return namesWhere(getPrinterList(), [](const PrinterInfo&) { return true; });
}

QList<QString> PrinterListUtil::getRgbPrinterList() {
    // RGB means here whatever isn't known to be CMYK.
    return namesWhere(getPrinterList(), [](const PrinterInfo& printer) { return !printer.isCmyk; });
}

QList<QString> PrinterListUtil::getCmykPrinterList() {
    return namesWhere(getPrinterList(), [](const PrinterInfo& printer) { return printer.isCmyk; });
}

QList<QString> PrinterListUtil::getTrellanPrinterNames() {
    return namesWhere(getPrinterList(),
                      [this](const PrinterInfo& printer) { return isTrellanPrinter(printer.driverName); });
}

QMap<QString, PrinterInfo> PrinterListUtil::getTrellanPrinterInfo() {
    QMap<QString, PrinterInfo> printers;
    for (const PrinterInfo& printer : getPrinterList()) {
        if (isTrellanPrinter(printer.driverName))
            printers.insert(printer.printerName, printer);
    }
    return printers;
}

bool PrinterListUtil::isTrellanPrinter(const QString& driverName) const {
    // Matches anywhere in the name and in any case, with or without space before the number:
    // "trellan5300 v2 ps" fits, "Trellan 5300 PCL" doesn't, as PS has to follow.
    static const QRegularExpression model(QStringLiteral(R"(Trellan\s*5300.*PS)"),
                                          QRegularExpression::CaseInsensitiveOption);
    return driverName.contains(model);
}

bool PrinterListUtil::isPostscriptPrinter(const QString& printerName) const {
    // Reads the kept list as it is, without a refresh. Where there is no finder and
    // getPrinterList() hasn't filled it yet, the answer is false.
    return askNewFinder(YKPrinterFinderIsPostscriptPrinter, printerName, _printers, &PrinterInfo::isPostscript);
}

bool PrinterListUtil::isCmykPrinter(const QString& printerName) const {
    return askNewFinder(YKPrinterFinderIsCMYKPrinter, printerName, _printers, &PrinterInfo::isCmyk);
}

int PrinterListUtil::getNumberOfPrinters() const {
    const EngineFinder finder = createFinder();
    RFStatus status = YK_OK;
    // Without a finder the status stays YK_OK, and the -1 chosen here passes through the check
    // below; with one, an error turns the count into -1.
    const int count = finder ? YKPrinterFinderGetNumberOfPrinters(finder.get(), &status) : -1;
    return status == YK_OK ? count : -1;
}

QString PrinterListUtil::extractIPorDNSName(bool hostName, _YKPrinterFinderHandle* finder,
                                            _YKUniString* printer) const {
    // Both engine functions take the same arguments, so one call and one error path serve either
    // question.
    const auto question = hostName ? YKPrinterFinderGetHostName : YKPrinterFinderGetIPAddress;
    const QString name = fromEngineText(printer);
    RFStatus status = YK_OK;
    const EngineText address(question(finder, printer, &status));
    if (status != YK_OK || !address) {
        Logger::general().fail(
            QStringLiteral("Failed to get host name / ip address for %1). Error Code: %2").arg(name).arg(status));
        return {};
    }
    Logger::general().message(QStringLiteral("Printer: %1 -> IP address: %2").arg(name, fromEngineText(address.get())));
    return fromEngineText(address.get());
}

#pragma once

#include <refrax/types.h>

#include <QList>
#include <QMap>
#include <QString>

// One installed printer.
struct PrinterInfo {
    QString printerName;
    QString driverName; // empty when it isn't known
    QString description;
    bool isPostscript = false;
    bool isCmyk = false;
};

// The printers of this machine, as the colour engine finds them. They are looked up once, until resetPrinterList().
// While the print system doesn't answer, they are those of before.
class PrinterListUtil {
public:
    static PrinterListUtil* _instance;
    static PrinterListUtil* getInstance();

    QList<PrinterInfo> getPrinterList();
    void resetPrinterList() { _isOld = true; }

    QList<QString> getPrinterNames();
    QList<QString> getRgbPrinterList();
    QList<QString> getCmykPrinterList();
    QList<QString> getTrellanPrinterNames();
    QMap<QString, PrinterInfo> getTrellanPrinterInfo();
    // Whether a driver is the one of the printer maker's supported PostScript model.
    bool isTrellanPrinter(const QString& driverName) const;

    bool isPostscriptPrinter(const QString& printerName) const;
    bool isCmykPrinter(const QString& printerName) const;
    int getNumberOfPrinters() const; // -1 when they can't be counted

    // The printer's host name or its IP address; empty when it isn't known.
    QString extractIPorDNSName(bool hostName, _YKPrinterFinderHandle* finder, _YKUniString* printer) const;

private:
    QList<PrinterInfo> _printers;
    bool _isOld = true;
};

#pragma once

#include "desktop/PrinterListUtil.h"

struct PrinterList {
    // Of all printers installed on this computer now.
    static QStringList getPrinters() { return PrinterListUtil().getPrinterNames(); }
};

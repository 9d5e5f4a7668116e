/*
 * Declares two separate services: finding print queues with their properties, and following or
 * stopping a long build. A finder is created, asked for its number of printers and for each name
 * by index, and then asked about a printer by that name. A progress control is created with its
 * maximum and shared between two threads, one of which can read it or request a stop while the
 * other builds.
 */
#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- Print queues
_YKPrinterFinderHandle* YKPrinterFinderObjectCreate(RFStatus* status = nullptr);
void YKPrinterFinderObjectRelease(_YKPrinterFinderHandle* finder);
int YKPrinterFinderGetNumberOfPrinters(_YKPrinterFinderHandle* finder, RFStatus* status = nullptr);
_YKUniString* YKPrinterFinderGetPrinterName(_YKPrinterFinderHandle* finder, int index, RFStatus* status = nullptr);
// From here on a printer is identified by its name text, not by its index.
_YKUniString* YKPrinterFinderGetDriverName(_YKPrinterFinderHandle* finder, _YKUniString* printer,
                                           RFStatus* status = nullptr);
_YKUniString* YKPrinterFinderGetHostName(_YKPrinterFinderHandle* finder, _YKUniString* printer,
                                         RFStatus* status = nullptr);
_YKUniString* YKPrinterFinderGetIPAddress(_YKPrinterFinderHandle* finder, _YKUniString* printer,
                                          RFStatus* status = nullptr);
bool YKPrinterFinderIsCMYKPrinter(_YKPrinterFinderHandle* finder, _YKUniString* printer, RFStatus* status = nullptr);
bool YKPrinterFinderIsPostscriptPrinter(_YKPrinterFinderHandle* finder, _YKUniString* printer,
                                        RFStatus* status = nullptr);

// --- Progress of a build, shared by the thread that builds and the one that watches. A released control answers -1
// and a status; it never crashes.
_YKProgressControlHandle* YKProgressControlObjectCreate(int maximum, RFStatus* status = nullptr);
// Since -1 stands for a released control, a watcher has to test for it before showing the value as
// progress.
int YKProgressControlGetCurrentValue(_YKProgressControlHandle* control, RFStatus* status = nullptr);
// Stopping does not release the control; that still takes the call below.
void YKProgressControlStopProcess(_YKProgressControlHandle* control, RFStatus* status = nullptr);
void YKProgressControlObjectRelease(_YKProgressControlHandle* control);
}
#pragma GCC visibility pop

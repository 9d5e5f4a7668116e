/*
 * Covers the engine's contact with its surroundings: the print queues and the progress of long
 * work. The queue tests fill a finder with made-up queues and ask it for driver, host, address and
 * abilities, so they do not depend on the printers of the machine; one test asks the real print
 * system. The progress tests share a control between a caller, who watches and stops, and a build
 * that reports through Progress, and then use handles that have already been released.
 */
#include "Fixtures.h"
#include "system/PrintQueues.h"
#include "system/Progress.h"

#include <thread>

namespace {

struct QueueCase {
    PrintQueue queue;
    const char* host;
    const char* address;
    bool inks, postScript;
};

// Lines as drivers of the three kinds carry them.
const QueueCase queueCases[] = {
    {{"Proofer", "Trellan 4900 PS", "socket://192.0.2.7:9100", "*PPD-Adobe: \"4.3\"\n*DefaultColorSpace: CMYK\n"},
     "192.0.2.7",
     "192.0.2.7",
     true,
     true},
    {{"Büro", "Office Ink", "ipp://user@[2001:db8::1]:631/ipp/print",
      "*ColorModel RGB/RGB: \"\"\n*cupsFilter: \"application/vnd.cups-raster 0 rastertooffice\"\n"},
     "2001:db8::1",
     "2001:db8::1",
     false,
     false},
    {{"Plotter", "Wide Format", "usb://Wide/Format?serial=1",
      "*colormodel cmyk/CMYK: \"\"\n*cupsFilter: \"application/vnd.cups-postscript 0 pstops\"\n*cupsFilter: \"a 0 "
      "b\"\n"},
     "",
     "",
     true,
     true},
    {{"Copier", "Office PXL", "usb://Office/PXL",
      "*cupsFilter: \"application/vnd.cups-postscript 100 foomatic-rip\"\n"
      "*FoomaticRIPOptionSetting GSCmdLine=Color: \" -sDEVICE=pxlcolor\"\n"},
     "",
     "",
     false,
     false},
    {{"Raw", "", "file:///dev/null", ""}, "", "", false, false},
};

// What such drivers say of colours, and whether their queues leave a chart's inks alone.
struct ColourCase {
    const char* driver;
    bool inks;
};

// The default setting decides, not what else is on offer: the first two entries differ only in
// their DefaultColorModel. KCMY counts as inks too. A default of Color does so only if its own
// command selects DeviceCMYK, and with an empty command it outweighs a DefaultColorSpace of CMYK.
const ColourCase colourCases[] = {
    // Gutenprint, as it comes and as a user has set it
    {"*cupsFilter: \"application/vnd.cups-raster 100 rastertogutenprint.5.3\"\n*StpDefaultColorModel: RGB\n"
     "*DefaultColorModel: RGB\n*ColorModel RGB/RGB Color: \"\"\n*ColorModel CMYK/CMYK: \"\"\n",
     false},
    {"*cupsFilter: \"application/vnd.cups-raster 100 rastertogutenprint.5.3\"\n*StpDefaultColorModel: RGB\n"
     "*DefaultColorModel: CMYK\n*ColorModel RGB/RGB Color: \"\"\n*ColorModel CMYK/CMYK: \"\"\n",
     true},
    {"*StpDefaultColorModel: RGB\n*DefaultColorModel: KCMY\n", true},
    // PCL XL, which has no inks
    {"*DefaultColorSpace: CMYK\n*DefaultColorModel: Color\n*ColorModel Color/Color: \"\"\n", false},
    // PostScript printers
    {"*DefaultColorSpace: CMYK\n", true},
    {"*DefaultColorModel: Color\n*ColorModel Color/Color: \"<</ProcessColorModel /DeviceCMYK>> setpagedevice\"\n",
     true},
    {"*DefaultColorModel: Gray\n*ColorModel Color/Color: \"<</ProcessColorModel /DeviceCMYK>> setpagedevice\"\n",
     false},
};

std::string textOf(_YKUniString* engineText) {
    const auto owned = Ref<_YKUniString>::adopt(engineText);
    // Keeps null apart from an empty text: queues without a host have to answer with "", and null
    // would fail the comparison.
    return owned ? owned->utf8 : "(null)";
}

} // namespace

TEST(PrinterFinder, ListsQueuesWithTheirAbilities) {
    std::vector<PrintQueue> queues;
    for (const QueueCase& each : queueCases)
        queues.push_back(each.queue);
    // Made from the test's own list and not by YKPrinterFinderObjectCreate, which would ask the
    // system.
    const auto finder = Ref<_YKPrinterFinderHandle>::adopt(new _YKPrinterFinderHandle(queues));
    ASSERT_EQ(YKPrinterFinderGetNumberOfPrinters(finder.get()), int(std::size(queueCases)));
    for (int i = 0; i < int(std::size(queueCases)); ++i) {
        const QueueCase& expected = queueCases[i];
        // Only the name is fetched by index; the other questions take the name as their key, so
        // names have to be unique in the list.
        const auto name = Ref<_YKUniString>::adopt(YKPrinterFinderGetPrinterName(finder.get(), i));
        SCOPED_TRACE(name->utf8);
        EXPECT_EQ(name->utf8, expected.queue.name);
        EXPECT_EQ(textOf(YKPrinterFinderGetDriverName(finder.get(), name.get())), expected.queue.model);
        EXPECT_EQ(textOf(YKPrinterFinderGetHostName(finder.get(), name.get())), expected.host);
        EXPECT_EQ(textOf(YKPrinterFinderGetIPAddress(finder.get(), name.get())), expected.address);
        EXPECT_EQ(YKPrinterFinderIsCMYKPrinter(finder.get(), name.get()), expected.inks);
        EXPECT_EQ(YKPrinterFinderIsPostscriptPrinter(finder.get(), name.get()), expected.postScript);
    }
    // Three ways to ask wrongly: a name that is not in the list, an index one past the last queue,
    // and no finder at all.
    const auto unknown = text("Unknown");
    EXPECT_GT(statusOf([&](RFStatus* s) { YKPrinterFinderGetDriverName(finder.get(), unknown.get(), s); }), YK_OK);
    EXPECT_GT(
        statusOf([&](RFStatus* s) { YKPrinterFinderGetPrinterName(finder.get(), int(std::size(queueCases)), s); }),
        YK_OK);
    EXPECT_GT(statusOf([&](RFStatus* s) { YKPrinterFinderGetNumberOfPrinters(nullptr, s); }), YK_OK);
}

TEST(PrinterFinder, WhatAQueueIsLeftOnDecidesWhetherItTakesInks) {
    // The outer parentheses are needed: without them the macro would split its arguments at the
    // commas within the braces.
    for (const auto& [driver, inks] : colourCases)
        EXPECT_EQ((PrintQueue{"Queue", "", "", driver}.takesInks()), inks) << driver;
}

TEST(PrinterFinder, WorksWithAndWithoutAPrintSystem) {
    RFStatus status = -1;
    const auto finder = Ref<_YKPrinterFinderHandle>::adopt(YKPrinterFinderObjectCreate(&status));
    EXPECT_EQ(status, YK_OK);
    // Zero queues are a valid answer, and the status has to be YK_OK even then.
    EXPECT_GE(YKPrinterFinderGetNumberOfPrinters(finder.get(), &status), 0);
    EXPECT_EQ(status, YK_OK);
}

TEST(ProgressControl, NeverFallsAndStopsTheBuild) {
    _YKProgressControlHandle* control = YKProgressControlObjectCreate(100);
    Progress progress(control);
    progress.reached(0.5);
    // A lower value arriving late is ignored, so the control stays at 50 of 100.
    progress.reached(0.2);
    EXPECT_EQ(YKProgressControlGetCurrentValue(control), 50);

    RFStatus ending = -1;
    std::thread build([&] {
        ending = guardedStatus([&] {
            // The loop has no exit of its own. It ends only when reached throws after the stop,
            // which guardedStatus turns into the status.
            for (;;)
                progress.reached(0.6);
        });
    });
    // Waits until the build has reported, so that the stop meets work that is really running and
    // the value is 60 at the end.
    while (YKProgressControlGetCurrentValue(control) < 60)
        std::this_thread::yield();
    EXPECT_EQ(statusOf([&](RFStatus* s) { YKProgressControlStopProcess(control, s); }), YK_OK);
    // Joined before ending is read, because the other thread writes it.
    build.join();
    EXPECT_EQ(ending, YK_STOPPED);
    YKProgressControlObjectRelease(control);
    EXPECT_EQ(YKProgressControlGetCurrentValue(control), 60); // the build still holds it
}

TEST(ProgressControl, AnswersAfterItsRelease) {
    _YKProgressControlHandle* control = YKProgressControlObjectCreate(100);
    YKProgressControlObjectRelease(control);
    YKProgressControlObjectRelease(control);
    // Made after the release, so it may get the same address as the old control. Its value has to
    // be 0 at the end, which shows that calls on the old handle do not reach the new one.
    _YKProgressControlHandle* next = YKProgressControlObjectCreate(100);
    // A released handle and null are treated alike: -1 or no effect, and YK_BAD_PARAMETER as the
    // status.
    for (_YKProgressControlHandle* gone : {control, (_YKProgressControlHandle*)nullptr}) {
        EXPECT_EQ(statusOf([&](RFStatus* s) { EXPECT_EQ(YKProgressControlGetCurrentValue(gone, s), -1); }),
                  YK_BAD_PARAMETER);
        EXPECT_EQ(statusOf([&](RFStatus* s) { YKProgressControlStopProcess(gone, s); }), YK_BAD_PARAMETER);
        Progress(gone).reached(1); // nobody watches
    }
    EXPECT_EQ(YKProgressControlGetCurrentValue(next), 0);
    YKProgressControlObjectRelease(next);
    YKProgressControlObjectRelease(nullptr);
}

/*
 * Runs a private CUPS server in a temporary folder and manages its queues with the usual command
 * line tools. SetUp() merely points the client library to the server's socket; the server itself
 * starts with the first addQueue(), so programs that print nothing never need it. Each queue gets
 * a generated driver and writes to a file named after it, which outputOf() returns once the jobs
 * are through. The server's log goes to a file in the same folder and is quoted when something
 * fails.
 */
#include "PrintServer.h"

#include "support/Programs.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QThread>

// GoogleTest owns the environment and deletes it, and calls SetUp() before the first test and
// TearDown() after the last. Registration has to happen before the tests are run, hence a static
// initialiser.
PrintServer& PrintServer::instance = *static_cast<PrintServer*>(testing::AddGlobalTestEnvironment(new PrintServer));

namespace {

// The administration commands are often in /usr/sbin, which a user's path may lack. The C locale
// keeps the replies in English, as start() searches them for words.
QString run(const QString& command) {
    return QString::fromStdString(::outputOf("PATH=$PATH:/usr/sbin LC_ALL=C " + command.toStdString()));
}

template<class Condition>
bool await(Condition condition) {
    // Looks every 50 ms for at most two minutes, so a slow machine gets time and a quick one loses
    // little.
    for (const QDeadlineTimer deadline(120000); !deadline.hasExpired(); QThread::msleep(50))
        if (condition())
            return true;
    return false;
}

// Describes a 200 dpi printer. The part common to the three languages comes first, and the raster
// drivers add their filter and colour options at the end.
QString driverFor(PrintServer::Language language) {
    QString ppd = R"(*PPD-Adobe: "4.3"
*FormatVersion: "4.3"
*FileVersion: "1.0"
*LanguageVersion: English
*LanguageEncoding: ISOLatin1
*PCFileName: "TEST.PPD"
*Manufacturer: "Test"
*Product: "(Test) "
*ModelName: "Test"
*ShortNickName: "Test"
*NickName: "Test"
*PSVersion: "(3010.000) 0"
*LanguageLevel: "3"
*ColorDevice: True
*DefaultResolution: 200dpi
)";
    // Like most printers it can't reach the rim of the sheet.
    for (const char* option : {"PageSize", "PageRegion"})
        ppd += QString(R"(*OpenUI *%1: PickOne
*OrderDependency: 10 AnySetup *%1
*Default%1: A4
*%1 Letter: "<</PageSize[612 792]>>setpagedevice"
*%1 A4: "<</PageSize[595 842]>>setpagedevice"
*CloseUI: *%1
)")
                   .arg(option);
    // The rim is 9 points, or 3.175 mm, on each side: for A4, 595 - 9 = 586 and 842 - 9 = 833.
    // Tests of margins and raster positions depend on it. Custom sizes reach 612 by 1008 points,
    // so A5 fits without a name of its own, but A3 doesn't.
    ppd += R"(*DefaultImageableArea: A4
*ImageableArea Letter: "9 9 603 783"
*ImageableArea A4: "9 9 586 833"
*DefaultPaperDimension: A4
*PaperDimension Letter: "612 792"
*PaperDimension A4: "595 842"
*HWMargins: 9 9 9 9
*VariablePaperSize: True
*MaxMediaWidth: "612"
*MaxMediaHeight: "1008"
*CustomPageSize True: "pop pop pop <</PageSize[5 -2 roll]/ImagingBBox null>>setpagedevice"
*ParamCustomPageSize Width: 1 points 36 612
*ParamCustomPageSize Height: 2 points 36 1008
*ParamCustomPageSize WidthOffset: 3 points 0 0
*ParamCustomPageSize HeightOffset: 4 points 0 0
*ParamCustomPageSize Orientation: 5 int 0 0
)";
    // Without a filter line the queue takes PostScript, and without ColorModel the driver doesn't
    // tell which inks it uses.
    if (language == PrintServer::PostScript)
        return ppd;
    // The "-" stands for no further filter, so the raster reaches the file unchanged. Shrink is
    // the default, so a job marked Crop shows that the program asked for it. MediaClass carries
    // that choice into the raster's header, where a test reads it.
    return ppd + QString(R"(*cupsFilter: "application/vnd.cups-raster 0 -"
*OpenUI *ColorModel: PickOne
*OrderDependency: 10 AnySetup *ColorModel
*DefaultColorModel: %1
*ColorModel RGB: "<</HWResolution[200 200]/cupsBitsPerColor 8/cupsColorOrder 0/cupsColorSpace 1>>setpagedevice"
*ColorModel CMYK: "<</HWResolution[200 200]/cupsBitsPerColor 8/cupsColorOrder 0/cupsColorSpace 6>>setpagedevice"
*CloseUI: *ColorModel
*OpenUI *StpiShrinkOutput: PickOne
*OrderDependency: 10 AnySetup *StpiShrinkOutput
*DefaultStpiShrinkOutput: Shrink
*StpiShrinkOutput Shrink: "<</MediaClass(Shrink)>>setpagedevice"
*StpiShrinkOutput Crop: "<</MediaClass(Crop)>>setpagedevice"
*CloseUI: *StpiShrinkOutput
)")
                     .arg(language == PrintServer::RasterRgb ? "RGB" : "CMYK");
}

} // namespace

// Replaces an older file of that name and returns the path, ready for a command line.
QString PrintServer::write(const QString& name, const QString& text) const {
    QFile file(_folder.filePath(name));
    file.open(QFile::WriteOnly);
    file.write(text.toUtf8());
    return file.fileName();
}

void PrintServer::SetUp() {
    // Has to precede the first call into the CUPS library, which keeps the address it finds.
    qputenv("CUPS_SERVER", QFile::encodeName(_folder.filePath("socket")));
}

void PrintServer::start() {
    // A server that runs as root hands the filters to another user.
    QFile::setPermissions(_folder.path(), QFile::permissions(_folder.path()) | QFile::ExeGroup | QFile::ExeOther);
    // FileDevice permits queues that print into files. The logs go to stderr, which ends up in the
    // file that outputOf() searches.
    QString files = "Printcap " + _folder.filePath("printcap") +
                    "\nFileDevice Yes\nAccessLog stderr\nErrorLog stderr\nPageLog stderr\n";
    for (const QString folder : {"ServerRoot", "CacheDir", "StateDir", "RequestRoot", "TempDir"}) {
        QDir(_folder.path()).mkdir(folder);
        files += folder + ' ' + _folder.filePath(folder) + '\n';
    }
    // Filters may run as another user and need to create files here; the sticky bit keeps users
    // from deleting each other's.
    run("chmod 1777 " + _folder.filePath("TempDir"));
    // Allows all operations without a password, since nobody could type one for lpadmin.
    const QString settings = "Listen " + _folder.filePath("socket") +
                             "\nBrowsing No\nDefaultAuthType None\n"
                             "<Policy default>\n<Limit All>\nOrder deny,allow\n</Limit>\n</Policy>\n";
    _server.setStandardErrorFile(_folder.filePath("log"));
    // The signal ends the server even if the test program crashes. setpriv replaces itself with
    // cupsd, and -f keeps that in the foreground, so the process id is the server's own, as
    // pause() needs.
    _server.start("setpriv", {"--pdeathsig", "TERM", "/usr/sbin/cupsd", "-f", "-c", write("cupsd.conf", settings), "-s",
                              write("cups-files.conf", files)});
    // No event loop runs here, so waitForFinished(0) gives QProcess the chance to notice that the
    // server has ended.
    const auto hasEnded = [this] { return _server.waitForFinished(0) || _server.state() == QProcess::NotRunning; };
    // A server that ended also stops the waiting, so it is looked at once more afterwards. lpstat
    // fails until the server answers, which "|| true" hides.
    if (!await([&] { return hasEnded() || run("lpstat -r || true").contains("is running"); }) || hasEnded())
        throw std::runtime_error("no print server: " + run("cat " + _folder.filePath("log")).toStdString());
}

void PrintServer::TearDown() {
    _server.terminate();
    _server.waitForFinished();
}

void PrintServer::addQueue(const QString& name, Language language) {
    if (_server.state() == QProcess::NotRunning)
        start();
    // Otherwise the output of an earlier queue with this name could pass for that of the new one.
    QFile::remove(_folder.filePath(name));
    // After -p, the option -E enables the queue and lets it accept jobs. The three arguments are
    // filled in at once, so a percent sign in a path isn't taken for a placeholder.
    run(QString("lpadmin -p %1 -E -v file://%2 -P %3 2>&1")
            .arg(name, _folder.filePath(name), write("driver.ppd", driverFor(language))));
    _queues += name;
}

void PrintServer::removeQueues() {
    // The set is emptied first, so a second call has nothing left to remove.
    for (const QString& queue : std::exchange(_queues, {}))
        run("lpadmin -x " + queue);
}

void PrintServer::rejectJobs(const QString& queue) {
    run("cupsreject " + queue);
}

// Waits until the queue lists no job, or gives up early when the log reports a stopped one. The
// path is returned even if nothing was printed, so a caller can check that no file exists.
QString PrintServer::outputOf(const QString& queue) {
    const auto log = [this] { return run("cat " + _folder.filePath("log")); };
    const auto isDone = [&] { return run("lpstat -o " + queue).isEmpty(); };
    await([&] { return isDone() || log().contains("Job stopped"); });
    EXPECT_TRUE(isDone()) << qPrintable(log());
    return _folder.filePath(queue);
}

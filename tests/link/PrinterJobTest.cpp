/*
 * Follows a finished link to the printer in two stages. First the link is turned into a PostScript
 * job, Ghostscript runs it with procedures that print what they receive, and the output is
 * compared with what LinkProfileReader reads from the same link. Then a TCP server on this machine
 * plays the network printer, so that asking for colour modes and sending jobs can be tried with
 * good answers, nonsense, silence and broken connections. Ghostscript must be installed as gs.
 */
#include "Presses.h"

#include "link/Cxf3LinkProfileFile.h"
#include "link/printing/HTTPHandler.h"
#include "link/printing/LinkProfileReader.h"
#include "link/printing/Management.h"
#include "link/printing/PrintSender.h"
#include "link/printing/VCDUtil.h"

#include "foundation/Delay.h"

#include <QDir>
#include <QLabel>
#include <QProcess>
#include <QSignalSpy>
#include <QTableWidget>
#include <QTcpServer>
#include <QTemporaryDir>
#include <QTest>
#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

// --- The job of a link

// The procedures that the printer would bring. They write down what they are given.
constexpr const char* Printer = R"(
true setglobal
/TrellanMatch /Generic /Category findresource dup length dict copy /Category defineresource pop
/Tintwell << /TWdefineresource {
  pop exch print (\n) print
  dup /Encode get { { 20 string cvs print ( ) print } forall (\n) print } forall
  /RenderTable get dup 0 get { 20 string cvs print ( ) print } forall (\n) print
  dup length 1 sub 1 exch getinterval { (%stdout) (w) file dup 3 -1 roll writehexstring flushfile } forall
  (\n) print null
} >> /ProcSet defineresource pop
/AddColorMode { /name get print } /TrellanMatch defineresource pop
false setglobal
)";

class PrinterJob : public testing::Test {
protected:
    // Links the given press to a fixed CMYK press. The file name is always the same, so a second
    // call in one test writes over the first link.
    QString link(const Press& source) const {
        std::array<LinkedProfile, 2> profiles;
        profiles[LinkInput_Source].chart = source.chart({IlluminationMode_M0});
        profiles[LinkInput_Destination].chart = Press{0.08, 0.03}.chart({IlluminationMode_M0});
        LinkProfileInfo info;
        info.inputs[LinkInput_Source].colorSpace = source.isRGB ? YK_RGB : YK_CMYK;
        info.inputs[LinkInput_Destination].colorSpace = YK_CMYK;
        info.linkBlackGenType = LinkType_SaveInk;
        info.tableSize = 0;
        RFStatus status = YK_OK;
        EXPECT_TRUE(Cxf3LinkProfileFile1_1(info, profiles).buildLinkProfile(path("Link.icc"), status, nullptr))
            << status;
        return path("Link.icc");
    }
    QString path(const QString& name) const { return _folder.filePath(name); }

    // Runs both files in one interpreter, the procedures first, because the job looks them up. The
    // result is its output cut at line ends.
    QByteArrayList run(const QString& job) const {
        QDir(_folder.path()).mkpath("init/late"); // where the printer keeps its files
        QFile printer(path("printer.ps"));
        EXPECT_TRUE(printer.open(QFile::WriteOnly) && printer.write(Printer) > 0);
        // Closed so that everything is on disk before the interpreter reads it.
        printer.close();
        QProcess interpreter;
        interpreter.setWorkingDirectory(_folder.path());
        interpreter.start("gs", {"-q", "-dNOSAFER", "-dNODISPLAY", "-dBATCH", printer.fileName(), job});
        // With its input at an end, the interpreter cannot sit waiting for more commands.
        interpreter.closeWriteChannel();
        EXPECT_TRUE(interpreter.waitForFinished() && interpreter.exitCode() == 0);
        return interpreter.readAllStandardOutput().split('\n');
    }

private:
    const QTemporaryDir _folder;
};

TEST_F(PrinterJob, BringsTheLinkIntoThePrinter) {
    // Both names hold characters with a meaning in PostScript, such as a lone parenthesis or a
    // percent sign, and the second also one beyond ASCII. They must come out of the job unchanged.
    for (const auto& [isRGB, name] : {std::pair(false, "Press 1)"), {true, "50 %---EOF---(\u03a9"}}) {
        SCOPED_TRACE(name);
        LinkProfileReader reader;
        ASSERT_TRUE(reader.OpenLinkProfile(link({0.02, 0, isRGB})));
        const int inputs = isRGB ? 3 : 4;
        EXPECT_EQ(reader.GetNumberInputChannels(), inputs);
        // The job takes its name from the file, so the name without ".ps" is what the printer
        // should be told.
        const QString job = path(QString(name) + ".ps");
        ASSERT_TRUE(VCDUtil::createVCDPS(path("Link.icc"), job));

        const QByteArrayList told = run(job);
        // The name, one line of curve samples for each input, the grid sizes, the table in hex,
        // and the name again: eight lines for CMYK, seven for RGB. The last has no line end after
        // it, so the split adds no empty entry.
        ASSERT_EQ(told.size(), inputs + 4) << told.join('\n').constData();
        EXPECT_EQ(told.first(), name);
        EXPECT_EQ(told.last(), name);

        QVector<double> curves, table;
        int gridPoints = 0;
        ASSERT_TRUE(reader.GetInputCurve(curves) && reader.GetLUTData(table, gridPoints));
        for (int input = 0; input < inputs; ++input) {
            // The reader gives the curves interleaved, the job one after the other: with four
            // inputs, sample 2 of input 1 is at 2 * 4 + 1 = 9.
            const QByteArrayList samples = told[1 + input].trimmed().split(' ');
            ASSERT_EQ(samples.size() * inputs, curves.size());
            for (int i = 0; i < samples.size(); ++i)
                ASSERT_NEAR(samples[i].toDouble(), curves[i * inputs + input], 1e-5);
        }
        // The procedure prints a blank after each number, so nine grid points and three inputs
        // would read "9 9 9 " with the blank at the end.
        EXPECT_EQ(told[1 + inputs], QByteArray::number(gridPoints).append(' ').repeated(inputs));
        const QByteArray bytes = QByteArray::fromHex(told[2 + inputs]);
        ASSERT_EQ(bytes.size(), table.size());
        // The reader's values run from 0 to 1. For 0.5 the product is 127.75, so 127 and 128 both
        // pass, whichever way the byte was rounded. uchar keeps bytes above 127 from turning
        // negative.
        for (int i = 0; i < bytes.size(); ++i)
            ASSERT_NEAR(uchar(bytes[i]), table[i] * 255.5, 1) << i;
    }
}

TEST(LinkDocument, BuildsNothingInItsFirstRelease) {
    TestChartInfo chart;
    // The first release does give an object, whose saving fails; CxfRelease_None gives no object
    // at all.
    EXPECT_FALSE(Cxf3LinkProfileFile::factory("Link.icc", CxfRelease_1_0)->saveProfile(chart, {}, {}, nullptr));
    EXPECT_FALSE(Cxf3LinkProfileFile::factory("Link.icc", CxfRelease_None));
}

TEST_F(PrinterJob, IsLeftAloneByAFailure) {
    // A file that exists but is no profile, to go with the one that does not exist.
    QFile damaged(path("damaged.icc"));
    ASSERT_TRUE(damaged.open(QFile::WriteOnly) && damaged.write("no link") > 0);
    damaged.close();
    EXPECT_FALSE(VCDUtil::createVCDPS(path("none.icc"), path("job.ps")));
    EXPECT_FALSE(VCDUtil::createVCDPS(path("damaged.icc"), path("job.ps")));
    EXPECT_FALSE(QFile::exists(path("job.ps")));
    // Here the link is good, but the folder for the job is not there.
    EXPECT_FALSE(VCDUtil::createVCDPS(link({0.02, 0}), path("none/job.ps")));

    LinkProfileReader reader;
    // The 7 is a mark: a failed call must leave the caller's values as they were.
    QVector<double> values{7};
    EXPECT_FALSE(reader.GetInputCurve(values));
    EXPECT_THAT(values, ElementsAre(7));
    EXPECT_EQ(reader.GetInputColorSpace(), YK_UNDEFINED);
}

// --- The network printer

// Takes whatever it is sent and answers what it is told to.
class NetworkPrinter : public QTcpServer {
public:
    // No port is named, so the system picks a free one, and callers ask serverPort() for it.
    explicit NetworkPrinter(const QByteArray& answer = {}, bool hangsUp = false) {
        listen(QHostAddress::LocalHost);
        QObject::connect(this, &QTcpServer::newConnection, this, [=, this] {
            QTcpSocket* const caller = nextPendingConnection();
            // The lambdas copy the answer and the flag, since both parameters may be gone when a
            // caller arrives.
            QObject::connect(caller, &QTcpSocket::readyRead, this, [=, this] {
                received += caller->readAll();
                // Three ways to behave: break off at the first bytes, answer and close once the
                // answer is written, or, with an empty answer, keep the connection open and say
                // nothing.
                if (hangsUp)
                    caller->abort();
                else if (!answer.isEmpty())
                    caller->write(answer), caller->disconnectFromHost();
            });
        });
    }

    // Adds up over all connections to this server.
    QByteArray received;
};

const QString Loopback = "127.0.0.1";

TEST(NetworkPrinters, TellTheirColorModes) {
    const Delay::ScopedScale hurry(0.01);
    const QByteArray value = "<value syntax=\"name\">";
    const QByteArray attributes = "<attribute name=\"undefined-source-cmyk-text-supported\">";
    // In the first case "None" and the integer 7 are missing from the expected names: neither may
    // be offered as a colour mode.
    const struct {
        const char* what;
        QByteArray answer;
        QStringList names;
        bool isCMYK;
    } cases[] = {
        {"names",
         "HTTP/1.0 200 OK\r\n\r\n" + attributes + value + "None</value>" + value + "Press 1</value>" + value +
             "Proof</value><value syntax=\"integer\">7</value></attribute>",
         {"Press 1", "Proof"},
         true},
        {"an error", "HTTP/1.0 500 No\r\n\r\nbroken", {}, false},
        {"nonsense", "\x01\x02 no HTTP at all\n", {}, false},
        {"an answer without an end", "HTTP/1.0 200 OK\r\n\r\n" + (value + "</value>").repeated(100'000), {}, false},
        {"silence", "", {}, false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        const NetworkPrinter printer(each.answer);
        HTTPHandler handler;
        // The spy has to listen before the query starts, or it could miss the signal.
        QSignalSpy done(&handler, &HTTPHandler::sgDoneParsing);
        handler.query("/get-printer-attributes?requested-attributes=a,b", Loopback, printer.serverPort());
        // The silent printer sends nothing, so there the handler must give up by itself before
        // this wait ends.
        ASSERT_TRUE(done.wait());
        EXPECT_EQ(done[0][0].toStringList(), each.names);
        EXPECT_EQ(done[0][1].toBool(), each.isCMYK);
        EXPECT_TRUE(printer.received.startsWith("GET /get-printer-attributes?requested-attributes=a,b HTTP/1.1\r\n"));
    }

    const NetworkPrinter printer(cases[0].answer);
    const Management page(Loopback, printer.serverPort());
    const auto* const modes = page.findChild<QTableWidget*>("_profileList");
    // The rows can be there before their cells are filled, so both are waited for.
    ASSERT_TRUE(QTest::qWaitFor([=] { return modes->rowCount() == 2 && modes->item(1, 0); }));
    EXPECT_EQ(modes->item(1, 0)->text(), "Proof");
    EXPECT_THAT(page.findChild<QLabel*>("label_9")->text().toStdString(), testing::HasSubstr("No Quellon Trellan K27"));
}

TEST(NetworkPrinters, TakeOneJobAfterTheOther) {
    PrintSender sender;
    QSignalSpy done(&sender, &PrintSender::sgDone);
    // Without an answer set, it takes the data and stays silent.
    const NetworkPrinter printer;
    sender.sendToPrinter(Loopback, "first", printer.serverPort());
    sender.sendToPrinter(Loopback, "%!\nsecond \xe9", printer.serverPort()); // before the first is on its way
    ASSERT_TRUE(done.wait());
    EXPECT_EQ(done[0][0].toInt(), 4000);
    // The signal can come before the server has read everything, hence the wait. All received
    // bytes are compared, so nothing of the first job may have been sent.
    EXPECT_TRUE(QTest::qWaitFor([&] { return printer.received == QString("%!\nsecond \xe9").toLatin1(); }));

    const QString large(2'000'000, 'x'); // which fits into the buffers between the two
    // Hangs up as soon as the first bytes arrive.
    const NetworkPrinter rude({}, true);
    sender.sendToPrinter(Loopback, large, rude.serverPort());
    EXPECT_FALSE(done.wait(500)) << "it hung up in the middle";
    QTcpServer silent;
    silent.listen(QHostAddress::LocalHost);
    // The system still lets callers connect, but no one reads what they send.
    silent.pauseAccepting();
    // Kept in a variable because serverPort() returns 0 once the server is closed, and the port is
    // used again below when nobody listens.
    const quint16 port = silent.serverPort();
    sender.sendToPrinter(Loopback, large, port);
    EXPECT_FALSE(done.wait(500)) << "it reads nothing";
    silent.close();
    EXPECT_FALSE(done.wait(200));
    sender.sendToPrinter(Loopback, "nobody is there", port);
    EXPECT_FALSE(done.wait(200));
    // The spy still holds the signal of the first success, which would end the next wait at once.
    done.clear();
    // The job is offered again at each poll, as one sent while the last is still ending may not be
    // taken.
    EXPECT_TRUE(QTest::qWaitFor([&] {
        sender.sendToPrinter(Loopback, "third", printer.serverPort()); // taken as soon as the last has ended
        return !done.isEmpty();
    }));
}

} // namespace

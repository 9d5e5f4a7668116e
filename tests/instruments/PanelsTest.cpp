// What the status panels show when a page passes real controllers' events on to them.
#include "Page.h"

#include "Resources.h"
#include "instruments/DeviceStatusControls.h"
#include "records/TestChartInfo.h"
#include "widgets/Pictures.h"

#include <QApplication>
#include <QLabel>

namespace {

// signOn() tries these in order and returns the first equal picture, so signs with identical
// pictures would go by the earlier name.
const char* const SIGNS[] = {"nodevice",        "Lucern3",       "Gantrel",        "Feedra",         "FeedraXL",
                             "Sondor2",         "Sondor-Spot",   "Screen",         "Single-Scan",    "Dual-Scan",
                             "Mode-UVincluded", "Mode-UVcut",    "Mode-M0M2",      "Mode-M012",      "Mode-OBC",
                             "Mode-Ambient",    "CALstate-true", "CALstate-false", "Feedra-Barcode", "YKGA",
                             "Error",           "Page"};

// Gives an empty string for a label without a picture, and "?" for a picture that is not in the
// list, so that an unexpected one shows up in the comparison instead of vanishing.
QString signOn(const QLabel& label) {
    const QImage picture = label.pixmap(Qt::ReturnByValue).toImage();
    if (picture.isNull())
        return {};
    // The images are compared pixel by pixel and in size, so a label that held a scaled copy would
    // come out as "?".
    for (const char* sign : SIGNS)
        if (Pictures::load(QStringLiteral(":/z5g2style/Devices/DSD-%1-332x92.png").arg(sign)).toImage() == picture)
            return sign;
    return "?";
}

// Title, message, and the signs from left to right as they are named in the resources.
std::string shown(const DeviceStatusControlBase& panel) {
    // The lookup goes by object name, and the result is used without a check: a label renamed in
    // the panel must be renamed here too.
    const auto label = [&](const char* name) { return panel.findChild<QLabel*>(name); };
    QStringList signs;
    // This order decides the order of the signs in every expected string below.
    for (const char* layer : {"lblDevice", "lblCalibrationStatus", "lblScanMode", "lblNoFilter", "lblUVCut",
                              "lblBarCode", "lblYKGA", "lblWarning"})
        if (const QString sign = signOn(*label(layer)); !sign.isEmpty())
            signs += sign;
    // isVisible() would also be false as long as the panel itself is not on screen, so the label's
    // own hidden state is asked for.
    if (!label("lblPageNumber")->isHidden())
        signs += label("lblPageNumber")->text();
    // All three values go into one call of arg(), so a percent sign inside a message is not taken
    // for a place to fill. An empty message leaves two bars side by side, as in "Device
    // ready||Screen".
    return QStringLiteral("%1|%2|%3")
        .arg(label("lblTitle")->text(), label("lblStatusMessage")->text(), signs.join(' '))
        .toStdString();
}

class Panels : public testing::Test {
protected:
    void SetUp() override { initResources(); }

    // Returns the controller only once it has a device and reports the wanted mode. The checks are
    // EXPECT because ASSERT needs a function that returns nothing.
    DeviceController* in(const std::string& instrument, const std::string& mode) {
        DeviceController* controller = DeviceController::sharedDeviceControllerWithName(instrument);
        EXPECT_TRUE(waitFor([&] { return controller->device() != nullptr; }));
        if (controller->mode() != mode)
            controller->setMode(mode);
        EXPECT_TRUE(waitFor([&] { return controller->mode() == mode; }));
        return controller;
    }
    // Puts the instrument on its tile, calibrates, and puts it back on the sheet. The page lives
    // just for this call; its two entries, begun and finished, end the wait, whatever error the
    // second one carries.
    DeviceController* calibrated(DeviceController* controller) {
        Page<IDeviceControllerListener> page(controller->deviceName());
        page.open();
        operate("Sondor", "tile");
        controller->calibrate();
        EXPECT_TRUE(waitFor([&] { return page.calibrations.size() == 2; }));
        operate("Sondor", "sheet");
        return controller;
    }
};

} // namespace

// Each panel goes through its modes without being built anew, so a case also checks that the signs
// of the mode before it are gone.
TEST_F(Panels, Modes) {
    SondorDeviceStatusControl sondor;
    GantrelDeviceStatusControl table;
    TestChartInfo chart;
    // The sign FeedraXL in the expected strings follows from this chart: the controller is asked
    // for as DeviceFeedra.
    chart.setMeasurementDevice(MeasurementDevice_FeedraXL);
    FeedraDeviceStatusControl reader(chart);
    Lucern3DeviceStatusControl colorimeter;
    reader.setUseBarCode(false);
    struct {
        DeviceStatusControlBase& panel;
        std::string instrument, mode, signs;
    } const cases[] = {
        {sondor, DeviceSondor, DeviceModeSingleReflectance, "Sondor2 CALstate-true Sondor-Spot Mode-UVincluded YKGA"},
        {sondor, DeviceSondor, DeviceModeSingleDual, "Sondor2 CALstate-true Sondor-Spot Mode-M012 YKGA"},
        {sondor, DeviceSondor, DeviceModeScanningReflectance, "Sondor2 CALstate-true Single-Scan Mode-UVincluded YKGA"},
        {sondor, DeviceSondor, DeviceModeScanningDual, "Sondor2 CALstate-true Dual-Scan Mode-M012 YKGA"},
        {sondor, DeviceSondor, DeviceModeSingleEmission, "Sondor2 CALstate-true Screen YKGA"},
        {sondor, DeviceSondor, DeviceModeSingleAmbient, "Sondor2 CALstate-true Mode-Ambient YKGA"},
        {table, DeviceGantrel, DeviceModeSingleReflectance, "Gantrel CALstate-true Sondor-Spot Mode-UVincluded YKGA"},
        {table, DeviceGantrel, DeviceModeScanningDual, "Gantrel CALstate-true Single-Scan Mode-M012 YKGA"},
        {reader, DeviceFeedra, DeviceModeScanningReflectance, "FeedraXL CALstate-true Single-Scan YKGA"},
        {reader, DeviceFeedra, DeviceModeScanningDual, "FeedraXL CALstate-true Dual-Scan YKGA"},
        {colorimeter, DeviceLucern3, DeviceModeSingleEmission, "Lucern3 CALstate-true Screen YKGA"},
    };
    calibrated(in(DeviceSondor, DeviceModeSingleReflectance));
    calibrated(in(DeviceGantrel, DeviceModeSingleReflectance));
    operate("lucern3", "diffuser off");
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.instrument + " " + expected.mode);
        // The panel is not registered with the controller here; the test passes the event on by
        // hand, after in() has brought the mode about.
        expected.panel.deviceBecameReady(in(expected.instrument, expected.mode));
        EXPECT_EQ(shown(expected.panel), "Device ready||" + expected.signs);
    }
    // The same device mode shows no filter sign in the loop above. Mode-UVcut is expected once the
    // panel has been told the measurement mode as well.
    reader.deviceDidChangeMode(in(DeviceFeedra, DeviceModeScanningReflectance));
    reader.setMeasurementMode(MeasurementMode_SingleScan);
    EXPECT_EQ(shown(reader), "Device ready||FeedraXL CALstate-true Single-Scan Mode-UVcut YKGA");
}

// The events are called by hand with chosen codes while the controller stays ready, so the title
// and the ready signs must hold until the panel is told that the device is offline.
TEST_F(Panels, CalibrationErrorsAndPages) {
    DeviceController* controller = calibrated(in(DeviceSondor, DeviceModeSingleEmission));
    const std::string ready = "Sondor2 CALstate-true Screen YKGA";
    Sondor2DeviceStatusControl panel;
    panel.deviceBecameReady(controller);
    panel.deviceBeginCalibration(controller);
    EXPECT_EQ(shown(panel), "Device ready|Calibrating device...|" + ready);
    panel.deviceFinishCalibration(controller, 5);
    EXPECT_EQ(shown(panel), "Device ready|...error during calibration. Make sure the white tile protector is in the "
                            "open position and white tile is clean.|" +
                                ready);
    // A failed calibration changes the message alone; the Error sign is expected only after
    // deviceErrorOcurred().
    panel.deviceFinishCalibration(controller, -1024);
    EXPECT_EQ(shown(panel), "Device ready|Device Command timed out|" + ready);
    panel.deviceErrorOcurred(controller, -1022);
    EXPECT_EQ(shown(panel), "Device ready|Device is locked|" + ready + " Error");
    panel.deviceErrorOcurred(controller, 23);
    EXPECT_EQ(shown(panel), "Device ready|Device not available|" + ready + " Error");
    // Code 0 must clear both the message and the Error sign left by the calls before it.
    panel.deviceFinishCalibration(controller, 0);
    panel.setPageNumberStatus(3);
    EXPECT_EQ(shown(panel), "Device ready||" + ready + " 3");
    panel.setPageNumberStatus(3, 12);
    EXPECT_EQ(shown(panel), "Device ready||" + ready + " 3/12");
    // Going offline replaces all signs, the page number 3/12 included, by the single nodevice.
    panel.deviceBecameOffline();
    EXPECT_EQ(shown(panel), "Sondor 2 not found|please connect your measurement instrument to your computer.|nodevice");
}

// Draws each message with the application's style and looks at the pixels: text that touches the
// top or bottom row of the label counts as cut off.
TEST_F(Panels, EveryMessageHasRoom) {
    QFile style(QStringLiteral(":/stylesheet.qss"));
    ASSERT_TRUE(style.open(QFile::ReadOnly));
    QWidget page;
    page.setStyleSheet(QStringLiteral("setuppage"));
    qApp->setStyleSheet(style.readAll());
    GantrelDeviceStatusControl panel(&page);
    auto* message = panel.findChild<QLabel*>("lblStatusMessage");
    for (int code = 1; code <= 67; ++code) {
        panel.setError(code);
        const QImage picture = message->grab().toImage();
        // The top left pixel stands for the background, and a single different pixel in the rows
        // from first to last, both included, counts as ink.
        const auto hasInk = [&](int first, int last) {
            const QRgb ground = picture.pixel(0, 0);
            for (int y = first; y <= last; ++y)
                for (int x = 0; x < picture.width(); ++x)
                    if (picture.pixel(x, y) != ground)
                        return true;
            return false;
        };
        // In a label 40 pixels high, end is 39: there must be ink somewhere in rows 1 to 38, and
        // none in rows 0 and 39.
        const int end = picture.height() - 1;
        EXPECT_TRUE(hasInk(1, end - 1)) << code;
        EXPECT_FALSE(hasInk(0, 0) || hasInk(end, end)) << code << ": " << message->text().toStdString();
    }
    // The style belongs to the whole application and would otherwise stay on for the tests that
    // follow.
    qApp->setStyleSheet({});
}

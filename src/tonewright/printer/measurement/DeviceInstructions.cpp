/*
 * Shows a picture of an instrument with its reflection above some centred words. A subclass hands
 * its text to the constructor and names its picture through picture(). Sizes travel one way: the
 * layout sizes the label, the event filter notices, and resizePage loads the picture at that size
 * and renews the reflection. Since the picture's path is asked for each time, the Sondor pages can
 * switch images when another device generation is attached.
 */
#include "printer/measurement/DeviceInstructions.h"

#include "binding/DeviceControllerConstants.h"
#include "instruments/SondorDeviceController.h"
#include "widgets/Pictures.h"
#include "widgets/ReflectionContainerWidget.h"

#include <QEvent>
#include <QLabel>
#include <QVBoxLayout>

using namespace CorvaneDevice;

namespace {

// dynamic_cast of a null pointer is null, so a missing controller, or one of another kind, counts
// as not Gen2 and gets the older picture.
bool isSondorGen2() {
    const auto* const controller = dynamic_cast<SondorDeviceController*>(
        DeviceController::sharedDeviceControllerWithName(DeviceControllerConstants::DeviceSondor));
    return controller && controller->isSondorGen2();
}

} // namespace

DeviceInstructions::DeviceInstructions(const QString& text)
    : _frame(new ReflectionContainerWidget(this))
    , _picture(new QLabel(this)) {
    // The picture follows the room that it has, never the other way round.
    _picture->setAlignment(Qt::AlignCenter);
    // With a policy that heeds the size hint, each scaled pixmap would push on the layout and
    // could set off the next resize.
    _picture->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
    // picture() is pure virtual and can't be called in this constructor, so the label's first Show
    // or Resize event loads the image.
    _picture->installEventFilter(this);
    _frame->setWidgetToReflect(_picture);
    // The label asks for no room itself, so the frame has to claim some.
    _frame->setMinimumSize(200, 140);

    auto* const words = new QLabel(text, this);
    words->setObjectName(QStringLiteral("secondDisplayInstructionsLabel"));
    words->setStyleSheet(QStringLiteral("gray_text"));
    words->setAlignment(Qt::AlignCenter);
    words->setWordWrap(true);

    auto* const column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 10);
    // The stretch of 1 gives spare height to the picture; the words take only what they need.
    column->addWidget(_frame, 1);
    column->addWidget(words);
}

// Returning false lets the label handle the event as usual.
bool DeviceInstructions::eventFilter(QObject*, QEvent* event) {
    if (event->type() == QEvent::Resize || event->type() == QEvent::Show)
        resizePage();
    return false;
}

void DeviceInstructions::resizePage() {
    // The pixmap comes first, or the reflection would mirror the previous one.
    _picture->setPixmap(Pictures::loadScaled(picture(), _picture->size()));
    _frame->refreshReflection();
}

SondorCalibration::SondorCalibration()
    : DeviceInstructions(tr("Please position your device on the white calibration plate and push the measurement "
                            "button on the device or the Calibrate button below. This process may take a few "
                            "seconds.")) {}

QString SondorCalibration::picture() const {
    return isSondorGen2() ? QStringLiteral(":/deviceimages/SondorGen2/Sdn_Calibrating_sm.png")
                          : QStringLiteral(":/deviceimages/DevicePage_sm.png");
}

SondorInstructions::SondorInstructions()
    : DeviceInstructions(
          tr("Please make sure the test chart is dry before starting.\n\nUse the clip to hold the paper on the "
             "clipboard.\n\nCenter the top row of test chart under the ruler. \n\nPosition the Sondor or Sondor2 over "
             "the white patch on either side of the first row. Click and hold the measure button on the device until "
             "you hear a beep. Slide the device across the row and release the measure button once you are on the "
             "opposite white patch. If you hear multiple beeps, repeat the operation otherwise move to the next "
             "row.")) {}

QString SondorInstructions::picture() const {
    return isSondorGen2() ? QStringLiteral(":/deviceimages/SondorGen2/Sdn_ChartMeasure_sm.png")
                          : QStringLiteral(":/deviceimages/ScannerRefMeasure_sm.png");
}

GantrelInstructions::GantrelInstructions()
    : DeviceInstructions(tr("Place the profiling chart on the Gantrel table. \n\nClick the Measure button once the "
                            "target is loaded.")) {}

FeedraInstructions::FeedraInstructions()
    : DeviceInstructions(tr("Click the Measure button and insert the profiling chart.")) {}

#include "moc_DeviceInstructions.cpp"

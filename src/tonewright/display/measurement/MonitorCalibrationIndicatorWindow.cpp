/*
 * Hands pictures, texts and states to the widgets of a generated form and passes clicks on Back
 * and Next on as signals. The panel isn't resized by setTitle(), setTask() or setImage():
 * fitContent() has to follow them, while addWidget() calls it itself.
 */
#include "display/measurement/MonitorCalibrationIndicatorWindow.h"

#include "ui_MonitorCalibrationIndicatorForm.h"

#include <algorithm>

namespace {

// With a picture, two lines of text and one of results, as most pages have them: the buttons stay where they are from
// page to page, and when results come.
constexpr int UsualHeight = 300;

} // namespace

MonitorCalibrationIndicatorWindow::MonitorCalibrationIndicatorWindow(QWidget* parent)
    : QFrame(parent)
    , ui(std::make_unique<Ui::MonitorCalibrationIndicatorForm>()) {
    ui->setupUi(this);
    setCursor(Qt::ArrowCursor); // also on a page that hides the pointer
    connect(ui->nextButton, &QPushButton::clicked, this, &MonitorCalibrationIndicatorWindow::sgNextPageClicked);
    connect(ui->backButton, &QPushButton::clicked, this, &MonitorCalibrationIndicatorWindow::sgPreviousPageClicked);
}

// Defined here because the header only declares the form's class, and the unique_ptr needs the
// complete type to delete it.
MonitorCalibrationIndicatorWindow::~MonitorCalibrationIndicatorWindow() = default;

void MonitorCalibrationIndicatorWindow::setTask(const QPixmap& strip) {
    ui->taskLabel->setPixmap(strip);
}

void MonitorCalibrationIndicatorWindow::setTitle(const QString& title) {
    ui->titleLabel->setText(title);
}

// A null picture hides the label, and with it goes the minimum height in fitContent().
void MonitorCalibrationIndicatorWindow::setImage(const QPixmap& picture) {
    ui->pictureLabel->setPixmap(picture);
    ui->pictureLabel->setVisible(!picture.isNull());
}

void MonitorCalibrationIndicatorWindow::addWidget(QWidget* widget) {
    ui->widgetsLayout->addWidget(widget);
    fitContent();
}

void MonitorCalibrationIndicatorWindow::setNextEnable(bool enable) {
    ui->nextButton->setEnabled(enable);
}

void MonitorCalibrationIndicatorWindow::setBackEnable(bool enable) {
    ui->backButton->setEnabled(enable);
}

void MonitorCalibrationIndicatorWindow::setCanStop(bool canStop) {
    ui->stopLabel->setVisible(canStop);
}

bool MonitorCalibrationIndicatorWindow::isNextEnabled() const {
    return ui->nextButton->isEnabled();
}

bool MonitorCalibrationIndicatorWindow::isBackEnabled() const {
    return ui->backButton->isEnabled();
}

// Has to name QFrame, or it would call itself without end.
void MonitorCalibrationIndicatorWindow::move(int x, int y) {
    QFrame::move(x, y);
}

// The layout is activated first, so that the height comes from the present content. Wrapped text
// needs a width before its height is known. With a picture, a need of 240 becomes 300 and one of
// 340 stays. The test is isHidden(), since on a page that isn't shown yet the picture isn't
// visible either.
void MonitorCalibrationIndicatorWindow::fitContent() {
    layout()->activate();
    const int width = maximumWidth();
    const int needed = layout()->hasHeightForWidth() ? layout()->totalHeightForWidth(width) : sizeHint().height();
    resize(width, ui->pictureLabel->isHidden() ? needed : std::max(needed, UsualHeight));
}

#include "moc_MonitorCalibrationIndicatorWindow.cpp"

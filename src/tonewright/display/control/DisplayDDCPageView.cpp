/*
 * Shows the colours to be measured and the progress of an adjustment, and leads on to the next
 * page or back. begin resets the page, attachInstrument starts the model from the event loop, and
 * the model's signals then bring colours and the end. A stop during a run merely asks the
 * controller to cancel; the page leaves when the end is reported. An end that arrives while a
 * question is open waits until that is answered.
 */
#include "display/control/DisplayDDCPageView.h"

#include "display/measurement/BaseDisplayController.h"
#include "foundation/Logger.h"

#include <QProgressBar>

using Phase = IMessageObserver::ePhase;

DisplayDDCPageView::DisplayDDCPageView(DisplayDDCPageModel* model, ScreenPatchesPainter* painter)
    : DisplayStepView(painter)
    , _model(model)
    , _progress(new QProgressBar) {
    _progress->setTextVisible(false);
    addToPanel(_progress);
    setCursor(Qt::BlankCursor);
    connect(_model, &DisplayDDCPageModel::sgDisplayColor, this, &DisplayDDCPageView::onDisplayPatchForDDC);
    connect(_model, &DisplayDDCPageModel::sgDisturbed, this, &DisplayDDCPageView::bearDisturbance);
    connect(_model, &DisplayDDCPageModel::sgCalibrationDone, this, &DisplayDDCPageView::onCalibrationDone);
    connect(_model, &DisplayDDCPageModel::sgDDCError, this, &DisplayDDCPageView::onDDCError);
}

int DisplayDDCPageView::displayIndex() const {
    return _model->options()._displayId;
}

void DisplayDDCPageView::onDisplayPatchForDDC(const QColor& color) {
    displayColor(color);
    Logger::display().message(QStringLiteral("onDisplayPatchForDDC: Done painting %1  %2  %3")
                                  .arg(color.red())
                                  .arg(color.green())
                                  .arg(color.blue()));
}

// --- What the panel says

DisplayStepView::Instruction DisplayDDCPageView::instruction() const {
    // The explanation goes away as soon as the page can't be stopped any more.
    return {.title = _isStopping ? tr("Canceling...") : _status,
            .text = canStop() ? purpose() : QString(),
            .hasNext = false,
            .hasBack = false};
}

QString DisplayDDCPageView::purpose() const {
    if (_model->options()._isAppleDisplay)
        return tr("Corvane Dispatrol is now optimizing the luminance of your display.");
    if (_model->controller()->isUsingContrastAdjustment())
        return tr("Corvane Dispatrol is now optimizing the contrast, color temperature and luminance of your display.");
    return tr("Corvane Dispatrol is now optimizing the color temperature and luminance of your display.");
}

void DisplayDDCPageView::onUpdateMessage(eCalibrationStatus status) {
    const QMap<eCalibrationStatus, QString> texts{
        {Phase::CAL_SET_CONTRAST, tr("[Step %1 of %2] Setting optimum contrast...")},
        {Phase::CAL_MEASURE_PATCHES_1, tr("[Step %1 of %2] Measuring calibration patches...")},
        {Phase::CAL_BUILD_COLOR_TRANSFORM, tr("[Step %1 of %2] Building color transform...")},
        {Phase::CAL_LOAD_PRELUT_DATA, tr("[Step %1 of %2] Loading input data tables...")},
        {Phase::CAL_LOAD_POSTLUT_DATA, tr("[Step %1 of %2] Loading output data tables...")},
        {Phase::CAL_SET_LUMINANCE, tr("[Step %1 of %2] Setting target luminance...")},
    };
    // A phase that comes again keeps its first number, and one without a text leaves the panel as
    // it is.
    if (!texts.contains(status) || _steps.contains(status))
        return;
    _steps += status;
    // Six texts, less one if the contrast step hasn't come and less one for native luminance. If
    // measuring comes first, the panel says step 1 of 5, or 1 of 4 with native luminance; after a
    // contrast step it is 2 of 6. The phase is added before this line so that the contrast step
    // counts itself.
    const int count = texts.size() - !_steps.contains(Phase::CAL_SET_CONTRAST) - _model->options().isNativeLuminance();
    _status = texts[status].arg(_steps.size()).arg(count);
    if (status != Phase::CAL_LOAD_POSTLUT_DATA) // the blocks of all tables are counted together
        _progress->setRange(0, 0);
    updatePanel();
}

void DisplayDDCPageView::onUpdateProgress(int done, int total) {
    // The range goes first, because a bar that isn't busy ignores a value beyond its maximum.
    _progress->setRange(0, total);
    _progress->setValue(done);
}

// --- The run

void DisplayDDCPageView::begin() {
    _steps.clear();
    _isStopping = false;
    _status = tr("Checking for Dispatrol...");
    // A range from 0 to 0 makes Qt show a busy bar, for as long as there is nothing to count.
    _progress->setRange(0, 0);
    displayColor(Qt::white);
}

// From the event loop, so that the page stands on the screen while the monitor is opened.
void DisplayDDCPageView::attachInstrument() {
    QTimer::singleShot(0, this, [this] {
        // The user may have left the page before the event loop got here, and then no run may
        // begin.
        if (!isVisible())
            return;
        // Set before the start, so that the controller has its view from the first message on.
        // Without a controller the model itself reports that it isn't initialized.
        if (BaseDisplayController* const controller = _model->controller())
            controller->setStatusView(this);
        _model->startDDCCalibration(_instrument.name());
        _status = tr("Preparing the display...");
        updatePanel();
    });
}

// The page stays until the monitor has its former settings back.
void DisplayDDCPageView::stop() {
    // Set before anything else: it changes the title, and it makes onCalibrationDone and
    // onDDCError leave the page without a further box.
    _isStopping = true;
    if (!_model->isRunning())
        return DisplayStepView::stop();
    _progress->setRange(0, 0);
    updatePanel();
    _model->controller()->cancelCalibration();
}

MessageBox::Button DisplayDDCPageView::tell(QWidget* parent, QMessageBox::Icon icon, const QString& text,
                                            MessageBox::Buttons buttons) {
    // A box over this page goes through its own showBox; any other parent, or none, gets a plain
    // one.
    if (auto* const page = qobject_cast<DisplayDDCPageView*>(parent))
        return page->showBox(icon, text, buttons);
    QMessageBox box(icon, Customization::instance()->productName(), text, buttons, parent);
    return MessageBox::Button(MessageBox::exec(box));
}

QString DisplayDDCPageView::generalFailure() {
    return tr("The display cannot be adjusted automatically.");
}

// Whoever is being asked whether to stop is heard first, though the run has ended meanwhile.
bool DisplayDDCPageView::waitsForAnswer(const std::function<void()>& goOn) {
    const QMessageBox* const question = findChild<QMessageBox*>();
    // Queued, so that goOn runs from the event loop and not in the midst of the box's destruction.
    // As this page is the context, the call is dropped if the page goes first.
    if (question)
        connect(question, &QObject::destroyed, this, goOn, Qt::QueuedConnection);
    return question;
}

void DisplayDDCPageView::onCalibrationDone(eCalibrationResult result, int code) {
    _progress->setRange(0, 1);
    updatePanel();
    // The same end is handled again after the answer. If that was to stop, _isStopping is set by
    // then and the next branch applies.
    if (waitsForAnswer([=, this] { onCalibrationDone(result, code); }))
        return;
    if (_isStopping)
        return DisplayStepView::stop();
    bool goesOn = result == CalibrationResult_Succeeded;
    if (result == CalibrationResult_Failed) {
        // The controller answers whether to give up, hence the negation. If the user accepts a
        // missed luminance, it returns false, acceptResult marks the adjustment as done and the
        // page goes forward.
        goesOn = !_model->controller()->handleCalibrationFailure(this, code);
        if (goesOn)
            _model->acceptResult();
    } else if (!goesOn) {
        // The run never got going. A display that is ready gets the general text, any other the
        // message for its connection status.
        Customization* const edition = Customization::instance();
        Customization::eConnectStatus status{};
        showBox(QMessageBox::Warning,
                edition->isDisplayReady(status) ? generalFailure() : edition->connectionMessage(status));
    }
    emit sgChangePage(goesOn ? PageAction_Forward : PageAction_Back);
}

void DisplayDDCPageView::onDDCError(const QString& text) {
    // Unlike a failed calibration, an instrument error leaves no choice to go on: after the box
    // the way leads back.
    if (waitsForAnswer([=, this] { onDDCError(text); }))
        return;
    if (_isStopping)
        return DisplayStepView::stop();
    showBox(QMessageBox::Warning, text);
    emit sgChangePage(PageAction_Back);
}

#include "moc_DisplayDDCPageView.cpp"

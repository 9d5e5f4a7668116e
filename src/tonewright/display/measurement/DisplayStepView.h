#pragma once

#include "display/measurement/BaseDeviceView.h"
#include "foundation/MessageBox.h"

#include <QPointer>
#include <QTimer>

class MonitorCalibrationIndicatorWindow;
class QLabel;
class QScreen;

// What the pages have in common that cover the display and measure it: the window, the panel with instructions, the
// keys, and readings that are repeated, paused and stopped.
//
// A page asks for a reading and takes it. Whatever goes wrong in between is settled here.
class DisplayStepView : public BaseDeviceView {
    Q_OBJECT

public:
    explicit DisplayStepView(ScreenPatchesPainter* painter);
    ~DisplayStepView() override;

    static DisplayStepView* current(); // of whatever run there is; null without one
    // Where the window system has put it: another number after each move, 0 while nothing can be read there. A reading
    // counts if the place is the same when it begins and when it ends.
    static int currentPlace();
    bool endRun(); // asks the user, as Esc does. True when the run is over

    void showPage(ePageAction action) override;
    void hidePage() override;
    void setLoss(const QString& loss) { _loss = loss; } // what stopping costs, for the question
    void displayColor(const QColor& color) override;
    // A reading isn't true, since another program has changed the display's colours. False when that ends the run.
    bool bearDisturbance();

    void deviceControllerDidReceiveMeasurement(Controller* controller,
                                               const std::vector<CorvaneDevice::Measurement>& measurements) override;

signals:
    void sgStopped(); // the run can't go on, or the user doesn't want it to

protected:
    // What the panel shows while the instrument needs nothing.
    struct Instruction {
        QString title;
        QString text;
        const char* picture = nullptr; // there is one for each instrument
        bool hasNext = true;
        bool hasBack = true;
        QString task = {};  // in place of the workflow's
        QPixmap image = {}; // where there is no picture of the instrument
    };

    // --- What makes the page
    virtual int displayIndex() const = 0;
    virtual Instruction instruction() const = 0;
    virtual void begin() = 0; // it has just been shown
    // What askReading() asked for. The page answers false when it has no use for it; then it is taken again.
    virtual bool readingTaken(const YKCT::MeasuredColorValue&) { return true; }
    virtual bool canStop() const { return true; }

    // --- Tools for it
    void askReading(const QColor& color); // one at a time
    bool isReading() const { return _reading != Reading::None; }
    void updatePanel();
    QWidget* panel() const;
    void addToPanel(QWidget* widget);
    QLabel* addLineToPanel(); // for a text
    virtual void stop();      // the run
    // Below the panel, since the instrument covers the middle of the screen. Nothing is measured meanwhile.
    MessageBox::Button showBox(QMessageBox::Icon icon, const QString& text,
                               MessageBox::Buttons buttons = QMessageBox::Ok);

    void onPreviousPageClicked() override;
    void instrumentStateChanged(DisplayInstrument::eState state) override;
    void instrumentFailed(int code) override;
    void paintEvent(QPaintEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    enum class Reading { None, Open, Sent };

    void next();
    void back();
    bool askToStop();
    void findScreen();
    void followDisplay();
    void coverScreen();
    void stopWithoutScreen();
    void noteMove();
    void findPlace();
    void settle();
    void proceed(); // with the open reading, as far as the instrument allows
    void pause(const QString& text, bool hasNext, const char* picture = nullptr);
    void take(const std::vector<CorvaneDevice::Measurement>& measurements);
    void repeat(const QString& reason); // empty: there was a value, but no use in it
    bool askToGoOn(const QString& reason);
    void showInstruction(const Instruction& instruction);
    Instruction directions() const; // to the display that is measured

    MonitorCalibrationIndicatorWindow* const _panel;
    QLabel* const _text;
    QPointer<QScreen> _screen;

    Reading _reading = Reading::None;
    QTimer _settling;              // a new colour on the screen, or the page itself, before it is measured
    int _place = 1;                // counts moves
    int _readingPlace = 0;         // where the last one began
    bool _isElsewhere = false;     // on another display
    int _failures = 0;             // in a row
    int _disturbances = 0;         // by another program's colours, since the user was told
    bool _isWithoutScreen = false; // and has said so
    bool _isPaused = false;        // until the user has done what the instrument needs
    bool _isHeld = false;          // by a box
    QString _complaint;            // why what the user did last didn't help
    QString _loss;
};

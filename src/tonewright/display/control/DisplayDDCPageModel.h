#pragma once

#include <QColor>
#include <QObject>

class BaseDisplayController;
class DisplayProfileOptionsInfo;

enum eCalibrationResult : int {
    CalibrationResult_Succeeded = 1,
    CalibrationResult_NotOpened = 2,
    CalibrationResult_NotInitialized = 3,
    CalibrationResult_Failed = 4,
};

// One adjustment of a monitor by its controller. Each one that is begun ends in one of the last two signals.
class DisplayDDCPageModel : public QObject {
    Q_OBJECT

public:
    explicit DisplayDDCPageModel(DisplayProfileOptionsInfo& options)
        : _options(options) {}

    const DisplayProfileOptionsInfo& options() const { return _options; }
    void setDDCController(BaseDisplayController* controller) { _controller = controller; } // may be null
    BaseDisplayController* controller() const { return _controller; }

    void startDDCCalibration(const std::string& instrument); // which the controller takes over meanwhile
    bool isRunning() const { return _isRunning; }
    void acceptResult(); // the user goes on with what a failed one has achieved

signals:
    void sgDisplayColor(const QColor& color);
    void sgDisturbed();                                          // a reading, by another program's colours
    void sgCalibrationDone(eCalibrationResult result, int code); // the controller's, or 0
    void sgDDCError(const QString& text);                        // the instrument's

private:
    void registerDisplayControllers();
    void endRun(bool failed);
    void finish(eCalibrationResult result, int code = 0);
    void onMeasurementError(const QString& text);

    DisplayProfileOptionsInfo& _options;
    BaseDisplayController* _controller = nullptr;
    bool _isRunning = false;
};

#pragma once

#include "colour/Patch.h"
#include "colour/XYZColorValue.h"
#include "records/DisplayMeasurementInfo.h"

#include <QObject>

#include <memory>

class CreateProfileThread;
class DisplayProfileOptionsInfo;
struct _YKDisplayProfileObject;

// Which colours are measured for a display's profile, and what becomes of the readings: the record's measurements, then
// a profile whose curves the display gets.
class DisplayMeasureTestPatchesModel : public QObject {
    Q_OBJECT

public:
    DisplayMeasureTestPatchesModel(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements);
    ~DisplayMeasureTestPatchesModel() override; // waits for a build

    int getDisplayIndex() const;
    // Whether a monitor with tables of its own is to have a certain luminance.
    bool needsLuminance() const;
    double targetLuminance() const;

    // --- Measuring. There are two lists: the second one depends on what the first one showed. The readings of a list
    // are the record's once it is complete.
    void start();
    bool next(YKCT::Patch& patch); // false when there is nothing more to measure, or no use in it
    void take(const YKCT::MeasuredColorValue& value);
    bool hasFailed() const { return _hasFailed; }
    int count() const { return _count; } // in both lists
    int measured() const { return _measured; }
    // Whether all this was for a display that is to even out its screen. It is measured once more after that, so a
    // profile would be of no use; only white and the primaries are kept.
    bool takePrimaries();

    // --- The profile
    void createProfile(); // on a thread of its own; the signal tells the end
    void cancelProfile(); // nobody is interested any more
    const QString& lastError() const { return _error; }
    // What the display shows through its new curves. False when that isn't what the profile says of it: either this was
    // misread, or the display or its curves have changed since.
    bool setResults(const YKCT::XYZColorValue& white, const YKCT::XYZColorValue& black);
    void dropRun(); // nothing that was measured can be relied on

signals:
    void sgProfileFinished(bool result);

private:
    _YKDisplayProfileObject* profileObject() const;
    void prepareFirstList();
    void prepareSecondList();
    void improveTargets(eDisplayPatchType set);
    void beginList(const QList<YKCT::Patch>& patches);
    bool finishList();
    bool storeList();
    bool setDisplayMeasurements();
    bool setIterativeMeasurements();
    void onProfilingThreadFinished(bool result);
    void chooseTable(); // where a matrix can't describe the display
    void rememberWhite();
    bool isAsExpected(YKCT::XYZColorValue white, const YKCT::XYZColorValue& black);

    DisplayProfileOptionsInfo& _options;
    DisplayMeasurementInfo& _measurements;
    QList<YKCT::Patch> _patches; // of the present list, with the readings so far
    bool _isSecondList = false;
    bool _needsTables = false;
    bool _hasFailed = false;
    bool _wasTurned = false; // the display, before these readings
    int _next = 0;           // in the list
    int _measured = 0;
    int _count = 0;

    std::unique_ptr<CreateProfileThread> _thread;
    bool _isBuilding = false;
    QString _profilePath; // while it is built
    YKCT::XYZColorValue _expectedWhite{0, 0, 0};
    QString _error;
};

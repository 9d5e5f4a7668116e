#pragma once

#include "records/DisplayEnums.h"
#include "vocabulary/ColorTypes.h"

#include <QWidget>

// Lets the user choose the formula, the observer and the illuminant of a comparison. It begins with the formula of
// 1976, 2 degrees and D50.
class CriteriaSelectorWidget : public QWidget {
    Q_OBJECT

public:
    explicit CriteriaSelectorWidget(QWidget* parent = nullptr);
    void bindToD50(bool isBound); // and 2 degrees; else what the user has chosen counts

signals:
    void sgSetDeltaEType(eDeltaEType type);
    void sgSetObserverAngle(int angle);
    void sgSetIlluminant(eCIEIlluminant illuminant);

private:
    bool _isBound = false;
    int _hiddenObserver = 0, _hiddenIlluminant = 0; // rows: while bound the user's, else 2 degrees and D50
};

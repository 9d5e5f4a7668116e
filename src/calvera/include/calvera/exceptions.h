#pragma once

#include <calvera/export.h>

#include <QString>

// A failure with a text. Looking for monitors, choosing one, the calibration files and the uniformity's scaling let it
// reach the application.
class CALVERA_EXPORT CalException {
public:
    explicit CalException(const QString& text)
        : message(text) {}
    virtual ~CalException();

    QString message;
};

// Ends a run early, with one of IMeasureObserver's completion codes. It never leaves the worker thread.
class CALVERA_EXPORT MeasureException {
public:
    explicit MeasureException(int completionCode)
        : code(completionCode) {}
    virtual ~MeasureException();

    int code;
};

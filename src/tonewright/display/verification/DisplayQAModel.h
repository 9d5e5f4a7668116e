#pragma once

#include "records/DisplayQAReferenceInfo.h"

#include <QCoreApplication>

struct DisplayInfo;

namespace YKCT {
class XYZColorValue;
}

// What the pages that verify a display do with their record: whatever changes display or reference drops the readings.
class DisplayQAModel {
    Q_DECLARE_TR_FUNCTIONS(DisplayQAModel)

public:
    explicit DisplayQAModel(DisplayQAReferenceInfo& record)
        : _record(record) {}

    const DisplayQAReferenceInfo& record() const { return _record; }
    void initiateWorkflow();

    // --- The display
    bool setDisplaySelected(const DisplayInfo& display); // whether it or its profile is another one
    QString objection() const;                           // to verifying it; empty when there is none
    QString profileTitle() const;

    // --- The reference
    void setReferencePatches(const QString& name, const QList<YKCT::Patch>& patches);
    void renameReference(const QString& name) { _record.referenceFile = name; }
    bool saveMeasurements(const QString& path) const; // as a file that a custom reference is loaded from

    bool isOther(const DisplayInfo& display) const; // or its profile is
    // --- Measuring
    bool canMeasure() const;
    void clearReadings() { _record.measuredPatches.clear(); }
    // One for each reference patch. They are kept as L*a*b* relative to the profile's white: all, or none and the
    // reason is returned.
    QString setReadings(const QList<YKCT::XYZColorValue>& readings);

private:
    DisplayQAReferenceInfo& _record;
};

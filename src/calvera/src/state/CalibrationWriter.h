#pragma once

#include "state/CalibrationState.h"

#include <memory>

class QXmlStreamWriter;

namespace calvera {

// A calibration file as a whole; a variant's class writes the document. Every failure raises CalException and leaves
// an older file as it was.
class CalibrationWriter {
public:
    static std::unique_ptr<CalibrationWriter> factory(const CalibrationState& state, const QString& schema);
    virtual ~CalibrationWriter() = default;

    void write(const QString& fileName) const;

private:
    virtual void writeDocument(QXmlStreamWriter& xml) const = 0;
};

} // namespace calvera

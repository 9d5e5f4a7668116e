#pragma once

#include "state/CalibrationWriter.h"

namespace calvera {

class NorvikCalibrationWriter : public CalibrationWriter {
public:
    explicit NorvikCalibrationWriter(const CalibrationState& state)
        : _state(state) {}

private:
    void writeDocument(QXmlStreamWriter& xml) const override;
    void writeColorSpace(QXmlStreamWriter& xml) const;
    void writeColorMatrix(QXmlStreamWriter& xml) const;
    void writeGamma(QXmlStreamWriter& xml, eLut stage, eChannel channel) const;

    const CalibrationState& _state;
};

} // namespace calvera

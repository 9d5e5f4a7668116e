#pragma once

#include "state/CalibrationReader.h"

namespace calvera {

class NorvikAttributeReader;

class NorvikCalibrationReader : public CalibrationReader {
public:
    explicit NorvikCalibrationReader(const QString& fileName)
        : CalibrationReader(fileName) {}

private:
    using Attributes = NorvikAttributeReader;

    void readDocument(QXmlStreamReader& xml, CalibrationState& state) override;
    void readElement();
    void readCalibration(const Attributes&) {}
    void readProfile(const Attributes& attributes);
    void readColorSpace(const Attributes& attributes);
    void readPrimary(const Attributes& attributes);
    void readWhitePoint(const Attributes& attributes);
    void readColorMatrix(const Attributes& attributes);
    void readUniformity(const Attributes& attributes);
    void readGamma(const Attributes& attributes);
    void readGammaData(const Attributes& attributes);
    void readGamma_End();
    DisplayColorSpace& colorSpace();

    QXmlStreamReader* _xml = nullptr;
    CalibrationState* _state = nullptr;
    QString _tableName; // of the table being read: its stage, then its colour
    Table _table;
    int _itemCount = 0;
};

} // namespace calvera

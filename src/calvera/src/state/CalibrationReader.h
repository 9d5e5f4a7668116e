#pragma once

#include "state/CalibrationState.h"

#include <memory>

class QXmlStreamReader;

namespace calvera {

// A calibration file as a whole; a variant's class reads its body. Every failure raises CalException.
class CalibrationReader {
public:
    struct Header {
        QString variant, schema, identifier;
    };

    static Header readHeader(const QString& fileName);
    // For a file of that display; of any, with an empty identifier.
    static std::unique_ptr<CalibrationReader> factory(const QString& fileName, const QString& identifier);
    virtual ~CalibrationReader() = default;

    void read(CalibrationState& state); // what the file doesn't mention stays; after a failure, half of it may be there
    QString readText() const;           // header and body as plain XML

protected:
    explicit CalibrationReader(const QString& fileName)
        : _fileName(fileName) {}
    virtual void readDocument(QXmlStreamReader& xml, CalibrationState& state) = 0;

private:
    const QString _fileName;
};

} // namespace calvera

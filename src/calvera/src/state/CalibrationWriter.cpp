#include "state/CalibrationWriter.h"

#include "log/Log.h"
#include "state/CalibrationFormat.h"
#include "state/NorvikCalibrationWriter.h"
#include "state/Scramble.h"

#include <QSaveFile>
#include <QXmlStreamWriter>

#include <unistd.h>

#include <cerrno>

namespace calvera {
namespace {

// Many disks and servers tell only when they are asked that they have no room for a file, others when one of its
// descriptors is closed. Not every file system can synchronise.
bool isStored(int file) {
    return (fsync(file) == 0 || errno == EINVAL) && close(dup(file)) == 0;
}

} // namespace

std::unique_ptr<CalibrationWriter> CalibrationWriter::factory(const CalibrationState& state, const QString& schema) {
    require(schema == CAL_VAL_SCHEMA_10, "CalibrationWriter::factory() failed.");
    return std::make_unique<NorvikCalibrationWriter>(state);
}

void CalibrationWriter::write(const QString& fileName) const {
    logMessage(text("Saving calibration to file '%1'...", fileName));
    QString document;
    QXmlStreamWriter xml(&document);
    writeDocument(xml);
    document.replace("><", ">\n<");
    const int body = document.indexOf(text("\n<%1>", CAL_ELEM_CALIBRATION)) + 1;
    const QByteArray bytes = document.left(body).toLatin1() + encrypt(sealed(document.mid(body).toUtf8()));

    QSaveFile file(fileName);
    require(file.open(QIODevice::WriteOnly), text("Could not open calibration file '%1'.", fileName));
    require(file.write(bytes) == bytes.size() && file.flush() && isStored(file.handle()) && file.commit(),
            text("Could not write calibration file '%1'.", fileName));
    logMessage("Calibration saved.");
}

} // namespace calvera

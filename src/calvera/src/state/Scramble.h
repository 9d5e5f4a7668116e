#pragma once

#include <QByteArray>

namespace calvera {

// The body of a calibration file is scrambled to discourage editing by hand; this keeps no secret. UTF-8 comes out
// without a zero byte and without a question mark, so nothing in it can be taken for the end of the file's header.
QByteArray encrypt(QByteArray plain);
QByteArray decrypt(QByteArray scrambled);

// A changed digit leaves a body well-formed and its colours wrong, so a comment at its end holds a digest of the rest.
QByteArray sealed(const QByteArray& body);
bool isSealBroken(const QByteArray& body); // false for one without a seal

} // namespace calvera

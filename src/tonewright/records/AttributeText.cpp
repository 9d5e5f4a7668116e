/*
 * Writes flags and numbers as text in the C locale and reads them back, so that a decimal point
 * stays a point in any language.
 */
#include "records/AttributeText.h"

#include <QStringDecoder>

#include <algorithm>
#include <cmath>

namespace AttributeText {

QString flag(bool value) {
    return value ? QStringLiteral("True") : QStringLiteral("False");
}

QString fixed2(double value) {
    return QString::number(value, 'f', 2);
}

QString fixed4(double value) {
    return QString::number(value, 'f', 4);
}

QString general(double value) {
    return QString::number(value, 'g', 6);
}

bool toFlag(const QString& text) {
    return text == QLatin1String("True");
}

double toNumber(const QString& text) {
    const double number = text.toDouble();
    return std::isfinite(number) ? number : 0.0; // "nan" and "inf" would be read, too
}

int toInt(const QString& text) {
    return text.toInt();
}

// "Ã¼" holds the bytes C3 BC, which decode to "ü". A lone "ü" is FC, no valid UTF-8, so the error
// keeps it as it is. Plain ASCII decodes to itself.
QString mended(const QString& text) {
    const bool isBytes = std::all_of(text.begin(), text.end(), [](QChar c) { return c.unicode() <= 0xFF; });
    if (!isBytes)
        return text;
    const QByteArray bytes = text.toLatin1();
    QStringDecoder decoder(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString decoded = decoder(bytes);
    return decoder.hasError() ? text : decoded;
}

} // namespace AttributeText

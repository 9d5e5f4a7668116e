/*
 * Turns numbers and times into text by the user's locale, and typed text back into numbers, first
 * by the locale and then with either decimal mark.
 */
#include "foundation/NumberText.h"

#include <QDateTime>
#include <QLocale>
#include <QRegularExpression>
#include <cmath>

namespace {

QString shown(double value, char format, int digits) {
    QLocale locale;
    locale.setNumberOptions(QLocale::OmitGroupSeparator);
    return locale.toString(value, format, digits);
}

} // namespace

QString NumberText::fixed(double value, int decimals) {
    // With two decimals the limit is 0.005: -0.004 becomes 0 and is shown as "0.00".
    const bool isZero = std::abs(value) < 0.5 * std::pow(10.0, -decimals); // rather than "-0.00"
    return shown(isZero ? 0 : value, 'f', decimals);
}

QString NumberText::plain(double value, int significantDigits) {
    return shown(value, 'g', significantDigits);
}

QString NumberText::moment(const QDateTime& time) {
    return QLocale().toString(time, QLocale::ShortFormat);
}

std::optional<double> NumberText::read(const QString& text) {
    static const QRegularExpression unit(QStringLiteral(R"((?<=[\d.,\s])(%|°|\p{L}+(/m[2²])?)\s*$)"));
    QLocale locale;
    // Makes "1,234" fail in an English locale instead of giving 1234; the second attempt below
    // then reads it as 1.234.
    locale.setNumberOptions(QLocale::RejectGroupSeparator);
    QString number = text.trimmed();
    bool isNumber = false;
    double value = locale.toDouble(number, &isNumber);
    if (!isNumber)
        value = number.remove(unit).replace(QLatin1Char(','), QLatin1Char('.')).toDouble(&isNumber);
    return isNumber && std::isfinite(value) ? std::optional(value) : std::nullopt; // "nan" and "inf" would be read, too
}

#pragma once

#include <QString>
#include <optional>

class QDateTime;

// Numbers as people read and type them: on pages, in reports and tool tips, with the decimal mark of the user's locale.
// Thousands are never set apart, for what groups them in one country marks the decimals in the next. Files, settings
// and logs don't follow the locale and have nothing to do with this.
namespace NumberText {

QString fixed(double value, int decimals);
QString plain(double value, int significantDigits = 6); // without idle zeros
QString moment(const QDateTime& time);                  // nothing for an invalid one

// Point and comma both mark decimals, whatever the locale, and a unit may follow, as in "120 cd/m²". Nothing for what
// is no number.
std::optional<double> read(const QString& text);

} // namespace NumberText

#pragma once

#include <QMap>
#include <QString>

// How the records write their values into attribute maps, and read them back. Nothing here follows the language.
using AttributeMap = QMap<QString, QString>;

namespace AttributeText {

QString flag(bool value); // "True" or "False"
QString fixed2(double value);
QString fixed4(double value);
QString general(double value); // six significant digits

bool toFlag(const QString& text);
double toNumber(const QString& text); // 0.0 for anything else
int toInt(const QString& text);       // 0 for anything else

// Some older documents hold UTF-8 whose bytes were taken for characters. Such a text is mended, any other stays.
QString mended(const QString& text);

// The lowest value with exactly that name, or 0 for a name that none has.
template<class Value>
Value named(const QMap<Value, QString>& names, const QString& name) {
    return names.key(name, Value(0));
}

} // namespace AttributeText

/*
 * Ties the internal key of a colorimeter's matrix to a type code and a name to show, and searches
 * a list of matrices by text. A key that comes through setInternalKeyName() is compared with the
 * known ones; the code found there picks the name from a table that is built on first use. Both
 * searches share one helper, which gives the first hit or -1.
 */
#include "records/CalibrationMatrix.h"

#include <QObject>

#include <algorithm>

namespace {

constexpr QLatin1String cmfKey{"__Generic CMF__"};

QString genericKey(int number) {
    return QStringLiteral("Generic Type %1").arg(number);
}

// The first matrix with such a text somewhere in the one that is asked for.
template<class Text>
int indexOf(const QList<CalibrationMatrix>& matrices, const QString& part, Text text) {
    // An empty part is contained in any text, so it finds index 0 unless the list is empty.
    const auto found = std::find_if(matrices.begin(), matrices.end(), [&](const CalibrationMatrix& matrix) {
        return (matrix.*text)().contains(part, Qt::CaseInsensitive);
    });
    return found == matrices.end() ? -1 : int(found - matrices.begin());
}

} // namespace

const QMap<CalibrationMatrixEnum, QString>& CalibrationMatrixType::getCalibrationMatrixType() {
    // Translated once, in the language of the first call; a translator that is installed later
    // changes nothing here.
    static const QMap<CalibrationMatrixEnum, QString> names = [] {
        const QString inOrder[] = {
            QObject::tr("Custom"),
            QObject::tr("CRT"),
            QObject::tr("CCFL"),
            QObject::tr("CCFL Type2"),
            QObject::tr("CCFL Type3"),
            QObject::tr("Wide Gamut CCFL"),
            QObject::tr("Wide Gamut CCFL Type2"),
            QObject::tr("Wide Gamut CCFL Type3"),
            QObject::tr("White LED"),
            QObject::tr("White LED Type2"),
            QObject::tr("White LED Type3"),
            QObject::tr("RGB LED"),
            QObject::tr("RGB LED Type2"),
            QObject::tr("RGB LED Type3"),
            QObject::tr("OLED"),
            QObject::tr("AMOLED"),
            QObject::tr("Plasma"),
            QObject::tr("GB-LED"),
            QObject::tr("Projector (RGB Filter Wheel)"),
            QObject::tr("Projector (RGBW Filter Wheel"),
            QObject::tr("Projector (RGBCMY Filter Wheel)"),
            QObject::tr("Projector"),
            QObject::tr("Generic"),
        };
        // The position makes the code: "Custom" finds the map empty and gets 1, "Generic" is the
        // 23rd and gets CalibrationMatrix_CMF. A name put in between would part those behind it
        // from the numbers in the keys.
        QMap<CalibrationMatrixEnum, QString> byCode;
        for (const QString& name : inOrder)
            byCode.insert(CalibrationMatrixEnum(byCode.size() + 1), name);
        return byCode;
    }();
    return names;
}

// Takes the key without deriving a code from it; that is left to setInternalKeyName().
CalibrationMatrix::CalibrationMatrix(const QString& type, const QString& manufacturer, const QString& description,
                                     const QString& displayName, const QString& internalKey)
    : _type(type)
    , _manufacturer(manufacturer)
    , _description(description)
    , _displayName(displayName)
    , _internalKey(internalKey) {}

// "Generic Type 3" gives code 3 and the name "CCFL". An unknown key resets the code but leaves the
// name from before.
void CalibrationMatrix::setInternalKeyName(const QString& key) {
    _internalKey = key;
    _typeCode = convertCalibrationTypetoReadableString(key);
    if (_typeCode != CalibrationMatrix_Unknown)
        _displayName = CalibrationMatrixType::getCalibrationMatrixType().value(_typeCode);
}

// The whole key must match, letter case included. "Generic Type 23" is unknown, since the loop
// ends at 22 and the CMF has a key of its own.
CalibrationMatrixEnum CalibrationMatrix::convertCalibrationTypetoReadableString(const QString& key) {
    if (key == cmfKey)
        return CalibrationMatrix_CMF;
    for (int number = CalibrationMatrix_FirstGeneric; number <= CalibrationMatrix_LastGeneric; ++number) {
        if (key == genericKey(number))
            return CalibrationMatrixEnum(number);
    }
    return CalibrationMatrix_Unknown;
}

int CalibrationMatrixList::findIndexFromName(const QString& text) const {
    return indexOf(_matrices, text, &CalibrationMatrix::getInternalKeyName);
}

int CalibrationMatrixList::findIndexFromType(const QString& text) const {
    return indexOf(_matrices, text, &CalibrationMatrix::getType);
}

#pragma once

#include <QList>
#include <QMap>
#include <QMetaType>
#include <QString>

// A kind of display that a colorimeter can be told about: the number in its matrix's key, 0 for another key.
enum CalibrationMatrixEnum : int {
    CalibrationMatrix_Unknown = 0,
    CalibrationMatrix_FirstGeneric = 1,
    CalibrationMatrix_LastGeneric = 22,
    CalibrationMatrix_CMF = 23,
};

struct CalibrationMatrixType {
    static const QMap<CalibrationMatrixEnum, QString>& getCalibrationMatrixType();
};

// One of the correction matrices of a colorimeter.
class CalibrationMatrix {
public:
    CalibrationMatrix() = default;
    CalibrationMatrix(const QString& type, const QString& manufacturer, const QString& description,
                      const QString& displayName, const QString& internalKey);

    // The colorimeter's own name for it. A key of a known kind brings the name that is shown.
    void setInternalKeyName(const QString& key);
    const QString& getInternalKeyName() const { return _internalKey; }
    const QString& getDisplayName() const { return _displayName; }
    void setDisplayName(const QString& name) { _displayName = name; }
    const QString& getType() const { return _type; }
    CalibrationMatrixEnum getTypeCode() const { return _typeCode; }
    static CalibrationMatrixEnum convertCalibrationTypetoReadableString(const QString& key);

private:
    QString _type;
    QString _manufacturer;
    QString _description;
    QString _displayName;
    QString _internalKey;
    CalibrationMatrixEnum _typeCode = CalibrationMatrix_Unknown;
};

Q_DECLARE_METATYPE(CalibrationMatrix)

// The matrices of a colorimeter in its own order. Texts are looked for anywhere in a name, whatever their letter case.
class CalibrationMatrixList {
public:
    void addMatrix(const CalibrationMatrix& matrix) { _matrices.append(matrix); }
    const QList<CalibrationMatrix>& matrices() const { return _matrices; }

    int findIndexFromName(const QString& text) const; // in the keys; -1 for none
    int findIndexFromType(const QString& text) const;
    bool containCalibrationWithName(const QString& text) const { return findIndexFromName(text) >= 0; }

private:
    QList<CalibrationMatrix> _matrices;
};

#pragma once

#include <QObject>
#include <QString>

struct DeviceProfileRecord;

// Which correction matrix a colorimeter uses on a display: what the user chose for it, else what suits its kind.
class DeviceMatrixSelector : public QObject {
    Q_OBJECT

public:
    using QObject::QObject;
    virtual QString getSelectMatrix(const DeviceProfileRecord& record, const QString& hardwareId);
};

// For editions whose displays all have RG-phosphor backlights.
class RGPhosphorMatrixSelector : public DeviceMatrixSelector {
    Q_OBJECT

public:
    static const QString RG_PHOSPHOR_MATRIX;

    using DeviceMatrixSelector::DeviceMatrixSelector;
    QString getSelectMatrix(const DeviceProfileRecord& record, const QString& hardwareId) override;
};

// The list of display technologies in the application's data folder.
struct MatrixXMLParser {
    static const QString DISPLAY_TECH_TYPES_NAME;
    static const QString DISPLAY_DEFAULT_MATRIX;

    static QString matrixForKey(const QString& hardwareId);
};

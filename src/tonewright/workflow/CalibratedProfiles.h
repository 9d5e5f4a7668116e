#pragma once

#include <QMultiHash>
#include <QString>

// Which profiles belong to the calibrations that are stored for monitors. They find each other by what they are: either
// may be called otherwise by now, and another profile may have taken the name.
class CalibratedProfiles {
public:
    CalibratedProfiles(); // as the files are now

    // Several may be of one calibration; the namesake of its file comes first. Empty for none.
    QString profileOf(const QString& file, const QString& calibration) const;
    // What the user knows the calibration by.
    QString nameOf(const QString& file, const QString& calibration) const;

private:
    QMultiHash<QString, QString> _profiles; // by calibration
};

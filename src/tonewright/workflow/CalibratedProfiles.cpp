#include "workflow/CalibratedProfiles.h"

#include "records/CalibratedMonitors.h"
#include "records/DisplayProfileUtil.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDirIterator>

#include <algorithm>

CalibratedProfiles::CalibratedProfiles() {
    for (const bool ofUser : {false, true}) { // whose are found first
        QDirIterator files(WorkspaceUtilities::getProfilePath(ofUser),
                           {QStringLiteral("*.icc"), QStringLiteral("*.icm")}, QDir::Files,
                           QDirIterator::Subdirectories);
        while (files.hasNext()) {
            const QString file = files.next();
            const QString calibration = DisplayProfileUtil::monitorCalibration(file);
            if (CalibratedMonitors::isCalibration(calibration))
                _profiles.insert(calibration, file);
        }
    }
}

// The calibration of "Office.icc" is the file "Office.icc.xml".
QString CalibratedProfiles::profileOf(const QString& file, const QString& calibration) const {
    const QStringList profiles = _profiles.values(calibration);
    const QString name = QFileInfo(file).completeBaseName();
    const auto namesake =
        std::ranges::find_if(profiles, [&](const QString& path) { return QFileInfo(path).fileName() == name; });
    return namesake == profiles.end() ? profiles.value(0) : *namesake;
}

QString CalibratedProfiles::nameOf(const QString& file, const QString& calibration) const {
    const QString profile = profileOf(file, calibration);
    return profile.isEmpty() ? QFileInfo(file).completeBaseName() : QFileInfo(profile).fileName();
}

/*
 * Reads the profile folders once, on construction, and indexes the profiles by the calibration
 * they name. Lookups use only that index, so a profile added later is found only by a new object.
 */
#include "workflow/CalibratedProfiles.h"

#include "engine/RefraxSDKWrapper.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplayProfileUtil.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDirIterator>

#include <algorithm>
#include <functional>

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

// The calibration of "Office.icc" is the file "Office.icc.xml". A renamed profile still says what it was made as.
QString CalibratedProfiles::profileOf(const QString& file, const QString& calibration) const {
    // QMultiHash gives the latest insertion first, so for one calibration the user's profiles,
    // inserted last, come before the others.
    const QStringList profiles = _profiles.values(calibration);
    // For "Office.icc.xml" this is "Office.icc", compared with file names; its own base name
    // "Office" is compared with the descriptions, and only if no file name fits.
    const QFileInfo made(QFileInfo(file).completeBaseName());
    for (const std::function<bool(const QString&)>& isIts :
         {std::function([&](const QString& path) { return QFileInfo(path).fileName() == made.filePath(); }),
          std::function([&](const QString& path) {
              return RefraxSDKWrapper::getProfileDescFromProfile(path) == made.completeBaseName();
          })})
        if (const auto its = std::ranges::find_if(profiles, isIts); its != profiles.end())
            return *its;
    // Without a namesake any profile of the calibration will do; value(0) is an empty string if
    // there is none.
    return profiles.value(0);
}

QString CalibratedProfiles::nameOf(const QString& file, const QString& calibration) const {
    const QString profile = profileOf(file, calibration);
    return profile.isEmpty() ? QFileInfo(file).completeBaseName() : QFileInfo(profile).fileName();
}

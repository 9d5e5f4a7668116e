/*
 * Builds the paths of the reference profiles and asks the colour engine for the profile of a
 * display. Paths are put together once, when the single instance is made, and stay fixed from then
 * on. Most profiles are read from the folder beside the application. Those for extra inks live in
 * the data folder, and their getters go through copyIfNotFound() on each call to fill in a missing
 * file.
 */
#include "colour/ProfilesDirectory.h"

#include "colour/EngineHandles.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"

#include <refrax/display.h>

#include <QCoreApplication>
#include <QFile>

const QString ProfilesDirectory::LAB_PROFILE = QStringLiteral("Lab-Profile.icm");
const QString ProfilesDirectory::RGB_PROFILE = QStringLiteral("sRGB-Profile.icc");
const QString ProfilesDirectory::CMYK_PROFILE = QStringLiteral("CMYK-Profile.icc");
const QString ProfilesDirectory::CMYK_1_PROFILE = QStringLiteral("CMYK_1-Profile.icc");
const QString ProfilesDirectory::CMYK_2_PROFILE = QStringLiteral("CMYK_2-Profile.icc");
const QString ProfilesDirectory::CMYK_3_PROFILE = QStringLiteral("CMYK_3-Profile.icc");
const QString ProfilesDirectory::CMYK_4_PROFILE = QStringLiteral("CMYK_4-Profile.icc");
const QString ProfilesDirectory::XYZ_PROFILE = QStringLiteral("XYZ-Profile.icc");
const QString ProfilesDirectory::LAB_PREVIEW_PROFILE = QStringLiteral("labpreview.icc");
const QString ProfilesDirectory::CMYK_PREVIEW_PROFILE = QStringLiteral("cmykPreview.icc");
const QString ProfilesDirectory::LINEAR_DISPLAY_PROFILE = QStringLiteral("Corvane_LinearProfile.icc");
const QString ProfilesDirectory::PROFILE_FOLDER_NAME = QStringLiteral("Profiles");

// Made at the first call and never deleted, so the pointer stays valid until the process ends.
// That call needs an existing QCoreApplication, since the constructor asks for the application's
// folder.
ProfilesDirectory* ProfilesDirectory::getInstance() {
    static ProfilesDirectory* const instance = new ProfilesDirectory;
    return instance;
}

// The two folder methods read no members, which is why they can be called while the members are
// still being initialised.
ProfilesDirectory::ProfilesDirectory()
    : _labProfile(applicationProfilePath() + LAB_PROFILE)
    , _rgbProfile(applicationProfilePath() + RGB_PROFILE)
    , _cmykProfile(applicationProfilePath() + CMYK_PROFILE)
    , _cmykPlus1Profile(appDataProfilePath() + CMYK_1_PROFILE)
    , _cmykPlus2Profile(appDataProfilePath() + CMYK_2_PROFILE)
    , _cmykPlus3Profile(appDataProfilePath() + CMYK_3_PROFILE)
    , _cmykPlus4Profile(appDataProfilePath() + CMYK_4_PROFILE)
    , _xyzProfile(applicationProfilePath() + XYZ_PROFILE)
    , _labPreviewProfile(applicationProfilePath() + LAB_PREVIEW_PROFILE)
    , _cmykPreviewProfile(applicationProfilePath() + CMYK_PREVIEW_PROFILE)
    , _linearDisplayProfile(applicationProfilePath() + LINEAR_DISPLAY_PROFILE) {}

QString ProfilesDirectory::getCurrentProfilePath(int displayIndex) const {
    RFStatus status = YK_OK;
    const EngineText path(YKDisplayProfileGetPathWithMonitorIndex(displayIndex, &status));
    // A shared profile name is a status of its own, but the path that comes with it is used like
    // that of a plain success.
    if (path && (status == YK_OK || status == YK_PROFILE_NAME_SHARED))
        return fromEngineText(path.get());
    constexpr RFStatus hasNone = 77; // as every display that nobody has profiled yet
    // Answered without a log entry, unlike the other failures below.
    if (status == hasNone)
        return {};
    Logger::display().error(sourceLocation(),
                            QStringLiteral("Unable to get default profile for DisplayIndex [%1] with error code [%2]")
                                .arg(displayIndex)
                                .arg(status));
    return {};
}

QString ProfilesDirectory::applicationProfilePath() const {
    return QCoreApplication::applicationDirPath() + '/' + PROFILE_FOLDER_NAME + '/';
}

// No separator is put before the folder name, so the data path has to end with one already;
// applicationProfilePath() adds its own.
QString ProfilesDirectory::appDataProfilePath() const {
    return FileUtility::getInstance()->getApplicationDataPath() + PROFILE_FOLDER_NAME + '/';
}

// An existing file is left alone, which keeps a profile that the user has put there. The folder
// has to be made first, because QFile::copy() does not create folders.
bool ProfilesDirectory::copyIfNotFound(const QString& path, const QString& fileName) const {
    if (QFile::exists(path))
        return true;
    return FileUtility::getInstance()->createDirIfDoesNotExist(appDataProfilePath()) &&
           QFile::copy(applicationProfilePath() + fileName, path);
}

// The check runs at each call, so a file deleted while the program runs is copied again at the
// next request. The path is answered whether or not the copy succeeded.
QString ProfilesDirectory::getCMYKPlus1ProfilePath() const {
    copyIfNotFound(_cmykPlus1Profile, CMYK_1_PROFILE);
    return _cmykPlus1Profile;
}

QString ProfilesDirectory::getCMYKPlus2ProfilePath() const {
    copyIfNotFound(_cmykPlus2Profile, CMYK_2_PROFILE);
    return _cmykPlus2Profile;
}

QString ProfilesDirectory::getCMYKPlus3ProfilePath() const {
    copyIfNotFound(_cmykPlus3Profile, CMYK_3_PROFILE);
    return _cmykPlus3Profile;
}

QString ProfilesDirectory::getCMYKPlus4ProfilePath() const {
    copyIfNotFound(_cmykPlus4Profile, CMYK_4_PROFILE);
    return _cmykPlus4Profile;
}

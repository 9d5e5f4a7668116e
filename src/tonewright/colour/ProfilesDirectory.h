#pragma once

#include <QString>

// The application's own reference profiles, and the profiles of the displays.
class ProfilesDirectory {
public:
    static const QString LAB_PROFILE;
    static const QString RGB_PROFILE;
    static const QString CMYK_PROFILE;
    static const QString CMYK_1_PROFILE;
    static const QString CMYK_2_PROFILE;
    static const QString CMYK_3_PROFILE;
    static const QString CMYK_4_PROFILE;
    static const QString XYZ_PROFILE;
    static const QString LAB_PREVIEW_PROFILE;
    static const QString CMYK_PREVIEW_PROFILE;
    static const QString LINEAR_DISPLAY_PROFILE;
    static const QString PROFILE_FOLDER_NAME;

    virtual ~ProfilesDirectory() = default;

    static ProfilesDirectory* getInstance();

    // The profile that the system assigns to a display; empty when there is none.
    QString getCurrentProfilePath(int displayIndex) const;

    const QString& getLabProfilePath() const { return _labProfile; }
    const QString& getRGBProfilePath() const { return _rgbProfile; }
    const QString& getCMYKProfilePath() const { return _cmykProfile; }
    const QString& getXYZProfilePath() const { return _xyzProfile; }
    const QString& getLabPreviewProfilePath() const { return _labPreviewProfile; }
    const QString& getCMYKPreviewProfilePath() const { return _cmykPreviewProfile; }
    const QString& getLinearDisplayProfilePath() const { return _linearDisplayProfile; }

    // Profiles that users may replace by their own: copied into the data folder when they are first asked for.
    QString getCMYKPlus1ProfilePath() const;
    QString getCMYKPlus2ProfilePath() const;
    QString getCMYKPlus3ProfilePath() const;
    QString getCMYKPlus4ProfilePath() const;

    QString applicationProfilePath() const;
    QString appDataProfilePath() const;

    // Makes sure that the path holds a profile: the application's own of that file name when there is none yet.
    bool copyIfNotFound(const QString& path, const QString& fileName) const;

private:
    ProfilesDirectory();

    const QString _labProfile;
    const QString _rgbProfile;
    const QString _cmykProfile;
    const QString _cmykPlus1Profile;
    const QString _cmykPlus2Profile;
    const QString _cmykPlus3Profile;
    const QString _cmykPlus4Profile;
    const QString _xyzProfile;
    const QString _labPreviewProfile;
    const QString _cmykPreviewProfile;
    const QString _linearDisplayProfile;
};

#pragma once

#include "colour/EngineHandles.h"

#include <QMap>
#include <QString>

#include <memory>
#include <source_location>

class CxfIO;
class LogStream;

// An ICC profile on disk: its metadata, and the CxF3 document that profiles of this application carry.
class Profile {
public:
    Profile();
    virtual ~Profile();
    Profile(const Profile&) = delete;
    Profile& operator=(const Profile&) = delete;

    virtual bool open(const QString& path);
    // The key must match exactly, the value in any letter case.
    virtual bool contains(const QString& key, const QString& value);
    virtual void appendToDictTag(const QMap<QString, QString>& entries); // in memory only
    virtual QMap<QString, QString> dictionaryTag() const { return _metadata; }
    virtual _YKProfileParams* getProfileParamsRef() const { return _params.get(); } // null before there are any
    virtual YKProfileRef getProfileRef() const { return _profile.get(); }
    virtual bool getColorSpace(YKColorSpace& space);
    virtual QString getProfileName() const { return _path; }

    // Whether the profile was made for the light around the display, and how many lux that was.
    virtual bool hasAmbientLightSmartControl() { return false; }
    virtual bool getAmbient(double& /*lux*/) { return false; }

    virtual void releaseProfileReference();
    virtual void getAttachedMetadata(); // once
    virtual bool readCxfStream();       // once

protected:
    bool fail(const QString& text, std::source_location where = std::source_location::current()) const;

    LogStream* const _log;
    QString _path;
    EngineProfile _profile;
    EngineHandle<_YKProfileParams> _params;
    std::unique_ptr<CxfIO> _cxf;

private:
    QMap<QString, QString> _metadata;
    bool _metadataRead = false;
    bool _cxfRead = false;
};

class DisplayProfile : public Profile {
public:
    bool hasAmbientLightSmartControl() override;
    bool getAmbient(double& lux) override; // -1.0 without parameters

    // The parameters that the profile was made with; the engine's defaults when it carries none.
    virtual bool createProfileParamsRef(RFStatus status = 0);
};

class PrinterProfile : public Profile {};

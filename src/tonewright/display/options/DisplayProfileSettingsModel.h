#pragma once

#include "records/DisplayEnums.h"
#include "records/ProfileEnums.h"
#include "vocabulary/ChromaticAdaptationTypes.h"
#include "vocabulary/WorkflowEnums.h"

#include <QObject>

class DisplayProfileOptionsInfo;
struct _YKProfileParams;

// What kind of ICC profile a display gets.
class DisplayProfileSettingsModel : public QObject {
    Q_OBJECT

public:
    explicit DisplayProfileSettingsModel(DisplayProfileOptionsInfo& options);

    // Each setter remembers the choice for the next workflow of that type.
    bool useDefaults() const;
    void setUseDefaults(bool use);
    eIccProfileVersion profileVersion() const;
    void setProfileVersion(eIccProfileVersion version);
    eDisplayProfileType profileType() const;
    void setProfileType(eDisplayProfileType type);
    ChromaticAdaptationType chromaticAdaptation() const;
    void setChromaticAdaptation(ChromaticAdaptationType type);
    void setDefaults();

    bool saveProfileSettingsToFile(const QString& path);
    bool loadProfileSettingsFromCxf(const QString& path);
    bool loadProfileSettingsFromProfile(const QString& path);

signals:
    void sgUpdateView();
    void sgAnimateUpdate(eWorkflowStep step);
    void sgProfileOutdated(); // one made before is of another kind

private:
    bool takeSettings(_YKProfileParams* params);
    template<class T>
    void store(T& field, T value, const char* key);
    template<class T>
    void choose(T& field, T value, const char* key); // of what kind the profile is to be

    DisplayProfileOptionsInfo& _options;
};

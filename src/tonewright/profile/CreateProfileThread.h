#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QString>
#include <QThread>

#include <functional>
#include <initializer_list>

class LightingInfo;
class OBCInfo;
class ProfileSettingsInfo;
class TestChartInfo;
struct _YKDisplayProfileObject;

// Builds one profile off the GUI thread and writes it to the path it is given. What becomes of the file is the profile
// page's business. The records stay the caller's and must not change meanwhile.
class CreateProfileThread : public QThread {
    Q_OBJECT

public:
    explicit CreateProfileThread(eWorkflowType type);
    ~CreateProfileThread() override; // waits for the build

    // Each starts the thread. The workflow type must be one that makes that kind of profile.
    void startBuildingProfile(TestChartInfo& chart, ProfileSettingsInfo& settings, LightingInfo& lighting,
                              const QString& path);
    void startBuildingOBCProfile(TestChartInfo& chart, ProfileSettingsInfo& settings, LightingInfo& lighting,
                                 OBCInfo& obc, const QString& path);
    // The device-link workflow builds by itself; the function answers whether it came to an end without a failure.
    void startBuildingLinkProfile(std::function<bool(int& status)> build);
    // The text is the CxF3 document that the profile carries. An object that was built before is only saved.
    void startBuildingDisplayProfile(_YKDisplayProfileObject* object, const QString& text, const QString& path,
                                     bool alreadyBuilt);
    // The scanner's workflow builds by itself, and answers whether there is a profile.
    void startBuildingScannerProfile(std::function<bool(int& status)> createScannerProfile);

    // For the user, after the finished signal; may be empty.
    const QString& getLastError() const { return _error; }

signals:
    void sgProfilingThreadFinished(bool result, int status); // once for each build, as its last act

protected:
    void run() override;

private:
    using Build = std::function<bool(int& status)>; // whether there is a profile

    void launch(std::initializer_list<eWorkflowType> types, Build build);

    const eWorkflowType _type;
    Build _build;
    QString _error;
};

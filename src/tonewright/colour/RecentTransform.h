#pragma once

#include "colour/ColorValue.h"

#include <QDateTime>
#include <QFileInfo>

#include <tuple>

// Keeps the transform that was asked for last. Making one takes far longer than using it, and charts are converted
// patch by patch.
class RecentTransform {
public:
    // Made anew, too, when the source was written since: the profile of extra inks changes with them.
    const EngineTransform& between(const QString& source, const QString& destination, RFStatus& status) {
        if (const Profiles profiles{source, QFileInfo(source).lastModified(), destination};
            !_transform || profiles != _profiles) {
            _transform.reset(YKCT::ColorValue::createHandleFromTwoProfiles(source, destination, status));
            _profiles = profiles;
        }
        return _transform;
    }

private:
    using Profiles = std::tuple<QString, QDateTime, QString>;

    Profiles _profiles;
    EngineTransform _transform;
};

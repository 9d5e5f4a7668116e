#pragma once

#include <QMap>
#include <QMetaType>
#include <QObject>

// How often the user is reminded to measure the ambient light again.
enum AmbientLightReminderPeriod : int {
    AmbientLightReminderPeriod_5Minutes = 1,
    AmbientLightReminderPeriod_10Minutes = 2,
    AmbientLightReminderPeriod_30Minutes = 3,
    AmbientLightReminderPeriod_60Minutes = 4,
};
Q_DECLARE_METATYPE(AmbientLightReminderPeriod)

QMap<AmbientLightReminderPeriod, QString> buildAmbientLightMonitorMapper();
QMap<AmbientLightReminderPeriod, QString> buildAmbientLightMonitorMapperForProfiler();

// The choices and their texts, in the language of the moment when they were first asked for.
struct AmbientLightReminderPeriodState {
    static QMap<AmbientLightReminderPeriod, QString> getAmbientLightPeriod();
    static QMap<AmbientLightReminderPeriod, QString> getAmbientLightPeriodForProfiler();
};

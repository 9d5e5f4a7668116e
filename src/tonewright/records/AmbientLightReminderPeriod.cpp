/*
 * Builds the maps from reminder period to translated text: three choices for the profiler, and the
 * same three plus 5 minutes for the full list.
 */
#include "records/AmbientLightReminderPeriod.h"

using PeriodTexts = QMap<AmbientLightReminderPeriod, QString>;

PeriodTexts buildAmbientLightMonitorMapper() {
    PeriodTexts texts = buildAmbientLightMonitorMapperForProfiler();
    // QMap sorts by key, so this entry, whose value is 1, comes first though inserted last.
    texts.insert(AmbientLightReminderPeriod_5Minutes, QObject::tr("5 minutes"));
    return texts;
}

PeriodTexts buildAmbientLightMonitorMapperForProfiler() {
    // Both builders pass through here, so the type is registered whichever list is built first.
    qRegisterMetaType<AmbientLightReminderPeriod>("AmbientMonitorIntervals");
    return {
        {AmbientLightReminderPeriod_10Minutes, QObject::tr("10 minutes")},
        {AmbientLightReminderPeriod_30Minutes, QObject::tr("30 minutes")},
        {AmbientLightReminderPeriod_60Minutes, QObject::tr("60 minutes")},
    };
}

PeriodTexts AmbientLightReminderPeriodState::getAmbientLightPeriod() {
    static const PeriodTexts texts = buildAmbientLightMonitorMapper();
    return texts;
}

PeriodTexts AmbientLightReminderPeriodState::getAmbientLightPeriodForProfiler() {
    static const PeriodTexts texts = buildAmbientLightMonitorMapperForProfiler();
    return texts;
}

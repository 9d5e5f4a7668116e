#include "workflow/ModelFactory.h"

ModelFactory::ModelFactory() {
    _extraInks.reset();
    _testChart.reset();
    _testChart.loadPlusNColorInfo(&_extraInks, false);
    _profileSettings.reset(true);
    _profileSettings.loadPlusNColorInfo(&_extraInks, false);
    _lighting.reset();
    _obc.reset();

    connect(&_testChart, &TestChartInfo::sgGrayChartTypeUpdated, &_obc, &OBCInfo::onGrayChartUpdated);
    connect(&_testChart, &TestChartInfo::sgTestChartUpdated, &_obc, &OBCInfo::onTestChartUpdated);
    connect(&_testChart, &TestChartInfo::sgInkLimitUpdated, &_profileSettings, &ProfileSettingsInfo::onInkLimitUpdated);
}

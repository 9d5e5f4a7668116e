/*
 * Starts the shared printer records afresh, first at construction and then for each new workflow,
 * and has chart changes reach the OBC and profile settings records by signals. A light left by the
 * Lighting tool is carried across.
 */
#include "workflow/ModelFactory.h"

#include "vocabulary/ActiveWorkflow.h"

#include <utility>

ModelFactory::ModelFactory() {
    _extraInks.reset();
    _testChart.reset();
    _testChart.loadPlusNColorInfo(&_extraInks, false);
    _profileSettings.reset(true);
    _profileSettings.loadPlusNColorInfo(&_extraInks, false);
    _lighting.reset(YK_ILLUMINANT_D50);
    _obc.reset();

    connect(&_testChart, &TestChartInfo::sgGrayChartTypeUpdated, &_obc, &OBCInfo::onGrayChartUpdated);
    connect(&_testChart, &TestChartInfo::sgTestChartUpdated, &_obc, &OBCInfo::onTestChartUpdated);
    connect(&_testChart, &TestChartInfo::sgInkLimitUpdated, &_profileSettings, &ProfileSettingsInfo::onInkLimitUpdated);
}

void ModelFactory::beginWorkflow(eWorkflowType type) {
    // ActiveWorkflow::type still names the workflow being left, so its light is copied before the
    // records begin anew.
    if (ActiveWorkflow::type == WorkflowType_LightingTool)
        _lightFromTool = _lighting;
    printerRecords().begin();
    _printerQA.reset();
    switch (type) {
    case WorkflowType_PrinterProfileEasy:
    case WorkflowType_PrinterProfilePro:
    case WorkflowType_PrinterProfileOBC:
    case WorkflowType_LightingTool:
        // The exchange empties the store, so a light is handed on once; other workflows leave it
        // waiting.
        if (_lightFromTool)
            _lighting = *std::exchange(_lightFromTool, std::nullopt);
        break;
    default:
        break;
    }
}

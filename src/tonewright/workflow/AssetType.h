#pragma once

// What kind of file is being dragged out of the asset browser.
enum AssetType : int {
    AssetType_LinkSourceProfile = 0, // of a display or an input device, for a device link
    AssetType_LinkPrinterProfile = 1,
    AssetType_LinkProfile = 2,
    AssetType_Profile = 3, // in all other workflows, and every workflow file
    AssetType_PatchSet = 5,
    AssetType_TestChart = 6,
    AssetType_Measurement = 7,
    AssetType_ReferenceMeasurement = 8,
    AssetType_LinearizationResults = 9,
    AssetType_OBCParameters = 10,
    AssetType_LightingParameters = 11,
    AssetType_ProfileSettings = 12,
    AssetType_LinkProfileSettings = 13,
    AssetType_DisplayProfileOptions = 14,
    AssetType_DisplayProfileSettings = 15,
    AssetType_DisplayPatchSet = 16,
    AssetType_DisplayMeasurement = 17,
};

#pragma once

#include "binding/Framework.h"

#include <corvanedevice/constants.h>

// The device framework's vocabulary as the application uses it. Commands are made of these texts, and what instruments
// answer is compared with them. They can be read before main wherever this header is included.
namespace CorvaneDevice::DeviceControllerConstants {

// Instruments: the names under which they are found, and their controllers kept
inline const std::string DeviceSondor = text(kYKDeviceIdentifierSondor);
inline const std::string DeviceGantrel = text(kYKDeviceIdentifierGantrel);
inline const std::string DeviceFeedra = text(kYKDeviceIdentifierFeedra);
inline const std::string DeviceLucern = text(kYKDeviceIdentifierLucern);
inline const std::string DevicePindle = text(kYKDeviceIdentifierColorPindle);
inline const std::string DeviceLucern3 = "lucern3";

// Measuring modes
inline const std::string DeviceModeSingleEmission = text(kYKDeviceModeSpotEmission);
inline const std::string DeviceModeSingleReflectance = text(kYKDeviceModeSpotReflectance);
inline const std::string DeviceModeSingleAmbient = text(kYKDeviceModeSpotAmbientLight);
inline const std::string DeviceModeScanningReflectance = text(kYKDeviceModeScanningReflectance);
inline const std::string DeviceModeScanningReflectanceDual = text(kYKDeviceModeScanningReflectanceDual);
inline const std::string DeviceModeSingleDual = text(kYKDeviceModeSpotReflectanceDual);
inline const std::string DeviceModeScanningDual = text(kYKDeviceModeScanningReflectanceDual); // the same

// Attributes that several instruments have
inline const std::string DeviceAttributesLowResolutionScan = text(kYKDeviceAttributeLowResolutionScan);
inline const std::string DeviceAttributesIlluminationMode = text(kYKDeviceAttributeIlluminationMode);
inline const std::string DeviceAttributesAutoCalibratesOnButtonPress = text(kYKDeviceAttributeCalibratesOnButtonPress);
inline const std::string DeviceAttributesLastLaunchErrorCode = text(kYKDeviceLastLaunchErrorCode);
inline const std::string DeviceAttributesHardwareRevision = text(kYKDeviceHardwareRevision);

// A reading's illumination
inline const std::string DeviceAttributeIllumination = text(kYKDeviceAttributeIllumination);
inline const std::string DeviceIlluminationM0 = text(kYKDeviceIlluminationM0);
inline const std::string DeviceIlluminationM1 = text(kYKDeviceIlluminationM1);
inline const std::string DeviceIlluminationM2 = text(kYKDeviceIlluminationM2);

// Values of attributes
inline const std::string DeviceTrue = text(kYKDeviceTrue);
inline const std::string DeviceFalse = text(kYKDeviceFalse);

// What started a command, and that it was the instrument's own button
inline const std::string DeviceCommandArgSource = text(kYKDeviceCommandArgSource);
inline const std::string DeviceCommandArgHardware = text(kYKDeviceCommandArgHardware);

// Hand-held spectrophotometer
inline const std::string IndicatorLedUnderAppControl =
    text(kYKDeviceSondorAttributeOnMeasurementSuccessNoLedIndication);
inline const std::string DeviceSondorAttributeScanningDirection = text(kYKDeviceSondorAttributeScanningDirection);
inline const std::string DeviceSondorScanningDirectionForward = text(kYKDeviceSondorScanningDirectionForward);
inline const std::string DeviceSondorScanningDirectionBackward = text(kYKDeviceSondorScanningDirectionBackward);
inline const std::string DeviceSondorRecognitionKey = text(kYKDeviceSondorAttributeRecognition);
inline const std::string DeviceSondorRecognitionPosition = text(kYKDeviceSondorRecognitionPosition);
inline const std::string DeviceSondorRecognitionBasic = text(kYKDeviceSondorRecognitionBasic);
inline const std::string DeviceSondorPatchesPerLine = text(kYKDeviceSondorAttributeNumberOfPatchesPerLine);
inline const std::string DeviceSondorAdaptiveMeasurement =
    text(kYKDeviceSondorAttributeAdaptiveMeasurements); // off: accelerated measuring
inline const std::string DeviceAttributesSondorLastScanningDirection =
    text(kYKDeviceSondorAttributeLastScanningDirection);
inline const std::string DeviceAttributesSondorLastScanningDirectionRightToLeft =
    text(kYKDeviceSondorLastScanningDirectionRightToLeft);
inline const std::string DeviceAttributesSondorLastScanningDirectionLeftToRight =
    text(kYKDeviceSondorLastScanningDirectionLeftToRight);
inline const std::string DeviceAttributesSondorLastScanningDirectionUnknown =
    text(kYKDeviceSondorLastScanningDirectionUndefined);

// Keys of its features
inline const std::string DeviceAttributesSondorHasUVcutFilter = text(kYKDeviceSondorFeatureHasUVCutFilter);
inline const std::string DeviceAttributesSondorHasZebraRulerSensor = text(kYKDeviceSondorFeatureHasZebraRulerSensor);
inline const std::string DeviceAttributesSondorHasIndicatorLed = text(kYKDeviceSondorFeatureHasIndicatorLed);
inline const std::string DeviceAttributesSondorHasAmbientLight = text(kYKDeviceSondorFeatureHasAmbientLight);
inline const std::string DeviceAttributesSondorHasLowResolution = text(kYKDeviceSondorFeatureHasLowResolution);
inline const std::string DeviceAttributesSondorHasUVLed = text(kYKDeviceSondorFeatureHasUVLed);
inline const std::string DeviceAttributesSondorHasWavelengthLed = text(kYKDeviceSondorFeatureHasWavelengthLed);

inline const std::string DeviceAttributesSondorNeedsPrecisionCalibration =
    text(kYKDeviceSondorAttributePrecisionCalibration);
inline const std::string DeviceAttributesSondorIndicatorLed = text(kYKDeviceSondorAttributeIndicatorLed);
inline const std::string DeviceAttributesSondorIndicatorLedFailed = text(kYKDeviceSondorIndicatorLedMeasureFailed);
inline const std::string DeviceAttributesSondorIndicatorLedWrongRow = text(kYKDeviceSondorIndicatorLedMeasureWrongRow);
inline const std::string DeviceAttributesSondorIndicatorLedWait4LeftScan =
    text(kYKDeviceSondorIndicatorLedWaitForScanLeft);
inline const std::string DeviceAttributesSondorIndicatorLedWait4RightScan =
    text(kYKDeviceSondorIndicatorLedWaitForScanRight);
inline const std::string DeviceAttributesSondorIndicatorLedWait4Scan = text(kYKDeviceSondorIndicatorLedWaitForScan);
inline const std::string DeviceAttributesSondorIndicatorLedOff = text(kYKDeviceSondorIndicatorLedOff);
inline const std::string DeviceAttributesSondorIndicatorLedSucceeded =
    text(kYKDeviceSondorIndicatorLedMeasureSucceeded);

// Scanning table
inline const std::string DeviceAttributesGantrelHasUVcutFilter =
    text(kYKDeviceIlluminationModeUVExcluded); // a value of the illumination mode
inline const std::string DeviceAttributesGantrelEnableElectrostaticFoil =
    text(kYKDeviceGantrelAttributeEnableElectrostaticFoil);
inline const std::string DeviceAttributesGantrelEnableElectrostaticFoilButton =
    text(kYKDeviceGantrelAttributeEnableElectrostaticFoilButton);
inline const std::string DeviceAttributesGantrelSetDevicePosition =
    text(kYKDeviceGantrelCommandSetDevicePosition); // a command
inline const std::string Device1GantrelCmdArgChartTopLeftX = text(kYKDeviceGantrelCmdArgChartTopLeftX);
inline const std::string Device1GantrelCmdArgChartTopLeftY = text(kYKDeviceGantrelCmdArgChartTopLeftY);
inline const std::string Device1GantrelCmdArgChartBotLeftX = text(kYKDeviceGantrelCmdArgChartBotLeftX);
inline const std::string Device1GantrelCmdArgChartBotLeftY = text(kYKDeviceGantrelCmdArgChartBotLeftY);
inline const std::string Device1GantrelCmdArgChartBotRightX = text(kYKDeviceGantrelCmdArgChartBotRightX);
inline const std::string Device1GantrelCmdArgChartBotRightY = text(kYKDeviceGantrelCmdArgChartBotRightY);
inline const std::string Device1GantrelCmdArgChartRows = text(kYKDeviceGantrelCmdArgChartNumberOfRows);
inline const std::string Device1GantrelCmdArgChartColumns = text(kYKDeviceGantrelCmdArgChartNumberOfColumns);
inline const std::string Device1GantrelCmdArgChartLastRowColumns =
    text(kYKDeviceGantrelCmdArgChartNumberOfColumnsInLastRow);
inline const std::string Device1GantrelCmdArgChartRowToScan = text(kYKDeviceGantrelCmdArgChartRowToScan);
inline const std::string Device1GantrelCmdArgChartSpotMeasureCount =
    text(kYKDeviceGantrelCmdArgChartNumberOfMeasurementsPerSpot);
inline const std::string DeviceGantrelAttributePatchRecognition = text(kYKDeviceSondorAttributeRecognition);
inline const std::string DeviceGantrelAttributeAvailablePatchRecognitions =
    text(kYKDeviceSondorAttributeAvailableRecognitions);
inline const std::string DeviceGantrelAttributePatchRecognitionDisabled = text(kYKDeviceSondorRecognitionDisabled);
inline const std::string DeviceGantrelAttributePatchRecognitionBasic = text(kYKDeviceSondorRecognitionBasic);
inline const std::string DeviceGantrelAttributePatchRecognitionCorrelation =
    text(kYKDeviceSondorRecognitionCorrelation);
inline const std::string DeviceGantrelAttributePatchRecognitionPosition = text(kYKDeviceSondorRecognitionPosition);
inline const std::string DeviceGantrelAttributePatchRecognitionFlash = text(kYKDeviceSondorRecognitionFlash);

// Third-generation display colorimeter
inline const std::string AttributeScreenMeasureMode = text(kYKDeviceLucern3AttributeScreenMeasureMode);
inline const std::string ScreenMeasureModeCRT = text(kYKDeviceLucern3ScreenMeasureModeCRT);
inline const std::string ScreenMeasureModeLCD = text(kYKDeviceLucern3ScreenMeasureModeLCD);
inline const std::string ScreenMeasureModeLCDSim = text(kYKDeviceLucern3ScreenMeasureModeLCDSim);
inline const std::string ScreenMeasureModeLCDSeq = text(kYKDeviceLucern3ScreenMeasureModeLCDSeq);
inline const std::string ScreenMeasureModeCRTFixed = text(kYKDeviceLucern3ScreenMeasureModeCRTFixed);
inline const std::string ScreenMeasureModeLCDSimFixed = text(kYKDeviceLucern3ScreenMeasureModeLCDSimFixed);
inline const std::string ScreenMeasureModeBurst = text(kYKDeviceLucern3ScreenMeasureModeBurst);

// Chart reader
inline const std::string DeviceAttributesChartInDevice = text(kYKDeviceFeedraAttributeIsChartInDevice);
inline const std::string DeviceAttributesBarCodeText = text(kYKDeviceFeedraAttributeBarCodeText);
inline const std::string DeviceFeedraAttributeChartType = text(kYKDeviceFeedraAttributeChartType);
inline const std::string DeviceFeedraAttributeChartWidth = text(kYKDeviceFeedraAttributeChartWidth);
inline const std::string DeviceFeedraAttributeChartNumberOfRows = text(kYKDeviceFeedraAttributeChartNumberOfRows);
inline const std::string DeviceFeedraAttributeChartNumberOfColumns = text(kYKDeviceFeedraAttributeChartNumberOfColumns);
inline const std::string DeviceFeedraAttributeChartPatchWidth = text(kYKDeviceFeedraAttributeChartPatchWidth);
inline const std::string DeviceFeedraAttributeChartPatchHeight = text(kYKDeviceFeedraAttributeChartPatchHeight);
inline const std::string DeviceFeedraAttributeChartLargeBarWidth = text(kYKDeviceFeedraAttributeChartLargeBarWidth);
inline const std::string DeviceFeedraAttributeChartDistanceToLargeBar =
    text(kYKDeviceFeedraAttributeChartDistanceToLargeBar);
inline const std::string DeviceFeedraAttributeChartLargeBarHeight = text(kYKDeviceFeedraAttributeChartLargeBarHeight);
inline const std::string DeviceFeedraAttributeChartDistanceToBarcode =
    text(kYKDeviceFeedraAttributeChartDistanceToBarcode);
inline const std::string DeviceFeedraAttributeChartMarkerDistance = text(kYKDeviceFeedraAttributeChartMarkerDistance);
inline const std::string DeviceFeedraAttributeChartDistanceToFirstField =
    text(kYKDeviceFeedraAttributeChartDistanceToFirstField);
inline const std::string DeviceFeedraAttributeChartDistanceToFirstLineY =
    text(kYKDeviceFeedraAttributeChartDistanceToFirstLineY);
inline const std::string DeviceFeedraAttributePhysicalFilter = text(kYKDeviceFeedraAttributePhysicalFilter);
inline const std::string DeviceFeedraAttributeBarCodeText = text(kYKDeviceFeedraAttributeBarCodeText);
inline const std::string DeviceFeedraAttributeIsXL = text(kYKDeviceFeedraAttributeIsXl);
inline const std::string DeviceFeedraAttributeHasM1 =
    text(kYKDeviceAttributeAvailableIlluminations); // a list; M1 is there when one of its texts names it
inline const std::string DeviceFeedraChartTypeBarcodeWorkflow = text(kYKDeviceFeedraChartTypeBarcodeWorkflow);
inline const std::string DeviceFeedraChartTypeBarcodeChartInfo = text(kYKDeviceFeedraChartTypeBarcodeChartInfo);
inline const std::string DeviceFeedraChartTypeNative = text(kYKDeviceFeedraChartTypeNative);

} // namespace CorvaneDevice::DeviceControllerConstants

/*
 * Declares a measuring interface without data of its own, so state belongs to the classes that
 * implement it. Ten methods are pure: connecting, measuring a colour, display technology, the RGB
 * conversions and the type. The others have defaults that do nothing or return 0 or a fixed text.
 * Nothing ties a query to its operation: a class that answers 1 to a query must override the
 * methods that go with it as well.
 */
#pragma once

struct dYxy {
    double Y, x, y; // cd/m2 and CIE 1931 chromaticity
    double z;       // no measurement fills it
};

struct dRGB;
// The fixed underlying type lets the enumeration be passed by value without its list of values.
enum CAL_DISPLAY_TECHNOLOGY : int;

// What a library that drives a monitor measures with. Other makers' libraries call by slot: the order is fixed.
// Answers are 1 for yes or success, else 0.
class CGenericCalibrator {
public:
    virtual ~CGenericCalibrator() = default;
    virtual int InitializeCalibrator(void*) = 0;
    virtual int CloseCalibrator() = 0;
    virtual int AutoAttach() = 0;
    virtual int AddExisting(void*) = 0;
    // Blocks until what the monitor shows has been measured. A failure leaves the record as it was.
    virtual int MeasureYxy(dYxy*, short) = 0;
    virtual void MeasureFrequency() {}
    virtual const char* GetVersionString() { return "V0.0"; }
    virtual const char* GetToolkitVersionString() { return "v0.0"; }
    // The default leaves the record untouched, so a caller must look at the answer before reading
    // it. The same holds for the other defaults that take pointers to fill.
    virtual int MeasureAmbient(dYxy*) { return 0; }
    virtual int SupportsTechnology(CAL_DISPLAY_TECHNOLOGY) = 0;
    virtual int SupportsDarkCurrentMeasurement() { return 0; }
    virtual int SupportsDarkCurrentValueReturn() { return 0; }
    virtual int SupportsAmbientMeasurements() { return 0; }
    virtual int SupportsSetFrequency() { return 0; }
    virtual int SupportsSetIntegrationTimeSecs() { return 0; }
    virtual int SupportsRGBdataConversion() { return 0; }
    virtual int SupportsMATRIXreturn() { return 0; }
    virtual int CalibratorRequiresFrequencyBeforeDarkCurrent() { return 0; }
    virtual int SupportsNamedCalibrations() { return 0; }
    virtual int SetDarkCurrent(int) { return 0; }
    virtual int GetDarkCurrentValues(double*, double*, double*) { return 0; }
    virtual int SetIntegrationTimeSecs(double) { return 0; }
    virtual int GetIntegrationTimeSecs(double*) { return 0; }
    virtual int GetSerialNumber() { return 0; }
    // Both overloads have slots of their own. Overriding just one in a derived class hides the
    // other from calls made through that class, though not from calls through this base.
    virtual int GetSerialNumber(char*) { return 0; }
    virtual int SetDisplayTechnologyType(CAL_DISPLAY_TECHNOLOGY) = 0;
    virtual int GetRGBfromYxy(dYxy*, dRGB*) = 0;
    virtual int GetRGB2XYZmatrix(double*) = 0;
    virtual int GetCalibratorType() = 0;
    virtual int IsLuminanceOnlyDevice() { return 0; }
    virtual void MeasureLumOnlyRedY() {}
    virtual void MeasureLumOnlyGreenY() {}
    virtual void MeasureLumOnlyBlueY() {}
    virtual void GetLumOnlyYxy(dYxy*) {}
    virtual void SetLumOnlyRedMonitorYxy(dYxy*) {}
    virtual void SetLumOnlyGreenMonitorYxy(dYxy*) {}
    virtual void SetLumOnlyBlueMonitorYxy(dYxy*) {}
    virtual int CanSupportSpectralData() { return 0; }
    virtual int GetSpectralDataInfo(double*, double*, double*) { return 0; }
    virtual void GetSpectralData(double*) {}
    virtual int SupportsLEDs() { return 0; }
    virtual void TurnLEDsOff() {}
    virtual void TurnLEDsOn() {}
    virtual int GetNumberOfLEDs() { return 0; }
    virtual void SetLEDs(unsigned char) {}
    virtual int GetNamedCalibrationCount() { return 0; }
    virtual int GetNamedCalibrationFromIndex(int*, unsigned char*, unsigned int) { return 0; }
    virtual int SelectNamedCalibration(unsigned char*) { return 0; }
    virtual int SelectNamedCalibration(unsigned int) { return 0; }
};

#pragma once

// Access to the display colorimeters, one at a time. Results are 0 for success. This form of the library knows
// simulated instruments only.
#pragma GCC visibility push(default)
extern "C" {

extern int gVendorID, gProductID; // of the instrument to open
int quibSetVendorProduct(int vendorId, int productId);
int quibOpenUSBChromaPW(char* workBuffer); // of 256 bytes
int quibCloseCalibrator();

int quibGetDevicePath(char* path, int size);
unsigned long quibGetCalibratorSerialNumber();
int quibGetCustomerSerialNumber(char* text); // of 1024 bytes

enum { quibFunctionAmbient = 4 };
int quibSupportsFunction(int function); // not 0: it does

int quibAutoMeasureYxy(short units, double Yxy[3]); // Y in cd/m2
int quibMeasureAmbient(short units, double Yxy[3]); // Y in lux

int quibReturnActiveCalibration(int* index);
int quibSelectCalibration(int index);
int quibGetIntegrationTime(double* seconds);
int quibSetIntegrationTime(double seconds);
}
#pragma GCC visibility pop

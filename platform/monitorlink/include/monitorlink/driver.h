#pragma once

// As much of the D2XX interface as the link to a monitor needs. Where the settings simulate a monitor, its chip is the
// one device. Otherwise the calls go to the chip maker's library, if the user has installed it; without it they answer
// FT_DEVICE_NOT_FOUND.

using FT_HANDLE = void*;
using FT_STATUS = unsigned int;

enum : FT_STATUS {
    FT_OK = 0,
    FT_INVALID_HANDLE = 1,
    FT_DEVICE_NOT_FOUND = 2,
    FT_DEVICE_NOT_OPENED = 3,
    FT_IO_ERROR = 4,
};

struct FT_DEVICE_LIST_INFO_NODE {
    unsigned int Flags; // bit 0: somebody has it open
    unsigned int Type;
    unsigned int ID;
    unsigned int LocId;
    char SerialNumber[16];
    char Description[64];
    FT_HANDLE ftHandle;
};

extern "C" {
FT_STATUS FT_CreateDeviceInfoList(unsigned int* count);
FT_STATUS FT_GetDeviceInfoList(FT_DEVICE_LIST_INFO_NODE* nodes, unsigned int* count);
FT_STATUS FT_Open(int index, FT_HANDLE* handle);
FT_STATUS FT_Close(FT_HANDLE handle);
FT_STATUS FT_ResetDevice(FT_HANDLE handle);
FT_STATUS FT_SetChars(FT_HANDLE handle, unsigned char event, unsigned char eventEnabled, unsigned char error,
                      unsigned char errorEnabled);
FT_STATUS FT_SetTimeouts(FT_HANDLE handle, unsigned int readMilliseconds, unsigned int writeMilliseconds);
FT_STATUS FT_SetLatencyTimer(FT_HANDLE handle, unsigned char milliseconds);
FT_STATUS FT_SetBitMode(FT_HANDLE handle, unsigned char mask, unsigned char mode);
FT_STATUS FT_Write(FT_HANDLE handle, void* bytes, unsigned int count, unsigned int* written);
FT_STATUS FT_GetQueueStatus(FT_HANDLE handle, unsigned int* waiting);
FT_STATUS FT_Read(FT_HANDLE handle, void* bytes, unsigned int count, unsigned int* read);
}

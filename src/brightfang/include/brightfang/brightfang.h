#ifndef BRIGHTFANG_H
#define BRIGHTFANG_H

/* The C interface of the hand-held colour-matching instrument TK560. docs/brightfang.md shows a whole program.
 *
 * - Call it from one thread at a time.
 * - Every function answers with a code, whatever the instrument does. A null pointer where a value is needed gives
 *   BQ_InvalidArgument, an answer of the instrument that makes no sense BQ_UnknownError.
 * - All memory is the caller's. Texts are UTF-8, ended by a zero byte and cut to their field between two characters.
 * - Lists are read in two calls: without an array for the count, then with an array of that many entries. When the
 *   list has grown since it was counted, the second call fills nothing and gives BQ_InvalidArgument: count again. */

#include <stdbool.h>
#include <stdint.h>

#define BQ_API __attribute__((visibility("default")))

enum {
    BQ_TEXT_SIZE = 260,       /* a text field */
    BQ_LONG_TEXT_SIZE = 4096, /* an option's value, the instrument's path */
    BQ_RECORD_IMAGE_SIZE = 20000,
    BQ_SCREEN_IMAGE_SIZE = 77440,
    BQ_PREVIEW_SIZE = 64996,    /* at most */
    BQ_MOST_MULTI_COLORS = 1927 /* no list of matches is longer */
};

/* With 5, 21 to 37 and 44 to 57 the instrument refuses a request; the others come from the SDK. */
typedef int32_t BQ_ResultType;
enum {
    BQ_Success = 0,
    BQ_NotOpen = 1, /* also: the instrument didn't come back after a restart */
    BQ_NotConnected = 2,
    BQ_CommunicationError = 3,
    BQ_DeviceError = 4,
    BQ_Refused = 5,
    BQ_InvalidArgument = 13,
    BQ_InternalError = 15,
    BQ_UnknownError = 16,
    BQ_NoTransfer = 20,
    BQ_FileNotFound = 34,
    BQ_UnsupportedFile = 38,
    BQ_NothingToClose = 39,
    BQ_NotIdentified = 40,
    BQ_NotInBootLoader = 41,
    BQ_NotOpenForWriting = 42,
    BQ_NoAnswer = 43,
    BQ_AlreadyOpen = 4000,
    BQ_InvalidHandle = 4001,
    BQ_InvalidUtf8 = 4002
};

typedef uint32_t BQ_deviceHandleType; /* 1 to 10; 0 is none */

typedef int32_t BQ_ApertureType;
enum { BQ_ApertureSmall = 0, BQ_ApertureMedium = 1, BQ_ApertureAuto = 2 };

typedef int32_t BQ_DeviceMode;
enum {
    BQ_ModeUndefined = 0,
    BQ_ModeGeneral = 1,
    BQ_ModeBattery = 2,
    BQ_ModeSync = 3,
    BQ_ModeRemote = 4,
    BQ_ModeBootLoader = 8
};

/* Messages 30 to 45 and 99 are passed on as the instrument reports them. */
typedef int32_t BQ_DeviceMessage;
enum {
    eDeviceButtonPressed = 0,
    eDeviceButtonReleased = 1,
    eDeviceDisconnected = 3,
    eDeviceAttached = 4,
    eMeasurementStarted = 6,
    eMeasurementDataAvailable = 7,
    ePreviewOn = 9,
    ePreviewOff = 10,
    eEnterBootLoader = 11,
    eLeaveBootLoader = 12,
    eApertureChanged = 13,
    eDeviceModeChanged = 14,
    eCalibrationStarted = 15,
    eCalibrationFinished = 16,
    eCalibrationExpired = 17,
    eCalibrationFailed = 18,
    eDeviceNotCalibrated = 19,
    eAmbientLightDetected = 20,
    eWhiteTileNotOpen = 21,
    eMeasurementComplete = 22
};

typedef int32_t BQ_FileMode;
enum { BQ_FileModeRead = 0, BQ_FileModeWrite = 1 };

/* Types of files; BQ_FileOpen tells them by their names. */
enum {
    BQ_FileBootloader = 1,       /* Bootloader.bin          write, through the boot loader */
    BQ_FileFirmware = 2,         /* Firmware.bin            the same */
    BQ_FileWelcomeScreen = 6,    /* Welcome.bmp             the same */
    BQ_FileFandeck = 7,          /* *.cxf                   write; becomes the instrument's *.fdk */
    BQ_FileSound = 10,           /* *.wav                   read */
    BQ_FileEncryptedData = 11,   /* *.enc                   neither */
    BQ_FileWallpaper = 12,       /* Wallpaper.bmp           write */
    BQ_FileStartSound = 13,      /* StartSound.wav          write */
    BQ_FileEndSound = 14,        /* EndSound.wav            write */
    BQ_FileMulticolorSound = 15, /* Multicolor.wav          write */
    BQ_FileDeviceRights = 16,    /* DeviceRights.enc        neither */
    BQ_FileBinaryFandeck = 17,   /* *.fdk                   read and write */
    BQ_FileSyncImage = 18,       /* SyncMode.bmp            write */
    BQ_FileDeviceSettings = 19,  /* DeviceConfig.dat        write */
    BQ_FileInversionMatrix = 20, /* InvMatrix_complete.dat  write */
    BQ_FileCSV = 21              /* *.csv                   read */
};

#pragma pack(push, 1)

typedef struct BQ_MultiColorEntry {
    uint8_t Colors[6];
    char DeviceFileID[BQ_TEXT_SIZE]; /* the fandeck that holds the colour */
    char ColorId[BQ_TEXT_SIZE];
    uint8_t Flag;
} BQ_MultiColorEntry;

typedef struct BQ_RecordData {
    uint16_t Number;
    uint8_t Unused[2];
    double JulianDate;
    uint8_t RgbA[3];
    uint8_t RgbD65[3];
    char DeviceFileID[BQ_TEXT_SIZE];
    char ColorId[BQ_TEXT_SIZE];
    char TextTag[BQ_TEXT_SIZE];
    char AudioFileName[BQ_TEXT_SIZE];
    uint8_t Flag;
    uint8_t Image[BQ_RECORD_IMAGE_SIZE];
} BQ_RecordData;

typedef struct BQ_LanguageEntry {
    uint16_t Number;
    char Name[BQ_TEXT_SIZE];
} BQ_LanguageEntry;

typedef struct SelectedFandeck {
    char Name[BQ_TEXT_SIZE];
    uint8_t Selected;
} SelectedFandeck;

#pragma pack(pop)

/* How the instrument matches a reading against its fandecks. */
typedef struct BQ_DeltaESettings {
    float matchPerformanceTolerance;
    float priorityFandeckOffset;
    float weightFactorL;
    float weightFactorC;
    float weightFactorH;
} BQ_DeltaESettings;

typedef struct BQ_Clock {
    uint16_t year;
    uint8_t month, day, hour, minute, second;
} BQ_Clock;

/* The instrument's three figures, in its order. */
typedef struct BQ_BatteryState {
    uint8_t first;
    uint32_t value;
    uint8_t last;
} BQ_BatteryState;

typedef struct BQ_DiskSpace {
    int32_t total, used, free;
} BQ_DiskSpace;

typedef struct sFileMetaData {
    uint32_t FileType;
    char FileID[BQ_TEXT_SIZE];       /* a fandeck replaces the record with the same one */
    char DeviceFileID[BQ_TEXT_SIZE]; /* the name on the instrument */
    char SKU[BQ_TEXT_SIZE];
    char Description[BQ_TEXT_SIZE];
    char VersionString[BQ_TEXT_SIZE];
    uint32_t ByteLength; /* 0xFFFFFFFF: not recorded */
    char FileURL[BQ_TEXT_SIZE];
} sFileMetaData;

/* One transfer. The caller fills metaData before a file is opened for writing; the rest is the SDK's. */
typedef struct BQ_FileHandle {
    uint32_t total;
    uint32_t bufferSize;
    uint32_t mode;
    char extension[4];
    uint32_t fileType;
    uint32_t deviceHandle;
    uint32_t openResult;
    sFileMetaData metaData;
} BQ_FileHandle;

/* Runs inside the failing call. The texts are valid until it returns. */
typedef void (*BQ_ErrorCallback)(const char* function, BQ_ResultType result, const char* text, void* user);
/* Runs on a thread of the SDK, with the instrument's chip id and the value 1 (eDeviceAttached: "unknown" and 0). It
 * can't add or remove message handlers or reset everything: those calls give BQ_InvalidArgument there. */
typedef void (*BQ_DeviceMessageCallback)(BQ_DeviceMessage message, const char* text, unsigned int value, void* user);
typedef BQ_ResultType (*BQ_FandeckInformationCallback)(unsigned char* buffer, unsigned long* length, void* user);

#ifdef __cplusplus
extern "C" {
#endif

/* Finding and opening. One handle is open at a time, of the first (index 0) or the second instrument; counting closes
 * it. BQ_SetOption("Reset", "All") lets go of the instruments themselves. */
BQ_API int32_t BQ_GetDeviceCount(void);
BQ_API BQ_ResultType BQ_OpenDevice(int32_t index, BQ_deviceHandleType* deviceHandle);
BQ_API BQ_ResultType BQ_CloseDevice(BQ_deviceHandleType deviceHandle);

/* Options, with room for BQ_LONG_TEXT_SIZE bytes: "SDKVersion", "UsbConnections", "DeviceType", "SerialNumber",
 * "LastError", "LastErrorText", "LastErrorNumber", "PropertiesDump", "Reset".
 * Once an instrument's path is set as "KestrelDeviceIdentifier", no other one is opened in its place. */
BQ_API BQ_ResultType BQ_GetOption(const char* xKey, char* xValue);
BQ_API BQ_ResultType BQ_SetOption(const char* xKey, const char* xValue);

/* What the instrument says, with room for BQ_TEXT_SIZE bytes: "SerialNumber", "ChipId", "FirmwareVersion",
 * "BootloaderVersion", "GetNbrOfEntries", "GetBufferSize". Its path, "KestrelDeviceIdentifier", needs
 * BQ_LONG_TEXT_SIZE. */
BQ_API BQ_ResultType BQ_GetInfo(BQ_deviceHandleType deviceHandle, const char* xKey, char* xValue);

/* Handlers. Removing null removes all. The instrument reports nothing until its interrupt is enabled. */
BQ_API BQ_ResultType BQ_AddErrorHandler(BQ_ErrorCallback xCallback, void* user);
BQ_API BQ_ResultType BQ_RemoveErrorHandler(BQ_ErrorCallback xCallback);
BQ_API BQ_ResultType BQ_AddDeviceMessageHandler(BQ_DeviceMessageCallback xCallback, void* user);
BQ_API BQ_ResultType BQ_RemoveDeviceMessageHandler(BQ_DeviceMessageCallback xCallback);
BQ_API BQ_ResultType BQ_EnableDeviceInterrupt(BQ_deviceHandleType deviceHandle, bool xEnable);

/* Measuring. The results can be read after eMeasurementComplete. */
BQ_API BQ_ResultType BQ_CalibrateDevice(BQ_deviceHandleType deviceHandle);
BQ_API BQ_ResultType BQ_GetCalibrationStatus(BQ_deviceHandleType deviceHandle, uint8_t* calibrated);
BQ_API BQ_ResultType BQ_GetTimeToCalibrate(BQ_deviceHandleType deviceHandle, int32_t* time);
BQ_API BQ_ResultType BQ_TriggerMeasurement(BQ_deviceHandleType deviceHandle, BQ_ApertureType aperture);
BQ_API BQ_ResultType BQ_GetLab(BQ_deviceHandleType deviceHandle, float* xLabA, float* xLabD65,
                               BQ_ApertureType* aperture);
BQ_API BQ_ResultType BQ_GetMultiColorData(BQ_deviceHandleType deviceHandle, uint32_t* count,
                                          BQ_MultiColorEntry* entries);

/* Stored records, from index 0 to "GetNbrOfEntries" less one. */
BQ_API BQ_ResultType BQ_GetRecordData(BQ_deviceHandleType deviceHandle, uint32_t xIndex, BQ_RecordData* record);
BQ_API BQ_ResultType BQ_DeleteRecordData(BQ_deviceHandleType deviceHandle, uint32_t index, bool all, uint16_t* value);

/* Settings and screen */
BQ_API BQ_ResultType BQ_SetAperture(BQ_deviceHandleType deviceHandle, BQ_ApertureType aperture);
BQ_API BQ_ResultType BQ_GetAperture(BQ_deviceHandleType deviceHandle, BQ_ApertureType* aperture);
BQ_API BQ_ResultType BQ_SetDeltaE(BQ_deviceHandleType deviceHandle, BQ_DeltaESettings settings);
BQ_API BQ_ResultType BQ_GetDeltaE(BQ_deviceHandleType deviceHandle, BQ_DeltaESettings* settings);
BQ_API BQ_ResultType BQ_SetClock(BQ_deviceHandleType deviceHandle, BQ_Clock clock);
BQ_API BQ_ResultType BQ_GetClock(BQ_deviceHandleType deviceHandle, BQ_Clock* clock);
BQ_API BQ_ResultType BQ_SetLanguage(BQ_deviceHandleType deviceHandle, uint16_t index);
BQ_API BQ_ResultType BQ_GetLanguages(BQ_deviceHandleType deviceHandle, uint16_t* count, BQ_LanguageEntry* entries);
BQ_API BQ_ResultType BQ_EnableRefresh(BQ_deviceHandleType deviceHandle, bool status);
BQ_API BQ_ResultType BQ_DisplayImage(BQ_deviceHandleType deviceHandle, const void* image); /* BQ_SCREEN_IMAGE_SIZE */
BQ_API BQ_ResultType BQ_EnablePreview(BQ_deviceHandleType deviceHandle, bool status);
BQ_API BQ_ResultType BQ_GetPreview(BQ_deviceHandleType deviceHandle, void* preview); /* BQ_PREVIEW_SIZE */

/* The instrument itself. BQ_Reboot waits until it is back, for half a minute at most. */
BQ_API BQ_ResultType BQ_SetDeviceMode(BQ_deviceHandleType deviceHandle, BQ_DeviceMode mode);
BQ_API BQ_ResultType BQ_GetDeviceMode(BQ_deviceHandleType deviceHandle, BQ_DeviceMode* mode);
BQ_API BQ_ResultType BQ_Reboot(BQ_deviceHandleType deviceHandle);
BQ_API BQ_ResultType BQ_GetBatteryState(BQ_deviceHandleType deviceHandle, BQ_BatteryState* state);
BQ_API BQ_ResultType BQ_GetDiskSpace(BQ_deviceHandleType deviceHandle, BQ_DiskSpace* space);

/* Files, one at a time, in chunks of *bufSize bytes. Reading ends with a chunk of 0 bytes. A file is written only when
 * BQ_FileClose says so: after a chunk that failed and wasn't repeated, it gives that chunk's code. Writing through the
 * boot loader leaves the instrument there until BQ_Reboot. */
BQ_API BQ_ResultType BQ_FileOpen(BQ_deviceHandleType devHandle, const char* xName, BQ_FileMode fmode, uint32_t* bufSize,
                                 BQ_FileHandle* handle);
BQ_API BQ_ResultType BQ_FileRead(BQ_FileHandle* handle, void* buffer, uint32_t* xBytes);
BQ_API BQ_ResultType BQ_FileWrite(BQ_FileHandle* handle, const void* data, uint32_t* xBytes);
BQ_API BQ_ResultType BQ_FileClose(BQ_FileHandle* handle);
BQ_API BQ_ResultType BQ_DeleteCSVFile(BQ_deviceHandleType devHandle, const char* xCSVFile);
/* Lists the instrument's files. Without a count it cleans the instrument's version file instead. */
BQ_API BQ_ResultType BQ_GetVersionInfo(BQ_deviceHandleType deviceHandle, uint32_t* count, sFileMetaData* records);

/* Fandecks, named by their DeviceFileID */
BQ_API BQ_ResultType BQ_GetPreferredFandeck(BQ_deviceHandleType deviceHandle, char* name); /* BQ_TEXT_SIZE */
BQ_API BQ_ResultType BQ_GetSelectedFandeck(BQ_deviceHandleType deviceHandle, uint32_t* count, SelectedFandeck* records);
BQ_API BQ_ResultType BQ_SetPreferredFandeck(BQ_deviceHandleType deviceHandle, const char* xFandeck);
BQ_API BQ_ResultType BQ_EnableFandeck(BQ_deviceHandleType deviceHandle, const char* xFandeck, bool xStatus);
BQ_API BQ_ResultType BQ_DeleteFandeck(BQ_deviceHandleType deviceHandle, const char* xFandeck, const char* fileID);

#ifdef __cplusplus
}

// These two have C++ linkage. The second does nothing; programs link it all the same.
BQ_API BQ_ResultType BQ_IsConnected();
BQ_API BQ_ResultType BQ_ReadFandeckInformation(BQ_deviceHandleType deviceHandle, BQ_FandeckInformationCallback callback,
                                               void* user);
#endif

#endif

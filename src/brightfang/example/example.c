/* Calibrates the first instrument, measures, and moves files both ways. */
#define _POSIX_C_SOURCE 200809L

#include <brightfang/brightfang.h>

#include <semaphore.h>
#include <stdio.h>
#include <stdlib.h>
#include <time.h>

/* The call's own text goes along, so that the error output names what failed. */
#define CHECK(call) check(#call, call)

static void check(const char* call, BQ_ResultType result) {
    char text[BQ_LONG_TEXT_SIZE] = "";
    if (result == BQ_Success)
        return;
    BQ_GetOption("LastErrorText", text);
    fprintf(stderr, "%s: %d %s\n", call, result, text);
    exit(1);
}

static sem_t measured;

/* On a thread of the SDK: only pass the news on. */
static void onMessage(BQ_DeviceMessage message, const char* chipId, unsigned value, void* user) {
    (void)chipId, (void)value, (void)user;
    if (message == eMeasurementComplete)
        sem_post(&measured);
}

static void measure(BQ_deviceHandleType device) {
    static BQ_MultiColorEntry matches[BQ_MOST_MULTI_COLORS];
    /* sem_timedwait wants a point in time on the real-time clock, not a duration: here 60 seconds
       from now. */
    const struct timespec deadline = {time(NULL) + 60, 0};
    float underA[3], underD65[3];
    BQ_ApertureType aperture;
    uint32_t count;

    CHECK(BQ_CalibrateDevice(device));
    /* The result is not ready when this returns. onMessage posts the semaphore on the SDK's thread
       once the measurement is complete. */
    CHECK(BQ_TriggerMeasurement(device, BQ_ApertureAuto));
    /* It returns 0 when the semaphore was posted and -1 after the deadline, so check can judge it
       like a call of the SDK. */
    CHECK(sem_timedwait(&measured, &deadline));
    CHECK(BQ_GetLab(device, underA, underD65, &aperture));
    printf("L* %.0f, a* %.0f, b* %.0f\n", underD65[0], underD65[1], underD65[2]);
    CHECK(BQ_GetMultiColorData(device, &count, matches));
    if (count > 0)
        printf("nearest: %s in %s\n", matches[0].ColorId, matches[0].DeviceFileID);
}

static void printRecords(BQ_deviceHandleType device) {
    static BQ_RecordData record;
    char count[BQ_TEXT_SIZE];

    CHECK(BQ_GetInfo(device, "GetNbrOfEntries", count));
    /* The count arrives as text; records are numbered from 0 to count - 1. */
    for (int i = 0; i < atoi(count); ++i) {
        CHECK(BQ_GetRecordData(device, i, &record));
        printf("record %d: %s\n", i, record.ColorId);
    }
}

static void upload(BQ_deviceHandleType device, const char* name, const char* bytes, uint32_t left) {
    /* The fields that aren't named start at zero, among them total, which serves as the offset
       below. */
    BQ_FileHandle file = {.metaData = {.Description = "From the example"}};
    uint32_t chunk;

    CHECK(BQ_FileOpen(device, name, BQ_FileModeWrite, &chunk, &file));
    while (left > 0) {
        /* The last piece may be shorter: with a chunk of 4096, 10000 bytes go as 4096, 4096 and
           1808. */
        uint32_t count = left < chunk ? left : chunk;
        CHECK(BQ_FileWrite(&file, bytes + file.total, &count));
        /* The count is passed by address, and what it holds after the call is taken off the rest. */
        left -= count;
    }
    CHECK(BQ_FileClose(&file));
    printf("%s: %u bytes written\n", name, file.total);
}

static void download(BQ_deviceHandleType device, const char* name) {
    BQ_FileHandle file = {0};
    uint32_t chunk, count;

    CHECK(BQ_FileOpen(device, name, BQ_FileModeRead, &chunk, &file));
    char* buffer = malloc(chunk);
    do {
        /* Each read overwrites count with the number of bytes it got, so the full buffer size has
           to be set again every time. A count of 0 marks the end of the file. */
        count = chunk;
        CHECK(BQ_FileRead(&file, buffer, &count));
        fwrite(buffer, 1, count, stdout);
    } while (count > 0);
    free(buffer);
    CHECK(BQ_FileClose(&file));
}

int main(void) {
    const BQ_DeltaESettings matching = {1.5f, 0, 2, 1, 1};
    static const char silence[10000];
    BQ_deviceHandleType device;

    /* The semaphore has to exist before onMessage can be called. */
    sem_init(&measured, 0, 0);
    printf("%d attached\n", BQ_GetDeviceCount());
    CHECK(BQ_OpenDevice(0, &device));
    CHECK(BQ_EnableDeviceInterrupt(device, true));
    /* The handler is added before measure, which would otherwise wait in vain for the semaphore. */
    CHECK(BQ_AddDeviceMessageHandler(onMessage, NULL));

    CHECK(BQ_SetDeltaE(device, matching));
    measure(device);
    printRecords(device);
    upload(device, "StartSound.wav", silence, sizeof silence);
    download(device, "MeasurementRecorder.csv");

    CHECK(BQ_EnableDeviceInterrupt(device, false));
    CHECK(BQ_SetOption("Reset", "All"));
    CHECK(BQ_CloseDevice(device));
    return 0;
}

/* One bridge, at index 0, which reads back what was written to address 0x6E. */
#include <string.h>

static unsigned char kept[256];

int AvailableDevices(void) {
    return 1;
}

int OpenDevice(int index) {
    return index == 0 ? 17 : 0;
}

int CloseDevice(int handle) {
    return handle == 17;
}

int WriteI2C(unsigned char address, unsigned char* bytes, unsigned short count) {
    memcpy(kept, bytes, count % sizeof kept);
    return address == 0x6E;
}

int ReadI2C(unsigned char address, unsigned char* bytes, unsigned char count) {
    memcpy(bytes, kept, count);
    return address == 0x6E;
}

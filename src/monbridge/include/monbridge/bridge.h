#pragma once

#include <calibrator/genericcalibrator.h>

#include <array>
#include <cstdio>
#include <vector>

#define MONBRIDGE_EXPORT __attribute__((visibility("default")))

struct YK_EIZO_MONITOR {
    struct EM_Monitor* device = nullptr;
    unsigned displayId = 0;
    std::array<unsigned char, 32> product{}; // kept, not interpreted
    int left = 0, right = -1, top = 0, bottom = -1;
};

struct YK_EIZO_SETTINGS {
    using Gains = std::array<int, 3>;
    using Tables = std::array<std::array<unsigned short, 256>, 3>;

    bool operator==(const YK_EIZO_SETTINGS&) const = default;

    int colorMode = -1;
    bool gainsValid = false;
    Gains gains{};
    bool brightnessValid = false;
    int brightness = 0;
    bool tablesValid = false;
    Tables tables{};
};

// The monitors of one maker, driven through that maker's control library. One thread at a time. What a failed
// operation had written stays on the monitor; only PreCalibrate puts it back.
class MONBRIDGE_EXPORT Ckfr_EizoIF_base {
public:
    enum Error : unsigned {
        NotSettled = 1,
        TooBright = 2, // the target, for this monitor
        TooDark = 4,
        LuminanceMissed = 8,
        NoDisplayId = 16,
        NoProduct = 32,
        WhiteMissed = 0x200,
        GainsStuck = 0x1000,
    };

    bool EizoIF_Init(); // true when there is a monitor
    bool EizoIF_CleanUp();
    bool GetDisplayArray();
    short GetNumberOfDisplays() const { return short(_monitors.size()); }
    short GetCurrentDisplay() const { return _current; }
    short GetDisplayIndex(short* index, int x, int y); // makes the monitor at that point the current one; or -1
    unsigned GetError() const { return _error; }

    bool SaveSettings(short index, YK_EIZO_SETTINGS* settings);
    bool RestoreSettings(short index, const YK_EIZO_SETTINGS* settings);
    bool CommitSettings(short index);
    // Tables of 256 entries. Those that end above the monitor's range are scaled down together.
    bool GetInternalLUTs(short index, unsigned short* red, unsigned short* green, unsigned short* blue);
    bool SetInternalLUTs(short index, const unsigned short* red, const unsigned short* green,
                         const unsigned short* blue);
    bool SetInternalLUTsLinear(short index);
    bool GetRGBGains(short index);
    bool SetRGBGains(short index);
    bool SetSaturationContrast(short) { return true; }

    // Luminance in cd/m2. One that is not above 0 is left alone, and so is such a white. Commits nothing. The
    // calibrator stays in use for the three operations below, which fail without one.
    bool PreCalibrate(CGenericCalibrator* calibrator, short index, double luminance, double x, double y);
    bool SetLuminance(short index, double luminance);
    bool SetColorTemperature(short index, double x, double y);
    bool MeasureAndSettle(dYxy* colour, double tolerance);

    virtual void GetDisplayCoordinates() = 0;
    virtual int GetEizoDisplayID(YK_EIZO_MONITOR* monitor) = 0;
    virtual void MilliSecSleep(int milliseconds) = 0;
    virtual std::FILE* OpenLogFile(const char* name) = 0; // null when it can't be written

protected:
    ~Ckfr_EizoIF_base() = default;

    std::vector<YK_EIZO_MONITOR> _monitors;

private:
    static constexpr int pause = 100; // ms that a monitor takes to follow

    EM_Monitor* device(short index) const; // null for one that is not listed
    bool fail(Error error);
    dYxy settled(double tolerance);

    bool _opened = false;
    short _current = -1;
    unsigned _error = 0;
    CGenericCalibrator* _calibrator = nullptr;
    YK_EIZO_SETTINGS::Gains _gains{}, _targetGains{};
    int _maximumGain = 0;
};

// The bridge on the desktop's window system. A display identifier is the number of a screen.
class MONBRIDGE_EXPORT Ckfr_EizoIF_mac : public Ckfr_EizoIF_base {
public:
    static Ckfr_EizoIF_mac* m_instance; // the application's, made by its first user

    void GetDisplayCoordinates() override;
    int GetEizoDisplayID(YK_EIZO_MONITOR* monitor) override;
    void MilliSecSleep(int milliseconds) override;
    std::FILE* OpenLogFile(const char* name) override;
};

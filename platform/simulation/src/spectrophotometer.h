#pragma once

#include "emission.h"
#include "reflection.h"

namespace simulation {

// The hand-held spectrophotometer. It measures light and paper, in spots by command or button, in rows by button only.
// Somebody has to draw it over the chart: by default that happens by itself, guided by the signs that the page gives
// with the indicator light and the scanning direction.
class Spectrophotometer final : public Instrument {
public:
    Spectrophotometer(const InstrumentSettings& settings, Scene& scene, Host& host);
    bool measuresUncalibrated() const override { return true; } // light needs another calibration than paper

private:
    bool handle(const Command& command, const Reply& reply) override;
    bool act(const std::string& action, const std::vector<std::string>& arguments) override;
    void modeTaken() override;

    void calibrate(const Command& command, const Reply& reply);
    void calibrateBlack(const Command& command, const Reply& reply);
    void clearCalibration(const Command& command, const Reply& reply);
    void setAttribute(const Command& command, const Reply& reply);
    void measure(const Command& command, const Reply& reply);

    bool scanning() const { return record_.mode.starts_with("Scanning"); }
    bool onPaper() const { return record_.mode.find("Reflectance") != std::string::npos; }
    bool dual() const { return record_.mode.ends_with("Dual"); }
    bool backward() const { return scanning() && dual() && record_.text("ScanningDirection") == "2"; }
    bool calibrated() const;
    void forgetCalibration();

    // How the instrument is moved for one reading.
    struct Stroke {
        Place place;
        bool rightToLeft = false;
        int extra = 0, dropped = 0; // readings before the row, readings missing at its end
    };
    void press(const Stroke& stroke);
    void moveTo(const Stroke& stroke);
    Answer read(const Command& command);
    std::vector<Reading> readPaper(const Sheet& sheet);
    std::vector<std::string> lamps() const;

    // Where the chart is continued.
    std::optional<Place> next();
    void beginChart();
    void judge(bool accepted); // the page's sign for the last reading
    void pressSoon();

    ScreenView view_;
    PaperReader paper_;
    bool layOnTile_ = false;
    Stroke stroke_;
    bool begun_ = false;   // stroke_ was the last reading of this chart
    bool advance_ = false; // and is done with
    int plans_ = 0;        // only the newest plan to press is carried out
};

} // namespace simulation

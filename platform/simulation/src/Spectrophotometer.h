#pragma once

#include "Emission.h"
#include "Reflection.h"

namespace simulation {

// The hand-held spectrophotometer. It measures light and paper, in spots by command or button, in rows by button only.
// Somebody has to draw it over the chart: by default that happens by itself, wherever the page asks for it. Where
// nobody sees the page, the signs are a guide that it gives with the indicator light and the scanning direction.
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

    bool scanning() const { return _record.mode.starts_with("Scanning"); }
    bool onPaper() const { return _record.mode.find("Reflectance") != std::string::npos; }
    bool dual() const { return _record.mode.ends_with("Dual"); }
    bool backward() const { return scanning() && dual() && _record.text("ScanningDirection") == "2"; }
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
    Reading readSpot(const Sheet& sheet, const Place& spot, const std::vector<std::string>& lamps);
    std::vector<std::string> lamps() const;

    // Where the chart is continued.
    std::optional<Place> next();
    Place selected(); // also when nobody waits for it
    void beginChart();
    void judge(bool accepted); // the page's sign for the last reading
    void pressSoon(int paces = 1, bool again = false);
    bool waitsForPage(); // to hear of the last reading

    ScreenView _view;
    PaperReader _paper;
    bool _layOnTile = false;
    Stroke _stroke;
    Place _firstPlace;                   // of a row that is drawn twice: where the first stroke went
    std::shared_ptr<const Sheet> _sheet; // that it went over
    bool _begun = false;                 // _stroke was the last reading of this chart
    bool _advance = false;               // and is done with
    int _pacesToWait = 0;                // for the page's sign about it
    int _plans = 0;                      // only the newest plan to press is carried out
};

} // namespace simulation

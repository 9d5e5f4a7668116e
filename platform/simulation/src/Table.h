#pragma once

#include "Reflection.h"

namespace simulation {

// The scanning table: its user shows it three corner patches, then its arm measures the chart row by row.
class Table final : public Instrument {
public:
    Table(const InstrumentSettings& settings, Scene& scene, Host& host);

private:
    bool handle(const Command& command, const Reply& reply) override;
    bool act(const std::string& action, const std::vector<std::string>& arguments) override;

    void calibrate(const Command& command, const Reply& reply);
    void setAttribute(const Command& command, const Reply& reply);
    void moveArm(const Command& command, const Reply& reply);
    void tellOption(const Command& command, const Reply& reply);
    void measure(const Command& command, const Reply& reply);
    void cancel(const Command& command, const Reply& reply);

    void scan(int row, int lastRow, const Reply& reply);
    std::vector<Reading> readRow(const Sheet& sheet, int row);
    std::shared_ptr<const Sheet> printedSheet();
    Reading position() const;
    void pressCorner(int corner, double dx, double dy);
    void showCorners(int next, int round);

    PaperReader _paper;
    std::shared_ptr<const Sheet> _sheet; // the chart whose page lies there
    int _page = 1;
    int _scans = 0;        // counts scans, so that a cancelled one ends
    int _rounds = 0;       // how often somebody began to show the corners
    double _x = 0, _y = 0; // of the arm, mm
};

} // namespace simulation

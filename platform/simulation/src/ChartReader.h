#pragma once

#include "Reflection.h"

namespace simulation {

// The automatic chart reader: it draws a sheet in, finds out what it is, and reads two rows at a time.
class ChartReader final : public Instrument {
public:
    ChartReader(const InstrumentSettings& settings, Scene& scene, Host& host);

private:
    bool handle(const Command& command, const Reply& reply) override;
    bool act(const std::string& action, const std::vector<std::string>& arguments) override;

    void setAttributes(const Command& command, const Reply& reply);
    void prescan(const Command& command, const Reply& reply);
    void measure(const Command& command, const Reply& reply);
    void cancel(const Command& command, const Reply& reply);

    std::shared_ptr<const Sheet> insertedSheet();
    void readBarCode(const Sheet& sheet);
    void scan(const std::vector<std::string>& passes, int row, const Reply& reply);
    std::vector<Reading> readRows(const Sheet& sheet, int row, const std::string& lamp);
    void insert(int page);
    int nextPage();
    void eject(int next); // what the operator then puts in

    std::vector<std::string> _lamps; // it can read under
    PaperReader _paper;
    std::shared_ptr<const Sheet> _sheet; // the chart whose page is in
    int _page = 1;
    int _scans = 0; // counts scans, so that a cancelled one ends
};

} // namespace simulation

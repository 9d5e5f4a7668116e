#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// What a monitor says about itself. Empty and 0 where it says nothing.
struct Edid {
    std::string manufacturer; // three letters
    std::string name;
    std::string serialNumber;
    std::uint16_t manufacturerCode = 0, product = 0;
    std::uint32_t serial = 0;
    int week = 0, year = 0; // of manufacture

    static Edid parse(std::string_view block);
};

#pragma once

#include <string>
#include <string_view>

// What a chart reader learns from a page: its number and the chart's name, in the few letters that the reader knows.
std::string barcodeText(int page, std::string_view chartName);

// Code 128, set B, of printable ASCII: the widths of bars and gaps in turn, as digits that count modules.
std::string code128(std::string_view text);

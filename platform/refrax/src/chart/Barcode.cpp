/*
 * Turns a page number and a chart name into barcode text, and such text into the widths of a Code
 * 128 symbol. barcodeText replaces what has no place in the barcode, so its result can go straight
 * to code128. Neither keeps any state.
 */
#include "chart/Barcode.h"

namespace {

// ISO/IEC 15417, by symbol value.
// clang-format off
constexpr std::string_view symbols[] = {
    "212222", "222122", "222221", "121223", "121322", "131222", "122213", "122312", "132212", "221213",
    "221312", "231212", "112232", "122132", "122231", "113222", "123122", "123221", "223211", "221132",
    "221231", "213212", "223112", "312131", "311222", "321122", "321221", "312212", "322112", "322211",
    "212123", "212321", "232121", "111323", "131123", "131321", "112313", "132113", "132311", "211313",
    "231113", "231311", "112133", "112331", "132131", "113123", "113321", "133121", "313121", "211331",
    "231131", "213113", "213311", "213131", "311123", "311321", "331121", "312113", "312311", "332111",
    "314111", "221411", "431111", "111224", "111422", "121124", "121421", "141122", "141221", "112214",
    "112412", "122114", "122411", "142112", "142211", "241211", "221114", "413111", "241112", "134111",
    "111242", "121142", "121241", "114212", "124112", "124211", "411212", "421112", "421211", "212141",
    "214121", "412121", "111143", "111341", "131141", "114113", "114311", "411113", "411311", "113141",
    "114131", "311141", "411131",
};
// clang-format on
constexpr std::string_view startB = "211214", stop = "2331112";
constexpr std::size_t valueOfStartB = 104;

} // namespace

std::string barcodeText(int page, std::string_view chartName) {
    std::string text = std::to_string(page) + ' ';
    for (const char byte : chartName) {
        const char raised = byte >= 'a' && byte <= 'z' ? char(byte - 'a' + 'A') : byte;
        const bool known = (raised >= 'A' && raised <= 'Z') || (raised >= '0' && raised <= '9') || raised == ' ' ||
                           raised == '-' || raised == '.';
        text += known ? raised : '*';
    }
    return text;
}

std::string code128(std::string_view text) {
    std::string widths(startB);
    std::size_t checksum = valueOfStartB;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // The table begins at the space, so '1' is 17 and 'A' is 33. The index is not checked:
        // callers have to keep to printable ASCII.
        const std::size_t value = std::size_t(text[i] - ' ');
        widths += symbols[value];
        checksum += (i + 1) * value;
    }
    // For "1 A" the sum is 104 + 1 * 17 + 2 * 0 + 3 * 33 = 220, and 220 % 103 = 14 picks 122231 as
    // the check symbol.
    return widths.append(symbols[checksum % std::size(symbols)]).append(stop);
}

/*
 * Turns UTF-8 text into polylines scaled so that a capital is one unit high, set from left to
 * right along the base line. The bytes are decoded into character codes, each code is looked up as
 * a string of digit pairs, and the pairs become points while a pen position moves on by the width
 * of each letter. The glyph table is indexed by character code, so its order and length have to
 * follow ASCII.
 */
#include "chart/StrokeFont.h"

#include <algorithm>

namespace {

// A glyph is lines, parted by blanks; a line is points of two digits, x and y. The base line is y = 2, small letters
// reach to 6 and capitals to 8.
constexpr double baseLine = 2, capitalHeight = 6, letterGap = 1.6, blankWidth = 2;

// From the blank to the tilde.
// clang-format off
constexpr std::string_view glyphs[] = {
    "", "0804 0202", "0806 2826", "1812 3832 0646 0444", "473818070615354443321203 2921", "0248 0818170708 3343423233",
    "4216172837360403122244", "0806", "19070311", "09171301", "2723 0644 0446", "2723 0545", "131201",
    "0535", "0202", "0238",
    "120307183847433212", "072822", "07183847460242", "07183847463525 354443321203", "32380444",
    "480805354443321203", "38180703123243443505", "084812", "15060718384746351504031232434435", "12324347381807061545",
    "0606 0303", "1616 131201", "470543", "0646 0444", "074503", "07183847462524 2222",
    "34361614344447381807031242",
    "022842 1434", "02083847463505 3544433202", "4738180703123243", "02083847433202", "48080242 0535", "480802 0535",
    "47381807031232434525", "0802 4842 0545", "0802", "3833221203", "0802 4804 1542", "080242", "0208244842",
    "02084248", "120307183847433212", "02083847463505", "120307183847433212 2441", "02083847463505 2542",
    "473818070615354443321203", "0848 2822", "080312324348", "082248", "0812263248", "0842 4802", "082548 2522",
    "08480242",
    "29090121", "0832", "09292101", "062846", "0141", "0817",
    "16364542 441403123243", "0802 0516364543321203", "4536160503123243", "4842 4536160503123243",
    "04444536160503123242", "38281712 0636", "4641301001 4536160503123243", "0802 0516364542", "0602 0808",
    "161100 1818", "0802 3603 1432", "080312", "0602 05162522 25364542", "0602 0516364542", "120305163645433212",
    "0600 0516364543321203", "4640 4536160503123243", "0602 051636", "45361605143443321203", "18132232 0636",
    "0603123243 4642", "062246", "0612253246", "0642 4602", "0622 461000", "06460242",
    "29181605141221", "0901", "09181625141201", "05163445",
};
// clang-format on
static_assert(std::size(glyphs) == '~' - ' ' + 1);

constexpr char32_t copyrightSign = 0xA9, firstAccented = 0xC0;
constexpr std::string_view copyrightGlyph = "220406284866644222 46262444";
// Indexed by the code minus 0xC0, in Latin-1 order: 0xE9 gives entry 41, an e. The length of the
// string also sets where the range ends.
constexpr std::string_view withoutAccents = "AAAAAAACEEEEIIIIDNOOOOOxOUUUUYPsaaaaaaaceeeeiiiidnooooo/ouuuuypy";

std::string_view glyphOf(char32_t letter) {
    if (letter == copyrightSign)
        return copyrightGlyph;
    if (letter >= firstAccented && letter < firstAccented + withoutAccents.size())
        letter = withoutAccents[letter - firstAccented];
    // Control characters take the empty glyph of the blank; what lies beyond the tilde and has no
    // replacement above takes the question mark.
    return glyphs[letter < ' ' ? 0 : (letter <= '~' ? letter : '?') - ' '];
}

std::u32string lettersOf(std::string_view utf8) {
    std::u32string letters;
    for (const unsigned char byte : utf8) {
        // A continuation byte adds six bits to the letter begun before it: C3 A9 gives 3, then 3
        // << 6 | 0x29 = 0xE9. The text is taken to be well-formed UTF-8.
        if ((byte & 0xC0) == 0x80 && !letters.empty())
            letters.back() = letters.back() << 6 | (byte & 0x3F);
        else
            letters += byte < 0x80 ? byte : byte & (byte < 0xE0 ? 0x1F : 0x0F);
    }
    return letters;
}

} // namespace

Lettering letteringOf(std::string_view utf8) {
    Lettering text;
    double pen = 0;
    for (const char32_t letter : lettersOf(utf8)) {
        const std::string_view glyph = glyphOf(letter);
        double width = glyph.empty() ? blankWidth : 0;
        for (std::size_t i = 0; i < glyph.size(); i += 2) {
            // The first pair opens a line too, so lines.back() below exists. An empty glyph adds
            // no line.
            if (i == 0 || glyph[i] == ' ')
                text.lines.emplace_back();
            // Steps over the blank, so that i stands on an x digit again and the loop can go on in
            // twos.
            i += glyph[i] == ' ';
            const double x = glyph[i] - '0', y = glyph[i + 1] - '0';
            text.lines.back().push_back({(pen + x) / capitalHeight, (baseLine - y) / capitalHeight});
            width = std::max(width, x);
        }
        // Taken before the gap is added, so no gap trails the last letter: for "HI" it is (4 + 1.6
        // + 0) / 6.
        text.width = (pen + width) / capitalHeight;
        pen += width + letterGap;
    }
    return text;
}

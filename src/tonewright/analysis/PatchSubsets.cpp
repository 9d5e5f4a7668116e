/*
 * Builds the predicates that decide which rows of a comparison count for a statistic. Each
 * function returns a closure that holds its own data, so a filter stays usable after the call that
 * made it. indexMask() goes by the row number alone; the others ignore the row and look at the ink
 * target of the patch, either in a list of targets or by a rule on the four inks.
 */
#include "analysis/PatchSubsets.h"

#include "records/ControlWedges.h"

#include <algorithm>
#include <cmath>

using YKCT::Cmyk;

namespace {

// By their numbers in ISO 12642-2.
constexpr size_t OuterGamutPatches[] = {
    1,    2,    3,    4,    5,    7,    9,    10,   11,   12,   14,   16,   18,   19,   20,   21,   23,   25,   27,
    28,   37,   38,   39,   41,   43,   45,   55,   56,   57,   59,   61,   63,   73,   74,   75,   77,   79,   81,
    82,   83,   84,   86,   88,   90,   91,   100,  118,  136,  154,  163,  164,  165,  167,  169,  171,  172,  181,
    199,  217,  235,  244,  325,  326,  327,  329,  331,  333,  334,  343,  361,  379,  397,  487,  488,  489,  491,
    493,  495,  496,  505,  523,  541,  559,  649,  650,  651,  653,  655,  657,  658,  667,  685,  703,  721,  735,
    741,  747,  753,  759,  760,  761,  762,  763,  764,  765,  771,  796,  807,  832,  843,  868,  879,  904,  910,
    911,  912,  913,  914,  915,  916,  922,  928,  934,  940,  950,  955,  960,  965,  966,  967,  968,  969,  970,
    975,  991,  1000, 1016, 1025, 1041, 1046, 1047, 1048, 1049, 1050, 1051, 1056, 1061, 1066, 1075, 1080, 1085, 1090,
    1091, 1092, 1093, 1094, 1095, 1100, 1116, 1125, 1141, 1150, 1166, 1171, 1172, 1173, 1174, 1175, 1176, 1181, 1186,
    1191, 1199, 1203, 1207, 1208, 1209, 1210, 1211, 1215, 1224, 1231, 1240, 1244, 1245, 1246, 1247, 1248, 1252, 1256,
    1262, 1266, 1268, 1278, 1280, 1284, 1290, 1292, 1295, 1296, 1299, 1301, 1303, 1305, 1310, 1312, 1315, 1316, 1319,
    1321, 1323, 1325, 1330, 1332, 1335, 1336, 1339, 1341, 1343, 1345, 1405, 1406, 1407, 1408, 1409, 1410};

} // namespace

namespace PatchSubsets {

PatchFilter indexMask(const QSet<int>& excludedRows) {
    return [excludedRows](int row, const YKCT::Patch&) { return !excludedRows.contains(row); };
}

PatchFilter targetSet(const std::vector<Cmyk>& targets) {
    // The index is built once and lives in the closure, so a test of a patch is only a lookup. A
    // negative position means that no target matches.
    return
        [index = YKCT::CmykTargetIndex(targets)](int, const YKCT::Patch& patch) { return index.indexOf(patch) >= 0; };
}

PatchFilter iso12642() {
    return targetSet(ControlWedges::iso12642Colors());
}

PatchFilter outerGamut() {
    const std::vector<Cmyk> all = ControlWedges::iso12642Colors();
    std::vector<Cmyk> outer;
    // The numbers count from 1 and the vector from 0. A number beyond the end of the list is
    // passed over, so a shorter list gives a smaller set instead of a read out of range.
    for (const size_t number : OuterGamutPatches)
        if (number <= all.size())
            outer.push_back(all[number - 1]);
    return targetSet(outer);
}

PatchFilter grays() {
    return [](int, const YKCT::Patch& patch) {
        const auto inks = YKCT::cmykTarget(patch);
        if (!inks)
            return false;
        const auto [c, m, y, k] = *inks;
        const auto same = [](double a, double b) { return std::abs(a - b) < YKCT::CmykTargetIndex::Tolerance; };
        // 50/50/50/50 passes by the first alternative and 0/0/0/40 by the second. 50/50/50/0 fails
        // both, and so does solid black, 0/0/0/100.
        return same(c, m) && same(m, y) && (same(y, k) || (same(y, 0) && k < 100));
    };
}

PatchFilter coloredGrays() {
    return [](int, const YKCT::Patch& patch) {
        const auto inks = YKCT::cmykTarget(patch);
        if (!inks)
            return false;
        constexpr double same = YKCT::CmykTargetIndex::Tolerance;
        const auto [c, m, y, k] = *inks;
        // The lower bound for magenta changes at cyan 37.5: below it 0.6 * c is the larger, above
        // it c - 15. For 60/52/52/0 the bound is 45, so 52 passes. Requiring some magenta keeps
        // bare paper out.
        return k < same && m >= same && std::abs(m - y) < same && m < c + same && m > std::max(0.6 * c, c - 15) - same;
    };
}

} // namespace PatchSubsets

#!/usr/bin/env python3
"""Writes statistics.csv: every line of every quality standard under every formula, with none of the program's code.

The comparison is that of StatisticsTest.cpp: FOGRA51 and some more patches against a disturbed copy, with the published
CIEDE2000 pairs in the rows from 100 on."""
import csv
from math import atan2, cos, degrees, exp, hypot, radians, sin, sqrt
from pathlib import Path
from statistics import fmean, pstdev

here = Path(__file__).parent
table = lambda path: [list(map(float, row)) for row in list(csv.reader(open(here / "../.." / path)))[1:]]
hue = lambda a, b: degrees(atan2(b, a)) % 360
cosd = lambda angle: cos(radians(angle))


def parts(p, q):
    dC = hypot(*q[1:]) - hypot(*p[1:])
    dH = 2 * sqrt(hypot(*p[1:]) * hypot(*q[1:])) * sin(radians(hue(*q[1:]) - hue(*p[1:])) / 2)
    return q[0] - p[0], dC, abs(dH)


def cie76(p, q):
    return hypot(*parts(p, q))


def cmc(p, q):
    (dL, dC, dH), C, h = parts(p, q), hypot(*p[1:]), hue(*p[1:])
    SL = 0.511 if p[0] < 16 else 0.040975 * p[0] / (1 + 0.01765 * p[0])
    SC = 0.0638 * C / (1 + 0.0131 * C) + 0.638
    T = 0.56 + abs(0.2 * cosd(h + 168)) if 164 <= h <= 345 else 0.36 + abs(0.4 * cosd(h + 35))
    F = sqrt(C**4 / (C**4 + 1900))
    return hypot(dL / SL, dC / SC, dH / (SC * (F * T + 1 - F)))


def cie94(p, q):
    (dL, dC, dH), C = parts(p, q), hypot(*p[1:])
    return hypot(dL, dC / (1 + 0.045 * C), dH / (1 + 0.015 * C))


def ciede2000(p, q):
    weight = lambda C: sqrt(C**7 / (C**7 + 25**7))
    G = 1.5 - 0.5 * weight((hypot(*p[1:]) + hypot(*q[1:])) / 2)
    (C1, h1), (C2, h2) = ((hypot(G * a, b), hue(G * a, b)) for _, a, b in (p, q))
    dh = 0 if C1 * C2 == 0 else h2 - h1 - 360 * (h2 - h1 > 180) + 360 * (h2 - h1 < -180)
    h = h1 + h2 if C1 * C2 == 0 else (h1 + dh / 2) % 360
    L, C = (p[0] + q[0]) / 2 - 50, (C1 + C2) / 2
    T = 1 - 0.17 * cosd(h - 30) + 0.24 * cosd(2 * h) + 0.32 * cosd(3 * h + 6) - 0.2 * cosd(4 * h - 63)
    dL = (q[0] - p[0]) / (1 + 0.015 * L * L / sqrt(20 + L * L))
    dC = (C2 - C1) / (1 + 0.045 * C)
    dH = 2 * sqrt(C1 * C2) * sin(radians(dh / 2)) / (1 + 0.015 * C * T)
    return sqrt(dL**2 + dC**2 + dH**2 - 2 * weight(C) * sin(radians(60 * exp(-(((h - 275) / 25) ** 2)))) * dC * dH)


PAPER, SOLIDS = [(0, 0, 0, 0)], [(100, 0, 0, 0), (0, 100, 0, 0), (0, 0, 100, 0), (0, 0, 0, 100)]
GRAYS = [(8, 6, 6, 0), (15, 11, 11, 0), (23, 18, 17, 0), (32, 25, 25, 0), (60, 52, 52, 0), (100, 100, 100, 0)]
# All grays among the inks below that have as much yellow as magenta
COLORED = [(v, v, v, 0) for v in (3, 7, 10, 20, 30, 40, 55, 70, 85, 100)] + [
    (c, my, my, 0) for c, my in ((5, 3), (8, 6), (10, 6), (15, 11), (20, 12), (30, 20), (32, 25), (40, 27), (40, 30),
                                 (50, 40), (55, 40), (60, 45), (60, 52), (70, 55), (80, 65), (85, 70), (100, 85))]
fogra = table("refrax_printer/data/fogra51_cmyk_lab.csv")
ISO = [tuple(row[1:5]) for row in fogra]
OUTER = [ISO[int(number) - 1] for number in """
1 2 3 4 5 7 9 10 11 12 14 16 18 19 20 21 23 25 27 28 37 38 39 41 43 45 55 56 57 59 61 63 73 74 75 77 79 81 82 83 84
86 88 90 91 100 118 136 154 163 164 165 167 169 171 172 181 199 217 235 244 325 326 327 329 331 333 334 343 361 379
397 487 488 489 491 493 495 496 505 523 541 559 649 650 651 653 655 657 658 667 685 703 721 735 741 747 753 759 760
761 762 763 764 765 771 796 807 832 843 868 879 904 910 911 912 913 914 915 916 922 928 934 940 950 955 960 965 966
967 968 969 970 975 991 1000 1016 1025 1041 1046 1047 1048 1049 1050 1051 1056 1061 1066 1075 1080 1085 1090 1091
1092 1093 1094 1095 1100 1116 1125 1141 1150 1166 1171 1172 1173 1174 1175 1176 1181 1186 1191 1199 1203 1207 1208
1209 1210 1211 1215 1224 1231 1240 1244 1245 1246 1247 1248 1252 1256 1262 1266 1268 1278 1280 1284 1290 1292 1295
1296 1299 1301 1303 1305 1310 1312 1315 1316 1319 1321 1323 1325 1330 1332 1335 1336 1339 1341 1343 1345 1405 1406
1407 1408 1409 1410""".split()]

more = PAPER + SOLIDS + GRAYS
inks = ISO + [more[i % len(more)] for i in range(63)]
A = [row[5:8] for row in fogra] + [[20 + i, 30 - i, i - 20] for i in range(63)]
B = [[L + 1.5 * sin(i), a + 2 * sin(2.3 * i + 1), b + 2 * cos(1.7 * i)] for i, (L, a, b) in enumerate(A)]
for i, pair in enumerate(table("refrax_science/data/ciede2000_pairs.csv")):
    if i + 1 not in (10, 14):  # opposite hues: the last bit decides
        A[100 + i], B[100 + i] = pair[1:4], pair[4:7]

# Places that the Japan Color proof charts leave out: blanks, paper, gray, not of ISO 12642-2, primaries
LEFT_OUT = {
    13: ([52 + 54 * k for k in range(26)] + [1241, 1295, 1349, 1403, 1457, 1511, 1565, 1619, 1673],
         [215, 323, 431, 621], [831], [53 + 54 * k for k in range(22)], [863, 755, 647]),
    14: ([*range(1621, 1657), 1671, 1673, 1675, 1677, 1679], [1504, 1539, 1574, 1609], [666],
         [1617, 1618, 1619, 1620, *range(1657, 1671), 1672, 1674, 1676, 1678], [1663, 1665, 1667]),
}


def lines(wedge, E, H):
    def of(values, targets=None, without=()):
        return [v for i, v in enumerate(values) if i not in without and (targets is None or inks[i] in targets)]

    def rank(values, share):
        return sorted(values)[int(len(values) * share + 0.5)], int(len(values) * share + 0.5)

    mean, most, sigma = (lambda values, f=f: (f(values), len(values)) for f in (fmean, max, pstdev))
    low, high = [e for e in E if e < rank(E, 0.9)[0]], [e for e in E if e >= rank(E, 0.9)[0]]
    common = {1: mean(E), 6: mean(low), 7: mean(high), 8: most(E), 20: sigma(E)}
    shares = {13: rank(E, 0.9), 21: sigma(low), 22: sigma(high)}
    prints = {2: mean(of(E, PAPER)), 9: most(of(E, SOLIDS))}
    if wedge == -1:
        return common | shares
    if wedge in (0, 8):
        return common | shares | prints | {
            5: mean(of(E, OUTER)), 16: mean(of(H, COLORED)), 17: most(of(H, SOLIDS))}
    if wedge == 11:
        return common | prints
    G, P, Gr, N, Pr = LEFT_OUT[wedge]
    solids = lambda values: [mean(of(values, [solid], G + Pr)) for solid in SOLIDS[:3]]
    worst = lambda values: (max(solids(values))[0], sum(count for _, count in solids(values)))
    return {2: mean(of(E, PAPER, G + P)), 4: mean(of(E, ISO, G + N)), 10: worst(E), 11: most(of(E, ISO, G + N)),
            5: mean(of(E, OUTER, G + N + (P if wedge == 14 else []))), 12: rank(of(E, None, G + N), 0.95),
            18: worst(H), 19: most(of(H, GRAYS, G + Gr)), 20: sigma(of(E, None, G))}


with open(here / "statistics.csv", "w") as out:
    print("formula,wedge,statistic,value,count", file=out)
    for number, formula in enumerate((cie76, cmc, cie94, ciede2000), 1):
        E, H = list(map(formula, A, B)), [parts(p, q)[2] for p, q in zip(A, B)]
        for wedge in (-1, 0, 8, 11, 13, 14):
            for kind, (value, count) in sorted(lines(wedge, E, H).items()):
                print(f"{number},{wedge},{kind},{value:.7f},{count}", file=out)

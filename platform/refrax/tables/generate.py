#!/usr/bin/env python3
"""Turns the CSV files beside this script into the engine's source tables. Run it after changing one of them."""

import csv
import math
from pathlib import Path

HERE = Path(__file__).resolve().parent
ENGINE = HERE.parent

SPECTRUM = range(380, 731, 10)  # the samples of a reflectance
FINE = range(380, 781, 5)  # the steps in which light is summed up

# Illuminants by their engine code; the engine's short names are the columns' names.
LIGHTS = {"D50": 1, "D55": 2, "D65": 3, "D75": 4, "A": 7, "E": 9, "F1": 10, "F2": 11, "F3": 12, "F7": 13, "F8": 14,
          "F9": 15, "F10": 16, "F11": 17, "F12": 18}
DENSITIES = ["visual", "type1", "type2", "status_a", "status_m", "status_t", "status_e"]
CONES = {"Bradford": 2, "Sharp": 3, "CMCCAT2000": 4, "CAT02": 5}


def read(name):
    with open(HERE / name, newline="") as file:
        return list(csv.DictReader(file))


def by_wavelength(name):
    """The columns of a table, each a dictionary from wavelength to value."""
    rows = read(name)
    return {column: {int(float(row["wavelength_nm"])): float(row[column] or 0) for row in rows}
            for column in rows[0] if column != "wavelength_nm"}


def numbers(values):
    return ", ".join(f"{value:.10g}" for value in values)


def lines(values, indent="    ", width=116):
    """Numbers, wrapped."""
    line, result = indent, []
    for value in values:
        text = f"{value:.10g}, "
        if len(line) + len(text) > width:
            result.append(line.rstrip())
            line = indent
        line += text
    return result + [line.rstrip()]


def table(comment, declaration, body):
    return [f"// {comment}", f"inline constexpr {declaration}{{{{", *body, "}};", ""]


def observer(columns, wavelengths):
    functions = by_wavelength("cmf_5nm.csv")
    return [f"    {{{numbers(functions[column][w] for column in columns)}}}," for w in wavelengths]


def lights():
    curves = by_wavelength("illuminants_5nm.csv")
    return [line for name, code in LIGHTS.items()
            for line in [f'    {{{code}, "{name}", {{', *lines((curves[name][w] for w in FINE), " " * 8), "    }},"]]


def densities():
    """Blue, green and red products of each kind; what lies beyond a spectrum's ends counts for its end values."""
    products = by_wavelength("density_products_linear_10nm.csv")
    result = []
    for kind in DENSITIES:
        filters = [f"{kind}_{colour}" for colour in ("blue", "green", "red")]
        if kind in products:  # one filter for all three
            filters = [kind] * 3
        result.append("    {{")
        for name in filters:
            folded = dict.fromkeys(SPECTRUM, 0.0)
            for wavelength, product in products[name].items():
                folded[min(max(wavelength, SPECTRUM[0]), SPECTRUM[-1])] += product
            result += ["        {", *lines(folded.values(), " " * 12), "        },"]
        result.append("    }},")
    return result


def test_colours():
    samples = by_wavelength("cri_test_colours_5nm.csv")
    return [line for i in range(1, 9)
            for line in ["    {", *lines((samples[f"TCS{i}"][w] for w in SPECTRUM), " " * 8), "    },"]]


def planckian_locus():
    """u, v (CIE 1960) of black bodies, every 5 mired from 25000 K to 1000 K."""
    functions = by_wavelength("cmf_1931_2deg_1nm.csv")
    result = []
    for mired in range(40, 1001, 5):
        xyz = [sum(value / (w ** 5 * math.expm1(1.4388e7 * mired * 1e-6 / w)) for w, value in functions[column].items())
               for column in ("x_bar", "y_bar", "z_bar")]
        total = xyz[0] + 15 * xyz[1] + 3 * xyz[2]
        result.append(f"    {{{numbers((4 * xyz[0] / total, 6 * xyz[1] / total))}}},")
    return result


def cones():
    rows = read("adaptation_matrices.csv")
    return [f"    {{{code}, {{{{" + numbers(float(row[axis]) for row in rows if row["name"] == name for axis in "XYZ")
            + "}}}," for name, code in CONES.items()]


def chart(name, declaration, comment):
    rows = read(name)
    inks = (int(row[ink]) for row in rows for ink in "CMYK")
    return table(comment, f"std::array<std::uint8_t, 4 * {len(rows)}> {declaration}", lines(inks))


def public_charts():
    return [
        "#pragma once", "",
        "// Published test charts: percent of C, M, Y and K, patch after patch. Written by tables/generate.py.", "",
        "#include <array>", "#include <cstdint>", "",
        "// clang-format off",
        "namespace tables {", "",
        *chart("it8_7_3_cmyk.csv", "it8_7_3", "IT8.7/3 (ISO 12642-1), by ANSI CGATS."),
        *chart("it8_7_4_cmyk.csv", "it8_7_4",
               "IT8.7/4 (ISO 12642-2), by ANSI CGATS. It begins with the 1485 patches of ECI 2002, by the ECI."),
        "} // namespace tables",
        "// clang-format on",
    ]


def write(path, text):
    (ENGINE / path).write_text(text)
    print(path)


def main():
    template = (HERE / "emissive_table.h.in").read_text()
    emissive = observer(["x_bar_2", "y_bar_2", "z_bar_2"], SPECTRUM)
    write("include/refrax/emissive_table.h", template.replace("@TABLE@", "\n".join(emissive)))

    components = by_wavelength("daylight_components_5nm.csv")
    daylight = [f"    {{{numbers(components[s][w] for s in ('S0', 'S1', 'S2'))}}}," for w in FINE]
    text = [
        "#pragma once", "",
        "// Published figures of colour science. Written by tables/generate.py from the CSV files there.", "",
        '#include "science/Spectra.h"', "",
        "// clang-format off",
        "namespace tables {", "",
        *table("CIE colour-matching functions, 380 to 780 nm in steps of 5 nm: 2 degrees, 10 degrees.",
               "std::array<std::array<Triple, 81>, 2> observers",
               ["{{", *observer(["x_bar_2", "y_bar_2", "z_bar_2"], FINE), "}},",
                "{{", *observer(["x_bar_10", "y_bar_10", "z_bar_10"], FINE), "}},"]),
        "struct Light {", "    YKIlluminantType type;", "    const char* name;", "    LightCurve power;", "};",
        *table("CIE illuminants, relative power in the same steps.", f"std::array<Light, {len(LIGHTS)}> lights",
               lights()),
        *table("Components S0, S1 and S2 of CIE daylight, in the same steps.", "std::array<Triple, 81> daylight",
               daylight),
        *table("Spectral products of ISO 5-3 for blue, green and red: " + ", ".join(DENSITIES).replace("_", " ") + ".",
               f"std::array<std::array<Spectrum, 3>, {len(DENSITIES)}> densities", densities()),
        *table("Reflectance of the CIE 13.3 test colours 1 to 8.", "std::array<Spectrum, 8> testColours",
               test_colours()),
        *table("u, v (CIE 1960) of black bodies, every 5 mired from 25000 K to 1000 K.",
               "std::array<std::array<double, 2>, 193> planckianLocus", planckian_locus()),
        "struct ConeMatrix {", "    YKChromaticAdaptation transform;", "    Matrix3 matrix;", "};",
        *table("From XYZ to cone responses.", f"std::array<ConeMatrix, {len(CONES)}> cones", cones()),
        "} // namespace tables",
        "// clang-format on",
    ]
    write("src/science/Tables.h", "\n".join(text) + "\n")
    write("src/patches/PublicCharts.h", "\n".join(public_charts()) + "\n")


if __name__ == "__main__":
    main()

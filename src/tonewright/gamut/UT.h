#pragma once

#include <array>
#include <optional>
#include <vector>

class QString;

// Points and triangles of the 3-D views. In gamuts x is a*, y is b* and z is L*.
class UT {
public:
    struct FLOAT_XYZ {
        float x = 0;
        float y = 0;
        float z = 0;
    };

    struct tagTRIANGLE {
        std::array<int, 3> vertices{}; // places in an array of points
    };

    static double DegreesToRadians(double degrees);

    // The unit normal, towards the side from which the points run counter-clockwise. None for points on one line.
    static std::optional<FLOAT_XYZ> CalculateTriangleNormal(const FLOAT_XYZ& p0, const FLOAT_XYZ& p1,
                                                            const FLOAT_XYZ& p2);

    // Reads a gamut from a text file. False for one that can't be opened or breaks the rules; what was read before that
    // is there.
    static bool ReadTrianglesFromFile(const QString& path, std::vector<FLOAT_XYZ>& vertices,
                                      std::vector<tagTRIANGLE>& triangles);
};

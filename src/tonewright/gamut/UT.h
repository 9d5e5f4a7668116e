#pragma once

#include <climits>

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
        int vertices[3] = {}; // places in an array of points
    };

    static double DegreesToRadians(double degrees);

    // The unit normal, towards the side from which the points run counter-clockwise. False, and nothing written, for
    // points on one line.
    static bool CalculateTriangleNormal(const FLOAT_XYZ* p0, const FLOAT_XYZ* p1, const FLOAT_XYZ* p2,
                                        FLOAT_XYZ* normal);

    // Reads a gamut from a text file. Whoever doesn't say how much room the arrays have vouches for it. False for a
    // file that breaks the rules; the counts then tell what was read before. Neither is written when the file can't be
    // opened, and a file without triangles leaves their count alone.
    static bool ReadTrianglesFromFile(const QString& path, FLOAT_XYZ* vertices, int* vertexCount,
                                      tagTRIANGLE* triangles, int* triangleCount, int maxVertices = INT_MAX,
                                      int maxTriangles = INT_MAX);
};

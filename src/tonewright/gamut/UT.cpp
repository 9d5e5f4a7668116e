/*
 * Reads a gamut's points and triangles from comma-separated text, and works out angles and
 * triangle normals. One stream passes through three readers in turn: vertices up to the "Edges"
 * line, a skip to the "Faces" line, then triangles to the end. Their order matters, as each goes
 * on where the last one stopped and triangles are checked against the number of vertices read.
 */
#include "gamut/UT.h"

#include <QFile>
#include <QStringList>
#include <QTextStream>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// The fields of the next line. False, and no fields, at the end of the file.
bool nextLine(QTextStream& stream, QStringList& fields) {
    QString line;
    const bool hasLine = stream.readLineInto(&line);
    fields = hasLine ? line.split(QLatin1Char(',')) : QStringList();
    return hasLine;
}

bool isNumbered(const QStringList& fields, int number, int fieldCount) {
    return fields.size() >= fieldCount && fields[0].toInt() == number;
}

// "number, -, L*, a*, b*"
bool readVertices(QTextStream& stream, std::vector<UT::FLOAT_XYZ>& vertices) {
    QStringList fields;
    // A blank line still splits into one empty field, so fields[0] exists for any line read; only
    // the end of the file has to be ruled out first.
    while (nextLine(stream, fields) && fields[0] != QLatin1String("Edges")) {
        if (fields[0] == QLatin1String("Vertices"))
            continue;
        // Numbers must run 0, 1, 2 without gaps, because triangles refer to a vertex by its place
        // in the vector.
        if (!isNumbered(fields, int(vertices.size()), 5))
            return false;
        // L* comes first in the file but goes to z: 50, 10, -20 become x 10, y -20, z 50.
        vertices.push_back({fields[3].toFloat(), fields[4].toFloat(), fields[2].toFloat()});
    }
    return true;
}

bool skipToFaces(QTextStream& stream) {
    QStringList fields;
    while (nextLine(stream, fields))
        if (fields[0] == QLatin1String("Faces"))
            return true;
    return false;
}

// "number, -, -, vertex, vertex, vertex"
bool readTriangles(QTextStream& stream, int vertexCount, std::vector<UT::tagTRIANGLE>& triangles) {
    QStringList fields;
    while (nextLine(stream, fields)) {
        if (!isNumbered(fields, int(triangles.size()), 6))
            return false;
        const UT::tagTRIANGLE triangle{{fields[3].toInt(), fields[4].toInt(), fields[5].toInt()}};
        const auto exists = [vertexCount](int vertex) { return vertex >= 0 && vertex < vertexCount; };
        if (!std::ranges::all_of(triangle.vertices, exists))
            return false;
        triangles.push_back(triangle);
    }
    return true;
}

} // namespace

double UT::DegreesToRadians(double degrees) {
    return degrees * std::numbers::pi / 180;
}

std::optional<UT::FLOAT_XYZ> UT::CalculateTriangleNormal(const FLOAT_XYZ& p0, const FLOAT_XYZ& p1,
                                                         const FLOAT_XYZ& p2) {
    const FLOAT_XYZ u{p1.x - p0.x, p1.y - p0.y, p1.z - p0.z};
    const FLOAT_XYZ v{p2.x - p1.x, p2.y - p1.y, p2.z - p1.z};
    const FLOAT_XYZ n{u.y * v.z - u.z * v.y, u.z * v.x - u.x * v.z, u.x * v.y - u.y * v.x};
    const float length = std::sqrt(n.x * n.x + n.y * n.y + n.z * n.z);
    // The length is twice the triangle's area, so very small triangles get no normal either.
    if (length < 1e-6f)
        return {};
    return FLOAT_XYZ{n.x / length, n.y / length, n.z / length};
}

bool UT::ReadTrianglesFromFile(const QString& path, std::vector<FLOAT_XYZ>& vertices,
                               std::vector<tagTRIANGLE>& triangles) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return false;
    QTextStream stream(&file);
    vertices.clear();
    triangles.clear();
    // A file without "Faces" is accepted with its vertices alone.
    return readVertices(stream, vertices) &&
           (!skipToFaces(stream) || readTriangles(stream, int(vertices.size()), triangles));
}

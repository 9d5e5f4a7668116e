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
bool readVertices(QTextStream& stream, UT::FLOAT_XYZ* vertices, int& count, int maximum) {
    QStringList fields;
    while (nextLine(stream, fields) && fields[0] != QLatin1String("Edges")) {
        if (fields[0] == QLatin1String("Vertices"))
            continue;
        if (!isNumbered(fields, count, 5) || count == maximum)
            return false;
        vertices[count++] = {fields[3].toFloat(), fields[4].toFloat(), fields[2].toFloat()};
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
bool readTriangles(QTextStream& stream, int vertexCount, UT::tagTRIANGLE* triangles, int& count, int maximum) {
    QStringList fields;
    while (nextLine(stream, fields)) {
        if (!isNumbered(fields, count, 6) || count == maximum)
            return false;
        const UT::tagTRIANGLE triangle{{fields[3].toInt(), fields[4].toInt(), fields[5].toInt()}};
        const auto exists = [vertexCount](int vertex) { return vertex >= 0 && vertex < vertexCount; };
        if (!std::all_of(std::begin(triangle.vertices), std::end(triangle.vertices), exists))
            return false;
        triangles[count++] = triangle;
    }
    return true;
}

} // namespace

double UT::DegreesToRadians(double degrees) {
    return degrees * std::numbers::pi / 180;
}

bool UT::CalculateTriangleNormal(const FLOAT_XYZ* p0, const FLOAT_XYZ* p1, const FLOAT_XYZ* p2, FLOAT_XYZ* normal) {
    const FLOAT_XYZ u{p1->x - p0->x, p1->y - p0->y, p1->z - p0->z};
    const FLOAT_XYZ v{p2->x - p1->x, p2->y - p1->y, p2->z - p1->z};
    const FLOAT_XYZ n{u.y * v.z - u.z * v.y, u.z * v.x - u.x * v.z, u.x * v.y - u.y * v.x};
    const float length = std::sqrt(n.x * n.x + n.y * n.y + n.z * n.z);
    if (length < 1e-6f)
        return false;
    *normal = {n.x / length, n.y / length, n.z / length};
    return true;
}

bool UT::ReadTrianglesFromFile(const QString& path, FLOAT_XYZ* vertices, int* vertexCount, tagTRIANGLE* triangles,
                               int* triangleCount, int maxVertices, int maxTriangles) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return false;
    QTextStream stream(&file);

    *vertexCount = 0;
    if (!readVertices(stream, vertices, *vertexCount, maxVertices))
        return false;
    if (!skipToFaces(stream))
        return true;
    *triangleCount = 0;
    return readTriangles(stream, *vertexCount, triangles, *triangleCount, maxTriangles);
}

#pragma once

#include <QColor>
#include <QList>
#include <QPolygonF>

class ImageProcessor;

// The pixels of one patch's sample, and their colour.
class PatchPixelSampler {
public:
    explicit PatchPixelSampler(const QPolygonF& outline);

    struct Run {
        int y, left, right; // both ends belong to it
    };
    const std::vector<Run>& runs() const { return _runs; }

    // The mean without the sixteenth that lies farthest from it: dust and scratches. Invalid when no pixel lies in the
    // scan.
    QColor colorIn(const ImageProcessor& scan) const;

private:
    std::vector<Run> _runs;
};

// Where a grid of patches is sampled: in the middle of each, also when the scan is askew.
class PatchSample {
public:
    enum Layout {
        HalfPatchMargin, // the corners lie half a patch outside the grid
        WholeArea,       // they are the grid's own
    };
    // The corners are top left, top right, bottom left, bottom right.
    PatchSample(int rows, int columns, const QList<QPoint>& corners, Layout layout);

    // Both row by row; empty when the corners enclose nothing.
    const QList<QPolygonF>& getBorders() const { return _borders; }
    QList<QColor> extractPatchesColor(const ImageProcessor& scan) const; // all of them or none

private:
    QList<QPolygonF> _borders;
};

#pragma once

#include "records/DisplayUniformityInfo.h"

#include <QPointF>

#include <optional>

// What the pages of the uniformity workflow know: the display, its grid, what was measured there, and the files of it.
class DisplayUniformityModel {
public:
    using Cell = QMap<eGrayLevels, YKCT::Patch>;
    struct Light {
        double luminance; // cd/m2
        double kelvin;
        QPointF uv;
    };

    explicit DisplayUniformityModel(
        DisplayUniformityInfo::eUniformityPatchSet levels = DisplayUniformityInfo::UniformityPatchSet_AllLevels)
        : _levels(levels) {
        setGridType(UniformityGrid_3x3);
    }

    const DisplayUniformityInfo& record() const { return _record; }
    int gridSize() const { return _record.gridSize; }
    int cellCount() const { return _record.uniformityPatches.size(); } // counted row by row
    int centre() const { return (cellCount() - 1) / 2; }

    // Each of these drops what was measured; a display that was selected already doesn't.
    bool setDisplaySelected(const QString& name, int index); // whether it or its profile is another one
    void setGridType(eUniformityGrid type);
    void resetUniformityPatches();
    bool isOther(const QString& name, int index) const;

    void storeCell(int index, const Cell& cell); // all its levels are measured, with their colour temperatures
    std::optional<Light> light(int index, eGrayLevels level) const;
    // Luminance, colour temperature or the distance in u'v' from the centre, of all cells. Empty unless all have it.
    QVector<double> values(eGridInfo quantity, eGrayLevels level) const;

    bool saveAssetFile(); // under the display's name and the time
    bool isUnsaved() const { return _record.hasMeasuredColor() && !_isSaved; }
    QString newestFile() const; // of this display and grid; empty when there is none
    bool loadAssetFile(const QString& path);
    bool loadWhiteFile(const QString& path); // as the user brings it; also sets the grid

private:
    QString nameInFiles() const;

    const DisplayUniformityInfo::eUniformityPatchSet _levels;
    DisplayUniformityInfo _record;
    bool _isSaved = false;
};

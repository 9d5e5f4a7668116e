#pragma once

#include "files/Cxf3MeasurementFile.h"
#include "records/DisplayEnums.h"

class DisplayUniformityInfo;

// The XYZ values of a grid of places on a display: a colour group for each grey level.
class Cxf3UniformityFile : public Cxf3MeasurementFile {
public:
    Cxf3UniformityFile()
        : Cxf3MeasurementFile(defaultLog()) {}

    bool saveAssetFile(const QString& path, const DisplayUniformityInfo& record);
    // The file must be of the record's grid. After false the record is as it was.
    bool loadAssetFile(const QString& path, DisplayUniformityInfo& record);
    // One from before there were grey levels: white on a 3x3 grid, which the record gets.
    bool loadWhiteFile(const QString& path, DisplayUniformityInfo& record);

private:
    using Cells = QList<QMap<eGrayLevels, YKCT::Patch>>;
    bool loadLevel(const QString& group, eGrayLevels level, Cells& cells);
};

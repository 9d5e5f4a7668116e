#pragma once

#include <QMap>
#include <QObject>

namespace YKCT {

// Names for the inks that stand beside cyan, magenta, yellow and black, by channel index.
class PlusColorNamer : public QObject {
public:
    static constexpr int FIVE_COLOR_INDEX = 4;
    static constexpr int SIX_COLOR_INDEX = 5;
    static constexpr int SEVEN_COLOR_INDEX = 6;
    static constexpr int EIGHT_COLOR_INDEX = 7;

    void setInkName(unsigned long index, const QString& name);
    bool getInkName(unsigned long index, QString& name) const;

private:
    QMap<int, QString> _names;
};

} // namespace YKCT

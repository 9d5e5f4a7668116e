/*
 * Keeps ink names in a map by channel index; naming an index again replaces its name, and looking
 * up an unnamed one leaves the caller's string untouched.
 */
#include "colour/PlusColorNamer.h"

namespace YKCT {

void PlusColorNamer::setInkName(unsigned long index, const QString& name) {
    _names.insert(int(index), name);
}

bool PlusColorNamer::getInkName(unsigned long index, QString& name) const {
    const auto found = _names.constFind(int(index));
    if (found == _names.constEnd())
        return false;
    name = *found;
    return true;
}

} // namespace YKCT

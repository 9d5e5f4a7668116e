/*
 * Supplies the profile path and the colour space check for CMYK values with extra inks. Both
 * methods take their row from one table by the number of extra inks, so the four variants share
 * one implementation. The template is instantiated here for each of them.
 */
#include "colour/PlusColorValues.h"

#include "colour/CoordinateChecks.h"

#include "colour/ProfilesDirectory.h"

namespace YKCT {
namespace {

struct PlusSpace {
    const char* className;
    const char* spaceName;
    QString (ProfilesDirectory::*profilePath)() const;
};

// The order matters, as extraInks - 1 is the index: one extra ink reads row 0, four read row 3.
constexpr PlusSpace plusSpaces[] = {
    {"FiveColorValue", "5Color", &ProfilesDirectory::getCMYKPlus1ProfilePath},
    {"SixColorValue", "6Color", &ProfilesDirectory::getCMYKPlus2ProfilePath},
    {"SevenColorValue", "7Color", &ProfilesDirectory::getCMYKPlus3ProfilePath},
    {"EightColorValue", "8Color", &ProfilesDirectory::getCMYKPlus4ProfilePath},
};

} // namespace

template<int extraInks>
QString PlusColorValue<extraInks>::inputProfile() const {
    return (ProfilesDirectory::getInstance()->*plusSpaces[extraInks - 1].profilePath)();
}

template<int extraInks>
bool PlusColorValue<extraInks>::checkColorSpace(YKColorSpace code) {
    const PlusSpace& plus = plusSpaces[extraInks - 1];
    return checkSpace(code == space, plus.className, plus.spaceName, code);
}

template class PlusColorValue<1>;
template class PlusColorValue<2>;
template class PlusColorValue<3>;
template class PlusColorValue<4>;

} // namespace YKCT

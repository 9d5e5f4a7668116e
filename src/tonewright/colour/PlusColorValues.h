/*
 * Defines one template for CMYK values with extra inks and a named class for each of its four
 * sizes. The number of inks fixes the colour space code, which the constructors without an engine
 * colour hand to CmykColorValue together with the channels. Channel amounts live in that base,
 * while ink names live in PlusColorNamer, whose index constants also tell the accessors which
 * channel to read.
 */
#pragma once

#include "colour/CmykColorValue.h"
#include "colour/PlusColorNamer.h"

namespace YKCT {

// CMYK with one to four further inks. Such a value is two toolkit objects, the colour and the ink names: name the base
// when a QObject pointer is wanted. Copies start without ink names.
template<int extraInks>
class PlusColorValue : public CmykColorValue, public PlusColorNamer {
    static_assert(extraInks >= 1 && extraInks <= 4);

public:
    // Counts on the codes of the four spaces being consecutive: three extra inks give YK_5COLOR +
    // 2.
    static constexpr YKColorSpace space = YK_5COLOR + extraInks - 1;

    PlusColorValue()
        : CmykColorValue(space) {}
    explicit PlusColorValue(_YKColor* color)
        : CmykColorValue(color) {}
    PlusColorValue(const double* channels, unsigned long count)
        : CmykColorValue(space, channels, count) {}
    explicit PlusColorValue(const QVector<double>& channels)
        : CmykColorValue(space, channels) {}
    // A QObject cannot be copied, so the naming base is built afresh.
    PlusColorValue(const PlusColorValue& other)
        : CmykColorValue(other)
        , PlusColorNamer() {}
    // Only the colour is assigned; the ink names of the left side stay as they were.
    PlusColorValue& operator=(const PlusColorValue& other) {
        CmykColorValue::operator=(other);
        return *this;
    }
    PlusColorValue& operator=(_YKColor* color) {
        CmykColorValue::operator=(color);
        return *this;
    }

    double plus1() const { return coordinate(FIVE_COLOR_INDEX); }
    // The requires clause removes the accessor from values with fewer inks, so asking for a
    // missing channel fails when compiling.
    double plus2() const
    requires(extraInks >= 2)
    {
        return coordinate(SIX_COLOR_INDEX);
    }
    double plus3() const
    requires(extraInks >= 3)
    {
        return coordinate(SEVEN_COLOR_INDEX);
    }
    double plus4() const
    requires(extraInks >= 4)
    {
        return coordinate(EIGHT_COLOR_INDEX);
    }

    QString inputProfile() const override;
    using ColorValue::checkColorSpace;
    bool checkColorSpace(YKColorSpace code) override;
    bool checkCoordinates(const QVector<double>& channels) const override {
        return checkCmykCoordinates(space, channels);
    }
};

// Users of the header rely on the instantiations in the source file, where the members that are
// not inline are defined.
extern template class PlusColorValue<1>;
extern template class PlusColorValue<2>;
extern template class PlusColorValue<3>;
extern template class PlusColorValue<4>;

// Constructors are inherited by the first using. The second is needed because the class's own
// implicit assignment would hide the one from an engine colour.
class FiveColorValue : public PlusColorValue<1> {
public:
    using PlusColorValue::PlusColorValue;
    using PlusColorValue::operator=;
};

class SixColorValue : public PlusColorValue<2> {
public:
    using PlusColorValue::PlusColorValue;
    using PlusColorValue::operator=;
};

class SevenColorValue : public PlusColorValue<3> {
public:
    using PlusColorValue::PlusColorValue;
    using PlusColorValue::operator=;
};

class EightColorValue : public PlusColorValue<4> {
public:
    using PlusColorValue::PlusColorValue;
    using PlusColorValue::operator=;
};

} // namespace YKCT

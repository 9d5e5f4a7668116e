#pragma once

// Inks, and overprints of two, that come out of a link without any other in them.

#include "link/LinkColours.h"
#include "profile/ProfileWriter.h"

// The inks that a node of a link's table stands for, and those that it holds.
InkAmounts sourceInksAt(const ProfileTable& table, std::size_t node);
InkAmounts inksAt(const ProfileTable& table, std::size_t node);
void setInks(ProfileTable& table, std::size_t node, const InkAmounts& inks);

class PureInks {
public:
    PureInks(const LinkColours& colours, const InkSolver& destination, const LinkParams& params);

    // The black that alone is as dark as so much of the source's.
    double black(double sourceBlack) const;

    // Makes them pure in a finished table. Their neighbours get a share of the change that fades with the distance.
    void keepIn(ProfileTable& table) const;

private:
    // By the codes of the parameters.
    using Component = std::size_t;
    InkAmounts withoutOthers(Component component, InkAmounts sourceInks) const;
    double impurity(Component component, const InkAmounts& sourceInks) const;
    Triple colourFor(Component component, const InkAmounts& sourceInks, double tone) const;
    InkAmounts printed(Component component, const InkAmounts& sourceInks) const;
    void keepIn(ProfileTable& table, Component component) const;

    const LinkColours& _colours;
    const InkSolver& _destination;
    const int _sourceSpace;
    const bool _keepsBlack;
    decltype(LinkParams::inks) _rules;
};

#pragma once

#include "profile/IccProfile.h"

#include <span>

// How much ink a printer takes on one spot, as its profile knows it: what the profile never asks for would run.
class InkBudget {
public:
    explicit InkBudget(const Ref<_YKProfile>& profile);

    // Takes ink away where there is too much. Black stays as long as there is other ink.
    void limit(std::span<double> inks) const;

private:
    double most; // all inks together
};

#pragma once

#include "profile/IccProfile.h"

#include <span>

// Takes ink away where there is too much. Black stays as long as there is other ink.
void limitInk(std::span<double> inks, double most);

// How much ink a printer takes on one spot, as its profile knows it: what the profile never asks for would run.
class InkBudget {
public:
    explicit InkBudget(const Ref<_YKProfile>& profile);

    void limit(std::span<double> inks) const;

private:
    double most; // all inks together
};

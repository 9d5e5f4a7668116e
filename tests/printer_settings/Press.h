#pragma once

#include <simulation/ink.h>

#include <QString>
#include <QVector>

#include <vector>

using Lab = std::array<double, 3>;
using Inks = QVector<double>; // as charts have them: 0 to 255 for RGB, else 0 to 100

// The simulation's printer, and what a program that isn't ours makes of a profile for it.
struct Press : simulation::Printer {
    // Shine: 0 without ultraviolet light, 1 under the instrument's lamp.
    QVector<double> spectrum(const Inks& inks, double shine = 0) const;
    Lab print(const Inks& inks, double shine = 0, int illuminant = 1) const; // as seen under that light

    // Colours that it can print, at random.
    std::vector<Lab> colours(int channels, int count, double shine = 0) const;
    // CIEDE2000 between each colour and its print through the profile, smallest first.
    std::vector<double> errors(const QString& profile, const std::vector<Lab>& colours, double shine = 0) const;
};

// Absolute colorimetric, by Little CMS.
std::vector<Inks> separate(const QString& profile, const std::vector<Lab>& colours);
Lab predict(const QString& profile, const Inks& inks);

double difference(const Lab& a, const Lab& b);
double mean(const std::vector<double>& values);

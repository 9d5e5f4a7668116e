/*
 * Measures how well a scanner profile describes the simulated scanner. The constructor builds a
 * transform from the profile's RGB to Lab; meanDeltaE2000() scans each patch in the simulation,
 * sends the RGB through that transform and compares the result with the Lab of the patch's
 * reflectance.
 */
#pragma once

#include <simulation/scanner.h>

#include <lcms2.h>

#include <memory>
#include <stdexcept>

// A scanner profile as Little CMS reads it, held against the truth of the simulated scanner.
class ScannerJudge {
public:
    explicit ScannerJudge(const std::string& path) {
        const Profile profile(cmsOpenProfileFromFile(path.c_str(), "r"), cmsCloseProfile);
        const Profile lab(cmsCreateLab4Profile(nullptr), cmsCloseProfile);
        if (!profile || cmsGetDeviceClass(profile.get()) != cmsSigInputClass)
            throw std::runtime_error("no scanner profile: " + path);
        // Keeps the major version only: 4.3 becomes 4.
        version = int(cmsGetProfileVersion(profile.get()));
        // The absolute intent keeps the colour of the paper, where a relative one would map it to
        // white. The transform goes on working after both profiles are closed at the end of the
        // constructor.
        _transform.reset(
            cmsCreateTransform(profile.get(), TYPE_RGB_DBL, lab.get(), TYPE_Lab_DBL, INTENT_ABSOLUTE_COLORIMETRIC, 0));
    }

    cmsCIELab lab(const simulation::Triple& rgb) const {
        // Little CMS takes RGB in floating point from 0 to 1, while the scanner counts to 255:
        // 127.5 becomes 0.5.
        const double shares[] = {rgb[0] / 255, rgb[1] / 255, rgb[2] / 255};
        cmsCIELab lab;
        cmsDoTransform(_transform.get(), shares, &lab, 1);
        return lab;
    }

    // The lower the mean, the closer the profile. A target without patches gives NaN.
    double meanDeltaE2000(const simulation::Scanner& scanner, const simulation::ScannerTarget& target) const {
        double sum = 0;
        for (const auto& patch : target.patches) {
            const auto [l, a, b] = simulation::labOf(patch.reflectance);
            const cmsCIELab truth{l, a, b}, read = lab(scanner.rgb(patch.reflectance));
            sum += cmsCIE2000DeltaE(&truth, &read, 1, 1, 1);
        }
        return sum / double(target.patches.size());
    }

    int version = 0;

private:
    using Profile = std::unique_ptr<void, decltype(&cmsCloseProfile)>;
    std::unique_ptr<void, decltype(&cmsDeleteTransform)> _transform{nullptr, cmsDeleteTransform};
};

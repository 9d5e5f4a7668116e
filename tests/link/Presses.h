/*
 * Computes the colour a press would print from a simple model of its inks, so that tests know the
 * right answer for any mixture. From that one model come a measured chart, a profile built from
 * the chart by the project's own engine, and a profile written with Little CMS alone. AppliedLink
 * covers the other end: it opens a saved link and sends single colours through it, in the same ink
 * percentages.
 */
#pragma once

// Printers whose truth is known, and their profiles: ours, and as another program would write them.

#include "colour/CmykColorValue.h"
#include "colour/LabColorValue.h"
#include "colour/RgbColorValue.h"
#include "engine/RefraxSDKWrapper.h"
#include "records/LightingInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/TestChartInfo.h"

#include <gtest/gtest.h>
#include <lcms2.h>

#include <cmath>
#include <numeric>

using Inks = std::array<double, 4>; // percent

// Each ink takes its share of X, Y and Z.
struct Press {
    // Largest in the midtones and nothing at either end: with 0.08, a tone of 0.5 acts like 0.58,
    // while 0 and 1 stay as they are.
    double dotGain;
    double impurity; // how much yellow takes of what it should let through
    bool isRGB = false;
    // Patches whose inks add up to more are left out; 400 keeps them all.
    double inkLimit = 400; // of its chart

    cmsCIELab print(const Inks& inks) const {
        // One row for each ink, with the share of X, Y and Z it takes at full tone. With an
        // impurity of 0.03 the third row is 0.21, 0.18, 0.90. No share may exceed 1, or pow()
        // would get a negative base.
        const double taken[4][3] = {
            {0.80, 0.70, 0.30}, {0.60, 0.78, 0.75}, {0.18 + impurity, 0.12 + 2 * impurity, 0.90}, {0.96, 0.96, 0.96}};
        // Bare paper reflects 0.85 of the D50 white, so zero ink does not give a lightness of 100.
        double xyz[] = {0.85 * cmsD50X, 0.85, 0.85 * cmsD50Z};
        for (int ink = 0; ink < 4; ++ink) {
            const double tone = inks[ink] / 100;
            // The shares multiply, so the order of the inks does not matter. The first ink at full
            // tone leaves 0.20 of X, and at zero tone it leaves everything.
            for (int i = 0; i < 3; ++i)
                xyz[i] *= std::pow(1 - taken[ink][i], tone + 4 * dotGain * tone * (1 - tone));
        }
        const cmsCIEXYZ color{xyz[0], xyz[1], xyz[2]};
        cmsCIELab lab;
        cmsXYZ2Lab(nullptr, &lab, &color);
        return lab;
    }

    // Of CMYK or RGB from 0 to 1.
    cmsCIELab printDevice(const double* v) const {
        // RGB counts light, not ink, so it is turned round: 1, 1, 1 is bare paper. The fourth ink
        // stays out.
        return isRGB ? print({100 - 100 * v[0], 100 - 100 * v[1], 100 - 100 * v[2], 0})
                     : print({100 * v[0], 100 * v[1], 100 * v[2], 100 * v[3]});
    }

    // Measured under these lights, the last of them selected.
    TestChartInfo chart(const QList<eIlluminationMode>& conditions) const {
        TestChartInfo chart;
        chart.colorSpace = isRGB ? TestChartColorSpace_RGB : TestChartColorSpace_CMYK;
        QList<YKCT::Patch> patches;
        // Five levels for each ink, 0 to 100 in steps of 25, give 125 or 625 patches. The index is
        // read as digits to base 5: 131 gives 25, 25, 0, 25. Below 125 the fourth ink is 0.
        for (int i = 0; i < (isRGB ? 125 : 625); ++i) {
            const Inks inks{25.0 * (i % 5), 25.0 * (i / 5 % 5), 25.0 * (i / 25 % 5), 25.0 * (i / 125)};
            if (std::accumulate(inks.begin(), inks.end(), 0.0) > inkLimit)
                continue;
            const cmsCIELab lab = print(inks);
            YKCT::Patch patch;
            const auto level = [&](int ink) { return 255 * (1 - inks[ink] / 100); };
            if (isRGB)
                patch.addTargetColor(YKCT::RgbColorValue(level(0), level(1), level(2)));
            else
                patch.addTargetColor(YKCT::CmykColorValue(inks.data(), inks.size()));
            // Each condition gets the same colour, in an object of its own.
            for (const eIlluminationMode condition : conditions)
                patch.addMeasuredColor(condition, new YKCT::LabColorValue(lab.L, lab.a, lab.b));
            patches += patch;
        }
        chart.setCorePatches(patches);
        // The list must not be empty.
        chart.selectedMeasurementCondition = conditions.last();
        chart.printerName = "Sheetfed press";
        chart.paper = "Gloss 135";
        return chart;
    }

    void writeOwnProfile(const QString& path, const QList<eIlluminationMode>& conditions) const {
        TestChartInfo chart = this->chart(conditions);
        ProfileSettingsInfo settings;
        settings.setColorSpace(chart.colorSpace);
        settings.setAToBTableSize(AtoBTableSize_Small);
        settings.setBToATableSize(BtoATableSize_Small);
        LightingInfo lighting;
        lighting.reset(YK_ILLUMINANT_D50);
        RFStatus status = YK_OK;
        // A failed ASSERT leaves only this method, so the caller goes on without a profile.
        ASSERT_TRUE(RefraxSDKWrapper::getInstance()->createPrinterProfile(path, settings, lighting, chart,
                                                                          chart.getTestChartPatches(), status))
            << status;
    }

    // Writes tables from device to colour only, none for the way back.
    void writeForeignProfile(const QString& path) const {
        const cmsHPROFILE profile = cmsCreateProfilePlaceholder(nullptr);
        cmsSetProfileVersion(profile, 4.2);
        cmsSetDeviceClass(profile, cmsSigOutputClass);
        cmsSetColorSpace(profile, isRGB ? cmsSigRgbData : cmsSigCmykData);
        cmsSetPCS(profile, cmsSigLabData);
        const int channels = isRGB ? 3 : 4;
        // Nine grid points for each channel make 729 nodes for RGB and 6561 for CMYK.
        cmsStage* const table = cmsStageAllocCLut16bit(nullptr, 9, channels, 3, nullptr);
        // Little CMS takes a plain function, so the lambda captures nothing and the press comes in
        // through the last pointer. Returning 1 lets the sampling go on.
        const auto sample = [](const cmsUInt16Number in[], cmsUInt16Number out[], void* self) -> cmsInt32Number {
            const Press& press = *static_cast<const Press*>(self);
            double device[4] = {};
            for (int i = 0; i < (press.isRGB ? 3 : 4); ++i)
                device[i] = in[i] / 65535.0;
            const cmsCIELab absolute = press.printDevice(device);
            cmsCIEXYZ xyz;
            cmsLab2XYZ(nullptr, &xyz, &absolute);
            // The table is relative to the paper: dividing by 0.85 turns bare paper into a
            // lightness of 100. The paper's real colour goes into the white point tag below.
            xyz = {xyz.X / 0.85, xyz.Y / 0.85, xyz.Z / 0.85};
            cmsCIELab relative;
            cmsXYZ2Lab(nullptr, &relative, &xyz);
            // This is the version 4 encoding of Lab, which has to match the profile version set
            // above.
            cmsFloat2LabEncoded(out, &relative);
            return 1;
        };
        cmsStageSampleCLut16bit(table, sample, const_cast<Press*>(this), 0);
        cmsPipeline* const toColors = cmsPipelineAlloc(nullptr, channels, 3);
        // Null curves mean identity. The pipeline takes over the stages, so they are not freed one
        // by one.
        for (cmsStage* const stage :
             {cmsStageAllocToneCurves(nullptr, channels, nullptr), table, cmsStageAllocToneCurves(nullptr, 3, nullptr)})
            cmsPipelineInsertStage(toColors, cmsAT_END, stage);
        const cmsCIEXYZ paper{0.85 * cmsD50X, 0.85, 0.85 * cmsD50Z};
        cmsWriteTag(profile, cmsSigMediaWhitePointTag, &paper);
        // Writing a tag copies the pipeline, so the same one serves both tags and still has to be
        // freed here.
        cmsWriteTag(profile, cmsSigAToB0Tag, toColors);
        cmsWriteTag(profile, cmsSigAToB1Tag, toColors);
        EXPECT_TRUE(cmsSaveProfileToFile(profile, qPrintable(path)));
        cmsPipelineFree(toColors);
        cmsCloseProfile(profile);
    }
};

// A saved link to CMYK, as Little CMS applies it.
class AppliedLink {
public:
    AppliedLink(const QString& path, bool isFromRGB = false) {
        const cmsHPROFILE link = cmsOpenProfileFromFile(qPrintable(path), "r");
        if (!link)
            throw std::runtime_error("no link at " + path.toStdString());
        // Cut to a whole number: 4.2 becomes 4.
        version = cmsGetProfileVersion(link);
        // A link holds both sides, so there is no output profile. The transform stays usable after
        // the link is closed.
        _transform = cmsCreateTransform(link, isFromRGB ? TYPE_RGB_DBL : TYPE_CMYK_DBL, nullptr, TYPE_CMYK_DBL,
                                        INTENT_PERCEPTUAL, cmsFLAGS_NOOPTIMIZE);
        cmsCloseProfile(link);
    }
    ~AppliedLink() { cmsDeleteTransform(_transform); }

    Inks operator()(const Inks& source) const {
        Inks inks;
        // CMYK is in percent, as in Inks, but RGB as doubles runs from 0 to 1, and then only the
        // first three values are read.
        cmsDoTransform(_transform, source.data(), inks.data(), 1);
        return inks;
    }

    int version;

private:
    cmsHTRANSFORM _transform;
};

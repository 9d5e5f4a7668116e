/*
 * Builds reference tables and an XML chart as text. Each function takes the parts that tests vary,
 * and tests also damage the chart by replacing pieces of it, so the exact spelling of attributes
 * such as index='1' matters to them.
 */
#pragma once

#include "exchange/Exchange.h"

// Small files of the kinds that are read but never written.

inline QByteArray it8Reference(const QByteArray& keywords, const QByteArray& headings = "") {
    // The headings go before the first set inside the data, so "#ID" adds a line of text while
    // NUMBER_OF_SETS stays 2.
    return cgats(keywords, "SAMPLE_ID XYZ_X XYZ_Y XYZ_Z LAB_L LAB_A LAB_B STDEV_X STDEV_Y STDEV_Z STDEV_DE",
                 {headings + "A01 3.1 2.8 2.1 19.2 7.5 3.25 0.1 0.1 0.1 0.4", "GS0 80 83 70 93.0 0.5 -1.5 0 0 0 0.1"});
}

// Not built with cgats(), as this form has PATCHES_ACTIVE 2 and neither of the counts that cgats()
// writes.
inline QByteArray hctReference(const QByteArray& keywords, const QByteArray& secondId = "B12") {
    return "HCT\n" + keywords +
           "\nPATCHES_ACTIVE 2\nROWS_ALPHA 22\nBEGIN_DATA_FORMAT\nSAMPLE_ID XYZ_X XYZ_Y XYZ_Z LAB_L LAB_A LAB_B\n"
           "END_DATA_FORMAT\nBEGIN_DATA\nA1 3.1 2.8 2.1 19.2 7.5 3.25\n" +
           secondId + " 80 83 70 93.0 0.5 -1.5\nEND_DATA\n";
}

// A page of ten patches; the cyan of each is its number.
inline QByteArray hueDockChart(const QByteArray& page, const QByteArray& instrument = "Oculon") {
    QByteArray patches;
    for (int i = 1; i <= 10; ++i)
        patches += "\n<patchSpec Patch_ID='" + QByteArray::number(100 + i) + "' deviceValues='" +
                   QByteArray::number(i) + " 0 0 50.5'/>";
    // The total stays at 10 whatever grid the page attributes ask for.
    return "<?xml version='1.0'?><root colorSpace='CMYK' targetName='Prüfung'><LindellReference InkLimit='320'/>"
           "<basePageDescription topMargin='7.5' Orientation='portrait' Width='210'/>"
           "<patchSpec patchHeight='8' patchWidth='6' intendedInstrument='" +
           instrument +
           "'><TargetConfiguration DisplayName='A4'><DesignSettings LeftMargin='20'>"
           "<AlignmentBar Spacing='3' Thickness='5'/></DesignSettings></TargetConfiguration></patchSpec>"
           "<pages><targetPage totalPatches='10' index='1' " +
           page + ">" + patches + "</targetPage></pages></root>";
}

inline constexpr char inRowOrder[] = "Priority='Row' Rows='3' Columns='4'";

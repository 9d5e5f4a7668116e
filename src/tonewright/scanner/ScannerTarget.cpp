/*
 * Keeps the facts about each kind of scanner target in one constant table and derives names,
 * pictures and the colour engine's code from its entries. Lookups hand out pointers into the
 * table, and other classes read the numbers straight from there: TargetImage takes its thresholds
 * and the place of the grey ramp from an entry, the reference view the place of the batch. Texts
 * are stored untranslated and translated whenever a name is asked for, so the entries can be
 * compile-time constants.
 */
#include "scanner/ScannerTarget.h"

#include "foundation/ChromaforgeSettings.h"

#include <QCoreApplication>

namespace {

using T = ScannerTarget;
using S = ChromaforgeSettings;
// The macro only marks the text for the translators. The lookup happens in targetName, which must
// use the same context, "TargetImage", or the translation isn't found.
constexpr const char* paper = QT_TRANSLATE_NOOP("TargetImage", " (reflective)");
constexpr const char* film = QT_TRANSLATE_NOOP("TargetImage", " (transmissive)");

// The values follow the order of the fields in ScannerTarget, so a field put between others shifts
// every row. The five numbers are resolution, crop mark brightness, ramp width beyond the marks,
// ramp depth below them and white threshold: with 200, 150, 45, 120, 50 the ramp reaches 45 pixels
// past the lower marks on both sides and 120 below them. Rows that end there keep the default
// offset of zero, which means that no batch is marked. The order of the rows is the order of the
// user's choice.
constexpr ScannerTarget targets[] = {
    {ScannerTargetType_Swatchbay24, T::Swatchbay, QT_TRANSLATE_NOOP("TargetImage", "Corvane Swatchbay 24"),
     "Swatchbay 24 ", paper, "", ":/Scanner/Swatchbay24.png", S::CORVANE_SWATCHBAY24_REF, 300, 150, 45, 120, 50},
    {ScannerTargetType_SwatchbaySG, T::Swatchbay, QT_TRANSLATE_NOOP("TargetImage", "Corvane Swatchbay SG"),
     "Swatchbay SG ", paper, "", ":/Scanner/SwatchbaySG.png", S::CORVANE_SWATCHBAYSG_REF, 300, 150, 45, 120, 50},
    {ScannerTargetType_CorvaneReflective,
     T::IT8,
     QT_TRANSLATE_NOOP("TargetImage", "Corvane Reflective"),
     "IT8.7/2",
     paper,
     "",
     ":/Scanner/IT8.png",
     S::CORVANE_IT8_REFLECTIVE_REF,
     200,
     150,
     45,
     120,
     50,
     CropMark_BottomLeft,
     {-50, 130}},
    {ScannerTargetType_CorvaneTransmissive,
     T::IT8,
     QT_TRANSLATE_NOOP("TargetImage", "Corvane Transparency 4x5"),
     "IT8.7/1",
     film,
     "",
     ":/Scanner/IT8.png",
     S::CORVANE_IT8_TRANS_REF,
     300,
     150,
     50,
     120,
     75,
     CropMark_BottomLeft,
     {-35, 150}},
    {ScannerTargetType_KodakReflective,
     T::Q60,
     QT_TRANSLATE_NOOP("TargetImage", "Kodak Reflective"),
     "IT8.7/2",
     paper,
     ", Q60",
     ":/Scanner/Q60.png",
     S::KODAK_IT8_REFLECTIVE_REF,
     200,
     150,
     50,
     120,
     80,
     CropMark_BottomLeft,
     {-50, 130}},
    {ScannerTargetType_KodakTransmissive,
     T::Q60,
     QT_TRANSLATE_NOOP("TargetImage", "Kodak Transparency 4x5"),
     "IT8.7/1",
     film,
     ", Q60",
     ":/Scanner/Q60.png",
     S::KODAK_IT8_REF,
     300,
     150,
     50,
     120,
     80,
     CropMark_BottomLeft,
     {-25, 150}},
    {ScannerTargetType_Kodak35mmTransmissive,
     T::Q60,
     QT_TRANSLATE_NOOP("TargetImage", "Kodak Transparency 35mm"),
     "IT8.7/1",
     film,
     ", Q60E3",
     ":/Scanner/Q60.png",
     S::KODAK_35MM_IT8_REF,
     800,
     100,
     40,
     85,
     80,
     CropMark_BottomLeft,
     {-20, 105}},
    {ScannerTargetType_QuintColorReflective,
     T::HCT,
     QT_TRANSLATE_NOOP("TargetImage", "QuintColor HCT Reflective"),
     "HCT ",
     paper,
     "",
     ":/Scanner/HCT.png",
     S::QUINTCOLOR_HCT_REFLECTIVE_REF,
     200,
     150,
     45,
     120,
     50,
     CropMark_BottomLeft,
     {-250, 140}},
    {ScannerTargetType_QuintColorTransmissive,
     T::HCT,
     QT_TRANSLATE_NOOP("TargetImage", "QuintColor HCT 4x5 Transmissive"),
     "HCT 4x5",
     film,
     "",
     ":/Scanner/HCT.png",
     S::QUINTCOLOR_HCT_4x5_TRANS_REF,
     300,
     150,
     45,
     120,
     50,
     CropMark_BottomLeft,
     {-250, 140}},
    {ScannerTargetType_QuintColor35mmTransmissive,
     T::HCT,
     QT_TRANSLATE_NOOP("TargetImage", "QuintColor HCT 35mm Transmissive"),
     "HCT 35mm",
     film,
     "",
     ":/Scanner/HCT.png",
     S::QUINTCOLOR_HCT_35MM_TRANS_REF,
     800,
     150,
     45,
     120,
     50,
     CropMark_BottomLeft,
     {-250, 140}},
    {ScannerTargetType_HarloVennReflective,
     T::IT8,
     QT_TRANSLATE_NOOP("TargetImage", "Harlo Venn Reflective"),
     "IT8.7/2",
     paper,
     "",
     ":/Scanner/IT8.png",
     S::HARLOVENN_IT8_REFLECTIVE_REF,
     200,
     150,
     45,
     120,
     50,
     CropMark_BottomRight,
     {-250, 140}},
    {ScannerTargetType_HarloVenn35mmTransmissive, T::IT8,
     QT_TRANSLATE_NOOP("TargetImage", "Harlo Venn Transparency 35mm"), "IT8.7/1", film, "", ":/Scanner/IT8.png",
     S::HARLOVENN_IT8_35MM_TRANS_REF, 800, 150, 50, 120, 75},
    {ScannerTargetType_HarloVenn4x5Transmissive, T::IT8,
     QT_TRANSLATE_NOOP("TargetImage", "Harlo Venn Transparency 4x5"), "IT8.7/1", film, "", ":/Scanner/IT8.png",
     S::HARLOVENN_IT8_4x5_TRANS_REF, 300, 150, 50, 120, 75},
    {ScannerTargetType_LaserSoftReflective,
     T::IT8,
     QT_TRANSLATE_NOOP("TargetImage", "LaserSoft Reflective"),
     "IT8.7/2",
     paper,
     "",
     ":/Scanner/IT8.png",
     S::LASERSOFT_IT8_REFLECTIVE_REF,
     200,
     150,
     45,
     120,
     50,
     CropMark_BottomRight,
     {-450, 140}},
    {ScannerTargetType_LaserSoft35mmTransmissive,
     T::IT8,
     QT_TRANSLATE_NOOP("TargetImage", "LaserSoft Transparency 35mm"),
     "IT8.7/1",
     film,
     "",
     ":/Scanner/IT8.png",
     S::LASERSOFT_IT8_35MM_TRANS_REF,
     800,
     150,
     50,
     120,
     75,
     CropMark_BottomRight,
     {-400, 90}},
    {ScannerTargetType_LaserSoft4x5Transmissive,
     T::IT8,
     QT_TRANSLATE_NOOP("TargetImage", "LaserSoft Transparency 4x5"),
     "IT8.7/1",
     film,
     "",
     ":/Scanner/IT8.png",
     S::LASERSOFT_IT8_4x5_TRANS_REF,
     300,
     150,
     50,
     120,
     75,
     CropMark_BottomRight,
     {-400, 90}},
};

} // namespace

std::span<const ScannerTarget> ScannerTarget::allTargetTypes() {
    // The table lives as long as the program, so the span and pointers to its entries stay valid
    // and nobody has to free them.
    return targets;
}

const ScannerTarget* ScannerTarget::find(eScannerTargetType type) {
    // The first entry of a type wins, so a second row with the same type would never be found. A
    // type without a row gives null, which callers have to check.
    const auto found = std::ranges::find(targets, type, &ScannerTarget::type);
    return found == std::end(targets) ? nullptr : found;
}

QString ScannerTarget::targetTypeName() const {
    // Translated at each call, so a name follows the language that is installed at that moment.
    return QCoreApplication::translate("TargetImage", typeName);
}

QString ScannerTarget::targetName() const {
    // "IT8.7/2", " (reflective)" and ", Q60" make "IT8.7/2 (reflective), Q60". The pieces carry
    // their own spaces and commas, as nothing is put between them. Only the middle one is
    // translated.
    return QLatin1String(standard) + QCoreApplication::translate("TargetImage", medium) + QLatin1String(edition);
}

QString ScannerTarget::getIT8CropMarkImage(eCropMarkPosition corner) const {
    // In the order of eCropMarkPosition, which is the index. For CropMark_BottomLeft,
    // ":/Scanner/IT8.png" becomes ":/Scanner/IT8-bottom-left.png", and a picture of that name must
    // be among the resources.
    constexpr const char* corners[] = {"-top-left.png", "-top-right.png", "-bottom-left.png", "-bottom-right.png"};
    return QString(examplePicture).replace(QLatin1String(".png"), QLatin1String(corners[corner]));
}

// The patch count matters only for the IT8 family; the other families are decided by family and
// type alone.
int ScannerTarget::ykTargetType(int patchCount) const {
    constexpr int chart24 = 0, chart140 = 1, shortIT8 = 7, otherIT8 = 10;
    if (family == Swatchbay)
        return type == ScannerTargetType_Swatchbay24 ? chart24 : chart140;
    if (family == HCT)
        return GenericEngineType;
    // The comparison and the "or" bind before the question mark, so either of them chooses
    // shortIT8. A full IT8 has 12 x 22 = 264 colours and 24 greys, 288 in all. With 24 colours
    // fewer it has 240 + 24 = 264, the same as a Q60, and gets the same code.
    return family == Q60 || patchCount == 264 ? shortIT8 : otherIT8;
}

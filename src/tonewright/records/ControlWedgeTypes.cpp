/*
 * Expands short tables of greys into maps from ink percentages to a patch's name and its part in
 * the G7 method, and lists the wedges' display names. Each map is built by patchTypes on the first
 * call of its getter and lives until the program ends, so the returned references stay valid.
 * Lookups compare text, so a caller has to format its inks just as patchTypes does, with
 * AttributeText::fixed2 and commas.
 */
#include "records/ControlWedgeTypes.h"

#include "records/AttributeText.h"

#include <QObject>
#include <QStringList>

#include <iterator>

namespace {

// A grey of a wedge in percent of ink. Magenta and yellow are equal.
struct Grey {
    double cyan;
    double magentaAndYellow;
    const char* kind;
    // Comes last so that an entry can leave it out; only the last entry of tc2011 sets it.
    double black = 0;
};

constexpr const char* gray = "G7_GRAY";
constexpr const char* highlightRange = "G7_HR";
constexpr const char* highlightContrast = "G7_HC";
constexpr const char* shadowContrast = "G7_SC";

// Also serves getIT8_7_4, so a change here alters the answer for both wedges.
constexpr Grey ideAlliance2009[] = {
    {3.1, 2.2, gray},         {10.2, 7.4, gray},        {25, 19, highlightContrast},
    {50, 40, highlightRange}, {75, 66, shadowContrast}, {100, 100, gray},
};

// 49.8 and 50 need an entry each, because keys are matched as text. The last two entries share
// cyan, magenta and yellow and stay apart through black alone.
constexpr Grey tc2011[] = {
    {1.96, 1.18, gray},
    {3.92, 2.75, gray},
    {5.88, 4.31, gray},
    {14.9, 10.98, gray},
    {20, 14.9, gray},
    {25.1, 18.82, gray},
    {30.2, 23.14, gray},
    {34.9, 27.06, gray},
    {40, 31.37, gray},
    {45.1, 35.69, gray},
    {49.8, 40, highlightRange},
    {50, 40, highlightRange},
    {54.9, 45.1, gray},
    {60, 50.2, gray},
    {65.1, 55.29, gray},
    {69.8, 60.39, gray},
    {74.9, 65.88, shadowContrast},
    {80, 71.76, gray},
    {94.9, 92.16, gray},
    {98.04, 96.86, gray},
    {100, 100, gray},
    {100, 100, gray, 80},
};

constexpr Grey p2p[] = {
    {1.96, 1.18, gray},
    {3.92, 2.75, gray},
    {5.88, 4.31, gray},
    {7.84, 5.49, gray},
    {10.2, 7.45, gray},
    {12.55, 9.02, gray},
    {14.9, 10.98, gray},
    {20, 14.9, gray},
    {25.1, 18.82, highlightContrast},
    {30.2, 23.14, gray},
    {34.9, 27.06, gray},
    {37.65, 29.41, gray},
    {40, 31.37, gray},
    {45.1, 35.69, gray},
    {49.8, 40, highlightRange},
    {54.9, 45.1, gray},
    {60, 50.2, gray},
    {65.1, 55.29, gray},
    {69.8, 60.39, gray},
    {74.9, 65.88, shadowContrast},
    {80, 71.76, gray},
    {85.1, 78.04, gray},
    {89.8, 84.31, gray},
    {94.9, 92.16, gray},
    {98.04, 96.86, gray},
    {100, 100, gray},
};

template<std::size_t count>
QMap<QString, QString> patchTypes(const Grey (&greys)[count]) {
    QMap<QString, QString> types;
    for (const Grey& grey : greys) {
        // The order has to match the letters in names, as both are read with the same i. The loop
        // stops at 4 and so leaves out the terminating zero of names.
        const double inks[] = {grey.cyan, grey.magentaAndYellow, grey.magentaAndYellow, grey.black};
        constexpr char names[] = "CMYK";
        QStringList key;
        QStringList name;
        for (int i = 0; i < 4; ++i) {
            key += AttributeText::fixed2(inks[i]);
            name += QChar(names[i]) + AttributeText::general(inks[i]);
        }
        // {100, 100, gray, 80} gives the key "100.00,100.00,100.00,80.00" and the value "C100 M100
        // Y100 K80,G7_GRAY". Inserting a key again would replace its value, so the entries of a
        // table must still differ after rounding to two decimals.
        types.insert(key.join(','), name.join(' ') + ',' + grey.kind);
    }
    return types;
}

} // namespace

const QMap<ControlWedgeType, QString>& ControlWedgeTypes::getControlWedges() {
    // The names are translated on the first call and then kept, so the translator has to be
    // installed by then. ControlWedgeType_None has no entry.
    static const QMap<ControlWedgeType, QString> names{
        {ControlWedgeType_IDEAlliance2009, QObject::tr("IDEAlliance ISO 12647-7 2009 Color Control Wedge")},
        {ControlWedgeType_IDEAlliance2013Sondor, QObject::tr("IDEAlliance ISO 12647-7 2013 Control Wedge: Sondor")},
        {ControlWedgeType_IDEAlliance2013Feedra, QObject::tr("IDEAlliance ISO 12647-7 2013 Control Wedge: Feedra")},
        {ControlWedgeType_TC2011Feedra, QObject::tr("IDEAlliance TC2011 Color Control Wedge: Feedra")},
        {ControlWedgeType_IT8_7_4Feedra, QObject::tr("IT8-7-4 Color Control Wedge: Feedra")},
        {ControlWedgeType_P2P25XaFeedra, QObject::tr("P2P25Xa Color Control Wedge: Feedra")},
        {ControlWedgeType_UgraFograV3AED, QObject::tr("Ugra/Fogra Media Wedge CMYK V3 AED")},
        {ControlWedgeType_UgraFograV3ED, QObject::tr("Ugra/Fogra Media Wedge CMYK V3 ED")},
        {ControlWedgeType_UgraFograV3LFP, QObject::tr("Ugra/Fogra Media Wedge CMYK V3 LFP")},
        {ControlWedgeType_JapanColorStripSondor, QObject::tr("Japan Color Control Strip: Sondor")},
        {ControlWedgeType_JapanColorStripGantrel, QObject::tr("Japan Color Control Strip: Gantrel")},
        {ControlWedgeType_JapanColorProofGantrel, QObject::tr("Japan Color Proof Equip/Operation Coated: Gantrel")},
        {ControlWedgeType_JapanColorProofFeedra, QObject::tr("Japan Color Proof Equip/Operation Coated: Feedra")},
    };
    return names;
}

const QMap<QString, QString>& ControlWedgeTypes::getIDEAlliance2009() {
    static const QMap<QString, QString> types = patchTypes(ideAlliance2009);
    return types;
}

const QMap<QString, QString>& ControlWedgeTypes::getIDEAllianceTC2011() {
    static const QMap<QString, QString> types = patchTypes(tc2011);
    return types;
}

const QMap<QString, QString>& ControlWedgeTypes::getP2P() {
    static const QMap<QString, QString> types = patchTypes(p2p);
    return types;
}

// The same greys stand on this wedge.
const QMap<QString, QString>& ControlWedgeTypes::getIT8_7_4() {
    return getIDEAlliance2009();
}

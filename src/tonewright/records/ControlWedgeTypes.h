#pragma once

#include <QMap>
#include <QString>

// The control wedges that a print's quality is judged by. The part of a name after the colon is the instrument that the
// wedge is laid out for.
enum ControlWedgeType : int {
    ControlWedgeType_None = -1,
    ControlWedgeType_IDEAlliance2009 = 0,
    ControlWedgeType_IDEAlliance2013Sondor = 1,
    ControlWedgeType_IDEAlliance2013Feedra = 2,
    ControlWedgeType_TC2011Feedra = 3,
    ControlWedgeType_IT8_7_4Feedra = 4,
    ControlWedgeType_P2P25XaFeedra = 5,
    ControlWedgeType_UgraFograV3AED = 8,
    ControlWedgeType_UgraFograV3ED = 9,
    ControlWedgeType_UgraFograV3LFP = 10,
    ControlWedgeType_JapanColorStripSondor = 11,
    ControlWedgeType_JapanColorStripGantrel = 12,
    ControlWedgeType_JapanColorProofGantrel = 13,
    ControlWedgeType_JapanColorProofFeedra = 14,
};

// The names of the wedges, and which of their patches the G7 method looks at: from "50.00,40.00,40.00,0.00", the inks
// in percent, to "C50 M40 Y40 K0,G7_HR", the patch's name and its part in the method.
struct ControlWedgeTypes {
    static const QMap<ControlWedgeType, QString>& getControlWedges();
    static const QMap<QString, QString>& getIDEAlliance2009();
    static const QMap<QString, QString>& getIDEAllianceTC2011();
    static const QMap<QString, QString>& getP2P();
    static const QMap<QString, QString>& getIT8_7_4();
};

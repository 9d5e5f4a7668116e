// A text file with everything that goes into a profile build.

#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/FileUtility.h"
#include "records/ProfileSettingsInfo.h"

#include <QFile>
#include <QTextStream>

namespace {

// Fixed notation with six decimals, never an exponent: 0.5 becomes 0.500000. This keeps logs of
// two builds easy to compare.
QString number(double value) {
    return QString::number(value, 'f', 6);
}

// A tab follows each coordinate, the last one too, so the next colour can be appended directly as
// further columns.
QString coordinates(_YKColor* color) {
    QString text;
    for (const double value : RefraxSDKWrapper::getColorCords(color))
        text += number(value) + '\t';
    return text;
}

// Writes one row per patch with its index, target and M2 measurement. If either set of colours
// can't be had, a line saying so takes the place of the whole table, and the settings written
// before it remain.
void writeRows(QTextStream& out, QList<YKCT::Patch>& patches) {
    using YKCT::ColorValue;
    YKCT::PatchVec all(patches);
    QVector<_YKColor*> targets, measurements;
    if (!all.ykTargets(targets)) {
        out << "Error getting targets from patches\n";
        return;
    }
    if (!all.ykMeasurements(IlluminationMode_M2, YKCT::ByFirstColorSpace(ColorValue::printMeasurementColorSpaces()),
                            measurements)) {
        out << "Error getting M2 measurements from patches\n";
        return;
    }
    // Both lists are read by patch index, so they must have one entry for each patch, in patch
    // order.
    for (int i = 0; i < patches.size(); ++i)
        out << '[' << i << "] -> " << coordinates(targets[i]) << coordinates(measurements[i]) << '\n';
}

} // namespace

// Writes the settings first and the patches last. The file name is fixed and opening for writing
// empties the file, so it holds the latest call only. If it can't be opened, the method returns
// without a word, and the caller learns nothing of it.
void RefraxSDKWrapper::saveProfileDataTofile(const QString& profileName, const ProfileSettingsInfo& settings,
                                             int targetCount, QList<YKCT::Patch>& patches) {
    // The name is appended as it is, so the logger path has to end with a separator.
    QFile file(FileUtility::getInstance()->getLoggerPath() + "creating_profile_log.txt");
    if (!file.open(QFile::WriteOnly | QFile::Text))
        return;
    const QList<BlackCoordinate> curve = settings.getBlackCoordinates();
    const YKCT::LabColorValue& white = settings.profileWhitePoint;
    QTextStream out(&file);
    // The target count is written as the caller gave it, while the number of patches further down
    // is counted from the list, so the two can be compared.
    out << "ProfileName = " << profileName << '\n'
        << "ColorSpace = " << settings.getColorSpace() << '\n'
        << "Number of Target Colors = " << targetCount << '\n'
        << "Intelligent Black = " << settings.getIntelligentBlack() << '\n'
        << "Black Type = " << settings.getBlackType() << '\n'
        << "Black Curve Type = " << settings.getBlackCurveType() << '\n'
        << "Max Black = " << number(settings.getMaxBlackInk()) << '\n'
        << "Black Start = " << settings.getBlackStart() << '\n'
        << "Black Width = " << settings.getBlackWidth() << '\n'
        << "Ink Limit = " << number(settings.getInkLimit()) << '\n'
        << "Smoothness= " << number(settings.getSmoothness()) << '\n'
        << "Contrast= " << number(settings.getContrast()) << '\n'
        << "Saturation= " << number(settings.getSaturation()) << '\n'
        << "Neutralize Gray = " << number(settings.getNeutralizeGray()) << '\n'
        << "num KL values= " << curve.size() << '\n'
        << "K values = ";
    // K and L get a line each, in the same order: the third K belongs to the third L.
    for (const BlackCoordinate& point : curve)
        out << ' ' << number(point.getKPoint());
    out << "\nL values= ";
    for (const BlackCoordinate& point : curve)
        out << ' ' << number(point.getLPoint());
    out << "\nWhite Point Type = " << settings.profileWhitePointType << '\n'
        << "White Point L = " << number(white.L()) << '\n'
        << "White Point a = " << number(white.a()) << '\n'
        << "White Point b = " << number(white.b()) << "\n\n"
        << "Geometry = " << int(settings.getGeometry()) << '\n'
        << "ICC Version = " << settings.getIccVersion() << '\n'
        << "Number of Patches = " << patches.size() << '\n';
    writeRows(out, patches);
}

/*
 * Straightens a display's curves while it is measured, and afterwards brings the former ones back
 * or installs a new profile. startMeasurement() first undoes what an earlier measurement left,
 * then straightens the curves; putBackProfile() ends that state again.
 * installProfileAndSetDisplayLuts() switches between the former profile, which is only shown, and
 * a new one, which is installed. The class has no fields: whatever has to be remembered is with
 * the colour engine, EizoUtil or the options. Failures are logged or handed back as text for the
 * user.
 */
#include "display/measurement/DisplayUtility.h"

#include "colour/EngineHandles.h"
#include "colour/ProfilesDirectory.h"
#include "display/othermonitors/EizoUtil.h"
#include "foundation/Logger.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplayProfileUtil.h"

#include <refrax/display.h>

namespace {

bool setCurvesAside(int displayIndex) {
    RFStatus status = YK_OK;
    YKSetLUTsAside(displayIndex, &status);
    return status == YK_OK ||
           Logger::display().fail(QStringLiteral("Failed to set linear luts on display index: %1. Error Code: %2")
                                      .arg(displayIndex)
                                      .arg(status));
}

// A display counts as connected when the engine has something to return for its index. The
// position is only asked for because the call needs somewhere to put it.
bool isConnected(int displayIndex) {
    int left = 0, top = 0;
    return bool(EngineText(YKDisplayGetScreen(displayIndex, &left, &top)));
}

// To be looked at. Without a profile the curves are straight.
bool showCurvesOf(const QString& profile, int displayIndex) {
    if (!DisplayProfileUtil::hasVideoLuts(displayIndex))
        return true; // only pictures look different
    // Straight curves come first. If the profile has no curves to extract, nothing more is set,
    // status is still YK_OK, and the straight ones stay as a success.
    if (!setCurvesAside(displayIndex))
        return false;
    QVector<unsigned short> table;
    RFStatus status = YK_OK;
    if (DisplayProfileUtil::extractVideoLuts(profile, table))
        YKSetLUTs(displayIndex, table.constData(), table.size(), &status);
    return status == YK_OK;
}

} // namespace

RememberedFile DisplayUtility::profileOf(int displayIndex) {
    return RememberedFile(ProfilesDirectory::getInstance()->getCurrentProfilePath(displayIndex));
}

QString DisplayUtility::objectionTo(const DisplayProfileOptionsInfo& targets, bool hasOwnTables) {
    // The page for them takes any two numbers as a white point.
    const QList<double> white = targets.getWhitePointYxy();
    // Entries 1 and 2 are x and y, and 1 - x - y has to stay above 0. So 0.31 and 0.33 pass with a
    // sum of 0.64, while 0.6 and 0.5 make 1.1 and are refused. A list with fewer than three
    // numbers passes, as there is nothing to check.
    const bool isColor = white.size() < 3 || (white[1] > 0 && white[2] > 0 && white[1] + white[2] < 1);
    if (!isColor)
        return tr("No color has the target white point. Please choose another one.");

    QStringList changes; // as the page for them calls it
    if (!targets.isNativeWhitePoint())
        changes += tr("White Point: Native");
    if (!targets.isNativeLuminance())
        changes += tr("Luminance: Native");
    if (targets._contrastRatioType != ContrastRatioType_Native)
        changes += tr("Contrast Ratio: Native");
    if (targets._ambientSmartControl)
        changes += tr("Roomsense: off");
    // Targets that aren't native are an obstacle only when neither the monitor's own tables nor
    // the video card can carry them. A luminance target alone then gives a list of one line; with
    // hasOwnTables the same target gives an empty answer.
    if (hasOwnTables || changes.isEmpty() || DisplayProfileUtil::hasVideoLuts(targets._displayId))
        return {};
    return tr("Here no program can calibrate this display. In a session on X11 or in GNOME one usually can.") + "\n\n" +
           tr("It can only be profiled as it is. For that, please choose:") + '\n' + changes.join('\n');
}

QString DisplayUtility::adviceWithoutCurves(bool hasOwnTables) {
    const QString advice =
        tr("If your desktop's color settings have a profile for this display, please remove it there "
           "until the display has been measured. Else its colors may be measured, too.");
    return hasOwnTables ? advice
                        : tr("Here no program can calibrate this display, so it is profiled as it is, with its own "
                             "gamma.") +
                              "\n\n" + advice;
}

bool DisplayUtility::installProfileAndSetDisplayLuts(const QString& path, int displayIndex, bool before,
                                                     QString& error) {
    error.clear();
    // A display that is gone is no error: the answer is true and the text empty, although nothing
    // was shown or installed.
    if (!isConnected(displayIndex)) {
        YKPutBackLUTs(); // once it is there again
        return true;
    }
    EizoUtil& monitors = EizoUtil::getInstance();
    // A failure here doesn't end the method. The profile is still dealt with, and if that fails
    // too, its text replaces this one.
    if (monitors.isCalibrated(displayIndex) && !monitors.restoreSettings(displayIndex, before))
        error = tr("Failed to restore the %1 display LUTs for display: %2")
                    .arg(before ? tr("original") : tr("new"))
                    .arg(displayIndex);
    QString reason;
    if (before) {
        if (!showCurvesOf(path, displayIndex))
            error = tr("The look-up tables of the display could not be set.");
    } else if (path.isEmpty()) {
        error = tr("Empty profile name. Unable to install and activate");
    } else if (!DisplayProfileUtil::installAndActivateProfile(path, displayIndex, reason)) {
        error = tr("Failed to install and active profile: %1").arg(reason);
    }
    return error.isEmpty();
}

bool DisplayUtility::startMeasurement(DisplayProfileOptionsInfo& options) {
    // The order matters: monitor settings are put back before they are forgotten, and the curves
    // are straightened last, since putting back afterwards would undo that.
    putBackProfile(); // of a display that was measured before
    EizoUtil::getInstance().forgetSettings();
    options._profileBeforeMeasurement = ProfilesDirectory::getInstance()->getCurrentProfilePath(options._displayId);
    return setCurvesAside(options._displayId);
}

bool DisplayUtility::keepCurves(int displayIndex) {
    return YKKeepLUTs(displayIndex) ||
           Logger::display().fail(QStringLiteral("Display %1 has lost its luts to another program.").arg(displayIndex));
}

QString DisplayUtility::disturbance() {
    return tr(
        "Another program changes the colors of the display. Please switch off what does so, such as night colors.");
}

void DisplayUtility::putBackProfile() {
    RFStatus status = YK_OK;
    YKPutBackLUTs(&status);
    // Only logged, so that the monitor's own settings are put back even when the engine fails.
    if (status != YK_OK)
        Logger::display().fail(QStringLiteral("Failed to put back the luts. Error Code: %1").arg(status));
    EizoUtil::getInstance().putBackSettings();
}

void DisplayUtility::leaveWorkflow() {
    putBackProfile();
}

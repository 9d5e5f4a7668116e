// Colour differences, the light of a spectrum, and colours as the application's own profiles see them.

#include "colour/LabColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "colour/RecentTransform.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "foundation/Logger.h"

#include <refrax/colour.h>
#include <refrax/profile.h>
#include <refrax/science.h>

#include <cmath>

namespace {

using YKCT::LabColorValue;

// The formula is called with both colours, then the weights in the order given, then the status.
// The result is written only on success, so the caller's value survives a false.
template<class Formula, class... Weights>
bool deltaE(Formula formula, const QVector<double>& first, const QVector<double>& second, double& result,
            Weights... weights) {
    // The engine is told to read three values from each, so a shorter vector would be read beyond
    // its end. Further values are ignored.
    if (first.size() < 3 || second.size() < 3)
        return false;
    RFStatus status = YK_OK;
    const EngineColor reference(YKColorCreate(first.constData(), 3, YK_LAB, 0));
    const EngineColor sample(YKColorCreate(second.constData(), 3, YK_LAB, 0));
    const double difference = formula(reference.get(), sample.get(), weights..., &status);
    if (status != YK_OK)
        return false;
    result = difference;
    return true;
}

// The engine isn't told how many samples there are: it reads a full spectrum.
template<class Function, class... Arguments>
double ofSpectrum(Function function, const QList<double>& spectrum, QString& text, Arguments... arguments) {
    constexpr int fullCount = 36;
    const QVector<double> samples = spectrum.toVector();
    RFStatus status = YK_OK;
    // A spectrum of any other length is passed as null, and the status text then tells what the
    // engine made of it. The extra arguments go between the samples and the status.
    const double result = function(samples.size() == fullCount ? samples.data() : nullptr, arguments..., &status);
    text = RefraxSDKWrapper::statusCodeToQString(status);
    return result;
}

// Lines of equal colour temperature in the CIE 1960 diagram, after Robertson.
struct Isotherm {
    // A million divided by the temperature in kelvin. The point u, v is where the line crosses the
    // curve of black bodies, and slope is the line's direction there.
    int mired;
    double u, v, slope;

    // Zero mired is an infinite temperature; 1e8 stands in for it, so that its reciprocal is
    // almost zero and nothing divides by zero. 150 mired gives 6666.67, rounded to 6667.
    double kelvin() const { return mired ? std::round(1e6 / mired) : 1e8; }
    // Signed distance of a point from the line. The sign tells the side, which pxy2Kelvin() uses
    // to find the enclosing pair; the root scales lines of different slope to the same measure.
    double distance(double u0, double v0) const {
        return ((v0 - v) - (u0 - u) * slope) / std::sqrt(slope * slope + 1.0);
    }
};
// Must stay in order of rising mired, since pxy2Kelvin() takes neighbours in this table as
// neighbours in temperature. The step is 10 up to 100 and 25 from there on.
constexpr Isotherm isotherms[] = {
    {0, 0.18006, 0.26352, -0.24341},   {10, 0.18066, 0.26589, -0.25479},  {20, 0.18133, 0.26846, -0.26876},
    {30, 0.18208, 0.27119, -0.28539},  {40, 0.18293, 0.27407, -0.30470},  {50, 0.18388, 0.27709, -0.32675},
    {60, 0.18494, 0.28021, -0.35156},  {70, 0.18611, 0.28342, -0.37915},  {80, 0.18740, 0.28668, -0.40955},
    {90, 0.18880, 0.28997, -0.44278},  {100, 0.19032, 0.29326, -0.47888}, {125, 0.19462, 0.30141, -0.58204},
    {150, 0.19962, 0.30921, -0.70471}, {175, 0.20525, 0.31647, -0.84901}, {200, 0.21142, 0.32312, -1.0182},
    {225, 0.21807, 0.32909, -1.2168},  {250, 0.22511, 0.33439, -1.4512},  {275, 0.23247, 0.33904, -1.7298},
    {300, 0.24010, 0.34308, -2.0637},  {325, 0.24792, 0.34655, -2.4681},  {350, 0.25591, 0.34951, -2.9641},
    {375, 0.26400, 0.35200, -3.5814},  {400, 0.27218, 0.35407, -4.3633},  {425, 0.28039, 0.35577, -5.3762},
    {450, 0.28863, 0.35714, -6.7262},  {475, 0.29685, 0.35823, -8.5955},  {500, 0.30505, 0.35907, -11.324},
    {525, 0.31320, 0.35968, -15.628},  {550, 0.32129, 0.36011, -23.325},  {575, 0.32931, 0.36038, -40.770},
    {600, 0.33724, 0.36051, -116.45},
};

// The profile that stands for a device with that many channels; empty for none.
QString deviceProfile(int channels) {
    const ProfilesDirectory* profiles = ProfilesDirectory::getInstance();
    switch (channels) {
    case 3:
        return profiles->getRGBProfilePath();
    case 4:
        return profiles->getCMYKProfilePath();
    case 5:
        return profiles->getCMYKPlus1ProfilePath();
    case 6:
        return profiles->getCMYKPlus2ProfilePath();
    case 7:
        return profiles->getCMYKPlus3ProfilePath();
    case 8:
        return profiles->getCMYKPlus4ProfilePath();
    // Fewer than three channels or more than eight have no profile, and
    // convertTargetColorToEstimatedLab() then gives up without logging.
    default:
        return {};
    }
}

} // namespace

// --- Differences

bool RefraxSDKWrapper::getDeltaEAB(const QVector<double>& first, const QVector<double>& second, double& result) {
    return LabColorValue::getDeltaEAB(first, second, result);
}

bool RefraxSDKWrapper::getDeltaECMC(const QVector<double>& first, const QVector<double>& second, double l, double c,
                                    double& result) {
    return deltaE(YKCalculateDeltaECMC, first, second, result, l, c);
}

bool RefraxSDKWrapper::getDeltaE94(const QVector<double>& first, const QVector<double>& second, double kL, double kC,
                                   double kH, double& result) {
    return deltaE(YKCalculateDeltaE94WithLch, first, second, result, kL, kC, kH);
}

bool RefraxSDKWrapper::getDeltaE2000(const QVector<double>& first, const QVector<double>& second, double kL, double kC,
                                     double kH, double& result) {
    return LabColorValue::getDeltaE2000(first, second, kL, kC, kH, result);
}

QList<double> RefraxSDKWrapper::getColorCords(_YKColor* color) {
    // The engine writes into a plain buffer, so the room has to be made first. Asking for the
    // number lets this serve colours of any space.
    QVector<double> coordinates(YKColorGetNumberOfCoordinates(color));
    YKColorGetCoordinates(color, coordinates.data());
    return coordinates.toList();
}

// --- Light

double RefraxSDKWrapper::getLUXFromSpectral(const QList<double>& spectrum, QString& status) {
    return ofSpectrum(YKGetLUXFromSpectral, spectrum, status);
}

double RefraxSDKWrapper::getCRIFromSpectral(const QList<double>& spectrum, int* rounded, char* text, QString& status) {
    return ofSpectrum(YKGetCRIFromSpectral, spectrum, status, rounded, text);
}

double RefraxSDKWrapper::getColorTempFromSpectralReflectance(const QList<double>& spectrum, QString& status) {
    return ofSpectrum(YKGetColorTempFromSpectralReflectance, spectrum, status);
}

// Here the number of samples goes along, so this method doesn't insist on 36 as ofSpectrum() does.
// If the colour can't be created the result is -1.0, and the status text names the reason.
double RefraxSDKWrapper::getColorTempFromSpectralEmissive(const QList<double>& spectrum, QString& status) {
    RFStatus error = YK_OK;
    const EngineColor color(YKColorCreate(spectrum.toVector().constData(), spectrum.size(), YK_SPECTRAL, 0, &error));
    const double kelvin = color ? YKGetColorTempFromSpectralEmissive(color.get(), &error) : -1.0;
    status = statusCodeToQString(error);
    return kelvin;
}

// Converts x, y to CIE 1960 u, v, finds the two isotherms that enclose the point and interpolates
// between them. For x 0.3127 and y 0.3290, u is 0.1978 and v 0.3122. The distances are about
// 0.0014 from the 150 mired line and -0.0080 from the 175 one, so the share is 0.15 and the
// temperature about 6504, returned as 6500.
double RefraxSDKWrapper::pxy2Kelvin(double x, double y) {
    const double u = 2 * x / (6 * y - x + 1.5);
    const double v = 3 * y / (6 * y - x + 1.5);
    for (const Isotherm* line = isotherms; line + 1 != std::end(isotherms); ++line) {
        const Isotherm& next = line[1];
        const double before = line->distance(u, v);
        const double after = next.distance(u, v);
        // Equal signs mean that the point lies on the same side of both lines. A point exactly on
        // the next line is accepted and gets a share of 1. Because the test is negated, NaN
        // distances are skipped as well and the loop runs out.
        if (after != 0.0 && !(before / after <= 0.0))
            continue; // not between these two
        const double share = before / (before - after);
        // Interpolates the reciprocals of the temperatures, in which the isotherms are nearly
        // evenly spaced, and not the temperatures themselves.
        const double kelvin = 1 / (1 / line->kelvin() + share * (1 / next.kelvin() - 1 / line->kelvin()));
        // Cuts down to a multiple of 5 and doesn't round: 6503.9 becomes 6503 and then 6500.
        return std::trunc(std::trunc(kelvin) / 5) * 5;
    }
    // No pair encloses the point, so 0.0 means that there is no temperature to give.
    return 0.0;
}

// --- Through profiles

QColor RefraxSDKWrapper::convertLab2RGB(double L, double a, double b) {
    LabColorValue lab(L, a, b);
    QVector<double> rgb;
    // The default QColor is invalid, so a caller can tell a failed conversion from black.
    if (!lab.convertWithProfile(ProfilesDirectory::getInstance()->getRGBProfilePath(), rgb) || rgb.size() < 3)
        return {};
    // The conversion to int drops fractions: 127.9 becomes 127.
    return QColor(int(rgb[0]), int(rgb[1]), int(rgb[2]));
}

// The number of values selects both the device profile and the colour space. After that the colour
// goes through the transform to Lab. The output is set only when all steps have succeeded, so on
// false it keeps its old value.
bool RefraxSDKWrapper::convertTargetColorToEstimatedLab(const QVector<double>& values, LabColorValue& lab) {
    // The default argument is evaluated where fail() is called, so the log shows the step that
    // failed and not this lambda.
    const auto fail = [](const QString& text, std::source_location where = std::source_location::current()) {
        Logger::general().error(sourceLocation(where), text);
        return false;
    };
    const QString profile = deviceProfile(values.size());
    if (profile.isEmpty())
        return false;
    RFStatus status = YK_OK;
    const EngineColor target(YKColorCreate(values.constData(), values.size(),
                                           RefraxUtilities::getYKColorSpaceFromNumberOfCoordinates(values.size()), 0,
                                           &status));
    if (!target || status != YK_OK)
        return fail(
            QStringLiteral("Error calling YKColorCreate() in RefraxSDKWrapper::convertTargetColorToEstimatedLab()"));

    const QString labProfile = ProfilesDirectory::getInstance()->getLabProfilePath();
    // Kept from call to call, and one for each thread, so that threads don't share its state and
    // no lock is needed.
    thread_local RecentTransform recent;
    const EngineTransform& transform = recent.between(profile, labProfile, status);
    if (!transform || status != YK_OK)
        return fail(QStringLiteral("Error getting the handle for Lab profile : %2 and device profile : %1")
                        .arg(profile, labProfile));

    const EngineColor estimate(YKTransformDoTransform(transform.get(), target.get(), &status));
    if (!estimate || status != YK_OK)
        return fail(QStringLiteral("RefraxSDKWrapper::convertTargetColorToEstimatedLab(): "
                                   "Error calling YKTransformDoTransform() : %1")
                        .arg(status));
    // YKColorGetCoordinates() isn't told how much room there is. Exactly three coordinates must be
    // certain before it fills the vector of three below.
    if (YKColorGetNumberOfCoordinates(estimate.get(), &status) != 3 || status != YK_OK)
        return fail(QStringLiteral("RefraxSDKWrapper::convertTargetColorToEstimatedLab(): "
                                   "Error calling YKColorGetNumberOfCoordinates() : %1")
                        .arg(status));
    QVector<double> coordinates(3);
    YKColorGetCoordinates(estimate.get(), coordinates.data(), &status);
    if (status != YK_OK)
        return fail(QStringLiteral("RefraxSDKWrapper::convertTargetColorToEstimatedLab(): "
                                   "YKColorGetCoordinates() failed. Error=%1.")
                        .arg(status));
    lab.setCoordinates(coordinates);
    return true;
}

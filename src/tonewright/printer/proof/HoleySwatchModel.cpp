/*
 * Reads the target's spectral colours once and makes two charts of them: an sRGB one for the
 * screen, built in the constructor, and one in the profile's own values, built by
 * setActiveProfile(). For the second, the spectra become L*a*b* values and these go through the
 * profile. The L*a*b* values are kept, because the gamut marks of both charts are worked out from
 * them. Path, colour space, L*a*b* values and output chart belong together: setActiveProfile()
 * replaces them as a set, and followProfile() clears them as a set.
 */
#include "printer/proof/HoleySwatchModel.h"

#include "colour/ProfilesDirectory.h"
#include "engine/CxfWrapper.h"
#include "engine/EngineCall.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/FileUtility.h"
#include "records/LightingInfo.h"
#include "records/ProfileSettingsInfo.h"
#include "records/SharedConstants.h"
#include "vocabulary/TestChartColorSpaces.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/colour.h>
#include <refrax/profile.h>
#include <refrax/science.h>

#include <QFileInfo>
#include <QScopeGuard>

namespace {

// The numbers go to the chart engine as they are, one for each patch, so they can't be renumbered
// freely.
enum GamutWarning { NoMark = 0, MarkOnLight = 1, MarkOnDark = 2 };

// Builds a new engine colour from the components of another and hands it over to the caller.
// Nothing is converted: the space has to be the one that the components are already in.
EngineColor copyOf(_YKColor* color, YKColorSpace space) {
    const QVector<double> values = RefraxSDKWrapper::getColorCords(color).toVector();
    return EngineColor(YKColorCreate(values.constData(), values.size(), space, 0));
}

} // namespace

HoleySwatchModel::HoleySwatchModel() {
    // Without the spectra there is nothing to convert. The model exists all the same, with a
    // preview that renders as a null pixmap.
    if (initSpectralPatches())
        completed(QStringLiteral("sRGB convert failed."), [this] { _previewChart.create(srgbPatches()); });
}

// --- The target's colours

bool HoleySwatchModel::initSpectralPatches() {
    const YKStreamHandle stream = CxfWrapper::openReadCxfStream(SWATCHBAY24_CXF_RESOURCE);
    if (stream == CxfWrapper::NOT_A_HANDLE)
        return Logger::general().fail(
            QStringLiteral("Error opening Holey Swatch Color Chart resource: %1").arg(SWATCHBAY24_CXF_RESOURCE));
    // Set up as soon as the stream is open, so that it is closed on each way out, also when
    // reading fails.
    const auto close = qScopeGuard([stream] { CxfWrapper::closeCxfStream(stream); });
    QVector<_YKColor*> colors;
    if (!CxfWrapper::deserializeMeasurementsFromCxf(stream, colors))
        return Logger::general().fail(
            QStringLiteral("Error reading Holey Swatch Color Chart resource: %1").arg(SWATCHBAY24_CXF_RESOURCE));
    for (_YKColor* const color : std::as_const(colors))
        _spectralPatches.push_back(copyOf(color, YK_SPECTRAL));
    return true;
}

std::vector<EngineColor> HoleySwatchModel::srgbPatches() const {
    const EngineSpaceDefinition srgb(YKCreate_sRGB_ColorSpaceDefinition());
    std::vector<EngineColor> colors;
    for (const EngineColor& spectrum : _spectralPatches)
        colors.emplace_back(ENGINE_CALL(YKConvertColorWithColorSpaceDefinition, spectrum.get(), srgb.get()));
    return colors;
}

// As the profile sees colours: under the light that it was made for, adapted to D50. That of another program's profile
// isn't known, and D50 itself comes nearest.
std::vector<EngineColor> HoleySwatchModel::labPatches(const QString& profile) const {
    LightingInfo lighting;
    // The default goes in first, and the profile's own settings, where it has any, are read over
    // it. The other way round D50 would replace them.
    lighting.reset(YK_ILLUMINANT_D50);
    ProfileSettingsInfo settings;
    if (const QString text = CxfWrapper::getCxfStringFromProfile(profile); !text.isEmpty()) {
        CxfWrapper::deSerializePrinterProfileParams(text, lighting);
        CxfWrapper::deSerializePrinterProfileParams(text, settings, false);
    }
    std::vector<EngineColor> colors;
    for (const EngineColor& patch : _spectralPatches) {
        YKCT::SpectralColorValue spectrum;
        spectrum = patch.get();
        YKCT::LabColorValue lab;
        // One colour that can't be converted ends the whole list, as a shorter one would move the
        // later patches away from their holes. setActiveProfile() has changed no member by then.
        if (!spectrum.convertTo(lab, lighting, settings.getChromaticAdaptationType()))
            throw EngineFailure(QStringLiteral("Error converting spectral data to L*a*b* colors."));
        colors.push_back(copyOf(lab, YK_LAB));
    }
    return colors;
}

std::vector<EngineColor> HoleySwatchModel::outputPatches(const std::vector<EngineColor>& labPatches,
                                                         _YKProfile* profile) {
    // Absolute, because the print is compared with the target itself: a relative intent would map
    // the white to that of the paper and shift all colours with it.
    constexpr int absoluteColorimetric = 3;
    const EngineProfile lab(
        ENGINE_CALL(YKProfileFromPathCreate, engineText(ProfilesDirectory::getInstance()->getLabProfilePath()).get()));
    // The order gives the direction: from L*a*b* into the values of the given profile.
    const YKProfileRef profiles[] = {lab.get(), profile};
    const EngineTransform transform(ENGINE_CALL(YKTransformCreate, profiles, 2, absoluteColorimetric));
    std::vector<EngineColor> colors;
    for (const EngineColor& color : labPatches)
        colors.emplace_back(ENGINE_CALL(YKTransformDoTransform, transform.get(), color.get()));
    return colors;
}

// --- The profile

bool HoleySwatchModel::setActiveProfile(const QString& path) {
    const auto fail = [&](const QString& text) {
        return Logger::general().fail("HoleySwatchModel::setActiveProfile(): " + text);
    };
    if (!QFileInfo::exists(path))
        return fail(QStringLiteral("Profile '%1' does not exist.").arg(path));
    const RememberedFile file(WorkspaceUtilities::completeNativePath(QFileInfo(path)));
    const EngineProfile profile(YKProfileFromPathCreate(engineText(path).get()));
    if (!profile)
        return fail(QStringLiteral("Could not get profile from '%1'.").arg(path));
    const YKColorSpace engineSpace = YKProfileGetColorSpace(profile.get());
    const TestChartColorSpace space = TestChartColorSpaces::convertFromYKColorSpace(engineSpace);
    if (space == TestChartColorSpace_Unset)
        return fail(
            QStringLiteral("Profile '%1' is for undefined color space %2.").arg(path, QString::number(engineSpace)));

    // What is new is built in local variables and moved into the members only once the chart
    // exists. A profile that fails halfway therefore leaves the active one whole.
    std::vector<EngineColor> lab;
    auto chart = std::make_unique<HoleySwatchChart>();
    bool isCreated = false;
    completed(QStringLiteral("Unknown error in HoleySwatchModel::setActiveProfile()"), [&] {
        lab = labPatches(path);
        isCreated = chart->create(outputPatches(lab, profile.get()));
    });
    if (!isCreated)
        return false;
    emit sgAnimateUpdate(WorkflowStep_Swatchbay);
    _labPatches = std::move(lab);
    _outputChart = std::move(chart);
    _profile = file;
    _colorSpace = space;
    // Has to come after _profile is set, since the path is taken from there.
    _gamut.setProfile(profilePath());
    return true;
}

bool HoleySwatchModel::followProfile() {
    using State = RememberedFile::State;
    // The same content under the same or another name needs no new charts. Changed content is
    // loaded again. If that fails, or the state is any other, the profile is given up below.
    const State state = _profile.look();
    // The path is passed as a copy: a reference would point into _profile, which
    // setActiveProfile() assigns.
    if (state == State::Same || state == State::Renamed ||
        (state == State::Changed && setActiveProfile(QString(profilePath()))))
        return true;
    // Nothing of the former one may be printed in its name.
    _profile = {};
    // An empty path stands for no profile, so what was derived from the former one goes with it.
    // _gamut needs no reset, because setPatchGamutWarning() returns before asking it while the
    // path is empty.
    _colorSpace = TestChartColorSpace_Unset;
    _labPatches.clear();
    _outputChart.reset();
    // The preview doesn't depend on the profile and stays. Only the marks on it came from there.
    _previewChart.setPatchGamutWarning({});
    return false;
}

QString HoleySwatchModel::getProfileColorSpaceName() const {
    return profilePath().isEmpty()
               ? QString()
               : RefraxSDKWrapper::getColorSpaceName(TestChartColorSpaces::convertToYKColorSpace(_colorSpace));
}

// --- The charts

int HoleySwatchModel::getGamutWarningStyle(_YKColor* lab) const {
    if (!_gamut.isOutOfGamut(lab))
        return NoMark;
    // The first component is L*, and the mark is chosen to stand out from the patch: 35.1 gives
    // MarkOnLight, while 35.0 still gives MarkOnDark.
    return RefraxSDKWrapper::getColorCords(lab).value(0) > 35.0 ? MarkOnLight : MarkOnDark;
}

int HoleySwatchModel::setPatchGamutWarning(bool on) {
    if (profilePath().isEmpty())
        return -1;
    QVector<int> styles;
    // When the marks are turned off the loop doesn't run. The empty list then clears both charts
    // and the result is 0, which differs from the -1 of a missing profile.
    for (std::size_t i = 0; on && i < _labPatches.size(); ++i)
        styles += getGamutWarningStyle(_labPatches[i].get());
    _previewChart.setPatchGamutWarning(styles);
    // Needs no check for null: the output chart is set and dropped together with the path that was
    // tested above.
    _outputChart->setPatchGamutWarning(styles);
    // Patches within the gamut have an entry, too, and are taken off: 24 entries with 20 of NoMark
    // give 4.
    return styles.size() - styles.count(NoMark);
}

double HoleySwatchModel::patchShare() const {
    // As a ratio it holds for a rendering of any size: a patch 25 wide on a page 200 wide gives
    // 0.125.
    return _previewChart.getPatchWidthAbsolute() / _previewChart.getAbsolutePaperWidth();
}

bool HoleySwatchModel::saveTestChart(const QString& path, TestChartImageFileFormat format) {
    if (!_outputChart)
        return false;
    // A TIFF is the one format that goes by way of a temporary file, as the profile is put into it
    // after the image is written. The others are written straight to the path.
    if (format != TestChartImageFileFormat_TIFF)
        return _outputChart->saveTestChart(path, format) > 0;
    // Whole before it takes a former one's place: without its profile nobody could trust it.
    const QString unfinished = FileUtility::getTemporaryPath() + "unfinished.tif";
    const auto remove = qScopeGuard([&] { QFile::remove(unfinished); });
    if (_outputChart->saveTestChart(unfinished, format) < 1)
        return false;
    RFStatus status = YK_OK;
    // The temporary file is named both first and last, so the profile is embedded in place and the
    // user's path is still untouched if this fails.
    YKImageEmbedProfile(engineText(unfinished).get(), engineText(profilePath()).get(), engineText(unfinished).get(),
                        &status);
    if (status != YK_OK)
        return Logger::general().fail(QStringLiteral("Failed to embed the profile: %1 into %2. Error Code: %3")
                                          .arg(profilePath(), path, QString::number(status)));
    // Declared after the guard, so it is closed before the guard removes the file. Windows would
    // refuse to delete it while it is open.
    QFile file(unfinished);
    return file.open(QFile::ReadOnly) &&
           FileUtility::replaceFile(path, FileUtility::contentOf(file)) == FileUtility::Replaced;
}

#include "moc_HoleySwatchModel.cpp"

// Pictures between profiles, and the preview of a print: a picture of the user's choice as the settings would print it.

#include "colour/EngineHandles.h"
#include "colour/ProfilesDirectory.h"
#include "engine/RefraxSDKWrapper.h"
#include "engine/RefraxUtilities.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/ProfileSettingsInfo.h"

#include <refrax/preview.h>
#include <refrax/profile.h>

#include <QImage>

#include <algorithm>
#include <vector>

namespace {

constexpr int longestSide = 1000; // pixels of the preview

QSize sizeOf(_YKRefraxImage* image) {
    return {YKRefraxImageGetWidth(image), YKRefraxImageGetHeight(image)};
}

// Shrinks the image in place and never enlarges it: 4000 x 3000 becomes 1000 x 750, while 800 x
// 600 stays.
void limitSize(_YKRefraxImage* image) {
    const QSize size = sizeOf(image);
    const int longer = std::max(size.width(), size.height());
    if (longer <= longestSide)
        return;
    // The conversion to float comes before the division; in integers 1500 / 1000 would be 1 and
    // nothing would shrink.
    const float factor = float(longer) / longestSide;
    // The height is passed before the width, the other way round than in QSize.
    YKRefraxImageResize(image, 0, int(size.height() / factor), int(size.width() / factor));
}

// One pixel after the other, from the bytes of its samples
template<class ToPixel>
void paint(QImage& picture, _YKRefraxImage* image, ToPixel toPixel) {
    const int samples = YKRefraxImageGetSamplesPerPixel(image);
    // With this format each pixel is one 32-bit QRgb, which the cast of the scan line below relies
    // on, and the alpha that toPixel may set is kept. The loops run over the picture, so it must
    // not be larger than the image; updateProfileSettingsPreview() scales it to the same size
    // first.
    picture = picture.convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < picture.height(); ++y) {
        // Fetched anew for each row, so the rows need not follow one another without gaps in
        // memory.
        const unsigned char* sample = YKRefraxImageGetRowPointer(image, y);
        auto* const line = reinterpret_cast<QRgb*>(picture.scanLine(y));
        for (int x = 0; x < picture.width(); ++x, sample += samples)
            line[x] = toPixel(sample);
    }
}

// Null means that there is no wording for the status; transformImage() then logs its number
// instead.
const char* transformFailure(RFStatus status) {
    switch (status) {
    case YK_IMAGE_WITHOUT_PROFILE:
        return "The image selected does not have an embedded profile.";
    case YK_NOT_SUPPORTED:
        return "The image selected is 16-bit which is currently not supported.";
    default:
        return nullptr;
    }
}

} // namespace

// --- Between profiles

QPixmap RefraxSDKWrapper::transformImage(const QString& image, const QString& output, const QString& profile) {
    RFStatus status = YK_OK;
    // The result reaches the caller by way of the output file, which is loaded below. The engine
    // takes the profile before the output, unlike this method.
    YKImageTransform(engineText(image).get(), engineText(profile).get(), engineText(output).get(), &status);
    if (status == YK_OK)
        return QPixmap(output);
    const char* const reason = transformFailure(status);
    Logger& log = Logger::display();
    log.error(sourceLocation(), reason ? QString::fromLatin1(reason)
                                       : QStringLiteral("Failed to transform image with ykStatus %1.").arg(status));
    log.error(sourceLocation(),
              QStringLiteral("Transform image failure params: Image [%1] To profile [%2]").arg(image, profile));
    return {};
}

bool RefraxSDKWrapper::extractProfileFromImage(const QString& image, const QString& profile) {
    RFStatus status = YK_OK;
    YKPixelMapExtractProfileFromImage(engineText(image).get(), engineText(profile).get(), &status);
    return status == YK_OK;
}

// --- Preview

bool RefraxSDKWrapper::initializeProfileSettingsPreview(const QString& path) {
    // The transforms belong to the former image, so they go before it is replaced. Whichever step
    // fails below, they stay empty and updateProfileSettingsPreview() refuses to draw.
    releaseProfileSettingsPreview();
    RFStatus status = YK_OK;
    _previewImage.reset(YKRefraxImageCreateFromFile(engineText(path).get(), 0, &status));
    if (!_previewImage || status != YK_OK)
        return Logger::general().fail(
            QStringLiteral("****************** Error loading image '%1' (missing from Chromaforge directory?).")
                .arg(path));
    // An image without an embedded profile is dropped, and false is returned without a log entry.
    if (YKRefraxImageGetICCProfileSize(_previewImage.get()) == 0) {
        _previewImage.reset();
        return false;
    }
    // Done before the transforms are made from the image, so that they and each later preview work
    // on the reduced size.
    limitSize(_previewImage.get());

    const ProfilesDirectory* profiles = ProfilesDirectory::getInstance();
    const EngineText labProfile = engineText(profiles->getLabPreviewProfilePath());
    const EngineText cmykProfile = engineText(profiles->getCMYKPreviewProfilePath());
    EngineObject<_YKPrintPreviewTransform> cmyk(YKGetPrintPreviewTransformPerceptualCMYKWithRefraxImage(
        labProfile.get(), cmykProfile.get(), _previewImage.get(), &status));
    if (!cmyk || status != YK_OK)
        return Logger::general().fail(
            QStringLiteral("Error <%1> in YKGetPrintPreviewTransformPerceptualCMYK()").arg(status));
    EngineObject<_YKPrintPreviewTransform> lab(
        YKGetPrintPreviewTransformPerceptualLabWithRefraxImage(labProfile.get(), _previewImage.get(), &status));
    if (!lab || status != YK_OK)
        return Logger::general().fail(
            QStringLiteral("Error <%1> in YKGetPrintPreviewTransformPerceptualLab()").arg(status));
    // Both transforms are kept in locals until the second has succeeded, so the members are either
    // both set or both empty.
    _cmykPreview = std::move(cmyk);
    _labPreview = std::move(lab);
    return true;
}

// Only the transforms go; the image stays until the next initialization replaces or drops it.
void RefraxSDKWrapper::releaseProfileSettingsPreview() {
    _cmykPreview.reset();
    _labPreview.reset();
}

void RefraxSDKWrapper::updateProfileSettingsPreview(const ProfileSettingsInfo& settings, QImage& picture, int channel) {
    // Channel 0 stands for the whole picture, 1 to 4 for a single ink. The image needs no test of
    // its own: the transforms are set only after it has been loaded, and released before it is
    // replaced.
    if (!_cmykPreview || !_labPreview || channel < 0 || channel > 4) {
        Logger::general().fail(
            QStringLiteral("Invalid parameter for RefraxSDKWrapper::updateProfileSettingsPreview()"));
        return;
    }
    _YKRefraxImage* const source = _previewImage.get();
    const QSize size = sizeOf(source);
    // The picture takes on the exact size of the image, since paint() walks both in step. Its old
    // content is about to be replaced, so fast scaling will do.
    picture = picture.scaled(size, Qt::IgnoreAspectRatio, Qt::FastTransformation);

    // A single ink is seen in an image of inks, whatever the picture is made of.
    const bool hasInks = YKRefraxImageGetSamplesPerPixel(source) > 3;
    const bool showsInks = channel > 0 || hasInks;
    // An image of 3 samples gives an output of 3 for channel 0, but a CMYK output of 4 for channel
    // 2. An image that has inks already keeps its own samples and colour space.
    const int samples = channel > 0 && !hasInks ? 4 : YKRefraxImageGetSamplesPerPixel(source);
    const YKColorSpace space = channel > 0 && !hasInks ? YK_CMYK : YKRefraxImageGetColorSpace(source);
    RFStatus status = YK_OK;
    // Drawn into a separate image, so the source stays unchanged for the next change of settings.
    const EngineObject<_YKRefraxImage> output(
        YKRefraxImageCreateAndSetup(size.width(), size.height(), samples, space, 0, &status));
    if (!output || status != YK_OK) {
        Logger::general().fail(
            QStringLiteral("Error creating CImg in RefraxSDKWrapper::updateProfileSettingsPreview(()"));
        return;
    }

    const QList<BlackCoordinate> curve = settings.getBlackCoordinates();
    std::vector<double> K(curve.size()), L(curve.size());
    const int count = RefraxUtilities::convertBlackCoordinateListToArray(curve, K.data(), L.data());
    // The transform has to suit the output set up above: the CMYK one whenever inks are shown,
    // otherwise the Lab one.
    YKApplyPrintPreviewWithRefraxImage((showsInks ? _cmykPreview : _labPreview).get(), source, output.get(),
                                       BlackTypes::convertToYKBlackType(settings.getBlackType()),
                                       BlackCurveTypes::convertToYKBlackCurveType(settings.getBlackCurveType()), 4,
                                       settings.getInkLimit(), settings.getSaturation(), settings.getContrast(),
                                       settings.getNeutralizeGray(), settings.getBlackWidth(), count, K.data(),
                                       L.data(), &status);
    if (status != YK_OK) {
        Logger::general().fail(QStringLiteral("Error <%1> in YKApplyPrintPreviewCImg()").arg(status));
        return;
    }

    if (channel > 0) {
        // The ink becomes transparency in white: a sample of 0 gives opaque white, 200 an alpha of
        // 55, and 255 full transparency, so that what lies behind shows through. Channel 3 reads
        // inks[2].
        paint(picture, output.get(),
              [=](const unsigned char* inks) { return qRgba(255, 255, 255, 255 - inks[channel - 1]); });
    } else if (showsInks) {
        // The engine turns inks into screen colours when it writes a file.
        const QString path = FileUtility::getTemporaryPath() + "cmykImage.tif";
        YKRefraxImageSaveAsTiff(output.get(), engineText(path).get(), &status);
        if (status == YK_OK) // else the file is that of former settings
            picture.load(path);
        else
            Logger::general().fail(QStringLiteral("Error <%1> in YKRefraxImageSaveAsTiff()").arg(status));
    } else {
        // Only images without inks get here. With fewer than 3 samples the first one is repeated
        // as a grey, so 128 becomes 128, 128, 128.
        paint(picture, output.get(), [=](const unsigned char* sample) {
            return samples < 3 ? qRgb(*sample, *sample, *sample) : qRgb(sample[0], sample[1], sample[2]);
        });
    }
}

/*
 * Paints a Drawing into pixels, either as a smooth preview in 32-bit words that the caller
 * provides, or as a picture for print with one byte per channel. Both ways fill a Canvas, which
 * differs in scale, in smoothing and in pixelOf, the conversion from device values to bytes. paint
 * lays down the paper first, then the boxes in their order, then the strokes, so that later things
 * cover earlier ones.
 */
#include "chart/Raster.h"

#include <algorithm>
#include <cstring>
#include <functional>

namespace {

using Pixel = std::array<std::uint8_t, mostChannels>;

struct Canvas {
    std::uint8_t* pixels;
    int width, height, samples;
    double scaleX, scaleY; // pixels in a millimetre
    bool smooth;
    std::function<Pixel(const DeviceValues&)> pixelOf;

    void paint(const Drawing& page, const DeviceValues& paper) const {
        fillPixels(0, 0, width, height, pixelOf(paper));
        for (const Drawing::Box& box : page.boxes)
            fill(box.area, pixelOf(box.colour));
        for (const Drawing::Strokes& strokes : page.strokes) {
            const Pixel pixel = pixelOf(strokes.colour);
            for (const Polyline& line : strokes.lines)
                for (std::size_t i = 1; i < line.size(); ++i)
                    stroke(line[i - 1], line[i], strokes.width, pixel);
        }
    }

private:
    // Rows follow each other without padding. The product is formed as size_t, since it could
    // overflow an int in large pictures.
    std::uint8_t* at(int x, int y) const { return pixels + (std::size_t(y) * width + x) * samples; }
    // May return the width itself, because the result also serves as an end that is no longer
    // painted.
    int column(double x) const { return int(std::clamp(std::round(x), 0.0, double(width))); }
    int row(double y) const { return int(std::clamp(std::round(y), 0.0, double(height))); }

    void fillPixels(int left, int top, int right, int bottom, const Pixel& pixel) const {
        if (left >= right || top >= bottom)
            return;
        for (int x = left; x < right; ++x)
            std::memcpy(at(x, top), pixel.data(), samples);
        for (int y = top + 1; y < bottom; ++y)
            std::memcpy(at(left, y), at(left, top), std::size_t(right - left) * samples);
    }

    void blend(int x, int y, const Pixel& pixel, double share) const {
        // Without smoothing a pixel is either replaced or left alone, so a print holds no mixed
        // colours.
        share = smooth ? std::clamp(share, 0.0, 1.0) : share >= 0.5;
        std::uint8_t* old = at(x, y);
        for (int i = 0; i < samples; ++i)
            old[i] = std::uint8_t(old[i] + share * (pixel[i] - old[i]) + 0.5);
    }

    // Patches end at whole pixels, so that no paper shows between them. Thin bars would come and go that way.
    void fill(const Area& area, const Pixel& pixel) const {
        constexpr double thinBar = 1.6; // millimetres
        const double left = area.left * scaleX, right = area.right() * scaleX;
        const int top = row(area.top * scaleY), bottom = row(area.bottom() * scaleY);
        if (!smooth || area.width > thinBar)
            return fillPixels(column(left), top, column(right), bottom, pixel);
        // The share is the part of the pixel's width that the bar covers: from 30.3 to 32.1,
        // pixels 30, 31 and 32 get 0.7, 1 and 0.1.
        for (int y = top; y < bottom; ++y)
            for (int x = column(std::floor(left)); x < column(std::ceil(right)); ++x)
                blend(x, y, pixel, std::min(right, x + 1.0) - std::max(left, double(x)));
    }

    // A pixel is covered by its distance from the segment.
    void stroke(Point from, Point to, double lineWidth, const Pixel& pixel) const {
        from = {from.x * scaleX, from.y * scaleY};
        to = {to.x * scaleX, to.y * scaleY};
        // Without smoothing a line is at least 1.2 pixels wide, so that a thin one does not break
        // up.
        const double radius = std::max(lineWidth * scaleX / 2, smooth ? 0 : 0.6), reach = radius + 1;
        // The lower limit avoids a division by 0 where both points are the same; such a segment
        // becomes a round dot.
        const double dx = to.x - from.x, dy = to.y - from.y, squaredLength = std::max(dx * dx + dy * dy, 1e-12);
        for (int y = row(std::min(from.y, to.y) - reach); y < row(std::max(from.y, to.y) + reach); ++y)
            for (int x = column(std::min(from.x, to.x) - reach); x < column(std::max(from.x, to.x) + reach); ++x) {
                const double px = x + 0.5 - from.x, py = y + 0.5 - from.y;
                const double along = std::clamp((px * dx + py * dy) / squaredLength, 0.0, 1.0);
                const double distance = std::hypot(px - along * dx, py - along * dy);
                // A smooth line thinner than a pixel is made paler instead: 0.4 pixels wide, it
                // covers at most 0.4.
                blend(x, y, pixel, std::min(radius + 0.5 - distance, 2 * radius));
            }
    }
};

} // namespace

void paintPreview(const Drawing& page, const ChartColours& colours, int width, int height, std::span<unsigned> pixels) {
    const auto pixelOf = [&](const DeviceValues& colour) {
        // After three shifts the 0xff is in the top byte, as full opacity above red, green and
        // blue. Values must stay within 0 to 255, or they would run into the neighbouring channel.
        unsigned word = 0xff;
        for (const double value : colours.srgb(colour))
            word = word << 8 | unsigned(std::lround(value));
        Pixel pixel{};
        std::memcpy(pixel.data(), &word, sizeof word);
        return pixel;
    };
    Canvas{reinterpret_cast<std::uint8_t*>(pixels.data()),
           width,
           height,
           sizeof(unsigned),
           width / page.size.width,
           height / page.size.height,
           true,
           pixelOf}
        .paint(page, colours.paper());
}

Picture paintForPrint(const Drawing& page, const ChartColours& colours) {
    // The exact scale is kept although the sizes are rounded, 210 mm to 1654 pixels, because the
    // barcode counts on whole dots.
    constexpr double scale = chartDotsPerInch / millimetresPerInch;
    Picture picture;
    picture.width = int(std::lround(page.size.width * scale));
    picture.height = int(std::lround(page.size.height * scale));
    picture.samples = colours.channels();
    picture.space = colours.space();
    picture.dotsPerInch = chartDotsPerInch;
    // Must be sized before the Canvas is made, which keeps a bare pointer to the pixels.
    picture.pixels.resize(picture.pixelCount() * picture.samples);
    const auto pixelOf = [&](const DeviceValues& colour) {
        Pixel pixel;
        std::ranges::transform(colour, pixel.begin(),
                               [&](double value) { return std::lround(value * 255 / colours.fullScale()); });
        return pixel;
    };
    Canvas{picture.pixels.data(), picture.width, picture.height, picture.samples, scale, scale, false, pixelOf}.paint(
        page, colours.paper());
    return picture;
}

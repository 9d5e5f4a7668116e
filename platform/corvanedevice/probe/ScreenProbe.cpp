// Reads the colour that a measuring instrument on the screen would see, without the window system's help: the
// measuring page paints itself once more into a picture, without the panels that lie on it.

#include <refrax/display.h>
#include <simulation/instrument.h>
#include <simulation/world.h>

#include <QApplication>
#include <QHash>
#include <QImage>
#include <QScreen>
#include <QWidget>

#include <algorithm>
#include <dlfcn.h>

namespace {

// A free patch window counts before the page that covers its screen.
QWidget* measuredWindow() {
    QWidget* page = nullptr;
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (!window->isVisible())
            continue;
        if (window->objectName() == "DisplayPatchWindow")
            return window;
        const QSize screen = window->screen() ? window->screen()->size() : QSize();
        if (window->windowModality() == Qt::ApplicationModal && window->size().expandedTo(screen) == window->size())
            page = window;
    }
    return page;
}

struct Spot {
    QRgb color;
    QPointF place{0.5, 0.5}; // in shares of the screen's width and height
};

// The centre, except on a uniformity grid: it paints the cells that are not measured in the toolkit's grey.
Spot underInstrument(const QImage& page) {
    constexpr int lattice = 40;
    const QRgb otherCells = QColor(Qt::gray).rgb();
    QHash<QRgb, QVector<QPointF>> areas;
    for (int row = 0; row < lattice; ++row) {
        for (int column = 0; column < lattice; ++column) {
            const QPointF place((column + 0.5) / lattice, (row + 0.5) / lattice);
            areas[page.pixel(int(place.x() * page.width()), int(place.y() * page.height()))] += place;
        }
    }
    if (2 * areas.take(otherCells).size() <= lattice * lattice || areas.isEmpty())
        return {page.pixel(page.width() / 2, page.height() / 2)};

    const auto lit =
        std::max_element(areas.begin(), areas.end(), [](const auto& a, const auto& b) { return a.size() < b.size(); });
    // Texts in other cells may have the same colour.
    const auto median = [&](qreal (QPointF::*coordinate)() const) {
        std::ranges::sort(*lit, {}, coordinate);
        return (lit->at(lit->size() / 2).*coordinate)();
    };
    return {lit.key(), {median(&QPointF::x), median(&QPointF::y)}};
}

// The middle lines of the screen have its full light; a corner has its own share over the outer 30 % of both sides.
double shareOfLight(const QPointF& place) {
    const auto depth = [](double position) { return std::clamp((std::abs(position - 0.5) - 0.05) / 0.15, 0., 1.); };
    const double corner = simulation::world().settings.corners[2 * (place.y() > 0.5) + (place.x() > 0.5)];
    return 1 + (corner - 1) * depth(place.x()) * depth(place.y());
}

// Not every program has a colour engine; then a function is null.
#define ENGINE_FUNCTION(name) reinterpret_cast<decltype(&name)>(dlsym(RTLD_DEFAULT, #name))

int displayOn(const QScreen& screen) {
    static const auto find = ENGINE_FUNCTION(YKDisplayGetIndexOnScreen);
    const QPoint corner = screen.geometry().topLeft();
    return find ? find(screen.name().toUtf8().constData(), corner.x(), corner.y(), nullptr) : 0;
}

// Through the table that the process's colour engine keeps for the display. Without an engine there is none.
simulation::Triple throughVideoTable(int display, QRgb color) {
    simulation::Triple levels{double(qRed(color)), double(qGreen(color)), double(qBlue(color))};
    static const auto readTable = ENGINE_FUNCTION(YKGetLUTs);
    unsigned short table[3 * 256];
    int count = 3 * 256;
    RFStatus status = YK_OK;
    if (readTable)
        readTable(display, table, &count, &status);
    if (!readTable || status != YK_OK || count != 3 * 256)
        return levels;
    for (int channel = 0; channel < 3; ++channel)
        levels[channel] = table[256 * channel + int(levels[channel])] / 257.;
    return levels;
}

} // namespace

// False when nothing is shown to an instrument.
extern "C" __attribute__((visibility("default"))) bool CorvaneProbeScreen(double color[5]) {
    QWidget* const window = measuredWindow();
    if (!window)
        return false;
    QImage page(window->size(), QImage::Format_RGB32);
    page.fill(Qt::black);
    window->render(&page, {}, {}, QWidget::DrawWindowBackground);
    const int display = displayOn(*window->screen());
    const Spot spot = underInstrument(page);
    simulation::PanelDrive panel;
    panel.rgb = throughVideoTable(display, spot.color);
    const auto monitors = simulation::world().monitors();
    const auto playing = std::ranges::find(monitors, display, [](const auto& named) { return named.second->screen(); });
    if (playing != monitors.end())
        panel = playing->second->drive(panel.rgb);
    panel.backlight *= shareOfLight(spot.place);
    std::copy(panel.rgb.begin(), panel.rgb.end(), color);
    color[3] = panel.backlight;
    color[4] = window->inherits("DisplayFlarePageView"); // the one page that asks for the viewer's place
    return true;
}

// What the user of the hand-held instrument reads on the measuring page. False when there is no such page.
extern "C" __attribute__((visibility("default"))) bool CorvaneProbeRequest(simulation::Host::Request& request) {
    bool isThere = false;
    for (const QWidget* widget : QApplication::allWidgets()) {
        const QVariant place = widget->property("placeToMeasure");
        isThere |= place.isValid();
        if (!place.isValid() || !widget->isVisible())
            continue;
        request.isShown = true;
        request.isUrgent = widget->property("isAskingForPlace").toBool();
        if (const auto numbers = place.value<QList<int>>(); numbers.size() == 3)
            request.place = {numbers[0], numbers[1] - 1, numbers[2] - 1};
    }
    return isThere;
}

extern "C" __attribute__((visibility("default"))) int CorvaneProbeSheet() {
    for (const QWidget* widget : QApplication::allWidgets())
        if (const int sheet = widget->isVisible() ? widget->property("sheetToMeasure").toInt() : 0)
            return sheet;
    return 0;
}

// Reads the colour that a measuring instrument on the screen would see, without the window system's help: the
// measuring page paints itself once more into a picture, without the panels that lie on it.

#include <refrax/display.h>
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

// The centre, except on a uniformity grid: it paints the cells that are not measured in the toolkit's grey.
QRgb colorUnderInstrument(const QImage& page) {
    constexpr int lattice = 40;
    const QRgb otherCells = QColor(Qt::gray).rgb();
    QHash<QRgb, int> areas;
    for (int row = 0; row < lattice; ++row)
        for (int column = 0; column < lattice; ++column)
            ++areas[page.pixel((2 * column + 1) * page.width() / (2 * lattice),
                               (2 * row + 1) * page.height() / (2 * lattice))];
    if (2 * areas.take(otherCells) > lattice * lattice && !areas.isEmpty())
        return std::max_element(areas.keyValueBegin(), areas.keyValueEnd(),
                                [](auto a, auto b) { return a.second < b.second; })
            .base()
            .key();
    return page.pixel(page.width() / 2, page.height() / 2);
}

// Through the table that the process's colour engine keeps for the screen. Without an engine there is none.
simulation::Triple throughVideoTable(int screen, QRgb color) {
    simulation::Triple levels{double(qRed(color)), double(qGreen(color)), double(qBlue(color))};
    static const auto readTable = reinterpret_cast<decltype(&YKGetLUTs)>(dlsym(RTLD_DEFAULT, "YKGetLUTs"));
    unsigned short table[3 * 256];
    int count = 3 * 256;
    RFStatus status = YK_OK;
    if (readTable)
        readTable(screen, table, &count, &status);
    if (!readTable || status != YK_OK || count != 3 * 256)
        return levels;
    for (int channel = 0; channel < 3; ++channel)
        levels[channel] = table[256 * channel + int(levels[channel])] / 257.;
    return levels;
}

} // namespace

extern "C" __attribute__((visibility("default"))) bool CorvaneProbeScreen(double color[5]) {
    simulation::PanelDrive panel;
    bool fromAfar = false;
    if (QWidget* window = measuredWindow()) {
        QImage page(window->size(), QImage::Format_RGB32);
        page.fill(Qt::black);
        window->render(&page, {}, {}, QWidget::DrawWindowBackground);
        const int screen = QGuiApplication::screens().indexOf(window->screen());
        panel.rgb = throughVideoTable(screen, colorUnderInstrument(page));
        fromAfar = window->inherits("DisplayFlarePageView"); // the one page that asks for the viewer's place
        const auto& monitor = simulation::world().monitor;
        if (monitor && monitor->screen() == screen)
            panel = monitor->drive(panel.rgb);
    }
    std::copy(panel.rgb.begin(), panel.rgb.end(), color);
    color[3] = panel.backlight;
    color[4] = fromAfar;
    return true;
}

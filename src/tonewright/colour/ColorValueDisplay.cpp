// How a colour value appears on a display: the value's own cache of screen colours, and one transform of the colour
// engine per colour space and display for each thread.
#include "colour/ColorToolsLogger.h"
#include "colour/ColorValue.h"
#include "colour/DisplayChanges.h"
#include "colour/RgbColorValue.h"

#include "colour/ProfilesDirectory.h"

#include <refrax/profile.h>
#include <refrax/qt_screens.h>

#include <QApplication>
#include <QThread>
#include <QWidget>

#include <atomic>
#include <unordered_map>

namespace YKCT {
namespace {

// Raised by forgetDisplays() and only compared elsewhere: each thread's transforms and each
// value's colours keep the count they were made under and drop themselves at their next use when
// it differs. Atomic because threads read it without a lock.
std::atomic<int> displayAge = 0; // counts the changes of the displays' profiles

// A transform that can't be made is remembered as null: it isn't tried again until the cache is cleared.
std::unordered_map<int, EngineTransform>& transforms() {
    // One map for each thread, so that lookups need no lock and no transform is used by two
    // threads at once.
    thread_local std::unordered_map<int, EngineTransform> transforms;
    thread_local int age = displayAge;
    // The counter is read once into a local, so a change that comes between comparing and storing
    // is still noticed next time. With age 3 and a counter of 4 the map is emptied and age becomes
    // 4.
    if (const int present = displayAge; std::exchange(age, present) != present)
        transforms.clear();
    return transforms;
}

// Keys stay distinct as long as colour space values lie between 0 and 999: space 7 on display 2
// gives 2007.
int transformKey(YKColorSpace space, int display) {
    return space + 1000 * display;
}

// Falls back to the general RGB profile when the display has none of its own.
QString displayProfile(int display) {
    const ProfilesDirectory* profiles = ProfilesDirectory::getInstance();
    const QString current = profiles->getCurrentProfilePath(display);
    return current.isEmpty() ? profiles->getRGBProfilePath() : current;
}

// Asked for every colour that is shown: the answer is kept until displays come or go. 0 where the engine knows none.
int displayOn(const QScreen* screen) {
    // Screens are known by address, and a new screen may get the address of one that is gone, so
    // the map has to be emptied whenever displays change.
    static QHash<const QScreen*, int> displays;
    // Being the initialiser of a static, this connects once, at the first call.
    static const auto forgetting = [] {
        QObject::connect(DisplayChanges::instance(), &DisplayChanges::changed, [] { displays.clear(); });
        return true;
    }();
    Q_UNUSED(forgetting)
    const auto known = displays.constFind(screen);
    // A negative answer from the engine becomes 0, and that is remembered too.
    return known == displays.constEnd() ? *displays.insert(screen, std::max(0, displayOnScreen(*screen))) : *known;
}

} // namespace

int ColorValue::currentDisplay() {
    const QWidget* window = DisplayChanges::instance()->currentWindow();
    return displayOn(window ? window->screen() : QGuiApplication::primaryScreen());
}

// The order matters: -1 is resolved first so that colours are stored under a real display, and
// outdated colours are dropped before the lookup could return one.
QColor ColorValue::displayRGB(int display) {
    if (display == -1)
        display = currentDisplay();
    if (const int age = displayAge; std::exchange(_displayAge, age) != age)
        clearRGB();
    const auto cached = _displayColors.constFind(display);
    if (cached != _displayColors.constEnd())
        return *cached;

    // Black stays in place when the conversion fails and is cached like any other colour, so a
    // failure isn't tried and logged again at every drawing.
    QColor color(Qt::black);
    if (!setDisplayRGB(display, color)) {
        logError(QStringLiteral("ColorValue::displayRGB(): setDisplayRGB() failed. ColorSpace=%1, Display=%2")
                     .arg(_colorSpace)
                     .arg(display));
    }
    _displayColors.insert(display, color);
    return color;
}

QList<int> ColorValue::displays() {
    QList<int> displays;
    for (const QScreen* const screen : QGuiApplication::screens())
        displays += displayOn(screen);
    return displays;
}

void ColorValue::forgetDisplays() {
    // Nothing is freed here: the caches of other threads can't be reached, so each is emptied by
    // its own thread.
    ++displayAge;
}

void ColorValue::createAllRGB() {
    if (QThread::currentThread() != qApp->thread())
        return;
    for (const int display : displays())
        displayRGB(display);
}

// Joins the cached transform to the conversion of the value's own class. On failure the colour is
// left as it was, which displayRGB() relies on.
bool ColorValue::setDisplayRGB(int display, QColor& color) {
    RgbColorValue rgb;
    if (!setDisplayRGB(rgbTransform(display), rgb)) {
        logError(QStringLiteral("setDisplayRGB() failed."));
        return false;
    }
    color = rgb.screenColor();
    return true;
}

bool ColorValue::transformTo(RgbColorValue& rgb, _YKTransform* transform) {
    RFStatus status = YK_OK;
    const EngineColor result(YKTransformDoTransform(transform, ykUpdate(), &status));
    if (!result || status != YK_OK)
        return false;
    rgb = result.get();
    return true;
}

bool ColorValue::updateRGB(int display, QColor& color) {
    // Without the removal displayRGB() would return the cached colour again.
    _displayColors.remove(display);
    color = displayRGB(display);
    return true;
}

// The key holds the colour space and not the profile, so values of one space share the transform
// made for the first of them. The pointer stays the cache's and is good only until the entry is
// cleared.
_YKTransform* ColorValue::rgbTransform(int display) {
    // Puts in an empty entry at once. If making the transform fails, that null remains and is what
    // later calls get.
    const auto [entry, isNew] = transforms().try_emplace(transformKey(_colorSpace, display));
    if (!isNew)
        return entry->second.get();

    RFStatus status = YK_OK;
    entry->second.reset(createHandleFromTwoProfiles(inputProfile(), displayProfile(display), status));
    if (status != YK_OK)
        logError(QStringLiteral("YKTransformCreateHandleFromTwoProfiles() failed. Error=%1.").arg(status));
    return entry->second.get();
}

void ColorValue::clearTransform(int display) {
    // Covers these measurement spaces in the calling thread's map only; entries for other spaces
    // stay until clearTransforms() names them or the displays' age changes.
    for (const YKColorSpace space : {YK_LAB, YK_LCH, YK_SPECTRAL, YK_XYZ, YK_YXY})
        transforms().erase(transformKey(space, display));
}

void ColorValue::clearTransforms(const QVector<YKColorSpace>& spaces) {
    for (const int display : displays())
        for (const YKColorSpace space : spaces)
            transforms().erase(transformKey(space, display));
}

} // namespace YKCT

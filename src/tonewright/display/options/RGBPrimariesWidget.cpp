/*
 * Holds the three primaries in two sets of sliders, xy and u'v'; _colorSpace decides which set is
 * read while a custom colour space is chosen. xy() and uv() give the primaries in either diagram
 * and convert where the user set them in the other. A change of colour space goes through
 * showColorSpace(), which reads the old fields before _colorSpace changes. The last xy primaries
 * come from the workflow settings at construction and go back there when the widget is hidden.
 */
#include "display/options/RGBPrimariesWidget.h"

#include "colour/UVPrimeColorValue.h"
#include "foundation/WorkflowSettings.h"
#include "ui_RGBPrimariesForm.h"

#include <QShowEvent>

namespace {

const std::array<QPointF, 3> sRGBPrimaries{{{0.64, 0.33}, {0.30, 0.60}, {0.15, 0.06}}};

} // namespace

QPointF RGBPrimariesWidget::Fields::value() const {
    return {first->data(), second->data()};
}

void RGBPrimariesWidget::Fields::setValue(const QPointF& value) const {
    first->setData(float(value.x()));
    second->setData(float(value.y()));
}

RGBPrimariesWidget::RGBPrimariesWidget(QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::RGBPrimariesForm>()) {
    ui->setupUi(this);
    // The sliders exist only once setupUi() has run, so both arrays are filled after it.
    _xyFields = {{{ui->redXTss, ui->redYTss}, {ui->greenXTss, ui->greenYTss}, {ui->blueXTss, ui->blueYTss}}};
    _uvFields = {{{ui->redUTss, ui->redVTss}, {ui->greenUTss, ui->greenVTss}, {ui->blueUTss, ui->blueVTss}}};
    const auto setUp = [this](RowanStyleSliderWidget* slider, float limit) {
        slider->setLowerLimit(0);
        slider->setUpperLimit(limit);
        slider->setNumDecimal(3);
        connect(slider, &RowanStyleSliderWidget::dataChanged, this, [this] { emit sgUseCustomColorSpace(true); });
    };
    for (int primary = Red; primary <= Blue; ++primary) {
        for (RowanStyleSliderWidget* slider : {_xyFields[primary].first, _xyFields[primary].second})
            setUp(slider, 1.0F);
        // u'v' needs less room than xy: sRGB green, xy (0.30, 0.60), lies at u'v' (0.125, 0.5625).
        for (RowanStyleSliderWidget* slider : {_uvFields[primary].first, _uvFields[primary].second})
            setUp(slider, 0.6F);
    }

    // Passed by reference, so the sRGB values stay wherever the settings write nothing.
    Triangle last = sRGBPrimaries;
    WorkflowSettings::getInstance()->getLastxyPrimaries(last[Red].rx(), last[Red].ry(), last[Green].rx(),
                                                        last[Green].ry(), last[Blue].rx(), last[Blue].ry());
    showPrimaries(last);

    const QMap<eRGBPrimaries, QString>& names = RGBPrimaries::primariesMap();
    for (auto entry = names.begin(); entry != names.end(); ++entry)
        ui->primariesComboBox->addItem(entry.value(), entry.key());
    showColorSpace(_colorSpace);
}

RGBPrimariesWidget::~RGBPrimariesWidget() = default;

// --- The colour space

void RGBPrimariesWidget::showColorSpace(eRGBPrimaries colorSpace) {
    // From one diagram to the other, the primaries stay.
    Triangle primaries;
    // False when the colour space being left is not custom, as xy() then has nothing to give.
    bool areKnown = true;
    for (int primary = Red; primary <= Blue; ++primary)
        areKnown &= xy(Primary(primary), primaries[primary].rx(), primaries[primary].ry());
    // Fills both sets of fields, also on the way to a standard colour space, so either custom page
    // shows the same triangle later. Must come before _colorSpace is set, by which xy() picks the
    // fields to read.
    if (areKnown && colorSpace != _colorSpace)
        showPrimaries(primaries);

    _colorSpace = colorSpace;
    // Found by the code stored with each entry, not by its row. An unknown code gives -1, which
    // leaves the box without a selection.
    ui->primariesComboBox->setCurrentIndex(ui->primariesComboBox->findData(colorSpace));
    ui->primariesStackedWidget->setCurrentWidget(colorSpace == RGBPrimaries_Custom_uv ? ui->uvPrimariesPage
                                                                                      : ui->xyPrimariesPage);
    ui->primariesStackedWidget->setVisible(isCustom());
}

void RGBPrimariesWidget::setRgbColorSpace(eRGBPrimaries colorSpace) {
    showColorSpace(colorSpace);
    emit sgUseCustomColorSpace(false);
}

void RGBPrimariesWidget::updateView(RGBPrimaries* primaries) {
    showColorSpace(primaries->code());
    RGBPrimaries::xy red, green, blue;
    // A record's own custom primaries replace those that showColorSpace() may have carried over.
    if (primaries->customColor(red, green, blue))
        showPrimaries({{{red.first, red.second}, {green.first, green.second}, {blue.first, blue.second}}});
}

// Qt sends activated() for the user's choice only, so setCurrentIndex() in showColorSpace()
// doesn't lead back here.
void RGBPrimariesWidget::on_primariesComboBox_activated(int index) {
    showColorSpace(eRGBPrimaries(ui->primariesComboBox->itemData(index).toInt()));
    emit sgUseCustomColorSpace(isCustom());
}

// --- The primaries

void RGBPrimariesWidget::showPrimaries(const Triangle& xy) {
    for (int primary = Red; primary <= Blue; ++primary) {
        _xyFields[primary].setValue(xy[primary]);
        QPointF uv;
        // Where the conversion fails, the u'v' fields keep their former values.
        if (convertTouvPrime(xy[primary].x(), xy[primary].y(), uv.rx(), uv.ry()))
            _uvFields[primary].setValue(uv);
    }
}

bool RGBPrimariesWidget::xy(Primary primary, double& x, double& y) const {
    if (!isCustom())
        return false;
    if (_colorSpace == RGBPrimaries_Custom_uv) {
        const QPointF uv = _uvFields[primary].value();
        return YKCT::UVPrimeColorValue({uv.x(), uv.y()}).convertToxy(x, y);
    }
    const QPointF value = _xyFields[primary].value();
    x = value.x();
    y = value.y();
    return true;
}

bool RGBPrimariesWidget::uv(Primary primary, double& u, double& v) const {
    if (!isCustom())
        return false;
    if (_colorSpace == RGBPrimaries_Custom_xy) {
        const QPointF xy = _xyFields[primary].value();
        return convertTouvPrime(xy.x(), xy.y(), u, v);
    }
    const QPointF value = _uvFields[primary].value();
    u = value.x();
    v = value.y();
    return true;
}

bool RGBPrimariesWidget::convertTouvPrime(double x, double y, double& u, double& v) {
    YKCT::UVPrimeColorValue uv;
    if (!uv.fromxy(x, y))
        return false;
    u = uv.u();
    v = uv.v();
    return true;
}

// --- From one run to the next

void RGBPrimariesWidget::hideEvent(QHideEvent* event) {
    QWidget::hideEvent(event);
    // Spontaneous means that the window system hid it, as when the window is minimised; the page
    // itself is still in use.
    if (event->spontaneous())
        return;
    Triangle last;
    for (int primary = Red; primary <= Blue; ++primary) {
        // The fallback for a standard colour space: xy() then writes nothing, and the custom
        // primaries last shown are saved.
        last[primary] = _xyFields[primary].value();
        xy(Primary(primary), last[primary].rx(), last[primary].ry()); // where they were set as u'v'
    }
    WorkflowSettings::getInstance()->setLastxyPrimaries(last[Red].x(), last[Red].y(), last[Green].x(), last[Green].y(),
                                                        last[Blue].x(), last[Blue].y());
}

#include "moc_RGBPrimariesWidget.cpp"

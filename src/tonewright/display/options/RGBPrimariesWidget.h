#pragma once

#include "records/DisplayColorSpace.h"

#include <QPointF>
#include <QWidget>

#include <array>
#include <memory>

class RowanStyleSliderWidget;

namespace Ui {
class RGBPrimariesForm;
}

// The colour space that a display is made to show. For the two custom ones the user sets the primaries, as xy or as
// u'v'.
class RGBPrimariesWidget : public QWidget {
    Q_OBJECT

public:
    explicit RGBPrimariesWidget(QWidget* parent = nullptr);
    ~RGBPrimariesWidget() override;

    eRGBPrimaries rgbColorSpace() const { return _colorSpace; }
    void setRgbColorSpace(eRGBPrimaries colorSpace);
    void updateView(RGBPrimaries* primaries); // says nothing to anybody

    // The primaries of a custom colour space; false, and nothing is written, for others.
    bool redxy(double& x, double& y) const { return xy(Red, x, y); }
    bool greenxy(double& x, double& y) const { return xy(Green, x, y); }
    bool bluexy(double& x, double& y) const { return xy(Blue, x, y); }
    bool redUVPrime(double& u, double& v) const { return uv(Red, u, v); }
    bool greenUVPrime(double& u, double& v) const { return uv(Green, u, v); }
    bool blueUVPrime(double& u, double& v) const { return uv(Blue, u, v); }

    static bool convertTouvPrime(double x, double y, double& u, double& v);

signals:
    void sgUseCustomColorSpace(bool custom); // the colour space or its primaries changed

protected:
    void hideEvent(QHideEvent* event) override;

private slots:
    void on_primariesComboBox_activated(int index);

private:
    enum Primary : int { Red = 0, Green = 1, Blue = 2 };
    struct Fields {
        RowanStyleSliderWidget* first;
        RowanStyleSliderWidget* second;
        QPointF value() const;
        void setValue(const QPointF& value) const;
    };
    using Triangle = std::array<QPointF, 3>;

    bool xy(Primary primary, double& x, double& y) const;
    bool uv(Primary primary, double& u, double& v) const;
    bool isCustom() const { return RGBPrimaries(_colorSpace).isCustom(); }
    void showColorSpace(eRGBPrimaries colorSpace);
    void showPrimaries(const Triangle& xy); // in the fields of either kind

    const std::unique_ptr<Ui::RGBPrimariesForm> ui;
    std::array<Fields, 3> _xyFields;
    std::array<Fields, 3> _uvFields;
    eRGBPrimaries _colorSpace = RGBPrimaries_AdobeRGB;
};

#pragma once

class QColor;

// Where an edition may have the colours of a uniformity measurement made by the monitor itself. This one leaves them to
// the screen.
class UniformityColorSource {
public:
    virtual ~UniformityColorSource() = default;

    virtual void init() {}
    virtual void setUniformityColor(const QColor& /*requested*/, QColor& /*shown*/) {}
    virtual bool sendUniformityScreen(float, float, float) { return true; }
    virtual bool sendUniformityEnable(bool) { return true; }
};

#pragma once

#include <functional>

class QWidget;

// For widgets that are given colours, pictures or palettes instead of painting patches themselves: gives them these
// anew once colours look different on their display, or as soon as they appear after that.
void keepColorsTrue(QWidget& widget, std::function<void()> give);

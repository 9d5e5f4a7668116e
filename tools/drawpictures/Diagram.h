#pragma once

#include "SvgSource.h"

#include <QImage>
#include <optional>

/// The chromaticity diagrams, computed from the CIE 1931 observer: "diagram-xy" and "diagram-uv". Nothing for any
/// other source. The density is the number of pixels that a unit of the picture's size takes.
std::optional<QImage> drawDiagram(const Picture& picture, const SvgSource& sources, int density);

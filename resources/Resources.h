#pragma once

#include <QIcon>

/// Makes the pictures and the style sheet available below ":/". They live in a static library, so every program and
/// test that shows a window calls this once, before it loads its first picture; further calls do no harm.
void initResources();

/// The window icon of a program ("tonewright" or "tonewright-general"), in every size a desktop asks for.
QIcon programIcon(const QString& program);

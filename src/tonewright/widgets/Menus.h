#pragma once

#include <functional>

class QComboBox;

// For menus of what comes and goes without a word, as printers do: the function fills the menu whenever it may be about
// to open, by mouse or by key.
void fillBeforeOpening(QComboBox& menu, std::function<void()> fill);

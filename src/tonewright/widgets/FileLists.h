#pragma once

#include <functional>

class QWidget;

// Fills a page's lists of files whenever the page appears, and when saved files change while it is shown. Choosing in a
// list that is being filled anew is nobody's choice: the function keeps what is chosen and tells nobody.
void keepFileListsFilled(QWidget& page, std::function<void()> fill);

#pragma once

#include "workflow/UnsavedWorkKeeper.h"

#include <QObject>

#include <algorithm>
#include <functional>
#include <vector>

// A file that several pages take. The user is asked once for all of them, before any hears of it. The first page is the
// one that needs most of the file: where it can't use it, nor do the others.
class SharedFile : public QObject {
    Q_OBJECT

public:
    using Page = std::function<bool(const QString& path)>; // false when it can't use the file, which it has said then

    SharedFile(Page isUsable, std::vector<Page> pages)
        : _isUsable(std::move(isUsable))
        , _pages(std::move(pages)) {}

public slots:
    void onDropped(const QString& path) {
        if (_isUsable(path))
            giveUpUnsavedWork([&] { std::ranges::all_of(_pages, [&path](const Page& take) { return take(path); }); });
    }

private:
    const Page _isUsable; // doesn't change anything
    const std::vector<Page> _pages;
};

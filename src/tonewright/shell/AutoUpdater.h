#pragma once

// Looks for new versions of the application in its maker's feed.
class AutoUpdater {
public:
    bool init(); // false when there is no usable feed
    bool checkForUpdate(bool askedByUser);
};
